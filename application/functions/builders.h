#pragma once

void register_formula_builders();  // of the extended text; the session does it at its start
