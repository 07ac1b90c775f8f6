// From the selected objects into the record: what kinds they are, and which looks they have in common.
#include <optional>
#include <utility>

#include "groupwork/group.h"
#include "modelaid/look_facts.h"
#include "modelaid/looks.h"
#include "modelstore/solid.h"
#include "occtree/as_shown.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "planecurve/sket.h"
#include "src/object_display/object_modify.h"
#include "viewkit/dss_hilt.h"

using namespace QDS;
using namespace QDS::ObjectModify;

namespace {

// Reduces the selected objects to one record of the looks they share and the kinds they are.
// BUI__ProcessSelectedObject takes one entry at a time: it loads the looks through Loader, which
// compares them with those of earlier objects, then updates the kind flags and counts pole and
// knot displays. Since results build on what came before, the merge flags and counts must be reset
// before a new selection, and set_pole_knot_display_defaults must run after its last object.
// Subject reads type and subtype once, but asks for a look whenever it is needed.
struct Subject {
    const tag_t tag;
    const int type = RM_ask_entity_type(tag), subtype = RM_ask_entity_subtype(tag);

    static constexpr int cae_mesh_type = 232, first_grid = 8, last_grid = 10;
    bool is(int its_type, int its_subtype) const { return type == its_type && subtype == its_subtype; }
    bool is_grid() const { return type == RM_grid && subtype >= first_grid && subtype <= last_grid; }
    bool is_cae() const { return type == RM_cae_geometry || type == cae_mesh_type; }
    bool is_shaded_cae() const {
        return is(RM_cae_geometry, RM_cae_face) || is(RM_cae_geometry, RM_cae_body) || is(cae_mesh_type, 0);
    }
    int operator[](LOOK_e look) const { return LOOK_ask(tag, look); }
};

// Takes the first object's value over; from a later one that differs, it makes "no change".
struct Merger {
    const bool later;
    // A disagreement sticks: layers 5, 7 and 7, with 0 for no change, give 5, then 0, then 0.
    void operator()(int& common, int value, int no_change) const {
        common = !later || common == value ? value : no_change;
    }
};

class Loader {
public:
    Loader(Data& data, Values& values) : m_data(data), m_values(values) {}

    void load(const Subject& object) {
        load_object_values(object);
        // Set between the two steps: the object's own values have been taken, and the next object
        // has to be compared with them. Face values follow merge_face instead.
        m_data.merge = true;
        load_face_values(object);
        if (RM_CanEditDisplayableEntityTranslucency(object.type, object.subtype))
            m_data.canTranslucencyBeChangedForAnyEntity = true;
    }

private:
    int font_row(tag_t object) const { return get_line_font_ui(false)->GetItemIndex(LOOK_ask(object, LOOK_font)); }
    int width_row(tag_t object) const { return get_line_width_ui().GetItemIndex(LOOK_ask(object, LOOK_width)); }

    void load_object_values(const Subject& object) {
        const Merger merge{m_data.merge};
        const int no_change = m_values.no_change();
        merge(m_values.show_object_name, object[LOOK_show_name], NO_CHANGE_OPTION);
        if (object.type == RM_point) {
            merge(m_values.point_show_through, object[LOOK_show_through], NO_CHANGE_OPTION);
            merge(m_values.point_symbol, marker_to_point_symbol_option(object[LOOK_point_marker]), 0);
        }
        // If the first object is a component or a group, it only sets neutral values. Objects
        // after it are still compared with these, so a later layer 5 leaves the common layer at 0.
        if (!merge.later && (OCC_is_part_occurrence(object.tag) || object.type == RM_group)) {
            m_values.layer = m_values.color = 0;
            m_values.font = m_values.width = no_change;
            return;
        }
        const bool dimension = object.type == RM_dimension;
        // A dimension brings no font or width row. As the first object it starts them at no
        // change; as a later one it offers 0, so a common row 3 turns into no change. A later
        // point does the same to the font.
        const int of_dimension = merge.later ? 0 : no_change;
        const bool has_font = !dimension && !(merge.later && object.type == RM_point);
        merge(m_values.color, dimension ? 0 : ES_ask_entity_true_color(object.tag), 0);
        merge(m_values.layer, ES_ask_entity_layer(object.tag), 0);
        merge(m_values.font, has_font ? font_row(object.tag) : of_dimension, no_change);
        merge(m_values.width, dimension ? of_dimension : width_row(object.tag), no_change);
        // The members are compared with the rows merged above, so this can't come earlier; one
        // that differs sets the row to 0.
        if (object.type == RM_sketch) ProcessSketchLineFont(object.tag);
        if (object.type == RM_facet_body) {
            merge(m_values.facet_display, object[LOOK_facet_points] + 1, no_change);
            merge(m_values.facet_sample, object[LOOK_facet_sample], no_change);
        }
        if (!merge.later) inherit_analysis(object);
    }
    void ProcessSketchLineFont(tag_t sketch) {
        for (const tag_t member : SKET_ask_members(sketch)) {
            if (m_values.font != font_row(member)) m_values.font = 0;
            if (m_values.width != width_row(member)) m_values.width = 0;
        }
    }
    void inherit_analysis(const Subject& object) {
        // The exchange uses the request up, so loading another object doesn't repeat it.
        if (std::exchange(m_data.inherit_analysis_object, false))
            OBJ_MOD_set_ao_data(OBJ_MOD_ask_ao_data_of(object.tag));
        if (!m_data.inherit_curve_analysis || object.type != RM_spline) return;
        m_values.scale_factor = CRVANL_ask_scale(object.tag);
        // The curve analysis looks must follow one another in LOOK_e in the same order as
        // show_flags, since each is reached by its offset.
        for (int flag = 0; flag < std::ssize(m_values.show_flags); ++flag)
            m_values.show_flags[flag] = object[static_cast<LOOK_e>(LOOK_curve_analysis + flag)];
    }

