// Cues: what the prompt area says.
#pragma once
#include <string>
#include <string_view>

constexpr std::size_t MT_most_cue_bytes = 399;
std::string MT_cut_cue(std::string_view cue, std::size_t most_bytes = MT_most_cue_bytes);  // between two characters
std::string qdUIbuildCue(std::string_view cue, std::string_view step);  // "Centre of the hole - Select existing point"
