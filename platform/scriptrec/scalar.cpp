#include "scriptrec/scalar.h"

#include <cmath>

#include "spacework/scalar_methods.h"

namespace OrvaneOpen {

using Option = SO_update_option_t;
using Dimension = SCALAR_dimensionality_e;

const ScalarCollectionClass ScalarCollection{
    {"OrvaneOpen.ScalarCollection.CreateScalarFromValue",
     [](tag_t part, double value, Dimension, Option, tag_t* made) {
         *made = NULL_TAG;
         return std::isfinite(value) ? SO_create_fixed(part, value, made) : SO_degenerate;
     }},
    {"OrvaneOpen.ScalarCollection.CreateConvertedScalar",
     [](tag_t part, tag_t source, tag_t factor, Dimension, Option option, tag_t* made) {
         return SO_create(part, SCALAR_extract_parms{source, factor}, option, made);
     }},
    {"OrvaneOpen.ScalarCollection.CreateScalarFromExpression",
     [](tag_t part, tag_t expression, Dimension, Option option, tag_t* made) {
         return SO_create(part, SCALAR_exp_parms{expression}, option, made);
     }},
};

}  // namespace OrvaneOpen
