// The palette of a feature library, and what its entries do.
#include "qdutilsint/palettes/feature_library.h"

#include "application/start.h"
#include "corebase/env.h"
#include "modelstore/part.h"
#include "modelstore/part_file.h"
#include "shapeops/udfs.h"
#include "tests/palettes/palettes.h"
#include "tests/support/script.h"
#include "undoledger/undo.h"
#include "widgetry/session/interlocks.h"

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

namespace {

class FeatureLibraryPalette : public Palettes {
protected:
    FeatureLibraryPalette() {
        ENV_set_variable("QDII_FEATURE_LIBRARIES", library.c_str());
        CFI_create_directory(library + "/Slots/Wide");
        for (const char* name : {"/rib.prt", "/Slots/slot.prt"}) {
            const tag_t part = PART_create("made", (library + name).c_str(), PART_metric);
            EXPECT_EQ(PART_save(part), 0);
            PART_close(part);
        }
        CFI_replace_file(library + "/rib.html", "<p>Stiffens a wall.</p>");
    }
    static std::string shown() { return UI_show().empty() ? "" : UI_show().back(); }
    const std::string library = folder + "/Shop";
    const Session session;
};

TEST_F(FeatureLibraryPalette, LeadsFromLibraryToLibrary) {
    UDFS_pal_setup_palette();
    EXPECT_THAT(shown(), HasSubstr("Thumbnails\n    Shop/Slots/\n    rib\n  <Close>"));
    UI_do("open Shop/Slots/");
    EXPECT_EQ(UDFS_get_current_library(), "Shop/Slots");
    EXPECT_THAT(shown(), HasSubstr("Thumbnails\n    Shop/Slots/Wide/\n    slot\n  <Close>"));
    UI_do("palette Shop");
    UDFS_pal_setup_palette();
    EXPECT_THAT(shown(), HasSubstr("slot"));
    const smUI_state busy(247);
    EXPECT_THAT(tabs(), Not(Contains(HasSubstr("Shop"))));
}

TEST_F(FeatureLibraryPalette, InsertsAFeatureInOneStep) {
    UDFS_pal_setup_palette();
    for (const char* place : {"Extrude(3) top", "40,32,12"}) {  // where that face lies
        UI_do(std::string("drag rib to ") + place);
        EXPECT_EQ(UNDO_undo_latest(), "Insert rib");
    }
    EXPECT_THROW(UI_do("drag rib to 40,32,500"), UI_refused);
    CFI_delete_file(library + "/rib.prt");
    UI_script user{{"User Defined Feature", {"press OK"}}, {"User Defined Feature", {"press OK"}}};
    UI_do("open rib");
    UI_do("menu Drafting Application");
    UI_do("open rib");
    EXPECT_EQ(UNDO_undo_latest(), "");
}

TEST_F(FeatureLibraryPalette, AsksTheDataManagementForItsFiles) {
    const std::string fetched = folder + "/fetched.png";
    std::vector<std::string> asked;
    CFI_replace_file(fetched, "x");
    UDFS_get_config().managed = true;
    UDFS_get_config().find_managed_file = [&](const std::string& file) {
        asked.push_back(CFI_split_filespec(file).name);
        return fetched;
    };
    UDFS_pal_setup_palette();
    EXPECT_THAT(asked, Contains("rib.prt"));
    const auto* rib =
        static_cast<XERCES_DOM_node*>(MT_ask_item_by_index(MT_ask_active_thumbnail_tab()->list, {0, 1})->client);
    EXPECT_THAT(pvtbl_qdxml::write_text(rib), HasSubstr("<Preview>" + fetched + "</Preview>"));
    UI_script user{{"User Defined Feature", {"press OK"}}};  // it has no such part
    UI_do("open rib");
    EXPECT_EQ(UNDO_undo_latest(), "");
}

TEST_F(FeatureLibraryPalette, SaysThatThereIsNoLibrary) {
    ENV_set_variable("QDII_FEATURE_LIBRARIES", (folder + "/none").c_str());
    {
        UI_script user{{"User Defined Feature", {"press OK"}}};
        UDFS_pal_setup_palette();
    }
    ENV_set_variable("QDII_FEATURE_LIBRARIES", library.c_str());
    UDFS_pal_setup_palette();
    EXPECT_THAT(shown(), HasSubstr("rib"));
}

}  // namespace
