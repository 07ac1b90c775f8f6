// The hub between the model and a family of navigators. It hears of updates, deletions and closing parts, and tells
// those who observe the object or its class. A change that is too broad for that has all navigators refreshed.
#pragma once
#include <map>

#include "corebase/callback.h"
#include "qdutilsint/nav/UI_IObserver.h"

namespace QDS::Nav {

class Navigator;
class Observation;

class QDUTILSINT_EXPORT NavigatorModuleRoot : public OM::TaggedObject, public UI::IObservable {
public:
    int update() override;  // delivers what the update cycle has reported
    virtual bool MustUpdate() { return true; }
    void notify_on_update(Object* object, OM::ChangedFlags flags, bool* must_update) override;
    void on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) override;

    virtual Navigator* GetNavigator(const char* name);  // by its Identifier, in any case
    virtual void OnUpdateEnd();
    virtual int OnPreUndo(int mark, void* root);
    virtual int OnPostUndo(int mark, void* root);
    virtual void OnApplicationExit();  // saves the layouts, if the user prefers that
    // All but those for closing parts, which last from creation to PrepareForUndo.
    virtual void RegisterAllCallbacks();
    virtual void UnregisterAllCallbacks();

    bool RegisterNavigator(Navigator* navigator);  // false when nothing changed
    bool UnregisterNavigator(Navigator* navigator);
    void UpdateNavigators();

    // ---- Observers. They have to stop observing before the root is deleted ----
    bool RegisterObserver(UI::IObserver* observer) override;
    bool UnregisterObserver(UI::IObserver* observer) override;
    bool HasObserver(UI::IObserver* observer) const;
    void ObserveObject(UI::IObserver* observer, OM::TaggedObject* object);  // its changes and its deletion
    void UnObserveObject(UI::IObserver* observer, OM::TaggedObject* object);
    void ObserveClass(UI::IObserver* observer, int classId);  // new objects of it; see OM_ask_class_id
    void UnObserveClass(UI::IObserver* observer, int classId);
    bool IsObservedObject(OM::TaggedObject* object) const;

    // ---- News. What fails on its way is undone and logged ----
    void Notify(const std::vector<OM::Object*>& notifications) override;
    void NotifyObjectChanged(OM::TaggedObject* object, const OM::ChangedFlags& flags);
    void NotifyObjectCreated(OM::TaggedObject* object);  // delivered when the update ends
    void NotifyObjectDeleted(OM::TaggedObject* object);
    void OnPartCloseStart(tag_t part);
    void OnPartDelete(tag_t part);  // the root deletes itself when the work part takes the last navigator with it
    void PrepareForUndo();          // hears of nothing any more

    bool GetRefreshFlag() const { return m_bRefreshNavigators; }  // all navigators are refreshed when the update ends
    void SetRefreshFlag(bool refresh) { m_bRefreshNavigators = refresh; }
    bool IsCallbacksRegistered() const { return m_callbacksRegistered; }
    CALLBACK_registered_fn_s* GetClosePartStartCB() const { return m_closePartStartCB; }
    CALLBACK_registered_fn_s* GetDeletePartCB() const { return m_deletePartCB; }

protected:
    friend class NavigatorModuleRootFactory;
    void InitCreate();
    virtual void DeselectObject(const OM::TaggedObject* object);  // in every navigator
    void GetObservedObjects(std::vector<OM::Object*>& out);
    // One function for each reason, called with the root as its last argument. The second form is called for a part
    // that is deleted, whatever the reason.
    void RegisterCallback(int reason, void (*const& fn)(int, const void*, void*));
    void RegisterCallback(int reason, void (*const& fn)(int, const tag_t*, void*));
    void cascade_destroy() override;
    void on_outlived_undo() override;

private:
    struct Callback {
        std::function<void(int reason, const void* data)> call;
        CALLBACK_registered_fn_s* registration = nullptr;
    };
    static constexpr int no_callback = -1;
    static void* Call(int reason, void* data, void* callback);
    Callback& ReplaceCallback(int reason, std::function<void(int, const void*)> call);
    void RegisterPartCallbacks();
    void RefreshWhenIdle();
    std::vector<Navigator*> InitializedNavigators() const;
    OM::Object* Enrol(UI::IObserver* observer);
    std::vector<Observation*> ObservationsOf(const OM::Object* object) const;
    Observation* FindObservation(const OM::Object* observer) const;
    void StopObserving(Observation* observation, OM::TaggedObject* object);
    void Drop(Observation* observation);
    std::vector<tag_t> ObserversOf(const OM::Object* object) const;
    void Deliver(const std::vector<OM::Object*>& notifications, const std::vector<tag_t>& observers);
    void Announce(UI::Notification::Type type, OM::TaggedObject* object, int flags = 0);
    void AnnounceNewObjects();
    void OnObservedObjectDeleted(OM::TaggedObject* object, int* action);
    bool IsConcernedBy(tag_t part) const;
    void DropWhatUndoLeft();
    void ReportWhatIsLeft() const;

    // Which objects are observed is undone together with their rows. The rest belongs to the windows.
    OM::LinkSet<Navigator> m_navigators{0, "m_navigators", OM::not_undoable};
    OM::LinkSet<OM::Object> m_observers{1, "m_observers", OM::not_undoable};
    OM::LinkSet<OM::TaggedObject> m_objects{2, "m_objects", OM::observing | OM::derived};
    OM::LinkSet<OM::TaggedObject> m_newObjects{3, "m_newObjects", OM::observing | OM::derived};
    OM::LinkSet<Observation> m_registrar{4, "m_registrar", OM::derived};  // one for each observer of m_objects
    std::map<int, std::vector<tag_t>> m_classRegistrar;                   // the observers of each class
    std::map<int, Callback> m_callBacks;                                  // by reason
    std::vector<UI::Notification*> m_notifications;                       // for the next update()
    bool m_bRefreshNavigators = false;
    int m_preUndoCbId = no_callback, m_postUndoCbId = no_callback, m_idleCbId = no_callback;
    CALLBACK_registered_fn_s *m_closePartStartCB = nullptr, *m_deletePartCB = nullptr;
    bool m_callbacksRegistered = false;
};

class QDUTILSINT_EXPORT NavigatorModuleRootFactory {
public:
    static NavigatorModuleRoot* Create();
};

}  // namespace QDS::Nav
