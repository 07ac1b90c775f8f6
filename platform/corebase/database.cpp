#include "corebase/database.h"

#include <sqlite3.h>

#include <exception>
#include <map>

#include "corebase/clock.h"
#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "corebase/text.h"

static const ERROR_texts texts{{DB_failed, "The database failed. The log tells more."},
                               {DB_locked, "The database is in use by another session."},
                               {DB_damaged, "The file is damaged, or is no database."},
                               {DB_conflict, "The database refuses the entry."},
                               {DB_unreachable, "The database can't be opened or written."},
                               {DB_full, "The disk is full."}};

[[noreturn]] static void fail(sqlite3* file) {
    static const std::map<int, int> codes{{SQLITE_BUSY, DB_locked},          {SQLITE_LOCKED, DB_locked},
                                          {SQLITE_CORRUPT, DB_damaged},      {SQLITE_NOTADB, DB_damaged},
                                          {SQLITE_CONSTRAINT, DB_conflict},  {SQLITE_CANTOPEN, DB_unreachable},
                                          {SQLITE_READONLY, DB_unreachable}, {SQLITE_FULL, DB_full}};
    const int reason = sqlite3_extended_errcode(file);
    ERROR_lprintf("Database error %d: %s\n", reason, sqlite3_errmsg(file));
    const auto code = codes.find(reason & 0xff);
    ERROR_raise(code == codes.end() ? DB_failed : code->second, "database", __LINE__);
}

// ---- What it costs ----
namespace {
class Metered {  // from here to the end of the block; what throws there is an error
public:
    explicit Metered(DB_meter_s* meter) : m_meter(meter), m_start(meter ? CLOCK_ask_seconds() : 0) {}
    Metered(const Metered&) = delete;
    ~Metered() {
        if (!m_meter) return;
        m_meter->real += CLOCK_ask_seconds() - m_start;
        if (std::uncaught_exceptions() > m_exceptions) ++m_meter->errors;
    }

private:
    DB_meter_s* m_meter;
    double m_start;
    int m_exceptions = std::uncaught_exceptions();  // a change is taken back while one is on its way
};
}  // namespace

// ---- Statements ----
DB_sql operator""_sql(const char* literal, std::size_t size) {
    DB_sql sql;
    sql.m_text.assign(literal, size);
    return sql;
}

DB_sql& DB_sql::operator+=(const DB_sql& more) {
    m_text += more.m_text;
    return *this;
}

DB_sql& DB_sql::operator+=(std::int64_t number) {
    m_text += std::to_string(number);
    return *this;
}

static int bind(sqlite3_stmt* statement, int place, const DB_value& value) {
    struct Binder {
        sqlite3_stmt* statement;
        int place;
        int operator()(std::nullptr_t) const { return sqlite3_bind_null(statement, place); }
        int operator()(std::int64_t number) const { return sqlite3_bind_int64(statement, place, number); }
        int operator()(double number) const { return sqlite3_bind_double(statement, place, number); }
        int operator()(const std::string& text) const {
            return sqlite3_bind_text64(statement, place, text.data(), text.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
        }
        int operator()(DB_bytes value) const {  // no bytes are not the same as none
            return value.bytes.empty()
                       ? sqlite3_bind_zeroblob(statement, place, 0)
                       : sqlite3_bind_blob64(statement, place, value.bytes.data(), value.bytes.size(), SQLITE_STATIC);
        }
    };
    return std::visit(Binder{statement, place}, value);
}

// ---- Rows ----
bool DB_rows::next() {
    const Metered metered(m_meter);
    const int result = sqlite3_step(m_statement.get());
    if (result != SQLITE_ROW && result != SQLITE_DONE) fail(sqlite3_db_handle(m_statement.get()));
    if (m_meter && result == SQLITE_ROW) ++m_meter->rows;
    return result == SQLITE_ROW;
}

bool DB_rows::is_null(int column) const { return sqlite3_column_type(m_statement.get(), column) == SQLITE_NULL; }
std::int64_t DB_rows::integer(int column) const { return sqlite3_column_int64(m_statement.get(), column); }
double DB_rows::real(int column) const { return sqlite3_column_double(m_statement.get(), column); }

std::string DB_rows::text(int column) const {
    const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(m_statement.get(), column));
    return text ? std::string(text, sqlite3_column_bytes(m_statement.get(), column)) : "";
}

