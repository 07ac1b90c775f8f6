#include "qdutilsint/services/confirm_upon_apply.h"

#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/om_functions.h"
#include "corebase/sm.h"
#include "corebase/text.h"
#include "qdutilsint/internals/pass_throughs.h"
#include "widgetry/dialogs/mt.h"

constexpr const char* source = "ui_apply_confirm";

namespace {
struct Action {
    std::string name;
    int available = 1;
};
}  // namespace
static std::vector<Action> actions;
static std::string chosen_last;  // its name, as entries before it may go

// ---- The table ----
static std::string name_of(const UI_APPLY_action_table_s& entry) {
    constexpr std::size_t longest = 399;
    return std::string(STR_cut(entry.name, longest));
}
static auto find(const UI_APPLY_action_table_s& entry) {
    return std::ranges::find(actions, name_of(entry), &Action::name);
}

void UI_APPLY_use_default_table() {
    constexpr auto analyse = QDUTILSINT__modl_apply_action;
    constexpr UI_APPLY_action_table_s usual[] = {
        {"Interference", analyse}, {"Examine Geometry", analyse}, {"Deviation", analyse}};
    actions.clear();
    UI_APPLY_append_entries(std::size(usual), usual);
}

void UI_APPLY_append_entries(int count, const UI_APPLY_action_table_s* entries) {
    const int room = UI_APPLY_MAX_TABLE_ENTRIES - static_cast<int>(actions.size());
    ERROR_check(count <= room, source, "n <= UI_APPLY_MAX_TABLE_ENTRIES");
    for (const auto& entry : std::span(entries, std::min(count, room))) {
        actions.push_back({name_of(entry)});
        OM_declare_function(actions.back().name, entry.function);
    }
}

void UI_APPLY_remove_entries(int count, const UI_APPLY_action_table_s* entries) {
    if (!ERROR_check(count <= UI_APPLY_MAX_TABLE_ENTRIES, source, "n_entries <= UI_APPLY_MAX_TABLE_ENTRIES")) return;
    for (const auto& entry : std::span(entries, count))
        if (const auto found = find(entry); found != actions.end()) actions.erase(found);
}

int UI_APPLY_ask_entry(UI_APPLY_action_table_s entry) {
    const auto found = find(entry);
    return found == actions.end() ? -1 : static_cast<int>(found - actions.begin());
}

void UI_APPLY_ask_sens_entries(int* count, int** flags) {
    *count = static_cast<int>(actions.size());
    *flags = SM_alloc_array<int>(actions.size());
    std::ranges::transform(actions, *flags, &Action::available);
}
void UI_APPLY_set_sens_entries(int count, const int* flags) {
    if (!ERROR_check(count <= UI_APPLY_MAX_TABLE_ENTRIES, source, "n_entries <= UI_APPLY_MAX_TABLE_ENTRIES")) return;
    for (Action& action : std::span(actions).first(std::min<std::size_t>(count, actions.size())))
        action.available = *flags++;
}

const char* UI_APPLY_get_nth_table_entry() {
    const auto found = std::ranges::find(actions, chosen_last, &Action::name);
    return found == actions.end() ? nullptr : found->name.c_str();
}

// ---- The menu ----
constexpr int action_chosen = -1;  // a response beside the dialog's own

static int ask_user() {
    MT_items buttons{{MT_BACK_CB, [](auto*, auto*) {}}};
    for (const auto& [name, available] : actions) {
        const auto choose = [name](DLG_cb_data_s* dialog, auto*) {
            chosen_last = name;
            mtEndEventLoop(dialog, action_chosen);
            return 0;
        };
        buttons.push_back(
            {MT_BUTTON, nat110(name.c_str()), MT_on(MT_ACTIVATED, choose), MT_attribute(MT_SENSITIVE, available != 0)});
    }
    return mtDialogExtended(nat110("Choose option to process or analyze result"), nat110("Confirm Upon Apply"),
                            buttons);
}

int UI_APPLY_confirm_menu(void* argument) {
    constexpr int no_function = 580124;
    for (;;) {
        if (const int response = ask_user(); response != action_chosen) return response;
        const OM_function_t function = OM_lookup_function(chosen_last);
        if (!function) ERROR_raise(no_function, source, __LINE__, "Action " + chosen_last + " has no function");
        function(argument);
    }
}
