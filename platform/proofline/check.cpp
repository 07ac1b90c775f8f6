#include "proofline/check.h"

#include <cmath>
#include <set>

#include "groupwork/copied.h"
#include "modelstore/behind.h"

using QDS::VALIDATION;

static const QDS::OM::Class<VALIDATION, PART_member> check_class{"QDS::VALIDATION", "QDS::MQC", 1};
static auto& known = *new std::set<tag_t>;  // spares walking the parts; deleted ones stay, for an undo

void VALIDATION::loaded() {
    PART_member::loaded();
    known.insert(tag());
}

void VALIDATION::InitCreate(EXP_generic* expression, MQC_requirement_s requirement) {
    SetPart(expression->GetPart());
    m_expression = expression;
    m_requirement = std::move(requirement);
    m_unit = expression->GetUnit();
    known.insert(tag());
}

MQC_requirement_s MQC_convert(MQC_requirement_s required, QDS::Part::Unit::TypeRef from, QDS::Part::Unit::TypeRef to) {
    static const MQC_requirement_s unlimited;
    if (!from.IsValid() || from == to || GetMeasure(from) != GetMeasure(to)) return required;
    if (required.least != unlimited.least) required.least = Convert(from, to, required.least);
    if (required.most != unlimited.most) required.most = Convert(from, to, required.most);
    return required;
}

MQC_requirement_s VALIDATION::GetRequirement() const {
    return m_expression ? MQC_convert(m_requirement, m_unit, m_expression->GetUnit()) : m_requirement.get();
}

bool VALIDATION::SharesRequirement(const VALIDATION* other) const {
    if (!m_expression || !other->m_expression) return other == this;
    const Part::Unit::TypeRef unit = m_expression->GetUnit(), its_unit = other->m_expression->GetUnit();
    if (GetMeasure(unit) != GetMeasure(its_unit)) return false;
    const MQC_requirement_s own = GetRequirement(), its = MQC_convert(other->GetRequirement(), its_unit, unit);
    const auto are_same = [](double a, double b) {  // but for the conversion
        return std::abs(a - b) <= 1e-12 * std::max(std::abs(a), std::abs(b));
    };
    return own.name == its.name && own.severity == its.severity && own.skipped == its.skipped &&
           are_same(own.least, its.least) && are_same(own.most, its.most);
}

void VALIDATION::SetRequirement(const MQC_requirement_s& requirement, Part::Unit::TypeRef unit) {
    std::vector<VALIDATION*> sharing = MQC_ask_checks_of_part(GetPart()->tag());
    std::erase_if(sharing, [this](const VALIDATION* other) { return !SharesRequirement(other); });
    for (VALIDATION* check : sharing) {
        check->m_requirement = requirement;
        check->m_unit = unit;
    }
}

JA_VALIDATION_result VALIDATION::GetResult() const {
    const auto* number = m_expression ? std::get_if<Formula::Number>(&m_expression->GetValue()) : nullptr;
    return number ? MQC_check_measure_exp_requirements(this, number->value) : JA_VALIDATION_unknown;
}

void VALIDATION::on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) {
    PART_member::on_reference_deleted(holder, attribute, referenced, action);
    if (attribute == m_expression.id()) OM_delete_object(this);
}

VALIDATION* MQC_create_check(QDS::EXP_generic* expression, MQC_requirement_s requirement) {
    auto* check = OM_create_object<VALIDATION>();
    check->InitCreate(expression, std::move(requirement));
    return check;
}

std::vector<VALIDATION*> MQC_ask_checks_of_part(tag_t part) {
    std::vector<VALIDATION*> checks;
    for (const tag_t tag : known)
        if (auto* check = TAG_ask<VALIDATION>(tag); check && OM_ask_object_tag(check->GetPart()) == part)
            checks.push_back(check);
    return checks;
}

// What the kernel and the conversion of units leave. Nobody makes a millionth of a millimetre, or of a degree.
static double ask_rounding(double value, QDS::Part::Unit::TypeRef unit) {
    using namespace QDS::Part::Unit;
    const MeasureRef measure = GetMeasure(unit);
    const bool is_made = unit.IsValid() && (measure == MEASURE_LENGTH || measure == MEASURE_ANGLE);
    return 1e-8 * std::abs(value) + (is_made ? Convert(GetBaseType(Metric, measure), unit, 1e-6) : 0);
}

static MQC_overlap_e (*ask_overlap)(tag_t expression) = nullptr;
void MQC_register_overlap(MQC_overlap_e (*function)(tag_t expression)) { ask_overlap = function; }

JA_VALIDATION_result MQC_check_measure_exp_requirements(const VALIDATION* check, double value) {
    const MQC_requirement_s required = check->GetRequirement();
    if (required.skipped) return JA_VALIDATION_skipped;
    const QDS::EXP_generic* expression = check->GetExpression();
    // The last number says neither how things stand now, nor whether solids overlapped then.
    if (expression && DUC_is_behind(expression->tag())) return JA_VALIDATION_unknown;
    const double rounding = ask_rounding(value, expression ? expression->GetUnit() : QDS::Part::Unit::TypeRef());
    const bool passes = value >= required.least - rounding && value <= required.most + rounding;
    if (!passes) return required.severity;
    if (required.least < 0 || !expression || !ask_overlap) return JA_VALIDATION_passed;
    switch (ask_overlap(expression->tag())) {
        case MQC_no_overlap:
            return JA_VALIDATION_passed;
        case MQC_overlap:
            return required.severity;
        case MQC_overlap_unknown:
            break;
    }
    return JA_VALIDATION_unknown;
}

// Copies have to keep the same limits.
[[maybe_unused]] static const int copies_checks = ASSY_when_copied().add([](const ASSY_copied_s& copied) {
    for (const VALIDATION* check : MQC_ask_checks_of_part(copied.source))
        if (auto* copy = TAG_ask<QDS::EXP_generic>(copied.copy_of(OM_ask_object_tag(check->GetExpression()))))
            MQC_create_check(copy, check->GetRequirement());
});
