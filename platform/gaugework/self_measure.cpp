#include "gaugework/self_measure.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <unordered_set>

#include "corebase/quote.h"
#include "corebase/scope.h"
#include "modelstore/duc.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_order.h"
#include "modelstore/update.h"
#include "modelstore/update_failure.h"
#include "modelstore/update_trial.h"
#include "undoledger/undo.h"

using QDS::EXP_generic;
using QDS::Formula;

static std::vector<const SCALAR_so*> ask_measures(const std::vector<EXP_generic*>& results) {
    std::vector<const SCALAR_so*> measures;
    for (const EXP_generic* result : results)
        if (const SCALAR_so* measure = SCALAR_ask_of_expression(result)) measures.push_back(measure);
    return measures;
}
std::vector<const SCALAR_so*> MEASURE_ask_used(const EXP_generic* expression) {
    return ask_measures(EXP_follow(expression->GetUsed(), &EXP_generic::GetUsed));
}

// Those that a circle could go through. None where one of them has lost what it measures: no trial could tell then.
static std::vector<const SCALAR_so*> ask_followed(const EXP_generic* expression) {
    auto measures = ask_measures(EXP_follow(EXP_ask_directly_used(expression), EXP_ask_directly_used));
    const auto is_lost = [](tag_t input) { return input && !TAG_ask_pointer_of_tag(input); };
    const auto has_lost = [&](const SCALAR_so* measure) {
        return measure->GetResult().error && std::ranges::any_of(measure->GetDefinition().inputs, is_lost);
    };
    if (std::ranges::any_of(measures, has_lost)) measures.clear();
    return measures;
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

// An update on trial takes what has waited for the next one.
static auto leave_waiting() {
    return QDS::AtEnd(
        [changed = UPDATE_ask_waiting_changes(), unwanted = UPDATE_ask_logged_event_objects(UPDATE_to_be_deleted)] {
            for (const auto& [object, changes] : changed) UPDATE_log_entity_to_update(object, changes);
            std::ranges::for_each(unwanted, UPDATE_log_entity_to_delete);
        });
}

constexpr double slightly = 1e-3;
static double ask_step(double value) { return (1 + std::abs(value)) * slightly; }

// Where the part can't be built with a value, or no longer has what is measured, that value tells nothing. Smaller ones
// may.
bool MEASURE_measures_itself(EXP_generic* expression) {
    const auto measures = ask_followed(expression);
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
    constexpr int most_trials = 8;
    double value = measure();
    const auto logs_again = leave_waiting();
    const QDS::Meanwhile untold(UPDATE_tells_outcomes, false);
    for (int i = 0; i < most_trials; ++i, value /= 2) {
        const UNDO_change trial("", UNDO_hidden);
        const DUC_no_delay between_parts;
        if (end_delays() && set(value)) build_what_can_be();
        const double step = ask_step(value);
        const double change = measure_at(value + step) - measure_at(value);
        if (!std::isnan(change)) return std::abs(change) > step * slightly;
    }
    return false;
}

int MEASURE_check_not_measured_on_itself(EXP_generic* expression) {
    if (!MEASURE_measures_itself(expression)) return 0;
    return EXP_refuse(EXP_circular, expression->GetPart()->tag(),
                      STR_quote(expression->GetVarName()) + " would depend on itself.");
}

// A circle shows at any number on it, so only the first numbers behind the measures are tried.
static std::vector<EXP_generic*> ask_first_measured(const std::vector<EXP_generic*>& expressions) {
    const std::vector<EXP_generic*> reached = EXP_follow(expressions, EXP_ask_directly_used);
    std::unordered_set<EXP_generic*> on_the_way(reached.begin(), reached.end());
    std::vector<EXP_generic*> measured, numbers;
    std::ranges::copy_if(reached, std::back_inserter(measured), SCALAR_ask_of_expression);
    for (std::size_t i = 0; i < measured.size(); ++i)
        for (EXP_generic* user : EXP_ask_direct_users(measured[i]))
            if (on_the_way.erase(user)) (user->GetType() == EXP_generic::Number ? numbers : measured).push_back(user);
    return numbers;
}

// The measures behind these formulas that may follow them. To change all at once costs as much as one. Their steps are
// different powers of e, which never cancel out: formulas that move what is measured together would hide each other.
static std::set<const SCALAR_so*> ask_following(const std::vector<EXP_generic*>& expressions) {
    std::set<const SCALAR_so*> measures;
    for (const EXP_generic* expression : expressions)
        std::ranges::copy(ask_followed(expression), std::inserter(measures, measures.end()));
    const auto logs_again = leave_waiting();
    const QDS::Meanwhile untold(UPDATE_tells_outcomes, false);
    const UNDO_change trial("", UNDO_hidden);
    const DUC_no_delay between_parts;
    if (end_delays()) build_what_can_be();
    bool built = !UPDATE_do_update_no_message();
    std::map<const SCALAR_so*, std::vector<double>> before;
    for (const SCALAR_so* measure : measures)
        if (!measure->GetResult().error) before[measure] = measure->GetResult().values;
    double power = 0;
    for (EXP_generic* expression : expressions)
        if (const auto* number = std::get_if<Formula::Number>(&expression->GetValue())) {
            const double step = ask_step(number->value) * std::exp(power -= 1.0 / expressions.size());
            built = built && EXP_edit(expression, Formula::to_text(Formula::Number{number->value + step}));
        }
    built = built && !UPDATE_do_update_no_message();
    std::erase_if(measures, [&](const SCALAR_so* measure) {
        return built && !measure->GetResult().error && measure->GetResult().values == before[measure];
    });
    return measures;
}

// Those of them that may be measured on themselves, each of which takes a trial of its own. What follows others of them
// is told from a circle once these are out of it.
static std::vector<EXP_generic*> ask_suspects(std::vector<EXP_generic*> expressions) {
    std::erase_if(expressions, [](const EXP_generic* expression) { return ask_followed(expression).empty(); });
    bool fewer = true;
    while (fewer && expressions.size() > 1) {
        const auto following = ask_following(expressions);
        const auto follows = [&](const SCALAR_so* measure) { return following.contains(measure); };
        fewer = std::erase_if(expressions, [&](const EXP_generic* expression) {
            return std::ranges::none_of(ask_followed(expression), follows);
        });
    }
    return expressions;
}

int MEASURE_check_none_measured_on_itself(const std::vector<EXP_generic*>& expressions) {
    for (EXP_generic* expression : ask_suspects(expressions.size() > 1 ? ask_first_measured(expressions) : expressions))
        if (const int error = MEASURE_check_not_measured_on_itself(expression)) return error;
    return 0;
}

bool MEASURE_drives_itself(const SCALAR_so* measure) {
    std::vector<EXP_generic*> users;
    for (const EXP_generic* result : measure->GetExpressions())
        if (result) std::ranges::copy(EXP_ask_direct_users(result), std::back_inserter(users));
    return std::ranges::any_of(ask_suspects(users), MEASURE_measures_itself);
}
