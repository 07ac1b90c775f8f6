// Those who follow a sequence while it is played. The player calls them in this order:
//
//   on_start_sequence, { on_start_motion, { on_propose_step, on_end_step }, on_end_motion }, on_end_sequence
//   on_start_sequence, { on_end_rewind_motion }, on_end_rewind_sequence, on_end_sequence      (a rewind)
#pragma once
#include "corebase/om.h"

enum MOTO_status_e { MOTO_go = 0, MOTO_refuse = 2 };
constexpr int MOTO_requirement_violated = 3260025;

struct MOTO_step_data_s {
    int message = 0;  // why the step is refused, for ERROR_decode
};

namespace QDS {

class MOTO_manager;
struct MSEQ_motion;
class MSEQ_sequence;

class MOTO_event_listener : public OM::MethodicObject {
public:
    void cascade_destroy() override { unregister(); }
    virtual void unregister();
    virtual MSEQ_sequence* ask_sequence() const { return m_sequence; }
    virtual void set_sequence(MSEQ_sequence* sequence) { m_sequence = sequence; }
    virtual MOTO_manager* ask_manager() const { return m_manager; }
    virtual int ask_event_listener_priority() const { return 0; }  // the lowest hears first

    virtual void on_start_sequence(MSEQ_sequence*) {}
    virtual void on_start_motion(const MSEQ_motion*) {}
    virtual void on_end_step(const MSEQ_motion*) {}  // of a refused one too
    virtual void on_end_motion(const MSEQ_motion*) {}
    virtual void on_end_rewind_motion(const MSEQ_motion*) {}
    virtual void on_end_sequence(MSEQ_sequence*) {}  // the player has come to rest
    virtual void on_end_rewind_sequence(MSEQ_sequence*) {}

protected:
    void init_create_for_sequence(MOTO_manager* manager, MSEQ_sequence* sequence);

private:
    MOTO_manager* m_manager = nullptr;
    MSEQ_sequence* m_sequence = nullptr;
};

class MOTO_constraint : public MOTO_event_listener {
public:
    virtual int ask_rule_identifier() const = 0;
    virtual int ask_constraint_priority() const = 0;  // the lowest is asked first
    virtual MOTO_status_e on_propose_step(const MSEQ_motion* motion, MOTO_step_data_s* step) = 0;
};

class MOTO_manager {
public:
    // Each in the order of their priorities.
    std::vector<MOTO_event_listener*> ask_listeners(const MSEQ_sequence* sequence) const;
    std::vector<MOTO_constraint*> ask_constraints(const MSEQ_sequence* sequence) const;

private:
    friend class MOTO_event_listener;
    std::vector<tag_t> m_listeners;
};

}  // namespace QDS

QDS::MOTO_manager* MOTO_ask_manager();
