#include "modelstore/exp.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <set>
#include <unordered_map>

#include "corebase/om_attributes.h"
#include "corebase/om_cast.h"
#include "corebase/quote.h"
#include "corebase/text.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_editor.h"
#include "modelstore/exp_group.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_order.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_table.h"
#include "modelstore/exp_text.h"
#include "modelstore/exp_units.h"
#include "modelstore/part_follow.h"
#include "modelstore/unit_table.h"
#include "modelstore/update.h"
#include "modelstore/update_undone.h"

using QDS::EXP_generic;
using QDS::Formula;

static const QDS::OM::Class<EXP_generic, PART_member> exp_class{"QDS::EXP_generic", "QDS::EXP", 1};

static const OM_attribute_reader value_reader{
    typeid(EXP_generic), "value", OM_real, [](const QDS::OM::Object& object) {
        const auto* number = std::get_if<Formula::Number>(&static_cast<const EXP_generic&>(object).GetValue());
        return OM_value_s{.real = number ? number->value : NAN};
    }};

// ---- Finding by name ----
static auto& named = *new EXP_name_index;    // expressions that have the name
static auto& missing = *new EXP_name_index;  // expressions whose formulas want it

EXP_generic* EXP_generic_ask_exp_of_var(tag_t part, const std::string& name) {
    for (const tag_t tag : named.find(part, name))
        if (auto* found = TAG_ask<EXP_generic>(tag);
            found && found->GetVarName() == name && OM_ask_object_tag(found->GetPart()) == part)
            return found;
    return nullptr;
}

bool EXP_is_free_name(tag_t part, const std::string& name) {
    const auto waits = [&](tag_t tag) {
        const auto* user = TAG_ask<EXP_generic>(tag);
        return user && (std::ranges::count(Formula(user->GetFormula()).names(), name) ||
                        EXP_editor::has_lost(user, part, name));
    };
    return !EXP_generic_ask_exp_of_var(part, name) && std::ranges::none_of(missing.find(part, name), waits);
}

void EXP_editor::wait_for(tag_t part, const std::string& name, const EXP_generic* user) {
    missing.add(part, name, user->tag());
}

// In other parts. One that stays as it is isn't looked at, since it would tell of its loss again.
static std::vector<EXP_generic*> ask_healed_by(const std::vector<EXP_generic*>& expressions) {
    std::vector<EXP_generic*> healed;
    for (const EXP_generic* expression : expressions)
        for (const tag_t tag : missing.find(EXP_part_of(expression), expression->GetVarName()))
            if (auto* user = TAG_ask<EXP_generic>(tag); user && EXP_editor::has_successor(user)) healed.push_back(user);
    return healed;
}

std::vector<EXP_generic*> EXP_ask_sorted_exps(tag_t part, EXP_sort_t order) {
    auto expressions = OM_ask_referrers<EXP_generic>(TAG_ask_pointer_of_tag(part), "part");
    EXP_sort(expressions, order);
    return expressions;
}

// What a name in a formula means. A foreign one that the expression has already keeps its meaning.
static EXP_generic* find_used(tag_t part, const EXP_generic* user, const std::string& name) {
    if (!EXP__is_foreign_name(name)) return EXP_generic_ask_exp_of_var(part, name);
    const std::optional<EXP_editor::Source> known = EXP_editor::find_source(user, name);
    return known ? known->expression() : EXP_ask_exp_of_foreign_name(name, part);
}

// ---- Telling of names ----
static int name_reason() {
    static const int reason = CALLBACK_add_reason("EXP name");
    return reason;
}
CALLBACK_registered_fn_s* EXP_add_name_cb(CALLBACK_fn_t function, void* client) {
    return CALLBACK_add_function(name_reason(), function, client);
}

// An undo passes here again on its way back, and a redo on its way there.
static void tell_name(tag_t expression) {
    auto tell = [expression]() mutable { CALLBACK_call_list(name_reason(), &expression); };
    tell();
    QDS::OM::add_follower(tell);
}

void EXP_generic::SetInProductInterface(bool in) {
    tell_name(tag());
    m_in_product_interface = in;
}

// ---- The units of plain numbers ----
static QDS::Part::Unit::System system_of(tag_t part) {
    return static_cast<QDS::Part::Unit::System>(PART_ask_units(part));
}

