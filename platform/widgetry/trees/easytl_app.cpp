/*
 * Lets a caller run a tree by ids of its own. The tree calls a row's node, which finds the app as
 * the tree's owner and hands it the id; the app then calls the caller's functions from the
 * options. In the other direction the app finds rows through m_rows, which holds tags because rows
 * may go away. The factory makes the app the owner of its tree, and the app deletes itself when
 * told that the tree is destroyed.
 */
#include "widgetry/trees/easytl_app.h"

#include "corebase/error.h"
#include "corebase/sm.h"

using namespace QDS;

namespace {
// Casts the tree's owner to EASYTL_app without a check, so such nodes belong only in trees whose
// owner is one.
class NumberedRow : public QDTL_node {
public:
    OM::Value<int> id{10, "id"};
    OM::String kind{11, "kind"};
    // The app keeps tags of rows and no pointers to nodes, so the node itself must see to its end
    // when its row goes.
    void OnRemoveFromTree(TL_tree_list*, TL_item_s*) override { OM_delete_object(this); }
    void OnSelected(TL_tree_list* tree, TL_cell_t cell, bool selected) override {
        static_cast<EASYTL_app*>(tree->GetTreeOwner())->Select(cell.item, id, selected);
    }
    bool ItemHasChildren(TL_tree_list* tree, TL_item_s*) override {
        return static_cast<EASYTL_app*>(tree->GetTreeOwner())->HasMore(id);
    }
    void OnExpand(TL_tree_list* tree, TL_item_s*) override {
        const auto* app = static_cast<EASYTL_app*>(tree->GetTreeOwner());
        // Fill() calls the caller's function without a test, so options with has_more need fill
        // too. While has_more says yes, every call here fills again; it should say no once the
        // rows are there, or they are added twice.
        if (app->HasMore(id)) app->Fill(id);
    }
    void OnDefaultAction(TL_tree_list* tree, TL_cell_t) override {
        static_cast<EASYTL_app*>(tree->GetTreeOwner())->Activate(id);
    }
    char* GetTooltipText(TL_tree_list* tree, TL_cell_t) override {
        return static_cast<EASYTL_app*>(tree->GetTreeOwner())->AskTooltip(id);
    }
    char* GetStateIconName(int) override { return kind->empty() ? nullptr : SM_string_copy(kind->c_str()); }
};
}  // namespace
static const OM::Class<EASYTL_app, QDTL_tree_list_application> app_class{"QDS::EASYTL_app", "QDS::EASYTL", 1,
                                                                         OM::window};
static const OM::Class<NumberedRow, QDTL_node> row_class{"QDS::EASYTL_node", "QDS::EASYTL", 2};

EASYTL_app* EASYTL_appFactory::Create(TL_tree_list* tree, const std::string& first_title,
                                      const EASYTL_options_s& options) {
    auto* app = OM_create_object<EASYTL_app>();
    app->m_tree = tree;
    app->m_options = options;
    tree->SetTreeOwner(app);
    // Needs the tree and the options set above. As the tree's first column it also takes the
    // comparison from the options.
    app->AddColumn(first_title);
    return app;
}

bool EASYTL_app::OnNotify(int event, void*) {
    if (event == TL_selection_changed && m_options.on_selection) m_options.on_selection();
    // The app is gone after this, so nothing below may touch a member.
    if (event == TL_tree_destroyed) OM_delete_object(this);
    return false;
}

void EASYTL_app::Activate(int id) const {
    if (m_options.on_activation) m_options.on_activation(id);
    if (!m_options.on_row) return;
    TL_item_s* row = find_row(id);  // a double-click begins with a click
    // Selects the row before the double-click is reported, so that on_row finds it selected. A row
    // that is selected already is left alone, and with it the rest of the selection.
    if (!m_tree->GetItemState(row, TL_selected)) m_tree->UserSelects({row}, true, false);
    m_options.on_row(id, EASYTL_double_click);
}

void EASYTL_app::Select(TL_item_s* row, int id, bool selected) {
    const auto tell = [this](int of, EASYTL_event event) {
        if (m_options.on_row) m_options.on_row(of, event);
    };
    // With single selection the former row is reported first: if 3 is selected and the user takes
    // 7, on_row hears 3 deselected, then 7 selected.
    if (selected && !m_options.multiple)
        for (TL_item_s* other : m_tree->GetSelectedItems()) {
            // The new row may already be among the selected ones and must not be deselected again.
            if (other == row) continue;
            m_tree->SelectItem(other, false);
            tell(AskIdOfItem(m_tree, other), EASYTL_deselected);
        }
    tell(id, selected ? EASYTL_selected : EASYTL_deselected);
}

char* EASYTL_app::AskTooltip(int id) const {
    return m_options.tooltip ? SM_string_copy(m_options.tooltip(id).c_str()) : nullptr;
}

