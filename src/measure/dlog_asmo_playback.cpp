// Takes the measures that have a label or a requirement again at a step of a motion, with their objects where that step
// has them.
#include <map>
#include <set>

#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "corebase/scope.h"
#include "dlog_asmo.h"
#include "dlog_feedback.h"
#include "gaugework/kinds.h"
#include "gaugework/self_measure.h"
#include "gaugework/sequencing.h"
#include "motionseq/mseq.h"
#include "occtree/occ.h"
#include "occtree/shadow.h"
#include "qdutilsint/measure/dlog_measure_requirement.h"
#include "qdutilsint/measure/exp_check_data.h"
#include "scriptrec/measure_requirements.h"
#include "spacework/so.h"
#include "widgetry/session/ui_app.h"

using namespace QDS;
using Math::Transform;
using OrvaneOpen::SessionMeasureRequirements;

namespace {
// Holds the index of the step that was current at the lookup, which may be later than the step
// that made the move.
struct FoundPlace {
    int step_index;
    Transform transform;
};
// Set up by the first evaluation and kept across steps until free_state. Transforms are looked up
// from step, the one shown at the last evaluation, while step_index serves to choose which steps
// are evaluated and may belong to another step.
struct DLOG__asmo_state_s {
    tag_t shadow_root = NULL_TAG;
    const MSEQ_step* step = nullptr;  // that was evaluated last
    int step_index = MSEQ_no_step, step_count = 0;
    bool rewinding = false;
    MSEQ_mode_e player_mode = MSEQ_forwards;
    std::map<tag_t, FoundPlace> cache{};  // by occurrence: where a step has moved it to
    bool changed = false;                 // a value was computed at this step
    bool finished = false;                // the constraint is going
};
}  // namespace
static std::optional<DLOG__asmo_state_s> state;  // of the motion that plays; there is one player

// The transform callback goes with the state, without which find_transform_of_occurrence has no
// answer.
static void free_state() {
    state.reset();
    MEASURE_register_asmo_transform_cb(nullptr);
}

// ---- Preferences ----
int DLOG__ask_frame_frequency() {
    int frequency = 5;
    JAM_log_failure(SessionMeasureRequirements.GetFrameFrequency(&frequency));
    // At least 1, because is_step_to_evaluate divides by it.
    return std::max(frequency, 1);
}
void DLOG__set_frame_frequency(int frequency) {
    JAM_log_failure(SessionMeasureRequirements.SetFrameFrequency(frequency));
}

int DLOG__ask_violation_option() {
    int option = DLOG_highlight_violation;
    JAM_log_failure(SessionMeasureRequirements.GetViolationOption(&option));
    return option == DLOG_stop_after_violation ? option : DLOG_highlight_violation;
}
void DLOG__set_violation_option(int option) {
    JAM_log_failure(SessionMeasureRequirements.SetViolationOption(option == DLOG_stop_after_violation));
}

// ---- Where objects are ----
bool DLOG__motion_evaluation_applies() {
    const auto* constraint = DLOG__ask_current_constraint();
    if (!constraint) return false;
    return constraint->GetIsPlayback() ||
           (UI_APP_ask_task_environment_id() == UI_APP_motion_environment && DLOG__get_measurement_active_flag());
}

static void forget_motion() {
    state->cache.clear();
    DLOG__clear_dynamic_values();
}

// Of several steps that move it, the earliest counts.
static std::optional<Transform> search_earlier_steps(tag_t shadow, int most) {
    // The walk begins at the step before the current one, and each hit overwrites the one found
    // before it. From step 13 with 4 steps to look at, it sees 12, 11, 10 and 9; if 11 and 9 both
    // move the shadow, the transform of 9 is returned.
    std::optional<Transform> found;
    const MSEQ_step* step = state->step;
    for (; most > 0 && (step = MSEQ_ask_player()->GetStepBefore(step)); --most)
        if (Transform transform; step->GetTransform(shadow, &transform)) found = transform;
    return found;
}

