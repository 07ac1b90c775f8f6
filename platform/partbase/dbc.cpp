/*
 * Reads a part library from its "parts.db" and answers questions about its classes, attributes and
 * values. The constructor loads the whole class tree, while attributes are read class by class
 * when AskAttributes is first called, and are then kept. Handles point into the names of objects
 * that the library owns, so they last as long as it does. Classes are found by the text of a
 * handle but attributes by its address, so an attribute is known only once AskAttributes or
 * AskSearchAttributes has read its class.
 */
#include "partbase/dbc.h"

#include <unordered_map>

#include "corebase/database.h"

namespace QDS {

DBC::DBC() = default;
DBC::~DBC() = default;

DBC::DBC(const std::filesystem::path& folder)
    : m_folder(std::filesystem::weakly_canonical(folder)),
      m_file(std::make_unique<DB_file>(folder / "parts.db", DB_read_only)) {
    std::unordered_map<std::int64_t, DBC_class_s*> by_id;
    std::vector<std::int64_t> parents;
    for (DB_rows rows = m_file->ask("SELECT id, parent, name, label, query, pictures FROM class ORDER BY position"_sql);
         rows.next();) {
        // Each class has its own allocation, so the pointers in by_id, the handles and the
        // string_view keys taken from its name stay valid while m_classes grows.
        m_classes.push_back(std::make_unique<DBC_class_s>(
            DBC_class_s{static_cast<int>(rows.integer(0)), rows.text(2), rows.text(3),
                        rows.is_null(4) ? std::nullopt : std::optional(rows.text(4)), rows.text(5)}));
        parents.push_back(rows.integer(1));
        by_id[rows.integer(0)] = m_classes.back().get();
        m_classes_by_name[m_classes.back()->name] = m_classes.back().get();
    }
    // This takes a second pass, since the order by position may bring a class before its parent. A
    // parent id that no class has, such as 0, puts the class at the top.
    for (std::size_t i = 0; i < m_classes.size(); ++i)
        if (const auto parent = by_id.find(parents[i]); parent != by_id.end())
            parent->second->subclasses.push_back(m_classes[i]->name.c_str());
        else
            m_top.push_back(m_classes[i]->name.c_str());
}

// ---- Classes ----
const DBC_class_s* DBC::FindClass(const char* handle) const {
    // Null is treated like an unknown name, so callers need no check of their own.
    const auto found = handle ? m_classes_by_name.find(handle) : m_classes_by_name.end();
    return found == m_classes_by_name.end() ? nullptr : found->second;
}

const std::vector<const char*>& DBC::AskSubclasses(const char* above) const {
    // Static, since a reference to it is returned for an unknown class.
    static const std::vector<const char*> none;
    if (!above) return m_top;
    const DBC_class_s* found = FindClass(above);
    return found ? found->subclasses : none;
}

const char* DBC::AskClassLabel(const char* of) const {
    const DBC_class_s* found = FindClass(of);
    return found ? found->label.c_str() : "";
}

const char* DBC::AskClassQuery(const char* of) const {
    const DBC_class_s* found = FindClass(of);
    return found && found->query ? found->query->c_str() : nullptr;
}

// Links count by where they lead.
std::string DBC::find_file(const std::string& name) const {
    std::error_code error;
    const std::filesystem::path path = std::filesystem::canonical(m_folder / name, error);
    // The path has its links and ".." resolved by now, so it must begin with all parts of
    // m_folder: in /lib, "../x.png" leads to /x.png and is refused. Comparing part by part also
    // keeps /lib2 from passing for /lib.
    const auto [end, rest] = std::mismatch(m_folder.begin(), m_folder.end(), path.begin(), path.end());
    const bool inside = !error && end == m_folder.end() && std::filesystem::is_regular_file(path, error);
    return inside ? path.string() : "";
}

std::string DBC::AskClassPictures(const char* of) const {
    const DBC_class_s* found = FindClass(of);
    std::string left = found ? found->pictures : "", pictures;
    // Each round takes one entry up to its semicolon. If only a.png is there,
    // "qry=a.png;rset=b.png;" becomes "qry=", the full path of a.png and ";". Text after the last
    // semicolon is left out.
    for (std::size_t end; (end = left.find(';')) != std::string::npos; left.erase(0, end + 1)) {
        const std::size_t sign = left.find('=');
        // An equals sign beyond the semicolon belongs to a later entry, so this one names no file
        // and is dropped.
        const std::string file = sign < end ? find_file(left.substr(sign + 1, end - sign - 1)) : "";
        if (!file.empty()) pictures += left.substr(0, sign + 1) + file + ";";
    }
    return pictures;
}

std::string DBC::AskPartFile(const char* of, const std::string& key) const {
    const DBC_class_s* found = FindClass(of);
    if (!found) return "";
    // Each class has its own table of records, named by its id: class 3 has records_3.
    DB_rows rows = m_file->ask("SELECT file FROM records_"_sql + found->id + " WHERE key = ?"_sql, key);
    return rows.next() ? find_file(rows.text(0)) : "";
}

// ---- Attributes ----
const std::vector<const DBC_attribute_s*>& DBC::AskAttributes(const DBC_class_s& of) const {
    // Reading a class twice would make new handles for the same attributes, and handles are
    // compared by address.
    if (of.attributes) return *of.attributes;
    std::vector<const DBC_attribute_s*> attributes;
    for (DB_rows rows = m_file->ask("SELECT id, position, name, label, type, measure FROM attribute WHERE class = ? "
                                    "ORDER BY position"_sql,
                                    of.id);
         rows.next();) {
        const std::string type = rows.text(4);
        auto attribute = std::make_unique<DBC_attribute_s>(
            DBC_attribute_s{rows.text(2), rows.text(3), type.empty() ? 's' : type[0], rows.text(5) == "length",
                            static_cast<int>(rows.integer(0)), static_cast<int>(rows.integer(1))});
        attributes.push_back(attribute.get());
        // Moving the pointer leaves the attribute itself in place, so the address of its name
        // stays good as key and as handle.
        m_attributes[attribute->name.c_str()] = std::move(attribute);
    }
    return of.attributes.emplace(std::move(attributes));
}

std::vector<const char*> DBC::AskSearchAttributes(const char* of) const {
    std::vector<const char*> handles;
    if (const DBC_class_s* found = FindClass(of))
        for (const DBC_attribute_s* attribute : AskAttributes(*found)) handles.push_back(attribute->name.c_str());
    return handles;
}

const DBC_attribute_s* DBC::find_attribute(const char* handle) const {
    const auto found = m_attributes.find(handle);
    return found == m_attributes.end() ? nullptr : found->second.get();
}

std::string DBC::AskAttributeLabel(const char* attribute) const {
    const DBC_attribute_s* found = find_attribute(attribute);
    return found ? found->label : "";
}

char DBC::AskAttributeType(const char* attribute) const {
    const DBC_attribute_s* found = find_attribute(attribute);
    return found ? found->type : 's';
}

std::vector<DBC_option_s> DBC::AskAttributeOptions(const char* attribute) const {
    std::vector<DBC_option_s> options;
    if (const DBC_attribute_s* found = find_attribute(attribute))
        for (DB_rows rows =
                 m_file->ask("SELECT label, value FROM option WHERE attribute = ? ORDER BY position"_sql, found->id);
             rows.next();)
            options.push_back({rows.text(0), rows.text(1)});
    return options;
}

std::string DBC::AskColumnTitle(const char* column) const {
    // The key column is no attribute, so it is told by its text before the search by address. A
    // column that isn't known is its own title.
    if (column == std::string_view(DBC_key_column)) return "Part";
    const DBC_attribute_s* found = find_attribute(column);
    if (!found) return column;
    return found->is_length ? found->label + (IsInInches() ? " (in)" : " (mm)") : found->label;
}

// ---- Values by name ----
void DBC::SetListValues(const std::string& list, std::map<int, std::string> values) {
    m_list_values[list] = std::move(values);
}

std::optional<std::string> DBC::AskListValue(const std::string& list, int index) const {
    // Given values win index by index: an index that the given list lacks is still looked up in
    // the database.
    if (const auto given = m_list_values.find(list); given != m_list_values.end())
        if (const auto value = given->second.find(index); value != given->second.end()) return value->second;
    // A library made without a folder has no database to ask.
    if (!m_file) return {};
    DB_rows rows = m_file->ask("SELECT text FROM preset WHERE list = ? AND position = ?"_sql, list, index);
    return rows.next() && !rows.is_null(0) ? std::optional(rows.text(0)) : std::nullopt;
}

std::string DBC::AskValue(const std::string& name) const {
    const auto found = m_values.find(name);
    return found == m_values.end() ? "" : found->second;
}

}  // namespace QDS
