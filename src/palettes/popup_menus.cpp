#include "src/palettes/popup_menus.h"

#include <algorithm>
#include <iterator>
#include <span>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "qdutilsint/help/help_display.h"
#include "qdutilsint/palettes/customize_button.h"
#include "qdutilsint/palettes/palette_file.h"
#include "src/palettes/clipboard.h"
#include "src/palettes/edit_entry.h"
#include "src/palettes/entry.h"
#include "src/palettes/entry_class.h"
#include "src/palettes/loading.h"
#include "src/palettes/open_dialog.h"
#include "src/palettes/palette_menu.h"
#include "src/palettes/panel_toolbar.h"
#include "src/palettes/properties.h"
#include "src/palettes/session.h"
#include "src/palettes/unique_names.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/session/interlocks.h"

using List = TNL_thumbnail_list_s;
using Menu = UICOM_thumbnail_popup_menu_s;
using Window = PAL__window_info_s;
constexpr char of_class[] = "PAL_CLASS:", of_window[] = "PAL_WINDOW:", new_entry[] = "PAL_NEW_ENTRY:";

static int customize_button = 0;  // of the menu bar; 0: there is none
void PAL__set_customize_dialog_mb_button_id(int button) { customize_button = button; }

// ---- Which commands there are ----
namespace {
struct Row {
    const char *command, *label, *bitmap;
    unsigned needs = 0;  // PAL_window_type_e
    int type = UICOM_menu_command;
};
constexpr Row separator{nullptr, nullptr, nullptr, 0, UICOM_menu_separator};
}  // namespace

constexpr Row entry_rows[] = {{"PAL_MD_APPLY", "Apply", nullptr},
                              separator,
                              {"PAL_MD_CUT", "##12Cut", "cut", PAL_may_copy | PAL_may_delete},
                              {"PAL_MD_COPY", "Copy", "copy", PAL_may_copy},
                              separator,
                              {"PAL_MD_DELETE", "Delete", "delete", PAL_may_delete},
                              {"PAL_MD_INFO", "Information", "information"},
                              separator,
                              {"PAL_MD_EDIT", "Edit", "edit", PAL_may_edit}};
constexpr Row window_rows[] = {{"PAL_MD_NEW_CC", "New Entry", nullptr, PAL_may_paste, UICOM_menu_cascade},
                               {"PAL_MD_PASTE", "Paste", "paste", PAL_may_paste},
                               separator,
                               {"PAL_MD_NEW_PALETTE", "New Palette", "palette"},
                               {"PAL_MD_OPEN", "##37Open", "fileopen"},
                               {"PAL_MD_CLOSE", "Close", nullptr, PAL_may_close},
                               {"PAL_MD_REFRESH", "Refresh", "update_arrow_blue", PAL_may_refresh},
                               separator,
                               {"PAL_MD_SAVE_AS", "Save As...", "filesave", PAL_may_save_as},
                               separator,
                               {"PAL_MD_CUSTOMIZE", "Customize...", nullptr},
                               separator,
                               {"PAL_MD_VIEW_CC", "##31View", nullptr, 0, UICOM_menu_cascade},
                               {"PAL_MD_PROPERTIES", "Properties", "edit", PAL_has_properties}};

template <class Allows> static Menu make_menu(std::span<const Row> rows, const Window& window, const Allows& allows) {
    const bool is_inert = smUI_is_in(smUI_palettes_inert);
    Menu menu;
    for (const auto& [command, label, bitmap, needs, type] : rows) {
        if ((window.window_type & needs) != needs) continue;
        const bool is_sensitive = !command || (!is_inert && allows(command));
        const unsigned flags = is_sensitive ? 0 : UICOM_menu_insensitive;
        PAL_insert_menu_item(&menu, PAL_create_menu_item(command, label ? nat110(label) : nullptr, bitmap, type, flags),
                             -1);
    }
    return menu;
}

// ---- What is allowed ----
static bool agrees(const Window& window, PAL_edit_action_e action, XERCES_DOM_node* entry) {
    return !window.entry_edit_cb || window.entry_edit_cb(action, 0, entry);
}
static bool takes(const Window& window, const PAL__entry_class_s& entry_class) {
    if (window.class_filter_cb) return window.class_filter_cb(entry_class.name.c_str());
    return !(entry_class.flags & PAL_class_barred);
}

