#include "widgetry/selection/sel_subscriber.h"

#include <utility>

#include "undoledger/undo.h"
#include "widgetry/session/evt.h"

namespace QDS::SEL {

static auto& subscribers = *new std::vector<Subscriber*>;

Subscriber::Subscriber(std::string name, ISubscriber* listener) : m_name(std::move(name)), m_listener(listener) {
    [[maybe_unused]] static const int registered = [] {
        const PSCM_registration_s client{.notify = hear_all};
        PSCM_client_register(&client);
        const auto after_undo = [](int, void*) {
            hear_all(PSCM_reset, nullptr);
            return 0;
        };
        return UNDO_QD_register_misc_cb(UNDO_after_undo, UNDO_any_mark, UNDO_visible, after_undo, nullptr, nullptr);
    }();
    subscribers.push_back(this);
}

Subscriber::~Subscriber() {
    EVT_remove_workproc(m_workproc);
    std::erase(subscribers, this);
}

void Subscriber::hear_all(int reason, const SEL_selected_object_s* object) {
    for (Subscriber* subscriber : subscribers) subscriber->hear(reason, object);
}

void Subscriber::hear(int reason, const SEL_selected_object_s* object) {
    if (reason == PSCM_selected) {
        m_left.erase(object->tag);
        m_entered.insert(object->tag);
    } else if (reason == PSCM_deselected) {
        m_entered.erase(object->tag);
        m_left.insert(object->tag);
    } else {
        m_reset = true;
    }
    if (!m_workproc) m_workproc = EVT_add_workproc([this] { tell(); });
}

void Subscriber::tell() {
    m_workproc = 0;
    const bool reset = std::exchange(m_reset, false);
    std::set<tag_t> left = std::exchange(m_left, {}), entered = std::exchange(m_entered, {});
    if (reset) {
        left.clear();
        entered.clear();
        for (const SEL_selected_object_s* object = nullptr; (object = PSCM_find_next_in_list(-1, object));)
            entered.insert(object->tag);
    }
    m_listener->OnSelectionChange(reset, left, entered);
}

}  // namespace QDS::SEL

bool SEL_PSCM_pers_is_active() { return !PSCM_is_transient_selection_active() && !EVT_loop_ask_modal_level(); }
