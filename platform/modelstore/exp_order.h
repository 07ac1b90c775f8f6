// Ways along formulas: all that several lead to, and the order in which they are taken in one go. Chains are long, so
// nothing here recurses.
#pragma once
#include <functional>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

// These, and all to which further steps lead from there: each once, the nearest first. Some that a step answers may be
// null.
template <class Item, class Step> std::vector<Item*> EXP_follow(const std::vector<Item*>& first, const Step& step) {
    std::vector<Item*> reached;
    std::unordered_set<const Item*> seen{nullptr};
    const auto reach = [&](const auto& items) {
        for (Item* item : items)
            if (seen.insert(item).second) reached.push_back(item);
    };
    reach(first);
    for (std::size_t i = 0; i < reached.size(); ++i) reach(std::invoke(step, reached[i]));
    return reached;
}

// As they come, but each behind those that it needs; some of these may be null, or further ones. On a circle one has to
// come too early.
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
                for (Item* needed : std::invoke(needed_by, item))
                    if (needed && states[needed] == waiting) path.push_back(needed);
                continue;
            }
            if (std::exchange(state, done) == entered) order.push_back(item);
            path.pop_back();
        }
    }
    return order;
}
