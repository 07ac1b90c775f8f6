#include "gaugework/self_measure.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "corebase/scope.h"
#include "modelstore/duc.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/update.h"
#include "modelstore/update_failure.h"
#include "modelstore/update_trial.h"
#include "undoledger/undo.h"

using QDS::EXP_generic;
using QDS::Formula;

using Next = std::vector<EXP_generic*>(const EXP_generic*);
static std::vector<const SCALAR_so*> ask_measures(const EXP_generic* expression, Next* ask_used) {
    std::vector<const SCALAR_so*> measures;
    std::vector<const EXP_generic*> waiting{expression};
    std::unordered_set<const EXP_generic*> seen;
    while (!waiting.empty()) {
        const EXP_generic* user = waiting.back();
        waiting.pop_back();
        for (const EXP_generic* used : ask_used(user)) {
            if (!seen.insert(used).second) continue;
            if (const SCALAR_so* measure = SCALAR_ask_of_expression(used)) measures.push_back(measure);
            waiting.push_back(used);
        }
    }
    return measures;
}
std::vector<const SCALAR_so*> MEASURE_ask_used(const EXP_generic* expression) {
    return ask_measures(expression, [](const EXP_generic* user) { return user->GetUsed(); });
}

// Until the next undo: a measure that waits would seem to follow nothing. False when there are none.
static bool end_delays() {
    bool delayed = false;
    for (const tag_t part : PART_ask_parts()) {
        if (!DUC_is_model_delayed(part)) continue;
        DUC_delay_model(part, false);
        delayed = true;
    }
    return delayed;
}

// Else a feature that has waited and can't be built would fail every update.
static void build_what_can_be() {
    const auto answer = [](auto*, int error, auto...) -> int {
        return error ? UPDATE_suppress_remaining : UPDATE_continue;  // after warnings
    };
    const QDS::AtEnd asks_again([user = UPDATE_set_failure_handler(answer)] { UPDATE_set_failure_handler(user); });
    UPDATE_do_update();
}

// Where the part can't be built with a value, or no longer has what is measured, that value tells nothing. Smaller ones
// may.
bool MEASURE_measures_itself(EXP_generic* expression) {
    const auto measures = ask_measures(expression, EXP_ask_all_used);
    if (measures.empty()) return false;
    const std::string formula = expression->GetFormula();
    const Formula::PlainUnits plain = expression->GetPlainUnits();
    const auto measure = [&] {
        const Formula::Value value =
            EXP_ask_value_of_exp_str(OM_ask_object_tag(expression->GetPart()), formula, expression->GetUnit(), plain);
        const auto* number = std::get_if<Formula::Number>(&value);
        return number ? number->value : NAN;
    };
    const auto set = [&](double value) { return EXP_edit(expression, Formula::to_text(Formula::Number{value})); };
    const auto measure_at = [&](double value) {
        const bool measured =
            set(value) && !UPDATE_do_update_no_message() &&
            std::ranges::none_of(measures, [](const SCALAR_so* one) { return one->GetResult().error; });
        return measured ? measure() : NAN;
    };
    constexpr double slightly = 1e-3;
    constexpr int most_trials = 8;
    double value = measure();
    const QDS::AtEnd logs_again(
        [changed = UPDATE_ask_waiting_changes(), unwanted = UPDATE_ask_logged_event_objects(UPDATE_to_be_deleted)] {
            for (const auto& [object, changes] : changed) UPDATE_log_entity_to_update(object, changes);
            std::ranges::for_each(unwanted, UPDATE_log_entity_to_delete);
        });
    const QDS::Meanwhile untold(UPDATE_tells_outcomes, false);
    for (int i = 0; i < most_trials; ++i, value /= 2) {
        const UNDO_change trial("", UNDO_hidden);
        const DUC_no_delay between_parts;
        if (end_delays() && set(value)) build_what_can_be();
        const double step = (1 + std::abs(value)) * slightly;
        const double change = measure_at(value + step) - measure_at(value);
        if (!std::isnan(change)) return std::abs(change) > step * slightly;
    }
    return false;
}

int MEASURE_check_not_measured_on_itself(EXP_generic* expression) {
    if (!MEASURE_measures_itself(expression)) return 0;
    return EXP_refuse(EXP_circular, expression->GetPart()->tag(),
                      "\"" + expression->GetVarName() + "\" would depend on itself.");
}

// A circle shows at any number on it, so only the first numbers behind the measures are tried.
static std::vector<EXP_generic*> ask_first_measured(std::vector<EXP_generic*> reached) {
    std::unordered_set<EXP_generic*> on_the_way(reached.begin(), reached.end());
    std::vector<EXP_generic*> measured, numbers;
    for (std::size_t i = 0; i < reached.size(); ++i) {
        if (SCALAR_ask_of_expression(reached[i])) measured.push_back(reached[i]);
        for (EXP_generic* used : EXP_ask_all_used(reached[i]))
            if (on_the_way.insert(used).second) reached.push_back(used);
    }
    for (std::size_t i = 0; i < measured.size(); ++i)
        for (EXP_generic* user : EXP_ask_all_users(measured[i]))
            if (on_the_way.erase(user)) (user->GetType() == EXP_generic::Number ? numbers : measured).push_back(user);
    return numbers;
}

int MEASURE_check_none_measured_on_itself(const std::vector<EXP_generic*>& expressions) {
    for (EXP_generic* expression : expressions.size() > 1 ? ask_first_measured(expressions) : expressions)
        if (const int error = MEASURE_check_not_measured_on_itself(expression)) return error;
    return 0;
}

bool MEASURE_drives_itself(const SCALAR_so* measure) {
    return std::ranges::any_of(measure->GetExpressions(), [](const EXP_generic* result) {
        return result && std::ranges::any_of(EXP_ask_all_users(result), MEASURE_measures_itself);
    });
}
