/*
 * Ties a tree of expressions to its application: it sets up the columns, labels and sorting,
 * answers the tree's events and menu, and finds rows by what they hold. The application enters
 * itself in the module root's set when it is created and leaves it when it is destroyed, which
 * happens when the tree reports its own end. The way the tree was sorted is remembered between
 * applications, so a new tree starts as the last one ended. A global switch lets the code that
 * fills the folders suspend sorting while it adds groups.
 */
#include <cmath>
#include <cstdlib>

#include "corebase/l10n.h"
#include "corebase/numbers.h"
#include "modelstore/exp_text.h"
#include "qdutilsint/nav/nav.h"
#include "src/expressions/exp_private.h"
#include "undoledger/undo.h"
#include "widgetry/trees/qdtl_columns.h"

using namespace QDS;

static const OM::Class<EXP_UI_app, QDTL_tree_list_application> app_class{"QDS::EXP_UI_app", "QDS::EXP_UI", 1,
                                                                         OM::window};
static const OM::Class<EXP_UI_module_root, OM::TaggedObject> root_class{"QDS::EXP_UI_module_root", "QDS::EXP_UI", 2,
                                                                        OM::window};
static const OM::Class<EXP_UI_macro, QDTL_macro_handler> macro_class{"QDS::EXP_UI_macro", "QDS::EXP_UI", 5};

// ---- The orders of rows ----
static bool group_sorting = true;

bool EXP_set_group_sorting(bool on) {
    // The old value is saved before it changes, so that an undo brings it back. The caller gets it
    // too and can restore it by a second call.
    UNDO_save_bytes(&group_sorting, sizeof group_sorting);
    return std::exchange(group_sorting, on);
}
bool EXP_ask_group_sorting() { return group_sorting; }

// Tells a comparison to report a tie, which leaves the order to the way the rows were added. That
// holds for two groups, and for all rows while sorting is off.
static bool keep_their_order(TL_item_s* first, TL_item_s* second) {
    return !group_sorting || (EXP__node_of<EXP_UI_group_node>(first) && EXP__node_of<EXP_UI_group_node>(second));
}

static int compare_names(TL_tree_list*, long, TL_item_s* first, TL_item_s* second) {
    const auto name = [](TL_item_s* item) {
        const EXP_generic* exp = EXP__ask_exp_of_item(item);
        // Group rows have no expression and count as nameless.
        return exp ? std::string_view(exp->GetVarName()) : "";
    };
    return group_sorting ? EXP_qsort_ustrings_al_i(name(first), name(second)) : 0;
}

static std::optional<double> read_number(std::string_view text) { return STR_take_number<double>(text); }

static int compare_values(TL_tree_list* tree, long, TL_item_s* first, TL_item_s* second) {
    constexpr double tolerance = 1e-10;
    if (keep_their_order(first, second)) return 0;
    const auto one = read_number(tree->GetCellText(first, EXP_column_value));
    const auto other = read_number(tree->GetCellText(second, EXP_column_value));
    // A row without a number comes before one with a number: text against 5 gives 0 - 1 = -1. Two
    // rows without numbers are equal.
    if (!one || !other) return one.has_value() - other.has_value();
    // Values no further apart than the tolerance count as equal, so rounding noise does not decide
    // the order.
    if (std::abs(*one - *other) <= tolerance) return 0;
    return *one < *other ? -1 : 1;
}

static int compare_timestamps(TL_tree_list* tree, long, TL_item_s* first, TL_item_s* second) {
    if (keep_their_order(first, second)) return 0;
    // Compares numbers and not texts, so that 9 comes before 10. The result comes from two
    // comparisons, as a difference could overflow.
    const int one = std::atoi(tree->GetCellText(first, EXP_column_timestamp).c_str());
    const int other = std::atoi(tree->GetCellText(second, EXP_column_timestamp).c_str());
    return (one > other) - (one < other);
}

