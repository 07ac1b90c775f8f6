/*
 * Works out what a single pick stands for under the rule chosen in a dialog menu. SEL_offer_rules
 * narrows a table of rules to the offered bits, and SEL_rule_menu binds a menu to the row held in
 * the SEL_rules_s. A SEL_intent enters itself in a map under the address of its selection, where
 * SEL_take_intended and SEL_stands_for_edges look it up. A selection without an intent gets just
 * the picked object.
 */
#include "widgetry/selection/sel_intent.h"

#include <map>

#include "modelstore/solid_kinds.h"

// The entry without a name ends the table, and the loops below stop at it. Values are tested as
// bits against `offered`.
const MT_property_option_s SEL_edge_rules[] = {{"Single Curve", INTENT_single_curve},
                                               {"Connected Curves", INTENT_connected_curves},
                                               {"Tangent Curves", INTENT_tangent_curves},
                                               {"Face Edges", INTENT_face_edges},
                                               {"Body Edges", INTENT_body_edges},
                                               {"Vertex Edges", INTENT_vertex_edges},
                                               {"Vertex Tangent Edges", INTENT_vertex_tangent_edges},
                                               {}};
const MT_property_option_s SEL_face_rules[] = {{"Single Face", INTENT_single_face},
                                               {"Tangent Faces", INTENT_tangent_faces},
                                               {"Adjacent Face", INTENT_adjacent_face},
                                               {"Feature Faces", INTENT_feature_faces},
                                               {"Body Faces", INTENT_body_faces},
                                               {"Region Faces", INTENT_region_faces},
                                               {"Tangent Region Faces", INTENT_tangent_region_faces},
                                               {}};

static bool is_offered(const SEL_rules_s& rules, int row) { return rules.options[row].value & rules.offered; }

// With only Connected Curves and Tangent Curves offered and Single Curve chosen, no row matches,
// row 0 isn't offered either, and so row 1 is taken.
SEL_rules_s SEL_offer_rules(const MT_property_option_s* options, int offered, int chosen) {
    SEL_rules_s rules{options, offered};
    int first = -1;
    for (int row = 0; options[row].name; ++row) {
        if (!is_offered(rules, row)) continue;
        if (first < 0) first = row;
        if (options[row].value == chosen) rules.row = row;
    }
    // Leaves the options null, which apply() takes as no rule at all.
    if (first < 0) return {};
    if (!is_offered(rules, rules.row)) rules.row = first;
    return rules;
}

static bool apply(const SEL_rules_s& rules) { return rules.options && (!rules.apply.holds || rules.apply.holds()); }
// ask_pick relies on this 1 being the same as INTENT_single_curve and INTENT_single_face.
int SEL_ask_rule(const SEL_rules_s& rules) { return apply(rules) ? rules.options[rules.row].value : 1; }

const char* SEL_name_rule(const INTENT_pick_s& pick) {
    const MT_property_option_s* option = pick.of_faces ? SEL_face_rules : SEL_edge_rules;
    while (option->name && option->value != pick.rule) ++option;
    return option->name ? option->name : "";
}

// The menu keeps pointers to the rules and to their row, so the rules have to outlive it and stay
// in place.
MT_item_s SEL_rule_menu(SEL_rules_s* rules) {
    const bool of_faces = rules->options == SEL_face_rules;
    MT_item_s menu{MT_OPTION_MENU, of_faces ? "Face Rule" : "Curve Rule", &rules->row,
                   MT_shown_if([rules] { return apply(*rules); })};
    // Rows that aren't offered are hidden rather than left out: the row of the menu is also the
    // index into the options.
    for (int row = 0; rules->options && rules->options[row].name; ++row) {
        menu.rows.push_back(rules->options[row].name);
        if (!is_offered(*rules, row)) menu.hidden_rows.insert(row);
    }
    return menu;
}

// ---- Of selections ----
static auto& intents = *new std::map<const QDUI_selection_s*, SEL_intent*>;

// The address is the key, so the selection must not move while the intent lives.
SEL_intent::SEL_intent(const QDUI_selection_s* selection) : m_selection(selection) { intents[selection] = this; }
SEL_intent::~SEL_intent() { intents.erase(m_selection); }

static std::optional<INTENT_pick_s> ask_pick(const SEL_intent& intent, const QDUI_selection_s& selection,
                                             const SEL_selected_object_s& picked) {
    // Rules speak of solids and curves only; anything else means itself.
    if (picked.type != RM_solid && !RM_is_curve_type(picked.type)) return {};
    const int face_rule = SEL_ask_rule(intent.faces), curve_rule = SEL_ask_rule(intent.curves);
    // For a face, its own rule goes first. Under Single Face it falls through to the curve rule,
    // which may take the edges of that face.
    if (RM_is_solid(picked.tag, RM_face) && face_rule != INTENT_single_face)
        return INTENT_pick_faces(face_rule, picked.tag, SEL_ask_tags_in_list(&selection.selected));
    if (curve_rule != INTENT_single_curve) return INTENT_pick_curves(curve_rule, picked.tag, picked.point);
    return {};
}

INTENT_members_s SEL_take_intended(const QDUI_selection_s& selection, const SEL_selected_object_s& picked) {
    const auto found = intents.find(&selection);
    if (found == intents.end()) return {{picked.tag}};
    std::optional<INTENT_pick_s>& latest = found->second->latest;
    // Overwritten by each pick, also with nothing, so a rule's result never outlasts the pick it
    // came from.
    latest = ask_pick(*found->second, selection, picked);
    return latest ? INTENT_ask_members(*latest) : INTENT_members_s{{picked.tag}};
}

bool SEL_stands_for_edges(const QDUI_selection_s& selection, tag_t object) {
    const auto found = intents.find(&selection);
    const int rule = found == intents.end() ? INTENT_single_curve : SEL_ask_rule(found->second->curves);
    const bool whole_bodies = rule == INTENT_body_edges || rule == INTENT_any_edges;
    // Under Face Edges a face stands for its edges, but a body doesn't; under Body Edges both do.
    return RM_is_solid(object, RM_face) ? whole_bodies || rule == INTENT_face_edges || rule == INTENT_feature_edges
                                        : whole_bodies && RM_is_solid(object, RM_body);
}
// SEL_ask_refusal may replace the object. When its refusal is overruled, the object goes back to
// what was given, as that is what the edge rule starts from.
std::string SEL_ask_pick_refusal(QDUI_selection_s* selection, SEL_selected_object_s* object) {
    const SEL_selected_object_s given = *object;
    const std::string refusal = SEL_ask_refusal(selection, object);
    if (refusal.empty() || !SEL_stands_for_edges(*selection, given.tag)) return refusal;
    *object = given;
    return "";
}