static bool allows_on_entry(const Window& window, const PAL__entry_class_s* entry_class, XERCES_DOM_node* entry,
                            std::string_view command) {
    if (command == "PAL_MD_INFO") return true;
    if (!entry_class || !PAL__is_class_allowed(*entry_class)) return false;
    if (command == "PAL_MD_APPLY") return entry_class->handler && takes(window, *entry_class);
    if (command == "PAL_MD_COPY") return agrees(window, PAL_copy_entry, entry);
    if (command == "PAL_MD_DELETE") return agrees(window, PAL_delete_entry, entry);
    if (command == "PAL_MD_CUT")
        return agrees(window, PAL_copy_entry, entry) && agrees(window, PAL_delete_entry, entry);
    return entry_class->flags & (PAL_class_edited | PAL_class_edits);
}

static bool allows_in_window(const Window& window, std::string_view command) {
    if (command == "PAL_MD_PASTE") {
        const PAL__entry_copy_s copied = PAL__read_clipboard();
        return copied.entry && PAL__is_entry_usable(&window, copied.entry) &&
               agrees(window, PAL_insert_entry, copied.entry);
    }
    if (command == "PAL_MD_REFRESH") return PAL__may_reload(window);
    if (command == "PAL_MD_SAVE_AS") return window.ctx != nullptr;
    return command != "PAL_MD_CUSTOMIZE" || customize_button;
}

// ---- Items that others add ----
// False: the user gets no menu, unless there is the standard one.
static bool ask_window_items(const Window& window, int kind, XERCES_DOM_node* entry, Menu* items) {
    if (!window.popup_menu_cb) return true;
    auto filled = std::make_unique<Menu>();
    Menu* menu = filled.get();
    const bool shown = window.popup_menu_cb(kind, &menu, entry);
    if (menu != filled.get()) filled.reset(menu);
    if (filled) *items = std::move(*filled);
    PAL__prefix_menu_commands(items, of_window);
    return shown;
}

static std::string choose(List* list, Menu* menu) {
    PAL__clean_menu_separators(menu);
    return menu->item_list.empty() ? "" : MT_thumbnail_show_item_popup_menu(list, *menu);
}

// ---- On an entry ----
static void show_information(const XERCES_DOM_node* entry) {
    const std::string address = pvtbl_qdxml::ask_attribute(PAL_ask_entry_presentation(entry), "informationURI");
    HELP_display_error(HELP_launch_browser(address.c_str()));
}

static void run_entry_command(Window* window, XERCES_DOM_node* entry, const std::string& command) {
    const PAL__entry_class_s* entry_class = PAL__ask_entry_class(PAL__class_of(entry));
    const std::string folder = PAL__window_base_folder(window);
    if (command.starts_with(of_class)) {
        const PAL__entry_copy_s copy = PAL__copy_entry_to_temp(window, entry);
        entry_class->handler->Callback4(command.c_str() + std::size(of_class) - 1, copy.entry, folder.c_str());
    } else if (command.starts_with(of_window)) {
        const PAL__entry_copy_s copy = PAL__copy_entry_to_temp(window, entry);
        if (window->command_cb)
            window->command_cb(command.c_str() + std::size(of_window) - 1, copy.entry, folder.c_str());
    } else if (command == "PAL_MD_APPLY") {
        PAL__apply_entry(window, entry);
    } else if (command == "PAL_MD_INFO") {
        show_information(entry);
    } else if (command == "PAL_MD_COPY") {
        PAL__copy_entry(window, entry);
    } else if (command == "PAL_MD_DELETE") {
        PAL__delete_entry(window, entry);
    } else if (command == "PAL_MD_CUT") {
        if (PAL__copy_entry(window, entry)) PAL__delete_entry(window, entry);
    } else if (command == "PAL_MD_EDIT" && entry_class) {
        PAL__edit_entry(window, *entry_class, entry);
    }
}

