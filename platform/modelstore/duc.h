// Delayed update: what follows other parts may be held back, and catches up at the first update after it is let go.
#pragma once
#include <set>

#include "corebase/om.h"

class DUC_delayable {  // an object that can be held back
public:
    virtual bool IsOutOfDate() const = 0;  // a change waits
    virtual bool IsFrozen() const = 0;     // the object itself
    virtual bool LacksData() const = 0;    // what it follows is not loaded

protected:
    ~DUC_delayable() = default;
};

// ---- The session ----
void DUC_set_interpart_delay(bool delay);
bool DUC_is_interpart_update_delayed();
void DUC_disable_delay();  // meanwhile, new changes go through; these nest
void DUC_enable_delay();
class DUC_no_delay {
public:
    DUC_no_delay() { DUC_disable_delay(); }
    ~DUC_no_delay() { DUC_enable_delay(); }
    DUC_no_delay(const DUC_no_delay&) = delete;
};
class DUC_hold {  // meanwhile, new changes are held back, and go on waiting until their source changes again
public:
    DUC_hold();
    ~DUC_hold();
    DUC_hold(const DUC_hold&) = delete;
};

// ---- Models. While one is delayed, its features wait with changed values; saved and undone. Creating, deleting,
// suppressing and reordering build at once, with all that waits. ----
bool DUC_is_model_delayed(tag_t part);
void DUC_delay_model(tag_t part, bool delay);    // what waits is built by the next update after the delay
std::vector<tag_t> DUC_ask_waiting(tag_t part);  // features
std::vector<tag_t> DUC_ask_waiting_parts();      // those that have waiting features
void DUC_set_waiting(tag_t part, const std::set<tag_t>& features);
bool DUC_are_model_updates_delayed(bool in_any_part = false);  // else in the work part
inline bool DUC_AreModelUpdatesDelayed() { return DUC_are_model_updates_delayed(); }

// ---- Parts. Freezing is saved and undone. ----
enum DUC_part_status_e { DUC_not_frozen = 0, DUC_frozen_for_session = 8, DUC_frozen_persistently = 16 };
int DUC_ask_part_status(tag_t part);
void DUC_freeze_part(tag_t part);
void DUC_unfreeze_part(tag_t part);
bool DUC_is_part_out_of_date(tag_t part);

// ---- Objects ----
// For evaluators: whether a change has to wait. Such an object is reported as changed when the reason goes.
bool DUC_hold_back(tag_t object);
void DUC_note_waiting(tag_t object);  // for a reason that the evaluator sees itself
bool DUC_is_object_out_of_date(tag_t object);
bool DUC_is_object_delayed(tag_t object);   // by the user: it is frozen, its part is, or the session's delay holds it
bool DUC_is_object_deferred(tag_t object);  // by the system: it, or what it follows, is not fully loaded
inline std::string DUC_ask_out_of_date_name(tag_t object) { return OM_ask_user_name(object); }
