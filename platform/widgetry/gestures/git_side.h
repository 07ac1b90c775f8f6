// A selection beside those of a dialog: it takes the gestures that it claims, and leaves them the others. So handles
// can be dragged whatever the dialog asks for.
#pragma once
#include "widgetry/selection/sel.h"

class GIT_side_selection {
public:
    using Claim = std::function<bool(const SEL_gesture_s&)>;
    GIT_side_selection(DLG_cb_data_s* dialog, Claim claims);  // while that dialog has the turn
    GIT_side_selection(const GIT_side_selection&) = delete;
    ~GIT_side_selection();

    QDUI_selection_s* get() const { return m_selection.get(); }

private:
    friend SEL_receiver_s GIT_ask_receiver_of(const SEL_gesture_s& gesture);
    friend std::vector<SEL_selected_object_s> GIT_ask_selected_beside();

    DLG_cb_data_s* const m_dialog;
    const Claim m_claims;
    const std::shared_ptr<QDUI_selection_s> m_selection = std::make_shared<QDUI_selection_s>();
};

SEL_receiver_s GIT_ask_receiver_of(const SEL_gesture_s& gesture);  // SEL_ask_receiver, unless one of these claims it
std::vector<SEL_selected_object_s> GIT_ask_selected_beside();      // by those of the dialog that has the turn
