// A dialog's tree list as a flat list box. Its owner speaks of rows by tags, which are any numbers of its choice.
#pragma once
#include <array>
#include <unordered_map>
#include <unordered_set>

#include "qdutilsint/export.h"
#include "widgetry/trees/qdtl.h"

namespace QDS {
class QDTL_LISTBOX_app;
}

enum {  // flags of a row
    QDTL_LISTBOX_marked = 1,
    QDTL_LISTBOX_not_editable = 2,
    QDTL_LISTBOX_sorted = 4  // it goes to its place in the order of the texts, not to the end
};
enum {  // what happened to a row
    QDTL_LISTBOX_selected = 0,
    QDTL_LISTBOX_deselected = 1,
    QDTL_LISTBOX_preselected = 2,  // the pointer is over it
    QDTL_LISTBOX_preselection_ended = 3,
    QDTL_LISTBOX_checked = 4,
    QDTL_LISTBOX_unchecked = 5  // also a click on one of the owner's icons
};
enum {  // which options are given
    QDTL_LISTBOX_with_tree_data = 1,
    QDTL_LISTBOX_with_notify = 2,
    QDTL_LISTBOX_with_editing = 4,
    QDTL_LISTBOX_with_width = 8,
    QDTL_LISTBOX_with_dragging = 16,
    QDTL_LISTBOX_with_tooltips = 32
};

struct QDTL_LISTBOX_options_s {  // every callback gets the owner's data last
    using App = QDS::QDTL_LISTBOX_app;
    int which = 0;
    TL_tree_list_data_s* tree_list_data = nullptr;
    void (*notify_cb)(App*, unsigned tag, int event, void*) = nullptr;
    bool (*begin_edit_cb)(App*, unsigned tag, int column, void*) = nullptr;                  // it may be edited
    bool (*end_edit_cb)(App*, unsigned tag, int column, const char* text, void*) = nullptr;  // the text is taken
    const char* edit_status_text = nullptr;  // for the status area meanwhile
    int column_width = 150;                  // in pixels
    bool (*drag_allowed_cb)(App*, unsigned tag, void*) = nullptr;
    int (*drop_type_cb)(App*, unsigned dragged, unsigned target, void*) = nullptr;  // TL_drop_ bits
    void (*drop_cb)(App*, unsigned dragged, unsigned target, int drop_type, void*) = nullptr;
    const char* (*tooltip_cb)(App*, unsigned tag, int column, void*) = nullptr;  // the text stays the owner's
};

namespace QDS {

class QDUTILSINT_EXPORT QDTL_LISTBOX_node : public QDTL_node {
public:
    void OnInsertIntoTree(TL_tree_list* tree, TL_item_s* row) override;
    void OnRemoveFromTree(TL_tree_list* tree, TL_item_s* row) override;  // deletes it
    void OnStateChange(TL_tree_list* tree, TL_item_s* row, int state) override;
    void OnSelected(TL_tree_list* tree, TL_cell_t cell, bool selected) override;
    void OnPreSelected(TL_tree_list* tree, TL_cell_t cell, bool on) override;
    int IsDragAllowed(TL_tree_list* tree, TL_cell_t cell) override;
    int IsValidDropSite(TL_tree_list* tree, TL_cell_t from, TL_cell_t to) override;
    void OnDrop(TL_tree_list* tree, TL_cell_t from, TL_cell_t to, int drop_type, int, void*) override;
    bool OnBeginLabelEdit(TL_tree_list* tree, TL_cell_t cell) override;
    int OnEndLabelEdit(TL_tree_list* tree, TL_cell_t cell, const char* text) override;
    char* GetTooltipText(TL_tree_list* tree, TL_cell_t cell) override;
    char* GetStateIconName(int state) override;

    virtual unsigned GetObjectTag() { return object; }
    virtual void SetLabel(TL_tree_list* tree, TL_item_s* row, const char* text);
    virtual TL_item_s* GetTreeItem() { return item; }

private:
    friend class QDTL_LISTBOX_nodeFactory;
    virtual QDTL_LISTBOX_app* GetApp(TL_tree_list* tree);
    template <class Callback, class... Arguments>
    auto Call(TL_tree_list* tree, Callback QDTL_LISTBOX_options_s::*callback, Arguments... arguments);

