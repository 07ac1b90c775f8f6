// Two sessions that work on the same part of a vault.
#include <sys/socket.h>
#include <sys/wait.h>

#include <csignal>

#include "corebase/database.h"
#include "corebase/error.h"
#include "groupwork/transfer.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_text.h"
#include "modelstore/part_errors.h"
#include "modelstore/solid.h"
#include "tests/parts/folder.h"
#include "vaultlink/part_locks.h"
#include "vaultservice/vault.h"
#include "zelt/geometry.h"

namespace {

class PartLocks : public PartFolder {
protected:
    PartLocks() {
        VAULT_service() = {.active = true, .user = "ann"};
        VAULT_open(path);
        EXP_create(plate, "count", "1");
        point = RM_create_entity(plate, *QDS::Zelt::point({}))->tag();
        save_all();
        std::filesystem::create_symlink(path, link);
        EXPECT_EQ(socketpair(AF_UNIX, SOCK_SEQPACKET, 0, line), 0);
        bob = fork();
        if (bob == 0) work_as_bob();
    }
    ~PartLocks() override { kill_bob(); }
    void kill_bob() {
        if (bob > 0) kill(bob, SIGKILL);
        if (bob > 0) waitpid(bob, nullptr, 0);
        bob = 0;
    }

    int change(const char* count) const {
        UNDO_change change("Edit");
        EXPECT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(plate, "count"), count));
        const int error = UPDATE_do_update();
        if (!error) change.keep();
        return error;
    }
    int delete_point() const {
        UNDO_change change("Delete");
        UPDATE_log_entity_to_delete(point);
        const int error = UPDATE_do_update();
        if (!error) change.keep();
        return error;
    }
    // Does what he is told: to change the part to a number, to "delete" its point, to "undo", to "save", or to "open"
    // it again.
    [[noreturn]] void work_as_bob() {
        close(line[0]);  // so that he ends with the test
        VAULT_service().user = "bob";
        VAULT_open(link);
        VAULT_read("@DB/plate/A");  // he has what is saved
        const std::map<std::string, std::function<int()>> orders{
            {"delete", [&] { return delete_point(); }},
            {"undo", [] { return UNDO_undo_latest().empty(); }},
            {"save", [&] { return PART_save(plate); }},
            {"open", [&] { return BASE_open_part("@DB/plate/A", &plate, nullptr); }}};
        for (std::string order; !(order = hear()).empty();) {
            const auto known = orders.find(order);
            const int error = known == orders.end() ? change(order.c_str()) : known->second();
            tell(error ? ERROR_decode(error) : "done");
        }
        _exit(0);
    }
    std::string hear() const {
        std::string text(100, '\0');
        text.resize(std::max<ssize_t>(recv(line[bob == 0], text.data(), text.size(), 0), 0));
        return text;
    }
    void tell(const std::string& text) const { (void)!send(line[bob == 0], text.data(), text.size(), 0); }
    std::string ask_bob(const std::string& order) const {
        tell(order);
        return hear();
    }

    const std::string path = file("site.vault"), link = file("link.vault"),
                      refusal = "plate/A is being changed by ann.";
    tag_t plate = PART_create("plate", "@DB/plate/A", PART_metric), point = NULL_TAG;
    pid_t bob = -1;
    int line[2] = {};
};

TEST_F(PartLocks, HoldFromTheFirstChangeUntilThereIsNone) {
    ASSERT_EQ(change("2"), 0);
    EXPECT_EQ(ask_bob("5"), refusal);
    UNDO_undo_latest();
    EXPECT_EQ(ask_bob("5"), "done");
    EXPECT_EQ(ERROR_decode(change("2")), "plate/A is being changed by bob.");
    EXPECT_FALSE(PART_ask_modified(plate));
    EXPECT_EQ(ask_bob("undo"), "done");

    ASSERT_EQ(change("3"), 0);
    EXPECT_EQ(ask_bob("5"), refusal);
    ASSERT_EQ(PART_save(plate), 0);
    EXPECT_EQ(ask_bob("open"), "done");
    EXPECT_EQ(ask_bob("5"), "done");
    EXPECT_EQ(ask_bob("undo"), "done");

    ASSERT_EQ(change("4"), 0);
    EXPECT_EQ(ask_bob("5"), refusal);
    PART_close(plate);
    EXPECT_EQ(ask_bob("5"), "done");
}

