/*
 * Keeps the modules that make dynamic palettes, and ties each page of a module to a window through
 * an address of the form QD/module:page. Registration stores what a module says of itself;
 * creating or attaching a window builds the address, refreshes a window that is already there, and
 * otherwise makes one from the stored description. A module therefore has to be registered before
 * its first window is asked for, or the result is null. Macro playback finds a window by the same
 * address and applies one of its entries.
 */
#include "src/palettes/module.h"

#include <algorithm>
#include <list>

#include "corebase/error.h"
#include "qdutilsint/palettes/palette_file.h"
#include "src/palettes/entry.h"
#include "src/palettes/loading.h"
#include "src/palettes/window.h"
#include "widgetry/palettes/thumbnail.h"

constexpr char source[] = "palettes/module", start_of_addresses[] = "QD/";

// ---- Addresses ----
static std::string make_address(const std::string& module_id, const std::string& page) {
    return start_of_addresses + module_id + ":" + page;
}
bool PAL__is_dynamic_address(const std::string& address) { return address.starts_with(start_of_addresses); }

std::optional<PAL__dynamic_address_s> PAL__split_dynamic_address(const std::string& address) {
    // Without a slash, npos + 1 makes id 0, so both searches are defined even for a string that
    // the next line turns down. In "QD/roles:C:/a", id is 3 and page is 8: the module is "roles",
    // and the page "C:/a" keeps its own colon.
    const std::size_t id = address.find('/') + 1, page = address.find(':', id);
    if (!PAL__is_dynamic_address(address) || page == std::string::npos) return std::nullopt;
    return PAL__dynamic_address_s{address.substr(id, page - id), address.substr(page + 1)};
}

// ---- Modules ----
static auto& modules() {  // the newest first
    // Not deleted, so it can still be asked while other static objects are destroyed. A list
    // leaves its elements in place when more are added, which keeps the pointers from
    // PAL__find_module valid.
    static auto& modules = *new std::list<PAL__module_s>;
    return modules;
}
const PAL__module_s* PAL__find_module(const std::string& id) {
    const auto found = std::ranges::find(modules(), id, &PAL__module_s::id);
    return found == modules().end() ? nullptr : &*found;
}
const PAL__module_s* PAL__find_module_of_address(const std::string& address) {
    const auto parts = PAL__split_dynamic_address(address);
    return parts ? PAL__find_module(parts->module_id) : nullptr;
}

void PAL_init_dynamic_module_data(PAL_window_data_s* data, const char* module_id) {
    PAL_init_window_data(data, module_id);
    if (data) data->window_type = PAL_read_only_file;
}

void PAL_register_dynamic_palette_module(const PAL_window_data_s* data, PAL_dynamic_interaction_type_t type,
                                         PAL_generator_t generator) {
    constexpr std::size_t longest_id = 20;
    if (!ERROR_check(data && data->pal_init == PAL__INIT, source, "dynamic_module_data->pal_init == PAL__INIT")) return;
    ERROR_check(data->tab_visibility_cb || type != PAL_DI_IFVISIBLE, source,
                "!(dynamic_module_data->tab_visibility_cb == NULL && interaction_type == PAL_DI_IFVISIBLE)");
    const std::string id = data->url;
    if (id.size() > longest_id)
        ERROR_internal(source, __LINE__, "Dynamic palette module ids must be less than 20 characters");
    if (PAL__find_module(id))
        ERROR_internal(source, __LINE__, "Dynamic palette module %s is already registered", id.c_str());
    // A std::string must not be made from a null pointer, so a text that wasn't given becomes
    // empty.
    const auto text = [](const char* given) { return std::string(given ? given : ""); };
    // Of *data, only the PAL_window_options_s part is kept. The strings are the module's own
    // copies, to which describe points later.
    modules().push_front({*data, id, text(data->presentation_name), text(data->icon_name), type, generator});
    MACRO_pal_register_macro_handler(PAL__play_palette_macro);
}

// ---- Windows ----
static PAL_window_data_s describe(const PAL__module_s& module, const std::string& address) {
    PAL_window_data_s data;
    PAL_init_window_data(&data, address.c_str());
    // This replaces the inherited options as a whole, so the two names are set after it. They
    // point into the module, which has to outlive the result.
    static_cast<PAL_window_options_s&>(data) = module;
    data.presentation_name = module.presentation_name.c_str();
    data.icon_name = module.icon.c_str();
    return data;
}

PAL__window_info_s* PAL_create_dynamic_window(const char* module_id, const char* page) {
    if (!ERROR_check(module_id && page, source, "url != NULL")) return nullptr;
    const std::string address = make_address(module_id, page);
    if (PAL__window_info_s* present = PAL__find_window_by_url(address, false); present && present->tab_data) {
        // The window is returned whether or not the refresh succeeds.
        PAL__refresh_window(present);
        return present;
    }
    const PAL__module_s* module = PAL__find_module(module_id);
    if (!module) return nullptr;
    const PAL_window_data_s data = describe(*module, address);
    return PAL_create_window(&data);
}

PAL__window_info_s* PAL_attach_dynamic_window(const char* module_id, const char* page, DLG_cb_data_s* dialog, int item,
                                              bool (*customize)(PAL_window_data_s* data)) {
    if (!ERROR_check(module_id && page, source, "url != NULL")) return nullptr;
    const std::string address = make_address(module_id, page);
    if (PAL__window_info_s* present = PAL__find_window_by_url(address, true); present && present->thumbnail_list) {
        PAL__refresh_window(present);
        return present;
    }
    const PAL__module_s* module = PAL__find_module(module_id);
    if (!module) return nullptr;
    PAL_window_data_s data = describe(*module, address);
    data.translate = false;
    if (customize) customize(&data);
    // Set after the caller's function has run, so that it can't move the window to another dialog
    // or item. The translate flag is set before it and may be changed there.
    data.dialog = dialog;
    data.thumbnail_item = item;
    return PAL_create_window(&data);
}

// ---- Macros ----
bool PAL__play_palette_macro(const MACRO_palette_event_s& event) {
    if (!MACRO_isPlayback()) return false;
    if (!ERROR_check(!event.url.empty(), source, "macro_info_p && macro_info_p->url")) return false;
    const std::size_t end = event.url.rfind('#');  // folders may have a "#" in their names
    if (end == std::string::npos) return false;
    // "QD/roles:a#b#12" gives the address "QD/roles:a#b" and the id "12".
    const std::string address = event.url.substr(0, end), id = event.url.substr(end + 1);
    PAL__window_info_s* window = PAL__find_window_by_url(address, false);
    if (!window) window = PAL__find_window_by_url(address, true);
    // A window that hasn't been read has a null ctx, for which PAL_ask_entry gives null, so the
    // answer is false.
    XERCES_DOM_node* entry = window ? PAL_ask_entry(window->ctx.get(), id.c_str()) : nullptr;
    if (entry) PAL__apply_entry(window, entry);
    return entry;
}
