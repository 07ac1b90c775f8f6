// What holds for the display in this session, and is neither saved nor undone.
#pragma once
#include <functional>

#include "corebase/om.h"

// ---- Parts on display ----
namespace QDS::Display {
namespace PartApi {
bool IsPartDisplayed(tag_t part);  // the root part, or one that a window is there for
}
namespace StateApi {
bool IsDisplayReady(tag_t part);  // not while someone builds it up
void SetDisplayReady(tag_t part, bool ready);
}  // namespace StateApi
}  // namespace QDS::Display

namespace QDS::Part::ContextRestricted {
// Runs the body with a displayed part as the root part. Nobody hears of that, and it is taken back afterwards.
void ProcessDisplayedPart(tag_t part, const char* name, const std::function<void()>& body);
bool IsProcessingDisplayedParts();
}  // namespace QDS::Part::ContextRestricted

// ---- Fitting ----
double base_Display_GetFitPercent();  // the share of a view that a fit fills, up to 1
void base_Display_SetFitPercent(double share);

// ---- An expanded view has its window to itself ----
bool DISPLAY_is_view_expanded(tag_t view);
void DSS_expand_view(int vseq, bool on);

// ---- A view's border can light up ----
void DSS_VPORT_light_border(int vseq, bool on);  // in the colour of what is under the pointer
bool DSS_VPORT_is_border_lit(int vseq);

// ---- Shadows, for renderers that cast them ----
struct SHED_state_s {
    bool enabled = false;
    bool bypass_fit = false;  // their floor doesn't follow what is shown
};
SHED_state_s& SHED_state();
