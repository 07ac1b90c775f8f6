/*
 * Gathers, for the expressions of a part, the names of their checks and the highest result level,
 * in one map keyed by expression tag. Both ways of initializing empty the map and fill it again,
 * so a pointer from EXP__find_check_data holds only until the next filling or deletion.
 */
#include "qdutilsint/measure/exp_check_data.h"

#include <map>

#include "corebase/scope.h"
#include "qdutilsint/measure/dlog_measure_asmo.h"

static std::map<tag_t, EXP_check_data_s> check_data;

// What a label shows is rounded, and would pass where the value doesn't.
static JA_VALIDATION_result ask_result(const QDS::VALIDATION* check, bool in_motion) {
    double value;
    // value is read only if this call reports success; otherwise the check's stored result is
    // used.
    const bool moved = in_motion && DLOG__ask_dynamic_value_of_expression(check->GetExpression(), &value);
    return moved ? MQC_check_measure_exp_requirements(check, value) : check->GetResult();
}

static void gather(tag_t part, bool in_motion) {
    EXP__delete_check_data();
    if (!part) return;
    for (const QDS::VALIDATION* check : MQC_ask_checks_of_part(part)) {
        if (check->GetRequirement().skipped || !check->GetExpression()) continue;
        const tag_t expression = check->GetExpression()->tag();
        EXP_check_data_s& data = check_data[expression];
        data.exp_tag = expression;
        // Checks on the same expression share an entry: "A" and "B" give "A,B", and the larger
        // result wins.
        data.text += (data.text.empty() ? "" : ",") + check->GetUserObjectName();
        data.level = std::max<int>(data.level, ask_result(check, in_motion));
    }
}

void EXP__initialize_check_data(tag_t part) { gather(part, false); }
void EXP__initialize_check_data(bool in_motion) {
    const auto* motion = DLOG__ask_current_constraint();
    // Notes the playback flag before it is changed and puts it back on every way out; without a
    // constraint that means off.
    const QDS::AtEnd restore([was = motion && motion->GetIsPlayback()] { DLOG__set_playback(was); });
    if (in_motion) DLOG__set_playback(true);  // else what rests is looked at where the assembly has it
    gather(CONTEXT_ask_work_part(), in_motion);
}
void EXP__delete_check_data() { check_data.clear(); }

const EXP_check_data_s* EXP__find_check_data(tag_t expression) {
    const auto found = check_data.find(expression);
    return found == check_data.end() ? nullptr : &found->second;
}
