// What the player of a motion tells and asks, and the values and violations that are kept meanwhile.
#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "corebase/sm.h"
#include "dlog_asmo.h"
#include "gaugework/sequencing.h"
#include "motionseq/mseq.h"

using namespace QDS;
using Constraint = DlogUI::DlogAsmoConstraint;

static const OM::Class<Constraint, MOTO_constraint> constraint_class{"QDS::DlogUI::DlogAsmoConstraint",
                                                                     "QDS::DlogUI::DlogAsmo", 1};

// Null without a player, without a constraint on it, or when that constraint is of another class.
// The callers below then do nothing or answer false.
Constraint* DLOG__ask_current_constraint() {
    const MSEQ_player* player = MSEQ_ask_player();
    return player ? dynamic_cast<Constraint*>(player->GetMeasureConstraint()) : nullptr;
}

// ---- Life ----
static void switch_feedback(bool on) {
    Constraint* constraint = DLOG__ask_current_constraint();
    if (!constraint) return;
    // When feedback comes back on after having been off, the next step is forced, so that it is
    // evaluated even where the frame frequency would leave it out. The old disabled flag has to be
    // read before the next line overwrites it.
    constraint->SetIsForced(constraint->GetIsDisabled() && on);
    constraint->SetIsDisabled(!on);
}

Constraint* DlogUI::DlogAsmoConstraintFactory::Create() {
    auto* constraint = OM_create_object<Constraint>();
    constraint->InitCreate();
    return constraint;
}

void Constraint::InitCreate() {
    const MSEQ_player* player = MSEQ_ask_player();
    init_create_for_sequence(MOTO_ask_manager(), player ? player->GetSequence() : nullptr);
    MEASURE_register_asmo_feedback_cb(switch_feedback);
    RDEBUG_register_token(DLOG_asmo_debug_flag, "Measure", 1);
}

void Constraint::cascade_destroy() {
    implement_destroy();
    MOTO_constraint::cascade_destroy();
}

void Constraint::implement_destroy() {
    if (m_stoppedForViolation) DLOG__set_violation_state(false);
    MEASURE_register_asmo_feedback_cb(nullptr);
    DLOG__finish_motion_requirements();
    unregister();
    m_violations.clear();
}

// ---- Playing ----
static void trace(const char* event) {
    if (RDEBUG_ask_flag(DLOG_asmo_debug_flag) == 1) ERROR_lprintf("%s called\n", event);
}

void Constraint::on_start_sequence(MSEQ_sequence*) {
    DLOG__set_playback(true);
    trace("on_start_sequence");
}
void Constraint::on_start_motion(const MSEQ_motion*) { trace("on_start_motion"); }
void Constraint::on_end_rewind_motion(const MSEQ_motion*) { trace("on_end_rewind_motion"); }

// A new violation stops the motion even while others are ignored.
MOTO_status_e Constraint::on_propose_step(const MSEQ_motion* motion, MOTO_step_data_s* step) {
    const auto is_new = [this](const EXP_generic* violation) { return !m_acknowledgedViolations.has(violation); };
    // These violations come from an earlier evaluation, so they are looked at before
    // DLOG__evaluate_motion_step, which clears them.
    const bool refused =
        DLOG__ask_violation_option() == DLOG_stop_after_violation && std::ranges::any_of(GetViolations(), is_new);
    DLOG__set_violation_state(refused);
    if (refused) {
        step->message = MOTO_requirement_violated;
        m_stoppedForViolation = true;
        // Nothing was evaluated for the refused step, so on_end_step has nothing to end.
        m_isComputed = false;
    } else {
        m_isComputed = DLOG__evaluate_motion_step(motion, m_isDisabled, m_isForced, false, false);
        // A force holds for one evaluation.
        m_isForced = false;
    }
    trace("on_propose_step");
    return refused ? MOTO_refuse : MOTO_go;
}

void Constraint::on_end_step(const MSEQ_motion*) {
    if (!m_stoppedForViolation && m_isComputed) DLOG__end_step_evaluation();
    trace("on_end_step");
}

// Where the player comes to rest, the labels are right whatever steps were left out.
void Constraint::on_end_sequence(MSEQ_sequence*) {
    const MSEQ_player* player = MSEQ_ask_player();
    const bool rewound = m_endRewind || (player && player->IsAssembled());
    // Taken before the next line resets the flags. A force that is still set here has not been
    // used up by a proposed step.
    const bool arrived = player && player->HasArrived(), forced = m_isForced;
    m_isDisabled = m_isForced = m_endRewind = false;
    // After a stop for a violation the labels stay as they are. Otherwise the resting place is
    // evaluated after a rewind, a force or a step that was left out, and with force, so that the
    // frame frequency plays no part.
    if (!m_stoppedForViolation && (rewound || forced || !m_isComputed)) {
        m_isComputed = DLOG__evaluate_motion_step(nullptr, false, true, rewound, true);
        if ((m_isComputed && rewound) || arrived) DLOG__end_step_evaluation();
    }
    // Playback goes off last: outside the motion environment, DLOG__motion_evaluation_applies
    // needs it on for the evaluation above.
    DLOG__set_playback(false);
    trace("on_end_sequence");
}

void Constraint::on_end_rewind_sequence(MSEQ_sequence*) {
    // Read and reset by on_end_sequence. Ending the stop below lets that method evaluate the
    // rewound assembly.
    m_endRewind = true;
    if (m_stoppedForViolation) DLOG__set_violation_state(false);
    m_stoppedForViolation = false;
    trace("on_end_rewind_sequence");
}

