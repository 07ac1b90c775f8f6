// Checks: limits that the value of an expression has to keep. A check belongs to the expression's part, and goes with
// the expression.
#pragma once
#include <limits>

#include "modelstore/exp_queries.h"

enum JA_VALIDATION_result {
    JA_VALIDATION_passed,
    JA_VALIDATION_information,
    JA_VALIDATION_warning,
    JA_VALIDATION_failed,
    JA_VALIDATION_unknown,  // the expression has no number, or a former one, or nobody can tell whether its gap is one
    JA_VALIDATION_skipped
};
constexpr JA_VALIDATION_result last_of(JA_VALIDATION_result) { return JA_VALIDATION_skipped; }

struct MQC_requirement_s {
    std::string name{};
    // In the unit that the expression has when the check is asked or made; the limits themselves pass.
    double least = std::numeric_limits<double>::lowest(), most = std::numeric_limits<double>::max();
    JA_VALIDATION_result severity = JA_VALIDATION_failed;  // the result of a value beyond them
    bool skipped = false;                                  // switched off
    bool operator==(const MQC_requirement_s&) const = default;
    void fields(auto& archive) { archive(name, least, most, severity, skipped); }
};

namespace QDS {

class VALIDATION final : public PART_member, public ExpJq::IExpInformationClient {
public:
    void InitCreate(EXP_generic* expression, MQC_requirement_s requirement);
    std::string GetUserObjectName() const override { return m_requirement->name; }
    EXP_generic* GetExpression() const { return m_expression; }
    MQC_requirement_s GetRequirement() const;  // its limits follow when the expression gets another unit
    // Checks of one part share a requirement where its name, limits and severity are the same.
    bool SharesRequirement(const VALIDATION* other) const;
    void SetRequirement(const MQC_requirement_s& requirement, Part::Unit::TypeRef unit);  // of all that share it
    JA_VALIDATION_result GetResult() const;  // for the value that the expression has now
    bool IsShownAsExpReference() const override { return false; }

private:
    void loaded() override;
    void on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) override;
    OM::Ref<EXP_generic> m_expression{1, "checked"};
    OM::Value<MQC_requirement_s> m_requirement{2, "requirement"};
    OM::Value<Part::Unit::TypeRef> m_unit{3, "unit"};  // of the limits
};

}  // namespace QDS

// Limits in one unit, as they are in another.
MQC_requirement_s MQC_convert(MQC_requirement_s requirement, QDS::Part::Unit::TypeRef from,
                              QDS::Part::Unit::TypeRef to);
QDS::VALIDATION* MQC_create_check(QDS::EXP_generic* expression, MQC_requirement_s requirement);
std::vector<QDS::VALIDATION*> MQC_ask_checks_of_part(tag_t part);  // the oldest first
// Measuring says which expressions are gaps between solids that overlap. Such a gap is less than any that a limit asks
// for, whatever its number.
enum MQC_overlap_e { MQC_no_overlap, MQC_overlap, MQC_overlap_unknown };
void MQC_register_overlap(MQC_overlap_e (*ask_overlap)(tag_t expression));
// The result that the check would have if its expression had this value.
JA_VALIDATION_result MQC_check_measure_exp_requirements(const QDS::VALIDATION* check, double value);
