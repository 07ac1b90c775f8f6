// Between a location request and the constructor's options.
#include "qdutilsint/point/location.h"
#include "src/point/common.h"
#include "src/point/methods.h"
#include "toolshelf/rtenv.h"
#include "viewkit/dss_view.h"

// Translates a location request into the constructor's options and the finished options back into
// a location. Applying the request changes an option just where its override flag is set, apart
// from two plain switches that are copied each time. UI_POINT__construct_for_location then runs
// the constructor on these options, and UI_POINT__fill_location_result reads what it left in them.
// The same options object must therefore go through all the steps in that order.
void UI_POINT__apply_location_options(const LOCATION_OPTIONS* overrides, const LOCATION_DATA* location,
                                      UI_POINT_options_s* options) {
    const auto asks = [](const char* name, bool on) {
        UI_POINT__trace("loc_options->%s = %d\n", name, on);
        return on;
    };
    options->require_change = overrides->require_change;
    options->no_temp_marker = overrides->no_temp_marker;
    if (asks("overrideBaseMethod", overrides->overrideBaseMethod))
        options->method = options->method == UI_POINT_CONSTRUCTED_PT || options->method == UI_POINT_FIRST_ENABLED_PT
                              ? UI_POINT_INFERRED_PT
                              : UI_POINT__find_method_asked_as(location->base_method);
    // Each member of location is read under its own flag, so the caller needs to fill in just
    // those it overrides.
    if (asks("overrideBasePt", overrides->overrideBasePt)) options->point = location->base_point;
    if (asks("overrideOffsetMethod", overrides->overrideOffsetMethod))
        options->offset_method = static_cast<UI_POINT_offset_method_t>(location->offset_method);
    if (asks("overrideOffset", overrides->overrideOffset)) options->offset = location->offset;
    if (asks("overrideAngle", overrides->overrideAngle)) options->angle = location->angle;
}

tag_t UI_POINT__construct_for_location(bool* reset, UI_POINT_options_s* options, int* response) {
    options->from_wrapper = true;
    // A sketch keeps the setting that the options came with.
    if (RTENV_ask_env() != RTENV_sketch) options->suppress_temp_display = true;
    return UI_POINT_construct(reset, options, response);
}

// Replaces the whole location, so nothing from the request remains in it. An offset method beyond
// UI_POINT_CURVE_OFFSET is reported as no offset, and the view is 0 when no selection view is
// known.
void UI_POINT__fill_location_result(const UI_POINT_options_s* options, LOCATION_DATA* location) {
    *location = {
        .point = options->point,
        .base_method = UI_POINT__describe_method(options->method).answered,
        .offset_method = options->offset_method <= UI_POINT_CURVE_OFFSET ? options->offset_method : UI_POINT_NO_OFFSET,
        .base_point = options->point,
        .offset = options->offset,
        .angle = options->angle,
        .view = options->selection_view ? DSS_VIEW_ask_active_vseq_of_tag(options->selection_view) : 0,
        .selected_object = options->selected_object,
        .second_object = options->second_object};
}
