// An assembly's override is the size of its component only where both are open. Whoever works with one of them alone is
// told what the other doesn't have yet, or has no longer.
#include <algorithm>
#include <map>

#include "application/start.h"
#include "corebase/om.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_text.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"

using QDS::EXP_generic;

static std::string part_of(const EXP_generic* expression) {
    return PART_name_for_display(PART_ask_part_of_object(expression->tag()));
}

// ---- Typed in the component alone ----
static auto& former = *new std::map<tag_t, std::string>;  // formulas of what is overridden, as the files have them

// What waits for a delayed update is told of afterwards.
static void tell_of_replaced() {
    std::erase_if(former, [](const auto& noted) {
        const auto& [tag, formula] = noted;
        const auto* target = TAG_ask<EXP_generic>(tag);
        const EXP_generic* overrider = target ? EXP_jq_ask_lhs_interpart_exp(target) : nullptr;
        if (!overrider) return true;
        if (EXP_GetRhsString(target) == formula) return target->IsUpToDate();
        UI_print(target->GetVarName() + " of " + part_of(target) + " is " + EXP_GetRhsString(target) +
                 " now, and no longer " + formula + ": " + part_of(overrider) + " sets it.");
        return true;
    });
}

static void note_file(const EXP_generic* expression) {
    if (EXP_jq_ask_lhs_interpart_exp(expression)) former.emplace(expression->tag(), EXP_GetRhsString(expression));
}

// ---- Set by another assembly, too ----
static void* note_next(int, void* target, void*) {
    note_file(TAG_ask<EXP_generic>(*static_cast<tag_t*>(target)));
    return nullptr;
}

// Neither could know of the other while it was closed. The first one holds.
static void tell_of_contested(tag_t override) {
    const auto* overrider = TAG_ask<EXP_generic>(override);
    if (!overrider) return;
    const auto* target = EXP_ask_exp_of_foreign_name(overrider->GetVarName(), PART_ask_part_of_object(override));
    const EXP_generic* first = target ? EXP_jq_ask_lhs_interpart_exp(target) : nullptr;
    if (first && first != overrider)
        UI_print(target->GetVarName() + " of " + part_of(target) + " stays " + EXP_GetRhsString(target) + ": " +
                 part_of(first) + " sets it, and not " + part_of(overrider) + ".");
}

// ---- Set while the component isn't there ----
static auto& values = *new std::map<tag_t, QDS::Formula::Value>;  // of overrides

static void tell_of_waiting(tag_t override) {
    const auto* overrider = TAG_ask<EXP_generic>(override);
    if (!overrider) return;
    const auto [part, name] = EXP_split_foreign_name(overrider->GetVarName());
    if (!EXP_ask_part_of_name(part, PART_ask_part_of_object(override)))
        UI_print(part + " isn't loaded, and keeps its former " + name + " until it is opened together with " +
                 part_of(overrider) + ".");
}

static void* note_opened(int, void* opened, void*) {
    for (const EXP_generic* expression : EXP_ask_sorted_exps(*static_cast<tag_t*>(opened), EXP_oldest_first)) {
        note_file(expression);
        if (!EXP_jq_is_lhs_interpart_exp(expression)) continue;
        values.emplace(expression->tag(), expression->GetValue());
        EVT_add_workproc([override = expression->tag()] { tell_of_contested(override); });
        std::ranges::for_each(EXP_ask_direct_users(expression), note_file);
    }
    EVT_add_workproc(tell_of_replaced);
    return nullptr;
}

static void* note_changed(int, void*, void*) {
    if (!former.empty()) EVT_add_workproc(tell_of_replaced);
    for (const tag_t changed : UPDATE_ask_logged_objects()) {
        const auto* overrider = TAG_ask<EXP_generic>(changed);
        if (!overrider || !EXP_jq_is_lhs_interpart_exp(overrider)) continue;
        QDS::Formula::Value& known = values.emplace(changed, overrider->GetValue()).first->second;
        if (QDS::Formula::are_same(known, overrider->GetValue())) continue;
        QDS::OM::add_follower([changed, former = known]() mutable { std::swap(values[changed], former); });
        known = overrider->GetValue();
        EVT_add_workproc([changed] {
            tell_of_waiting(changed);
            tell_of_contested(changed);
        });
    }
    return nullptr;
}

static const SessionStep step{{.name = "overrides", .start = [] {
                                   PART_add_open_part_cb(note_opened, nullptr);
                                   UPDATE_add_end_cb(note_changed, nullptr);
                                   EXP_add_next_override_cb(note_next, nullptr);
                               }}};
