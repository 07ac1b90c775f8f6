// The requirements library: the dialogs in which limits are given or chosen, and the checks made of them.
#include "application/measure/requirement.h"

#include "application/command.h"
#include "application/console/object_names.h"
#include "application/console/values.h"
#include "application/start.h"
#include "corebase/libraries.h"
#include "featurecore/update_marks.h"
#include "gaugework/measure.h"
#include "gaugework/sequencing.h"
#include "modelstore/behind.h"
#include "qdutilsint/measure/dlog_measure_label.h"
#include "widgetry/dialogs/mt.h"

using namespace QDS::Part::Unit;
using QDS::EXP_generic;
using QDS::VALIDATION;

namespace {
struct Wanted {  // between the dialog and the check
    MQC_requirement_s requirement{};
    TypeRef unit{};      // of its limits; empty: that of whatever is measured
    int coordinate = 0;  // of a point
};
}  // namespace
static Wanted wanted;

constexpr const char* title = "Requirement";
static const MQC_requirement_s unlimited;

static std::vector<VALIDATION*> ask_checks() { return MQC_ask_checks_of_part(CONTEXT_ask_work_part()); }

static MT_item_s coordinate_item(const DLOG__requirement_s* exchange, int* coordinate) {
    return {MT_OPTION_MENU, "Coordinate", coordinate, MT_rows{"X", "Y", "Z"},
            MT_attribute(MT_VISIBLE, exchange->requirement_kind == DLOG_point_requirement)};
}

// ---- A new one ----
static int define(DLOG__requirement_s* exchange) {
    enum Limits { at_least, at_most, between };
    constexpr JA_VALIDATION_result severities[] = {JA_VALIDATION_failed, JA_VALIDATION_warning,
                                                   JA_VALIDATION_information};
    Wanted given{{"Requirement " + std::to_string(ask_checks().size() + 1), 0, 0}};
    if (exchange->requirement_unit) given.unit = exchange->requirement_unit->GetRef();
    MQC_requirement_s& required = given.requirement;
    int limits = at_least, severity = 0;

    const auto check = [&](auto*, auto*) {
        const char* complaint = required.name.empty() ? "Give the requirement a name."
                                : limits == between && required.least > required.most
                                    ? "The minimum is above the maximum."
                                    : nullptr;
        if (complaint) mtErrorDialog(title, {nat110(complaint)});
        return !complaint;
    };
    const std::string unit = exchange->requirement_unit ? std::string(" (") + GetLocalizedSymbol(given.unit) + ")" : "";
    const int response =
        mtDialogExtended("Give the limits", title,
                         {{MT_TEXT, "Name", &required.name},
                          {MT_OPTION_MENU, "Limits", &limits, MT_rows{"At Least", "At Most", "Between"}},
                          {MT_REAL, "Minimum" + unit, &required.least, MT_shown_if([&] { return limits != at_most; })},
                          {MT_REAL, "Maximum" + unit, &required.most, MT_shown_if([&] { return limits != at_least; })},
                          {MT_OPTION_MENU, "Severity", &severity, MT_rows{"Error", "Warning", "Information"}},
                          coordinate_item(exchange, &given.coordinate),
                          {MT_OK_CB, check}});
    if (response != MT_OK) return response;

    if (limits == at_least) required.most = unlimited.most;
    if (limits == at_most) required.least = unlimited.least;
    required.severity = severities[severity];
    exchange->requirement_result = &(wanted = given);
    return response;
}

// ---- One that another measure has ----
static int select_existing(DLOG__requirement_s* exchange, int) {
    const std::vector<VALIDATION*> checks = ask_checks();
    if (checks.empty()) {
        mtErrorDialog(title, {nat110("The work part has no requirement yet.")});
        return MT_CANCEL;
    }
    MT_rows names;
    for (const VALIDATION* check : checks) names.push_back(check->GetUserObjectName());
    int row = 0, coordinate = 0;
    const int response = mtDialogExtended(
        "Choose a requirement", title, {{MT_OPTION_MENU, "Name", &row, names}, coordinate_item(exchange, &coordinate)});
    if (response != MT_OK) return response;
    wanted = {checks[row]->GetRequirement(), checks[row]->GetExpression()->GetUnit(), coordinate};
    exchange->requirement_result = &wanted;
    return response;
}

// ---- Checks ----
bool requirement_suits(const DLOG__requirement_s& chosen, const Type* unit) {
    const auto* given = static_cast<const Wanted*>(chosen.requirement_result);
    return !given || given->unit == TypeRef() || !unit || GetMeasure(given->unit) == GetMeasure(unit->GetRef());
}

