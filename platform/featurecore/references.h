// A face or an edge as a feature refers to it: by the features that made it, whether or not it is there now.
#pragma once
#include "featurecore/frec.h"

class CM_reference : public PART_member {
public:
    tag_t GetEntity() const { return OM_ask_object_tag(m_entity); }  // none while it is not there
    FEATURE_RECORD* GetFeature() const { return m_feature; }

protected:
    void Init(FEATURE_RECORD* feature, tag_t entity);

private:
    QDS::OM::Ref<FEATURE_RECORD> m_feature{1, "maker"};
    QDS::OM::Ref<PART_member> m_entity{2, "entity"};
};

class FREF_reference final : public CM_reference {
public:
    static FREF_reference* Create(FEATURE_RECORD* feature, tag_t face);
};

class EREF_reference final : public CM_reference {
public:
    static EREF_reference* Create(FEATURE_RECORD* feature, FEATURE_RECORD* other_feature, tag_t edge);
    FEATURE_RECORD* GetOtherFeature() const { return m_other_feature; }  // of the face on its other side

private:
    QDS::OM::Ref<FEATURE_RECORD> m_other_feature{3, "other_maker"};
};
