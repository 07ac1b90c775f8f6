/*
 * Supplies popup menu labels and bitmap names as C strings that stay valid after the call, by
 * keeping each localized label in a static set.
 */
#include "qdutilsint/menus/GatewayUI_CommonLabels.h"

#include <set>

#include "corebase/localize.h"

namespace QDS::GatewayUI {

constexpr System::L10N::Localizer localize{"GatewayUI_CommonLabels"};

static const char* keep(const std::string& label) {
    static std::set<std::string> kept;  // those of an earlier language may still be in use
    // Inserting into a std::set moves no elements, so earlier pointers hold. A label already kept
    // gives the same pointer again.
    return kept.insert(label).first->c_str();
}

const char* CommonLabels::GetMakeDisplayedPartPopupMenuLabel() {
    return keep(localize("MakeDisplayedPartCommandLabel", "Open in Window", "MB3: Open part in window"));
}
const char* CommonLabels::GetDisplayParentPartPopupMenuLabel() {
    return keep(localize("DisplayParentPartCommandLabel", "Open Parent in Window", "MB3 menu: Open parent in window"));
}
const char* CommonLabels::GetMakeDisplayedPartPopupMenuBitmap() { return "make_displayed_part"; }
// This entry has no bitmap, so callers must accept null.
const char* CommonLabels::GetDisplayParentPartPopupMenuBitmap() { return nullptr; }

}  // namespace QDS::GatewayUI
