#include "gaugework/inputs.h"

#include <algorithm>
#include <functional>
#include <set>

#include "corebase/error_texts.h"
#include "corebase/om_set.h"
#include "featurecore/references.h"
#include "gaugework/asmo.h"
#include "gaugework/points.h"
#include "gaugework/properties.h"
#include "modelaid/neighbours.h"
#include "modelaid/px.h"
#include "modelstore/collector.h"
#include "modelstore/object_facts.h"
#include "modelstore/part_file.h"
#include "numerix/to_zelt.h"
#include "occtree/as_shown.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "occtree/shadow.h"
#include "shapeops/extract.h"
#include "spacework/dfo.h"
#include "spacework/so.h"

using namespace QDS;

static const ERROR_texts texts{
    {MEASURE_no_bodies, "The component does not contain any bodies."},
    {MEASURE_input_lost, "What is measured is no longer there."},
    {MEASURE_in_other_part, "A measure can only follow objects of the work part and of its components."},
    {MEASURE_no_direction, "The object shows no direction."},
    {MEASURE_along_axis, "The direction runs along the axis."},
    {MEASURE_around_axis, "The objects lie around the axis."},
    {MEASURE_not_flat, "The objects do not lie in one plane."},
    {MEASURE_not_in_work_plane, "A flat face that is parallel to the work plane is needed."},
    {MEASURE_no_angle, "These objects make no angle with each other."},
    {MEASURE_items_too_close, "The items are too close."},
    {MEASURE_results_in_use, "Formulas or requirements use its results, which are of another kind."},
    {MEASURE_no_path, "No curves lead from one point to the other."},
    {MEASURE_not_loaded, "A component that is measured is not loaded."},
    {Zelt::unsuitable, "The object is not suitable for this measurement."}};

// ---- What an object is ----
bool MEASURE_is_live(tag_t object) {
    return TAG_ask_tag_loaded(object) && !RM_ask_sleep_state(object) && !SO_is_out_of_date(object);
}

int JAUTL_MEASURE_MANAGER_tag_ok(tag_t object) {
    return MEASURE_is_live(object) && !OCC_is_part_occ_or_parent_suppressed(OCC_ask_part_occurrence(object));
}

bool JAUTL_MEASURE_MANAGER_is_a_curve(tag_t object) {
    int type, subtype;
    RM_ask_entity_type_and_subtype(object, &type, &subtype);
    return RM_is_curve_type(type) || (type == RM_solid && subtype == RM_edge) ||
           (type == RM_cae_geometry && subtype == RM_cae_edge) || (type == RM_facet_body && subtype == RM_facet_edge);
}

bool JAUTL_SINGLE_MEASURE_IsApproximateObject(tag_t object) {
    const auto* component = TAG_ask<OCC_part_occurrence>(OCC_ask_part_occurrence(object));
    return RM_ask_facts(object).facet_accuracy > JA_exact_enough || (component && component->facts.lightweight);
}

bool MEASURE_is_component_or_set(tag_t object) {
    const int type = RM_ask_entity_type(object);
    return type == RM_component || type == RM_component_set;
}

static bool is_itself_loaded(tag_t object) {
    const tag_t component = OCC_ask_part_occurrence(object);
    if (!component || OCC_is_part_occ_or_parent_suppressed(component)) return true;
    if (PART_has_left(TAG_ask<PART_occurrence>(component))) return true;  // for good, and nothing waits for it
    bool loaded = OCC_is_part_of_part_occ_loaded(component);
    if (object == component)
        OCC_apply_to_part_occ_tree(component, [&](tag_t below) {
            loaded = loaded && OCC_is_part_of_part_occ_loaded(below);
            return loaded;
        });
    return loaded;
}
// A smart point keeps its place when the component that it follows is closed.
bool MEASURE_is_all_loaded(tag_t object) {
    std::vector objects{object};
    for (std::size_t i = 0; i < objects.size(); ++i) {
        if (!is_itself_loaded(objects[i])) return false;
        for (const tag_t parent : SO_ask_parents(objects[i]))
            if (parent && !std::ranges::count(objects, parent)) objects.push_back(parent);
    }
    return true;
}

