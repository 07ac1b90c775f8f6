#include "application/autocomplete/attribute_text.h"

#include "modelstore/formula.h"

using QDS::Formula;

std::string write_attribute(const QDS::Attr::Value& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    if (const auto* truth = std::get_if<bool>(&value)) return Formula::to_formula(*truth);
    if (const auto* whole = std::get_if<int>(&value)) return std::to_string(*whole);
    return Formula::to_formula(Formula::Number{std::get<double>(value)});
}
