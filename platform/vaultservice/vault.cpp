#include "vaultservice/vault.h"

#include <chrono>
#include <map>
#include <optional>
#include <sstream>

#include "corebase/cfi_turn.h"
#include "corebase/database.h"
#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "corebase/machine.h"
#include "corebase/trim.h"
#include "vaultservice/call_meter.h"

static const ERROR_texts texts{{VAULT_foreign, "The file is no vault, or has another format."}};

std::string VAULT_ask_system_user() { return SYS_ask_machine().user; }

VAULT_service_s& VAULT_service() {
    static auto& service = *new VAULT_service_s;
    return service;
}

// ---- The file ----
namespace {
struct Vault {
    DB_file file;
    std::map<std::string, std::int64_t> known_versions{};  // that this session has read or written last, by file name
    // The session has a turn beside the vault while it has locks: so others know that it lives.
    std::string session = CFI_create_unique_filename(), place{};  // none: it is in memory
    std::optional<CFI_turn> presence{};
};
}  // namespace

constexpr int mark_of_vaults = 0x56415531;  // and of their format

static std::int64_t ask_number(DB_file& file, const DB_sql& sql) {
    DB_rows rows = file.ask(sql);
    return rows.next() ? rows.integer(0) : 0;
}

static void make_tables(DB_file& file) {
    if (ask_number(file, "PRAGMA application_id"_sql) == mark_of_vaults) return;
    DB_change change(file);  // others may be starting, too
    if (ask_number(file, "PRAGMA application_id"_sql) == mark_of_vaults) return;
    if (ask_number(file, "SELECT count(*) FROM sqlite_schema"_sql)) ERROR_raise(VAULT_foreign, "vault", __LINE__);
    file.run("PRAGMA application_id = "_sql + mark_of_vaults);
    file.run("CREATE TABLE folder (id INTEGER PRIMARY KEY, parent INTEGER, name TEXT, UNIQUE (parent, name))"_sql);
    file.run(
        "CREATE TABLE item (id INTEGER PRIMARY KEY, number TEXT UNIQUE, name TEXT, type TEXT, "
        "folder INTEGER REFERENCES folder)"_sql);
    file.run("CREATE INDEX items_of_folder ON item (folder, number)"_sql);
    // The bytes come last, so that the rest is read without them. A revision that only has documents is of version 0.
    file.run(
        "CREATE TABLE revision (id INTEGER PRIMARY KEY, item INTEGER REFERENCES item, name TEXT, version INTEGER, "
        "locked_by TEXT, session TEXT, bytes BLOB, UNIQUE (item, name))"_sql);
    file.run("CREATE TABLE use (revision INTEGER REFERENCES revision, number TEXT, UNIQUE (revision, number))"_sql);
    file.run(
        "CREATE TABLE document (revision INTEGER REFERENCES revision, type TEXT, name TEXT, bytes BLOB, "
        "UNIQUE (revision, type, name))"_sql);
    file.run("INSERT INTO folder VALUES (?, NULL, 'Vault')"_sql, VAULT_root);
    change.keep();
}

static std::unique_ptr<Vault> open(const std::string& path, DB_mode mode) {
    std::unique_ptr<Vault> vault(new Vault{DB_file(path, mode, &VAULT_meter().sql)});
    make_tables(vault->file);
    if (mode != DB_in_memory) vault->place = std::filesystem::canonical(path);  // the same by each link
    return vault;
}

static std::unique_ptr<Vault>& opened_vault() {
    static auto& vault = *new std::unique_ptr<Vault>;
    return vault;
}
static Vault& vault() {
    if (!opened_vault()) opened_vault() = open("", DB_in_memory);
    return *opened_vault();
}

static std::vector<std::string> list_our_locks(DB_file& file) {
    std::vector<std::string> files;
    for (DB_rows rows =
             file.ask("SELECT number, revision.name FROM revision JOIN item ON item.id = item WHERE session = ?"_sql,
                      vault().session);
         rows.next();)
        files.push_back(std::string(VAULT_prefix) + rows.text(0) + "/" + rows.text(1));
    return files;
}

