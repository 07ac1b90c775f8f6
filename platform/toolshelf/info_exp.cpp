/*
 * Writes what refers to an expression, in two ways. The report functions take a list of
 * references, pick those that they know, write a line or more for each and answer the number of
 * lines. The other way goes in two steps: INFO_EXP_add_references is called for each expression
 * and sorts it under the objects that use it, then INFO_EXP_list_references prints the objects
 * with their expressions below them.
 */
#include "toolshelf/info_exp.h"

#include <set>

#include "featurecore/frec.h"
#include "featureops/type_rules.h"
#include "modelstore/exp_text.h"
#include "modelstore/udobj.h"
#include "spacework/so.h"
#include "toolshelf/listwin.h"

using QDS::EXP_generic;
using Client = QDS::ExpJq::IExpInformationClient;

static int write(const std::vector<std::string>& lines) {
    for (const std::string& line : lines) listUIaddLine(line);
    return static_cast<int>(lines.size());
}

int INFO_EXP_report_features(const std::vector<QDS::OM::MethodicObject*>& references) {
    std::vector<std::string> lines;
    // References that aren't features are skipped and don't count.
    for (const QDS::OM::Object* reference : references)
        if (const auto* feature = dynamic_cast<const FEATURE_RECORD*>(reference))
            lines.push_back(nat110("Feature: ") + feature->GetUserObjectName());
    return write(lines);
}

// The user knows no internal object.
static std::vector<std::string> describe_smart_object(tag_t object) {
    std::vector<std::string> lines;
    std::set<tag_t> seen;
    // A depth-first walk with its own stack: internal objects are replaced by their children until
    // something is reached that has a name for the user.
    for (std::vector waiting{object}; !waiting.empty();) {
        const tag_t next = waiting.back();
        waiting.pop_back();
        // An object reached by two ways is named once, and a cycle can't keep the walk going.
        if (!seen.insert(next).second) continue;
        // An internal object without children is named itself, so that the reference doesn't
        // vanish from the report.
        const std::vector<tag_t> children = SO_IsSoInternal(next) ? SO_ask_children(next) : std::vector<tag_t>();
        if (children.empty()) lines.push_back(nat110("Object: ") + OM_ask_user_name(next));
        // Pushed in reverse, because the last one in is the first one out: children A, B go in as
        // B, A and are named as A, B.
        waiting.insert(waiting.end(), children.rbegin(), children.rend());
    }
    return lines;
}

int INFO_EXP_report_clients(Client::Kind kind, const std::vector<QDS::OM::MethodicObject*>& references) {
    int count = 0;
    for (const QDS::OM::Object* reference : references) {
        // A client of another kind still gets to the second test, and is described there if
        // scalars are asked for and it is a smart object.
        if (const auto* client = dynamic_cast<const Client*>(reference);
            client && client->GetExpInformationKind() == kind)
            count += write(client->DescribeExpReference());
        else if (kind == Client::scalar && SO_is_so(reference->tag()))
            count += write(describe_smart_object(reference->tag()));
    }
    return count;
}

// The lines around it may be in other units.
std::string INFO_EXP_write(const EXP_generic* expression) {
    // Only a number gets a unit symbol; other values, such as texts, are printed without.
    const bool is_number = std::holds_alternative<QDS::Formula::Number>(expression->GetValue());
    const std::string symbol = is_number ? GetLocalizedSymbol(expression->GetUnit()) : "";
    const std::string description = EXP_ask_description(expression);
    return EXP_print_expression_and_value(expression) + (symbol.empty() ? "" : " " + symbol) +
           (description.empty() ? "" : "  (" + description + ")");
}

// ---- Expressions by what refers to them ----
void INFO_EXP_add_references(const EXP_generic* expression, INFO_EXP_references_s* references) {
    for (const FEATURE_RECORD* feature : EXP_ask_features_of_exp(expression)) {
        auto& kind = MODL_ask_rules(feature).is_sketch() ? references->sketches : references->features;
        // The timestamp comes first in the key: a feature with timestamp 5 and tag 90 stands
        // before one with timestamp 7 and tag 12. The tag keeps apart those with equal timestamps.
        kind[{feature->GetTimestamp(), feature->tag()}].push_back(expression);
    }
    // These objects and the materials have no timestamp; with 0 for all of them, the tag alone
    // gives the order.
    for (const QDS::UDOBJ* object : QDS::UDOBJ::AskReferencing(expression))
        references->user_defined[{0, object->tag()}].push_back(expression);
    for (const tag_t material : EXP_ask_facts(expression).materials)
        references->materials[{0, material}].push_back(expression);
}

void INFO_EXP_list_references(const INFO_EXP_references_s& references) {
    // The pairs hold references into the argument, so the maps aren't copied.
    const std::pair<const char*, const INFO_EXP_references_s::Expressions&> kinds[] = {
        {"Feature: ", references.features},
        {"Sketch: ", references.sketches},
        {"User Defined Element: ", references.user_defined},
        {"Material: ", references.materials}};
    for (const auto& [label, objects] : kinds)
        for (const auto& [object, expressions] : objects) {
            listUIaddLine(nat110(label) + OM_ask_user_name(object.tag));
            for (const EXP_generic* expression : expressions) listUIaddLine("  " + INFO_EXP_write(expression));
        }
}
