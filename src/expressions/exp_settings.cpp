/*
 * Keeps the user's choices for the expressions dialogs in the registry: some toggles, the filters
 * used last and the functions used last. Reading a value also notes it in memory, and storing goes
 * by that note, so that a session passes on its own changes and not its old view of the rest. The
 * filters are read from the registry on each request, while the functions are also held in a
 * static array that is filled once and then handed out by pointer.
 */
#include "qdutilsint/expressions/exp_settings.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <utility>

#include "corebase/list_changes.h"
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
        // An empty note differs from any number, so a toggle that was not asked before is written
        // in any case. With 1 noted, store(1) writes nothing, while store(0) writes 0 and notes
        // it.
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

// ---- Lists of what was used last ----
namespace {
struct Recent {
    std::string text;
};
using Recents = std::vector<Recent>;

// One of the lists. Sessions that run side by side share it: each stores only what its own user has changed.
class RecentList {
public:
    RecentList(const std::string& key, std::string value) : m_key(general + key), m_value(std::move(value)) {}

    std::optional<std::string> ask(int index) const {
        std::string text;
        return REG_ask_string(m_key, ask_name(index), &text) == 0 ? std::optional(text) : std::nullopt;
    }
    // Absent slots are skipped, so a text can stand earlier in the result than in the registry.
    // The result also becomes the state against which carry_changes looks for the user's next
    // changes.
    Recents read() const {
        Recents present;
        for (int i = 0; i < EXP_most_recent; ++i)
            if (const auto text = ask(i)) present.push_back({*text});
        return known()[m_key] = present;
    }
    Recents carry_changes(const Recents& list) const {
        const auto former = known().find(m_key);
        // Copied before read() runs, because that replaces the very entry former points to. If
        // this session has not seen the list yet, the present one takes its place, and what
        // differs from it counts as the user's change.
        const auto before = former == known().end() ? std::nullopt : std::optional(former->second);
        const Recents present = read();
        return QDS::carry_list_changes(before.value_or(present), list, present, &Recent::text);
    }
    void store(const Recents& list) const {
        for (int i = 0; i < EXP_most_recent && i < std::ssize(list); ++i)
            REG_store_string(m_key, ask_name(i), list[i].text);
        // Notes what the registry holds now, as the base for the next comparison.
        read();
    }

private:
    static std::map<std::string, Recents>& known() {  // by their keys, as this session has read or stored them last
        static auto& known = *new std::map<std::string, Recents>;
        return known;
    }
    // Slots count from 1 in the registry: index 0 of the name filters is "Recent Name Filter 1".
    std::string ask_name(int index) const { return m_value + " " + std::to_string(index + 1); }

    std::string m_key, m_value;
};
}  // namespace

// ---- Filters ----
static const char* const filter_kinds[] = {"Name", "Value", "Formula", "String", "Comment", "Selected Object"};

static RecentList filters_of(const std::string& kind) {
    return {R"(Expressions\Recent )" + kind + R"( Filters\)", "Recent " + kind + " Filter"};
}

void EXP__ask_recent_filters(EXP_filters_t& names, EXP_filters_t& values, EXP_filters_t& formulas,
                             EXP_filters_t& strings, EXP_filters_t& comments, EXP_filters_t& selected_objects) {
    const char* const* kind = filter_kinds;
    // The order here must match filter_kinds, since kind moves along with it. The setter walks the
    // same order, or lists would change places between storing and reading.
    for (EXP_filters_t* filters : {&names, &values, &formulas, &strings, &comments, &selected_objects}) {
        filters->clear();
        for (const Recent& filter : filters_of(*kind).read()) filters->push_back(filter.text);
        // A caller gets at least one entry, even before anything was stored.
        if (filters->empty()) filters->push_back("*");
        ++kind;
    }
}

void EXP__set_recent_filters(const EXP_filters_t& names, const EXP_filters_t& values, const EXP_filters_t& formulas,
                             const EXP_filters_t& strings, const EXP_filters_t& comments,
                             const EXP_filters_t& selected_objects) {
    const char* const* kind = filter_kinds;
    for (const EXP_filters_t* filters : {&names, &values, &formulas, &strings, &comments, &selected_objects}) {
        Recents ours;
        for (const QDS::UString& filter : *filters) ours.push_back({filter.to_locale()});
        const RecentList list = filters_of(*kind);
        list.store(list.carry_changes(ours));
        ++kind;
    }
}

// ---- Functions ----
static constexpr int not_read = -1;
static int function_count = not_read;
static std::array<TEXT_s, EXP_most_recent> function_names;

static const RecentList stored_functions{R"(JQ\Recent Functions\)", "Recent Function"};

static void read_functions() {
    function_count = static_cast<int>(stored_functions.read().size());
    for (int i = 0; i < EXP_most_recent; ++i) function_names[i] = QDS::UString(stored_functions.ask(i).value_or(""));
}

// Without a work part no function counts as known, so the list that is not as stored comes out
// empty.
static bool is_known(const TEXT_s& name) {
    KBL_function_info_s info;
    return CONTEXT_ask_work_part() && KBL_ask_function_info(name.to_locale(), &info) == 0;
}

void EXP__ask_recent_functions(TEXT_s*** functions, int* count, bool as_stored) {
    if (function_count == not_read) read_functions();
    if (!as_stored) {
        const auto first = function_names.begin();
        // Known names move to the front in their old order and the others stay behind them: A, x,
        // B with x unknown becomes A, B, x with a count of 2.
        function_count = static_cast<int>(std::stable_partition(first, first + function_count, is_known) - first);
    }
    // The caller gets pointers into the static array, so there is nothing to free, and the texts
    // may change with a later call.
    static TEXT_s* slots[EXP_most_recent];
    for (int i = 0; i < EXP_most_recent; ++i) slots[i] = &function_names[i];
    *functions = slots;
    *count = function_count;
}

void EXP__set_recent_functions(TEXT_s* const* functions, int count) {
    Recents names;
    for (int i = 0; i < std::min(count, EXP_most_recent); ++i)
        names.push_back({functions[i] ? functions[i]->to_locale() : ""});
    names = stored_functions.carry_changes(names);
    // A null entry has come in as an empty text, and the stored list may hold empty padding. Both
    // go after the merge, which can bring in stored texts.
    std::erase_if(names, [](const Recent& name) { return name.text.empty(); });
    function_count = std::min(static_cast<int>(names.size()), EXP_most_recent);
    // Empty texts fill up the list so that store writes each slot and a name that has dropped out
    // does not linger. The count is taken before this, from the real names.
    names.resize(EXP_most_recent);
    stored_functions.store(names);
    std::ranges::transform(names, function_names.begin(), [](const Recent& name) { return QDS::UString(name.text); });
}
