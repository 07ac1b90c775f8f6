#include "src/palettes/window.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/text.h"
#include "qdutilsint/palettes/palette_file.h"
#include "src/palettes/customize.h"
#include "src/palettes/file_names.h"
#include "src/palettes/texts.h"
#include "widgetry/menus/toolbar_control.h"
#include "widgetry/palettes/palette_macro.h"
#include "widgetry/palettes/thumbnail.h"
#include "widgetry/windows/frame.h"
#include "widgetry/windows/layui.h"

using QDS::UString;
using Window = PAL__window_info_s;
constexpr char source[] = "palettes/window";

void PAL_init_window_data(PAL_window_data_s* data, const char* url) {
    if (!ERROR_check(data && url, source, "window_data != NULL && url != NULL")) return;
    *data = {};
    data->url = url;
    data->pal_init = PAL__INIT;
}

// ---- One window ----
Window::PAL__window_info_s(const std::string& address) : url(address), tab_width(LAYUI_ask_standard_dialog_width()) {}

Window::~PAL__window_info_s() {
    if (CFI_ask_file_exist(cached_filename) == 0) CFI_delete_file(cached_filename);
    for (const MT_toolbar_control_s* control : {filter_combobox, view_type_menu, reset_button})
        if (control) MT_unregister_toolbar_control(control);
    for (const int toolbar : {panel_toolbar, second_toolbar})
        if (toolbar) MT_hide_toolbar(toolbar);
    if (thumbnail_list && !is_dialog) MT_delete_thumbnail_list(thumbnail_list);
    if (tab_data) MT_unregister_thumbnail_list(tab_data);
}

unsigned PAL__ask_window_type(const Window* window) { return window ? window->window_type : 0; }
bool PAL__has_pin_support(const Window* window) { return PAL__ask_window_type(window) & PAL_has_pins; }
bool PAL_is_dialog_attached_window(const Window* window) { return window && window->is_dialog; }

unsigned PAL_set_window_type(Window* window, int type) {
    return window ? std::exchange(window->window_type, static_cast<unsigned>(type)) : 0;
}

void PAL_activate_window(Window* window) {
    if (!window || !window->tab_data) return;
    MT_activate_thumbnail_list(window->tab_data);
    PAL__refresh_customize_dialog(window);
}

void PAL_set_window_visual_style(Window* window, PAL_visual_style_t style) {
    if (!window) return;
    window->visual_style = style == PAL_other_style ? PAL_other_style : PAL_plain_style;
    if (window->thumbnail_list) MT_thumbnail_set_visual_style(window->thumbnail_list, window->visual_style);
}

// ---- Views ----
static void show_view(Window* window) {
    if (window->thumbnail_list) MT_thumbnail_set_view_type(window->thumbnail_list, window->view_type);
    if (window->view_type_menu) window->view_type_menu->chosen = window->view_type;
}

static bool allows(const Window& window, int view) {
    return view >= PAL_previews && view <= PAL_compact_previews && window.allowed_views & (1U << view);
}

PAL_view_t PAL_set_current_window_view(Window* window, PAL_view_t view) {
    if (!window) return PAL_previews;
    ERROR_check(view >= PAL_previews && view <= PAL_compact_previews, source, "FALSE");
    if (!allows(*window, view)) ERROR_raise(PAL_view_denied, source, __LINE__);
    const int before = std::exchange(window->view_type, view);
    show_view(window);
    return static_cast<PAL_view_t>(before);
}

void PAL__correct_view_type(Window* window) {
    static const std::vector<int> instead[] = {{4, 3, 2, 1}, {2, 3, 4, 0}, {1, 3, 4, 0}, {2, 4, 0, 1}, {3, 0, 2, 1}},
                                  of_no_view{0, 4, 3, 2, 1};
    if (allows(*window, window->view_type)) return;
    const bool is_view = window->view_type >= PAL_previews && window->view_type <= PAL_compact_previews;
    const std::vector<int>& views = is_view ? instead[window->view_type] : of_no_view;
    const auto found = std::ranges::find_if(views, [&](int view) { return allows(*window, view); });
    if (ERROR_check(found != views.end(), source, "FALSE")) window->view_type = *found;
}

void PAL__reset_window_state() {
    for (const auto& window : PAL__ask_windows()) {
        if (!window->tab_data) continue;
        window->view_type = PAL_previews;
        PAL__correct_view_type(window.get());
        show_view(window.get());
        if (window->thumbnail_list) MT_thumbnail_list_reset_window_state(window->thumbnail_list);
        window->tab_width = LAYUI_ask_standard_dialog_width();
        MT_thumbnail_set_tab_width(window->tab_data, window->tab_width);
    }
}

void PAL__set_custom_filter(Window* window, const std::string& text) {
    constexpr std::size_t most_texts = 15;
    auto& [current, recent] = window->custom_filter;
    current = text;
    std::erase(recent, text);
    recent.push_front(text);
    if (recent.size() > most_texts) recent.pop_back();
}

PAL__presentation_s PAL__ask_window_presentation(const Window* window) {
    const XERCES_DOM_ctx* palette = window->ctx.get();
    return {palette ? PAL__take(PAL_ask_palette_name(palette)) : window->tooltip, window->icon,
            PAL__take(PAL_ask_palette_application(palette)), window->url};
}

