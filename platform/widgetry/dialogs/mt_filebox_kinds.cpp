/*
 * Answers what a file box of a given kind offers and where it starts. The filters and the purpose
 * follow from the kind alone. The directory, file and file type last set are kept in one map,
 * shared by the whole program and held only in memory. The setters write an entry there and the
 * getters read it back, so each kind of box has its own.
 */
#include <map>

#include "corebase/cfi.h"
#include "corebase/cfi_directory.h"
#include "widgetry/dialogs/mt_filebox.h"

std::vector<MT_fsb_filter_s> MT_fsb_ask_filters(int kind) {
    const MT_fsb_filter_s all{"All Files", {}}, part{"Part", {CFI_part}}, iges{"IGES", {CFI_iges}},
        step_203{"STEP AP203", {CFI_step_203}}, step_214{"STEP AP214", {CFI_step_214}}, dxf{"DXF", {CFI_dxf}},
        dwg{"DWG", {CFI_dwg}}, any_iges{"IGES", {CFI_iges, CFI_iges_long}},
        any_step{"STEP", {CFI_step_203, CFI_step_214}};
    const auto named = [](int type) { return MT_fsb_filter_s{CFI_ask_descriptive_name(type), {type}}; };
    // Reading takes related types together, so one filter covers both STEP protocols and one
    // covers both IGES types. Writing keeps them apart: each of its filters stands for exactly one
    // type.
    const std::vector reading{part, any_step, any_iges, dxf, dwg, all},
        components{
            part, any_step, any_iges, named(CFI_catia_v4_model), named(CFI_catia_v5_part), named(CFI_catia_v5_product),
            all},
        writing{part, step_203, step_214, iges, dxf, dwg};
    const std::map<int, std::vector<MT_fsb_filter_s>> kinds{{BUI_import_part_box, reading},
                                                            {BUI_open_box, reading},
                                                            {BUI_open_component_box, components},
                                                            {BUI_choose_component_box, components},
                                                            {BUI_save_box, writing},
                                                            {BUI_save_part_box, writing},
                                                            {BUI_save_assembly_box, writing},
                                                            {BUI_save_encrypted_box, {part}},
                                                            {BUI_new_part_box, {part}},
                                                            {BUI_export_expressions_box, {named(CFI_expressions)}},
                                                            {BUI_import_expressions_box, {named(CFI_expressions), all}},
                                                            {BUI_part_box, {part}},
                                                            {BUI_iges_box, {any_iges}},
                                                            {BUI_step_box, {any_step}},
                                                            {BUI_dxf_box, {dxf}},
                                                            {BUI_dwg_box, {dwg}},
                                                            {BUI_dxf_or_dwg_box, {dxf, dwg}}};
    // at would throw for a kind that isn't in the table, so contains is asked first. Such a kind
    // gets the single filter for all files.
    return kinds.contains(kind) ? kinds.at(kind) : std::vector{all};
}

MT_filebox_purpose_e MT_fsb_ask_purpose(int kind) {
    return kind == BUI_export_expressions_box ? MT_for_writing : MT_for_reading;
}

namespace {
struct Remembered {
    std::string directory, file;
    int file_type = 0;
};
std::map<int, Remembered> remembered;  // by kind
}  // namespace

std::string bui_Util_GetDFRFilterPath(int kind) {
    // For a kind not seen before, the index adds an entry with empty names and file type 0. The
    // reference stays good, as a map doesn't move its elements.
    const std::string& directory = remembered[kind].directory;
    // 0 means that the directory exists. It is asked again here because the directory may have
    // gone since it was set; the default then takes its place.
    const bool is_there = !directory.empty() && CFI_ask_directory_exist(directory) == 0;
    return CFI_append_delimiter(is_there ? directory : CFI_get_default_directory());
}
void bui_Util_SetDFRFilterPath(int kind, const std::string& directory) {
    // A directory that doesn't exist is passed over in silence, and the former one stays.
    if (CFI_ask_directory_exist(directory) == 0) remembered[kind].directory = CFI_make_full(directory);
}
std::string bui_Util_GetDFRPath(int kind) { return remembered[kind].file; }
void bui_Util_SetDFRPath(int kind, const std::string& file) { remembered[kind].file = file; }
int bui_Util_GetDFRFilter(int kind) { return remembered[kind].file_type; }
void bui_Util_SetDFRFilter(int kind, int file_type) { remembered[kind].file_type = file_type; }
