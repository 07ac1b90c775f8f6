// The bracket in the graphics window, and a selection that notes what reaches it.
#pragma once
#include "tests/support/bracket.h"
#include "tests/support/point_at.h"
#include "tests/support/script.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/gestures/git.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/windows/uipos.h"

// What the user is told: the answer, or the refusal.
inline std::string say(const std::string& line) {
    // Drops answers left by earlier commands, so that the result belongs to this line alone.
    UI_take_answers();
    try {
        UI_do(line);
    } catch (const UI_refused& refused) { return std::string("Refused: ") + refused.what(); }
    return UI_take_answers();
}

class Gestures : public Bracket {
protected:
    Gestures() {
        // The lambda holds this, so the destructor has to take the selection off before the
        // fixture is gone. selection is a member with an initialiser and is therefore set before
        // this body runs.
        selection->callback = [this](auto*, QDUI_DIALOG_PICK_CB_s* pick) { heard.push_back(pick->selection->gesture); };
    }
    ~Gestures() override { SEL_pop_current_selection(selection); }

    // Empties heard, so that a later call tells of newer gestures only.
    std::vector<int> take_codes() {
        std::vector<int> codes;
        for (const SEL_gesture_s& gesture : std::exchange(heard, {})) codes.push_back(gesture.code);
        return codes;
    }
    std::vector<tag_t> selected() const { return SEL_ask_tags_in_list(&selection->selected); }
    // Needs a gesture: heard must not be empty.
    QDS::Math::Point3 last_place() const { return UIPOS_in_view(heard.back().position, heard.back().vseq); }

    QDUI_selection_s* const selection = SEL_push_current_selection();
    std::vector<SEL_gesture_s> heard;
};
