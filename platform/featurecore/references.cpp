#include "featurecore/references.h"

static const QDS::OM::Class<CM_reference, PART_member> reference_class{"CM_reference", "QDS::FREC", 2};
static const QDS::OM::Class<FREF_reference, CM_reference> face_class{"FREF_reference", "QDS::FREC", 3};
static const QDS::OM::Class<EREF_reference, CM_reference> edge_class{"EREF_reference", "QDS::FREC", 4};

void CM_reference::Init(FEATURE_RECORD* feature, tag_t entity) {
    SetPart(feature->GetPart());
    m_feature = feature;
    m_entity = TAG_ask<PART_member>(entity);
}

FREF_reference* FREF_reference::Create(FEATURE_RECORD* feature, tag_t face) {
    auto* reference = OM_create_object<FREF_reference>();
    reference->Init(feature, face);
    return reference;
}

EREF_reference* EREF_reference::Create(FEATURE_RECORD* feature, FEATURE_RECORD* other_feature, tag_t edge) {
    auto* reference = OM_create_object<EREF_reference>();
    reference->Init(feature, edge);
    reference->m_other_feature = other_feature;
    return reference;
}
