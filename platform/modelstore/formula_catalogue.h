// The functions that formulas can call, with all that a user is told about them. There is no other list.
#pragma once
#include "modelstore/formula.h"

struct FORMULA_argument_s {
    const char *name, *type, *description;
    KQ_UNIT_MEASURE_TYPE_e measure = MEASURE_UNKNOWN;  // where numbers of only one measure will do
    bool rest = false;                                 // stands for any number of further values
};

struct FORMULA_function_s {
    const char *name, *category, *returns, *description;
    std::vector<FORMULA_argument_s> arguments;
    std::vector<std::string> related;
    decltype(QDS::Formula::Function::call) call;
};

std::span<const FORMULA_function_s> FORMULA_ask_catalogue();  // by name
