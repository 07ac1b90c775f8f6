/*
 * Keeps a list of commands, each with a test, and names the first whose test accepts an analysis.
 * Where two would accept, the one entered earlier wins.
 */
#include "application/analysis/editors.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {
struct Editor {
    const char* command;
    std::function<bool(const QDS::AO& analysis)> edits;
};
std::vector<Editor>& ask_editors() {
    // Made on first use, so constructors of static objects in other files can enter themselves in
    // whatever order they run. It is never deleted.
    static auto& editors = *new std::vector<Editor>;
    return editors;
}
}  // namespace

AnalysisEditor::AnalysisEditor(const char* command, std::function<bool(const QDS::AO& analysis)> edits) {
    ask_editors().push_back({command, std::move(edits)});
}

const char* ask_analysis_editor(const QDS::AO& analysis) {
    const auto& editors = ask_editors();
    const auto found = std::ranges::find_if(editors, [&](const Editor& editor) { return editor.edits(analysis); });
    return found == editors.end() ? "" : found->command;
}
