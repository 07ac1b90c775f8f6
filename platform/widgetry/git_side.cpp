#include "widgetry/git_side.h"

static auto& side_selections = *new std::vector<const GIT_side_selection*>;

GIT_side_selection::GIT_side_selection(DLG_cb_data_s* dialog, Claim claims)
    : m_dialog(MT_ask_whole_dialog(dialog)), m_claims(std::move(claims)) {
    side_selections.push_back(this);
}

GIT_side_selection::~GIT_side_selection() { std::erase(side_selections, this); }

SEL_receiver_s GIT_ask_receiver_of(const SEL_gesture_s& gesture) {
    const SEL_receiver_s receiver = SEL_ask_receiver();
    for (const GIT_side_selection* side : side_selections)
        if (side->m_dialog == receiver.dialog.get() && side->m_claims(gesture))
            return {side->get(), receiver.dialog, side->m_selection};
    return receiver;
}
