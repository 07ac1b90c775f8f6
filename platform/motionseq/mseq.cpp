#include "motionseq/mseq.h"

#include <cmath>

#include "numerix/angles.h"
#include "occtree/occ.h"

using namespace QDS;
using Listener = MOTO_event_listener;
using Math::Transform;

// ---- Sequences ----
bool MSEQ_step::GetTransform(tag_t shadow, Transform* transform) const {
    *transform = {};
    bool displaced = false;
    for (; shadow; shadow = OCC_ask_parent_of_part_occ(shadow)) {
        const auto found = displacements.find(shadow);
        if (found == displacements.end()) continue;
        *transform = found->second(*transform);
        displaced = true;
    }
    return displaced;
}

const MSEQ_step* MSEQ_sequence::GetStep(int index) const {
    return index >= 0 && index < GetStepCount() ? &m_steps[index] : nullptr;
}

void MSEQ_sequence::AddStep(std::map<tag_t, Transform> displacements, const MSEQ_motion* motion) {
    m_steps.push_back({GetStepCount(), motion, std::move(displacements)});
}

void MSEQ_sequence::AddMotion(const MSEQ_motion& motion) {
    MSEQ_step last = m_steps.empty() ? MSEQ_step() : m_steps.back();
    const Transform own = last.displacements[motion.component];
    Transform above;
    last.GetTransform(OCC_ask_parent_of_part_occ(motion.component), &above);
    const Math::Point3 pivot = above(own)(OCC_ask_transform_of_occurrence(motion.component).origin);

    const MSEQ_motion* kept = &m_motions.emplace_back(motion);
    for (int step = 1; step <= motion.step_count; ++step) {
        const double share = static_cast<double>(step) / motion.step_count;
        const double angle = share * motion.turn * Math::degree;
        const Math::Matrix3 axes{{std::cos(angle), std::sin(angle), 0}, {-std::sin(angle), std::cos(angle), 0}};
        const Transform move{pivot - (pivot - Math::Point3()) * axes + share * motion.shift, axes};
        last.displacements[motion.component] = above.inverse()(move(above(own)));
        AddStep(last.displacements, kept);
    }
}

tag_t MSEQ_ask_temp_view(const MSEQ_sequence* sequence) { return OCC_ask_root_of_occ_part(sequence->GetAssembly()); }

// ---- The player ----
static MSEQ_player* player = nullptr;
MSEQ_player* MSEQ_ask_player() { return player; }

Transform MSEQ_ask_displacement(tag_t component) {
    Transform displacement;
    if (const MSEQ_step* step = player ? player->GetShownStep() : nullptr) step->GetTransform(component, &displacement);
    return displacement;
}

MSEQ_player::MSEQ_player(MSEQ_sequence* sequence) : m_sequence(sequence) { player = this; }

MSEQ_player::~MSEQ_player() {
    player = nullptr;
    if (MOTO_constraint* constraint = GetMeasureConstraint()) OM_delete_object(constraint);
}

const MSEQ_step* MSEQ_player::GetStepBefore(const MSEQ_step* step) const {
    return step ? m_sequence->GetStep(step->index - 1) : nullptr;
}

template <class Event, class Argument> void MSEQ_player::Tell(Event event, Argument argument) const {
    for (Listener* listener : MOTO_ask_manager()->ask_listeners(m_sequence)) (listener->*event)(argument);
}

int MSEQ_player::TakeStep(const MSEQ_step* step, int shown_after) {
    const int shown_before = std::exchange(m_shown, shown_after);
    m_under_way = step;
    MOTO_step_data_s data;
    const bool refused = std::ranges::any_of(MOTO_ask_manager()->ask_constraints(m_sequence), [&](auto* constraint) {
        return constraint->on_propose_step(step->motion, &data) == MOTO_refuse;
    });
    if (refused) m_shown = shown_before;
    Tell(&Listener::on_end_step, step->motion);
    m_under_way = nullptr;
    return refused ? data.message : 0;
}

int MSEQ_player::PlayTo(int index) {
    m_goal = std::clamp(index, MSEQ_no_step, GetStepCount() - 1);
    if (HasArrived()) return 0;
    const bool forwards = m_goal > m_shown;
    m_mode = forwards ? MSEQ_forwards : MSEQ_backwards;
    const auto next = [&] { return m_sequence->GetStep(forwards ? m_shown + 1 : m_shown); };

    Tell(&Listener::on_start_sequence, m_sequence);
    int refusal = 0;
    while (!refusal && !HasArrived()) {
        const MSEQ_motion* motion = next()->motion;
        Tell(&Listener::on_start_motion, motion);
        while (!refusal && !HasArrived() && next()->motion == motion)
            refusal = TakeStep(next(), forwards ? m_shown + 1 : m_shown - 1);
        Tell(&Listener::on_end_motion, motion);
    }
    Tell(&Listener::on_end_sequence, m_sequence);
    return refusal;
}

void MSEQ_player::Rewind() {
    m_mode = MSEQ_forwards;
    m_goal = MSEQ_no_step;
    Tell(&Listener::on_start_sequence, m_sequence);
    while (!IsAssembled()) {
        const MSEQ_motion* motion = GetShownStep()->motion;
        --m_shown;
        if (IsAssembled() || GetShownStep()->motion != motion) Tell(&Listener::on_end_rewind_motion, motion);
    }
    Tell(&Listener::on_end_rewind_sequence, m_sequence);
    Tell(&Listener::on_end_sequence, m_sequence);
}
