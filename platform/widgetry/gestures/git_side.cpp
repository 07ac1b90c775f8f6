/*
 * Decides which selection gets a gesture. Side selections enter a shared list when they are made
 * and leave it when they are destroyed. The regular receiver is asked first; if it isn't exclusive
 * for the gesture, the side selections of its dialog may claim it, and otherwise it keeps it.
 */
#include "widgetry/gestures/git_side.h"

#include "widgetry/selection/sel_helper.h"

static auto& side_selections = *new std::vector<const GIT_side_selection*>;

// The whole dialog is stored, because the dialog of the receiver is compared with it by address.
GIT_side_selection::GIT_side_selection(DLG_cb_data_s* dialog, Claim claims)
    : m_dialog(MT_ask_whole_dialog(dialog)), m_claims(std::move(claims)) {
    side_selections.push_back(this);
}

GIT_side_selection::~GIT_side_selection() { std::erase(side_selections, this); }

// Without a helper nothing is exclusive, and never_exclusive overrules the helper. Exclusiveness
// for snaps or drags counts just for such gestures.
static bool is_exclusive(const QDUI_selection_s* selection, const SEL_gesture_s& gesture) {
    const QDS::SEL::ISelectionHelper* helper = selection ? selection->helper : nullptr;
    if (!helper || selection->never_exclusive) return false;
    return helper->IsExclusiveSelection() || (gesture.snap.type && helper->IsExclusiveForSnap()) ||
           (SEL_is_drag_gesture(gesture.code) && helper->IsExclusiveForDrag());
}

SEL_receiver_s GIT_ask_receiver_of(const SEL_gesture_s& gesture) {
    const SEL_receiver_s receiver = SEL_ask_receiver();
    if (is_exclusive(receiver.selection, gesture)) return receiver;
    // The list is in order of construction, so where two claim the same gesture, the older one
    // gets it.
    for (const GIT_side_selection* side : side_selections)
        if (side->m_dialog == receiver.dialog.get() && side->m_claims(gesture))
            return {side->get(), receiver.dialog, side->m_selection};
    return receiver;
}

std::vector<SEL_selected_object_s> GIT_ask_selected_beside() {
    const SEL_receiver_s receiver = SEL_ask_receiver();
    std::vector<SEL_selected_object_s> selected;
    for (const GIT_side_selection* side : side_selections)
        if (side->m_dialog == receiver.dialog.get())
            selected.insert(selected.end(), side->get()->selected.begin(), side->get()->selected.end());
    return selected;
}
