// Where two curves meet, or a curve and a face. Of several places, the second pick chooses.
#include <cmath>

#include "corebase/l10n.h"
#include "modelstore/collector.h"
#include "modelstore/part_unit.h"
#include "numerix/eq.h"
#include "occtree/occ.h"
#include "qdutilsint/point/on_curve.h"
#include "qdutilsint/point/ui_point.h"
#include "sheetwork/dwg.h"
#include "src/point/create.h"
#include "tracer/em.h"
#include "tracer/evc.h"
#include "widgetry/menus/uifw.h"

using namespace QDS;
using Math::Point3;
using OrvaneOpen::PointCollection;
using Operation = OrvaneOpen::SmartCreator<tag_t, tag_t, tag_t, tag_t>;

// ---- What both have in common ----
// On the curve, where the pick seems to touch it; in the displayed part.
static Point3 find_help_place(const UI_POINT_frame_s* frame, tag_t curve) {
    // The view matrix makes "closest" mean closest as the user sees it on the screen, not in
    // space. Where the call returns an error code, the pick point itself comes back, so callers
    // get a place in either case.
    const Math::Matrix3& view = DSS_VIEW_ask_3x3(POINT__ask_view_of_pick(frame));
    Point3 place = frame->pick_point;
    if (double parameter; !EVC_ask_parm_of_closest_point_in_view(curve, view, place, &parameter))
        EVC_evaluate(curve, parameter, &place);
    return place;
}

namespace {
// Two objects as a point refers to them, and the help place in their space.
struct Pair {
    // `help` is mapped along with `other` only, so it ends in the second object's space. It fits
    // the first as well just when `in_one_space` holds, which callers check before they make an
    // intersection.
    Pair(const UI_POINT_frame_s* frame, bool use_component_part, tag_t one, tag_t other, const Point3& place)
        : picked(one), help(place) {
        bool other_needs_extract;
        first = map_tag(frame->map_view, use_component_part, one, nullptr, &needs_extract);
        second = map_tag(frame->map_view, use_component_part, other, &help, &other_needs_extract);
        // Two objects that need no extraction share the work part's space. If both need it, they
        // must also belong to the same part occurrence. If just one needs it, the answer is false,
        // and no occurrence is asked for.
        in_one_space = needs_extract == other_needs_extract &&
                       (!needs_extract || OCC_ask_part_occurrence(one) == OCC_ask_part_occurrence(other));
    }
    // Equal tags alone don't prove it: one curve of a prototype, picked in two occurrences of its
    // part, can map to the same tag twice and still lie in two places.
    bool is_one_object() const { return first == second && in_one_space; }

    // Takes the way back from the first picked object alone. That serves for both, since a usable
    // pair has a single occurrence.
    tag_t extracted(const UI_POINT_frame_s* frame, tag_t point) const {
        return needs_extract ? POINT_extract_point(frame, picked, point) : point;
    }
    tag_t intersect(const UI_POINT_frame_s* frame, const Operation& operation) const {
        // The help point is a smart object that lives until the result has been made and
        // extracted. After that, or when POINT__make throws, its destructor removes it unless the
        // result stands on it.
        const POINT_auxiliary help_point(frame, POINT__make_fixed(frame, help));
        return extracted(frame, POINT__make(frame, operation, first, second, NULL_TAG, help_point.tag));
    }

    // `picked` keeps the first object as it was before mapping, because `first` no longer tells
    // from which occurrence it came.
    tag_t picked, first, second;
    Point3 help;
    bool needs_extract, in_one_space;
};
}  // namespace

static void create_fixed_at(UI_POINT_frame_s* frame, const Point3& in_displayed_part) {
    // POINT_create_dumb_point reads its place from the frame, and with `true` it turns that into
    // the work part's space. A place that is already there must not come through here, or it would
    // be transformed twice.
    frame->point = in_displayed_part;
    POINT_create_dumb_point(frame, true, nullptr);
}