static int create_check(DLOG__requirement_s* exchange) {
    auto [required, unit, coordinate] = *static_cast<const Wanted*>(exchange->requirement_result);
    EXP_generic* expression = EXP_generic_ask_exp_of_var(CONTEXT_ask_work_part(), exchange->requirement_text);
    if (const SCALAR_so* scalar = SCALAR_ask_of_expression(expression); scalar && coordinate)
        expression = coordinate < std::ssize(scalar->GetExpressions()) ? scalar->GetExpressions()[coordinate] : nullptr;
    const char* complaint = !expression ? "The part keeps no such value."
                            : unit != TypeRef() && GetMeasure(unit) != GetMeasure(expression->GetUnit())
                                ? "Its limits are for another kind of value."
                                : nullptr;
    if (complaint) {
        mtErrorDialog(title, {nat110("The requirement could not be put on the measurement."), nat110(complaint)});
        return MT_CANCEL;
    }
    if (required.least != unlimited.least) required.least = Convert(unit, expression->GetUnit(), required.least);
    if (required.most != unlimited.most) required.most = Convert(unit, expression->GetUnit(), required.most);
    MQC_create_check(expression, required);
    return MT_OK;
}

// It holds for the expression itself, or for something that its formula uses.
static bool rests_on(bool (*condition)(tag_t expression), const EXP_generic* expression) {
    std::set<const EXP_generic*> seen;
    for (std::vector waiting{expression}; !waiting.empty();) {
        const EXP_generic* next = waiting.back();
        waiting.pop_back();
        if (!seen.insert(next).second) continue;
        if (condition(next->tag())) return true;
        std::ranges::copy(next->GetUsed(), back_inserter(waiting));
    }
    return false;
}

std::string describe_check(const VALIDATION* check) {
    static constexpr const char* results[] = {"passed", "information", "warning", "failed", "unknown", "skipped"};
    const EXP_generic* expression = check->GetExpression();
    const MQC_requirement_s required = check->GetRequirement();
    const auto* stored = std::get_if<QDS::Formula::Number>(&expression->GetValue());
    if (!stored) return required.name + ": " + results[JA_VALIDATION_unknown];

    const auto write = [&](double value) { return write_value(value, expression->GetUnit()); };
    double value = MEASURE_ask_asmo_value(expression).value_or(stored->value);
    std::string text = required.name + ": " + write(value);
    if (required.least != unlimited.least) text += ", at least " + write(required.least);
    if (required.most != unlimited.most) text += ", at most " + write(required.most);
    text += std::string(", ") + results[DLOG_evaluate_requirements(check, expression, &value)];
    if (DUC_is_behind(expression->tag())) return text + " (out of date)";
    if (rests_on(MEASURE_is_incomplete, expression)) return text + " (incomplete)";
    return rests_on(MEASURE_is_in_overlap, expression) ? text + " (they overlap)" : text;
}

void show_labels_of_checks() {
    for (const VALIDATION* check : ask_checks())
        if (const SCALAR_so* scalar = SCALAR_ask_of_expression(check->GetExpression()))
            if (scalar->GetFeature() && !SUP_is_feature_suppressed(scalar->GetFeature()))
                DLOG__inquire_measure_feature(scalar->GetFeature());
}

static void list_checks() {
    show_labels_of_checks();
    for (const VALIDATION* check : ask_checks()) UI_print(describe_check(check));
    if (ask_checks().empty()) return UI_print("The work part has no requirement yet.");
    if (!FREC_ask_parts_out_of_date(CONTEXT_ask_work_part()).empty()) UI_print(FREC_measured_out_of_date);
}

static void offer_library() {
    for (const char* library : {"Reqtwerkint", "Reqdeskint"}) {  // as measuring knows it, and the expressions dialog
        SYS_offer_entry(library, "REQT_launch_AdHocRequirement_dialog", std::function(define));
        SYS_offer_entry(library, "REQT_select_existing_requirement", std::function(select_existing));
        SYS_offer_entry(library, "REQT_create_check_from_outside_gadget", std::function(create_check));
    }
}

static const ObjectNames names{[](UI_names<tag_t>& all) {
    for (const VALIDATION* check : ask_checks()) all.add(check->GetUserObjectName(), check->tag(), 1);
}};
static const SessionStep step{{.name = "requirements", .start = offer_library}};
static const Command command{{.name = "Check Requirements",
                              .menu = "Analysis",
                              .help = "Lists the requirements on measures, and shows their labels.",
                              .obstacle = needs_work_part,
                              .run = list_checks}};
