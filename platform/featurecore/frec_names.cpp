#include "featurecore/frec_names.h"

#include <algorithm>

#include "featurecore/frec_parameters.h"

std::string FREC_ask_displayed_name(tag_t tag, FREC_name_composition_t* composition) {
    *composition = {};
    const auto* feature = TAG_ask<FEATURE_RECORD>(tag);
    if (!feature) return "";
    composition->feature = tag;
    composition->default_name = feature->GetDefaultName();
    composition->own_name = feature->GetOwnName();
    if (const FEATURE_RECORD* master = ISET_ask_initial_master_of_ins(feature)) {
        composition->master = master->tag();
        composition->master_is_sketch = master->GetType() == "Sketch";
        composition->master_default_name = master->GetDefaultName();
        composition->master_own_name = master->GetOwnName();
    }
    return composition->name();
}

std::string FREC_ask_given_name(const FEATURE_RECORD& feature) {
    const std::string name = feature.GetUserObjectName();
    return name.starts_with(feature.GetType() + "(") ? "" : name;
}
std::string FREC_ask_given_name(const QDS::RM_entity& entity) {
    const bool is_body = entity.GetType() == RM_solid && !entity.GetWhole();
    const auto* maker = is_body ? dynamic_cast<const FEATURE_RECORD*>(entity.GetFeature()) : nullptr;
    return entity.GetName().empty() && maker ? FREC_ask_given_name(*maker) : entity.GetName();
}

bool FREC_valid_name(const std::string& name) {
    const auto is_control = [](unsigned char character) { return character < ' ' || character == 0x7f; };
    return name.find_first_not_of(' ') != std::string::npos && std::ranges::none_of(name, is_control);
}

int SKUTIL_set_name(tag_t tag, const std::string& name) {
    auto* sketch = TAG_ask<FEATURE_RECORD>(tag);
    if (!sketch || !FREC_valid_name(name)) return SKUTIL_invalid_name;
    for (const FEATURE_RECORD* other : FREC_ask_features_of_part(OM_ask_object_tag(sketch->GetPart())))
        if (other != sketch && other->GetType() == sketch->GetType() && other->GetUserObjectName() == name)
            return SKUTIL_name_exists;
    sketch->SetName(name.c_str());
    return 0;
}
