#include "scriptrec/expression.h"

#include "modelstore/exp.h"
#include "modelstore/unit.h"

namespace OrvaneOpen {

const ExpressionClass Expression{
    {"OrvaneOpen.Expression.GetDescription",
     [](tag_t expression, std::string* text) {
         const auto* found = TAG_ask<QDS::EXP_generic>(expression);
         *text = found ? found->GetDescription() : "";
         return 0;
     }},
    {"OrvaneOpen.Expression.MadeConstant", [](tag_t) { return 0; }},
    {"OrvaneOpen.Expression.EditWithUnits",
     [](tag_t expression, tag_t unit, const char* formula, std::string* reason) {
         auto* edited = TAG_ask<QDS::EXP_generic>(expression);
         const auto* type = TAG_ask<QDS::Part::Unit::Type>(unit);
         return edited &&
                        EXP_edit_with_units(edited, type ? type->GetRef() : QDS::Part::Unit::TypeRef(), formula, reason)
                    ? 0
                    : 1;
     }},
};

}  // namespace OrvaneOpen
