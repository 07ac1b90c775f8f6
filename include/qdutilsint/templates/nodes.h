// What the Template Explorer knows: the templates of the work part and of its components, the attributes that they
// expose, and suppressed components that may hold more. There is one list of such nodes, for the session; it lives from
// when templates are looked for until KHC_TE_free_node_tree.
#pragma once
#include <array>
#include <list>

#include "corebase/om.h"
#include "modelstore/layer_states.h"
#include "numerix/transform.h"
#include "proofline/check.h"
#include "qdutilsint/export.h"
#include "viewkit/dss_view.h"

enum KHC_TE_kind_e { KHC_TE_template = 0, KHC_TE_attribute = 1, KHC_TE_placeholder = 2, KHC_TE_unknown = 3 };
enum KHC_TE_part_types { KHC_TE_own_part = 0, KHC_TE_simulation_part = 1 };  // the latter are the simulation library's

using KHC_TE_parse_data_t = std::vector<std::string>;  // the items of a list in a rule

struct KHC_TE_layer_s {
    std::string category;
    int state;  // 0 on, 1 off, 3 selectable; 2 for any other word
};

constexpr int KHC_TE_root_order = 1, KHC_TE_no_order = 99998, KHC_TE_unlisted = 99999;

struct KHC_TE_tree_data_t {
    unsigned id = 0;
    KHC_TE_kind_e kind = KHC_TE_unknown;
    KHC_TE_tree_data_t* parent = nullptr;  // a template
    tag_t part = NULL_TAG;                 // that holds the template
    std::string name;                      // of a template, its class; of an attribute, what the user reads
    int order = KHC_TE_no_order;           // in the tree; unlisted templates have no row
    KHC_TE_part_types part_kind = KHC_TE_own_part;
    std::vector<unsigned> outgoing, incoming;  // relations, by the nodes' ids

    bool has_check = false;
    JA_VALIDATION_result check_status = JA_VALIDATION_unknown;
    bool has_child_status = false;  // the status is one that came up from a child

    // ---- Of a template ----
    std::string label;
    bool has_instances = false;                                   // its parameters were given before
    std::string reference_set_after, reference_set_while_edited;  // names
    int discovered_part_status = 0, part_status = 0;              // see DUC_ask_part_status
    bool frozen = false, family_update = false, family_member = false;
    bool drop_position = true, auto_constrain = true;  // what happens to a component that is dropped
    bool quick_access = false, force_quick = false, deep_copy = false, all_occurrences = false;
    tag_t instance = NULL_TAG;                 // of the component; of a placeholder, the suppressed one
    tag_t component = NULL_TAG;                // that its parent names; of a placeholder, the one around it
    QDS::Math::Matrix3 component_orientation;  // in the assembly
    QDS::Math::Point3 component_origin;
    std::string help_label, help_url, help_image;
    KHC_TE_parse_data_t connections, simulation_parts, motion_parts;
    std::vector<KHC_TE_layer_s> layers;  // while its parameters are edited
    LAYER_states_t saved_layer_states{};
    std::string default_view;  // while its parameters are edited; empty: the view stays
    QDS::Math::Matrix3 view_matrix;
    QDS::Math::Point3 view_origin;
    double view_scale = 1;
    tag_t saved_view = NULL_TAG;  // where that is shown
    DSS_view_s saved_sight{};

    // ---- Of a placeholder ----
    KHC_TE_parse_data_t child_values;  // the child templates that its parent lists

    // ---- Of an attribute ----
    std::string rule_name, object_name, feature_name, value_text;
    bool is_input = false, is_output = false;
    tag_t object = NULL_TAG, expression = NULL_TAG;
    std::string check_rule, class_name;  // of its template
    KHC_TE_parse_data_t titles;          // of its choices
    std::array<int, 4> keys{-1, -1, -1, -1};
    std::string handle_text, property_name, unit_name, dimension_name;
    std::string owner_text;  // these two come from the template, where the simulation library fills them
    int owner_number = 0;
};

QDUTILSINT_EXPORT std::list<KHC_TE_tree_data_t>& KHC_TE_ask_nodes();  // the root first, once they are sorted

// Null, or the id 0, when there is none. Names go without regard to letter case.
QDUTILSINT_EXPORT KHC_TE_tree_data_t* KHC_TE_find_node(unsigned id);
QDUTILSINT_EXPORT KHC_TE_tree_data_t* KHC_TE_find_node_from_part(tag_t part);  // no placeholder
QDUTILSINT_EXPORT unsigned KHC_TE_find_node_tag(const char* class_name);

// The arrays belong to the node.
QDUTILSINT_EXPORT void KHC_TE_ask_relations(unsigned id, int* outgoing_count, const unsigned** outgoing,
                                            int* incoming_count, const unsigned** incoming);

enum KHC_TE_status_t : int { KHC_TE_done = 0, KHC_TE_had_simulation_nodes = 1 };  // others are the simulation library's
QDUTILSINT_EXPORT KHC_TE_status_t KHC_TE_free_node_tree();

// ---- For whoever adds templates, as the simulation library does ----
// Adds the template that the part names first, and its class to those found. False where there is none that can be
// used, or it is known already.
QDUTILSINT_EXPORT bool KHC_TE_getTemplatesInPart(tag_t part, int order, bool, std::vector<std::string>* classes);
// One node for each attribute that the class exposes, below its template.
QDUTILSINT_EXPORT void KHC_TE_addDetailNodesToTree(const std::string& class_name, unsigned owner,
                                                   KHC_TE_part_types kind);

// ---- Texts of rules ----
// "{Title, \"Width\"; isInput, true}" has four items; a list within a list is one, without its blanks.
QDUTILSINT_EXPORT KHC_TE_parse_data_t KHC_TE_parse_child_rule(const std::string& formula);
QDUTILSINT_EXPORT std::string KHC_TE_extract_string(const std::string& text);  // without the quotes around it
