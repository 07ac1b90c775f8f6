// From the definitions of the types to the toolkit's tables.
#include "src/blocks/blk_definition.h"

#include <algorithm>
#include <map>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/sm.h"

namespace {
// Gathers the block definitions by name, registers them with the toolkit and answers its requests
// for properties. Definitions arrive through BLK__define while statics are initialized;
// BLK_register_components later matches them with the declared types and files each under the
// number that the toolkit assigns. Asking and setting look that number up from the record's
// header, so registration has to come first: at() throws for an unknown number.
struct RegisteredBlock {
    std::string source;  // for assertions
    int line;
    std::vector<BLK__property> properties;
    std::string designer_name;
};
}  // namespace

// Neither is taken down at exit, since blocks may outlive the statics.
static auto& definitions() {
    // Made on the first call, because definitions in other source files may be constructed before
    // the statics of this one.
    static auto& definitions = *new std::map<std::string, BLK__definition>;
    return definitions;
}
static auto& registered = *new std::map<MT_TYPE, RegisteredBlock>;

// If a name comes twice, emplace keeps the first definition.
void BLK__define(const char* name, BLK__definition definition) { definitions().emplace(name, std::move(definition)); }

// ---- Properties ----
void* BLK__answer(const BLK_text& text) { return SM_string_copy(text.c_str()); }
void* BLK__answer(const BLK_texts& texts) { return new QDS::MTComp::PropertyValue{texts}; }

// Answers null for an unknown id. A type without properties passes the check quietly, while one
// that has some fails it under the name and line of its own source.
static const BLK__property* find_property(const RegisteredBlock& type, int id) {
    const auto found = std::ranges::find(type.properties, id, [](const auto& property) { return property.entry.id; });
    if (found != type.properties.end()) return &*found;
    ERROR_check(type.properties.empty(), type.source.c_str(), "false", type.line);
    return nullptr;
}

void* BLK__record::ask_property(int id) {
    const BLK__property* property = find_property(registered.at(header.type), id);
    return property ? property->ask(*this) : nullptr;
}

void BLK__record::set_property(int id, const void* value) {
    const RegisteredBlock& type = registered.at(header.type);
    const BLK__property* property = find_property(type, id);
    // Null is let through only for texts and pointers; BLK__given would dereference it for a value
    // such as a double or a bool.
    if (!property || !ERROR_check(value || property->may_be_null, type.source.c_str(), "value != NULL", type.line))
        return;
    property->set(*this, value);
    // Comes after the setter, so an override finds the new value in place. An unknown id or a
    // refused null doesn't get this far.
    property_set(id);
}

// ---- Registration ----
static MT_component_functions make_designer_functions(const BLK_type_s& type) {
    // The functions made here hold a reference to the type, not a copy, so it must live as long as
    // they can be called.
    const auto describe = [&type](const char** bitmap, const char** code_name, const char** description,
                                  const char** author, const char** comment) {
        *bitmap = type.bitmap;
        *code_name = nullptr;
        *description = type.description;
        *author = "User interface utilities";
        *comment = "A block that dialogs are made of";
    };
    // Looks the name up when called, as the entry exists only after registration. The pointer
    // stays valid because the table is never taken down.
    const auto ask_name = [&type] { return registered.at(MT_ask_component_type(type.class_id)).designer_name.c_str(); };
    const auto write_code = [&type](MT_component_s* block) {
        return BLK_generate_block_code(MT_ask_component_type(type.class_id), type.display_name, block);
    };
    MT_component_functions functions{{MT_fn_describe_type, std::function(describe)},
                                     {MT_fn_designer_name, std::function(ask_name)},
                                     {MT_fn_write_call, std::function(write_code)}};
    // The remaining steps of writing code add nothing of their own, so each gets a function that
    // answers null.
    for (const int id : {MT_fn_write_include, MT_fn_write_declarations, MT_fn_write_initializer, MT_fn_write_cleanup,
                         MT_fn_write_assignment})
        functions.emplace_back(
            id, +[]() -> char* { return nullptr; });
    return functions;
}

static void register_type(const BLK_type_s& type, const BLK__definition& definition) {
    // A copy, because the designer functions and the closing MT_fn_end are added to it.
    MT_component_functions functions = definition.functions;
    std::ranges::copy(make_designer_functions(type), std::back_inserter(functions));
    functions.emplace_back(MT_fn_end, nullptr);

    const std::vector<BLK__property> properties = definition.ask_properties();
    std::vector<MT_component_property_s> shown;
    // Designers see only properties with a name, but the whole list is stored below, so a nameless
    // one can still be asked for and set.
    for (const BLK__property& property : properties)
        if (property.entry.name) shown.push_back(property.entry);
    shown.push_back(MT_no_more_properties);

    const MT_TYPE number = MT_register_component(type.class_id, type.name, type.kind, functions.data(), shown.data());
    // The source is the bare file name: src/blocks/blk_curve_fit.cpp becomes blk_curve_fit.
    registered[number] = {CFI_remove_extension(CFI_split_filespec(definition.where.file_name()).name),
                          static_cast<int>(definition.where.line()), properties,
                          std::string("STYLERNAME___") + type.designer_key};
}

// Registers in the order of BLK_ask_types, not that of the definitions, and skips types that have
// no definition.
void BLK_register_components() {
    for (const BLK_type_s& type : BLK_ask_types())
        if (const auto found = definitions().find(type.name); found != definitions().end())
            register_type(type, found->second);
}
