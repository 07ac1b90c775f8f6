#include "widgetry/cue.h"

std::string MT_cut_cue(std::string_view cue, std::size_t most_bytes) {
    constexpr unsigned char top_bits = 0xC0, of_continuation = 0x80;
    if (cue.size() <= most_bytes) return std::string(cue);
    while (most_bytes > 0 && (cue[most_bytes] & top_bits) == of_continuation) --most_bytes;
    return std::string(cue.substr(0, most_bytes));
}

std::string qdUIbuildCue(std::string_view cue, std::string_view step) {
    return MT_cut_cue(std::string(cue) + (cue.empty() || step.empty() ? "" : " - ") + std::string(step));
}
