// A view's columns, and their layout, which lasts from session to session.
#include <optional>
#include <utility>

#include "corebase/list_changes.h"
#include "corebase/numbers.h"
#include "corebase/reg.h"
#include "qdutilsint/nav/Nav_Navigator.h"
#include "qdutilsint/nav/Nav_NavigatorColumn.h"
#include "qdutilsint/nav/Nav_NavigatorView.h"
#include "src/nav/Nav_Internal.h"
#include "src/nav/shared_tree.h"

namespace QDS::Nav {

// A std::string must not be made from a null pointer, so a missing title becomes an empty one.
static std::string text_of(const char* title) { return title ? title : ""; }

// ---- The columns ----
void NavigatorView::CreateColumns() { raise_abstract(this, "NavigatorView::CreateColumns"); }
// Called before the row of an object is made, so that a derived view can add columns which that
// object needs.
void NavigatorView::CreateObjectColumns(OM::Object*) {}

// Works on a copy with the null entries dropped, so a place in the result need not be the place in
// m_columns: A, null, B comes back as A, B.
std::vector<NavigatorColumn*> NavigatorView::GetColumnsRange() const {
    std::vector<NavigatorColumn*> columns = m_columns.get();
    std::erase(columns, nullptr);
    return columns;
}

// A removed column leaves a gap among the indexes.
std::vector<NavigatorColumn*> NavigatorView::ArrangedColumns() const {
    std::vector<NavigatorColumn*> columns = GetColumnsRange();
    // Stable, so columns that share an index keep the order in which they are stored.
    std::ranges::stable_sort(columns, {}, &NavigatorColumn::GetColumnIndex);
    return columns;
}

// Takes a place in m_columns, whereas GetColumn takes the column's index, which changes when
// columns are arranged anew. The entry found may be null.
NavigatorColumn* NavigatorView::GetColumnAt(int place) const {
    check_index(place, GetNumberOfCols());
    return m_columns[place];
}

NavigatorColumn* NavigatorView::GetColumn(int index) {
    CheckTree();
    for (std::size_t i = 0; i < m_columns.size(); ++i)  // without a list, since each selected row asks
        if (NavigatorColumn* column = m_columns[i]; column && column->GetColumnIndex() == index) return column;
    // No column may have the index asked for, for instance after a removal and before Redraw has
    // closed the gap.
    return nullptr;
}

// Letter case does not matter, and the first match in stored order wins. A null title finds a
// column without one.
NavigatorColumn* NavigatorView::FindColumn(const char* title) {
    CheckTree();
    for (NavigatorColumn* column : GetColumnsRange())
        if (STR_compare_i(text_of(column->ask_utf_title()), text_of(title)) == 0) return column;
    return nullptr;
}

void NavigatorView::AddColumn(NavigatorColumn* column) {
    if (!require(column, "column != NULL")) return;
    std::vector<NavigatorColumn*> columns = m_columns.get();
    // Taken before the column joins the list, so the first column gets 0 and a new one starts
    // behind the others.
    column->SetColumnIndex(GetNumberOfCols());
    columns.push_back(column);
    m_columns = columns;
    // Without a list the column is still kept in m_columns, but has no counterpart in a tree.
    if (!CheckTree()) return;
    column->set_tl_column(m_treeList->InsertColumn(
        {.title = text_of(column->ask_title()), .type = column->ask_type(), .width = column->ask_width()}));
}

void NavigatorView::RemoveColumn(NavigatorColumn* column) {
    CheckTree();
    if (!require(column, "navColumn != NULL")) return;
    column->Hide();
    std::vector<NavigatorColumn*> columns = m_columns.get();
    // A column that is not in this view's list is hidden but not deleted. One that is in it leaves
    // the list before it is deleted, so m_columns does not keep it.
    if (!std::erase(columns, column)) return;
    m_columns = columns;
    OM_delete_object(column);
}

int NavigatorView::RemoveAllColumns() {
    const int count = GetTreeList() ? GetNumberOfCols() : 0;
    const std::vector<NavigatorColumn*> columns = GetColumnsRange();
    // Emptied before the columns are deleted, so that nothing called meanwhile finds a dying
    // column through m_columns. The count returned is the one from before, or 0 without a tree
    // list.
    m_columns = std::vector<NavigatorColumn*>();
    for (NavigatorColumn* column : columns) {
        if (GetTreeList()) column->Hide();
        OM_delete_object(column);
    }
    return count;
}

void NavigatorView::UpdateColumns(INavigatorItem* item) {
    if (!CheckTree() || !require(item, "pItem != NULL")) return;
    for (NavigatorColumn* column : GetColumnsRange()) column->SetColumnItemValue(item);
}

void NavigatorView::SetFrozenColumns(int count) {
    // Kept even when there is no list to apply it to.
    m_nFrozenColumns = count;
    if (CheckTree()) m_treeList->SetFrozenColumns(count);
}

// The label of a row stands in the first cell, whatever else does. A row of another library may have none.
static void clear_cells(TL_tree_list* tree, INavigatorItem* row) {
    ERROR_contain([&] { tree->SetCellText(row->GetTreeItem(), 0, row->GetItemText().to_locale()); });
    for (int column = 1; column < tree->GetColumnCount(); ++column) tree->SetCellText(row->GetTreeItem(), column, "");
}

// Makes the tree's columns match the arranged ones, place by place, and numbers the indexes
// without gaps: 0, 2 and 5 become 0, 1 and 2. Tree columns are reused rather than deleted, so
// their cells may have to be cleared.
void NavigatorView::Redraw() {
    if (!CheckTree()) return;
    int place = 0;
    bool moved = false;
    for (NavigatorColumn* column : ArrangedColumns()) {
        // Must be read before set_tl_column below overwrites the old place.
        moved |= column->ask_tl_column() != place;
        // Place grows by one a turn, so it can be at most equal to the count here and one
        // insertion is enough.
        if (place == m_treeList->GetColumnCount()) m_treeList->InsertColumn({});  // it was made in another tree
        m_treeList->SetColumnData(place, {.title = text_of(column->ask_title()),
                                          .type = column->ask_type(),
                                          .width = column->ask_width(),
                                          .shown = column->ask_shown(),
                                          .sort = TL_unsorted,
                                          .sortable = column->ask_sortable(),
                                          .compare = column->m_compare,
                                          .position = place,
                                          .icon = column->ask_display_icon()});
        column->SetColumnIndex(place);
        column->set_tl_column(place++);
    }
    // Surplus tree columns are hidden, not deleted, and the mask limits the change to showing and
    // sorting.
    for (; place < m_treeList->GetColumnCount(); ++place)  // left by removed columns, or by another view
        m_treeList->SetColumnData(place, {.mask = TL_column_shown | TL_column_sort, .shown = false});
    if (moved)  // else a column that leaves a cell empty would show what stood there before
        for (INavigatorItem* row : AllRows()) clear_cells(m_treeList, row);
    // Comes last, when each column knows its final place in the tree.
    Update();
}

// ---- The layout: "Name,On,100:Type,Off,80" ----
static const char headers_value[] = "Column Headers", frozen_value[] = "FrozenColumns";

namespace {
// One column as it is stored: "Type,Off,80" is the title Type, hidden, 80 wide.
struct LayoutEntry {
    std::string title;
    bool shown;
    int width;  // in pixels
};
}  // namespace

// Read from the end, because the title may hold commas. In "Size, mm,On,100" the last comma parts
// off the width 100, the rest ends with ",On", and what stands before that is the title "Size,
// mm". A text of another form, or with a negative width, is no entry.
static std::optional<LayoutEntry> read_entry(std::string_view text) {
    const std::size_t last_comma = text.rfind(',');
    if (last_comma == text.npos) return {};
    const std::string_view head = text.substr(0, last_comma), digits = text.substr(last_comma + 1);
    const bool shown = head.ends_with(",On");
    if (!shown && !head.ends_with(",Off")) return {};
    const std::optional width = STR_read_number<int>(digits);
    if (!width || *width < 0) return {};
    return LayoutEntry{std::string(head.substr(0, head.rfind(','))), shown, *width};
}

// Titles may hold commas and colons, so an entry runs to the first colon that ends one. None for a damaged text.
static std::vector<LayoutEntry> read_layout(std::string_view text) {
    std::vector<LayoutEntry> entries;
    std::size_t start = 0;
    // Runs one past the last character, since the last entry has no colon behind it. In
    // "A:B,On,50:C,Off,80" the piece "A" is no entry, so start stays at 0 and "A:B,On,50" is read
    // as one with the title "A:B". Start then moves to 10, where C begins.
    for (std::size_t end = 0; end <= text.size(); ++end) {
        if (end < text.size() && text[end] != ':') continue;
        if (const auto entry = read_entry(text.substr(start, end - start))) {
            entries.push_back(*entry);
            start = end + 1;
        }
    }
    // Start passes the end only if the last piece was an entry, or reaches it after a closing
    // colon. A rest that could not be read throws away the good entries before it as well.
    return start >= text.size() ? entries : std::vector<LayoutEntry>();
}

// Built from names alone, so views of the same name in different parts share one stored layout,
// and a renamed view no longer finds its old one.
std::string NavigatorView::LayoutKey() const {
    return R"(HKEY_CURRENT_USER\Software\Quadrel Solutions\###\@@@@\General\)" + m_navigator->ShortName() + "\\" +
           GetName() + "_View_Columns\\";
}

// Writes the form that read_layout takes apart, with a colon before each entry but the first.
static std::string write_layout(const std::vector<LayoutEntry>& entries) {
    std::string text;
    for (const auto& [title, shown, width] : entries)
        text += (text.empty() ? "" : ":") + title + (shown ? ",On," : ",Off,") + std::to_string(width);
    return text;
}

std::string NavigatorView::DescribeLayout() {
    std::vector<LayoutEntry> entries;
    for (NavigatorColumn* column : ArrangedColumns()) {
        // Each column saves its state before it is asked for it. A view that has lent its tree
        // skips this, as the tree may then show another view's columns.
        if (!has_lent_its_tree(this)) column->Save();
        entries.push_back({text_of(column->ask_utf_title()), column->ask_shown(), column->ask_width()});
    }
    return write_layout(entries);
}

// Other sessions, and the views of other parts, may have stored theirs meanwhile.
void NavigatorView::Save() {
    CheckTree();
    const std::string key = LayoutKey(), layout = DescribeLayout();
    std::string present;
    // If nothing is stored yet, present stays empty and reads as a layout without entries.
    REG_ask_binary_string(key, headers_value, &present);
    // Three layouts meet here: the one last kept, the one on display and the one now stored. What
    // differs between the first two was changed in this view and is carried over to the third. The
    // exchange makes the present layout the starting point for the next Save.
    const std::string text = write_layout(
        carry_list_changes(read_layout(std::exchange(m_keptLayout, layout)), read_layout(layout), read_layout(present),
                           &LayoutEntry::title, &LayoutEntry::shown, &LayoutEntry::width));
    // An empty text is not written, so a view without columns does not wipe out a stored layout. A
    // result other than zero means the writing failed.
    if (!text.empty() && REG_store_binary_string(key, headers_value, text))
        ERROR_lprintf("Registry writing failed writing out %s columns\n", GetName());
    const int frozen = GetFrozenColumns();
    // A count unchanged since it was last kept is not written, so that another session's newer
    // value stands.
    if (std::exchange(m_nKeptFrozenColumns, frozen) == frozen) return;
    if (frozen > 0) REG_store_int(key, frozen_value, frozen);
    if (frozen == 0) REG_delete_value(key, frozen_value);
}

// Entries for columns that are gone are skipped, and columns without an entry follow the others.
void NavigatorView::ApplyLayout(const std::string& text) {
    const std::vector<LayoutEntry> entries = read_layout(text);
    if (entries.empty()) return;
    std::vector<NavigatorColumn*> unplaced = ArrangedColumns();
    int index = 0;
    const auto place = [&index](NavigatorColumn* column) { column->SetColumnIndex(index++); };
    for (const LayoutEntry& entry : entries) {
        NavigatorColumn* column = FindColumn(entry.title.c_str());
        // This one test skips both an entry whose column is gone, since unplaced holds no null,
        // and a second entry for a column already placed.
        if (!std::erase(unplaced, column)) continue;
        place(column);
        column->set_shown(entry.shown);
        column->set_width(entry.width);
        column->Redraw();
    }
    // The lambda holds index by reference, so the numbering goes on from the last entry and the
    // remaining columns keep their former order.
    std::ranges::for_each(unplaced, place);
    Redraw();
}

void NavigatorView::RestoreColumnLayout() {
    if (!CheckTree()) return;
    const std::string key = LayoutKey();
    if (std::string text; REG_ask_binary_string(key, headers_value, &text) == 0) ApplyLayout(text);
    // The value used when none is stored. The maximum below keeps at least the first column
    // frozen, whatever was read.
    int frozen = 1;
    REG_ask_int(key, frozen_value, &frozen, frozen);
    SetFrozenColumns(std::max(frozen, 1));
    // Described from the columns rather than copied from the stored text, since entries may have
    // been skipped and columns appended. Save then sees only later changes as made here.
    m_keptLayout = DescribeLayout();
    m_nKeptFrozenColumns = GetFrozenColumns();
}

}  // namespace QDS::Nav
