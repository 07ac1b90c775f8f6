// Which selections the ribbon's tab takes, and how they get into its record.
#include "corebase/error.h"
#include "modelaid/look_facts.h"
#include "modelstore/context.h"
#include "occtree/occ.h"
#include "prefstore/pman.h"
#include "sheetwork/drafting_facts.h"
#include "src/object_display/ribbon_tool.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/view.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/selection/sel_command.h"

namespace QDS::DisplayUI {

static bool is_on_drawing(tag_t view) { return VIEW_ask_type(view) == VIEW_sheet || VIEW_is_drafting_member(view); }

// The order of the tests matters: views are settled before the test for displayable entities, and
// groups are let through it by name.
static bool can_edit(tag_t object) {
    static constexpr int refused_view_type = 17;
    static const std::set<int> refused_types{// the bare numbers are kinds of other applications
                                             RM_feature,   RM_sketch,     RM_drawing, RM_drafting_symbol,
                                             RM_dimension, RM_expression, RM_no_type, RM_analysis,
                                             177,          155,           158,        7};
    // A tag with no object behind it doesn't block the rest of the selection.
    if (!TAG_ask_pointer_of_tag(object)) return true;
    const int type = SEL_make_selected_object(object).type;
    if (type == RM_view) return !is_on_drawing(object) && VIEW_ask_type(object) != refused_view_type;
    if (!RM_is_valid_displayable_entity(object) && type != RM_group) return false;
    if (type == RM_annotation || type == RM_dimension || type == RM_drafting_symbol) return false;
    // An object that lies in a view is judged by that view alone; the tests below are for the
    // others.
    if (const tag_t view = DWG_ask_facts(object).view) return !is_on_drawing(view);
    return !LOOK_ask_facts(object).suppressed_pmi && !refused_types.contains(type);
}

static bool read_default(const char* name) {
    // The 0 stands if the preference can't be read, so the answer is then no.
    int value = 0;
    ERROR_catch(ObjectDisplayRibbonTool::source, [&] {
        value = PMAN_ask_int(name);
        return 0;
    });
    return value == 1;
}

void ObjectDisplayRibbonTool::UpdateObjectList(const std::set<tag_t>& added, const std::set<tag_t>& removed,
                                               bool reset) {
    // The members came from the groups of the earlier selection; LoadSelection collects them
    // afresh.
    ForgetGroupMembers();
    if (reset) m_objects.clear();
    m_objects.insert(added.begin(), added.end());
    // Removal comes after insertion, so an object in both sets ends up outside.
    for (const tag_t object : removed) m_objects.erase(object);
}

bool ObjectDisplayRibbonTool::CanEditSelection() {
    if (m_objects.empty()) return false;
    if (std::ranges::all_of(AskObjects(), can_edit)) return true;
    m_highlighted = false;
    return false;
}

bool ObjectDisplayRibbonTool::LoadSelection(const SEL_list_s* list) {
    if (list->empty()) return true;
    m_list = *list;
    // This clears the record and hands it the address of m_list, so the list is copied first and
    // the merge comes later.
    PrepareModifyData();
    SEL_remove_component_members(&m_list);

    OM::Set group_members;
    const std::size_t count = m_list.size();
    BUI__preprocess_for_group(&m_list, &group_members);
    // A changed length is the sign that groups were opened. The new entries were not picked by the
    // user, so they are noted as members and tested in their own right before anything is merged.
    if (m_list.size() != count) {
        for (const SEL_selected_object_s& object : m_list)
            if (!m_objects.contains(object.tag)) m_members.insert(object.tag);
        if (m_list.empty() || !CanEditSelection()) return false;
    }
    SEL_preprocess_datum_csys(&m_list);
    MergeObjects(group_members);
    RefreshControls();
    HighlightObjects();
    return true;
}

// The two defaults are static: they are read on the first call and kept for the rest of the
// session.
void ObjectDisplayRibbonTool::PrepareModifyData() {
    // The ribbon has no switches for these, and doesn't follow the dialog's.
    static const bool all_faces = read_default("QD_applyToAllFaces"),
                      owning_parts = read_default("QD_applyToOwningParts");
    m_data = {};
    BUI__InitializeModifyData(CONTEXT_ask_root_part(), &m_data, &m_list, true);
    m_data.int_apply_to_all_faces = all_faces;
    m_data.int_apply_to_owning_parts = owning_parts;
    m_data.doSelection = false;
    // The ribbon has no controls for the grids. Both halves of the record end up mixed, so they
    // don't differ and aren't written.
    m_data.old_obj.uGrid = m_data.old_obj.vGrid = mixed;
    m_data.old_obj.mark_name = "Object Display Ribbon";  // with a name, the merge tells mixed values from 0
    m_data.only_points_selected = m_data.only_grids_selected = m_data.only_images_selected = true;
    m_data.only_point_cloud_selected = m_data.only_view_labels_selected = true;
    m_data.found_only_display_part_objects = m_data.owning_parts_allowed = true;
}

void ObjectDisplayRibbonTool::MergeObjects(OM::Set& group_members) {
    m_data.groupMembersSet = &group_members;
    for (SEL_selected_object_s& object : m_list) BUI__ProcessSelectedObject(&m_data, &object);
    // The set is a local of LoadSelection, so the pointer must not stay in the record.
    m_data.groupMembersSet = nullptr;
    if (m_data.part_occurrence_selected || m_data.found_only_display_part_objects) m_data.owning_parts_allowed = false;
    m_data.old_obj.mark_name = nullptr;
    // A colour of 0 counts as mixed, so no colour that the user picks can equal the baseline by
    // chance.
    if (!m_data.old_obj.color) m_data.old_obj.color = mixed;
    // Old and new start out equal; from here on a difference between them is a change made on the
    // ribbon.
    m_data.new_obj = m_data.old_obj;
    m_data.current_translucency = m_data.old_obj.trans;
}

void ObjectDisplayRibbonTool::ClearSelection() {
    m_list.clear();
    ForgetGroupMembers();
    // While the tab is active the objects stay lit. m_objects isn't cleared here, so they can
    // still be found and unlit.
    if (m_highlighted && m_controls && !m_controls->tab.IsActive()) UnhighlightObjects();
}

// Nobody else knows that they are lit.
void ObjectDisplayRibbonTool::ForgetGroupMembers() {
    // The set is emptied as the loop starts. A member that the user has meanwhile selected keeps
    // its highlight, which now belongs to the selection.
    for (const tag_t member : std::exchange(m_members, {}))
        if (!PSCM_is_on_list(member)) DSS_HILT_unhighlight_object(member);
}

// Members are noted only if they aren't among the selected objects, so the two sets join without
// duplicates.
std::vector<tag_t> ObjectDisplayRibbonTool::AskObjects() const {
    std::vector<tag_t> objects(m_objects.begin(), m_objects.end());
    objects.insert(objects.end(), m_members.begin(), m_members.end());
    return objects;
}

void ObjectDisplayRibbonTool::HighlightObjects() {
    for (const tag_t object : AskObjects())
        if (m_members.contains(object) || PSCM_is_on_list(object))
            DSS_HILT_highlight_object(object);  // a change of layer may have dropped it
    m_highlighted = !m_objects.empty();
}

void ObjectDisplayRibbonTool::UnhighlightObjects() {
    for (const tag_t object : AskObjects()) DSS_HILT_unhighlight_object(object);
    m_highlighted = false;
}

}  // namespace QDS::DisplayUI
