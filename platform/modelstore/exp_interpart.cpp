#include "modelstore/exp_interpart.h"

#include <algorithm>
#include <map>
#include <set>

#include "corebase/cfi.h"
#include "corebase/quote.h"
#include "corebase/text.h"
#include "modelstore/duc.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_editor.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_table.h"
#include "modelstore/exp_text.h"
#include "modelstore/part_close.h"
#include "modelstore/part_container.h"
#include "modelstore/part_events.h"
#include "modelstore/part_file.h"
#include "modelstore/unit_table.h"
#include "modelstore/update.h"
#include "undoledger/undo.h"

using QDS::EXP_generic;
using QDS::Formula;
using Source = EXP_editor::Source;

EXP_interpart_options_s& EXP_interpart_options() {
    static EXP_interpart_options_s options;
    return options;
}

// ---- Names ----
static constexpr std::string_view separator = "::";

bool EXP__is_foreign_name(const std::string& name) { return name.find(separator) != std::string::npos; }

static std::string part_in(const std::string& foreign_name) {
    const std::string written = foreign_name.substr(0, foreign_name.rfind(separator));
    return written.starts_with('"') ? Formula::to_text(Formula(written).evaluate({})) : written;
}
static std::string variable_in(const std::string& foreign_name) {
    return foreign_name.substr(std::min(foreign_name.rfind(separator) + separator.size(), foreign_name.size()));
}
std::pair<std::string, std::string> EXP_split_foreign_name(const std::string& name) {
    return {part_in(name), variable_in(name)};
}

std::string EXP_generate_foreign_name_with_quotes(const std::string& part, const std::string& name) {
    return Formula::to_formula(part).append(separator) + name;
}
std::string EXP_generate_foreign_name(const std::string& part, const std::string& name) {
    const std::string bare = std::string(part).append(separator) + name;
    return Formula::find_end_of_name(bare) == bare.size() ? bare : EXP_generate_foreign_name_with_quotes(part, name);
}

// ---- Which part a name means ----
static std::vector<tag_t> ask_parts_called(const std::string& name) {
    std::vector<tag_t> parts = PART_ask_parts();
    std::erase_if(parts, [&](tag_t part) { return PART_name_for_display(part) != name; });
    return parts;
}

// A part of that name that isn't open, or whose place another one has taken.
static bool waits_for(tag_t user, const std::string& name) {
    const auto stubs = OM_ask_referrers<PART_stub>(TAG_ask_pointer_of_tag(user), "part");
    return std::ranges::any_of(stubs, [&](PART_stub* stub) {
        return stub->IsForPart() && !stub->GetTarget() && stub->GetUserObjectName() == name && PART_is_followed(stub);
    });
}

tag_t EXP_ask_part_of_name(const std::string& name, tag_t asking_part) {
    const std::vector<tag_t> parts = ask_parts_called(name);
    if (parts.empty()) return name.empty() ? NULL_TAG : PART_ask_part_of_filename(name);
    if (!asking_part) return parts.front();
    return waits_for(asking_part, name) ? NULL_TAG : PART_choose_namesake(parts, asking_part);
}

std::string QDS::ExpJq::AskNameOfPart(tag_t part, tag_t reader) {
    const std::string name = PART_name_for_display(part);
    return EXP_ask_part_of_name(name, reader) == part ? name : PART_tidy_path(AskInternalNameOfPart(part));
}

std::string EXP_explain_missing_part(const std::string& name) {
    const std::vector<tag_t> parts = ask_parts_called(name);
    if (parts.empty()) return QDS::UString::format("No open part is called \"%s\".", name).to_locale();
    return PART_explain_namesakes(name, Formula::to_formula(PART_tidy_path(PART_ask_filename_of_part(parts.front()))));
}

// As the reader's formulas write it.
static std::string foreign_name_of(const EXP_generic* expression, tag_t reader) {
    return EXP_generate_foreign_name_with_quotes(QDS::ExpJq::AskNameOfPart(EXP_part_of(expression), reader),
                                                 expression->GetVarName());
}

