/*
 * Collects the points a user gives to a measurement and turns them into inputs of a measurement
 * record. Gestures and stored points end up in one list, where an entry with an object is an
 * existing point and one without is a snap or a bare place. give copies the list into a record,
 * and make_smart_points then creates points for the entries without an object. Both must get the
 * same start index, since each finds an entry's input by adding its position in the list.
 */
#include "application/measure/picked_points.h"

#include <cmath>

#include "corebase/l10n.h"
#include "gaugework/points.h"
#include "modelaid/px.h"
#include "numerix/to_zelt.h"
#include "qdutilsint/drafting/drf_pick.h"
#include "sheetwork/dwg.h"
#include "spacework/point_calc.h"
#include "spacework/point_methods.h"
#include "tracer/em.h"
#include "tracer/evc.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/windows/uipos.h"

static bool is_point(tag_t object) { return RM_ask_entity_type(object) == RM_point && !SO_IsSoInternal(object); }

std::string PickedPoints::ask_refusal(tag_t object) {
    return is_point(object) ? "" : "it is no point; click a place on it, such as its end or its centre";
}

void PickedPoints::load(tag_t point) {
    Point loaded{JAUTL_MEASURE_MANAGER_ask_occurrence(point)};
    if (!MEASURE_ask_point(loaded.object, &loaded.snap.point)) m_points.push_back(loaded);
}

void PickedPoints::take_place(const SEL_gesture_s& click, Space space) {
    // In the second case the place is found through a view of the sheet. A click that hits none
    // adds no point, only a status message.
    if (space == Space::screen || !DWG_ask_current_drawing())
        return m_points.push_back({.snap{.point = UIPOS_in_view(click.position, click.vseq)}});
    tag_t view = NULL_TAG;
    if (const auto place = drf_Pick_PlaceInModel(click, &view))
        m_points.push_back({.snap{.point = *place}});
    else
        mtStatusAreaImmediate(nat110("No view of the sheet lies there"));
}

void PickedPoints::take(const QDUI_selection_s& picks, std::size_t most, Space space) {
    const SEL_gesture_s& gesture = picks.gesture;
    // Drops points that were deselected since the last gesture. A point object stays only while
    // the selection holds it, so one gained by a snap has to be put there through add_existing_to
    // before the next call.
    std::erase_if(m_points,
                  [&](const Point& point) { return is_point(point.object) && !picks.selected.find(point.object); });
    if (gesture.code == SEL_POSITION) take_place(gesture, space);
    if (gesture.code == SEL_SNAPPED_POSITION)
        m_points.push_back({gesture.snap.type == INFER_PT_existing ? gesture.snap.objects[0] : NULL_TAG, gesture.snap});
    if (SEL_is_select_gesture(gesture.code) && is_point(gesture.object.tag)) load(gesture.object.tag);
    // With most at 2, a third point leaves a list of one, the third.
    if (m_points.size() > most) m_points = {m_points.back()};
}

void PickedPoints::add_existing_to(SEL_list_s* list) const {
    for (const Point& point : m_points)
        if (is_point(point.object)) SEL_add_tag_to_list(list, point.object);
}

void PickedPoints::give(DLOG__measurement_data_s* record, int count, int from) const {
    // Inputs without a point are overwritten too, so nothing stale stays in the record. With from
    // 1, count 3 and one point, input 1 gets the point and input 2 becomes empty.
    for (int i = from; i < count; ++i) {
        const bool given = i - from < std::ssize(m_points);
        const Point point = given ? m_points[i - from] : Point();
        record->inputs[i] = point.object;
        record->input_kind[i] = given ? JA_POINT_INPUT : JA_NO_INPUT;
        record->input_points[i] = point.snap.point;
    }
}

// ---- Smart points ----
bool PickedPoints::passes(DLOG__measurement_data_s record, bool (*rule)(const DLOG__measurement_data_s*)) {
    for (int i = 0; i < 3; ++i)  // like those, the part stands on nothing that a rule would object to
        if (record.input_kind[i] == JA_POINT_INPUT && !record.inputs[i]) record.inputs[i] = CONTEXT_ask_work_part();
    return rule(&record);
}

template <class Value> static tag_t fixed(const Value& value) {
    tag_t made;
    // A failure leaves through SO_fail and comes back as an error code from the SO_try in
    // make_smart_points.
    if (const int error = SO_create_fixed(CONTEXT_ask_work_part(), value, &made)) SO_fail(error);
    return made;
}
template <class Method> static tag_t smart(const Method& method) {
    tag_t made;
    if (const int error = SO_create(CONTEXT_ask_work_part(), method, SO_within_modeling, &made)) SO_fail(error);
    return made;
}

