#include "viewkit/display_state.h"

#include <set>

#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "modelstore/context.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/dss_view.h"

using namespace QDS;

static auto& unready_parts = *new std::set<tag_t>;
static auto& expanded_views = *new std::set<tag_t>;
static auto& lit_views = *new std::set<tag_t>;
static bool processing = false;
static const RDEBUG_token displayed_part_traces{"ProcessDisplayedParts", "Views"};
static double fit_share = 0.8;  // leaves room for rulers and handles

static void put(std::set<tag_t>& set, tag_t member, bool in) {
    set.erase(member);
    if (in && member) set.insert(member);
}

bool Display::PartApi::IsPartDisplayed(tag_t part) { return !DSS_DVC_GetWindowsForPart(part).empty(); }
bool Display::StateApi::IsDisplayReady(tag_t part) { return !unready_parts.contains(part); }
void Display::StateApi::SetDisplayReady(tag_t part, bool ready) { put(unready_parts, part, !ready); }

void Part::ContextRestricted::ProcessDisplayedPart(tag_t part, const char* name, const std::function<void()>& body) {
    struct Processing {
        const tag_t layout = DISPLAY_ask_current_layout();
        const bool was_processing = std::exchange(processing, true);
        ~Processing() {
            processing = was_processing;
            DISPLAY_set_current_layout(layout);
        }
    } const scope;
    const CONTEXT_quiet_scope context;
    if (displayed_part_traces.is_on()) ERROR_lprintf("Processing part %u: %s\n", part, name);
    CONTEXT_set_root_part_quiet(part);
    body();
}
bool Part::ContextRestricted::IsProcessingDisplayedParts() { return processing; }

double base_Display_GetFitPercent() { return fit_share; }
void base_Display_SetFitPercent(double share) { fit_share = share; }

bool DISPLAY_is_view_expanded(tag_t view) { return expanded_views.contains(view); }
void DSS_expand_view(int vseq, bool on) { put(expanded_views, DISPLAY_ask_tag_of_active_vseq(vseq), on); }

void DSS_VPORT_light_border(int vseq, bool on) { put(lit_views, DISPLAY_ask_tag_of_active_vseq(vseq), on); }
bool DSS_VPORT_is_border_lit(int vseq) { return lit_views.contains(DISPLAY_ask_tag_of_active_vseq(vseq)); }

SHED_state_s& SHED_state() {
    static SHED_state_s state;
    return state;
}