// Links know their part. So a formula keeps the short name that it has, also when another part of that name comes.
static bool is_name_of(const std::string& foreign_name, const EXP_generic* expression, tag_t reader) {
    const tag_t part = EXP_part_of(expression);
    const std::string name = PART_name_for_display(part), &variable = expression->GetVarName();
    return foreign_name == EXP_generate_foreign_name_with_quotes(name, variable) ||
           foreign_name == EXP_generate_foreign_name(name, variable) ||
           (variable_in(foreign_name) == variable && EXP_ask_part_of_name(part_in(foreign_name), reader) == part);
}

std::optional<std::string> EXP_ask_formula_of_copy(tag_t part, std::string formula, const EXP_generic* original) {
    const std::vector<std::string> names = Formula(formula).names();
    for (const Source& source : EXP_editor::sources(original)) {
        const EXP_generic *meant = source.expression(), *found = EXP_ask_exp_of_foreign_name(source.name, part);
        if (found == meant || !std::ranges::count(names, source.name)) continue;
        if (!meant) return {};
        formula = Formula(formula).renamed(source.name, foreign_name_of(meant, part));
    }
    return formula;
}

EXP_generic* EXP_ask_exp_of_foreign_name(const std::string& name, tag_t asking_part) {
    if (!EXP__is_foreign_name(name)) return nullptr;
    return EXP_generic_ask_exp_of_var(EXP_ask_part_of_name(part_in(name), asking_part), variable_in(name));
}

std::string QDS::ExpJq::AskInternalNameOfPart(tag_t part) {
    const std::string file = PART_ask_filename_of_part(part);
    return file.empty() ? PART_name_for_display(part) : file;
}

bool QDS::ExpJq::ArePartsValidForInterPartExpression(tag_t context, tag_t other) {
    const auto part_of = [](tag_t tag) {
        const auto* component = TAG_ask<PART_occurrence>(tag);
        return component ? dynamic_cast<PART_part*>(component->GetPrototype()) : TAG_ask<PART_part>(tag);
    };
    return part_of(context) && part_of(other) && part_of(context) != part_of(other);
}

// ---- The links ----
std::vector<Source> EXP_editor::sources(const EXP_generic* expression) {
    std::vector<Source> sources;
    for (const auto& [name, value] : expression->m_foreign.get())
        sources.push_back({name, value, static_cast<PART_stub*>(expression->m_sources[sources.size()])});
    return sources;
}

std::optional<Source> EXP_editor::find_source(const EXP_generic* expression, const std::string& name) {
    if (!expression) return {};
    const auto& foreign = expression->m_foreign.get();
    const auto found = std::ranges::find(foreign, name, &EXP_generic::Foreign::name);
    if (found == foreign.end()) return {};
    return Source{name, found->value, static_cast<PART_stub*>(expression->m_sources[found - foreign.begin()])};
}

void EXP_editor::set_sources(EXP_generic* expression, const std::vector<Source>& wanted) {
    if (wanted == sources(expression)) return;
    std::vector<EXP_generic::Foreign> foreign;
    std::vector<PART_member*> stubs;
    for (const Source& source : wanted) {
        foreign.push_back({source.name, source.last_value});
        stubs.push_back(source.stub);
    }
    expression->m_foreign = foreign;
    expression->m_sources = stubs;
}

static Source source_for(tag_t part, EXP_generic* used) {
    return {foreign_name_of(used, part), used->GetValue(), PART_stub::For(TAG_ask<PART_part>(part), used)};
}

PART_stub* EXP_editor::overridden_stub(const EXP_generic* expression) {
    return static_cast<PART_stub*>(expression->m_overridden.get());
}
EXP_generic* EXP_editor::overridden(const EXP_generic* expression) {
    return dynamic_cast<EXP_generic*>(PART_resolve(expression->m_overridden));
}
void EXP_editor::set_overridden(EXP_generic* expression, EXP_generic* target) {
    if (overridden(expression) != target) {
        pass_override_on(expression);
        expression->m_overridden = PART_stub::For(expression->GetPart(), target);
    }
    const tag_t part = EXP_part_of(expression);
    if (!is_name_of(expression->GetVarName(), target, part)) name(expression, foreign_name_of(target, part));
}

