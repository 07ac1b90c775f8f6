#include "qdutilsint/services/tutorial_parts.h"

#include <algorithm>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/scope.h"
#include "corebase/sm.h"
#include "scriptrec/part.h"
#include "toolshelf/ap.h"
#include "vaultlink/qdmgr.h"

namespace {
struct Prefix {
    std::string_view text;
    bool is_assembly;
};
}  // namespace

bool QDUTILSINT_get_tutorial_part_name_from_pax_name(const char* palette_file, char** part_name, bool* is_assembly) {
    static constexpr Prefix prefixes[] = {
        {"CAM_TU_ASSEM_", true}, {"CAM_TU_", false}, {"DRF_TU_ASSEM_", true}, {"DRF_TU_", false}};
    std::string name = CFI_split_filespec(palette_file ? palette_file : "").name;
    const auto* prefix = std::ranges::find_if(prefixes, [&](const Prefix& one) { return name.starts_with(one.text); });
    if (prefix == std::end(prefixes)) return false;
    if (CFI_get_file_type(name) == CFI_palette) name = CFI_remove_extension(name);

    constexpr std::string_view foreign = "_par";
    if (!prefix->is_assembly && name.ends_with(foreign))
        name[name.size() - foreign.size()] = '.';
    else
        name += ".prt";
    *part_name = SM_string_copy_persistent(name.c_str() + prefix->text.size());
    *is_assembly = prefix->is_assembly;
    return true;
}

static void log_failure(int error, const char* part_spec) {
    if (error) ERROR_lprintf("The tutorial part %s is not displayed: %s\n", part_spec, ERROR_decode(error).c_str());
}

void QDUTILSINT_open_tu_part_in_native_mode(const char* part_spec, const char* file_name, bool no_components) {
    const QDS::Meanwhile options(ASSY_ask_load_options());
    if (no_components) ASSY_ask_load_options().components = false;
    if (PART_ask_load_status(file_name) != PART_not_loaded)
        CONTEXT_set_root_part(PART_ask_part_of_filename(file_name));
    else if (const int error = BASE_open_part(part_spec, nullptr, nullptr))
        return log_failure(error, part_spec);
    const int application = APP_get_id(PART_ask_last_application(CONTEXT_ask_root_part()));
    if (application >= 0) AP_set_application(application);
}

static int display_managed_part(const char* part_spec) {
    using OrvaneOpen::PartCollection;
    tag_t part = PART_ask_part_of_filename(QDMGR_decode_cli_part_file(part_spec));
    KQ_PART_load_status_s status;
    if (!part) return PartCollection.OpenDisplay.journalled(part_spec, &part, &status);
    if (const int error = PartCollection.SetDisplay.journalled(part)) return error;
    return PartCollection.SetWork.journalled(part);
}

void QDUTILSINT_open_tu_part_in_qdmgr_mode(const char* part_spec) {
    log_failure(display_managed_part(part_spec), part_spec);
}
