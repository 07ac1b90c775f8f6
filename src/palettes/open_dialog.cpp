/*
 * Lets the user name a palette and opens it, and saves an open palette under another file name.
 * One dialog serves both palette files and the folders of modules: the text field and the browse
 * button fill a Request, which on acceptance becomes an address. If that address is open already,
 * its window is used; otherwise it is opened, and a failure is told in a notice. Saving writes the
 * document as it stands if the folder stays the same, and otherwise a changed copy, so that the
 * open palette keeps its own names.
 */
#include "src/palettes/open_dialog.h"

#include <utility>

#include "corebase/cfi.h"
#include "corebase/cfi_directory.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "qdutilsint/palettes/palette_dialogs.h"
#include "qdutilsint/palettes/palette_file.h"
#include "qdutilsint/palettes/palette_module.h"
#include "src/palettes/entry_files.h"
#include "src/palettes/file_names.h"
#include "src/palettes/loading.h"
#include "src/palettes/working.h"
#include "toolshelf/rtenv.h"
#include "vaultlink/containers.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/mt_folderbox.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/dialogs/replace_file.h"

using QDS::UString;
using Window = PAL__window_info_s;
constexpr char source[] = "pal_dialogs";

// ---- Opening ----
namespace {
struct Request {
    std::string location, module_id;  // without a module, it's a palette file
    PAL_browse_button_type_t browse_type;
    bool is_managed_folder;
};
}  // namespace

static std::string ask_address(const Request& request) {
    if (request.module_id.empty()) return PAL__make_full_address(request.location);
    std::string location = request.location;
    if (!request.is_managed_folder) {
        // The check for a palette that is already open compares addresses, so one folder should
        // give one address however it was typed. The loop leaves a lone "/" as it is.
        location = CFI_make_full(location);
        while (location.size() > 1 && location.ends_with('/')) location.pop_back();  // "roles/" is the same folder
    }
    // Has to keep the form that PAL__split_dynamic_address takes apart: the module ends at the
    // first colon after the slash.
    return "QD/" + request.module_id + ":" + location;
}

// Returns only if the folder is there. Otherwise it raises PAL_file_missing with a text for the
// user, which open_and_tell catches and shows as the reason.
static void need_folder(const Request& request) {
    const auto miss = [](const char* key, const char* text, const char* context) {
        ERROR_raise(PAL_file_missing, source, __LINE__,
                    QDS::System::L10N::Localize(source, key, text, context).to_locale());
    };
    if (request.is_managed_folder) {
        if (!QDMGR_find_container(request.location))
            miss("PalErrFolderDoesNotExistMessage", "The specified folder could not be found.",
                 "Palettes Menu -> Any New Palette From Folder -> Message Box");
    } else if (CFI_ask_directory_exist(request.location) != 0) {
        miss("PalErrDirectoryDoesNotExistMessage", "The specified directory could not be found.",
             "Palettes Menu -> Any New Palette From Directory -> Message Box");
    }
}

// Null makes open_and_tell show a notice without a reason, while an exception brings its reason
// along.
static Window* open(const Request& request, const std::string& address) {
    // The location is tested, not the address, because with a module the address is never empty:
    // it has at least the prefix and the id.
    if (request.location.empty()) return nullptr;
    const PAL__working working;
    if (request.module_id.empty()) return PAL__open_address(address);
    if (request.is_managed_folder && !RTENV_ask_qdmanager_active()) return nullptr;
    need_folder(request);
    return PAL__open_address(address);
}

static void tell(const char* title, const char* line, const std::string& reason) {
    MT_notice(MT_information_notice, nat110(title), {nat110(line), "", reason});
}

static void tell_if_hidden(Window* window) {
    if (!window || PAL__is_window_available(window)) return;
    const char* text = nat110("The palette \"%s\" is open, but isn't offered in the present application.");
    mtStatusAreaImmediate(UString::format(text, window->tooltip).to_locale());
}

static void open_and_tell(const Request& request) {
    const std::string address = ask_address(request);
    if (PAL__is_palette_open(address)) {
        // This may be null, which tell_if_hidden takes as nothing to tell.
        Window* present = PAL__find_window_by_url(address, false);
        const bool was_unread = present && !present->ctx;  // at the start, it couldn't be
        // A window without a document gets another try at reading, and comes to the front only if
        // that succeeds. PAL__refresh_window tells of trouble itself, so no notice is added here.
        if (was_unread && PAL__refresh_window(present)) PAL_activate_window(present);
        return tell_if_hidden(present);
    }
    try {
        if (Window* window = open(request, address)) {
            PAL_activate_window(window);
            return tell_if_hidden(window);
        }
        tell("##05Palette", "Could not open the specified palette.", "");
    } catch (const QDS::Error::Exception& error) {
        // An exception without a text of its own is explained by the text for its code.
        const std::string said = error.what(), reason = said.empty() ? ERROR_decode(error.GetCode()) : said;
        if (error.GetCode() == PAL_file_missing)
            tell("##06Palette", "Could not create the specified palette.", reason);
        else if (error.GetCode() == PAL_not_opened)
            tell("##07Palette", "Could not open the specified palette.", reason);
        else
            throw;
    }
}

// The boxes write straight into the Request, so the dialog has to show its values again for the
// text field to follow.
static void browse(DLG_cb_data_s* dialog, Request* request, QDUI_value_cb_s*) {
    if (request->browse_type == PAL_BROWSE_DIR)
        MT_create_folder_box(nat110("Choose directory to add to the Resource Bar"),
                             nat110("Choose Directory as Palette"), &request->location);
    else
        MT_create_filebox(nat110("Choose Palette File to open"), nat110("Open Palette File"), "*.pax", "",
                          &request->location);
    MT_show_values(dialog);
}

