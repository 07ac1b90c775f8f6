// How the user's words find a thing, whatever it is: in any letter case, with a suggestion after a near miss, and never
// by chance among several of one name. Those are told apart by their whole names, or else as NAME#1, NAME#2.
#pragma once
#include <functional>
#include <optional>
#include <unordered_map>

#include "userwords/words.h"
#include "widgetry/session/answer.h"

// The names alone, by their numbers.
class UI_name_index {
public:
    // "There is no KIND "word". ADVICE"
    explicit UI_name_index(std::string kind, std::string advice = "")
        : m_kind(std::move(kind)), m_advice(std::move(advice)) {}
    std::vector<std::string> all() const { return all({}); }
    [[noreturn]] void refuse(const UI_words& words, std::size_t from = 0) const { refuse_among({}, words, from); }
    // Of the longest name that the words begin with, however many things bear it; 0 for none.
    std::size_t ask_length(const UI_words& words, std::size_t from = 0) const {
        return find_longest(words, from, false).length;
    }

protected:
    struct Match {
        std::size_t number, length;
    };
    using Wanted = std::function<bool(std::size_t number)>;  // an empty one wants all
    std::vector<std::string> all(const Wanted& wanted) const;
    [[noreturn]] void refuse_among(const Wanted& wanted, const UI_words& words, std::size_t from) const;
    void add(std::string name, int rank, std::string whole);
    std::optional<Match> match(const UI_words& words, std::size_t from, bool to_the_end) const;

private:
    struct Entry {
        std::string name, whole;
        int rank;
    };
    struct Longest {
        std::vector<std::size_t> bearers;
        std::size_t length = 0;
    };
    Longest find_longest(const UI_words& words, std::size_t from, bool to_the_end) const;
    std::vector<std::size_t> ask_bearers(const std::string& name) const;
    [[noreturn]] void refuse_ambiguous(const std::vector<std::size_t>& bearers) const;
    std::vector<std::string> suggest(const Wanted& wanted, const UI_words& words, std::size_t from) const;
    std::vector<std::string> complete(const Wanted& wanted, const UI_words& words, std::size_t from) const;

    std::string m_kind, m_advice;
    std::vector<Entry> m_entries;
    std::unordered_map<std::string, std::vector<std::size_t>> m_numbers;  // by folded name
    std::size_t m_longest = 0;
};

template <class Thing> class UI_names : public UI_name_index {
public:
    using UI_name_index::UI_name_index;
    struct Found {
        Thing thing;
        std::size_t length;  // of its name, in words
    };

    // Among things of one name, the lowest rank wins. `whole` is a longer name of the thing that was added as well.
    void add(std::string name, Thing thing, int rank = 0, std::string whole = "") {
        UI_name_index::add(std::move(name), rank, std::move(whole));
        m_things.push_back(std::move(thing));
    }
    std::vector<std::string> names_of(const std::function<bool(const Thing&)>& wanted) const {
        return all([&](std::size_t number) { return wanted(m_things[number]); });
    }
    // Suggests only what is wanted; an empty function wants all.
    [[noreturn]] void refuse_among(const std::function<bool(const Thing&)>& wanted, const UI_words& words,
                                   std::size_t from) const {
        UI_name_index::refuse_among([&](std::size_t number) { return !wanted || wanted(m_things[number]); }, words,
                                    from);
    }
    // The longest name that the words begin with, from that word on.
    std::optional<Found> match(const UI_words& words, std::size_t from = 0) const {
        const auto found = UI_name_index::match(words, from, false);
        if (!found) return {};
        return Found{m_things[found->number], found->length};
    }
    Found take(const UI_words& words, std::size_t from = 0) const {  // the same, or a refusal
        if (auto found = match(words, from)) return *found;
        refuse(words, from);
    }
    // What all those words name, from that word on.
    std::optional<Thing> match_all(const UI_words& words, std::size_t from = 0) const {
        const auto found = UI_name_index::match(words, from, true);
        return found ? std::optional(m_things[found->number]) : std::nullopt;
    }
    Thing find(const UI_words& words, std::size_t from = 0) const {  // the same, or a refusal
        if (auto found = match_all(words, from)) return *std::move(found);
        refuse(words, from);
    }

private:
    std::vector<Thing> m_things;
};
