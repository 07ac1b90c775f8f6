/*
 * Copies an entry into a palette document of its own, so that it can be used outside of its
 * window. The node is imported first, and file names are completed in the copy only, so the
 * window's entry stays as it was. The document owns the copied node, so the two are handed on
 * together.
 */
#include "src/palettes/entry_copy.h"

#include "src/palettes/file_names.h"
#include "src/palettes/loading.h"
#include "src/palettes/module.h"
#include "src/palettes/texts.h"

using namespace pvtbl_qdxml;
using Window = PAL__window_info_s;

std::string PAL__entry_path_root(const Window* window, const XERCES_DOM_node* entry) {
    if (const std::string root = ask_attribute(entry, "pathRoot"); !root.empty() || !window->base_folder_cb)
        return root;
    // For a dynamic address the callback is given only its page, otherwise the whole address.
    const auto parts = PAL__split_dynamic_address(window->url);
    return PAL__take(window->base_folder_cb(parts ? parts->page.c_str() : window->url.c_str()));
}

std::string PAL__ask_data_folder(const Window* window, const XERCES_DOM_node* entry) {
    const std::string of_palette = ask_attribute(ask_root(window->ctx.get()), "pathRoot");
    // The entry's own pathRoot wins, then the palette's, and the window's callback is asked last.
    // An entry without one in a palette with "D:/parts" gets "D:/parts".
    return *ask_attribute(entry, "pathRoot") || of_palette.empty() ? PAL__entry_path_root(window, entry) : of_palette;
}

PAL__entry_copy_s PAL__put_into_new_palette(const char* name, const XERCES_DOM_node* entry) {
    PAL__entry_copy_s copy{std::make_unique<XERCES_DOM_ctx>()};
    XERCES_DOM_node* root = create_document(copy.palette.get(), "Palette");
    XERCES_DOM_node* presentation = create_element(copy.palette.get(), "Presentation");
    set_attribute(presentation, "name", name);
    append_child(root, presentation);
    copy.entry = import_node(copy.palette.get(), entry);
    append_child(root, copy.entry);
    return copy;
}

void PAL__keep_translation(const Window* window, XERCES_DOM_node* copy) {
    bool translate = false;
    // Only a missing attribute is added; what the entry says itself stays.
    if (window->translate && !ask_attribute(copy, "translate", &translate)) set_attribute(copy, "translate", true);
}

PAL__entry_copy_s PAL__copy_entry_to_temp(const Window* window, const XERCES_DOM_node* entry) {
    PAL__entry_copy_s copy = PAL__put_into_new_palette("PAL Temp", entry);
    PAL__keep_translation(window, copy.entry);
    // Read from the entry and not from the copy, since PAL__list_transferable_files writes the
    // palette's pathRoot into a copy that has none.
    const std::string own_root = ask_attribute(entry, "pathRoot"), base = PAL__window_base_folder(window);
    for (const auto& [element, file] : PAL__list_transferable_files(window->ctx.get(), copy.entry)) {
        const std::string& folder = PAL__ask_start_of_name(element, own_root, base);
        if (!folder.empty() && PAL__is_relative_name(file))
            PAL__set_entry_file(copy.palette.get(), element, PAL__resolve_relative_name(folder, file));
    }
    // Comes after the loop, because the search for moved files passes over relative names.
    if (window->window_type & PAL_is_custom) copy.moved = PAL__find_moved_files(copy.palette.get(), copy.entry, base);
    return copy;
}
