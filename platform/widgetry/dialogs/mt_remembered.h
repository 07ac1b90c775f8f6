// What a dialog offers again the next time: the value that was last accepted, by OK or Apply. Cancel and Back take the
// user's back. A response of the caller's own leaves it for the dialog that follows in the same command.
//
//   static MT_remembered<bool> makes_points;
//   … {MT_TOGGLE, "Create Points", &makes_points.value, makes_points.note()} …
#pragma once
#include "widgetry/dialogs/mt_item.h"

// A reason that only those callbacks hear which name it, at Apply and at the dialog's end. The result: 1 is accepted.
constexpr int MT_SETTLED = 1001;

template <class T> struct MT_remembered {
    T value{}, accepted = value;

    void settle(bool is_accepted) {
        if (is_accepted)
            accepted = value;
        else
            value = accepted;
    }
    MT_on note() {  // for the item
        return {MT_SETTLED, [this](auto*, QDUI_value_cb_s* told) { settle(told->result); }};
    }
    operator const T&() const { return value; }
};
