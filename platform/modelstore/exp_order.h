// The order in which several formulas are taken in one go.
#pragma once
#include <unordered_map>
#include <utility>
#include <vector>

// As they come, but each behind those that it needs; some of these may be null, or further ones. On a circle one has to
// come too early. Chains are long, so this does not recurse.
template <class Item, class NeededBy>
std::vector<Item*> EXP_needed_first(const std::vector<Item*>& items, const NeededBy& needed_by) {
    enum State { waiting, entered, done };
    std::unordered_map<const Item*, State> states;
    std::vector<Item*> order, path;
    for (Item* first : items) {
        path.push_back(first);
        while (!path.empty()) {
            Item* item = path.back();
            State& state = states[item];
            if (state == waiting) {
                state = entered;
                for (Item* needed : needed_by(item))
                    if (needed && states[needed] == waiting) path.push_back(needed);
                continue;
            }
            if (std::exchange(state, done) == entered) order.push_back(item);
            path.pop_back();
        }
    }
    return order;
}