void PAL_open_palette_with_dialog(const char* title, const char* label, const char* cue, const char* bitmap,
                                  const char* module_id, PAL_browse_button_type_t browse_type, bool is_managed_folder) {
    // Without a module the location is taken as a palette file, so choosing a folder makes sense
    // only with one.
    if (!ERROR_check(browse_type != PAL_BROWSE_DIR || module_id, source,
                     "!(browse_type == PAL_BROWSE_DIR && module_id == NULL)"))
        return;
    // Outlasts the call, so that a second command closes the dialog of the first instead of adding
    // another.
    static DLG_cb_data_s* shown = nullptr;
    const auto close = [] {
        // The exchange clears shown before the deletion begins, so a close that came in during it
        // would find nothing to delete.
        if (shown) MT_delete_persistent_dialog(std::exchange(shown, nullptr));
    };
    close();
    // The text field and the browse button hold plain pointers into this Request. It lives on
    // after this function returns because accept, which is handed to the dialog, holds a share in
    // it.
    const auto request =
        std::make_shared<Request>(Request{"", module_id ? module_id : "", browse_type, is_managed_folder});
    const auto accept = [=](auto*, auto*) {
        const auto kept = request;  // the dialog takes this function along
        close();
        open_and_tell(*kept);
    };
    const MT_items items{{MT_IMAGE, "", MT_attribute(MT_BITMAP, bitmap ? bitmap : "fileopen")},
                         {MT_LABEL, label ? label : ""},
                         {MT_BUTTON, nat110("Browse..."), MT_attribute(MT_VISIBLE, browse_type != PAL_BROWSE_NONE),
                          MT_on(MT_ACTIVATED, browse, request.get())},
                         {MT_TEXT, nat110("##58Location"), &request->location},
                         {MT_OK_CB, accept},
                         {MT_CANCEL_CB, [=](auto*, auto*) { close(); }}};
    shown = MT_create_persistent_dialog(cue ? cue : "", title ? title : "", items, {5501});
    MT_manage_persistent_dialog(shown);
}

// The null module id is what makes the location stand for a palette file.
void PAL__open_palette_command() {
    PAL_open_palette_with_dialog(
        nat110("Open Palette"), nat110("Type in the location of the Palette and\nit will be added to the Resource Bar"),
        nat110("Enter the name of a palette file to add to the Resource Bar"), nullptr, nullptr, PAL_BROWSE_FILE,
        false);
}

// ---- Saving a copy ----
// In another folder, the entries' relative file names would lead nowhere.
static void make_names_full(XERCES_DOM_ctx* palette, const std::string& folder) {
    using namespace pvtbl_qdxml;
    for (XERCES_DOM_node* entry = ask_first_child(ask_root(palette)); entry; entry = ask_next_sibling(entry)) {
        if (std::string_view(ask_name(entry)) != "PaletteEntry") continue;
        // Copied before anything is changed, as the names below are completed from the entry's own
        // root or, failing that, the palette's folder.
        const std::string own = ask_attribute(entry, "pathRoot");
        for (const auto& [element, name] : PAL__list_transferable_files(palette, entry))
            if (PAL__is_relative_name(name))
                PAL__set_entry_file(palette, element,
                                    CFI_append_delimiter(PAL__ask_start_of_name(element, own, folder)) + name);
        // A root that the entry already has is kept. Otherwise the old folder is noted, so that
        // what is still relative to it can be found from the copy's new place.
        if (!*ask_attribute(entry, "pathRoot")) set_attribute(entry, "pathRoot", folder.c_str());
    }
}

static void write_copy(const Window& window, const std::string& file) {
    const std::string folder = PAL__window_base_folder(&window);
    // Without a base folder there is nothing to complete names with, and in the same folder they
    // stay right. So a palette in C:/a saved as C:/a/b.pax is written directly, while C:/b/b.pax
    // takes the way through the copy.
    if (folder.empty() || folder == CFI_split_filespec(file).directory)
        return PAL_write_palette_to_file(window.ctx.get(), file.c_str());
    XERCES_DOM_ctx copy;
    // Going through text gives a separate document, so completing the names doesn't touch the one
    // in the window.
    pvtbl_qdxml::parse_text(&copy, pvtbl_qdxml::write_text(pvtbl_qdxml::ask_root(window.ctx.get())));
    make_names_full(&copy, folder);
    PAL_write_palette_to_file(&copy, file.c_str());
}

void PAL__save_palette_as(Window* window) {
    if (!window || !window->ctx) return;
    const std::string title = nat110("Save Palette File");
    std::string file;
    do {  // the box doesn't know the name's ending
        // The last name goes in as the proposal, so after a refusal the user can correct it.
        // Leaving the box without OK ends the command with nothing written.
        if (MT_create_filebox(nat110("Enter name for Palette File"), title, "*.pax", file, &file) != MT_OK) return;
        file = CFI_make_full(file);
        // In "C:/my.paxes/new" the search starts at "new", finds nothing and makes it "new.pax".
        // This comes before MT_may_write_file, which has to be asked about the name that is really
        // written. Without a slash, npos + 1 starts the search at 0.
        if (file.find(".pax", file.rfind('/') + 1) == file.npos) file += ".pax";  // a folder's name doesn't count
    } while (!MT_may_write_file(title, file));
    // The function's 0 stands for success; an error raised while writing arrives here as its code,
    // and is told in a notice.
    if (const int error = ERROR_catch(source, [&] {
            write_copy(*window, file);
            return 0;
        }))
        MT_notice(MT_error_notice, title, {ERROR_decode(error)});
}