// An override without a value leaves the formula as it is.
std::string EXP_editor::write_override(const EXP_generic* overrider, const EXP_generic* target) {
    if (std::holds_alternative<Formula::Error>(overrider->GetValue())) return target->GetFormula();
    return EXP_with_comment(Formula::to_formula(overrider->GetValue(), target->GetUnit()),
                            QDS::ExpJq::ExtractComment(target));
}

static int next_override_reason() {
    static const int reason = CALLBACK_add_reason("EXP next override");
    return reason;
}
CALLBACK_registered_fn_s* EXP_add_next_override_cb(CALLBACK_fn_t function, void* client) {
    return CALLBACK_add_function(next_override_reason(), function, client);
}

// The first one holds.
static std::vector<EXP_generic*> ask_overriders(const EXP_generic* target) {
    std::vector<EXP_generic*> overriders = EXP_editor::foreign_referrers(target, "overridden");
    std::erase_if(overriders, [](const EXP_generic* one) { return PART_file_state(EXP_part_of(one)).only_to_copy; });
    return overriders;
}

void EXP_editor::pass_override_on(const EXP_generic* overrider) {
    const EXP_generic* target = overridden(overrider);
    const std::vector<EXP_generic*> overriders = ask_overriders(target);
    if (overriders.size() < 2 || overriders[0] != overrider) return;
    tag_t set = target->tag();
    CALLBACK_call_list(next_override_reason(), &set);
    UPDATE_log_entity_to_update(overriders[1]->tag(), UPDATE_formula_change);
}

// While its part closes, an override has lost what it sets before it goes itself.
static void* pass_overrides_on(int, void* part, void*) {
    for (const EXP_generic* expression : EXP_ask_sorted_exps(*static_cast<tag_t*>(part), EXP_oldest_first))
        EXP_editor::pass_override_on(expression);
    return nullptr;
}
[[maybe_unused]] static const auto* passes_overrides_on = PART_add_start_delete_part_cb(pass_overrides_on, nullptr);

std::vector<EXP_generic*> EXP_editor::foreign_referrers(const EXP_generic* expression, std::string_view attribute) {
    std::vector<EXP_generic*> found;
    for (const PART_stub* stub : OM_ask_referrers<PART_stub>(expression, "target"))
        std::ranges::copy(OM_ask_referrers<EXP_generic>(stub, attribute), back_inserter(found));
    return found;
}

// ---- Following ----
static auto& logged_parts = *new std::set<tag_t>;
void EXP_editor::log_part(const EXP_generic* changed) {
    const tag_t part = EXP_part_of(changed);
    if (!PART_is_partially_loaded(part) || logged_parts.contains(part)) return;
    QDS::OM::log_member(logged_parts, part);
    logged_parts.insert(part);
}
std::vector<tag_t> EXP__ask_logged_parts() {
    std::vector<tag_t> parts;
    std::ranges::copy_if(logged_parts, back_inserter(parts), PART_is_partially_loaded);
    return parts;
}

void EXP_editor::follow_names(tag_t part, EXP_linked_s* linked) {
    // By way of names that no formula has, since two expressions may have swapped theirs.
    const auto passing_name = [](std::size_t number) { return "\"\"::_" + std::to_string(number); };
    std::vector<Source>& all = linked->sources;
    std::vector<std::size_t> renamed;
    for (std::size_t i = 0; i < all.size(); ++i) {
        const EXP_generic* used = all[i].expression();
        if (!used || is_name_of(all[i].name, used, part)) continue;
        linked->rename(all[i].name, passing_name(i));
        all[i].name = foreign_name_of(used, part);
        renamed.push_back(i);
    }
    for (const std::size_t i : renamed) linked->rename(passing_name(i), all[i].name);
}

