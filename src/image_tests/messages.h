// What the sequences report, as GAT_OUTPUT wants it.
#pragma once
#include <string_view>

namespace QDS::image_tests {

void say(std::string_view message);
void warn(std::string_view message);  // on the standard output, whatever is wanted

}  // namespace QDS::image_tests