    void load_face_values(const Subject& object) {
        if (object.is(RM_solid, RM_body))
            for (const tag_t face : LOOK_ask_faces(object.tag)) bui_Object_LoadFaceDefaults({face});
        if (object.is(RM_solid, RM_body) || object.is(RM_solid, RM_face)) bui_Object_LoadFaceDefaults(object);
        if (object.type == RM_facet_body || object.type == RM_component) merge_shading(object);
        if (object.is_shaded_cae()) m_values.shaded = object[LOOK_partially_shaded];
        if (object.is_shaded_cae() || object.is_grid()) m_values.trans = object[LOOK_translucency];
        if (object.type == RM_group) m_values.trans = ask_shared_translucency(object);
    }
    // Members 30, 30 and 60 give -1, and so does a nested group that is mixed. Members whose
    // translucency can't be edited are left out, and the answer is 0 if none remains.
    int ask_shared_translucency(const Subject& group) const {
        std::optional<int> shared;
        const tag_t component = OCC_ask_part_occurrence(group.tag);
        for (const tag_t listed : GROUP_ask_members(OCC_ask_original_entity(group.tag))) {
            const Subject member{OCC_ask_as_shown(component, listed)};
            if (!RM_CanEditDisplayableEntityTranslucency(member.type, member.subtype)) continue;
            const int own = member.type == RM_group ? ask_shared_translucency(member) : member[LOOK_translucency];
            if (shared.value_or(own) != own) return mixed_translucency;
            shared = own;
        }
        return shared.value_or(0);
    }
    void bui_Object_LoadFaceDefaults(const Subject& object) {
        if (ES_ask_entity_true_color(object.tag) != m_values.color) m_values.color = 0;
        if (SURF_POLE_is_bsurf_face(object.tag)) {
            m_values.pole_display = object[LOOK_poles];
            m_values.knot_display = object[LOOK_knots];
        }
        const tag_t prototype = OCC_ask_original_entity(object.tag);
        const int u = LOOK_ask(prototype, LOOK_u_grid), v = LOOK_ask(prototype, LOOK_v_grid);
        // Both counts fall to -1 together: faces with grids 5 by 3 and 5 by 4 lose the 5 as well.
        // For the first face merge_face is still false, because only merge_shading below raises
        // it.
        const bool differ = m_data.merge_face && (u != m_values.uGrid || v != m_values.vGrid);
        m_values.uGrid = differ ? -1 : u;
        m_values.vGrid = differ ? -1 : v;
        merge_shading(object);
    }
    void merge_shading(const Subject& object) {
        // Reads the flag and raises it in one step, so only the first object after a reset is
        // taken without comparison.
        const Merger merge{std::exchange(m_data.merge_face, true)};
        merge(m_values.trans, determine_translucency(object), mixed_translucency);
        merge(m_values.shaded, object[LOOK_partially_shaded], NO_CHANGE_OPTION);
        merge(m_values.face_anal, object[LOOK_face_analysis], NO_CHANGE_OPTION);
    }
    int determine_translucency(const Subject& object) {
        const int translucency = object[LOOK_translucency];
        // Asking also has an effect: a translucent object enables translucency for now, without
        // which it couldn't be seen as such. An object in a component with its own translucency
        // doesn't do so, but the component does.
        if (translucency && (object.type == RM_component || !ES_in_component_with_specific_translucency(object.tag)))
            BUI_set_session_translucency(BUI_translucency_for_now, &m_data.session_translucency);
        return translucency;
    }

    static constexpr int mixed_translucency = -1;  // 0 is opaque
    Data& m_data;
    Values& m_values;
};

}  // namespace

void ObjectModify::bui_Object_LoadModifyDefaults(Data* data, Values* values, tag_t object) {
    if (!ERROR_check(object, source, "*object != NULL_TAG")) return;
    // Unlike the check above, this one's result doesn't stop the loading.
    ERROR_check(RM_is_valid_displayable_entity(object) || RM_ask_entity_type(object) == RM_group, source,
                "RM_is_valid_displayable_entity(*object)");
    Loader(*data, *values).load({object});
}

void ObjectModify::init_ao_data_once() {
    static bool first_time = true;
    // The preferences are a starting point only: later selections keep the analysis settings in
    // use by then.
    if (std::exchange(first_time, false)) OBJ_MOD_set_ao_data(OBJ_PREFS_get_ao_data());
}

