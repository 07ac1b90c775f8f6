/*
 * Shows the rows of tree lists as lines of text, finds the row or column header that the user's
 * words mean, and turns the verbs for rows into gestures. Names are gathered afresh for a step
 * from the trees that find_trees meets; of two things with the same name, the one added with the
 * lower rank comes first. Most verbs follow one path: a name is taken off the front of the words,
 * the words behind it are read, and a gesture goes to UI_perform. Resizing speaks to the tree
 * itself. A header travels as a row too, with a null row and the number of its column.
 */
#include "userwords/rows.h"

#include <algorithm>
#include <limits>

#include "corebase/numbers.h"
#include "corebase/sm.h"
#include "userwords/gestures.h"
#include "userwords/thumbnails.h"
#include "widgetry/trees/easytl.h"
#include "widgetry/trees/qdtl.h"

// ---- What the user sees ----
static TL_column_data_t ask_column(QDS::TL_tree_list& tree, int column) {
    TL_column_data_t data;
    tree.GetColumnData(column, &data);
    return data;
}

// The frozen columns end at "||".
static std::string describe_header(QDS::TL_tree_list& tree) {
    // The bar goes where a frozen column is followed by one that isn't: with Name frozen and Size
    // not, the line is "    Name", a tab, "| Size".
    std::string titles;
    bool after_frozen = false;
    for (const int number : tree.GetShownColumns()) {
        const TL_column_data_t column = ask_column(tree, number);
        const bool frozen = column.position < tree.GetFrozenColumns();
        titles += (titles.empty() ? "    " : after_frozen && !frozen ? "\t| " : "\t ") + column.title;
        if (column.sortable && column.sort) titles += column.sort == TL_ascending ? " (ascending)" : " (descending)";
        after_frozen = frozen;
    }
    // Columns without titles leave nothing but tabs, blanks and bars. The empty string tells
    // UI_describe_tree to leave the header out.
    if (titles.find_first_not_of("\t |") == titles.npos) return "";
    // When the last column is frozen too, the loop has met no border, so the bar is put at the
    // end. The trimming below takes off tabs and blanks but stops at a bar.
    if (after_frozen) titles += "\t|";
    return titles.substr(0, titles.find_last_not_of("\t ") + 1);
}

// The columns come by value, since the list is shortened here: empty cells at the end go, while
// those in the middle keep their tab so that later cells stay in their columns. "A", "", "B", ""
// becomes A, tab, blank, tab, blank, B.
static std::string describe_cells(QDS::TL_tree_list& tree, TL_item_s* row, std::vector<int> columns) {
    while (!columns.empty() && tree.GetCellText(row, columns.back()).empty()) columns.pop_back();
    std::string text;
    for (const int column : columns) {
        if (column != columns.front()) text += "\t ";
        for (const char c : tree.GetCellText(row, column))
            text += c == '\n' ? ',' : c == '\t' ? ' ' : c;  // a row takes one line
    }
    return text;
}

// A picture of the node's own goes by its name.
static std::string describe_check(QDS::TL_tree_list& tree, TL_item_s* row) {
    const int state = tree.GetItemState(row, TL_state_image);
    if (state == TL_unchecked || state == TL_checked) return state == TL_checked ? "[x] " : "[ ] ";
    // Neither of the two usual states: the node is asked for the name of its picture. State 0 is
    // no picture, so no node is looked up for it.
    auto* node = state ? dynamic_cast<QDS::QDTL_node*>(tree.GetNodeOfItem(row)) : nullptr;
    // The name is ours to free, with SM_free; a null one gives no mark.
    const std::unique_ptr<char, void (*)(void*)> icon(node ? node->GetStateIconName(state) : nullptr, SM_free);
    return icon ? "[" + std::string(icon.get()) + "] " : "";
}

// The row's picture tells how its requirements stand, where no cell does. Those that are met go without saying.
static std::string describe_requirement(const std::string& result, const std::string& cells) {
    // A cell need only contain the word: with "failed" anywhere among the cells, nothing is added
    // behind them.
    const bool is_told = result.empty() || result == "passed" || cells.find(result) != cells.npos;
    return is_told ? "" : "  (requirement " + result + ")";
}

