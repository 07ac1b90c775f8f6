/*
 * Creates palette windows from files, web addresses and generating modules, and reads them anew,
 * writes them back and closes them. Each reading builds a separate XML document, completes its
 * entry ids and caches it in a folder of this run; only then does it reach the window, so a failed
 * reading leaves the shown palette intact. A finished window goes through show, which gives it a
 * tab or a dialog list. For files the window keeps a hash of the contents, by which changes made
 * elsewhere are noticed. Edits go through PAL__change_palette, which catches up with the file
 * first and restores the old contents on an error.
 */
#include "src/palettes/loading.h"

#include <utility>

#include "corebase/cfi.h"
#include "corebase/cfi_directory.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "qdutilsint/palettes/palette_file.h"
#include "src/palettes/customize.h"
#include "src/palettes/entry_items.h"
#include "src/palettes/file_names.h"
#include "src/palettes/module.h"
#include "src/palettes/tab.h"
#include "src/palettes/texts.h"
#include "src/palettes/unique_names.h"
#include "src/palettes/working.h"
#include "toolshelf/ap.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/palettes/thumbnail.h"
#include "widgetry/session/ui_app.h"
#include "widgetry/windows/desktop.h"

using QDS::UString;
using Window = PAL__window_info_s;
using Document = std::unique_ptr<XERCES_DOM_ctx>;
constexpr char source[] = "palettes/loading";

// ---- Cached files ----
static std::string run_folder;

// A cleaner of temporary files may have taken it, and nobody else may have made one of that name since.
const std::string& PAL__ask_run_folder() {
    // The check functions of CFI answer 0 for something that exists. The result is empty if there
    // is no temporary directory or the folder can't be made, and callers must test for that.
    if (!run_folder.empty() && CFI_ask_directory_exist(run_folder) == 0) return run_folder;
    run_folder.clear();
    const std::string temporary = CFI_ask_temporary_directory();
    if (temporary.empty()) return run_folder;
    const std::string folder = CFI_append_delimiter(temporary) + CFI_create_unique_filename() + "_pal";
    if (CFI_create_directory(folder) == 0) run_folder = folder;
    return run_folder;
}
void PAL__delete_run_folder() {
    // The name is cleared as the folder is deleted, so the next request makes a new one.
    if (!run_folder.empty()) CFI_delete_directory(std::exchange(run_folder, ""));
}

static void write_cached_file(Window* window, const XERCES_DOM_ctx* palette) {
    const std::string& folder = PAL__ask_run_folder();
    if (folder.empty()) ERROR_raise(CFI_no_access, source, __LINE__, "Palette Error");
    // A window keeps its cached name as long as it lies in the present folder. The name is made
    // anew for a window that has none, or when the folder was replaced and the old name leads
    // nowhere.
    if (!window->cached_filename.starts_with(folder))
        window->cached_filename = CFI_merge_filespec(folder, CFI_create_unique_filename() + "_pal");
    PAL_write_palette_to_file(palette, window->cached_filename.c_str());
}

// ---- Documents ----
// A module may only be asked while its tab is visible. Dialogs always get their palette.
static bool may_generate(const Window& window, const PAL__module_s& module) {
    return window.tab_visible && (window.is_dialog || module.may_generate());
}

static int generate(const Window& window, const PAL__module_s& module, XERCES_DOM_ctx* palette) {
    constexpr int unchanged = -1;
    const char* cached = window.cached_filename.empty() ? nullptr : window.cached_filename.c_str();
    // The module gets the name of the former cached file, or null if there is none. It may answer
    // -1 to say that nothing has changed, and then the cached file is parsed instead. Other
    // answers are passed on, with 0 for success.
    const int answer = module.generator(palette, PAL__split_dynamic_address(window.url)->page.c_str(), cached);
    if (answer != unchanged) return answer;
    if (!cached)
        ERROR_internal(source, __LINE__,
                       "Cache does not exist for webpage but was requested by dynamic palette generator");
    return pvtbl_qdxml::parse_file(palette, cached);
}

static std::size_t hash_file(const std::string& file) {  // 0: there is none
    std::string text;
    return CFI_read_file(file, &text) == 0 ? std::hash<std::string>()(text) : 0;
}

