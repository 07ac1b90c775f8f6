// Cues: what the prompt area says.
#pragma once
#include <string>
#include <string_view>

std::string MT_cut_cue(std::string_view cue);                           // to what the area holds
std::string qdUIbuildCue(std::string_view cue, std::string_view step);  // "Centre of the hole - Select existing point"
