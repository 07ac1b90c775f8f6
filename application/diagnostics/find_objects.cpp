// Goes through the objects of the store, and tells what they hold.
#include "qdutilsint/diagnostics/find_objects.h"
#include <sstream>

#include "application/command.h"
#include "corebase/om_attributes.h"
#include "corebase/quote.h"
#include "modelstore/part.h"
#include "toolshelf/listwin.h"
#include "userwords/user.h"

using namespace QDS;

// ---- Telling ----
static std::string write_value(int type, const OM_value_s& value) {
    if (type == OM_logical) return value.integer ? "true" : "false";
    if (type == OM_character) return {'\'', static_cast<char>(value.integer), '\''};
    if (type == OM_real) return UI_write_number(value.real);
    if (type == OM_string) return STR_quote(value.text);
    if (type == OM_pointer) {
        std::ostringstream address;
        address << '&' << reinterpret_cast<void*>(value.integer);
        return value.integer ? address.str() : "NULL";
    }
    if (type != OM_tag) return std::to_string(value.integer);
    const auto tag = static_cast<tag_t>(value.integer);
    const std::string name = OM_ask_user_name(tag);
    return tag ? std::to_string(tag) + (name.empty() ? "" : " (" + name + ")") : "NULL_TAG";
}

static std::string write_values(OM::Object* object, const OM::AttributeInfo& attribute) {
    constexpr int most = 20;  // of a long array
    const OM_attribute_description_s description = OM_ask_attribute_description(object->om_class(), attribute);
    if (description.type == OM_record) return "(record)";
    std::string text;
    for (int i = 0; const auto value = OM_ask_attribute_value(object, attribute, description, i); ++i) {
        if (i == most) return "[" + text + ", ...]";
        text += (i ? ", " : "") + write_value(description.type, *value);
        if (description.sizes.empty()) return text;
    }
    return "[" + text + "]";
}

static void list_object(OM::Object* object) {
    const BASE_LISTWIN_device device;
    const std::string name = OM_ask_debug_object_name(*object);
    listUIaddLine(OM_ask_class_name(object) + (name.empty() ? "" : " " + STR_quote(name)) + ", tag " +
                  std::to_string(object->tag()));
    for (const OM::AttributeInfo& attribute : object->om_class().attributes)
        listUIaddLine("  " + std::string(attribute.name) + " = " + write_values(object, attribute));
}

// ---- Searching ----
static UI_DEBUG_find_object_data_s* search = nullptr;
static std::vector<tag_t> parts_at_search;

static void forget_search() {
    if (search) UI_DEBUG_free_find_object_data(std::exchange(search, nullptr));
}

static void find() {
    if (std::vector<tag_t> parts = PART_ask_parts(); parts != parts_at_search) {
        forget_search();  // its locations are out of date
        parts_at_search = std::move(parts);
    }
    if (OM::Object* object = UI_DEBUG_find_object(&search)) list_object(object);
}

static std::function<std::string()> need(bool (*exists)(const UI_DEBUG_find_object_data_s*), const char* obstacle) {
    return [=] { return exists(search) ? "" : obstacle; };
}

static const Command commands[] = {
    Command{{.name = "Find Objects",
             .menu = "Tools > Developer",
             .help = "Finds objects by class, part and attributes, and lists what the chosen one holds. In its class "
                     "filter, \"type\" only filters; \"set\" also presses Enter, which asks for a class of that name.",
             .run = find}},
    Command{{.name = "Next Found Object",
             .menu = "Tools > Developer",
             .help = "Lists the object behind the last one that Find Objects has found.",
             .obstacle = need(UI_DEBUG_next_object_exists, "There is no further object: use Find Objects."),
             .run = [] { list_object(UI_DEBUG_find_next_object(search)); }}},
    Command{{.name = "Previous Found Object",
             .menu = "Tools > Developer",
             .help = "Lists the object before the last one that Find Objects has found.",
             .obstacle = need(UI_DEBUG_prev_object_exists, "There is no earlier object: use Find Objects."),
             .run = [] { list_object(UI_DEBUG_find_prev_object(search)); }}}};
