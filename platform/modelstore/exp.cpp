#include "modelstore/exp.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <deque>
#include <set>
#include <unordered_map>

#include "corebase/text.h"
#include "modelstore/update.h"

using QDS::EXP_generic;
using QDS::Formula;

static const QDS::OM::Class<EXP_generic, PART_member> exp_class{"QDS::EXP_generic", "QDS::EXP", 1};

// ---- Finding by name ----
namespace {
// Says who once had a name, or asked for it. Undo brings names back, so nothing is taken out: whoever looks one up
// checks.
class NameIndex {
public:
    void add(tag_t part, const std::string& name, tag_t expression) { m_tags[key(part, name)].insert(expression); }
    const std::set<tag_t>& find(tag_t part, const std::string& name) const {
        static const std::set<tag_t> none;
        const auto found = m_tags.find(key(part, name));
        return found == m_tags.end() ? none : found->second;
    }

private:
    static std::string key(tag_t part, const std::string& name) { return std::to_string(part) + " " + name; }
    std::unordered_map<std::string, std::set<tag_t>> m_tags;
};
}  // namespace
static auto& named = *new NameIndex;    // expressions that have the name
static auto& missing = *new NameIndex;  // expressions whose formulas want it

EXP_generic* EXP_generic_ask_exp_of_var(tag_t part, const std::string& name) {
    for (const tag_t tag : named.find(part, name))
        if (auto* found = TAG_ask<EXP_generic>(tag);
            found && found->GetVarName() == name && OM_ask_object_tag(found->GetPart()) == part)
            return found;
    return nullptr;
}

std::vector<EXP_generic*> EXP_ask_sorted_exps(tag_t part, EXP_sort_t order) {
    auto expressions = OM_ask_referrers<EXP_generic>(TAG_ask_pointer_of_tag(part), "part");
    if (order == EXP_by_name)
        std::ranges::sort(expressions, QDS::UStringAlphanumericCollation(), &EXP_generic::GetVarName);
    if (order == EXP_newest_first) std::ranges::reverse(expressions);
    return expressions;
}

// ---- Telling of names ----
static int name_reason() {
    static const int reason = CALLBACK_add_reason("EXP name");
    return reason;
}
CALLBACK_registered_fn_s* EXP_add_name_cb(CALLBACK_fn_t function, void* client) {
    return CALLBACK_add_function(name_reason(), function, client);
}

// An undo passes here again on its way back.
static void tell_name(tag_t expression) {
    auto tell = [expression]() mutable { CALLBACK_call_list(name_reason(), &expression); };
    tell();
    QDS::OM::add_step({tell});
}

void EXP_generic::SetInProductInterface(bool in) {
    tell_name(tag());
    m_in_product_interface = in;
}

// ---- Evaluating ----
static Formula::Scope scope_of(tag_t part, QDS::Part::Unit::TypeRef unit) {
    Formula::Scope scope;
    scope.name = [part](const std::string& name) -> Formula::Value {
        const EXP_generic* found = EXP_generic_ask_exp_of_var(part, name);
        return found ? found->GetValue() : Formula::Error{};
    };
    scope.system = static_cast<QDS::Part::Unit::System>(PART_ask_units(part));
    scope.wanted = unit;
    return scope;
}

Formula::Value EXP_ask_value_of_exp_str(tag_t part, const std::string& formula, QDS::Part::Unit::TypeRef unit) {
    return Formula(formula).evaluate(scope_of(part, unit));
}

const char* EXP_ask_type_name(EXP_generic::Type type) {
    static const char* const names[] = {"Number", "String", "Boolean", "Integer"};
    return names[type];
}

static Formula::Value check_type(Formula::Value value, EXP_generic::Type type) {
    static const char* const complaints[] = {"\"%s\" is not a number.", "\"%s\" is not a text.",
                                             "\"%s\" is neither true nor false.", "\"%s\" is no whole number."};
    const auto* number = std::get_if<Formula::Number>(&value);
    const bool fits[] = {number != nullptr, std::holds_alternative<std::string>(value),
                         std::holds_alternative<bool>(value),
                         number && number->value == std::trunc(number->value) && std::abs(number->value) <= INT_MAX};
    if (fits[type] || std::holds_alternative<Formula::Error>(value)) return value;
    return Formula::Error{QDS::UString::format(nat110(complaints[type]), Formula::to_text(value)).to_locale()};
}
Formula::Value EXP_ask_value_of_exp_str(tag_t part, const std::string& formula, EXP_generic::Type type,
                                        QDS::Part::Unit::TypeRef unit) {
    return check_type(EXP_ask_value_of_exp_str(part, formula, unit), type);
}