// Ends both intersection methods. A null `pt_tag` means that nothing was found, and the user may
// go on picking.
static UI_POINT_response_t finish(UI_POINT_frame_s* frame, bool associative) {
    if (!frame->pt_tag) return UI_POINT_CONTINUE;
    // Has to be read before POINT__finish, which can put the point onto a sheet, where its
    // coordinates would be others.
    const Point3 place = ES_ask_coordinates_of_point(frame->pt_tag);
    // A point that is no smart object is finished as a fixed one, even if the caller wanted it
    // associative.
    POINT__finish(frame, associative && SO_is_so(frame->pt_tag));
    frame->point = place;  // also when the point has gone onto a sheet
    return UI_POINT_DONE;
}

// ---- Two curves ----
static tag_t curve_to_intersect(const UI_POINT_frame_s* frame, tag_t object, bool associative, bool as_section) {
    // A section lies in the work part's space, and so do its curves.
    if (as_section && PART_ask_part_of_object(object) == CONTEXT_ask_work_part()) {
        tag_t section;
        // The section serves only to get the curve. If the curve stands on it, it is in use and
        // outlives SO_delete_if_unused; otherwise it goes at once. Should no curve come of it, the
        // general way below takes over.
        const tag_t curve =
            UI::Comp::OnCurveSOUtilities::CreateSectionAndSmartCompositeCurve(object, &section, frame->update_option);
        SO_delete_if_unused(section);
        if (ERROR_check(curve, POINT__source, "scc != NULL_TAG")) return curve;
    }
    // Without associativity a collector is kept as it is instead of being turned into a new curve.
    return POINT__curve_of_selection(object, frame->update_option, !associative);
}

// Lines that are all but parallel meet far outside any part.
static std::optional<Point3> compute_directly(const UI_POINT_frame_s* frame, tag_t first, tag_t second) {
    constexpr double half_world = 500000;  // in millimetres
    // The limit is brought into the displayed part's unit. With 25.4 millimetres to an inch, it is
    // about 19685 in a part in inches.
    const double reach = half_world / PART_ask_millimetres(CONTEXT_ask_root_part());
    const auto place = em10(first, second, frame->pick_point);
    // Each coordinate is tested by itself, not the distance from the origin: in millimetres
    // (400000, 400000, 0) passes, while (600000, 0, 0) counts as no intersection.
    if (place && std::max({std::abs(place->x), std::abs(place->y), std::abs(place->z)}) > reach) return std::nullopt;
    return place;
}

// None where the two can't be followed together.
static tag_t intersect_curves(const UI_POINT_frame_s* frame, tag_t first, tag_t second, const Point3& help) {
    const bool on_drawing = DWG_ask_current_drawing();
    // A sequence number of 0 or less stands for no view.
    const tag_t view = frame->view_vseq > 0 ? DISPLAY_ask_tag_of_active_vseq(frame->view_vseq) : NULL_TAG;
    // Here the curves need to meet only as the view shows them. That takes a drawing and a common
    // space; otherwise the null result sends POINT_int_curve_curve on to check_directly.
    if (frame->creator_flag_a && view && !frame->cursor_smart_point) {
        const Pair pair(frame, frame->use_component_part, first, second, help);
        if (!on_drawing || !pair.in_one_space) return NULL_TAG;
        return pair.extracted(frame, POINT__make(frame, PointCollection.CreateIntersectionInView, view, pair.first,
                                                 pair.second, pair.help));
    }
    // From here on the component part is used whatever the frame says, unlike in the branch above.
    const Pair pair(frame, true, first, second, help);
    if (!pair.in_one_space) return NULL_TAG;
    if (!frame->suppress_temp_display || !on_drawing)
        return pair.intersect(frame, PointCollection.CreateCurveIntersection);
    // On a drawing with temporary display suppressed, the help place goes in as bare coordinates,
    // so no help point is made.
    return pair.extracted(frame, POINT__make(frame, PointCollection.CreateIntersectionAtHelpCoordinates, pair.first,
                                             pair.second, pair.help, view));
}

