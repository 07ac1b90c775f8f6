/*
 * Keeps the session's persistent selection and tells registered clients of its changes. These come
 * from the user's gestures, from calls by tag or object, and from deletion, undo or a change of
 * context. Apart from clearing, which is told once for all, they end in tell_of_selected or
 * tell_of_deselected, which keep the watch's links in step and then notify. Clients may change the
 * list while they are being told, so loops that notify walk a copy. Commands such as paste go to a
 * single client that has a data type.
 */
#include "widgetry/selection/pscm.h"

#include <algorithm>
#include <map>
#include <utility>

#include "corebase/listeners.h"
#include "modelstore/context.h"
#include "modelstore/displayable.h"
#include "occtree/occ.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/palettes/clipboard.h"
#include "widgetry/session/evt.h"

static auto& clients = *new QDS::Listeners<PSCM_registration_s>;
namespace {
struct Editor {
    PSCM_registration_s client;
    int mode = PSCM_no_commands;
};
}  // namespace
static auto& editors = *new std::map<int, Editor>;  // the clients that have a data type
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
        PSCM_object_deleted(referenced->tag());
    }
};
}  // namespace
static const QDS::OM::Class<PSCM_watch, QDS::OM::MethodicObject> watch_class{"PSCM_watch", "QDS::PSCM", 1,
                                                                             QDS::OM::window};

// ---- Clients ----
int PSCM_client_register(const PSCM_registration_s* registration) {
    const int client = clients.add(*registration);
    // Without a data type a client still hears of changes, but no command is routed to it. A new
    // editor starts with PSCM_no_commands.
    if (registration->data_type) editors[client] = {*registration};
    return client;
}
void PSCM_client_deregister(int client) {
    clients.remove(client);
    editors.erase(client);
}

void PSCM_set_client_private_selection(int client, bool on, int mode) {
    if (editors.contains(client)) editors[client].mode = on ? mode : PSCM_no_commands;
}

bool PSCM_route_command(PSCM_notify_reason_e command) {
    const bool pastes = command == PSCM_paste || command == PSCM_paste_special;
    // Commands other than pasting need something selected. The walk also drops missing entries, so
    // a list of nothing else counts as empty.
    if (!pastes && !PSCM_find_next_in_list(-1, nullptr)) return false;
    for (const auto& [id, editor] : editors) {
        // For pasting, the clipboard has to hold the client's data type; for the rest, the client
        // must have switched its mode on. The lowest client number that qualifies takes the
        // command alone.
        if (pastes ? !CLIPBOARD_check(editor.client.data_type) : editor.mode == PSCM_no_commands) continue;
        editor.client.notify(command, nullptr);
        return true;
    }
    return false;
}

void PSCM_notify(int reason, const SEL_selected_object_s* object) {
    clients.for_each([&](const PSCM_registration_s& client) {
        if (!client.notify) return;
        if (!object) return client.notify(reason, nullptr);
        SEL_selected_object_s seen = *object;
        // The filter works on the client's own copy: it may name another object, or none to keep
        // the notice away.
        if (client.filter) seen.tag = client.filter(object->tag);
        if (seen.tag) client.notify(reason, &seen);
    });
}

// An object of the displayed or the work part, or of a component that is displayed.
static bool is_in_context(tag_t object, const CONTEXT_s& context) {
    // An object that belongs to no part stays in any context.
    if (!OCC_is_occurrence(object)) {
        const tag_t part = PART_ask_part_of_object(object);
        return !part || part == context.root_part || part == context.work_part;
    }
    // Climbs from the object's component to the topmost one, whose part has to be the one
    // displayed.
    tag_t top = OCC_is_part_occurrence(object) ? object : OCC_ask_part_occurrence(object);
    while (const tag_t above = OCC_ask_parent_of_part_occ(top)) top = above;
    return OCC_ask_prototype_of_occ(top) == context.root_part;
}

namespace {
// What was picked in a part that the user has left would reach the next command unseen, in another space and unit.
struct ContextFollower : QDS::Part::Context::IContextEventListener {
    ContextFollower() { AddContextEventListener(this, 0); }
    const char* GetContextEventListenerName() override { return "PSCM"; }
    void OnActiveContextEvent(const QDS::Part::Context::ActiveContextEvent* event) override {
        if (!event->IsPostNotificationEvent()) return;
        // The tags are a separate list, so deselecting doesn't disturb the walk.
        for (const tag_t object : SEL_PSCM_ask_tags_in_persistent_list())
            if (!is_in_context(object, event->GetNew())) PSCM_tag_deselected(object);
    }
};
}  // namespace

