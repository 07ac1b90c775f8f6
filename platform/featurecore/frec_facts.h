// What other applications know about a feature, and this one only asks. Facts hold for the session.
#pragma once
#include <map>

#include "featurecore/frec.h"

struct CMCP_parent_select_c {  // one thing that a feature is built from
    tag_t parent = NULL_TAG;
    std::string reason{};        // what it is to the feature, in the modeller's words: "frec", "eref 2"
    tag_t reference = NULL_TAG;  // through which the feature has it
};

enum class FREC_grouping {
    none,
    group,          // a feature group and nothing else
    derived_group,  // one that does more, such as a part module
    udf_set,        // the features of a user-defined one
    udf_group
};

struct FREC_facts_s {
    // ---- What it is ----
    bool assembly_cut_member = false, master_cut = false, copies_body = false;
    bool part_module = false, design_group = false;
    bool instance = false, master = false;  // of a pattern
    tag_t product_interface_object = NULL_TAG;
    std::vector<tag_t> components{};  // of a datum coordinate system: its point, axes and planes

    // ---- How the user knows it ----
    bool browseable = true;  // navigators show it
    tag_t owner = NULL_TAG;  // of a hidden feature: the one by which the user knows it

    // ---- What it hangs on ----
    tag_t control = NULL_TAG;                        // the feature that controls it
    std::vector<CMCP_parent_select_c> references{};  // parents that it outlives
    std::vector<tag_t> linked_parents{};             // in other parts
    bool convertible = false;                        // without its parents it can stay as a body without parameters

    // ---- What may be done with it ----
    bool copyable = true;
    bool cut_as_body = false;  // where the user's preference allows that

    // ---- Of a group ----
    FREC_grouping grouping = FREC_grouping::none;
    std::vector<tag_t> members{};
    bool floating = false;           // it has no place in the order
    bool goes_with_members = false;  // when it, or a part module, is deleted
};
FREC_facts_s& FREC_edit_facts(tag_t feature);
const FREC_facts_s& FREC_facts(const FEATURE_RECORD* feature);
const std::map<tag_t, FREC_facts_s>& FREC_ask_all_facts();  // of those that have any

inline std::string FREC_ask_displayed_name(const FEATURE_RECORD* feature) {
    return feature ? feature->GetUserObjectName() : "";
}
inline bool FREC_is_browseable(const FEATURE_RECORD* feature) { return FREC_facts(feature).browseable; }

inline bool FREC_can_be_copied(const FEATURE_RECORD* feature) { return FREC_facts(feature).copyable; }
inline tag_t DATUM_CSYS_ask_feature_of_component(tag_t object) {
    for (const auto& [feature, facts] : FREC_ask_all_facts())
        if (std::ranges::count(facts.components, object)) return feature;
    return NULL_TAG;
}

// An edit may roll the part back to its feature, which is then made the current one.
struct CM_edit_state_s {
    bool make_current_on_edit = false;
    tag_t being_made_current = NULL_TAG;
};
CM_edit_state_s& CM_edit_state();
