/*
 * Decides which objects a selection admits, by an ordered list of rules that each pair a test with
 * a yes or no. The enabling and disabling functions turn triples, types, codes or names into such
 * tests and append them, so the order of calls matters: a later rule overrides an earlier one.
 * Where a function takes the flag only, setting it first drops the former rules and shuts
 * everything out, so that just what follows gets in.
 */
#include "widgetry/selection/sel_filter.h"

#include <algorithm>
#include <cctype>
#include <map>

#include "featurecore/frec.h"
#include "featureops/type_rules.h"
#include "modelaid/px.h"
#include "modelstore/foreign_types.h"

using namespace QDS;
using Kind = SEL_filter_s::Kind;

// Stands in for kinds that are not known. As an enabling rule it matches no object, yet its
// presence stops an otherwise empty filter from admitting everything.
static bool nothing(const SEL_selected_object_s&) { return false; }
static bool everything(const SEL_selected_object_s&) { return true; }

// A negative type or subtype matches any. The values are captured by copy, because the test lives
// on in a filter long after this call.
static Kind of_type(int type, int subtype = RM_any_subtype) {
    return [=](const SEL_selected_object_s& object) {
        return (type < 0 || object.type == type) && (subtype < 0 || object.subtype == subtype);
    };
}
static Kind of_form(RM_solid_subtype_e subtype, Zelt::Kind form) {
    return [=](const SEL_selected_object_s& object) {
        // Type and subtype are checked first, so the shape is only asked for where the object is
        // of the right sort. A line never gets as far as PX_ask_seen_shape.
        if (object.type != RM_solid || object.subtype != subtype) return false;
        return Zelt::form(PX_ask_seen_shape(object.tag))->kind == form;
    };
}
static Kind either(Kind one, Kind other) {
    return [=](const SEL_selected_object_s& object) { return one(object) || other(object); };
}

static Kind of_triple(const SEL_triple_s& triple) {
    // A detail counts only for solids and only above zero. Where it counts, it alone decides and
    // the triple's subtype is ignored: SEL_any_edge gives edges even beside the subtype of bodies.
    // A detail that is not in the table matches nothing.
    if (triple.type != RM_solid || triple.detail <= 0) return of_type(triple.type, triple.subtype);
    static const std::map<int, Kind> details{{SEL_any_edge, of_type(RM_solid, RM_edge)},
                                             {SEL_circular_edge, of_form(RM_edge, Zelt::a_circle)},
                                             {SEL_elliptical_edge, of_form(RM_edge, Zelt::an_ellipse)},
                                             {SEL_any_face, of_type(RM_solid, RM_face)},
                                             {SEL_spherical_face, of_form(RM_face, Zelt::a_sphere)},
                                             {SEL_sheet_body, of_form(RM_body, Zelt::a_sheet)},
                                             {SEL_solid_body, of_form(RM_body, Zelt::a_solid)}};
    return details.contains(triple.detail) ? details.at(triple.detail) : nothing;
}

// ---- The filter ----
SEL_filter_s::SEL_filter_s(std::initializer_list<SEL_triple_s> enabled) { SEL_enable_filter_triples(this, enabled); }

bool SEL_filter_s::admits(const SEL_selected_object_s& object) const {
    // The latest matching rule wins. After everything is disabled and edges are enabled, an edge
    // meets the enabling rule first and is admitted, while a face falls through to the disabling
    // one.
    for (auto rule = m_rules.rbegin(); rule != m_rules.rend(); ++rule)
        if (rule->kind(object)) return rule->admits;
    // No rule matched. If some rule enables, the filter is a list of what is wanted and the object
    // stays out; if none does, it is a list of exceptions and the object gets in. So with only
    // lines enabled an arc is refused, with only arcs disabled a line is admitted, and a filter
    // without rules admits everything.
    return std::ranges::none_of(m_rules, &Rule::admits);
}
void SEL_filter_s::enable(Kind kind) { m_rules.push_back({std::move(kind), true}); }
void SEL_filter_s::disable(Kind kind) { m_rules.push_back({std::move(kind), false}); }

void SEL_clear_filter(SEL_filter_s* filter) { *filter = SEL_filter_s(); }
// Not the same as clearing: a cleared filter admits everything, this one nothing until a later
// rule enables a kind.
void SEL_disable_all_types(SEL_filter_s* filter) {
    SEL_clear_filter(filter);
    filter->disable(everything);
}

// ---- Kinds ----
void SEL_enable_filter_triples(SEL_filter_s* filter, const std::vector<SEL_triple_s>& triples, bool only) {
    if (only) SEL_disable_all_types(filter);
    // An empty list leaves the filter as it was, or, with only set, admitting nothing.
    for (const SEL_triple_s& triple : triples) filter->enable(of_triple(triple));
}
void SEL_disable_filter_triples(SEL_filter_s* filter, const std::vector<SEL_triple_s>& triples) {
    for (const SEL_triple_s& triple : triples) filter->disable(of_triple(triple));
}

