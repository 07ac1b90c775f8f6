/*
 * Moves palette entries through the clipboard and deletes them. A copy gets a palette and an id of
 * its own; its files go into a cache folder named after that id, and the text with the same id
 * goes onto the clipboard. Pasting finds the folder by that id, brings its files up to date,
 * copies them to the window's folder and gives the entry a new id there. Copying and pasting both
 * hold a turn on the cache folder, so that neither deletes or replaces files the other is using.
 * The window's owner is asked about each change and may refuse it.
 */
#include "src/palettes/clipboard.h"

#include <algorithm>
#include <optional>

#include "corebase/cfi.h"
#include "corebase/cfi_directory.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/raise_if.h"
#include "corebase/scope.h"
#include "groupwork/transfer.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "qdutilsint/palettes/palette_file.h"
#include "src/palettes/entry.h"
#include "src/palettes/entry_class.h"
#include "src/palettes/entry_files.h"
#include "src/palettes/entry_items.h"
#include "src/palettes/file_names.h"
#include "src/palettes/loading.h"
#include "src/palettes/session.h"
#include "src/palettes/unique_names.h"
#include "src/palettes/working.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/palettes/clipboard.h"

using namespace pvtbl_qdxml;
using Window = PAL__window_info_s;

// ---- The files that travel ----
// Each copied entry has a folder of its own, so that a copy that fails leaves the one before as it was. Whatever else
// the user keeps where the environment says stays there.
static std::string ask_cache() {
    // With no folder set the answer is empty, and so is that of ask_cache_of. Copying then still
    // succeeds, but keep_files puts no files aside.
    const std::string& folder = PAL__clipboard_cache_folder();
    return folder.empty() ? "" : CFI_append_delimiter(folder) + "copied_entries";
}
static std::string ask_cache_of(const XERCES_DOM_node* entry) {  // empty: none
    std::string id = ask_attribute(entry, "id");                 // of a text that may come from anywhere
    // Dots, colons and slashes would let the id name a folder elsewhere. An id "a.b/c" becomes
    // "a_b_c", one folder directly below the cache. Copying and pasting both come through here, so
    // they arrive at the same name.
    std::ranges::replace_if(
        id, [](char letter) { return std::string_view("./:\\").find(letter) != std::string_view::npos; }, '_');
    return id.empty() || ask_cache().empty() ? "" : CFI_append_delimiter(ask_cache()) + id;
}
static void delete_other_caches(const std::string& kept) {
    std::vector<std::string> folders;
    if (CFI_list_directories(ask_cache(), &folders) != 0) return;
    // Whole paths are compared as text, so the one to keep must be spelled as the listing spells
    // it.
    for (const std::string& folder : folders)
        if (folder != kept) CFI_delete_directory(folder);
}

// Where the files in a cache came from. It stands beside them.
static std::string name_origins(const std::string& cache) { return CFI_append_delimiter(cache) + ".origins.xml"; }

static void write_origins(const std::vector<PAL__entry_file_s>& files, const std::string& from,
                          const std::string& cache) {
    XERCES_DOM_ctx origins;
    XERCES_DOM_node* root = create_document(&origins, "Files");
    for (const auto& [element, name] : files) {
        XERCES_DOM_node* file = create_element(&origins, "File");
        // The element is asked again because the name in the list may have been made absolute by
        // keep_files. Here the name within the cache is needed, as refresh_cache looks for the
        // file under it.
        set_attribute(file, "name", PAL__ask_entry_file(element).c_str());
        set_attribute(file, "origin",
                      (PAL__is_relative_name(name) ? PAL__resolve_relative_name(from, name) : name).c_str());
        append_child(root, file);
    }
    // An entry without files may have no folder, and then there is nothing to note. A failed write
    // raises an error, which PAL__copy_entry turns into its notice.
    if (CFI_ask_directory_exist(cache) == 0) ERROR_raise_if(write_file(&origins, name_origins(cache)));
}