static void forget_missing();
static int follow_undo(int mark, void*);
static void tell_of_selected(const SEL_selected_object_s& object) {
    // The context and undo are followed from the first selected object on; being static, both
    // registrations happen once.
    [[maybe_unused]] static auto& follower = *new ContextFollower;
    [[maybe_unused]] static const int after_undo =
        UNDO_QD_register_misc_cb(UNDO_after_undo, UNDO_any_mark, UNDO_any_visibility, follow_undo, nullptr, nullptr);
    PSCM_watch::get().m_objects.add(TAG_ask_pointer_of_tag(object.tag));
    PSCM_notify(PSCM_selected, &object);
}
static void tell_of_deselected(const SEL_selected_object_s& object) {
    // An object that is gone has no link left to remove, but the clients still have to hear of it.
    if (auto* present = TAG_ask_pointer_of_tag(object.tag)) PSCM_watch::get().m_objects.remove(present);
    PSCM_notify(PSCM_deselected, &object);
}

// ---- The list ----
static void tell_of_gesture(DLG_cb_data_s*, QDUI_DIALOG_PICK_CB_s* pick) {
    // By now the gesture has already changed the list. Copies are taken, as a client may start
    // changes of its own while it is told.
    const SEL_list_s picked = pick->selection->picked, deselected = pick->selection->deselected;
    for (SEL_selected_object_s object : deselected) {
        object.client = 0;  // whoever selected it has to hear of it, too
        tell_of_deselected(object);
    }
    for (const SEL_selected_object_s& object : picked)
        if (PSCM_is_on_list(object.tag)) tell_of_selected(object);  // unless a client has taken it off meanwhile
}

// A command lights and puts out objects as it needs to. Once it is over, the user sees again what is selected.
static void light_after_command() {
    static bool in_command = false;
    // Acts only on the step out of a command: of the modal levels 1, 2, 0, 0 only the first 0 gets
    // further.
    const bool was_in_command = std::exchange(in_command, EVT_loop_ask_modal_level() > 0);
    if (!was_in_command || in_command) return;
    // Comes first, so that nothing missing is lit again.
    forget_missing();
    SEL_highlight_list(&SEL_ask_persistent_context()->selected);
}

QDUI_selection_s* SEL_ask_persistent_context() {
    static auto* const session = new QDUI_selection_s{
        .mask = GIT_GCB_CLASS_LIKE_SELECTION, .scope = SEL_SCOPE_ANY_PART, .callback = tell_of_gesture};
    [[maybe_unused]] static const int watch = EVT_add_event_cb(light_after_command);
    return session;
}
static SEL_list_s& list() { return SEL_ask_persistent_context()->selected; }

void PSCM_object_selected(const SEL_selected_object_s* object) {
    // An object that is gone or already listed brings neither light nor notice.
    if (!TAG_ask_pointer_of_tag(object->tag) || !SEL_add_to_list(&list(), object)) return;
    DSS_HILT_highlight_object(object->tag);
    tell_of_selected(SEL_selected_object_s(*object));
}
void PSCM_object_deselected(const SEL_selected_object_s* object) {
    const SEL_selected_object_s* entry = list().find(object->tag);
    if (!entry) return;
    // Copied before the removal, which would take the entry away. The entry's tag is used, so that
    // list, light and notice speak of the same object; the client stays the caller's.
    SEL_selected_object_s report = *object;  // it may be the entry
    report.tag = entry->tag;
    list().remove(report.tag);
    DSS_HILT_unhighlight_object(report.tag);
    tell_of_deselected(report);
}
void PSCM_tag_selected(tag_t tag) {
    const SEL_selected_object_s object = SEL_make_selected_object(tag);
    PSCM_object_selected(&object);
}
void PSCM_tag_deselected(tag_t tag) {
    const SEL_selected_object_s object = SEL_make_selected_object(tag);
    PSCM_object_deselected(&object);
}