void EXP_editor::follow_names(EXP_generic* expression) {
    if (EXP_generic* target = overridden(expression)) set_overridden(expression, target);
    EXP_linked_s linked{{expression->GetFormula()}, sources(expression)};
    follow_names(EXP_part_of(expression), &linked);
    if (linked.formulas[0] != expression->GetFormula()) expression->m_formula = EXP_generic::Text(linked.formulas[0]);
    set_sources(expression, linked.sources);
}

// An undo brings formulas back that call a part what it was called before Save As.
static auto& renamed_parts = *new std::set<tag_t>;
static int follow_renamed_parts(int, void*) {
    for (const tag_t part : renamed_parts)
        for (const PART_stub* of_part : PART_stub::Of(TAG_ask<PART_part>(part)))
            for (const PART_stub* of_member : OM_ask_referrers<PART_stub>(of_part, "target_part"))
                for (const char* attribute : {"sources", "overridden"})
                    for (EXP_generic* user : OM_ask_referrers<EXP_generic>(of_member, attribute))
                        EXP_editor::follow_names(user);
    return 0;
}
static void* note_renamed_part(int, void* names, void*) {
    if (renamed_parts.empty())
        UNDO_QD_register_misc_cb(UNDO_after_undo, UNDO_any_mark, UNDO_any_visibility, follow_renamed_parts, nullptr,
                                 nullptr);
    renamed_parts.insert(PART_ask_part_of_filename(static_cast<PART_renamed_s*>(names)->to));
    return nullptr;
}
[[maybe_unused]] static const auto* notes_renamed_parts =
    CALLBACK_add_function(PART_post_rename_part_reason(), note_renamed_part, nullptr);

// "p12" and "p12_x" only say which number was free.
static bool is_numbered(const std::string& variable) {
    if (variable.size() < 2 || variable[0] != 'p') return false;
    const std::size_t end = variable.find_first_not_of("0123456789", 1);
    return end == variable.npos || (end > 1 && variable[end] == '_');
}

static tag_t ask_part_that_lost(const Source& source) {
    const bool is_lost = source.stub && source.stub->IsBroken();
    return is_lost ? OM_ask_object_tag(source.stub->GetTargetPart()->GetTarget()) : NULL_TAG;
}

// Where a part has lost an expression and got another of that name.
static EXP_generic* find_successor(const EXP_generic* user, const Source& source) {
    const tag_t part = ask_part_that_lost(source);
    EXP_generic* found = part ? EXP_generic_ask_exp_of_var(part, variable_in(source.name)) : nullptr;
    return found && !EXP_editor::feeds(user, found) ? found : nullptr;
}

static EXP_may_return_fn_t may_return = [](const PART_stub*) { return false; };
void EXP_declare_may_return_fn(EXP_may_return_fn_t function) { may_return = function; }

bool EXP_editor::has_lost(const EXP_generic* user, tag_t part, const std::string& name) {
    return std::ranges::any_of(sources(user), [&](const Source& source) {
        return ask_part_that_lost(source) == part && variable_in(source.name) == name;
    });
}

// One to which a formula turns by itself, and not only when it is written anew.
static EXP_generic* find_sure_successor(const EXP_generic* user, const Source& source) {
    EXP_generic* found = find_successor(user, source);
    return found && !is_numbered(found->GetVarName()) && !may_return(source.stub) ? found : nullptr;
}
bool EXP_editor::has_successor(const EXP_generic* user) {
    return std::ranges::any_of(sources(user), [&](const Source& source) { return find_sure_successor(user, source); });
}

void EXP_editor::take_successors(EXP_generic* expression) {
    if (!EXP_has_broken_link(expression)) return;
    std::vector<Source> all = sources(expression);
    bool is_found = false;
    for (Source& source : all)
        if (EXP_generic* successor = find_successor(expression, source)) {
            source = {source.name, successor->GetValue(), PART_stub::For(expression->GetPart(), successor)};
            is_found = true;
        }
    if (!is_found) return;  // nothing is written anew
    set_sources(expression, all);
    UPDATE_log_entity_to_update(expression->tag(), UPDATE_formula_change);
}

