// Feature records: what the user builds a part of, in order, each with the features and expressions it depends on.
#pragma once
#include "modelstore/displayable.h"

enum SUP_cause_e {  // why a feature is left out; it may have several
    SUP_by_user = 1,
    SUP_by_failure = 2,     // it failed, and the user accepted that
    SUP_by_dependency = 4,  // one of its parents is left out
    SUP_by_insert_mode = 8  // it comes after the current feature
};
constexpr int SUP_by_any = SUP_by_user | SUP_by_failure | SUP_by_dependency | SUP_by_insert_mode;

class FEATURE_RECORD : public QDS::RM_object {
public:
    void InitCreate(tag_t part, const char* type, const char* name);
    std::string GetUserObjectName() const override { return m_own_name->empty() ? m_name : m_own_name; }
    const std::string& GetDefaultName() const { return m_name; }
    const std::string& GetOwnName() const { return m_own_name; }  // that the user gave it; mostly empty
    RM_kind_s GetEntityKind() const override { return {RM_feature}; }
    const std::string& GetType() const { return m_type; }
    std::vector<FEATURE_RECORD*> GetParents() const;  // those that it outlives come last
    bool Outlives(const FEATURE_RECORD* parent) const { return m_outlived_parents.has(parent); }
    std::vector<FEATURE_RECORD*> GetChildren() const;
    std::vector<PART_member*> GetExpressions() const { return m_expressions.all(); }  // those it owns, in order
    int GetTimestamp() const { return m_timestamp; }  // grows along the part's features, with gaps
    bool IsSuppressed(int causes = SUP_by_any) const { return m_suppression & causes; }

    void SetName(const char* name);  // its own; empty, or its default name, takes that back
    void AddParent(FEATURE_RECORD* parent);
    void RemoveParents();
    // In place of the former: what it looks to, as a hole does to the datum from which it is measured. When such a
    // parent changes or goes it is built again, and it stays when one is suppressed.
    void SetOutlivedParents(const std::vector<FEATURE_RECORD*>& parents);
    void AddExpression(PART_member* expression) { m_expressions.add(expression); }
    void RemoveExpression(PART_member* expression) { m_expressions.remove(expression); }
    // All that is built on it follows. The geometry does at the next update.
    void SetSuppressed(bool suppressed, SUP_cause_e cause = SUP_by_user);

protected:
    void cascade_destroy() override;
    void on_reference_deleted(Object* holder, QDS::OM::AttributeId attribute, Object* referenced, int* action) override;

private:
    friend int FREC_reorder(FEATURE_RECORD*, FEATURE_RECORD*, bool);
    friend void CM_part_set_current_feature(const FEATURE_RECORD*);
    bool set_cause(SUP_cause_e cause, bool holds);
    std::vector<FEATURE_RECORD*> dependants() const;  // that can't stand without it
    void delete_with_dependants();

    QDS::OM::String m_name{1, "name"}, m_type{2, "type"}, m_own_name{7, "own_name"};
    QDS::OM::LinkSet<FEATURE_RECORD> m_parents{3, "parents"}, m_outlived_parents{8, "outlived_parents"};
    QDS::OM::LinkSet<PART_member> m_expressions{4, "expressions"};
    QDS::OM::Value<int> m_timestamp{5, "timestamp"}, m_suppression{6, "suppression"};
};

FEATURE_RECORD* FREC_create(tag_t part, const char* type, const char* name);  // as the last of its part

// ---- Order ----
struct FREC_earlier {
    bool operator()(const FEATURE_RECORD* a, const FEATURE_RECORD* b) const {
        return std::pair(a->GetTimestamp(), a->tag()) < std::pair(b->GetTimestamp(), b->tag());
    }
};
int FREC_sort_frecs(const FEATURE_RECORD* a, const FEATURE_RECORD* b);  // -1 when a is earlier, 1 when it is later
std::vector<FEATURE_RECORD*> FREC_ask_features_of_part(tag_t part);     // in their order

// Puts a feature next to another one of its part. 0, or with nothing changed FREC_out_of_order: it would pass a parent
// or a child.
constexpr int FREC_out_of_order = 670026;
int FREC_reorder(FEATURE_RECORD* feature, FEATURE_RECORD* reference, bool after);

// ---- The current feature ----
// Those after it are left out for now. The last one brings all back; the geometry follows at the next update.
FEATURE_RECORD* CM_part_get_current_feature(tag_t part);  // null in a part without features
void CM_part_set_current_feature(const FEATURE_RECORD* feature);

// ---- Asking ----
inline bool SUP_is_feature_suppressed(const FEATURE_RECORD* feature) { return feature && feature->IsSuppressed(); }

// The feature that the present command creates or edits; null when there is none, or it was deleted meanwhile.
FEATURE_RECORD* FREC_ask_global_feature_record();
void FREC_set_global_feature_record(const FEATURE_RECORD* feature);

// The features that own an expression, in the order in which they were made. Null has none.
std::vector<FEATURE_RECORD*> EXP_ask_features_of_exp(const PART_member* expression);

// The reason for which functions are called with the tag of a feature that is being deleted, while it can be asked.
int CM_ask_cb_id_delete_frec();