// The snap point is projected on the object as it is seen, in displayed space. Only the normalized
// parameters go to the parent, so the point needs no transform here.
static tag_t point_on(tag_t parent, const INFER_PT_data_s& snap) {
    const QDS::Zelt::Shape shape = PX_ask_seen_shape(snap.objects[0]);
    const QDS::Zelt::Spot spot = SO_checked(QDS::Zelt::project(shape, to_zelt(snap.point)));
    if (EVC_ask_curve_type(snap.objects[0]))
        return smart(POINT_on_curve_parms{parent, fixed(EVC_normalize_parameter(snap.objects[0], spot.u))});
    double shares[] = {spot.u, spot.v};
    POINT_normalize_surf_parms(snap.objects[0], shares);
    return smart(POINT_on_surface_parms{parent, fixed(shares[0]), fixed(shares[1])});
}

// The parents are the snap's objects as the work part knows them.
static tag_t make_point(const INFER_PT_data_s& snap, const std::vector<tag_t>& parents) {
    const auto at_percent = [&](double percent) {
        return smart(POINT_on_curve_parms{parents[0], fixed(percent), POINT_by_percent_of_length});
    };
    const QDS::Math::Point3 place = CONTEXT_ask_transform(CONTEXT_displayed_space, CONTEXT_work_space)(snap.point);
    // Without parents the snap type is ignored, which keeps parents[0] from being read in an empty
    // list.
    switch (parents.empty() ? INFER_PT_no_snap : snap.type) {
        case INFER_PT_no_snap:
            return fixed(place);
        case INFER_PT_start:
            return at_percent(0);
        case INFER_PT_middle:
            return at_percent(50);
        case INFER_PT_end:
            return at_percent(100);
        case INFER_PT_centre:
            return smart(POINT_center_of_conic_parms{parents[0]});
        case INFER_PT_quadrant: {
            constexpr double quarter_turn = 90;
            const double angle = em0240(snap.objects[0], snap.point).value_or(0);
            // Rounds to the nearest quarter turn: 91.2 degrees gives 1.013, so quadrant 1. If no
            // angle is found, it is quadrant 0.
            return smart(POINT_quadrant_point_parms{parents[0], static_cast<int>(std::lround(angle / quarter_turn))});
        }
        case INFER_PT_crossing:
            if (EVC_ask_curve_type(snap.objects[1]))
                return smart(POINT_two_curves_parms{parents[0], parents.back(), NULL_TAG, fixed(place)});
            return smart(POINT_surface_curve_parms{parents.back(), parents[0], NULL_TAG, fixed(place)});
        default:
            return point_on(parents[0], snap);
    }
}

static tag_t find_other(const INFER_PT_data_s& snap) {
    for (const tag_t seen : snap.objects)
        if (seen && !JAUTL_MEASURE_MANAGER_map_possible_occurrence(seen)) return seen;
    return NULL_TAG;
}
tag_t PickedPoints::ask_other() const {
    // The point itself is tried before the objects it was snapped to, and the first that has no
    // counterpart in the work part is returned.
    for (const auto& [object, snap] : m_points) {
        if (object && !JAUTL_MEASURE_MANAGER_map_possible_occurrence(object)) return object;
        if (const tag_t other = find_other(snap)) return other;
    }
    return NULL_TAG;
}

int PickedPoints::make_smart_points(DLOG__measurement_data_s* record, int from) const {
    for (std::size_t i = 0; i < m_points.size(); ++i) {
        const auto& [object, snap] = m_points[i];
        if (object) continue;
        // Must come before the parents are gathered: once it finds nothing, each object that was
        // seen is known to map to one in the work part.
        if (const tag_t other = find_other(snap)) {
            if (!record->associative) return MEASURE_in_other_part;
            record->inputs[from + i] = other;  // an expression gets only the number then
            continue;
        }
        std::vector<tag_t> parents;
        for (const tag_t seen : snap.objects)
            if (seen) parents.push_back(JAUTL_MEASURE_MANAGER_map_possible_occurrence(seen));
        // On an error the inputs filled so far stay in the record, and the later places are not
        // tried.
        if (const int error = SO_try([&] { record->inputs[from + i] = make_point(m_points[i].snap, parents); }))
            return error;
    }
    return 0;
}