// ---- Values ----
static std::size_t find_index(const std::vector<tag_t>& tags, tag_t tag) {
    // Gives the size of the list when the tag is not in it.
    return std::ranges::find(tags, tag) - tags.begin();
}

// A tag's position in m_map is also that of its value in m_values. Tag 0 is turned away, because
// Remove leaves zeros in m_map that a search would find. An unknown tag gives false and a value of
// 0.
bool Constraint::GetDynValue(unsigned int tag, double* value) const {
    const std::size_t index = find_index(m_map, tag_t(tag));
    const bool known = tag && index < m_values->size();
    *value = known ? m_values.get()[index] : 0;
    return known;
}

// Null for an expression that belongs to no measure, a key that GetDynValue and SetDynValue both
// turn away. If scalar 40 has the results 41 and 42, their keys are 40 and 42.
tag_t DLOG__ask_dynamic_value_key(const EXP_generic* expression) {
    const SCALAR_so* scalar = SCALAR_ask_of_expression(expression);
    if (!scalar) return NULL_TAG;
    return scalar->GetExpressions().front() == expression ? scalar->tag() : expression->tag();
}

bool Constraint::GetDynValueOfExpression(const EXP_generic* expression, double* value) const {
    return GetDynValue(DLOG__ask_dynamic_value_key(expression), value);
}

void Constraint::SetDynValue(unsigned int tag, double value) {
    if (!tag) return;
    const std::size_t index = find_index(m_map, tag_t(tag));
    // A tag that is not found gives the common size of both lists, which then grow together by one
    // entry.
    if (index == m_values->size()) {
        m_map.edit().push_back(tag_t(tag));
        m_values.edit().emplace_back();
    }
    m_values.edit()[index] = value;
}

// Blanks the tag instead of erasing it, so that the values behind it keep their positions. With
// tags 7, 9 and values 1.5, 2.0, removing 7 leaves 0, 9, and 9 still finds 2.0 at index 1. Setting
// 7 again appends a new entry; the blank one stays until Clear.
void Constraint::Remove(unsigned int tag) { std::ranges::replace(m_map.edit(), tag_t(tag), NULL_TAG); }

void Constraint::Clear() {
    m_map.edit().clear();
    m_values.edit().clear();
}

// ---- Violations ----
static int hand_out(const Constraint::Expressions& expressions, EXP_generic*** list) {
    *list = nullptr;
    // No violations give a null list without an allocation. Otherwise the caller receives a new
    // SM_alloc block of pointers, while the expressions themselves are not copied.
    if (expressions.empty()) return 0;
    *list = static_cast<EXP_generic**>(SM_alloc(expressions.size() * sizeof **list));
    std::ranges::copy(expressions, *list);
    return static_cast<int>(expressions.size());
}
int Constraint::GetViolations(EXP_generic*** list) const { return hand_out(GetViolations(), list); }
void Constraint::GetAcknowledgedViolations(int* count, EXP_generic*** list) const {
    *count = hand_out(GetAcknowledgedViolations(), list);
}
void Constraint::SetAcknowledgedViolations(int count, EXP_generic** list) {
    // Adds to those acknowledged earlier and does not replace them.
    for (int i = 0; i < count; ++i) m_acknowledgedViolations.add(list[i]);
}

// ---- The current one ----
void DLOG_sequencing_add_volation(tag_t expression) {
    if (Constraint* constraint = DLOG__ask_current_constraint(); constraint && expression)
        constraint->SetViolation(TAG_ask<EXP_generic>(expression));
}
void DLOG_sequencing_remove_volation(tag_t expression) {
    if (Constraint* constraint = DLOG__ask_current_constraint(); constraint && expression)
        constraint->RemoveViolation(TAG_ask<EXP_generic>(expression));
}

void DLOG__acknowledge_violations() {
    Constraint* constraint = DLOG__ask_current_constraint();
    if (!constraint) return;
    // Acknowledged before they are cleared, since afterwards there would be nothing left to take
    // over. The same expressions then no longer count as new in on_propose_step when a later step
    // violates them again.
    Constraint::Expressions violations = constraint->GetViolations();
    constraint->SetAcknowledgedViolations(static_cast<int>(violations.size()), violations.data());
    constraint->SetStoppedForViolation(false);
    DLOG__clear_violations();
}

// Also used when the motion goes back to its start, after which a violation that was ignored can
// stop it again.
void DLOG__clear_acknowledged_violations() {
    if (Constraint* constraint = DLOG__ask_current_constraint())
        for (EXP_generic* one : constraint->GetAcknowledgedViolations()) constraint->RemoveAcknowledgedViolation(one);
}
void DLOG__clear_violations() {
    if (Constraint* constraint = DLOG__ask_current_constraint())
        for (EXP_generic* one : constraint->GetViolations()) constraint->RemoveViolation(one);
}
void DLOG__clear_dynamic_values() {
    if (Constraint* constraint = DLOG__ask_current_constraint()) constraint->Clear();
}

bool DLOG__is_stopped_for_violation() {
    const Constraint* constraint = DLOG__ask_current_constraint();
    return constraint && constraint->GetStoppedForViolation();
}
void DLOG__set_playback(bool on) {
    if (Constraint* constraint = DLOG__ask_current_constraint()) constraint->SetIsPlayback(on);
}
