/*
 * Writes listings about features and about the links between parts to the listing window. For one
 * feature, three lines on name, type and status come first, then the sections that the mode asks
 * for. For parts, the link features are gathered, their source parts compared with the part in
 * question, and the names printed as a sorted list. Feature status is worded by the same helper in
 * both the single report and the listing of a whole part.
 */
#include "toolshelf/feature_info.h"

#include <set>

#include "corebase/l10n.h"
#include "featurecore/references.h"
#include "occtree/occ.h"
#include "shapeops/ip.h"
#include "spacework/scalar.h"
#include "toolshelf/info_exp.h"
#include "toolshelf/listwin.h"
#include "toolshelf/object_state.h"
#include "widgetry/selection/sel_intent.h"

using namespace QDS;

static std::string ask_status(const FEATURE_RECORD* feature) {
    // An empty description means that there is nothing special to tell, which the user reads as up
    // to date.
    const std::string state = INFO_describe_state(feature);
    return state.empty() ? nat110("Up to Date") : state;
}

// ---- One feature ----
static void list_features(const char* label, const std::vector<FEATURE_RECORD*>& features) {
    if (features.empty()) base_ListWin_OutputString(label, nat110("##478None"));
    for (const FEATURE_RECORD* feature : features) {
        base_ListWin_OutputString(label, FREC_ask_owner_feature_name_with_mark(feature));
        // Only the first line bears the label: of three parents, the second and third are listed
        // under an empty one.
        label = "";
    }
}

static void list_expressions(FEATURE_RECORD* feature) {
    for (const PART_member* expression : feature->GetExpressions())
        base_ListWin_OutputLine(INFO_EXP_write(static_cast<const EXP_generic*>(expression)));
}

static void list_parameters(FEATURE_RECORD* feature) {
    const auto* builder = dynamic_cast<const MODL_feature*>(feature);
    // Features that aren't a MODL_feature have no references to ask for, and the whole section
    // stays out, the source component included.
    if (!builder) return;
    for (const auto& [role, object] : builder->GetReferences())
        base_ListWin_OutputString(role, OM_ask_user_name(OM_ask_object_tag(object)));
    if (const std::string component = IP_ask_source_component_name(feature->tag()); !component.empty())
        base_ListWin_OutputString("source component", component);
}

static void list_measured_components(const FEATURE_RECORD* feature) {
    const SCALAR_so* scalar = SCALAR_ask(feature->tag());
    // A feature without a scalar gives an empty list here. Of the objects that a scalar uses, only
    // occurrences are components; the others are passed over.
    for (const QDS::OM::Object* used : scalar ? scalar->GetUsed() : std::vector<QDS::OM::Object*>())
        if (OCC_is_occurrence(used->tag())) base_ListWin_OutputString("Measured", OM_ask_user_name(used->tag()));
}
static void list_rules(const FEATURE_RECORD* feature) {  // that a measure follows
    const SCALAR_so* scalar = SCALAR_ask(feature->tag());
    if (!scalar) return;
    for (const SCALAR_rule_s& rule : scalar->GetDefinition().rules)
        base_ListWin_OutputString(SEL_name_rule(rule.pick), OM_ask_user_name(rule.pick.picked));
}

static void list_dependencies(FEATURE_RECORD* feature) {
    // Parents and children print "None" when there are none, whereas the two listings between them
    // then write nothing.
    list_features("Parents", feature->GetParents());
    list_measured_components(feature);
    list_rules(feature);
    list_features("Children", feature->GetChildren());
}

static void list_features_in_body(FEATURE_RECORD* feature) {
    auto* builder = dynamic_cast<MODL_feature*>(feature);
    // Without a body there is no line at all, not even "None".
    const RM_entity* body = builder ? builder->GetBody() : nullptr;
    if (body) list_features("Features in Body", BREF_ask_all_frecs_of_bref(body));
}

void JAUTL_FEATURE_INFO_output_feature_info(FEATURE_RECORD* feature, int mode) {
    base_ListWin_OutputString("Feature", FREC_ask_owner_feature_name_with_mark(feature));
    base_ListWin_OutputString("Feature Type", feature->GetType());
    base_ListWin_OutputString("Status", ask_status(feature));
    // The order of this table is the order of the sections in a full report.
    static constexpr std::pair<int, void (*)(FEATURE_RECORD*)> sections[] = {
        {INFO_feature_expressions, list_expressions},
        {INFO_feature_parameters, list_parameters},
        {INFO_feature_dependencies, list_dependencies},
        {INFO_features_in_body, list_features_in_body}};
    // Mode 0 runs all four; mode 3 runs list_dependencies alone. A number that isn't in the table
    // leaves just the three lines above.
    for (const auto& [its_mode, list] : sections)
        if (mode == INFO_feature_all || mode == its_mode) list(feature);
}

// ---- Parts ----
static std::vector<const EXTRACT_link*> ask_links(tag_t part) {
    std::vector<const EXTRACT_link*> links;
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
        if (const auto* link = dynamic_cast<const EXTRACT_link*>(feature)) links.push_back(link);
    return links;
}

static void list_parts(const char* title, const std::set<std::string>& names) {
    base_ListWin_OutputLine(nat110(title));
    if (names.empty()) base_ListWin_OutputPrintf("     %s", nat110("##478None"));
    for (const std::string& name : names) base_ListWin_OutputPrintf("     %s", name);
}

void INFO_list_child_parts(tag_t part) {
    // The set sorts the names and merges equal ones, so a part with five links to this one is
    // listed once.
    std::set<std::string> names;
    // Links are stored with the part that receives the geometry, so children can only be found by
    // going through the features of each part that PART_ask_parts gives.
    for (const tag_t other : PART_ask_parts())
        for (const EXTRACT_link* link : ask_links(other))
            if (other != part && link->GetSourcePart() == part) names.insert(PART_name_for_display(other));
    list_parts("Child Parts", names);
}

void INFO_list_parent_parts(tag_t part) {
    std::set<std::string> names;
    for (const EXTRACT_link* link : ask_links(part)) {
        const tag_t source = link->GetSourcePart();
        // Links within the part itself don't count. Where the link has no source part to name, its
        // tag is null and the file recorded in the link is shown instead.
        if (source != part) names.insert(source ? PART_name_for_display(source) : link->GetSourceFile());
    }
    list_parts("Parent Parts", names);
}

void INFO_list_feature_update_status(tag_t part) {
    base_ListWin_OutputLine(nat110("Feature Update Status"));
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
        base_ListWin_OutputString(FREC_ask_owner_feature_name_with_mark(feature), ask_status(feature));
}
