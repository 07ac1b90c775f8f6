#include "widgetry/easytl_app.h"

#include "corebase/error.h"
#include "corebase/sm.h"

using namespace QDS;

namespace {
class NumberedRow : public QDTL_node {
public:
    OM::Value<int> id{10, "id"};
    void OnRemoveFromTree(TL_tree_list*, TL_item_s*) override { OM_delete_object(this); }
    void OnSelected(TL_tree_list* tree, TL_cell_t, bool selected) override {
        if (selected && options(tree).callback) options(tree).callback(EASYTL_selected, id);
    }
    void OnDefaultAction(TL_tree_list* tree, TL_cell_t) override {
        if (options(tree).callback) options(tree).callback(EASYTL_double_click, id);
    }
    char* GetTooltipText(TL_tree_list* tree, TL_cell_t) override {
        return options(tree).tooltip ? SM_string_copy(options(tree).tooltip(id).c_str()) : nullptr;
    }

private:
    static const EASYTL_options_s& options(TL_tree_list* tree) {
        return static_cast<EASYTL_app*>(tree->GetTreeOwner())->AskOptions();
    }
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
    app->AddColumn(first_title);
    return app;
}

bool EASYTL_app::OnNotify(int event, void*) {
    if (event == TL_tree_destroyed) OM_delete_object(this);
    return false;
}

void EASYTL_app::AddColumn(const std::string& title, int width) {
    m_tree->InsertColumn({.title = title, .width = width ? width : m_options.column_width});
}

TL_item_s* EASYTL_app::find_row(int id) const {
    TL_item_s* found = nullptr;
    for (auto [entry, end] = m_rows.equal_range(id); entry != end; ++entry) {
        TL_item_s* row = TAG_ask<TL_item_s>(entry->second);
        if (row && (!found || m_tree->GetItemState(row, TL_selected))) found = row;
    }
    return found;
}

void EASYTL_app::AddRow(int parent, int id, const std::string& text) {
    TL_item_s* above = parent == top ? TL_root : find_row(parent);
    if (!ERROR_check(above, "easytl_app", "parent != NULL")) return;
    auto* node = OM_create_object<NumberedRow>();
    node->id = id;
    TL_item_s* row = m_tree->InsertItem(node, above);
    m_tree->SetCellText(row, 0, text);
    m_rows.emplace(id, row->tag());
}

void EASYTL_app::DeleteRow(int id) { m_tree->DeleteItem(find_row(id)); }

void EASYTL_app::DeleteAllRows() {
    m_tree->StartAnew();
    m_rows.clear();
}

void EASYTL_app::SetCell(int id, int column, const std::string& text) {
    if (TL_item_s* row = find_row(id)) m_tree->SetCellText(row, column, text);
}

void EASYTL_app::SelectRow(int id) {
    TL_item_s* row = find_row(id);
    if (!row) return;
    m_tree->SelectItem(row, true);
    m_tree->EnsureVisible({row});
}

std::vector<int> EASYTL_app::AskSelectedRows() const {
    std::vector<int> ids;
    for (TL_item_s* row : m_tree->GetSelectedItems())
        ids.push_back(static_cast<NumberedRow*>(m_tree->GetNodeOfItem(row))->id);
    return ids;
}
