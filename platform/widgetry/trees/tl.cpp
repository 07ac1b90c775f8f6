/*
 * Keeps the rows of a tree as linked objects under an invisible top, with a second top for hidden
 * rows, and a control object for columns, selection and drop highlights. Sorting is put off: a
 * change gives the header a new order number, and first_child sorts a parent's rows when its own
 * number differs, so walks must begin there. The user's gestures notify the owner and the nodes,
 * while selecting by the program tells neither. Callbacks may delete rows, so code that goes on
 * after one holds them by tag and asks again.
 */
#include "widgetry/trees/tl.h"

#include <algorithm>
#include <map>
#include <optional>
#include <span>

#include "corebase/error.h"
#include "corebase/om_log.h"
#include "corebase/tags_of.h"
#include "widgetry/session/answer.h"
#include "widgetry/trees/qdtl.h"
#include "widgetry/trees/qdtl_macro.h"

using QDS::TL_tree_list;
using QDS::TL_tree_list_item;

static const QDS::OM::Class<TL_tree_list_item, QDS::OM::MethodicObject> node_class{"QDS::TL_tree_list_item", "QDS::TL",
                                                                                   1};
static const QDS::OM::Class<TL_item_s, QDS::OM::Object> item_class{"TL_item_s", "QDS::TL", 2,
                                                                   QDS::OM::window | QDS::OM::follower};

void TL_tree_list_item::OnDefaultAction(TL_tree_list*, TL_cell_t) {
    throw UI_refused("A double click does nothing here.");
}

// The first number given out is 2, as a new header has 1 and take_place marks a parent with 0.
// Numbers do not come back, so a parent sorted under an earlier order cannot pass for sorted.
static int new_order() {
    static int last = 1;
    return ++last;
}

// What a tree knows beside its rows.
struct TL_control_s final : QDS::OM::Object {
    struct Header {
        std::vector<TL_column_data_t> columns;
        int frozen = 0;
        int order = 1;    // another number whenever the rows are to be sorted again
        int changes = 0;  // by the program
    };
    // Empty means that the user has not chosen, and the program's value stands.
    struct Choice {
        std::optional<int> width, sort;
    };

    // Undo takes back what the program has changed, and leaves what the user has chosen since.
    Header& unlogged_header() {  // for the user's gestures, and to look at
        // The cast writes past the undo log, so that a user's sorting or resizing is not a step to
        // be undone.
        auto& now = const_cast<Header&>(header.get());
        // The header's count is undone with it, the control's is not. After the fifth change both
        // are 5; undo brings the header back to 4, and the difference shows that the user's
        // choices must be laid over it again.
        if (now.changes == changes) return now;
        for (TL_column_data_t& column : now.columns) {
            const Choice& choice = choices[column.title];
            column.width = choice.width.value_or(column.width);
            column.sort = choice.sort.value_or(column.sort);
        }
        // The columns may sort differently now, so what the parents were sorted by no longer
        // counts.
        now.order = new_order();
        now.changes = changes;
        return now;
    }
    Header& edit_header() {
        // Must come first: raising both counts below would hide an undo that has not been dealt
        // with, and the user's choices would stay lost.
        unlogged_header();
        Header& now = header.edit();
        now.changes = ++changes;
        return now;
    }

    QDS::OM::Value<Header> header{0, "header"};
    int changes = 0;
    // Columns with the same title share one entry.
    std::map<std::string, Choice> choices;  // by the titles of the columns
    std::vector<tag_t> selected;            // rows in their order, and gaps where some have left
    QDS::OM::LinkSet<TL_item_s> drop_highlighted{2, "drop_highlighted", QDS::OM::not_undoable};
};
static const QDS::OM::Class<TL_control_s, QDS::OM::Object> control_class{"TL_control_s", "QDS::TL", 3, QDS::OM::window};

// ---- A row goes, and its place closes ----
void TL_item_s::on_reference_deleted(QDS::OM::Object*, QDS::OM::AttributeId, QDS::OM::Object*, int*) {
    OM_delete_object(this);
}

