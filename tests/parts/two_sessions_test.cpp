// Two sessions that save one file at the same moment.
#include <fstream>

#include "reusekit/clone.h"
#include "tests/parts/folder.h"
#include "tests/support/at_once.h"
#include "vaultservice/vault.h"

namespace fs = std::filesystem;

namespace {

class TwoSessions : public PartFolder {
protected:
    // What each answers that does the work at the same time as the other.
    static std::multiset<int> run(const std::function<int(int session)>& work) {
        return run_at_once([&](int session) {
            const int error = work(session);
            return !error ? 0 : error == PART_out_of_step ? 1 : error == PART_file_exists ? 2 : 3;
        });
    }
};

TEST_F(TwoSessions, NeitherReplacesWhatTheOtherHasJustSaved) {
    const tag_t plate = create("plate");
    EXP_create(plate, "count", "0");
    std::ofstream(file(".plate.prt.turn"));  // a dead session has left it
    for (int round = 1; round <= 10; ++round) {
        ASSERT_EQ(PART_save(plate), 0);
        const auto answers = run([&](int session) {
            set(plate, "count", std::to_string(session).c_str());
            return PART_save(plate);
        });
        EXPECT_EQ(answers, (std::multiset{0, 1}));
        ASSERT_TRUE(PART_is_file_changed(plate));
        PART_agree_to_replace_file(plate);
        set(plate, "count", std::to_string(10 * round).c_str());
    }
    ASSERT_EQ(PART_save(plate), 0);
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 1);
}

TEST_F(TwoSessions, OnlyOneGivesANewPartItsName) {
    for (int round = 1; round <= 10; ++round) {
        const std::string name = "new" + std::to_string(round);
        EXPECT_EQ(run([&](int) { return PART_save(create(name)); }), (std::multiset{0, 2}));
    }
}

TEST_F(TwoSessions, EachPlacesItsOwnCopyOfATemplate) {
    const tag_t door = create("door");
    add(door, create("handle"));
    save_all();
    const auto place = [&](int) {
        KRU_clone copies;
        copies.folder = folder;
        for (const char* name : {"door.prt", "handle.prt"}) copies.Add(file(name));
        return copies.Execute();
    };
    for (int round = 1; round <= 5; ++round) {
        EXPECT_EQ(run(place), (std::multiset{0, 0}));
        EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 2 + 4 * round);
    }
    close_all();
    open("door_10");
    EXPECT_THAT(status.entries, testing::IsEmpty());
}

TEST_F(TwoSessions, EachPlacesItsOwnCopyOfATemplateInAVault) {
    const std::string path = file("site.vault");
    VAULT_service().active = true;
    VAULT_open(path);
    const tag_t door = PART_create("door", "@DB/door/A", PART_metric);
    add(door, PART_create("handle", "@DB/handle/A", PART_metric));
    save_all();
    const auto place = [&](int session) {
        VAULT_open(path);
        KRU_clone copies;
        copies.folder = "@DB/door";
        for (const char* name : {"@DB/door/A", "@DB/handle/A"}) copies.Add(name);
        if (session) return copies.Execute();
        copies.Add("@DB/none/A");  // the last one fails
        return copies.Execute() ? 0 : 1;
    };
    const auto count = [] {
        std::size_t items = 0;
        for (const VAULT_folder_s& folder : VAULT_ask_folders(VAULT_root)) items += VAULT_ask_items(folder.id).size();
        return items;
    };
    for (std::size_t round = 1; round <= 3; ++round) {
        EXPECT_EQ(run(place), (std::multiset{0, 0}));
        EXPECT_EQ(count(), 2 + 4 * round);
    }
    EXPECT_EQ(place(0), 0);
    EXPECT_EQ(count(), 14) << "what a failed copy has made is deleted";
}

}  // namespace
