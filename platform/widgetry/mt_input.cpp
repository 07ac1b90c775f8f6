#include "widgetry/mt_input.h"

#include <algorithm>
#include <utility>

#include "corebase/text.h"
#include "widgetry/dyn_pop.h"
#include "widgetry/mt_internal.h"

UI_source* UI_user = nullptr;

// The text field that the user is in.
static std::weak_ptr<DLG_cb_data_s> open_dialog;
static int open_item = 0;

static void leave_field(DLG_cb_data_s* going_to = nullptr, int item = 0) {
    const auto dialog = open_dialog.lock();
    if (!dialog || (dialog.get() == going_to && item == open_item)) return;
    open_dialog.reset();
    dialog->item(open_item).editing.options.clear();
    if (MT__is_on_screen(dialog.get())) MT__tell(dialog.get(), open_item, MT_LEFT);
}

bool MT_enter(DLG_cb_data_s* dialog, int item, const std::string& value) {
    leave_field(dialog, item);
    if (QDS::UString(value).size() > dialog->item(item).editing.most_characters) return false;
    if (!MT_write(dialog->item(item).data, value)) return false;
    dialog->item(item).shown = value;
    dialog->item(item).editing.insert_position = value.size();
    for (const int reason : {MT_ENTERED, MT_CHANGED, MT_ACTIVATED, MT_LEFT}) {  // comes, types, presses Enter, goes
        if (MT_ask_whole_dialog(dialog)->response || !MT__is_on_screen(dialog)) break;
        MT__tell(dialog, item, reason);
        dialog->item(item).editing.options.clear();
    }
    return true;
}

bool MT_press(DLG_cb_data_s* dialog, int item) {
    leave_field(dialog, item);
    if (dialog->item(item).kind == MT_TOGGLE)
        return MT_enter(dialog, item, dialog->item(item).shown == "0" ? "1" : "0");
    if (MT__tell(dialog, item, MT_ACTIVATED)) return true;
    if (dialog->component)
        return MT__call(dialog->component, MT_fn_can_be_pressed).value_or(0) &&
               MT__call(dialog->component, MT_fn_press);
    if (dialog->item(item).kind != MT_BUTTON || !dialog->modal) return false;
    mtEndEventLoop(dialog, item);
    return true;
}

// The callback answers 0 to stay, 1 to go on, or a response of its own. Only without a callback does Apply end.
void MT_press_button(DLG_cb_data_s* dialog, int button) {
    leave_field();
    const auto [response, callback] = MT__nav_buttons[button];
    const int answer = MT__raise(dialog, callback).value_or(response);
    if (answer < 0)
        mtEndEventLoop(dialog, answer);
    else if (answer && response != MT_APPLY)
        mtEndEventLoop(dialog, response);
}

bool MT_type(DLG_cb_data_s* dialog, int item, const std::string& text) {
    const int kind = dialog->item(item).kind;
    if (kind != MT_TEXT && kind != MT_WIDE_TEXT) return false;
    leave_field(dialog, item);
    if (open_dialog.expired()) {
        open_dialog = dialog->weak_from_this();
        open_item = item;
        MT__tell(dialog, item, MT_ENTERED);
    }
    for (std::size_t at = 0; at < text.size() && !open_dialog.expired();) {
        const std::string character(STR_cut(std::string_view(text).substr(at), text.size(), 1));
        at += character.size();
        QDUI_value_cb_s key{.reason = MT_KEY, .kind = kind, .item = item, .text = character};
        MT_run_callbacks(dialog, item, &key);
        if (key.accept) MT_insert_text(dialog, item, character);
    }
    return true;
}

bool MT_press_enter() {
    const auto dialog = open_dialog.lock();
    if (!dialog) return false;
    dialog->item(open_item).editing.options.clear();
    MT__tell(dialog.get(), open_item, MT_ACTIVATED);
    leave_field();
    return true;
}

bool MT_choose_completion(const std::string& text) {
    const auto dialog = open_dialog.lock();
    if (!dialog) return false;
    const MT_rows options = dialog->item(open_item).editing.options;
    auto chosen = std::ranges::find(options, text);
    if (chosen == options.end())
        chosen =
            std::ranges::find_if(options, [&](const std::string& option) { return option.starts_with(text + " "); });
    if (chosen == options.end()) return false;
    for (const int reason : {MT_COMPLETION_HIGHLIGHTED, MT_COMPLETION_CHOSEN}) {
        QDUI_value_cb_s value{.reason = reason, .kind = MT_TEXT, .item = open_item, .text = *chosen};
        if (reason == MT_COMPLETION_CHOSEN) dialog->item(open_item).editing.options.clear();
        MT_run_callbacks(dialog.get(), open_item, &value);
    }
    return true;
}

// ---- Popup menus ----
static std::shared_ptr<DYN_POP_manager_list_s> popup_menu;
void MT_show_popup_menu(DYN_POP_manager_list_s* menu) { popup_menu.reset(menu, DYN_POP_free_list); }

std::shared_ptr<DYN_POP_manager_list_s> MT_open_popup_menu(DLG_cb_data_s* dialog, int item) {
    leave_field(dialog, item);
    MT__tell(dialog, item, dialog->item(item).kind == MT_PULLDOWN ? MT_ACTIVATED : MT_MENU_REQUESTED);
    return std::exchange(popup_menu, nullptr);
}
