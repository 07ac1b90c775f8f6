// Two sessions that save one file at the same moment.
#include <sys/wait.h>

#include <fstream>

#include "reusekit/clone.h"
#include "tests/parts/folder.h"

namespace fs = std::filesystem;

namespace {

class TwoSessions : public PartFolder {
protected:
    // What each answers that does the work at the same time as the other.
    static std::multiset<int> run(const std::function<int(int session)>& work) {
        std::vector<pid_t> sessions;
        int gate[2];
        EXPECT_EQ(pipe(gate), 0);
        for (const int session : {1, 2}) {
            const pid_t child = fork();
            if (child == 0) {
                char nothing = 0;
                close(gate[1]);
                (void)!read(gate[0], &nothing, 1);  // until it is closed
                const int error = work(session);
                _exit(!error ? 0 : error == PART_out_of_step ? 1 : error == PART_file_exists ? 2 : 3);
            }
            sessions.push_back(child);
        }
        close(gate[0]);
        close(gate[1]);
        std::multiset<int> answers;
        for (const pid_t session : sessions) {
            int answer = 0;
            waitpid(session, &answer, 0);
            answers.insert(WEXITSTATUS(answer));
        }
        return answers;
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

}  // namespace