static int compare_groups(TL_tree_list*, long, TL_item_s* first, TL_item_s* second) {
    const EXP_generic *one = EXP__ask_exp_of_item(first), *other = EXP__ask_exp_of_item(second);
    // A group row has no place in this order, so a pair with one in it counts as equal.
    // Expressions without a group sort by an empty group name.
    if (!group_sorting || !one || !other) return 0;
    const auto group_name = [](const EXP_generic* exp) {
        const ExpJq::ExpGroup* group = EXP__GetGroupOfExp(exp);
        return group ? group->GetExpGroupName() : "";
    };
    return EXP_qsort_ustrings_al_i(group_name(one), group_name(other));
}

// ---- Columns and labels ----
static constexpr struct {
    const char* label;
    int width;
    TL_compare_t compare;  // null: it can't be sorted by
} columns[EXP_column_count] = {{"Name", 100, compare_names},
                               {"Formula", 100, NAV_sort_alphanumeric_function},
                               {"Value", 60, compare_values},
                               {"Units", 50, NAV_sort_alphanumeric_function},
                               {"Type", 50, NAV_sort_alphanumeric_function},
                               {"Up to Date", 50, NAV_sort_alphanumeric_function},
                               {"Comment", 80, NAV_sort_alphanumeric_function},
                               {"Checks", 80, NAV_sort_alphanumeric_function},
                               {"Timestamp", 0, compare_timestamps},
                               {"Group", 80, compare_groups}};

// The position of a label is the list kind it belongs to, so the order must follow the EXP_list
// kinds.
static constexpr const char* filters[EXP_list_kind_count] = {"User Defined",
                                                             "Named",
                                                             "Filter by Name",
                                                             "Filter by Value",
                                                             "Filter by Formula",
                                                             "Filter by String",
                                                             "Filter by Comment",
                                                             "Filter by Expression Type",
                                                             "Filter by Feature Type",
                                                             "Filter by Part Navigator Filter",
                                                             "Unused Expressions",
                                                             "Object Parameters",
                                                             "Measurement Expressions",
                                                             "Attribute Expressions",
                                                             "Interpart Expressions",
                                                             "Current Feature",
                                                             "Checked",
                                                             "All"};

// The keys count from 1.
template <class Labels> static Labels localize(const char* key_format, auto english) {
    // The labels are bare pointers into these texts, which therefore are never destroyed. Each
    // instantiation has texts of its own; a second call of the same one would replace them under
    // the labels given out before, so the callers below call it once and keep the result.
    static auto& texts = *new std::array<UString, Labels().size()>;
    Labels labels{};
    for (std::size_t i = 0; i < labels.size(); ++i) {
        // The first column has i = 0 and gets the key ExpressionsColumn01, while the first filter
        // gets ExpressionsFilter1, without padding.
        const UString key = UString::format(key_format, i + 1);
        texts[i] = System::L10N::Localize("exp_ui_app_definitions", key.c_str(), english(i), "Tools->Expressions");
        labels[i] = texts[i].c_str();
    }
    return labels;
}

EXP_column_labels_s EXP_get_column_labels() {
    // Translated at the first request and kept for the rest of the session.
    static const auto labels =
        localize<EXP_column_labels_s>("ExpressionsColumn%02d", [](std::size_t i) { return columns[i].label; });
    return labels;
}

EXP_filter_labels_s EXP_get_filter_labels() {
    static const auto labels =
        localize<EXP_filter_labels_s>("ExpressionsFilter%d", [](std::size_t i) { return filters[i]; });
    return labels;
}

EXP_column_widths_s EXP_get_column_widths() {
    const std::vector<int> stored = QDTL_ask_registry_column_widths(EXP_columns_key, EXP_columns_value);
    EXP_column_widths_s widths{};
    for (std::size_t i = 0; i < widths.size(); ++i)
        widths[i] = stored.size() == widths.size() ? stored[i] : columns[i].width;
    // The timestamp column only serves for sorting and stays without width, whatever was stored.
    widths[EXP_column_timestamp] = 0;
    return widths;
}

