/*
 * Keeps one table of facts by object, which the drafting side fills and others read, and combines
 * it with the display state to tell which views are expanded or on screen.
 */
#include "sheetwork/drafting_facts.h"

#include <algorithm>

#include "corebase/facts.h"
#include "sheetwork/dwg.h"
#include "viewkit/display_state.h"
#include "viewkit/view.h"

bool SKET_uses_new_interface = true;

static QDS::Facts<DWG_facts_s> facts;
DWG_facts_s& DWG_facts(tag_t object) { return facts[object]; }
const DWG_facts_s& DWG_ask_facts(tag_t object) { return facts.ask(object); }

bool DMV_is_view_expanded() {
    return std::ranges::any_of(DWG_ask_views_of_drawing(DWG_ask_current_drawing()), DISPLAY_is_view_expanded);
}
bool DSS_VIEW_is_unexpanded_member_view(tag_t view) {
    return VIEW_is_drafting_member(view) && DSS_VIEW_is_displayed(view) && !DISPLAY_is_view_expanded(view);
}
bool DSS_VIEW_is_on_screen(tag_t view) {
    // A break isn't looked for in the layout itself: it counts as shown when a view of the layout
    // lists it among its breaks.
    return DSS_VIEW_is_displayed(view) || std::ranges::any_of(DSS_LYT_ask_views(), [&](tag_t shown) {
               return std::ranges::count(DWG_ask_facts(shown).breaks, view) > 0;
           });
}
