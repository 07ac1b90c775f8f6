// The files behind libraries and the vault.
#include "corebase/database.h"

#include <gtest/gtest.h>

#include <fstream>

#include "corebase/error.h"

static int code_of(const std::function<void()>& step) {
    try {
        step();
    } catch (const QDS::Error::Exception& error) { return error.GetCode(); }
    return 0;
}

static std::filesystem::path in_scratch(const char* name) { return std::filesystem::temp_directory_path() / name; }

static DB_file make_screws() {
    DB_file file(in_scratch("screws.db"), DB_read_write);
    file.run("CREATE TABLE screw (name TEXT UNIQUE, length REAL, drawing BLOB)"_sql);
    return file;
}

TEST(Database, ValuesComeBackAsTheyWere) {
    DB_file file = make_screws();
    const std::string odd = "'; drop table screw; --", bytes("\0\xff'", 3);
    EXPECT_EQ(file.run("INSERT INTO screw VALUES (?, ?, ?)"_sql, odd, 12.5, DB_bytes{bytes}), 1);
    EXPECT_EQ(file.run("INSERT INTO screw VALUES (?, ?, ?)"_sql, "plain", nullptr, DB_bytes{}), 1);

    DB_rows rows = file.ask("SELECT * FROM screw WHERE name = ?"_sql, odd);
    ASSERT_TRUE(rows.next());
    EXPECT_EQ(rows.text(0), odd);
    EXPECT_EQ(rows.real(1), 12.5);
    EXPECT_EQ(rows.bytes(2), bytes);
    EXPECT_FALSE(rows.next());
    rows = file.ask("SELECT length, drawing FROM screw WHERE rowid = "_sql + file.ask_last_id());
    ASSERT_TRUE(rows.next());
    EXPECT_TRUE(rows.is_null(0));
    EXPECT_FALSE(rows.is_null(1));
}

TEST(Database, ChangeIsKeptWholeOrNotAtAll) {
    DB_file file = make_screws();
    const auto add_two = [&](const char* second) {
        DB_change change(file);
        file.run("INSERT INTO screw (name) VALUES (?)"_sql, "M4");
        file.run("INSERT INTO screw (name) VALUES (?)"_sql, second);
        change.keep();
    };
    EXPECT_EQ(code_of([&] { add_two("M4"); }), DB_conflict);
    EXPECT_EQ(file.run("UPDATE screw SET length = 1"_sql), 0);
    add_two("M5");
    EXPECT_EQ(file.run("UPDATE screw SET length = 1"_sql), 2);

    DB_patience = 10;
    DB_file other(in_scratch("screws.db"), DB_read_write);
    const DB_change change(file);
    EXPECT_EQ(code_of([&] { const DB_change second(other); }), DB_locked);
}

TEST(Database, ForeignFileIsOnlyRead) {
    EXPECT_EQ(code_of([] { DB_file(in_scratch("none.db"), DB_read_only); }), DB_unreachable);
    std::ofstream(in_scratch("text.db")) << std::string(5000, 'x');
    EXPECT_EQ(code_of([] { DB_file(in_scratch("text.db"), DB_read_only); }), DB_damaged);

    make_screws().run("CREATE VIEW trap AS SELECT name FROM screw"_sql);
    DB_file file(in_scratch("screws.db"), DB_read_only);
    EXPECT_EQ(code_of([&] { file.run("DELETE FROM screw"_sql); }), DB_unreachable);
    EXPECT_EQ(code_of([&] { file.ask("SELECT * FROM trap"_sql); }), DB_failed);
}
