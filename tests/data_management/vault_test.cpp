// What the sessions of several users do to one vault.
#include "vaultservice/vault.h"

#include <fstream>

#include "application/options.h"
#include "application/start.h"
#include "corebase/cfi.h"
#include "corebase/database.h"
#include "corebase/error.h"
#include "modelstore/part_creation.h"
#include "tests/parts/folder.h"
#include "tests/support/at_once.h"
#include "userwords/user.h"

namespace {
struct Vault : PartFolder {
    Vault() {
        VAULT_service().active = true;
        VAULT_service().user = "ann";
        VAULT_open(path);
    }
    VAULT_answer write(const std::string& bytes) { return VAULT_write(part, bytes, nullptr); }
    // Another session saves it.
    void interfere_by(const DB_sql& change) { DB_file(path, DB_read_write).run(change); }
    void interfere(const DB_sql& change) { interfere_by("UPDATE revision SET "_sql + change); }

    const std::string path = file("site.vault"), part = "@DB/0042/A";
};
int code_of(const std::function<void()>& action) {
    return ERROR_catch("test", [&] {
        action();
        return 0;
    });
}
}  // namespace

TEST_F(Vault, NobodyOverwritesWhatHeHasNotSeen) {
    EXPECT_EQ(write("mine"), VAULT_answer::done);
    EXPECT_EQ(write("mine 2"), VAULT_answer::done);
    interfere("bytes = 'theirs', version = version + 1"_sql);
    EXPECT_EQ(write("mine 3"), VAULT_answer::out_of_date);
    EXPECT_EQ(*VAULT_read(part), "theirs");
    EXPECT_EQ(write("ours"), VAULT_answer::done);

    VAULT_open(path);  // a new session, which has seen nothing
    EXPECT_TRUE(VAULT_exists(part));
    EXPECT_EQ(write("new"), VAULT_answer::taken);
    EXPECT_EQ(*VAULT_read(part), "ours");
}

TEST_F(Vault, LocksHoldForOthers) {
    write("mine");
    EXPECT_TRUE(VAULT_lock(part, true));
    EXPECT_EQ(write("mine 2"), VAULT_answer::done);
    VAULT_service().user = "bob";
    EXPECT_TRUE(VAULT_is_locked_by_another(part));
    EXPECT_EQ(write("bob's"), VAULT_answer::locked);
    EXPECT_FALSE(VAULT_lock(part, false));
    EXPECT_FALSE(VAULT_lock("@DB/0042/B", true)) << "there is none";
    VAULT_service().user = "ann";
    EXPECT_TRUE(VAULT_lock(part, false));
    VAULT_service().user = "bob";
    EXPECT_EQ(write("bob's"), VAULT_answer::done);

    interfere("locked_by = 'bob', session = 'other'"_sql);
    const CFI_turn other_session(path + ".other");
    EXPECT_EQ(write("bob's 2"), VAULT_answer::locked) << "he works on it in another session, too";
}

TEST_F(Vault, LocksEndWithTheirSession) {
    const std::string notes = part + ";Document;notes.txt";
    write("mine");
    interfere("locked_by = 'bob', session = 'gone'"_sql);
    EXPECT_TRUE(VAULT_store_document(notes, "mine", "Document", false));
    interfere("locked_by = 'bob', session = 'gone'"_sql);
    EXPECT_EQ(write("mine 2"), VAULT_answer::done);
}

TEST_F(Vault, DocumentsAreReplacedOnPurposeAndNotWhileTheirRevisionIsLocked) {
    const std::string notes = part + ";Document;notes.txt";
    const auto store = [&](const char* bytes, bool replaces) {
        return VAULT_store_document(notes, bytes, "Document", replaces);
    };
    EXPECT_TRUE(store("mine", false));
    EXPECT_EQ(code_of([&] { store("mine 2", false); }), DB_conflict);
    EXPECT_TRUE(store("mine 3", true));
    EXPECT_TRUE(VAULT_lock(part, true));
    VAULT_service().user = "bob";
    EXPECT_FALSE(store("bob's", true));
    EXPECT_EQ(*VAULT_read(notes), "mine 3");
}

