#include "qdutilsint/features/modelling_utilities.h"

#include "defaultset/defaults.h"
#include "featureops/browse.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/selection/sel.h"

// ---- Bodies that go with the picked ones ----
static std::vector<tag_t> ask_bodies_to_remove(const SEL_list_s& objects) {
    std::vector<tag_t> bodies;
    for (const SEL_selected_object_s& object : objects)
        if (object.type == RM_solid && object.subtype == RM_body) bodies.push_back(object.tag);
    return BREF_ask_bodies_to_remove_parms(bodies);
}

void UI_MODL_UTIL_handle_selection_of_bodies(QDUI_selection_s* selection, int gesture) {
    if (gesture == SEL_OVER_OBJECT || gesture == SEL_OVER_SELECTED) {
        const std::vector<tag_t> bodies = ask_bodies_to_remove({selection->gesture.object});
        const auto light = [bodies](bool on) {
            for (const tag_t body : bodies) DSS_HILT_set_superhighlight(body, on);
        };
        light(true);
        selection->unprehighlight_cb = [light] { light(false); };
    } else if (SEL_is_select_gesture(gesture)) {
        for (const tag_t body : ask_bodies_to_remove(selection->picked))
            if (SEL_add_tag_to_list(&selection->selected, body)) DSS_HILT_highlight_object(body);
    } else if (SEL_is_deselect_gesture(gesture)) {
        for (const tag_t body : ask_bodies_to_remove(selection->deselected))
            if (selection->selected.remove(body)) DSS_HILT_unhighlight_object(body);
    }
}

int UI_MODL_ask_model_preview_color() {
    static const int colour = [] {
        int value = 0;
        cdUIgetDefault("Model_PreviewColor", CD_colour, 0, &value);
        return value;
    }();
    return colour;
}