// What was saved since it was copied is pasted as it is now; what can't be read any more, as it was.
static void refresh_cache(const std::string& cache) {
    const CFI_character_checking unchecked(false);
    XERCES_DOM_ctx origins;
    // The CFI questions about existence answer 0 for yes. Without a readable list the cache is
    // left as it is.
    if (CFI_ask_file_exist(name_origins(cache)) || parse_file(&origins, name_origins(cache))) return;
    for (const XERCES_DOM_node* file = ask_first_child(ask_root(&origins)); file; file = ask_next_sibling(file)) {
        const std::string origin = ask_attribute(file, "origin"), name = ask_attribute(file, "name"),
                          kept = CFI_merge_filespec(cache, name), fresh = kept + ".new";
        // A name that is absolute or climbs out of the folder would make the steps below replace a
        // file outside the cache.
        if (CFI_ask_file_exist(origin) || !PAL__is_relative_name(name) || PAL__leaves_folder(name)) continue;
        // The origin is first copied beside the kept file, "a.prt" as "a.prt.new", and takes its
        // place only when that has worked. Copying straight over it could lose the old file
        // without giving a new one.
        if (CFI_copy_file(origin, fresh) == 0) {
            CFI_delete_file(kept);
            CFI_rename_file(fresh, kept);
        }
        // This clears away what a failed copy or renaming has left; after a successful renaming
        // nothing has this name any more.
        CFI_delete_file(fresh);
    }
}

static bool keep_files(const Window& window, const PAL__entry_copy_s& copy, const std::string& own_folder,
                       std::vector<PAL__entry_file_s> files) {
    const std::string cache = ask_cache_of(copy.entry), folder = PAL__window_base_folder(&window);
    // No cache is no failure: the entry is copied without its files.
    if (cache.empty()) return true;
    // The transfer below is told of one source folder only. A relative name that starts from
    // another one, such as the entry's own pathRoot, is therefore made absolute first.
    for (auto& [element, name] : files)
        if (const std::string& start = PAL__ask_start_of_name(element, own_folder, folder);
            start != folder && PAL__is_relative_name(name))
            name = PAL__resolve_relative_name(start, name);
    const PAL__working working;
    if (PAL__transfer_files(copy.palette.get(), files, folder, cache)) {
        write_origins(files, folder, cache);
        return true;
    }
    CFI_delete_directory(cache);
    return false;
}

static bool is_assembly(const std::string& file) {
    if (CFI_get_file_type(file) != CFI_part || CFI_ask_file_exist(file)) return false;
    const UNDO_change look("Paste Palette Entry", UNDO_hidden);  // it is closed again
    const QDS::Meanwhile structure_only(ASSY_ask_load_options().components, false);
    tag_t part = NULL_TAG;
    // A part that can't be loaded counts as no assembly. That costs the user a line in the notice,
    // not the paste.
    return ASSY_load_copy(file, &part) == 0 && !OCC_ask_instances_of_part(part).empty();
}

// Only their own files travel.
static void tell_of_components(const std::vector<std::string>& assemblies) {
    if (assemblies.empty()) return;
    std::vector<std::string> lines{nat110("The components of these assemblies stay where they are:")};
    lines.insert(lines.end(), assemblies.begin(), assemblies.end());
    MT_notice(MT_information_notice, nat110("Paste Palette Entry"), lines);
}

static bool fetch_files(const Window& window, XERCES_DOM_node* entry, const std::string& cache,
                        std::vector<std::string>* assemblies) {
    const PAL__working working;
    // The cache is brought up to date first, since both the look at the assemblies and the
    // transfer read from it.
    refresh_cache(cache);
    XERCES_DOM_ctx here;  // without the folder where the data of this palette's own entries lies
    set_attribute(create_document(&here, "Palette"), "transferable",
                  ask_attribute(ask_root(window.ctx.get()), "transferable"));
    auto files = PAL__list_transferable_files(&here, entry);
    std::erase_if(files, [](const auto& file) {  // what no copy has put there
        return !PAL__is_relative_name(file.name) || PAL__leaves_folder(file.name);
    });
    const std::string folder = PAL__window_base_folder(&window);
    // The tests go from cheap to dear, as the last one loads a part. A name already listed is
    // skipped, and so is a file the target folder has already. This must come before the transfer,
    // after which the new files would be there too.
    for (const auto& [element, name] : files)
        if (!std::ranges::count(*assemblies, name) && CFI_ask_file_exist(CFI_merge_filespec(folder, name)) &&
            is_assembly(CFI_merge_filespec(cache, name)))
            assemblies->push_back(name);
    return PAL__transfer_files(window.ctx.get(), files, cache, folder);
}

