// What hangs on objects that are cut: points, measures, parameter tables, and links, measures and formulas of other
// parts. It stays behind, out of date, and where the objects come back it hangs on those that are pasted for them.
#pragma once
#include <map>
#include <vector>

#include "corebase/om.h"

class CLIP_followers {
public:
    CLIP_followers() = default;
    explicit CLIP_followers(const std::vector<tag_t>& going);  // while they are there
    // By what has gone, what has come for it in that part. 0, or an error code.
    [[nodiscard]] int restore(tag_t part, std::map<tag_t, tag_t> successors) const;

private:
    void note(tag_t object);
    void restore_tables(const std::map<tag_t, tag_t>& successors) const;
    void restore_links(const std::map<tag_t, tag_t>& successors) const;
    void restore_formulas(const std::map<tag_t, tag_t>& successors) const;

    std::map<tag_t, std::vector<tag_t>> m_collectors;  // with their members, which they forget
    std::map<tag_t, std::vector<tag_t>> m_tables;      // with the expressions of their rows
    std::map<tag_t, tag_t> m_stubs;                    // by which other parts know an object, with that
    struct Occurrence {
        tag_t component, shown;
    };
    std::map<tag_t, Occurrence> m_occurrences;  // which go with the objects
};
