#include "modelstore/exp_circle.h"

#include "modelstore/exp_editor.h"
#include "modelstore/exp_errors.h"

using QDS::EXP_generic;

bool EXP_closes_circle(const EXP_generic* expression, const std::string& formula) {
    return EXP_editor::check_formula(EXP_part_of(expression), expression, formula, expression->GetType(),
                                     expression->GetUnit()) == EXP_circular;
}
