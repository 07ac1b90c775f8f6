// The menu of an expression's row: its entries, and which of them can be used.
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "src/expressions/exp_private.h"

using namespace QDS;

// Named because set_for_editing has to hide this separator along with the entry above it.
static constexpr int separator_after_check = EXP_add_check + 1;

static TL_menu_entry_s* load_menu() {
    const auto item = [](int command, const char* label) {
        return TL_menu_entry_s{.kind = TL_menu_command, .command = command, .label = label};
    };
    // A separator takes the number after its predecessor's, so the command numbers must leave a
    // gap wherever one stands. The line after EXP_add_check is thus found at EXP_add_check + 1.
    const auto separator_after = [](int command) {
        return TL_menu_entry_s{.kind = TL_menu_separator, .command = command + 1};
    };
    TL_menu_entry_s checks[] = {item(EXP_create_requirement, "Create New Requirement"),
                                item(EXP_choose_requirement, "Choose Existing Requirement"),
                                {}};
    // The menu is later indexed by command number, so each entry must stand at the position its
    // number gives. Adding or moving one means changing the numbers too, or flags land on the
    // wrong entry. The entries of the submenu are not reached that way.
    const TL_menu_entry_s entries[] = {
        item(EXP_insert_name, "Insert Name"),
        item(EXP_insert_formula, "Insert Formula"),
        item(EXP_insert_x, "Insert X Formula"),
        item(EXP_insert_y, "Insert Y Formula"),
        item(EXP_insert_z, "Insert Z Formula"),
        separator_after(EXP_insert_z),
        item(EXP_delete, "Delete"),
        item(EXP_toggle_override_lock, "Toggle Interpart Override Lock"),
        item(EXP_edit_comment, "Edit Comment"),
        item(EXP_list_references, "List References"),
        {.kind = TL_menu_cascade, .command = EXP_add_check, .label = "Add a Check", .submenu = checks},
        separator_after(EXP_add_check),
        item(EXP_lock_formula, "Lock Formula"),
        item(EXP_unlock_formula, "Unlock Formula"),
        item(EXP_lock_update, "Lock Update"),
        item(EXP_unlock_update, "Unlock Update"),
        separator_after(EXP_unlock_update),
        item(EXP_make_up_to_date, "Make Up to Date"),
        separator_after(EXP_make_up_to_date),
        item(EXP_create_single_interpart, "Create Single Interpart Expression"),
        {}};
    return QDTL_load_and_translate_menu(entries);
}

// Greys out entries but does not enable them again, so several calls for one entry add up and all
// must hold. EXP_insert_x, for example, needs a point or vector as well as a single row and a
// usable formula field.
static void require(TL_menu_entry_s* menu, std::initializer_list<int> commands, bool holds) {
    if (holds) return;
    for (const int command : commands) menu[command].flags |= TL_menu_insensitive;
}

// Without a dialog there are no fields, and the entries that depend on one are greyed out.
static bool is_sensitive(const edit_exp_data_s* data, int item) {
    return data->dialog && data->dialog->item(item).sensitive;
}

// While a formula is being edited, the menu serves to insert into it, so the commands that change
// expressions are hidden, not just greyed out.
static void set_for_editing(TL_menu_entry_s* menu) {
    menu[EXP_insert_name].flags |= TL_menu_default;
    for (const int command :
         std::initializer_list<int>{EXP_delete, EXP_toggle_override_lock, EXP_edit_comment, EXP_add_check,
                                    separator_after_check, EXP_lock_formula, EXP_unlock_formula, EXP_lock_update,
                                    EXP_unlock_update, EXP_make_up_to_date, EXP_create_single_interpart})
        menu[command].flags |= TL_menu_hidden;
}

