/*
 * Edits, locks, creates, links, exports and imports the expressions of parts. Most operations on a
 * single expression go through change(), which finds it by its tag; those that give it a new
 * formula go on to change_formulas(), which also checks that nothing is then measured on itself.
 * Changes that may have to be refused afterwards run as a trial, an UNDO_change that is taken back
 * unless keep() is reached. The answer is an error code, 0 for success, and whatever is made comes
 * back through a pointer.
 */
#include "scriptrec/expression.h"

#include "corebase/quote.h"
#include "gaugework/self_measure.h"
#include "modelstore/exp_attribute.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_file.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "modelstore/unit.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "undoledger/undo.h"

namespace OrvaneOpen {

using QDS::EXP_generic;
using Text = const std::string&;

// A tag that yields no unit type gives a default TypeRef and no error. The Create operation counts
// on this, as it passes NULL_TAG for the unit.
static QDS::Part::Unit::TypeRef unit_of(tag_t unit) {
    const auto* type = TAG_ask<QDS::Part::Unit::Type>(unit);
    return type ? type->GetRef() : QDS::Part::Unit::TypeRef();
}
// An expression that lives in another part counts as not found here, so Rename and Delete don't
// act on it under the wrong part.
static EXP_generic* expression_of(tag_t part, tag_t expression) {
    return PART_ask_part_of_object(expression) == part ? TAG_ask<EXP_generic>(expression) : nullptr;
}

// A change of the formulas of these expressions, which is taken back where one of them is then measured on itself.
static int change_formulas(const std::vector<EXP_generic*>& expressions, const std::function<int()>& change) {
    // The check needs the new formulas in place, so the change is made first and judged
    // afterwards. An error from either step returns before keep(), and the old formulas come back.
    UNDO_change trial("", UNDO_hidden);
    if (const int error = change()) return error;
    if (const int error = MEASURE_check_none_measured_on_itself(expressions)) return error;
    trial.keep();
    return 0;
}

// ---- One expression ----
static int change(tag_t tag, const std::function<int(EXP_generic*)>& how) {
    // The tag is resolved before the callback runs, so callbacks can use the expression without a
    // null test.
    auto* expression = TAG_ask<EXP_generic>(tag);
    return expression ? how(expression) : EXP_refuse(EXP_not_found);
}

static int edit_with_units(tag_t tag, tag_t unit, const char* formula, std::string* reason) {
    const int error = change(tag, [&](EXP_generic* expression) {
        return change_formulas({expression}, [&] {
            return EXP_generic_edit_exp_with_units(expression, unit_of(unit), formula, EXP_edit_only);
        });
    });
    // The reason is optional and is written only after an error; on success the caller's string
    // stays as it was.
    if (error && reason) *reason = EXP_describe_error(error);
    return error;
}

static int set_comment(tag_t tag, Text comment) {
    return change(tag, [&](EXP_generic* expression) {
        EXP_set_comment(expression, comment);
        return 0;
    });
}

static int refuse_foreign_lock(const EXP_generic* expression) {
    return EXP_refuse(EXP_locked, expression->GetPart()->tag(),
                      "The lock of " + STR_quote(expression->GetVarName()) + " is not the user's.");
}

static int set_formula_locked(tag_t tag, bool locked) {
    return change(tag, [&](EXP_generic* expression) {
        // Asking for the state that already holds is a success, whoever set the lock. Unlocking a
        // formula that isn't locked therefore never reaches the refusal.
        if (locked == EXP_is_rhs_locked(expression)) return 0;
        UNDO_change trial("", UNDO_hidden);
        // Locking sets the user's lock, but unlocking lifts only a lock of the user's. Any other
        // lock is left alone and shows up in the test below.
        if (locked || expression->GetLock() == EXP_generic::locked_by_user)
            expression->SetLock(locked ? EXP_generic::locked_by_user : EXP_generic::unlocked);
        // The state is read again, since the step above may not have brought it about. If a
        // formula under another lock is to be unlocked, it is still locked here, so the answer is
        // EXP_locked, and the trial undoes any SetLock.
        if (locked != EXP_is_rhs_locked(expression)) return refuse_foreign_lock(expression);
        trial.keep();
        return 0;
    });
}

static int set_no_update(tag_t tag, bool locked) {
    return change(tag, [&](EXP_generic* expression) {
        // Nothing is written when the state is already right, so a repeated call leaves the
        // expression untouched.
        if (locked != expression->IsNoUpdate()) expression->SetNoUpdate(locked);
        return 0;
    });
}

static int set_override_locked(tag_t tag, bool locked) {
    return change(tag, [&](EXP_generic* expression) {
        // A system lock already forbids overriding, so a request to lock is met without a change,
        // and the lock isn't turned into the user's. A request to unlock is refused.
        if (expression->GetOverrideLock() == EXP_generic::no_override_by_system)
            return locked ? 0 : refuse_foreign_lock(expression);
        // Locking comes too late once an interpart expression drives this one. Unlocking skips
        // this test.
        if (locked && EXP_jq_ask_lhs_interpart_exp(expression))
            return EXP_refuse(EXP_locked, PART_ask_part_of_object(tag), "An assembly overrides it already.");
        expression->SetOverrideLock(locked ? EXP_generic::no_override_by_user : EXP_generic::overridable);
        return 0;
    });
}

static int edit_formula(tag_t tag, Text formula) {
    return change(tag, [&](EXP_generic* expression) {
        // The expression's own unit is passed back in, so only the formula changes; edit() and
        // edit_with_units() take the unit from the caller.
        return change_formulas(
            {expression}, [&] { return EXP_generic_edit_exp_with_units(expression, expression->GetUnit(), formula); });
    });
}

const ExpressionClass Expression{
    {"OrvaneOpen.Expression.EditFormula", edit_formula},
    {"OrvaneOpen.Expression.GetDescription",
     [](tag_t expression, std::string* text) {
         const auto* found = TAG_ask<EXP_generic>(expression);
         *text = found ? EXP_ask_description(found) : "";
         return 0;
     }},
    {"OrvaneOpen.Expression.MadeConstant", [](tag_t) { return 0; }},
    {"OrvaneOpen.Expression.EditWithUnits", edit_with_units},
    {"OrvaneOpen.Expression.SetComment", set_comment},
    {"OrvaneOpen.Expression.SetFormulaLocked", set_formula_locked},
    {"OrvaneOpen.Expression.SetNoUpdate", set_no_update},
    {"OrvaneOpen.Expression.SetOverrideLocked", set_override_locked},
};

// ---- The expressions of a part ----
static void answer(tag_t* made, const EXP_generic* expression) {  // null: the caller knows its name
    if (made) *made = OM_ask_object_tag(expression);
}

static int create(tag_t part, Text assignment, int type, tag_t unit, tag_t* made) {
    // The answer is cleared first, so that each error return below leaves null. It is filled in
    // only once the trial is kept.
    answer(made, nullptr);
    // The type may come from a string that was mapped to an index, and a negative index stands for
    // no type. It has to be stopped before the cast to the enumeration.
    if (type < 0) return EXP_refuse(EXP_unknown_type, part);
    UNDO_change trial("", UNDO_hidden);
    EXP_generic* expression = nullptr;
    const int error = EXP_create_from_assignment(part, assignment, EXP_generic::Type(type), unit_of(unit), &expression);
    if (error) return error;
    // Only a new expression that drives one in another part can close a circle, so others skip the
    // check. On an error the trial also removes the expression just created.
    if (EXP_jq_is_lhs_interpart_exp(expression))  // nothing else drives anything when it is new
        if (const int circle = MEASURE_check_not_measured_on_itself(expression)) return circle;
    trial.keep();
    answer(made, expression);
    return 0;
}

static int edit(tag_t tag, tag_t unit, Text formula) {
    return change(tag, [&](EXP_generic* expression) {
        return change_formulas({expression},
                               [&] { return EXP_generic_edit_exp_with_units(expression, unit_of(unit), formula); });
    });
}

static int replace_references(tag_t part, Text old_name, Text new_name) {
    const EXP_generic* old = EXP_generic_ask_exp_of_var(part, old_name);
    if (!old) return EXP_refuse(EXP_not_found, part);
    // The users are asked for before the replacement runs, while they still refer to the old name.
    // If b = a * 2 and a gives way to c, it is b whose formula changes and b that must be checked,
    // not a.
    return change_formulas(old->GetUsers(), [&] { return EXP_replace_references(part, old_name, new_name); });
}

static int export_to_file(tag_t part, int scope, Text file, JA_EXPRESSION_sort_type order) {
    if (!TAG_ask<PART_part>(part)) return EXP_refuse(EXP_no_part);
    // The list stays empty for any scope but the two tested below, and then the part is exported
    // alone.
    std::vector<tag_t> parts;
    if (scope == JA_EXPRESSION_assembly_tree) parts = OCC_ask_parts_in_assembly(part);
    if (scope == JA_EXPRESSION_all_parts) parts = PART_ask_parts();
    // The part is taken out and put back in front, so it comes first and appears once, whether or
    // not the scope had listed it. For part 3, {7, 3, 9} becomes {3, 7, 9}.
    std::erase(parts, part);
    parts.insert(parts.begin(), part);
    std::vector<EXP_generic*> expressions;
    // The sorting is done within each part; the parts themselves keep the order of the list.
    for (const tag_t each : parts)
        std::ranges::copy(EXP_ask_sorted_exps(each, static_cast<EXP_sort_t>(order)), back_inserter(expressions));
    // Expressions under the placeholder name EXP_fake_name don't go into the file.
    std::erase_if(expressions, [](const EXP_generic* expression) { return expression->GetVarName() == EXP_fake_name; });
    // The sign of the file function's code is turned here, and likewise in import_from_file, so a
    // caller sees the negated value.
    return -EXP_write_file(file, part, expressions);
}

static int import_from_file(tag_t part, Text file, int mode, EXP_import_result_s* result) {
    if (!TAG_ask<PART_part>(part)) return EXP_refuse(EXP_no_part);
    // The check for measuring on itself is handed to the reader, because the expressions it
    // concerns are known only while the file is read.
    return -EXP_read_file(file, part, static_cast<EXP_import_mode_e>(mode), result,
                          MEASURE_check_none_measured_on_itself);
}

template <auto make> static int create_link(tag_t part, tag_t other, std::string* name) {
    // Serves both interpart expressions and overrides, which differ only in the function given as
    // the template argument. The result is read only without an error, as it may still be null
    // otherwise; the name is then empty.
    EXP_generic* made = nullptr;
    const int error = make(part, TAG_ask<EXP_generic>(other), &made);
    *name = error ? "" : made->GetVarName();
    return error;
}

const ExpressionCollectionClass ExpressionCollection{
    {"OrvaneOpen.ExpressionCollection.CreateExpression",
     [](tag_t part, Text text, tag_t unit, tag_t* made) {
         EXP_generic* expression = nullptr;
         const int error = EXP_create_sys_exp_with_units(part, text, unit_of(unit), &expression);
         answer(made, expression);
         return error;
     }},
    {"OrvaneOpen.ExpressionCollection.CreateNumber",
     [](tag_t part, Text assignment, tag_t unit, tag_t* made) {
         return create(part, assignment, EXP_generic::Number, unit, made);
     }},
    {"OrvaneOpen.ExpressionCollection.Create",
     [](tag_t part, Text assignment, Text type, tag_t* made) {
         return create(part, assignment, EXP_generic_map_type_string_to_type_index(type), NULL_TAG, made);
     }},
    {"OrvaneOpen.ExpressionCollection.CreateForAttribute",
     [](tag_t part, tag_t owner, Text title, tag_t* made) {
         EXP_generic* expression = nullptr;
         // The owner may be the part itself or an object in it, and the two need separate tests.
         // An owner from elsewhere is refused with EXP_no_part, and the answer is null.
         const bool is_its_own = owner == part || PART_ask_part_of_object(owner) == part;
         const int error = is_its_own ? EXP_create_attribute_exp(owner, title, &expression) : EXP_refuse(EXP_no_part);
         answer(made, expression);
         return error;
     }},
    {"OrvaneOpen.ExpressionCollection.Edit", edit},
    {"OrvaneOpen.ExpressionCollection.Rename",
     [](tag_t part, tag_t expression, Text name) { return EXP_rename_exp(expression_of(part, expression), name); }},
    {"OrvaneOpen.ExpressionCollection.Delete",
     [](tag_t part, tag_t expression) { return EXP_delete_exp(expression_of(part, expression)); }},
    {"OrvaneOpen.ExpressionCollection.ReplaceReferences", replace_references},
    {"OrvaneOpen.ExpressionCollection.ExportToFile", export_to_file},
    {"OrvaneOpen.ExpressionCollection.ImportFromFile", import_from_file},
    {"OrvaneOpen.ExpressionCollection.CreateInterpart", create_link<EXP_create_interpart_exp>},
    {"OrvaneOpen.ExpressionCollection.CreateOverride", create_link<EXP_create_override>},
    {"OrvaneOpen.ExpressionCollection.GetReferencedParts",
     [](tag_t context, std::vector<EXP_referenced_part_s>* parts) {
         *parts = EXP_ask_referenced_parts(OCC_ask_original(context));
         return 0;
     }},
    {"OrvaneOpen.ExpressionCollection.RemoveInterpartReferences", EXP_remove_references_to_part},
    {"OrvaneOpen.ExpressionCollection.ChangeInterpartReferences", EXP_redirect_references},
    {"OrvaneOpen.ExpressionCollection.ChangeInterpartReferencesToOccurrence",
     [](tag_t part, tag_t context, Text old_part, tag_t component) {
         // The pair is checked before any reference is touched. The component then stands for its
         // original part, whose internal name replaces the old one in the references.
         if (!QDS::ExpJq::ArePartsValidForInterPartExpression(context, component)) return EXP_refuse(EXP_no_part, part);
         return EXP_redirect_references(part, old_part, QDS::ExpJq::AskInternalNameOfPart(OCC_ask_original(component)));
     }},
};

}  // namespace OrvaneOpen
