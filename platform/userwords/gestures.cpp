/*
 * Carries out what a UI_gesture describes on a tree of rows. UI_perform looks the verb up in a
 * table, checks that enough rows came with it, records the gesture for macros and hands it to one
 * static function per kind of gesture. Those call the tree, or the node behind a row, and throw
 * UI_refused where the tree or node won't have it. UI_use_menu and UI_read_drop_site can be called
 * from elsewhere, too, and follow the same rules there.
 */
#include "userwords/gestures.h"

#include "corebase/quote.h"
#include "corebase/scope.h"
#include "corebase/sm.h"
#include "userwords/macro.h"
#include "widgetry/session/answer.h"
#include "widgetry/trees/qdtl.h"

using QDS::QDTL_node;

// Null if the row's node is of another class than QDTL_node, or if there is no node; callers test
// for that before they use it.
static QDTL_node* node_of(QDS::TL_tree_list* tree, TL_item_s* row) {
    return dynamic_cast<QDTL_node*>(tree->GetNodeOfItem(row));
}
static TL_cell_t cell_of(const UI_gesture& gesture) {
    return {gesture.rows.empty() ? nullptr : gesture.rows.front(), gesture.column};
}

// A header, and a node without a menu of its own, show that of the tree.
bool UI_use_menu(QDS::TL_tree_list* tree, TL_cell_t cell, const std::function<void(const UI_menu&)>& use) {
    // The owner is a template parameter because a node and the owner of the tree are of different
    // types that share these calls. A null owner counts as one without a menu.
    const auto run = [&](auto* owner) {
        TL_menu_entry_s* menu = owner ? owner->GetContextMenu(tree, cell, {}) : nullptr;
        if (!menu) return false;
        // Frees the menu through the owner that made it, even if the callback throws. The UI_menu
        // and its choose function refer to it, so they must not be kept after the callback
        // returns.
        const QDS::AtEnd freed([&] { owner->FreeMenu(menu); });
        const auto choose = [&](const TL_menu_entry_s& entry) {
            owner->OnMenuCommand(tree, cell, entry.command, entry.user_data);
        };
        use(UI_read_menu(menu, choose));
        return true;
    };
    // The owner of the tree is asked only if the node gave no menu, so the callback runs at most
    // once.
    return run(node_of(tree, cell.item)) || run(tree->GetTreeOwner());
}

static void popup(const UI_gesture& gesture) {
    const auto choose = [&](const UI_menu& menu) { UI_choose_in(menu, UI_words(gesture.text)); };
    if (!UI_use_menu(gesture.tree, cell_of(gesture), choose)) throw UI_refused("It has no menu.");
}

static void expand(const UI_gesture& gesture) {
    if (!gesture.tree->ItemHasChildren(gesture.rows[0])) throw UI_refused("There is nothing below it.");
    gesture.tree->ExpandItem(gesture.rows[0], TL_expand, true);
}
static void collapse(const UI_gesture& gesture) { gesture.tree->ExpandItem(gesture.rows[0], TL_collapse, true); }

static void open_row(const UI_gesture& gesture) {
    if (auto* node = gesture.tree->GetNodeOfItem(gesture.rows[0]))
        node->OnDefaultAction(gesture.tree, cell_of(gesture));
}

static void check(const UI_gesture& gesture) {
    QDTL_node* node = node_of(gesture.tree, gesture.rows[0]);
    // The node is handed the state that the row has before the change, not the one it is to get.
    const int state = gesture.tree->GetItemState(gesture.rows[0], TL_state_image);
    if (!node || state == TL_no_check) throw UI_refused("It has no check mark.");
    node->OnStateChange(gesture.tree, gesture.rows[0], state);
}

static void tip(const UI_gesture& gesture) {
    QDTL_node* node = node_of(gesture.tree, gesture.rows[0]);
    // The text belongs to this function once it is returned, so it is printed first and then
    // freed.
    char* text = node ? node->GetTooltipText(gesture.tree, cell_of(gesture)) : nullptr;
    UI_print(text ? text : "It has no tooltip.");
    SM_free(text);
    gesture.tree->UserPointsAt(cell_of(gesture));
}

