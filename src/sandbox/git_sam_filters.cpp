// The filter group: what a filter manager's lists hold, and each operation on them.
#include "corebase/l10n.h"
#include "src/sandbox/git_sam.h"
#include "widgetry/dialogs/mt_list.h"
#include "widgetry/gestures/git_debug.h"

namespace QDS::git_sam {

using namespace SEL;

// ---- What the lists show ----
namespace {
enum View {  // the rows of "Select Filter to View:"
    all_elements,
    supported,
    enabled,
    on_reset,
    hidden,
    initial,
    all_items,
    enabled_items
};
}  // namespace
static constexpr FilterListKind list_of(View view) { return FilterListKind(view - supported); }

static FilterNames ask_names(const Sandbox& sandbox, View view) {
    if (view == all_elements) return FilterElement::GetRegisteredIdList();
    if (view == all_items) return FilterItem::GetRegisteredItemList();
    if (view == enabled_items)
        return {FilterItem::GetEnabledItemList().begin(), FilterItem::GetEnabledItemList().end()};
    return sandbox.tested.AskList(list_of(view));
}

// ---- Operations ----
namespace {
enum Entries { single, multiple, all };
using Act = void (*)(FilterManager& filters, FilterListKind kind, const FilterNames& names);
struct Operation {
    const char* name;
    View left, right;  // the latter is the list that changes
    Entries entries;
    Act act;
};
}  // namespace

static void add(FilterManager& filters, FilterListKind kind, const FilterNames& names) {
    filters.AddToList(kind, names);
}
static void remove(FilterManager& filters, FilterListKind kind, const FilterNames& names) {
    filters.RemoveFromList(kind, names);
}
static void set(FilterManager& filters, FilterListKind kind, const FilterNames& names) { filters.SetList(kind, names); }
static void clear(FilterManager& filters, FilterListKind kind, const FilterNames&) { filters.SetList(kind, {}); }
static void enable_reset(FilterManager& filters, FilterListKind, const FilterNames&) { filters.EnableResetElements(); }
static void enable_items(FilterManager&, FilterListKind, const FilterNames& names) {
    FilterItem::SetEnabledItemList({names.begin(), names.end()});
}
static void disable_items(FilterManager&, FilterListKind, const FilterNames&) { FilterItem::DisableAllItems(); }

static constexpr Operation operations[] = {
    {"Add Single Element", all_elements, supported, single, add},
    {"Remove Single Element", supported, supported, single, remove},
    {"Add Multiple Elements", all_elements, supported, multiple, add},
    {"Remove Multiple Elements", supported, supported, multiple, remove},
    {"Set Element List", all_elements, supported, multiple, set},
    {"Clear Element List", supported, supported, all, clear},
    {"Enable Single Element", supported, enabled, single, add},
    {"Disable Single Element", enabled, enabled, single, remove},
    {"Enable Multiple Elements", supported, enabled, multiple, add},
    {"Disable Multiple Elements", enabled, enabled, multiple, remove},
    {"Enable Reset Elements", on_reset, enabled, all, enable_reset},
    {"Clear Enabled Elements", enabled, enabled, all, clear},
    {"Add Single On Reset Element", supported, on_reset, single, add},
    {"Remove Single On Reset Element", on_reset, on_reset, single, remove},
    {"Add Multiple On Reset Elements", supported, on_reset, multiple, add},
    {"Remove Multiple On Reset Elements", on_reset, on_reset, multiple, remove},
    {"Set On Reset Elements", supported, on_reset, multiple, set},
    {"Clear On Reset Elements", on_reset, on_reset, all, clear},
    {"Add Single Hide Element", supported, hidden, single, add},
    {"Remove Single Hide Element", hidden, hidden, single, remove},
    {"Add Multiple Hide Elements", supported, hidden, multiple, add},
    {"Remove Multiple Hide Elements", hidden, hidden, multiple, remove},
    {"Set Hide Elements", supported, hidden, multiple, set},
    {"Clear Hide Elements", hidden, hidden, all, clear},
    {"Add Single Init Element", supported, initial, single, add},
    {"Remove Single Init Element", initial, initial, single, remove},
    {"Add Multiple Init Elements", supported, initial, multiple, add},
    {"Remove Multiple Init Elements", initial, initial, multiple, remove},
    {"Set Init Elements", supported, initial, multiple, set},
    {"Clear Init Elements", initial, initial, all, clear},
    {"Enable Multiple Filter Items", all_items, enabled_items, multiple, enable_items},
    {"Disable All Filter Items", enabled_items, enabled_items, all, disable_items}};

// ---- The group ----
namespace {
class FilterGroup {
public:
    explicit FilterGroup(Sandbox& sandbox) : m_sandbox(sandbox) {}
    void add_items(const std::shared_ptr<FilterGroup>& self, MT_items& items);

private:
    const Operation& operation() const { return operations[state().operation]; }
    int item(const int* list) const { return MT_find_item(m_dialog, list); }
    bool GIT_SAM__fill_filter_list(View view, const int* list, bool select_all) const;
    void choose_operation();
    void execute();
    void search() const;

