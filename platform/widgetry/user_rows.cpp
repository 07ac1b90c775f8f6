#include "widgetry/user_rows.h"

#include <charconv>
#include <limits>

#include "widgetry/qdtl.h"
#include "widgetry/user_popups.h"

// ---- What the user sees ----
static TL_column_data_t ask_column(QDS::TL_tree_list& tree, int column) {
    TL_column_data_t data;
    tree.GetColumnData(column, &data);
    return data;
}

// The frozen columns end at "||".
static std::string describe_header(QDS::TL_tree_list& tree) {
    std::string titles;
    bool after_frozen = false;
    for (const int number : tree.GetShownColumns()) {
        const TL_column_data_t column = ask_column(tree, number);
        if (column.title.empty()) continue;
        const bool frozen = column.position < tree.GetFrozenColumns();
        titles += (titles.empty() ? "    " : after_frozen && !frozen ? " || " : " | ") + column.title;
        if (column.sortable && column.sort) titles += column.sort == TL_ascending ? " (ascending)" : " (descending)";
        after_frozen = frozen;
    }
    if (after_frozen) titles += " ||";
    return titles.empty() ? "" : titles + "\n";
}

static std::string describe_cells(QDS::TL_tree_list& tree, TL_item_s* row, std::vector<int> columns) {
    while (!columns.empty() && tree.GetCellText(row, columns.back()).empty()) columns.pop_back();
    std::string text;
    for (const int column : columns) text += (column == columns.front() ? "" : " | ") + tree.GetCellText(row, column);
    return text;
}

std::string UI_describe_tree(QDS::TL_tree_list& tree) {
    const std::vector<int> columns = tree.GetColumnCount() ? tree.GetShownColumns() : std::vector{0};
    std::string text;
    for (TL_item_s* row : tree.GetShownItems()) {
        text += "  ";
        for (TL_item_s* above = tree.GetParentItem(row); above; above = tree.GetParentItem(above)) text += "  ";
        text += !tree.ItemHasChildren(row) ? "  " : tree.GetItemState(row, TL_expanded) ? "- " : "+ ";
        text += describe_cells(tree, row, columns) + (tree.GetItemState(row, TL_selected) ? " *\n" : "\n");
    }
    return describe_header(tree) + (text.empty() ? "  (empty)\n" : text);
}

// ---- Their names ----
// The ends of its path, the shortest first.
static std::vector<std::string> names_of(QDS::TL_tree_list& tree, TL_item_s* row) {
    std::vector<std::string> names{tree.GetCellText(row, 0)};
    while ((row = tree.GetParentItem(row))) names.push_back(tree.GetCellText(row, 0) + " > " + names.back());
    return names;
}

UI_names<UI_row> UI_name_rows(const UI_dialogs& dialogs) {
    UI_names<UI_row> rows("row", "Only rows that are shown count; \"show\" prints them.");
    int rank = 0;
    for (const auto& dialog : dialogs)
        for (const UI_spot& spot : UI_find_spots({dialog})) {
            QDS::TL_tree_list* tree = spot.item().tree.get();
            if (!tree) continue;
            for (TL_item_s* row : tree->GetShownItems()) {
                const std::vector<std::string> names = names_of(*tree, row);
                for (const std::string& name : names)
                    rows.add(name, {tree, row}, &name == &names.back() ? rank : rank + 1, names.back());
                rows.add(dialog->title + " > " + names.back(), {tree, row}, rank + 1);
            }
            rank += 2;
        }
    return rows;
}

static std::vector<QDS::TL_tree_list*> find_trees(const UI_dialogs& dialogs) {  // the front one first
    std::vector<QDS::TL_tree_list*> trees;
    for (const UI_spot& spot : UI_find_spots(dialogs))
        if (spot.item().tree) trees.push_back(spot.item().tree.get());
    return trees;
}