static std::optional<Transform> find_transform_of_occurrence(tag_t occurrence) {
    if (!state) return std::nullopt;
    // During a rewind the answer is the identity, and the places and values kept from the motion
    // are dropped.
    if (state->rewinding) {
        forget_motion();
        return Transform();
    }
    const tag_t component = OCC_ask_part_occurrence(occurrence);
    if (!component || !DLOG__motion_evaluation_applies() || !state->step) return std::nullopt;

    const tag_t shadow = OCC_ask_shadow_part_occ(state->shadow_root, component);
    const auto remember = [occurrence](const Transform& found) {
        // Filed under the current step and not the one that moved the object, so that a later
        // lookup can tell when the player has gone back behind it.
        state->cache[occurrence] = {state->step->index, found};
        return found;
    };
    if (Transform now; state->step->GetTransform(shadow, &now)) return remember(now);
    const auto cached = state->cache.find(occurrence);
    const bool is_known = cached != state->cache.end();
    const bool is_ahead = is_known && cached->second.step_index > state->step->index;  // the player has gone back since
    // On the way forwards, all but the latest steps were seen by earlier evaluations.
    const bool sees_all = state->player_mode == MSEQ_backwards || is_ahead;
    // With a frequency of 5 and evaluations at 8 and 13, the lookup at 13 going forwards searches
    // 12 to 9. If the player then goes back to 11, the entry filed at 13 is ahead: up to
    // step_count steps are searched, and the entry is not used, as its move may lie after step 11.
    if (const auto earlier =
            search_earlier_steps(shadow, sees_all ? state->step_count : DLOG__ask_frame_frequency() - 1))
        return remember(*earlier);
    return is_known && !is_ahead ? std::optional(cached->second.transform) : std::nullopt;
}

// A smart point goes with the first of its parents that moves.
static std::optional<Transform> find_transform(tag_t object) {
    if (OCC_is_occurrence(object)) return find_transform_of_occurrence(object);
    if (SO_is_so(object))
        for (const tag_t parent : SO_ask_parents(object))
            if (const auto found = find_transform(JAUTL_MEASURE_MANAGER_ask_occurrence(parent))) return found;
    return std::nullopt;
}

static bool ask_transform(tag_t object, double matrix[16]) {
    const auto found = find_transform(object);
    // The matrix is filled with the identity when nothing is found, so the return value is what
    // tells an object that stays from one with a transform.
    std::ranges::copy(found.value_or(Transform()).to_4x4(), matrix);
    return found.has_value();
}

// A component may take a smart object along, or only something below it that the object stands on.
static bool goes_along(tag_t object) {
    if (find_transform(object)) return true;
    const tag_t component = OCC_ask_part_occurrence(object);
    // Each parent is looked up as an occurrence under the same component and asked in the same
    // way, so the search climbs through parents of parents. It ends where there is no component or
    // no further parent.
    return component && std::ranges::any_of(SO_ask_parents(object), [component](tag_t parent) {
               return goes_along(OCC_find_occurrence(component, parent));
           });
}

static bool moves(tag_t stored) {
    const tag_t object = JAUTL_MEASURE_MANAGER_ask_occurrence(stored);
    // A component or set is judged by its solids, and one that moves is enough.
    const auto pieces =
        MEASURE_is_component_or_set(object) ? MEASURE__find_solids_in_component(object) : std::vector{object};
    return std::ranges::any_of(pieces, goes_along);
}

bool DLOG__feature_moves_in_step(const FEATURE_RECORD* feature) {
    const SCALAR_so* scalar = DLOG__motion_evaluation_applies() ? SCALAR_ask(OM_ask_object_tag(feature)) : nullptr;
    if (!scalar) return false;
    const SCALAR_definition_s& measured = scalar->GetDefinition();
    const auto any_input_moves = [&] { return std::ranges::any_of(measured.inputs, moves); };  // a direction, too
    const auto set_moves = [&](int set) { return std::ranges::any_of(JAUTL_ask_objects(&measured, set), moves); };
    // The rules of the kind come first, so that no objects are searched for a kind that does not
    // move. The inputs are looked at last, when neither set has moved.
    return MEASURE_ask_rules(measured.kind).moves && (set_moves(0) || set_moves(1) || any_input_moves());
}

// ---- Values ----
static std::optional<double> ask_stored_value(const EXP_generic* expression) {
    // A null expression, or one whose value is not a number, gives no value.
    const auto* number = expression ? std::get_if<Formula::Number>(&expression->GetValue()) : nullptr;
    return number ? std::optional(number->value) : std::nullopt;
}

bool DLOG__ask_dynamic_value_of_expression(const EXP_generic* expression, double* value) {
    *value = 0;
    if (!state) return false;
    if (const auto* constraint = DLOG__ask_current_constraint())
        return constraint->GetDynValueOfExpression(expression, value);
    // Reached when no constraint is current. While the motion is being finished, a measure's
    // expression then answers with its stored value, so that the labels can go back to it;
    // otherwise there is no dynamic value.
    if (!state->finished || !SCALAR_ask_of_expression(expression)) return false;
    const auto stored = ask_stored_value(expression);
    *value = stored.value_or(0);
    return stored.has_value();
}