// The children go first, while they can still climb through this row to find their tree. The node
// is told before the row leaves its place, and the selection is cleared because its list refers to
// the row. A top has no parent and so no place to leave.
void TL_item_s::cascade_destroy() {
    for (TL_item_s* child = m_first; child; child = child->m_next)
        OM_delete_object(child);  // the dead still know the next
    if (TL_tree_list* list = m_node ? TL_tree_list::GetTreeOfItem(this) : nullptr)
        ERROR_contain([&] { m_node->OnRemoveFromTree(list, this); });  // a row can always be deleted
    if (TL_tree_list* list = m_selected ? TL_tree_list::GetTreeOfItem(this) : nullptr) list->set_selected(this, false);
    if (m_parent) leave_place();
}

// Relinks the neighbours, or the parent where there is none on that side. The row's own links keep
// their values, which lets cascade_destroy step on from a child it has just deleted.
void TL_item_s::leave_place() {
    (m_previous ? m_previous->m_next : m_parent->m_first) = m_next.get();
    (m_next ? m_next->m_previous : m_parent->m_last) = m_previous.get();
}

// The parent must be set already, and the row must be out of its former place. Null means the
// first place. With X put after A in A, B, the links of X are set first, and then A's next and B's
// previous are turned to X.
void TL_item_s::take_place(TL_item_s* after) {
    m_previous = after;
    m_next = after ? after->m_next.get() : m_parent->m_first.get();
    (m_previous ? m_previous->m_next : m_parent->m_first) = this;
    (m_next ? m_next->m_previous : m_parent->m_last) = this;
    // No header has order 0, so the siblings are sorted again when next asked for.
    m_parent->m_order = 0;
}

void TL_item_s::on_outlived_undo() {
    // The list is set on the two tops, not by InsertItem, so an ordinary row has no owner to tell
    // here.
    if (auto* owner = m_list ? m_list->GetTreeOwner() : nullptr) owner->on_outlived_undo();
}

// ---- Rows ----
TL_tree_list::TL_tree_list() : m_control(OM_create_object<TL_control_s>()) {}

TL_tree_list::~TL_tree_list() {
    // The owner hears of it while the rows still exist, and an error of its own must not leave the
    // destructor.
    ERROR_contain([&] { notify(TL_tree_destroyed, this); });
    m_owner = NULL_TAG;
    // The rows go before the control, as a selected row takes itself off the control's list on its
    // way out.
    StartAnew();
    OM_delete_object(GetMacroHandler());
    OM_delete_object(m_control);
}

void TL_tree_list::StartAnew() {
    for (tag_t* above : {&m_hidden_top, &m_top}) {
        TL_item_s* item = TAG_ask<TL_item_s>(*above);
        if (!item) continue;
        OM_delete_object(item);
        // Cleared after the deletion, because the rows find their tree through it while they go.
        // The next call of top makes a new one.
        item->m_list = nullptr;
        *above = NULL_TAG;
    }
}

TL_tree_list* TL_tree_list::GetTreeOfItem(TL_item_s* item) {
    while (item->m_parent) item = item->m_parent;
    return item->m_list;
}

// Made when first needed, and again once the former one is gone. It has no parent, which is how
// the other methods know that a climb has ended.
TL_item_s* TL_tree_list::top() {
    if (TL_item_s* item = TAG_ask<TL_item_s>(m_top)) return item;
    TL_item_s* item = OM_create_object<TL_item_s>();
    item->m_list = this;
    item->m_filled = true;
    m_top = item->tag();
    return item;
}

// It has no parent row either, so walks that start from the visible top do not reach what lies
// under it.
TL_item_s* TL_tree_list::hidden_top() {
    if (TL_item_s* item = TAG_ask<TL_item_s>(m_hidden_top)) return item;
    TL_item_s* item = OM_create_object<TL_item_s>();
    item->belong_to(*top());
    item->m_list = this;
    m_hidden_top = item->tag();
    return item;
}

