/*
 * Sets up the modeling preferences at the start, keeps them in step when another root part is
 * displayed, and helps dialogs with their text and radio items. The start function registers one
 * listener, passes customer defaults to the session's options, hands on the rebuild limits and
 * registers callbacks that decide whether preferences are visible. The listener hands on the
 * rebuild limits again after each change of root part.
 */
#include "qdutilsint/modeling/preferences.h"

#include <algorithm>

#include "corebase/raise_if.h"
#include "defaultset/defaults.h"
#include "featureops/modl_prefs.h"
#include "modelstore/history_free.h"
#include "modelstore/unmodified.h"
#include "prefstore/pman.h"
#include "qdutilsint/modeling/menu_bar.h"
#include "scriptrec/modeling.h"
#include "widgetry/dialogs/mt_change.h"
#include "widgetry/dialogs/mt_text.h"

using namespace QDS;
using OrvaneOpen::SessionModeling;

static void pass_rebuild_limits() {
    modl_prefs_rebuild_set_max_degree(PMAN_ask_int("Model_Rebuild_Maximum_Degree"));
    modl_prefs_rebuild_set_max_segments(PMAN_ask_int("Model_Rebuild_Maximum_Segment"));
}

// ---- When another part is displayed ----
namespace {
class ModelingPreferencesContextEventListener final : public Part::Context::IContextEventListener {
public:
    void OnActiveContextEvent(const Part::Context::ActiveContextEvent* event) override {
        const tag_t part = event->GetNew().root_part;
        // Acts only after the change is complete, and not when the last part has gone and no root
        // part follows.
        if (!event->IsRootPartChangeEvent() || !event->IsPostNotificationEvent() || !part) return;
        ask_resolution(part);
        pass_rebuild_limits();
    }
    const char* GetContextEventListenerName() override {
        return "Modeling Preferences context event listener in modl_ui_internal.c";
    }

private:
    static void ask_resolution(tag_t part) try {
        const PART_unmodified reading(part);  // which may fill in what the part lacks
        // The number itself is not used: the query is made for its effect on the part, and the
        // object above has to live until it is done.
        int resolution;
        ERROR_raise_if(MODELING_ask_anim_grid_resolution(&resolution));
    } catch (...) { ERROR_rethrow_severe("modl_ui_internal"); }
};
}  // namespace

// ---- At the start ----
static void take_customer_default(const char* name, const OrvaneOpen::Switch& option) {
    int value = 0;
    const int answer = cdUIgetDefault(name, CD_integer, 0, &value);
    // An answer of -1 is accepted like a found default, with value starting out as 0. After other
    // answers the option keeps its setting.
    if (answer != CD_found && answer != -1) return;
    // Only a value of exactly 1 switches the option on. A failure is printed and the start goes
    // on.
    if (const int error = option.Set.journalled(value == 1))
        ERROR_lprintf("%s: %s\n", name, ERROR_decode(error).c_str());
}

void MODL_UI_PREFS__init_internal() {
    constexpr int level = 2;
    // Static, so that a repeated call doesn't add a second listener.
    static ModelingPreferencesContextEventListener* listener = nullptr;
    if (!listener)
        Part::Context::AddContextEventListener(listener = new ModelingPreferencesContextEventListener, level);

    take_customer_default("Model_Enable_Trimmed_Animation", SessionModeling.TrimmedAnimation);
    take_customer_default("Model_Use_Triangular_Mesh", SessionModeling.TriangularMesh);
    pass_rebuild_limits();

    // The work part is asked for on each call, so the answer follows the part that is current
    // then.
    PMAN_add_visibility_cb("Solids_PropagateDelete", [] { return !PART_is_history_free(CONTEXT_ask_work_part()); });
    for (const char* name : {"QD_ModelingMode", "QDII_ALLOW_HISTORY_FREE"})
        PMAN_add_visibility_cb(name, ModlUI::IsHistoryFreeAllowed);
    // These two are never visible.
    for (const char* name : {"InterruptUpdate_OnError", "InterruptUpdate_OnWarning"})
        PMAN_add_visibility_cb(name, [] { return false; });
}

// ---- For the items of dialogs ----
int MODL_last_text_pos(DLG_cb_data_s* dialog, int item) {
    return static_cast<int>(MT_ask_text_insert_position(dialog, item));
}
void MODL_set_text_pos(DLG_cb_data_s* dialog, int item, int position) {
    // Equal start and end give a caret with nothing selected.
    MT_text_set_selection(dialog, item, position, position);
}
void MODL_set_radio_labels(DLG_cb_data_s* dialog, int item, int count, const char* const labels[]) {
    MT_rows rows = dialog->item(item).rows;
    // Rows without a label and labels without a row are left alone: with 3 rows and a count of 5,
    // labels 0 to 2 are used.
    for (int i = 0; i < std::min(count, static_cast<int>(rows.size())); ++i) rows[i] = labels[i];
    if (count > 0) mtChangeItemRows(dialog, item, rows);
}
