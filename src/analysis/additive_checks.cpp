/*
 * Opens the dialogs of the design checks for additive manufacturing. Every function here that
 * opens one ends in the same launcher, which gets the class name of the check and, for an edit,
 * the check itself. The launcher makes both current and then starts the event loop with the
 * command that fits. A null check stands for a new one, so the main dialogs pass null. One more
 * way in starts from a checker's name and asks the validation manager for the class name.
 */
#include "qdutilsint/analysis/additive_checks.h"

#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelstore/update.h"
#include "proofline/validation_manager.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/session/evt.h"

namespace QDS::ValidateUI::AM {

constexpr const char* source = "ValidateUI_AM_DesignValidation_ui";

static void ValidateUI_AM__launch_check(const char* command, OM::MethodicObject* check) {
    // Both must hold for a refusal: an update alone does not stop the launch.
    if (MT_ask_da2_dialog_exist() && UPDATE_is_update_in_progress()) {
        mtErrorDialog(nat110("Error"), {System::L10N::Localize(source, "DialogMessage",
                                                               "Analysis can not be performed when model is updating.",
                                                               "ValidateUI::AM::DesignValidation")
                                            .to_locale()});
        return;
    }
    // Class and object are set before the loop starts, because the launch command is handed over
    // with null data and gets neither of them as an argument.
    UIFW_set_current_class(command);
    UIFW_set_current_object(check);
    QDUI_enter_global_da2(UI_APP_event_loop, check ? UIFW_launch_edit_command : UIFW_launch_command, nullptr, nullptr);
}

// ---- One for each check ----
void CheckMaximumOverhangAngle_ui_edit_dialog(OM::MethodicObject* check) {
    ValidateUI_AM__launch_check("QDS::ValidateUI::AM::CheckMaximumOverhangAngle", check);
}
void CheckOverheating_ui_edit_dialog(OM::MethodicObject* check) {
    ValidateUI_AM__launch_check("QDS::ValidateUI::AM::CheckOverheating", check);
}
void CheckPartOrientation_ui_edit_dialog(OM::MethodicObject* check) {
    ValidateUI_AM__launch_check("QDS::ValidateUI::AM::CheckPartOrientation", check);
}
void CheckPrintTime_ui_edit_dialog(OM::MethodicObject* check) {
    ValidateUI_AM__launch_check("QDS::ValidateUI::AM::CheckPrintTime", check);
}

void CheckMaximumOverhangAngle_ui_main_dialog() { CheckMaximumOverhangAngle_ui_edit_dialog(nullptr); }
void CheckOverheating_ui_main_dialog() { CheckOverheating_ui_edit_dialog(nullptr); }
void CheckPartOrientation_ui_main_dialog() { CheckPartOrientation_ui_edit_dialog(nullptr); }
void CheckPrintTime_ui_main_dialog() { CheckPrintTime_ui_edit_dialog(nullptr); }

// From here on the checks have no edit function of their own, so they call the launcher directly.
void CheckChannelRatio_ui_main_dialog() {
    ValidateUI_AM__launch_check("QDS::ValidateUI::AM::CheckChannelRatio", nullptr);
}
void CheckMinimumRadius_ui_main_dialog() {
    ValidateUI_AM__launch_check("QDS::ValidateUI::AM::CheckMinimumRadius", nullptr);
}
void CheckMinimumWallThickness_ui_main_dialog() {
    ValidateUI_AM__launch_check("QDS::ValidateUI::AM::CheckMinimumWallThickness", nullptr);
}
void CheckModelWithinPrintableVolume_ui_main_dialog() {
    ValidateUI_AM__launch_check("QDS::ValidateUI::AM::CheckModelWithinPrintableVolume", nullptr);
}
void CheckTrappedSupports_ui_main_dialog() {
    ValidateUI_AM__launch_check("QDS::ValidateUI::AM::CheckTrappedSupports", nullptr);
}
void CheckWhollyEnclosedVolume_ui_main_dialog() {
    ValidateUI_AM__launch_check("QDS::ValidateUI::AM::CheckWhollyEnclosedVolume", nullptr);
}

// ---- By the checker's name ----
void Checker_ui_edit_dialog(const UString& checker, OM::MethodicObject* check) {
    // A missing check, name or manager ends this quietly, while a checker without a descriptor or
    // command name is reported below.
    const auto* manager = Validate::ValidationManager::GetInstance();
    if (!check || checker.empty() || !manager) return;
    const Validate::CheckerDesc* desc = manager->AskCheckerDesc(checker);
    // The order matters: the second condition reads the descriptor, and is reached only when the
    // first has found one.
    if (!ERROR_check(desc, source, "Always condition false: checkerDesc != nullptr") ||
        !ERROR_check(!desc->m_commandName.empty(), source,
                     "Always condition false: !checkerDesc->m_commandName.empty()"))
        return;
    ValidateUI_AM__launch_check(desc->m_commandName.c_str(), check);
}

bool IsFutureEnvironmentVariableEnabled() {
    return System::EnvironmentVariable("QDII_AM_VALIDATION_FUTURE").IsEnabled();
}

}  // namespace QDS::ValidateUI::AM