TEST_F(PartLocks, AreNotTakenForPartsThatOnlyFollow) {
    const tag_t frame = PART_create("frame", "@DB/frame/A", PART_metric);
    QDS::EXP_generic *width = EXP_create(frame, "width", "1"),
                     *drawer = EXP_create(plate, "drawer", "\"frame/A\"::width - 1");
    save_all();
    ASSERT_EQ(ask_bob("open"), "done");

    ASSERT_EQ(ask_bob("5"), "done");
    const auto change_frame = [&](const std::function<int()>& change) {
        UNDO_change command("Edit");
        EXPECT_EQ(change(), 0);
        EXPECT_EQ(UPDATE_do_update(), 0);
        command.keep();
    };
    change_frame([&] { return EXP_edit_exp(frame, width, "9"); });
    change_frame([&] { return EXP_rename_exp(width, "wide"); });
    EXPECT_EQ(EXP_print_expression_and_value(drawer), "drawer=\"frame/A\"::wide - 1  8");
    EXPECT_EQ(PART_save(frame), 0);
    EXPECT_EQ(PART_save(plate), PART_in_other_hands);

    const auto edit_frame = [&] { EXPECT_EQ(EXP_edit_exp(frame, width, "8"), 0); };
    const auto edit_plate = [&] { EXPECT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(plate, "count"), "3")); };
    for (const bool follows_first : {true, false}) {
        const UNDO_change both("Edit");
        if (follows_first) edit_frame();
        edit_plate();
        if (!follows_first) edit_frame();
        EXPECT_EQ(ERROR_decode(UPDATE_do_update()), "plate/A is being changed by bob.");
    }
    EXPECT_EQ(ERROR_decode(delete_point()), "plate/A is being changed by bob.");
    EXPECT_EQ(UNDO_undo_latest(), "Edit");
    change_frame([&] { return EXP_edit_exp(frame, width, "7"); });
    EXPECT_EQ(EXP_print_expression_and_value(drawer), "drawer=\"frame/A\"::width - 1  6");
    EXPECT_EQ(ask_bob("undo"), "done");
    EXPECT_EQ(ask_bob("5"), "done") << "ann has locked nothing";

    UNDO_change layout("Layout");
    EXPECT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(plate, "count"), "2"));
    layout.keep();
    EXPECT_THAT(QDMGR_lock_parts_changed_without_update(),
                testing::ElementsAre(testing::HasSubstr("plate/A is being changed by bob.")));
}

TEST_F(PartLocks, HoldAgainstDeletingToo) {
    ASSERT_EQ(change("2"), 0);
    EXPECT_EQ(ask_bob("delete"), refusal);
    ASSERT_EQ(UNDO_undo_latest(), "Edit");
    EXPECT_EQ(ask_bob("delete"), "done");
}

TEST_F(PartLocks, KeepNobodyFromOtherPartsAfterAChangeWithoutUpdate) {
    EXPECT_EQ(ask_bob("5"), "done");
    UNDO_change layout("Layout");
    EXPECT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(plate, "count"), "2"));
    layout.keep();
    EXPECT_THAT(QDMGR_lock_parts_changed_without_update(),
                testing::ElementsAre(testing::HasSubstr("being changed by bob. What you have changed")));

    EXP_create(PART_create("pin", "@DB/pin/A", PART_metric), "length", "1");
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(ERROR_decode(change("3")), "plate/A is being changed by bob.");
}

TEST_F(PartLocks, AreNotTakenForAVersionThatAnotherSessionHasReplaced) {
    EXPECT_EQ(ask_bob("5"), "done");
    EXPECT_EQ(ask_bob("save"), "done");
    {
        const UNDO_change look("Look", UNDO_hidden);
        tag_t copy = NULL_TAG;
        ASSERT_EQ(ASSY_load_copy("@DB/plate/A", &copy), 0);
        EXPECT_EQ(value(copy, "count"), 5);
    }
    EXPECT_THAT(ERROR_decode(change("2")), testing::HasSubstr("saved plate/A since you opened it"));
    EXPECT_EQ(ask_bob("6"), "done") << "nothing is locked";
    EXPECT_EQ(ask_bob("undo"), "done");

    ASSERT_EQ(BASE_open_part("@DB/plate/A", &plate, nullptr), 0);
    EXPECT_EQ(value(plate, "count"), 5);
    EXPECT_EQ(change("7"), 0);
    EXPECT_EQ(PART_save(plate), 0);
}

TEST_F(PartLocks, AreNotTakenAfterAnUndoForAReplacedVersionEither) {
    ASSERT_EQ(change("2"), 0);
    ASSERT_EQ(PART_save(plate), 0);
    EXPECT_EQ(ask_bob("open"), "done");
    EXPECT_EQ(ask_bob("5"), "done");
    EXPECT_EQ(ask_bob("save"), "done");
    ASSERT_EQ(UNDO_undo_latest(), "Edit");
    EXPECT_EQ(ERROR_decode(change("3")),
              "Another session has saved plate/A since you opened it. Close it without saving, and open it again.");
    EXPECT_EQ(ask_bob("6"), "done") << "nothing is locked";
    EXPECT_EQ(PART_save_as(plate, "@DB/mine/A"), 0) << "what undo has brought back can be kept";
}

TEST_F(PartLocks, EndWithTheirSession) {
    EXPECT_EQ(ask_bob("5"), "done");
    EXPECT_EQ(VAULT_ask_locker("@DB/plate/A"), "bob");
    kill_bob();
    EXPECT_EQ(change("2"), 0);
    ASSERT_EQ(PART_save(plate), 0);
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 2)
        << "nothing is left beside the vault and the link";
}

}  // namespace
