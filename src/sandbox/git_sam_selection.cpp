// The sandbox's selection: how it is set up, and what its options and buttons do.
#include <map>

#include "src/sandbox/git_sam.h"
#include "viewkit/dss_view.h"
#include "viewkit/shown.h"
#include "widgetry/gestures/git.h"
#include "widgetry/gestures/git_debug.h"
#include "widgetry/gestures/git_snap.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/selection/sel_container.h"

namespace QDS::git_sam {

// The menu row in state().objects is the index here, so the rows in make_misc_items must keep this
// order: row 2 gives SEL_SELECT_OBJECTS_BOTH. A row outside 0 to 2 would read past the array.
void set_object_selection(QDUI_selection_s& selection) {
    constexpr int modes[] = {SEL_SELECT_REGULAR_OBJECTS_ONLY, SEL_SELECT_DISPLAY_OBJECTS_ONLY, SEL_SELECT_OBJECTS_BOTH};
    selection.objects = modes[state().objects];
}

// The first four options are bits of one mask, and their values index the array: option 2 sets or
// clears SEL_OVERRIDE_VIEW_GLOBAL and leaves the other bits alone. The later options have fields
// of their own, and whatever is not named ends in the last branch.
void set_option(QDUI_selection_s& selection, SelectionOption option, bool on) {
    constexpr int bits[] = {SEL_EXISTING_MASK, SEL_OVERRIDE_VIEW_AREA, SEL_OVERRIDE_VIEW_GLOBAL, SEL_ONLY_IN_WORK_VIEW};
    if (option < std::ssize(bits))
        selection.options = on ? selection.options | bits[option] : selection.options & ~bits[option];
    else if (option == arcs_at_centre)
        selection.arcs_at_centre = on;
    else if (option == interparts)
        selection.scope = on ? SEL_SCOPE_ANY_PART : SEL_SCOPE_WORK_PART;
    else if (option == components_stay)
        selection.components_stay = on;
    else if (option == work_objects_stay)
        selection.work_objects_stay = on;
    else
        selection.inactive_parts = on;
}

static void GIT_SAM__snap_review_cb(const std::vector<INFER_PT_data_s>& snaps) {
    GIT_DBG_annotate("snap_review_cb(): snap_list.size() == %d", static_cast<int>(snaps.size()));
}
static void GIT_SAM__drag_path_ctx_cb(SEL_filter_s* filter) { SEL_enable_all_wires(filter, true); }

// Sets up the selection inside the sandbox. Choices that outlast a dialog, such as the popup mode,
// are copied from state() here, while later changes come through the handlers of the dialog's
// rows. The callbacks hold the sandbox by reference, so it must stay at its address for as long as
// the selection is in use.
void GIT_SAM__create_selection(Sandbox& sandbox) {
    constexpr int snap_switches = 237564;
    QDUI_selection_s& selection = sandbox.selection;
    GIT_init_context(&selection, &sandbox);
    selection.debug_name = source;
    // Limits the scope to the work part, which agrees with the options that the Sandbox
    // constructor has just cleared.
    set_option(selection, interparts, false);
    selection.filter_manager = std::make_shared<SEL::FilterManager>();
    selection.helper = &sandbox.helper;
    selection.takes_hidden = true;
    selection.callback = [&sandbox](auto*, QDUI_DIALOG_PICK_CB_s* pick) {
        return GIT_SAM__gesture_cb(sandbox, *pick->selection);
    };
    set_object_selection(selection);
    selection.popup_mode = state().popup_mode;
    selection.inherits_any_type = state().inherits_any_type;
    selection.preserves_filter_choice = state().preserves_filter_choice;
    GIT_set_snap_tb_vis_mask(&selection, snap_switches);
    GIT_add_snap_types(&selection, INFER_PT_grid);
    GIT_add_snap_types(&selection, INFER_PT_plain);
    GIT_set_snap_toolbar(&selection, true);
    selection.filter_procedure = [&sandbox](SEL_selected_object_s* object, auto*) {
        return GIT_SAM__filter_proc(sandbox, *object);
    };
    selection.drag_filter = [&sandbox](SEL_selected_object_s* object, auto*) {
        return GIT_SAM__drag_filter_cb(sandbox, object->tag);
    };
    // The switch is read at each double click, so its toggle needs no handler. While it is off,
    // the object is let through without asking GIT_SAM__dbclick_filter_cb.
    selection.double_click_filter = [&sandbox](SEL_selected_object_s* object, auto*) {
        return !state().filters_double_clicks || GIT_SAM__dbclick_filter_cb(sandbox, object->tag);
    };
    selection.popup_callback = [&sandbox](const SEL_selected_object_s& object) {
        return GIT_SAM__popup_cb(sandbox, object.tag);
    };
    selection.snap_client.review = GIT_SAM__snap_review_cb;
    selection.drag_path_filter = GIT_SAM__drag_path_ctx_cb;
    // The toggle outlasts the dialog but the registrations do not, as the destructor takes them
    // back; a new sandbox therefore registers again.
    if (state().tests_containers) GIT_SAM__register_containers(sandbox);
}

// ---- What the work view shows ----
static void for_all_visible(const std::function<void(tag_t object)>& call) {
    for (const DSS_shown_s& shown : DSS_VIEW_ask_shown(DSS_VIEW_ask_work_view()))
        call(DSS_ask_object_at({shown.component, shown.object->tag()}));
}

void select_visible_objects() {
    // The list is completed before the first object is selected, so selecting cannot disturb the
    // walk through the view, and the count is written even if a selection fails later.
    std::vector<SEL_selected_object_s> objects;
    for_all_visible([&](tag_t object) { objects.push_back(SEL_make_selected_object(object)); });
    GIT_DBG_annotate("CYCLE VIS OBJS: count = %d", static_cast<int>(objects.size()));
    for (const SEL_selected_object_s& object : objects)
        GIT_select_single(SEL_ask_current_selection_context(), DSS_VIEW_ask_work_vseq(), &object);
}

// Each visible object is followed by the entities of its body, so the totals in the reports can be
// higher than the number of objects shown.
static std::vector<SEL_selected_object_s> ask_all_visible() {  // the pieces of bodies too
    std::vector<SEL_selected_object_s> objects;
    for_all_visible([&](tag_t object) {
        objects.push_back(SEL_make_selected_object(object));
        for (const RM_entity* piece : RM_ask_entities_of_body(object))
            objects.push_back(SEL_make_selected_object(piece->tag()));
    });
    return objects;
}
static void report(const char* name, const SEL_filter_s& filter, const std::vector<SEL_selected_object_s>& objects) {
    const auto count = std::ranges::count_if(objects, [&](const auto& object) { return filter.admits(object); });
    GIT_DBG_annotate("%s: %d of %d objects", name, static_cast<int>(count), static_cast<int>(objects.size()));
}

// Builds one filter for each type of which the selection admits at least one object, then tries it
// on all objects, also on those the selection refuses. With admitted objects of types 3 and 7
// among ten, two lines appear, 3 before 7 as the map is sorted, and both count out of ten.
void report_types(const QDUI_selection_s& selection) {
    const std::vector<SEL_selected_object_s> objects = ask_all_visible();
    std::map<int, SEL_filter_s> types;
    for (const SEL_selected_object_s& object : objects)
        if (selection.filter.admits(object)) SEL_enable_rm_types(&types[object.type], {object.type}, true);
    for (const auto& [type, filter] : types) report(("RM type " + std::to_string(type)).c_str(), filter, objects);
}

void report_filters(const QDUI_selection_s& selection) {
    constexpr struct {
        const char* name;
        void (*enable)(SEL_filter_s* filter, bool only);
    } filters[] = {{"SEL_enable_all_std_types", SEL_enable_all_std_types},
                   {"SEL_enable_all_bodies", SEL_enable_all_bodies},
                   {"SEL_enable_all_faces", SEL_enable_all_faces},
                   {"SEL_enable_all_edges", SEL_enable_all_edges},
                   {"SEL_enable_all_wires", SEL_enable_all_wires},
                   {"SEL_enable_all_wires_and_edges", SEL_enable_all_wires_and_edges}};
    // Asked once for all the filters, so that their counts refer to the same total.
    const std::vector<SEL_selected_object_s> objects = ask_all_visible();
    for (const auto& [name, enable] : filters) {
        // Each function gets a fresh copy of the selection's filter, so its changes neither reach
        // the next function nor the selection itself.
        SEL_filter_s filter = selection.filter;
        enable(&filter, true);
        report(name, filter, objects);
    }
}

// ---- The session's selection ----
void populate_session_selection(const QDUI_selection_s& selection) {
    // Empties the session's list first, so that it ends up with this selection's objects alone.
    // Display objects are left out.
    PSCM_remove_all_objects(-1);
    for (const SEL_selected_object_s& object : SEL_list_s(selection.selected))
        if (object.type != RM_display_object) PSCM_object_selected(&object);
}

// ---- Containers: whoever picks one of these gets all that are visible of its type ----
static std::vector<SEL_selected_object_s> GIT_SAM__collect_container_objects(QDUI_selection_s*, tag_t container,
                                                                             const SEL_CON_accept_t& accepts) {
    // The picked object only supplies the type. The type is compared first, so accepts is asked,
    // and fills the entry, just for visible objects of that type; those it refuses are dropped.
    const int type = RM_ask_entity_type(container);
    std::vector<SEL_selected_object_s> contents;
    for_all_visible([&](tag_t object) {
        SEL_selected_object_s entry;
        if (RM_ask_entity_type(object) == type && accepts(object, &entry)) contents.push_back(entry);
    });
    return contents;
}

void GIT_SAM__register_containers(Sandbox& sandbox) {
    constexpr int types[] = {RM_point,           RM_line,      RM_arc,  RM_conic, RM_spline, RM_group,
                             RM_drafting_symbol, RM_dimension, RM_csys, RM_view,  91};
    // The ids are kept in the sandbox because they are needed to take the registrations back.
    for (const int type : types)
        sandbox.containers.push_back(SEL_CON_register_ctx(type, GIT_SAM__collect_container_objects));
}
void GIT_SAM__unregister_containers(Sandbox& sandbox) {
    // The list is emptied before the ids are released, so a second call finds nothing to do. The
    // destructor relies on this when the toggle has already been switched off.
    for (const int id : std::exchange(sandbox.containers, {})) SEL_CON_unregister_container_ctx(id);
}

}  // namespace QDS::git_sam
