#include "src/palettes/entry_copy.h"

#include <string_view>
#include <vector>

#include "corebase/text.h"
#include "qdutilsint/palettes/palette_file.h"
#include "src/palettes/file_names.h"
#include "src/palettes/loading.h"
#include "src/palettes/module.h"
#include "src/palettes/texts.h"

using namespace pvtbl_qdxml;
using Window = PAL__window_info_s;

std::string PAL__entry_path_root(const Window* window, const XERCES_DOM_node* entry) {
    if (const std::string root = ask_attribute(entry, "pathRoot"); !root.empty() || !window->base_folder_cb)
        return root;
    const auto parts = PAL__split_dynamic_address(window->url);
    return PAL__take(window->base_folder_cb(parts ? parts->page.c_str() : window->url.c_str()));
}

// ---- File names ----
static bool says(const XERCES_DOM_node* node, std::string_view answer) {
    return QDS::UString(ask_attribute(node, "transferable")).equal_i(answer);
}

// Of an element that names a file.
static std::string ask_file(const XERCES_DOM_node* element) {
    const bool is_name = std::string_view(ask_name(element)) == "Filename";
    return is_name ? PAL__take(PAL_ask_node_text(element)) : ask_attribute(element, "location");
}
static void set_file(XERCES_DOM_ctx* palette, XERCES_DOM_node* element, const std::string& file) {
    if (std::string_view(ask_name(element)) == "Filename")
        PAL_set_node_text(palette, element, file.c_str());
    else
        set_attribute(element, "location", file.c_str());
}

// Which names are made full. Palettes from outside may be nested deeply: no recursion.
static void resolve_files(const PAL__entry_copy_s& copy, bool all, bool has_root, const std::string& folder) {
    struct Element {
        XERCES_DOM_node* node;
        bool all;  // what holds where it doesn't say itself
    };
    std::vector<Element> open{{copy.entry, all}};
    while (!open.empty()) {
        auto [node, inherited] = open.back();
        open.pop_back();
        const bool all_yes = says(node, "all_yes"), all_no = says(node, "all_no"), yes = says(node, "yes");
        if (all_yes || all_no) inherited = all_yes;
        const bool is_meant = yes || (inherited && !says(node, "no"));
        const std::string file = is_meant && (yes || !has_root) ? ask_file(node) : "";
        if (!file.empty() && !folder.empty() && PAL__is_relative_name(file))
            set_file(copy.palette.get(), node, PAL__resolve_relative_name(folder, file));
        for (XERCES_DOM_node* child = ask_first_child(node); child; child = ask_next_sibling(child))
            if (ask_type(child) == element) open.push_back({child, inherited});
    }
}

// ---- The copy ----
PAL__entry_copy_s PAL__copy_entry_to_temp(const Window* window, const XERCES_DOM_node* entry) {
    PAL__entry_copy_s copy{std::make_unique<XERCES_DOM_ctx>()};
    XERCES_DOM_node* root = create_document(copy.palette.get(), "Palette");
    XERCES_DOM_node* presentation = create_element(copy.palette.get(), "Presentation");
    set_attribute(presentation, "name", "PAL Temp");
    append_child(root, presentation);
    copy.entry = import_node(copy.palette.get(), entry);
    bool translate = false;
    if (window->translate && !ask_attribute(copy.entry, "translate", &translate))
        set_attribute(copy.entry, "translate", true);
    append_child(root, copy.entry);

    const XERCES_DOM_node* palette = ask_root(window->ctx.get());
    const bool all = says(palette, "all_yes");
    const std::string path_root = ask_attribute(palette, "pathRoot");
    if (!*ask_attribute(entry, "transferable")) set_attribute(copy.entry, "transferable", all ? "all_yes" : "all_no");
    if (!*ask_attribute(entry, "pathRoot") && !path_root.empty())
        set_attribute(copy.entry, "pathRoot", path_root.c_str());
    resolve_files(copy, all, !path_root.empty(), PAL__window_base_folder(window));
    return copy;
}
