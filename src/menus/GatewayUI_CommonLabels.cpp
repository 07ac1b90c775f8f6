#include "qdutilsint/menus/GatewayUI_CommonLabels.h"

#include <set>

#include "corebase/l10n.h"

namespace QDS::GatewayUI {

static const char* localize(const char* key, const char* text, const char* context) {
    static std::set<std::string> kept;  // those of an earlier language may still be in use
    return kept.insert(System::L10N::Localize("GatewayUI_CommonLabels", key, text, context).to_locale()).first->c_str();
}

const char* CommonLabels::GetMakeDisplayedPartPopupMenuLabel() {
    return localize("MakeDisplayedPartCommandLabel", "Open in Window", "MB3: Open part in window");
}
const char* CommonLabels::GetDisplayParentPartPopupMenuLabel() {
    return localize("DisplayParentPartCommandLabel", "Open Parent in Window", "MB3 menu: Open parent in window");
}
const char* CommonLabels::GetMakeDisplayedPartPopupMenuBitmap() { return "make_displayed_part"; }
const char* CommonLabels::GetDisplayParentPartPopupMenuBitmap() { return nullptr; }

}  // namespace QDS::GatewayUI
