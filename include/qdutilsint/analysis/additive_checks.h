// Checks whether a part can be made by adding layers. Each is a command of the validation application. The object to
// edit, which the command gets as an OM::MethodicObject*, may be null: then a new check is made.
#pragma once
#include "corebase/om.h"
#include "corebase/text.h"
#include "qdutilsint/export.h"

namespace QDS::ValidateUI::AM {

QDUTILSINT_EXPORT void CheckChannelRatio_ui_main_dialog();
QDUTILSINT_EXPORT void CheckMaximumOverhangAngle_ui_main_dialog();
QDUTILSINT_EXPORT void CheckMinimumRadius_ui_main_dialog();
QDUTILSINT_EXPORT void CheckMinimumWallThickness_ui_main_dialog();
QDUTILSINT_EXPORT void CheckModelWithinPrintableVolume_ui_main_dialog();
QDUTILSINT_EXPORT void CheckOverheating_ui_main_dialog();
QDUTILSINT_EXPORT void CheckPartOrientation_ui_main_dialog();
QDUTILSINT_EXPORT void CheckPrintTime_ui_main_dialog();
QDUTILSINT_EXPORT void CheckTrappedSupports_ui_main_dialog();
QDUTILSINT_EXPORT void CheckWhollyEnclosedVolume_ui_main_dialog();

QDUTILSINT_EXPORT void CheckMaximumOverhangAngle_ui_edit_dialog(OM::MethodicObject* check);
QDUTILSINT_EXPORT void CheckOverheating_ui_edit_dialog(OM::MethodicObject* check);
QDUTILSINT_EXPORT void CheckPartOrientation_ui_edit_dialog(OM::MethodicObject* check);
QDUTILSINT_EXPORT void CheckPrintTime_ui_edit_dialog(OM::MethodicObject* check);
// With the command that belongs to the checker of this name. Without an object it does nothing.
QDUTILSINT_EXPORT void Checker_ui_edit_dialog(const UString& checker, OM::MethodicObject* check);

QDUTILSINT_EXPORT bool IsFutureEnvironmentVariableEnabled();  // checks that aren't finished are offered, too

}  // namespace QDS::ValidateUI::AM
