#include "corebase/error.h"
#include "corebase/numbers.h"
#include "corebase/xml.h"
#include "modelstore/formula.h"
#include "modelstore/unit_table.h"

using namespace pvtbl_qdxml;

namespace QDS::Part::Unit {

static XERCES_DOM_node* add_element(XERCES_DOM_ctx* context, XERCES_DOM_node* parent, const char* kind,
                                    const char* name) {
    XERCES_DOM_node* node = create_element(context, kind);
    append_child(parent, node);
    set_attribute(node, "name", name);
    return node;
}

static void describe(XERCES_DOM_node* node, const Definition& unit) {
    set_attribute(node, "symbol", unit.symbol.c_str());
    set_attribute(node, "description", unit.description.c_str());
    set_attribute(node, "factor", Formula::to_formula(Formula::Number{unit.factor}).c_str());
    set_attribute(node, "addend", Formula::to_formula(Formula::Number{unit.addend}).c_str());
    set_attribute(node, "metric", unit.is_metric);
    set_attribute(node, "english", unit.is_english);
}

int ExportToXml(tag_t part, const std::string& file) {
    XERCES_DOM_ctx context;
    XERCES_DOM_node* root = create_document(&context, "units");
    for (const MeasureRef measure : GetMeasures()) {
        TypeRefVector units = GetTypes(part, measure);
        if (part) std::erase_if(units, std::not_fn(IsUserDefined));
        const TypeRef entry = GetDefaultTypeOverride(part, measure), info = GetInfoTypeOverride(part, measure);
        if (units.empty() && !entry.IsValid() && !info.IsValid()) continue;

        XERCES_DOM_node* node = add_element(&context, root, "measure", GetName(measure));
        set_attribute(node, "base", GetName(GetBaseType(Metric, measure)));
        if (entry.IsValid()) set_attribute(node, "dataEntryOverride", GetName(entry));
        if (info.IsValid()) set_attribute(node, "informationOverride", GetName(info));
        for (const TypeRef unit : units)
            describe(add_element(&context, node, "unit", GetName(unit)), GetDefinition(part, unit));
    }
    return write_file(&context, file);
}

static Definition read_definition(const XERCES_DOM_node* node) {
    const auto number = [&](const char* name) { return STR_read_number<double>(ask_attribute(node, name)); };
    Definition unit{ask_attribute(node, "name"), ask_attribute(node, "symbol"), ask_attribute(node, "description"),
                    number("factor").value_or(0), number("addend").value_or(0)};
    ask_attribute(node, "metric", &unit.is_metric);
    ask_attribute(node, "english", &unit.is_english);
    return unit;
}

std::string ReadSharedTypes(const std::string& file) {
    XERCES_DOM_ctx context;
    if (parse_file(&context, file)) return context.error;
    std::string wrong;
    for (const auto* node = ask_first_child(ask_root(&context)); node; node = ask_next_sibling(node)) {
        const MeasureRef measure = GetMeasureWithName(ask_attribute(node, "name"));
        for (const auto* each = ask_first_child(node); each && measure.IsValid(); each = ask_next_sibling(each)) {
            const Definition unit = read_definition(each);
            if (ask_type(each) != element || GetTypeWithName(measure, unit.name).IsValid()) continue;
            if (const int error = CreateSharedType(measure, unit)) wrong = unit.name + ": " + ERROR_decode(error);
        }
    }
    return wrong;
}

}  // namespace QDS::Part::Unit
