/*
 * Builds the sorted list of open parts or components that the part menus show, and turns a typed
 * name back into a part. MENU__list_parts gathers tags, filters them and sorts them together with
 * their names, so the two vectors stay parallel; MENU_get_sorted_part_names copies the result into
 * C arrays. A typed name goes through MENU__validate_part_name, which yields a file name, and
 * MENU__resolve_part_name, which takes text, file and list and yields an occurrence with a list
 * index. An entry may be a part or a component, so code that needs the part passes it through
 * MENU__ask_part_of_entry first. The switch lists_components is shared by all lists.
 */
#include "src/menus/part_list.h"

#include <algorithm>
#include <deque>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/sm.h"
#include "groupwork/part_lists.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "qdutilsint/menus/menu_gt.h"
#include "toolshelf/rtenv.h"
#include "undoledger/undo.h"
#include "vaultlink/external_changes.h"
#include "vaultlink/qdmgr.h"
#include "widgetry/dialogs/message.h"

// ---- The list ----
static bool lists_components = false;

void MENU_set_use_part_occs(bool on) {
    // The old value has to be recorded before the assignment, or undo would have nothing but the
    // new one to go back to.
    UNDO_save_bytes(&lists_components, sizeof lists_components);
    lists_components = on;
}

bool MENU__lists_components() { return lists_components; }

// Needs a filter, since it is called without a null test; MENU__list_parts sees to that. The
// filter runs before the check for a loaded part, so it also meets components whose part is not
// loaded.
static std::vector<tag_t> collect_components(MENU_part_filter_t filter, void* data) {
    std::vector<tag_t> components;
    const tag_t root = OCC_ask_root_of_occ_part(CONTEXT_ask_root_part());
    const auto collect = [&](tag_t component) {
        if (component != root && filter(false, component, data) && OCC_is_part_of_part_occ_loaded(component))
            components.push_back(component);
        // The answer is the same for a kept and a rejected component, so the filter has no say in
        // how the walk goes on.
        return true;
    };
    OCC_apply_to_part_occ_tree(root, collect, OCC_with_suppressed);
    return components;
}

// A null filter lets every part through, but design elements and design subsets are dropped either
// way.
static std::vector<tag_t> collect_parts(MENU_part_filter_t filter, void* data) {
    std::vector<tag_t> parts = PART_ask_parts();
    std::erase_if(parts, [&](tag_t part) {
        const ASSY_object_type_e type = ASSY_object_type(part);
        return (filter && !filter(false, part, data)) || type == ASSY_design_element || type == ASSY_design_subset;
    });
    return parts;
}

MENU_part_list_s MENU__list_parts(MENU_part_filter_t filter, void* data, bool use_part_occs) {
    MENU_part_list_s list;
    // Components need both a filter and a request, from the caller or from the session switch.
    // Without a filter the list holds parts even while the switch is on.
    list.tags =
        filter && (use_part_occs || lists_components) ? collect_components(filter, data) : collect_parts(filter, data);
    // Sorting reorders the tags in place and returns the names in that same order, so names[i]
    // belongs to tags[i]. Reordering one vector alone would break every lookup by index.
    list.names = ASSY_sort_parts_by_name(&list.tags, PART_ask_part_desc_style() == PART_style_with_extension);
    return list;
}

tag_t MENU__ask_part_of_entry(tag_t entry) {
    return OCC_is_part_occurrence(entry) ? OCC_ask_part_of_part_occ_tol(entry) : entry;
}

std::vector<std::string> MENU__label_entries(const MENU_part_list_s& list) {
    return ASSY_label_parts(list.tags, list.names);
}

static void write_status(tag_t part, char** user, char** status) {
    const auto write = [&](const char* what, const std::string& who) {
        *status = SM_string_copy(what);
        *user = SM_string_copy(who.c_str());
    };
    const auto& changes = QDS::DataManagement::Application::ExternalChangesService::QueryPart(part);
    if (!changes.out_of_date) return write("Modified in Session", QDMGR_ask_user_id());
    // The first kind that applies wins: a part with both a newer revision and newer structure
    // reads "Newer Revision". If none of them applies, both outputs become null.
    if (changes.newer_revision) return write("Newer Revision", *changes.newer_revision);
    if (changes.newer_version) return write("Newer Version", *changes.newer_version);
    if (changes.newer_structure) return write("Newer Structure", *changes.newer_structure);
    *user = *status = nullptr;
}