// The type of solids stands for bodies: faces and edges are asked for by their own names.
void SEL_enable_rm_types(SEL_filter_s* filter, const std::vector<int>& types, bool only) {
    if (only) SEL_disable_all_types(filter);
    for (const int type : types) filter->enable(of_type(type, type == RM_solid ? RM_body : RM_any_subtype));
}
void SEL_enable_rm_subtypes(SEL_filter_s* filter, const std::vector<int>& codes, bool only) {
    static const std::map<int, Kind> subtypes{
        {SEL_ellipses, of_type(RM_conic, RM_ellipse)},
        {SEL_bodies, of_type(RM_solid, RM_body)},
        {SEL_faces, of_type(RM_solid, RM_face)},
        {SEL_edges, of_type(RM_solid, RM_edge)},
        {SEL_circular_edges, of_form(RM_edge, Zelt::a_circle)},
        {SEL_round_edges, either(of_form(RM_edge, Zelt::a_circle), of_form(RM_edge, Zelt::an_ellipse))},
        {SEL_surfaces, of_type(RM_surface)},
        {SEL_unloaded_solids, of_type(RM_drafting_symbol, RM_unloaded_solid)},
        {SEL_cae_faces, of_type(RM_cae_geometry, RM_cae_face)},
        {SEL_cae_edges, of_type(RM_cae_geometry, RM_cae_edge)},
        {SEL_mesh_faces, of_type(RM_mesh_body, RM_face)},
        {SEL_mesh_edges, of_type(RM_mesh_body, RM_edge)}};
    if (only) SEL_disable_all_types(filter);
    // An unknown code still adds an enabling rule, so a filter given only unknown codes admits
    // nothing rather than everything.
    for (const int code : codes) filter->enable(subtypes.contains(code) ? subtypes.at(code) : nothing);
}

void SEL_enable_all_std_types(SEL_filter_s* filter, bool only) {
    // Only this first call passes the flag on. Passing it to the second as well would wipe out the
    // wires just enabled.
    SEL_enable_all_wires(filter, only);
    SEL_enable_rm_types(filter, {RM_point, RM_group, RM_dimension, RM_csys, RM_plane, RM_grid, RM_view, RM_component,
                                 RM_solid, RM_facet_body, RM_analysis, RM_datum_axis, RM_datum_plane, RM_direction});
}
void SEL_enable_all_bodies(SEL_filter_s* filter, bool only) { SEL_enable_rm_subtypes(filter, {SEL_bodies}, only); }
void SEL_enable_all_faces(SEL_filter_s* filter, bool only) { SEL_enable_rm_subtypes(filter, {SEL_faces}, only); }
void SEL_enable_all_edges(SEL_filter_s* filter, bool only) { SEL_enable_rm_subtypes(filter, {SEL_edges}, only); }
void SEL_enable_all_wires(SEL_filter_s* filter, bool only) {
    SEL_enable_rm_types(filter, {RM_line, RM_arc, RM_conic, RM_spline}, only);
}
void SEL_enable_all_wires_and_edges(SEL_filter_s* filter, bool only) {
    SEL_enable_all_wires(filter, only);
    // The flag is left out here for the same reason: the edges must join the wires, not replace
    // them.
    SEL_enable_all_edges(filter);
}

static void enable_features(SEL_filter_s* filter, bool dual, bool only) {
    if (only) SEL_disable_all_types(filter);
    filter->enable([dual](const SEL_selected_object_s& object) {
        // For an object that is no feature this gives null, and the test then fails whichever way
        // dual is set.
        const auto* feature = PART_ask_shown<FEATURE_RECORD>(object.tag);
        const MODL_rules_s* rules = feature ? &MODL_ask_rules(feature) : nullptr;
        // With dual set, sketches and datums match; without it, the features that are neither.
        // Enabling both groups therefore covers every feature.
        return rules && (rules->is_sketch() || rules->is_datum()) == dual;
    });
}
void SEL_enable_all_solid_curve_features(SEL_filter_s* filter, bool only) { enable_features(filter, false, only); }
void SEL_enable_all_dual_features(SEL_filter_s* filter, bool only) { enable_features(filter, true, only); }

