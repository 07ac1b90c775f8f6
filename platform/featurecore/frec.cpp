#include "featurecore/frec.h"

static const QDS::OM::Class<FEATURE_RECORD, PART_member> frec_class{"FEATURE_RECORD", "QDS::FREC", 1};

void FEATURE_RECORD::InitCreate(tag_t part, const char* type, const char* name) {
    SetPart(TAG_ask<PART_part>(part));
    m_type = type;
    m_name = name;
}
FEATURE_RECORD* FREC_create(tag_t part, const char* type, const char* name) {
    auto* feature = OM_create_object<FEATURE_RECORD>();
    feature->InitCreate(part, type, name);
    return feature;
}

std::vector<FEATURE_RECORD*> FREC_ask_features_of_part(tag_t part) {
    return OM_ask_referrers<FEATURE_RECORD>(TAG_ask_pointer_of_tag(part), "part");
}
std::vector<FEATURE_RECORD*> FEATURE_RECORD::GetChildren() const {
    return OM_ask_referrers<FEATURE_RECORD>(this, "parents");
}
std::vector<FEATURE_RECORD*> EXP_ask_features_of_exp(const PART_member* expression) {
    return OM_ask_referrers<FEATURE_RECORD>(expression, "expressions");
}

static tag_t global_feature_record = NULL_TAG;
FEATURE_RECORD* FREC_ask_global_feature_record() { return TAG_ask<FEATURE_RECORD>(global_feature_record); }
void FREC_set_global_feature_record(const FEATURE_RECORD* feature) {
    global_feature_record = OM_ask_object_tag(feature);
}

int CM_ask_cb_id_delete_frec() {
    static const int reason = CALLBACK_add_reason("QDII: Delete Feature Record");
    return reason;
}

void FEATURE_RECORD::cascade_destroy() {
    tag_t deleted = tag();
    CALLBACK_call_list(CM_ask_cb_id_delete_frec(), &deleted);
    for (PART_member* expression : GetExpressions()) OM_delete_object(expression);
}

// A feature can't stand without what it is built on.
void FEATURE_RECORD::on_reference_deleted(Object* holder, QDS::OM::AttributeId attribute, Object* referenced,
                                          int* action) {
    PART_member::on_reference_deleted(holder, attribute, referenced, action);
    if (attribute == m_parents.id()) OM_delete_object(this);
}
