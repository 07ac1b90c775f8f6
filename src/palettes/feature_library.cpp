#include "qdutilsint/palettes/feature_library.h"

#include <algorithm>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/scope.h"
#include "featureops/modelling_interface.h"
#include "groupaid/ui_assy.h"
#include "modelstore/qaf.h"
#include "qdutilsint/palettes/entry_class.h"
#include "qdutilsint/palettes/palette_module.h"
#include "shapeops/udfs.h"
#include "src/palettes/subnode.h"
#include "src/palettes/texts.h"
#include "toolshelf/ap.h"
#include "vaultlink/qdmgr.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/session/interlocks.h"

using namespace pvtbl_qdxml;
constexpr char module_id[] = "UDF_PAL", icon[] = "userdefined";

static bool refuse(int error) {  // tells the user
    mtErrorDialog(nat110("User Defined Feature"), {ERROR_decode(error)});
    return false;
}

static bool load_configuration() {  // once; after a failure it is tried again
    static bool is_loaded = false;
    is_loaded = is_loaded || UDFS_lib_load_configuration() == 0;
    return is_loaded;
}

// ---- The palette of a library ----
static bool has_pictures(const std::string& part_file) {
    if (part_file.empty()) return false;  // it is a library within this one
    bool found = false;
    ERROR_contain([&] {
        std::vector<std::string> folders;
        if (QAF_meta_ask_folders(part_file, &folders)) return;
        found = std::ranges::any_of(folders, [&](const std::string& folder) {
            QAF_folder_stats_s stats;
            return (folder.starts_with("images") || folder.find("drawings") != std::string::npos) &&
                   QAF_meta_ask_folder_stats(part_file, folder, &stats) == 0;
        });
    });
    return found;
}

static std::string fetch_preview(const std::string& name) {  // from the data management; empty: it isn't there
    QDS::DBC* finder = UDFS_ask_dbc_object();
    const std::string stem = CFI_remove_extension(name);
    finder->SetValue("file_name", stem);
    finder->SetValue("file_type", name.substr(stem.size()));
    finder->Evaluate("path_of_file");
    const std::string file = finder->AskValue("file_path");
    return CFI_ask_file_exist(file) == 0 ? file : "";
}

static std::string choose_picture(const UDFS_feature_s& feature) {
    if (!UDFS_get_config().managed) return has_pictures(feature.part_file) ? feature.part_file : feature.preview_file;
    std::string name;
    return QDMGR_convert_name_to_cli(feature.part_file, &name) ? "" : name;
}

static void add_entry(XERCES_DOM_ctx* palette, int number, const UDFS_feature_s& feature) {
    const std::string id = "id" + std::to_string(number), picture = choose_picture(feature);
    XERCES_DOM_node* entry = PAL_create_entry_node(palette, id.c_str(), feature.name.c_str(),
                                                   feature.web_address.empty() ? nullptr : feature.web_address.c_str(),
                                                   nullptr, nullptr, picture.c_str(), "CGM");
    XERCES_DOM_node* data = PAL__need_subnode(palette, entry, "ObjectData");
    set_attribute(data, "class", "UserDefinedFeature");
    for (const auto& [name, text] : {std::pair<const char*, std::string>{"Filename", feature.part_file},
                                     {"Preview", feature.preview_file},
                                     {"WebURL", feature.web_address},
                                     {"Feature", feature.name.substr(0, feature.name.rfind('/'))}})
        PAL_set_node_text(palette, PAL__need_subnode(palette, data, name), text.c_str());
    append_child(ask_root(palette), entry);
}

