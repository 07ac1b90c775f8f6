/*
 * Turns a picked object into the next reference that defines a datum. ui_get_datum_reference wraps
 * the references so far in a Before, and a Classifier picks a take_ method by the object's type,
 * which fills a Found or answers an error code. The number and kind of earlier references decide
 * the meaning of the new one, so picks must arrive in order. Results go into the caller's parallel
 * arrays at index *count, which rises only when a reference was accepted.
 */
#include "qdutilsint/legacy/datum_reference.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "corebase/error_texts.h"
#include "corebase/l10n.h"
#include "featurecore/delete_cm.h"
#include "featureops/directions.h"
#include "modelaid/neighbours.h"
#include "modelaid/px.h"
#include "numerix/arrays.h"
#include "numerix/to_zelt.h"
#include "occtree/as_shown.h"
#include "qdutilsint/legacy/points.h"
#include "tracer/em.h"
#include "zelt/curve_tools.h"

using namespace QDS;
using Math::Point3;

static const ERROR_texts texts{{UI_DATUM_axis_used, "The datum axis is used already."},
                               {UI_DATUM_edge_used, "The edge is used already, or has no such point."},
                               {UI_DATUM_plane_used, "The datum plane is used already."},
                               {UI_DATUM_no_face, "Nothing can refer to this face."},
                               {UI_DATUM_no_edge, "Nothing can refer to this edge."},
                               {UI_DATUM_misfit, "This doesn't fit what was selected before."},
                               {UI_DATUM_face_used, "The face is used already."}};

namespace {

struct OnCurve {
    Point3 point;
    double parameter, percentage;  // of the length up to there
};
// Projects the pick onto the curve and measures how far along it the spot lies. The result is
// empty if the curve or the projection can't be evaluated, or if the length isn't positive, which
// also keeps the division below from dividing by zero.
std::optional<OnCurve> place_on_curve(tag_t curve, const Point3& pick) {
    const Zelt::Shape shape = PX_ask_seen_shape(curve);
    const auto form = Zelt::form(shape);
    const auto spot = Zelt::project(shape, Math::to_zelt(pick));
    if (!form || !spot) return {};
    // Both lengths start at u0, so the percentage follows length and not the parameter: a spot 10
    // along a curve of length 40 gives 100 * 10 / 40 = 25.
    const auto whole = Zelt::arc_length(shape, form->u0, form->u1), part = Zelt::arc_length(shape, form->u0, spot->u);
    if (!part || !whole || *whole <= 0) return {};
    return OnCurve{Math::to_point(spot->point), spot->u, 100 * *part / *whole};
}

// Looks into the caller's arrays without owning them, so it is valid just for the duration of one
// call.
struct Before {  // the references that there are
    int count;
    const int* types;
    const tag_t* objects;
    CM_reference* const* references;
    bool allows_repeats;

    // 0 is also the type of an object that is no reference, so it matches none of the kinds
    // compared with it.
    int last_type() const { return count ? types[count - 1] : 0; }
    bool is_last(tag_t object) const { return count && OCC_is_same_object(objects[count - 1], object); }
    // Compares addresses, and answers false whenever the caller allows repeats.
    bool has(const CM_reference* reference) const {
        return !allows_repeats && std::count(references, references + count, reference);
    }
};

struct Found {
    int type = 0;  // 0: the object is no reference
    const char *method = "", *message = "";
    CM_reference* reference = nullptr;
    int point_kind = UI_DATUM_first_end, face_type = 0;
    std::optional<Point3> point{};
    std::optional<OnCurve> on_curve{};  // of a curve that was picked before
};

// Judges one object, once. After a take_ method has answered 0, found is complete; after an error
// it may be half filled and mustn't be used.
class Classifier {
public:
    Classifier(tag_t object, const Point3& pick, const Before& before)
        : m_object(object), m_pick(pick), m_before(before) {
        found.reference = MOD_UI_ask_ref_of_disp_entity(object);
    }

