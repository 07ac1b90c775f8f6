// Between the numbered routines' method codes and the point constructor.
#include <algorithm>
#include <array>
#include <span>

#include "modelstore/condemned.h"
#include "modelstore/context.h"
#include "numerix/acom.h"
#include "qdutilsint/legacy/points.h"
#include "qdutilsint/point/location.h"
#include "toolshelf/rtenv.h"
#include "undoledger/undo.h"
#include "widgetry/gestures/gt.h"
#include "widgetry/selection/sel.h"

namespace {
struct Method {
    int code, constructor;  // its numbers here and there; on the way back, the first row counts
};
}  // namespace

static constexpr int inferred = 2;                        // a base method of the constructor
static constexpr int from_callers_point = 16, other = 2;  // codes
static constexpr Method base_methods[] = {
    {0, inferred}, {1, 3},   {4, 4},   {5, 5},   {6, 6},   {7, 7},         {8, 8},  {9, 9},
    {12, 10},      {13, 11}, {14, 12}, {15, 13}, {18, 16}, {17, inferred}, {11, 7}, {from_callers_point, 3}};
static constexpr Method offset_methods[] = {{1, 1}, {3, 2}, {4, 3}, {6, 4}, {7, 5}};
static constexpr int byte_values = 256;

static bool preset(std::span<const Method> methods, int code, int* constructor) {
    const auto found = std::ranges::find(methods, code, &Method::code);
    if (found != methods.end()) *constructor = found->constructor;
    return found != methods.end();
}
static int ask_code(std::span<const Method> methods, int constructor, int otherwise) {
    const auto found = std::ranges::find(methods, constructor, &Method::constructor);
    return found == methods.end() ? otherwise : found->code;
}

static tag_t part_of_offset = NULL_TAG;  // in whose unit and axes the last answer's is

static void apply_method(int word, const double point[3], LOCATION_OPTIONS* options, LOCATION_DATA* location) {
    const int base = word % byte_values, offset = word / byte_values % byte_values;
    options->overrideBaseMethod = preset(base_methods, base, &location->base_method);
    options->overrideBasePt = base == from_callers_point;
    if (options->overrideBasePt) location->base_point = {point[0], point[1], point[2]};
    options->overrideOffsetMethod = options->overrideOffset = preset(offset_methods, offset, &location->offset_method);
    const bool is_of_other_part = part_of_offset && part_of_offset != CONTEXT_ask_work_part();
    if (options->overrideOffset) location->offset = is_of_other_part ? QDS::Math::Vector3() : acom.offset;
}

static void remember(const LOCATION_DATA& location) {
    acom.point_view = location.view;
    acom.point_objects[0] = location.selected_object;
    acom.point_objects[1] = location.second_object;
    acom.point_method = ask_code(base_methods, location.base_method, other);
    if (acom.point_method == other && RTENV_is_under_automation()) acom.point_method = 0;
    acom.offset_method = ask_code(offset_methods, location.offset_method, 0);
    acom.point_angle = location.angle;
    acom.point = location.point;
    acom.offset = location.offset;
    part_of_offset = CONTEXT_ask_work_part();
}

void b4001_trim_cue(C_MSG_PTR* cue) { *cue = C_MSG_make(C_MSG_ask_text(*cue)); }

void b4001_locate(const C_MSG_PTR* cue, int* method, const int* options, int* response, tag_t* entity, double point[3],
                  tag_t* made, bool keep_journalling, GIT_rub_fn_t rubber_band) {
    constexpr int flag_bit = 1 << 0, no_marker_bit = 1 << 2;
    const SEL_pushed_scope scope(SEL_SCOPE_ANY_PART);
    *entity = NULL_TAG;
    acom.point_flag = *options & flag_bit;

    LOCATION_OPTIONS overrides;
    LOC_defaultOptions(&overrides);
    overrides.require_change = *options & B401_point_is_optional;
    overrides.no_temp_marker = *options & no_marker_bit;
    LOCATION_DATA location{.base_method = inferred};
    const bool has_method = *method != 0;
    if (has_method) apply_method(*method, point, &overrides, &location);
    bool reset = !has_method;
    *response = LOC__locate_point(gt251(*cue).title.c_str(), &reset, &overrides, &location, made, keep_journalling,
                                  rubber_band);

    std::fill_n(point, 3, 0.0);
    acom.chain_curve = NULL_TAG;
    if (*response != RESPONSE_OK && *response != RESPONSE_GIVEN) return;
    *entity = location.selected_object;
    std::ranges::copy(std::array{location.point.x, location.point.y, location.point.z}, point);
    if (!has_method) *response = RESPONSE_GIVEN;
    remember(location);
    *method = acom.offset_method * byte_values + acom.point_method;
}

static void specify(const C_MSG_PTR* cue, int* method, const int* options, int* response, tag_t* entity,
                    double point[3], GIT_rub_fn_t rubber_band) {
    UNDO_change asking("Specify Point", UNDO_hidden);  // the point on the way to the answer is no change of the part
    tag_t made = NULL_TAG;
    b4001_locate(cue, method, options, response, entity, point, &made, false, rubber_band);
    if (made && !RM_ask_condemned_state(made)) asking.keep();
}

void b4001(const C_MSG_PTR* cue, int* method, const int* options, int* response, tag_t* entity, double point[3]) {
    specify(cue, method, options, response, entity, point, nullptr);
}
void b401(const C_MSG_PTR* cue, int* method, const int* options, int* response, double point[3]) {
    b401_rubberband(cue, method, options, response, point, nullptr);
}
void b401_rubberband(const C_MSG_PTR* cue, int* method, const int* options, int* response, double point[3],
                     GIT_rub_fn_t rubber_band) {
    tag_t entity;
    specify(cue, method, options, response, &entity, point, rubber_band);
}
