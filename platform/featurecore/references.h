// References: how features know the faces, edges, bodies and datums that they stand on, and who uses an object.
//
// Such an object is its own reference, for as long as something refers to it. What is gone, as an edge is that was
// blended, is asleep (RM_ask_sleep_state): it keeps its name, its features and its users, and wakes when it is back.
// What one feature stands on, and as what, featureops/modl.h tells (MODL_feature::GetReferences).
#pragma once
#include "featurecore/frec.h"
#include "modelstore/solid.h"

namespace QDS {
using CM_reference = PART_member;
}

// ---- Between an object and its reference ----
// An occurrence has its prototype's. Null for what no feature stands on: it is no solid, datum, curve or point.
QDS::CM_reference* MOD_UI_ask_ref_of_disp_entity(tag_t object);
tag_t MOD_UI_disp_entity_of_ref(const QDS::CM_reference* reference);  // which may be asleep; none when it is gone

// ---- Faces and edges ----
std::vector<QDS::CM_reference*> FREC_traverse_frefs_of_frec(const FEATURE_RECORD* feature);  // those that it has made
std::vector<QDS::CM_reference*> FREC_traverse_erefs_of_frec(const FEATURE_RECORD* feature);
FEATURE_RECORD* FREF_ask_frec_of_fref(const QDS::CM_reference* face);
std::vector<QDS::CM_reference*> EREF_ask_frefs_of_eref(const QDS::CM_reference* edge);  // one or two, the older first
std::vector<FEATURE_RECORD*> EREF_ask_frecs_of_eref(const QDS::CM_reference* edge);     // of these faces

// ---- Bodies ----
std::vector<FEATURE_RECORD*> BREF_ask_all_frecs_of_bref(const QDS::CM_reference* body);  // that began or changed it
std::vector<FEATURE_RECORD*> BREF_ask_frecs_using_bref(const QDS::CM_reference* body);  // that changed it or used it up

// ---- Features ----
// What a feature is about: the datum, sketch or body that it began. None for others.
tag_t FREC_ask_body_eid(const FEATURE_RECORD* feature);
// Datums are both, an object and a feature: the other of the two. None for all else.
tag_t MODL_map_object_to_dual_object(tag_t object);
// The user knows a hidden feature by its owner. Any other feature is its own; null stays null.
const FEATURE_RECORD* FREC_FindHiddenFeatureOwner(const FEATURE_RECORD* feature);
std::string FREC_ask_owner_feature_name_with_mark(const FEATURE_RECORD* feature);

// ---- Who uses an object ----
// Features, smart objects, measures, links, groups and the like that refer to it, each once. Whatever only stands in
// for it, as stubs, occurrences and methods do, is looked through. Windows and views are no users, nor are the pieces
// of a body or what a feature has made. Looks of it, such as a colour in an assembly, count only where somebody asks.
std::vector<PART_member*> CM_ask_users(const PART_member* object, bool with_looks = false);
class CM_helper {  // a user that the user of the program knows as its feature
public:
    virtual FEATURE_RECORD* GetFeature() const = 0;  // or null, when it stands for itself

protected:
    ~CM_helper() = default;
};
// The first features on each way along such users, in their order. A piece of a divided face or edge has those of the
// whole, too.
std::vector<FEATURE_RECORD*> CM_ask_dependent_frecs(const std::vector<const PART_member*>& objects);

// ---- For other applications ----
// A face or an edge that is known only by the features which made it.
class CM_named_reference : public PART_member {
public:
    tag_t GetEntity() const { return OM_ask_object_tag(m_entity); }  // none while it is not there
    FEATURE_RECORD* GetFeature() const { return m_feature; }

protected:
    void Init(FEATURE_RECORD* feature, tag_t entity);

private:
    QDS::OM::Ref<FEATURE_RECORD> m_feature{1, "maker"};
    QDS::OM::Ref<PART_member> m_entity{2, "entity"};
};

class FREF_reference final : public CM_named_reference {
public:
    static FREF_reference* Create(FEATURE_RECORD* feature, tag_t face);
};

class EREF_reference final : public CM_named_reference {
public:
    static EREF_reference* Create(FEATURE_RECORD* feature, FEATURE_RECORD* other_feature, tag_t edge);
    FEATURE_RECORD* GetOtherFeature() const { return m_other_feature; }  // of the face on its other side

private:
    QDS::OM::Ref<FEATURE_RECORD> m_other_feature{3, "other_maker"};
};
