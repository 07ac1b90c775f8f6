// Formulas that add up kept masses, such as one for each group of a parts list.
#pragma once
#include <vector>

#include "corebase/om_set.h"
#include "modelstore/exp_interpart.h"
#include "spacework/scalar.h"

// A measure, or masses with the formula that adds them up.
struct Total {
    std::vector<const SCALAR_so*> measures;
    const QDS::EXP_generic* sum = nullptr;
    QDS::OM::Set used{};  // the formula, and expressions that it counts on: amending one amends it, too
};

// Also where several are taken off, as from what a hook may carry.
bool is_sum(const QDS::EXP_generic* expression);

// The formulas that add up several of the masses themselves, the shortest first.
std::vector<Total> ask_sums(const std::vector<SCALAR_so*>& measures);
