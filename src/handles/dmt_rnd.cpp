/*
 * Rounds a dragged value to a step that suits the view: one or five times a power of ten.
 * DMT_RND_round_value takes a length measured in the view, stretches it by how much the drag
 * direction is foreshortened and by the scales in the client's record, and has get_precision turn
 * the result into a step. The value then goes to the nearest multiple of that step, along with the
 * number of decimals needed to show it. Besides the record, the result depends on two globals: the
 * axes in wcs and the decimal places in acom.
 */
#include "qdutilsint/handles/dmt_rnd.h"

#include <algorithm>
#include <cmath>

#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "modelstore/part_unit.h"
#include "numerix/acom.h"
#include "numerix/wcs.h"
#include "viewkit/dss_view.h"

using QDS::Math::Point3, QDS::Math::Vector3;

static constexpr const char *source = "dmt_rnd", *debug_flag = "DMT_RND";
static constexpr double tolerance = 1e-10;

static const RDEBUG_token traces{debug_flag, "Handles"};
template <class... Values> static void trace(const char* format, Values... values) {
    if (traces.is_on()) ERROR_lprintf(format, values...);
}
static bool is_given(const DMT_RND_data_s* round_data) { return ERROR_check(round_data, source, "round_data != NULL"); }
static bool is_arbitrary(int type) { return type == DMT_RND_VEC_ARBITRARY_ABS_DP || type == DMT_RND_VEC_ARBITRARY_WCS; }

// ---- The record ----
DMT_RND_data_s* DMT_RND_create_data() {
    RDEBUG_register_token(debug_flag);
    return new DMT_RND_data_s;
}
void DMT_RND_free_data(DMT_RND_data_s* round_data) { delete round_data; }

void DMT_RND_set_scale(DMT_RND_data_s* round_data, double scale) {
    if (is_given(round_data)) round_data->scale = scale;
}
// The points matter only for the arbitrary types and may be null for the others. A null point that
// is needed is reported, and the record keeps its former one.
void DMT_RND_set_vector(DMT_RND_data_s* round_data, int vector_type, const Point3* p1, const Point3* p2) {
    if (!is_given(round_data)) return;
    round_data->vector_type = vector_type;
    if (!is_arbitrary(vector_type)) return;
    if (ERROR_check(p1, source, "p1 != NULL")) round_data->p1 = *p1;
    if (ERROR_check(p2, source, "p2 != NULL")) round_data->p2 = *p2;
}

// ---- The step ----
static double get_vsri(tag_t view) {
    constexpr double inches = 1.5 / PART_inch;
    const double length = DSS_ask_length_in_view(DSS_VIEW_ask_active_vseq_of_tag(view), inches);
    trace("get_vsri: view %u  vsri: %g\n", view, length);
    return length;
}

// How much longer the vector is than it looks.
static double get_vector_ratio(const DMT_RND_data_s& round_data, tag_t view) {
    // Only lengths are compared below, so it does not matter which way the vector points.
    const Vector3 arbitrary = round_data.p1 - round_data.p2, right = DSS_VIEW_ask_3x3(view).x;
    const struct {
        const char* name;
        Vector3 vector;
    } kinds[] = {{"Vector Type UNKNOWN!!!", right},
                 {"WCS_X", wcs.axes.x},
                 {"WCS_Y", wcs.axes.y},
                 {"WCS_Z", wcs.axes.z},
                 {"ABS_DP_X", {1, 0, 0}},
                 {"ABS_DP_Y", {0, 1, 0}},
                 {"ABS_DP_Z", {0, 0, 1}},
                 {"VIEW_X", right},
                 {"VIEW_Y", DSS_VIEW_ask_3x3(view).y},
                 {"ARBITRARY_ABS_DP", arbitrary},
                 {"ARBITRARY_WCS", arbitrary * wcs.axes}};
    const int type = round_data.vector_type;
    // The type is an index into the table, so the rows must keep the order of the vector types.
    // Zero and types outside it take the first row, the view's own right, which is not
    // foreshortened.
    const auto& [name, vector] = kinds[type > 0 && type < std::ssize(kinds) ? type : 0];
    // In view axes, x and y lie in the screen and z is depth. A vector of length 10 that looks 5
    // long gives a ratio of 2, and so a step twice as large.
    const Vector3 in_view = DSS_VIEW_ask_3x3(view) * vector;
    const double length = VEC3_mag(vector), seen = std::hypot(in_view.x, in_view.y), tiny = length / 1000;
    // A vector pointing almost straight at the viewer would give an enormous step. Below about a
    // thousandth of its length it counts as not foreshortened, which also avoids dividing by zero.
    const double ratio = length <= tolerance || seen <= 0 || seen < tiny - tolerance ? 1 : length / seen;
    trace("get_vector_ratio: %s  vec_mag: %g  seen: %g  ratio: %g\n", name, length, seen, ratio);
    return ratio;
}

namespace {
struct Step {
    int exponent = 0;  // of ten
    bool by_five = false;
};
}  // namespace

// Brings the increment to between 1 and 10 and counts the tens. 0.03 becomes 3 with exponent -2,
// so the step is 0.05; 0.08 becomes 8 and moves up to 0.1; 20 becomes 2 and gives 10. The
// increment must be positive and finite, or the loops would not end.
static Step get_precision(double increment) {
    if (std::abs(increment - 1) <= tolerance) return {};
    Step step;
    for (; increment < 1; --step.exponent) increment *= 10;
    for (; increment >= 10; ++step.exponent) increment /= 10;
    constexpr int nearer_five = 3, nearer_ten = 7;
    const long digit = std::lround(increment);
    if (digit >= nearer_ten) ++step.exponent;
    step.by_five = digit >= nearer_five && digit < nearer_ten;
    // No step is finer than the decimals shown: with 3 decimal places, an exponent of -5 becomes
    // -3 and the step 0.001, without the five.
    if (step.exponent < 0 && -step.exponent > acom.decimal_places) step = {-acom.decimal_places, false};
    trace("get_precision: ival: %ld  prc: %d\n", digit, step.exponent);
    return step;
}

double DMT_RND_round_value(const DMT_RND_data_s* round_data, tag_t view, double value, int* precision) {
    *precision = 0;
    if (!is_given(round_data)) return value;
    const double vsri = get_vsri(view), ratio = get_vector_ratio(*round_data, view);
    const double increment = ratio * vsri * round_data->scale * round_data->factor;
    // Written as a negation so that NaN is caught too. The value then goes back unrounded, with
    // precision 0.
    if (!(increment > 0) || !std::isfinite(increment)) return value;

    const auto [exponent, by_five] = get_precision(increment);
    trace("DMT_RND_round_value: round_data (%p)  vsri: %g  vector_scale: %g  inc: %g  prc: %d  rt5: %s\n",
          static_cast<const void*>(round_data), vsri, ratio, increment, exponent, by_five ? "YES" : "NO");
    *precision = std::max(-exponent, 0);

    // Tenths are made by dividing, so that three of them are 0.3.
    const double up = std::pow(10, std::max(exponent, 0)), down = std::pow(10, *precision), digit = by_five ? 5 : 1;
    // With a step of 0.5, 12.34 is 123.4 / 5 = 24.68, so 25 steps, and 25 * 5 / 10 is 12.5. With a
    // step of 50, 1234 also gives 25 steps, and so 1250.
    const double steps = std::round(value * down / (up * digit));
    // Zero steps take the way below, so that a small negative value gives 0 and not -0.
    if (steps != 0) return steps * digit * up / down;
    trace("aval %g < (rinc %g * 0.5): returning 0.0\n", std::abs(value), digit * up / down);
    return 0;
}