void EXP_editor::follow_other_parts(EXP_generic* expression) {
    const bool waits = EXP_jq_has_ipe_parents(expression) && DUC_hold_back(expression->tag());
    if (const EXP_generic* overrider = EXP_jq_ask_lhs_interpart_exp(expression); overrider && !waits)
        if (const std::string formula = write_override(overrider, expression); formula != expression->GetFormula()) {
            set_plain_units(expression, {});
            set(expression, formula);
        }
    if (expression->m_foreign->empty() && !expression->m_overridden) return;
    if (PART_is_partially_loaded(EXP_part_of(expression))) {
        if (expression->IsUpToDate()) return;
        log_part(expression);
        return DUC_note_waiting(expression->tag());
    }
    follow_names(expression);
    std::vector<Source> all = sources(expression);
    for (Source& source : all) {
        if (EXP_generic* successor = find_sure_successor(expression, source)) {
            source.stub = PART_stub::For(expression->GetPart(), successor);
            note_successor(expression);
        }
        if (const tag_t part = ask_part_that_lost(source)) wait_for(part, variable_in(source.name), expression);
        if (const EXP_generic* used = source.expression(); used && !waits) source.last_value = used->GetValue();
    }
    set_sources(expression, all);
    if (EXP_has_broken_link(expression)) suspect(expression);
}

// ---- Asking ----
bool EXP_jq_is_rhs_interpart_exp(const EXP_generic* expression) {
    const std::vector<Source> sources = EXP_editor::sources(expression);
    return sources.size() == 1 && EXP_GetRhsString(expression) == sources[0].name;
}
bool EXP_jq_is_lhs_interpart_exp(const EXP_generic* expression) { return EXP_editor::overridden_stub(expression); }

EXP_generic* EXP_jq_ask_lhs_interpart_exp(const EXP_generic* expression) {
    const std::vector<EXP_generic*> overriders = ask_overriders(expression);
    return overriders.empty() ? nullptr : overriders.front();
}

bool EXP_jq_has_ipe_parents(const EXP_generic* expression) {
    return !EXP_editor::sources(expression).empty() || EXP_jq_ask_lhs_interpart_exp(expression);
}

std::vector<EXP_generic*> EXP_ask_directly_used(const EXP_generic* expression) {
    std::vector<EXP_generic*> used = expression->GetUsed();
    for (const Source& source : EXP_editor::sources(expression)) used.push_back(source.expression());
    used.push_back(EXP_jq_ask_lhs_interpart_exp(expression));
    std::erase(used, nullptr);
    return used;
}
std::vector<EXP_generic*> EXP_ask_direct_users(const EXP_generic* expression) {
    std::vector<EXP_generic*> users = expression->GetUsers();
    std::ranges::copy(EXP_editor::foreign_referrers(expression, "sources"), back_inserter(users));
    if (EXP_generic* target = EXP_editor::overridden(expression)) users.push_back(target);
    return users;
}

// Its sources, and what it overrides under its own name.
static std::vector<Source> links_of(const EXP_generic* expression) {
    std::vector<Source> links = EXP_editor::sources(expression);
    links.push_back({expression->GetVarName(), {}, EXP_editor::overridden_stub(expression)});
    std::erase_if(links, [](const Source& link) { return !link.stub; });
    return links;
}

bool EXP_has_broken_link(const EXP_generic* expression) {
    return std::ranges::any_of(links_of(expression), &PART_stub::IsBroken, &Source::stub);
}

static EXP_referenced_part_s part_of(const Source& link) {
    const std::string& file = link.stub->GetFile();
    const tag_t part = link.expression()       ? EXP_part_of(link.expression())
                       : link.stub->IsBroken() ? PART_ask_part_of_filename(file)
                                               : NULL_TAG;  // though another part may have taken its place
    const std::string name = part ? PART_name_for_display(part) : part_in(link.name);
    return {file.empty() ? name : file, name, part};
}
bool Source::leads_to(const std::string& other) const {
    if (!stub) return false;
    const EXP_referenced_part_s part = part_of(*this);
    return part.name == other || part.display_name == other;
}