static void take_again(const SCALAR_so* scalar) {
    if (!scalar) return;
    const auto expressions = scalar->GetExpressions();
    // A rewind measures nothing, as the loop takes the stored values instead.
    const auto values = state->rewinding ? std::vector<double>() : MEASURE_take_in_motion(scalar);
    for (std::size_t i = 0; i < expressions.size(); ++i) {
        const auto value = state->rewinding    ? ask_stored_value(expressions[i])
                           : i < values.size() ? std::optional(values[i])
                                               : std::nullopt;
        // An expression without a value is passed over and keeps the entry it may have from an
        // earlier step.
        if (!value || !expressions[i]) continue;
        if (RDEBUG_ask_flag(DLOG_asmo_debug_flag) == 1) ERROR_lprintf("Calculated value is %lf\n", *value);
        state->changed = true;
        // There is a constraint here, because DLOG__evaluate_motion_step goes no further than
        // DLOG__motion_evaluation_applies without one.
        DLOG__ask_current_constraint()->SetDynValue(DLOG__ask_dynamic_value_key(expressions[i]), *value);
    }
}

// Nothing draws the requirements of formulas, or of measures without a label.
static std::vector<const VALIDATION*> ask_unlabelled_checks(const std::vector<tag_t>& labelled) {
    std::vector<const VALIDATION*> checks;
    for (const VALIDATION* check : MQC_ask_checks_of_part(CONTEXT_ask_work_part())) {
        const SCALAR_so* scalar = SCALAR_ask_of_expression(check->GetExpression());
        if (!scalar || !std::ranges::count(labelled, OM_ask_object_tag(scalar->GetFeature()))) checks.push_back(check);
    }
    return checks;
}

// Being a set, it has a measure taken once even if a label and several checks use it. A check on a
// formula can put a null in, which take_again skips; the measures used by the formula are added
// one by one.
static std::set<const SCALAR_so*> ask_measures(const std::vector<tag_t>& labelled,
                                               const std::vector<const VALIDATION*>& checks) {
    std::set<const SCALAR_so*> measures;
    for (const tag_t feature : labelled) measures.insert(SCALAR_ask(feature));
    for (const VALIDATION* check : checks) {
        measures.insert(SCALAR_ask_of_expression(check->GetExpression()));
        for (const SCALAR_so* used : MEASURE_ask_used(check->GetExpression())) measures.insert(used);
    }
    return measures;
}

static void find_violations(const std::vector<const VALIDATION*>& checks) {
    for (const VALIDATION* check : checks) {
        // Without a value the check is passed over and counts as no violation.
        const auto value = MEASURE_ask_asmo_value(check->GetExpression());
        if (value && MQC_check_measure_exp_requirements(check, *value) == JA_VALIDATION_failed)
            DLOG_sequencing_add_volation(check->GetExpression()->tag());
    }
}

// ---- Steps ----
static void locate_step(const MSEQ_player& player, bool use_alternate_step) {
    const MSEQ_step* step = use_alternate_step ? player.GetShownStep() : player.GetStepUnderWay();
    // Going backwards, the position to judge is the one before the step under way. Where no such
    // step exists, the shown step is used instead.
    if (player.GetMode() == MSEQ_backwards) step = player.GetStepBefore(step);
    if (!step) step = player.GetShownStep();
    state->step_count = player.GetStepCount();
    state->step_index = step ? step->index : MSEQ_no_step;
    state->player_mode = player.GetMode();
}

static void go_to_the_start() {
    forget_motion();
    state->player_mode = MSEQ_forwards;
    // With no step index, DLOG__evaluate_motion_step sets state->step to null.
    state->step_index = MSEQ_no_step;
    DLOG__clear_acknowledged_violations();
}

static bool is_step_to_evaluate(bool disabled, bool forced) {
    const int index = state->step_index, last = state->step_count - 1, frequency = DLOG__ask_frame_frequency();
    if (forced || state->rewinding || index == last || (index == 0 && state->player_mode == MSEQ_backwards))
        return true;
    // The series is aligned to the last step, so that the end of the motion belongs to it. With 24
    // steps and a frequency of 5, last is 23, and steps 3, 8, 13, 18 and 23 are evaluated.
    // Disabling ends this series but not the cases above.
    return !disabled && last % frequency == index % frequency;
}

// Drawing a label is what finds its violations.
static void show_values() {
    DLOG__update_feedback_labels(true, true);
    DLOG__feedback_state_s& feedback = DLOG__feedback();
    // From here on, changed means that a redraw is pending, which takes an object to draw.
    state->changed = feedback.draw_object;
    if (!feedback.draw_object) return;
    // Set before the geometry is updated, and reset by DLOG__end_step_evaluation.
    feedback.evaluating = true;
    EXP__initialize_check_data(true);
    DISP_OBJ_update_object_geometry(feedback.draw_object);
    DISP_OBJ_make_display_current();
}

