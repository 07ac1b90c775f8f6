// What the user types of an attribute: "count=5", "name!=", "sizes[1]=3".
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "corebase/text.h"
#include "src/diagnostics/find_objects.h"

using namespace QDS;
using namespace QDS::FindObjects;

// ---- Lines ----
static std::size_t ask_type_width() {
    static const std::size_t width = [] {
        std::size_t longest = 0;
        for (int type = 0; type < OM_attribute_type_count; ++type)
            longest = std::max(longest, std::string_view(OM_ask_type_string(type)).size());
        return longest;
    }();
    return width;
}
static std::string write_attribute_name(int type, const std::string& name) {  // the type in a column of its own
    std::string line = OM_ask_type_string(type);
    line.resize(ask_type_width(), ' ');
    return cut_name(line + " " + name);
}
std::string FindObjects::cut_type_column(const std::string& line) {
    return line.substr(std::min(line.size(), ask_type_width() + 1));
}

AttributeEntry::AttributeEntry(const OM::ClassInfo& info, const OM::AttributeInfo& attribute)
    : attribute(attribute), description(OM_ask_attribute_description(info, attribute)) {}

void AttributeEntry::add_lines(MT_rows& lines) const {
    std::string dimensions;
    for (const int size : description.sizes) dimensions += size < 0 ? "[]" : "[" + std::to_string(size) + "]";
    const std::string name = write_attribute_name(description.type, attribute.name);
    if (is_array() || criteria.empty()) lines.push_back(name + dimensions);
    for (const auto& [index, operation, indices, differs, value] : criteria) lines.push_back(name + index + operation);
}

// ---- Testing an object ----
static bool are_equal(int type, const OM_value_s& one, const OM_value_s& other) {
    constexpr double tolerance = 1e-10;
    if (type == OM_real) return std::abs(one.real - other.real) <= tolerance;
    if (type == OM_string) return one.text == other.text;
    return one.integer == other.integer;
}

bool AttributeEntry::is_met_by(OM::Object* object) const {
    return std::ranges::all_of(criteria, [&](const Criterion& criterion) {
        const int index = criterion.indices.empty() ? 0 : criterion.indices[0];
        const auto value = OM_ask_attribute_value(object, attribute, description, index);
        return value && are_equal(description.type, *value, criterion.value) != criterion.differs;
    });
}

// ---- Reading values ----
// A zero must be written in full, so that no word passes for one.
static bool read_integer(const std::string& text, OM_value_s* value) {
    value->integer = std::atoi(text.c_str());
    return value->integer || text == "0";
}
static bool read_tag(const std::string& text, OM_value_s* value) {
    value->integer = static_cast<tag_t>(std::strtoul(text.c_str(), nullptr, 10));
    return value->integer || text == "0" || text == "NULL_TAG";
}
static bool read_pointer(const std::string& text, OM_value_s* value) {
    constexpr int hexadecimal = 16;
    const char* digits = text.c_str() + text.starts_with('&');
    value->integer = static_cast<std::int64_t>(std::strtoull(digits, nullptr, hexadecimal));
    return value->integer || text == "0" || text == "NULL";
}
static bool read_real(const std::string& text, OM_value_s* value) {
    value->real = std::atof(text.c_str());
    return value->real != 0 || text == "0.0";
}
static bool read_logical(const std::string& text, OM_value_s* value) {
    value->integer = UString(text).equal_i("true");
    return value->integer || UString(text).equal_i("false");
}
static bool read_character(const std::string& text, OM_value_s* value) {
    if (text.size() != 1) return false;
    value->integer = static_cast<unsigned char>(text[0]);
    return true;
}
static bool read_string(const std::string& text, OM_value_s* value) {
    value->text = text;
    return true;
}

const char* FindObjects::read_value(int type, Criterion* criterion) {
    static constexpr struct {
        int type;
        bool (*read)(const std::string& text, OM_value_s* value);
        const char* complaint;
    } kinds[] = {{OM_logical, read_logical, "Invalid logical value for attribute"},
                 {OM_character, read_character, "Invalid character value for attribute"},
                 {OM_integer, read_integer, "Invalid integer value for attribute"},
                 {OM_pointer, read_pointer, "Invalid value for pointer attribute"},
                 {OM_real, read_real, "Invalid real value for attribute"},
                 {OM_tag, read_tag, "Invalid tag value for attribute"},
                 {OM_string, read_string, ""}};
    const auto kind = std::ranges::find(kinds, type, [](const auto& kind) { return kind.type; });
    if (kind == std::end(kinds)) return "Specifying values of this type is not implemented";
    criterion->differs = criterion->operation.starts_with('!');
    return kind->read(criterion->operation.substr(1 + criterion->differs), &criterion->value) ? nullptr
                                                                                              : kind->complaint;
}

// ---- Reading what was typed ----
// No blanks are skipped: "count = 5" asks for an attribute whose name ends with one.
Entry::Entry(const std::string& text, std::vector<AttributeEntry>& attributes) {
    const std::size_t bracket = text.find('['), mark = text.find('!'), equals = text.find('=');
    std::size_t operation = equals;
    if (equals != text.npos && mark < equals) operation = mark;
    const bool is_split = operation != equals && operation + 1 != equals;  // "a!b=1"
    if (is_split || (operation != text.npos && bracket != text.npos && bracket > operation)) {
        complaint = "Bad attribute syntax";
        return;
    }
    const std::string name = text.substr(0, std::min(bracket, operation));
    const auto named = std::ranges::find(attributes, name, [](const auto& entry) { return entry.attribute.name; });
    if (named == attributes.end()) {
        complaint = "No such attribute";
        return;
    }
    attribute = &*named;
    has_operation = operation != text.npos;
    has_index = bracket != text.npos;
    if (has_operation) criterion.operation = text.substr(operation);
    if (has_index) criterion.index = text.substr(bracket, operation == text.npos ? text.npos : operation - bracket);
    if (has_index || has_operation) complaint = read_indices();
}

const char* Entry::read_indices() {
    const std::vector<int>& sizes = attribute->description.sizes;
    std::string_view rest = criterion.index;
    if (sizes.empty() && has_index) return "Unexpected index for attribute";
    for (; !rest.empty(); rest.remove_prefix(rest.find(']') + 1)) {
        if (rest[0] != '[') return "Bad attribute syntax";
        if (criterion.indices.size() == sizes.size()) return "Unexpected index for attribute";
        const int size = sizes[criterion.indices.size()];
        const int index = std::atoi(std::string(rest.substr(1)).c_str());
        if (!index && !rest.starts_with("[0]")) return "Bad index for attribute";
        if (index < 0 || (size > 0 && index >= size)) return "Index out of range";
        if (rest.find(']') == rest.npos) return "Bad index for attribute";
        criterion.indices.push_back(index);
    }
    return criterion.indices.size() < sizes.size() ? "Missing index for attribute" : nullptr;
}
