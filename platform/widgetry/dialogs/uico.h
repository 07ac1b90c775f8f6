// The dialog in which the user chooses a colour of the palette.
#pragma once
#include <optional>

std::optional<int> UICO_create_color_cube_dialog(int preset);  // none after Cancel, or when none was chosen