TEST_F(Vault, GoesOnWithTheBackupThatTakesItsPlace) {
    const std::string other = "@DB/0043/A", backup = file("backup.vault");
    write("mine");
    const auto replace = [&](const std::string& by) { std::filesystem::rename(by, path); };
    std::filesystem::copy_file(path, backup);
    EXPECT_EQ(VAULT_write(other, "younger than the backup", nullptr), VAULT_answer::done);
    EXPECT_TRUE(VAULT_lock(part, true));
    replace(backup);
    EXPECT_EQ(write("mine 2"), VAULT_answer::done);
    EXPECT_EQ(VAULT_write(other, "anew", nullptr), VAULT_answer::done);
    {
        DB_file present(path, DB_read_only);
        DB_rows rows = present.ask("SELECT count(session), group_concat(bytes) FROM revision"_sql);
        ASSERT_TRUE(rows.next());
        EXPECT_EQ(rows.integer(0), 1) << "it keeps its lock";
        EXPECT_EQ(rows.text(1), "mine 2,anew");
    }

    std::filesystem::copy_file(path, backup);
    EXPECT_EQ(write("mine 3"), VAULT_answer::done);
    replace(backup);
    VAULT_lock(part, false);
    run_at_once([&](int session) {
        VAULT_open(path);
        return session == 1 && VAULT_read(part) && write("theirs") == VAULT_answer::done;
    });
    EXPECT_EQ(write("mine 4"), VAULT_answer::out_of_date);

    CFI_replace_file(backup, "half a copy");
    replace(backup);
    EXPECT_EQ(*VAULT_read(part), "theirs") << "as long as that is no vault";
}

TEST_F(Vault, PartsAreSavedAgainstTheVersionThatWasOpened) {
    const tag_t plate = create("plate");
    ASSERT_EQ(PART_save_as(plate, part), 0);
    ASSERT_EQ(PART_save(plate), 0);
    const std::string saved = *VAULT_read(part);
    // Just before the bytes are written, another session saves.
    CALLBACK_add_function(
        PART_start_save_reason(),
        [](int, void*, void* vault) -> void* {
            static_cast<Vault*>(vault)->interfere("version = version + 1"_sql);
            return nullptr;
        },
        this);
    EXPECT_EQ(PART_save(plate), PART_out_of_step);
    EXPECT_EQ(*VAULT_read(part), saved);
}

TEST_F(Vault, ItsFoldersAndStructuresFollowWhatIsSaved) {
    const tag_t wheel = create("wheel"), car = create("car");
    ASSERT_EQ(PART_save_as(wheel, "@DB/7/A"), 0);
    CONTEXT_set_root_part(car);
    add(car, wheel);
    ASSERT_EQ(PART_save_as(car, "@DB/'; drop table item; --/B"), 0);
    EXPECT_THAT(VAULT_ask_uses("@DB/'; drop table item; --/B"), testing::ElementsAre("7"));
    const std::vector<VAULT_folder_s> folders = VAULT_ask_folders(VAULT_root);
    ASSERT_EQ(folders.size(), 1u);
    EXPECT_EQ(folders[0].name, "ann");
    const std::vector<VAULT_item_s> items = VAULT_ask_items(folders[0].id);
    ASSERT_EQ(items.size(), 2u);
    EXPECT_EQ(items[1].name, "wheel");
}

