/*
 * Keeps a main view and a focus view in step by copying the view transform from whichever changed
 * to the other. The factory creates the manager and stores the two views with their layouts.
 * Switching synchronization on copies main to focus once and then registers callbacks, and from
 * then on OnViewChanged picks the direction of the copy. Switching it off, undo and destruction
 * drop the callbacks.
 */
#include "qdutilsint/mapping/ModlUtilsUI_FocusLayoutManager.h"

#include "viewkit/layout.h"
#include "viewkit/view_copy.h"
#include "views.h"

namespace QDS::ModlUtilsUI {

static const OM::Class<FocusLayoutManager, OM::TaggedObject> focus_class{"QDS::ModlUtilsUI::FocusLayoutManager",
                                                                         "QDS::ModlUtilsUI", 3};

namespace {
struct Place {
    Place(const OM::Object* view, const OM::Object* layout)
        : view(OM_ask_object_tag(view)), layout(OM_ask_object_tag(layout)) {}
    // The null test comes first, since a missing view could otherwise match a layout without a
    // work view.
    bool is_worked_in() const { return view && LAYOUT_ask_current_work_view(layout) == view; }
    double width() const { return DSS_VIEW_ask_width(layout, view); }
    tag_t view, layout;
};
}  // namespace

// The target keeps its own aspect, so its height follows from the width.
static void copy_view(const Place& from, const Place& to) {
    // The negated comparison also turns away a width that is not a number, and no division by zero
    // can follow.
    if (!from.view || !is_display_ready(from.view) || !(from.width() > 0)) return;
    DSS_VIEW_set_transform(to.view, DSS_VIEW_ask_transform(from.view),
                           DSS_VIEW_ask(to.view).scale * to.width() / from.width());
}

FocusLayoutManager* FocusLayoutManagerFactory::CreateFocusLayoutManager(CM::SnapshotManager* snapshots, tag_t mainView,
                                                                        tag_t mainLayout, tag_t focusView,
                                                                        tag_t focusLayout) {
    auto* manager = OM_create_object<FocusLayoutManager>();
    manager->InitCreateFocusLayoutManager(snapshots, mainView, mainLayout, focusView, focusLayout);
    return manager;
}

void FocusLayoutManager::InitCreateFocusLayoutManager(CM::SnapshotManager*, tag_t mainView, tag_t mainLayout,
                                                      tag_t focusView, tag_t focusLayout) {
    ModifyObject(mainView, mainLayout, focusView, focusLayout);
}

// Changes only what is remembered: nothing is copied and the callbacks stay as they are.
// OnViewChanged builds its places from these members at each call, so new views count from the
// next change on.
void FocusLayoutManager::ModifyObject(tag_t mainView, tag_t mainLayout, tag_t focusView, tag_t focusLayout) {
    m_mainView = TAG_ask_pointer_of_tag(mainView);
    m_mainLayout = TAG_ask_pointer_of_tag(mainLayout);
    m_focusView = TAG_ask_pointer_of_tag(focusView);
    m_focusLayout = TAG_ask_pointer_of_tag(focusLayout);
}

void FocusLayoutManager::ClearObject() {
    m_mainView = nullptr;
    m_focusView = nullptr;
}

void FocusLayoutManager::SetViewSynchronization(bool on) {
    // Asking for the present state again does nothing, so the focus view is not overwritten by a
    // second copy.
    if (m_synchronized == on) return;
    m_synchronized = on;
    if (!on) return RemoveRegisteredCallBacks();
    copy_view({m_mainView, m_mainLayout}, {m_focusView, m_focusLayout});
    RegisterCallBacks();
}

void FocusLayoutManager::RegisterCallBacks() { m_callbacks = listen_to_views(*this); }

// A copy tells nobody, so a fit is a change like any other.
void FocusLayoutManager::OnViewChanged(tag_t view, bool) {
    const Place main(m_mainView, m_mainLayout), focus(m_focusView, m_focusLayout);
    if (!main.is_worked_in() || !focus.is_worked_in() || !is_display_ready(focus.layout)) return;
    if (view == main.view)
        copy_view(main, focus);
    else if (view == focus.view)
        copy_view(focus, main);
}

// Synchronization stays off afterwards; it is not switched on again here.
void FocusLayoutManager::FixUpOnUndo() {
    RemoveRegisteredCallBacks();  // also where undo has taken back the synchronisation, but not them
    SetViewSynchronization(false);
}

void FocusLayoutManager::cascade_destroy() {
    ClearObject();
    RemoveRegisteredCallBacks();
    TaggedObject::cascade_destroy();
}

}  // namespace QDS::ModlUtilsUI