// Returns the count. With a count of 0 no output is written, and users and statuses are written
// only if with_status is set and the data management is active, so a caller must set the pointers
// itself beforehand if it looks at them regardless. The strings are copies that outlive the local
// list.
int MENU_get_sorted_part_names(MENU_part_filter_t filter, void* filter_data, char*** names, tag_t** tags, char*** users,
                               char*** statuses, bool with_status, bool use_part_occs) {
    const MENU_part_list_s list = MENU__list_parts(filter, filter_data, use_part_occs);
    const int count = static_cast<int>(list.tags.size());
    if (!count) return 0;
    *names = SM_alloc_array<char*>(count);
    *tags = SM_alloc_array<tag_t>(count);
    for (int i = 0; i < count; ++i) {
        (*names)[i] = SM_string_copy(list.names[i].c_str());
        (*tags)[i] = list.tags[i];
    }
    if (!with_status || !RTENV_ask_qdmanager_active()) return count;
    *users = SM_alloc_array<char*>(count);
    *statuses = SM_alloc_array<char*>(count);
    // Entries may be components, whereas the status is asked of a part, hence the conversion.
    for (int i = 0; i < count; ++i) write_status(MENU__ask_part_of_entry(list.tags[i]), *users + i, *statuses + i);
    return count;
}

// Passing false does not rule out components: the switch set by MENU_set_use_part_occs still
// applies.
int MENU_get_sorted_part_names(MENU_part_filter_t filter, void* filter_data, char*** names, tag_t** tags, char*** users,
                               char*** statuses, bool with_status) {
    return MENU_get_sorted_part_names(filter, filter_data, names, tags, users, statuses, with_status, false);
}

// ---- Occurrences ----
static bool is_in_displayed_part(tag_t part) {
    // Without a displayed part nothing counts as inside it, and the callers go on to look
    // elsewhere.
    return CONTEXT_ask_root_part() && OCC_is_descendant(part, CONTEXT_ask_root_part());
}

// Only the part behind the entry matters here, not which component was listed. The displayed part
// itself, and a part outside its assembly, give the root occurrence of that part.
tag_t MENU_get_occ_from_list_entry(int index, tag_t* tags) {
    const tag_t part = MENU__ask_part_of_entry(tags[index]), displayed = CONTEXT_ask_root_part();
    if (part == displayed || !is_in_displayed_part(part)) return OCC_ask_root_of_occ_part(part);
    tag_t makeshift = NULL_TAG;
    // Goes through the assembly level by level, so a usable occurrence nearer the root is found
    // before a deeper one. The front is popped only after its children have been queued.
    for (std::deque waiting{OCC_ask_root_of_occ_part(displayed)}; !waiting.empty(); waiting.pop_front())
        for (const tag_t component : OCC_ask_children_of_part_occ(waiting.front(), OCC_with_suppressed)) {
            // Queued before the test for the part, because the continue below would otherwise keep
            // the walk out of every subassembly that is not itself a match.
            waiting.push_back(component);
            if (OCC_ask_part_of_part_occ_tol(component) != part) continue;
            if (!OCC_is_part_occ_or_parent_suppressed(component) &&
                !TAG_ask<QDS::OCC_part_occurrence>(component)->IsTemporary())
                return component;
            // A suppressed or temporary occurrence is kept in case nothing better turns up. Later
            // ones overwrite it: with suppressed matches at levels 1 and 3 and no usable one, the
            // one at level 3 is returned.
            makeshift = component;
        }
    return makeshift ? makeshift : OCC_ask_root_of_occ_part(part);
}

static tag_t first_occurrence(tag_t part, tag_t assembly) {
    const std::vector<tag_t> occurrences = OCC_ask_occs_of_part_in_assy(part, assembly);
    return occurrences.empty() ? NULL_TAG : occurrences.front();
}