// For curves that don't meet: where they would if they went on, or else where they seem to.
static void intersect_otherwise(UI_POINT_frame_s* frame, tag_t first, tag_t second, const Point3& help) {
    const Pair pair(frame, frame->use_component_part, first, second, help);
    const auto has_own_units = [&](tag_t curve) {
        return PART_ask_units(PART_ask_part_of_object(curve)) == PART_ask_units(frame->part);
    };
    // The extension is tried only for curves whose parts have the frame part's units. A failure is
    // swallowed here: `pt_tag` is assigned only on success, so it stays null and the next step
    // follows.
    if (pair.in_one_space && has_own_units(pair.first) && has_own_units(pair.second))
        POINT__attempt([&] { frame->pt_tag = pair.intersect(frame, PointCollection.CreateCurveIntersectionExtended); });
    if (frame->pt_tag) return;
    if (const auto place = compute_directly(frame, first, second)) {
        UIFW_show_message(nat110("3D intersection not found. Non-associative point at 2D intersection created."));
        create_fixed_at(frame, *place);
    }
}

// The associative point gives way to an intersection that is nearer to the help place.
static void check_directly(UI_POINT_frame_s* frame, tag_t first, tag_t second, const Point3& help) {
    const auto direct = compute_directly(frame, first, second);
    if (direct && frame->pt_tag) {
        // All places are compared in the work part's space, so `help` and the direct result, both
        // in the displayed part, are transformed first. The tolerance favours the associative
        // point: at distances 5 and 5 it stays, at 5 and 3 it gives way.
        const auto way_to = [&](const Point3& place) { return VEC3_mag(place - POINT__in_work_part(help)); };
        if (way_to(ES_ask_coordinates_of_point(frame->pt_tag)) <=
            way_to(POINT__in_work_part(*direct)) + EQ_ask_length_tolerance())
            return;
    }
    // The tag is taken out of the frame first, so the frame no longer names the point while it is
    // discarded.
    POINT__discard(frame, std::exchange(frame->pt_tag, NULL_TAG));
    if (direct) create_fixed_at(frame, *direct);
}

UI_POINT_response_t POINT_int_curve_curve(UI_POINT_frame_s* frame, tag_t second, int*) {
    POINT__trace("POINT_int_curve_curve\n");
    // Must come before the old point is deleted: that point may be the last user of an internal
    // curve that has just been picked, and the curve would go with it.
    const POINT_inputs_held held(frame, second);
    POINT_delete_old_point(frame);
    const tag_t first = frame->picked_object;
    if (second == first) return UI_POINT_CONTINUE;
    frame->pt_tag = NULL_TAG;

    const bool associative = POINT__can_follow(frame, first) && POINT__can_follow(frame, second);
    // Sections are made only in a dialog or a point block with selection intent, and only if
    // neither pick is a section already.
    const bool as_sections = associative && (frame->in_dialog || frame->in_point_block) && !SC_is_section(first) &&
                             !SC_is_section(second) && UI_POINT_UseSelectionIntent(frame);
    const POINT_auxiliary one(frame, curve_to_intersect(frame, first, associative, as_sections));
    const POINT_auxiliary other(frame, curve_to_intersect(frame, second, associative, as_sections));
    // Taken on the second curve, so that the second pick decides between several intersections.
    const Point3 help = find_help_place(frame, other.tag);
    // Different picks can still lead to one curve once they are mapped, which the comparison of
    // tags above can't see.
    if (Pair(frame, true, one.tag, other.tag, help).is_one_object()) return UI_POINT_CONTINUE;
    POINT__promote_lightweight(frame->part, one.tag, other.tag);
    // Comes after the curves, so they are made with the frame's own update option and only what
    // follows gets the later one.
    const POINT_late_update late(frame);

    const bool checks = frame->creator_flag_c && !frame->creator_flag_a;
    // An error of the smart objects ends in one of three ways: the substitutes of
    // intersect_otherwise, a direct check if `checks` is set and there was merely no intersection,
    // or a return without a point.
    if (int error;
        !POINT__attempt([&] { frame->pt_tag = intersect_curves(frame, one.tag, other.tag, help); }, &error)) {
        if (frame->creator_flag_a && frame->cursor_smart_point)
            intersect_otherwise(frame, one.tag, other.tag, help);
        else if (!checks || error != SO_no_intersection)
            return UI_POINT_CONTINUE;
    }
    if (!frame->pt_tag || checks) check_directly(frame, one.tag, other.tag, help);
    return finish(frame, associative);
}

