// A sequence of motions, and its player.
//
//   MSEQ_sequence sequence(assembly);
//   sequence.AddMotion({.component = lid, .shift = {0, 0, 20}, .step_count = 10});
//   MSEQ_player player(&sequence);
//   if (const int reason = player.PlayTo(9)) ...   // a constraint has refused a step
#pragma once
#include <deque>
#include <map>

#include "motionseq/moto.h"
#include "numerix/transform.h"

constexpr int MSEQ_no_step = -1;  // the components stand where the assembly has them
enum MSEQ_mode_e { MSEQ_forwards = 1, MSEQ_backwards = 2 };

namespace QDS {

struct MSEQ_motion {  // in the space and unit of the assembly
    tag_t component = NULL_TAG;
    Math::Vector3 shift{};
    double turn = 0;  // in degrees, about the line through the component's origin along Z
    int step_count = 1;
};

struct MSEQ_step {
    int index = 0;
    const MSEQ_motion* motion = nullptr;
    std::map<tag_t, Math::Transform> displacements{};  // of components, from where the assembly has them
    // With the displacements of the components above it. False, and the identity, when none of them has one.
    bool GetTransform(tag_t shadow, Math::Transform* transform) const;
};

class MSEQ_sequence {
public:
    explicit MSEQ_sequence(tag_t assembly) : m_assembly(assembly) {}
    MSEQ_sequence(const MSEQ_sequence&) = delete;
    tag_t GetAssembly() const { return m_assembly; }
    int GetStepCount() const { return static_cast<int>(m_steps.size()); }
    const MSEQ_step* GetStep(int index) const;  // null when there is none

    // Goes on from the last step. Each of its steps repeats the components that have moved before.
    void AddMotion(const MSEQ_motion& motion);
    void AddStep(std::map<tag_t, Math::Transform> displacements, const MSEQ_motion* motion = nullptr);

private:
    const tag_t m_assembly;
    std::deque<MSEQ_motion> m_motions;
    std::deque<MSEQ_step> m_steps;
};

// The session's player, for as long as it lives.
class MSEQ_player {
public:
    explicit MSEQ_player(MSEQ_sequence* sequence);
    ~MSEQ_player();  // deletes the constraint that it holds
    MSEQ_player(const MSEQ_player&) = delete;

    // Step by step, in either direction and no further than the sequence goes. 0, or why a step was refused.
    [[nodiscard]] int PlayTo(int index);
    void Rewind();

    MSEQ_sequence* GetSequence() const { return m_sequence; }
    MSEQ_mode_e GetMode() const { return m_mode; }
    int GetStepCount() const { return m_sequence->GetStepCount(); }
    const MSEQ_step* GetStepUnderWay() const { return m_under_way; }  // being taken, or taken back; else null
    // The step that shows the components; while one is proposed, the one that will. Null before the first.
    const MSEQ_step* GetShownStep() const { return m_sequence->GetStep(m_shown); }
    int GetShownIndex() const { return m_shown; }
    const MSEQ_step* GetStepBefore(const MSEQ_step* step) const;
    bool IsAssembled() const { return m_shown == MSEQ_no_step; }
    bool HasArrived() const { return m_shown == m_goal; }  // where it was last sent

    MOTO_constraint* GetMeasureConstraint() const { return TAG_ask<MOTO_constraint>(m_constraint); }
    void SetMeasureConstraint(MOTO_constraint* constraint) { m_constraint = OM_ask_object_tag(constraint); }

private:
    template <class Event, class Argument> void Tell(Event event, Argument argument) const;
    int TakeStep(const MSEQ_step* step, int shown_after);

    MSEQ_sequence* const m_sequence;
    MSEQ_mode_e m_mode = MSEQ_forwards;
    int m_shown = MSEQ_no_step, m_goal = MSEQ_no_step;
    const MSEQ_step* m_under_way = nullptr;
    tag_t m_constraint = NULL_TAG;
};

}  // namespace QDS

QDS::MSEQ_player* MSEQ_ask_player();                           // null when there is none
tag_t MSEQ_ask_temp_view(const QDS::MSEQ_sequence* sequence);  // the root of the components that it moves
QDS::Math::Transform MSEQ_ask_displacement(tag_t component);   // as the player shows it now