TL_menu_entry_s* EASYTL_app::GetContextMenu(TL_tree_list*, TL_cell_t cell, TL_point_s) {
    if (!m_options.menu) return nullptr;
    // A menu opened on an unselected row selects that row first; on a selected one the whole
    // selection stays, so that a command can serve many rows.
    if (cell.item && !m_tree->GetItemState(cell.item, TL_selected)) m_tree->UserSelects({cell.item}, true, false);
    // Kept in the member because the tree gets a pointer into it, which holds until the next menu
    // replaces this one.
    m_menu = m_options.menu();
    // The default entry serves as the end that the caller's list lacks.
    m_menu.emplace_back();
    return m_menu.data();
}

void EASYTL_app::AddColumn(const std::string& title, int width, TL_compare_t compare) {
    // The first column takes its comparison from the options and ignores the argument; later ones
    // use the argument. Width 0 becomes the width in the options.
    m_tree->InsertColumn({.title = title,
                          .width = width ? width : m_options.column_width,
                          .sortable = m_options.sortable,
                          .compare = m_tree->GetColumnCount() ? compare : m_options.compare});
}

std::vector<int> EASYTL_app::AskRows() const {
    std::vector<int> ids;
    for (TL_item_s* row : m_tree->GetAllItems()) ids.push_back(AskIdOfItem(m_tree, row));
    return ids;
}

void EASYTL_app::AddFirstRow(int id) {
    auto* node = OM_create_object<NumberedRow>();
    node->id = id;
    m_rows.emplace(id, m_tree->InsertItem(node, TL_root, TL_first)->tag());
}

void EASYTL_app::SetRow(int id, const std::string& text, const std::string& icon) {
    SetCell(id, 0, text);
    SetIcon(id, icon);
}
void EASYTL_app::SetCell(int id, int column, const std::string& text) {
    // An id without a row is passed over silently, here as in SetIcon and SetKind.
    if (TL_item_s* row = find_row(id)) m_tree->SetCellText(row, column, text);
}
void EASYTL_app::SetIcon(int id, const std::string& icon) {
    if (TL_item_s* row = find_row(id)) m_tree->SetItemIcons(row, icon, icon);
}
void EASYTL_app::SetKind(int id, int kind) {
    TL_item_s* row = find_row(id);
    if (!row) return;
    // Kinds count from 1: kind 2 takes kinds[1] and the second own image. Kind 0 would wrap to a
    // huge index, which like any other past the list gives an empty name.
    const std::size_t place = kind - 1;
    static_cast<NumberedRow*>(m_tree->GetNodeOfItem(row))->kind =
        place < m_options.kinds.size() ? m_options.kinds[place] : "";
    m_tree->SetItemState(row, TL_state_image, TL_first_own_image + kind - 1);
}

// Several rows may share an id. Takes the first that still exists, but a selected one replaces it.
// Tags of deleted rows yield null and are skipped; the result is null when no row is left.
TL_item_s* EASYTL_app::find_row(int id) const {
    TL_item_s* found = nullptr;
    for (auto [entry, end] = m_rows.equal_range(id); entry != end; ++entry) {
        TL_item_s* row = TAG_ask<TL_item_s>(entry->second);
        if (row && (!found || m_tree->GetItemState(row, TL_selected))) found = row;
    }
    return found;
}

TL_item_s* EASYTL_app::AddRow(int parent, int id, const std::string& text) {
    // The number 0 stands for the root here, so a row with id 0 cannot be named as a parent.
    TL_item_s* above = parent == top ? TL_root : find_row(parent);
    // Checked before the node is created, so a failure leaves no node without a row.
    if (!ERROR_check(above, "easytl_app", "parent != NULL")) return nullptr;
    auto* node = OM_create_object<NumberedRow>();
    node->id = id;
    TL_item_s* row = m_tree->InsertItem(node, above);
    m_tree->SetCellText(row, 0, text);
    // Adds to the entries of the same id and replaces none, so a repeated id gives a further row.
    m_rows.emplace(id, row->tag());
    return row;
}

// The entry in m_rows stays; find_row skips it for as long as its tag yields no row.
void EASYTL_app::DeleteRow(int id) { m_tree->DeleteItem(find_row(id)); }

void EASYTL_app::DeleteAllRows() {
    m_tree->StartAnew();
    // Unlike after DeleteRow, the ids are forgotten here too.
    m_rows.clear();
}

int EASYTL_app::AskIdOfItem(TL_tree_list* tree, TL_item_s* row) {
    return static_cast<NumberedRow*>(tree->GetNodeOfItem(row))->id;
}

std::vector<int> EASYTL_app::AskSelectedRows() const {
    std::vector<int> ids;
    for (TL_item_s* row : m_tree->GetSelectedItems()) ids.push_back(AskIdOfItem(m_tree, row));
    return ids;
}

void EASYTL_app::SelectRows(const std::vector<int>& ids) {
    // Cleared first, so that the selection then grows in the order of the ids, which is the order
    // that AskSelectedRows reports.
    for (TL_item_s* row : m_tree->GetSelectedItems()) m_tree->SelectItem(row, false);
    for (const int id : ids)
        if (TL_item_s* row = find_row(id)) m_tree->SelectItem(row, true, true);
}
