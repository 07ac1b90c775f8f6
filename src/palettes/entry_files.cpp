/*
 * Finds the files that an entry names, decides which of them travel with it and copies those into
 * another folder. A name is either the text of a Filename element or the location attribute of
 * another one, and one pair of functions reads and writes both kinds. PAL__transfer_files works on
 * the list from PAL__list_transferable_files and changes names through its element pointers, so
 * the entry's nodes must live until then. Files named in full that have disappeared are looked for
 * below the palette's folder.
 */
#include "src/palettes/entry_files.h"

#include <algorithm>
#include <string_view>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/text.h"
#include "qdutilsint/palettes/palette_file.h"
#include "src/palettes/file_names.h"
#include "src/palettes/texts.h"

using namespace pvtbl_qdxml;

// ---- Which ones ----
static bool says(const XERCES_DOM_node* node, std::string_view answer) {
    return QDS::UString(ask_attribute(node, "transferable")).equal_i(answer);
}
static bool is_filename(const XERCES_DOM_node* element) { return std::string_view(ask_name(element)) == "Filename"; }

std::string PAL__ask_entry_file(const XERCES_DOM_node* element) {
    return is_filename(element) ? PAL__take(PAL_ask_node_text(element)) : ask_attribute(element, "location");
}
// Judged by the parent alone, so only a direct child of Presentation is a picture.
bool PAL__is_picture(const XERCES_DOM_node* element) {
    return std::string_view(ask_name(ask_parent(element))) == "Presentation";
}
const std::string& PAL__ask_start_of_name(const XERCES_DOM_node* element, const std::string& own_folder,
                                          const std::string& palette_folder) {
    // Answers a reference to one of its arguments, so the strings passed must outlive the result;
    // don't pass temporaries.
    return own_folder.empty() || PAL__is_picture(element) ? palette_folder : own_folder;
}
void PAL__set_entry_file(XERCES_DOM_ctx* palette, XERCES_DOM_node* element, const std::string& name) {
    if (is_filename(element))
        PAL_set_node_text(palette, element, name.c_str());
    else
        set_attribute(element, "location", name.c_str());
}

// The open nodes are kept on a stack, from which the last child is taken first, so the result
// isn't in document order. The top node itself is tested too.
template <class Predicate> static std::vector<XERCES_DOM_node*> list_files(XERCES_DOM_node* top, Predicate is_wanted) {
    std::vector<XERCES_DOM_node*> found, open{top};  // no recursion here either
    while (!open.empty()) {
        XERCES_DOM_node* node = open.back();
        open.pop_back();
        if (const std::string file = PAL__ask_entry_file(node); !file.empty() && is_wanted(file)) found.push_back(node);
        for (XERCES_DOM_node* child = ask_first_child(node); child; child = ask_next_sibling(child))
            if (ask_type(child) == element) open.push_back(child);
    }
    return found;
}
std::vector<XERCES_DOM_node*> PAL__list_relative_files(XERCES_DOM_node* top) {
    return list_files(top, PAL__is_relative_name);
}

std::string PAL__find_moved_file(const std::string& name, const std::string& palette_folder) {
    // Names that need no search come back unchanged, as does one that isn't found.
    // PAL__find_moved_files relies on this: a different answer means that a file was found.
    if (name.empty() || palette_folder.empty() || PAL__is_relative_name(name) || PAL__is_shared_name(name) ||
        CFI_ask_file_exist(name) == 0)
        return name;
    // Cuts leading folders off one by one, so the longest tail that exists wins. For
    // "/old/set/a.prt" and the folder "/new" it tries "/new/old/set/a.prt", "/new/set/a.prt" and
    // "/new/a.prt". A candidate that ends in a slash names a folder and doesn't count.
    for (std::size_t at = name.find_first_of("/\\"); at != std::string::npos; at = name.find_first_of("/\\", at + 1))
        if (std::string file = CFI_append_delimiter(palette_folder) + name.substr(at + 1);
            !file.ends_with('/') && CFI_ask_file_exist(file) == 0)
            return file;
    return name;
}
std::vector<PAL__moved_file_s> PAL__find_moved_files(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry,
                                                     const std::string& palette_folder) {
    const auto is_moved = [&](const std::string& name) { return PAL__find_moved_file(name, palette_folder) != name; };
    std::vector<PAL__moved_file_s> moved;
    for (XERCES_DOM_node* element : list_files(entry, is_moved)) {
        const std::string name = PAL__ask_entry_file(element), found = PAL__find_moved_file(name, palette_folder);
        PAL__set_entry_file(palette, element, found);
        if (!PAL__is_picture(element)) moved.push_back({name, found});
    }
    return moved;
}

