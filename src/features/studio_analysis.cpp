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
const Fallback* find_fallback(int button) {  // null for most
    const auto* found = std::ranges::find(fallbacks, button, &Fallback::button);
    return found == std::end(fallbacks) ? nullptr : found;
}

bool tell(int error) {  // answers whether to go on
    if (error) JAM_display_error_message(error);
    return !error;
}

class Visit {  // while one button runs
public:
    bool enter(int button) {
        const Fallback* fallback = find_fallback(button);
        return tell(try_to_enter(fallback && JAM_check_availability(studio) ? fallback->module : studio));
    }
    bool enter_for_companion(int button) {
        const int error = try_to_enter(studio);
        return !error || (find_fallback(button) ? enter(button) : tell(error));
    }
    void leave() const {
        if (!m_entered.empty() && JAM_ask_active_module(m_entered, true)) JAM_leave_module(m_entered);
        if (!MT_dialog_area().global_area_open) unlock_undo_button();
    }

private:
    int try_to_enter(const char* module) {
        const bool was_locked = lock_undo_button();
        if (JAM_ask_active_module(module, false)) return 0;
        const int error = JAM_enter_module(module);
        if (!error)
            m_entered = module;
        else if (!was_locked)
            unlock_undo_button();
        return error;
    }

    std::string m_entered;  // what has to be left; empty when it was active already
};

}  // namespace

void branch_to_studio_analyze(int button, void* client_data, MB_callback_info_t*) {
    if (!client_data) return;
    Visit visit;
    QDUI_enter_global_da2(
        UI_APP_event_loop, *static_cast<void (**)()>(client_data), [&] { return visit.enter(button); },
        [&] { visit.leave(); });
}

void branch_to_studio_analyze_companion(int button, void* client_data, MB_callback_info_t*) {
    Visit visit;
    if (!client_data || !visit.enter_for_companion(button)) return;
    const QDS::AtEnd left([&] { visit.leave(); });
    (*static_cast<void (**)()>(client_data))();
}