static int download(const std::string& address, std::string* text) {
    const std::string& folder = PAL__ask_run_folder();
    if (folder.empty()) return CFI_no_access;
    const std::string file = CFI_merge_filespec(folder, CFI_create_unique_filename());
    const bool failed = DESKTOP_ask_port().Download(address, file);
    const int error = failed ? CFI_not_found : CFI_read_file(file, text);
    // The file is only a stopover, since Download writes to disk. It is deleted whether or not the
    // download or the reading worked.
    CFI_delete_file(file);
    return error;
}

// What else is XML is no palette, and would be spoilt by entries.
static int read_palette(const std::string& address, XERCES_DOM_ctx* palette, std::size_t* hash = nullptr) {
    std::string text;
    const bool is_web = PAL__is_web_address(address);
    if (const int error = is_web ? download(address, &text) : CFI_read_file(address, &text)) return error;
    // The text is parsed from memory, so a file and a download take the same path from here on.
    if (const int error = pvtbl_qdxml::parse_text(palette, text)) return error;
    if (std::string_view(pvtbl_qdxml::ask_name(pvtbl_qdxml::ask_root(palette))) != "Palette") return PAL_no_palette;
    // The hash is made from the very text that was parsed. Reading the file a second time could
    // catch a later state, and PAL__catch_up would then miss that change. Web addresses get no
    // hash.
    if (hash && !is_web) *hash = std::hash<std::string>()(text);
    return 0;
}

// Reads the palette without touching the one that is shown. True with no document: it is made later.
static bool read_document(Window* window, Document* document) {
    auto palette = std::make_unique<XERCES_DOM_ctx>();
    std::size_t stored = 0;
    // Stays in force if the address is dynamic but no module is found for it.
    int failed = PAL_unknown_module;
    if (!PAL__is_dynamic_address(window->url)) {
        failed = read_palette(window->url, palette.get(), &stored);
    } else if (const PAL__module_s* module = PAL__find_module_of_address(window->url)) {
        // Success without a document: the window can exist now, and PAL__is_window_available has
        // it generated once its tab becomes visible.
        if (!may_generate(*window, *module)) return true;
        failed = generate(*window, *module, palette.get());
    }
    if (!failed && pvtbl_qdxml::ask_document(palette.get()))
        failed = ERROR_catch(source, [&] {
            // The ids are completed before caching, so that a palette taken from the cache later
            // has the same ones.
            PAL__complete_entry_ids(palette.get());
            write_cached_file(window, palette.get());
            return 0;
        });
    else if (!failed)
        failed = PAL_not_opened;
    if (failed) {
        // The parser's own message is preferred where there is one, as it says more than the code.
        const std::string reason = palette->error.empty() ? ERROR_decode(failed) : palette->error;
        ERROR_lprintf("PAL::OPEN - Cannot read %s: %s\n", window->url.c_str(), reason.c_str());
        return false;
    }
    // Set only after reading and caching have both worked, so hash and document belong together.
    window->stored = stored;
    *document = std::move(palette);
    return true;
}

// What the palette itself says of its entries, and of where it is offered.
static void take_settings(Window* window) {
    // Either the options or the palette can turn translation on. Once on, reading anew doesn't
    // turn it off.
    window->translate = window->translate || PAL_ask_palette_translate(window->ctx.get());
    std::string names = PAL__take(PAL_ask_palette_application(window->ctx.get()));
    if (names.empty()) return;
    // An empty list means every application. Otherwise the list ends in a comma, because
    // PAL__is_window_available looks for the name with a comma after it: "CAM,Sketch" becomes
    // "CAM,Sketch,", and "Sketch," is found in it. A palette that names no applications leaves the
    // former list in place.
    if (names.size() < 3 || UString(names.substr(0, 3)).equal_i("all"))
        names.clear();
    else if (!names.ends_with(','))
        names += ',';
    window->applications = names;
}

// ---- How it is shown ----
static std::string find_icon(const Window& window, const std::string& name) {
    // A relative name may be a file beside the palette or the name of a bitmap. It is resolved
    // against the base folder only if a file is there: "a.png" becomes the full name if it exists,
    // and otherwise stays "a.png".
    if (!PAL__is_relative_name(name)) return name;
    const std::string folder = PAL__window_base_folder(&window);
    const std::string file = folder.empty() ? "" : PAL__resolve_relative_name(folder, name);
    return !file.empty() && CFI_ask_file_exist(file) == 0 ? file : name;
}

