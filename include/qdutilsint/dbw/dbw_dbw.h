// The session's dependency browser. It serves all "Dependencies" and details dialogs: their trees show the same and are
// kept in step. While one is open on screen, the object selected in the session is the root.
#pragma once
#include <vector>

#include "modelstore/part.h"
#include "qdutilsint/dbw/dbw.h"

namespace QDS {

class DBW_details_appl;
class DBW_rules;

class QDUTILSINT_EXPORT DBW_dbw : public QDTL_tree_list_application,
                                  public NAV_shared_node_owner,
                                  public Part::Context::IContextEventListener {
public:
    enum DialogItem { DisplayMode, Forward, Back, ExpandNextLevel, Created, Tree };

    // ---- Told by the object store, the trees and the session ----
    void destroy() override;  // it lasts as long as the session: this and unload are internal errors
    virtual void unload();
    void cascade_destroy() override {}
    virtual void cascade_unload() {}
    void on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) override;
    void on_outlived_undo() override;
    bool OnNotify(int event, void* data) override;
    TL_menu_entry_s* GetContextMenu(TL_tree_list* tree, TL_cell_t cell, TL_point_s point) override;
    void OnMenuCommand(TL_tree_list* tree, TL_cell_t cell, int command, void* data) override;
    void FreeMenu(TL_menu_entry_s* menu) override;
    bool OnDrop(TL_tree_list*, int*, TL_item_s**, long, TL_cell_t, int, int, void*) override { return true; }
    std::string ShortName() override;
    std::string LongName() override;
    std::string Identifier() override { return "DBW"; }
    void OnActiveContextEvent(const Part::Context::ActiveContextEvent* event) override;
    const char* GetContextEventListenerName() override { return "DBW_dbw ContextEventListener"; }

    // ---- Trees, rows and nodes; arrays are the caller's to free ----
    virtual void GetItemsOfObject(TL_tree_list* tree, Object* object, int* count, TL_item_s*** items);
    virtual void AskTrees(int* count, TL_tree_list*** trees);
    virtual void AskDetailsTrees(int* count, TL_tree_list*** trees);
    virtual void AddNodeToDBW(NAV_shared_node* node);
    void RemoveNodeFromDBW(NAV_shared_node* node) override;
    virtual NAV_rules* AskRules();
    virtual void SetRules(DBW_rules* rules);
    std::vector<NAV_shared_node*> GetAllNodes()
        const;  // those added since the trees were last emptied, the oldest first

    // ---- Dialogs ----
    virtual void AddDialog(TL_tree_list* tree, DLG_cb_data_s* dialog, QDTL_tree_list_manager* manager);
    virtual void AddDetailsDialog(TL_tree_list* tree, DLG_cb_data_s* dialog, QDTL_tree_list_manager* manager);
    virtual void DeleteDialog(QDTL_tree_list_manager* manager);
    virtual void DeleteDetailsDialog(QDTL_tree_list_manager* manager);
    virtual DLG_cb_data_s* AskDialog(TL_tree_list* tree);
    virtual QDTL_tree_list_manager* AskManager(TL_tree_list* tree);
    virtual bool IsDialogInDBW(DLG_cb_data_s* dialog);
    virtual int AllocateDialogId();
    // The manager's user opened or closed a dialog in its panel.
    virtual void OnDialogExpand(DLG_cb_data_s* dialog);
    virtual void OnDialogCollapse(DLG_cb_data_s* dialog);
    virtual void CheckVisibilityWithDialog(DLG_cb_data_s* dialog);
    bool GetIsDependenciesPanelActive() const { return is_dbw_active; }
    void SetIsDependenciesPanelActive(bool active) { is_dbw_active = active; }
    bool GetIsDetailsActive() const { return is_details_active; }
    void SetIsDetailsActive(bool active) { is_details_active = active; }

    // ---- The root, and the selection that it follows ----
    tag_t GetRootEntity() const { return OM_ask_object_tag(root_entity); }
    virtual void OnEntitySelect(tag_t entity, bool selected);
    virtual void Regenerate(bool force);  // from the present selection
    virtual void RefreshDBWAndDetails();  // follows the selection when the user's present step is over
    // True while a row's object is being selected: it is highlighted, and does not become the root.
    virtual bool AskSelectionInDBW();
    virtual void SetSelectionInDBW(bool in_dbw);

