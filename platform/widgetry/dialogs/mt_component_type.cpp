#include "widgetry/dialogs/mt_component_type.h"

#include <algorithm>

#include "corebase/error.h"
#include "widgetry/dialogs/mt_internal.h"

namespace {
struct ComponentType {
    std::string class_id;
    MT_component_functions functions{};
    std::vector<MT_component_property_s> properties{};  // with their end; empty without a table
};
}  // namespace
static auto& types = *new std::vector<ComponentType>;  // components may outlive the statics

static ComponentType& find_type(MT_TYPE type) {
    if (!type) ERROR_internal(MT__source, __LINE__, "A component was made before its type was registered");
    const std::size_t index = type ^ MT_REGISTERED;
    if (index >= types.size()) ERROR_internal(MT__source, __LINE__, "There is no component type %d", type);
    return types[index];
}

static const MT_component_function_t* find_function(MT_TYPE type, int id) {
    const MT_component_functions& functions = find_type(type).functions;
    const auto found = std::ranges::find(functions, id, &MT_component_function_t::id);
    return found == functions.end() ? nullptr : &*found;
}

MT_TYPE MT_register_component(const std::string& class_id, const std::string&, int,
                              const MT_component_function_t* functions, const MT_component_property_s* properties) {
    if (!MT_ask_component_type(class_id)) types.push_back({class_id});
    const MT_TYPE number = MT_ask_component_type(class_id);
    ComponentType& type = find_type(number) = {class_id};
    for (; functions->id != MT_fn_end; ++functions) type.functions.push_back(*functions);
    if (!properties) return number;
    for (; properties->type != MT_prop_end; ++properties) type.properties.push_back(*properties);
    type.properties.push_back(MT_no_more_properties);
    return number;
}

MT_TYPE MT_ask_component_type(const std::string& class_id) {
    const auto found = std::ranges::find(types, class_id, &ComponentType::class_id);
    return found == types.end() ? 0 : MT_REGISTERED | static_cast<int>(found - types.begin());
}

const MT_component_property_s* MT_ask_component_type_properties(MT_TYPE type) {
    const auto& properties = find_type(type).properties;
    return properties.empty() ? nullptr : properties.data();
}

std::optional<MT_word_t> MT_call_component_function(MT_TYPE type, int function, std::vector<MT_word_t> arguments) {
    const MT_component_function_t* found = find_function(type, function);
    return found ? std::optional(found->call(std::move(arguments))) : std::nullopt;
}

bool MT__takes_value(MT_TYPE type, const MT_data_t& value) {
    const std::type_info& taken = *find_function(type, MT_fn_create)->first;
    return taken == typeid(void*) || std::visit(
                                         [&]<class T>(T given) {
                                             if constexpr (std::is_same_v<T, MT_record>)
                                                 return *given.type == taken || *given.type == typeid(void*);
                                             else if constexpr (std::is_same_v<T, MT_enum_variable>)
                                                 return taken == typeid(int*) && given.size == sizeof(int);
                                             else
                                                 return typeid(T) == taken;
                                         },
                                         value);
}

// ---- From the class to the table ----
// A type makes its items in one go. They are kept once counted, so that they are sure to fit the caller's array.
static std::size_t count_items(MT_component_s* component) {
    return component->header.counted.emplace(component->items()).size();
}
static void fill_items(MT_component_s* component, MT_item_s* items) {
    if (!component->header.counted) count_items(component);
    std::ranges::move(*component->header.counted, items);
    component->header.counted.reset();
}

MT_component_function_t MT_ask_standard_function(MT_function_id id) {
    using Self = MT_component_s*;
    static const MT_component_function_t functions[] = {
        {MT_fn_destroy, +[](Self self) { delete self; }},
        {MT_fn_describe, +[](Self self, MT_item_s* item) { self->describe(item); }},
        {MT_fn_ask_flag, +[](Self self, bool* answer) { *answer = self->ask_flag(); }},
        {MT_fn_count, count_items},
        {MT_fn_items, fill_items},
        {MT_fn_refresh, +[](Self self) { self->refresh(); }},
        {MT_fn_store, +[](Self self) { self->store(); }},
        {MT_fn_ask_property, +[](Self self, int property) { return self->ask_property(property); }},
        {MT_fn_set_property, +[](Self self, int property, const void* value) { self->set_property(property, value); }},
        {MT_fn_main_item, +[](Self self) { return self->main_item(); }},
        {MT_fn_ask_text, +[](Self self) { return self->ask_text(); }},
        {MT_fn_set_value, +[](Self self, const MT_data_t* from) { self->set_value(*from); }},
        {MT_fn_label, +[](Self self, const char* label) { self->change_label(label); }},
        {MT_fn_sensitivity, +[](Self self, bool on) { self->change_sensitivity(on); }},
        {MT_fn_editability, +[](Self self, bool on) { self->change_editability(on); }},
        {MT_fn_press, +[](Self self) { self->press(); }},
        {MT_fn_can_be_pressed, +[](Self self) { return self->can_be_pressed(); }}};
    const auto found = std::ranges::find(functions, id, &MT_component_function_t::id);
    if (found == std::end(functions)) ERROR_internal(MT__source, __LINE__, "Function %d is a type's own", id);
    return *found;
}