static std::string choose_icon(const Window& window, const PAL_window_data_s& data) {
    const PAL__module_s* module = PAL__find_module_of_address(window.url);
    // The first name that isn't empty wins: the palette's own bitmap, then the caller's icon, then
    // that of the module.
    for (const std::string& name : {PAL__take(PAL_ask_palette_bitmap(window.ctx.get())),
                                    std::string(data.icon_name ? data.icon_name : ""), module ? module->icon : ""})
        if (!name.empty()) return find_icon(window, name);
    return "file_html";
}

std::string PAL__window_base_folder(const Window* window) {
    const auto parts = PAL__split_dynamic_address(window->url);
    // With a page_folder_cb the callbacks decide: it is asked about the page of a dynamic address,
    // and base_folder_cb about any other. Without it a file has its own directory as the base, and
    // a dynamic address has none.
    if (window->page_folder_cb) {
        if (parts) return PAL__take(window->page_folder_cb(parts->page.c_str()));
        return window->base_folder_cb ? PAL__take(window->base_folder_cb(window->url.c_str())) : "";
    }
    return PAL__is_dynamic_address(window->url) ? "" : CFI_split_filespec(window->url).directory;
}

bool PAL__is_window_available(Window* window) {
    if (window->is_dialog) return true;
    // The callback outweighs the list of applications, which is only consulted where there is no
    // callback.
    if (window->tab_visibility_cb) {
        const bool visible = window->tab_visibility_cb();
        // This question has a side effect. A dynamic palette whose document was put off is
        // generated the first time its tab is visible. tab_visible must be set before the reload,
        // since may_generate refuses without it, and as it stays set this happens only once.
        if (visible && PAL__is_dynamic_address(window->url) && !window->ctx && !window->tab_visible) {
            window->tab_visible = true;
            if (PAL__find_module_of_address(window->url)) PAL_reload_window(window);
        }
        return visible;
    }
    if (window->applications.empty()) return true;
    const std::string& environment = UI_APP_ask_task_environment_name();
    // The name of the task environment counts first, and that of the application only if it is
    // empty.
    const std::string present = environment.empty() ? AP_ask_application_name() : environment;
    return !present.empty() && window->applications.find(present + ",") != std::string::npos;
}

// ---- Creating ----
static bool is_for_dialog(const PAL_window_data_s& data) { return data.dialog && data.thumbnail_item >= 0; }

// Shows it, and keeps it among the others. One that can't be shown is gone.
static Window* show(std::unique_ptr<Window> window) {
    // Kept before the move below, after which window is empty.
    const bool is_dialog = window->is_dialog;
    if (!is_dialog && !PAL__register_thumbnail_tab(window.get(), window->is_note)) return nullptr;
    Window* shown = PAL__add_window(std::move(window));
    // A dialog's window is attached only after it was added, so a failure has to remove it again.
    // A tab is registered before that, and a failure there simply drops the window.
    if (is_dialog && !PAL__attach_dialog_thumbnail_list(shown)) {
        PAL__remove_window(shown);
        return nullptr;
    }
    PAL__refresh_customize_dialog(shown);
    return shown;
}

static bool is_described_by(const Window& window, PAL_window_options_s options) {
    // Both may have changed since the window was created, the type with the write protection of
    // the file and the translation through the palette itself. They are taken from the window so
    // that they don't count as a difference.
    options.window_type = window.window_type;
    options.translate = window.translate;
    return options == window;
}

