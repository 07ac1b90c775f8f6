/*
 * Fits the main menu bar to the part's history mode and to environment variables.
 * SetNoHistoryState switches menus, buttons, toggles and a menu state between the two modes, while
 * RemoveUnwantedButtons takes away what the environment hasn't asked for. UpdateMenuBarInNoHistroy
 * runs both for the work part, in that order. The first leaves everything alone when the part is
 * absent or partially loaded; the second runs regardless.
 */
#include "qdutilsint/modeling/menu_bar.h"

#include "corebase/env.h"
#include "corebase/rdebug.h"
#include "modelstore/history_free.h"
#include "modelstore/part.h"
#include "modelstore/part_file.h"
#include "toolshelf/ap.h"
#include "widgetry/menus/mb.h"
#include "widgetry/windows/window_title.h"

using QDS::System::EnvironmentVariable;

namespace QDS::ModlUI {

// ---- With a history, or without ----
// 18773, 18750 and 18751 change bodies that have none.
static constexpr int history_menus[] = {UI_MODL_feature_menu, 10242};
static constexpr int history_free_buttons[] = {18773, 18750, 18751};

// An empty application name leaves the title as it is, whereas a missing label is replaced by
// empty text.
static void renew_title(tag_t part) {
    const std::string application = AP_ask_application_name();
    if (application.empty()) return;
    const char* label = MB_ask_popup_label(MB_ask_main_menubar(), MB_ask_button_id_by_name(application));
    MT_set_qd_title(label ? label : "", part);
}

bool IsHistoryFreeAllowed() {
    static const EnvironmentVariable variable("QDII_HISTORY_FREE");
    return variable.IsEnabled();
}

void SetNoHistoryState(tag_t part) {
    // The menu bar then keeps the look it had for the part before.
    if (!TAG_ask<PART_part>(part) || PART_is_partially_loaded(part)) return;
    MB_menubar_s* menubar = MB_ask_main_menubar();
    const bool history_free = PART_is_history_free(part);
    // The two groups are opposites: whatever works on a history goes off exactly when the buttons
    // for bodies without one come on.
    for (const int menu : history_menus) MB_set_availability(menubar, menu, !history_free);
    MB_set_button_availability(menubar, UI_MODL_edit_parameters_button, !history_free);
    for (const int button : history_free_buttons) MB_set_button_availability(menubar, button, history_free);

    const bool may_choose = history_free || IsHistoryFreeAllowed();
    // Both choice buttons become available for a part without history, and unavailable for one
    // with history if the mode isn't allowed. In the remaining case, a part with history where the
    // mode is allowed, their availability is left untouched and only the toggles are set.
    if (history_free || !may_choose)
        for (const int button : {UI_MODL_history_button, UI_MODL_history_free_button})
            MB_set_button_availability(menubar, button, may_choose);
    if (may_choose) {
        MB_set_toggle_state(menubar, UI_MODL_history_free_button, history_free);
        MB_set_toggle_state(menubar, UI_MODL_history_button, !history_free);
    }

    // Calls that change nothing stop here, so the state isn't entered twice and the title isn't
    // rebuilt.
    if (smUIinState(menubar, UI_MODL_history_free_state) == history_free) return;
    (history_free ? smUIenterState : smUIexitState)(menubar, UI_MODL_history_free_state);
    // The title comes from a label of the menu bar, so it is read only after the state has
    // switched.
    renew_title(part);
}

// ---- What only some sites ask for ----
static void set_available(std::initializer_list<int> buttons, bool available) {
    for (const int button : buttons) MB_set_button_availability(MB_ask_main_menubar(), button, available);
}
static bool is_enabled(const char* variable) { return EnvironmentVariable(variable).IsEnabled(); }

// Features of sheet metal that newer ones have replaced.
static void set_retired_features() {
    // Being set is enough; the value doesn't count.
    const bool shown = EnvironmentVariable("QDII_SMD_SHOW_RETIRED_FEATURES").IsSet();
    // These two are only ever taken away here, while the longer list below is switched both ways.
    if (!shown) set_available({18683, 18447}, false);
    set_available({18684, 18685, 18688, 18689, 18690, 18691, 18692, 18697, 18700, 18701, 18696,
                   18703, 18704, 18705, 18706, 18686, 18687, 18693, 18694, 18695, 18698, 18699},
                  shown);
    // This and the next line must follow the long list, which has just set the same buttons. With
    // retired features shown but this variable missing, 18695 is first made available and then
    // withdrawn.
    set_available({18695}, shown && ENV_translate_variable("QDII_SMD_SMJOGGLE_DEMO"));
    set_available({18704, 18705, 18693}, shown && ENV_translate_variable("QDII_SHOW_ALL_SMD_FEATURES"));
}

// The caller can withhold the button, but can't offer it without the variable.
void SetConvertFGToPMAvailability(bool available) {
    set_available({18504}, available && is_enabled("ORVANE_ALLOW_FG_PMOD_CONVERSION"));
}

void RemoveUnwantedButtons() {
    constexpr int synchronous_state = 375, other_application = 1;
    MB_menubar_s* menubar = MB_ask_main_menubar();
    const tag_t part = CONTEXT_ask_work_part();
    set_retired_features();
    MB_set_availability(menubar, 3085, !AP_is_type(part, other_application));
    if (EnvironmentVariable("QDII_SYNC_MODELING_ORVANE7").HasValueNoCase("1"))
        smUIenterState(menubar, synchronous_state);

    // Without its variable a button is only taken away: whoever offers it otherwise has a say, too.
    if (!EnvironmentVariable("QDII_DMX_ORVANE502").HasValueNoCase("502")) set_available({18487}, false);
    const bool legacy_instances = is_enabled("ORVANE_SHOW_LEGACY_INSTANCE_FEATURE");
    if (!legacy_instances) set_available({18528}, false);
    // Counterpart of 18528: it is available exactly when the legacy variable is not enabled.
    set_available({18772}, !legacy_instances);
    if (!is_enabled("ORVANE_SHOW_LEGACY_MIRROR_FEATURE")) set_available({18724}, false);
    if (!is_enabled("ORVANE_SHOW_LEGACY_TRIM_AND_EXTEND")) set_available({18583}, false);
    set_available({18766}, true);
    if (!EnvironmentVariable("ORVANE_KORVEL_EXTRAS").HasValue("FixUndercuts"))
        MB_hide_and_set_unavailable(menubar, 18671);
    // Passing true leaves the decision to the environment variable.
    SetConvertFGToPMAvailability(true);
    set_available({3132}, RDEBUG_ask_flag("QDII_Sketch_On_Face", 1) == 1);
    // SetNoHistoryState does the same, but not for a partially loaded part, and this function can
    // also be called without it.
    if (!IsHistoryFreeAllowed() && !PART_is_history_free(part))
        set_available({UI_MODL_history_button, UI_MODL_history_free_button}, false);
    if (!EnvironmentVariable("ORVANE_ENABLE_SOFT_BLEND").HasValueNoCase("24t"))
        MB_hide_and_set_unavailable(menubar, 18557);
    if (!is_enabled("ORVANE_ENABLE_FILLET_SHEET")) MB_hide_and_set_unavailable(menubar, 18548);
}

void UpdateMenuBarInNoHistroy() {
    SetNoHistoryState(CONTEXT_ask_work_part());
    RemoveUnwantedButtons();
}

}  // namespace QDS::ModlUI
