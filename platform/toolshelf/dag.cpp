/*
 * Collects distinct links and searches them for a loop by a depth-first walk from each object to
 * its dependants.
 */
#include "toolshelf/dag.h"

#include <algorithm>
#include <map>

void DAG_graph::add_link(tag_t first, tag_t second, int kind) {
    if (m_known.emplace(first, second, kind).second) m_links.push_back({first, second, kind});
}

std::vector<tag_t> DAG_graph::find_loop() const {
    std::map<tag_t, std::vector<tag_t>> unvisited;  // the dependants that the walk has yet to go to
    for (const Link& link : m_links) unvisited[link.second].push_back(link.first);
    std::set<tag_t> on_path;
    for (const Link& start : m_links)
        for (std::vector path{start.second}; !path.empty();) {
            on_path.insert(path.back());
            std::vector<tag_t>& ahead = unvisited[path.back()];
            if (ahead.empty()) {
                on_path.erase(path.back());
                path.pop_back();
                continue;
            }
            // The loop starts where the path meets itself: with 2 on 1, 3 on 2 and 1 on 3, the
            // path 1, 2, 3 meets 1 again and is returned whole.
            if (on_path.contains(ahead.back())) return {std::ranges::find(path, ahead.back()), path.end()};
            path.push_back(ahead.back());
            // Taking the link out means that no link is walked twice, whatever the start.
            ahead.pop_back();
        }
    return {};
}
