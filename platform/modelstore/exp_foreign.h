// The expressions of other parts that one follows, by its formula or by an override, and those that follow it.
#pragma once
#include "modelstore/exp.h"

struct EXP_foreign_source_s {
    tag_t expression;  // its stub while it is not loaded, or gone
    std::string name;
    std::string part;  // its file; of a part without one, its name
};
std::vector<EXP_foreign_source_s> EXP_ask_foreign_sources(const QDS::EXP_generic* expression);
std::vector<QDS::EXP_generic*> EXP_ask_foreign_followers(const QDS::EXP_generic* expression);  // the loaded ones
