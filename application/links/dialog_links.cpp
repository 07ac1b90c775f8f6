#include "application/links/dialog_links.h"

#include <utility>

#include "application/start.h"
#include "corebase/error.h"
#include "modelstore/collector.h"
#include "modelstore/update.h"
#include "qdutilsint/links/interpart_selection.h"
#include "qdutilsint/links/link_manager.h"
#include "widgetry/sel_scope.h"
#include "widgetry/uifw.h"

using namespace QDS::UI::Comp;

static DialogLinks* current = nullptr;

DialogLinks::DialogLinks() : m_outer(std::exchange(current, this)) {
    QDS::SetLinkManagerCallback([](QDS::UICOMP*, LinkSelectionManager** found) {
        if (!current) return;
        *found = TAG_ask<LinkSelectionManager>(current->m_manager);
        if (!*found) *found = LinkSelectionManagerFactory::CreateLinkSelectionManager();
        current->m_manager = (*found)->tag();
    });
}

DialogLinks::~DialogLinks() {
    current = m_outer;
    auto* manager = TAG_ask<LinkSelectionManager>(m_manager);
    if (!manager) return;
    JAM_log_failure(UPDATE_do_delete_no_update());  // what was given up is no user of a link
    const tag_t holder =
        EXTRACT_ask_link(m_result) ? QDS::SC_create_collector(CONTEXT_ask_work_part(), {m_result}) : NULL_TAG;
    OM_delete_object(manager);
    OM_delete_object(TAG_ask_pointer_of_tag(holder));
}

static bool replace_by_copy(QDUI_selection_s& selection, tag_t& object) {
    if (!InterpartSOUtilities::IsInterpartTag(&selection, object) || !EXTRACT_ask_kind_for(object)) return true;
    object = InterpartSOUtilities::DoInterPartCopy(&selection, nullptr, object, true, false);
    return object;
}

bool DialogLinks::link_gesture(QDUI_selection_s& selection) {
    if (!current) return true;
    SEL_gesture_s gesture = selection.gesture;  // the user may be asked meanwhile
    if (gesture.code == SEL_SELECTED) {
        if (!replace_by_copy(selection, gesture.object.tag)) return false;
        SEL_ask_entity_type_and_subtype(gesture.object.tag, &gesture.object.type, &gesture.object.subtype);
    } else if (gesture.code == SEL_SNAPPED_POSITION || gesture.code == SEL_SNAPPED_DRAG_END) {
        INFER_PT_data_s& snap = gesture.snap;
        for (tag_t& object : snap.objects)
            if (!replace_by_copy(selection, object)) return false;
        // A copy in another unit has other parameters.
        if (!std::ranges::equal(snap.objects, selection.gesture.snap.objects))
            if (const auto again = INFER_PT_snap(static_cast<INFER_PT_type_e>(snap.type), snap.objects[0], snap.point,
                                                 snap.objects[1])) {
                snap.u = again->u;
                snap.v = again->v;
            }
    }
    selection.gesture = gesture;
    return true;
}

void DialogLinks::link_gestures(QDUI_selection_s& selection) {
    selection.callback = [next = selection.callback](DLG_cb_data_s* dialog, QDUI_DIALOG_PICK_CB_s* pick) {
        bool counts = !SEL__ask_associative_interpart_toggle();
        if (const int error = counts ? 0 : ERROR_catch("dialog_links", [&] {
                counts = link_gesture(*pick->selection);
                return 0;
            }))
            UIFW_show_message(ERROR_decode(error));
        return counts ? next(dialog, pick) : 0;
    };
}

static const SessionStep step{
    {.name = "links on the way", .start = [] { SEL_set_associative_interpart_toggle(true); }}};
