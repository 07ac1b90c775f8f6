#include "src/palettes/panel_toolbar.h"

#include <iterator>
#include <utility>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/sm.h"
#include "qdutilsint/palettes/palette_file.h"
#include "src/palettes/unique_names.h"
#include "widgetry/menus/toolbar_control.h"
#include "widgetry/windows/frame.h"

using Control = MT_toolbar_control_s;
using List = TNL_thumbnail_list_s;
using Window = PAL__window_info_s;
constexpr char source[] = "palettes/panel_toolbar";

static constexpr struct {
    const char *command, *label, *bitmap;
} views[] = {{"PAL_MD_PREVIEWS", "Previews", "previews_palette"},
             {"PAL_MD_LIST", "List", "list_palette"},
             {"PAL_MD_ICONS", "Icons", "icons_palette"},
             {"PAL_MD_TILES", "Tiles", "tiles_palette"},
             {"PAL_MD_COMPACT_PREVIEWS", "Thumbnails", "thumbnails_palette"}};

// ---- Filters that palettes bring ----
static std::optional<std::vector<UICOM_thumbnail_group_s>> ask_groups(Window* window, PAL_filter_cb_t filter) {
    UICOM_thumbnail_group_s** made = nullptr;
    int count = 0, index = 0;
    if (!window || !filter(UICOM_filter_start, window, &made, &count, &index, nullptr, nullptr)) return {};
    const std::unique_ptr<void, void (*)(void*)> owner(made, SM_free);
    std::vector<UICOM_thumbnail_group_s> groups;
    for (int i = 0; i < count; ++i) groups.push_back(std::move(*std::unique_ptr<UICOM_thumbnail_group_s>(made[i])));
    return groups;
}

TNL_filter_s PAL__make_filter(PAL_filter_cb_t filter) {
    return {.start = [filter](List* list) { return ask_groups(PAL__find_window_by_thumbnail_list(list), filter); },
            .classify = [filter](List* list, const UICOM_thumbnail_item_s& item) -> std::optional<int> {
                Window* window = PAL__find_window_by_thumbnail_list(list);
                auto* entry = static_cast<XERCES_DOM_node*>(item.client);
                int group = 0;
                if (!window || !filter(UICOM_filter_classify, window, nullptr, nullptr, nullptr, entry, &group))
                    return {};
                return group;
            }};
}

UICOM_thumbnail_group_s* PAL_allocate_group(const Window* window, const char* name) {
    return window && name ? MT_allocate_group(window->translate ? nat110(name) : name) : nullptr;
}

void PAL_set_window_filter(Window* window, PAL_filter_cb_t filter) {
    if (!ERROR_check(window && filter, source, "window_id != NULL && filter_cb != NULL") || !window->thumbnail_list)
        return;
    ERROR_contain([&] { MT_thumbnail_apply_filter(window->thumbnail_list, PAL__make_filter(filter)); });
}

// ---- The user's filter ----
static void apply_custom_filter(Window* window) {
    const auto has_text = [text = window->custom_filter.current](List*, const UICOM_thumbnail_item_s& item) {
        const auto* entry = static_cast<const XERCES_DOM_node*>(item.client);
        const std::string name = pvtbl_qdxml::ask_attribute(PAL_ask_entry_presentation(entry), "name");
        return name.find(text) == std::string::npos ? std::nullopt : std::optional(0);
    };
    const auto one_group = [](List*) { return std::vector<UICOM_thumbnail_group_s>{{"Custom Filter"}}; };
    ERROR_contain([&] { MT_thumbnail_apply_filter(window->thumbnail_list, {one_group, has_text}); });
}

