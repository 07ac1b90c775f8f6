#include "widgetry/dialogs/mt_dialog.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <ranges>

#include "corebase/error.h"
#include "widgetry/dialogs/mt_drawing_area.h"
#include "widgetry/dialogs/mt_input.h"
#include "widgetry/dialogs/mt_internal.h"
#include "widgetry/dialogs/mt_remembered.h"
#include "widgetry/dialogs/mt_window.h"
#include "widgetry/session/answer.h"
#include "widgetry/session/evt.h"
#include "widgetry/trees/tl.h"

MT_item_s& DLG_cb_data_s::item(int number) {
    if (number < 0 || number >= std::ssize(items))
        ERROR_internal(MT__source, __LINE__, "There is no item %d among %zu", number, items.size());
    return items[number];
}

// ---- The screen, and the items that know when they show ----
static auto& screen = *new std::vector<DLG_cb_data_s*>;  // the front one last

static bool is_open(const DLG_cb_data_s& dialog) { return !dialog.response && std::ranges::count(screen, &dialog); }

static void apply_rules(DLG_cb_data_s* part, int number) {
    const MT_item_s& item = part->item(number);
    if (item.shown_if.holds)
        if (const bool shown = item.shown_if.holds(); shown != item.visible)
            mtChangeItemVisibility(part, number, shown);
    if (!item.visible) return;
    if (item.enabled_if.holds)
        if (const bool enabled = item.enabled_if.holds(); enabled != item.sensitive)
            mtChangeItemSensitivity(part, number, enabled);
    if (item.text_of.ask)
        if (const std::string text = item.text_of.ask(); text != item.label) mtChangeItemLabel(part, number, text);
}
static void apply_rules(const DLG_cb_data_s& dialog) {
    for (const auto& [part, number] : dialog.ruled_items) ERROR_contain([&] { apply_rules(part, number); });
}
void MT__apply_rules() {
    for (std::size_t i = 0; i < screen.size(); ++i)
        if (is_open(*screen[i]) && !screen[i]->running_callbacks) apply_rules(*screen[i]);
}

// ---- Callbacks ----
namespace {
// While a callback runs, what the items' rules ask about may be half changed: they wait until the outermost is through.
class CallbackRun {
public:
    explicit CallbackRun(DLG_cb_data_s* part) : m_dialog(MT_ask_whole_dialog(part)->weak_from_this().lock()) {
        if (m_dialog) ++m_dialog->running_callbacks;
    }
    ~CallbackRun() {
        if (m_dialog) --m_dialog->running_callbacks;
    }
    CallbackRun(const CallbackRun&) = delete;
    void finish() const {
        if (m_dialog && m_dialog->running_callbacks == 1 && is_open(*m_dialog)) apply_rules(*m_dialog);
    }

private:
    const std::shared_ptr<DLG_cb_data_s> m_dialog;  // null when it is being taken down
};
}  // namespace

std::optional<int> MT_run_callbacks(DLG_cb_data_s* dialog, int item, QDUI_value_cb_s* value) {
    const CallbackRun run(dialog);
    std::optional<int> answer;
    value->item = item;
    const auto callbacks = dialog->item(item).callbacks;  // a copy: a callback may change its item
    for (const MT_on& on : callbacks)
        if (on.reason == MT_ANY_REASON || on.reason == value->reason) answer = on.call(dialog, value);
    const bool may_end_dialog = value->reason == MT_ANY_REASON;  // and have freed what the rules ask about
    if (!may_end_dialog) run.finish();
    return answer;
}
static int to_integer(const std::string& text) {
    return static_cast<int>(std::clamp<long long>(std::strtoll(text.c_str(), nullptr, 10), INT_MIN, INT_MAX));
}
std::optional<int> MT__tell(DLG_cb_data_s* dialog, int item, int reason) {
    const MT_item_s& source = dialog->item(item);
    QDUI_value_cb_s value{reason,      source.kind, item, to_integer(source.shown), std::atof(source.shown.c_str()),
                          source.shown};
    return MT_run_callbacks(dialog, item, &value);
}
std::optional<int> MT__raise(DLG_cb_data_s* dialog, int kind, int reason) {
    for (const MT_item_s& item : dialog->items)
        if (item.part) {
            MT__raise(item.part.get(), kind, reason);
            if (kind == MT_OK_CB || kind == MT_APPLY_CB) MT__call(item.part->component, MT_fn_store);
        }
    std::optional<int> answer;
    for (std::size_t i = 0; i < dialog->items.size(); ++i)
        if (dialog->items[i].kind == kind) answer = MT__tell(dialog, static_cast<int>(i), reason);
    return answer;
}