static tag_t occurrence_elsewhere(tag_t part) {  // its own root, or its place in any open assembly
    if (const tag_t root = OCC_ask_root_of_occ_part(part)) return root;
    // Only the first parent is searched; a part with neither a root nor a parent gives null.
    const std::vector<tag_t> parents = OCC_ask_parents_of_part(part);
    return parents.empty() ? NULL_TAG : first_occurrence(part, parents.front());
}

// ---- Typed names ----
// A number alone stands for the last of its open revisions. A part file beside the vault is "bracket" in the list, and
// "bracket.prt" once it is picked.
static tag_t find_managed_part(const std::string& typed) {
    if (!RTENV_ask_qdmanager_active()) return NULL_TAG;
    const std::string text = PART_strip_suffix(typed);
    std::vector<tag_t> revisions;
    for (const tag_t part : collect_parts(nullptr, nullptr)) {
        const std::string name = PART_name_for_display(PART_simple_name, part);
        if (name == text) return part;
        // The slash keeps longer numbers out: "0042" collects "0042/A" and "0042/B" but not
        // "00421/A". An exact name returns at once, whatever has been collected so far.
        if (name.starts_with(text + "/")) revisions.push_back(part);
    }
    ASSY_sort_parts_by_name(&revisions, false);
    return revisions.empty() ? NULL_TAG : revisions.back();
}

// Simulation, FEM, assembly FEM and foreign files keep their own type; anything else, an
// unrecognised type included, is treated as CFI_part.
static int ask_type_to_use(const std::string& file) {
    const int type = CFI_get_file_type(file);
    const bool is_of_a_part = type == CFI_simulation_part || type == CFI_fem_part || type == CFI_assembly_fem_part;
    return is_of_a_part || PART_is_foreign_file_type(file) ? type : CFI_part;
}

static bool may_be_opened_unmanaged(const std::string& file) {
    const int type = CFI_get_file_type(file);
    if (!QDMGR_get_native_mode() || QDMGR_is_managed_file_name_string(file) || type == CFI_part ||
        type == CFI_lightweight_part)
        return true;
    const QDS::UString title =
        QDS::System::L10N::Localize("menu_select_part", "OpenUnmanagedPartErrorTitle", "Open Unmanaged Part",
                                    "Assemblies->Add Component->Open Unmanaged Part");
    mtErrorDialog(title.to_locale(), {nat110(ERROR_decode(PART_unmanaged_type).c_str())});
    return false;
}

static bool is_sound_file_name(const std::string& file, bool report) {
    std::string full;
    int error = PART_create_full_filename(file, &full);
    // The longest name accepted is one character shorter than MENU_file_name_size, which leaves
    // room for the terminating null in a buffer of that size. Being too long replaces any earlier
    // error.
    if (full.size() >= MENU_file_name_size) error = CFI_bad_name;
    if (error && report)
        mtErrorDialog("Error", {error == CFI_bad_name ? nat110("No part can have that name.") : ERROR_decode(error)});
    return !error;
}

constexpr const char* only_loaded = "Only loaded parts may be chosen";

// The file type is set before the first return, so it is valid even on failure. The file is left
// alone for an empty text or a single space, and otherwise is written before the checks, so having
// a file does not mean that the name passed.
bool MENU__validate_part_name(const std::string& text, std::string* file, bool report, int* file_type) {
    if (file_type) *file_type = CFI_part;
    if (text.empty() || text == " ") return false;
    const tag_t managed = find_managed_part(text);
    const std::string found = managed ? PART_ask_filename_of_part(managed) : PART_filename_of_display_name(text);
    if (file) *file = found;
    // With the data management active and not in native mode, only an open part will do, and the
    // type stays CFI_part. The file checks further down serve the other cases.
    if (RTENV_ask_qdmanager_active() && !QDMGR_get_native_mode()) {
        const bool is_open = managed && !found.empty() && found != text;
        if (!is_open && report) mtMessage("Select Part", {only_loaded});
        return is_open;
    }
    if (!may_be_opened_unmanaged(found)) return false;
    if (file_type) *file_type = ask_type_to_use(found);
    return is_sound_file_name(found, report);
}