static Menu make_entry_menu(const Window& window, XERCES_DOM_node* entry, const Menu& class_items,
                            const Menu& window_items) {
    const PAL__entry_class_s* found = PAL__find_class_of_entry(entry);
    const PAL__entry_class_s* entry_class = found ? PAL__ask_entry_class(found->name) : nullptr;
    Menu menu = make_menu(entry_rows, window,
                          [&](const char* command) { return allows_on_entry(window, entry_class, entry, command); });
    const int last = PAL__insert_menu(&menu, class_items, 1);  // the window's items stand before the last of several
    PAL__insert_menu(&menu, window_items, last == 1 ? 2 : std::max(1, last));
    if (!*pvtbl_qdxml::ask_attribute(PAL_ask_entry_presentation(entry), "informationURI"))
        PAL_remove_menu_item_by_command_name(&menu, "PAL_MD_INFO");
    if (!entry_class)
        for (const char* command : {"PAL_MD_CUT", "PAL_MD_COPY", "PAL_MD_DELETE", "PAL_MD_EDIT"})
            PAL_remove_menu_item_by_command_name(&menu, command);
    if (entry_class && !entry_class->apply_label.empty())
        PAL__set_menu_label(&menu, "PAL_MD_APPLY", entry_class->apply_label);
    if (entry_class && !entry_class->apply_bitmap.empty())
        PAL__set_menu_bitmap(&menu, "PAL_MD_APPLY", entry_class->apply_bitmap);
    return menu;
}

void PAL__entry_popup_menu(List* list, XERCES_DOM_node* entry) {
    Window* window = PAL__find_window_by_thumbnail_list(list);
    if (!window) return;
    PAL__update_window_type(window);
    Menu class_items, menu;
    bool shown = true;
    {
        const PAL__entry_copy_s copy = PAL__copy_entry_to_temp(window, entry);
        const PAL__entry_class_s* entry_class = PAL__ask_entry_class(PAL__class_of(entry));
        if (window->window_type & PAL_has_class_menu && entry_class && entry_class->handler)
            entry_class->handler->Callback3(0, &class_items, copy.entry);
        PAL__prefix_menu_commands(&class_items, of_class);
        shown = ask_window_items(*window, 0, copy.entry, &menu);
    }
    if (window->window_type & PAL_has_standard_menus) menu = make_entry_menu(*window, entry, class_items, menu);
    const std::string command = shown ? choose(list, &menu) : "";
    if (!command.empty()) run_entry_command(window, entry, command);
}

// ---- On the empty space ----
// By category; those without one come last.
static std::unique_ptr<Menu> make_new_entry_menu(const Window& window) {
    std::vector<const PAL__entry_class_s*> classes;
    for (const PAL__entry_class_s& entry_class : PAL__ask_entry_classes())
        if (entry_class.flags & PAL_class_offered && PAL__is_class_allowed(entry_class) && takes(window, entry_class))
            classes.push_back(&entry_class);
    const auto rank = [](const auto* one) { return std::pair(one->category.empty(), one->category); };
    std::ranges::stable_sort(classes, {}, rank);
    auto menu = std::make_unique<Menu>();
    std::string category;
    for (const PAL__entry_class_s* one : classes) {
        if (one->category != category) PAL_insert_menu_separator(menu.get(), -1);
        category = one->category;
        const std::string& label = one->display_name.empty() ? one->name : one->display_name;
        const std::string& icon = one->icon.empty() ? "rb_open_dir_as_template_palette" : one->icon;
        PAL_insert_menu_item(menu.get(),
                             PAL_create_menu_item((new_entry + one->name).c_str(), nat110(label.c_str()), icon.c_str(),
                                                  UICOM_menu_command, 0),
                             -1);
    }
    return menu;
}

static void add_sub_menu(Menu* menu, const char* name, std::unique_ptr<Menu> added, std::size_t least) {
    if (added->item_list.size() < least)
        PAL_remove_menu_item_by_command_name(menu, name);
    else if (PAL_add_sub_menu(menu, name, added.get()))
        added.release();
}

