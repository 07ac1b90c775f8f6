// Tree lists: rows with cells, and the nodes that stand in them. Rows and nodes live in the object store, so undo
// restores them together, and the columns with them; what the user did by a gesture (opened, selected, sorted, widened)
// is no matter of undo.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "corebase/om.h"

struct TL_item_s;
struct TL_control_s;
namespace QDS {
class TL_tree_list;
class TL_tree_list_item;
class QDTL_tree_list_application;
class QDTL_macro_handler;
}  // namespace QDS

struct TL_cell_t {
    TL_item_s* item;  // null: the column's header
    long column = 0;
};

// Where a row goes: a row, or one of these.
inline TL_item_s* const TL_null_item = nullptr;
inline TL_item_s* const TL_root = reinterpret_cast<TL_item_s*>(-65536);   // as parent: above the first rows
inline TL_item_s* const TL_last = reinterpret_cast<TL_item_s*>(-65534);   // as neighbour: after the last
inline TL_item_s* const TL_first = reinterpret_cast<TL_item_s*>(-65535);  // before the first

enum { TL_collapse = 1, TL_expand = 2, TL_toggle = 3 };
enum {  // item state; the image is a plain number from 0 to 15
    TL_selected = 0x2,
    TL_drop_highlighted = 0x8,
    TL_bold = 0x10,
    TL_expanded = 0x20,
    TL_expanded_once = 0x40,
    TL_state_image = 0xF000
};
enum {
    TL_no_check = 0,
    TL_unchecked = 1,
    TL_checked = 2,
    TL_first_own_image = 3,
    TL_image_count = 16
};      // state images
enum {  // news for the application
    TL_window_created = 100,
    TL_window_shown = 101,
    TL_window_destroyed = 102,
    TL_window_hidden = 103,
    TL_tree_destroyed = 201,
    TL_expansion_toggled = 302,   // by the user, before the change; data: the item
    TL_selection_cleared = 303,   // the user begins anew
    TL_selection_changing = 304,  // before and after a gesture, however many rows it takes
    TL_selection_changed = 305,
    TL_column_resized = 502  // data: the column, an int
};

// ---- Columns ----
using TL_compare_t = int (*)(QDS::TL_tree_list* tree, long column, TL_item_s* first, TL_item_s* second);
enum { TL_unsorted = 0, TL_ascending = 1, TL_descending = 2 };
enum {  // which fields of a column record are meant
    TL_column_title = 0x1,
    TL_column_type = 0x2,
    TL_column_width = 0x4,
    TL_column_shown = 0x8,
    TL_column_sort = 0x10,
    TL_column_sortable = 0x20,
    TL_column_compare = 0x40,
    TL_column_position = 0x80,
    TL_column_icon = 0x100,
    TL_column_all = 0x1FF,
    TL_column_extra = 0x200
};
struct TL_column_data_t {
    int mask = TL_column_all;
    std::string title{};
    int type = 0;
    int width = 100;
    bool shown = true;
    int sort = TL_unsorted;
    bool sortable = false;
    TL_compare_t compare = nullptr;
    int position = 0;
    bool icon = false;
    unsigned char extra = 0;  // kept for the application
};

struct TL_tree_list_data_s {  // settings, kept with the tree for whoever draws it
    int style = 0;
};

// What a row looks like, apart from its state.
struct TL_display_s {
    std::vector<std::string> cells{};
    std::string icon{}, selected_icon{}, colour{};
    int state_image = 0;
    bool bold = false;
    bool operator==(const TL_display_s&) const = default;
};

// ---- The node that stands in a row ----
class QDS::TL_tree_list_item : public QDS::OM::MethodicObject {
public:
    virtual bool ItemHasChildren(TL_tree_list*, TL_item_s*) { return false; }
    virtual void OnInsertIntoTree(TL_tree_list*, TL_item_s*) {}
    virtual void OnRemoveFromTree(TL_tree_list*, TL_item_s*) {}  // may delete the node
    virtual void OnExpand(TL_tree_list*, TL_item_s*) {}          // makes the child rows, at the first expansion
    virtual void OnSelected(TL_tree_list*, TL_cell_t, bool /*selected*/) {}
    virtual void OnDefaultAction(TL_tree_list*, TL_cell_t);  // double click; unless overridden, it is refused
};

// ---- A row. Deleted by its tree, or with its node ----
struct TL_item_s final : QDS::OM::Object {
private:
    friend class QDS::TL_tree_list;
    template <class T> using Value = QDS::OM::Value<T>;
    void cascade_destroy() override;
    void on_reference_deleted(QDS::OM::Object*, QDS::OM::AttributeId, QDS::OM::Object*, int*) override;
    void on_outlived_undo() override;  // of the row above all others: tells the tree's owner
    void leave_place();
    void take_place(TL_item_s* after);  // under its parent; null: as the first

    Value<TL_item_s*> m_parent{0, "parent"}, m_previous{1, "previous"}, m_next{2, "next"};
    Value<TL_item_s*> m_first{3, "first"}, m_last{4, "last"};  // of its child rows
    QDS::OM::Ref<QDS::TL_tree_list_item> m_node{5, "node"};
    Value<TL_display_s> m_display{6, "display"};
    Value<bool> m_filled{7, "filled"};  // the node has made the child rows
    Value<int> m_order{8, "order"};     // the tree's order in which the child rows stand; 0 since one came
    bool m_open = false;
    std::uint8_t m_check_mark = TL_no_check;  // stands in for the display's state image
    std::uint32_t m_selected = 0;             // its place among the tree's selected rows, from 1
    QDS::TL_tree_list* m_list = nullptr;      // of the row above all others, which is never shown
};

