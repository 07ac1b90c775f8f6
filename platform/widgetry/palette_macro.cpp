#include "widgetry/palette_macro.h"

#include <utility>

static MACRO_palette_handler_t palette_handler = nullptr;
static bool is_playing = false;

void MACRO_pal_register_macro_handler(MACRO_palette_handler_t handler) { palette_handler = handler; }
bool MACRO_isPlayback() { return is_playing; }

void MACRO_play_palette_event(const MACRO_palette_event_s& event) {
    struct Playing {
        const bool before = std::exchange(is_playing, true);
        ~Playing() { is_playing = before; }
    } const playing;
    if (palette_handler) palette_handler(event);
}
