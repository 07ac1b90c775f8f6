// Ties a main view to a focus view in another layout: both show the same orientation and the same width of the model.
#pragma once
#include "corebase/callback_registration.h"
#include "corebase/om.h"
#include "qdutilsint/export.h"

namespace QDS::CM {
class SnapshotManager;
}

namespace QDS::ModlUtilsUI {

class QDUTILSINT_EXPORT FocusLayoutManager : public OM::TaggedObject {
public:
    void InitCreateFocusLayoutManager(CM::SnapshotManager* snapshots, tag_t mainView, tag_t mainLayout, tag_t focusView,
                                      tag_t focusLayout);
    void ModifyObject(tag_t mainView, tag_t mainLayout, tag_t focusView, tag_t focusLayout);
    void ClearObject();  // forgets the views, but not the layouts
    tag_t GetMainLayout() const { return OM_ask_object_tag(m_mainLayout); }

    void SetViewSynchronization(bool on);  // the focus view catches up at once
    void FixUpOnUndo();                    // for the owner to call; it ends the synchronisation
    void RegisterCallBacks();
    void RemoveRegisteredCallBacks() { m_callbacks.clear(); }
    void OnViewChanged(tag_t view, bool fitted);  // what those callbacks do

protected:
    void cascade_destroy() override;

private:
    OM::Ref<Object> m_mainView{1, "m_mainView"}, m_mainLayout{2, "m_mainLayout"};
    OM::Ref<Object> m_focusView{3, "m_focusView"}, m_focusLayout{4, "m_focusLayout"};
    OM::Value<bool> m_synchronized{5, "m_synchronized"};
    std::vector<CALLBACK_registration> m_callbacks;  // not undone
};

struct QDUTILSINT_EXPORT FocusLayoutManagerFactory {
    // It is not synchronised yet. The caller deletes it; the snapshots may be null.
    static FocusLayoutManager* CreateFocusLayoutManager(CM::SnapshotManager* snapshots, tag_t mainView,
                                                        tag_t mainLayout, tag_t focusView, tag_t focusLayout);
};

}  // namespace QDS::ModlUtilsUI