void PSCM_remove_all_objects(int) {
    if (list().empty()) return;
    SEL_free_list(&list());
    PSCM_watch::get().m_objects.clear();
    PSCM_notify(PSCM_all_removed);
}
void PSCM_notify_user_event(int event, int client) {
    if (event == PSCM_user_cleared) PSCM_remove_all_objects(client);
}

// Undo takes objects away without a word, and an update puts them to sleep. Their entries go after the undo, after the
// command, or when a walk meets them.
static bool is_there(tag_t object) { return TAG_ask_pointer_of_tag(object) && !RM_ask_sleep_state(object); }
// A sleeping object may still have its entry, but doesn't count as selected.
bool PSCM_is_on_list(tag_t object) { return list().find(object) && is_there(object); }
// Taken by value, since callers pass the very entry that is removed here.
static void forget(SEL_selected_object_s object) {
    DSS_HILT_unhighlight_object(object.tag);  // else it is lit once it wakes
    object.client = 0;
    if (list().remove(object.tag)) tell_of_deselected(object);
}
static void forget_missing() {
    for (const SEL_selected_object_s& object : SEL_list_s(list()))
        if (!is_there(object.tag)) forget(object);
}

// Where an undo takes along what is selected, its redo brings the selection back as the command had left it.
static int follow_undo(int mark, void*) {
    static auto& former = *new std::map<int, SEL_list_s>;
    // Taken out first, as emplace wouldn't replace a list already kept under this mark. It is used
    // at most once, even if its objects aren't all back.
    const auto entry = former.extract(mark);
    const auto is_back = [](const SEL_selected_object_s& object) { return is_there(object.tag); };
    // Say A and B are selected and the undo to mark 5 takes B away: both are kept under 5 and only
    // A stays selected. When mark 5 comes again with both there, the selection is cleared and A
    // and B are selected anew.
    if (!std::ranges::all_of(list(), is_back)) {
        former.erase(former.begin(), former.lower_bound(mark));  // what is redone after this one is later
        former.emplace(mark, list());
        forget_missing();
    }
    if (!entry || !std::ranges::all_of(entry.mapped(), is_back)) return 0;
    PSCM_remove_all_objects(-1);
    for (const SEL_selected_object_s& object : entry.mapped()) PSCM_object_selected(&object);
    return 0;
}
// A missing neighbour is dropped, with notice to the clients, and the same question is asked again
// from the same object, which yields the one after it.
const SEL_selected_object_s* PSCM_find_next_in_list(int, const SEL_selected_object_s* object) {
    const SEL_selected_object_s* next;
    while ((next = list().next(object)) && !is_there(next->tag)) forget(*next);
    return next;
}

// Skips missing objects but leaves their entries, so asking neither changes the list nor notifies
// anyone.
std::vector<tag_t> SEL_PSCM_ask_tags_in_persistent_list() {
    std::vector<tag_t> tags;
    for (const SEL_selected_object_s& object : list())
        if (is_there(object.tag)) tags.push_back(object.tag);
    return tags;
}

int SEL_inherit_persistent_list(QDUI_selection_s* selection) {
    int count = 0;
    selection->gesture = {.code = SEL_SELECTED_SEVERAL};
    // Kept because the filter and its manager may be lifted for this one pass; both are put back
    // below.
    const SEL_filter_s filter = selection->filter;
    const auto manager = selection->filter_manager;
    if (selection->inherits_any_type) {
        selection->filter = {};
        selection->filter_manager = nullptr;
    }
    for (SEL_selected_object_s object : SEL_list_s(list())) {
        // Asked anew for each object of the copy, which may have left the list meanwhile. The
        // refusal check gets the loop's own object, so the persistent entry stays as it is.
        if (!PSCM_is_on_list(object.tag) || !SEL_ask_refusal(selection, &object).empty()) continue;
        // Only new entries count: of three objects, one refused and one already there, the result
        // is 1, though the one already there is lit too.
        count += SEL_add_to_list(&selection->selected, &object);
        DSS_HILT_highlight_object(object.tag);
    }
    selection->filter = filter;
    selection->filter_manager = manager;
    return count;
}

bool PSCM_is_transient_selection_active() { return transient_active; }
void PSCM_set_transient_selection(bool active) { transient_active = active; }