// A backup may have taken the vault's place. Until that is a whole vault, the former one stays.
static void follow_vault() {
    std::error_code none;
    if (!std::filesystem::exists(vault().place, none)) return;
    std::vector<std::string> locks;
    const int error = ERROR_catch("vault", [&] {
        DB_file present(vault().place, DB_read_write, &VAULT_meter().sql);
        if (ask_number(present, "PRAGMA application_id"_sql) != mark_of_vaults) return VAULT_foreign;
        locks = list_our_locks(vault().file);
        vault().file = std::move(present);
        return 0;
    });
    if (error) return;
    std::erase_if(vault().known_versions, [](const auto& known) { return !VAULT_exists(known.first); });
    for (const std::string& file : locks)
        if (!VAULT_lock(file, true)) ERROR_lprintf("%s is not locked any more\n", file.c_str());
}
static DB_file& file_of_vault() {
    if (!vault().place.empty() && vault().file.is_displaced()) follow_vault();
    return vault().file;
}

CFI_turn VAULT_take_turn_at_naming() { return CFI_take_turn_at_naming(CFI_split_filespec(vault().place).directory); }

void VAULT_open(const std::string& vault_file) { opened_vault() = open(vault_file, DB_read_write); }

// ---- Names ----
namespace {
struct Name {
    std::string number, revision, type, document;  // the last two are empty for a part file
    explicit Name(const std::string& file) {
        std::istringstream id(file.substr(std::min(VAULT_prefix.size(), file.size())));
        std::getline(id, number, '/');
        std::getline(id, revision, ';');
        std::getline(id, type, ';');
        std::getline(id, document);
    }
};
}  // namespace

bool VAULT_is_managed_name(const std::string& file) { return VAULT_service().active && file.starts_with(VAULT_prefix); }

std::string VAULT_tidy_name(const std::string& file) {
    const VAULT_call call(VAULT_services);
    const Name typed(file);
    const std::string wanted_number(STR_trim(typed.number)), wanted_revision(STR_trim(typed.revision));
    const auto first = [](DB_rows rows, const std::string& otherwise) {
        return rows.next() ? rows.text(0) : otherwise;
    };
    const std::string number =
        first(file_of_vault().ask("SELECT number FROM item WHERE number IN (?, ?) ORDER BY number <> ?"_sql,
                                  typed.number, wanted_number, typed.number),
              wanted_number);
    const std::string revision =
        first(file_of_vault().ask("SELECT name FROM revision WHERE item = (SELECT id FROM item WHERE number = ?) "
                                  "AND to_lower(trim(name)) = to_lower(?) ORDER BY name <> ?"_sql,
                                  number, wanted_revision, typed.revision),
              wanted_revision);
    const std::size_t end = VAULT_prefix.size() + typed.number.size() + 1 + typed.revision.size();
    return std::string(VAULT_prefix) + number + "/" + revision + file.substr(std::min(end, file.size()));
}

// ---- Reading ----
static DB_rows ask_revision(const DB_sql& what, const Name& name) {
    return file_of_vault().ask(
        "SELECT "_sql + what + " FROM revision WHERE item = (SELECT id FROM item WHERE number = ?) AND name = ?"_sql,
        name.number, name.revision);
}
static VAULT_id find_revision(const Name& name) {
    DB_rows rows = ask_revision("id"_sql, name);
    return rows.next() ? rows.integer(0) : 0;
}
static DB_rows ask_document(const DB_sql& what, const Name& name) {
    return file_of_vault().ask("SELECT "_sql + what + " FROM document WHERE revision = ? AND type = ? AND name = ?"_sql,
                               find_revision(name), name.type, name.document);
}

bool VAULT_exists(const std::string& file) {
    const VAULT_call call(VAULT_services);
    const Name name(file);
    if (!name.document.empty()) return ask_document("1"_sql, name).next();
    DB_rows rows = ask_revision("version"_sql, name);
    return rows.next() && rows.integer(0);
}

static std::shared_ptr<const std::string> read(const std::string& file, bool may_be_replaced) {
    const VAULT_call call(VAULT_services);
    const Name name(file);
    DB_rows rows =
        name.document.empty() ? ask_revision("version, bytes"_sql, name) : ask_document("1, bytes"_sql, name);
    if (!rows.next() || !rows.integer(0)) return nullptr;
    if (may_be_replaced && name.document.empty()) vault().known_versions[file] = rows.integer(0);
    return std::make_shared<const std::string>(rows.bytes(1));
}
std::shared_ptr<const std::string> VAULT_read(const std::string& file) { return read(file, true); }
std::shared_ptr<const std::string> VAULT_read_for_copy(const std::string& file) { return read(file, false); }

// ---- Locks ----
static std::string ask_turn(const std::string& session) { return vault().place + "." + session; }

