// Buttons that run inside the studio analysis, an application of its own.
#include <algorithm>
#include <string>

#include "corebase/scope.h"
#include "qdutilsint/features/modelling_utilities.h"
#include "scriptrec/application_module.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/session/evt.h"
#include "widgetry/session/interlocks.h"

namespace {

constexpr char studio[] = "studio_analyze";

struct Fallback {
    int button;
    const char* module;  // where the studio analysis is missing
};
constexpr Fallback fallbacks[] = {{10325, "cam_base"}, {10360, "gateway"}};
const Fallback* fallback = nullptr;  // of the running button: the dialog area hands on no data
std::string entered;                 // the module that has to be left; empty when it was active already

void find_fallback(int button) {
    const auto* found = std::ranges::find(fallbacks, button, &Fallback::button);
    fallback = found == std::end(fallbacks) ? nullptr : found;
}

int try_to_enter(const char* module) {
    const bool was_locked = lock_undo_button();
    entered.clear();
    if (JAM_ask_active_module(module, false)) return 0;
    const int error = JAM_enter_module(module);
    if (!error)
        entered = module;
    else if (!was_locked)
        unlock_undo_button();
    return error;
}

int tell(int error) {  // answers whether to go on
    if (error) JAM_display_error_message(error);
    return !error;
}
int enter() { return tell(try_to_enter(studio)); }
int enter_by_button() {
    const bool falls_back = fallback && JAM_check_availability(studio);
    return tell(try_to_enter(falls_back ? fallback->module : studio));
}
int enter_for_companion(int button) {
    const int error = try_to_enter(studio);
    if (!error) return 1;
    find_fallback(button);
    return fallback ? enter_by_button() : tell(error);
}

void leave() {
    if (!entered.empty() && JAM_ask_active_module(entered, true)) JAM_leave_module(entered);
    entered.clear();
    if (!MT_dialog_area().global_area_open) unlock_undo_button();
}

}  // namespace

void branch_to_studio_analyze(int button, void* client_data, MB_callback_info_t*) {
    if (!client_data) return;
    find_fallback(button);
    QDUI_enter_global_da2(UI_APP_event_loop, *static_cast<void (**)()>(client_data), fallback ? enter_by_button : enter,
                          leave);
}

void branch_to_studio_analyze_companion(int button, void* client_data, MB_callback_info_t*) {
    if (!client_data || !enter_for_companion(button)) return;
    const QDS::AtEnd left(leave);
    (*static_cast<void (**)()>(client_data))();
}
