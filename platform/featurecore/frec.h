// Feature records: what the user builds a part of, in order, each with the features and expressions it depends on.
#pragma once
#include "modelstore/part.h"

class FEATURE_RECORD : public PART_member {
public:
    void InitCreate(tag_t part, const char* type, const char* name);
    std::string GetUserObjectName() const override { return m_name; }
    const std::string& GetType() const { return m_type; }
    std::vector<FEATURE_RECORD*> GetParents() const { return m_parents.all(); }
    std::vector<FEATURE_RECORD*> GetChildren() const;
    std::vector<PART_member*> GetExpressions() const { return m_expressions.all(); }  // those it owns, in order

    void SetName(const char* name) { m_name = name; }
    void AddParent(FEATURE_RECORD* parent) { m_parents.add(parent); }
    void RemoveParents() { m_parents.clear(); }
    void AddExpression(PART_member* expression) { m_expressions.add(expression); }

protected:
    void cascade_destroy() override;
    void on_reference_deleted(Object* holder, QDS::OM::AttributeId attribute, Object* referenced, int* action) override;

private:
    QDS::OM::String m_name{1, "name"}, m_type{2, "type"};
    QDS::OM::LinkSet<FEATURE_RECORD> m_parents{3, "parents"};
    QDS::OM::LinkSet<PART_member> m_expressions{4, "expressions"};
};

FEATURE_RECORD* FREC_create(tag_t part, const char* type, const char* name);
std::vector<FEATURE_RECORD*> FREC_ask_features_of_part(tag_t part);  // in the order in which they were made

// The feature that the present command creates or edits; null when there is none, or it was deleted meanwhile.
FEATURE_RECORD* FREC_ask_global_feature_record();
void FREC_set_global_feature_record(const FEATURE_RECORD* feature);

// The features that own an expression, in the order in which they were made. Null has none.
std::vector<FEATURE_RECORD*> EXP_ask_features_of_exp(const PART_member* expression);

// The reason for which functions are called with the tag of a feature that is being deleted, while it can be asked.
int CM_ask_cb_id_delete_frec();