std::vector<EXP_referenced_part_s> EXP_ask_referenced_parts(tag_t part) {
    std::vector<Source> links;
    for (const EXP_generic* expression : EXP_ask_sorted_exps(part, EXP_oldest_first))
        std::ranges::copy(links_of(expression), back_inserter(links));
    for (const auto* table : QDS::Expression::ExpressionParameterTable::Of(part))
        std::ranges::copy_if(table->GetLinked().sources, back_inserter(links), &Source::stub);
    std::map<std::string, EXP_referenced_part_s> by_name;
    for (const Source& link : links)
        if (const EXP_referenced_part_s other = part_of(link); other.part != part)
            if (const auto [entry, is_new] = by_name.emplace(other.name, other); !is_new && !other.part)
                entry->second.part = NULL_TAG;  // some links still wait for the former part of that file
    std::map<std::string, int> namesakes;
    for (const auto& [name, other] : by_name) ++namesakes[other.display_name];
    std::vector<EXP_referenced_part_s> parts;
    for (const auto& [name, other] : by_name) {
        parts.push_back(other);
        if (namesakes[other.display_name] > 1)  // the user must tell them apart
            parts.back().display_name += " (" + CFI_split_filespec(name).directory + ")";
    }
    std::ranges::stable_sort(parts, QDS::UStringAlphanumericCollation(), &EXP_referenced_part_s::display_name);
    return parts;
}

// ---- Making links ----
static int check_link(tag_t part, const EXP_generic* other) {
    if (!TAG_ask<PART_part>(part)) return EXP_refuse(EXP_no_part);
    if (!other || EXP_jq_is_lhs_interpart_exp(other)) return EXP_refuse(EXP_not_found, part);
    if (EXP_part_of(other) == part) return EXP_refuse(EXP_same_part, part);
    const auto* error = std::get_if<Formula::Error>(&other->GetValue());
    return error ? EXP_refuse(EXP_bad_formula, EXP_part_of(other), error->text) : 0;
}

// Its own one. The part gets that too where it is user-defined, unless it means something else by that name.
static QDS::Part::Unit::TypeRef ask_unit_in(tag_t part, const EXP_generic* other) {
    using namespace QDS::Part::Unit;
    const TypeRef unit = other->GetUnit();
    if (!IsUserDefined(unit)) return unit;
    const int error = AdoptType(part, GetMeasure(unit), GetDefinition(EXP_part_of(other), unit));
    return error ? GetBaseType(part, GetMeasure(unit)) : unit;
}

int EXP_create_interpart_exp(tag_t part, EXP_generic* source, EXP_generic** made) {
    *made = nullptr;
    if (const int error = check_link(part, source)) return error;
    for (EXP_generic* user : EXP_editor::foreign_referrers(source, "sources"))
        if (EXP_part_of(user) == part && EXP_is_a_system_exp(user) && EXP_jq_is_rhs_interpart_exp(user) &&
            user->GetLock() == EXP_generic::locked_by_user)  // a feature's size isn't
            *made = user;
    if (*made) return 0;

    *made =
        EXP_editor::create(part, EXP_ask_next_ustring_name_of_exp(part), source->GetType(), ask_unit_in(part, source));
    EXP_editor::set_sources(*made, {source_for(part, source)});
    EXP_editor::set(*made, EXP_editor::sources(*made)[0].name);
    EXP_editor::evaluate(*made);
    (*made)->SetOrigin(EXP_generic::by_system);
    (*made)->SetLock(EXP_generic::locked_by_user);
    return 0;
}

static int check_override(tag_t part, const EXP_generic* target) {
    if (const int error = check_link(part, target)) return error;
    const auto refuse = [&](const char* why) {
        return EXP_refuse(EXP_cannot_override, EXP_part_of(target), STR_quote(target->GetVarName()) + " " + why);
    };
    if (target->GetOverrideLock() != EXP_generic::overridable) return refuse("is locked against overrides.");
    if (EXP_jq_ask_lhs_interpart_exp(target)) return refuse("is overridden already.");
    // Its value would stay when the override goes, and the link be lost.
    if (EXP_jq_is_rhs_interpart_exp(target)) return refuse("follows another part.");
    if (EXP_is_rhs_locked(target)) return refuse("has a locked formula.");
    if (EXP_generic_ask_exp_of_var(part, foreign_name_of(target, part))) return EXP_refuse(EXP_name_in_use, part);
    return 0;
}

