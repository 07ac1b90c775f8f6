#include "widgetry/easytl_app.h"

#include "corebase/error.h"

using namespace QDS;

namespace {
class NumberedRow : public QDTL_node {
public:
    OM::Value<int> id{10, "id"};
    void OnRemoveFromTree(TL_tree_list*, TL_item_s*) override { OM_delete_object(this); }
    void OnSelected(TL_tree_list* tree, TL_cell_t, bool selected) override {
        if (const auto* app = dynamic_cast<EASYTL_app*>(tree->GetTreeOwner())) app->TellSelected(id, selected);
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

void EASYTL_app::AddColumn(const std::string& title) {
    m_tree->InsertColumn({.title = title, .width = m_options.column_width});
}

TL_item_s* EASYTL_app::find_row(int id) const {
    TL_item_s* found = nullptr;
    for (auto [entry, end] = m_rows.equal_range(id); entry != end; ++entry) {
        TL_item_s* row = TAG_ask<TL_item_s>(entry->second);
        if (row && (!found || m_tree->GetItemState(row, TL_selected))) found = row;
    }
    return found;
}

TL_item_s* EASYTL_app::insert_row(int id, TL_item_s* parent, TL_item_s* after) {
    auto* node = OM_create_object<NumberedRow>();
    node->id = id;
    TL_item_s* row = m_tree->InsertItem(node, parent, after);
    m_rows.emplace(id, row->tag());
    return row;
}

void EASYTL_app::AddRow(int parent, int id, const std::string& text) {
    TL_item_s* above = parent == top ? TL_root : find_row(parent);
    if (ERROR_check(above, "easytl_app", "parent != NULL"))
        m_tree->SetCellText(insert_row(id, above, TL_last), 0, text);
}
void EASYTL_app::AddFirstRow(int id) { insert_row(id, TL_root, TL_first); }
void EASYTL_app::DeleteRow(int id) { m_tree->DeleteItem(find_row(id)); }

void EASYTL_app::SetRow(int id, const std::string& text, const std::string& icon) {
    TL_item_s* row = find_row(id);
    if (!row) return;
    m_tree->SetCellText(row, 0, text);
    m_tree->SetItemIcons(row, icon, icon);
}

void EASYTL_app::SelectRow(int id, bool selected) {
    if (TL_item_s* row = find_row(id)) m_tree->SelectItem(row, selected, true);
}
void EASYTL_app::TellSelected(int id, bool selected) const {
    if (m_options.on_selected) m_options.on_selected(id, selected);
}

std::vector<int> EASYTL_app::ask_ids(const std::vector<TL_item_s*>& rows) const {
    std::vector<int> ids;
    for (TL_item_s* row : rows) ids.push_back(static_cast<NumberedRow*>(m_tree->GetNodeOfItem(row))->id);
    return ids;
}
std::vector<int> EASYTL_app::AskRows() const { return ask_ids(m_tree->GetAllItems()); }
std::vector<int> EASYTL_app::AskSelectedRows() const { return ask_ids(m_tree->GetSelectedItems()); }
