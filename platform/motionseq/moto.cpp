#include "motionseq/moto.h"

#include "corebase/error_texts.h"

using namespace QDS;

static const OM::Class<MOTO_event_listener, OM::MethodicObject> listener_class{"QDS::MOTO_event_listener", "QDS::MOTO",
                                                                               1, OM::abstract_class};
static const OM::Class<MOTO_constraint, MOTO_event_listener> constraint_class{"QDS::MOTO_constraint", "QDS::MOTO", 2,
                                                                              OM::abstract_class};

static const ERROR_texts texts{{MOTO_requirement_violated, "A measurement violates its requirement."}};

MOTO_manager* MOTO_ask_manager() {
    static auto& manager = *new MOTO_manager;
    return &manager;
}

void MOTO_event_listener::init_create_for_sequence(MOTO_manager* manager, MSEQ_sequence* sequence) {
    m_manager = manager;
    set_sequence(sequence);
    manager->m_listeners.push_back(tag());
}

void MOTO_event_listener::unregister() {
    if (MOTO_manager* manager = std::exchange(m_manager, nullptr)) std::erase(manager->m_listeners, tag());
}

template <class T>
static std::vector<T*> find(const std::vector<tag_t>& tags, const MSEQ_sequence* sequence, int (T::*priority)() const) {
    std::vector<T*> found;
    for (const tag_t tag : tags)
        if (auto* one = TAG_ask<T>(tag); one && one->ask_sequence() == sequence) found.push_back(one);
    std::ranges::stable_sort(found, {}, priority);
    return found;
}
std::vector<MOTO_event_listener*> MOTO_manager::ask_listeners(const MSEQ_sequence* sequence) const {
    return find(m_listeners, sequence, &MOTO_event_listener::ask_event_listener_priority);
}
std::vector<MOTO_constraint*> MOTO_manager::ask_constraints(const MSEQ_sequence* sequence) const {
    return find(m_listeners, sequence, &MOTO_constraint::ask_constraint_priority);
}