int EXP_create_override(tag_t part, EXP_generic* target, EXP_generic** made) {
    *made = target ? EXP_jq_ask_lhs_interpart_exp(target) : nullptr;
    if (*made && EXP_part_of(*made) == part) return 0;
    *made = nullptr;
    if (const int error = check_override(part, target)) return error;
    const QDS::Part::Unit::TypeRef unit = ask_unit_in(part, target);
    *made = EXP_editor::create(part, foreign_name_of(target, part), target->GetType(), unit);
    EXP_editor::set(*made, Formula::to_formula(target->GetValue(), unit));
    EXP_editor::set_overridden(*made, target);
    EXP_editor::evaluate_all({(*made)->tag()});
    return 0;
}

void EXP_go_on_by(const PART_stub* lost, EXP_generic* successor) {
    for (EXP_generic* user : OM_ask_referrers<EXP_generic>(lost, "sources")) {
        std::vector<Source> sources = EXP_editor::sources(user);
        for (Source& source : sources)
            if (source.stub == lost) source.stub = PART_stub::For(user->GetPart(), successor);
        EXP_editor::set_sources(user, sources);
        UPDATE_log_entity_to_update(user->tag(), UPDATE_formula_change);
    }
    for (EXP_generic* overrider : OM_ask_referrers<EXP_generic>(lost, "overridden")) {
        EXP_editor::set_overridden(overrider, successor);
        UPDATE_log_entity_to_update(overrider->tag(), UPDATE_formula_change);
    }
}

// ---- All links to one part ----
static bool overrides_in(const EXP_generic* expression, const std::string& other) {
    return Source{expression->GetVarName(), {}, EXP_editor::overridden_stub(expression)}.leads_to(other);
}

// For each expression that has such a link, and the formulas that each parameter table keeps. Both answer 0 or a code.
static int change_links(tag_t part, const std::string& other, const std::function<int(EXP_generic*)>& change,
                        const std::function<int(EXP_linked_s*)>& change_kept) {
    UNDO_change all_or_none("", UNDO_hidden);
    // First, since they ask the expressions for the last values.
    for (QDS::Expression::ExpressionParameterTable* table : QDS::Expression::ExpressionParameterTable::Of(part))
        if (const int error = table->ChangeLinks(change_kept))
            return EXP_refuse(error, part, table->DescribeExpReference()[0] + ": " + EXP_describe_error(error));
    std::vector<tag_t> changed;
    for (EXP_generic* expression : EXP_ask_sorted_exps(part, EXP_oldest_first)) {
        if (std::ranges::none_of(links_of(expression), [&](const Source& link) { return link.leads_to(other); }))
            continue;
        changed.push_back(expression->tag());
        if (const int error = change(expression)) return error;
    }
    EXP_editor::evaluate_all(changed);
    all_or_none.keep();
    return 0;
}

int EXP_remove_references_to_part(EXP_generic* expression, const std::string& other) {
    if (overrides_in(expression, other)) {
        OM_delete_object(expression);
        return 0;
    }
    const bool is_only_a_link = EXP_jq_is_rhs_interpart_exp(expression);
    std::string formula = expression->GetFormula();
    for (const Source& source : EXP_editor::sources(expression)) {
        if (!source.leads_to(other)) continue;
        if (const auto* error = std::get_if<Formula::Error>(&source.last_value))
            return EXP_refuse(EXP_bad_formula, EXP_part_of(expression), source.name + ": " + error->text);
        const std::string constant = is_only_a_link ? Formula::to_formula(source.last_value, expression->GetUnit())
                                                    : "(" + Formula::to_formula(source.last_value) + ")";
        formula = Formula(formula).renamed(source.name, constant);
    }
    if (is_only_a_link) EXP_editor::set_plain_units(expression, {});
    EXP_editor::set(expression, formula);
    if (is_only_a_link && EXP_is_a_system_exp(expression)) expression->SetLock(EXP_generic::unlocked);
    return 0;
}
int EXP_remove_references_to_part(tag_t part, const std::string& other) {
    const auto fix_kept = [&](EXP_linked_s* kept) {
        kept->fix([&](const Source& source) { return source.leads_to(other); });
        return 0;
    };
    return change_links(
        part, other, [&](EXP_generic* expression) { return EXP_remove_references_to_part(expression, other); },
        fix_kept);
}