// ---- What it stands for ----
std::vector<tag_t> JAUTL_ask_objects(const DLOG__ja_data_t* data, int set) {
    std::vector<tag_t> objects = data->collectors[set] ? SC_ask_members(data->collectors[set])
                                 : set                 ? data->objects2
                                                       : data->objects;
    std::erase_if(objects, [](tag_t object) { return !JAUTL_MEASURE_MANAGER_tag_ok(object); });
    return objects;
}

std::vector<tag_t> MEASURE_ask_present(const std::vector<tag_t>& objects) {
    std::vector<tag_t> present;
    std::set<tag_t> seen;
    for (const tag_t object : objects)
        for (const tag_t one : PX_ask_present(object))
            if (seen.insert(EXTRACT_ask_counted(one)).second) present.push_back(one);
    return present;
}

// Without what only serves a part's construction. A part with no solid beside or below it consists of that.
static std::vector<tag_t> leave_out(std::vector<tag_t> bodies, const std::function<bool(tag_t body)>& only_serves) {
    OM::Set solid;  // components
    for (const tag_t body : bodies) {
        if (!ES_solid_is_a_solid_body(body) || only_serves(body)) continue;
        tag_t component = OCC_ask_part_occurrence(body);
        while (component && solid.insert(component).second) component = OCC_ask_parent_of_part_occ(component);
    }
    std::erase_if(bodies,
                  [&](tag_t body) { return only_serves(body) && solid.contains(OCC_ask_part_occurrence(body)); });
    return bodies;
}

// What the user has built on it since is no copy of anything.
static bool is_linked_as(EXTRACT_kind kind, tag_t body) {
    const EXTRACT_link* link = EXTRACT_ask_link(body);
    return link && link->GetKind() == kind &&
           std::ranges::count(BREF_ask_all_frecs_of_bref(MOD_UI_ask_ref_of_disp_entity(body)), false,
                              SUP_is_feature_suppressed) == 1;
}
static bool is_linked_face(tag_t body) {
    return ES_solid_is_a_sheet_body(body) && is_linked_as(EXTRACT_kind::faces, body);
}

std::vector<tag_t> MEASURE__find_solids_in_component(tag_t component) {
    if (!JAUTL_MEASURE_MANAGER_tag_ok(component)) return {};
    if (RM_ask_entity_type(component) != RM_component_set)
        return leave_out(OCC_ask_bodies_of_part_occ(component), is_linked_face);
    std::vector<tag_t> solids;
    for (const tag_t member : SC_ask_members(component))
        std::ranges::copy(MEASURE__find_solids_in_component(member), std::back_inserter(solids));
    return solids;
}
std::vector<tag_t> MEASURE_ask_solid_bodies(tag_t object) {
    std::vector<tag_t> bodies =
        MEASURE_is_component_or_set(object) ? MEASURE__find_solids_in_component(object) : std::vector{object};
    std::erase_if(bodies, std::not_fn(ES_solid_is_a_solid_body));
    return bodies;
}
std::vector<tag_t> MEASURE_ask_solid_bodies(const std::vector<tag_t>& objects) {
    std::vector<tag_t> bodies;
    for (const tag_t object : objects) std::ranges::copy(MEASURE_ask_solid_bodies(object), std::back_inserter(bodies));
    return bodies;
}

static std::vector<tag_t> ask_bodies(const std::vector<tag_t>& objects) {  // also those that faces and edges are of
    std::vector<tag_t> bodies;
    for (const tag_t object : objects)
        std::ranges::copy(MEASURE_is_component_or_set(object) ? MEASURE__find_solids_in_component(object)
                                                              : std::vector{es7009(object)},
                          std::back_inserter(bodies));
    return bodies;
}
static OM::Set ask_copies(const std::vector<tag_t>& bodies, const std::vector<tag_t>& opposite) {
    std::vector<tag_t> links, sources;
    std::ranges::copy_if(bodies, std::back_inserter(links),
                         [](tag_t body) { return is_linked_as(EXTRACT_kind::body, body); });
    if (!links.empty()) sources = ask_bodies(opposite);
    const OCC_displaced_scope at_rest(OCC_displaced_scope::Displacement{});  // no link follows a motion
    OM::Set copies;
    for (const tag_t link : links) {
        const std::vector<tag_t> followed = EXTRACT_ask_link(link)->GetSources();
        for (const tag_t source : sources)
            if (std::ranges::count(followed, OCC_ask_original(source)) && !MEASURE_find_doubled({link, source}).empty())
                copies.insert(link);
    }
    return copies;
}
std::vector<tag_t> MEASURE_leave_out_copies(const std::vector<tag_t>& objects, const std::vector<tag_t>& opposite) {
    std::vector<tag_t> rest;
    for (const tag_t object : objects) {
        const std::vector<tag_t> bodies =
            MEASURE_is_component_or_set(object) ? MEASURE__find_solids_in_component(object) : std::vector<tag_t>();
        const OM::Set copies = ask_copies(bodies, opposite);
        const auto counted =
            copies.empty() ? std::vector{object} : leave_out(bodies, [&](tag_t body) { return copies.contains(body); });
        rest.insert(rest.end(), counted.begin(), counted.end());
    }
    return rest;
}

