// A directed graph of objects, to find out whether it is as free of loops as it should be.
#pragma once
#include <set>
#include <tuple>
#include <vector>

#include "corebase/archive.h"

class DAG_graph {
public:
    struct Link {
        tag_t first, second;  // the first depends on the second
        int kind;             // the caller's
    };
    void add_link(tag_t first, tag_t second, int kind);         // each once
    const std::vector<Link>& links() const { return m_links; }  // in the order of their coming
    std::vector<tag_t> find_loop() const;                       // each depends on the one before it; empty without one

private:
    std::vector<Link> m_links;
    std::set<std::tuple<tag_t, tag_t, int>> m_known;
};