class QDS::TL_tree_list {
public:
    TL_tree_list();
    TL_tree_list(const TL_tree_list&) = delete;
    ~TL_tree_list();

    // ---- Rows ----
    TL_item_s* InsertItem(TL_tree_list_item* node, TL_item_s* parent = TL_root, TL_item_s* after = TL_last);
    void MoveItem(TL_item_s* item, TL_item_s* parent, TL_item_s* after);  // null: to the front
    // Takes it out of the tree with all below it, until it is moved back. It goes with the tree's other rows.
    void HideItem(TL_item_s* item);
    bool IsHidden(TL_item_s* item) const;
    void DeleteItem(TL_item_s* item);  // with all below it; null is allowed
    void DeleteAllItems();
    void StartAnew();          // the same for good: undo does not bring the rows back
    TL_item_s* GetRootItem();  // the first row
    TL_item_s* GetParentItem(TL_item_s* item);
    TL_item_s* GetFirstChildItem(TL_item_s* item,
                                 bool shown_only = false);  // null when collapsed, if only what is shown counts
    TL_item_s* GetNextSiblingItem(TL_item_s* item);
    TL_item_s* GetPrevSiblingItem(TL_item_s* item);
    TL_item_s* GetNextItem(TL_item_s* item);  // depth first, whether shown or not
    std::vector<TL_item_s*> GetAllItems();    // from top to bottom
    std::vector<TL_item_s*> GetHiddenItems();
    std::vector<TL_item_s*> GetShownItems();  // those in expanded branches
    static TL_tree_list* GetTreeOfItem(TL_item_s* item);
    TL_tree_list_item* GetNodeOfItem(TL_item_s* item) { return item ? item->m_node.get() : nullptr; }
    bool ItemHasChildren(TL_item_s* item);           // shows the expander
    bool IsAbove(TL_item_s* one, TL_item_s* other);  // depth first
    void EnsureVisible(TL_cell_t cell);              // expands what is above it

    // ---- Looks ----
    void SetCellText(TL_item_s* item, long column, const std::string& text);
    const std::string& GetCellText(TL_item_s* item, long column) const;  // until the row changes
    void SetItemIcons(TL_item_s* item, const std::string& icon, const std::string& selected_icon);
    void SetItemColour(TL_item_s* item, const std::string& colour);
    const TL_display_s& GetDisplay(TL_item_s* item) const { return item->m_display; }
    int GetItemState(TL_item_s* item, int mask) const;
    void SetItemState(TL_item_s* item, int mask, int value);  // silent
    void SetCheckMark(TL_item_s* item, int image);            // a state image that undo leaves alone

    // ---- Expanding and selecting; only the user's gestures are told to the application and to OnSelected ----
    void ExpandItem(TL_item_s* item, int action, bool by_user = false);
    void SelectItem(TL_item_s* item, bool selected, bool add = false, bool by_user = false);
    // The user's gesture on any number of rows. Unless it adds to the selection, it begins anew.
    void UserSelects(const std::vector<TL_item_s*>& items, bool selected, bool add);
    std::vector<TL_item_s*> GetSelectedItems();  // in the order in which they were selected
    std::vector<TL_item_s*> GetDropHighlightedItems();

    // ---- Columns ----
    int InsertColumn(const TL_column_data_t& column);
    int GetColumnCount() const;
    std::vector<int> GetShownColumns() const;  // from left to right
    bool GetColumnData(long column, TL_column_data_t* data) const;
    void SetColumnData(long column, const TL_column_data_t& data);  // the fields of its mask
    // The rows are kept in the order of the column that says it is sorted, or as they were inserted.
    void Sort();
    void UserSorts(long column);  // a click on its header: upwards, the next time downwards
    void UserResizes(long column, int width);
    int GetFrozenColumns() const;  // how many, from the left, don't scroll
    void SetFrozenColumns(int count);

    // Opens a cell for typing, if its node allows that. One cell is open at a time.
    bool BeginLabelEdit(TL_cell_t cell);
    bool EndLabelEdit(const std::string& text);  // false: no cell was open, or its node refuses the text
    TL_cell_t GetEditedCell() const;             // without a row when there is none
    void UserPointsAt(TL_cell_t cell);           // without a row: the pointer leaves

    const TL_tree_list_data_s& GetTreeData() const { return m_data; }
    void SetTreeData(const TL_tree_list_data_s& data) { m_data = data; }
    QDTL_macro_handler* GetMacroHandler() const;
    void SetMacroHandler(QDTL_macro_handler* handler);  // the one that it has at its end goes with it
    QDTL_tree_list_application* GetTreeOwner() const;
    void SetTreeOwner(QDTL_tree_list_application* owner);

    std::vector<std::size_t> printed_widths;  // of the columns, in characters: what was last printed lines up by them

private:
    friend struct ::TL_item_s;
    TL_item_s* top();         // the parent of the first rows
    TL_item_s* hidden_top();  // the parent of the hidden ones
    TL_item_s* or_top(TL_item_s* item) { return item && item != TL_root ? item : top(); }
    TL_item_s* first_child(TL_item_s* parent);
    void sort_children(TL_item_s* parent);
    void set_selected(TL_item_s* item, bool selected);
    void tell_selected(tag_t row, bool selected);
    void notify(int event, void* data);
    void collect(TL_item_s* parent, bool shown_only, std::vector<TL_item_s*>& items);

    tag_t m_top = NULL_TAG, m_hidden_top = NULL_TAG;  // the tree is outside the store, so it keeps tags
    TL_control_s* const m_control;
    tag_t m_owner = NULL_TAG, m_macro_handler = NULL_TAG;
    tag_t m_edited_row = NULL_TAG, m_pointed_row = NULL_TAG;
    long m_edited_column = 0;
    TL_tree_list_data_s m_data;
};
