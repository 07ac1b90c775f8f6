#include "modelstore/exp_edit.h"

#include "corebase/free_number.h"
#include "corebase/quote.h"
#include "modelstore/exp_editor.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_table.h"
#include "modelstore/exp_text.h"
#include "modelstore/exp_units.h"
#include "undoledger/undo.h"

using QDS::EXP_generic;
using QDS::Part::Unit::TypeRef;

static int latest_error() { return EXP_ask_error_data().code; }

// ---- Names ----
static bool fake_name_allowed = false;
bool EXP_setAllowExpFakeName(bool allow) { return std::exchange(fake_name_allowed, allow); }

static int check_not_reserved(tag_t part, const std::string& name) {
    if (name != EXP_fake_name || fake_name_allowed) return 0;
    return EXP_refuse(EXP_bad_name, part, "The name \"" + name + "\" is reserved.");
}

std::string EXP_create_system_name(const std::string& suffix, tag_t part) {
    const auto name = [&](int number) { return "p" + std::to_string(number) + suffix; };
    return name(QDS::find_free_number(0, [&](int number) { return !EXP_is_free_name(part, name(number)); }));
}
std::string EXP_ask_next_ustring_name_of_exp(tag_t part) { return EXP_create_system_name("", part); }

// ---- Creating ----
static int create_override(tag_t part, const std::string& name, const std::string& formula, TypeRef unit,
                           EXP_generic** made) {
    const std::string other = EXP_split_foreign_name(name).first;
    if (!EXP_ask_part_of_name(other, part)) return EXP_refuse(EXP_not_found, part, EXP_explain_missing_part(other));
    EXP_generic* target = EXP_ask_exp_of_foreign_name(name, part);
    if (!target) return EXP_refuse(EXP_not_found, part, "There is nothing called " + name + ".");
    if (EXP_jq_ask_lhs_interpart_exp(target))
        return EXP_refuse(EXP_name_in_use, part, name + " is overridden already.");
    UNDO_change change("", UNDO_hidden);
    EXP_generic* overrider = nullptr;
    if (const int error = EXP_create_override(part, target, &overrider)) return error;
    if (const int error = EXP_generic_edit_exp_with_units(overrider, unit, formula)) return error;
    change.keep();
    *made = overrider;
    return 0;
}

int EXP_create_from_assignment(tag_t part, const std::string& assignment, EXP_generic::Type type, TypeRef unit,
                               EXP_generic** made) {
    *made = nullptr;
    if (!TAG_ask<PART_part>(part)) return EXP_refuse(EXP_no_part);
    std::string name, formula;
    EXP_dissect_assignment(assignment, &name, &formula);
    if (name.empty()) return EXP_refuse(EXP_bad_name, part, "The name is missing.");
    if (EXP_remove_comment(formula).empty()) return EXP_refuse(EXP_empty_formula, part);
    if (const int error = check_not_reserved(part, name)) return error;
    if (EXP__is_foreign_name(name)) return create_override(part, name, formula, unit, made);
    *made = EXP_create(part, name, formula, type, unit);
    return *made ? 0 : latest_error();
}

int EXP_create_sys_exp_with_units(tag_t part, const std::string& text, TypeRef unit, EXP_generic** made) {
    std::string name, formula;
    EXP_dissect_assignment(text, &name, &formula);
    if (name.empty()) name = EXP_ask_next_ustring_name_of_exp(part);
    if (const int error = EXP_create_from_assignment(part, name + "=" + formula, EXP_generic::Number, unit, made))
        return error;
    (*made)->SetOrigin(EXP_generic::by_system);
    return 0;
}

// ---- Editing ----
static int refuse_locked(const EXP_generic* expression, const std::string& what) {
    return EXP_refuse(EXP_locked, EXP_part_of(expression), STR_quote(expression->GetVarName()) + " " + what);
}

std::string EXP_ask_why_locked(const EXP_generic* expression) {
    const std::string name = STR_quote(expression->GetVarName()) + " ";
    if (EXP_jq_ask_lhs_interpart_exp(expression)) return name + "is overridden by an assembly.";
    if (const auto* table = QDS::Expression::ExpressionParameterTable::FindActive(expression))
        return name + "is set by the parameter table \"" + table->GetUserObjectName() + "\".";
    return EXP_is_rhs_locked(expression) ? name + "has a locked formula." : "";
}

// Those of its value, since angles need no unit.
static QDS::Part::Unit::Dimensions ask_dimensions(const EXP_generic* expression) {
    const auto* number = std::get_if<QDS::Formula::Number>(&expression->GetValue());
    return number ? number->dimensions : GetDimensions(GetMeasure(expression->GetUnit()));
}

