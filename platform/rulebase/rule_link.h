// What ties an expression to an instance of the rule language. This application makes none itself.
#pragma once
#include "modelstore/exp_queries.h"

namespace QDS::ExpJq {

class IRuleLink : public IExpInformationClient {
public:
    Kind GetExpInformationKind() const override { return rule_link; }
    virtual bool HasInstance() const = 0;  // else it is left over, and need not keep the expression
};

}  // namespace QDS::ExpJq