std::string DB_rows::bytes(int column) const {
    const auto* bytes = static_cast<const char*>(sqlite3_column_blob(m_statement.get(), column));
    return bytes ? std::string(bytes, sqlite3_column_bytes(m_statement.get(), column)) : "";
}

// ---- Files ----
// A foreign file's tables may be views, and its triggers anything.
static void distrust(sqlite3* file) {
    for (const int right : {SQLITE_DBCONFIG_ENABLE_TRIGGER, SQLITE_DBCONFIG_ENABLE_VIEW, SQLITE_DBCONFIG_TRUSTED_SCHEMA,
                            SQLITE_DBCONFIG_ENABLE_LOAD_EXTENSION})
        sqlite3_db_config(file, right, 0, nullptr);
    sqlite3_exec(file, "PRAGMA cell_size_check = ON; PRAGMA mmap_size = 0", nullptr, nullptr, nullptr);
}

// SQLite's own knows only the letters of ASCII.
static void to_lower(sqlite3_context* context, int, sqlite3_value** texts) {
    const auto* text = reinterpret_cast<const char*>(sqlite3_value_text(texts[0]));
    if (!text) return sqlite3_result_null(context);
    const std::string lower = QDS::UString(std::string(text, sqlite3_value_bytes(texts[0]))).to_lower().to_locale();
    sqlite3_result_text64(context, lower.data(), lower.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
}

DB_file::DB_file(const std::filesystem::path& path, DB_mode mode, DB_meter_s* meter)
    : m_file(nullptr, sqlite3_close_v2), m_meter(meter) {
    const int flags = mode == DB_read_only ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE;
    // From the root, since SQLite takes some names for addresses or for no file at all.
    const std::string name = mode == DB_in_memory ? ":memory:" : std::filesystem::absolute(path).string();
    sqlite3* file = nullptr;
    const int result = sqlite3_open_v2(name.c_str(), &file, flags, nullptr);
    m_file.reset(file);
    if (!file) throw std::bad_alloc();
    if (result != SQLITE_OK) fail(file);
    sqlite3_busy_timeout(file, DB_patience);
    sqlite3_create_function(file, "to_lower", 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC | SQLITE_INNOCUOUS, nullptr,
                            to_lower, nullptr, nullptr);
    sqlite3_db_config(file, SQLITE_DBCONFIG_DEFENSIVE, 1, nullptr);
    if (mode == DB_read_only) distrust(file);
    ask("SELECT count(*) FROM sqlite_schema"_sql).next();  // finds out what the file is
    if (mode != DB_read_only) run("PRAGMA foreign_keys = ON"_sql);
}

DB_rows DB_file::ask_with(const DB_sql& sql, const std::vector<DB_value>& values) {
    const Metered metered(m_meter);
    if (m_meter) ++m_meter->calls;
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v2(m_file.get(), sql.text().data(), sql.text().size(), &statement, nullptr) != SQLITE_OK)
        fail(m_file.get());
    DB_rows rows;
    rows.m_statement = {statement, sqlite3_finalize};
    rows.m_meter = m_meter;
    int place = 0;
    for (const DB_value& value : values)
        if (bind(statement, ++place, value) != SQLITE_OK) fail(m_file.get());
    return rows;
}

int DB_file::run_with(const DB_sql& sql, const std::vector<DB_value>& values) {
    const int before = sqlite3_total_changes(m_file.get());
    for (DB_rows rows = ask_with(sql, values); rows.next();) {}
    return sqlite3_total_changes(m_file.get()) == before ? 0 : sqlite3_changes(m_file.get());
}

std::int64_t DB_file::ask_last_id() const { return sqlite3_last_insert_rowid(m_file.get()); }

bool DB_file::is_displaced() const {
    int has_moved = 0;
    sqlite3_file_control(m_file.get(), "main", SQLITE_FCNTL_HAS_MOVED, &has_moved);
    return has_moved && sqlite3_get_autocommit(m_file.get()) && !sqlite3_next_stmt(m_file.get(), nullptr);
}

// ---- Changes ----
DB_change::DB_change(DB_file& file) : m_file(file) { file.run("BEGIN IMMEDIATE"_sql); }

DB_change::~DB_change() {
    // SQLite itself has taken it back after some failures; then this one fails.
    if (m_open) ERROR_contain([&] { m_file.run("ROLLBACK"_sql); });
}

void DB_change::keep() {
    m_file.run("COMMIT"_sql);
    m_open = false;
}