Window* PAL_create_window(const PAL_window_data_s* data) {
    // Data that didn't go through PAL_init_window_data is refused here.
    if (!ERROR_check(data && data->pal_init == PAL__INIT, source, "window_data && window_data->pal_init == PAL__INIT"))
        return nullptr;
    if (!data->url || !*data->url) return nullptr;
    const bool is_dialog = is_for_dialog(*data);
    TNL_thumbnail_list_s* list = is_dialog ? MT_ask_thumbnail_list(data->dialog, data->thumbnail_item) : nullptr;
    if (is_dialog && !list) return nullptr;

    PAL_window_options_s options = *data;
    // A dialog has no tab, so the callbacks for its visibility and closing don't apply.
    if (is_dialog) {
        options.tab_visibility_cb = nullptr;
        options.close_cb = nullptr;
    }
    const std::string address = PAL__ask_local_name(data->url);
    Window* present = PAL__find_window_by_url(address, is_dialog);
    // An address that is already open isn't opened a second time. The present window is returned
    // if it is shown in the same place with the same options, and otherwise the result is null. A
    // window that was only read for a drop doesn't stand in the way.
    if (present && !present->is_external) {
        const bool is_same = present->tab_data || (is_dialog && present->thumbnail_list == list);
        return is_same && is_described_by(*present, options) ? present : nullptr;
    }

    auto window = std::make_unique<Window>(address);
    static_cast<PAL_window_options_s&>(*window) = options;
    window->is_dialog = is_dialog;
    const PAL__module_s* module = PAL__find_module_of_address(window->url);
    // Such a module may only be asked while visible, so the callback is asked first. If it says
    // no, read_document succeeds without a document.
    if (module && !is_dialog && module->interaction_type == PAL_DI_IFVISIBLE && options.tab_visibility_cb)
        window->tab_visible = options.tab_visibility_cb();
    // Comes before the removal of the present window, which therefore survives if the new one
    // can't be read.
    if (!read_document(window.get(), &window->ctx)) return nullptr;
    take_settings(window.get());
    window->tooltip = data->tooltip ? data->tooltip : PAL__take(PAL_ask_palette_name(window->ctx.get()));
    window->icon = choose_icon(*window, *data);
    window->thumbnail_list = list;
    PAL__remove_window(present);  // it was only read for a drop
    return show(std::move(window));
}

Window* PAL__create_note_window(const char* note, const char* link, const PAL_window_data_s* data) {
    if (!ERROR_check(data && data->icon_name && data->tooltip && note, source,
                     "window_data->icon_name && window_data->tooltip && note"))
        return nullptr;
    const bool is_dialog = is_for_dialog(*data);
    TNL_thumbnail_list_s* list = is_dialog ? MT_ask_thumbnail_list(data->dialog, data->thumbnail_item) : nullptr;
    if (is_dialog && !list) return nullptr;

    // A note has no document and no address, so it gets a made-up name of its own under which it
    // is kept.
    auto window = std::make_unique<Window>(PAL__next_control_name("QD_PALETTE_FAKE_WINDOW"));
    window->is_note = true;
    window->is_dialog = is_dialog;
    window->thumbnail_list = list;
    window->window_type = data->window_type;
    window->allowed_views = data->allowed_views;
    window->toolbar_flags = data->toolbar_flags;
    window->tab_visibility_cb = data->tab_visibility_cb;
    window->tooltip = data->tooltip;
    window->icon = data->icon_name;
    window->fake_window_note = note;
    window->note_url = link ? link : "";
    return show(std::move(window));
}

// ---- Opening by address ----
std::string PAL__make_full_address(const std::string& url) {
    // Relative names are made full, so that a file is found again under the same name however it
    // was written. Dynamic addresses stay as they are.
    const std::string address = PAL__ask_local_name(url);
    return PAL__is_dynamic_address(address) || !PAL__is_relative_name(address) ? address : CFI_make_full(address);
}

static Window* open_dynamic(const std::string& url) {
    const auto parts = PAL__split_dynamic_address(url);
    Window* window = parts ? PAL_create_dynamic_window(parts->module_id.c_str(), parts->page.c_str()) : nullptr;
    if (!window) ERROR_lprintf("PAL::OPEN - Cannot open dynamic palette %s\n", url.c_str());
    return window;
}

static unsigned ask_type_of_file(const std::string& file) {
    // A missing file counts as read-only, just like a protected one.
    const bool is_writable = CFI_ask_file_exist(file) == 0 && !CFI_is_protected(file);
    return is_writable ? PAL_writable_file : PAL_read_only_file;
}

// The data points into address, which must outlive it.
static PAL_window_data_s describe_file(const std::string& address) {
    PAL_window_data_s data;
    PAL_init_window_data(&data, address.c_str());
    data.icon_name = "file_html";
    data.base_folder_cb = [](const char* file) {
        // The directory is a temporary string, so a persistent copy is returned, which
        // PAL__window_base_folder takes over.
        return SM_string_copy_persistent(CFI_split_filespec(file).directory.c_str());
    };
    data.window_type = ask_type_of_file(address);
    return data;
}