TL_item_s* TL_tree_list::InsertItem(TL_tree_list_item* node, TL_item_s* parent, TL_item_s* after) {
    parent = or_top(parent);
    // TL_last and TL_first are markers, not rows, and must be replaced before any link is
    // followed.
    if (after == TL_last) after = parent->m_last;
    if (after == TL_first) after = nullptr;
    TL_item_s* item = OM_create_object<TL_item_s>();
    item->belong_to(*top());
    if (node) node->belong_to(*top());
    item->m_node = node;
    item->m_parent = parent;
    item->take_place(after);
    // Called once the row is linked, so that the node can already ask for its parent and add rows
    // below it.
    if (node) node->OnInsertIntoTree(this, item);
    return item;
}

// Here after must be a row under the new parent, or null for the first place. A row already there
// is left alone, also when it is named as its own predecessor, as happens when the last hidden row
// is hidden again.
void TL_tree_list::MoveItem(TL_item_s* item, TL_item_s* parent, TL_item_s* after) {
    parent = or_top(parent);
    if (item == after || (item->m_parent == parent && item->m_previous == after)) return;
    // Needs the former parent, so it comes before the new one is set.
    item->leave_place();
    if (item->m_parent != parent) item->m_parent = parent;
    item->take_place(after);
}

void TL_tree_list::HideItem(TL_item_s* item) {
    SetItemState(item, TL_selected | TL_drop_highlighted, 0);
    MoveItem(item, hidden_top(), hidden_top()->m_last);
    // The edited row may lie below the hidden one, so its whole line of parents is checked. The
    // node does not hear that the edit has ended.
    if (TL_item_s* edited = GetEditedCell().item; edited && IsHidden(edited)) m_edited_row = NULL_TAG;
}

bool TL_tree_list::IsHidden(TL_item_s* item) const {
    while (item->m_parent) item = item->m_parent;
    return item->tag() == m_hidden_top;
}

void TL_tree_list::DeleteItem(TL_item_s* item) { OM_delete_object(item); }

// The last row is asked for anew each time, since each deletion relinks it. The top itself stays.
void TL_tree_list::DeleteAllItems() {
    for (TL_item_s* item : GetHiddenItems()) OM_delete_object(item);
    while (TL_item_s* item = top()->m_last) OM_delete_object(item);
}

// The gate through which sorting happens. After a sort request the header may have order 7 and the
// parent 6: the rows are sorted now, and the parent takes 7, so the next call costs one comparison
// of numbers.
TL_item_s* TL_tree_list::first_child(TL_item_s* parent) {
    if (parent->m_first && parent->m_order != m_control->unlogged_header().order) sort_children(parent);
    return parent->m_first;
}

TL_item_s* TL_tree_list::GetRootItem() { return first_child(top()); }
TL_item_s* TL_tree_list::GetParentItem(TL_item_s* item) {
    TL_item_s* parent = item ? item->m_parent.get() : nullptr;
    // A row right under a top gives null, which keeps the tops out of callers' sight.
    return parent && parent->m_parent ? parent : nullptr;
}
TL_item_s* TL_tree_list::GetFirstChildItem(TL_item_s* item, bool shown_only) {
    return shown_only && !item->m_open ? nullptr : first_child(or_top(item));
}
TL_item_s* TL_tree_list::GetNextSiblingItem(TL_item_s* item) {
    // Called for its sorting alone: without it the link might still follow the former order.
    first_child(item->m_parent);
    return item->m_next;
}
TL_item_s* TL_tree_list::GetPrevSiblingItem(TL_item_s* item) {
    first_child(item->m_parent);
    return item->m_previous;
}

// Visits a row before its children, closed ones included: first child, else next sibling, else the
// next sibling of the nearest parent that has one. The climb ends at the row's own top, so it does
// not cross between visible and hidden rows.
TL_item_s* TL_tree_list::GetNextItem(TL_item_s* item) {
    if (TL_item_s* child = first_child(item)) return child;
    for (; item && item->m_parent; item = item->m_parent)
        if (TL_item_s* next = GetNextSiblingItem(item)) return next;
    return nullptr;
}

