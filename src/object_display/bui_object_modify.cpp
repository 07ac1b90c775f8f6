// The record, what may be selected for it, and the session's translucency.
#include <algorithm>
#include <memory>
#include <utility>

#include "featurecore/frec_facts.h"
#include "groupwork/group.h"
#include "layerdesk/move_facts.h"
#include "modelaid/look_facts.h"
#include "modelaid/looks.h"
#include "modelstore/layer_states.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_file.h"
#include "occtree/as_shown.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "prefstore/pman.h"
#include "sheetwork/dwg.h"
#include "sheetwork/sx.h"
#include "src/object_display/object_modify.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/visual_options.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/selection/sel_command.h"

using namespace QDS;
using namespace QDS::ObjectModify;

// Sets up the record that the edit works on, decides what may be picked for it, and moves the
// session's translucency between off, for now and on. The preferences come first, because the
// record copies the session flags they fill. Picking is narrowed twice: a filter admits kinds,
// then a procedure judges each candidate by its facts. Groups in the finished list are widened to
// their members. The translucency state belongs to the caller, who passes it in by pointer.
static bool is_analysis_part(tag_t part) {
    return PART_is_fem_part(part) || PART_is_afem_part(part) || PART_is_simulation_part(part);
}

// The new record is built completely before it is assigned, so the initializers can still read the
// old one. What isn't named here falls back to its default, and doSelection is set so that the
// caller's loop makes its first pass.
void BUI__InitializeModifyData(tag_t part, Data* data, SEL_list_s* list, bool add_undo_marks) {
    const Trace traced(__func__);
    const auto cleared = [](const Values& values) {
        return Values{.show_object_name = values.show_object_name,
                      .point_symbol = values.point_symbol,
                      .point_show_through = values.point_show_through,
                      .mark_name = values.mark_name};
    };
    *data = {.new_obj = cleared(data->new_obj),
             .old_obj = cleared(data->old_obj),
             .sel_list = list,
             .int_apply_to_all_faces = session.apply_to_all_faces,
             .int_apply_to_owning_parts = session.apply_to_owning_parts,
             .add_undo_marks = add_undo_marks,
             .only_cae_objs_selected = data->only_cae_objs_selected,
             .is_fem_or_simulation_part = is_analysis_part(part),
             .doSelection = true};
}

// Only a stored 1 counts as yes. A preference that can't be read is traced and taken as no, so the
// command still starts.
static bool read_preference(const char* name) try {
    return PMAN_ask_int(name) == 1;
} catch (const Error::Exception& error) {
    trace("In ERROR_RECOVER block:  error %d [%s]", error.GetCode(), error.what());
    return false;
}
void ObjectModify::GetApplyToAllFaces() {
    // The exchange lets the preference in once per process, even if reading it fails. Later calls
    // keep what the session flag has become since.
    static bool first_time = true;
    if (std::exchange(first_time, false)) session.apply_to_all_faces = read_preference("QD_applyToAllFaces");
}
void ObjectModify::GetApplyToOwningParts() {
    static bool first_time = true;
    if (std::exchange(first_time, false)) session.apply_to_owning_parts = read_preference("QD_applyToOwningParts");
}

// ---- Selecting ----
// Kinds of other applications, which have no names here.
static const std::vector<int> foreign_types{14, 198, 191, 177, 248, 158, 155, 254, 251,
                                            87, 88,  98,  90,  99,  145, 30,  151};
static const std::vector<int> model_subtypes{124}, analysis_subtypes{108, 109}, common_subtypes{169, 170, 171};
static const std::vector<SEL_triple_s> types_without_looks{{RM_view}, {160}, {152}};
static constexpr int analysis_part_type = 191, cae_mesh_type = 232;

void BUI__InitializeSelection(tag_t part, SEL::FilterList& main_filters, SEL::FilterList& face_filters) {
    const Trace traced(__func__);
    SEL_filter_s* filter = &main_filters;
    SEL_clear_filter(filter);
    // An analysis part starts from the empty filter and admits just the kinds named here, whereas
    // other parts start from all standard kinds and add to them.
    if (is_analysis_part(part)) {
        SEL_enable_all_wires(filter);
        SEL_enable_rm_types(filter, {RM_csys, RM_point, RM_plane, analysis_part_type, RM_grid, RM_datum_plane});
        SEL_enable_rm_subtypes(filter, analysis_subtypes);
        SEL_enable_rm_types(filter, {RM_cae_geometry, cae_mesh_type});
    } else {
        SEL_enable_all_std_types(filter);
        SEL_enable_rm_types(filter, foreign_types);
        SEL_enable_rm_types(filter, {RM_sketch, RM_motion_joint, RM_motion_marker, RM_annotation, RM_grid, RM_image,
                                     RM_section_line, RM_point_cloud});
        SEL_enable_rm_subtypes(filter, model_subtypes);
        SEL_disable_filter_triples(filter, types_without_looks);
    }
    SEL_enable_rm_subtypes(filter, common_subtypes);
    for (SEL_filter_s* list : {&main_filters, &face_filters}) {
        SEL_enable_all_faces(list);
        SEL_enable_named_filter(list, "ORVANE_FE_FACET_FACE");
    }
    SEL_enable_named_filter(filter, "ORVANE_FE_FACET_SOLID_BODY");
    SEL_enable_named_filter(filter, "ORVANE_FE_FACET_SHEET_BODY");
}

