/*
 * Holds one function that plays palette events and one that records them, each replaced by the
 * latest registration, along with a flag that reads true for as long as a MACRO_playback lives.
 */
#include "widgetry/palettes/palette_macro.h"

#include <utility>

static MACRO_palette_handler_t palette_handler = nullptr;
static bool is_playing = false;

void MACRO_pal_register_macro_handler(MACRO_palette_handler_t handler) { palette_handler = handler; }
bool MACRO_isPlayback() { return is_playing; }

// Keeps the former value, so that a playback within another doesn't end the outer one.
MACRO_playback::MACRO_playback() : m_before(std::exchange(is_playing, true)) {}
MACRO_playback::~MACRO_playback() { is_playing = m_before; }

bool MACRO_play_palette_event(const MACRO_palette_event_s& event) {
    const MACRO_playback playback;
    // Without a handler the answer is false, as for an unknown entry.
    return palette_handler && palette_handler(event);
}

// ---- Recording ----
static void (*palette_recorder)(const MACRO_palette_event_s& event) = nullptr;

void MACRO_set_palette_recorder(void (*recorder)(const MACRO_palette_event_s& event)) { palette_recorder = recorder; }
void MACRO_record_palette_event(const MACRO_palette_event_s& event) {
    if (palette_recorder) palette_recorder(event);
}
