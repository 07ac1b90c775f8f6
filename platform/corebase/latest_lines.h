// What a session writes down in memory must not grow for as long as it runs.
#pragma once
#include <string>
#include <vector>

namespace QDS {

constexpr std::size_t most_kept_lines = 20000;

// Drops half at once, so that a line costs the same on average. The first line then says that some are missing.
inline void keep_latest_lines(std::vector<std::string>& lines) {
    if (lines.size() <= most_kept_lines) return;
    lines.erase(lines.begin() + 1, lines.end() - most_kept_lines / 2);
    lines.front() = "# Earlier lines are no longer kept.";
}

}  // namespace QDS
