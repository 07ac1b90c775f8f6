/*
 * Passes questions about a motion being played to whoever has registered to answer them; with
 * nobody registered, the switches do nothing and no value comes back. A formula over measured
 * values is worked out here from what its inputs are at the present step. A whole measure is taken
 * anew with its objects displaced, and a flag with a follower serves the measurement that is still
 * in its dialog.
 */
#include "gaugework/sequencing.h"

#include "gaugework/measure.h"
#include "modelstore/unit.h"
#include "occtree/shadow.h"

static void (*sequencing_cb)(bool) = nullptr;
static void (*feedback_cb)(bool) = nullptr;
static bool (*value_cb)(const QDS::EXP_generic*, double*) = nullptr;

void MEASURE_register_asmo_cb(void (*function)(bool)) { sequencing_cb = function; }
void MEASURE_register_asmo_feedback_cb(void (*function)(bool)) { feedback_cb = function; }
void MEASURE_register_asmo_value_cb(bool (*function)(const QDS::EXP_generic*, double*)) { value_cb = function; }

void MEASURE_switch_sequencing(bool on) {
    if (sequencing_cb) sequencing_cb(on);
}
void MEASURE_switch_asmo_feedback(bool on) {
    if (feedback_cb) feedback_cb(on);
}

std::optional<double> MEASURE_ask_asmo_value(const QDS::EXP_generic* expression) {
    using QDS::Formula;
    double measured;
    if (!value_cb) return std::nullopt;
    if (value_cb(expression, &measured)) return measured;

    // The expression isn't edited: moved values go into a copy of its formula, which is then
    // evaluated. With p at -3, 10-p becomes 10-(-3), so the parentheses keep the sign with its
    // number.
    std::string formula = expression->GetFormula();
    bool has_moved = false;
    for (const QDS::EXP_generic* used : expression->GetUsed())
        if (const auto value = MEASURE_ask_asmo_value(used)) {
            Formula::Number moved = Formula::number(*value, used->GetUnit());
            if (const auto* number = std::get_if<Formula::Number>(&used->GetValue())) moved.written = number->written;
            const std::string constant = Formula::to_formula(moved);
            formula = Formula(formula).renamed(used->GetVarName(), "(" + constant + ")");
            has_moved = true;
        }
    // Nothing it uses has moved, so there is no value of its own for this step.
    if (!has_moved) return std::nullopt;
    const Formula::Value value = EXP_ask_value_of_exp_str(expression->GetPart()->tag(), formula, expression->GetUnit(),
                                                          expression->GetPlainUnits());
    const auto* number = std::get_if<Formula::Number>(&value);
    return number ? std::optional(number->value) : std::nullopt;
}

QDS::Math::Transform MEASURE_ask_displacement(tag_t occurrence) {
    double motion[16];
    MEASURE_ask_asmo_transform(occurrence, motion);
    return QDS::Math::Transform::from_4x4(motion);
}

std::vector<double> MEASURE_take_in_motion(const SCALAR_so* scalar) {
    using namespace QDS::Part::Unit;
    // Must stand before MEASURE_take, so that the objects are displaced while they are measured.
    const OCC_displaced_scope displaced(MEASURE_ask_displacement);
    SCALAR_result_s results;
    if (MEASURE_take(scalar, scalar->GetDefinition(), &results)) return {};
    std::vector<double> values;
    const tag_t part = scalar->GetPart()->tag();
    // The expressions of a feature start at the first result, those of another measure at its
    // output: from 3 on, they take values 3, 4 and so on. A null expression uses up its place too,
    // and its value stays unconverted.
    int output = scalar->GetFeature() ? 0 : scalar->GetDefinition().output;
    for (const QDS::EXP_generic* expression : scalar->GetExpressions()) {
        double& value = values.emplace_back(results.values.at(output++));
        if (expression)
            value = Convert(GetBaseType(part, GetMeasure(expression->GetUnit())), expression->GetUnit(), value);
    }
    return values;
}

// Separate from MEASURE_switch_sequencing, which doesn't touch this flag.
static bool sequencing = false;
static std::function<void(bool)> follower;

void JAUTL_SINGLE_MEASURE_set_assembly_sequencing(bool on) { sequencing = on; }
void JAUTL_SINGLE_MEASURE_follow_sequencing(std::function<void(bool)> function) { follower = std::move(function); }
void JAUTL_SINGLE_MEASURE_update_assembly_sequencing(bool rewinding) {
    if (sequencing && follower) follower(rewinding);
}
