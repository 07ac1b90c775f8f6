// Lengths: of curves, and of paths along them.
#include "dlog_measure_inputs.h"
#include "gaugework/single_measure.h"
#include "modelaid/px.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "scriptrec/measurement.h"
#include "spacework/geom_functions.h"
#include "tracer/bsrf.h"
#include "tracer/evc.h"
#include "viewkit/dss_temp.h"

using QDS::Math::Point3;
using Record = DLOG__measurement_data_s;

// The type and subtype choose the handler. Null means that there is none for this kind of entity,
// so callers test for it first.
static QDS::Geometry::IEdgeHandler* find_edge_handler(tag_t edge) {
    int type, subtype;
    RM_ask_entity_type_and_subtype(edge, &type, &subtype);
    return QDS::Geometry::GeomFunctionsFactory::GetEdgeHandlerForTypeAndSubtype(type, subtype);
}
bool DLOG__is_circular_cae_geom(tag_t edge) {
    const auto* handler = find_edge_handler(edge);
    return handler && handler->GetKind(edge) == QDS::Geometry::IEdgeHandler::circle;
}

// A handler gives the middle itself. Other curves are evaluated halfway between their parameter
// limits, which need not be half of their length. When the limits can't be asked, the default
// point comes back.
static Point3 find_middle(tag_t curve) {
    if (const auto* handler = find_edge_handler(curve)) {
        const tag_t prototype = OCC_ask_original(curve);
        // The handler works on the original, so its middle still has to be carried to where this
        // occurrence is seen.
        return PX_ask_seen_transform(curve)(handler->GetMiddle(prototype));
    }
    double limits[2];
    Point3 middle;
    // Zero means success here. Limits of 2 and 6 give an evaluation at parameter 4.
    if (!EVC_ask_curve_limits(curve, limits)) EVC_evaluate(curve, (limits[0] + limits[1]) / 2, &middle);
    return middle;
}

// ---- Curves ----
void DLOG__compute_arc_length(Record* record, SEL_list_s* selection) {
    const BSRF_fitting fitting(BSRF_measuring_version);
    // The sum, the count and the approximate flag are built up in the second loop, so what an
    // earlier run left has to go first.
    record->caller->value = record->measured_count = record->error_code = 0;
    record->approximate = false;
    DLOG__initialize_distance_conversion(record);
    for (SEL_selected_object_s& picked : *selection) {
        if (!DLOG__is_followed_by_expression(picked.tag)) DLOG__validate_associative_measure(record, picked.tag);
        // A point within 1e-10 of the origin counts as not given. The reference writes the middle
        // back into the selection itself.
        if (VEC3_mag(picked.point - Point3()) < 1e-10) picked.point = find_middle(picked.tag);
        // The last object picked wins; an empty selection leaves the former point.
        record->points[1] = picked.point;
    }
    for (const tag_t curve : MEASURE_ask_present(SEL_ask_tags_in_list(selection))) {
        double length = 0;
        bool approximate = false;
        // What is no curve, isn't live or has no length to give is passed over without an error.
        // With three picked and one failing, the value is the sum of two and the count is 2.
        if (!JAUTL_MEASURE_MANAGER_is_a_curve(curve) || !MEASURE_is_live(curve) ||
            JAUTL_SINGLE_MEASURE_ask_arc_length(curve, record->calc_unit_type, record->display_unit_type, record->exact,
                                                &length, &approximate))
            continue;
        record->caller->value += length;
        // One approximate length makes the whole sum approximate.
        record->approximate |= approximate;
        ++record->measured_count;
    }
}

// ---- Paths ----
static void show_path(const std::vector<tag_t>& path) {
    DSS_TEMP_display_objects(static_cast<int>(path.size()), path.data());
    int number = 0;
    // The numbers follow the order of the path and start at 1.
    for (const tag_t object : path) DSS_TEMP_display_text(std::to_string(++number), find_middle(object));
}

// Without a path there is no length; an error is the caller's to tell.
template <class F> static int measure_path(Record* record, F measure) {
    std::vector<tag_t> path;
    double length = 0;
    // The callback may return 0 without touching its two outputs; the path is then empty, and
    // value and count become 0.
    const int error = record->error_code = measure(&path, &length);
    DLOG__initialize_distance_conversion(record);
    record->caller->value = DLOG__convert_to_display_unit(record, length);
    record->measured_count = static_cast<int>(path.size());
    // Five objects give index 2, and four also give index 2, the later of the two in the middle.
    if (!path.empty()) record->points[1] = find_middle(path[path.size() / 2]);  // where its label goes
    show_path(path);
    // Moved last, since the steps above still read the path. For a routing path this replaces the
    // very objects that were measured.
    record->objects = std::move(path);
    return error;
}

static bool is_point(tag_t object) { return RM_ask_entity_type(object) == RM_point; }

int DLOG__compute_arc_length_between_points(Record* record, SEL_list_s*) {
    // A structured binding has to name each element of the array, so the third is named though it
    // isn't used.
    const auto& [from, to, third] = record->inputs;
    return measure_path(record, [&](std::vector<tag_t>* path, double* length) {
        // As long as either end is no point, this is an empty result and not an error.
        if (!is_point(from) || !is_point(to)) return 0;
        return OrvaneOpen::Measurement.PathLengthBetweenPoints.journalled(from, to, path, length);
    });
}
int DLOG__compute_routing_path_length(Record* record) {
    return measure_path(record, [&](std::vector<tag_t>* path, double* length) {
        if (record->objects.empty()) return 0;
        return OrvaneOpen::Measurement.PathLengthAlongObjects.journalled(record->objects, path, length);
    });
}
