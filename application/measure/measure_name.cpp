#include "application/measure/measure_name.h"

#include "modelstore/exp_queries.h"

std::string name_measure(const SCALAR_so* measure) {
    if (!measure->GetFeature())
        for (const QDS::EXP_generic* result : measure->GetExpressions())
            for (const QDS::EXP_generic* user : result ? result->GetUsers() : std::vector<QDS::EXP_generic*>())
                if (EXP_is_user_defined(user)) return user->GetVarName();
    return measure->GetUserObjectName();
}
