// The database of a part library.
#pragma once
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class DB_file;

namespace QDS {

struct DBC_option_s {
    std::string label, value;  // as it is shown, and as a query has it
};
struct DBC_attribute_s {
    std::string name, label;
    char type;       // 'i' integer, 'd' real, 's' text
    bool is_length;  // kept in millimetres, and asked for in the library's units
    int id, column;  // in the database
};
struct DBC_class_s;

// Classes and attributes go by handles: texts that live as long as the library, and are compared by their addresses.
// As a class, null stands for the library itself, above all its classes.
class DBC {
public:
    DBC();                                              // has no classes, only values
    explicit DBC(const std::filesystem::path& folder);  // throws what its "parts.db" does (corebase/database.h)
    virtual ~DBC();

    // ---- Classes ----
    const std::vector<const char*>& AskSubclasses(const char* above) const;
    int AskSubclassCount(const char* above) const { return static_cast<int>(AskSubclasses(above).size()); }
    const char* AskClassLabel(const char* of) const;
    const char* AskClassQuery(const char* of) const;     // "NOQUERY" or null where it can't be searched
    std::string AskClassPictures(const char* of) const;  // "qry=<file>;rset=<file>;", of those files that are there
    std::string AskPartFile(const char* of, const std::string& key) const;  // of a record; empty: there is none

    // ---- Attributes ----
    std::vector<const char*> AskSearchAttributes(const char* of) const;
    std::string AskAttributeLabel(const char* attribute) const;
    std::vector<DBC_option_s> AskAttributeOptions(const char* attribute) const;
    char AskAttributeType(const char* attribute) const;
    std::pair<std::string, std::string> AskAttributeDelimiters() const { return {}; }  // around its name in a condition
    std::string AskColumnTitle(const char* column) const;                              // of a record set

    // ---- Values by name ----
    std::optional<std::string> AskListValue(const std::string& list, int index) const;
    void SetListValues(const std::string& list, std::map<int, std::string> values);  // in place of the database's
    void SetValue(const std::string& name, const std::string& value) { m_values[name] = value; }
    std::string AskValue(const std::string& name) const;
    virtual void Evaluate(const std::string& /*name*/) {}  // makes values of others
    bool IsInInches() const { return AskValue("search_units") == "1"; }

    // ---- For queries ----
    DB_file& AskFile() const { return *m_file; }
    const DBC_class_s* FindClass(const char* handle) const;
    const std::vector<const DBC_attribute_s*>& AskAttributes(const DBC_class_s& of) const;

private:
    const DBC_attribute_s* find_attribute(const char* handle) const;
    std::string find_file(const std::string& name) const;

    std::filesystem::path m_folder;
    std::unique_ptr<DB_file> m_file;
    std::vector<std::unique_ptr<DBC_class_s>> m_classes;
    std::map<std::string_view, DBC_class_s*> m_classes_by_name;
    std::vector<const char*> m_top;  // classes
    mutable std::map<const char*, std::unique_ptr<DBC_attribute_s>>
        m_attributes;  // by handle; of the classes asked for
    std::map<std::string, std::string> m_values;
    std::map<std::string, std::map<int, std::string>> m_list_values;
};

struct DBC_class_s {
    int id;
    std::string name, label;
    std::optional<std::string> query;
    std::string pictures;
    std::vector<const char*> subclasses{};
    mutable std::optional<std::vector<const DBC_attribute_s*>> attributes{};  // read when they are first asked for
};

constexpr const char* DBC_key_column = "part";

}  // namespace QDS
