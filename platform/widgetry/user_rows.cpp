#include "widgetry/user_rows.h"

#include "widgetry/qdtl.h"
#include "widgetry/user_popups.h"

// ---- What the user sees ----
static std::string describe_columns(QDS::TL_tree_list& tree) {
    std::string titles;
    TL_column_data_t column{.mask = TL_column_title};
    for (int i = 0; tree.GetColumnData(i, &column); ++i)
        if (!column.title.empty()) titles += (titles.empty() ? "    " : " | ") + column.title;
    return titles.empty() ? "" : titles + "\n";
}

std::string UI_describe_tree(QDS::TL_tree_list& tree) {
    std::string text;
    for (TL_item_s* row : tree.GetShownItems()) {
        std::string line = "  ";
        for (TL_item_s* above = tree.GetParentItem(row); above; above = tree.GetParentItem(above)) line += "  ";
        line += !tree.ItemHasChildren(row) ? "  " : tree.GetItemState(row, TL_expanded) ? "- " : "+ ";
        line += tree.GetCellText(row, 0);
        for (int column = 1; column < tree.GetColumnCount(); ++column)
            if (!tree.GetCellText(row, column).empty()) line += " | " + tree.GetCellText(row, column);
        text += line + (tree.GetItemState(row, TL_selected) ? " *\n" : "\n");
    }
    return describe_columns(tree) + (text.empty() ? "  (empty)\n" : text);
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

std::vector<std::string> UI_offer_rows(const UI_dialogs& dialogs) { return UI_name_rows(dialogs).all(); }

// ---- What the user does with them ----
// A node without a menu of its own shows that of the tree.
void UI_popup_of_row(const UI_row& place, const UI_words& command) {
    const TL_cell_t cell{place.row};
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
    auto* node = dynamic_cast<QDS::QDTL_node*>(place.tree->GetNodeOfItem(place.row));
    if (!run(node) && !run(place.tree->GetTreeOwner())) throw UI_refused("It has no menu.");
}

static void expand(const UI_row& place) {
    if (!place.tree->ItemHasChildren(place.row)) throw UI_refused("There is nothing below it.");
    place.tree->ExpandItem(place.row, TL_expand, true);
}
static void collapse(const UI_row& place) { place.tree->ExpandItem(place.row, TL_collapse, true); }
static void select_row(const UI_row& place) { place.tree->SelectItem(place.row, true, false, true); }
static void open_row(const UI_row& place) {
    if (auto* node = place.tree->GetNodeOfItem(place.row)) node->OnDefaultAction(place.tree, {place.row});
}

static UI_verb row_verb(const char* name, const char* help, void (*act)(const UI_row&)) {
    return UI_verb{{.name = name,
                    .usage = "ROW",
                    .help = help,
                    .more = "A row is named by as much of the end of its path as it takes: Children > Hole(4).\n"
                            "For a panel behind the front one, begin the whole path with the panel's title.",
                    .run = [act](auto& dialogs, auto& words) { act(UI_name_rows(dialogs).find(words)); },
                    .offers = UI_offer_rows}};
}
static const UI_verb verbs[] = {row_verb("expand", "Shows the rows below a row.", expand),
                                row_verb("collapse", "Hides the rows below a row.", collapse),
                                row_verb("select", "Selects a row, as a click does.", select_row),
                                row_verb("open", "Does what a double click on a row does.", open_row)};