bool EXP_is_unit_of_size(QDS::Part::Unit::TypeRef unit) {
    using namespace QDS::Part::Unit;
    constexpr KQ_UNIT_MEASURE_TYPE_e sizes[] = {MEASURE_LENGTH, MEASURE_AREA, MEASURE_VOLUME};
    return unit.IsValid() && std::ranges::count(sizes, GetMeasure(unit).GetKqUnitMeasureType());
}
// Of a formula that is written now. Whoever wants a size in inches thinks in inches, in a metric part as well.
static Formula::PlainUnits plain_units_for(tag_t part, QDS::Part::Unit::TypeRef unit) {
    using namespace QDS::Part::Unit;
    if (const auto& elsewhere = EXP_written_in::ask()) return *elsewhere;
    if (!EXP_is_unit_of_size(unit) || unit.IsMetric() == unit.IsEnglish()) return {system_of(part), unit};
    return {unit.IsMetric() ? Metric : English, unit};
}
Formula::PlainUnits EXP_editor::plain_units_for(const EXP_generic* expression, const std::string& formula,
                                                TypeRef unit) {
    using QDS::ExpJq::RemoveBlankAndComment;
    const tag_t part = EXP_part_of(expression);
    if (Formula(formula).is_number()) return {system_of(part), unit};
    const bool is_same = RemoveBlankAndComment(formula) == RemoveBlankAndComment(expression->GetFormula());
    return is_same && !EXP_written_in::ask() ? expression->GetPlainUnits() : ::plain_units_for(part, unit);
}

Formula::PlainUnits EXP_generic::GetPlainUnits() const {
    return m_plain_units.get().value_or(Formula::PlainUnits{system_of(EXP_part_of(this)), m_unit});
}

void EXP_editor::set_plain_units(EXP_generic* expression, std::optional<Formula::PlainUnits> units) {
    const Formula::PlainUnits usual{system_of(EXP_part_of(expression)), expression->m_unit};
    if (units == usual || expression->m_formula->is_number()) units.reset();
    if (units != expression->m_plain_units.get()) expression->m_plain_units = units;
}

// ---- Evaluating ----
static Formula::Error explain_missing(tag_t part, const std::string& name) {  // without a text: there is no such name
    if (!EXP__is_foreign_name(name)) return {};
    const std::string other = EXP_split_foreign_name(name).first;
    if (EXP_ask_part_of_name(other, part)) return {};
    return {EXP_explain_missing_part(other)};
}

static Formula::Scope scope_of(tag_t part, QDS::Part::Unit::TypeRef unit, const EXP_generic* user = nullptr,
                               bool follow_other_parts = true) {
    Formula::Scope scope;
    scope.name = [=](const std::string& name) -> Formula::Value {
        const EXP_generic* found = find_used(part, user, name);
        if (!found || !follow_other_parts)
            if (const auto known = EXP_editor::find_source(user, name)) return known->last_value;
        return found ? found->GetValue() : explain_missing(part, name);
    };
    scope.unit = [part](const std::string& name) { return QDS::Part::Unit::GetType(part, name); };
    scope.system = system_of(part);
    scope.wanted = unit;
    scope.plain = plain_units_for(part, unit);
    return scope;
}

static std::string mark_units(tag_t part, const std::string& formula) {
    return formula.find_first_of("/-") == formula.npos ? formula
                                                       : Formula(formula).with_units_marked(scope_of(part, {}));
}

static Formula::Scope scope_of_text(tag_t part, const Formula& formula, QDS::Part::Unit::TypeRef unit,
                                    const Formula::PlainUnits& plain) {
    Formula::Scope scope = scope_of(part, unit);
    if (formula.is_complex()) scope.plain = plain;
    return scope;
}
Formula::Value EXP_ask_value_of_exp_str(tag_t part, const std::string& formula, QDS::Part::Unit::TypeRef unit) {
    return EXP_ask_value_of_exp_str(part, formula, unit, plain_units_for(part, unit));
}
Formula::Value EXP_ask_value_of_exp_str(tag_t part, const std::string& text, QDS::Part::Unit::TypeRef unit,
                                        const Formula::PlainUnits& plain) {
    const Formula formula(mark_units(part, text));
    return formula.evaluate(scope_of_text(part, formula, unit, plain));
}

const char* EXP_ask_type_name(EXP_generic::Type type) {
    static const char* const names[] = {"Number", "String", "Boolean", "Integer", "Point", "Vector", "List"};
    return names[type];
}

