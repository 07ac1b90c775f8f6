// What the main menu bar offers to those who shape parts: it follows the work part's mode, and leaves out what only
// some sites ask for by an environment variable.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

constexpr int UI_MODL_history_free_state = 197;  // of the menu bar
enum UI_MODL_button_e {
    UI_MODL_edit_parameters_button = 18534,
    UI_MODL_history_button = 18757,
    UI_MODL_history_free_button = 18758,
    UI_MODL_feature_menu = 5239,  // what works on features only
};

namespace QDS::ModlUI {

QDUTILSINT_EXPORT void UpdateMenuBarInNoHistroy();  // all of it, for the work part
QDUTILSINT_EXPORT void SetNoHistoryState(tag_t part);
QDUTILSINT_EXPORT void RemoveUnwantedButtons();
QDUTILSINT_EXPORT void SetConvertFGToPMAvailability(bool available);
QDUTILSINT_EXPORT bool IsHistoryFreeAllowed();  // by the site

}  // namespace QDS::ModlUI