    // ---- History: the last ten roots ----
    virtual void GoBack();
    virtual void GoForward();
    virtual void ClearHistory();
    int GetNumHistoryItems() const { return static_cast<int>(root_entities.size()); }
    int GetCurrentHistoryIndex() const { return current_history_index; }
    tag_t GetHistoryItem(int index) const { return OM_ask_object_tag(root_entities[index]); }  // from 0, the oldest
    void SetCurrentHistoryIndex(int index) { current_history_index = index; }
    void Repair();                            // leaves out what was deleted
    void OnDirectObjectDelete(tag_t object);  // leaves it out, and what came after it when it is the current root
    void OnPartClose(tag_t part);
    void OnPreChangeActiveRootPart();
    void OnPreChangeActiveWorkPart() { OnPreChangeActiveRootPart(); }
    static bool GetPersistentMode();  // the history outlives changes of the model

    // ---- Looks ----
    virtual unsigned char AskDisplayMode();
    virtual void SetDisplayMode(unsigned char mode);
    virtual bool IsFolderExpanded(bool children);
    virtual void ExpandNext();
    virtual void BackAvailable(bool available);
    virtual void ForwardAvailable(bool available);
    virtual void ExpandNextAvailable(bool available);
    bool HasChosenDisplayMode() const { return has_chosen_mode; }  // or still has the one that it began with

private:
    friend struct DBW_dbwFactory;
    struct HostedTree {
        DLG_cb_data_s* dialog;
        QDTL_tree_list_manager* manager;
        TL_tree_list* tree;
        // Of a details tree that a client has filled: how to clear it, and what the client keeps for that.
        DBW_delete_details_fn_t delete_details = nullptr;
        void* closure = nullptr;
    };
    using HostedTrees = std::vector<HostedTree>;
    struct Selection {
        int count;  // 2 means more than one
        tag_t tag;  // the first
    };

    void InitCreate();
    void DBW__register_selection_client();
    void DBW__register_callbacks();
    void DBW__on_selection_event(int reason, tag_t object);
    void DBW__on_update_start();
    void DBW__on_update_end();
    void DBW__on_part_deleted(tag_t part);
    void DBW__on_undo();

    Selection DBW__ask_single_selection() const;
    bool DBW__show_root(tag_t object, bool from_history);  // into empty trees; false when it has no row
    void DBW__clear_trees();
    void replace_root(tag_t object, bool from_history);  // the trees are left empty when it has no row
    void DBW__delayed_refresh();
    void DBW__select_in_session(tag_t object);
    void follow_outside_selection(Selection selection, bool selected);
    void highlight_rows(tag_t entity, bool selected);

    void record_root(Object* object);
    void forget_forward_roots();
    tag_t current_entry() const;
    bool stands_on_unshown_entry() const;
    bool can_go_back() const;
    bool has_entries_ahead() const { return current_history_index < GetNumHistoryItems() - 1; }

    void DBW__fill_details(tag_t object);
    void DBW__clear_details();
    void show_details_of_selection();

    template <class T> const HostedTree* find(T HostedTree::*field, T value) const;
    void follow_expansion(TL_item_s* item);
    void show_display_mode();

    OM::Ref<DBW_rules> display_rules{1, "display_rules"};
    OM::Ref<DBW_details_appl> details_application{2, "details_application"};
    OM::RefArray<Object> root_entities{3, "root_entities"};  // the newest last
    OM::Value<int> current_history_index{4, "current_history_index"};
    OM::Ref<Object> root_entity{5, "root_entity"};
    OM::Value<unsigned char> display_mode{6, "display_mode", DBW_DISPLAY_TERSE};
    OM::Ref<Object> details_root_entity{7, "details_root_entity", OM::not_undoable};

    // What the user has open is no matter of undo.
    HostedTrees dialogs, details_dialogs;
    int next_dialog_id = 7200;
    bool is_dbw_active = false, is_details_active = false;  // a dialog of the kind is open on screen
    bool in_dbw_selection = false;
    bool has_chosen_mode = false;
    bool selection_delayed = false;  // the latest selection was made within the browser
    bool children_folder_expanded = true, parents_folder_expanded = false;
    int selection_client = 0;
    int refresh = 0;  // the pending work procedure
};

struct QDUTILSINT_EXPORT DBW_dbwFactory {
    static DBW_dbw* Create();
};

// While it lives, what is selected is selected within the browser.
class DBW_selecting {
public:
    explicit DBW_selecting(DBW_dbw& dbw) : m_dbw(dbw), m_before(dbw.AskSelectionInDBW()) {
        dbw.SetSelectionInDBW(true);
    }
    DBW_selecting(const DBW_selecting&) = delete;
    ~DBW_selecting() { m_dbw.SetSelectionInDBW(m_before); }

private:
    DBW_dbw& m_dbw;
    const bool m_before;
};

}  // namespace QDS
