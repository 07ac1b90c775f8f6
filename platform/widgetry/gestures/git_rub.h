// What follows the pointer: rubber bands, and the stroke of a drag.
#pragma once
#include "widgetry/selection/sel.h"

struct GIT_rub_data_s {
    int vseq;                    // the view that the pointer is in
    QDS::Math::Point3 position;  // in its device coordinates
};
// Draws the band with viewkit/ogp.h, at each move of the pointer. The last one is erased before.
using GIT_rub_fn_t = void (*)(GIT_rub_data_s* rubber_band, void* client);

// Without a selection, the band waits for the next request for a position, which takes it over.
void GIT_register_rub_callback(QDUI_selection_s* selection, GIT_rub_fn_t callback, void* client);
void GIT_take_future_rub(QDUI_selection_s* selection);

// The crayon draws the way of a drag while it goes on. The stroke stays until it is erased.
inline void GIT_enable_drag_crayon(QDUI_selection_s* selection, bool on) { selection->drag_crayon = on; }
inline void GIT_set_drag_crayon_color(QDUI_selection_s* selection, int colour) { selection->crayon_colour = colour; }
void GIT_erase_drag_crayon();

// For the road of gestures, when the selection has stored one.
void GIT__follow_pointer(const QDUI_selection_s& selection, const QDS::Math::Point3& position_before);
