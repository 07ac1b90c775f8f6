/*
 * Keeps what the dialog of palettes shares with the rest of the program: the registered actions
 * and the listeners for changed tabs. A caller fills its data with the init function, sets what
 * else it wants and registers it; the dialog then reads the list each time it is built. A refresh
 * goes to whoever is listening at that moment.
 */
#include "src/palettes/customize.h"

#include <algorithm>

#include "corebase/error.h"

constexpr char source[] = "palettes/customize";

// ---- Actions ----
static auto& actions() {
    // This is never destroyed, so it can be used at any time until the program ends. A list keeps
    // its elements in place, which the dialog's buttons rely on: they hold references to them.
    static auto& actions = *new std::list<PAL__customize_action_s>;
    return actions;
}
const std::list<PAL__customize_action_s>& PAL__ask_customize_actions() { return actions(); }

const PAL__customize_action_s* PAL__find_customize_action(const std::string& name) {
    const auto found = std::ranges::find(actions(), name, &PAL__customize_action_s::name);
    return found == actions().end() ? nullptr : &*found;
}

void PAL_init_customize_dialog_action_data(PAL_customize_dialog_action_data_s* data, const char* name,
                                           void (*activate_cb)(const char* name)) {
    if (!ERROR_check(data, source, "cust_action_data != NULL") || !ERROR_check(name, source, "name != NULL") ||
        !ERROR_check(activate_cb, source, "activate_cb != NULL"))
        return;
    *data = {.name = name, .activate_cb = activate_cb, .pal_init = PAL__INIT};
}

bool PAL_register_customize_dialog_action(const PAL_customize_dialog_action_data_s* data) {
    if (!ERROR_check(data, source, "cust_action_data != NULL") ||
        !ERROR_check(data->pal_init == PAL__INIT, source, "cust_action_data->pal_init == PAL__INIT") ||
        !ERROR_check(!PAL__find_customize_action(data->name), source, "cust_action == NULL"))
        return false;
    // Texts are copied, so the caller's may go afterwards. A missing label becomes the name.
    actions().push_back({data->name, data->label ? data->label : data->name, data->bitmap ? data->bitmap : "blank",
                         data->section, data->available_cb, data->sensitive_cb, data->activate_cb});
    return true;
}

// ---- The dialog ----
QDS::Listeners<std::function<void(PAL__window_info_s* window)>>& PAL__tabs_changed() {
    static auto& listeners = *new QDS::Listeners<std::function<void(PAL__window_info_s * window)>>;
    return listeners;
}
void PAL__refresh_customize_dialog(PAL__window_info_s* window) {
    if (!window || !window->is_dialog) PAL__tabs_changed().tell(window);
}