// Following the links directly is enough within the loop, as first_child has sorted these
// siblings.
void TL_tree_list::collect(TL_item_s* parent, bool shown_only, std::vector<TL_item_s*>& items) {
    for (TL_item_s* item = first_child(parent); item; item = item->m_next) {
        items.push_back(item);
        if (!shown_only || GetItemState(item, TL_expanded)) collect(item, shown_only, items);
    }
}
std::vector<TL_item_s*> TL_tree_list::GetAllItems() {
    std::vector<TL_item_s*> items;
    collect(top(), false, items);
    return items;
}
std::vector<TL_item_s*> TL_tree_list::GetHiddenItems() {
    std::vector<TL_item_s*> items;
    if (TL_item_s* hidden = TAG_ask<TL_item_s>(m_hidden_top)) collect(hidden, false, items);
    return items;
}
std::vector<TL_item_s*> TL_tree_list::GetShownItems() {
    std::vector<TL_item_s*> items;
    collect(top(), true, items);
    return items;
}

bool TL_tree_list::ItemHasChildren(TL_item_s* item) {
    // The node is asked only until it has filled the row. From then on, the rows that exist
    // decide.
    return item->m_first || (!item->m_filled && item->m_node && item->m_node->ItemHasChildren(this, item));
}

bool TL_tree_list::IsAbove(TL_item_s* one, TL_item_s* other) {
    const auto path_of = [](TL_item_s* item) {
        std::vector<TL_item_s*> path;
        for (; item; item = item->m_parent) path.insert(path.begin(), item);
        return path;
    };
    const auto one_path = path_of(one), other_path = path_of(other);
    const auto [mine, theirs] = std::ranges::mismatch(one_path, other_path);
    // One path is the beginning of the other: a parent is above what lies below it, and a row is
    // not above itself.
    if (mine == one_path.end() || theirs == other_path.end()) return theirs != other_path.end();
    // Different tops: every visible row counts as above the hidden ones.
    if (mine == one_path.begin()) return !IsHidden(one);
    // Both walk on, so that it takes no longer than they are apart.
    for (TL_item_s *ahead = *mine, *behind = *theirs; ahead && behind != *mine;) {
        // With C and F as siblings, ahead goes D, E, F and meets the other after three steps. If
        // behind runs out first without having met C, then C cannot come after it, and is above.
        if (ahead == *theirs || !behind) return true;
        ahead = GetNextSiblingItem(ahead);
        behind = GetNextSiblingItem(behind);
    }
    return false;
}

void TL_tree_list::EnsureVisible(TL_cell_t cell) {
    // Opens the parents, not the row itself.
    for (TL_item_s* above = GetParentItem(cell.item); above; above = GetParentItem(above)) ExpandItem(above, TL_expand);
}

// ---- Looks ----
void TL_tree_list::SetCellText(TL_item_s* item, long column, const std::string& text) {
    if (GetCellText(item, column) == text) return;  // nothing to log
    auto& cells = item->m_display.edit().cells;
    // Room for all columns at once, as cells tend to be filled one by one.
    if (cells.empty()) cells.reserve(GetColumnCount());
    // A text for column 3 of a row with one cell makes four cells, with 1 and 2 empty.
    if (cells.size() <= static_cast<std::size_t>(column)) cells.resize(column + 1);
    cells[column] = text;
}
const std::string& TL_tree_list::GetCellText(TL_item_s* item, long column) const {
    static const std::string none;
    const auto& cells = item->m_display->cells;
    // The cast makes a negative column a huge number, so that it too gives the empty text.
    return static_cast<std::size_t>(column) < cells.size() ? cells[column] : none;
}
void TL_tree_list::SetItemIcons(TL_item_s* item, const std::string& icon, const std::string& selected_icon) {
    TL_display_s& display = item->m_display.edit();
    display.icon = icon;
    display.selected_icon = selected_icon;
}
void TL_tree_list::SetItemColour(TL_item_s* item, const std::string& colour) { item->m_display.edit().colour = colour; }

