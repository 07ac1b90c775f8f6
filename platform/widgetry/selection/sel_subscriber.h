// Hearing of the session's selection once for each step of the user, however many objects that has picked.
#pragma once
#include <set>

#include "widgetry/selection/pscm.h"

namespace QDS::SEL {

class ISubscriber {
public:
    // With `reset`, what was selected before counts no more, and `entered` is all that is selected now. That comes
    // after the user's undo too, which may have changed any of the objects.
    virtual void OnSelectionChange(bool reset, const std::set<tag_t>& left, const std::set<tag_t>& entered) = 0;
    virtual ~ISubscriber() = default;
};

class Subscriber {  // tells its listener for as long as it lives
public:
    Subscriber(std::string name, ISubscriber* listener);
    Subscriber(const Subscriber&) = delete;
    ~Subscriber();

    void TellAfresh() { hear(PSCM_reset, nullptr); }  // as a reset, at the end of the present step

private:
    static void hear_all(int reason, const SEL_selected_object_s* object);
    void hear(int reason, const SEL_selected_object_s* object);
    void tell();

    const std::string m_name;
    ISubscriber* const m_listener;
    std::set<tag_t> m_left, m_entered;
    bool m_reset = false;
    int m_workproc = 0;
};

}  // namespace QDS::SEL

bool SEL_PSCM_pers_is_active();  // no command is having the user's picks
