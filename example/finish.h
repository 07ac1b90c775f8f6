// How smooth a face has to be: a user attribute of the face.
#pragma once

constexpr char roughness_title[] = "Roughness";  // in micrometres
