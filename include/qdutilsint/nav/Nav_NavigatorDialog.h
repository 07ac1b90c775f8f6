// A navigator inside a dialog, whose views take turns in the dialog's one tree. It has no module root, and what is
// selected in it stays there.
#pragma once
#include "qdutilsint/nav/Nav_Navigator.h"

namespace QDS::Nav {

class QDUTILSINT_EXPORT NavigatorDialog : public Navigator {
public:
    bool OnNotify(int code, void* data) override;
    bool Initialize(tag_t part) override;
    void SetActiveView(NavigatorView* view) override;
    void Refresh() override;  // these two: the active view alone
    void Update() override;
    void Close() override;
    void ShowView(NavigatorView* view) override;
    TL_tree_list* GetTreeList() const { return m_tree; }  // null once the dialog is gone

protected:
    void InitCreate(DLG_cb_data_s* dialog, int treeIndex);  // the number of the dialog's tree item
    void OnSelectionCleared() override {}
    void OnSelectItem(INavigatorItem* item, bool select) override;
    void ClearViewRelatedData(NavigatorView* view) override;
    void cascade_destroy() override;

private:
    TL_tree_list* m_tree = nullptr;
};

}  // namespace QDS::Nav
