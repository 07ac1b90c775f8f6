/*
 * Finds the number of a thing from the user's words, and explains a failure. An added name gets
 * the next number and is filed under its folded form. A search tries ever longer runs of words,
 * keeps the longest that names something, and narrows its bearers by letter case and rank; if
 * several remain, it refuses and says how to tell them apart. When nothing is found, the refusal
 * first looks for names that continue the words, then for names that resemble them.
 */
#include "userwords/names.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <set>
#include <tuple>
#include <utility>

#include "corebase/numbers.h"
#include "corebase/quote.h"

// The number is the place in m_entries, and UI_names keeps its things at the same places, so both
// must grow by one on each call. An empty name takes a number too, but isn't filed for searching.
void UI_name_index::add(std::string name, int rank, std::string whole) {
    m_longest = std::max(m_longest, name.size());
    if (!name.empty()) m_numbers[UI_fold(name)].push_back(m_entries.size());
    m_entries.push_back({std::move(name), std::move(whole), rank});
}

std::vector<std::string> UI_name_index::all(const Wanted& wanted) const {
    std::set<std::string> names;
    for (std::size_t i = 0; i < m_entries.size(); ++i)
        if (!m_entries[i].name.empty() && (!wanted || wanted(i))) names.insert(m_entries[i].name);
    return {names.begin(), names.end()};
}

// Letter case counts only where it tells things apart.
std::vector<std::size_t> UI_name_index::ask_bearers(const std::string& name) const {
    const auto found = m_numbers.find(UI_fold(name));
    if (found == m_numbers.end()) {
        // The name was looked up as a whole first, so one that has a # itself wins. Otherwise
        // "Hole#2" is the second bearer of "Hole". A count that can't be read becomes 0 and finds
        // nothing, as does one past the last bearer.
        const std::size_t mark = name.rfind('#');
        if (mark == name.npos) return {};
        const std::size_t place = STR_read_number<std::size_t>(name.substr(mark + 1)).value_or(0);
        const std::vector<std::size_t> bearers = ask_bearers(name.substr(0, mark));
        if (place < 1 || place > bearers.size()) return {};
        return {bearers[place - 1]};
    }
    // Exact letter case comes before rank: for "Edit", an "Edit" of rank 1 beats an "edit" of rank
    // 0. Those that share the least distance stay in the order of adding, which is what # counts.
    const auto distance = [&](std::size_t one) { return std::pair(m_entries[one].name != name, m_entries[one].rank); };
    std::vector<std::size_t> bearers = found->second;
    const auto least = distance(std::ranges::min(bearers, {}, distance));
    std::erase_if(bearers, [&](std::size_t one) { return distance(one) != least; });
    return bearers;
}

UI_name_index::Longest UI_name_index::find_longest(const UI_words& words, std::size_t from, bool to_the_end) const {
    const std::vector<std::string>& all = words.words();
    Longest longest;
    std::string name;
    // The length is tested before the next word is added, so a last word with "#2" or a comma may
    // still go past m_longest.
    for (std::size_t end = from + 1; end <= all.size() && name.size() <= m_longest; ++end) {
        name += (name.empty() ? "" : " ") + all[end - 1];
        if (to_the_end && end < all.size()) continue;
        std::vector<std::size_t> bearers = ask_bearers(name);
        if (bearers.empty() && name.ends_with(',') && end < all.size())  // "width, height"
            bearers = ask_bearers(name.substr(0, name.size() - 1));
        if (bearers.empty() && end == all.size())
            bearers = ask_bearers(words.after(from));  // the name has quotes itself
        if (bearers.empty()) continue;
        longest = {std::move(bearers), end - from};
        if (words.is_quoted(end - 1) && end < all.size() && all[end] != ">") break;  // the user says where it ends
    }
    return longest;
}
std::optional<UI_name_index::Match> UI_name_index::match(const UI_words& words, std::size_t from,
                                                         bool to_the_end) const {
    const auto [bearers, length] = find_longest(words, from, to_the_end);
    if (bearers.empty()) return {};
    // This throws even for callers that would accept finding nothing.
    if (bearers.size() > 1) refuse_ambiguous(bearers);
    return Match{bearers.front(), length};
}

// ---- Refusing ----
void UI_name_index::refuse_ambiguous(const std::vector<std::size_t>& bearers) const {
    const auto whole = [&](std::size_t one) {
        return m_entries[one].whole.empty() ? m_entries[one].name : m_entries[one].whole;
    };
    // A number is added just where whole names repeat: bearers A, A and B become "A#1", "A#2" and
    // "B". If all differ, seen stays empty and the sentence says nothing of the order.
    std::unordered_map<std::string, int> count, seen;
    for (const std::size_t one : bearers) ++count[whole(one)];
    std::vector<std::string> candidates;
    for (const std::size_t one : bearers) {
        const std::string name = whole(one);
        candidates.push_back(STR_quote(count[name] > 1 ? name + "#" + std::to_string(++seen[name]) : name));
    }
    throw UI_refused("There is more than one " + STR_quote(m_entries[bearers.front()].name) + ". Say " +
                     UI_list(candidates, " or ") + (seen.empty() ? "." : ", counted as they are listed."));
}

// How many letters must be added, dropped, replaced or swapped with their neighbour.
static std::size_t count_slips(const std::string& typed, const std::string& meant) {
    std::vector<std::size_t> before, above, row(meant.size() + 1);
    std::iota(row.begin(), row.end(), 0);
    for (std::size_t i = 1; i <= typed.size(); ++i) {
        // Three rows of the table are enough: row i - 2 moves to before, row i - 1 to above. A
        // swap is counted from before, so "hieght" is one slip from "height", not two. While i is
        // 1, before is empty and must not be read.
        before = std::exchange(above, row);
        row[0] = i;
        for (std::size_t j = 1; j <= meant.size(); ++j) {
            row[j] = std::min({above[j] + 1, row[j - 1] + 1, above[j - 1] + (typed[i - 1] != meant[j - 1])});
            if (i > 1 && j > 1 && typed[i - 1] == meant[j - 2] && typed[i - 2] == meant[j - 1])
                row[j] = std::min(row[j], before[j - 2] + 1);
        }
    }
    return row.back();
}