static bool is_alive(const std::string& session) {
    if (session == vault().session) return true;
    if (vault().place.empty()) return false;
    if (CFI_is_turn_taken(ask_turn(session))) return true;
    const CFI_turn removes_what_is_left(ask_turn(session));
    return false;
}

// Unless another session has taken the lock over meanwhile.
static void release(VAULT_id revision, const std::string& session) {
    file_of_vault().run("UPDATE revision SET locked_by = NULL, session = NULL WHERE id = ? AND session = ?"_sql,
                        revision, session);
}

std::string VAULT_ask_locker(const std::string& file) {
    const VAULT_call call(VAULT_services);
    const VAULT_id revision = find_revision(Name(file));
    std::string user, session;
    if (DB_rows rows = file_of_vault().ask("SELECT locked_by, session FROM revision WHERE id = ?"_sql, revision);
        rows.next()) {
        user = rows.text(0);
        session = rows.text(1);
    }
    if (user.empty() || (user == VAULT_service().user && session == vault().session)) return "";
    if (is_alive(session)) return user;
    release(revision, session);
    return "";
}

bool VAULT_lock(const std::string& file, bool lock) {
    const VAULT_call call(VAULT_services);
    const std::string& session = vault().session;
    DB_change change(file_of_vault());
    const VAULT_id revision = find_revision(Name(file));
    if (!revision || VAULT_is_locked_by_another(file)) return false;
    release(revision, session);
    if (lock) {
        if (!vault().place.empty() && !vault().presence) vault().presence.emplace(ask_turn(session));
        file_of_vault().run("UPDATE revision SET locked_by = ?, session = ? WHERE id = ?"_sql, VAULT_service().user,
                            session, revision);
    }
    change.keep();
    if (!file_of_vault().ask("SELECT 1 FROM revision WHERE session = ?"_sql, session).next()) vault().presence.reset();
    return true;
}

bool VAULT_is_newer(const std::string& file) {
    const VAULT_call call(VAULT_services);
    DB_rows rows = ask_revision("version"_sql, Name(file));
    return rows.next() && rows.integer(0) != vault().known_versions[file];
}

void VAULT_release_locks() {
    DB_change change(file_of_vault());
    std::vector<VAULT_id> revisions;
    for (DB_rows rows = file_of_vault().ask("SELECT id FROM revision WHERE session = ?"_sql, vault().session);
         rows.next();)
        revisions.push_back(rows.integer(0));
    for (const VAULT_id revision : revisions) release(revision, vault().session);
    change.keep();
    vault().presence.reset();
}

// ---- Writing ----
static VAULT_id need_revision(const Name& name, const std::string& item_name, const std::string& item_type) {
    if (const VAULT_id revision = find_revision(name)) return revision;
    DB_file& file = file_of_vault();
    const std::string& user = VAULT_service().user;
    file.run("INSERT OR IGNORE INTO folder (parent, name) VALUES (?, ?)"_sql, VAULT_root, user);
    file.run(
        "INSERT OR IGNORE INTO item (number, name, type, folder) "
        "SELECT ?, ?, ?, id FROM folder WHERE parent = ? AND name = ?"_sql,
        name.number, item_name, item_type, VAULT_root, user);
    file.run("INSERT INTO revision (item, name, version) SELECT id, ?, 0 FROM item WHERE number = ?"_sql, name.revision,
             name.number);
    return file.ask_last_id();
}

static void note_uses(VAULT_id revision, const std::vector<std::string>& files) {
    file_of_vault().run("DELETE FROM use WHERE revision = ?"_sql, revision);
    for (const std::string& file : files)
        file_of_vault().run("INSERT OR IGNORE INTO use VALUES (?, ?)"_sql, revision, Name(file).number);
}

VAULT_answer VAULT_write(const std::string& file, std::string_view bytes, const VAULT_description_s* description) {
    const VAULT_call call(VAULT_services);
    DB_change change(file_of_vault());
    std::int64_t& known_version = vault().known_versions[file];
    const VAULT_id revision = need_revision(Name(file), description ? description->name : "", VAULT_part);
    if (VAULT_is_locked_by_another(file)) return VAULT_answer::locked;
    // No version comes twice, not even after a backup has brought back an earlier one.
    const std::int64_t version = std::chrono::system_clock::now().time_since_epoch().count();
    if (!file_of_vault().run("UPDATE revision SET bytes = ?, version = ? WHERE id = ? AND version = ?"_sql,
                             DB_bytes{bytes}, version, revision, known_version))
        return known_version ? VAULT_answer::out_of_date : VAULT_answer::taken;
    if (description) note_uses(revision, description->uses);
    change.keep();
    known_version = version;
    return VAULT_answer::done;
}