static void handle_filter(Control* control, const MT_toolbar_event_s* event) {
    Window* window = PAL__find_window_by_combobox(control);
    if (!window) return;
    const auto& [current, recent] = window->custom_filter;
    switch (event->event) {
        case MT_TOOLBAR_CHANGED:
            if (event->text.empty()) {  // which changes nothing: the box goes on showing what is in force
                control->text = current;
                return;
            }
            PAL__set_custom_filter(window, event->text);
            return apply_custom_filter(window);
        case MT_TOOLBAR_OPENS:
            control->offers.assign(recent.begin(), recent.end());
            return;
        case MT_TOOLBAR_LEFT:
            control->text = current;
            return;
        default:
            return;
    }
}

void PAL_reset_window(Window* window) {
    if (!ERROR_check(window, source, "window_info != NULL") || !window->thumbnail_list) return;
    MT_thumbnail_list_reset(window->thumbnail_list, PAL__has_pin_support(window));
    if (window->filter_combobox) window->filter_combobox->text.clear();
    window->custom_filter.current.clear();
}

// ---- Views ----
static bool allows(const Window& window, int view) { return window.allowed_views & (1U << view); }

static void handle_view(Control* control, const MT_toolbar_event_s* event) {
    Window* window = PAL__find_window_by_option_menu(control);
    if (!window || event->event != MT_TOOLBAR_CHANGED || event->value == window->view_type) return;
    window->view_type = event->value;
    MT_thumbnail_set_view_type(window->thumbnail_list, window->view_type);
}

UICOM_thumbnail_popup_menu_s* PAL__view_type_menu(const Window* window) {
    UICOM_thumbnail_popup_menu_s* menu = PAL_create_empty_menu();
    for (int view = 0; view < std::ssize(views); ++view) {
        const auto& [command, label, bitmap] = views[view];
        const unsigned flags = view == window->view_type ? UICOM_menu_checked : 0;
        if (allows(*window, view))
            PAL_insert_menu_item(menu, PAL_create_menu_item(command, label, bitmap, UICOM_menu_toggle, flags), -1);
    }
    return menu;
}

// ---- The toolbar ----
static Control make_view_menu(const Window& window) {
    Control menu{.name = PAL__next_control_name("QD_PALETTE_VIEWTYPE_OPTIONMENU"),
                 .label = "View Type",
                 .callback = handle_view,
                 .chosen = window.view_type,
                 .bitmap = "styler_optionmenu.bmp",
                 .toolbar = window.panel_toolbar};
    for (int view = 0; view < std::ssize(views); ++view)
        menu.rows.push_back(
            {.label = views[view].label, .bitmap = views[view].bitmap, .visible = allows(window, view)});
    return menu;
}

void PAL__build_panel_toolbar(Window* window) {
    if (!ERROR_check(window->thumbnail_list, source, "window_info->thumbnail_list")) return;
    window->panel_toolbar = MT_create_panel_toolbar(window->thumbnail_list);
    if (!window->panel_toolbar) return;
    if (window->toolbar_flags & PAL_filter_box)
        window->filter_combobox =
            MT_register_toolbar_control({.name = PAL__next_control_name("QD_PALETTE_FILTER_COMBOBOX"),
                                         .label = "Filter",
                                         .callback = handle_filter,
                                         .toolbar = window->panel_toolbar});
    if (window->toolbar_flags & PAL_reset_button)
        window->reset_button =
            MT_register_toolbar_control({.name = PAL__next_control_name("QD_PALETTE_RESET"),
                                         .label = "Reset",
                                         .callback =
                                             [](Control* control, const MT_toolbar_event_s* event) {
                                                 if (event->event == MT_TOOLBAR_CHANGED)
                                                     PAL_reset_window(static_cast<Window*>(control->client));
                                             },
                                         .is_button = true,
                                         .bitmap = "reset.bmp",
                                         .toolbar = window->panel_toolbar,
                                         .client = window});
    if (window->toolbar_flags & PAL_view_menu)
        window->view_type_menu = MT_register_toolbar_control(make_view_menu(*window));
    MT_set_toolbar_vis(window->panel_toolbar,
                       window->filter_combobox || window->reset_button || window->view_type_menu);
}
