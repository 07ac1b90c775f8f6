// The command that measures distances, lengths, radii and diameters.
#pragma once

void register_measure_distance();
