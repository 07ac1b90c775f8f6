#include "rasterdrive/cgp_info.h"

void CGP_output_graphics_info(int, const std::function<void(std::string_view)>& add_line) {
    add_line("Pictures are painted in memory; no graphics device is used.");
}