    Sandbox& m_sandbox;
    DLG_cb_data_s* m_dialog = nullptr;
    int m_left = -1, m_right = -1;  // rows
    bool m_has_entries = true;      // the left list, when an operation was chosen; until then, "Execute" fills it
};
}  // namespace

bool FilterGroup::GIT_SAM__fill_filter_list(View view, const int* list, bool select_all) const {
    const FilterNames names = ask_names(m_sandbox, view);
    mtDeleteAllListItems(m_dialog, item(list));
    mtInsertListItems(m_dialog, item(list), MT_LIST_END, names);
    if (select_all) mtSelectAllListItems(m_dialog, item(list));
    return !names.empty();
}

void FilterGroup::choose_operation() {
    m_has_entries = GIT_SAM__fill_filter_list(operation().left, &m_left, operation().entries == all);
}

void FilterGroup::execute() {
    FilterNames names;
    for (const int row : mtQueryList(m_dialog, item(&m_left))) names.push_back(m_dialog->item(item(&m_left)).rows[row]);
    const auto& [name, left, right, entries, act] = operation();
    const bool is_for_items = right == enabled_items;
    if (is_for_items || !names.empty())
        act(m_sandbox.tested, is_for_items ? SEL_supported_elements : list_of(right), names);
    GIT_SAM__fill_filter_list(right, &m_right, false);
    GIT_SAM__fill_filter_list(left, &m_left, false);
    state().view = right;
    mtSetItemValue(m_dialog, MT_find_item(m_dialog, &state().view), &state().view);
}

void FilterGroup::search() const {
    const MT_rows names = m_dialog->item(item(&m_left)).rows;
    mtDeselectAllListItems(m_dialog, item(&m_left));
    for (int row = 0; row < std::ssize(names); ++row)
        if (names[row].find(state().search) != std::string::npos) mtSelectFromListItem(m_dialog, item(&m_left), row);
}

void FilterGroup::add_items(const std::shared_ptr<FilterGroup>& self, MT_items& items) {
    MT_rows names;
    for (const Operation& operation : operations) names.push_back(operation.name);
    const auto on = [self](int reason, auto act) {
        return MT_on(reason, [self, act](DLG_cb_data_s* dialog, auto*) {
            self->m_dialog = dialog;
            act(*self);
        });
    };
    const auto button = [&](const char* label, auto act, MT_enabled_if rule = {}) {
        MT_item_s item{MT_BUTTON, label, on(MT_ACTIVATED, act)};
        item.enabled_if = std::move(rule);
        return item;
    };
    const auto with_entries = [self](auto suits) {
        return MT_enabled_if{[self, suits] { return self->m_has_entries && suits(self->operation().entries); }};
    };
    const MT_enabled_if for_multiple = with_entries([](Entries entries) { return entries == multiple; });

    items.push_back({MT_OPTION_MENU, "Select Operation:", &state().operation, names,
                     on(MT_ACTIVATED, [](FilterGroup& group) { group.choose_operation(); })});
    items.push_back({MT_OPTION_MENU, "Select Filter to View:", &state().view,
                     MT_rows{"All Registered Elements (FE Registry)", "Supported Elements (Maximal Filter)",
                             "Enabled Elements (Active Filter)", "On Reset Elements (Reset Filter)",
                             "Hidden Elements (Hide Filter)", "Initialized Elements (Init Filter)",
                             "All Registered Items (FI Registry)", "Enabled Filter Items (Active Items)"},
                     on(MT_ACTIVATED, [](FilterGroup& group) {
                         group.GIT_SAM__fill_filter_list(View(state().view), &group.m_right, false);
                     })});
    items.push_back({MT_MULTIPLE_LIST, "Entries", &self->m_left});
    items.push_back({MT_LIST, "Viewed", &self->m_right});
    items.push_back(button(
        "Select All", [](FilterGroup& group) { mtSelectAllListItems(group.m_dialog, group.item(&group.m_left)); },
        for_multiple));
    items.push_back(button(
        "Clear All", [](FilterGroup& group) { mtDeselectAllListItems(group.m_dialog, group.item(&group.m_left)); },
        for_multiple));
    items.push_back(
        button("Execute", [](FilterGroup& group) { group.execute(); }, with_entries([](Entries) { return true; })));
    items.push_back({MT_TEXT, "Search by ID:", &state().search, MT_attribute(MT_MOST_CHARACTERS, 63),
                     on(MT_CHANGED, [](FilterGroup& group) { group.search(); }),
                     with_entries([](Entries entries) { return entries != all; })});
}

static MT_item_s make_button(const char* label, std::function<void()> press, MT_enabled_if rule = {}) {
    MT_item_s item{MT_BUTTON, label, MT_on(MT_ACTIVATED, [press = std::move(press)](auto*, auto*) { press(); })};
    item.enabled_if = std::move(rule);
    return item;
}

// ---- Types by their numbers ----
static void set_bits(FilterManager& filters, bool on) {
    FilterTypes types = filters.AskTypes();
    if (state().bit_type >= 0) types.rm_types[state().bit_type] = on;
    if (state().bit_subtype >= 0) types.subtypes[state().bit_subtype] = on;
    if (state().bit_form >= 0) types.forms[state().bit_form] = on;
    filters.SetTypes(types);
}
static void set_triple(FilterManager& filters, bool on) {
    const SEL_triple_s triple{state().triple_type, state().triple_subtype, state().triple_form};
    FilterTypes types = filters.AskTypes();
    std::erase_if(types.triples, [&](const FilterTypes::Triple& former) {
        const auto& [type, subtype, detail] = former.triple;
        return type == triple.type && subtype == triple.subtype && detail == triple.detail;
    });
    types.triples.push_back({triple, on});
    filters.SetTypes(types);
}

static MT_item_s make_bit_field(const char* label, int* value, std::size_t limit, const char* complaint) {
    return {MT_INTEGER, label, value, MT_on(MT_CHANGED, [=](auto*, auto*) {
                if (*value < static_cast<int>(limit)) return;
                GIT_DBG_annotate("## ## ## ## ## GIT_DBG_ANOTE ## ## ## ## ##");
                GIT_DBG_annotate("%s", complaint);
                MT_input_validation_message(nat110("GIT Sandbox"), complaint);
            })};
}

static void add_type_items(FilterManager& tested, MT_items& items) {
    const FilterTypes sizes;
    const auto bits = [&tested](bool on) { return [&tested, on] { set_bits(tested, on); }; };
    const auto triple = [&tested](bool on) { return [&tested, on] { set_triple(tested, on); }; };
    items.insert(
        items.end(),
        {{MT_SEPARATOR},
         make_bit_field("RM Type:", &state().bit_type, sizes.rm_types.size(), "RM type value exceeds maximum limit!"),
         make_bit_field("SEL Subype:", &state().bit_subtype, sizes.subtypes.size(),
                        "Sel subtype value exceeds maximum limit!"),
         make_bit_field("Form Type:", &state().bit_form, sizes.forms.size(), "Form type value exceeds maximum limit!"),
         make_button("Set Bits", bits(true)),
         make_button("Clear Bits", bits(false)),
         {MT_SEPARATOR},
         {MT_INTEGER, "RM Type:", &state().triple_type},
         {MT_INTEGER, "RM Subype:", &state().triple_subtype},
         {MT_INTEGER, "Form Type:", &state().triple_form},
         make_button("Enable Triple", triple(true)),
         make_button("Disable Triple", triple(false))});
}

// ---- Copies ----
static void add_copy_items(Sandbox& sandbox, MT_items& items) {
    const auto to_sandbox = [&sandbox] {
        QDUI_selection_s& selection = sandbox.selection;
        selection.preserves_filter_choice = state().preserves_filter_choice;
        selection.filter_manager = std::make_shared<FilterManager>(sandbox.tested);
        selection.filter_manager->Begin(selection);
    };
    const auto to_previous = [&sandbox] {  // its user has chosen already
        sandbox.previous->filter_manager = std::make_shared<FilterManager>(sandbox.tested);
    };
    const auto from_previous = [&sandbox] {
        const auto& manager = sandbox.previous->filter_manager;
        sandbox.tested = manager ? *manager : FilterManager();
    };
    const MT_enabled_if with_previous([&sandbox] { return sandbox.previous != nullptr; });
    items.insert(items.end(), {{MT_SEPARATOR},
                               {MT_TOGGLE, "Test Objects", &state().tests_objects},
                               {MT_TOGGLE, "Preserve Filter Choice", &state().preserves_filter_choice},
                               make_button("Copy FM to Sandbox", to_sandbox),
                               make_button("Copy FM to Previous Ctx", to_previous, with_previous),
                               make_button("Copy Previous Ctx to FM", from_previous, with_previous)});
}

void add_filter_items(Sandbox& sandbox, MT_items& items) {
    const auto group = std::make_shared<FilterGroup>(sandbox);
    group->add_items(group, items);
    add_type_items(sandbox.tested, items);
    add_copy_items(sandbox, items);
}

}  // namespace QDS::git_sam
