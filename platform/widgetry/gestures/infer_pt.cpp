/*
 * Finds the point of an object that a pick most likely means. For one type of snap, the candidates
 * are computed from the shape and the nearest is taken, with its parameters. Inference tries the
 * types in a fixed order, special points before arbitrary ones, and skips those whose switches are
 * off.
 */
#include "widgetry/gestures/infer_pt.h"

#include <algorithm>
#include <map>

#include "modelaid/px.h"
#include "numerix/eq.h"
#include "numerix/to_zelt.h"
#include "zelt/snaps.h"

using namespace QDS;

// The near point matters just for points on curves and faces, the second shape just for crossings.
// Where a type doesn't suit the shape or isn't computed here, such as a pole, the list is empty
// and there is no snap.
static std::vector<Zelt::Vec3> ask_candidates(INFER_PT_type_e type, const Zelt::Shape& shape, const Zelt::Shape& second,
                                              Zelt::Vec3 near) {
    const auto one = [](const Zelt::Result<Zelt::Vec3>& point) {
        return point ? std::vector{*point} : std::vector<Zelt::Vec3>();
    };
    const auto form = Zelt::form(shape);
    switch (type) {
        case INFER_PT_start:
            return one(Zelt::along(shape, 0));
        case INFER_PT_middle:
            return one(Zelt::along(shape, 0.5));
        case INFER_PT_end:
            return one(Zelt::along(shape, 1));
        case INFER_PT_centre:
            return one(Zelt::centre(shape));
        case INFER_PT_quadrant:
            return *Zelt::quadrants(shape);
        case INFER_PT_crossing:
            return *Zelt::crossings(shape, second);
        case INFER_PT_existing:
            if (form->kind == Zelt::a_point) return {form->at.origin};
            return {};
        case INFER_PT_on_curve:
        case INFER_PT_on_face:
            if (!(type == INFER_PT_on_curve ? Zelt::is_curve : Zelt::is_face)(form->kind)) return {};
            if (form->endless) return {};  // no share of it says where
            if (const auto spot = Zelt::project(shape, near)) return {spot->point};
            return {};
        default:
            return {};
    }
}

std::optional<INFER_PT_data_s> INFER_PT_snap(INFER_PT_type_e type, tag_t object, const Math::Point3& near,
                                             tag_t second) {
    const Zelt::Shape shape = PX_ask_seen_shape(object), other = PX_ask_seen_shape(second);
    const std::vector<Zelt::Vec3> candidates = ask_candidates(type, shape, other, to_zelt(near));
    if (candidates.empty()) return {};
    const Zelt::Vec3 point = std::ranges::min(candidates, {}, [&](Zelt::Vec3 p) { return length(p - to_zelt(near)); });
    // With a second object, the parameters are those of the point on that one, not on the first.
    const Zelt::Spot spot = *Zelt::project(other ? other : shape, point);
    return INFER_PT_data_s{type, {object, second}, Math::to_point(point), spot.u, spot.v};
}

// A circle or ellipse counts when its ends meet within the tolerance, so a quarter arc doesn't. A
// sphere counts without that test, and other forms don't.
static bool is_whole_round(const Zelt::Shape& shape) {
    const auto form = Zelt::form(shape);
    if (!form) return false;
    if (form->kind != Zelt::a_circle && form->kind != Zelt::an_ellipse) return form->kind == Zelt::a_sphere;
    return length(*Zelt::along(shape, 0) - *Zelt::along(shape, 1)) < EQ_ask_length_tolerance();
}

std::optional<INFER_PT_data_s> INFER_PT_infer(tag_t object, const Math::Point3& place, double reach, int switches) {
    const Zelt::Shape shape = PX_ask_seen_shape(object);
    if (!shape) return {};
    const auto snap = [&](INFER_PT_type_e type) {
        return switches & INFER_PT_ask_methods(type) ? INFER_PT_snap(type, object, place) : std::nullopt;
    };
    // The centre isn't held to the reach: on a circle of radius 50, the place picked on the rim is
    // 50 away from it.
    if (const auto centre = is_whole_round(shape) ? snap(INFER_PT_centre) : std::nullopt) return centre;
    // The order decides, not the distance. With a reach of 2, a start 1.9 away wins over a middle
    // 0.1 away, while a start 3 away is passed over.
    for (const auto type : {INFER_PT_start, INFER_PT_end, INFER_PT_middle, INFER_PT_quadrant})
        if (const auto special = snap(type); special && VEC3_mag(special->point - place) <= reach) return special;
    // These take what is nearest without a limit, as the pick was already on the object. They come
    // last, since a point on the curve would otherwise hide its ends and middle.
    for (const auto type : {INFER_PT_existing, INFER_PT_on_curve, INFER_PT_on_face})
        if (const auto anywhere = snap(type)) return anywhere;
    return {};
}

// A type may belong to several switches, and callers test for any common bit: a start passes with
// end points or with control points on. Starts and ends share their switches and can't be told
// apart by them. An unknown type gives 0, which no switch lets through.
int INFER_PT_ask_methods(int type) {
    static const std::map<int, int> methods{{INFER_PT_start, INFER_PT_end_points | INFER_PT_control_points},
                                            {INFER_PT_end, INFER_PT_end_points | INFER_PT_control_points},
                                            {INFER_PT_middle, INFER_PT_mid_points | INFER_PT_control_points},
                                            {INFER_PT_existing, INFER_PT_existing_points | INFER_PT_control_points},
                                            {INFER_PT_centre, INFER_PT_centres},
                                            {INFER_PT_quadrant, INFER_PT_quadrants},
                                            {INFER_PT_crossing, INFER_PT_crossings},
                                            {INFER_PT_on_curve, INFER_PT_points_on_curves},
                                            {INFER_PT_on_face, INFER_PT_points_on_faces},
                                            {INFER_PT_knot, INFER_PT_control_points},
                                            {INFER_PT_control, INFER_PT_control_points},
                                            {INFER_PT_pole, INFER_PT_poles},
                                            {INFER_PT_defining, INFER_PT_defining_points},
                                            {INFER_PT_sphere_centre, INFER_PT_centres},
                                            {INFER_PT_grid, INFER_PT_grid_points},
                                            {INFER_PT_plain, INFER_PT_plain_positions}};
    return methods.contains(type) ? methods.at(type) : 0;
}