// An override is of its target's measure. The user may have been offered a unit of another: a count isn't in inches.
static TypeRef ask_fitting_unit(const EXP_generic* expression, TypeRef wanted) {
    const EXP_generic* target = EXP_editor::overridden(expression);
    if (!target) return wanted;
    for (const TypeRef unit : {wanted, expression->GetUnit()})
        if (unit.IsValid() && GetDimensions(GetMeasure(unit)) == ask_dimensions(target)) return unit;
    return target->GetUnit();
}

int EXP_generic_edit_exp_with_units(EXP_generic* expression, TypeRef unit, const std::string& formula, int option) {
    if (!expression) return EXP_refuse(EXP_not_found);
    const std::string bare = EXP_remove_comment(formula);
    if (bare.empty()) return EXP_refuse(EXP_empty_formula, EXP_part_of(expression));
    const bool has_comment = EXP_find_comment_position(formula) != std::string::npos;
    const bool counts_alike = EXP_editor::plain_units_for(expression, bare, unit) == expression->GetPlainUnits();
    if (bare == EXP_GetRhsString(expression) && unit == expression->GetUnit() && counts_alike) {
        if (has_comment && formula != expression->GetFormula()) EXP_editor::set(expression, formula);
        EXP_editor::take_successors(expression);
        return 0;
    }
    if (const std::string why = EXP_ask_why_locked(expression); !why.empty())
        return EXP_refuse(EXP_locked, EXP_part_of(expression), why);
    const std::string whole = has_comment ? formula : EXP_with_comment(formula, QDS::ExpJq::ExtractComment(expression));
    const std::vector<EXP_editor::Source> former = EXP_editor::sources(expression);
    EXP_editor::take_successors(expression);
    if (!EXP_edit_with_units(expression, ask_fitting_unit(expression, unit), whole)) {
        EXP_editor::set_sources(expression, former);
        return latest_error();
    }
    if (option == EXP_edit_and_evaluate) EXP_editor::evaluate_all({expression->tag()});
    return 0;
}

int EXP_generic_edit_exp_with_option(tag_t part, EXP_generic* expression, const std::string& formula, int option) {
    if (!expression || EXP_part_of(expression) != part) return EXP_refuse(EXP_not_found, part);
    return EXP_generic_edit_exp_with_units(expression, expression->GetUnit(), formula, option);
}

int EXP_rename_exp(EXP_generic* expression, const std::string& name) {
    if (!expression) return EXP_refuse(EXP_not_found);
    if (name == expression->GetVarName()) return 0;
    if (EXP_jq_is_lhs_interpart_exp(expression)) return refuse_locked(expression, "is named after what it overrides.");
    if (const int error = check_not_reserved(EXP_part_of(expression), name)) return error;
    return EXP_rename(expression, name) ? 0 : latest_error();
}

void EXP_set_comment(EXP_generic* expression, const std::string& comment) {
    if (comment != QDS::ExpJq::ExtractComment(expression))
        EXP_editor::set(expression, EXP_with_comment(expression->GetFormula(), comment));
}

int EXP_replace_references(tag_t part, const std::string& old_name, const std::string& new_name) {
    const EXP_generic* old = EXP_generic_ask_exp_of_var(part, old_name);
    if (!old || !EXP_generic_ask_exp_of_var(part, new_name)) return EXP_refuse(EXP_not_found, part);
    UNDO_change change("", UNDO_hidden);
    std::vector<tag_t> changed;
    for (EXP_generic* user : old->GetUsers()) {
        const EXP_written_in former_units(user->GetPlainUnits());
        if (!EXP_edit(user, QDS::Formula(user->GetFormula()).renamed(old_name, new_name))) return latest_error();
        changed.push_back(user->tag());
    }
    QDS::Expression::ExpressionParameterTable::Rename(part, old_name, new_name);
    EXP_editor::evaluate_all(changed);
    change.keep();
    return 0;
}

// ---- Deleting ----
int EXP_delete_exp(EXP_generic* expression) {
    if (!expression) return EXP_refuse(EXP_not_found);
    if (EXP_is_in_use(expression))
        return EXP_refuse(EXP_referenced, EXP_part_of(expression), STR_quote(expression->GetVarName()) + " is in use.");
    if (!EXP_is_deletable(expression)) return refuse_locked(expression, "goes only with what has made it.");
    OM_delete_object(expression);
    return 0;
}