int TL_tree_list::GetItemState(TL_item_s* item, int mask) const {
    // The image is a number and not a flag, so it is asked for alone. A check mark other than 0
    // covers the node's own image.
    if (mask == TL_state_image) return item->m_check_mark ? item->m_check_mark : item->m_display->state_image;
    // An open row that has lost both its filling and its rows counts as collapsed, so that
    // ExpandItem will ask the node for them again.
    const bool has_rows = item->m_filled || item->m_first;  // undo may have taken away those that the node had made
    const int state = (item->m_selected ? TL_selected : 0) |
                      (m_control->drop_highlighted.has(item) ? TL_drop_highlighted : 0) |
                      (item->m_display->bold ? TL_bold : 0) | (item->m_open && has_rows ? TL_expanded : 0) |
                      (item->m_filled ? TL_expanded_once : 0);
    return state & mask;
}

void TL_tree_list::SetItemState(TL_item_s* item, int mask, int value) {
    // TL_bold alone with value 1 sets it, whatever its bit is. With TL_selected and
    // TL_drop_highlighted as the mask, the value TL_selected selects the row and takes its
    // highlight away.
    const auto is_set = [&](int bit) { return mask == bit ? value != 0 : (value & bit) != 0; };  // one bit takes a bool
    if (mask == TL_state_image) item->m_display.edit().state_image = value;
    if (mask & TL_bold) item->m_display.edit().bold = is_set(TL_bold);
    if (mask & TL_drop_highlighted) {
        if (is_set(TL_drop_highlighted))
            m_control->drop_highlighted.add(item);
        else
            m_control->drop_highlighted.remove(item);
    }
    if (mask & TL_selected) set_selected(item, is_set(TL_selected));
    // Comes last, since it may call the node, which may delete the row.
    if (mask & TL_expanded) ExpandItem(item, is_set(TL_expanded) ? TL_expand : TL_collapse);
}

// From 0 to 255, which is what the field holds; 0 uncovers the node's own state image.
void TL_tree_list::SetCheckMark(TL_item_s* item, int image) { item->m_check_mark = static_cast<std::uint8_t>(image); }

// ---- Expanding and selecting ----
QDS::QDTL_tree_list_application* TL_tree_list::GetTreeOwner() const {
    return TAG_ask<QDTL_tree_list_application>(m_owner);
}
void TL_tree_list::SetTreeOwner(QDTL_tree_list_application* owner) { m_owner = OM_ask_object_tag(owner); }

QDS::QDTL_macro_handler* TL_tree_list::GetMacroHandler() const { return TAG_ask<QDTL_macro_handler>(m_macro_handler); }
void TL_tree_list::SetMacroHandler(QDTL_macro_handler* handler) { m_macro_handler = OM_ask_object_tag(handler); }

void TL_tree_list::notify(int event, void* data) {
    if (QDTL_tree_list_application* owner = GetTreeOwner()) owner->OnNotify(event, data);
}

// A row already in the wanted state causes no notification and no call. Collapsing keeps the rows
// below, so the node fills a row once, not at each opening.
void TL_tree_list::ExpandItem(TL_item_s* item, int action, bool by_user) {
    const bool expanded = GetItemState(item, TL_expanded);
    const bool expand = action == TL_toggle ? !expanded : action == TL_expand;
    if (expanded == expand) return;
    if (by_user) notify(TL_expansion_toggled, item);
    const tag_t tag = item->tag();
    if (expand && !item->m_filled) {
        // Set before the call, so that the node, asking or expanding again from within OnExpand,
        // is not made to fill the row twice.
        item->m_filled = true;
        if (item->m_node) item->m_node->OnExpand(this, item);
    }
    // The node may have deleted the row meanwhile.
    if (TAG_ask_pointer_of_tag(tag)) item->m_open = expand;
}

