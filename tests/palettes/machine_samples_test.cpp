// The palette of sample machines.
#include "qdutilsint/palettes/machine_samples.h"

#include "application/start.h"
#include "corebase/env.h"
#include "defaultset/defaults.h"
#include "modelstore/context.h"
#include "modelstore/part.h"
#include "modelstore/part_file.h"
#include "qdutilsint/palettes/history.h"
#include "tests/palettes/palettes.h"
#include "tests/support/script.h"
#include "toolshelf/ap.h"
#include "toolshelf/rtenv.h"
#include "widgetry/session/ui_app.h"

using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Sets up the palette of sample machines in a temporary installation and checks when its tab
// appears and what its entries open. The constructor writes the palette file and points
// QDII_CAM_BASE_DIR at it, so a test starts from an installed palette and then changes the
// application, the part or the settings. The tab's visibility is read through tabs() after each
// change, without initialising the module again.
class MachineSamples : public Palettes {
protected:
    MachineSamples() {
        CFI_create_directory(folder + "/templates");
        // The blank and newline after mill.prt are deliberate: the entry must still open the file
        // mill.prt. The entry id1 has no Filename at all.
        write("templates/CAM_Machine_Samples", "name='Machines'",
              "<PaletteEntry id='id0'><Presentation name='Mill'/><ObjectData class='OpenManufacturingMachineSample'>"
              "<Filename>mill.prt \n</Filename></ObjectData></PaletteEntry><PaletteEntry id='id1'><Presentation "
              "name='Nothing'/><ObjectData class='OpenManufacturingMachineSample'/></PaletteEntry>");
        ENV_set_variable("QDII_CAM_BASE_DIR", folder.c_str());
    }
};

TEST_F(MachineSamples, AreOnlyThereWhereTheyAreInstalledAndWanted) {
    // Each condition is spoilt alone and put right before the next one, so no refusal can hide
    // another. The one check at the end covers all the calls.
    CD_set_default("QD_showCamMachineSamplesPalette", "0");
    CAM_MACHINE_samples_pal_init_module();
    CD_set_default("QD_showCamMachineSamplesPalette", "1");
    RTENV_set_qdmanager_active(true);
    CAM_MACHINE_samples_pal_init_module();
    RTENV_set_qdmanager_active(false);
    for (const char* base : {static_cast<const char*>(nullptr), "/proc/none"}) {
        ENV_set_variable("QDII_CAM_BASE_DIR", base);
        CAM_MACHINE_samples_pal_init_module();
    }
    EXPECT_THAT(MT_ask_thumbnail_tabs(), IsEmpty());
}

TEST_F(MachineSamples, BelongToManufacturing) {
    CAM_MACHINE_samples_pal_init_module();
    const std::vector shown{std::string("Manufacturing Machine Samples")};
    EXPECT_EQ(tabs(), shown) << "without a part";
    CONTEXT_set_root_part(PART_create("bolt", "/bolt.prt", PART_metric));
    EXPECT_THAT(tabs(), IsEmpty()) << "modelling";
    AP_set_application(AP_manufacturing);
    EXPECT_EQ(tabs(), shown);
    UI_APP_enter_task_environment("QD_APPCAM_SIMULATE_TASK_ENV");
    EXPECT_EQ(tabs(), shown);
    UI_APP_enter_task_environment("QD_ASSY_SEQ_MOT");
    EXPECT_THAT(tabs(), IsEmpty());
    UI_APP_enter_task_environment("");
    // The variable is set after the module was initialised, so it must take effect on a palette
    // that exists already.
    ENV_set_variable("QDII_CAM_UX_GUIDED_WORKFLOW", "1");
    EXPECT_THAT(tabs(), IsEmpty());
}

TEST_F(MachineSamples, AreOpenedAsTheUsersParts) {
    const std::string mill = folder + "/samples/mill.prt";
    CFI_create_directory(folder + "/samples");
    ENV_set_variable("QDII_CAM_SAMPLES_DIR", (folder + "/samples").c_str());
    const Session session;
    // Saved and closed first, so that "open Mill" has to load the part from the samples folder.
    const tag_t part = PART_create("mill", mill.c_str(), PART_metric);
    ASSERT_EQ(PART_save(part), 0);
    PART_close(part);
    AP_set_application(AP_manufacturing);
    UI_do("palette Manufacturing Machine Samples");
    UI_do("open Mill");
    EXPECT_EQ(PART_ask_filename_of_part(CONTEXT_ask_root_part()), mill);
    // Answers the message that an entry without a file brings. In the history, mill then stands
    // directly under Today, so the failed entry hasn't put itself in front.
    UI_script user{{"Palette", {"press OK"}}};
    UI_do("open Nothing");
    HIST_PAL_activate_history_palette();
    EXPECT_THAT(UI_show().back(), HasSubstr("  Today\n    mill"));
}

}  // namespace
