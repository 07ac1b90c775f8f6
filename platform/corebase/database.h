// SQLite files. A statement is made of literals and whole numbers, and values are bound: so nothing that comes from
// outside ever stands in one. Whatever fails throws one of the codes below.
//
//   DB_file library(folder / "parts.db", DB_read_only);
//   for (DB_rows rows = library.ask("SELECT label FROM class WHERE parent = ?"_sql, parent); rows.next();)
//       labels.push_back(rows.text(0));
//
//   DB_change change(vault);  // taken back unless it is kept
//   if (!vault.run("UPDATE revision SET bytes = ? WHERE id = ? AND version = ?"_sql, DB_bytes{bytes}, id, version))
//       return refuse();
//   change.keep();
//
// Beside what SQLite offers there is to_lower(text), for all letters.
#pragma once
#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

enum {
    DB_failed = 580230,
    DB_locked = 580231,       // by another session, for longer than one waits
    DB_damaged = 580232,      // or is no database at all
    DB_conflict = 580233,     // with what the tables allow, such as a second row of a unique name
    DB_unreachable = 580234,  // the file isn't there, or may not be written
    DB_full = 580235          // the disk
};

// How many milliseconds one waits for another session's change. A test may set it.
inline int DB_patience = 3000;

class DB_sql {  // "SELECT a"_sql + column + " FROM records"_sql + table
public:
    DB_sql() = default;
    DB_sql& operator+=(const DB_sql& more);
    DB_sql& operator+=(std::int64_t number);
    friend DB_sql operator+(DB_sql sql, const DB_sql& more) { return sql += more; }
    friend DB_sql operator+(DB_sql sql, std::int64_t number) { return sql += number; }
    const std::string& text() const { return m_text; }

private:
    friend DB_sql operator""_sql(const char*, std::size_t);
    std::string m_text;
};
DB_sql operator""_sql(const char* literal, std::size_t size);

struct DB_bytes {  // not copied: they outlive the statement that they are bound to
    std::string_view bytes;
};
using DB_value = std::variant<std::nullptr_t, std::int64_t, double, std::string, DB_bytes>;

struct DB_meter_s {  // what statements have cost
    int calls = 0, rows = 0, errors = 0;
    double real = 0;  // seconds, with those spent waiting for another session
};

class DB_rows {  // goes before its file does
public:
    bool next();  // to the first one, too; false after the last
    bool is_null(int column) const;
    std::int64_t integer(int column) const;
    double real(int column) const;
    std::string text(int column) const;  // numbers as SQLite writes them; empty for none
    std::string bytes(int column) const;

private:
    friend class DB_file;
    std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> m_statement{nullptr, nullptr};
    DB_meter_s* m_meter = nullptr;
};

enum DB_mode {
    DB_read_only,   // for files that may come from anyone: no trigger or view of theirs ever runs
    DB_read_write,  // makes the file where there is none
    DB_in_memory    // has none
};

class DB_file {
public:
    // The meter, if any, counts all that the file is asked, and outlives it.
    DB_file(const std::filesystem::path& path, DB_mode mode, DB_meter_s* meter = nullptr);

    template <class... Values> DB_rows ask(const DB_sql& sql, const Values&... values) {
        return ask_with(sql, {to_value(values)...});
    }
    template <class... Values>
    int run(const DB_sql& sql, const Values&... values) {  // answers how many rows it changed
        return run_with(sql, {to_value(values)...});
    }
    DB_rows ask_with(const DB_sql& sql, const std::vector<DB_value>& values);
    int run_with(const DB_sql& sql, const std::vector<DB_value>& values);
    std::int64_t ask_last_id() const;  // of the row that was inserted last
    bool is_displaced() const;         // another file lies in its place, or none; false while a change or rows are open

private:
    template <class T> static DB_value to_value(const T& value) {
        if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
            return static_cast<std::int64_t>(value);
        else if constexpr (std::is_convertible_v<T, std::string_view> && !std::is_null_pointer_v<T>)
            return std::string(std::string_view(value));
        else
            return value;
    }
    std::unique_ptr<sqlite3, int (*)(sqlite3*)> m_file;
    DB_meter_s* m_meter;
};

// Several statements as one. It takes the right to write at once, so that what is read inside still holds when it is
// written.
class DB_change {
public:
    explicit DB_change(DB_file& file);
    ~DB_change();
    DB_change(const DB_change&) = delete;
    void keep();

private:
    DB_file& m_file;
    bool m_open = true;
};
