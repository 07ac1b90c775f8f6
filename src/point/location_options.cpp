// Between a location request and the constructor's options.
#include "qdutilsint/point/location.h"
#include "src/point/common.h"
#include "toolshelf/rtenv.h"
#include "viewkit/dss_view.h"

static UI_POINT_base_method_t ask_point_method(int of_location) {
    static constexpr UI_POINT_base_method_t methods[] = {
        UI_POINT_INFERRED_PT,   UI_POINT_INFERRED_PT, UI_POINT_INFERRED_PT,   UI_POINT_CURSOR_PT,
        UI_POINT_EXISTING_PT,   UI_POINT_END_PT,      UI_POINT_CONTROL_PT,    UI_POINT_INTERSECT_PT,
        UI_POINT_CENTER_PT,     UI_POINT_ANGLE_PT,    UI_POINT_QUADRANT_PT,   UI_POINT_ON_CURVE_PT,
        UI_POINT_ON_SURFACE_PT, UI_POINT_BETWEEN_PT,  UI_POINT_EXPRESSION_PT, UI_POINT_OFFSET_CSYS_PT,
        UI_POINT_PROJECT_PT};
    return of_location >= 0 && of_location < std::ssize(methods) ? methods[of_location] : UI_POINT_INFERRED_PT;
}

static int ask_location_method(UI_POINT_base_method_t method) {
    enum { none, by_coordinates, inferred };  // the others follow in the constructor's order
    if (method == UI_POINT_FIRST_ENABLED_PT) return by_coordinates;
    if (method <= UI_POINT_EXPRESSION_PT) return inferred + static_cast<int>(method);
    return method <= UI_POINT_PROJECT_PT ? none : inferred;
}

void UI_POINT__apply_location_options(const LOCATION_OPTIONS* overrides, const LOCATION_DATA* location,
                                      UI_POINT_options_s* options) {
    const auto asks = [](const char* name, bool on) {
        UI_POINT__trace("loc_options->%s = %d\n", name, on);
        return on;
    };
    options->require_change = overrides->require_change;
    options->no_temp_marker = overrides->no_temp_marker;
    if (asks("overrideBaseMethod", overrides->overrideBaseMethod))
        options->method =
            options->method >= UI_POINT_CONSTRUCTED_PT ? UI_POINT_INFERRED_PT : ask_point_method(location->base_method);
    if (asks("overrideBasePt", overrides->overrideBasePt)) options->point = location->base_point;
    if (asks("overrideOffsetMethod", overrides->overrideOffsetMethod))
        options->offset_method = static_cast<UI_POINT_offset_method_t>(location->offset_method);
    if (asks("overrideOffset", overrides->overrideOffset)) options->offset = location->offset;
    if (asks("overrideAngle", overrides->overrideAngle)) options->angle = location->angle;
}

tag_t UI_POINT__construct_for_location(bool* reset, UI_POINT_options_s* options, int* response) {
    options->from_wrapper = true;
    if (RTENV_ask_env() != RTENV_sketch) options->suppress_temp_display = true;
    return UI_POINT_construct(reset, options, response);
}

void UI_POINT__fill_location_result(const UI_POINT_options_s* options, LOCATION_DATA* location) {
    *location = {
        .point = options->point,
        .base_method = ask_location_method(options->method),
        .offset_method = options->offset_method <= UI_POINT_CURVE_OFFSET ? options->offset_method : UI_POINT_NO_OFFSET,
        .base_point = options->point,
        .offset = options->offset,
        .angle = options->angle,
        .view = options->selection_view ? DSS_VIEW_ask_active_vseq_of_tag(options->selection_view) : 0,
        .selected_object = options->selected_object,
        .second_object = options->second_object};
}
