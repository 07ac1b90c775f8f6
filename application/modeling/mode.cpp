// Modelling with a history or without, and what hangs on it in the menus.
#include "application/modeling/mode.h"

#include "application/command.h"
#include "application/start.h"
#include "corebase/env.h"
#include "modelstore/duc.h"
#include "modelstore/history_free.h"
#include "modelstore/part.h"
#include "occtree/occ.h"
#include "qdutilsint/modeling/menu_bar.h"
#include "qdutilsint/modeling/mod_file.h"
#include "qdutilsint/modeling/preferences.h"
#include "undoledger/undo.h"
#include "userwords/user.h"
#include "widgetry/menus/mb.h"
#include "widgetry/menus/mb_state.h"
#include "widgetry/session/evt.h"

// Switches the work part between its two modelling modes and keeps the menus in step with it. Two
// commands, both built by choose, call this function. Other code can change the mode or the work
// part too, so the session step registers follow_work_part for events, and that compares the
// present state with the one last shown. Stopping the step removes the callback by the number that
// start stored.
void set_history_free(bool on) {
    UNDO_change change(on ? "History-Free Mode" : "History Mode");
    PART_set_history_free(CONTEXT_ask_work_part(), on);
    change.keep();
}

static Command_s choose(bool history_free, const std::string& name, const std::string& help) {
    const auto obstacle = [history_free]() -> std::string {
        const tag_t part = CONTEXT_ask_work_part();
        // Without a work part the first test fails, and needs_work_part gives the reason instead.
        return part && PART_is_history_free(part) == history_free ? "The part is in that mode already."
                                                                  : needs_work_part();
    };
    // The name is captured by value because the command runs long after choose has returned and
    // its reference has ended.
    const auto run = [history_free, name] {
        set_history_free(history_free);
        UI_print(PART_name_for_display(CONTEXT_ask_work_part()) + " is in " + name + ".");
    };
    return {.name = name,
            .menu = "Edit",
            .help = help,
            .obstacle = obstacle,
            .run = run,
            .id = history_free ? UI_MODL_history_free_button : UI_MODL_history_button};
}
static const Command commands[] = {
    Command(choose(false, "History Mode", "Lets you change the features that the part is built of.")),
    Command(choose(true, "History-Free Mode", "Leaves the features alone: only what they have made can change."))};

static bool is_displayed(tag_t part) {
    const tag_t root = CONTEXT_ask_root_part();
    const std::vector<tag_t> components = OCC_ask_occs_of_part_in_assy(part, root);  // suppressed ones last
    // As suppressed occurrences come last, a suppressed first one means that no other is visible.
    // One visible and one suppressed occurrence therefore count as displayed.
    return part == root || (!components.empty() && !OCC_is_part_occ_or_parent_suppressed(components.front()));
}
static bool is_geometry_delayed() {
    return std::ranges::any_of(DUC_ask_waiting_parts(),
                               [](tag_t part) { return part == CONTEXT_ask_work_part() || is_displayed(part); });
}

// Undo and other commands may change what these stand for.
static void follow_work_part() {
    static std::pair<tag_t, bool> shown;
    const tag_t part = CONTEXT_ask_work_part();
    const std::pair now{part, PART_is_history_free(part)};
    // The exchange stores the new pair and hands back the old one, so the menu bar is updated once
    // for a change and not at each event. The delay flag below is set at each call, since it can
    // change while the part and its mode stay the same.
    if (std::exchange(shown, now) != now) QDS::ModlUI::UpdateMenuBarInNoHistroy();
    (is_geometry_delayed() ? mod_file_set : mod_file_clear)(MOD_FILE_delayed);
}

static int watcher = 0;
static void start() {
    // This is a default: a value that the environment already has is left alone.
    if (!ENV_translate_variable("QDII_HISTORY_FREE")) ENV_set_variable("QDII_HISTORY_FREE", "1");
    MB_register_menu(UI_MODL_feature_menu, "Edit > Feature");
    for (const int id : {UI_MODL_feature_menu, UI_MODL_edit_parameters_button})
        MB_explain(id, "The part is in History-Free Mode; \"History Mode\" ends that.");
    mod_file_init();
    MODL_UI_PREFS__init_internal();
    watcher = EVT_add_event_cb(follow_work_part);
}
static const SessionStep step{{.name = "modeling", .start = start, .stop = [] { EVT_remove_event_cb(watcher); }}};