// False when evaluation does not apply or the step is left out, which the constraint keeps as
// m_isComputed. Even a step that is left out clears the violations and updates step_index, but
// state->step stays at the step evaluated last.
bool DLOG__evaluate_motion_step(const MSEQ_motion*, bool disabled, bool forced, bool rewinding,
                                bool use_alternate_step) {
    if (!DLOG__motion_evaluation_applies()) return false;
    std::vector<tag_t> features;
    for (const DLOG__feedback_label_s& label : DLOG__feedback().labels)
        if (label.feature && DLOG__is_feedback_id_valid(label.id)) features.push_back(label.feature);

    // The player exists, since the constraint was found through it.
    const MSEQ_player& player = *MSEQ_ask_player();
    if (!state) {
        state = {.shadow_root = MSEQ_ask_temp_view(player.GetSequence()), .step_count = player.GetStepCount()};
        DLOG__clear_dynamic_values();
    }
    state->rewinding = rewinding;
    state->changed = false;
    DLOG__clear_violations();
    if (rewinding)
        go_to_the_start();
    else
        locate_step(player, use_alternate_step);
    if (!is_step_to_evaluate(disabled, forced)) return false;

    state->step = state->step_index == MSEQ_no_step ? nullptr : player.GetShownStep();
    // Registered before take_again runs, so that the transforms of this step can be asked for
    // while measuring.
    MEASURE_register_asmo_transform_cb(ask_transform);
    JAUTL_SINGLE_MEASURE_update_assembly_sequencing(rewinding);
    const auto unlabelled = ask_unlabelled_checks(features);
    for (const SCALAR_so* measure : ask_measures(features, unlabelled)) take_again(measure);
    if (state->changed) show_values();
    find_violations(unlabelled);
    return true;
}

bool DLOG__is_step_evaluation_pending() { return state && state->changed; }

void DLOG__end_step_evaluation() {
    if (state) state->changed = false;
    DLOG__feedback().evaluating = false;
}

void DLOG__evaluate_requirements_now() {
    const auto* constraint = DLOG__ask_current_constraint();
    if (!constraint) return;
    // Playback is read before it is switched on below, and put back when the function is left,
    // also by an exception.
    const AtEnd restore([was = constraint->GetIsPlayback()] {
        DLOG__end_step_evaluation();
        DLOG__set_playback(was);
    });
    DLOG__set_playback(true);
    // An assembled player counts as rewound, so the stored values are taken. The force makes the
    // frame frequency irrelevant.
    DLOG__evaluate_motion_step(nullptr, false, true, MSEQ_ask_player()->IsAssembled(), true);
    DLOG__redraw_feedback(true);
}

// ---- Beginning and end ----
void DLOG__finish_motion_requirements() {
    if (state) {
        // Lets DLOG__ask_dynamic_value_of_expression fall back on stored values once no constraint
        // is current. The labels are therefore updated while the state still exists.
        state->finished = true;
        if (std::ranges::any_of(DLOG__feedback().labels, &DLOG__feedback_label_s::feature))
            DLOG__update_feedback_labels(true, true);
        free_state();
    }
    EXP__delete_check_data();
    // Repeated with the state gone, when DLOG__ask_dynamic_value_of_expression answers false.
    DLOG__update_feedback_labels(true, true);
}

static void switch_sequencing(bool on) {
    MSEQ_player* player = MSEQ_ask_player();
    auto* constraint = DLOG__ask_current_constraint();
    if (on) {
        // State from an earlier motion is dropped, so that the next evaluation takes its shadow
        // root and step count from the player's sequence.
        free_state();
        if (player && !constraint) player->SetMeasureConstraint(DlogUI::DlogAsmoConstraintFactory::Create());
        MEASURE_register_asmo_value_cb(DLOG__ask_dynamic_value_of_expression);
    } else {
        // While evaluation still applies, the constraint and the value callback stay, and just the
        // state and its transform callback go.
        if (!DLOG__motion_evaluation_applies()) {
            MEASURE_register_asmo_value_cb(nullptr);
            MEASURE_register_asmo_transform_cb(nullptr);
            // The player lets go of the constraint before it is deleted, so that none is current
            // when implement_destroy finishes the motion and stored values are used. The state is
            // needed until then, so free_state comes afterwards.
            if (player) player->SetMeasureConstraint(nullptr);
            if (constraint) OM_delete_object(constraint);
        }
        free_state();
    }
    JAUTL_SINGLE_MEASURE_set_assembly_sequencing(on);
}

// Makes switch_sequencing reachable, which puts the constraint on the player and registers the
// value callback.
void DLOG_measure_init_for_asmo_playback() {
    MEASURE_register_asmo_cb(switch_sequencing);
    MEASURE_register_is_app_cb([](int application) { return UI_APP_ask_task_environment_id() == application; });
}