static const std::map<std::string, Kind>& named_kinds() {
    // Keys must be in capitals, since find_named raises the name it is given before it looks here.
    // The table is built at first use and then kept, so pointers to its kinds stay valid.
    static const std::map<std::string, Kind> named{
        {"ORVANE_FE_BODY_ALL", of_type(RM_solid, RM_body)},
        {"ORVANE_FE_CAEGEOM_EDGE", of_type(RM_cae_geometry, RM_cae_edge)},
        {"ORVANE_FE_CAEGEOM_FACE", of_type(RM_cae_geometry, RM_cae_face)},
        {"ORVANE_FE_CIRCLE", of_type(RM_arc)},
        {"ORVANE_FE_CIRCULAR_EDGE", of_form(RM_edge, Zelt::a_circle)},
        {"ORVANE_FE_COMPONENT", of_type(RM_component)},
        {"ORVANE_FE_CONICAL_FACE", of_form(RM_face, Zelt::a_cone)},
        {"ORVANE_FE_CONIC_CURVE_ALL", of_type(RM_conic)},
        {"ORVANE_FE_COORDINATE_SYSTEM", of_type(RM_csys)},
        {"ORVANE_FE_CYLINDRICAL_FACE", of_form(RM_face, Zelt::a_cylinder)},
        {"ORVANE_FE_DATUM_AXIS", of_type(RM_datum_axis)},
        {"ORVANE_FE_DATUM_PLANE", of_type(RM_datum_plane)},
        {"ORVANE_FE_DIMENSION_ALL", of_type(RM_dimension)},
        {"ORVANE_FE_DMV_FACETED_REPRESENTATION", of_type(RM_drafting_symbol, RM_unloaded_solid)},
        {"ORVANE_FE_DRAFTING_ALL", of_type(RM_drafting_symbol)},
        {"ORVANE_FE_EDGE_ALL", of_type(RM_solid, RM_edge)},
        {"ORVANE_FE_FACET_EDGE", of_type(RM_facet_body, RM_facet_edge)},
        {"ORVANE_FE_FACET_FACE", of_type(RM_facet_body, RM_facet_face)},
        {"ORVANE_FE_FACET_MODEL_NORMAL", of_type(RM_facet_body, RM_body)},
        {"ORVANE_FE_FACET_SHEET_BODY", of_type(RM_facet_body, RM_body)},
        {"ORVANE_FE_FACET_SOLID_BODY", of_type(RM_facet_body, RM_body)},
        {"ORVANE_FE_FACE_ALL", of_type(RM_solid, RM_face)},
        {"ORVANE_FE_IN_PROCESS_WORKPIECE", of_type(RM_facet_body, RM_body)},
        {"ORVANE_FE_LINE", of_type(RM_line)},
        {"ORVANE_FE_LINEAR_EDGE", of_form(RM_edge, Zelt::a_line)},
        {"ORVANE_FE_MDM_JOINT", of_type(RM_motion_joint)},
        {"ORVANE_FE_MDM_MARKER", of_type(RM_motion_marker)},
        {"ORVANE_FE_PLANAR_FACE", of_form(RM_face, Zelt::a_plane)},
        {"ORVANE_FE_PLANE", of_type(RM_plane)},
        {"ORVANE_FE_POINT", of_type(RM_point)},
        {"ORVANE_FE_POLYLINE", nothing},  // no part has any
        {"ORVANE_FE_PRODUCT_DEFINITION", of_type(RM_product_definition)},
        {"ORVANE_FE_ROUTE_PORT", of_type(RM_routing_port)},
        {"ORVANE_FE_SECTION_EDGE", of_type(RM_section_edge)},
        {"ORVANE_FE_SECTION_SEGMENT", of_type(RM_section_segment)},
        {"ORVANE_FE_SKETCH", of_type(RM_sketch)},
        {"ORVANE_FE_SOLID_SILHOUETTE", of_type(RM_silhouette)},
        {"ORVANE_FE_SPHERICAL_FACE", of_form(RM_face, Zelt::a_sphere)},
        {"ORVANE_FE_SPLINE", of_type(RM_spline)},
        {"ORVANE_FE_SURFACE_FINISH", of_type(RM_annotation)},
        {"ORVANE_FE_TABULAR_NOTE", of_type(RM_tabular_note)},
        {"ORVANE_FE_TOL_FEATURE_INSTANCE", of_type(RM_tolerance_feature)},
        {"ORVANE_FE_TOROIDAL_FACE", of_form(RM_face, Zelt::a_torus)}};
    return named;
}
std::vector<std::string> SEL_ask_named_filters() {
    std::vector<std::string> names;
    // The map keeps its keys sorted, so the names come out in alphabetical order.
    for (const auto& [name, kind] : named_kinds()) names.push_back(name);
    return names;
}
static const Kind* find_named(std::string_view name) {
    std::string capitals(name);
    // The cast to unsigned char is needed because std::toupper is undefined for negative values,
    // which a plain char can hold for letters beyond ASCII.
    for (char& letter : capitals) letter = static_cast<char>(std::toupper(static_cast<unsigned char>(letter)));
    const auto found = named_kinds().find(capitals);
    return found == named_kinds().end() ? nullptr : &found->second;
}
bool SEL_enable_named_filter(SEL_filter_s* filter, std::string_view name) {
    const Kind* kind = find_named(name);
    // An unknown name is not ignored: it adds a rule that matches nothing, so a filter that had no
    // rules now refuses all objects. The result tells the caller whether the name was known.
    filter->enable(kind ? *kind : nothing);
    return kind;
}
bool SEL_disable_named_filter(SEL_filter_s* filter, std::string_view name) {
    const Kind* kind = find_named(name);
    // Unlike enabling, an unknown name leaves the filter untouched here, since there is nothing to
    // shut out.
    if (kind) filter->disable(*kind);
    return kind;
}

void SEL_set_facet_face_edge_selection(SEL_filter_s* filter, bool on) {
    const Kind kind = either(of_type(RM_facet_body, RM_facet_face), of_type(RM_facet_body, RM_facet_edge));
    // Either way a rule is added on top of those already there. On a filter without rules,
    // switching on admits facet faces and edges alone, while switching off admits everything but
    // them.
    on ? filter->enable(kind) : filter->disable(kind);
}
