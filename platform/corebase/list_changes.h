// Carries what a user has changed in a list over to what others have made of it meanwhile, as xml_changes.h does for
// documents.
#pragma once
#include <algorithm>
#include <string>
#include <vector>

namespace QDS {

// Items are known by their names. Of their other fields, and of the order, only what differs between the two states is
// carried; what the present list lacks is kept.
template <class T, class... Field>
std::vector<T> carry_list_changes(const std::vector<T>& before, std::vector<T> after, std::vector<T> present,
                                  std::string T::*name, Field T::*... fields) {
    const auto find = [name](auto& list, const T& item) { return std::ranges::find(list, item.*name, name); };
    const auto names_in_both = [&](const std::vector<T>& list, const std::vector<T>& other) {
        std::vector<std::string> names;
        for (const T& item : list)
            if (find(other, item) != other.end()) names.push_back(item.*name);
        return names;
    };
    const bool is_reordered = names_in_both(before, after) != names_in_both(after, before);
    std::erase_if(
        present, [&](const T& item) { return find(before, item) != before.end() && find(after, item) == after.end(); });
    for (T& item : after) {
        const auto former = find(before, item);
        const auto other = find(present, item);
        if (other == present.end()) continue;
        if (former != before.end())
            ((item.*fields = item.*fields == (*former).*fields ? (*other).*fields : item.*fields), ...);
        *other = item;
    }
    std::vector<T> merged = is_reordered ? after : present;
    auto place = merged.begin();
    for (const T& item : is_reordered ? present : after) {  // each after the one that it followed
        const auto found = find(merged, item);
        place = std::next(found == merged.end() ? merged.insert(place, item) : found);
    }
    return merged;
}

}  // namespace QDS
