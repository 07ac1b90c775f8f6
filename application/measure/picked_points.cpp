#include "application/measure/picked_points.h"

#include <algorithm>

#include "gaugework/points.h"
#include "modelaid/px.h"
#include "numerix/to_zelt.h"
#include "numerix/wcs.h"
#include "spacework/so_point.h"
#include "widgetry/uipos.h"

static bool is_point(tag_t object) { return RM_ask_entity_type(object) == RM_point; }

std::string PickedPoints::ask_refusal(tag_t object) {
    return is_point(object) ? "" : "it is no point; click a place on it, such as its end or its centre";
}

void PickedPoints::load(tag_t point) {
    Point loaded{JAUTL_MEASURE_MANAGER_ask_occurrence(point)};
    if (!MEASURE_ask_point(loaded.object, &loaded.snap.point)) m_points.push_back(loaded);
}

void PickedPoints::take(const QDUI_selection_s& picks, std::size_t most) {
    const SEL_gesture_s& gesture = picks.gesture;
    std::erase_if(m_points,
                  [&](const Point& point) { return is_point(point.object) && !picks.selected.find(point.object); });
    if (gesture.code == SEL_POSITION)
        m_points.push_back({.snap{.point = UIPOS_project_onto_plane(gesture.position, wcs.origin, wcs.axes)}});
    if (gesture.code == SEL_SNAPPED_POSITION)
        m_points.push_back({gesture.snap.type == INFER_PT_existing ? gesture.snap.objects[0] : NULL_TAG, gesture.snap});
    if (SEL_is_select_gesture(gesture.code) && is_point(gesture.object.tag)) load(gesture.object.tag);
    if (m_points.size() > most) m_points = {m_points.back()};
}

void PickedPoints::add_existing_to(SEL_list_s* list) const {
    for (const Point& point : m_points)
        if (is_point(point.object)) SEL_add_tag_to_list(list, point.object);
}

void PickedPoints::give(DLOG__measurement_data_s* record, int count) const {
    for (int i = 0; i < count; ++i) {
        const bool given = i < std::ssize(m_points);
        const Point point = given ? m_points[i] : Point();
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

static SO_point_rule_s rule_on(const INFER_PT_data_s& snap) {
    const QDS::Zelt::Shape shape = PX_ask_seen_shape(snap.objects[0]);
    const auto form = QDS::Zelt::form(shape);
    const auto spot = QDS::Zelt::project(shape, to_zelt(snap.point));
    const auto share = [](double at, double from, double to) { return to > from ? (at - from) / (to - from) : 0; };
    return {SO_point_rule_s::at_parameters, share(spot->u, form->u0, form->u1), share(spot->v, form->v0, form->v1)};
}

static SO_point_rule_s rule_of(const INFER_PT_data_s& snap) {
    switch (snap.type) {
        case INFER_PT_no_snap:
            return {SO_point_rule_s::fixed};
        case INFER_PT_start:
            return {SO_point_rule_s::along, 0};
        case INFER_PT_middle:
            return {SO_point_rule_s::along, 0.5};
        case INFER_PT_end:
            return {SO_point_rule_s::along, 1};
        case INFER_PT_centre:
            return {SO_point_rule_s::centre};
        case INFER_PT_crossing:
            return {SO_point_rule_s::crossing};
        default:
            return rule_on(snap);
    }
}

int PickedPoints::make_smart_points(DLOG__measurement_data_s* record) const {
    for (std::size_t i = 0; i < m_points.size(); ++i) {
        const auto& [object, snap] = m_points[i];
        if (object) continue;
        std::vector<tag_t> parents;
        for (const tag_t seen : snap.objects)
            if (seen) parents.push_back(JAUTL_MEASURE_MANAGER_map_possible_occurrence(seen));
        if (std::ranges::count(parents, NULL_TAG)) return MEASURE_in_other_part;
        SO_point_rule_s rule = rule_of(snap);
        CONTEXT_adjust_point(CONTEXT_displayed_space, snap.point, CONTEXT_work_space, rule.place);
        record->inputs[i] = SO_point::Create(CONTEXT_ask_work_part(), rule, parents)->tag();
    }
    return 0;
}
