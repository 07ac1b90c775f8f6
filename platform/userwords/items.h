// The items of dialogs, as the user names them.
#pragma once
#include <optional>

#include "userwords/names.h"
#include "userwords/user.h"

inline constexpr const char* UI_nav_labels[] = {"OK", "Apply", "Back", "Cancel"};

// Those that suit. Of one name, the front dialog's comes first, and one that can be used before one that can't.
UI_names<UI_spot> UI_name_items(const UI_dialogs& dialogs, bool (*suits)(const MT_item_s&), const std::string& kind);
std::vector<UI_choice> UI_choices_in_sight(const MT_item_s& item);  // for what happens at every step

// The row of a list that goes by these words: by its text, or by its number, as in "row 3".
std::optional<int> UI_match_row(const MT_item_s& list, const UI_words& words);

void UI_need_sensitive(const UI_spot& spot);  // or refuses

// For a name that isn't found: what usually helps. Of a message, it says that this has to be answered first.
std::string UI_advise(const UI_dialogs& dialogs, const std::string& usual);
