// A torque through a moment of inertia has no angle, and takes the unit of its expression: right in rad/s^2, and 57
// times too little in degrees/s^2. 360 / 1[s] has none either, and is meant in degrees. Only the user can tell them
// apart.
#include <set>

#include "application/start.h"
#include "modelstore/exp.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"

using namespace QDS::Part::Unit;
using QDS::EXP_generic;

static bool is_in_degrees(TypeRef unit) {
    const MeasureRef measure = GetMeasure(unit);
    return (measure == MEASURE_ANGULAR_VELOCITY || measure == MEASURE_ANGULAR_ACCELERATION) &&
           GetScale(unit) == Scale();
}

static bool has_angle(const EXP_generic* expression) {
    const auto value = EXP_ask_value_of_exp_str(PART_ask_part_of_object(expression->tag()), expression->GetFormula());
    const auto* number = std::get_if<QDS::Formula::Number>(&value);
    return !number || number->dimensions == Dimensions() || number->dimensions.powers.back();
}

static auto& told = *new std::set<std::pair<tag_t, std::string>>;  // expressions with their formulas

// Who wrote these was told.
static void* note_opened(int, void* opened, void*) {
    for (const EXP_generic* expression : EXP_ask_sorted_exps(*static_cast<tag_t*>(opened), EXP_oldest_first))
        if (is_in_degrees(expression->GetUnit())) told.emplace(expression->tag(), expression->GetFormula());
    return nullptr;
}

static void tell_of_degrees(tag_t changed) {
    const auto* expression = TAG_ask<EXP_generic>(changed);
    if (!expression || !is_in_degrees(expression->GetUnit()) || has_angle(expression)) return;
    if (!told.emplace(changed, expression->GetFormula()).second) return;
    const TypeRef unit = expression->GetUnit();
    UI_print(expression->GetVarName() + " counts as " + GetSymbol(unit) +
             ", since its formula has no angle. If it is in radians, choose " +
             GetSymbol(GetDefaultType(SI, GetMeasure(unit))) + ".");
}

static void* note_changed(int, void*, void*) {
    for (const tag_t changed : UPDATE_ask_logged_objects())
        if (const auto* expression = TAG_ask<EXP_generic>(changed); expression && is_in_degrees(expression->GetUnit()))
            EVT_add_workproc([changed] { tell_of_degrees(changed); });
    return nullptr;
}

static const SessionStep step{{.name = "formulas without an angle", .start = [] {
                                   PART_add_open_part_cb(note_opened, nullptr);
                                   UPDATE_add_end_cb(note_changed, nullptr);
                               }}};
