// A search for objects: what is asked for, and what was found. find_objects.cpp has its dialog.
#pragma once
#include "corebase/om_attributes.h"
#include "qdutilsint/diagnostics/find_objects.h"
#include "widgetry/dialogs/mt_item.h"

namespace QDS::FindObjects {

inline constexpr const char* source = "ui_debug_find_objects";
std::string cut_name(std::string name);  // to what a line holds

// ---- Attributes, and what they must hold (find_objects_criteria.cpp) ----
struct Criterion {
    std::string index, operation;  // as typed: "[1]" and "!=5"
    std::vector<int> indices{};
    bool differs = false;  // "!="
    OM_value_s value{};
};

struct AttributeEntry {
    AttributeEntry(const OM::ClassInfo& info, const OM::AttributeInfo& attribute);
    bool is_array() const { return !description.sizes.empty(); }
    int ask_line_count() const { return is_array() ? 1 + static_cast<int>(criteria.size()) : 1; }
    void add_lines(MT_rows& lines) const;  // an array's first line tells its size
    bool is_met_by(OM::Object* object) const;

    OM::AttributeInfo attribute;
    OM_attribute_description_s description;
    std::vector<Criterion> criteria{};  // by their indices; a plain attribute has at most one
};

std::string cut_type_column(const std::string& line);

struct Entry {  // what was typed: an attribute, and maybe an index and a criterion
    Entry(const std::string& text, std::vector<AttributeEntry>& attributes);

    const char* complaint = nullptr;  // the rest holds only without one
    AttributeEntry* attribute = nullptr;
    Criterion criterion{};
    bool has_index = false, has_operation = false;

private:
    const char* read_indices();
};
const char* read_value(int type, Criterion* criterion);  // from its operation; answers a complaint or null

// ---- Searching (find_objects_search.cpp) ----
struct Location {
    tag_t part;  // null for the entire session
    std::string name;
};
std::vector<Location> ask_locations();

struct Found {
    tag_t object;
    std::string name;
};

}  // namespace QDS::FindObjects

struct UI_DEBUG_find_object_data_s {
    UI_DEBUG_find_object_data_s() : locations(QDS::FindObjects::ask_locations()) {}
    void search();                             // for what the following say
    int find_living(int from, int way) const;  // the nearest row from there on; -1 when there is none
    bool has_selected() const;                 // an object that hasn't been deleted since

    const QDS::OM::ClassInfo* of_class = nullptr;
    int location = -1;  // a row of the list, like all that follow; -1 is none
    int exactly = 0;    // 1: no objects of derived classes
    std::vector<QDS::FindObjects::AttributeEntry> attributes{};

    std::string class_filter{}, attribute_text{};
    std::vector<const QDS::OM::ClassInfo*> classes{};  // that the filter lets through
    std::vector<QDS::FindObjects::Location> locations;
    std::vector<QDS::FindObjects::Found> objects{};
    int selected_attribute = -1, selected_object = -1;
    bool objects_stale = false, attributes_stale = false;  // to be made anew before they are shown
};
