// What macros do with the entries of palettes.
#pragma once
#include <string>

struct MACRO_palette_event_s {
    std::string url;       // the palette's address, "#" and the entry's id
    std::string target{};  // where it was dropped, in the user's words: "to Extrude(3) top"; empty: it was applied
};
using MACRO_palette_handler_t = bool (*)(const MACRO_palette_event_s& event);  // false: there is no such entry

void MACRO_pal_register_macro_handler(MACRO_palette_handler_t handler);  // the latest one counts
bool MACRO_play_palette_event(const MACRO_palette_event_s& event);       // of an entry that was applied

bool MACRO_isPlayback();  // such an event is being played, as long as one of these lives
class MACRO_playback {
public:
    MACRO_playback();
    ~MACRO_playback();
    MACRO_playback(const MACRO_playback&) = delete;

private:
    const bool m_before;
};

void MACRO_record_palette_event(const MACRO_palette_event_s& event);  // an entry is used
void MACRO_set_palette_recorder(void (*recorder)(const MACRO_palette_event_s& event));
