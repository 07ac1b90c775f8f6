/*
 * Keeps two drawings in step with the pointer: a rubber band, which is erased and drawn anew, and
 * a crayon stroke, which grows by a piece with each drag move. A band registered without a
 * selection waits in one shared place until a selection takes it over.
 */
#include "widgetry/gestures/git_rub.h"

#include <utility>

#include "viewkit/dss_temp.h"
#include "viewkit/ogp.h"
#include "widgetry/windows/uipos.h"

static auto& future_band = *new std::function<void(GIT_rub_data_s*)>;

void GIT_register_rub_callback(QDUI_selection_s* selection, GIT_rub_fn_t callback, void* client) {
    auto& band = selection ? selection->rubber_band : future_band;
    band = nullptr;
    if (callback) band = [=](GIT_rub_data_s* data) { callback(data, client); };
}
void GIT_take_future_rub(QDUI_selection_s* selection) {
    // The exchange empties the waiting place, so a band serves one request. With none waiting, the
    // selection keeps its own.
    if (future_band) selection->rubber_band = std::exchange(future_band, nullptr);
}

static int ask_crayon_label() {
    static const int label = DSS_TEMP_new_label();
    return label;
}
void GIT_erase_drag_crayon() { DSS_TEMP_delete_by_label(ask_crayon_label()); }

void GIT__follow_pointer(const QDUI_selection_s& selection, const QDS::Math::Point3& position_before) {
    const SEL_gesture_s& now = selection.gesture;
    // The band is copied, since its callback may register another. Erasing comes before the test
    // of the code, so a click removes the band without drawing a new one.
    if (const auto band = selection.rubber_band) {
        OGP_erase();
        GIT_rub_data_s data{now.vseq, now.position};
        if (now.code == SEL_MOTION || now.code == SEL_SNAPPED_MOTION) band(&data);
    }
    if (selection.drag_crayon && (now.code == SEL_DRAG_MOVE || now.code == SEL_SNAPPED_DRAG_MOVE)) {
        const DSS_TEMP_label label(ask_crayon_label());
        DSS_TEMP_display_polyline({UIPOS_in_view(position_before, now.vseq), UIPOS_in_view(now.position, now.vseq)},
                                  {.colour = selection.crayon_colour});
    }
}
