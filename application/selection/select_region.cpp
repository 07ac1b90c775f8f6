// Picks what lies in a region that the user outlines.
#include "application/command.h"
#include "application/console/object_names.h"
#include "qdutilsint/selection/region.h"
#include "viewkit/dss_view.h"
#include "widgetry/gestures/git.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/selection/sel_area.h"

namespace {
// Keeps the outlining tool active for as long as the object lives. The destructor switches it off
// and clears the prompt, so this also happens when the dialog is cancelled or something throws.
struct Crayon {
    Crayon() {
        CRAYON_config_sel_cb(&selection);
        CRAYON_set_plane(CRAYON_view_plane, nullptr, nullptr);
        CRAYON__activate_crayon(&region, &selection);
        // The callback holds this object's address, which is why copying is ruled out below.
        selection.callback = [this](auto*, auto*) { CRAYON_process_gesture(&region, &selection); };
    }
    ~Crayon() {
        CRAYON__deactivate_crayon(&region, &selection, false, true);
        mtClearPromptArea();
    }
    Crayon(const Crayon&) = delete;

    QDUI_selection_s selection;
    CRAYON__data_s region;
};
}  // namespace

// Answers the outlined area, or nothing if the dialog ends without OK.
static std::optional<SEL_area_s> ask_region() {
    constexpr std::size_t least_points = 3;
    Crayon crayon;
    // Runs on OK. With two points it shows the message and answers false; with three or more it
    // clears the message, closes the outline and answers true.
    const auto close = [&](auto*, auto*) {
        const bool encloses = crayon.region.points.size() >= least_points;
        mtStatusAreaImmediate(encloses ? "" : "A region needs three points");
        if (encloses) CRAYON__close_region(&crayon.region, true);
        return encloses;
    };
    const MT_items items{{MT_SELECTION, "", &crayon.selection}, {MT_OK_CB, close}};
    if (mtDialogExtended("Click corners or drag; OK stands for MB2", "Select Region", items) != MT_OK) return {};
    // The area is built from the view and the points before the crayon's destructor runs.
    return SEL_area_s(crayon.region.view, crayon.region.points);
}

static void select_region() {
    const std::optional<SEL_area_s> area = ask_region();
    if (!area) return;
    QDUI_selection_s* session = SEL_ask_persistent_context();
    // The session's own filter limits what the region yields, and the objects go in as one event,
    // as if picked together. The text that comes back is empty unless the pick was refused.
    const std::string refusal = SEL_deliver(session, {.code = SEL_SELECTED_SEVERAL,
                                                      .vseq = DSS_VIEW_ask_active_vseq_of_tag(area->view()),
                                                      .several = SEL_ask_objects_in_area(*area, session->filter)});
    // Lists what the session holds as picked afterwards, which can be more than the region added.
    UI_print(refusal.empty() ? "Picked " + list_names(SEL_ask_tags_in_list(&session->picked)) + "." : refusal);
}

static const Command command{{.name = "Select Region",
                              .menu = "Edit > Selection",
                              .help = "Picks what lies wholly in a region that you outline.",
                              .obstacle = needs_work_part,
                              .run = select_region}};
