// What can be done with an entry of a window.
#pragma once
#include <functional>
#include <optional>

#include "src/palettes/window.h"

// Does what it stands for, as its class says. The window may be gone afterwards.
void PAL__apply_entry(PAL__window_info_s* window, XERCES_DOM_node* entry);
void PAL__pin_entry(PAL__window_info_s* window, XERCES_DOM_node* entry, int pin_state);  // tells the window's pin_cb

// Tells the window's owner of what is being done. He may refuse, and may close the window, which then is null, also
// where he opens the palette again. He may take his time, too: nobody holds the palette meanwhile.
bool PAL__owner_agrees(PAL__window_info_s** window, PAL_edit_action_e action, int phase, XERCES_DOM_node* entry);
// Stores the palette with its new entry, and with what other sessions have changed since that was put there.
void PAL__keep_new_entry(PAL__window_info_s* window, XERCES_DOM_node* entry);

// For those who apply or drop it: `use` gets a copy of its data, in the folder from which file names start there. Where
// it answers 1, that is kept in the history. The target is that of a drop, in the user's words; a drop is also kept
// when it raises an error.
using PAL__use_t = std::function<int(XERCES_DOM_node* data)>;
int PAL__use_entry(PAL__window_info_s* window, XERCES_DOM_node* entry, const std::optional<std::string>& target,
                   const PAL__use_t& use);
