#include "scriptrec/expression.h"

#include "gaugework/self_measure.h"
#include "modelstore/exp.h"
#include "modelstore/unit.h"
#include "undoledger/undo.h"

namespace OrvaneOpen {

static int edit_with_units(tag_t expression, tag_t unit, const char* formula, std::string* reason) {
    constexpr int refused = 1;
    auto* edited = TAG_ask<QDS::EXP_generic>(expression);
    const auto* type = TAG_ask<QDS::Part::Unit::Type>(unit);
    UNDO_change change("", UNDO_hidden);
    if (!edited || !EXP_edit_with_units(edited, type ? type->GetRef() : QDS::Part::Unit::TypeRef(), formula, reason))
        return refused;
    if (MEASURE_measures_itself(edited)) {
        if (reason) *reason = "\"" + edited->GetVarName() + "\" would depend on itself.";
        return refused;
    }
    change.keep();
    return 0;
}

const ExpressionClass Expression{
    {"OrvaneOpen.Expression.GetDescription",
     [](tag_t expression, std::string* text) {
         const auto* found = TAG_ask<QDS::EXP_generic>(expression);
         *text = found ? found->GetDescription() : "";
         return 0;
     }},
    {"OrvaneOpen.Expression.MadeConstant", [](tag_t) { return 0; }},
    {"OrvaneOpen.Expression.EditWithUnits", edit_with_units},
};

}  // namespace OrvaneOpen