bool ObjectModify::is_in_locked_view(tag_t object) { return DWG_ask_facts(DWG_ask_facts(object).view).locked; }

// A piece of a datum coordinate system stands for the whole.
static tag_t ask_whole_csys(tag_t object) {
    const tag_t feature = DATUM_CSYS_ask_feature_of_component(object);
    if (!feature) return object;
    // The feature is preferred, but only while it is globally selectable. Otherwise its coordinate
    // system piece stands in, and without one the picked object stays as it is.
    if (LAYER_ask_facts(feature).globally_selectable) return feature;
    for (const tag_t piece : FREC_facts(TAG_ask<FEATURE_RECORD>(feature)).components)
        if (RM_ask_entity_type(piece) == RM_csys) return piece;
    return object;
}

static bool is_hidden_away(tag_t object) {
    return LOOK_ask_facts(object).suppressed_pmi || LAYER_ask_facts(object).drafting_view_curve;
}

bool ObjectModify::ObjectDisplayFilter(SEL_selected_object_s* object, QDUI_selection_s* selection) {
    constexpr int hidden_section_layer = LAYER_count + 1, internal_point = 3;
    if (!ERROR_check(object, source, "Never condition true: true_candidate == nullptr")) return false;
    if (is_hidden_away(object->tag)) return false;
    const tag_t tag = object->tag;
    // The other applications are asked last in this condition, so they never see a candidate that
    // the tests before it have refused.
    if (DWG_ask_facts(DWG_ask_facts(tag).view).associative_detail || LAYER_ask_facts(tag).mirrored_annotation ||
        SX_ask_line_of_curve(tag) ||
        !SEL::DialogFilterManager::FilterCallBackFromOtherApps(object, selection, BUI_object_display_dialog))
        return false;
    const LOOK_facts_s& facts = LOOK_ask_facts(tag);
    if (object->type == RM_section_line && ES_ask_entity_layer(tag) == hidden_section_layer) return false;
    if (is_in_locked_view(tag) || facts.sketch_axis) return false;
    if (object->type == RM_point && (facts.sketch_origin || object->subtype == internal_point)) return false;
    return true;
}

int ObjectModify::object_display_filter_proc(SEL_selected_object_s* object, QDUI_selection_s* selection) {
    if (!ERROR_check(object, source, "Never condition true: true_candidate == nullptr")) return false;
    // The piece that was picked is tested before it is exchanged, as ObjectDisplayFilter will only
    // see the whole.
    if (is_hidden_away(object->tag)) return false;
    if (const tag_t whole = ask_whole_csys(object->tag); whole != object->tag) {
        // The entry is changed in place, so the whole is what gets selected. Type and subtype must
        // follow the tag, because ObjectDisplayFilter decides by them.
        object->tag = whole;
        SEL_ask_entity_type_and_subtype(whole, &object->type, &object->subtype);
    }
    return ObjectDisplayFilter(object, selection) && !LOOK_ask_facts(object->tag).refused_as_member;
}

// Adds the members of each listed group to the list. With G and A listed and G holding A and B,
// the list becomes G, A and B, while group_members keeps only B, which BUI__ProcessSelectedObject
// then skips. A group inside a group is added but not opened, as the loop runs over the tags
// listed at the start.
void BUI__preprocess_for_group(SEL_list_s* list, OM::Set* group_members) {
    const Trace traced(__func__);
    if (!ERROR_check(list, source, "s_list != NULL")) return;
    const std::vector<tag_t> listed = SEL_ask_tags_in_list(list);
    OM::Set all(listed.begin(), listed.end());
    bool has_group = false;
    for (const tag_t object : listed) {
        if (RM_ask_entity_type(object) != RM_group) continue;
        has_group = true;
        const tag_t component = OCC_ask_part_occurrence(object);
        // Members are asked of the original group, so each is translated back to how it appears in
        // the component.
        for (const tag_t member : GROUP_ask_members(OCC_ask_original_entity(object))) {
            all.insert(OCC_ask_as_shown(component, member));
            if (!component && group_members) group_members->insert(member);
        }
    }
    if (!has_group) return;
    all.erase(NULL_TAG);
    // What was listed in its own right is no mere member and must still be processed.
    if (group_members)
        for (const tag_t object : listed) group_members->erase(object);
    SEL_free_list(list, false);
    for (const tag_t object : all) SEL_add_tag_to_list(list, object);
}

