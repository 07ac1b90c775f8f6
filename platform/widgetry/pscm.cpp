/*
 * Keeps the session's selection as a list of tags and tells registered clients of each object that
 * comes or goes. A link set beside the list refuses duplicates and reports deleted objects, which
 * then leave by the same way as deselected ones. List and links have to change together, and both
 * do so before the clients are told, so that a client that asks back sees the new state.
 */
#include "widgetry/pscm.h"

#include <algorithm>
#include <list>

#include "corebase/listeners.h"

static auto& clients = *new QDS::Listeners<PSCM_registration_s>;
namespace {
// Knowing its own place, an entry leads on to its neighbour without a search.
struct Entry : SEL_selected_object_s {  // clients hold on to one while they walk
    std::list<Entry>::iterator place;
};
}  // namespace
static auto& selection = *new std::list<Entry>;
static bool transient_active = false;

namespace {
// Takes deleted objects off the list while they can still be named.
class PSCM_watch final : public QDS::OM::MethodicObject {
public:
    static PSCM_watch& get() {
        static PSCM_watch& watch = *OM_create_object<PSCM_watch>();
        return watch;
    }
    QDS::OM::LinkSet<QDS::OM::Object> m_objects{0, "m_objects", QDS::OM::not_undoable};

private:
    void on_reference_deleted(Object*, QDS::OM::AttributeId, Object* referenced, int*) override {
        PSCM_tag_deselected(referenced->tag());
    }
};
}  // namespace
static const QDS::OM::Class<PSCM_watch, QDS::OM::MethodicObject> watch_class{"PSCM_watch", "QDS::PSCM", 1,
                                                                             QDS::OM::window};

int PSCM_client_register(const PSCM_registration_s* registration) { return clients.add(*registration); }
void PSCM_client_deregister(int client) { clients.remove(client); }

// Each client gets a copy of its own, whose tag its filter may replace. A filter that answers with
// no tag keeps the notice from its client.
void PSCM_notify(int reason, const SEL_selected_object_s* object) {
    clients.for_each([&](const PSCM_registration_s& client) {
        if (!client.notify) return;
        if (!object) return client.notify(reason, nullptr);
        SEL_selected_object_s seen = *object;
        if (client.filter) seen.tag = client.filter(object->tag);
        if (seen.tag) client.notify(reason, &seen);
    });
}

bool PSCM_is_on_list(tag_t object) { return PSCM_watch::get().m_objects.has(TAG_ask_pointer_of_tag(object)); }

void PSCM_tag_selected(tag_t tag) {
    QDS::OM::Object* object = TAG_ask_pointer_of_tag(tag);
    if (!object || !PSCM_watch::get().m_objects.add(object)) return;
    const SEL_selected_object_s entry{.tag = tag};
    selection.push_back({entry, {}});
    // The place exists only once the entry is in the list.
    selection.back().place = std::prev(selection.end());
    PSCM_notify(PSCM_selected, &entry);
}

void PSCM_tag_deselected(tag_t tag) {
    const auto entry = std::ranges::find(selection, tag, &SEL_selected_object_s::tag);
    if (entry == selection.end()) return;
    // Copied, as the clients are told after the entry is gone.
    const SEL_selected_object_s removed = *entry;
    selection.erase(entry);
    PSCM_watch::get().m_objects.remove(TAG_ask_pointer_of_tag(tag));
    PSCM_notify(PSCM_deselected, &removed);
}

void PSCM_remove_all_objects(int) {
    if (selection.empty()) return;
    selection.clear();
    PSCM_watch::get().m_objects.clear();
    PSCM_notify(PSCM_all_removed);
}

// Accepts only null, for the first entry, or a pointer that it returned itself and whose entry is
// still listed: the cast relies on it. Entries that no longer resolve are dropped without notice.
const SEL_selected_object_s* PSCM_find_next_in_list(int, const SEL_selected_object_s* object) {
    auto next = object ? std::next(static_cast<const Entry*>(object)->place) : selection.begin();
    while (next != selection.end() && !TAG_ask_pointer_of_tag(next->tag)) next = selection.erase(next);  // undone
    return next == selection.end() ? nullptr : &*next;
}

bool PSCM_is_transient_selection_active() { return transient_active; }
void PSCM_set_transient_selection(bool active) { transient_active = active; }
