// What stands around the command of an analysis, which may run inside another command's dialog.
#include <optional>

#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "modelstore/local_update.h"
#include "modelstore/update.h"
#include "qdutilsint/help/help.h"
#include "scriptrec/update.h"
#include "shapeops/foreign_state.h"
#include "src/analysis/launch.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/windows/frame.h"

using OrvaneOpen::Update;

namespace QDS::ModlAOUI {

// ---- Inside another command ----
bool CanPerformCompanionAnalysis() {
    // An update in progress is an obstacle only together with such a dialog; either one alone is
    // allowed.
    if (!MT_ask_da2_dialog_exist() || !UPDATE_is_update_in_progress()) return true;
    mtErrorDialog("Message", {"Analysis can not be performed when model is updating."});
    return false;
}

static bool is_in_subdivision_task() {
    const auto* task = System::GetInterface<ModlSubdiv::ISubdivisionTaskEnvironment>();
    // The interface may be missing, which counts as not being in the task.
    return task && task->IsActive();
}
bool IsInCompanionContext() { return MT_ask_da2_dialog_exist() || is_in_subdivision_task(); }

void StartLocalUpdate() {
    if (MT_ask_da2_dialog_exist()) JAM_log_failure(Update.StartLocalUpdate.journalled());
}
void EndLocalUpdate() {
    // Asks for the update and not for the dialog, so it can still be ended if the dialog has gone
    // in the meantime.
    if (UPDATE_is_local()) JAM_log_failure(Update.EndLocalUpdate.journalled());
}

namespace {
class Companion {  // keeps out of the journal what the command around it doesn't show there
public:
    Companion() {
        if (m_updates) JAM_log_failure(Update.StartLocalUpdate());
    }
    Companion(const Companion&) = delete;
    ~Companion() {
        if (m_updates) JAM_log_failure(Update.EndLocalUpdate());
    }

private:
    // Members are built before the constructor's body and destroyed after the destructor's, so the
    // pause covers both the start and the end of the local update.
    const JAM_pause m_pause;
    // Fixed at construction, so that the destructor ends an update exactly when the constructor
    // set out to start one, even if the task changes during the command.
    const bool m_updates = !is_in_subdivision_task();  // which updates by itself
};
}  // namespace

// ---- The command ----
Launched::~Launched() { PSCM_remove_all_objects(-1); }

// The choice about undo matters for editing only; without an object it is ignored.
void run_command(const char* command, AO* object, bool with_undo) {
    if (!object)
        UIFW_create_command(command, nullptr, nullptr);
    else if (with_undo)
        UIFW_edit_with_undo_command(command, object, nullptr);
    else
        UIFW_edit_command(command, object, nullptr);
}

void LaunchCommand(const CommandLaunchData& data) try {
    if (!CanPerformCompanionAnalysis()) return;
    // Declared first and so destroyed last: the selection is emptied after the companion has ended
    // its update, also when an exception leaves the function.
    const Launched launched;
    // Asked once, so that the companion and the choice about undo rest on the same answer.
    const bool is_companion = IsInCompanionContext();
    std::optional<HELP_context> help;
    if (data.helpContext) help.emplace(data.helpContext);
    const QDUI_special special;
    std::optional<Companion> companion;
    if (is_companion) companion.emplace();
    // An object that is no AO becomes null here, and the command then makes a new analysis.
    auto* object = dynamic_cast<AO*>(data.objectToEdit);
    if (object) DSS_HILT_unhighlight_object(object->tag());
    run_command(data.commandClassName, object, !is_companion);
} catch (...) { ERROR_rethrow_severe("ModlAOUI_Utils"); }

}  // namespace QDS::ModlAOUI