static void set_for_selection(TL_menu_entry_s* menu, const std::vector<TL_item_s*>& items,
                              const edit_exp_data_s* data) {
    // Tests the nodes of the rows through a projection. One fitting row is enough for the lock
    // commands, because they skip the rows that do not fit; with no rows the result is false.
    const auto some = [&](auto holds) {
        return std::ranges::any_of(items, holds, [](TL_item_s* item) { return EXP__node_of(item); });
    };
    const bool is_single = items.size() == 1;
    require(menu, {EXP_insert_name, EXP_insert_formula, EXP_insert_x, EXP_insert_y, EXP_insert_z},
            is_single && is_sensitive(data, EXP_item_formula));
    require(menu, {EXP_edit_comment}, is_single && !EXP__is_comment_dialog_up());
    require(menu, {EXP_list_references}, is_single);
    require(menu, {EXP_add_check}, is_single && is_sensitive(data, EXP_item_check));
    require(menu, {EXP_delete}, EXP__may_delete_all(items));
    require(menu, {EXP_lock_formula}, some(EXP__may_lock_formula));
    // A formula held by the product interface cannot be unlocked from here, even though it counts
    // as locked.
    require(menu, {EXP_unlock_formula}, some([](EXP_UI_node* node) {
                return EXP_is_rhs_locked(node->AskExp()) && node->GetIsEditableExpr() != EXP_state_product_interface;
            }));
    require(menu, {EXP_lock_update}, some([](EXP_UI_node* node) { return EXP__may_lock_update(node->AskExp()); }));
    require(menu, {EXP_unlock_update}, some([](EXP_UI_node* node) { return EXP_jq_is_exp_no_update(node->AskExp()); }));
    // The double negation demands that all rows be out of date: with three rows of which one is up
    // to date, the entry is greyed out.
    require(menu, {EXP_make_up_to_date}, !some([](EXP_UI_node* node) { return !EXP__is_out_of_date(node->AskExp()); }));
    // The test for a single row has to come first, as it keeps front() from being called on an
    // empty list.
    require(menu, {EXP_create_single_interpart},
            is_single && EXP_jq_is_rhs_interpart_exp(EXP__ask_exp_of_item(items.front())));
}

TL_menu_entry_s* EXP__node_context_menu(EXP_UI_node* node, TL_tree_list* tree, TL_cell_t cell) {
    const EXP_generic* exp = node->AskExp();
    if (!exp) return nullptr;
    // Loaded on first use and then shared by all rows, so a returned menu is valid only until the
    // next call changes its flags.
    static TL_menu_entry_s* const menu = load_menu();
    // Needed because the code below only adds flags; without this, entries hidden or greyed out
    // for one row would stay so for the next.
    for (TL_menu_entry_s* entry = menu; entry->kind != TL_menu_end; ++entry) entry->flags = 0;
    edit_exp_data_s* data = EXP__app_of(tree)->AskExpData();
    if (data->dialog) EXP__read_fields(data);

    // These three conditions look at the clicked expression itself and hold in both modes, whether
    // a formula is being edited or not.
    require(menu, {EXP_insert_name}, !EXP_jq_is_lhs_interpart_exp(exp));
    require(menu, {EXP_insert_formula},
            !EXP_jq_is_measure_exp(exp) && !EXP_jq_is_attribute_exp(exp) && !EXP_jq_is_interpart_exp(exp));
    require(menu, {EXP_insert_x, EXP_insert_y, EXP_insert_z}, EXP__is_point_type(exp) || EXP__is_vector_type(exp));
    if (data->input_state == EXP_input_edited) {
        set_for_editing(menu);
    } else {
        if (cell.column == EXP_column_comment && !EXP__is_comment_dialog_up())
            menu[EXP_edit_comment].flags |= TL_menu_default;
        set_for_selection(menu, EXP__ask_command_items(tree, cell.item), data);
    }
    // The submenu's entries take over the flags of the entry that opens it, which must therefore
    // be final by now. This also replaces what they kept from the last call, since the loop above
    // does not reach them.
    for (TL_menu_entry_s* entry = menu[EXP_add_check].submenu; entry->kind != TL_menu_end; ++entry)
        entry->flags = menu[EXP_add_check].flags;
    return menu;
}
