// What requirements and a motion of the assembly make of a label: its colours, and its text.
#include <algorithm>

#include "dlog_feedback.h"
#include "gaugework/measure.h"
#include "modelstore/behind.h"
#include "qdutilsint/measure/dlog_measure_asmo.h"
#include "qdutilsint/measure/exp_check_data.h"

using Label = DLOG__feedback_label_s;

// ---- Colours ----
void DLOG__ask_status_colors(int box[3], int text[3]) {
    DLOG__initialize_feedback();
    const DLOG__feedback_state_s& state = DLOG__feedback();
    // Slot 0 of both arrays is for errors, 1 for warnings and 2 for information. The loop moves
    // the two parameters themselves, which are plain pointers in spite of the [3], so the caller
    // must pass room for three ints in each.
    for (const auto& colours : {state.error_colours, state.warning_colours, state.information_colours}) {
        *box++ = colours.box;
        *text++ = colours.text;
    }
}

// Of several expressions with checks that don't pass, the last one decides.
void DLOG__choose_status_colours(Label& label) {
    const DLOG__feedback_state_s& state = DLOG__feedback();
    const auto* feature = TAG_ask<FEATURE_RECORD>(label.feature);
    if (feature && !state.evaluating) return;  // the last ones hold, also where a motion rests
    // The label's own look is the starting point. It stays when the label has no feature, or when
    // none of the feature's expressions has check data in the accepted range.
    label.status_box_colour = label.look.box_colour;
    label.status_text_colour = label.look.text_colour;
    if (!feature) return;
    for (const PART_member* expression : feature->GetExpressions()) {
        const EXP_check_data_s* checked = EXP__find_check_data(expression->tag());
        // An expression without such a level is passed over whole: it neither overrides the
        // colours of an earlier one nor touches the entry kept for its tag in sequencing.
        if (!checked || checked->level < JA_VALIDATION_information || checked->level > JA_VALIDATION_failed) continue;
        const bool failed = checked->level == JA_VALIDATION_failed;
        const auto& colours = failed                                    ? state.error_colours
                              : checked->level == JA_VALIDATION_warning ? state.warning_colours
                                                                        : state.information_colours;
        label.status_box_colour = colours.box;
        label.status_text_colour = colours.text;
        // This is done per expression, whatever colours win in the end. If the first expression
        // failed and the second has a warning, the label ends in warning colours, yet the tag of
        // the first has still been added.
        if (failed)
            DLOG_sequencing_add_volation(expression->tag());
        else
            DLOG_sequencing_remove_volation(expression->tag());
    }
}

// ---- Values ----
DLOG_measurement_types DLOG__ask_feature_measure_kind(const FEATURE_RECORD* feature) {
    const SCALAR_so* scalar = SCALAR_ask(OM_ask_object_tag(feature));
    // Both arc kinds are settled before the general lookup. A diameter counts as no kind, so
    // DLOG__show_value_of_step leaves the text of such a label as it was.
    if (!scalar || scalar->GetKind() == SCALAR_arc_diameter) return DLOG_MEASURE_NONE;
    if (scalar->GetKind() == SCALAR_arc_radius) return DLOG_MEASURE_LENGTH;
    const DLOG_measurement_types type = DLOG__find_measurement_type(feature, NULL_TAG);
    if (type == DLOG_MEASURE_FACE_PROPS) return DLOG_MEASURE_AREA;
    // The comparison relies on the order of the enumerators: a type that sorts after
    // DLOG_MEASURE_MASS_PROPS comes back as none.
    return type <= DLOG_MEASURE_MASS_PROPS ? type : DLOG_MEASURE_NONE;
}

// The first expression with a dynamic value wins, and its value stays in that expression's own
// unit; ask_dynamic_value below is the one that converts.
bool DLOG__ask_dynamic_value_of_feature(const FEATURE_RECORD* feature, double* value) {
    *value = 0;
    const SCALAR_so* scalar = SCALAR_ask(OM_ask_object_tag(feature));
    if (!scalar) return false;
    for (const QDS::EXP_generic* expression : scalar->GetExpressions())
        if (DLOG__ask_dynamic_value_of_expression(expression, value)) return true;
    return false;
}