std::vector<PAL__entry_file_s> PAL__list_transferable_files(const XERCES_DOM_ctx* palette, XERCES_DOM_node* entry) {
    const XERCES_DOM_node* root = ask_root(palette);
    const bool all = says(root, "all_yes");
    const std::string path_root = ask_attribute(root, "pathRoot");
    // Written before the walk, which then starts from what the entry now says. Values that it
    // already has are kept.
    if (!*ask_attribute(entry, "transferable")) set_attribute(entry, "transferable", all ? "all_yes" : "all_no");
    if (!*ask_attribute(entry, "pathRoot") && !path_root.empty()) set_attribute(entry, "pathRoot", path_root.c_str());

    struct Element {
        XERCES_DOM_node* node;
        bool inherited;  // what holds where it doesn't say itself
    };
    std::vector<PAL__entry_file_s> files;
    std::vector<Element> open{{entry, all}};  // palettes from outside may be nested deeply: no recursion
    while (!open.empty()) {
        auto [node, inherited] = open.back();
        open.pop_back();
        // The sibling is pushed with the value from before this node's own answer, which so holds
        // only for its children. The child goes on top of it, which gives document order. The
        // entry's own siblings are left out, as they are other entries.
        if (XERCES_DOM_node* next = ask_next_sibling(node); next && node != entry) open.push_back({next, inherited});
        // Must follow the push of the sibling, or a text node would cut off the elements behind
        // it.
        if (ask_type(node) != element) continue;
        if (says(node, "all_yes") || says(node, "all_no")) inherited = says(node, "all_yes");
        if (XERCES_DOM_node* child = ask_first_child(node)) open.push_back({child, inherited});

        // "yes" and "no" concern this element alone and outweigh what is inherited, while
        // "all_yes" and "all_no" pass to everything below.
        const bool is_marked = says(node, "yes");
        const std::string file = is_marked || (inherited && !says(node, "no")) ? PAL__ask_entry_file(node) : "";
        // With a pathRoot in the palette, relative names can still be found from there. So "a.prt"
        // stays behind when it only inherits "all_yes", but travels when its element says "yes"; a
        // full name travels in both cases.
        const bool stays = PAL__is_relative_name(file) && !is_marked && !path_root.empty();
        if (!file.empty() && !stays) files.push_back({node, file});
    }
    return files;
}

// ---- Copying ----
bool PAL__leaves_folder(const std::string& relative_name) {
    // The added slashes let one search find ".." at the start, in the middle and at the end, but
    // not within "a..b". Even "a/../b" counts as leaving.
    std::string name = "/" + relative_name + "/";
    std::ranges::replace(name, '\\', '/');
    return name.find("/../") != std::string::npos;
}

static bool have_same_content(const std::string& a, const std::string& b) {
    std::string of_a, of_b;
    return CFI_read_file(a, &of_a) == 0 && CFI_read_file(b, &of_b) == 0 && of_a == of_b;
}
// A number tells it from another file of that name.
static std::string choose_name(const std::string& name, const std::string& folder, const std::string& source) {
    const std::string stem = CFI_remove_extension(name), extension = name.substr(stem.size());
    std::string chosen = name;
    for (int number = 2;; ++number) {
        const std::string present = CFI_merge_filespec(folder, chosen);
        // Stops at a name that is free or whose file has the same content, so a repeated transfer
        // uses the earlier copy again. If another "a.prt" is there, "a_2.prt" is tried, then
        // "a_3.prt". A file that can't be read counts as different.
        if (CFI_ask_file_exist(present) != 0 || have_same_content(present, source)) return chosen;
        chosen = stem + "_" + std::to_string(number) + extension;
    }
}

std::string PAL__transfer_file(const std::string& name, const std::string& from, const std::string& to) {
    const CFI_character_checking unchecked(false);
    const bool is_relative = PAL__is_relative_name(name);
    if (to.empty() || (is_relative && from.empty())) return "";
    const std::string source = is_relative ? PAL__resolve_relative_name(from, name) : name;
    // "sub/a.prt" keeps its subfolder, while a full name or one with ".." is cut to its last part,
    // so that the target lies below the new folder.
    const std::string inside = is_relative && !PAL__leaves_folder(name) ? name : PAL__leaf_name(name);
    if (CFI_ask_file_exist(source) != 0) return "";
    const std::string chosen = choose_name(inside, to, source), target = CFI_merge_filespec(to, chosen);
    // A chosen name that exists already has the right content, so there is nothing to copy.
    if (CFI_ask_file_exist(target) == 0) return chosen;
    const bool is_copied =
        !CFI_create_directory(CFI_split_filespec(target).directory) && !CFI_copy_file(source, target);
    return is_copied ? chosen : "";
}

bool PAL__transfer_files(XERCES_DOM_ctx* palette, const std::vector<PAL__entry_file_s>& files, const std::string& from,
                         const std::string& to) {
    bool are_complete = true;
    for (const auto& [element, name] : files) {
        if (PAL__is_shared_name(name)) continue;
        const std::string moved = PAL__transfer_file(name, from, to);
        if (!moved.empty()) {
            if (moved != name) PAL__set_entry_file(palette, element, moved);
            continue;
        }
        ERROR_lprintf("PAL::TRANSFER - Cannot transfer %s file from %s to %s\n", name.c_str(), from.c_str(),
                      to.c_str());
        // A failure doesn't stop the others, and the element keeps its old name. A missing picture
        // is logged too, but the result stays true.
        are_complete &= PAL__is_picture(element);
    }
    return are_complete;
}
