#include "src/functions/picked_arguments.h"

#include <algorithm>

#include "modelstore/context.h"
#include "modelstore/part_facts.h"

std::string FUNC_write_objects(const FUNC_argument_s& argument) {
    std::string text;
    for (const SEL_selected_object_s& object : argument.objects)
        text += (text.empty() ? "" : ", ") + JQ_get_hostpointer_rule_text(object.tag);
    if (text.empty()) return argument.value;
    return argument.is("List") ? "{ " + text + " }" : text;
}

SEL_list_s FUNC_read_objects(const std::string& value) {
    SEL_list_s objects;
    for (std::size_t at = 0, end = 0; (end = value.find(')', at)) != value.npos; at = end + 1) {
        const std::size_t start = value.find_first_not_of("{,; ", at);
        if (const tag_t object = JQ_get_tag_from_hostpointer(value.substr(start, end + 1 - start)))
            SEL_add_tag_to_list(&objects, object);
    }
    return objects;
}

static void allow_adoptable(SEL_filter_s* filter) {
    SEL_enable_rm_types(filter, KLINK_ask_adoptable_types());
    SEL_enable_all_faces(filter);
    SEL_enable_all_edges(filter);
    SEL_enable_all_solid_curve_features(filter);
    SEL_enable_all_dual_features(filter);
}

void FUNC_set_filter(QDUI_selection_s* selection, const std::vector<std::string>& selectable) {
    static constexpr struct {
        const char *name, *group;
        SEL_triple_s triple;
    } kinds[] = {{"Point", "", {RM_point}},
                 {"Line", "Curve", {RM_line}},
                 {"Circle", "Curve", {RM_arc}},
                 {"CSYS", "", {RM_csys, RM_cartesian}},
                 {"Ellipse", "Curve", {RM_conic, RM_ellipse}},
                 {"Parabola", "Curve", {RM_conic, RM_parabola}},
                 {"Hyperbola", "Curve", {RM_conic, RM_hyperbola}},
                 {"Spline", "Curve", {RM_spline}},
                 {"Feature", "", {RM_feature, 0}},
                 {"Solid", "", {RM_solid, RM_body}},
                 {"DatumPlane", "", {RM_datum_plane, 0}},
                 {"DatumAxis", "", {RM_datum_axis, 0}},
                 {"Sketch", "", {RM_sketch}},
                 {"Component", "", {RM_component, 0}},
                 {"Edge", "", {RM_solid, RM_any_subtype, SEL_any_edge}},
                 {"Face", "", {RM_solid, RM_any_subtype, SEL_any_face}}};
    const auto is_named = [&](const char* name) {
        return *name && std::ranges::any_of(selectable, [=](auto& given) { return !STR_compare_i(given, name); });
    };
    SEL_disable_all_types(&selection->filter);
    selection->scope = SEL_SCOPE_DEFAULT;
    if (selectable.empty()) return allow_adoptable(&selection->filter);
    if (is_named("Any_in_Assembly") || PART_is_scenario_part(CONTEXT_ask_work_part()))
        selection->scope = SEL_SCOPE_ANY_PART;
    for (const auto& [name, group, triple] : kinds)
        if (is_named(name) || is_named(group) || is_named("ALL"))
            SEL_enable_filter_triples(&selection->filter, {triple});
}
