/*
 * Shows names in a dialog's tree and reports what the user selects, and also passes on changes of
 * the work occurrence. NameList::fill makes a numbered row for each name; selection events reach
 * the owner and double clicks the row, and both end in note_selection, which stores the numbers
 * and then calls the callback. fill must run before select_only, since it sets the tree.
 */
#include "src/menus/chooser.h"

#include "widgetry/trees/qdtl.h"

namespace QDS::Menus {

// ---- The list ----
class NameList::Row final : public QDTL_node {
public:
    // The row deletes itself when it leaves the tree, so NameList keeps tags of the items and
    // never frees rows.
    void OnRemoveFromTree(TL_tree_list*, TL_item_s*) override { OM_delete_object(this); }
    void OnDefaultAction(TL_tree_list* tree, TL_cell_t cell) override {
        // Makes sure that the row clicked is among the selected ones that note_selection collects
        // next.
        if (!tree->GetItemState(cell.item, TL_selected)) tree->SelectItem(cell.item, true);
        list->note_selection(true);
    }
    NameList* list = nullptr;
    int number = 0;
    static const OM::Class<Row, QDTL_node> registration;
};
const OM::Class<NameList::Row, QDTL_node> NameList::Row::registration{"QDS::MENU_row", "QDS::MENU", 1};

class NameList::Owner final : public QDTL_tree_list_application {
public:
    bool OnNotify(int event, void*) override {
        if (event == TL_selection_changed) list->note_selection(false);
        return false;
    }
    NameList* list = nullptr;
    static const OM::Class<Owner, QDTL_tree_list_application> registration;
};
const OM::Class<NameList::Owner, QDTL_tree_list_application> NameList::Owner::registration{"QDS::MENU_list",
                                                                                           "QDS::MENU", 1, OM::window};

NameList::NameList(std::function<void(bool)> on_selection)
    : m_on_selection(std::move(on_selection)), m_owner(OM_create_object<Owner>()->tag()) {
    TAG_ask<Owner>(m_owner)->list = this;
}
NameList::~NameList() { OM_delete_object(TAG_ask<Owner>(m_owner)); }

void NameList::fill(TL_tree_list* tree, const std::vector<std::string>& names) {
    m_tree = tree;
    m_rows.clear();
    m_selected.clear();
    tree->SetTreeOwner(TAG_ask<Owner>(m_owner));
    tree->StartAnew();
    for (const std::string& name : names) {
        auto* row = OM_create_object<Row>();
        row->list = this;
        // The size before the push is the index of this row in m_rows, so numbers start at 0 and
        // follow the order of the names.
        row->number = static_cast<int>(m_rows.size());
        TL_item_s* item = tree->InsertItem(row);
        tree->SetCellText(item, 0, name);
        m_rows.push_back(item->tag());
    }
}

void NameList::select_only(const std::vector<int>& numbers) {
    for (TL_item_s* item : m_tree->GetSelectedItems()) m_tree->SelectItem(item, false, true);
    // A number outside the list makes at() throw, while an item that no longer exists is passed
    // over.
    for (const int number : numbers)
        if (auto* item = TAG_ask<TL_item_s>(m_rows.at(number))) m_tree->SelectItem(item, true, true);
    m_selected = numbers;
}

std::vector<int> NameList::ask_selected() const { return m_selected; }

void NameList::note_selection(bool double_click) {
    m_selected.clear();
    // The cast holds because fill inserts nothing but Row nodes. The numbers are stored before the
    // callback runs, so it can already call ask_selected.
    for (TL_item_s* item : m_tree->GetSelectedItems())
        m_selected.push_back(static_cast<Row*>(m_tree->GetNodeOfItem(item))->number);
    m_on_selection(double_click);
}

// ---- The listener ----
WorkOccurrenceListener::WorkOccurrenceListener(const char* name, std::function<void()> on_change)
    : m_name(name), m_on_change(std::move(on_change)) {
    constexpr int work_occurrence_events = 32;
    // The destructor removes this registration. The name is kept as a bare pointer and must
    // outlive the listener.
    Part::Context::AddContextEventListener(this, 0, work_occurrence_events);
}

void WorkOccurrenceListener::OnActiveContextEvent(const Part::Context::ActiveContextEvent* event) {
    // Waits for the notification after the change, so the callback doesn't run while the old
    // occurrence is still in place.
    if (event->IsPostNotificationEvent() && event->IsWorkOccChangeEvent()) m_on_change();
}

}  // namespace QDS::Menus
