#include "qdutilsint/nav/Nav_NavigatorModuleRoot.h"

#include <optional>

#include "corebase/om_class_id.h"
#include "corebase/om_referrers.h"
#include "corebase/rdebug.h"
#include "corebase/tags_of.h"
#include "modelstore/part.h"
#include "modelstore/update.h"
#include "qdutilsint/nav/Nav_Navigator.h"
#include "scriptrec/user_interface.h"
#include "src/nav/Nav_Internal.h"
#include "undoledger/undo.h"
#include "widgetry/session/evt.h"

namespace QDS::Nav {

using UI::Notification;

// What one observer observes. It is found among those who refer to an object, and undone like a row.
class Observation final : public OM::Object {
public:
    OM::Ref<OM::Object> observer{0, "observer", OM::derived};
    OM::LinkSet<OM::TaggedObject> objects{1, "observed", OM::derived};
};

static const OM::Class<Observation, OM::Object> observation_class{"QDS::Nav::Observation", schema, 0x47};
static const OM::Class<NavigatorModuleRoot, OM::TaggedObject> root_class{"QDS::Nav::NavigatorModuleRoot", schema, 0x43,
                                                                         OM::window};

static bool is_broad(const OM::ChangedFlags& flags) {
    return flags.HasAnyOfTheseFlags(OM::ChangedFlags(UPDATE_broad_change));
}

// Who fails has what it did taken back, and stops nobody else's update.
static void under_mark(const char* name, const std::function<void()>& work) {
    ERROR_contain([&] {
        UNDO_change change(name, UNDO_hidden);
        work();
        change.keep();
    });
}

static const RDEBUG_token traces{"Nav_Navigator_TraceObservedObjects", "Navigators", 1};
static bool is_tracing() { return traces.is_on(); }
static void trace_still_observed(const OM::TaggedObject* object) {
    ERROR_lprintf("Observed object %s (%u) not properly unobserved.\n", object->GetUserObjectName().c_str(),
                  object->tag());
}

// ---- Life ----
NavigatorModuleRoot* NavigatorModuleRootFactory::Create() {
    auto* root = OM_create_object<NavigatorModuleRoot>();
    root->InitCreate();
    return root;
}

void NavigatorModuleRoot::InitCreate() {
    RegisterAllCallbacks();
    RegisterPartCallbacks();
}

void NavigatorModuleRoot::ReportWhatIsLeft() const {
    require(m_observers.empty(), "m_observers->ask_size() == 0");
    require(m_objects.empty(), "OM_ask_link_count(this, m_objectsAttId) == 0");
    if (is_tracing()) std::ranges::for_each(m_objects.all(), trace_still_observed);
    require(m_navigators.empty(), "OM_ask_link_count(this, m_navigatorsAttId) == 0");
    if (is_tracing()) require(m_registrar.empty(), "nObjElements == 0: Not all objects have been properly unobserved");
    require(m_classRegistrar.empty(), "nClassElements == 0: Not all classes have been properly unobserved");
    if (!is_tracing()) return;
    for (const auto& [id, observers] : m_classRegistrar) {
        const OM::ClassInfo* observed = OM_ask_class_of_id(id);
        ERROR_lprintf("Observed class %s (%u) not properly unobserved.\n", observed ? observed->name : "", id);
    }
}

void NavigatorModuleRoot::cascade_destroy() {
    DropWhatUndoLeft();
    ReportWhatIsLeft();
    m_objects.clear();
    m_newObjects.clear();
    PrepareForUndo();
    for (Observation* observation : m_registrar.all()) OM_delete_object(observation);
    m_classRegistrar.clear();
    m_observers.clear();
    for (Notification* queued : std::exchange(m_notifications, {})) OM_delete_object(queued);
    EVT_remove_event_cb(m_idleCbId);
    TaggedObject::cascade_destroy();
}

// An undo takes objects away without a word, and brings back who was observed by a window that is closed.
void NavigatorModuleRoot::DropWhatUndoLeft() {
    for (Observation* observation : m_registrar.all())
        if (!observation->observer || observation->objects.empty()) Drop(observation);
}

void NavigatorModuleRoot::on_outlived_undo() { DropWhatUndoLeft(); }

// ---- Callbacks ----
static NavigatorModuleRoot* root_of(void* client) { return static_cast<NavigatorModuleRoot*>(client); }

void* NavigatorModuleRoot::Call(int reason, void* data, void* callback) {
    const auto call = static_cast<Callback*>(callback)->call;  // a copy, since it may take itself off the list
    call(reason, data);
    return nullptr;
}

auto NavigatorModuleRoot::ReplaceCallback(int reason, std::function<void(int, const void*)> call) -> Callback& {
    Callback& callback = m_callBacks[reason];
    CALLBACK_remove_function(callback.registration);
    return callback = {std::move(call)};
}

void NavigatorModuleRoot::RegisterCallback(int reason, void (*const& fn)(int, const void*, void*)) {
    Callback& callback = ReplaceCallback(reason, [this, fn](int why, const void* data) { fn(why, data, this); });
    callback.registration = CALLBACK_add_function(reason, Call, &callback);
}

void NavigatorModuleRoot::RegisterCallback(int reason, void (*const& fn)(int, const tag_t*, void*)) {
    Callback& callback = ReplaceCallback(
        reason, [this, fn](int why, const void* part) { fn(why, static_cast<const tag_t*>(part), this); });
    callback.registration = PART_add_delete_part_cb(Call, &callback);
}

static void on_update_end(int, const void*, void* root) { root_of(root)->OnUpdateEnd(); }
static void on_exit(int, const void*, void* root) { root_of(root)->OnApplicationExit(); }
static void on_created(int, const void* data, void* root) {
    auto* object = static_cast<OM::TaggedObject*>(const_cast<void*>(data));
    if (object) root_of(root)->NotifyObjectCreated(object);
}
static int on_pre_undo(int mark, void* root) { return root_of(root)->OnPreUndo(mark, root); }
static int on_post_undo(int mark, void* root) { return root_of(root)->OnPostUndo(mark, root); }

void NavigatorModuleRoot::RegisterAllCallbacks() {
    if (m_callbacksRegistered) return;
    RegisterCallback(CALLBACK_add_reason("Update exiting"), &on_update_end);
    RegisterCallback(ES_create_rmdisp_entity_reason(), &on_created);
    RegisterCallback(CALLBACK_add_reason("QDII: bui session store before exit"), &on_exit);
    if (const int error = UNDO_QD_register_misc_cb(UNDO_before_undo, UNDO_any_mark, UNDO_any_visibility, on_pre_undo,
                                                   this, &m_preUndoCbId))
        ERROR_internal("Nav_Navigator", __LINE__,
                       "Failed to register Navigator Module Root pre undo callback - code  %d", error);
    if (const int error = UNDO_QD_register_misc_cb(UNDO_after_undo, UNDO_any_mark, UNDO_any_visibility, on_post_undo,
                                                   this, &m_postUndoCbId))
        ERROR_internal("Nav_Navigator", __LINE__,
                       "Failed to register Navigator Module Root post undo callback - code  %d", error);
    m_callbacksRegistered = true;
}

void NavigatorModuleRoot::UnregisterAllCallbacks() {
    for (int* id : {&m_preUndoCbId, &m_postUndoCbId})
        if (*id != no_callback) UNDO_QD_unregister_misc_cb(std::exchange(*id, no_callback));
    for (const auto& [reason, callback] : m_callBacks) CALLBACK_remove_function(callback.registration);
    m_callBacks.clear();
    m_callbacksRegistered = false;
}

static void* on_part_close_start(int, void* part, void* root) {
    root_of(root)->OnPartCloseStart(*static_cast<tag_t*>(part));
    return nullptr;
}
static void* on_part_delete(int, void* part, void* root) {
    under_mark("NavigatorModuleRoot::OnDeletePart", [=] { root_of(root)->OnPartDelete(*static_cast<tag_t*>(part)); });
    return nullptr;
}

void NavigatorModuleRoot::RegisterPartCallbacks() {
    if (!m_closePartStartCB) m_closePartStartCB = PART_add_start_delete_part_cb(on_part_close_start, this);
    if (!m_deletePartCB) m_deletePartCB = PART_add_delete_part_cb(on_part_delete, this);
}

void NavigatorModuleRoot::PrepareForUndo() {
    UnregisterAllCallbacks();
    CALLBACK_remove_function(std::exchange(m_closePartStartCB, nullptr));
    CALLBACK_remove_function(std::exchange(m_deletePartCB, nullptr));
}

int NavigatorModuleRoot::OnPreUndo(int, void*) { return 0; }
int NavigatorModuleRoot::OnPostUndo(int, void*) { return 0; }

// ---- Navigators ----
bool NavigatorModuleRoot::RegisterNavigator(Navigator* navigator) { return m_navigators.add(navigator); }
bool NavigatorModuleRoot::UnregisterNavigator(Navigator* navigator) { return m_navigators.remove(navigator); }

std::vector<Navigator*> NavigatorModuleRoot::InitializedNavigators() const {
    std::vector<Navigator*> navigators = m_navigators.all();
    std::erase_if(navigators, std::not_fn(&Navigator::IsInitialized));
    return navigators;
}

Navigator* NavigatorModuleRoot::GetNavigator(const char* name) {
    for (Navigator* navigator : m_navigators.all())
        if (name && STR_compare_i(navigator->Identifier(), name) == 0) return navigator;
    return nullptr;
}

void NavigatorModuleRoot::UpdateNavigators() {
    for (Navigator* navigator : InitializedNavigators()) navigator->Update();
}

void NavigatorModuleRoot::DeselectObject(const OM::TaggedObject* object) {
    for (Navigator* navigator : m_navigators.all()) navigator->DeselectObject(object);
}

void NavigatorModuleRoot::OnApplicationExit() {
    for (Navigator* navigator : InitializedNavigators())
        if (bool save = false; OrvaneOpen::SessionUserInterfaceUI.GetSaveLayoutAtExit(&save) == 0 && save)
            navigator->Save();
}

// ---- Parts that close ----
void NavigatorModuleRoot::OnPartCloseStart(tag_t part) {
    for (Navigator* navigator : m_navigators.all()) navigator->OnPartCloseStart(part);
}

bool NavigatorModuleRoot::IsConcernedBy(tag_t part) const {
    if (m_objects.empty()) return part == Part::Context::GetActiveRootPartTag();
    return std::ranges::any_of(m_objects.all(), [part](const OM::TaggedObject* object) {
        return PART_ask_part_of_object(object->tag()) == part;
    });
}

void NavigatorModuleRoot::OnPartDelete(tag_t part) {
    if (!IsConcernedBy(part)) return;
    const bool is_work_part = part == CONTEXT_ask_work_part();
    for (Navigator* navigator : m_navigators.all()) {
        if (!navigator->IsDestroyOnPartClose()) {
            navigator->RemoveViewsForPart(part);
            continue;
        }
        if (navigator->IsInitialized()) navigator->Close();
        if (!is_work_part) continue;
        UnregisterNavigator(navigator);
        OM_delete_object(navigator);
    }
    if (is_work_part && m_navigators.empty()) OM_delete_object(this);
}

// ---- Who observes what ----
static OM::Object* carrier_of(UI::IObserver* observer) { return dynamic_cast<OM::Object*>(observer); }

bool NavigatorModuleRoot::RegisterObserver(UI::IObserver* observer) { return m_observers.add(carrier_of(observer)); }
bool NavigatorModuleRoot::UnregisterObserver(UI::IObserver* observer) {
    return m_observers.remove(carrier_of(observer));
}
bool NavigatorModuleRoot::HasObserver(UI::IObserver* observer) const { return m_observers.has(carrier_of(observer)); }

OM::Object* NavigatorModuleRoot::Enrol(UI::IObserver* observer) {
    if (!HasObserver(observer)) RegisterObserver(observer);
    OM::Object* carrier = carrier_of(observer);
    require(carrier, "pObs != NULL");
    return carrier;
}

std::vector<Observation*> NavigatorModuleRoot::ObservationsOf(const OM::Object* object) const {
    std::vector<Observation*> found;
    OM_for_each_referrer<Observation>(object, "observed", [&](Observation* observation) {
        if (m_registrar.has(observation)) found.push_back(observation);
    });
    std::ranges::sort(found, {}, &Observation::tag);
    return found;
}

// There are as many as there are views.
Observation* NavigatorModuleRoot::FindObservation(const OM::Object* observer) const {
    for (Observation* observation : m_registrar.all())
        if (observation->observer == observer) return observation;
    return nullptr;
}

void NavigatorModuleRoot::ObserveObject(UI::IObserver* observer, OM::TaggedObject* object) {
    OM::Object* carrier = Enrol(observer);
    if (!carrier || !object || object->is_being_deleted()) return;
    m_objects.add(object);
    Observation* observation = FindObservation(carrier);
    if (!observation) {
        observation = OM_create_object<Observation>();
        observation->belong_to(*this);
        observation->observer = carrier;
        m_registrar.add(observation);
    }
    observation->objects.add(object);
}

void NavigatorModuleRoot::UnObserveObject(UI::IObserver* observer, OM::TaggedObject* object) {
    if (Observation* observation = FindObservation(carrier_of(observer))) StopObserving(observation, object);
}

void NavigatorModuleRoot::StopObserving(Observation* observation, OM::TaggedObject* object) {
    if (!observation->objects.remove(object)) return;
    if (ObservationsOf(object).empty()) m_objects.remove(object);
    if (observation->objects.empty()) Drop(observation);
}

void NavigatorModuleRoot::Drop(Observation* observation) {
    const std::vector<OM::TaggedObject*> objects = observation->objects.all();
    observation->observer = nullptr;  // the dead keep their references, and the living's lists would grow
    observation->objects.clear();
    OM_delete_object(observation);
    for (OM::TaggedObject* object : objects)
        if (ObservationsOf(object).empty()) m_objects.remove(object);
}

void NavigatorModuleRoot::ObserveClass(UI::IObserver* observer, int classId) {
    const OM::Object* carrier = Enrol(observer);
    if (!carrier) return;
    std::vector<tag_t>& observers = m_classRegistrar[classId];
    if (!std::ranges::count(observers, carrier->tag())) observers.push_back(carrier->tag());
}

void NavigatorModuleRoot::UnObserveClass(UI::IObserver* observer, int classId) {
    const auto entry = m_classRegistrar.find(classId);
    if (entry == m_classRegistrar.end()) return;
    std::erase(entry->second, OM_ask_object_tag(carrier_of(observer)));
    if (entry->second.empty()) m_classRegistrar.erase(entry);
}

bool NavigatorModuleRoot::IsObservedObject(OM::TaggedObject* object) const { return m_objects.has(object); }

void NavigatorModuleRoot::GetObservedObjects(std::vector<OM::Object*>& out) {
    for (OM::TaggedObject* object : m_objects.all()) out.push_back(object);
}

// ---- Delivering. Observers go by their tags, since one may delete the next ----
std::vector<tag_t> NavigatorModuleRoot::ObserversOf(const OM::Object* object) const {
    std::vector<tag_t> observers;
    for (const Observation* observation : ObservationsOf(object))
        if (observation->observer) observers.push_back(observation->observer->tag());
    return observers;
}

void NavigatorModuleRoot::Deliver(const std::vector<OM::Object*>& notifications, const std::vector<tag_t>& observers) {
    for (const tag_t tag : observers)
        under_mark("NavigatorModuleRoot::Deliver", [&] {
            if (auto* observer = TAG_ask<UI::IObserver>(tag)) observer->OnNotification(this, notifications);
        });
}

void NavigatorModuleRoot::Announce(Notification::Type type, OM::TaggedObject* object, int flags) {
    Batch batch;
    batch.add(UI::NotificationFactory::Create(type, object))->SetChangedFlags(OM::ChangedFlags(flags));
    Deliver(batch.list(), ObserversOf(object));
}

// ---- What the application tells ----
void NavigatorModuleRoot::Notify(const std::vector<OM::Object*>& notifications) {
    Deliver(notifications, OM_tags_of(m_observers.all()));
}

void NavigatorModuleRoot::NotifyObjectChanged(OM::TaggedObject* object, const OM::ChangedFlags& flags) {
    if (!require(object, "pObj != NULL")) return;
    if (is_broad(flags)) return SetRefreshFlag(true);
    Announce(Notification::ObjectChanged, object, flags.ToInt());
}

void NavigatorModuleRoot::NotifyObjectDeleted(OM::TaggedObject* object) {
    if (!require(object, "pObj != NULL") || !IsObservedObject(object)) return;
    Announce(Notification::ObjectDeleted, object);
}

static bool is_of_class(const OM::Object* object, int classId) {
    const OM::ClassInfo* observed = OM_ask_class_of_id(classId);
    return observed && OM::IsSubClass(object->om_class(), *observed);
}

void NavigatorModuleRoot::NotifyObjectCreated(OM::TaggedObject* object) {
    if (!require(object, "pObj != NULL")) return;
    for (const auto& [classId, observers] : m_classRegistrar)
        if (is_of_class(object, classId)) m_newObjects.add(object);
}

// ---- What the update cycle tells ----
static std::optional<Notification::Type> type_of_event(int event) {
    constexpr int other_change = 5;  // which the cycle itself never reports
    if (event == UPDATE_modified || event == UPDATE_followed || event == other_change)
        return Notification::ObjectChanged;
    if (event == UPDATE_created) return Notification::ObjectCreated;
    if (event == UPDATE_deleted) return Notification::ObjectDeleted;
    return {};
}

void NavigatorModuleRoot::notify_on_update(Object* object, OM::ChangedFlags flags, bool* must_update) {
    TaggedObject::notify_on_update(object, flags, must_update);
    *must_update = false;
    auto* tagged = dynamic_cast<OM::TaggedObject*>(object);
    if (!tagged) return;
    if (const auto type = type_of_event(UPDATE_ask_entity_event(tagged->tag()))) {
        m_notifications.emplace_back(UI::NotificationFactory::Create(*type, tagged))->SetChangedFlags(flags);
        *must_update = true;
    } else if (is_broad(flags)) {
        SetRefreshFlag(true);
        *must_update = true;
    }
}

int NavigatorModuleRoot::update() {
    if (m_notifications.empty()) return 0;
    const std::vector<Notification*> queue = std::exchange(m_notifications, {});
    for (Notification* notification : queue) {
        Deliver({notification}, ObserversOf(notification->GetObject()));
        OM_delete_object(notification);
    }
    RefreshWhenIdle();
    return 0;
}

void NavigatorModuleRoot::RefreshWhenIdle() {
    EVT_remove_event_cb(m_idleCbId);
    if (is_being_deleted()) return;  // by one of its observers
    m_idleCbId = EVT_add_event_cb([this] {
        EVT_remove_event_cb(std::exchange(m_idleCbId, no_callback));
        if (m_bRefreshNavigators) UpdateNavigators();
    });
}

void NavigatorModuleRoot::AnnounceNewObjects() {
    for (OM::TaggedObject* object : m_newObjects.all()) {
        if (object->is_being_deleted()) continue;
        Batch batch;
        batch.add(UI::NotificationFactory::Create(Notification::ObjectCreated, object));
        for (const auto& [classId, observers] : std::map(m_classRegistrar))
            if (is_of_class(object, classId)) Deliver(batch.list(), observers);
    }
    m_newObjects.clear();
}

void NavigatorModuleRoot::OnUpdateEnd() {
    if (m_bRefreshNavigators) {
        SetRefreshFlag(false);
        for (Navigator* navigator : InitializedNavigators()) navigator->Refresh();
        return SetRefreshFlag(false);
    }
    AnnounceNewObjects();
    update();
    for (Navigator* navigator : InitializedNavigators()) navigator->OnUpdateEnd();
}

void NavigatorModuleRoot::on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced,
                                               int* action) {
    TaggedObject::on_reference_deleted(holder, attribute, referenced, action);
    if (attribute != m_objects.id() && attribute != m_newObjects.id()) return;
    auto* object = static_cast<OM::TaggedObject*>(referenced);
    require(m_objects.has(object) || m_newObjects.has(object),
            "OM_has_link( this, NavigatorModuleRoot::m_objectsAttId, referenced_object ) || "
            "OM_has_link( this, NavigatorModuleRoot::m_newObjectsAttId, referenced_object )");
    under_mark("NavigatorModuleRoot::implement_on_reference_deleted", [&] { OnObservedObjectDeleted(object, action); });
}

void NavigatorModuleRoot::OnObservedObjectDeleted(OM::TaggedObject* object, int* action) {
    constexpr int remove_link = 3;
    if (!ObserversOf(object).empty()) {
        require(!m_observers.empty(), "m_observers->ask_size() > 0");
        if (is_tracing()) trace_still_observed(object);
        Announce(Notification::ObjectDeleted, object);
    }
    for (Observation* observation : ObservationsOf(object))
        StopObserving(observation, object);  // that nobody has ended
    *action = remove_link;
    if (PSCM_is_on_list(object->tag())) PSCM_object_deleted(object->tag());
    DeselectObject(object);
}

}  // namespace QDS::Nav
