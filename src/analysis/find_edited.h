// The analysis that a launcher edits; null where it is to make a new one. An occurrence stands for its prototype.
#pragma once
#include "shapeops/ao.h"

namespace QDS::ModlAOUI {

// The first of the kind that is being edited, or else selected. One in another component than the work component is
// not taken.
AO* find_edited(AO_kind_e kind);
AO* find_edited_sections();                    // of both kinds that "Section Analysis" takes; of the work part only
AO* find_edited_in_work_part(AO_kind_e kind);  // the same, but those of other parts are passed over
AO* find_selected(AO_kind_e kind);             // only among the selected, in the work part
AO* find_surface_continuity(AO_kind_e kind);   // tells the user when not just one object is selected
AO* find_gap_and_flush(AO_kind_e kind);        // the only selected one
AO* find_curve_curvature(AO_kind_e kind);      // also that of a curve

}  // namespace QDS::ModlAOUI
