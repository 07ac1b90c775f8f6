// Which command edits an analysis: each dialog enters its own, so that whoever shows analyses can open them.
#pragma once
#include <functional>

#include "shapeops/ao.h"

struct AnalysisEditor {
    AnalysisEditor(const char* command, std::function<bool(const QDS::AO& analysis)> edits);
};
const char* ask_analysis_editor(const QDS::AO& analysis);  // "" for none
