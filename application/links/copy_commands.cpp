// The commands that copy geometry from one part into another, as links.
#include <set>

#include "application/command.h"
#include "featureops/exchange.h"
#include "modelaid/neighbours.h"
#include "modelstore/part.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "qdutilsint/links/ui_dc.h"
#include "qdutilsint/links/ui_extract.h"
#include "qdutilsint/links/ui_plexa_copy.h"
#include "widgetry/menus/mb.h"
#include "widgetry/menus/mb_state.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/answer.h"

// The components that are selected, or that selected geometry lies in; none for the displayed part's own.
static std::set<tag_t> ask_sources() {
    std::set<tag_t> sources;
    for (const tag_t object : SEL_PSCM_ask_tags_in_persistent_list()) {
        const tag_t component = OCC_ask_part_occurrence(object);
        const bool is_in_work_part = PART_ask_part_of_object(object) == CONTEXT_ask_work_part();  // such as a feature
        sources.insert(!component && is_in_work_part ? CONTEXT_ask_work_occ() : component);
    }
    return sources;
}

// Runs a command on the only one, or else on the work part. Selected geometry is what the command's dialog begins with.
template <int (*command)(tag_t part, tag_t component)> static void on_source() {
    const std::set<tag_t> sources = ask_sources();
    const tag_t component = sources.empty() ? NULL_TAG : *sources.begin(),
                part = OCC_ask_part_of_part_occ_tol(component);
    const tag_t displayed = CONTEXT_ask_root_part();
    if (component) PSCM_tag_deselected(component);
    if (part)
        command(part, component);
    else
        command(CONTEXT_ask_work_part(), CONTEXT_ask_work_occ());
    PSCM_remove_all_objects(-1);
    const tag_t now = CONTEXT_ask_root_part();
    if (now == displayed) return;
    UI_print(PART_name_for_display(now) + " is displayed.");
    if (const std::vector<std::string> hidden = MODL_ask_exported(now).hidden; !hidden.empty())
        UI_print("Hidden, as in its source: " + UI_list(hidden) + ".");
}

static int create_mirror_part(tag_t part, tag_t) { return UI_PLEXA_create_linked_mirror_part(part); }

static std::string needs_assembly() {
    return OCC_ask_root_of_occ_part(CONTEXT_ask_root_part()) ? "" : "Display an assembly first.";
}
template <std::string (*needs)()> static std::string needs_one_source() {
    return ask_sources().size() > 1 ? "What is picked lies in several components: pick from one only." : needs();
}
static std::string needs_something_to_copy() {
    const bool has_source = !ask_sources().empty() || !RM_ask_entities_of_part(CONTEXT_ask_work_part()).empty();
    const std::string obstacle = needs_assembly();
    return obstacle.empty() && !has_source ? "Pick the component to copy from first." : obstacle;
}
static std::string needs_selection() {
    if (SEL_PSCM_ask_tags_in_persistent_list().empty())
        return "Pick faces, bodies, datums, sketches or strings of other parts first.";
    return needs_assembly();
}

// The command that comes next takes only the copy of such an object.
static std::string needs_last_pick(bool fits, const char* instead) {
    const std::string obstacle = needs_selection();
    return obstacle.empty() && !fits ? instead : obstacle;
}
static int ask_type_of_last_pick() {
    const std::vector<tag_t> picked = SEL_PSCM_ask_tags_in_persistent_list();
    return picked.empty() ? RM_no_type : RM_ask_entity_type(picked.back());
}
static std::string needs_sketch() {
    const int type = ask_type_of_last_pick();
    return needs_last_pick(type == RM_sketch || RM_is_curve_type(type), "Pick a sketch of another part.");
}
static std::string needs_datum_plane() {
    return needs_last_pick(ask_type_of_last_pick() == RM_datum_plane, "Pick a datum plane of another part.");
}

// What linking may hide, as far as it is shown: what is selected, and the bodies of selected faces.
static std::set<tag_t> ask_shown_sources() {
    std::set<tag_t> sources;
    for (const tag_t object : SEL_PSCM_ask_tags_in_persistent_list())
        sources.insert(es7009(object) ? es7009(object) : object);
    std::erase_if(sources, ES_is_blanked);
    return sources;
}