int EXP_ask_vars_of_exp_str(const std::string& formula, std::vector<std::string>* names) {
    const Formula parsed(formula);
    *names = parsed.names();
    return parsed.error() ? 1 : 0;
}

struct EXP_editor {  // what only the functions of this file may do to an expression
    static void link(EXP_generic* expression) {
        const tag_t part = OM_ask_object_tag(expression->GetPart());
        expression->m_uses.clear();
        for (const std::string& name : expression->m_formula->names()) {
            if (EXP_generic* used = EXP_generic_ask_exp_of_var(part, name))
                expression->m_uses.add(used);
            else
                missing.add(part, name, expression->tag());
        }
    }
    static void name(EXP_generic* expression, const std::string& name) {
        const tag_t part = OM_ask_object_tag(expression->GetPart());
        if (!expression->GetVarName().empty()) tell_name(expression->tag());
        expression->m_name = name;
        tell_name(expression->tag());
        named.add(part, name, expression->tag());
        for (const tag_t tag : missing.find(part, name))
            if (auto* waiting = TAG_ask<EXP_generic>(tag)) link(waiting);
    }
    static void set(EXP_generic* expression, const std::string& formula) {
        expression->m_formula = EXP_generic::Text(formula);
        link(expression);
    }
    static void set_unit(EXP_generic* expression, QDS::Part::Unit::TypeRef unit) { expression->m_unit = unit; }
    static EXP_generic* create(tag_t part, const std::string& name, EXP_generic::Type type,
                               QDS::Part::Unit::TypeRef unit) {
        auto* expression = OM_create_object<EXP_generic>();
        expression->SetPart(TAG_ask<PART_part>(part));
        expression->m_type = type;
        expression->m_unit = unit;
        EXP_editor::name(expression, name);
        return expression;
    }
    static void rename_uses(EXP_generic* user, const std::string& from, const std::string& to) {
        user->m_formula = EXP_generic::Text(user->m_formula->renamed(from, to));
    }
    static bool evaluate(EXP_generic* expression) {  // whether the value changed
        const tag_t part = OM_ask_object_tag(expression->GetPart());
        const Formula::Value value = expression->m_formula->evaluate(scope_of(part, expression->m_unit));
        return put(expression, check_type(value, expression->m_type));
    }
    static QDS::Part::Unit::Scale scale(const Formula::Value& value) {
        const auto* number = std::get_if<Formula::Number>(&value);
        return number ? number->scale : QDS::Part::Unit::Scale();
    }
    static bool put(EXP_generic* expression, Formula::Value value) {
        if (Formula::to_text(value) == Formula::to_text(expression->m_value) &&
            value.index() == expression->m_value->index() && scale(value) == scale(expression->m_value))
            return false;
        expression->m_value = std::move(value);
        return true;
    }
};

std::vector<EXP_generic*> EXP_generic::GetUsers() const {
    std::vector<EXP_generic*> users;
    for (const auto& [holder, attribute] : referrers())
        if (auto* user = dynamic_cast<EXP_generic*>(holder)) users.push_back(user);
    return users;
}

// For those who want to know that an update has looked at the expressions.
static int ask_update_reason() {
    static const int reason = CALLBACK_add_reason("JQ Expression update");
    return reason;
}

// Evaluates the changed expressions and all that depend on them, each once and after what it uses.
static int evaluate_changed(const std::vector<tag_t>& changed) {
    std::unordered_map<EXP_generic*, int> waits_for;  // how many of those to be evaluated
    std::vector<EXP_generic*> affected;
    const auto affect = [&](EXP_generic* expression) {
        if (waits_for.emplace(expression, 0).second) affected.push_back(expression);
    };
    for (const tag_t tag : changed)
        if (auto* expression = TAG_ask<EXP_generic>(tag)) affect(expression);
    for (std::size_t i = 0; i < affected.size(); ++i)
        for (EXP_generic* user : affected[i]->GetUsers()) affect(user), ++waits_for[user];

    std::deque<EXP_generic*> ready;
    for (EXP_generic* expression : affected)
        if (!waits_for[expression]) ready.push_back(expression);
    for (; !ready.empty(); ready.pop_front()) {
        EXP_editor::evaluate(ready.front());
        for (EXP_generic* user : ready.front()->GetUsers())
            if (--waits_for[user] == 0) ready.push_back(user);
    }
    for (EXP_generic* expression : affected)
        if (waits_for[expression] > 0)
            EXP_editor::put(expression, Formula::Error{"\"" + expression->GetVarName() + "\" depends on itself."});
    CALLBACK_call_list(ask_update_reason(), nullptr);
    return 0;
}
static const bool registered = (UPDATE_register_evaluator(10, evaluate_changed), true);

