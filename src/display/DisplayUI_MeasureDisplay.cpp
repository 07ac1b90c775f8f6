#include "qdutilsint/display/DisplayUI_MeasureDisplay.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/text.h"
#include "modelstore/color.h"
#include "modelstore/part_unit.h"
#include "modelstore/unit.h"
#include "numerix/angles.h"
#include "undoledger/undo.h"
#include "viewkit/dss_prim.h"
#include "viewkit/dss_view.h"

using QDS::Math::Point3;
using QDS::Math::Vector3;

namespace QDS::DisplayUI {

static const char source[] = "DisplayUI_MeasureDisplay";
constexpr double tolerance = 1e-10, right_angle_tolerance = 1.75e-5;
constexpr double gap_inches = 1 / PART_inch, ruler_tic_inches = 3 / PART_inch, protractor_tic_inches = 2 / PART_inch;
enum { thin = 2 };

// ---- Settings ----
static MeasureDisplay::Settings_s stored[2];  // of lengths and all else, of angles

static MeasureDisplay::Settings_s& stored_for(MeasureDisplay::MeasurementType_e type) {
    return stored[type == MeasureDisplay::Angle];
}

static void EnsureWritePrivilege() {
    constexpr int not_in_debug_mode = 925054;
    static const bool allowed = System::EnvironmentVariable("QDII_DISPLAY_DEBUG").IsEnabled();
    if (!allowed)
        ERROR_raise(not_in_debug_mode, source, __LINE__,
                    "Ruler/protractor settings can only be changed in the debug mode");
}

void MeasureDisplay::GetDisplaySettings(const MeasurementType_e& type, Settings_s& settings) {
    settings = stored_for(type);
}
void MeasureDisplay::SetDisplaySettings(const MeasurementType_e& type, const Settings_s& settings) {
    EnsureWritePrivilege();
    UNDO_save_bytes(&stored_for(type), sizeof(Settings_s));
    stored_for(type) = settings;
}
void MeasureDisplay::ResetDisplaySettings() {
    EnsureWritePrivilege();
    UNDO_save_bytes(stored, sizeof stored);
    std::ranges::fill(stored, Settings_s());
}

// ---- What both instruments are made of ----
static int colour_of(const double rgb[3]) { return UICO_ask_closest_color(0, rgb, 1); }
static DSS_style_s body_style(const MeasureDisplay::Settings_s& settings) {
    return {.colour = colour_of(settings.body_colour)};
}

// Whether it writes exactly one real number, in a width and with decimals below a hundred.
static bool is_label_format(std::string_view format) {
    const auto skip = [&](const char* letters, std::size_t most) {
        const std::size_t count = std::min({format.find_first_not_of(letters), format.size(), most});
        format.remove_prefix(count);
        return count > 0;
    };
    int numbers = 0;
    for (std::size_t at; (at = format.find('%')) != format.npos;) {
        format.remove_prefix(at + 1);
        if (skip("%", 1)) continue;
        skip("-+ #0", format.npos);
        skip("0123456789", 2);
        if (skip(".", 1)) skip("0123456789", 2);
        skip("l", 1);
        if (!skip("eEfFgG", 1)) return false;
        ++numbers;
    }
    return numbers == 1;
}

static std::string label_text(const char* format, double value) {
    return UString::format(format && is_label_format(format) ? format : "%3.2f", value).to_locale();
}

static void check_axes(const Vector3& a, const Vector3& b, const char* first, const char* second, const char* both) {
    ERROR_check(std::abs(VEC3_mag(a) - 1) <= tolerance, source, first);
    ERROR_check(std::abs(VEC3_mag(b) - 1) <= tolerance, source, second);
    ERROR_check(VEC3_is_perpendicular(a, b, right_angle_tolerance), source, both);
}

namespace {
// Where a tic begins, and its whole length and direction. Minor ones are half as long.
struct Tic {
    Point3 from;
    Vector3 whole;
};
}  // namespace
// The major ones come first, so that nothing covers their labels.
template <class Place, class Label>
static void draw_tics(int count, int major_interval, const MeasureDisplay::Settings_s& settings, Place place,
                      Label draw_label) {
    const auto is_major = [&](int i) { return major_interval > 0 && i % major_interval == 0; };
    DSS_style_s style{.colour = colour_of(settings.tic_colour)};
    for (int i = 0; i < count; ++i) {
        if (!is_major(i)) continue;
        const Tic tic = place(i);
        DSS_PRIM_draw_line(tic.from, tic.from + tic.whole, style);
        draw_label(i, tic, style);
    }
    style.width = thin;
    for (int i = 0; i < count; ++i)
        if (const Tic tic = place(i); !is_major(i)) DSS_PRIM_draw_line(tic.from, tic.from + 0.5 * tic.whole, style);
}

// ---- Ruler ----
void MeasureDisplay::DrawRuler(double length, const RulerDrawOptions_s& options, const Settings_s& settings,
                               const Point3& origin, const Vector3& direction, const Vector3& upVector,
                               unsigned displayUnitTag, unsigned targetUnitTag, unsigned view) {
    if (VEC3_mag(direction) <= tolerance || length < tolerance) return;
    check_axes(direction, upVector, "((fabs ((VEC3_mag( &direction )) - (1.0)) <= ((1.0e-10))))",
               "((fabs ((VEC3_mag( &upVector )) - (1.0)) <= ((1.0e-10))))",
               "VEC3_is_perpendicular( &direction, &upVector, 1.75E-05 )");
    ERROR_check(displayUnitTag, source, "displayUnitTag != ((tag_t)0)");
    ERROR_check(targetUnitTag, source, "targetUnitTag != ((tag_t)0)");
    const int vseq = DSS_VIEW_ask_active_vseq_of_tag(view);
    ERROR_check(vseq > 0, source, "vseq > 0");

    const double slope = VEC3_dot(upVector, DSS_VIEW_ask_3x3(view).y);
    const Vector3 up = slope < -tolerance ? -upVector : upVector;
    const double gap = DSS_ask_length_in_view(vseq, gap_inches), tic = DSS_ask_length_in_view(vseq, ruler_tic_inches);
    const double text = DSS_ask_length_in_view(vseq, options.text_height);

    DSS_style_s style = body_style(settings);
    DSS_PRIM_draw_line(origin, origin + length * direction, style);
    const double height = 2 * gap + tic + (options.labels ? text + 2 * gap : 0);
    style.width = thin;
    style.translucency = settings.translucency;
    DSS_PRIM_draw_fixed_size_plane(origin, length * direction, -height * up, style);

    const double spacing = options.spacing > tolerance ? std::min(options.spacing, length) : length;
    const double label_step = UNIT_convert_value(displayUnitTag, targetUnitTag, spacing);
    const auto place = [&](int i) { return Tic{origin + i * spacing * direction - gap * up, -tic * up}; };
    const auto draw_label = [&](int i, const Tic& at, const DSS_style_s& label_style) {
        if (!options.labels) return;
        Display::Text::DrawText(
            label_text(options.label_format, i * label_step),
            {at.from + at.whole - gap * up, options.text_height, std::abs(slope) > tolerance ? 4 : 10}, label_style);
    };
    const int count = 1 + static_cast<int>((length + tolerance) / spacing);
    draw_tics(count, options.major_interval, settings, place, draw_label);
}

// ---- Protractor ----
void MeasureDisplay::DrawProtractor(double radius, const ProtractorDrawOptions_s& options, const Settings_s& settings,
                                    const Point3& centre, const Vector3& start, const Vector3& end, unsigned view) {
    Vector3 z = VEC3_cross(start, end);
    if (!VEC3_unitize(z)) {
        const Math::Matrix3& axes = DSS_VIEW_ask_3x3(view);
        z = VEC3_is_parallel(start, axes.z, tolerance) ? axes.x : axes.z;
    }
    Vector3 y = VEC3_cross(z, start);
    if (!VEC3_unitize(y)) {
        if (ERROR_ask_checking_level() > 0) ERROR_lprintf("Degenerate Y axis for measurement protractor \n");
        return;
    }
    DrawProtractor(0, VEC3_angle_between(start, end, z), radius, options, settings, centre, start, y, view);
}

static double below_full_turn(double angle) {
    constexpr double turn = 2 * std::numbers::pi;
    return angle > turn ? std::fmod(angle, turn) : angle;
}

void MeasureDisplay::DrawProtractor(double startAngle, double sweep, double radius,
                                    const ProtractorDrawOptions_s& options, const Settings_s& settings,
                                    const Point3& centre, const Vector3& xAxis, const Vector3& yAxis, unsigned view) {
    check_axes(xAxis, yAxis, "((fabs ((VEC3_mag( &xAxis )) - (1.0)) <= ((1.0e-10))))",
               "((fabs ((VEC3_mag( &yAxis )) - (1.0)) <= ((1.0e-10))))",
               "VEC3_is_perpendicular( &xAxis, &yAxis, 1.75E-05 )");
    const int vseq = DSS_VIEW_ask_active_vseq_of_tag(view);
    ERROR_check(vseq > 0, source, "vseq > 0");
    sweep = std::max(sweep, 0.0);

    double character = 0, line = 0;
    DSS_PRIM_ask_char_width_and_line_spacing(options.text_height, &character, &line);
    const double text = DSS_ask_length_in_view(vseq, 3 * character);
    const double gap = DSS_ask_length_in_view(vseq, gap_inches);
    const double tic = DSS_ask_length_in_view(vseq, protractor_tic_inches);

    const DSS_style_s body = body_style(settings);
    const DSS_arc_s rim{centre, xAxis, yAxis, radius, startAngle, startAngle + sweep};
    if (sweep > tolerance) {
        DSS_style_s style = body;
        style.width = thin;
        if (MDPCOM_is_MDPPLT()) {
            DSS_PRIM_draw_arc(rim, style);
        } else {
            style.translucency = settings.translucency;
            DISP_OBJ_draw_geometry_for_disc(rim, 1.5 * text + 2 * gap + tic, style);
        }
    }

    const int intervals =
        options.spacing > tolerance ? std::max(1, static_cast<int>(std::lround(sweep / options.spacing))) : 1;
    const auto angle_of = [&](int i) { return startAngle + i * sweep / intervals; };
    const auto towards = [&](double angle) { return std::cos(angle) * xAxis + std::sin(angle) * yAxis; };
    const auto place = [&](int i) {
        const Vector3 outwards = towards(angle_of(i));
        return Tic{centre + (radius - gap) * outwards, -tic * outwards};
    };
    const auto draw_label = [&](int i, const Tic&, const DSS_style_s& style) {
        Display::Text::DrawText(
            label_text(options.label_format, below_full_turn(angle_of(i)) / Math::degree),
            {centre + (radius - 2 * gap - tic - text / 2) * towards(angle_of(i)), options.text_height, 7}, style);
    };
    draw_tics(intervals + 1, options.major_interval, settings, place, draw_label);

    if (!options.legs) return;
    DSS_style_s leg = body;
    leg.font = DSS_dashed;
    for (const double angle : {startAngle, startAngle + sweep})
        DSS_PRIM_draw_line(centre, centre + radius * towards(angle), leg);
}

}  // namespace QDS::DisplayUI
