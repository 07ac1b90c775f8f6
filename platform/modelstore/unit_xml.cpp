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

}  // namespace QDS::Part::Unit