static void link_selection_by(void (*link)(), const char* title) {
    const bool can_link = UI_EXTRACT_has_linkable_selection();
    const std::set<tag_t> sources = ask_shown_sources();
    link();  // which tells by itself what a part doesn't offer
    std::vector<std::string> hidden;
    for (const tag_t source : sources)
        if (ES_is_blanked(source)) hidden.push_back(OM_ask_user_name(source));
    if (!hidden.empty())
        UI_print("Hidden until the link is deleted: " + UI_list(hidden) +
                 ". While its component is the work part, Show in the Part Navigator brings it back.");
    if (!can_link) mtMessage(title, {"Nothing that is selected can be linked into the work part."});
}
static void link_selection() {
    link_selection_by([] { UI_EXTRACT_link_to_work_part(true, nullptr); }, "Link to Work Part");
    PSCM_remove_all_objects(-1);
}

static void link_geometry() {
    UI_PLEXA_copy_geometry_to_work_part(UI_PLEXA_copy_curves | UI_PLEXA_copy_datums | UI_PLEXA_copy_faces |
                                        UI_PLEXA_copy_bodies);
}

static const Command commands[] = {
    Command{{.name = "Interpart Copy",
             .menu = "Assemblies",
             .help = "Links geometry of the selected component, or of the work part, into other components.",
             .obstacle = needs_one_source<needs_something_to_copy>,
             .run = on_source<UI_PLEXA_copy_geometry>}},
    Command{{.name = "Copy Geometry to Part",
             .menu = "Assemblies",
             .help = "Links geometry into another open part, wherever the two stand.",
             .obstacle = needs_work_part,
             .run = UI_PLEXA_copy_geometry_to_part}},
    Command{{.name = "Copy Geometry to New Part",
             .menu = "Assemblies",
             .help = "Links geometry into a new part.",
             .obstacle = needs_work_part,
             .run = UI_PLEXA_copy_geometry_to_new_part}},
    Command{{.name = "Copy Geometry to Work Part",
             .menu = "Assemblies",
             .help = "Links one curve, edge, datum, face or body of another component into the work part.",
             .obstacle = needs_assembly,
             .run = link_geometry}},
    Command{{.name = "Copy Point to Work Part",
             .menu = "Assemblies",
             .help = "Links a point that is snapped to on another component into the work part.",
             .obstacle = needs_assembly,
             .run = [] { UI_PLEXA_copy_geometry_to_work_part(UI_PLEXA_copy_points); }}},
    Command{{.name = "Link to Work Part",
             .menu = "Assemblies",
             .help = "Links what is selected into the work part, and hides the originals.",
             .obstacle = needs_selection,
             .run = link_selection}},
    Command{{.name = "Link and Extrude",
             .menu = "Assemblies",
             .help = "Links the selected sketch into the work part, and starts Extrude on the copy.",
             .obstacle = needs_sketch,
             .run = [] { link_selection_by(UI_EXTRACT_link_and_extrude, "Link and Extrude"); }}},
    Command{{.name = "Link and Sketch",
             .menu = "Assemblies",
             .help = "Links the selected datum plane into the work part, and starts Sketch on the copy.",
             .obstacle = needs_datum_plane,
             .run = [] { link_selection_by(UI_EXTRACT_link_and_sketch, "Link and Sketch"); }}},
    Command{{.name = "Create New Level",
             .menu = "Assemblies",
             .help = "Adds a new component to the selected one, or to the work part, with links to its geometry.",
             .obstacle = needs_one_source<needs_work_part>,
             .run = on_source<UI_PLEXA_create_component>}},
    Command{{.name = "Create Linked Part",
             .menu = "Assemblies",
             .help = "Makes a part that follows the selected component, or the work part.",
             .obstacle = needs_one_source<needs_work_part>,
             .run = on_source<UI_PLEXA_create_linked_part>}},
    Command{{.name = "Create Linked Mirror Part",
             .menu = "Assemblies",
             .help = "Makes a part that follows the selected component, or the work part, as its mirror image.",
             .obstacle = needs_one_source<needs_work_part>,
             .run = on_source<create_mirror_part>}},
    Command{{.name = "Create Linked Geometry",
             .menu = "Assemblies",
             .help = "Links geometry of another component, and hands it to the dialog that is asking.",
             .run = UI_DC_create_linked_geometry,
             .id = UI_DC_button}}};

[[maybe_unused]] static const bool is_off = [] {  // until a dialog asks for it
    MB_main_set_availability(UI_DC_button, false);
    MB_explain(UI_DC_button, "Start \"Sketch\" first: its dialog takes the copy.");
    return true;
}();
