// What the graphics are drawn with, for reports.
#pragma once
#include <functional>
#include <string_view>

constexpr int CGP_brief_info = 1;
void CGP_output_graphics_info(int mode, const std::function<void(std::string_view)>& add_line);
