// A field for the formula of an expression that is there already.
#pragma once
#include <string>

#include "qdutilsint/dlog_comp/dlog_comp.h"

struct ExpressionField {
    void Show(QDS::EXP_generic* expression, const char* dialog_id);  // before the dialog opens
    std::string Store() const;  // as an expression's user may; answers why it was refused, or nothing

    std::string name;  // by which the user is told of a refusal
    std::string formula;
    DLOG_data_t data;
};
