#include "qdutilsint/expressions/exp_settings.h"

#include <algorithm>
#include <array>
#include <optional>
#include <utility>

#include "corebase/reg.h"
#include "modelstore/context.h"
#include "rulebase/kbl.h"

static const std::string general = R"(HKEY_CURRENT_USER\Software\Quadrel Solutions\###\@@@@\General\)";

// ---- Toggles ----
namespace {
struct Toggle {
    const char* name;
    int usual;
    std::optional<int> known{};  // as this session has read or stored it last
    int ask() {
        int value = usual;
        REG_ask_int(general, name, &value, usual);
        return *(known = value);
    }
    void store(int value) {  // what the user has left alone, another session may have changed
        if (std::exchange(known, value) != value) REG_store_int(general, name, value);
    }
};
}  // namespace
static Toggle locked_formulas{"Dialog Locked Formula Exps", 1}, part_module{"Dialog Active Part Module", 0},
    groups{"Dialog Hide Exp Groups", 1}, inactive_groups{"Dialog Hide Inactive Exp Groups", 1},
    reorder{"Dialog Group Reorder", 0};

void EXP__ask_dialog_toggles(int* locked_formula, int* active_part_module, int* hide_groups, int* hide_inactive_groups,
                             bool* group_reorder) {
    *locked_formula = locked_formulas.ask();
    *active_part_module = part_module.ask();
    *hide_groups = groups.ask();
    *hide_inactive_groups = inactive_groups.ask();
    *group_reorder = reorder.ask() == 1;
}

void EXP__set_dialog_toggles(int locked_formula, int active_part_module, int hide_groups, int hide_inactive_groups,
                             bool group_reorder) {
    locked_formulas.store(locked_formula);
    part_module.store(active_part_module);
    groups.store(hide_groups);
    inactive_groups.store(hide_inactive_groups);
    reorder.store(group_reorder);
}

// ---- Filters ----
static const char* const filter_kinds[] = {"Name", "Value", "Formula", "String", "Comment", "Selected Object"};

static std::string filter_key(const std::string& kind) {
    return general + R"(Expressions\Recent )" + kind + R"( Filters\)";
}
static std::string filter_value(const std::string& kind, int index) {
    return "Recent " + kind + " Filter " + std::to_string(index + 1);
}

void EXP__ask_recent_filters(EXP_filters_t& names, EXP_filters_t& values, EXP_filters_t& formulas,
                             EXP_filters_t& strings, EXP_filters_t& comments, EXP_filters_t& selected_objects) {
    const char* const* kind = filter_kinds;
    for (EXP_filters_t* filters : {&names, &values, &formulas, &strings, &comments, &selected_objects}) {
        filters->clear();
        for (int i = 0; i < EXP_most_recent; ++i)
            if (std::string text; REG_ask_binary_string(filter_key(*kind), filter_value(*kind, i), &text) == 0)
                filters->push_back(text);
        if (filters->empty()) filters->push_back("*");
        ++kind;
    }
}

void EXP__set_recent_filters(const EXP_filters_t& names, const EXP_filters_t& values, const EXP_filters_t& formulas,
                             const EXP_filters_t& strings, const EXP_filters_t& comments,
                             const EXP_filters_t& selected_objects) {
    const char* const* kind = filter_kinds;
    for (const EXP_filters_t* filters : {&names, &values, &formulas, &strings, &comments, &selected_objects}) {
        for (int i = 0; i < EXP_most_recent && i < std::ssize(*filters); ++i)
            REG_store_binary_string(filter_key(*kind), filter_value(*kind, i), (*filters)[i].to_locale());
        ++kind;
    }
}

// ---- Functions ----
static constexpr int not_read = -1;
static int function_count = not_read;
static std::array<TEXT_s, EXP_most_recent> function_names;

static std::string function_key() { return general + R"(JQ\Recent Functions\)"; }
static std::string function_value(int index) { return "Recent Function " + std::to_string(index + 1); }

static void read_functions() {
    function_count = 0;
    for (int i = 0; i < EXP_most_recent; ++i) {
        std::string name;
        function_count += REG_ask_string(function_key(), function_value(i), &name) == 0;
        function_names[i] = QDS::UString(name);
    }
}

static bool is_known(const TEXT_s& name) {
    KBL_function_info_s info;
    return CONTEXT_ask_work_part() && KBL_ask_function_info(name.to_locale(), &info) == 0;
}

void EXP__ask_recent_functions(TEXT_s*** functions, int* count, bool as_stored) {
    if (function_count == not_read) read_functions();
    if (!as_stored) {
        const auto first = function_names.begin();
        function_count = static_cast<int>(std::stable_partition(first, first + function_count, is_known) - first);
    }
    static TEXT_s* slots[EXP_most_recent];
    for (int i = 0; i < EXP_most_recent; ++i) slots[i] = &function_names[i];
    *functions = slots;
    *count = function_count;
}

void EXP__set_recent_functions(TEXT_s* const* functions, int count) {
    function_count = std::clamp(count, 0, EXP_most_recent);
    std::array<TEXT_s, EXP_most_recent> names;  // first copied, since the caller may have moved our own about
    for (int i = 0; i < function_count; ++i)
        if (functions[i]) names[i] = *functions[i];
    function_names = names;
    for (int i = 0; i < EXP_most_recent; ++i) REG_store_string(function_key(), function_value(i), names[i].to_locale());
}