namespace {
struct Sort {
    int column = EXP_column_name, direction = TL_ascending;
};
}  // namespace
// Holds the sort of the application destroyed last, for the next one to start with. It lasts as
// long as the session.
static Sort remembered_sort;

// The tree goes by the first column that says it is sorted, so the others must not.
static void set_sort(TL_tree_list* tree, Sort sort) {
    for (int column = 0; column < EXP_column_count; ++column)
        tree->SetColumnData(column,
                            {.mask = TL_column_sort, .sort = column == sort.column ? sort.direction : TL_unsorted});
}

static Sort ask_sort(const TL_tree_list* tree) {
    TL_column_data_t data{.mask = TL_column_sort};
    // GetColumnData ends the loop when it fails for a column past the last one. If no column is
    // sorted, the result is ascending by name.
    for (int column = 0; tree->GetColumnData(column, &data); ++column)
        if (data.sort != TL_unsorted) return {column, data.sort};
    return {};
}

// Hidden columns are inserted too, so that a column's place in the tree equals its EXP_column
// value and show_folders can show or hide the group column later.
static void insert_columns(TL_tree_list* tree, bool with_folders) {
    const EXP_column_labels_s labels = EXP_get_column_labels();
    const EXP_column_widths_s widths = EXP_get_column_widths();
    for (int column = 0; column < EXP_column_count; ++column)
        tree->InsertColumn({.title = nat110(labels[column]),
                            .width = widths[column],
                            .shown = column != EXP_column_timestamp && (column != EXP_column_group || !with_folders),
                            .sortable = columns[column].compare != nullptr,
                            .compare = columns[column].compare,
                            .icon = column == EXP_column_up_to_date});
}

// ---- Making and finding applications ----
static tag_t module_root = NULL_TAG, dialog_app = NULL_TAG;

EXP_UI_module_root* EXP_UI_module_rootFactory::Create() { return OM_create_object<EXP_UI_module_root>(); }

EXP_UI_macro* EXP_UI_macroFactory::Create() {
    auto* macro = OM_create_object<EXP_UI_macro>();
    macro->InitCreate();
    return macro;
}

EXP_UI_app* EXP_UI_appFactory::Create(TL_tree_list* tree, void* dialog_data, void* exp_data, bool flag) {
    auto* app = OM_create_object<EXP_UI_app>();
    app->InitCreate(tree, dialog_data, exp_data, flag);
    return app;
}

void EXP__create_tree_app(TL_tree_list* tree, void* dialog_data, edit_exp_data_s* data, bool flag, EXP_UI_app** app) {
    // The root has to exist before the application, which enters itself in the root's set while it
    // is being created. Later applications share the same root.
    if (!EXP__ask_module_root()) module_root = EXP_UI_module_rootFactory::Create()->tag();
    *app = EXP_UI_appFactory::Create(tree, dialog_data, data, flag);
    // The application that works on the dialog's own record becomes the one EXP__ask_dialog_app
    // finds. Others, such as drafting's, are not noted here.
    if (data == EXP__ask_dialog_data()) dialog_app = (*app)->tag();
}

EXP_UI_module_root* EXP__ask_module_root() { return TAG_ask<EXP_UI_module_root>(module_root); }
EXP_UI_app* EXP__ask_dialog_app() { return TAG_ask<EXP_UI_app>(dialog_app); }
EXP_UI_app* EXP__ask_current_app() {
    // While the drafting dialog runs, its application takes precedence over that of the
    // expressions dialog, even if the latter exists.
    return EXP_in_drafting_dialog() ? TAG_ask<EXP_UI_app>(EXP__ask_drafting().app) : EXP__ask_dialog_app();
}

EXP_drafting_s& EXP__ask_drafting() {
    static EXP_drafting_s drafting;
    return drafting;
}
bool EXP_in_drafting_dialog() { return EXP__ask_drafting().running; }

