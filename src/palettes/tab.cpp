#include "src/palettes/tab.h"

#include "corebase/error.h"
#include "qdutilsint/help/help_display.h"
#include "src/palettes/drops.h"
#include "src/palettes/entry.h"
#include "src/palettes/entry_class.h"
#include "src/palettes/entry_items.h"
#include "src/palettes/loading.h"
#include "src/palettes/panel_toolbar.h"
#include "src/palettes/part_previews.h"
#include "src/palettes/popup_menus.h"
#include "widgetry/palettes/ddm.h"
#include "widgetry/palettes/thumbnail.h"
#include "widgetry/palettes/tool_window.h"
#include "widgetry/session/interlocks.h"
#include "widgetry/windows/frame.h"

using List = TNL_thumbnail_list_s;
using Window = PAL__window_info_s;
constexpr char source[] = "palettes/tab";

// ---- What the user does to an item ----
static bool takes_events() { return !MT_is_working_indicator_on() && !smUI_is_in(smUI_palettes_inert); }
static XERCES_DOM_node* ask_entry(const List* list, TNL_place_s place) {
    const UICOM_thumbnail_item_s* item = MT_ask_item_by_index(list, place);
    return item ? static_cast<XERCES_DOM_node*>(item->client) : nullptr;
}

static void activate(List* list, TNL_place_s place) {
    Window* window = PAL__find_window_by_thumbnail_list(list);
    if (!window || !takes_events()) return;
    if (XERCES_DOM_node* entry = ask_entry(list, place)) PAL__apply_entry(window, entry);
}
static void open_note_link(List* list, TNL_place_s) {
    const Window* window = PAL__find_window_by_thumbnail_list(list);
    if (!window || !takes_events() || window->note_url.empty()) return;
    HELP_display_error(HELP_launch_browser(window->note_url.c_str()));
}

static void toggle_pin(List* list, TNL_place_s place) {
    Window* window = PAL__find_window_by_thumbnail_list(list);
    XERCES_DOM_node* entry = ask_entry(list, place);
    if (!window || !entry || !takes_events()) return;
    UICOM_thumbnail_item_s item = *MT_ask_item_by_index(list, place);
    if (item.pin_state != UICOM_no_pin)
        item.pin_state = item.pin_state == UICOM_unpinned ? UICOM_pinned : UICOM_unpinned;
    const int pin_state = item.pin_state;
    MT_update_item(list, std::move(item), place);
    PAL__pin_entry(window, entry, pin_state);
}

static void start_drag(List* list, TNL_place_s place) {
    const Window* window = PAL__find_window_by_thumbnail_list(list);
    const XERCES_DOM_node* entry = ask_entry(list, place);
    if (window && entry && takes_events()) DDM_start_drag(PAL__ask_entry_url(window, entry));
}

static void show_menu(List* list, TNL_place_s place) {
    if (MT_is_working_indicator_on()) return;
    if (place == TNL_place_s{}) return PAL__window_popup_menu(list);
    if (XERCES_DOM_node* entry = ask_entry(list, place)) PAL__entry_popup_menu(list, entry);
}

static std::string ask_icon(List* list, TNL_place_s place) {
    const XERCES_DOM_node* entry = ask_entry(list, place);
    const std::string recorded = PAL__recorded_class_of(entry);
    const PAL__entry_class_s* entry_class = PAL__find_entry_class(recorded.empty() ? PAL__class_of(entry) : recorded);
    return entry_class ? entry_class->icon : "";
}

// ---- The list ----
static bool install(Window* window, TNL_callbacks_s callbacks) {
    if (window->is_dialog)
        MT_set_thumbnail_list_callbacks(window->thumbnail_list, std::move(callbacks));
    else
        window->thumbnail_list = MT_create_thumbnail_list(window->tab_data, std::move(callbacks));
    return window->thumbnail_list;
}

static void show_note(Window* window) {
    if (!install(window, {.activate = open_note_link})) return;
    const int group = MT_insert_group(window->thumbnail_list, {"my_group"});
    MT_insert_item(window->thumbnail_list, {"Note", window->fake_window_note}, group);
    MT_thumbnail_set_view_type(window->thumbnail_list, UICOM_note);
}

static void show_palette(Window* window) {
    TNL_callbacks_s callbacks{.activate = activate,
                              .toggle_pin = toggle_pin,
                              .popup_menu = show_menu,
                              .start_drag = start_drag,
                              .load_preview = PAL__load_preview,
                              .announce_file = PAL__announce_file,
                              .ask_icon = ask_icon};
    if (window->list_filter_cb) callbacks.filter = PAL__make_filter(window->list_filter_cb);
    if (!install(window, std::move(callbacks))) return;
    List* list = window->thumbnail_list;
    PAL__correct_view_type(window);
    PAL__build_panel_toolbar(window);
    MT_thumbnail_set_view_type(list, window->view_type);
    MT_thumbnail_set_visual_style(list, window->visual_style);
    MT_thumbnail_enable_pin_support(list, PAL__has_pin_support(window));
    MT_thumbnail_show_description_in_tooltip(list, window->window_type & PAL_describes_entries);
    PAL__load_entries(window);
}

bool PAL__create_thumbnail_contents(Window* window) {
    if (window->is_dialog != (window->thumbnail_list != nullptr))
        return true;  // it is filled, or there is none to fill
    if (window->is_note)
        show_note(window);
    else
        show_palette(window);
    if (window->is_dialog) return true;
    auto* client = QDS::UITools::Services::ToolWindow::AccessController::GetInstance()->GetClient();
    MT_thumbnail_set_sensitivity(window->thumbnail_list, !client || client->IsAccessible(window->url));
    return true;
}

// ---- The tab ----
static bool is_available(void* window) { return PAL__is_window_available(static_cast<PAL__window_info_s*>(window)); }
static void create_contents(void* window) { PAL__create_thumbnail_contents(static_cast<PAL__window_info_s*>(window)); }

bool PAL__register_thumbnail_tab(PAL__window_info_s* window, bool is_note) {
    if (!ERROR_check(window && !window->tab_data && !window->is_dialog, source,
                     "window_info && window_info->tab_data == NULL && !window_info->is_dialog"))
        return false;
    window->tab_data = MT_register_thumbnail_list(
        {window->url, window->icon, window->tooltip, window, is_note, is_available, create_contents});
    if (window->tab_data && window->tab_width > 0) MT_thumbnail_set_tab_width(window->tab_data, window->tab_width);
    return window->tab_data;
}

bool PAL__attach_dialog_thumbnail_list(PAL__window_info_s* window) {
    if (!ERROR_check(window->thumbnail_list, source, "window_info->thumbnail_list") ||
        !ERROR_check(window->is_dialog, source, "window_info->is_dialog"))
        return false;
    return PAL__create_thumbnail_contents(window);
}
