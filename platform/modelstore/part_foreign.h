// The libraries that translate other systems' files, and their settings. part_file.h reads and writes through them.
#pragma once
#include <any>
#include <functional>
#include <map>
#include <string>

enum class PART_format { acis, catia_v4, catia_v4_import, catia_v5, dxf_dwg, ifc, iges, step, wavefront_obj };

struct PART_library_s {
    std::map<std::string, std::any> entries;  // each a std::function; none when the library is not installed
    bool loaded = false;
    int variant = 0;  // that was last asked for; of STEP, 1 to 3 write AP203, AP214, AP242
};
PART_library_s& PART_library(PART_format format);

// False when it is not installed. Whoever then reads or writes such a file is told so.
bool PART_load_library(PART_format format, int variant = 0);
void PART_unload_library(PART_format format);

// Empty when the library is not loaded, or has no such entry.
template <class Signature> std::function<Signature> PART_find_entry(PART_format format, const std::string& name) {
    const PART_library_s& library = PART_library(format);
    const auto found = library.entries.find(name);
    if (!library.loaded || found == library.entries.end()) return {};
    const auto* entry = std::any_cast<std::function<Signature>>(&found->second);
    return entry ? *entry : nullptr;
}

// ---- Settings ----
struct TRANCAT_import_settings_s {
    bool sew = true, simplify = true;
};

struct PART_foreign_settings_s {
    bool step_interop = true, catia_v5_interop = false;  // such files open as parts do, without a translator's dialog
    bool step_import_is_silent = false;                  // importing such a file shows no progress
    int ferrox_type = -1;                                // the type of Ferrox files, where the site reads them
    bool ferrox_interop = true;    // they are imported as parts are, else by an importer of their own
    int step_translator_type = 0;  // the customer's default for writing: AP203, AP214, AP242
    TRANCAT_import_settings_s catia_v4_import;
    bool catia_v4_file_dialog = false;  // its options are being set from a file box
    std::string dxfdwg_preview_file;
    bool consistent_jt_parts = true, read_jt_assembly_structure = true;
};
PART_foreign_settings_s& PART_foreign_settings();

inline bool PART_is_step_interop() { return PART_foreign_settings().step_interop; }
inline bool PART_is_catv5_interop() { return PART_foreign_settings().catia_v5_interop; }
inline void PART_foreign_set_catiav4_file_dialog_flag(bool on) { PART_foreign_settings().catia_v4_file_dialog = on; }
inline void PART_set_dxfdwg_filename_for_preview(const std::string& file) {
    PART_foreign_settings().dxfdwg_preview_file = file;
}

// ---- How the CATIA V5 translator reports to the user ----
struct TRANCATV5_callbacks_s {
    int (*message)(const char* text);
    int (*warning)(const char* text);
    int (*note)(const char* text);
    const char* (*phase_text)(int phase);  // good until the next call
    void (*set_steps)(int steps);
    void (*set_position)(int position);
    void (*end_progress)();
    bool (*is_interrupted)();
};
inline void PART_register_catiav5_callbacks(const TRANCATV5_callbacks_s&) {}  // there is no such translator here

// ---- For finding leaks around a translator ----
std::size_t PART__foreign_debug_ask_memory();
void PART__foreign_debug_check_memory(const char* function, std::size_t before);  // logs the difference