static void add_headers(UI_names<UI_row>& names, const std::vector<QDS::TL_tree_list*>& trees) {
    int rank = std::numeric_limits<int>::max() / 2;  // behind all rows
    for (QDS::TL_tree_list* tree : trees) {
        for (const int column : tree->GetShownColumns())
            names.add(ask_column(*tree, column).title, {tree, nullptr, column}, rank);
        ++rank;
    }
}

static UI_names<UI_row> name_headers(const std::vector<QDS::TL_tree_list*>& trees) {
    UI_names<UI_row> headers("column", "Only columns that are shown count; \"show\" prints them.");
    add_headers(headers, trees);
    return headers;
}

UI_names<UI_row> UI_name_rows_and_headers(const UI_dialogs& dialogs) {
    UI_names<UI_row> names = UI_name_rows(dialogs);
    add_headers(names, find_trees(dialogs));
    return names;
}

std::vector<std::string> UI_offer_rows(const UI_dialogs& dialogs) { return UI_name_rows(dialogs).all(); }
static std::vector<std::string> offer_headers(const UI_dialogs& dialogs) {
    return name_headers(find_trees(dialogs)).all();
}

static bool says(const UI_words& words, std::size_t place, const char* word) {
    return place < words.words().size() && UI_fold(words.words()[place]) == word;
}

// ---- Menus, expanding and opening ----
static QDS::QDTL_node* node_of(const UI_row& place) {
    return dynamic_cast<QDS::QDTL_node*>(place.tree->GetNodeOfItem(place.row));
}

// A header, and a node without a menu of its own, show that of the tree.
void UI_popup_of_row(const UI_row& place, const UI_words& command) {
    const TL_cell_t cell{place.row, place.column};
    const auto run = [&](auto* owner) {
        TL_menu_entry_s* menu = owner ? owner->GetContextMenu(place.tree, cell, {}) : nullptr;
        if (!menu) return false;
        const std::shared_ptr<void> freed(nullptr, [&](void*) { owner->FreeMenu(menu); });
        const auto choose = [&](const TL_menu_entry_s& entry) {
            owner->OnMenuCommand(place.tree, cell, entry.command, entry.user_data);
        };
        UI_choose_in(UI_read_menu(menu, choose), command);
        return true;
    };
    if (!run(node_of(place)) && !run(place.tree->GetTreeOwner())) throw UI_refused("It has no menu.");
}

static void expand(const UI_row& place) {
    if (!place.tree->ItemHasChildren(place.row)) throw UI_refused("There is nothing below it.");
    place.tree->ExpandItem(place.row, TL_expand, true);
}
static void collapse(const UI_row& place) { place.tree->ExpandItem(place.row, TL_collapse, true); }
static void open_row(const UI_row& place) {
    if (auto* node = place.tree->GetNodeOfItem(place.row)) node->OnDefaultAction(place.tree, {place.row});
}

// ---- Selecting ----
namespace {
struct Rows {
    QDS::TL_tree_list* tree = nullptr;
    std::vector<TL_item_s*> rows{};
};
}  // namespace

static void need_same_tree(const QDS::TL_tree_list* tree, const UI_row& other) {
    if (other.tree != tree)
        throw UI_refused("The rows are in different trees. Begin their paths with the panel's title.");
}

static std::vector<TL_item_s*> rows_between(QDS::TL_tree_list& tree, TL_item_s* one, TL_item_s* other) {
    const std::vector<TL_item_s*> shown = tree.GetShownItems();
    const auto [first, last] = std::minmax({std::ranges::find(shown, one), std::ranges::find(shown, other)});
    return {first, last + 1};
}

