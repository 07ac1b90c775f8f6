#include "modelstore/exp_queries.h"

#include <algorithm>

#include "corebase/facts.h"
#include "corebase/text.h"
#include "modelstore/behind.h"
#include "modelstore/exp_editor.h"
#include "modelstore/exp_group.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_text.h"

using namespace QDS;

static const OM::Interface<ExpJq::IExpInformationClient> information_client{"QDS::ExpJq::IExpInformationClient"};
static const OM::Interface<Part::IExpressionReferencer> referencer{"QDS::Part::IExpressionReferencer"};

// ---- Lists ----
void EXP_sort(std::vector<EXP_generic*>& expressions, EXP_sort_t order) {
    if (order == EXP_by_name)
        std::ranges::sort(expressions, UStringAlphanumericCollation(), &EXP_generic::GetVarName);
    else
        std::ranges::sort(expressions, {}, &EXP_generic::GetTimestamp);
    if (order == EXP_newest_first) std::ranges::reverse(expressions);
}

static std::vector<EXP_generic*> list(tag_t part, EXP_sort_t order, auto is_wanted) {
    std::vector<EXP_generic*> expressions = EXP_ask_sorted_exps(part, order);
    std::erase_if(expressions, std::not_fn(is_wanted));
    return expressions;
}
std::vector<EXP_generic*> EXP_ask_sorted_exps_w_gexp(tag_t part, int class_id, EXP_sort_t order) {
    return list(part, order, [class_id](const EXP_generic* expression) {
        return class_id == EXP_generic_c || class_id == EXP_generic_map_type_index_to_class_id(expression->GetType());
    });
}
std::vector<EXP_generic*> EXP_ask_user_and_geometric_exps(tag_t part, EXP_sort_t order) {
    return list(part, order, [](const EXP_generic* e) { return EXP_is_user_defined(e) || EXP_jq_is_measure_exp(e); });
}
std::vector<EXP_generic*> EXP__make_unused_exp_list(tag_t part, EXP_sort_t order) {
    return list(part, order, [](const EXP_generic* e) { return !EXP_is_in_use(e) && !EXP_jq_is_lhs_interpart_exp(e); });
}

// ---- Kinds, and what may change ----
bool ExpJq::IsRhsMeasureOnly(const EXP_generic* expression) {
    const std::vector<EXP_generic*> used = expression->GetUsed();
    return used.size() == 1 && EXP_jq_is_measure_exp(used[0]) &&
           RemoveBlankAndComment(expression->GetFormula()) == used[0]->GetVarName();
}

bool EXP_is_rhs_locked(const EXP_generic* expression) {
    return expression->GetLock() != EXP_generic::unlocked || EXP_jq_is_measure_exp(expression) ||
           EXP_jq_is_attribute_exp(expression) || EXP_jq_ask_lhs_interpart_exp(expression);
}

bool EXP_dimensionality_edit_allowed(const EXP_generic* expression) {
    return !EXP_jq_is_lhs_interpart_exp(expression) &&
           std::ranges::all_of(EXP_ask_referencing_objects(expression), [](OM::Object* reference) {
               return !EXP_is_use(reference) || dynamic_cast<EXP_generic*>(reference);
           });
}

bool EXP_is_deletable(const EXP_generic* expression) {
    return !EXP_jq_is_measure_exp(expression) && !EXP_is_defined_by_rule(expression);
}

// ---- Icons and tips ----
// Another part sets the same, and was there first.
static bool is_overruled(const EXP_generic* expression) {
    const EXP_generic* target = EXP_editor::overridden(expression);
    return target && EXP_jq_ask_lhs_interpart_exp(target) != expression;
}

const char* EXP_ask_up_to_date_icon(const EXP_generic* expression) {
    if (!expression->IsUpToDate()) return EXP_out_of_date_icon;
    const bool is_wanting =
        EXP_has_broken_link(expression) || is_overruled(expression) || DUC_ask_state(expression->tag());
    return is_wanting ? EXP_broken_link_icon : EXP_up_to_date_icon;
}
std::string EXP_ask_up_to_date_tooltip(const EXP_generic* expression) {
    if (!expression->IsUpToDate())
        return nat110(expression->IsNoUpdate() ? "Out of Date (Update Locked)" : "Out of Date");
    if (EXP_has_broken_link(expression)) return nat110("The other part has lost the expression");
    if (is_overruled(expression)) return nat110("Another part sets it");
    static constexpr const char* by_state[] = {"Up to Date", "Something that it uses is out of date",
                                               "The last known value: a part that it uses isn't fully loaded",
                                               "Something that was measured for it isn't there"};
    return nat110(by_state[DUC_ask_state(expression->tag())]);
}

// ---- Who needs it ----
std::vector<OM::MethodicObject*> EXP_ask_referencing_objects(const OM::Object* object) {
    std::vector<OM::MethodicObject*> references;
    if (!object) return references;
    for (const auto& [holder, attribute] : object->referrers()) {
        if (dynamic_cast<PART_stub*>(holder))
            std::ranges::copy(EXP_ask_referencing_objects(holder), back_inserter(references));
        else if (auto* reference = dynamic_cast<OM::MethodicObject*>(holder);
                 reference && !dynamic_cast<ExpJq::ExpGroup*>(holder))
            references.push_back(reference);
    }
    std::ranges::sort(references, {}, &OM::Object::tag);
    references.erase(std::unique(references.begin(), references.end()), references.end());
    return references;
}

std::vector<EXP_generic*> EXP_ask_vars_usedby_exps(tag_t part, const std::string& name) {
    std::vector<EXP_generic*> users;
    for (OM::Object* reference : EXP_ask_referencing_objects(EXP_generic_ask_exp_of_var(part, name)))
        if (auto* user = dynamic_cast<EXP_generic*>(reference)) users.push_back(user);
    std::ranges::stable_sort(users, {}, [part](const EXP_generic* user) {
        return EXP_part_of(user) == part ? NULL_TAG : EXP_part_of(user);
    });
    return users;
}

bool EXP_is_use(OM::Object* reference) {
    const auto* client = dynamic_cast<ExpJq::IExpInformationClient*>(reference);
    return PART_ask_part_of_object(reference->tag()) && (!client || client->IsShownAsExpReference());
}

bool EXP_is_in_use(const EXP_generic* expression) {
    return EXP_ask_facts(expression).are_uses() ||
           std::ranges::any_of(EXP_ask_referencing_objects(expression), EXP_is_use);
}

// ---- Facts ----
static Facts<EXP_facts_s> facts;
EXP_facts_s& EXP_facts(const EXP_generic* expression) { return facts[expression->tag()]; }
const EXP_facts_s& EXP_ask_facts(const EXP_generic* expression) { return facts.ask(expression->tag()); }
