// What navigators are made of: nodes with menus and drag and drop, the application that owns a tree, and the manager
// that hosts its dialogs in a panel of the application's window.
#pragma once
#include <functional>
#include <string>

#include "widgetry/dialogs/mt.h"
#include "widgetry/palettes/ddm.h"
#include "widgetry/trees/tl.h"

struct TL_point_s {
    int x = 0, y = 0;
};

// ---- Menus: arrays of entries, ended by an end entry ----
enum { TL_menu_command = 1, TL_menu_separator = 2, TL_menu_cascade = 4, TL_menu_end = 5 };
enum {
    TL_menu_checked = 0x1,
    TL_menu_unchecked = 0x2,
    TL_menu_default = 0x4,
    TL_menu_insensitive = 0x10,
    TL_menu_hidden = 0x40
};
struct TL_menu_entry_s {
    int kind = TL_menu_end;
    int flags = 0;
    int command = 0;
    void* user_data = nullptr;
    const char* label = nullptr;
    const char* bitmap = nullptr;
    const char* second_text = nullptr;
    TL_menu_entry_s* submenu = nullptr;  // of an end entry: what follows the cascade entry in the menu above
};
static_assert(sizeof(TL_menu_entry_s) == 56);

// Links the ends of the submenus back to the menu above them, and the menu's own end to the given entry.
void TL_menu_load(TL_menu_entry_s* menu, TL_menu_entry_s* back);
// A loaded copy with translated labels, in the heap; QDTL_free_menu frees it.
TL_menu_entry_s* QDTL_load_and_translate_menu(const TL_menu_entry_s* menu);
void QDTL_free_menu(TL_menu_entry_s* menu);

// ---- Dragging and editing ----
enum { TL_drop_refused = 0, TL_drop_on = 8, TL_drop_before = 16, TL_drop_after = 32 };  // bits: where a row may land
enum { TL_edit_refused = 2, TL_edit_accepted = 3 };

namespace QDS {

class QDTL_node : public TL_tree_list_item {
public:
    virtual TL_menu_entry_s* GetContextMenu(TL_tree_list*, TL_cell_t, TL_point_s) { return nullptr; }
    virtual void OnMenuCommand(TL_tree_list*, TL_cell_t, int /*command*/, void* /*data*/) {}
    virtual void FreeMenu(TL_menu_entry_s*) {}
    virtual int IsDragAllowed(TL_tree_list*, TL_cell_t) { return 0; }
    virtual int IsValidDropSite(TL_tree_list*, TL_cell_t /*from*/, TL_cell_t /*to*/) { return 0; }
    virtual void OnDrop(TL_tree_list*, TL_cell_t /*from*/, TL_cell_t /*to*/, int /*where*/, int, void*) {}
    virtual bool OnBeginLabelEdit(TL_tree_list*, TL_cell_t) { return false; }  // the user may type into the cell
    // Once it is accepted, the cell shows the text as typed, even where the node has put in another.
    virtual int OnEndLabelEdit(TL_tree_list*, TL_cell_t, const char* /*text*/) { return TL_edit_refused; }
    virtual void OnStateChange(TL_tree_list*, TL_item_s*, int /*state*/) {}     // a click on its state image, as it is
    virtual void OnPreSelected(TL_tree_list*, TL_cell_t, bool /*on*/) {}        // the pointer comes, or goes
    virtual char* GetTooltipText(TL_tree_list*, TL_cell_t) { return nullptr; }  // the caller frees these two
    virtual char* GetStateIconName(int /*state*/) { return nullptr; }
    virtual void PrintTestData(TL_tree_list*, TL_item_s*) {}
};

class QDTL_tree_list_application : public OM::MethodicObject {
public:
    virtual bool OnNotify(int /*event*/, void* /*data*/) { return false; }
    virtual TL_menu_entry_s* GetContextMenu(TL_tree_list*, TL_cell_t, TL_point_s) { return nullptr; }
    virtual void OnMenuCommand(TL_tree_list*, TL_cell_t, int /*command*/, void* /*data*/) {}
    virtual void FreeMenu(TL_menu_entry_s*) {}
    // True when the drop is dealt with. Else the node of each dragged row is told.
    virtual bool OnDrop(TL_tree_list*, int* /*count*/, TL_item_s** /*rows*/, long /*column*/, TL_cell_t /*to*/,
                        int /*where*/, int, void*) {
        return false;
    }
    // Rows leave the tree: the formats they come in, with names, sizes in bytes and data, which the caller frees.
    virtual DDM_droptype_t OnExtDragStart(TL_tree_list*, int /*count*/, TL_item_s** /*rows*/, long /*column*/,
                                          int* /*formats*/, char*** /*names*/, int** /*sizes*/, void*** /*data*/) {
        return DDM_no_drop;
    }
    virtual std::string ShortName() { return ""; }
    virtual std::string LongName() { return ""; }
    virtual std::string Identifier() { return ""; }
};

// Whether the nodes' test data are to hold their cells as well.
void GetColumnValidation(bool* validate);
void SetColumnValidation(bool validate);

enum { QDTL_dialog_expanded = 4 };  // dialog state: open on screen, not only a title bar

// Hosts dialogs in a panel of the application's window, where the user expands and collapses them. One that was made
// for an application also keeps that application's trees, and shows one of them in a window.
class QDTL_tree_list_manager {
public:
    using Expansion = std::function<void(DLG_cb_data_s* dialog, bool expanded)>;
    explicit QDTL_tree_list_manager(Expansion on_expansion = {}) : m_on_expansion(std::move(on_expansion)) {}
    explicit QDTL_tree_list_manager(QDTL_tree_list_application* application) : m_application(application->tag()) {}
    ~QDTL_tree_list_manager();
    QDTL_tree_list_manager(const QDTL_tree_list_manager&) = delete;

    // The dialog's creation callbacks run before this returns. The title is localised already.
    DLG_cb_data_s* CreateDialog(const std::string& title, const MT_attributes_s& attributes, const MT_items& items);
    void DeleteDialog();
    DLG_cb_data_s* AskDialog() const { return m_dialog; }
    int AskDialogState(int mask) const { return (m_expanded ? QDTL_dialog_expanded : 0) & mask; }
    void SetExpanded(bool expanded);  // by the user

    TL_tree_list* CreateTreeList();
    void ReleaseTreeList(TL_tree_list* tree);     // one that is not the manager's is left alone
    void SetCurrentTreeList(TL_tree_list* tree);  // null, or one that is not the manager's: none
    void SetTitle(const std::string& title);
    void Show(bool shown);  // the window is made when it is first shown
    // A pane under the tree, which comes and goes with the window. The title is localised already.
    DLG_cb_data_s* AddPane(const std::string& title, const MT_items& items);

private:
    void update_window();
    void notify(int event);

    tag_t m_application = NULL_TAG;
    std::vector<std::shared_ptr<TL_tree_list>> m_trees;
    std::shared_ptr<TL_tree_list> m_current;
    std::string m_title;
    DLG_cb_data_s* m_window = nullptr;
    std::vector<DLG_cb_data_s*> m_panes;
    bool m_shown = false;

    DLG_cb_data_s* m_dialog = nullptr;
    bool m_expanded = false;
    Expansion m_on_expansion;
};

// The caller deletes it.
inline QDTL_tree_list_manager* QDTL_create_tree_manager(QDTL_tree_list_application* application) {
    return new QDTL_tree_list_manager(application);
}

}  // namespace QDS
