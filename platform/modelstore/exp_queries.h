// What editors ask about expressions: their kind, whether they may change, and who needs them.
#pragma once
#include "corebase/om_interface.h"
#include "modelstore/exp.h"

// ---- Lists ----
// A class is all expressions, or those of one type.
constexpr int EXP_generic_c = 0;
constexpr int EXP_generic_map_type_index_to_class_id(int type) { return type + 1; }
constexpr int EXP_expression_c = EXP_generic_map_type_index_to_class_id(QDS::EXP_generic::Number);
std::vector<QDS::EXP_generic*> EXP_ask_sorted_exps_w_gexp(tag_t part, int class_id, EXP_sort_t order);
void EXP_sort(std::vector<QDS::EXP_generic*>& expressions, EXP_sort_t order);
// Those that the user made, by typing or by measuring.
std::vector<QDS::EXP_generic*> EXP_ask_user_and_geometric_exps(tag_t part, EXP_sort_t order);
std::vector<QDS::EXP_generic*> EXP__make_unused_exp_list(tag_t part, EXP_sort_t order = EXP_by_name);

// The part's own expression of that name. A name like "wheel"::diameter finds the override that the part has for it.
inline QDS::EXP_generic* EXP_generic_ask_exp_of_var_no_foreign(tag_t part, const std::string& name) {
    return EXP_generic_ask_exp_of_var(part, name);
}

// ---- Kinds ----
inline bool EXP__is_number_type(const QDS::EXP_generic* e) { return e->GetType() == QDS::EXP_generic::Number; }
inline bool EXP__is_point_type(const QDS::EXP_generic* e) { return e->GetType() == QDS::EXP_generic::Point; }
inline bool EXP__is_vector_type(const QDS::EXP_generic* e) { return e->GetType() == QDS::EXP_generic::Vector; }
inline bool EXP_is_user_defined(const QDS::EXP_generic* e) { return e->GetOrigin() == QDS::EXP_generic::by_user; }
inline bool EXP_is_a_system_exp(const QDS::EXP_generic* e) { return e->GetOrigin() == QDS::EXP_generic::by_system; }
inline bool EXP_jq_is_measure_exp(const QDS::EXP_generic* e) { return e->GetOrigin() == QDS::EXP_generic::by_measure; }
inline bool EXP_jq_is_attribute_exp(const QDS::EXP_generic* e) {
    return e->GetOrigin() == QDS::EXP_generic::by_attribute;
}
inline bool EXP_is_defined_by_rule(const QDS::EXP_generic* e) {
    return e->GetOrigin() == QDS::EXP_generic::by_rule || e->GetLock() == QDS::EXP_generic::locked_by_rule;
}
namespace QDS::ExpJq {
bool IsRhsMeasureOnly(const EXP_generic* expression);  // its formula is just the name of a measurement
}

// ---- What may change ----
bool EXP_is_rhs_locked(const QDS::EXP_generic* expression);  // by a lock, or because something else writes the formula
bool EXP_dimensionality_edit_allowed(const QDS::EXP_generic* expression);  // nothing but formulas relies on its unit
bool EXP_is_deletable(const QDS::EXP_generic* expression);  // it is not a measure's or a rule's; it may still be in use
inline bool EXP_jq_is_exp_no_update(const QDS::EXP_generic* expression) { return expression->IsNoUpdate(); }

// ---- Icons and tips ----
constexpr char EXP_up_to_date_icon[] = "check", EXP_out_of_date_icon[] = "checkbox_unchecked_red",
               EXP_broken_link_icon[] = "link_broken";
constexpr char EXP_user_edit_locked_icon[] = "lock", EXP_system_edit_locked_icon[] = "system_lock",
               EXP_update_locked_icon[] = "update_lock";
const char* EXP_ask_up_to_date_icon(const QDS::EXP_generic* expression);
std::string EXP_ask_up_to_date_tooltip(const QDS::EXP_generic* expression);

// ---- Who needs it ----
// Whatever refers to it, in all open parts, the oldest first. Its groups don't count.
std::vector<QDS::OM::MethodicObject*> EXP_ask_referencing_objects(const QDS::OM::Object* object);
// The expressions that use it or override it: those of its own part first, then the others part by part.
std::vector<QDS::EXP_generic*> EXP_ask_vars_usedby_exps(tag_t part, const std::string& name);
// Whether the user is told of such a reference, and it keeps the expression from being deleted.
bool EXP_is_use(QDS::OM::Object* reference);
bool EXP_is_in_use(const QDS::EXP_generic* expression);

namespace QDS::ExpJq {
// For what refers to expressions and says so in its own words.
class IExpInformationClient : public OM::IBaseOMInterface {
public:
    // The kinds, in the order in which a report has them.
    enum Kind { suppression_or_instance, rule_link, family_attribute, instance_value, scalar, parameter_table, other };
    virtual Kind GetExpInformationKind() const { return other; }
    virtual bool IsShownAsExpReference() const { return true; }
    virtual std::vector<std::string> DescribeExpReference() const { return {}; }  // a line for each use
};
}  // namespace QDS::ExpJq

namespace QDS::Part {
class IExpressionReferencer : public OM::IBaseOMInterface {  // the same for what has only a name to give
public:
    virtual std::string GetReferencerName() const = 0;
    virtual std::string GetReferencerDescription() const { return ""; }
};
}  // namespace QDS::Part

// ---- What other applications know, and this one only asks; it holds for the session ----
struct EXP_facts_s {
    bool cached = false;                  // a copy that another application keeps for itself
    tag_t part_module = NULL_TAG;         // that it belongs to
    int annotations = 0, dimensions = 0;  // that show its value
    struct Attribute {
        std::string title;
        tag_t owner;
    };
    std::vector<Attribute> attributes{};  // that take their values from it
    std::vector<tag_t> materials{};       // whose properties it gives
    struct Scene {
        tag_t view;
        enum Role { other, stage_offset, stage_size } role;
    };
    std::vector<Scene> scenes{};  // of views, which it helps to set up

    bool are_uses() const { return annotations || dimensions || !attributes.empty() || !scenes.empty(); }
};
EXP_facts_s& EXP_facts(const QDS::EXP_generic* expression);  // to set them
const EXP_facts_s& EXP_ask_facts(const QDS::EXP_generic* expression);
inline bool EXP_is_a_cached_exp(const QDS::EXP_generic* expression) { return EXP_ask_facts(expression).cached; }
