#include "corebase/env.h"
#include "featureops/modelling_interface.h"
#include "shapeops/udfs.h"
#include "tests/parts/folder.h"

namespace {

class FeatureLibrary : public PartFolder {
protected:
    FeatureLibrary() {
        CFI_create_directory(library + "/Slots");
        ENV_set_variable("QDII_FEATURE_LIBRARIES", library.c_str());
    }
    const std::string library = file("Shop");
};

TEST_F(FeatureLibrary, ListsItsFeaturesAndTheLibrariesWithin) {
    for (const char* name : {"/b.prt", "/a.prt", "/a.png", "/a.html", "/notes.txt", "/Slots/wide.prt"})
        CFI_replace_file(library + name, "x");
    EXPECT_EQ(UDFS_ask_dbc_object(), nullptr);
    EXPECT_EQ(UDFS_lib_load_configuration(), 0);
    EXPECT_NE(UDFS_ask_dbc_object(), nullptr);
    EXPECT_EQ(UDFS_get_first_root_library(), "Shop");
    std::vector<std::string> told;
    for (const auto& [name, part, preview, page] : UDFS_ask_udfs_from_library("Shop"))
        told.push_back(name + " " + CFI_split_filespec(preview).name + " " + CFI_split_filespec(page).name);
    EXPECT_THAT(told, testing::ElementsAre("Shop/Slots/  ", "a a.png a.html", "b b.prt "));
    EXPECT_EQ(UDFS_ask_udfs_from_library("Shop/Slots").at(0).part_file, library + "/Slots/wide.prt");
    for (const char* name : {"", "Slots", "Shop/None", "Shop/.."}) EXPECT_FALSE(UDFS_does_library_exist(name)) << name;

    ENV_set_variable("QDII_FEATURE_LIBRARIES", (library + ";" + file("none")).c_str());
    EXPECT_EQ(UDFS_lib_load_configuration(), UDFS_no_such_library);
    EXPECT_TRUE(UDFS_does_library_exist("Shop"));
}

TEST_F(FeatureLibrary, PutsAFeatureIntoTheWorkPartInOneStep) {
    const tag_t slot = create("slot"), target = create("plate");
    EXP_create(slot, "width", "7");
    save_all();
    CONTEXT_set_root_part(target);
    const auto insert = [&](const std::string& part_file) {
        return ask_modelling_interface()->InsertFeature("slot", part_file, part_file, "");
    };
    EXPECT_EQ(insert(file("none.prt")), UDFS_file_missing);
    EXPECT_EQ(insert(file("slot.prt")), 0);
    EXPECT_EQ(value(target, "width"), 7);
    EXPECT_THAT(PART_ask_parts(), testing::Contains(slot)) << "it was open before";
    EXPECT_EQ(UNDO_undo_latest(), "Insert slot");
    EXPECT_FALSE(EXP_generic_ask_exp_of_var(target, "width"));
    EXPECT_EQ(UNDO_undo_latest(), "");
}

}  // namespace
