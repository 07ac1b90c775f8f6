#include "widgetry/gestures/text_tip.h"

namespace QDS::GIT::TextTip {

namespace {
struct Tip {
    std::string bitmap{}, title{};  // the console draws no bitmap
    std::vector<std::string> description{};
};
}  // namespace
static auto& tip = *new Tip;

void SetBitmap(const std::string& name) { tip.bitmap = name; }
void SetTitle(const std::string& title) { tip.title = title; }
void AppendDesc(const std::string& line) { tip.description.push_back(line); }
void Clear() { tip = {}; }
std::vector<std::string> AskLines() {
    std::vector<std::string> lines = tip.description;
    if (!tip.title.empty()) lines.insert(lines.begin(), tip.title);
    return lines;
}

}  // namespace QDS::GIT::TextTip