void EXP_linked_s::fix(const std::function<bool(const Source&)>& is_lost) {
    std::erase_if(sources, [&](const Source& source) {
        if (std::holds_alternative<Formula::Error>(source.last_value) || !is_lost(source)) return false;
        const std::string constant = Formula::to_formula(source.last_value);
        std::ranges::replace(formulas, source.name, constant);
        rename(source.name, "(" + constant + ")");
        return true;
    });
}

static int find_counterpart(tag_t part, const std::string& foreign_name, EXP_generic** found) {
    const std::string variable = variable_in(foreign_name);
    if ((*found = EXP_generic_ask_exp_of_var(part, variable))) return 0;
    return EXP_refuse(EXP_not_found, part, "There is nothing called " + STR_quote(variable) + ".");
}

static int redirect_override(EXP_generic* expression, tag_t new_part) {
    EXP_generic* target = nullptr;
    if (const int error = find_counterpart(new_part, expression->GetVarName(), &target)) return error;
    if (EXP_editor::overridden(expression) == target) return 0;
    if (const int error = check_override(EXP_part_of(expression), target)) return error;
    if (EXP_editor::feeds(target, expression)) return EXP_editor::refuse_circle(expression);
    EXP_editor::set_overridden(expression, target);
    return EXP_editor::check_formula(new_part, nullptr, EXP_editor::write_override(expression, target),
                                     target->GetType(), target->GetUnit());
}

static int redirect(tag_t part, const std::string& old_part, tag_t new_part, EXP_linked_s* linked) {
    for (Source& source : linked->sources) {
        if (!source.leads_to(old_part)) continue;
        EXP_generic* used = nullptr;
        if (const int error = find_counterpart(new_part, source.name, &used)) return error;
        Source successor = source_for(part, used);
        // One that comes in place of a part that isn't there takes over its name, too.
        if (!part_of(source).part && is_name_of(source.name, used, part)) successor.name = source.name;
        linked->rename(source.name, successor.name);
        source = successor;
    }
    return 0;
}

static int redirect_formula(EXP_generic* expression, const std::string& old_part, tag_t new_part) {
    EXP_linked_s linked{{expression->GetFormula()}, EXP_editor::sources(expression)};
    if (const int error = redirect(EXP_part_of(expression), old_part, new_part, &linked)) return error;
    for (const Source& source : linked.sources)
        if (const EXP_generic* used = source.expression(); used && EXP_editor::feeds(expression, used))
            return EXP_editor::refuse_circle(expression);
    EXP_editor::set_sources(expression, linked.sources);
    EXP_editor::set(expression, linked.formulas[0]);
    return EXP_editor::check_formula(EXP_part_of(expression), expression, linked.formulas[0], expression->GetType(),
                                     expression->GetUnit());
}

int EXP_redirect_references(tag_t part, const std::string& old_part, const std::string& new_part) {
    const tag_t target = EXP_ask_part_of_name(new_part);
    if (!target) return EXP_refuse(EXP_no_part, part);
    if (target == part) return EXP_refuse(EXP_same_part, part);
    const auto redirect_expression = [&](EXP_generic* expression) {
        if (const int error = redirect_formula(expression, old_part, target)) return error;
        return overrides_in(expression, old_part) ? redirect_override(expression, target) : 0;
    };
    return change_links(part, old_part, redirect_expression,
                        [&](EXP_linked_s* kept) { return redirect(part, old_part, target, kept); });
}