// The one that is bold beside others, as a group of expressions.
static bool is_active(QDS::TL_tree_list& tree, TL_item_s* row, const std::vector<TL_item_s*>& rows) {
    // Bold by itself says nothing. Some shown row under the same parent must be plain, so a lone
    // bold row, or a group that is bold throughout, has no active one.
    return tree.GetItemState(row, TL_bold) && std::ranges::any_of(rows, [&](TL_item_s* other) {
               return tree.GetParentItem(other) == tree.GetParentItem(row) && !tree.GetItemState(other, TL_bold);
           });
}

// A row's line is its indentation, the mark of a fold, its cells and the mark of selection.
std::vector<UI_line> UI_describe_tree(QDS::TL_tree_list& tree) {
    // A tree without columns still has text, which is read as column 0.
    const std::vector<int> columns = tree.GetColumnCount() ? tree.GetShownColumns() : std::vector{0};
    std::vector<UI_line> lines;
    if (const std::string titles = describe_header(tree); !titles.empty()) lines.push_back({titles, "", 0, &tree});
    const std::vector<TL_item_s*> rows = tree.GetShownItems();
    for (TL_item_s* row : rows) {
        // Counts the rows above it in the hierarchy: 0 for a row at the top. A row at depth 1 thus
        // begins with four blanks, and then come the two characters of the fold.
        std::size_t depth = 0;
        for (TL_item_s* above = row; (above = tree.GetParentItem(above));) ++depth;
        const char* fold = !tree.ItemHasChildren(row) ? "  " : tree.GetItemState(row, TL_expanded) ? "- " : "+ ";
        const std::string cells = describe_cells(tree, row, columns);
        std::string text = std::string(2 * depth + 2, ' ') + fold + describe_check(tree, row) + cells;
        text += describe_requirement(EASYTL_ask_requirement(&tree, row), cells);
        if (is_active(tree, row, rows)) text += "  (active)";
        if (row == tree.GetEditedCell().item) text += "  (being edited)";
        if (tree.GetItemState(row, TL_selected)) text += " *";
        // Such a row has no text, no fold, no check and no mark behind it. A row without text that
        // can be unfolded is still shown, for its "+".
        if (text.find_first_not_of(' ') == text.npos) continue;  // nothing to see
        // The subject is the text of the first cell alone, so it stays the same when another cell
        // of the row changes.
        lines.push_back({text, cells.substr(0, cells.find('\t')), depth, &tree});
    }
    // It asks for the rows, not the lines: a header alone still gets "(empty)" below it, but rows
    // that were passed over as blank don't.
    if (rows.empty()) lines.push_back({"  (empty)"});
    return lines;
}

// ---- Their names ----
// The ends of its path, the shortest first, and last the whole. Of the ends only the short ones: groups in
// groups would have far more long ones than there are rows.
static std::vector<std::string> names_of(QDS::TL_tree_list& tree, TL_item_s* row) {
    // At most eight ends and the whole path are kept. With ten rows on the path, the names hold
    // the last 1 to 8 of them, and then all ten.
    constexpr std::size_t most_ends = 8;
    std::vector<std::string> names{tree.GetCellText(row, 0)};
    while ((row = tree.GetParentItem(row))) {
        // Made before anything is dropped, since it lengthens the last name, which is the whole
        // path so far. The drop then removes that path if it is too long to be kept as an end.
        std::string longer = tree.GetCellText(row, 0) + " > " + names.back();
        if (names.size() > most_ends) names.pop_back();
        names.push_back(std::move(longer));
    }
    return names;
}

// The pointers are borrowed from the items, so they are good only while the dialogs keep their
// trees.
static std::vector<QDS::TL_tree_list*> find_trees(const UI_dialogs& dialogs) {  // the front one first
    std::vector<QDS::TL_tree_list*> trees;
    for (const UI_spot& spot : UI_find_spots(dialogs))
        if (spot.item().tree) trees.push_back(spot.item().tree.get());
    return trees;
}

// "height" for "height (Height of the plate)", unless another row is called so.
static std::string without_remark(const std::string& name) { return name.substr(0, name.find(" (")); }

