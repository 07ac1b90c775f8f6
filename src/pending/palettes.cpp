#include "src/pending/palettes.h"

#include <algorithm>

#include "src/pending/pending.h"

void PAL__open_palette_command() { pending(); }
bool PAL__is_pending(std::string_view command) {
    static constexpr std::string_view commands[] = {"PAL_MD_OPEN", "PAL_MD_SAVE_AS", "PAL_MD_PROPERTIES",
                                                    "PAL_MD_EDIT"};
    return std::ranges::count(commands, command);
}
bool HIST_PAL_activate_history_palette() { return pending(false); }
bool ROLE_PAL_activate_roles_palette() { return pending(false); }
void HIST_PAL_record_entry(const XERCES_DOM_node*, const std::string&) { pending(); }
