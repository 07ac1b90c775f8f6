#include "modelstore/exp_units.h"

#include <algorithm>

#include "modelstore/duc.h"
#include "modelstore/exp_editor.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/unit.h"

using QDS::EXP_generic;
using QDS::Formula;
using QDS::Part::Unit::TypeRef;

static bool has_points(const Formula::Value& value) {
    const auto* list = std::get_if<Formula::List>(&value);
    return list ? std::ranges::any_of(list->items, has_points) : std::holds_alternative<Formula::Point>(value);
}

TypeRef EXP_ask_unit_to_take_along(const EXP_generic* expression) {
    if (expression->GetUnit().IsValid() || !has_points(expression->GetValue())) return expression->GetUnit();
    return QDS::Part::Unit::GetBaseType(expression->GetPart()->tag(), MEASURE_LENGTH);
}

TypeRef EXP_ask_unit_on_arrival(tag_t part, EXP_generic::Type type, TypeRef unit) {
    const bool is_own = type != EXP_generic::Number && unit == QDS::Part::Unit::GetBaseType(part, MEASURE_LENGTH);
    return is_own ? TypeRef() : unit;
}

// It waits for what comes with later copies, as where a body returns to the part from which it was cut.
static bool uses_failed(tag_t part, const std::string& formula) {
    return std::ranges::any_of(Formula(formula).names(), [part](const std::string& name) {
        const EXP_generic* used = EXP_generic_ask_exp_of_var(part, name);
        return used && std::holds_alternative<Formula::Error>(used->GetValue());
    });
}

// Where the original waits for another part, and the copy has to, it goes on with what that last said.
static void wait_like(EXP_generic* copy, const EXP_generic* original) {
    if (!EXP_jq_has_ipe_parents(copy) || !DUC_is_object_delayed(original->tag()) || !DUC_hold_back(copy->tag())) return;
    std::vector<EXP_editor::Source> sources = EXP_editor::sources(copy);
    for (EXP_editor::Source& source : sources)
        for (const EXP_editor::Source& known : EXP_editor::sources(original))  // their names may differ
            if (known.expression() == source.expression()) source.last_value = known.last_value;
    EXP_editor::set_sources(copy, sources);
    EXP_editor::evaluate(copy);
}

EXP_generic* EXP_create_copy(tag_t part, const std::string& name, const std::string& formula,
                             const EXP_generic* original, std::string* reason) {
    const std::optional<std::string> same = EXP_ask_formula_of_copy(part, formula, original);
    if (!same) return nullptr;
    const TypeRef unit = EXP_ask_unit_on_arrival(part, original->GetType(), EXP_ask_unit_to_take_along(original));
    const EXP_written_in original_units(original->GetPlainUnits());
    EXP_generic* copy = std::holds_alternative<Formula::Error>(original->GetValue()) || uses_failed(part, *same)
                            ? EXP_editor::create_with_formula(part, name, *same, original->GetType(), unit)
                            : EXP_create(part, name, *same, original->GetType(), unit, reason);
    if (!copy) return nullptr;
    wait_like(copy, original);
    return copy;
}
