// Edit Object Display from its beginning to its end: select, edit, and perhaps select again.
#include <utility>

#include "qdutilsint/help/help.h"
#include "qdutilsint/services/edited_list.h"
#include "src/object_display/object_modify.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel_command.h"
#include "widgetry/session/interlocks.h"

using namespace QDS;
using namespace QDS::ObjectModify;

// Runs the display edit as two nested loops. The outer one selects objects and ends unless a
// response has set doSelection again; the inner one shows the dialog until a response settles it.
// One record passes through all steps: the selected objects fill it, the dialog edits its new
// values, and these are then applied or discarded. Destructors release what a pass or the run
// still holds, so cancelling and exceptions take the same way out.
static constexpr MT_attributes_s attributes{.dialog_id = 5021};

// The flag is cleared as it is read, so a second call does nothing; select_new_objects and the end
// of the run may both call this.
static void unlock_undo(Data* data) {
    if (std::exchange(data->undoHasBeenLockedHere, false)) unlock_undo_button();
}

static void go_back_to_selecting(Data* data) {
    data->owning_parts_allowed = false;
    data->doSelection = true;
    discard_unapplied_changes(data);
}

// ---- The dialog's responses. Those that answer, answer whether it is shown again. ----
static bool finish(Data* data) {
    if (!validate_layer_and_grid(data)) return true;
    // ProcessPositiveResponse hands colour 0 to the dialog as -1. It is turned back before the
    // colour is confirmed and applied.
    if (data->new_obj.color == -1) data->new_obj.color = 0;
    if (!confirm_color(data)) {
        go_back_to_selecting(data);
        return false;
    }
    // A failed update keeps the dialog open, and translucency enabled for now can become lasting
    // only after a successful one.
    if (!BUI__object_modify_update(BUI_apply, data, false, BUI_journalled)) return true;
    BUI_reset_session_translucency(BUI_apply, &data->session_translucency);
    return false;
}

static void inherit(Data* data) {
    tag_t chosen = NULL_TAG;
    if (UIFW_choose_by_command("QDS::GatewayUI::Inherit", &chosen) != MT_OK || !chosen) return;
    const int type = RM_ask_entity_type(chosen);
    // These flags must be set before the defaults are loaded, because the loader consults them to
    // decide whether analysis settings come along.
    if (type == RM_spline && !data->curve_tags.empty()) data->inherit_curve_analysis = true;
    if (type == RM_analysis) data->inherit_analysis_object = true;
    // Without this the chosen object's values would be merged with the current ones, and
    // differences would turn into no change.
    data->merge = data->merge_face = false;
    bui_Object_LoadModifyDefaults(data, &data->new_obj, chosen);
    // Opaque is 0 and mixed is -1, so neither enables translucency.
    if (data->new_obj.trans > 0) BUI_set_session_translucency(BUI_translucency_for_now, &data->session_translucency);
}

static void select_new_objects(Data* data) {
    // A count of 1 tells note_kind that it has the first object, and reset_for_new_objects leaves
    // the count alone.
    data->num_processed = 0;
    go_back_to_selecting(data);
    unlock_undo(data);
}

static bool ShowEditObjectDisplayDialog(Data* data) {
    const int response = run_attributes_dialog(data, attributes);
    if (response == MT_OK) return finish(data);
    if (response == to_inherit)
        inherit(data);
    else if (response == to_select_new)
        select_new_objects(data);
    else
        discard_unapplied_changes(data);
    return response == to_inherit;
}

// ---- From the selection to the record ----
static void prepare_list(SEL_list_s* list, OM::Set* group_members) {
    SEL_remove_component_members(list);
    BUI__preprocess_for_group(list, group_members);
    SEL_preprocess_datum_csys(list);
    // The tags are copied first, since removing entries changes the list. Groups stay even if they
    // aren't displayable themselves.
    for (const tag_t object : SEL_ask_tags_in_list(list))
        if (!RM_is_valid_displayable_entity(object) && RM_ask_entity_type(object) != RM_group) list->remove(object);
}

