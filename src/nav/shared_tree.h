// The views of a dialog take turns in its tree.
#pragma once
#include "qdutilsint/nav/Nav_Navigator.h"
#include "qdutilsint/nav/Nav_NavigatorView.h"

namespace QDS::Nav {

inline bool has_lent_its_tree(const NavigatorView* view) {  // to the active view
    const NavigatorView* active = view->GetNavigator()->GetActiveView();
    return active && active != view && active->GetTreeList() == view->GetTreeList();
}

}  // namespace QDS::Nav
