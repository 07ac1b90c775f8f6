#include "corebase/om_attributes.h"

#include "corebase/error.h"

using namespace QDS::OM;

const char* OM_ask_type_string(int type) {
    static constexpr const char* names[OM_attribute_type_count] = {
        "logical", "char",   "int",    "short",     "pointer",  "real",   "float",  "long",
        "date",    "tag",    "set",    "map",       "function", "string", "record", "shape",
        "text",    "ki_tag", "matrix", "transform", "variant",  "list",   "link"};
    return type >= 0 && type < OM_attribute_type_count ? names[type] : "";
}

// ---- What an attribute can hold ----
// An attribute knows only how to store itself. So its type is what it accepts: it is given values as a file would hold
// them, and has to write the same again.
namespace {
class Reader final : public Archive {
public:
    using Archive::Archive;
    void reference(Object*& object, const std::type_info&) override { object = nullptr, take(); }
    void tag(tag_t& tag) override { tag = NULL_TAG, take(); }
    void shape(std::shared_ptr<const QDS::Zelt::Kernel>&) override {}
    std::uint64_t fields(std::uint64_t all, std::uint64_t) override { return all; }  // so a vector is three numbers
    int references = 0;

private:
    void take() { references += 1 + static_cast<int>(number(0)); }  // each takes a zero
};

// Puts what an attribute holds into a row, to be taken out value by value.
class Writer final : public Archive {
public:
    void reference(Object*& object, const std::type_info&) override { tags.push_back(OM_ask_object_tag(object)); }
    void tag(tag_t& tag) override { tags.push_back(tag); }
    void shape(std::shared_ptr<const QDS::Zelt::Kernel>&) override {}
    std::uint64_t fields(std::uint64_t all, std::uint64_t) override { return all; }
    std::vector<tag_t> tags;
};

class Specimen {  // of a class, which nobody else will see
public:
    Specimen(Object& object, const AttributeInfo& attribute)
        : m_attribute(attribute_of(object, attribute)), m_io(attribute.io) {}

    bool takes(const std::string& stored, int references = 0) const try {
        Reader reader(stored);
        m_io(m_attribute, reader);
        if (!reader.at_end() || reader.references != references) return false;
        Writer writer;
        m_io(m_attribute, writer);
        return references || writer.written() == stored;
    } catch (const std::exception&) { return false; }

    // A choice refuses what a newer version may know.
    bool is_choice() const try {
        Reader reader("\x7F");
        m_io(m_attribute, reader);
        return false;
    } catch (const QDS::Error::Exception& error) {
        return error.GetCode() == newer_archive;
    } catch (const std::exception&) { return false; }

private:
    Attribute& m_attribute;
    Io m_io;
};

using namespace std::string_literals;
constexpr std::size_t real_size = sizeof(double);
}  // namespace

static OM_attribute_description_s describe(const Specimen& specimen) {
    constexpr int most_reals = 16;                   // in a matrix
    const std::string no_number(real_size, '\xFF');  // whose bytes are no integer either
    const struct {
        int type;
        std::string taken, refused;
    } kinds[] = {{OM_logical, "\x01", "\x02"},
                 {OM_character, "\xFF\x01", "\xFF\xFF\xFF\xFF\x0F"},
                 {OM_integer, "\xFF\xFF\xFF\xFF\x0F", ""},
                 {OM_string, "\x01\xFF", ""},
                 {OM_real, no_number, ""}};

    if (specimen.takes("\0"s, 1)) return {OM_tag};
    if (specimen.takes("\x02\0\0"s, 2)) return {OM_tag, {-1}};
    if (specimen.takes("\0"s) && specimen.takes("\x01") && specimen.is_choice()) return {OM_integer};
    for (const auto& [type, taken, refused] : kinds) {
        if (specimen.takes(taken) && (refused.empty() || !specimen.takes(refused))) return {type};
        if (specimen.takes("\0"s) && specimen.takes("\x02" + taken + taken) &&
            (refused.empty() || !specimen.takes("\x01" + refused)))
            return {type, {-1}};
    }
    std::string reals = no_number;
    for (int count = 2; count <= most_reals; ++count)
        if (specimen.takes(reals += no_number)) return {OM_real, {count}};
    return {};
}

// ---- Records that say what they read as ----
namespace {
struct Named {
    const std::type_info* type;
    std::string attribute;
    OM_attribute_type read_as;
    OM_read_t read;
};
}  // namespace
static std::vector<Named>& readers() {
    static auto& readers = *new std::vector<Named>;
    return readers;
}
OM_attribute_reader::OM_attribute_reader(const std::type_info& type, const char* attribute, OM_attribute_type read_as,
                                         OM_read_t read) {
    readers().push_back({&type, attribute, read_as, read});
}
static const Named* find_reader(const ClassInfo& info, const AttributeInfo& attribute) {
    for (const Named& reader : readers())
        if (reader.attribute == attribute.name && IsSubClass(info, class_of(*reader.type))) return &reader;
    return nullptr;
}

OM_attribute_description_s OM_ask_attribute_description(const ClassInfo& info, const AttributeInfo& attribute) {
    if (const Named* reader = find_reader(info, attribute)) return {reader->read_as, {}, reader->read};
    if (!attribute.io) return {};
    const ClassInfo* made = &info;
    if (!info.make)
        for (const ClassInfo* derived : all_classes())
            if (derived->make && IsSubClass(*derived, info)) made = derived;
    const std::unique_ptr<Object> object = OM_make_specimen(*made);
    return describe({*object, attribute});
}

// ---- Values ----
static OM_value_s take(Archive& stored, int type) {
    OM_value_s value;
    if (type == OM_real)
        stored.bytes(&value.real, real_size);
    else if (type == OM_string)
        stored(value.text);
    else if (const std::uint64_t number = stored.number(0); number > UINT32_MAX)
        value.integer = static_cast<std::int64_t>(number);
    else
        value.integer = static_cast<std::int32_t>(number);  // as which a negative one is stored
    return value;
}

std::optional<OM_value_s> OM_ask_attribute_value(Object* object, const AttributeInfo& attribute,
                                                 const OM_attribute_description_s& description, int index) {
    const auto& [type, sizes, read] = description;
    if (read) return read(*object);
    if (!attribute.io || type == OM_record) return {};
    Writer writer;
    attribute.io(attribute_of(*object, attribute), writer);
    if (type == OM_tag) {
        if (index < 0 || index >= std::ssize(writer.tags)) return {};
        return OM_value_s{.integer = writer.tags[index]};
    }
    Reader stored(writer.written());
    const bool has_own_size = !sizes.empty() && sizes[0] < 0;
    const int size = has_own_size ? static_cast<int>(stored.number(0)) : sizes.empty() ? 1 : sizes[0];
    if (index < 0 || index >= size) return {};
    for (; index > 0; --index) take(stored, type);
    return take(stored, type);
}

std::string OM_ask_debug_object_name(const Object& object) {
    const auto* named = dynamic_cast<const MethodicObject*>(&object);
    std::string name = named ? named->GetUserObjectName() : "";
    const bool may_be_made_up = name.starts_with(object.om_class().name);
    if (may_be_made_up && name == named->MethodicObject::GetUserObjectName()) name.clear();
    return name;
}
