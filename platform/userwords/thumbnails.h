// Thumbnail lists, and the tabs of the palettes' panel, as the user names them.
#pragma once
#include "userwords/menus.h"
#include "userwords/names.h"
#include "userwords/screen.h"
#include "widgetry/palettes/thumbnail_user.h"

std::vector<UI_line> UI_describe_thumbnails(TNL_thumbnail_list_s* list);  // those in sight

struct UI_thumbnail {
    TNL_thumbnail_list_s* list = nullptr;
    TNL_place_s place{};
};
// The entries that no filter hides, and the lists themselves, for the empty space below.
UI_names<UI_thumbnail> UI_name_thumbnails(const UI_dialogs& dialogs);
// The thumbnail that the words begin with. Of one name, other things go first: a thumbnail can still be reached as
// "PALETTE > ENTRY".
std::optional<UI_names<UI_thumbnail>::Found> UI_match_thumbnail(const UI_dialogs& dialogs, const UI_words& words,
                                                                const UI_name_index& others);
void UI_need_sensitive(const UI_thumbnail& thumbnail);  // or refuses

// These are false where the words name no thumbnail. The last takes an entry of the menu, too.
bool UI_open_thumbnail(const UI_dialogs& dialogs, const UI_words& words);
bool UI_tip_thumbnail(const UI_dialogs& dialogs, const UI_words& words);
bool UI_popup_thumbnail(const UI_dialogs& dialogs, const UI_words& words, const UI_name_index& others);
// For Tab: the menu of the thumbnail that the words begin with, if there is one, and the length of its name.
void UI_look_into_menu(const UI_dialogs& dialogs, const UI_words& words,
                       const std::function<void(std::size_t length, const UI_menu& menu)>& look);
std::vector<std::string> UI_offer_thumbnail_lists(const UI_dialogs& dialogs);
bool UI_scroll_thumbnails(const UI_dialogs& dialogs, const UI_words& words);