static void select_rows(const UI_gesture& gesture) {
    // Serves both "select" and "unselect"; the verb makes the difference. The table asks for no
    // rows here, so the list may be empty.
    gesture.tree->UserSelects(gesture.rows, gesture.verb == "select", gesture.adds);
}

static void rename_cell(const UI_gesture& gesture) {
    // The edit has to be begun before it can be ended with the new text, and each step can be
    // refused for a reason of its own.
    if (!gesture.tree->BeginLabelEdit(cell_of(gesture))) throw UI_refused("This cell can't be edited.");
    if (!gesture.tree->EndLabelEdit(gesture.text))
        throw UI_refused("The cell doesn't take " + STR_quote(gesture.text) + ".");
}

int UI_read_drop_site(const std::string& word) {
    static constexpr std::pair<const char*, int> sites[] = {
        {"on", TL_drop_on}, {"before", TL_drop_before}, {"after", TL_drop_after}};
    for (const auto& [name, site] : sites)
        if (word == name) return site;
    throw UI_refused("Say \"on\", \"before\" or \"after\" between the two rows.");
}

// A row that is selected takes the other selected ones along.
static void drop(const UI_gesture& gesture) {
    QDS::TL_tree_list* tree = gesture.tree;
    TL_item_s *held = gesture.rows[0], *target = gesture.rows[1];
    const int site = UI_read_drop_site(gesture.text);
    // With A, B and C selected, holding B drags all three; holding D, which isn't selected, drags
    // D alone.
    std::vector<TL_item_s*> rows = tree->GetItemState(held, TL_selected) ? tree->GetSelectedItems() : std::vector{held};
    // Every row is tested before any is dropped, so a refusal for the last one doesn't leave the
    // others moved. IsValidDropSite returns a set of bits, of which the wanted site must be one.
    for (TL_item_s* row : rows) {
        QDTL_node* node = node_of(tree, row);
        const std::string name = STR_quote(tree->GetCellText(row, 0));
        if (!node || !node->IsDragAllowed(tree, {row})) throw UI_refused(name + " can't be dragged.");
        if (!(node->IsValidDropSite(tree, {row}, {target}) & site)) throw UI_refused(name + " can't be dropped there.");
    }
    int count = static_cast<int>(rows.size());
    QDS::QDTL_tree_list_application* owner = tree->GetTreeOwner();
    // The owner of the tree is offered all rows at once. Only if it declines are they dropped one
    // by one through their nodes.
    if (owner && owner->OnDrop(tree, &count, rows.data(), 0, {target}, site, 0, nullptr)) return;
    for (TL_item_s* row : rows)
        if (!row->is_being_deleted() && !target->is_being_deleted())  // by the drop before
            node_of(tree, row)->OnDrop(tree, {row}, {target}, site, 0, nullptr);
}

static void sort_rows(const UI_gesture& gesture) {
    TL_column_data_t column;
    gesture.tree->GetColumnData(gesture.column, &column);
    if (!column.sortable || !column.compare)
        throw UI_refused("The rows can't be sorted by " + STR_quote(column.title) + ".");
    gesture.tree->UserSorts(gesture.column);
}

void UI_perform(const UI_gesture& gesture) {
    static constexpr struct {
        const char* verb;
        std::size_t least_rows;
        void (*perform)(const UI_gesture&);
    } kinds[] = {{"popup", 0, popup},        {"expand", 1, expand},        {"collapse", 1, collapse},
                 {"open", 1, open_row},      {"check", 1, check},          {"tip", 1, tip},
                 {"select", 0, select_rows}, {"unselect", 0, select_rows}, {"rename", 1, rename_cell},
                 {"drop", 2, drop},          {"sort", 0, sort_rows}};
    // A known verb with too few rows runs on to the refusal below. The functions in the table rely
    // on that: they read rows[0], and drop reads rows[1], without a test.
    for (const auto& kind : kinds)
        if (gesture.verb == kind.verb && gesture.rows.size() >= kind.least_rows) {
            // Recorded before it is performed, while the rows it names still exist: a drop can
            // delete rows.
            MACRO_record_gesture(gesture);
            return kind.perform(gesture);
        }
    throw UI_refused(STR_quote(gesture.verb) + " can't be done to these rows.");
}