// ---- What a name means ----
std::vector<tag_t> MENU__find_parts_called(const MENU_part_list_s& list, const std::string& text) {
    const bool has_folder = PART_get_leaf(text) != text;
    // A text with a folder is resolved to one open part and compared by tag; one without a folder
    // matches by leaf name, and so may find parts in several folders.
    const tag_t there = has_folder ? PART_ask_part_of_filename(PART_resolve_file_spec(text)) : NULL_TAG;
    const auto is_called = [&](tag_t part, const std::string& name) {
        // The display name of a managed part, "0042/A", has no folder to leave out.
        if (QDMGR_is_managed_file_name_string(PART_ask_filename_of_part(part))) return name == text;
        return has_folder ? part == there : PART_compare_leaf(name, text) == 0;
    };
    std::vector<tag_t> parts;
    // A list of components can hold the same part many times. Three components of one bolt must
    // give one namesake, or the name would seem ambiguous.
    for (std::size_t i = 0; i < list.tags.size(); ++i)
        if (const tag_t part = MENU__ask_part_of_entry(list.tags[i]);
            is_called(part, list.names[i]) && !std::ranges::count(parts, part))
            parts.push_back(part);
    return parts;
}

// Who has selected one means that one. Else it is the displayed part, or the only one in its assembly.
static tag_t choose_namesake(std::vector<tag_t> parts, tag_t selected_part) {
    for (const tag_t first : {selected_part, CONTEXT_ask_root_part()})
        if (std::ranges::count(parts, first)) return first;
    // Two or more namesakes inside the displayed assembly give null, which the caller reports as
    // no match; with none inside, PART_choose_namesake decides.
    const auto in_assembly = std::ranges::count_if(parts, is_in_displayed_part);
    if (in_assembly == 0) return PART_choose_namesake(std::move(parts), CONTEXT_ask_root_part());
    return in_assembly == 1 ? *std::ranges::find_if(parts, is_in_displayed_part) : NULL_TAG;
}

static void tell_why_none(const std::string& text) {
    // Searches all open parts without a filter, not the list of the dialog, to tell a name that is
    // not loaded from one that is open but was not chosen.
    const std::vector<tag_t> open = MENU__find_parts_called(MENU__list_parts(nullptr, nullptr), text);
    mtMessage("Select Part",
              {open.empty() ? only_loaded
                            : PART_explain_namesakes(text, PART_tidy_path(PART_ask_filename_of_part(open.front())))});
}

MENU_match_s MENU__resolve_part_name(const std::string& text, const std::string& file, bool report,
                                     const MENU_part_list_s& list, tag_t preferred) {
    if (text.empty()) return {};
    const tag_t displayed = CONTEXT_ask_root_part();
    const std::vector<tag_t> namesakes = MENU__find_parts_called(list, text);
    // The file counts only if the list has no part of that name, so a listed part goes before
    // whatever the file would lead to.
    const tag_t part = namesakes.empty() ? PART_ask_part_of_filename(PART_resolve_file_spec(file))
                                         : choose_namesake(namesakes, OCC_ask_part_of_part_occ_tol(preferred));
    if (!part) {
        if (report) tell_why_none(text);
        return {};
    }
    // Has to come before the search, since the displayed part may be in the list as well and would
    // then get an ordinary index.
    if (part == displayed) return {NULL_TAG, MENU_is_displayed_part};
    const auto entry = std::ranges::find(list.tags, part, MENU__ask_part_of_entry);
    const int index = entry == list.tags.end() ? MENU_is_unlisted_part : static_cast<int>(entry - list.tags.begin());
    // The index is tested first because entry is the end iterator for an unlisted part and must
    // not be dereferenced.
    if (!is_in_displayed_part(part)) return {occurrence_elsewhere(index < 0 ? part : *entry), index};
    const tag_t first = first_occurrence(part, displayed);
    // For a part listed at 4, the index is 4 if no occurrence is preferred or the preferred one is
    // the first. If the second occurrence is preferred, the result is the first occurrence with
    // MENU_is_unlisted_part.
    return {first, !preferred || first == preferred ? index : MENU_is_unlisted_part};
}