static constexpr std::size_t most_suggestions = 6;  // "menu Measure" has as many

static bool is_any(const std::vector<std::size_t>& bearers, const std::function<bool(std::size_t)>& wanted) {
    return !wanted || std::ranges::any_of(bearers, wanted);
}

// Of the names near the words, those that account for the most of them: the shortest that hold them, or else those that
// are spelt alike.
std::vector<std::string> UI_name_index::suggest(const Wanted& wanted, const UI_words& words, std::size_t from) const {
    constexpr std::size_t most_slips = 2, letters_for_a_slip = 3;
    // refuse_among has made sure that a word is left at from, so there is at least one beginning
    // and used starts at 1 or more.
    std::vector<std::string> beginnings;  // of one word, of two...
    for (std::string typed; from < words.words().size() && typed.size() <= m_longest; ++from)
        beginnings.push_back(UI_fold(typed += " " + words.words()[from]));
    using Distance = std::tuple<std::size_t, bool, std::size_t>;  // words left over, is only alike, words or slips
    std::map<Distance, std::set<std::string>> by_distance;
    for (const auto& [name, numbers] : m_numbers) {
        const std::size_t length = std::ranges::count(name, ' ') + 1;
        std::size_t used = std::min(length, beginnings.size());
        const std::string& typed = beginnings[used - 1];
        const auto note = [&](bool is_alike, std::size_t distance) {
            if (is_any(numbers, wanted))
                by_distance[{beginnings.size() - used, is_alike, distance}].insert(m_entries[numbers.front()].name);
        };
        // Slips are allowed by the length of what was typed: none under 3 letters, one for 3 to 5,
        // two from 6 on. A single letter isn't looked for in the middle of names, where it would
        // fit too many.
        if (name == typed || name.starts_with(typed + " > "))  // a menu: all that is in it
            note(false, 0);
        else if ((typed.size() > 1 && name.find(typed) != name.npos) || name.ends_with("_" + typed))
            note(false, length);
        else if (const std::size_t slips = count_slips(typed, name);
                 slips <= std::min(most_slips, typed.size() / letters_for_a_slip))
            note(true, slips);
        else {  // it was only begun, and another name follows
            // note sees used as it is by then, so dropped words count as left over. "width 12"
            // against "width of hole" goes from 2 words to 1, with 1 left over.
            do --used;
            while (used > 0 && !name.starts_with(beginnings[used - 1] + " "));
            if (used > 0) note(false, length);
        }
    }
    std::vector<std::string> suggestions;
    if (by_distance.empty()) return suggestions;
    // The map is sorted, so its first group is the nearest; farther ones aren't offered.
    for (const std::string& name : by_distance.begin()->second)
        if (suggestions.size() < most_suggestions) suggestions.push_back(STR_quote(name));
    return suggestions;
}

// "Cylinder(1)" was taken for a name, and then there is no "side", but a "Cylinder(1) side at top". Or there is no
// "Boss(6) wall", as holes have it, but what that boss has, here or in a component.
std::vector<std::string> UI_name_index::complete(const Wanted& wanted, const UI_words& words, std::size_t from) const {
    std::set<std::pair<std::size_t, std::string>> names;  // the shortest first: faces before their edges
    const auto find = [&](const std::string& beginning) {
        for (const auto& [name, numbers] : m_numbers)
            if (name.starts_with(beginning) && !name.starts_with(beginning + "> ") &&  // which is a menu's
                is_any(numbers, wanted))
                names.emplace(name.size(), STR_quote(m_entries[numbers.front()].name));
    };
    // Words before from take part, the longest run first: for "Cylinder(1) side" with from = 1,
    // start 0 already finds "Cylinder(1) side at top".
    for (std::size_t start = 0; start <= from && names.empty(); ++start) find(UI_fold(words.after(start)) + " ");
    // Now words are dropped from the end, if some name has that ending. In "Boss(6) wall", "wall"
    // goes when another name ends with it, and what follows "Boss(6)" is offered. At least one
    // word stays in front.
    for (std::size_t end = words.words().size(); names.empty() && --end > 0 && end >= from;) {
        const std::string rest = " " + UI_fold(words.after(end));
        if (std::ranges::none_of(m_numbers, [&](auto& entry) { return entry.first.ends_with(rest); })) continue;
        std::string before;
        for (std::size_t start = end; names.empty() && start-- > 0;) {
            before = words.words()[start] + " " + before;
            if (start <= from) find(UI_fold(before) + " ");
        }
    }
    std::vector<std::string> suggestions;
    for (const auto& [length, name] : names)
        if (suggestions.size() < most_suggestions) suggestions.push_back(name);
    return suggestions;
}

void UI_name_index::refuse_among(const Wanted& wanted, const UI_words& words, std::size_t from) const {
    const std::string advice = m_advice.empty() ? "" : " " + m_advice;
    if (from >= words.words().size()) throw UI_refused("Which " + m_kind + "?" + advice);
    std::vector<std::string> suggestions = complete(wanted, words, from);
    if (suggestions.empty()) suggestions = suggest(wanted, words, from);
    // Suggestions take the place of the advice.
    throw UI_refused("There is no " + m_kind + " " + STR_quote(words.after(from)) + "." +
                     (suggestions.empty() ? advice : " Did you mean " + UI_list(suggestions, " or ") + "?"));
}