Window* PAL__open_address(const std::string& url) {
    if (url.empty()) return nullptr;
    if (PAL__is_dynamic_address(url)) return open_dynamic(url);
    const std::string address = PAL__make_full_address(url);
    const PAL_window_data_s data = describe_file(address);
    Window* window = PAL_create_window(&data);
    // Set afterwards, as PAL_create_window doesn't know of it. PAL__update_window_type skips
    // windows without this mark.
    if (window) window->is_local_file = CFI_ask_file_exist(address) == 0;
    return window;
}

Window* PAL__open_empty_tab(const std::string& url) {
    const std::string address = PAL__make_full_address(url);
    const PAL__module_s* module = PAL__find_module_of_address(address);
    const PAL_window_data_s data = describe_file(address);
    // Nothing is read, so the tab has no document until a reload succeeds. Its title is the last
    // part of the address, as there is no palette to ask for a name.
    auto window = std::make_unique<Window>(address);
    static_cast<PAL_window_options_s&>(*window) = module ? static_cast<const PAL_window_options_s&>(*module) : data;
    window->is_local_file = !PAL__is_web_address(address);
    window->tooltip = PAL__leaf_name(address);
    window->icon = module ? module->icon : data.icon_name;
    return show(std::move(window));
}

Window* PAL_open_palette_file(const char* url) {
    // Gives null for a palette that is already open, where PAL__open_address may return the
    // present window.
    if (!url || PAL__is_palette_open(PAL__make_full_address(url))) return nullptr;
    const PAL__working working;
    return PAL__open_address(url);
}

Window* PAL__open_external_palette(const std::string& url) {
    // A second call for the same address removes the window again and gives null. One that has a
    // tab or a cached file isn't merely read for a drop, so it fails the check and stays.
    if (Window* present = PAL__find_window_by_url(url, false)) {
        const bool is_external = present->is_external && present->cached_filename.empty() && !present->tab_data;
        if (ERROR_check(is_external, source, "window_info->is_external")) PAL__remove_window(present);
        return nullptr;
    }
    if (CFI_get_file_type(url) != CFI_palette) return nullptr;
    auto window = std::make_unique<Window>(url);
    window->is_external = true;
    window->ctx = std::make_unique<XERCES_DOM_ctx>();
    if (read_palette(url, window->ctx.get())) return nullptr;
    PAL__complete_entry_ids(window->ctx.get());
    // Added without show, so it gets neither a tab nor a list.
    return PAL__add_window(std::move(window));
}

// ---- Reading anew ----
static void take_presentation(Window* window) {
    const XERCES_DOM_ctx* palette = window->ctx.get();
    // An empty name or bitmap leaves the former one in place.
    if (const std::string name = PAL__take(PAL_ask_palette_name(palette)); !name.empty()) window->tooltip = name;
    if (const std::string icon = PAL__take(PAL_ask_palette_bitmap(palette)); !icon.empty())
        window->icon = find_icon(*window, icon);
}

bool PAL__may_reload(const Window& window) {
    // Reading anew would replace the document that is being edited.
    if (window.in_edit) return false;
    if (!PAL__is_dynamic_address(window.url)) return true;
    const PAL__module_s* module = PAL__find_module_of_address(window.url);
    return module && module->may_generate();
}

bool PAL_reload_window(Window* window) {
    // The new document is held here until reading has worked. Every failure returns before the
    // window's list or document is touched.
    Document document;
    if (!ERROR_check(window, source, "window_id") || !PAL__may_reload(*window) || !read_document(window, &document))
        return false;
    // The items of the list point into the old document.
    if (window->thumbnail_list) MT_thumbnail_list_reset_content(window->thumbnail_list);
    window->ctx = std::move(document);
    take_settings(window);
    take_presentation(window);
    if (window->tab_data) {
        MT_thumbnail_set_tab_icon(window->tab_data, window->icon);
        MT_thumbnail_set_tab_title(window->tab_data, window->tooltip);
    }
    // The list was emptied above and is filled again from the new document.
    PAL__load_entries(window);
    PAL__refresh_customize_dialog(window);
    return true;
}