// Of several trees in a dialog, each lends its rows its title.
UI_names<UI_row> UI_name_rows(const UI_dialogs& dialogs) {
    UI_names<UI_row> rows("row", UI_advise(dialogs, "Only rows that are shown count; \"show\" prints them."));
    // Far behind the ranks of paths and ends, yet below the headers, which begin at half of the
    // greatest int. Adding the rank keeps the order of the trees here too, and leaves room before
    // an overflow.
    constexpr int behind_whole_names = std::numeric_limits<int>::max() / 4;
    int rank = 0;
    for (const auto& dialog : dialogs) {
        const std::vector<QDS::TL_tree_list*> trees = find_trees({dialog});
        for (QDS::TL_tree_list* tree : trees) {
            for (TL_item_s* row : tree->GetShownItems()) {
                const std::vector<std::string> names = names_of(*tree, row);
                // The last name is recognised by its address. It is the whole path and gets the
                // tree's even rank, the ends the odd one behind it; for a row at the top its own
                // text is the whole path.
                for (const std::string& name : names)
                    rows.add(name, {tree, row}, &name == &names.back() ? rank : rank + 1, names.back());
                // A name without " (" comes back unchanged and is not added a second time.
                if (const std::string brief = without_remark(names[0]); brief != names[0])
                    rows.add(brief, {tree, row}, behind_whole_names + rank, names.back());
                // With the title in front, a row of a panel behind can be told from one with the
                // same path in the front panel.
                rows.add(dialog->title + " > " + names.back(), {tree, row}, rank + 1);
                if (trees.size() > 1)
                    rows.add(ask_column(*tree, 0).title + " > " + names.back(), {tree, row}, rank + 1);
            }
            // A tree uses two ranks: 0 and 1 for the first, 2 and 3 for the next. So even an end
            // in a tree in front comes before a whole path in one behind.
            rank += 2;
        }
    }
    return rows;
}

static void add_headers(UI_names<UI_row>& names, const std::vector<QDS::TL_tree_list*>& trees) {
    int rank = std::numeric_limits<int>::max() / 2;  // behind all rows
    for (QDS::TL_tree_list* tree : trees) {
        for (const int column : tree->GetShownColumns())
            names.add(ask_column(*tree, column).title, {tree, nullptr, column}, rank);
        // One rank for a tree is enough here, since a header has a single name.
        ++rank;
    }
}

// The trees are passed apart from the dialogs so that take_cell can look for a column in the tree
// of its row alone. The dialogs serve for the advice.
static UI_names<UI_row> name_headers(const UI_dialogs& dialogs, const std::vector<QDS::TL_tree_list*>& trees) {
    UI_names<UI_row> headers("column", UI_advise(dialogs, "Only columns that are shown count; \"show\" prints them."));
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
    return name_headers(dialogs, find_trees(dialogs)).all();
}

std::vector<std::string> UI_offer_what_opens(const UI_dialogs& dialogs) {
    std::vector<std::string> names = UI_offer_rows(dialogs);
    std::ranges::copy(UI_name_thumbnails(dialogs).all(), std::back_inserter(names));
    return names;
}

// False when there is no word at that place, so callers may ask beyond the end. Only the user's
// word is folded; the word to compare with must be given in folded form.
static bool says(const UI_words& words, std::size_t place, const char* word) {
    return place < words.words().size() && UI_fold(words.words()[place]) == word;
}

// For a header the list of rows stays empty, and the column alone tells the place.
static UI_gesture gesture_at(const char* verb, const UI_row& place, std::string text = "") {
    return {verb,         place.tree, place.row ? std::vector{place.row} : std::vector<TL_item_s*>(),
            place.column, false,      std::move(text)};
}

void UI_popup_of_row(const UI_row& place, const UI_words& command) {
    UI_perform(gesture_at("popup", place, command.all()));
}

// ---- Selecting ----
namespace {
struct Rows {
    // A row can be in the list twice: the start of a range is there already when the range is
    // added, start included.
    QDS::TL_tree_list* tree = nullptr;
    std::vector<TL_item_s*> rows{};
};
}  // namespace

// A gesture has one tree for all its rows, so whatever is named after the first row must be in the
// tree of that one.
static void need_same_tree(const QDS::TL_tree_list* tree, const UI_row& other) {
    if (other.tree != tree)
        throw UI_refused("The rows are in different trees. Begin their paths with the panel's title.");
}

// Both rows must be among the shown ones, or the end of the range would lie beyond the list. They
// may come in either order, and both are included: of A, B, C, D, "C to B" gives B and C.
static std::vector<TL_item_s*> rows_between(QDS::TL_tree_list& tree, TL_item_s* one, TL_item_s* other) {
    const std::vector<TL_item_s*> shown = tree.GetShownItems();
    const auto [first, last] = std::minmax({std::ranges::find(shown, one), std::ranges::find(shown, other)});
    return {first, last + 1};
}

