/*
 * Translates between spots on a ground, given as a pair of numbers, and points on the screen. Each
 * ground is a pair of functions: see turns a spot into a displayed point, and find turns a mouse
 * gesture into a spot. On the plane a spot is in lengths along its axes; on faces and profiles it
 * is in percent of their extent. The functions hold copies of what they need, so a ground does not
 * follow later changes to its source. SectionDrag then filters the way a handle has gone, and
 * tell_place puts a position into words.
 */
#include "src/analysis/section_ground.h"

#include <algorithm>
#include <cmath>

#include "corebase/text.h"
#include "modelaid/px.h"
#include "modelaid/px_line.h"
#include "modelstore/context.h"
#include "numerix/to_zelt.h"
#include "shapeops/ao_draw.h"
#include "viewkit/dss_view.h"
#include "widgetry/windows/uipos_grid.h"

namespace QDS::ModlAOUI {

using SectionGrid::Parms;
using Pair = Parms::Pair;
using Math::Point3, Math::Vector3, Math::to_zelt;

static constexpr double percent = 100;

// With these codes the gesture's own snap point is used as it is; with others the point has to be
// found from the cursor.
bool is_snapped(const SEL_gesture_s& gesture) {
    return gesture.code == SEL_SNAPPED_DRAG_MOVE || gesture.code == SEL_SNAPPED_DRAG_END ||
           gesture.code == SEL_SNAPPED_POSITION;
}

// ---- The reference plane ----
SectionGround SectionGround::plane(const Parms& parms) {
    const auto [origin, x, y] = parms.plane;
    const Vector3 normal = SectionGrid::ask_normal(parms.plane);
    const auto see = [=](const Pair& spot) {
        Point3 seen;
        CONTEXT_adjust_point(CONTEXT_work_space, origin + spot.u * x + spot.v * y, CONTEXT_displayed_space, seen);
        return std::optional(seen);
    };
    const auto find = [=](const SEL_gesture_s& gesture) {
        Point3 point = gesture.snap.point;
        Math::Matrix3 axes;
        // The plane's axes are kept in work part space, but the cursor is resolved in displayed
        // space, so they are converted first.
        CONTEXT_adjust_matrix(CONTEXT_work_space, {x, y, normal}, CONTEXT_displayed_space, axes);
        if (!is_snapped(gesture)) point = UIPOS_in_view_with_snap(gesture.position, gesture.vseq, axes);
        CONTEXT_adjust_point(CONTEXT_displayed_space, point, CONTEXT_work_space, point);
        const Vector3 way = point - origin;
        // Drops whatever part of the way runs along the normal, so a snapped point off the plane
        // counts by its foot on it.
        return std::optional(Pair{VEC3_dot(way, x), VEC3_dot(way, y)});
    };
    return {see, find};
}

// ---- Faces and curves, in percent ----
static Vector3 ask_sight(const SEL_gesture_s& gesture) {
    return DSS_VIEW_ask_3x3(DISPLAY_ask_tag_of_active_vseq(gesture.vseq)).z;
}
static Point3 ask_point(const SEL_gesture_s& gesture) {
    return is_snapped(gesture) ? gesture.snap.point : UIPOS_in_view(gesture.position, gesture.vseq);
}
// Lets rounding pass at both ends, so that a share just above 100 still counts as the edge.
static bool is_within(double share) {
    constexpr double rounding = 1e-9;
    return share >= -rounding && share <= percent + rounding;
}

SectionGround SectionGround::face(tag_t face) {
    const Zelt::Shape shape = PX_ask_seen_shape(face);
    const auto form = Zelt::form(shape);
    // An extent of zero would be divided by in find; such a face gets an empty ground.
    if (!form || form->u1 <= form->u0 || form->v1 <= form->v0) return {};
    const auto see = [=, limits = *form](const Pair& spot) -> Point {
        if (!is_within(spot.u) || !is_within(spot.v)) return {};
        // In a parameter range from 2 to 6, a spot at 25 percent is evaluated at 3.
        const auto place = Zelt::evaluate(shape, std::lerp(limits.u0, limits.u1, spot.u / percent),
                                          std::lerp(limits.v0, limits.v1, spot.v / percent));
        return place ? Point(Math::to_point(place->point)) : Point();
    };
    const auto find = [=, limits = *form](const SEL_gesture_s& gesture) -> std::optional<Pair> {
        Point3 point = ask_point(gesture);
        // A free cursor position lies somewhere along the line of sight, so the first hit of that
        // line on the face is taken. If it misses the face, the position itself is projected.
        if (!is_snapped(gesture))
            if (const auto hits = PX_int_face_srf_and_line(face, point, ask_sight(gesture)); !hits.empty())
                point = hits[0].point;
        const auto spot = Zelt::project(shape, to_zelt(point));
        if (!spot) return {};
        // Not limited to 0 to 100: a projection may fall outside the range, and see then shows no
        // point for it.
        return Pair{percent * (spot->u - limits.u0) / (limits.u1 - limits.u0),
                    percent * (spot->v - limits.v0) / (limits.v1 - limits.v0)};
    };
    return {see, find};
}

SectionGround SectionGround::profile(const Zelt::Track& track) {
    const auto see = [=](const Pair& spot) -> Point {
        if (!is_within(spot.u)) return {};
        // is_within lets slightly negative shares through; the clamp keeps them from reaching the
        // track.
        Point3 seen = Math::to_point(track(std::clamp(spot.u / percent, 0., 1.)).point);
        CONTEXT_adjust_point(CONTEXT_work_space, seen, CONTEXT_displayed_space, seen);
        return seen;
    };
    const auto find = [=](const SEL_gesture_s& gesture) {
        Point3 point;
        // Stays zero for a snapped point, which is a definite place and needs no line of sight.
        Vector3 sight{};
        CONTEXT_adjust_point(CONTEXT_displayed_space, ask_point(gesture), CONTEXT_work_space, point);
        if (!is_snapped(gesture))
            CONTEXT_adjust_direction(CONTEXT_displayed_space, ask_sight(gesture), CONTEXT_work_space, sight);
        // A profile has one direction, so v is 0, and see ignores it.
        return std::optional(Pair{percent * AO_find_share(track, to_zelt(point), to_zelt(sight)), 0});
    };
    return {see, find};
}

// ---- Drags ----
Pair SectionDrag::operator()(const Pair& way) const {
    const bool is_more_along_u = std::abs(way.u) > std::abs(way.v);
    return {m_keeps_direction && !is_more_along_u ? 0 : m_scale * way.u,
            m_keeps_direction && is_more_along_u ? 0 : m_scale * way.v};
}

// Takes a point in work part space and converts it here, so callers must not convert it
// beforehand.
std::string tell_place(const std::string& what, const Point3& in_work_part) {
    const Point3 at = SectionGrid::to_work_coordinates(in_work_part);
    return UString::format("%s = ( %4.4f, %4.4f, %4.4f)", what.c_str(), at.x, at.y, at.z).to_locale();
}

}  // namespace QDS::ModlAOUI
