// Where a new part lives, and which names it can't have.
#include "corebase/error.h"
#include "modelstore/part_creation.h"
#include "modelstore/stub.h"
#include "tests/parts/folder.h"
#include "vaultservice/vault.h"

namespace {

class NewParts : public PartFolder {
protected:
    NewParts() { CFI_set_default_directory(folder); }
    static std::string place(const std::string& name) {
        std::string file;
        const int error = PART_place_new(name, &file);
        return error ? ERROR_decode(error) : file;
    }
};

TEST_F(NewParts, LiveInTheFolderOrInTheVault) {
    const std::string refused = ERROR_decode(CFI_bad_name);
    const struct {
        std::string name, in_folder, in_vault;
    } cases[] = {
        {"plate", file("plate.prt"), "@DB/plate/A"},
        {"plate 1.5", file("plate 1.5.prt"), "@DB/plate 1.5/A"},
        {"plate.prt", file("plate.prt"), "@DB/plate/A"},
        {"0042/B", file("0042/B.prt"), "@DB/0042/B"},
        {"@DB/0042/B", file("@DB/0042/B.prt"), "@DB/0042/B"},
        {"0042/B/C", file("0042/B/C.prt"), refused},
        {"0042;notes", file("0042;notes.prt"), refused},
        {"/tmp/plate", "/tmp/plate.prt", refused},
        {"plate.step", refused, refused},
        {"plate.PNG", refused, refused},
        {std::string(236, 'x'), file(std::string(236, 'x') + ".prt"), "@DB/" + std::string(236, 'x') + "/A"},
        {std::string(237, 'x'), refused, "@DB/" + std::string(237, 'x') + "/A"},
    };
    for (const auto& [name, in_folder, in_vault] : cases) {
        VAULT_service().active = false;
        EXPECT_EQ(place(name), in_folder);
        VAULT_service().active = true;
        EXPECT_EQ(place(name), in_vault);
    }
}

TEST_F(NewParts, OfAVaultAreSavedThereAndOthersNotAtAll) {
    VAULT_service().active = true;
    const tag_t plate = PART_create_part("plate", false), loose = create("loose");
    EXPECT_EQ(OM_ask_user_name(plate), "plate/A");  // as it is called once it is opened
    EXPECT_EQ(PART_validate_part_for_creation("plate"), PART_name_taken);
    const auto outcome = PART_save_modified({plate, loose});
    EXPECT_THAT(outcome.saved, testing::ElementsAre(plate));
    EXPECT_THAT(outcome.failed, testing::ElementsAre(testing::Pair(loose, PART_unmanaged)));
    EXPECT_TRUE(VAULT_exists("@DB/plate/A"));
    EXPECT_NE(CFI_ask_file_exist(file("loose.prt")), 0);
}

TEST_F(NewParts, OfAVaultAreCalledTheSameByThoseWhoUseThemWhenTheyAreClosed) {
    VAULT_service().active = true;
    const tag_t plate = PART_create_part("plate", false), user = PART_create_part("user", false);
    const auto* stub = PART_stub::For(TAG_ask<PART_part>(user), TAG_ask<PART_part>(plate));
    EXPECT_EQ(stub->GetUserObjectName(), "plate/A");
    PART_close(plate);
    EXPECT_EQ(stub->GetUserObjectName(), "plate/A");
}

}  // namespace