// ---- A face and a curve ----
static const Operation& operation_for(tag_t surface) {
    const int type = RM_ask_entity_type(surface);
    // Planes and datum planes are sorted out first; what remains is either a collector or taken as
    // a single face.
    if (type == RM_plane || type == RM_datum_plane) return PointCollection.CreatePlaneCurveIntersection;
    return TAG_ask<SC_collector>(surface) ? PointCollection.CreateCollectorCurveIntersection
                                          : PointCollection.CreateFaceCurveIntersection;
}

UI_POINT_response_t POINT_int_surface_curve(UI_POINT_frame_s* frame, tag_t curve, int*) {
    POINT__trace("POINT_int_surface_curve\n");
    const POINT_inputs_held held(frame, curve);
    POINT_delete_old_point(frame);
    frame->pt_tag = NULL_TAG;
    const bool associative = frame->point_type != UI_POINT_NON_ASSOCIATIVE &&
                             POINT__is_acceptable_reference(frame->picked_object, frame) &&
                             POINT__is_acceptable_reference(curve, frame);
    const POINT_auxiliary surface(frame,
                                  POINT__curve_of_selection(frame->picked_object, frame->update_option, !associative));
    const POINT_auxiliary path(frame, POINT__curve_of_selection(curve, frame->update_option, !associative));
    const POINT_late_update late(frame);
    // The curve is the second of the pair because the help place lies on it and is mapped with it.
    const Pair pair(frame, frame->use_component_part, surface.tag, path.tag, find_help_place(frame, path.tag));
    POINT__promote_lightweight(frame->part, surface.tag, path.tag);

    if (associative && pair.in_one_space) {
        int error = 0;
        POINT__attempt([&] { frame->pt_tag = pair.intersect(frame, operation_for(pair.first)); }, &error);
        // Only a missing intersection, with both flags set, leads on to the fixed point below. In
        // all other cases this is the end, with or without a point.
        if (error != SO_no_intersection || !frame->creator_flag_a || !frame->cursor_smart_point)
            return finish(frame, true);
    }
    // The direct computation uses the unmapped objects and the pick point. A collector is opened
    // into its faces, a single face becomes a list of one.
    const auto faces = TAG_ask<SC_collector>(surface.tag) ? SC_ask_members(surface.tag) : std::vector{surface.tag};
    if (const auto place = ComputeIntersectionPoint(path.tag, faces, frame->pick_point)) create_fixed_at(frame, *place);
    return finish(frame, false);
}

// ---- For editing ----
static void create_again(UI_POINT_frame_s* frame, const Operation& operation, tag_t help_point) {
    // The frame's two objects are used without mapping. The help point belongs to the caller and
    // is not removed here. No error is caught either: what POINT__make throws reaches the caller,
    // after the two auxiliary objects have been dropped if unused.
    const POINT_auxiliary first(frame, POINT__curve_of_selection(frame->picked_object, frame->update_option));
    const POINT_auxiliary second(frame, POINT__curve_of_selection(frame->picked_object2, frame->update_option));
    frame->pt_tag = POINT__make(frame, operation, first.tag, second.tag, NULL_TAG, help_point);
}

void POINT_create_curve_intersect(UI_POINT_frame_s* frame, tag_t help_point) {
    create_again(frame, PointCollection.CreateCurveIntersection, help_point);
}
void POINT_create_curve_intersect_extension(UI_POINT_frame_s* frame, tag_t help_point) {
    create_again(frame, PointCollection.CreateCurveIntersectionExtended, help_point);
}
void POINT_create_surface_intersect(UI_POINT_frame_s* frame, tag_t help_point) {
    // The operation is chosen by the object in the frame, before create_again turns it into what
    // the point will stand on.
    create_again(frame, operation_for(frame->picked_object), help_point);
}