// A row keeps its place in the list, counted from 1, with 0 for not selected, so that no search is
// needed. With A, B, C at 1, 2, 3, leaving B makes a gap and C stays at 3; when C leaves too, both
// slots are popped and A remains.
void TL_tree_list::set_selected(TL_item_s* item, bool selected) {
    auto& rows = m_control->selected;
    // A row on its way out can be deselected but not selected, even if its node tries.
    selected = selected && !item->is_being_deleted();
    if (selected == (item->m_selected > 0)) return;
    if (selected) {
        rows.push_back(item->tag());
        item->m_selected = static_cast<std::uint32_t>(rows.size());
    } else {
        rows[std::exchange(item->m_selected, 0) - 1] = NULL_TAG;
        while (!rows.empty() && !rows.back()) rows.pop_back();
    }
}

// Returns a copy in the order of selection, so that callers may deselect rows while they walk
// through it.
std::vector<TL_item_s*> TL_tree_list::GetSelectedItems() {
    auto& rows = m_control->selected;
    std::vector<TL_item_s*> items;
    for (const tag_t row : rows)
        if (TL_item_s* item = TAG_ask<TL_item_s>(row)) items.push_back(item);
    // Four rows in ten slots are moved together, five are not. Each row must get its new number,
    // as set_selected uses it as an index.
    if (items.size() * 2 < rows.size()) {  // closes the gaps
        rows.clear();
        for (TL_item_s* item : items) {
            rows.push_back(item->tag());
            item->m_selected = static_cast<std::uint32_t>(rows.size());
        }
    }
    return items;
}
std::vector<TL_item_s*> TL_tree_list::GetDropHighlightedItems() { return m_control->drop_highlighted.all(); }

void TL_tree_list::SelectItem(TL_item_s* item, bool selected, bool add, bool by_user) {
    // Taking one row away must not clear the others, so deselecting counts as adding.
    if (by_user) return UserSelects({item}, selected, add || !selected);
    if (selected && !add)
        for (TL_item_s* other : GetSelectedItems()) set_selected(other, false);
    set_selected(item, selected);
}

void TL_tree_list::tell_selected(tag_t row, bool selected) {
    TL_item_s* item = TAG_ask<TL_item_s>(row);
    // The row may be gone, or already as wanted, through an earlier callback; then its node is not
    // told.
    if (!item || selected == (item->m_selected > 0)) return;
    set_selected(item, selected);
    if (item->m_node) item->m_node->OnSelected(this, {item}, selected);
}

void TL_tree_list::UserSelects(const std::vector<TL_item_s*>& items, bool selected, bool add) {
    // Turned into tags before the first notification, since each callback from here on may delete
    // rows.
    const std::vector<tag_t> rows = OM_tags_of(items);
    notify(TL_selection_changing, nullptr);
    if (!add) {
        // This includes the rows about to be selected: a click on the one selected row tells its
        // node false and then true.
        for (const tag_t row : OM_tags_of(GetSelectedItems())) tell_selected(row, false);
        notify(TL_selection_cleared, nullptr);
    }
    for (const tag_t row : rows) tell_selected(row, selected);
    notify(TL_selection_changed, nullptr);
}

// ---- Typing into a cell, and pointing at one ----
bool TL_tree_list::BeginLabelEdit(TL_cell_t cell) {
    // The node is not asked twice for the same cell. Where no cell is being edited and none is
    // given, both items are null and the answer is false.
    if (GetEditedCell().item == cell.item && m_edited_column == cell.column) return cell.item;
    auto* node = dynamic_cast<QDTL_node*>(GetNodeOfItem(cell.item));
    // A refusal, or a node of another class, leaves no edit open. An edit open elsewhere is
    // replaced without a call to its node.
    m_edited_row = node && node->OnBeginLabelEdit(this, cell) ? cell.item->tag() : NULL_TAG;
    m_edited_column = cell.column;
    return m_edited_row;
}

bool TL_tree_list::EndLabelEdit(const std::string& text) {
    const TL_cell_t cell = GetEditedCell();
    // The edit is over before the node is asked, so a refusal closes it as well.
    const tag_t row = std::exchange(m_edited_row, NULL_TAG);
    auto* node = dynamic_cast<QDTL_node*>(GetNodeOfItem(cell.item));
    if (!node || node->OnEndLabelEdit(this, cell, text.c_str()) != TL_edit_accepted) return false;
    // The node may accept the text and delete its row while doing so; the edit still counts as
    // accepted.
    if (TAG_ask_pointer_of_tag(row)) SetCellText(cell.item, cell.column, text);
    return true;
}

