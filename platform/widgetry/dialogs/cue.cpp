#include "widgetry/dialogs/cue.h"

#include "corebase/text.h"

std::string MT_cut_cue(std::string_view cue) {
    constexpr std::size_t most_bytes = 399;
    return std::string(STR_cut(cue, most_bytes));
}

std::string qdUIbuildCue(std::string_view cue, std::string_view step) {
    return MT_cut_cue(std::string(cue) + (cue.empty() || step.empty() ? "" : " - ") + std::string(step));
}
