// What hangs on objects that are cut: points, measures, parameter tables, what other applications keep about them, and
// links, measures and formulas of other parts. It stays behind, out of date, and where the objects come back it hangs
// on those that are pasted for them.
#pragma once
#include <map>
#include <vector>

#include "modelstore/stub.h"

// Also after its part was saved and opened again; null without it.
PART_member* CLIP_find_member(const PART_part& part, const PART_identity& identity);

class CLIP_followers {
public:
    CLIP_followers() = default;
    explicit CLIP_followers(const std::vector<tag_t>& going);  // while they are there
    // By what has gone, what has come for it in that part. 0, or an error code.
    [[nodiscard]] int restore(tag_t part, std::map<tag_t, tag_t> successors);
    bool follow(const PART_stub* lost) const { return m_stubs.contains(lost->tag()); }

private:
    void note(tag_t object);
    void note_elsewhere(tag_t object, tag_t gone);  // by which it was known, or is itself
    void restore_tables(const PART_part& part, const std::map<tag_t, tag_t>& successors) const;
    void restore_user_defined(const PART_part& part, const std::map<tag_t, tag_t>& successors) const;
    void restore_links(const std::map<tag_t, tag_t>& successors) const;
    void restore_formulas(const std::map<tag_t, tag_t>& successors) const;

    std::map<tag_t, std::vector<tag_t>> m_collectors;  // with their members, which they forget
    struct Table {
        PART_identity identity;
        std::vector<tag_t> expressions;  // of its rows
    };
    std::map<tag_t, Table> m_tables;
    std::multimap<tag_t, PART_identity> m_user_defined;  // objects, with those that link to them
    std::map<tag_t, std::string> m_names;                // of the expressions
    std::map<tag_t, tag_t> m_stubs;                      // by which other parts know an object, with that
    struct Occurrence {
        tag_t component, shown;
    };
    std::map<tag_t, Occurrence> m_occurrences;  // which go with the objects
};