static int make_palette(XERCES_DOM_ctx* palette, const char* library, const char* cached_file) {
    constexpr int unchanged = -1;
    if (!load_configuration()) return UDFS_no_such_library;
    if (!UDFS_does_library_exist(library)) {
        ERROR_lprintf("UDF_PAL: Library does not exist %s\n", library);
        return UDFS_no_such_library;
    }
    if (cached_file && CFI_ask_file_exist(cached_file) == 0) return unchanged;
    PAL_create_empty_palette(palette, library, library, nullptr, "QD_APP_MODELING, QD_APP_STUDIO, QD_APP_SBSM");
    PAL_set_palette_bitmap(palette, icon);
    int count = 0;
    for (UDFS_feature_s& feature : UDFS_ask_udfs_from_library(library)) {
        if (UDFS_get_config().managed) feature.preview_file = fetch_preview(feature.preview_file);
        add_entry(palette, count++, feature);
    }
    return 0;
}

static bool open_library(const std::string& library) {
    PAL__window_info_s* window = PAL_create_dynamic_window(module_id, library.c_str());
    PAL_activate_window(window);
    return window || refuse(UDFS_no_such_library);
}

void UDFS_pal_setup_palette() {
    load_configuration();  // which says what the first library is; the palette tells of trouble
    const std::string& current = UDFS_get_current_library();
    open_library(UDFS_does_library_exist(current) ? current : UDFS_get_first_root_library());
}

// ---- Applying an entry ----
static bool may_insert() {
    static constexpr std::string_view applications[] = {"QD_APP_MODELING", "QD_APP_SBSM", "QD_APP_STUDIO"};
    return std::ranges::count(applications, AP_ask_application_name());
}

static bool are_there(const std::string& part_file, const std::string& preview_file) {
    const bool has_part = UDFS_get_config().managed ? QDMGR_check_file_existence(part_file) == QDMGR_exists
                                                    : CFI_ask_file_exist(part_file) == 0;
    return has_part && CFI_ask_file_exist(preview_file) == 0;
}

static int insert(const UDFS_feature_s& feature, tag_t target, const double* point) {
    if (!are_there(feature.part_file, feature.preview_file)) return UDFS_file_missing;
    auto* modelling = ask_modelling_interface();
    if (!modelling) return UDFS_wrong_application;
    qdUIbeginException();
    const QDS::AtEnd ended(qdUIendException);
    if (target) return modelling->DropFeature(feature.name, feature.part_file, target, point);
    return modelling->InsertFeature(feature.name, feature.part_file, feature.preview_file, feature.web_address);
}

static bool go_to_library(const std::string& library) {
    load_configuration();
    if (!UDFS_ask_dbc_object()) return refuse(UDFS_no_library_to_open);
    UDFS_set_current_library(library);
    return open_library(library);
}

static bool use_entry(XERCES_DOM_node* data, tag_t target, double* point, tag_t) {
    const auto ask = [&](const char* name) { return PAL__take(PAL_ask_node_text(PAL_ask_subnode(data, name))); };
    const UDFS_feature_s feature{ask("Feature"), ask("Filename"), ask("Preview"), ask("WebURL")};
    if (!may_insert()) return refuse(UDFS_wrong_application);
    if (feature.part_file.empty()) return go_to_library(feature.name);
    if (!UI_PAL_check_safe_to_open_part()) return false;
    const int error = insert(feature, target, point);
    return !error || refuse(error);
}

// ---- Registering ----
static bool is_shown() {
    constexpr int hiding[] = {139, 135, 247};
    return std::ranges::none_of(hiding, smUI_is_in);
}

void UDFS_pal_init_module() {
    PAL_entry_class_data_s entry_class;
    PAL_init_entry_class_data(&entry_class, "UserDefinedFeature", use_entry);
    entry_class.display_name = "User Defined Feature";
    entry_class.texts[1] = icon;
    PAL_register_entry_class(&entry_class);

    PAL_window_data_s window;
    PAL_init_dynamic_module_data(&window, module_id);
    window.presentation_name = "UDFPalPresentation";
    window.icon_name = icon;
    window.tab_visibility_cb = is_shown;
    PAL_register_dynamic_palette_module(&window, PAL_DI_ALWAYS, make_palette);
}
