// The entries that the popup menus of several dialogs share. The texts are the library's.
#pragma once
#include "qdutilsint/export.h"

namespace QDS::GatewayUI {

class QDUTILSINT_EXPORT CommonLabels {
public:
    static const char* GetMakeDisplayedPartPopupMenuLabel();
    static const char* GetDisplayParentPartPopupMenuLabel();
    static const char* GetMakeDisplayedPartPopupMenuBitmap();
    static const char* GetDisplayParentPartPopupMenuBitmap();  // null: it has none
};

}  // namespace QDS::GatewayUI