// True only if the root part is read-only and at least one entry lies in it. A null or empty list
// gives false.
bool BUI__isPartReadOnly(SEL_list_s* list) {
    const tag_t root = CONTEXT_ask_root_part();
    return list && !list->empty() && PART_ask_read_only(root) &&
           std::ranges::count(*list, root, [](const auto& entry) { return PART_ask_part_of_object(entry.tag); }) > 0;
}

// ---- Menus ----
DisplayUI::ILineFontUI* ObjectModify::get_line_font_ui(bool refresh) {
    // Built on the first call and kept until the program ends. The pointer handed out stays owned
    // here, so callers mustn't delete it.
    static const std::unique_ptr<DisplayUI::ILineFontUI> menu(
        DisplayUI::LineFontUIFactory::GetUI({.font_options = Part::GetLineStyleOptions_6(true)}, nullptr, false));
    if (refresh) menu->ResetOptions(menu->GetFontOptions());
    return menu.get();
}
const DisplayUI::ILineWidthUI& ObjectModify::get_line_width_ui() {  // all parts have the same widths
    static const std::unique_ptr<DisplayUI::ILineWidthUI> menu(
        DisplayUI::LineWidthUIFactory::GetEditObjWidthUI(DisplayUI::LineWidthUI_nine, nullptr));
    return *menu;
}

static constexpr std::array<int, 3> markers{POINT_no_marker, POINT_dot, POINT_filled_circle};  // by row

int ObjectModify::marker_to_point_symbol_option(int marker) {
    // A marker outside the table gets row 0, the same as POINT_no_marker, so it can't be recovered
    // from the row.
    const auto found = std::ranges::find(markers, marker);
    return found == markers.end() ? 0 : static_cast<int>(found - markers.begin());
}
int ObjectModify::point_symbol_option_to_marker(int option) {
    return option >= 0 && option < std::ssize(markers) ? markers[option] : POINT_no_marker;
}

// ---- The session's translucency ----
static void set_temporary_translucency(bool enable) { CGP_disable_translucency(DSS_DVC_ask_current_device(), !enable); }

void BUI_set_session_translucency(int new_setting, int* state) {
    // The window may have been changed elsewhere, so the state is corrected before the request is
    // looked at. A window that shows translucency means on; one that doesn't turns a remembered on
    // into off.
    const int window = DSS_DVC_ask_current_device();
    if (!DSS_is_translucency_disabled(window))
        *state = BUI_translucency_on;
    else if (*state & BUI_translucency_on)
        *state = BUI_translucency_off;

    if (new_setting == BUI_translucency_on) {
        if (*state & BUI_translucency_on) return;
        *state = BUI_translucency_on;
        DSS_disable_translucency(window, false);
        if (DWG_ask_current_drawing()) VISOPT_options().drawing_translucency = true;
    } else if (new_setting == BUI_translucency_for_now) {
        // Only off can become for now, so a lasting setting is never downgraded.
        if (*state != BUI_translucency_off) return;
        *state = BUI_translucency_for_now;
        set_temporary_translucency(true);
    } else {
        // Off ends only what was enabled for now. A lasting setting isn't switched off in the
        // window.
        if (*state == BUI_translucency_for_now) set_temporary_translucency(false);
        *state &= ~BUI_translucency_for_now;
    }
}

static bool ask_translucency_performance_warning() {
    constexpr int always = 1;
    if (VISOPT_options().no_translucency_warning) return true;
    const int response = mtWarningDialog(
        nat110("Translucency Performance Warning"),
        {nat110("Enabling translucency degrades graphics performance."),
         nat110("(You can use Preferences->Visualization Performance \nto evaluate graphics performance.)"),
         nat110("\nWould you like translucency to be enabled?")},
        {{"", MT_OK}, {"OK Always", always}, {"", MT_CANCEL}});
    if (response == always) VISOPT_options().no_translucency_warning = true;
    return response != MT_CANCEL;
}

void BUI_reset_session_translucency(int apply_changes, int* state) {
    // Anything but applying gives the temporary translucency up.
    if (apply_changes != BUI_apply) return BUI_set_session_translucency(BUI_translucency_off, state);
    if (*state != BUI_translucency_for_now) return;
    // If the window already shows translucency, this turns for now into on, and the question below
    // is skipped. If the user declines, the state stays for now until a reset without applying
    // ends it.
    BUI_set_session_translucency(BUI_translucency_for_now, state);  // the window may have changed meanwhile
    if (*state == BUI_translucency_for_now && ask_translucency_performance_warning())
        BUI_set_session_translucency(BUI_translucency_on, state);
}