bool PAL__catch_up(Window* window) {
    if (PAL__is_dynamic_address(window->url) || PAL__is_web_address(window->url)) return false;
    const std::size_t present = hash_file(window->url);
    // A hash of 0 means that the file can't be read, and what is shown then stays. Equal hashes
    // mean that nobody has changed it since it was last read or written here.
    if (present == window->stored || !present || !PAL__may_reload(*window)) return false;
    // The file has changed but can't be taken over. Raising stops PAL__change_palette before it
    // writes over that change.
    if (!PAL_reload_window(window)) ERROR_raise(PAL_unreadable, source, __LINE__);
    return true;
}

void PAL__update_window_type(Window* window) {
    if (!window->is_local_file || PAL__is_dynamic_address(window->url)) return;
    const bool is_read = window->ctx != nullptr;  // nothing can go into a damaged one
    window->window_type = is_read ? ask_type_of_file(window->url) : PAL_read_only_file;
}

void PAL__write_back(Window* window) {
    if (PAL__is_dynamic_address(window->url) || !window->ctx) return;
    PAL_write_palette_to_file(window->ctx.get(), window->url.c_str());
    // Without the new hash the next PAL__catch_up would take our own writing for a change made
    // elsewhere.
    window->stored = hash_file(window->url);
}

void PAL__change_palette(Window* window, const std::function<bool()>& change) {
    // Held until the function ends, so that catching up, changing and writing happen in one turn.
    const CFI_turn turn(window->url);
    // Has to precede the next lines: a reload replaces the document, and pointers taken earlier
    // would lead into the old one.
    PAL__catch_up(window);
    XERCES_DOM_ctx* palette = window->ctx.get();
    XERCES_DOM_node *root = pvtbl_qdxml::ask_root(palette), *before = pvtbl_qdxml::import_node(palette, root);
    try {
        // False from change means that there is nothing to write. An error from the writing is
        // undone below as well, so that memory doesn't run ahead of the file.
        if (change()) PAL__write_back(window);
    } catch (...) {
        // The copy goes in while the changed root still marks the place. The list still refers to
        // the discarded nodes, so the entries are shown again before the error is passed on.
        pvtbl_qdxml::insert_before(root, before);
        pvtbl_qdxml::remove_node(palette, root);
        PAL__show_entries_again(window);
        throw;
    }
    pvtbl_qdxml::delete_node(before);
}

bool PAL__refresh_window(Window* window) {
    if (!ERROR_check(window, source, "window_id") || !PAL__may_reload(*window)) return false;
    // The former contents mustn't come back from the cache when the user asks for a fresh reading.
    if (!window->cached_filename.empty()) CFI_delete_file(window->cached_filename);
    if (PAL_reload_window(window)) return true;
    std::vector<std::string> lines{
        UString::format(nat110("\"%s\" could not be read again."), window->tooltip).to_locale()};
    if (window->ctx) {
        // The cached file was deleted above and is written again from the document still shown. An
        // error here is contained, so that the notice appears in any case.
        ERROR_contain([&] { write_cached_file(window, window->ctx.get()); });
        lines.push_back(nat110("It is shown as it was."));
    }
    MT_notice(MT_error_notice, nat110("Refresh"), lines);
    return false;
}

// ---- Closing ----
bool PAL__close_window(Window* window) {
    if (!window) return false;
    // Kept because the window is gone after its removal. The callback can refuse the closing, and
    // then nothing has been changed yet.
    const bool is_dialog = window->is_dialog;
    if (window->close_cb && !window->close_cb(0, window)) return false;
    PAL__remove_window(window);
    if (!is_dialog) PAL__refresh_customize_dialog(nullptr);
    return true;
}
void PAL_close_window(Window* window) { PAL__close_window(window); }

bool PAL_close_palette_file(const char* url) {
    Window* window = url ? PAL__find_window_by_url(PAL__make_full_address(url), false) : nullptr;
    // Only palettes from a file or the web whose type allows closing are closed this way. A
    // dynamic palette, or one that isn't open, gives false.
    return window && !PAL__is_dynamic_address(window->url) && window->window_type & PAL_may_close &&
           PAL__close_window(window);
}