static Formula::Value check_type(Formula::Value value, EXP_generic::Type type) {
    static const char* const complaints[] = {
        "\"%s\" is not a number.",    "\"%s\" is not a text.",  "\"%s\" is neither true nor false.",
        "\"%s\" is no whole number.", "\"%s\" is not a point.", "\"%s\" is not a vector.",
        "\"%s\" is not a list."};
    const auto* number = std::get_if<Formula::Number>(&value);
    const bool fits[] = {number != nullptr,
                         std::holds_alternative<std::string>(value),
                         std::holds_alternative<bool>(value),
                         number && number->value == std::trunc(number->value) && std::abs(number->value) <= INT_MAX,
                         std::holds_alternative<Formula::Point>(value),
                         std::holds_alternative<Formula::Vector>(value),
                         std::holds_alternative<Formula::List>(value)};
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

// ---- Without a unit ----
// What "long * 0.05" costs in millimeters, it costs in a part in inches, too. What no measure has, as kelvins per watt,
// can't have a unit, and keeps its dimensions. So do angles.
static bool has_size(const Formula::Value& value) {
    const auto* number = std::get_if<Formula::Number>(&value);
    return number && number->dimensions != QDS::Part::Unit::Dimensions() && !number->dimensions.powers.back() &&
           QDS::Part::Unit::GetMeasure(number->dimensions).IsValid();
}
static Formula::Value without_dimensions(const Formula::Value& value) {
    const auto* number = std::get_if<Formula::Number>(&value);
    return number ? Formula::Number{number->value} : value;
}

static bool is_mere_number(EXP_generic::Type type, QDS::Part::Unit::TypeRef unit) {
    return (type == EXP_generic::Number || type == EXP_generic::Integer) && !unit.IsValid();
}

static Formula::Value evaluate_as(EXP_generic::Type type, const Formula& formula, Formula::Scope scope) {
    const bool is_mere = is_mere_number(type, scope.wanted);
    if (is_mere) scope.system = scope.plain_units().system;
    const Formula::Value value = formula.evaluate(scope);
    return check_type(is_mere && has_size(value) ? without_dimensions(value) : value, type);
}

static Formula::Value calculate(const EXP_generic* expression, const Formula& formula, Formula::Scope scope) {
    if (formula.is_complex()) scope.plain = expression->GetPlainUnits();
    return evaluate_as(expression->GetType(), formula, scope);
}
static Formula::Value calculate(const EXP_generic* expression, const Formula& formula, bool follow_other_parts) {
    return calculate(expression, formula,
                     scope_of(EXP_part_of(expression), expression->GetUnit(), expression, follow_other_parts));
}

bool EXP_generic::IsUpToDate() const {
    const EXP_generic* overrider = EXP_jq_ask_lhs_interpart_exp(this);
    const Formula formula = overrider ? Formula(EXP_editor::write_override(overrider, this)) : Formula(m_formula.get());
    return Formula::are_same(calculate(this, formula, true), m_value);
}

// ---- Changing the attributes ----
void EXP_editor::link(EXP_generic* expression) {
    const tag_t part = EXP_part_of(expression);
    std::vector<std::pair<std::string, EXP_generic*>> found;  // all before the first new link, since that tells, too
    for (const std::string& name : expression->m_formula->names())
        found.emplace_back(name, find_used(part, expression, name));
    std::vector<Source> sources;
    std::vector<EXP_generic*> uses;
    for (const auto& [name, used] : found) {
        if (const auto known = find_source(expression, name))
            sources.push_back(*known);
        else if (!used)
            missing.add(part, name, expression->tag());
        else if (EXP__is_foreign_name(name))
            sources.push_back({name, used->GetValue(), PART_stub::For(expression->GetPart(), used)});
        else
            uses.push_back(used);
    }
    if (uses != expression->m_uses.all()) {
        expression->m_uses.clear();
        for (EXP_generic* used : uses) expression->m_uses.add(used);
    }
    set_sources(expression, sources);
}

void EXP_editor::name(EXP_generic* expression, const std::string& name) {
    const tag_t part = EXP_part_of(expression);
    if (!expression->GetVarName().empty()) tell_name(expression->tag());
    expression->m_name = name;
    tell_name(expression->tag());
    // Names like p0_x are given and undone again and again; those that were undone mustn't slow the search.
    if (const tag_t tag = expression->tag(); named.add(part, name, tag))
        QDS::OM::add_follower([part, name, tag] {
            if (!named.add(part, name, tag)) named.remove(part, name, tag);
        });
    for (const tag_t tag : missing.find(part, name))
        if (auto* waiting = TAG_ask<EXP_generic>(tag)) link(waiting);
}

static bool is_error(const Formula::Value& value) { return std::holds_alternative<Formula::Error>(value); }

void EXP_editor::set(EXP_generic* expression, const std::string& formula) {
    if (EXP_remove_comment(formula) != EXP_remove_comment(expression->GetFormula())) forget_lost_value(expression);
    expression->m_formula = EXP_generic::Text(formula);
    QDS::Part::Unit::KeepSharedTypes(expression);
    link(expression);
    log_part(expression);
}

EXP_generic* EXP_editor::create(tag_t part, const std::string& name, EXP_generic::Type type,
                                QDS::Part::Unit::TypeRef unit) {
    auto* expression = OM_create_object<EXP_generic>();
    expression->SetPart(TAG_ask<PART_part>(part));
    expression->m_type = type;
    expression->m_unit = unit;
    EXP_editor::name(expression, name);
    QDS::ExpJq::ExpGroupCollection(part).JoinActive(expression);
    return expression;
}

bool EXP_editor::lacks_name(const EXP_generic* expression) {
    return expression->m_formula->names().size() > expression->m_uses.size() + expression->m_foreign->size();
}

void EXP_editor::put(EXP_generic* expression, Formula::Value value) {
    if (Formula::are_same(value, expression->m_value)) return;
    if (is_error(value)) {
        suspect(expression);
        if (!is_error(expression->m_value) && lacks_name(expression)) keep_lost_value(expression);
    } else if (is_error(expression->m_value)) {
        // A bore that was drilled anew in its place needs no word, another one that got its names does.
        const std::optional<Formula::Value> lost = forget_lost_value(expression);
        if (lost && !Formula::are_same(value, *lost)) note_namesake(expression);
    }
    expression->m_value = std::move(value);
}

void EXP_editor::evaluate(EXP_generic* expression) {
    if (expression->m_no_update) return;
    follow_other_parts(expression);
    put(expression, calculate(expression, expression->m_formula, false));
}

// ---- Following ----
std::vector<EXP_generic*> EXP_generic::GetUsers() const {
    std::vector<EXP_generic*> users;
    for (const auto& [holder, attribute] : referrers())
        if (auto* user = OM_cast<EXP_generic>(holder)) users.push_back(user);
    return users;
}

bool EXP_editor::feeds(const EXP_generic* from, const EXP_generic* to) {
    return std::ranges::count(EXP_follow(std::vector{from}, EXP_ask_direct_users), to);
}

namespace {
struct Schedule {
    std::vector<EXP_generic*> in_turn;  // each once, and after what it uses
    std::vector<EXP_generic*> stuck;    // on a circle, or behind one
};
}  // namespace

// Of these and all that follow them.
static Schedule schedule(const std::vector<EXP_generic*>& changed) {
    struct Turn {
        int waits_for = 0;
        std::vector<EXP_generic*> followers;
    };
    std::unordered_map<EXP_generic*, Turn> turns;
    std::vector<EXP_generic*> affected;
    const auto affect = [&](EXP_generic* expression) -> Turn& {
        const auto [turn, is_new] = turns.try_emplace(expression);
        if (is_new) affected.push_back(expression);
        return turn->second;
    };
    for (EXP_generic* expression : changed) affect(expression);
    for (std::size_t i = 0; i < affected.size(); ++i) {
        const auto& followers = turns[affected[i]].followers = EXP_ask_direct_users(affected[i]);
        for (EXP_generic* follower : followers) ++affect(follower).waits_for;
    }

    Schedule result;
    for (EXP_generic* expression : affected)
        if (!turns[expression].waits_for) result.in_turn.push_back(expression);
    for (std::size_t i = 0; i < result.in_turn.size(); ++i)
        for (EXP_generic* follower : turns[result.in_turn[i]].followers)
            if (--turns[follower].waits_for == 0) result.in_turn.push_back(follower);
    for (EXP_generic* expression : affected)
        if (turns[expression].waits_for) result.stuck.push_back(expression);
    return result;
}

int EXP_editor::check_no_circle(const std::vector<EXP_generic*>& changed) {
    const std::vector<EXP_generic*> stuck = schedule(changed).stuck;  // the changed ones first
    return !stuck.empty() && std::ranges::count(changed, stuck.front()) ? refuse_circle(stuck.front()) : 0;
}

void EXP_editor::evaluate_all(const std::vector<tag_t>& changed) {
    std::vector<EXP_generic*> expressions;
    for (const tag_t tag : changed) {
        QDS::OM::Object* object = TAG_ask_pointer_of_tag(tag);
        if (auto* expression = OM_cast<EXP_generic>(object)) expressions.push_back(expression);
        if (!OM_cast<PART_stub>(object)) continue;  // its part may have been opened
        for (const auto& [holder, attribute] : object->referrers())
            if (auto* user = dynamic_cast<EXP_generic*>(holder)) expressions.push_back(user);
    }
    std::set<tag_t> changed_parts;  // by the user, who changes what he overrides, too
    for (const EXP_generic* expression : expressions) changed_parts.insert(EXP_part_of(expression));
    if (UPDATE_is_update_in_progress())  // which tells of them
        std::ranges::copy(ask_healed_by(expressions), back_inserter(expressions));
    const auto [in_turn, stuck] = schedule(expressions);
    for (EXP_generic* expression : in_turn) {
        const tag_t part = EXP_part_of(expression);
        const EXP_generic* overrider = EXP_jq_ask_lhs_interpart_exp(expression);
        if (overrider && changed_parts.contains(EXP_part_of(overrider))) changed_parts.insert(part);
        if (changed_parts.contains(part))
            evaluate(expression);
        else
            PART_follow(part, [&] { evaluate(expression); });
    }
    for (EXP_generic* expression : stuck)
        put(expression, Formula::Error{STR_quote(expression->GetVarName()) + " depends on itself."});
}

// For those who want to know that an update has looked at the expressions.
static int ask_update_reason() {
    static const int reason = CALLBACK_add_reason("JQ Expression update");
    return reason;
}

static int evaluate_changed(const std::vector<tag_t>& changed) {
    std::vector<tag_t> news = changed;
    std::erase_if(news, UPDATE_is_only_brought_back);
    EXP_editor::evaluate_all(news);
    CALLBACK_call_list(ask_update_reason(), nullptr);
    return 0;
}
static const bool registered = (UPDATE_register_evaluator(UPDATE_expressions, evaluate_changed), true);

// ---- Editing ----
int EXP_editor::check_name(tag_t part, const std::string& name) {
    if (Formula(name).names() != std::vector{name} || EXP__is_foreign_name(name))
        return EXP_refuse(EXP_bad_name, part, STR_quote(name) + " is no name for an expression.");
    if (EXP_generic_ask_exp_of_var(part, name))
        return EXP_refuse(EXP_name_in_use, part, "There is an expression \"" + name + "\" already.");
    return 0;
}

int EXP_editor::refuse_circle(const EXP_generic* expression) {
    return EXP_refuse(EXP_circular, EXP_part_of(expression),
                      STR_quote(expression->GetVarName()) + " would depend on itself.");
}

int EXP_editor::check_formula(tag_t part, const EXP_generic* expression, const std::string& formula,
                              EXP_generic::Type type, QDS::Part::Unit::TypeRef unit,
                              const std::optional<Formula::PlainUnits>& plain) {
    const Formula parsed(formula);
    if (parsed.error()) return EXP_refuse(EXP_bad_formula, part, parsed.error()->text);
    for (const std::string& name : parsed.names()) {
        const EXP_generic* used = expression ? find_used(part, expression, name) : nullptr;
        const bool is_new = used && !expression->m_uses.has(used) && !find_source(expression, name);
        if (is_new && !CirclesUnchecked::count && feeds(expression, used)) return refuse_circle(expression);
    }
    Formula::Scope scope = scope_of(part, unit, expression);
    if (plain && parsed.is_complex()) scope.plain = plain;
    const Formula::Value value = evaluate_as(type, parsed, scope);
    const auto* error = std::get_if<Formula::Error>(&value);
    return error ? EXP_refuse(EXP_bad_formula, part, error->text) : 0;
}

static bool is_refused(int error, std::string* reason) {
    if (error && reason) *reason = EXP_describe_error(error);
    return error;
}

EXP_generic* EXP_create(tag_t part, const std::string& name, const std::string& formula, EXP_generic::Type type,
                        QDS::Part::Unit::TypeRef unit, std::string* reason) {
    const std::string marked = mark_units(part, formula);
    if (is_refused(EXP_editor::check_name(part, name), reason) ||
        is_refused(EXP_editor::check_formula(part, nullptr, marked, type, unit), reason))
        return nullptr;
    return EXP_editor::create_with_formula(part, name, marked, type, unit);
}
EXP_generic* EXP_editor::create_with_formula(tag_t part, const std::string& name, const std::string& formula,
                                             EXP_generic::Type type, TypeRef unit) {
    EXP_generic* expression = create(part, name, type, unit);
    set(expression, formula);
    set_plain_units(expression, ::plain_units_for(part, unit));
    evaluate(expression);
    return expression;
}

bool EXP_edit(EXP_generic* expression, const std::string& formula, std::string* reason) {
    return EXP_edit_with_units(expression, expression->GetUnit(), formula, reason);
}
bool EXP_edit_with_units(EXP_generic* expression, QDS::Part::Unit::TypeRef unit, const std::string& written,
                         std::string* reason) {
    const tag_t part = EXP_part_of(expression);
    const std::string formula = mark_units(part, written);
    const Formula::PlainUnits plain = EXP_editor::plain_units_for(expression, formula, unit);
    if (formula == expression->GetFormula() && unit == expression->GetUnit() && plain == expression->GetPlainUnits())
        return true;
    const int error = EXP_editor::check_formula(part, expression, formula, expression->GetType(), unit, plain);
    if (is_refused(error, reason)) return false;
    EXP_editor::set_unit(expression, unit);
    EXP_editor::set(expression, formula);
    EXP_editor::set_plain_units(expression, plain);
    UPDATE_log_entity_to_update(expression->tag(), UPDATE_formula_change);
    return true;
}

Formula::Value EXP_ask_value_if_edited(const EXP_generic* expression, const std::string& formula,
                                       QDS::Part::Unit::TypeRef unit) {
    const tag_t part = EXP_part_of(expression);
    const EXP_generic::Type type = expression->GetType();
    const Formula parsed(mark_units(part, formula));
    const Formula::PlainUnits plain = EXP_editor::plain_units_for(expression, formula, unit);
    return evaluate_as(type, parsed, scope_of_text(part, parsed, unit, plain));
}

std::string EXP_describe_plain_units(const EXP_generic* expression) {
    using namespace QDS::Part::Unit;
    const auto unit_of = [](const Formula::PlainUnits& units) {
        const bool is_length = units.unit.IsValid() && GetMeasure(units.unit) == MeasureRef(MEASURE_LENGTH);
        return is_length ? units.unit : GetDefaultType(units.system, MEASURE_LENGTH);
    };
    const TypeRef unit = unit_of(expression->GetPlainUnits());
    const bool is_usual = unit == unit_of(plain_units_for(EXP_part_of(expression), expression->GetUnit()));
    if (is_usual || Formula(expression->GetFormula()).is_number()) return "";
    return nat110("plain numbers in ") + QDS::UString(GetLocalizedDescription(unit)).to_lower().to_locale();
}

bool EXP_may_differ_in(const EXP_generic* expression, const Formula::PlainUnits& units) {
    const auto scope_in = [expression](const Formula::PlainUnits& plain) {
        const auto unit = expression->GetUnit();
        Formula::Scope scope = scope_of(EXP_part_of(expression), unit, expression);
        scope.plain = plain;
        if (is_mere_number(expression->GetType(), unit)) scope.system = plain.system;
        return scope;
    };
    return units != expression->GetPlainUnits() &&
           Formula(expression->GetFormula()).may_differ(scope_in(expression->GetPlainUnits()), scope_in(units));
}

bool EXP_rename(EXP_generic* expression, const std::string& name, std::string* reason) {
    const std::string old = expression->GetVarName();
    if (name == old) return true;
    if (is_refused(EXP_editor::check_name(EXP_part_of(expression), name), reason)) return false;
    EXP_editor::name(expression, name);
    for (EXP_generic* user : expression->GetUsers()) EXP_editor::rename_in_formula(user, old, name);
    QDS::Expression::ExpressionParameterTable::Rename(EXP_part_of(expression), old, name);
    for (const char* attribute : {"sources", "overridden"})
        for (EXP_generic* user : EXP_editor::foreign_referrers(expression, attribute))
            PART_follow(EXP_part_of(user), [&] { EXP_editor::follow_names(user); });
    return true;
}

// ---- Coming from a file ----
void EXP_generic::loaded() {
    const auto is_stub = [](const PART_member* member) { return !member || dynamic_cast<const PART_stub*>(member); };
    if (m_foreign->size() != m_sources.size() || !std::ranges::all_of(m_sources.get(), is_stub) ||
        !is_stub(m_overridden))
        QDS::OM::Archive::refuse("an expression's links to other parts don't fit");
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
    EXP_editor::pass_override_on(this);
}
