#include "qdutilsint/links/ui_dc.h"

#include "corebase/env.h"
#include "featurecore/frec.h"
#include "modelstore/update_lock.h"
#include "prefstore/pman.h"
#include "qdutilsint/links/ui_extract_engine.h"
#include "qdutilsint/links/ui_plexa_copy.h"
#include "scriptrec/jam.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/menus/mb.h"
#include "widgetry/selection/sel.h"
#include "widgetry/session/special_modes.h"
#include "widgetry/windows/frame.h"

namespace {

struct Client {
    QDUI_selection_s* selection;
    void* owner;
    int flags;
    tag_t feature;
    UI_DC_callback_t callback;
    bool locks_update;
};
std::optional<Client> client;  // while the button is enabled
bool busy = false, special_pending = false;

class Recording {  // of what the copy dialog makes
public:
    Recording() {
        busy = true;
        UI_EXTRACT__set_output_recorder(&feature, &object);
    }
    ~Recording() {
        UI_EXTRACT__set_output_recorder(nullptr, nullptr);
        busy = special_pending = false;
    }
    Recording(const Recording&) = delete;
    FEATURE_RECORD* feature = nullptr;
    tag_t object = NULL_TAG;
};

}  // namespace

static bool is_allowed() {
    static const QDS::System::EnvironmentVariable variable("QDII_DESIGN_IN_CONTEXT");
    static const bool by_environment = variable.IsSet() && !variable.HasValue("0");
    static const int preference = PMAN_ask_int("Assemblies_AllowInterPart");
    return by_environment && (preference == 1 || preference == 2);
}

static void serve(std::optional<Client> next) {
    static const int toolbar = MT_show_toolbar("design_in_context.tbr", false);
    client = next;
    busy = special_pending = false;
    UI_EXTRACT__set_output_recorder(nullptr, nullptr);
    MT_set_toolbar_available(toolbar, next.has_value());
    MT_set_toolbar_vis(toolbar, next.has_value());
}

void ui_dc_enable(QDUI_selection_s* selection, void* owner, int flags, FEATURE_RECORD* feature,
                  UI_DC_callback_t callback, bool lock_update) {
    if (!is_allowed()) return MB_hide_and_set_unavailable(MB_ask_main_menubar(), UI_DC_button);
    serve(Client{selection, owner, flags, OM_ask_object_tag(feature), callback, lock_update});
    MB_show_and_set_available(MB_ask_main_menubar(), UI_DC_button);
}

void UI_DC_enable_with_auto_submit(QDUI_selection_s* selection, void* owner, int flags, FEATURE_RECORD* feature,
                                   bool lock_update) {
    ui_dc_enable(selection, owner, flags, feature, nullptr, lock_update);
}

void UI_DC_disable() {
    if (!client) return;
    MB_main_set_availability(UI_DC_button, false);
    serve(std::nullopt);
}

void UI_DC_handle_special(int value) {
    if (busy && !std::exchange(special_pending, true)) return;  // that is the button's own dialog
    MB_main_set_availability(UI_DC_button, value != 1);
}

// ---- The button ----
static std::pair<FEATURE_RECORD*, tag_t> let_user_link(const Client& served) {
    const QDUI_extra_special special;
    std::optional<UPDATE_locked> lock;
    if (served.locks_update) lock.emplace();
    const Recording recording;
    const int response = UI_PLEXA_copy_geometry_to_work_part(served.flags);
    if (response != MT_OK && response != MT_BACK && response != MT_APPLY) return {};
    if (!TAG_ask_pointer_of_tag(recording.object)) return {};  // "No to All" has taken it back
    return {recording.feature, recording.object};
}

// Past the selection's filters, which were meant for the user's picks.
static void submit(QDUI_selection_s* selection, void* owner, tag_t object) {
    SEL_selected_object_s entry = SEL_make_selected_object(object);
    entry.client = reinterpret_cast<long>(owner);
    SEL_add_to_list(&selection->selected, &entry);
    selection->picked = {entry};
    selection->deselected.clear();
    selection->gesture = {.code = SEL_SELECTED, .object = entry};
    DSS_HILT_highlight_object(object);
    QDUI_DIALOG_PICK_CB_s pick{SEL_pick_reason, selection};
    if (const SEL_callback_t callback = selection->callback) callback(SEL_ask_receiver().dialog.get(), &pick);
}

void UI_DC_create_linked_geometry() {
    if (!client || busy) return;
    const Client served = *client;
    const auto [link, object] = let_user_link(served);
    if (!link) return;
    if (auto* feature = TAG_ask<FEATURE_RECORD>(served.feature)) JAM_log_failure(FREC_reorder(link, feature, false));
    if (served.selection)
        submit(served.selection, served.owner, object);
    else if (served.callback)
        served.callback(served.owner, object);
}