// ---- Dialogs ----
static auto& persistent = *new std::vector<std::shared_ptr<DLG_cb_data_s>>;  // not taken down at exit

DLG_cb_data_s* MT_ask_whole_dialog(DLG_cb_data_s* dialog) {
    return dialog->owner ? MT_ask_whole_dialog(dialog->owner) : dialog;
}
bool MT__is_on_screen(DLG_cb_data_s* dialog) { return std::ranges::count(screen, MT_ask_whole_dialog(dialog)); }
int MT_ask_dialog_vis(DLG_cb_data_s* dialog) { return MT__is_on_screen(dialog) ? 0 : 1; }

int EVT_loop_ask_modal_level() { return static_cast<int>(std::ranges::count_if(screen, &DLG_cb_data_s::modal)); }

static void tell_of_screen(DLG_cb_data_s* dialog, int kind, int reason) try {
    if (dialog) MT__raise(dialog, kind, reason);
} catch (...) { UI_print(EVT_explain_exception()); }  // the other dialog opens or closes all the same

static void place_on_screen(DLG_cb_data_s* dialog, bool shown) {
    const auto front = [] { return screen.empty() ? nullptr : screen.back(); };
    DLG_cb_data_s* before = front();
    std::erase(screen, dialog);
    if (shown) screen.insert(dialog->in_graphics ? screen.begin() : screen.end(), dialog);
    if (front() == before) return;
    tell_of_screen(before, MT_FOCUS_CB, MT_FOCUS_LOST);
    tell_of_screen(front(), MT_FOCUS_CB, MT_FOCUS_GAINED);
    tell_of_screen(front(), MT_DRAWING_AREA, MT_EXPOSED);
}

static bool suits_kind(const MT_item_s& item) {  // what the compiler can't see: a kind is a number
    if (item.kind & MT_REGISTERED) return true;
    if (item.kind == MT_COMPONENT)
        return std::holds_alternative<MT_component_s*>(item.data) && MT_ask_address(item.data);
    if (item.kind == MT_SELECTION) return std::holds_alternative<QDUI_selection_s*>(item.data);
    return !MT_has_data(item.data) || (MT_is_variable(item.data) && MT_ask_address(item.data));
}

static void fill(DLG_cb_data_s* dialog);
static void make_part(DLG_cb_data_s* dialog, MT_item_s& item, int index, MT_component_s* component) {
    item.part = std::make_shared<DLG_cb_data_s>();
    item.part->owner = dialog;
    item.part->owner_item = index;
    item.part->component = component;
    MT__call(component, MT_fn_describe, &item);
    item.part->items.resize(MT__call(component, MT_fn_count).value());
    MT__call(component, MT_fn_items, item.part->items.data());
    component->header.part = item.part.get();
    fill(item.part.get());
    if (!item.editable) mtChangeItemEditability(dialog, index, false);
}
static void fill(DLG_cb_data_s* dialog) {
    for (std::size_t i = 0; i < dialog->items.size(); ++i) {
        MT_item_s& item = dialog->items[i];
        if (!suits_kind(item)) ERROR_internal(MT__source, __LINE__, "Item %zu is bound to the wrong thing", i);
        item.shown = MT_read(item.data);
        item.editing.insert_position = item.shown.size();
        if (item.has_rules()) MT_ask_whole_dialog(dialog)->ruled_items.emplace_back(dialog, i);
        if (item.kind == MT_TREE) item.tree = std::make_shared<QDS::TL_tree_list>();
        if (item.kind & MT_REGISTERED)
            make_part(dialog, item, static_cast<int>(i), MT_create_component(item.kind, item.data));
        else if (item.kind == MT_COMPONENT)
            make_part(dialog, item, static_cast<int>(i), std::get<MT_component_s*>(item.data));
    }
    // The labels of a component that is pressed as a whole are its own names.
    if (!dialog->component || !MT__call(dialog->component, MT_fn_can_be_pressed)) MT__link_captions(dialog->items);
}

