// A few words beside the pointer about what it is over. They go when it moves on.
#pragma once
#include <string>
#include <vector>

namespace QDS::GIT::TextTip {

void SetBitmap(const std::string& name);
void SetTitle(const std::string& title);
void AppendDesc(const std::string& line);
void Clear();
std::vector<std::string> AskLines();  // the title first

}  // namespace QDS::GIT::TextTip
