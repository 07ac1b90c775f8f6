// Labels that belong to no measure feature show a number of the moment: each knows what that was taken of, and as what.
#include "dlog_feedback.h"
#include "gaugework/inputs.h"
#include "modelaid/density.h"
#include "modelstore/solid.h"
#include "numerix/wcs.h"
#include "occtree/occ.h"
#include "qdutilsint/measure/dlog_measure.h"
#include "spacework/scalar.h"
#include "spacework/so.h"

using Measured = std::vector<DLOG__measured_s>;

static Measured look_at(const std::vector<tag_t>& objects) {
    Measured seen;
    for (const tag_t object : objects)
        for (const tag_t one :
             MEASURE_is_component_or_set(object) ? MEASURE__find_solids_in_component(object) : std::vector{object}) {
            const auto* entity = PART_ask_shown<QDS::RM_entity>(one);
            seen.push_back({one, entity ? entity->GetShape() : nullptr, OCC_ask_transform_of_occurrence(one),
                            MEASURE_ask_own_density(one)});
        }
    return seen;
}

// A point that the user has constructed goes with the dialog, so what it stands on counts.
static std::vector<tag_t> ask_objects(const DLOG__measurement_data_s& record) {
    SCALAR_definition_s definition;
    static_cast<DLOG__ja_data_t&>(definition) = record;
    std::vector<tag_t> objects = SEL_ask_tags_in_list(&record.selection);
    for (const tag_t input : definition.all_inputs()) {
        const std::vector<tag_t> known = SO_IsSoInternal(input) ? SO_ask_known_parents(input) : std::vector{input};
        objects.insert(objects.end(), known.begin(), known.end());
    }
    return objects;
}

static bool counts_in_work_system(const DLOG__measurement_data_s& record) {
    return (record.type == DLOG_MEASURE_POINT && record.result_kind == JA_POINT_IN_WCS) ||
           (record.type == DLOG_MEASURE_ANGLE && record.result_kind == JA_ANGLE_IN_WCS_PLANE);
}
static QDS::Math::Transform ask_work_system() { return {wcs.origin, wcs.axes}; }

void DLOG__note_measured(int id, const DLOG__measurement_data_s& record) {
    DLOG__feedback_label_s* label = DLOG__find_label(id);
    if (!label) return;
    if (!label->text.empty()) label->value = record.caller->value;
    label->measured_objects = ask_objects(record);
    label->measured = look_at(label->measured_objects);
    label->work_system = counts_in_work_system(record) ? std::optional(ask_work_system()) : std::nullopt;
}

bool DLOG__is_as_measured(const DLOG__feedback_label_s& label) {
    return (!label.work_system || label.work_system == ask_work_system()) &&
           look_at(label.measured_objects) == label.measured;
}