// "all", which is of the front tree; or rows joined by "and" or by commas, and by "to" for all between two.
static Rows take_rows(const UI_dialogs& dialogs, const UI_words& words) {
    const std::vector<QDS::TL_tree_list*> trees = find_trees(dialogs);
    // In quotes, or with more words around it, "all" is read as the name of a row.
    if (!trees.empty() && words.words().size() == 1 && says(words, 0, "all") && !words.is_quoted(0))
        return {trees.front(), trees.front()->GetShownItems()};
    const UI_names<UI_row> names = UI_name_rows(dialogs);
    const auto [first, length] = names.take(words);
    Rows taken{first.tree, {first.row}};
    TL_item_s* last = first.row;
    // Here "at" is the place of the word behind the last name. Behind "to" the next name begins at
    // once; otherwise find_next_name must tell where it begins, and when it can't, the words are
    // refused.
    for (std::size_t at = length; at < words.words().size();) {
        const bool is_range = says(words, at, "to");
        const auto start = is_range ? at + 1 : words.find_next_name(at);
        if (!start) names.refuse(words);
        const auto [next, next_length] = names.take(words, *start);
        need_same_tree(taken.tree, next);
        const auto more = is_range ? rows_between(*taken.tree, last, next.row) : std::vector{next.row};
        taken.rows.insert(taken.rows.end(), more.begin(), more.end());
        // A later "to" goes on from here: "A to C to E" adds A to C and then C to E.
        last = next.row;
        at = *start + next_length;
    }
    return taken;
}

static void select_rows(const UI_dialogs& dialogs, const UI_words& words) {
    // A lone "also", or one in quotes, is the name of a row. As a number the flag is 0 or 1, which
    // is how many words are skipped below.
    const bool adds = words.words().size() > 1 && says(words, 0, "also") && !words.is_quoted(0);
    const Rows taken = take_rows(dialogs, words.rest(adds));
    UI_perform({.verb = "select", .tree = taken.tree, .rows = taken.rows, .adds = adds});
}

static void unselect_rows(const UI_dialogs& dialogs, const UI_words& words) {
    const std::vector<QDS::TL_tree_list*> trees = find_trees(dialogs);
    // No rows in the gesture stands for the whole selection of the front tree. Without a tree the
    // empty words go on to take_rows.
    if (words.empty() && !trees.empty()) return UI_perform({.verb = "unselect", .tree = trees.front()});
    const Rows taken = take_rows(dialogs, words);
    UI_perform({.verb = "unselect", .tree = taken.tree, .rows = taken.rows, .adds = true});
}

// ---- Cells ----
static std::pair<UI_row, std::size_t> take_cell(const UI_dialogs& dialogs, const UI_words& words) {  // ROW [in COLUMN]
    // Gives the cell and how many words it took; what stands behind is for the caller to judge.
    // Without "in", the column stays 0.
    auto [place, at] = UI_name_rows(dialogs).take(words);
    if (!says(words, at, "in")) return {place, at};
    const auto [header, length] = name_headers(dialogs, {place.tree}).take(words, at + 1);
    place.column = header.column;
    // The word "in" counts as one: a row of one word and a column of one make three.
    return {place, at + 1 + length};
}

static UI_row find_cell(const UI_dialogs& dialogs, const UI_words& words) {
    const auto [place, length] = take_cell(dialogs, words);
    // When words are left over, all of them together go to find, as the name of a row.
    return length == words.words().size() ? place : UI_name_rows(dialogs).find(words);
}

static void open_cell(const UI_dialogs& dialogs, const UI_words& words) {
    // An entry of a palette is tried first. The row's turn comes only on false; a refusal, as for
    // a palette that can't be used now, ends the step.
    if (!UI_open_thumbnail(dialogs, words)) UI_perform(gesture_at("open", find_cell(dialogs, words)));
}

bool UI_open_if_named(const UI_dialogs& dialogs, const UI_words& words) {
    const UI_names<UI_row> rows = UI_name_rows(dialogs);
    const std::size_t row = rows.ask_length(words), all = words.words().size();
    // The row's name must take all words, or have "in" behind it. Otherwise only an entry that
    // takes all of them counts, and false is returned before anything was done. After "in", a
    // wrong column is left for open_cell to deal with.
    if (!row || (row < all && !says(words, row, "in"))) {
        const auto entry = UI_match_thumbnail(dialogs, words, rows);
        if (!entry || entry->length < all) return false;
    }
    open_cell(dialogs, words);
    return true;
}

