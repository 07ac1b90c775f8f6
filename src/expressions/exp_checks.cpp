/*
 * Finds the validations that check an expression and gives them out in several forms. The lookup
 * in ask_validations feeds both the array handed to callers and the comma-separated list of names
 * with the highest result. That list in turn decides whether the user is asked before one more
 * check is made on the same expression. The remaining functions hand out other referring objects,
 * count the texts that refer to an object and choose a status icon.
 */
#include "qdutilsint/expressions/exp_checks.h"

#include <algorithm>

#include "corebase/sm.h"
#include "notework/pmtext.h"
#include "proofline/requirement_status.h"
#include "scriptrec/validation.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/dialogs/question.h"

using QDS::EXP_generic;
using QDS::UString;
using QDS::VALIDATION;

// ---- What refers to it ----
static std::vector<VALIDATION*> ask_validations(const EXP_generic* expression) {
    return OM_ask_referrers<VALIDATION>(expression, "checked");
}

// The caller's former array is freed first, so *array must be null or come from the SM allocator
// on entry. No objects give a count of 0 and a null array, into which nothing is copied.
template <class T> static void hand_out(const std::vector<T*>& objects, int* count, T*** array) {
    SM_free(*array);
    *count = static_cast<int>(objects.size());
    *array = objects.empty() ? nullptr : SM_alloc_array<T*>(objects.size());
    std::ranges::copy(objects, *array);
}
void EXP__ask_validations_of_exp(EXP_generic* exp, int* count, VALIDATION*** validations) {
    hand_out(ask_validations(exp), count, validations);
}
void EXP__ask_referencing_objects(QDS::OM::Object* object, int* count, QDS::OM::MethodicObject*** objects) {
    hand_out(EXP_ask_referencing_objects(object), count, objects);
}
int EXP__count_referencing_pm_texts(QDS::OM::Object* object) {
    return PMTEXT_ask_facts(OM_ask_object_tag(object)).texts;
}

// ---- Its checks ----
UString EXP_GetCheckList(EXP_generic* exp, JA_VALIDATION_result* highest) {
    if (highest) *highest = JA_VALIDATION_passed;
    std::vector<std::string> names;
    for (const VALIDATION* validation : ask_validations(exp)) {
        // A result that can't be fetched stays unknown and still takes part in the maximum below.
        JA_VALIDATION_result result = JA_VALIDATION_unknown;
        JAM_log_failure(OrvaneOpen::Validation.GetResult(validation->tag(), &result));
        // The entry is added before the call fills it, so a failed call leaves an empty name in
        // the list.
        JAM_log_failure(OrvaneOpen::Validation.GetName(validation->tag(), &names.emplace_back()));
        // Relies on the order of the JA_VALIDATION enumerators: the larger value wins.
        if (highest) *highest = std::max(*highest, result);
    }
    std::ranges::sort(names, [](const std::string& a, const std::string& b) { return STR_collate(a, b) < 0; });
    UString list;
    // Addresses are compared, not texts, because two checks may share a name. Names "a" and "b"
    // give "a,b".
    for (const std::string& name : names) list += &name == &names.front() ? name : "," + name;
    return list;
}

const char* EXP__decode_check_error_level(JA_VALIDATION_result result, int flag) {
    // A nonzero flag overrides the result, whatever it was.
    return MQCCORE_GetRequirementStatusIcon(flag ? REQUIREMENT_out_of_date
                                                 : REQUIREMENT_convert_validation_result(result));
}

// A formula with no variable or with two or more gives nullopt, as no single expression is then
// meant.
static std::optional<std::string> ask_only_name(const UString& formula) {
    std::vector<std::string> names;
    EXP_ask_vars_of_exp_str(formula.to_locale(), &names);
    return names.size() == 1 ? std::optional(names[0]) : std::nullopt;
}

int EXP__warn_about_other_checks(const UString& first, const UString& second) {
    const std::optional<std::string> name = ask_only_name(first), former = ask_only_name(second);
    if (!name) return MT_OK;
    const UString checks = EXP_GetCheckList(EXP_generic_ask_exp_of_var(CONTEXT_ask_work_part(), *name), nullptr);
    // The question is only for a further check: second is empty, or its one variable differs from
    // the one in first. If both use just p1, or second uses p1 and p2, the answer is MT_OK without
    // asking.
    const bool is_further_check = second.empty() || (former && former != name);
    if (checks.empty() || !is_further_check) return MT_OK;
    return mtWarningDialog(nat110("Existing Checks"),
                           {nat110("This expression already has one or more checks:"), checks.to_locale(),
                            nat110("Do you want to make the new check?")},
                           MT_yes_or_no());
}
