/*
 * Decides whether a file name may be used in the cloud directory, leaving a duplicate to the user
 * if the caller allows asking.
 */
#include "qdutilsint/menus/GatewayUI_CloudDMUtils.h"

#include "corebase/localize.h"
#include "toolshelf/cloud.h"
#include "widgetry/dialogs/mt.h"

namespace QDS::GatewayUI {

constexpr System::L10N::Localizer localize{"GatewayUI_CloudDMUtils", "File->New"};

bool CloudDMUtils::ValidateFileName(const char* file_name, bool ask) {
    // A null or empty name passes without a lookup, so true does not mean that there is a name.
    if (!file_name || !*file_name || !DataManagement::Services::Cloud::Utils::CheckDuplicateFileName(file_name))
        return true;
    if (!ask) return false;
    // Only OK accepts the duplicate.
    return mtMessage(localize("ApplyAttrsDialogTitle", "Cloud File Management"),
                     {localize("ApplyAttrsDialogMsg1", "A part with this name already exists in the Cloud directory."),
                      localize("ApplyAttrsDialogMsg2", "Do you want to continue?")},
                     {{localize("ApplyAttrsDialogPosTitle", "&Ok"), MT_OK},
                      {localize("ApplyAttrsDialogNegTitle", "&Cancel"), MT_CANCEL}}) == MT_OK;
}

}  // namespace QDS::GatewayUI