static void reset_for_new_objects(Data* data) {
    data->old_obj = {.uGrid = -1, .vGrid = -1};
    data->merge = data->merge_face = data->forceWidthChange = data->canTranslucencyBeChangedForAnyEntity = false;
    data->curve_tags.clear();
    data->num_bsurf_faces = data->num_faces_showing_poles = data->num_faces_showing_knots = 0;
    data->solid_body_selected = data->part_occurrence_selected = data->translucencyChangeNotYetJournaled = false;
    // An object can only clear these flags, so they start true; those that objects raise start
    // false above.
    data->only_points_selected = data->only_grids_selected = data->only_images_selected = true;
    data->only_point_cloud_selected = data->only_cae_objs_selected = data->only_view_labels_selected = true;
    data->found_only_display_part_objects = true;
    data->found = {};
    data->inherit_curve_analysis = data->inherit_analysis_object = false;
}

static void ProcessPositiveResponse(Data* data) {
    const Trace traced(__func__);
    OM::Set group_members;
    prepare_list(data->sel_list, &group_members);
    reset_for_new_objects(data);
    // A zero answer marks the lock as this command's own, to be released by unlock_undo.
    if (!lock_undo_button()) data->undoHasBeenLockedHere = true;
    init_ao_data_once();

    data->groupMembersSet = &group_members;
    for (SEL_selected_object_s& entry : *data->sel_list) BUI__ProcessSelectedObject(data, &entry);
    // The set is local to this function, so the record mustn't keep its address.
    data->groupMembersSet = nullptr;
    data->owning_parts_allowed = !data->part_occurrence_selected && !data->found_only_display_part_objects;
    // Needs the counts of all objects, and must precede the copy into new_obj.
    set_pole_knot_display_defaults(data);
    data->new_obj = data->old_obj;
    if (data->new_obj.color == 0) data->new_obj.color = -1;
    data->current_translucency = data->old_obj.trans;

    SEL_highlight_list(data->sel_list);
    for (bool again = !data->sel_list->empty(); again;) again = ShowEditObjectDisplayDialog(data);
}

namespace {

class Pass {  // whatever happens, nothing stays lit, nor translucent for now
public:
    explicit Pass(Data* data) : m_data(data) { data->doSelection = false; }
    // Previewing isn't applying, so this ends translucency enabled for now, while one made lasting
    // in finish() stays.
    ~Pass() {
        SEL_free_list(m_data->sel_list);
        BUI_reset_session_translucency(BUI_preview, &m_data->session_translucency);
    }
    Pass(const Pass&) = delete;

private:
    Data* const m_data;
};

struct Run {
    SEL_list_s list;
    Data data;
    ~Run() { unlock_undo(&data); }
};

}  // namespace

static void DoSelectionAndEdit(Data* data, const SEL_filter_s& filter) {
    const Trace traced(__func__);
    const Pass pass(data);
    const SEL_list_s* edited = ask_edit_list();
    if (!edited->empty() && RM_ask_entity_type(edited->back().tag) == RM_analysis) {
        SEL_add_tag_to_list(data->sel_list, edited->back().tag);
    } else {
        QDUI_selection_s selection{
            .scope = SEL_SCOPE_ANY_PART, .filter = filter, .filter_procedure = object_display_filter_proc};
        if (SEL_select_class_or_inherit(nat110("Select objects to edit"), &selection) != SEL_class_ok) return;
        *data->sel_list = std::move(selection.selected);
    }
    ProcessPositiveResponse(data);
}

static SEL_filter_s make_filter(tag_t part) {
    using namespace SEL::DialogFilterManager;
    SEL::FilterList main_filters, face_filters;  // the main ones take faces too
    if (IsFilterReplaceAllowed(BUI_object_display_dialog)) {
        ReplaceSelFilterListFromOtherApps(BUI_object_display_dialog, &main_filters);
    } else {
        BUI__InitializeSelection(part, main_filters, face_filters);
        // The additions must come second, as BUI__InitializeSelection clears the list.
        AppendSelFilterListFromOtherApps(BUI_object_display_dialog, &main_filters);
    }
    return main_filters;
}

void BUI_modify_object(bool add_undo_marks) {
    const Trace traced(__func__);
    const HELP_context help("gwy_objectDisplay");
    GetApplyToAllFaces();
    GetApplyToOwningParts();
    const tag_t part = CONTEXT_ask_root_part();
    Run run;
    BUI__InitializeModifyData(part, &run.data, &run.list, add_undo_marks);
    const SEL_filter_s filter = make_filter(part);
    while (run.data.doSelection) DoSelectionAndEdit(&run.data, filter);
}