static void tip(const UI_dialogs& dialogs, const UI_words& words) {
    if (!UI_tip_thumbnail(dialogs, words)) UI_perform(gesture_at("tip", find_cell(dialogs, words)));
}

static void rename_cell(const UI_dialogs& dialogs, const UI_words& words) {
    const auto [place, at] = take_cell(dialogs, words);
    // Here "at" is the place behind the row and its column, if one was given. Everything behind
    // "to" is the new text.
    if (!says(words, at, "to")) throw UI_refused("Say \"to\" and the new text behind the row.");
    const std::string text = words.after(at + 1);
    const bool takes_quotes = place.tree->GetCellText(place.row, place.column).starts_with('"');  // a text's formula
    // The quotes go around the text again only if the old cell began with one and the new text was
    // a single quoted piece. So a quoted text replaces a text, while an expression goes in as it
    // was typed.
    UI_perform(gesture_at("rename", place, takes_quotes && words.is_one_quoted(at + 1) ? '"' + text + '"' : text));
}

// ---- Dragging ----
static void drop_rows(const UI_dialogs& dialogs, const UI_words& words) {
    const UI_names<UI_row> names = UI_name_rows(dialogs);
    const auto [held, length] = names.take(words);
    const std::string site = length < words.words().size() ? UI_fold(words.words()[length]) : "";
    // Read before the target is looked up. What it returns isn't needed here, since the gesture
    // carries the folded word itself.
    UI_read_drop_site(site);
    const UI_row target = names.find(words, length + 1);
    need_same_tree(held.tree, target);
    // The order counts: first the row that is dragged, then the one it is dropped at.
    UI_perform({.verb = "drop", .tree = held.tree, .rows = {held.row, target.row}, .text = site});
}

// ---- Headers ----
static void sort_rows(const UI_dialogs& dialogs, const UI_words& words) {
    UI_perform(gesture_at("sort", name_headers(dialogs, find_trees(dialogs)).find(words)));
}

static void resize_column(const UI_dialogs& dialogs, const UI_words& words) {
    const auto [header, length] = name_headers(dialogs, find_trees(dialogs)).take(words);
    const std::string text = words.after(length), title = ask_column(*header.tree, header.column).title;
    // What is no number becomes 0 and is refused with the widths below 1. With no text it is 0 as
    // well, but then the width is only told.
    const int width = STR_read_number<int>(text).value_or(0);
    if (!text.empty() && width <= 0) throw UI_refused("A width is a number of pixels, from 1 on.");
    if (width) header.tree->UserResizes(header.column, width);
    // The width is asked again after the change, so the answer is what the tree has now, not what
    // was typed.
    UI_print(title + " is " + std::to_string(ask_column(*header.tree, header.column).width) + " pixels wide.");
}

// ---- The verbs ----
static const std::string naming =
    "A row is named by as much of the end of its path as it takes: Children > Hole(4).\n"
    "For a panel behind the front one, begin the whole path with the panel's title.";

// The name is both the verb and the gesture. The lambda keeps the bare pointer, so it must be a
// literal or live as long as the verb.
static UI_verb row_verb(const char* name, const char* help) {
    return UI_verb{
        {.name = name,
         .usage = "ROW",
         .help = help,
         .more = naming,
         .run = [name](auto& dialogs, auto& words) { UI_perform(gesture_at(name, UI_name_rows(dialogs).find(words))); },
         .offers = UI_offer_rows}};
}
// These copy "naming" when the program starts. It must stay above them, since the objects of one
// source file are set up in the order of their definitions.
static const UI_verb verbs[] = {
    row_verb("expand", "Shows the rows below a row."),
    row_verb("collapse", "Hides the rows below a row."),
    UI_verb{{.name = "open",
             .usage = "ROW [in COLUMN] | ENTRY",
             .help = "Does what a double click on a row, or on an entry of a palette, does.",
             .more = naming,
             .run = open_cell,
             .offers = UI_offer_what_opens}},
    row_verb("check", "Clicks on the check mark of a row."),
    UI_verb{{.name = "tip",
             .usage = "ROW [in COLUMN] | ENTRY",
             .help = "Rests the pointer on a row, or an entry of a palette, and tells its tooltip.",
             .more = naming,
             .run = tip,
             .offers = UI_offer_what_opens}},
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