// "all", which is of the front tree; or rows joined by "and", and by "to" for all between two.
static Rows take_rows(const UI_dialogs& dialogs, const UI_words& words) {
    const std::vector<QDS::TL_tree_list*> trees = find_trees(dialogs);
    if (!trees.empty() && words.words().size() == 1 && says(words, 0, "all") && !words.is_quoted(0))
        return {trees.front(), trees.front()->GetShownItems()};
    const UI_names<UI_row> names = UI_name_rows(dialogs);
    const auto [first, length] = names.take(words);
    Rows taken{first.tree, {first.row}};
    TL_item_s* last = first.row;
    for (std::size_t at = length; at < words.words().size();) {
        const bool is_range = says(words, at, "to");
        if (!is_range && !says(words, at, "and")) names.refuse(words);
        const auto [next, next_length] = names.take(words, at + 1);
        need_same_tree(taken.tree, next);
        const auto more = is_range ? rows_between(*taken.tree, last, next.row) : std::vector{next.row};
        taken.rows.insert(taken.rows.end(), more.begin(), more.end());
        last = next.row;
        at += 1 + next_length;
    }
    return taken;
}

static void select_rows(const UI_dialogs& dialogs, const UI_words& words) {
    const bool adds = words.words().size() > 1 && says(words, 0, "also") && !words.is_quoted(0);
    const Rows taken = take_rows(dialogs, words.rest(adds));
    taken.tree->UserSelects(taken.rows, true, adds);
}

static void unselect_rows(const UI_dialogs& dialogs, const UI_words& words) {
    const std::vector<QDS::TL_tree_list*> trees = find_trees(dialogs);
    if (words.empty() && !trees.empty()) return trees.front()->UserSelects({}, false, false);
    const Rows taken = take_rows(dialogs, words);
    taken.tree->UserSelects(taken.rows, false, true);
}

// ---- Editing a cell ----
static void rename_cell(const UI_dialogs& dialogs, const UI_words& words) {
    auto [place, at] = UI_name_rows(dialogs).take(words);
    if (says(words, at, "in")) {
        const auto [header, length] = name_headers({place.tree}).take(words, at + 1);
        place.column = header.column;
        at += 1 + length;
    }
    if (!says(words, at, "to")) throw UI_refused("Say \"to\" and the new text behind the row.");
    const TL_cell_t cell{place.row, place.column};
    QDS::QDTL_node* node = node_of(place);
    if (!node || !node->OnBeginLabelEdit(place.tree, cell)) throw UI_refused("This cell can't be edited.");
    const std::string text = words.after(at + 1);
    const tag_t row = place.row->tag();
    if (node->OnEndLabelEdit(place.tree, cell, text.c_str()) != TL_edit_accepted)
        throw UI_refused("The cell doesn't take " + UI_quote(text) + ".");
    if (TAG_ask_pointer_of_tag(row)) place.tree->SetCellText(place.row, place.column, text);
}

// ---- Dragging ----
static int read_drop_site(const UI_words& words, std::size_t at) {
    static constexpr std::pair<const char*, int> sites[] = {
        {"on", TL_drop_on}, {"before", TL_drop_before}, {"after", TL_drop_after}};
    for (const auto& [word, site] : sites)
        if (says(words, at, word)) return site;
    throw UI_refused("Say \"on\", \"before\" or \"after\" between the two rows.");
}

// A row that is selected takes the other selected ones along.
static void drop_rows(const UI_dialogs& dialogs, const UI_words& words) {
    const UI_names<UI_row> names = UI_name_rows(dialogs);
    const auto [held, length] = names.take(words);
    const int site = read_drop_site(words, length);
    const UI_row target = names.find(words, length + 1);
    QDS::TL_tree_list* tree = held.tree;
    need_same_tree(tree, target);
    std::vector<TL_item_s*> rows =
        tree->GetItemState(held.row, TL_selected) ? tree->GetSelectedItems() : std::vector{held.row};
    for (TL_item_s* row : rows) {
        QDS::QDTL_node* node = node_of({tree, row});
        const std::string name = UI_quote(tree->GetCellText(row, 0));
        if (!node || !node->IsDragAllowed(tree, {row})) throw UI_refused(name + " can't be dragged.");
        if (!(node->IsValidDropSite(tree, {row}, {target.row}) & site))
            throw UI_refused(name + " can't be dropped there.");
    }
    int count = static_cast<int>(rows.size());
    QDS::QDTL_tree_list_application* owner = tree->GetTreeOwner();
    if (owner && owner->OnDrop(tree, &count, rows.data(), 0, {target.row}, site, 0, nullptr)) return;
    for (TL_item_s* row : rows)
        if (!row->is_being_deleted() && !target.row->is_being_deleted())  // by the drop before
            node_of({tree, row})->OnDrop(tree, {row}, {target.row}, site, 0, nullptr);
}