    OM::Value<unsigned> object{10, "object"};
    OM::String name{11, "name"};
    OM::Value<int> flags{12, "flags"};
    OM::Value<TL_item_s*> item{13, "item"};
    OM::Ref<QDTL_LISTBOX_app> app{14, "app"};
};

// Deletes itself with its tree. For a tag without a row nothing happens, and questions are answered with 0 or null.
class QDUTILSINT_EXPORT QDTL_LISTBOX_app : public QDTL_tree_list_application {
public:
    bool OnNotify(int code, void* data) override;
    std::string ShortName() override { return name; }
    std::string LongName() override { return name; }
    std::string Identifier() override { return name; }

    virtual void add_node(unsigned tag, const char* text, int flags);
    virtual void remove_node(unsigned tag);
    virtual void clear();
    virtual void do_edit_in_place(unsigned tag, int column);  // a moment later
    virtual void set_node_icon(unsigned tag, const char* icon);
    virtual unsigned short ask_node_checked(unsigned tag);  // TL_unchecked, TL_checked, or one of the owner's icons
    virtual void set_node_checked(unsigned tag, unsigned short state);
    virtual void ask_node_text(unsigned tag, int* count, char*** texts);  // the caller frees the texts and the array
    virtual void set_node_text(unsigned tag, int count, char** texts);
    virtual void set_node_selected(unsigned tag, bool selected);
    virtual void set_checkmark_icons(int n_icons, const char** icons);  // of the states from TL_first_own_image on
    virtual void on_node_deleted(QDTL_LISTBOX_node* node);

    const char* AskCheckmarkIcon(int state) const;
    void SetNodeColor(unsigned tag, const char* colour) const;
    void ensure_node_visible(unsigned tag) const;
    void GetObjects(std::unordered_set<unsigned>& tags) const;
    void GetSelectedObjects(std::unordered_set<unsigned>& tags) const;
    void ask_selected_object(unsigned* tag) const;  // the first one
    DLG_cb_data_s* ask_dialog_data() const { return dialog_data; }

protected:
    friend class QDTL_LISTBOX_appFactory;
    void InitCreate(TL_tree_list* tree_list, const char* title, QDTL_LISTBOX_options_s* options, DLG_cb_data_s* dialog,
                    void* client_data);

private:
    friend class QDTL_LISTBOX_node;
    void TakeOptions(const QDTL_LISTBOX_options_s& options);
    std::unordered_map<unsigned, QDTL_LISTBOX_node*>& Index() const;
    void NoteChange();
    TL_item_s* FindRow(unsigned tag) const;
    TL_item_s* FindSortedPlace(const char* text) const;

    TL_tree_list* tree = nullptr;
    DLG_cb_data_s* dialog_data = nullptr;
    void* closure = nullptr;
    std::string name, edit_status_text;
    QDTL_LISTBOX_options_s callback_data;  // what was not given is null
    OM::LinkSet<QDTL_LISTBOX_node> nodes{5, "nodes"};
    OM::Value<std::array<std::string, TL_image_count>> checkmark_icons{8, "checkmark_icons"};
    // The nodes by their tags. Undo takes back the version but not the index, which is then made anew.
    mutable std::unordered_map<unsigned, QDTL_LISTBOX_node*> index;
    mutable long indexed_version = 0;
    OM::Value<long> version{17, "version"};
};

class QDUTILSINT_EXPORT QDTL_LISTBOX_appFactory {
public:
    static QDTL_LISTBOX_app* Create(TL_tree_list* tree, const char* name, QDTL_LISTBOX_options_s* options,
                                    DLG_cb_data_s* dialog, void* client_data);
};

class QDUTILSINT_EXPORT QDTL_LISTBOX_nodeFactory {
public:
    static QDTL_LISTBOX_node* Create(unsigned tag, const char* name, int flags);
};

}  // namespace QDS