    // These answer an error code.
    int take_curve() {
        // A curve goes into the arrays without a reference, whatever the constructor found for it.
        found.reference = nullptr;
        if (m_before.count >= 2) return take(UI_DATUM_curve, "Perpendicular to curve", "Curve Selected");
        found.point_kind = UI_DATUM_on_curve;
        if (!m_before.count) return take(UI_DATUM_curve, "Through curve", "Curve Selected");
        // As the second reference a curve must be the one picked just before. The first pick means
        // the curve, and the second a point on it.
        if (!m_before.is_last(m_object)) return UI_DATUM_misfit;
        return take_point_on_curve();
    }
    int take_datum_axis() {
        if (m_before.has(found.reference)) return UI_DATUM_axis_used;
        return take(UI_DATUM_axis, m_before.count < 2 ? "Through axis" : "Perpendicular to datum axis",
                    "Datum Axis Selected");
    }
    int take_datum_plane() {
        if (m_before.has(found.reference)) return UI_DATUM_plane_used;
        return take(UI_DATUM_plane, ask_plane_method("Perpendicular to datum plane"), "Datum Plane Selected");
    }
    int take_face() {
        // The null test comes first because the calls below work with the reference.
        if (!found.reference) return UI_DATUM_no_face;
        if (m_before.has(found.reference)) return UI_DATUM_face_used;
        MODL_ref_data_s data;
        if (const int error = get_face_ref_data(found.reference, &data)) return error;
        found.face_type = data.kind;
        // Torus and sphere are sorted out before the axis test, so they keep their own types
        // whatever MODL_has_axis says about them.
        if (data.kind == Zelt::a_torus) return take(UI_DATUM_torus_axis, "Through face axis", "Torus face Selected");
        if (data.kind == Zelt::a_sphere) return take(UI_DATUM_face_centre, "Center of face", "Spherical face Selected");
        if (MODL_has_axis(data.kind) || data.kind == Zelt::a_revolution)
            return take(UI_DATUM_face_axis, "Through face axis", "Cyl/Rev face Selected");
        if (data.kind != Zelt::a_plane) return UI_DATUM_no_face;  // neither flat nor round
        return take(UI_DATUM_plane, ask_plane_method("Perpendicular to face"), "Face Selected");
    }
    int take_edge(int point_mode, int force_point, int* point_state) {
        double control_point[3];
        int status;
        const double pick[3] = {m_pick.x, m_pick.y, m_pick.z};
        b405z(&m_object, pick, control_point, &status);
        const bool is_open = em05(m_object) == EM_open, picks_point = status == B405_control_point;
        // An edge stands for a point when the caller forces it, when an earlier call left
        // *point_state at 1, when the same edge was the last reference, or, with force_point 0,
        // when the pick hit a control point of an open edge. Otherwise the edge itself is the
        // reference.
        const bool gives_point = force_point == 1 || *point_state == 1 || m_before.is_last(m_object) ||
                                 (force_point == 0 && is_open && picks_point);
        // Stays 1 if the edge turns out to have no reference, so the next call takes a point
        // again. Past that test it becomes -1.
        if (gives_point) *point_state = 1;
        // A straight edge gets its nearest point even when the edge itself is the reference. That
        // point is then reported in points, while the caller's pick stays as it was.
        if (gives_point || EM_ask_curve_type(m_object) == Zelt::a_line) {
            if (point_mode == UI_DATUM_by_pick && is_open && picks_point)
                take_control_point(Math::read_point(control_point));
            else
                find_point(point_mode);
        }

        if (!found.reference) return UI_DATUM_no_edge;
        if (!gives_point) {
            if (m_before.has(found.reference)) return UI_DATUM_edge_used;
            return take(UI_DATUM_edge, m_before.count < 2 ? "Through edge" : "Perpendicular to edge", "Edge Selected");
        }
        *point_state = -1;
        // Picking the same edge twice in a row means a point anywhere on it, so the characteristic
        // point found above is given up.
        if (m_before.last_type() == UI_DATUM_edge && m_before.is_last(m_object)) found.point_kind = UI_DATUM_on_curve;
        const bool is_on_curve = found.point_kind == UI_DATUM_on_curve;
        const bool follows_line = m_before.last_type() == UI_DATUM_edge || m_before.last_type() == UI_DATUM_axis;
        // After a curve a point of an edge doesn't fit. A point on a curve in turn needs an edge
        // or axis just before it, so there is always an earlier entry for the caller to retype.
        if (m_before.last_type() == UI_DATUM_curve || (is_on_curve && !follows_line)) return UI_DATUM_misfit;
        if (is_on_curve) return take_point_on_curve();
        return take(UI_DATUM_point, "Through point", found.message);
    }