// ---- Copying ----
// Data that travels starts from the new palette. Names of files that stay behind go on starting from where they did.
static void keep_path_root(const Window& window, const PAL__entry_copy_s& copy,
                           const std::vector<PAL__entry_file_s>& travelling) {
    using File = PAL__entry_file_s;
    const std::string folder = PAL__entry_path_root(&window, copy.entry);
    if (folder.empty()) return;
    // With nothing but pictures travelling, or nothing at all, the data stays where it is and the
    // entry must go on saying where that is.
    if (std::ranges::all_of(travelling, PAL__is_picture, &File::element))
        return set_attribute(copy.entry, "pathRoot", folder.c_str());
    remove_attribute(copy.entry, "pathRoot");
    // Without pathRoot a relative name would be looked for in the new palette's folder. So each
    // file that stays behind gets its full name, provided it exists. Elements are compared by
    // address, which works because the travelling list was made from this same copy.
    for (XERCES_DOM_node* element : PAL__list_relative_files(copy.entry)) {
        const std::string file = CFI_merge_filespec(folder, PAL__ask_entry_file(element));
        const bool stays = !std::ranges::count(travelling, element, &File::element);
        if (stays && CFI_ask_file_exist(file) == 0) PAL__set_entry_file(copy.palette.get(), element, file);
    }
}

static bool put_on_clipboard(Window* window, const XERCES_DOM_node* entry) {
    const PAL__entry_copy_s copy = PAL__put_into_new_palette("PAL Clipboard", entry);
    PAL__keep_translation(window, copy.entry);
    if (window->window_type & PAL_is_custom)
        PAL__find_moved_files(copy.palette.get(), copy.entry, PAL__window_base_folder(window));
    // The id names the cache folder, so it has to be set before keep_files and before the text is
    // written. Being new for each copy, it never points to the folder of an earlier one.
    set_attribute(copy.entry, "id", CFI_create_unique_filename().c_str());
    if (!PAL__owner_agrees(&window, PAL_copy_entry, 1, copy.entry)) return false;
    const CFI_turn turn(ask_cache());  // another session may be pasting what was copied before
    const std::string own_folder = ask_attribute(copy.entry, "pathRoot");
    const auto files = PAL__list_transferable_files(window->ctx.get(), copy.entry);
    if (!keep_files(*window, copy, own_folder, files)) return false;
    keep_path_root(*window, copy, files);
    // The text is written last because it must carry the final id, file names and pathRoot.
    if (CLIPBOARD_write_text(write_text(copy.entry)) != 0) return false;
    // Until the new text is on the clipboard, the old one may still be pasted and needs its
    // folder. So the others go only now.
    delete_other_caches(ask_cache_of(copy.entry));
    return true;
}

bool PAL__copy_entry(Window* window, const XERCES_DOM_node* entry) {
    bool done = false;
    // An error raised on the way leaves done false, so refusal, failure and error all end in the
    // same notice.
    ERROR_contain([&] { done = put_on_clipboard(window, entry); });
    if (!done)
        MT_notice(MT_information_notice, nat110("Copy Palette Entry"),
                  {nat110("Copying palette entry to clipboard failed.")});
    return done;
}

// ---- Deleting ----
void PAL__delete_entry(Window* window, XERCES_DOM_node* entry) {
    const std::string id = ask_attribute(entry, "id"), text = write_text(entry);
    // Catching up and asking the owner may both change the palette, so the entry is looked up by
    // its id each time and the captured pointer is set anew. The text tells whether it is still
    // the entry the user meant.
    const auto is_still_there = [&] {
        entry = PAL_ask_entry(window->ctx.get(), id.c_str());
        return entry && write_text(entry) == text;  // else it's another one now
    };
    PAL__catch_up(window);
    if (!is_still_there()) return;
    // The place is noted before the removal, since a node outside the tree no longer knows it.
    XERCES_DOM_node *root = ask_parent(entry), *next = ask_next_sibling(entry);
    // The owner is asked while the entry is out of the tree. It is only unlinked, not destroyed,
    // and is put back below whatever the answer.
    remove_node(window->ctx.get(), entry);
    const bool agreed = PAL__owner_agrees(&window, PAL_delete_entry, 1, entry);
    // The owner may have closed the window, which sets the pointer to null. The entry belonged to
    // that window's palette and must not be touched either.
    if (!window) return;
    if (next)
        insert_before(next, entry);
    else
        append_child(root, entry);
    if (!agreed || !window->thumbnail_list) return;

    PAL__change_palette(window, [&] {  // only now: the owner may take his time
        if (!is_still_there()) return false;
        remove_node(window->ctx.get(), entry);
        return (window->window_type & PAL_may_refresh) != 0;
    });
    PAL__show_entries_again(window);
}