void VAULT_discard(const std::string& file) {
    const VAULT_call call(VAULT_services);
    DB_change change(file_of_vault());
    const VAULT_id revision = find_revision(Name(file));
    if (!revision || VAULT_is_newer(file) || VAULT_is_locked_by_another(file)) return;
    for (const DB_sql& table : {"use"_sql, "document"_sql})
        file_of_vault().run("DELETE FROM "_sql + table + " WHERE revision = ?"_sql, revision);
    file_of_vault().run("DELETE FROM revision WHERE id = ?"_sql, revision);
    file_of_vault().run("DELETE FROM item WHERE number = ? AND id NOT IN (SELECT item FROM revision)"_sql,
                        Name(file).number);
    change.keep();
    vault().known_versions.erase(file);
}

bool VAULT_store_document(const std::string& file, std::string_view bytes, const std::string& item_type,
                          bool replaces) {
    const VAULT_call call(VAULT_services);
    const Name name(file);
    DB_change change(file_of_vault());
    const VAULT_id revision = need_revision(name, name.document, item_type);
    if (VAULT_is_locked_by_another(file)) return false;
    file_of_vault().run((replaces ? "INSERT OR REPLACE"_sql : "INSERT"_sql) + " INTO document VALUES (?, ?, ?, ?)"_sql,
                        revision, name.type, name.document, DB_bytes{bytes});
    change.keep();
    return true;
}

// ---- Looking around ----
template <class Make> static auto collect(DB_rows rows, Make make) {
    std::vector<decltype(make(rows))> all;
    while (rows.next()) all.push_back(make(rows));
    return all;
}
static std::string first_text(const DB_rows& row) { return row.text(0); }

std::string VAULT_ask_folder_name(VAULT_id folder) {
    const VAULT_call call(VAULT_services);
    DB_rows rows = file_of_vault().ask("SELECT name FROM folder WHERE id = ?"_sql, folder);
    return rows.next() ? rows.text(0) : "";
}

std::vector<VAULT_folder_s> VAULT_ask_folders(VAULT_id folder) {
    const VAULT_call call(VAULT_services);
    return collect(file_of_vault().ask("SELECT id, name FROM folder WHERE parent = ? ORDER BY name"_sql, folder),
                   [](const DB_rows& row) {
                       return VAULT_folder_s{row.integer(0), row.text(1)};
                   });
}

// All at once: a question for each would make a large folder slow.
template <class Value> static std::vector<VAULT_item_s> find_items(const DB_sql& condition, const Value& value) {
    const VAULT_call call(VAULT_services);
    std::vector<VAULT_item_s> items;
    for (DB_rows rows = file_of_vault().ask("SELECT item.id, number, item.name, type, revision.name, "
                                            "EXISTS (SELECT 1 FROM use WHERE revision = revision.id) "
                                            "FROM item LEFT JOIN revision ON item = item.id WHERE "_sql +
                                                condition + " ORDER BY number, revision.id"_sql,
                                            value);
         rows.next();) {
        if (items.empty() || items.back().id != rows.integer(0))
            items.push_back({rows.integer(0), rows.text(1), rows.text(2), rows.text(3)});
        if (!rows.is_null(4)) items.back().revisions.push_back({rows.text(4), rows.integer(5) != 0});
    }
    return items;
}

std::vector<VAULT_item_s> VAULT_ask_items(VAULT_id folder) { return find_items("folder = ?"_sql, folder); }

VAULT_item_s VAULT_find_item(const std::string& number) {
    const std::vector<VAULT_item_s> found = find_items("number = ?"_sql, number);
    return found.empty() ? VAULT_item_s{} : found.front();
}

std::vector<std::string> VAULT_ask_uses(const std::string& file) {
    const VAULT_call call(VAULT_services);
    return collect(
        file_of_vault().ask("SELECT number FROM use WHERE revision = ? ORDER BY number"_sql, find_revision(Name(file))),
        first_text);
}

std::vector<VAULT_document_s> VAULT_ask_documents(const std::string& file) {
    const VAULT_call call(VAULT_services);
    return collect(file_of_vault().ask("SELECT type, name FROM document WHERE revision = ? ORDER BY type, name"_sql,
                                       find_revision(Name(file))),
                   [](const DB_rows& row) {
                       return VAULT_document_s{row.text(0), row.text(1)};
                   });
}