TL_cell_t TL_tree_list::GetEditedCell() const { return {TAG_ask<TL_item_s>(m_edited_row), m_edited_column}; }

void TL_tree_list::UserPointsAt(TL_cell_t cell) {
    const auto tell = [&](tag_t row, bool on) {
        TL_item_s* item = TAG_ask<TL_item_s>(row);
        if (auto* node = dynamic_cast<QDTL_node*>(GetNodeOfItem(item)))
            node->OnPreSelected(this, {item, cell.column}, on);
    };
    // What is remembered is the row, so moving between cells of one row tells nobody. The new row
    // is stored before either node is called.
    const tag_t former = std::exchange(m_pointed_row, OM_ask_object_tag(cell.item));
    if (former == m_pointed_row) return;
    tell(former, false);
    tell(m_pointed_row, true);
}

// ---- Columns ----
int TL_tree_list::GetColumnCount() const { return static_cast<int>(m_control->unlogged_header().columns.size()); }

std::vector<int> TL_tree_list::GetShownColumns() const {
    const auto& columns = m_control->unlogged_header().columns;
    std::vector<int> shown;
    for (int column = 0; column < GetColumnCount(); ++column)
        if (columns[column].shown) shown.push_back(column);
    // Numbers are sorted by position: positions 2, 0, 1 give the columns 1, 2, 0. Columns at the
    // same position stay in the order of their numbers.
    std::ranges::stable_sort(shown, {}, [&](int column) { return columns[column].position; });
    return shown;
}

int TL_tree_list::InsertColumn(const TL_column_data_t& column) {
    const int number = GetColumnCount();
    // The number is the index in the header, and it replaces whatever position the caller has
    // given.
    m_control->edit_header().columns.emplace_back(column).position = number;
    // The new column may bring a sort direction with it.
    Sort();
    return number;
}

// Serves reading and writing alike; the mask itself is not copied.
static void copy_fields(const TL_column_data_t& from, TL_column_data_t& to, int mask) {
    if (mask & TL_column_title) to.title = from.title;
    if (mask & TL_column_type) to.type = from.type;
    if (mask & TL_column_width) to.width = from.width;
    if (mask & TL_column_shown) to.shown = from.shown;
    if (mask & TL_column_sort) to.sort = from.sort;
    if (mask & TL_column_sortable) to.sortable = from.sortable;
    if (mask & TL_column_compare) to.compare = from.compare;
    if (mask & TL_column_position) to.position = from.position;
    if (mask & TL_column_icon) to.icon = from.icon;
    if (mask & TL_column_extra) to.extra = from.extra;
}
bool TL_tree_list::GetColumnData(long column, TL_column_data_t* data) const {
    // The false past the last column is what callers' loops over the columns end on.
    if (column < 0 || column >= GetColumnCount()) return false;
    copy_fields(m_control->unlogged_header().columns[column], *data, data->mask);
    return true;
}
void TL_tree_list::SetColumnData(long column, const TL_column_data_t& data) {
    if (column < 0 || column >= GetColumnCount()) return;
    TL_column_data_t& changed = m_control->edit_header().columns[column];
    copy_fields(data, changed, data.mask);
    // Looked up after the copy, and so under the new title if that has changed. A width or sort
    // set by the program drops the user's choice, which would otherwise be laid over it after an
    // undo.
    auto& [width, sort] = m_control->choices[changed.title];
    if (data.mask & TL_column_width) width.reset();
    if (data.mask & TL_column_sort) sort.reset();
    if (data.mask & (TL_column_sort | TL_column_compare)) Sort();
}

void TL_tree_list::Sort() { m_control->unlogged_header().order = new_order(); }  // when the rows are next asked for