// ---- Pasting ----
PAL__entry_copy_s PAL__read_clipboard() {
    constexpr std::size_t too_short = 53;
    PAL__entry_copy_s read{std::make_unique<XERCES_DOM_ctx>()};
    const std::string text = CLIPBOARD_get_text();
    // 53 characters or fewer are turned away without parsing; 54 are tried.
    if (text.size() <= too_short || parse_text(read.palette.get(), text)) return read;
    XERCES_DOM_node* entry = ask_root(read.palette.get());
    const bool is_entry = std::string_view(ask_name(entry)) == "PaletteEntry" &&
                          *ask_attribute(PAL_ask_entry_presentation(entry), "name") && !PAL__class_of(entry).empty();
    // The entry lies in the document that read.palette owns, so it is valid only as long as that
    // is kept. In all other cases it stays null, which is how callers learn that something else is
    // on the clipboard.
    if (is_entry) read.entry = entry;
    return read;
}

static bool complete(const Window& window, XERCES_DOM_node* entry, const std::string& cache,
                     std::vector<std::string>* assemblies) {
    std::string folder = ask_attribute(entry, "pathRoot");
    // There is a folder only if files travelled. Otherwise the entry keeps the pathRoot it came
    // with.
    if (CFI_ask_directory_exist(cache) == 0) {
        const std::string ours = PAL__window_base_folder(&window);
        const CFI_turn turn = CFI_take_turn_at_naming(ours);
        if (!fetch_files(window, entry, cache, assemblies)) return false;
        if (folder.empty()) folder = ours;  // its data came along
    }
    remove_attribute(entry, "pathRoot");  // unless it is needed
    // An entry that was copied with its data has no pathRoot, so folder is now this window's. If
    // the palette would look there anyway, the attribute is left out; it is written only for a
    // place that differs.
    if (!folder.empty() && folder != PAL__ask_data_folder(&window, entry))
        set_attribute(entry, "pathRoot", folder.c_str());
    return true;
}

void PAL__paste_entry(Window* window) {
    // The turn is taken before the clipboard is read, or the folder could vanish between reading
    // the id and fetching the files. It is optional so that it can be given back early.
    std::optional<CFI_turn> turn(std::in_place, ask_cache());  // the next copy deletes the files of this one
    const PAL__entry_copy_s copied = PAL__read_clipboard();
    if (!copied.entry || !window->ctx || !window->thumbnail_list) return;
    PAL__catch_up(window);
    XERCES_DOM_ctx* palette = window->ctx.get();
    XERCES_DOM_node* entry = import_node(palette, copied.entry);
    set_attribute(entry, "id", PAL__next_unique_entry_id(palette).c_str());
    append_child(ask_root(palette), entry);

    bool done = false;
    std::vector<std::string> assemblies;
    // The cache goes by the id in copied.entry. The imported node has had a new one since, and
    // would lead to no folder.
    ERROR_contain([&] { done = complete(*window, entry, ask_cache_of(copied.entry), &assemblies); });
    // The files are fetched, so other sessions needn't wait while the owner is asked or a notice
    // stands open.
    turn.reset();
    if (done && PAL__owner_agrees(&window, PAL_insert_entry, 1, entry)) {
        PAL__keep_new_entry(window, entry);
        return tell_of_components(assemblies);
    }
    // Without a window its palette is gone too, and the pointer taken above leads nowhere.
    if (window) remove_node(palette, entry);
    MT_notice(MT_information_notice, nat110("Paste Palette Entry"), {nat110("Pasting palette entry failed.")});
}
