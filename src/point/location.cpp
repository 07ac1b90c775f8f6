// A location from the user, through the constructor's dialog. Each request starts where the last has ended.
#include "qdutilsint/point/location.h"

#include "corebase/raise_if.h"
#include "modelstore/condemned.h"
#include "modelstore/update.h"
#include "numerix/wcs.h"
#include "src/point/create.h"
#include "widgetry/dialogs/cue.h"

namespace {
// Kept between requests for the whole session. The null part makes the first request in a work
// part start afresh.
struct Remembered {
    tag_t part = NULL_TAG;  // it holds for this work part only
    QDS::Math::Point3 point{};
    QDS::Math::Vector3 offset{};  // which the point has
    std::array<double, 3> offset_values{};
    UI_POINT_reference_t reference = UI_POINT_IN_WORK_PART;
};
}  // namespace
static Remembered last;

static void start_at_last(UI_POINT_options_s* options) {
    // In another work part the old coordinates mean nothing, so the request starts at the WCS
    // origin, without offset and with the options' default reference.
    if (last.part != CONTEXT_ask_work_part())
        last = {CONTEXT_ask_work_part(), POINT__in_work_part(wcs.origin), {}, {}, options->coord_reference};
    options->coord_reference = last.reference;
    options->point = last.point;
    std::ranges::copy(last.offset_values, options->offset_values);
}

// Options are layered in a fixed order: defaults, the remembered location, the caller's overrides,
// then the settings that no override may change. The overrides must come before the offset is
// worked out, because they can set the offset method.
response_e LOC__locate_point(const char* prompt, bool* reset, LOCATION_OPTIONS* overrides, LOCATION_DATA* location,
                             tag_t* point, bool keep_journalling, GIT_rub_fn_t rubber_band) {
    const SEL_pushed_scope scope(SEL_SCOPE_ANY_PART);
    UI_POINT_options_s options;
    UI_POINT_init_options(&options);
    options.keep_journalling = keep_journalling;
    start_at_last(&options);
    options.prompt = MT_cut_cue(prompt ? prompt : "");
    if (overrides) UI_POINT__apply_location_options(overrides, location, &options);
    const bool has_offset = overrides && overrides->overrideOffset;
    if (options.offset_method && !has_offset) options.offset = last.offset;
    // The remembered point includes its offset: with last.point (10, 0, 0) and last.offset (2, 0,
    // 0) the base is (8, 0, 0), and adding the offset gives 10 again.
    if (options.offset_method && !(overrides && overrides->overrideBasePt))
        options.point = last.point - last.offset;  // which is put on it again
    if (has_offset && options.offset_method >= UI_POINT_VECTOR_OFFSET)
        options.offset_method = UI_POINT_RECTANGULAR_OFFSET;  // the vector or the curve that gave it is gone
    options.point_type = UI_POINT_NON_ASSOCIATIVE;
    options.creator_flag_a = false;
    options.creator_flag_c = true;
    options.rubber_cb = rubber_band;

    // Counts as cancelled unless the constructor reports something else.
    int result = MT_CANCEL;
    *point = UI_POINT__construct_for_location(reset, &options, &result);
    if (result == MT_BACK) return RESPONSE_BACK;
    if (result != MT_OK) {
        if (result != MT_CANCEL) ERROR_lprintf("Unprocessed response value from UI_POINT_dialog = %d\n", result);
        return RESPONSE_CANCEL;
    }
    // Accepted without a location: neither *location nor the remembered one is changed.
    if (options.response == UI_POINT_CONTINUE) return RESPONSE_OK;
    UI_POINT__fill_location_result(&options, location);
    // Reached just for a given location, so going back or cancelling keeps the previous starting
    // point.
    last = {last.part, options.point, options.offset, std::to_array(options.offset_values), options.coord_reference};
    return RESPONSE_GIVEN;
}

response_e LOC_location(char* prompt, bool* reset, LOCATION_OPTIONS* options, LOCATION_DATA* location) {
    tag_t point = NULL_TAG;
    const response_e response = LOC__locate_point(prompt, reset, options, location, &point, false, nullptr);
    // This caller gets coordinates and no tag, so a condemned point would be left behind. It is
    // deleted whatever the response was.
    if (point && RM_ask_condemned_state(point)) {
        UPDATE_log_entity_to_delete(point);
        ERROR_raise_if(UPDATE_do_delete_no_update());
    }
    return response;
}
