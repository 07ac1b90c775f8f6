// Measures in a motion of the assembly. The player holds a constraint, which has the labelled measures taken again at
// its steps, and refuses the step after one at which a requirement failed.
#pragma once
#include "featurecore/frec.h"
#include "modelstore/exp.h"
#include "motionseq/moto.h"
#include "qdutilsint/export.h"

namespace QDS::DlogUI {

class QDUTILSINT_EXPORT DlogAsmoConstraint final : public MOTO_constraint {
public:
    using Expressions = std::vector<EXP_generic*>;

    void cascade_destroy() override;
    int ask_event_listener_priority() const override { return 12; }
    int ask_rule_identifier() const override { return 6; }
    int ask_constraint_priority() const override { return 5; }
    void on_start_sequence(MSEQ_sequence* sequence) override;
    void on_start_motion(const MSEQ_motion* motion) override;
    MOTO_status_e on_propose_step(const MSEQ_motion* motion, MOTO_step_data_s* step) override;
    void on_end_step(const MSEQ_motion* motion) override;
    void on_end_rewind_motion(const MSEQ_motion* motion) override;
    void on_end_sequence(MSEQ_sequence* sequence) override;
    void on_end_rewind_sequence(MSEQ_sequence* sequence) override;

    // Results at the present step, in the units of their expressions. A measure's first goes by the tag of its scalar.
    bool GetDynValue(unsigned int tag, double* value) const;  // false, and 0, when there is none
    bool GetDynValueOfExpression(const EXP_generic* expression, double* value) const;
    void SetDynValue(unsigned int tag, double value);
    void Remove(unsigned int tag);
    void Clear();

    // The expressions whose requirements fail, and those that the user has chosen to go on with. The caller frees a
    // list with SM_free; an empty one is null.
    int GetViolations(EXP_generic*** list) const;
    Expressions GetViolations() const { return m_violations.all(); }
    void SetViolation(EXP_generic* expression) { m_violations.add(expression); }
    void RemoveViolation(EXP_generic* expression) { m_violations.remove(expression); }
    void GetAcknowledgedViolations(int* count, EXP_generic*** list) const;
    Expressions GetAcknowledgedViolations() const { return m_acknowledgedViolations.all(); }
    void SetAcknowledgedViolations(int count, EXP_generic** list);  // adds them
    void RemoveAcknowledgedViolation(EXP_generic* expression) { m_acknowledgedViolations.remove(expression); }

    bool GetIsPlayback() const { return m_isPlayback; }
    bool GetIsDisabled() const { return m_isDisabled; }  // the steps on the way are not evaluated
    bool GetIsForced() const { return m_isForced; }      // the next one is, in any case
    bool GetEndRewind() const { return m_endRewind; }
    bool GetStoppedForViolation() const { return m_stoppedForViolation; }
    bool GetIsComputed() const { return m_isComputed; }  // the last step was evaluated
    void SetIsPlayback(bool on) { m_isPlayback = on; }
    void SetIsDisabled(bool on) { m_isDisabled = on; }
    void SetIsForced(bool on) { m_isForced = on; }
    void SetEndRewind(bool on) { m_endRewind = on; }
    void SetStoppedForViolation(bool on) { m_stoppedForViolation = on; }
    void SetIsComputed(bool on) { m_isComputed = on; }

private:
    friend struct DlogAsmoConstraintFactory;
    void InitCreate();
    void implement_destroy();

    OM::Array<tag_t> m_map{1, "m_map"};  // whose each of the values is; none for one that was removed
    OM::Array<double> m_values{2, "m_values"};
    OM::LinkSet<EXP_generic> m_acknowledgedViolations{3, "m_acknowledgedViolations"}, m_violations{4, "m_violations"};
    OM::Value<bool> m_isPlayback{5, "m_isPlayback"}, m_isDisabled{6, "m_isDisabled"}, m_isForced{7, "m_isForced"},
        m_endRewind{8, "m_endRewind"}, m_stoppedForViolation{9, "m_stoppedForViolation"},
        m_isComputed{10, "m_isComputed"};
};

struct QDUTILSINT_EXPORT DlogAsmoConstraintFactory {
    static DlogAsmoConstraint* Create();  // for the sequence of the player
};

}  // namespace QDS::DlogUI

// ---- The constraint that the player holds. Without one, nothing happens and the answer is false. ----
QDUTILSINT_EXPORT QDS::DlogUI::DlogAsmoConstraint* DLOG__ask_current_constraint();
QDUTILSINT_EXPORT void DLOG_sequencing_add_volation(tag_t expression);
QDUTILSINT_EXPORT void DLOG_sequencing_remove_volation(tag_t expression);
QDUTILSINT_EXPORT void DLOG__acknowledge_violations();  // the motion can go on in spite of them
QDUTILSINT_EXPORT void DLOG__clear_acknowledged_violations();
QDUTILSINT_EXPORT void DLOG__clear_violations();
QDUTILSINT_EXPORT void DLOG__clear_dynamic_values();
QDUTILSINT_EXPORT bool DLOG__is_stopped_for_violation();
QDUTILSINT_EXPORT void DLOG__set_playback(bool on);

// ---- Preferences ----
enum { DLOG_highlight_violation = 0, DLOG_stop_after_violation = 1 };
QDUTILSINT_EXPORT int DLOG__ask_violation_option();
QDUTILSINT_EXPORT void DLOG__set_violation_option(int option);
QDUTILSINT_EXPORT int DLOG__ask_frame_frequency();  // every so many steps are evaluated, counted back from the last
QDUTILSINT_EXPORT void DLOG__set_frame_frequency(int frequency);

// ---- Evaluating a step ----
QDUTILSINT_EXPORT bool DLOG__motion_evaluation_applies();
// False when this is no step to evaluate. Labels are not redrawn until the evaluation is ended.
QDUTILSINT_EXPORT bool DLOG__evaluate_motion_step(const QDS::MSEQ_motion* motion, bool disabled, bool forced,
                                                  bool rewinding, bool use_alternate_step);
QDUTILSINT_EXPORT bool DLOG__is_step_evaluation_pending();
QDUTILSINT_EXPORT void DLOG__end_step_evaluation();
QDUTILSINT_EXPORT void DLOG__evaluate_requirements_now();   // where the player rests
QDUTILSINT_EXPORT void DLOG__finish_motion_requirements();  // the labels go back to what the part holds
QDUTILSINT_EXPORT bool DLOG__feature_moves_in_step(const FEATURE_RECORD* feature);
// At the present step. False, and 0, when it has none.
QDUTILSINT_EXPORT bool DLOG__ask_dynamic_value_of_expression(const QDS::EXP_generic* expression, double* value);
