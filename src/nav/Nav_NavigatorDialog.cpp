#include "qdutilsint/nav/Nav_NavigatorDialog.h"

#include "qdutilsint/nav/Nav_NavigatorColumn.h"
#include "qdutilsint/nav/Nav_NavigatorView.h"
#include "src/nav/Nav_Internal.h"
#include "src/nav/shared_tree.h"
#include "widgetry/trees/qdtl_macro.h"

namespace QDS::Nav {

static const char source[] = "Nav_NavigatorDialog";
static const OM::Class<NavigatorDialog, Navigator> dialog_class{"QDS::Nav::NavigatorDialog", schema, 0x4c,
                                                                OM::abstract_class};

static void take_out_of_tree(NavigatorView* view) {
    if (has_lent_its_tree(view))
        view->SetTreeList(nullptr);  // the rows and columns in it are another's
    else
        view->DeleteTreeItems();
    ERROR_catch(source, [view] { return view->RemoveAllColumns(); });
    view->SetTreeList(nullptr);
}

// ---- Life ----
void NavigatorDialog::InitCreate(DLG_cb_data_s* dialog, int treeIndex) {
    Navigator::InitCreate(nullptr);
    if (!ERROR_check(dialog, source, "GetDialogData() != NULL")) return;
    m_tree = MT_ask_tree_control(dialog, treeIndex);
    if (!m_tree) m_tree = MT_recreate_tree_control(dialog, treeIndex);
    m_tree->SetTreeOwner(this);
    QDTL_set_macro_handler(m_tree, this);
}

bool NavigatorDialog::Initialize(tag_t part) {
    Navigator::Initialize(part);
    Hide();
    Refresh();
    return IsInitialized();
}

void NavigatorDialog::Close() {
    for (NavigatorView* view : GetAllViews()) take_out_of_tree(view);
    if (CheckWindow()) GetTreeManager()->SetCurrentTreeList(nullptr);
    SetActiveView(nullptr);
    Navigator::Close();
}

void NavigatorDialog::cascade_destroy() {
    if (m_tree) QDTL_clear_macro_handler(m_tree, this);
    m_tree = nullptr;
    Navigator::cascade_destroy();
}

// The dialog may go first, and its tree with it.
bool NavigatorDialog::OnNotify(int code, void* data) {
    if (code == TL_tree_destroyed && data == m_tree) {
        for (NavigatorView* view : GetAllViews())
            if (view->GetTreeList() == m_tree) take_out_of_tree(view);
        m_tree = nullptr;
    }
    return Navigator::OnNotify(code, data);
}

// ---- Views ----
// They take turns in one tree. A column that leaves it keeps what the user has chosen for it.
static void take_columns_out_of_tree(const NavigatorView* view) {
    for (NavigatorColumn* column : view->GetColumnsRange()) {
        const bool shown = column->ask_shown();
        column->Save();
        column->Hide();
        column->set_shown(shown);
    }
}

void NavigatorDialog::SetActiveView(NavigatorView* view) {
    NavigatorView* former = GetActiveView();
    if (view == former) return;
    if (former) {
        former->DeleteTreeItems();
        take_columns_out_of_tree(former);
    }
    if (view) {
        if (view->GetTreeList() != m_tree) view->DeleteTreeItems();  // from the tree that it was created with
        view->SetTreeList(m_tree);
        for (NavigatorColumn* column : view->GetColumnsRange())
            if (column->ask_shown()) column->Show();
        view->Redraw();  // every view numbers its columns from 0
        if (view->GetFrozenColumns() >= 0) view->SetFrozenColumns(view->GetFrozenColumns());
        view->Refresh();
    }
    Navigator::SetActiveView(view);
}

void NavigatorDialog::ShowView(NavigatorView* view) {
    ERROR_check(view && view->GetTreeList() == m_tree, source, "pView->GetTreeList() == this->GetTreeList()");
}

void NavigatorDialog::Refresh() {
    if (NavigatorView* view = GetActiveView()) view->Refresh();
}

void NavigatorDialog::Update() {
    if (NavigatorView* view = GetActiveView()) view->Update();
}

void NavigatorDialog::ClearViewRelatedData(NavigatorView* view) {
    if (!view) return;
    take_out_of_tree(view);
    Navigator::ClearViewRelatedData(view);
}

void NavigatorDialog::OnSelectItem(INavigatorItem*, bool) { OnSelectionChanged(); }

}  // namespace QDS::Nav
