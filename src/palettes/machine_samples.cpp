/*
 * Offers a palette of sample machines for manufacturing and opens the part behind the entry that
 * the user picks. The init function decides whether the palette is wanted, looks for its file
 * under the folder in QDII_CAM_BASE_DIR, registers the entry class and then creates the window.
 * After that, two callbacks do the work: is_visible answers whether the tab is shown, and
 * open_sample turns an entry's data node into a file name and shows that part. Folders and
 * switches are read from the environment at each call, so nothing is remembered between calls.
 */
#include "qdutilsint/palettes/machine_samples.h"

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/localize.h"
#include "defaultset/machine_samples.h"
#include "groupaid/ui_assy.h"
#include "qdutilsint/palettes/entry_class.h"
#include "qdutilsint/palettes/palette_file.h"
#include "src/palettes/history.h"
#include "src/palettes/texts.h"
#include "src/palettes/working.h"
#include "toolshelf/ap.h"
#include "toolshelf/rtenv.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/session/ui_app.h"

using QDS::System::EnvironmentVariable;
constexpr char source[] = "cam_machine_samples_pal";
constexpr QDS::System::L10N::Localizer localize{source, "Manufacturing Machine Samples Palette"};

bool CAM_MACHINE_samples_pal_use_guided_workflow() {
    return EnvironmentVariable("QDII_CAM_UX_GUIDED_WORKFLOW").IsEnabled();
}

// An empty task environment name leaves the decision to the tests below it. So QD_APP_NOPART
// without a task shows the tab, unless the guided workflow is on.
static bool is_visible() {
    const std::string& environment = UI_APP_ask_task_environment_name();
    if (!environment.empty() && environment != "QD_APPCAM_SIMULATE_TASK_ENV") return false;
    if (CAM_MACHINE_samples_pal_use_guided_workflow()) return false;
    const std::string application = AP_ask_application_name();
    return application == "QD_APP_NOPART" || application == "QD_APP_MANUFACTURING";
}

// ---- Opening a sample ----
static std::string ask_file(const XERCES_DOM_node* data) {
    std::string name = PAL__take(PAL_ask_node_text(PAL_ask_subnode(data, "Filename")));
    // For "a.prt \n" the last character to keep is at 4, so erasing starts at 5. For blanks alone
    // the search gives npos, and npos + 1 is 0, which empties the name.
    name.erase(name.find_last_not_of(" \t\r\n") + 1);
    const EnvironmentVariable samples("QDII_CAM_SAMPLES_DIR");
    // CFI_ask_directory_exist answers 0 for a folder that exists. Without such a folder the name
    // is used as the entry gives it.
    if (name.empty() || !samples.IsSet() || CFI_ask_directory_exist(samples.Value()) != 0) return name;
    // It needs a name: a temporary would be gone before the merge below.
    const CFI_character_checking unchecked(false);
    const std::string merged = CFI_merge_filespec(samples.Value(), name);
    return merged.empty() ? name : merged;
}

static bool open_sample(XERCES_DOM_node* data, tag_t, double*, tag_t) {
    const std::string file = ask_file(data);
    if (file.empty()) {
        MT_notice(
            MT_warning_notice, localize("ManufacturingMachineSamplesInfoTitle", "Palette"),
            {localize("ManufacturingMachineSamplesInfoText", "The palette entry does not contain a valid file name.")});
        return false;
    }
    // Asked first, so that a refusal returns before anything is recorded. Both objects below last
    // until the part has been shown.
    if (!UI_PAL_check_safe_to_open_part(file)) return false;
    const PAL__working working;
    const HIST_PAL__recording recorded(true);  // a sample counts as a part that the user has opened
    return UI_ASSY_show_part(file) != NULL_TAG;
}

// ---- At the start ----
static std::string find_palette() {
    const EnvironmentVariable base("QDII_CAM_BASE_DIR");
    const std::string folder = base.IsSet() ? std::string(base.Value()) + "\\templates" : "";
    if (folder.empty() || CFI_ask_directory_exist(folder) != 0) return "";
    const CFI_character_checking unchecked(false);
    const std::string file = CFI_merge_filespec(folder, "CAM_Machine_Samples.pax");
    return CFI_ask_file_exist(file) == 0 ? file : "";
}

static void create_palette() {
    const std::string file = find_palette();
    if (file.empty()) return;
    PAL_entry_class_data_s entry_class;
    PAL_init_entry_class_data(&entry_class, "OpenManufacturingMachineSample", open_sample);
    entry_class.texts[1] = "machine_open";
    PAL_register_entry_class(&entry_class);

    constexpr unsigned reserved = 0x20;
    // The strings behind c_str() are named locals, so the pointers hold until PAL_create_window
    // has returned.
    const std::string title = localize("ManufacturingMachineSamplesPalName", "Manufacturing Machine Samples");
    PAL_window_data_s data;
    PAL_init_window_data(&data, file.c_str());
    data.icon_name = "machine_open";
    data.tooltip = title.c_str();
    data.window_type = PAL_may_copy | reserved | PAL_has_class_menu | PAL_has_standard_menus;
    data.tab_visibility_cb = is_visible;
    PAL_create_window(&data);
}

void CAM_MACHINE_samples_pal_init_module() {
    constexpr int not_installed = 3550001;
    if (!CCD_ask_show_cam_machine_samples_palette() || RTENV_ask_qdmanager_active()) return;
    try {
        create_palette();
    } catch (const QDS::Error::Exception& error) {
        // Just this one code is reduced to a printed line; other errors go on to the caller.
        if (error.GetCode() != not_installed) throw;
        ERROR_lprintf("The palette of sample machines is not shown: %s\n", error.what());
    }
}
