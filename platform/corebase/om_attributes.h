// Objects and attributes for tools that know a class only by its name: what there is, and what it holds.
#pragma once
#include <optional>

#include "corebase/om.h"

enum OM_attribute_type {
    OM_logical = 0,
    OM_character = 1,
    OM_integer = 2,  // enumerations too
    OM_pointer = 4,  // only where an OM_attribute_reader says so
    OM_real = 5,
    OM_tag = 9,  // references too
    OM_string = 13,
    OM_record = 14,  // anything else: nobody can read it from outside
    OM_attribute_type_count = 23
};
const char* OM_ask_type_string(int type);

struct OM_value_s {
    std::int64_t integer = 0;  // a logical value, character, pointer or tag, too
    double real = 0;
    std::string text{};
};
using OM_read_t = OM_value_s (*)(const QDS::OM::Object& object);

struct OM_attribute_description_s {
    int type = OM_record;      // of an array: of what it holds
    std::vector<int> sizes{};  // one for each dimension of an array; -1 where each object has its own
    OM_read_t read = nullptr;  // of a record that reads as one value
};
// At file level, for a record of which one value matters.
struct OM_attribute_reader {
    OM_attribute_reader(const std::type_info& type, const char* attribute, OM_attribute_type read_as, OM_read_t read);
};

// Those of an abstract class are known only from the classes derived from it.
const std::vector<QDS::OM::AttributeInfo>& OM_ask_class_attributes(const QDS::OM::ClassInfo& info);
OM_attribute_description_s OM_ask_attribute_description(const QDS::OM::ClassInfo& info,
                                                        const QDS::OM::AttributeInfo& attribute);
// What an attribute holds, or an element of it; nothing where the array has no such element.
std::optional<OM_value_s> OM_ask_attribute_value(QDS::OM::Object* object, const QDS::OM::AttributeInfo& attribute,
                                                 const OM_attribute_description_s& description, int index = 0);

// Of a class that isn't abstract, outside the store: nobody else sees it.
std::unique_ptr<QDS::OM::Object> OM_make_specimen(const QDS::OM::ClassInfo& info);

// The living objects of the session, the oldest first. They may come and go meanwhile.
class OM_object_walk {
public:
    QDS::OM::Object* next();  // null at the end

private:
    tag_t m_last = NULL_TAG;
};

// What tells an object from others of its class; empty when it has no name.
std::string OM_ask_debug_object_name(const QDS::OM::Object& object);