// ---- Headers ----
static void sort_rows(const UI_dialogs& dialogs, const UI_words& words) {
    const UI_row header = name_headers(find_trees(dialogs)).find(words);
    const TL_column_data_t column = ask_column(*header.tree, header.column);
    if (!column.sortable || !column.compare)
        throw UI_refused("The rows can't be sorted by " + UI_quote(column.title) + ".");
    header.tree->UserSorts(header.column);
}

static void resize_column(const UI_dialogs& dialogs, const UI_words& words) {
    const auto [header, length] = name_headers(find_trees(dialogs)).take(words);
    const std::string text = words.after(length), title = ask_column(*header.tree, header.column).title;
    int width = 0;
    const bool is_number =
        std::from_chars(text.data(), text.data() + text.size(), width).ptr == text.data() + text.size();
    if (!text.empty() && (!is_number || width <= 0)) throw UI_refused("A width is a number of pixels, from 1 on.");
    if (width) header.tree->UserResizes(header.column, width);
    UI_print(title + " is " + std::to_string(ask_column(*header.tree, header.column).width) + " pixels wide.");
}

// ---- The verbs ----
static const std::string naming =
    "A row is named by as much of the end of its path as it takes: Children > Hole(4).\n"
    "For a panel behind the front one, begin the whole path with the panel's title.";

static UI_verb row_verb(const char* name, const char* help, void (*act)(const UI_row&)) {
    return UI_verb{{.name = name,
                    .usage = "ROW",
                    .help = help,
                    .more = naming,
                    .run = [act](auto& dialogs, auto& words) { act(UI_name_rows(dialogs).find(words)); },
                    .offers = UI_offer_rows}};
}
static const UI_verb verbs[] = {
    row_verb("expand", "Shows the rows below a row.", expand),
    row_verb("collapse", "Hides the rows below a row.", collapse),
    row_verb("open", "Does what a double click on a row does.", open_row),
    UI_verb{
        {.name = "select",
         .usage = "[also] ROW...",
         .help = "Selects rows, as clicks do.",
         .more = "select Hole(4) and Hole(5)\nselect Sketch(2) to Hole(5)\nselect also Hole(4)\nselect all\n" + naming,
         .run = select_rows,
         .offers = UI_offer_rows}},
    UI_verb{{.name = "unselect",
             .usage = "[ROW...]",
             .help = "Takes rows out of the selection; without any, all of the front tree.",
             .run = unselect_rows,
             .offers = UI_offer_rows}},
    UI_verb{{.name = "rename",
             .usage = "ROW [in COLUMN] to TEXT",
             .help = "Types a new text into a cell.",
             .run = rename_cell,
             .offers = UI_offer_rows}},
    UI_verb{{.name = "drop",
             .usage = "ROW on|before|after ROW",
             .help = "Drags a row to another; a selected one takes the selection along.",
             .run = drop_rows,
             .offers = UI_offer_rows}},
    UI_verb{{.name = "sort",
             .usage = "COLUMN",
             .help = "Sorts the rows by a column: upwards, the next time downwards.",
             .run = sort_rows,
             .offers = offer_headers}},
    UI_verb{{.name = "resize",
             .usage = "COLUMN [PIXELS]",
             .help = "Tells the width of a column, or changes it.",
             .run = resize_column,
             .offers = offer_headers}}};