// ---- Editing ----
static bool refuse(std::string* reason, const std::string& text) {
    if (reason) *reason = text;
    return false;
}

static bool check_name(tag_t part, const std::string& name, std::string* reason) {
    const std::vector<std::string> names = Formula(name).names();
    if (names.size() != 1 || names[0] != name) return refuse(reason, "\"" + name + "\" is no name for an expression.");
    if (EXP_generic_ask_exp_of_var(part, name))
        return refuse(reason, "There is an expression \"" + name + "\" already.");
    return true;
}

static bool reaches(const EXP_generic* from, const EXP_generic* to) {  // along the uses of each
    std::vector<const EXP_generic*> reached{to};
    std::unordered_map<const EXP_generic*, bool> seen;
    for (std::size_t i = 0; i < reached.size(); ++i) {
        if (reached[i] == from) return true;
        for (const EXP_generic* user : reached[i]->GetUsers())
            if (!std::exchange(seen[user], true)) reached.push_back(user);
    }
    return false;
}

static bool check_formula(tag_t part, const EXP_generic* expression, const std::string& formula, EXP_generic::Type type,
                          QDS::Part::Unit::TypeRef unit, std::string* reason) {
    const Formula parsed(formula);
    if (parsed.error()) return refuse(reason, parsed.error()->text);
    for (const std::string& name : parsed.names())
        if (const EXP_generic* used = EXP_generic_ask_exp_of_var(part, name);
            used && expression && reaches(used, expression))
            return refuse(reason, "\"" + expression->GetVarName() + "\" would depend on itself.");
    const Formula::Value value = check_type(parsed.evaluate(scope_of(part, unit)), type);
    if (const auto* error = std::get_if<Formula::Error>(&value)) return refuse(reason, error->text);
    return true;
}

EXP_generic* EXP_create(tag_t part, const std::string& name, const std::string& formula, EXP_generic::Type type,
                        QDS::Part::Unit::TypeRef unit, std::string* reason) {
    if (!check_name(part, name, reason) || !check_formula(part, nullptr, formula, type, unit, reason)) return nullptr;
    EXP_generic* expression = EXP_editor::create(part, name, type, unit);
    EXP_editor::set(expression, formula);
    EXP_editor::evaluate(expression);
    return expression;
}

bool EXP_edit(EXP_generic* expression, const std::string& formula, std::string* reason) {
    return EXP_edit_with_units(expression, expression->GetUnit(), formula, reason);
}
bool EXP_edit_with_units(EXP_generic* expression, QDS::Part::Unit::TypeRef unit, const std::string& formula,
                         std::string* reason) {
    if (formula == expression->GetFormula() && unit == expression->GetUnit()) return true;
    const tag_t part = OM_ask_object_tag(expression->GetPart());
    if (!check_formula(part, expression, formula, expression->GetType(), unit, reason)) return false;
    EXP_editor::set_unit(expression, unit);
    EXP_editor::set(expression, formula);
    return true;
}

bool EXP_rename(EXP_generic* expression, const std::string& name, std::string* reason) {
    const std::string old = expression->GetVarName();
    if (name == old) return true;
    if (!check_name(OM_ask_object_tag(expression->GetPart()), name, reason)) return false;
    EXP_editor::name(expression, name);
    for (EXP_generic* user : expression->GetUsers()) EXP_editor::rename_uses(user, old, name);
    return true;
}

// ---- Coming from a file ----
void EXP_generic::loaded() {
    const tag_t part = GetPart()->tag();
    named.add(part, m_name, tag());
    if (const std::vector<std::string> names = m_formula->names(); names.size() != m_uses.size())
        for (const std::string& name : names) missing.add(part, name, tag());
}

// ---- Deleting ----
void EXP_generic::cascade_destroy() {
    tell_name(tag());
    const tag_t part = OM_ask_object_tag(GetPart());
    for (const EXP_generic* user : GetUsers()) missing.add(part, m_name, user->tag());
}
