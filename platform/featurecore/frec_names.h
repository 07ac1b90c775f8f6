// The names that a feature bears: the default one, and the one that the user gave it (FEATURE_RECORD::SetName).
#pragma once
#include "featurecore/frec.h"
#include "modelstore/solid.h"

struct FREC_name_composition_t {
    tag_t feature = NULL_TAG;
    std::string default_name, own_name;  // empty when the user gave none
    // What the feature is an instance of, or the sketch behind it; none for most.
    tag_t master = NULL_TAG;
    bool master_is_sketch = false;
    std::string master_default_name, master_own_name;

    const std::string& name() const { return own_name.empty() ? default_name : own_name; }
    const std::string& master_name() const { return master_own_name.empty() ? master_default_name : master_own_name; }
};
std::string FREC_ask_displayed_name(tag_t feature, FREC_name_composition_t* composition);

// What the user has called it; empty where it is "Extrude(3)". A body is also called as the feature that began it.
std::string FREC_ask_given_name(const FEATURE_RECORD& feature);
std::string FREC_ask_given_name(const QDS::RM_entity& entity);

bool FREC_valid_name(const std::string& name);  // some visible character, on one line
inline bool FREC_name_changed(const FREC_name_composition_t& composition, const std::string& name) {
    return name != composition.name();
}
inline bool FREC_master_name_changed(const FREC_name_composition_t& composition, const std::string& name) {
    return name != composition.master_name();
}

// By which lists know it, hidden or not.
inline std::string FREC_ask_feature_name_with_mark(const FEATURE_RECORD* feature) {
    return feature->GetUserObjectName();
}

// Sketches of a part have different names. 0, or a code of which SKUTIL_name_exists is one.
constexpr int SKUTIL_name_exists = 1720003, SKUTIL_invalid_name = 1720004;
int SKUTIL_set_name(tag_t sketch, const std::string& name);
