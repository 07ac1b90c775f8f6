// The value of a positioning dimension.
#include <cmath>

#include "corebase/l10n.h"
#include "dimplacer/rpo.h"
#include "modelstore/exp_edit.h"
#include "modelstore/unit.h"
#include "qdutilsint/expressions/exp_single.h"
#include "qdutilsint/positioning/positioning.h"
#include "widgetry/gestures/gt.h"

using namespace QDS;

static const char* title() { return nat110("Enter new value for positioning"); }

// The dimension measures from the target's leg to the tool's already; a value from elsewhere may have lost its sign.
void orient_rpo_angle_value(FEATURE_RECORD* feature, tag_t tag, bool, double* value) {
    const auto* dimension = TAG_ask<RPO_dimension>(tag);
    if (!feature || !dimension || !dimension->IsAngle()) return;
    const Zelt::Result<double> turn = dimension->Measure();
    if (turn && *value * *turn < 0) *value = -*value;
}

static int create_zero(const RPO_dimension& dimension, EXP_generic** expression) {
    const tag_t part = CONTEXT_ask_work_part();
    const Part::Unit::MeasureRef measure(dimension.IsAngle() ? MEASURE_ANGLE : MEASURE_LENGTH);
    return EXP_create_sys_exp_with_units(part, "0.0", Part::Unit::GetDefaultType(part, measure), expression);
}

// In the unit in which the user is asked.
static Zelt::Result<double> propose_value(const RPO_dimension& dimension) {
    constexpr double noise = 5e-7;  // six decimals are shown
    Zelt::Result<double> measured = dimension.Measure();
    if (!measured) return measured;
    if (std::abs(measured.value) < noise) measured.value = 0;
    const tag_t part = CONTEXT_ask_work_part();
    const Part::Unit::MeasureRef measure(dimension.IsAngle() ? MEASURE_ANGLE : MEASURE_LENGTH);
    measured.value =
        Convert(Part::Unit::GetBaseType(part, measure), Part::Unit::GetDefaultType(part, measure), measured.value);
    return measured;
}

void ask_rpo_dim_value(FEATURE_RECORD* feature, int mode, int zero_value, tag_t tag, bool first_is_tool,
                       EXP_generic** expression, int* response, int* error) {
    *error = 0;
    *response = RESPONSE_BACK;
    const auto* dimension = TAG_ask<RPO_dimension>(tag);
    if (!dimension) return;
    if (zero_value) {
        *error = create_zero(*dimension, expression);
        *response = RESPONSE_GIVEN;
        return;
    }
    const auto to_response = [](int answer) { return answer == MT_OK ? int(RESPONSE_GIVEN) : answer + 5; };
    const tag_t part = CONTEXT_ask_work_part();
    if (mode == RPO_edit_value) {
        *response = to_response(EXP_edit_single_exp(part, feature, tag, title(), *expression));
        return;
    }
    const Zelt::Result<double> proposed = propose_value(*dimension);
    if (!proposed) {
        *error = proposed.error.code;
        return;
    }
    double value = *proposed;
    orient_rpo_angle_value(feature, tag, first_is_tool, &value);
    *response = to_response(EXP_create_single_exp(part, feature, tag, title(), value, expression));
}