// ---- Its life ----
void EXP_UI_app::InitCreate(TL_tree_list* tree, void* dialog, void* data, bool flag) {
    int locked = 0, module = 0, folders = 0, active_only = 0;
    bool reorder = false;
    // Only the toggle for folders matters here; the other values are asked because the function
    // returns them all together.
    EXP__ask_dialog_toggles(&locked, &module, &folders, &active_only, &reorder);
    tree->SetTreeData({EXP_tree_always | (folders == 1 ? EXP_tree_folders : 0) | (flag ? EXP_tree_flag : 0)});
    insert_columns(tree, folders == 1);
    tree_list = tree;
    dialog_data = dialog;
    exp_data = static_cast<edit_exp_data_s*>(data);

    EXP_UI_macro* macro = EXP_UI_macroFactory::Create();
    tree->SetTreeOwner(this);
    // Records the tree under the application's identifier. DeleteMacroHandler takes the entry back
    // under the same identifier.
    macro->RecordNameTreeMapping(Identifier().c_str(), tree);
    tree->SetMacroHandler(macro);
    EXP__ask_module_root()->GetObjectSet()->insert(tag());
    // Has to follow insert_columns, since the sort is a property of the columns.
    set_sort(tree, remembered_sort);
}

void EXP_UI_app::cascade_destroy() {
    EXP__ask_module_root()->GetObjectSet()->erase(tag());
    // Read while the tree can still be asked, and before the base class takes the application
    // apart.
    remembered_sort = ask_sort(tree_list);
    QDTL_tree_list_application::cascade_destroy();
}

void EXP_UI_app::DeleteMacroHandler(EXP_UI_macro* macro) {
    // The mapping is cleared before the macro goes, as it is the macro that does this.
    macro->RecordNameTreeMapping(Identifier().c_str(), nullptr);
    OM_delete_object(macro);
}

bool EXP_UI_app::OnNotify(int event, void* data) {
    if (event == TL_expansion_toggled) NoteExpansion(static_cast<TL_item_s*>(data));
    if (event == TL_selection_changing || event == TL_selection_cleared || event == TL_selection_changed)
        EXP__follow_gesture(this, event);
    // The code below is for the end of the tree alone. Other events return false here, also when
    // they were dealt with above.
    if (event != TL_tree_destroyed) return false;
    if (auto* macro = dynamic_cast<EXP_UI_macro*>(tree_list->GetMacroHandler())) {
        // The tree lets go of the macro and then of this application before each is deleted, so it
        // is not left with a pointer to a deleted object.
        tree_list->SetMacroHandler(nullptr);
        DeleteMacroHandler(macro);
    }
    tree_list->SetTreeOwner(nullptr);
    // Nothing may touch a member after this line, since the object is gone.
    OM_delete_object(this);
    return false;
}

void EXP_UI_app::NoteExpansion(TL_item_s* item) {  // before it changes
    const ExpJq::ExpGroup* group = EXP__GetGroupFromItem(this, item);
    if (!group || !EXP__IsValidExpGroupName(group->GetExpGroupName())) return;
    const UString name = group->GetExpGroupName();
    std::vector<UString>& open = exp_data->expansion_data;
    // The event comes before the change, so a row that is not expanded yet is about to open and
    // its name is added. One that is expanded is about to close, and one entry of its name is
    // removed.
    if (!tree_list->GetItemState(item, TL_expanded))
        open.push_back(name);
    else if (const auto found = std::ranges::find(open, name); found != open.end())
        open.erase(found);
}

// ---- Its rows ----
void EXP_UI_app::ClearTree() { tree_list->StartAnew(); }  // so that no undo has to keep the rows

void EXP_UI_app::DeselectAllInTree() {
    for (TL_item_s* item : tree_list->GetSelectedItems()) tree_list->SetItemState(item, TL_selected, 0);
}

