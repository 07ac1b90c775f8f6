#include "scriptrec/part.h"

#include <algorithm>

#include "groupwork/load_options.h"
#include "modelstore/part_close.h"
#include "modelstore/part_container.h"
#include "modelstore/part_enter.h"
#include "occtree/occ.h"
#include "scriptrec/component_assembly.h"
#include "undoledger/undo.h"

using QDS::Part::SaveFailure;

std::vector<tag_t> JA_PART_ask_parts_to_close(tag_t part) {
    std::vector<tag_t> parts = PART_ask_parts_to_close(part);
    const auto stays = [&](tag_t assembly) { return !std::ranges::count(parts, assembly); };
    if (std::ranges::any_of(OCC_ask_parents_of_part(part), stays)) parts.clear();
    return parts;
}

static int close_part(tag_t part) {
    UNDO_change change("Close");
    if (JA_PART_ask_parts_to_close(part).empty())
        PART_leave(part);
    else
        PART_let_close([part] { PART_close_with_components(part); });
    change.keep();
    return 0;
}

std::vector<tag_t> JA_PART_ask_parts_to_save(tag_t part, bool children, bool close) {
    std::vector<tag_t> parts = children ? OCC_ask_parts_in_assembly(part) : std::vector{part};
    if (close)
        std::ranges::copy_if(JA_PART_ask_parts_to_close(part), back_inserter(parts),
                             [&](tag_t closing) { return !std::ranges::count(parts, closing); });
    return parts;
}

// A turned view alone gives nobody a new version of the part, unless the user saves this very one.
static void want_views_saved(tag_t part) {
    if (!PART_file_state(part).lacking.empty()) PART_note_lacking(part, part, true);
}

static int save(tag_t part, bool children, bool close, SaveFailure* outcome) {
    want_views_saved(part);
    *outcome = PART_save_modified(JA_PART_ask_parts_to_save(part, children, close), outcome->left_out);
    return close && outcome->failed.empty() ? close_part(part) : 0;
}

static int save_as(tag_t part, const std::string& file, SaveFailure* outcome) {
    *outcome = {};
    if (const int error = PART_save_as(part, file); error || PART_is_foreign_file_type(file)) return error;
    std::vector<tag_t> components = OCC_ask_parts_in_assembly(part);
    std::erase_if(components, [](tag_t component) { return !PART_is_new(component); });
    *outcome = PART_save_modified(components);
    return 0;
}

static int save_all(bool* any_saved, SaveFailure* outcome) {
    *outcome = PART_save_modified(PART_ask_parts_to_save(), outcome->left_out);
    *any_saved = !outcome->saved.empty();
    return 0;
}

static int set_display(tag_t part) {
    CONTEXT_set_root_part(part);
    return 0;
}

static int set_work(tag_t part) {
    CONTEXT_set_work_part(part);
    return 0;
}

static int set_work_component(tag_t component) {
    const bool is_there = OCC_is_part_of_part_occ_loaded(component) && !OCC_is_part_occ_or_parent_suppressed(component);
    if (component && !is_there) return ASSY_component_not_visible;
    CONTEXT_set_work_occ(component);
    return 0;
}

static int save_design_element(tag_t component, bool close, SaveFailure* outcome) {
    const tag_t source = OCC_ask_prototype_of_occ(component);
    std::vector parts{source, CONTEXT_ask_root_part()};
    std::erase_if(parts, [](tag_t part) { return PART_ask_read_only(part) && !PART_ask_modified(part); });
    *outcome = PART_save_modified(parts);
    return close && outcome->failed.empty() ? close_part(source) : 0;
}

static int load_fully(tag_t part, KQ_PART_load_status_s* status) {
    return PART_load(PART_ask_filename_of_part(part), nullptr, status);
}

static int set_structure_only(bool on) {
    ASSY_ask_load_options().components = !on;
    if (on) ASSY_loading().filter = ASSY_no_load_filter;
    return 0;
}

static int set_load_option(int option) {
    ASSY_set_load_option(option);
    return 0;
}

int JA_LOAD_OPTIONS_ask_load_option() { return ASSY_ask_load_option(); }

namespace OrvaneOpen {

const BasePartClass BasePart{{"OrvaneOpen.BasePart.Save", save},
                             {"OrvaneOpen.BasePart.SaveAs", save_as},
                             {"OrvaneOpen.BasePart.Close", close_part},
                             {"OrvaneOpen.BasePart.LoadFully", load_fully}};
const PartCollectionClass PartCollection{{"OrvaneOpen.PartCollection.OpenBase", PART_load},
                                         {"OrvaneOpen.PartCollection.OpenDisplay", BASE_open_part},
                                         {"OrvaneOpen.PartCollection.SaveAll", save_all},
                                         {"OrvaneOpen.PartCollection.SetDisplay", set_display},
                                         {"OrvaneOpen.PartCollection.SetWork", set_work},
                                         {"OrvaneOpen.PartCollection.SetWorkComponent", set_work_component}};
const LoadOptionsClass LoadOptions{{"OrvaneOpen.LoadOptions.SetLoadStructureOnly", set_structure_only},
                                   {"OrvaneOpen.LoadOptions.SetLoadOption", set_load_option}};
const CollaborativeContentManagerClass CollaborativeContentManager{
    {"OrvaneOpen.CollaborativeContentManager.SaveDesignElement", save_design_element}};

}  // namespace OrvaneOpen