void TL_tree_list::UserSorts(long column) {
    auto& header = m_control->unlogged_header();
    // Ascending turns to descending, and everything else to ascending. A column that does not
    // exist throws here, before anything is changed.
    const int direction = header.columns.at(column).sort == TL_ascending ? TL_descending : TL_ascending;
    for (TL_column_data_t& other : header.columns) other.sort = TL_unsorted;
    header.columns[column].sort = direction;
    // The unsorted columns are recorded too, so that an undo does not bring back a sort that the
    // user has replaced.
    for (const TL_column_data_t& each : header.columns) m_control->choices[each.title].sort = each.sort;
    header.order = new_order();
}

void TL_tree_list::UserResizes(long column, int width) {
    TL_column_data_t& resized_column = m_control->unlogged_header().columns.at(column);
    resized_column.width = width;
    m_control->choices[resized_column.title].width = width;
    // The owner gets a pointer to this local, which is good for the length of the call.
    int resized = static_cast<int>(column);
    notify(TL_column_resized, &resized);
}

int TL_tree_list::GetFrozenColumns() const { return m_control->unlogged_header().frozen; }
void TL_tree_list::SetFrozenColumns(int count) { m_control->edit_header().frozen = count; }

// Compare functions are often no strict order, which std::sort does not survive. Each half is sorted to its end before
// the other, so that the rows at hand stay in the cache; what is in order already costs one comparison for each pair.
template <class Before>
static void merge_sort(std::span<TL_item_s*> items, std::span<TL_item_s*> merged, Before before) {
    if (items.size() < 2) return;
    const auto left = items.first(items.size() / 2), right = items.subspan(left.size());
    // Both halves can share the buffer, as each is done with it before the other starts and before
    // the merge.
    merge_sort(left, merged, before);
    merge_sort(right, merged, before);
    // The halves already follow one another, so there is nothing to merge. For 3, 1, 2 the right
    // half 1, 2 passes this test, but 1 comes before 3, and the merge gives 1, 2, 3.
    if (!before(right.front(), left.back())) return;
    // Takes from the left on a tie, so equal rows keep their order. Each row is written once
    // whatever the comparison says, so an inconsistent one spoils the order but loses no row.
    const auto end = std::ranges::merge(left, right, merged.begin(), before).out;
    std::copy(merged.begin(), end, items.begin());
}

void TL_tree_list::sort_children(TL_item_s* parent) {
    // Marked before sorting, so that a compare function asking for these rows does not start the
    // sort again.
    parent->m_order = m_control->unlogged_header().order;
    const auto& columns = m_control->unlogged_header().columns;
    // The first column that has both a direction and a compare function decides alone. Without
    // one, the rows stay as they are; their order of insertion is not restored.
    const auto column = std::ranges::find_if(columns, [](const auto& c) { return c.sort && c.compare; });
    if (column == columns.end() || parent->m_first == parent->m_last) return;
    const long index = column - columns.begin();
    // Copied, so that the sort does not depend on the header while the compare function runs.
    const auto [compare, descending] = std::pair(column->compare, column->sort == TL_descending);
    std::vector<TL_item_s*> items;
    for (TL_item_s* item = parent->m_first; item; item = item->m_next) items.push_back(item);
    std::vector<TL_item_s*> merged(items.size());
    merge_sort(items, merged, [&, compare = compare, descending = descending](TL_item_s* first, TL_item_s* second) {
        const int order = compare(this, index, first, second);
        // Descending turns the test round and not the result, so equal rows keep their order in
        // both directions.
        return descending ? order > 0 : order < 0;
    });
    // Writes only links that change: if the last two of many rows swap, those further up are not
    // touched.
    const auto place = [](auto& link, TL_item_s* item) {
        if (link.get() != item) link = item;
    };
    for (std::size_t i = 0; i < items.size(); ++i) {
        place(items[i]->m_previous, i ? items[i - 1] : nullptr);
        place(items[i]->m_next, i + 1 < items.size() ? items[i + 1] : nullptr);
    }
    place(parent->m_first, items.front());
    place(parent->m_last, items.back());
}