// ---- All windows ----
static auto& windows() {
    static auto& windows = *new std::vector<std::unique_ptr<Window>>;
    return windows;
}
static auto find_place(const Window* window) {
    return std::ranges::find(windows(), window, &std::unique_ptr<Window>::get);
}

const std::vector<std::unique_ptr<Window>>& PAL__ask_windows() { return windows(); }

Window* PAL__add_window(std::unique_ptr<Window> window) { return windows().emplace_back(std::move(window)).get(); }

std::unique_ptr<Window> PAL__remove_window(Window* window) {
    const auto place = find_place(window);
    if (place == windows().end()) return nullptr;
    std::unique_ptr<Window> removed = std::move(*place);
    windows().erase(place);
    return removed;
}

std::vector<Window*> PAL__ask_tab_windows() {
    std::vector<Window*> with_tabs;
    for (const auto& window : windows())
        if (window->tab_data && !window->is_external && !window->is_note && !window->is_dialog)
            with_tabs.push_back(window.get());
    return with_tabs;
}
void PAL__list_tab_windows(LL_ptr_s* palette_data) {
    if (!palette_data) ERROR_internal(source, __LINE__, "palette_data == NULL");
    std::ranges::copy(PAL__ask_tab_windows(), std::back_inserter(*palette_data));
}

void PAL__move_window(Window* window, bool up) {
    const auto has_tab = [](const auto& other) { return other->tab_data != nullptr; };
    const auto place = find_place(window);
    if (place == windows().end()) return;
    if (up) {
        const auto before = std::find_if(std::reverse_iterator(place), windows().rend(), has_tab);
        if (before != windows().rend()) std::iter_swap(place, before);
    } else {
        const auto after = std::find_if(place + 1, windows().end(), has_tab);
        if (after != windows().end()) std::iter_swap(place, after);
    }
}
void PAL__reposition_window(Window* window, bool up) {
    if (!window || window->is_dialog) return;
    PAL__move_window(window, up);
    MT_thumbnail_reposition_tab(window->tab_data, up);
    PAL__refresh_customize_dialog(window);
}

// ---- Finding one ----
template <class Fits> static Window* find_window(const Fits& fits) {
    const auto found = std::ranges::find_if(windows(), [&](const auto& window) { return fits(*window); });
    return found == windows().end() ? nullptr : found->get();
}

Window* PAL__find_window_by_url(const std::string& url, bool is_dialog) {
    return find_window([&](const Window& window) { return window.is_dialog == is_dialog && window.url == url; });
}
Window* PAL__find_window_by_thumbnail_list(const TNL_thumbnail_list_s* list) {
    if (!ERROR_check(list, source, "thumbnail_list != NULL")) return nullptr;
    return find_window([&](const Window& window) { return window.thumbnail_list == list; });
}
Window* PAL__find_window_by_combobox(const MT_toolbar_control_s* combobox) {
    if (!ERROR_check(combobox, source, "combobox != NULL")) return nullptr;
    return find_window([&](const Window& window) { return window.filter_combobox == combobox; });
}
Window* PAL__find_window_by_option_menu(const MT_toolbar_control_s* menu) {
    if (!ERROR_check(menu, source, "optionmenu != NULL")) return nullptr;
    return find_window([&](const Window& window) { return window.view_type_menu == menu; });
}

Window* PAL__find_window_by_cached_file(const std::string& name) {
    const auto plain = [](std::string file) {
        std::ranges::replace(file, '/', '\\');
        return UString(file).to_lower();
    };
    const UString wanted = plain(name);
    return wanted.empty() ? nullptr
                          : find_window([&](const Window& window) { return plain(window.cached_filename) == wanted; });
}

static Window* find_window_by_any_name(const std::string& name) {
    if (Window* window = PAL__find_window_by_cached_file(name)) return window;
    Window* window = PAL__find_window_by_url(name, false);
    return window ? window : PAL__find_window_by_url(name, true);
}
bool PAL__is_palette_open(const std::string& url) {
    const Window* window = find_window_by_any_name(url);
    return window && !window->is_external;
}

std::string PAL__ask_address_in_url(const std::string& url) {
    constexpr std::string_view file = "file:///";
    if (PAL__is_web_address(url)) return url;
    if (url.size() <= file.size() || !url.starts_with(file)) return "";
    const std::string name = url.substr(file.size());
    return PAL__is_relative_name(name) ? "/" + name : name;  // "file:///home/bolts.pax"
}

Window* PAL__find_window_by_entry_url(const std::string& text) {
    if (MACRO_isPlayback())
        if (Window* window = find_window_by_any_name(text.substr(0, text.rfind('#')))) return window;
    const std::string address = PAL__ask_address_in_url(text);
    if (address.empty()) return nullptr;
    // A folder may have a "#" in its name, too.
    for (std::size_t end = address.find('#');; end = address.find('#', end + 1)) {
        Window* window = find_window_by_any_name(address.substr(0, end));
        if (window || end == std::string::npos) return window;
    }
}

Window* PAL__find_history_window(const std::string& url, bool is_dialog) {
    const auto is_history = [](const std::string& name) { return name.find("history") != std::string::npos; };
    const auto [directory, name] = CFI_split_filespec(url);
    if (directory.empty() || !is_history(name)) return nullptr;
    return find_window([&](const Window& window) {
        const auto [its_directory, its_name] = CFI_split_filespec(window.url);
        return window.is_dialog == is_dialog && its_directory == directory && is_history(its_name);
    });
}