TEST_F(Vault, BlanksAndLetterCaseMakeNoOtherRevision) {
    write("mine");
    VAULT_write("@DB/ 7 /b", "as typed before", nullptr);
    VAULT_write("@DB/0042/É", "another", nullptr);
    for (const char* older : {"@DB/8/A", "@DB/8/a"}) VAULT_write(older, "one of two", nullptr);
    const std::pair<const char*, const char*> cases[] = {{"@DB/0042 /a", "@DB/0042/A"},
                                                         {"@DB/ 0042/ B ", "@DB/0042/B"},
                                                         {"@DB/0042/a;Document;a b ", "@DB/0042/A;Document;a b "},
                                                         {"@DB/0042/é", "@DB/0042/É"},
                                                         {"@DB/ 7 /B", "@DB/ 7 /b"},
                                                         {"@DB/8/A", "@DB/8/A"},
                                                         {"@DB/8/a", "@DB/8/a"},
                                                         {"@DB/new /x", "@DB/new/x"}};
    for (const auto& [typed, known] : cases) EXPECT_EQ(VAULT_tidy_name(typed), known);

    const tag_t plate = create("plate");
    EXPECT_EQ(PART_save_as(plate, "@DB/0042 /a"), PART_file_exists);
    EXPECT_EQ(PART_save_as(plate, "@DB/0042 /C"), 0);
    EXPECT_EQ(PART_ask_part_of_filename("@DB/0042/C"), plate);
}

TEST_F(Vault, WhoComesSecondWithANewNumberReadsThatItIsTaken) {
    const tag_t plate = create("plate");
    const auto be_quicker = [](int, void*, void* vault) -> void* {
        static_cast<Vault*>(vault)->interfere_by("INSERT INTO item (number) VALUES ('8')"_sql);
        static_cast<Vault*>(vault)->interfere_by(
            "INSERT INTO revision (item, name, version, bytes) SELECT id, 'A', 1, 'theirs' FROM item"_sql);
        return nullptr;
    };
    CALLBACK_add_function(PART_start_save_as_reason(), be_quicker, this);
    EXPECT_EQ(PART_save_as(plate, "@DB/8/A"), PART_file_exists);
    EXPECT_EQ(*VAULT_read("@DB/8/A"), "theirs");
}

TEST_F(Vault, NewItemsHaveNamesOfTheirOwn) {
    const tag_t plate = create("plate");
    for (const char* name : {"@DB/1/A", "@DB/1/B", "@DB/2/A"}) ASSERT_EQ(PART_save_as(plate, name), 0);
    EXPECT_EQ(VAULT_find_item("1").name, "plate");
    EXPECT_EQ(VAULT_find_item("1").revisions.size(), 2u);
    EXPECT_EQ(VAULT_find_item("2").name, "2");

    CONTEXT_set_root_part(plate);
    EXPECT_EQ(PART_validate_part_for_creation("@DB/2/A"), PART_name_taken);
    EXPECT_EQ(PART_ask_filename_of_part(PART_create_part("@DB/3/A", false)), "@DB/3/A");
}

TEST_F(Vault, UnusableFilesAreRefused) {
    const std::string other = file("other"), damaged = file("damaged");
    DB_file(other, DB_read_write).run("CREATE TABLE notes (text)"_sql);
    std::ofstream(damaged) << std::string(5000, 'x');
    EXPECT_EQ(code_of([&] { VAULT_open(other); }), VAULT_foreign);
    EXPECT_EQ(code_of([&] { VAULT_open(damaged); }), DB_damaged);
    EXPECT_EQ(code_of([&] { VAULT_open(file("none/site.vault")); }), DB_unreachable);
    write("mine");
    DB_patience = 10;
    VAULT_open(path);
    DB_file busy(path, DB_read_write);
    busy.run("BEGIN EXCLUSIVE"_sql);
    EXPECT_EQ(code_of([&] { write("mine 2"); }), DB_locked);
    busy.run("ROLLBACK"_sql);
    VAULT_read(part);
    EXPECT_EQ(write("mine 2"), VAULT_answer::done) << "the session goes on";
}

TEST_F(Vault, ADamagedOneKeepsNobodyFromStarting) {
    write("mine");
    VAULT_open(file("other.vault"));
    constexpr int page = 4096;
    std::fstream(path, std::ios::in | std::ios::out | std::ios::binary).seekp(2 * page) << std::string(4 * page, 'x');
    take_options({"--vault", path});
    const Session session;
    EXPECT_THAT(UI_take_answers(), testing::HasSubstr("Started without \"sample part\": "));
}