int MEASURE_explain(const std::vector<tag_t>& objects, int error) {
    return std::ranges::all_of(objects, MEASURE_is_all_loaded) ? error : MEASURE_not_loaded;
}

// While a motion is played, what a smart point follows stands elsewhere without an update.
static Zelt::Shape ask_measured_shape(tag_t object) {
    Math::Point3 point;
    const bool goes_along = OCC_displaced_scope::is_there() && SO_is_so(object);
    return goes_along && !MEASURE_ask_point(object, &point) ? *Zelt::point(to_zelt(point)) : PX_ask_seen_shape(object);
}

Zelt::Result<Zelt::Shape> JAUTL_ask_shape(const std::vector<tag_t>& objects) {
    const auto refuse = [](const std::vector<tag_t>& missed, int reason) -> Zelt::Result<Zelt::Shape> {
        const int error = MEASURE_explain(missed, reason);
        return {{}, {error, ERROR_decode(error)}};
    };
    if (objects.empty() || !std::ranges::all_of(objects, JAUTL_MEASURE_MANAGER_tag_ok))
        return refuse(objects, MEASURE_input_lost);
    std::vector<Zelt::Shape> shapes;
    for (const tag_t object : objects) {
        const auto pieces =
            MEASURE_is_component_or_set(object) ? MEASURE__find_solids_in_component(object) : std::vector{object};
        if (pieces.empty()) return refuse({object}, MEASURE_no_bodies);
        for (const tag_t piece : pieces) shapes.push_back(ask_measured_shape(piece));
    }
    if (shapes.size() == 1) return {shapes[0]};  // a datum stays endless
    return Zelt::group(shapes);
}

int JAUTL_ask_direction(tag_t object, Math::Vector3* direction) {
    if (!JAUTL_MEASURE_MANAGER_tag_ok(object)) return MEASURE_input_lost;
    Math::Point3 point;
    if (const int error = DFO_util_ask_point_and_normal(object, &point, direction)) return error;
    if (PART_ask_part_of_object(object) == CONTEXT_ask_work_part())
        CONTEXT_adjust_direction(CONTEXT_work_space, *direction, CONTEXT_displayed_space, *direction);
    return 0;
}

// ---- Between the work part and the displayed part ----
tag_t JAUTL_MEASURE_MANAGER_ask_occurrence(tag_t object) {
    const tag_t part = PART_ask_part_of_object(object), component = CONTEXT_ask_work_occ();
    if (part != CONTEXT_ask_work_part()) return part == CONTEXT_ask_root_part() ? object : NULL_TAG;
    const bool is_shown = PART_ask_shown<DisplayableObject>(object) || OCC_is_part_occurrence(object);
    return component && is_shown ? OCC_find_occurrence(component, object) : object;
}

tag_t JAUTL_MEASURE_MANAGER_map_possible_occurrence(tag_t object) {
    const tag_t part = CONTEXT_ask_work_part(), component = CONTEXT_ask_work_occ();
    if (PART_ask_part_of_object(object) == part) return object;
    if (!OCC_is_descendant_of_part_occ(object, component)) return NULL_TAG;
    if (object != component && OCC_ask_part_occurrence(object) == component) return OCC_ask_prototype_of_occ(object);
    return OCC_remap_occurrence(component, OCC_ask_whole_part(part), object);
}

void JAUTL_MEASURE_MANAGER_ensure_parts_fully_loaded(const std::vector<tag_t>& objects) {
    for (const tag_t object : objects)
        if (const tag_t part = PART_ask_part_of_object(OCC_ask_prototype_of_occ(object)))
            PART_ensure_parts_fully_loaded({part});
}
