#include "qdutilsint/measure/exp_check_data.h"

#include <map>

#include "qdutilsint/measure/dlog_measure_asmo.h"
#include "qdutilsint/measure/dlog_measure_feedback.h"

static std::map<tag_t, EXP_check_data_s> check_data;

static JA_VALIDATION_result ask_result(const QDS::VALIDATION* check, bool measure) {
    const QDS::EXP_generic* expression = check->GetExpression();
    double value = 0;
    const bool measured = measure && expression->GetType() == QDS::EXP_generic::Number &&
                          (DLOG__ask_dynamic_value_of_expression(expression, &value) ||
                           DLOG__ask_feedback_value_of_expression(expression, &value));
    return measured ? MQC_check_measure_exp_requirements(check, value) : check->GetResult();
}

static void gather(tag_t part, bool measure) {
    EXP__delete_check_data();
    if (!part) return;
    for (const QDS::VALIDATION* check : MQC_ask_checks_of_part(part)) {
        if (check->GetRequirement().skipped || !check->GetExpression()) continue;
        const tag_t expression = check->GetExpression()->tag();
        EXP_check_data_s& data = check_data[expression];
        data.exp_tag = expression;
        data.text += (data.text.empty() ? "" : ",") + check->GetUserObjectName();
        data.level = std::max<int>(data.level, ask_result(check, measure));
    }
}

void EXP__initialize_check_data(tag_t part) { gather(part, false); }
void EXP__initialize_check_data(bool measure) { gather(CONTEXT_ask_work_part(), measure); }
void EXP__delete_check_data() { check_data.clear(); }

const EXP_check_data_s* EXP__find_check_data(tag_t expression) {
    const auto found = check_data.find(expression);
    return found == check_data.end() ? nullptr : &found->second;
}
