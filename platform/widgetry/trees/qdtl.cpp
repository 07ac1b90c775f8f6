/*
 * Prepares menus for tree lists and manages trees together with their window. A menu is copied
 * with translated labels, then linked so that submenus lead back to their parents, and is freed as
 * a whole. The manager shares ownership of its trees and shows one of them at a time in a window
 * that it creates when first needed. Title and current tree can be set before that, since
 * update_window() carries them over later. The application is held by its tag and told what
 * happens to the window.
 */
#include "widgetry/trees/qdtl.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/sm.h"

static const QDS::OM::Class<QDS::QDTL_node, QDS::TL_tree_list_item> node_class{"QDS::QDTL_node", "QDS::QDTL", 1};
static const QDS::OM::Class<QDS::QDTL_tree_list_application, QDS::OM::MethodicObject> application_class{
    "QDS::QDTL_tree_list_application", "QDS::QDTL", 2};

// ---- Menus ----
void TL_menu_load(TL_menu_entry_s* menu, TL_menu_entry_s* back) {
    // Inner menus are linked first, each with the entry after its cascade as the way back: for a
    // cascade at index 1 that is index 2.
    for (; menu->kind != TL_menu_end; ++menu)
        if (menu->kind == TL_menu_cascade && menu->submenu) TL_menu_load(menu->submenu, menu + 1);
    // The loop has stopped at the end entry, whose otherwise unused submenu field holds the way
    // back; it is null for the outermost menu.
    menu->submenu = back;
}

static TL_menu_entry_s* translate(const TL_menu_entry_s* menu) {
    // Counts the end entry too, so a menu without other entries gives 1 and the copy is terminated
    // as well.
    std::size_t count = 1;
    while (menu[count - 1].kind != TL_menu_end) ++count;
    auto* copy = SM_alloc_array<TL_menu_entry_s>(count);
    for (std::size_t i = 0; i < count; ++i) {
        // Takes over the source's pointers at first; label and submenu are then replaced by
        // copies, because QDTL_free_menu frees both.
        copy[i] = menu[i];
        if (menu[i].label) copy[i].label = SM_string_copy(std::string(nat110(menu[i].label)).c_str());
        if (menu[i].kind == TL_menu_cascade && menu[i].submenu) copy[i].submenu = translate(menu[i].submenu);
    }
    return copy;
}
TL_menu_entry_s* QDTL_load_and_translate_menu(const TL_menu_entry_s* menu) {
    TL_menu_entry_s* copy = translate(menu);
    // Linked after copying, so that the ways back lead into the copy and the given menu stays
    // unchanged.
    TL_menu_load(copy, nullptr);
    return copy;
}
void QDTL_free_menu(TL_menu_entry_s* menu) {
    if (!menu) return;
    // Stops before the end entry: its submenu is the way back to the parent, and following it
    // would free the parent's entries a second time.
    for (TL_menu_entry_s* entry = menu; entry->kind != TL_menu_end; ++entry) {
        SM_free(const_cast<char*>(entry->label));
        if (entry->kind == TL_menu_cascade) QDTL_free_menu(entry->submenu);
    }
    SM_free(menu);
}

