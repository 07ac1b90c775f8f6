/*
 * Writes a new "parts.db": first the common tables, then for each class its row, its attributes
 * with their options, and a table of its own for its records. DBC and QRY read this layout, so a
 * change here needs one there. An attribute's position is also the number of its column in the
 * records table, which is why write_attributes and write_records must count alike.
 */
#include "partbase/new_library.h"

#include <map>

#include "corebase/database.h"

using namespace QDS;

static void write_attributes(DB_file& file, int of, const std::vector<DBC_new_attribute_s>& attributes) {
    // Positions start at 1 and follow the order of the list, so the second attribute is kept in
    // column a2.
    for (int position = 0; const DBC_new_attribute_s& attribute : attributes) {
        file.run("INSERT INTO attribute (class, position, name, label, type, measure) VALUES (?, ?, ?, ?, ?, ?)"_sql,
                 of, ++position, attribute.name, attribute.label, std::string(1, attribute.type),
                 attribute.is_length ? "length" : "");
        // Asked for before the options go in, since those are inserts too.
        const std::int64_t id = file.ask_last_id();
        for (int row = 0; const auto& [label, value] : attribute.options)
            file.run("INSERT INTO option VALUES (?, ?, ?, ?)"_sql, id, ++row, label, value);
    }
}

static void write_records(DB_file& file, int of, const DBC_new_class_s& described) {
    // Columns are named by number, so an attribute's name never becomes part of a statement. Two
    // attributes, a text and a real, give ", a1 TEXT, a2 REAL" and ", ?, ?".
    DB_sql columns, places;
    for (int column = 0; const DBC_new_attribute_s& attribute : described.attributes) {
        columns += ", a"_sql + ++column;
        columns += attribute.type == 's' ? " TEXT"_sql : attribute.type == 'i' ? " INTEGER"_sql : " REAL"_sql;
        places += ", ?"_sql;
    }
    file.run("CREATE TABLE records_"_sql + of + " (key TEXT UNIQUE, file TEXT"_sql + columns + ")"_sql);
    const DB_sql insert = "INSERT INTO records_"_sql + of + " VALUES (?, ?"_sql + places + ")"_sql;
    for (const DBC_new_record_s& record : described.records) {
        // The key and the file come first, as in the table. After them a record needs exactly one
        // value for each attribute, in the same order, to fill all the places.
        std::vector<DB_value> values{record.key, record.file};
        values.insert(values.end(), record.values.begin(), record.values.end());
        file.run_with(insert, values);
    }
}

void QDS::DBC_write_library(const std::filesystem::path& folder, const std::vector<DBC_new_class_s>& classes,
                            const std::vector<std::string>& presets) {
    std::filesystem::create_directories(folder);
    // The old database has to go first, or its tables would be in the way of the new ones.
    std::filesystem::remove(folder / "parts.db");
    DB_file file(folder / "parts.db", DB_read_write);
    DB_change change(file);
    file.run(
        "CREATE TABLE class (id INTEGER PRIMARY KEY, parent INTEGER, position INTEGER, name TEXT UNIQUE, label TEXT, "
        "query TEXT, pictures TEXT)"_sql);
    file.run(
        "CREATE TABLE attribute (id INTEGER PRIMARY KEY, class INTEGER, position INTEGER, name TEXT, label TEXT, "
        "type TEXT, measure TEXT)"_sql);
    file.run("CREATE INDEX attributes_of_class ON attribute (class)"_sql);
    file.run("CREATE TABLE option (attribute INTEGER, position INTEGER, label TEXT, value TEXT)"_sql);
    file.run("CREATE INDEX options_of_attribute ON option (attribute)"_sql);
    file.run("CREATE TABLE preset (list TEXT, position INTEGER, text TEXT)"_sql);
    std::map<std::string, int> ids;
    for (const DBC_new_class_s& described : classes) {
        // Ids count from 1, which leaves 0 free to mean "no parent".
        const int id = static_cast<int>(ids.size()) + 1;
        ids[described.name] = id;
        // A parent must come earlier in the list, or ids.at throws. A class without attributes
        // gets "NOQUERY", which makes a query refuse it, and so none asks for the records table
        // that it doesn't get.
        file.run("INSERT INTO class VALUES (?, ?, ?, ?, ?, ?, ?)"_sql, id,
                 described.parent.empty() ? 0 : ids.at(described.parent), id, described.name, described.label,
                 described.attributes.empty() ? "NOQUERY" : "", described.pictures);
        write_attributes(file, id, described.attributes);
        if (!described.attributes.empty()) write_records(file, id, described);
    }
    // Presets count from 0, unlike the other positions, so AskListValue finds the first one at
    // index 0.
    for (int position = 0; const std::string& text : presets)
        file.run("INSERT INTO preset VALUES ('template_attributes', ?, ?)"_sql, position++, text);
    // Reached only when all rows are written; an exception on the way skips it.
    change.keep();
}