static auto build(const std::string& cue, const std::string& title, const MT_items& items,
                  const MT_attributes_s& attributes, bool modal) {
    const auto dialog = std::make_shared<DLG_cb_data_s>();
    std::tie(dialog->cue, dialog->title, dialog->items, dialog->modal) = std::tie(cue, title, items, modal);
    dialog->attributes = attributes;
    if (!modal) dialog->buttons = {};  // a panel has only those that it asks for
    for (const MT_item_s& item : items)
        for (int b = 0; b < MT_nav_button_count; ++b) dialog->buttons[b] |= item.kind == MT__nav_buttons[b].callback;
    const auto given = std::ranges::find(items, static_cast<int>(MT_NAV_BUTTONS), &MT_item_s::kind);
    if (given != items.end())
        for (int b = 0; b < MT_nav_button_count; ++b) dialog->buttons[b] = given->attributes.at(0).values.at(b);
    fill(dialog.get());
    MT__raise(dialog.get(), MT_START_CB);
    apply_rules(*dialog);
    return dialog;
}

static void take_down(DLG_cb_data_s* dialog) {
    for (MT_item_s& item : dialog->items) {
        if (!item.part) continue;
        take_down(item.part.get());
        ERROR_contain([&] { MT__raise(item.part.get(), MT_DESTROY_CB); });
        item.part->component->header.part = nullptr;
        if (item.kind != MT_COMPONENT) MT_destroy_component(item.part->component);
        item.part.reset();
    }
}
DLG_cb_data_s::~DLG_cb_data_s() {
    if (owner) return;
    place_on_screen(this, false);
    take_down(this);
    ERROR_contain([&] { MT__raise(this, MT_DESTROY_CB); });  // now the caller may free what the components lived on
}

void MT__settle(DLG_cb_data_s* dialog, int response) {
    const bool is_accepted = response == MT_OK || response == MT_APPLY;
    if (!is_accepted && response != MT_CANCEL && response != MT_BACK) return;
    for (const MT_item_s& item : dialog->items) {
        QDUI_value_cb_s value{.reason = MT_SETTLED, .result = is_accepted};
        for (const MT_on& on : item.callbacks)
            if (on.reason == MT_SETTLED) on.call(dialog, &value);
        if (item.part) MT__settle(item.part.get(), response);
    }
}

int mtDialogExtended(const std::string& cue, const std::string& title, const MT_items& items,
                     const MT_attributes_s& attributes) {
    const auto dialog = build(cue, title, items, attributes, true);
    place_on_screen(dialog.get(), true);
    while (!dialog->response) {
        if (UI_user && UI_user->step()) continue;
        MT__raise(dialog.get(), MT_PANIC_CB);
        dialog->response = MT_CANCEL;
    }
    MT__settle(dialog.get(), *dialog->response);
    return *dialog->response;
}
void mtEndEventLoop(DLG_cb_data_s* dialog, int response) {
    DLG_cb_data_s* ended = MT_ask_whole_dialog(dialog);
    if (ended->modal)
        ended->response = ended->response.value_or(response);
    else
        place_on_screen(ended, false);
}

DLG_cb_data_s* MT_create_persistent_dialog(const std::string& cue, const std::string& title, const MT_items& items,
                                           const MT_attributes_s& attributes) {
    return persistent.emplace_back(build(cue, title, items, attributes, false)).get();
}
void MT_manage_persistent_dialog(DLG_cb_data_s* dialog) { place_on_screen(dialog, true); }
void MT_unmanage_persistent_dialog(DLG_cb_data_s* dialog) { place_on_screen(dialog, false); }
void MT_delete_persistent_dialog(DLG_cb_data_s* dialog) {
    place_on_screen(dialog, false);
    MT__close_window(dialog);
    const auto kept = dialog->shared_from_this();  // its destroy callbacks run when the list is in order again
    std::erase(persistent, kept);
}

std::vector<std::shared_ptr<DLG_cb_data_s>> MT_dialogs_in_reach() {
    std::vector<std::shared_ptr<DLG_cb_data_s>> result;
    bool blocked = false;  // by a modal dialog in front
    for (DLG_cb_data_s* dialog : screen | std::views::reverse) {
        if (!blocked || dialog->in_graphics) result.push_back(dialog->shared_from_this());
        blocked |= dialog->modal;
    }
    return result;
}