static Menu make_window_menu(const Window& window, Menu window_items) {
    Menu menu = make_menu(window_rows, window, [&](const char* command) { return allows_in_window(window, command); });
    add_sub_menu(&menu, "PAL_MD_NEW_CC", make_new_entry_menu(window), 1);
    add_sub_menu(&menu, "PAL_MD_VIEW_CC", std::unique_ptr<Menu>(PAL__view_type_menu(&window)), 2);
    if (window_items.item_list.empty()) return menu;
    PAL_insert_menu_separator(&window_items, -1);
    PAL__insert_menu(&menu, window_items, PAL__find_menu_item(menu, "PAL_MD_NEW_PALETTE"));
    return menu;
}

static std::string write_new_palette(const std::string& folder) {
    const CFI_turn turn = CFI_take_turn_at_naming(folder);
    const std::string name = PAL__next_unique_file_name(folder, "palette", CFI_palette),
                      file = CFI_merge_filespec(folder, name, CFI_palette);
    XERCES_DOM_ctx palette;
    PAL_create_empty_palette(&palette, name.c_str(), file.c_str(), nullptr, "All");
    PAL_set_palette_bitmap(&palette, "palette.bmp");
    PAL_write_palette_to_file(&palette, file.c_str());
    return file;
}

static int create_working_palette() {
    const std::string& folder = PAL__working_folder();
    if (folder.empty()) return CFI_no_access;
    Window* window = PAL__open_address(write_new_palette(folder));
    PAL_activate_window(window);
    return window ? 0 : PAL_not_opened;
}

// The user is told here, since the dialog that also has this command would close without a word.
static void create_palette_or_tell() {
    const CFI_character_checking unchecked(false);
    const int error = ERROR_catch("palettes/popup_menus", create_working_palette);
    if (!error) return;
    ERROR_lprintf("PAL::CREATE_WORK_PALETTE - Cannot create new working palette\n");
    MT_notice(MT_error_notice, nat110("New Palette"), {ERROR_decode(error)});
}

void PAL__customize_action(const char* name) {
    if (std::string_view(name) == "PAL_MD_NEW_PALETTE") create_palette_or_tell();
    if (std::string_view(name) == "PAL_MD_OPEN") PAL__open_palette_command();
}

static void run_window_command(Window* window, const std::string& command) {
    static constexpr std::string_view views[] = {"PAL_MD_PREVIEWS", "PAL_MD_LIST", "PAL_MD_ICONS", "PAL_MD_TILES",
                                                 "PAL_MD_COMPACT_PREVIEWS"};
    if (command.starts_with(of_window)) {
        const std::string folder = PAL__window_base_folder(window);
        if (window->command_cb) window->command_cb(command.c_str() + std::size(of_window) - 1, nullptr, folder.c_str());
    } else if (command.starts_with(new_entry)) {
        PAL_create_new_entry(window, command.c_str() + std::size(new_entry) - 1);
    } else if (command == "PAL_MD_PASTE") {
        PAL__paste_entry(window);
    } else if (command == "PAL_MD_REFRESH") {
        PAL__refresh_window(window);
    } else if (command == "PAL_MD_CLOSE") {
        PAL__close_window(window);
    } else if (command == "PAL_MD_SAVE_AS") {
        PAL__save_palette_as(window);
    } else if (command == "PAL_MD_PROPERTIES") {
        PAL__show_palette_properties(window);
    } else if (command == "PAL_MD_CUSTOMIZE") {
        MB_activate_button(MB_ask_main_menubar(), customize_button);
    } else if (const auto* view = std::ranges::find(views, command); view != std::end(views)) {
        PAL_set_current_window_view(window, static_cast<PAL_view_t>(view - views));
    } else {
        PAL__customize_action(command.c_str());
    }
}

void PAL__window_popup_menu(List* list) {
    Window* window = PAL__find_window_by_thumbnail_list(list);
    if (!window) return;
    PAL__update_window_type(window);
    Menu menu;
    const bool shown = ask_window_items(*window, 1, nullptr, &menu);
    if (window->window_type & PAL_has_standard_menus) menu = make_window_menu(*window, std::move(menu));
    const std::string command = shown ? choose(list, &menu) : "";
    if (!command.empty()) run_window_command(window, command);
}