// In that unit or, without one, in what results are shown in.
static std::optional<double> ask_dynamic_value(const SCALAR_so* scalar, tag_t unit_type) {
    using namespace QDS::Part::Unit;
    for (const QDS::EXP_generic* expression : scalar->GetExpressions()) {
        double value;
        if (!DLOG__ask_dynamic_value_of_expression(expression, &value)) continue;
        const auto* unit = TAG_ask<Type>(unit_type);
        const TypeRef own = expression->GetUnit();
        // The unit for results depends on the work part and on what the expression's unit
        // measures, so it can't be looked up before an expression with a value is found.
        return Convert(own, unit ? unit->GetRef() : GetInfoType(CONTEXT_ask_work_part(), GetMeasure(own)), value);
    }
    return std::nullopt;
}

void DLOG__show_value_of_step(Label& label) {
    const auto* feature = TAG_ask<FEATURE_RECORD>(label.feature);
    if (!feature || !DLOG__feature_moves_in_step(feature)) return;
    const DLOG_measurement_types kind = DLOG__ask_feature_measure_kind(feature);
    const SCALAR_definition_s& measured = SCALAR_ask(label.feature)->GetDefinition();
    const auto value = ask_dynamic_value(SCALAR_ask(label.feature), measured.unit_type);
    // Without a kind or a value the label keeps both its old text and its old value.
    if (kind == DLOG_MEASURE_NONE || !value) return;

    // A distance passes on the occurrences of its two inputs; for other kinds the formatter gets
    // NULL_TAG twice.
    const auto object = [&](int input) {
        return kind == DLOG_MEASURE_DISTANCE ? JAUTL_MEASURE_MANAGER_ask_occurrence(measured.inputs[input]) : NULL_TAG;
    };
    QDS::UString text;
    DLOG__format_result_text(&text, feature, kind, TAG_ask<QDS::Part::Unit::Type>(measured.unit_type), 0,
                             measured.method, *value, object(0), object(1));
    label.text = text.to_locale();
    label.value = value;
}

bool DLOG__ask_feedback_value_of_expression(const QDS::EXP_generic* expression, double* value) {
    using namespace QDS::Part::Unit;
    *value = 0;
    // A false return leaves 0 in *value, here and below.
    if (!expression || !std::holds_alternative<QDS::Formula::Number>(expression->GetValue())) return false;
    const std::vector<FEATURE_RECORD*> features = EXP_ask_features_of_exp(expression);
    // If several features use the expression, the first one decides, even when it has no label
    // value and a later one has.
    const auto shown = features.empty() ? std::nullopt : DLOG__ask_label_value(features.front());
    if (!shown) return false;
    // The label's value is read as being in the unit that results are shown in, and goes back to
    // the expression's own. With results in millimetres and an expression in inches, 25.4 becomes
    // 1.
    const TypeRef unit = expression->GetUnit();
    *value = Convert(GetInfoType(CONTEXT_ask_work_part(), GetMeasure(unit)), unit, *shown);
    return true;
}

// ---- What is lost ----
static std::string ask_mark(const Label& label) {
    const std::string state = DUC_describe_state(label.feature);
    // The brackets are added before the call, so nat110 gets the state together with them.
    return state.empty() ? "" : nat110(("(" + state + ")").c_str());
}

std::vector<std::string> DLOG__ask_label_lines(const Label& label) {
    std::string mark = ask_mark(label);
    // A label without separate lines stays a single line, with the mark behind its text after a
    // blank.
    if (label.lines.empty()) return {mark.empty() ? label.text : label.text + " " + mark};
    std::vector<std::string> lines = label.lines;
    if (mark.empty()) return lines;
    // The mark is filled up with blanks to the length of the first line. The maximum keeps resize
    // from cutting it: under a line of 10 characters a mark of 6 grows to 10, and one of 12 stays
    // at 12.
    mark.resize(std::max(mark.size(), lines.front().size()), ' ');
    lines.push_back(mark);
    return lines;
}
