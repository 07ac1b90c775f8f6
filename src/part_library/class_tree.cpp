/*
 * Shows the classes of a library as a tree and keeps the caller's record in step with the user's
 * choice. init_create inserts and expands the top class. Expanding a row calls OnExpand, which
 * inserts the direct subclasses, so a branch is filled when it is opened. A class chosen earlier
 * is reached by opening the rows along the positions that find_path collects. Selecting a row
 * writes its class into the shared record and sets the OK button; a double-click can end the
 * dialog.
 */
#include "src/part_library/class_tree.h"

#include "src/part_library/internal.h"

using namespace QDS;
using namespace part_library;

static const OM::Class<UI_LIB_app, QDTL_tree_list_application> app_class{"QDS::UI_LIB_app", "QDS::UI_LIB", 1,
                                                                         OM::window};
static const OM::Class<UI_LIB_item, QDTL_node> item_class{"QDS::UI_LIB_item", "QDS::UI_LIB", 2};
static const OM::Class<UI_LIB_macro_handler, QDTL_macro_handler> handler_class{"QDS::UI_LIB_macro_handler",
                                                                               "QDS::UI_LIB", 3};

void UI_LIB_item::OnExpand(TL_tree_list* tree, TL_item_s* row) {
    // The new rows share this row's dialog and record, so a selection at any depth ends up in the
    // same place.
    for (const char* subclass : m_record->dbc->AskSubclasses(m_class)) {
        auto* item =
            UI_LIB_itemFactory::create(m_dialog, m_record, subclass, nat110(m_record->dbc->AskClassLabel(subclass)));
        TL_item_s* inserted = tree->InsertItem(item, row);
        // This is what selects a preselected class: init_create only has to open its parent.
        if (subclass == m_record->selected_class) tree->SelectItem(inserted, true);
    }
}

void UI_LIB_item::OnSelected(TL_tree_list* tree, TL_cell_t, bool) {
    static_cast<UI_LIB_app*>(tree->GetTreeOwner())->count_text = nat110("Count Matches(n)");
    mtChangeNavButtonSensitivity(m_dialog, MT_OK_BUTTON, is_searchable(*m_record->dbc, m_class));
    m_record->selected_class = m_class;
    // A row without a class still clears selected_class above, but has nothing to put in
    // picked_classes.
    if (!m_class) return;
    // Toggles the class: if it was listed, erase removes it and returns 1; otherwise it is
    // appended.
    if (!std::erase(m_record->picked_classes, m_class)) m_record->picked_classes.push_back(m_class);
}

void UI_LIB_item::OnDefaultAction(TL_tree_list* tree, TL_cell_t cell) {
    // A double-click begins with a click.
    if (!tree->GetItemState(cell.item, TL_selected)) tree->UserSelects({cell.item}, true, false);
    if (is_searchable(*m_record->dbc, m_class)) mtEndEventLoop(m_dialog, MT_OK);
}

// The positions of the classes that lead to one, from the top down.
static bool find_path(const DBC& library, const char* from, const char* wanted, std::vector<int>& path) {
    // The last entry counts the subclasses tried at this level. For the third child of the second
    // child the path ends as {1, 2}. Names are compared by address, so wanted must be a pointer
    // that the library hands out, not a copy of the text.
    path.push_back(0);
    for (const char* subclass : library.AskSubclasses(from)) {
        if (subclass == wanted || find_path(library, subclass, wanted, path)) return true;
        ++path.back();
    }
    // A branch without the class leaves the path as it found it.
    path.pop_back();
    return false;
}

void UI_LIB_app::init_create(TL_tree_list* tree, DLG_cb_data_s* dialog, ui_lib_class_sel_data_s* record,
                             const char* top_class, const std::string& top_label) {
    if (!tree) {
        std::printf("Tree is null\n");
        return;
    }
    count_text = nat110("Count Matches");
    auto* handler = UI_LIB_macro_handlerFactory::Create();
    tree->SetMacroHandler(handler);
    tree->InsertColumn({.title = ""});
    TL_item_s* row = tree->InsertItem(UI_LIB_itemFactory::create(dialog, record, top_class, top_label));
    tree->ExpandItem(row, TL_expand);
    if (!record->selected_class || record->selected_class == top_class) {
        tree->SelectItem(row, true);
        record->selected_class = top_class;  // which OK finds the records of
    } else if (std::vector<int> path; find_path(*record->dbc, top_class, record->selected_class, path)) {
        // The last position belongs to the class itself, which OnExpand selects when its parent
        // opens. {1, 2} becomes {1}, so the second child is expanded; a direct child of the top
        // class needs no further step.
        path.pop_back();
        for (const int position : path) {
            // Children exist only once their parent has been expanded, so the walk has to open the
            // rows from the top down.
            row = tree->GetFirstChildItem(row);
            for (int i = 0; i < position; ++i) row = tree->GetNextSiblingItem(row);
            tree->ExpandItem(row, TL_expand);
        }
        mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, is_searchable(*record->dbc, record->selected_class));
    }
    tree->SetTreeOwner(this);
    handler->RecordNameTreeMapping(Identifier().c_str(), tree);
}