// Walks the tree from its first row and stops at the first match. Rows of another kind fail the
// cast and are passed over, and without a match the index is EXP_no_index.
template <class Node> static TL_item_s* find_row(TL_tree_list* tree, int* index, auto is_wanted) {
    *index = EXP_no_index;
    for (TL_item_s* item = tree->GetRootItem(); item; item = tree->GetNextItem(item))
        if (auto* node = dynamic_cast<Node*>(tree->GetNodeOfItem(item)); node && is_wanted(node)) {
            *index = node->AskNodeIndex();
            return item;
        }
    return nullptr;
}

TL_item_s* EXP_UI_app::FindExpInTree(void* exp, int* index) {
    // A null expression finds nothing, so it can't match a node that has none.
    return find_row<EXP_UI_node>(tree_list, index, [&](EXP_UI_node* node) { return exp && node->AskExp() == exp; });
}

TL_item_s* EXP_UI_app::FindGroupInTree(void* group, int* index, bool* expanded_once) {
    const auto holds_it = [&](EXP_UI_group_node* node) { return group && node->AskGroup() == group; };
    TL_item_s* item = find_row<EXP_UI_group_node>(tree_list, index, holds_it);
    // Written only when the row is found, so a caller has to give it a value beforehand.
    if (item && expanded_once) *expanded_once = tree_list->GetItemState(item, TL_expanded_once);
    return item;
}

void EXP_UI_app::RebuildTree() {
    TL_item_s* first = tree_list->GetRootItem();
    if (first) {
        // Saving brings the record in line with the tree as it stands, so the rows opened again
        // below are those open now. No rows are added or removed in this function.
        EXP__SaveExpansionData(this);
        DeselectAllInTree();
    }
    if (!exp_data->expansion_data.empty())
        EXP__RestoreExpansionData(this);
    else if (first && tree_list->ItemHasChildren(first))
        tree_list->ExpandItem(first, TL_expand);
}

void EXP_UI_app::UpdateRegistry() { QDTL_write_registry_column_widths(tree_list, EXP_columns_key, EXP_columns_value); }

// ---- The menu of its background ----
enum { previous_filter, oldest_first, newest_first, separator, to_browser, to_spreadsheet };

TL_menu_entry_s* EXP_UI_app::GetContextMenu(TL_tree_list*, TL_cell_t, TL_point_s) {
    static const TL_menu_entry_s entries[] = {
        {.kind = TL_menu_command, .command = previous_filter, .label = "Previous Filter"},
        {.kind = TL_menu_command, .command = oldest_first, .label = "Sort in Creation Order"},
        {.kind = TL_menu_command, .command = newest_first, .label = "Sort in Reverse Creation Order"},
        {.kind = TL_menu_separator, .command = separator},
        {.kind = TL_menu_command, .command = to_browser, .label = "Export to Browser"},
        {.kind = TL_menu_command, .command = to_spreadsheet, .label = "Export to Spreadsheet"},
        {}};
    // Loaded and translated once and shared by all applications. What depends on the moment is set
    // below each time the menu is asked for.
    static TL_menu_entry_s* const menu = QDTL_load_and_translate_menu(entries);
    // Works because previous_filter is also the position of its entry.
    menu[previous_filter].flags = EXP__has_previous_filter() ? 0 : TL_menu_insensitive;
    return menu;
}

void EXP_UI_app::OnMenuCommand(TL_tree_list* tree, TL_cell_t, int command, void*) {
    switch (command) {
        case previous_filter:
            return EXP__previous_filter(AskExpData());
        case oldest_first:
            // Sorts by the hidden timestamp column, which takes the sort away from the visible
            // ones. The lowest timestamp comes first here, and the highest for newest_first.
            return set_sort(tree, {EXP_column_timestamp, TL_ascending});
        case newest_first:
            return set_sort(tree, {EXP_column_timestamp, TL_descending});
        case to_browser:
            // The exports take what the tree holds, under the long name of the application. A
            // command not listed in this switch is ignored.
            return NAV_output_html(tree, LongName().c_str());
        case to_spreadsheet:
            return NAV_output_spreadsheet(tree, LongName().c_str());
    }
}