namespace QDS {

static bool column_validation = false;
void GetColumnValidation(bool* validate) { *validate = column_validation; }
void SetColumnValidation(bool validate) { column_validation = validate; }

// ---- The manager ----
QDTL_tree_list_manager::~QDTL_tree_list_manager() {
    DeleteDialog();
    std::ranges::for_each(m_panes, MT_delete_persistent_dialog);
    if (!m_window) return;
    // Makes the window let go of its tree before it is deleted.
    SetCurrentTreeList(nullptr);
    MT_delete_persistent_dialog(std::exchange(m_window, nullptr));
    // Sent after the window is gone, and only if there was one. It is contained because an
    // exception that leaves a destructor ends the program.
    ERROR_contain([&] { notify(TL_window_destroyed); });
}

DLG_cb_data_s* QDTL_tree_list_manager::CreateDialog(const std::string& title, const MT_attributes_s& attributes,
                                                    const MT_items& items) {
    // The dialog is put up at once below, so it starts as expanded.
    m_expanded = true;
    m_dialog = MT_create_persistent_dialog("", title, items, attributes);
    MT_manage_persistent_dialog(m_dialog);
    return m_dialog;
}

void QDTL_tree_list_manager::DeleteDialog() {
    // The member is cleared before the deletion, so whatever runs meanwhile finds no dialog here.
    if (m_dialog) MT_delete_persistent_dialog(std::exchange(m_dialog, nullptr));
    m_expanded = false;
}

void QDTL_tree_list_manager::SetExpanded(bool expanded) {
    // Repeated calls end here, so m_on_expansion hears real changes alone, and hears them after
    // the dialog has followed.
    if (!m_dialog || m_expanded == expanded) return;
    m_expanded = expanded;
    if (expanded)
        MT_manage_persistent_dialog(m_dialog);
    else
        MT_unmanage_persistent_dialog(m_dialog);
    if (m_on_expansion) m_on_expansion(m_dialog, expanded);
}

// ---- The manager's trees and their window ----
TL_tree_list* QDTL_tree_list_manager::CreateTreeList() {
    TL_tree_list* tree = m_trees.emplace_back(std::make_shared<TL_tree_list>()).get();
    tree->SetTreeOwner(TAG_ask<QDTL_tree_list_application>(m_application));
    return tree;
}

void QDTL_tree_list_manager::ReleaseTreeList(TL_tree_list* tree) {
    // The current tree is held by m_current and by the window as well; without this step both
    // would keep it alive after its release.
    if (m_current.get() == tree) SetCurrentTreeList(nullptr);
    std::erase_if(m_trees, [tree](const auto& own) { return own.get() == tree; });
}

void QDTL_tree_list_manager::SetCurrentTreeList(TL_tree_list* tree) {
    // A tree that is not this manager's, or null, leaves the window without a tree.
    const auto own = std::ranges::find(m_trees, tree, &std::shared_ptr<TL_tree_list>::get);
    m_current = own == m_trees.end() ? nullptr : *own;
    update_window();
}

void QDTL_tree_list_manager::SetTitle(const std::string& title) {
    m_title = title;
    update_window();
}

void QDTL_tree_list_manager::Show(bool shown) {
    // Stores the new state and compares the old one, so asking for the present state again creates
    // nothing and sends no event.
    if (std::exchange(m_shown, shown) == shown) return;
    if (!m_window) {
        // The tree is the window's first item, and update_window() relies on that.
        m_window = MT_create_persistent_dialog("", m_title, {{MT_TREE}});
        // Brings in the tree that was made current before there was a window, so that the
        // application finds it there at the created event.
        update_window();
        notify(TL_window_created);
    }
    // Panes and window go through the same call, so they appear and vanish together.
    const auto place = shown ? MT_manage_persistent_dialog : MT_unmanage_persistent_dialog;
    std::ranges::for_each(m_panes, place);
    place(m_window);
    notify(shown ? TL_window_shown : TL_window_hidden);
}

DLG_cb_data_s* QDTL_tree_list_manager::AddPane(const std::string& title, const MT_items& items) {
    DLG_cb_data_s* pane = m_panes.emplace_back(MT_create_persistent_dialog("", title, items));
    // While the window is hidden the pane just waits in m_panes; the next Show(true) puts it up.
    if (m_shown) MT_manage_persistent_dialog(pane);
    return pane;
}

void QDTL_tree_list_manager::update_window() {
    if (!m_window) return;
    m_window->title = m_title;
    m_window->items.front().tree = m_current;
}

void QDTL_tree_list_manager::notify(int event) {
    // The tag yields null once the application is gone, and the event is then dropped.
    if (auto* application = TAG_ask<QDTL_tree_list_application>(m_application)) application->OnNotify(event, nullptr);
}

}  // namespace QDS