// ---- Poles and knots ----
static void count_bsurf_pole_knot_display(Data* data, const Subject& object) {
    std::vector<tag_t> candidates{object.tag};
    if (object.is(RM_solid, RM_body)) {
        // A body is judged by its faces alone. A feature's entities are added to its own tag
        // instead, and the loop below sorts out what doesn't count.
        candidates = LOOK_ask_faces(object.tag);
    } else if (object.type == RM_feature) {
        for (const RM_entity* made : RM_ask_entities_of_feature(object.tag)) candidates.push_back(made->tag());
    } else if (object.is(RM_solid, RM_face)) {
        const auto* component = TAG_ask<OCC_part_occurrence>(OCC_ask_part_occurrence(object.tag));
        if (component && component->facts.lightweight) return;
    }
    for (const tag_t one : candidates) {
        // A spline counts as itself; everything else must be a B-surface face.
        if (object.type != RM_spline && !SURF_POLE_is_bsurf_face(one)) continue;
        ++data->num_bsurf_faces;
        data->num_faces_showing_poles += LOOK_ask(one, LOOK_poles);
        data->num_faces_showing_knots += LOOK_ask(one, LOOK_knots);
    }
}

void ObjectModify::set_pole_knot_display_defaults(Data* data) {
    // Of 4 faces, 4 showing give yes, none gives no, and 2 give no change, as does a selection
    // without such faces.
    const auto state = [all = data->num_bsurf_faces](int showing) {
        if (!all) return NO_CHANGE_OPTION;
        return !showing ? NO_OPTION : showing == all ? YES_OPTION : NO_CHANGE_OPTION;
    };
    // These replace what the loader put there, which was the value of the last such face and not a
    // common one.
    data->old_obj.pole_display = state(data->num_faces_showing_poles);
    data->old_obj.knot_display = state(data->num_faces_showing_knots);
}

// ---- Kinds ----
static void narrow_only_flags(Data* data, const Subject& object) {
    const LOOK_facts_s& facts = LOOK_ask_facts(object.tag);
    // Centre lines and hatches pass for points here. An object that fails a test clears the flag
    // for the rest of the selection.
    data->only_points_selected &= object.type == RM_point || facts.centerline || facts.hatch;
    data->only_view_labels_selected &= facts.view_label;
    data->only_grids_selected &= object.is_grid();
    data->only_images_selected &= object.type == RM_image;
    data->only_point_cloud_selected &= object.type == RM_point_cloud;
    data->only_cae_objs_selected &= object.is_cae();
}

static void note_kind(Data* data, const Subject& object) {
    constexpr int opaque_plane = 100;
    const bool own = !OCC_is_occurrence(object.tag);
    // Assigned and not accumulated, so the last object processed decides.
    data->ao_selected = object.type == RM_analysis;
    if (data->ao_selected) OBJ_MOD_show_ao_data(OBJ_MOD_ask_ao_data_of(object.tag));
    if (RM_is_curve_type(object.type) || object.type == RM_section_line) data->curve_tags.push_back(object.tag);
    data->solid_body_selected |= object.is(RM_solid, RM_body) || object.is(RM_cae_geometry, RM_cae_body);
    data->grid_editable |= own && (object.is(RM_solid, RM_body) || object.is(RM_solid, RM_face));
    data->found.facet_body_selected |= object.type == RM_facet_body;
    if (object.type == RM_point && own) {
        data->found.point_marker_editable = LOOK_ask_facts(object.tag).marker_editable;
        data->found.point_selected = true;
    }
    // The count already includes this object, so 1 means the first. This comes after loading and
    // overrides the loaded translucency.
    if ((object.type == RM_datum_plane || object.type == RM_plane) && data->num_processed == 1)
        data->old_obj.trans = LOOK_session_facts().opaque_planes ? opaque_plane : object[LOOK_translucency];

    if (OCC_is_part_occurrence(object.tag))
        data->part_occurrence_selected = true;
    else if (PART_ask_part_of_object(OCC_ask_original_entity(object.tag)) != CONTEXT_ask_root_part())
        data->found_only_display_part_objects = false;
}

void BUI__ProcessSelectedObject(Data* data, SEL_selected_object_s* entry) {
    constexpr int unlit_type = 165;  // picking one doesn't highlight it
    const Subject object{entry->tag};
    // Members that were added through their group are covered by it and aren't counted.
    if ((data->groupMembersSet && data->groupMembersSet->contains(object.tag)) || is_in_locked_view(object.tag)) return;
    ++data->num_processed;
    if (object.type == RM_view) return trace("Ignoring View %u on sel_list", object.tag);
    bui_Object_LoadModifyDefaults(data, &data->old_obj, object.tag);
    data->forceWidthChange |= RM_is_legacy_width(object[LOOK_width]);
    narrow_only_flags(data, object);
    if (object.is(unlit_type, 0)) DSS_HILT_highlight_object(object.tag);
    note_kind(data, object);
    count_bsurf_pole_knot_display(data, object);
}