    Found found;

private:
    int take(int type, const char* method, const char* message) {
        found.type = type;
        found.method = method;
        found.message = message;
        return 0;
    }
    int take_point_on_curve() {
        // Replaces the characteristic point by the pick's projection onto the curve.
        found.on_curve = place_on_curve(m_object, m_pick);
        if (!found.on_curve) return UI_DATUM_edge_used;
        found.point = found.on_curve->point;
        return take(UI_DATUM_point, "Through point", "Point Selected");
    }
    // The first plane gives an offset, the second an angle, and a later one the text that the
    // caller passes.
    const char* ask_plane_method(const char* third) const {
        return m_before.count == 0 ? "Offset to plane" : m_before.count == 1 ? "Angle to plane" : third;
    }

    // One between the ends counts as a middle, also on a bent edge, which may have several.
    void take_control_point(const Point3& point) {
        constexpr double same = 3e-4;
        const auto [start, end] = em20(m_object);
        // Nearer than 3e-4 to an end counts as that end. The start is asked first, so it wins if
        // both match.
        const bool is_start = VEC3_mag(point - start) < same, is_end = VEC3_mag(point - end) < same;
        found.point_kind = is_start ? UI_DATUM_first_end : is_end ? UI_DATUM_second_end : UI_DATUM_mid_point;
        found.point = point;
        found.message = is_start || is_end ? "End Point Selected" : "Mid Point Selected";
    }

    // The characteristic point that the mode allows and that is nearest to the pick.
    void find_point(int mode) {
        // kind becomes the point_kind of the result, so it must be one of the UI_DATUM_ point
        // constants.
        struct Candidate {
            int kind;
            Point3 point;
        };
        std::vector<Candidate> candidates;
        if (em05(m_object) == EM_open) {
            const auto [start, end] = em20(m_object);
            // UI_DATUM_end leaves out the middle and UI_DATUM_middle the ends; any other mode
            // offers all three points.
            if (mode != UI_DATUM_end) candidates.push_back({UI_DATUM_mid_point, em0220(m_object)});
            if (mode != UI_DATUM_middle) candidates.push_back({UI_DATUM_first_end, start});
            if (mode != UI_DATUM_middle) candidates.push_back({UI_DATUM_second_end, end});
        } else {
            // A closed edge offers up to four points, and a quadrant without one is skipped. The
            // kind is computed, so the constants from UI_DATUM_at_0 must follow one another:
            // quadrant 3 is asked for at 270 and becomes UI_DATUM_at_0 + 3.
            for (int quadrant = 0; quadrant < 4; ++quadrant)
                if (const auto point = em0230(m_object, 90 * quadrant))
                    candidates.push_back({UI_DATUM_at_0 + quadrant, *point});
        }
        // The first of equally near candidates wins, so on an open edge the middle goes before an
        // end.
        const auto nearest = std::ranges::min_element(
            candidates, {}, [&](const Candidate& candidate) { return VEC3_mag(candidate.point - m_pick); });
        // Without any candidate the point counts as lying on the curve, and take_edge goes on from
        // there.
        if (nearest == candidates.end()) {
            found.point_kind = UI_DATUM_on_curve;
            return;
        }
        found.point_kind = nearest->kind;
        found.point = nearest->point;
        found.message = nearest->kind == UI_DATUM_mid_point ? "Mid Point Selected" : "End Point Selected";
    }

    const tag_t m_object;
    const Point3 m_pick;
    // A reference, so the Before must outlive the classifier.
    const Before& m_before;
};

}  // namespace

