// The dialogs and reports about the units of the work part. Without one, each says so and does nothing.
#pragma once
#include "qdutilsint/export.h"

// Modal. Every change takes effect at once, and Cancel takes none back; the caller sets the undo mark.
QDUTILSINT_EXPORT void UNITS_build_db_manager_dialog();
// Stays open until the user closes it, the work part changes or any part is deleted.
QDUTILSINT_EXPORT void UNITS_build_converter_dialog();

// To the information window.
QDUTILSINT_EXPORT void UNITS_list_information();          // all measures and units that the part can use
QDUTILSINT_EXPORT void UNITS_list_in_part_information();  // those that it stores
