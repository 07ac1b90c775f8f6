// The parts that the palettes of tutorials name.
#pragma once
#include "qdutilsint/export.h"

// "CAM_TU_ASSEM_vise.pax" names the assembly "vise.prt". SM_free frees the name. False leaves the answers alone.
QDUTILSINT_EXPORT bool QDUTILSINT_get_tutorial_part_name_from_pax_name(const char* palette_file, char** part_name,
                                                                       bool* is_assembly);
// These display the part, and open it first if need be. The user is told nothing; a failure stands in the log.
QDUTILSINT_EXPORT void QDUTILSINT_open_tu_part_in_native_mode(const char* part_spec, const char* file_name,
                                                              bool no_components);
QDUTILSINT_EXPORT void QDUTILSINT_open_tu_part_in_qdmgr_mode(const char* part_spec);