// Finds the body an object belongs to: directly if es7009 knows it, else through the target of the
// datum's feature. Absolute datums and curves have none and give NULL_TAG.
static tag_t ask_body(tag_t object) {
    if (const tag_t body = es7009(object)) return body;
    const auto* datum = PART_ask_shown<RM_entity>(object);
    const FEATURE_RECORD* feature = frec_by_eid(OM_ask_object_tag(datum));
    const bool is_absolute = feature && feature->GetType().find("ABSOLUTE_DATUM") != std::string::npos;
    const tag_t body =
        is_absolute || !datum || RM_is_curve_type(datum->GetType()) ? NULL_TAG : DATUM_ask_top_target_of_frec(feature);
    // The target is found from the feature, so it still has to be matched to the object that was
    // picked.
    return body ? PX_ask_beside(object, body) : NULL_TAG;
}

// The arrays need room for an entry at *count, and points for three numbers per entry. The return
// value is 0 in every case; a refusal is reported in *error alone.
int ui_get_datum_reference(tag_t object, int* count, tag_t* body, double* pick, int point_mode, int force_point,
                           int* point_state, int* face_types, tag_t* objects, double* points, int* reference_types,
                           CM_reference** references, int* point_kinds, char* message, char** methods,
                           double* parameter, UString& percentage, int* error, const int* allow_repeat) {
    const int i = *count;
    point_kinds[i] = UI_DATUM_first_end;
    const tag_t its_body = ask_body(object);
    // Happens before the object is judged, so the current target stays switched even if the object
    // is refused.
    if (its_body && its_body != BREF_ask_current_target()) BREF_set_current_target(its_body);

    const Before before{i, reference_types, objects, references, *allow_repeat != 0};
    Classifier classifier(object, {pick[0], pick[1], pick[2]}, before);
    const int type = RM_ask_entity_type(object), subtype = RM_ask_entity_subtype(object);
    *error = 0;
    if (RM_is_curve_type(type)) *error = classifier.take_curve();
    if (type == RM_datum_axis) *error = classifier.take_datum_axis();
    if (type == RM_datum_plane) *error = classifier.take_datum_plane();
    if (type == RM_solid && subtype == RM_face) *error = classifier.take_face();
    if (type == RM_solid && subtype == RM_edge) *error = classifier.take_edge(point_mode, force_point, point_state);
    // Nothing below runs after an error, so *count, *body and the earlier references keep their
    // values.
    if (*error) return 0;

    *body = its_body;
    const Found& found = classifier.found;
    // An object of another kind is passed over without an error: *count stays, though *body has
    // been set.
    if (!found.type) return 0;
    const auto tell_method = [methods](int of, const char* method) {
        // Each text buffer must have room for UI_DATUM_text_size characters; methods may be null.
        if (methods) STR_copy_nchars(methods[of], nat110(method), UI_DATUM_text_size);
    };
    reference_types[i] = found.type;
    references[i] = found.reference;
    point_kinds[i] = found.point_kind;
    // Written for round faces only. A flat face or any other object leaves the entry as it was.
    if (found.face_type && found.type != UI_DATUM_plane) face_types[i] = found.face_type;
    // Entry 2 fills points[6] to points[8].
    if (found.point) write(*found.point, points + 3 * static_cast<std::ptrdiff_t>(i));
    // For a point reference the caller's pick moves onto the point itself.
    if (found.point && found.type == UI_DATUM_point) write(*found.point, pick);
    if (found.on_curve) {
        const bool is_edge = type == RM_solid;  // whose percentage is a whole number
        *parameter = found.on_curve->parameter;
        // 33.6 becomes "34" for an edge and "33.600000" for a curve.
        percentage = is_edge ? UString::format("%d", static_cast<int>(std::lround(found.on_curve->percentage)))
                             : UString::format("%f", found.on_curve->percentage);
        // The point belongs to the object picked before, so this entry names none and the previous
        // one is retyped as the curve that carries the point. Such a point is never the first
        // reference, so i - 1 is a valid index.
        objects[i] = NULL_TAG;
        reference_types[i - 1] = UI_DATUM_curve;
        tell_method(i - 1, "Through curve");
    }
    tell_method(i, found.method);
    if (message) STR_copy_nchars(message, nat110(found.message), UI_DATUM_text_size);
    // Comes last, so that i above and the caller's next call agree on which entry is new.
    ++*count;
    return 0;
}
