/*
 * Finds the face of a collector nearest to a point, and turns a pick into the surface parameters
 * of a face. Both parameter queries end in ask_parms_of_hit, one with a face or collector from its
 * caller, the other with the last selected object and the view of that selection. They answer
 * false when there is no face or no hit, and then leave parms as it was.
 */
#include "qdutilsint/vector/ui_util_faces.h"

#include <algorithm>

#include "corebase/error.h"
#include "modelaid/pick_queries.h"
#include "modelaid/px.h"
#include "numerix/to_zelt.h"
#include "qdutilsint/vector/ui_dirr_frame.h"
#include "spacework/point_calc.h"
#include "viewkit/dss_view.h"

using namespace QDS;
using Math::Point3;

static const char* const source = "ui_util";

tag_t UI_UTIL_get_closest_face_in_collector(const SC_collector* collector, const double point[3]) {
    if (!ERROR_check(collector, source, "Never condition true: collector == nullptr")) return NULL_TAG;
    return DirrGetClosestFaceFromFacesAtGivenPoint(collector->tag(), {point[0], point[1], point[2]});
}

tag_t UI_UTIL__get_picked_face_in_collector(const SC_collector& collector, const Point3& pick) {
    Point3 in_work_part;
    // The pick comes in displayed space but the search runs in the work part's, so it is converted
    // first; UI_UTIL_get_closest_face_in_collector takes its point as it is.
    CONTEXT_adjust_point(CONTEXT_displayed_space, pick, CONTEXT_work_space, in_work_part);
    return DirrGetClosestFaceFromFacesAtGivenPoint(collector.tag(), in_work_part);
}

template <class T> static Zelt::Result<T> checked(Zelt::Result<T> result) {
    // Other failures raise nothing and go back to the caller as an empty result.
    if (result.error.code == Zelt::kernel_failed)
        ERROR_raise(UI_UTIL_surface_fails_checks, source, __LINE__, "surface fails checks");
    return result;
}

static bool ask_parms_of_hit(tag_t face, tag_t view, const Point3& point, double parms[2]) {
    constexpr double on_the_face = 1e-6;
    const Zelt::Shape shape = PX_ask_seen_shape(face);
    const Zelt::Vec3 pick = to_zelt(point);
    const auto away = [&](const Zelt::Vec3& place) { return Zelt::length(place - pick); };
    auto spot = checked(Zelt::project(shape, pick));
    if (!spot) return false;
    // A pick off the face is carried along the view's z axis to the face, and of several crossings
    // the nearest to the pick counts: with hits 2 and 5 away, the one at 2.
    if (away(spot->point) > on_the_face) {  // else it is hit, even where it is seen from its side
        const auto hits = checked(Zelt::crossings(*Zelt::datum_axis(pick, to_zelt(DSS_VIEW_ask_3x3(view).z)), shape));
        if (hits->empty()) return false;
        spot = checked(Zelt::project(shape, std::ranges::min(*hits, {}, away)));
    }
    parms[0] = spot->u;
    parms[1] = spot->v;
    POINT_normalize_surf_parms(face, parms);
    return true;
}

bool UI_UTIL_ask_face_parms_along_view(tag_t face, int vseq, const Point3& point, double parms[2]) {
    if (!ERROR_check(face, source, "Never condition true: faceOrCollector == NULL_TAG") ||
        !ERROR_check(vseq >= 1, source, "Never condition true: viewSeqNum < 1") ||
        ModlUtils::DoesInputTagHaveZSMLightWeight(face))
        return false;
    // A collector is swapped for its face nearest to the pick; that search may find none, so the
    // tag is tested again below.
    if (const auto* collector = TAG_ask<SC_collector>(face))
        face = UI_UTIL__get_picked_face_in_collector(*collector, point);
    return face && ask_parms_of_hit(face, DISPLAY_ask_tag_of_active_vseq(vseq), point, parms);
}

bool UI_UTIL_ask_face_parms_of_last_selection(const UI_DIRR_frame_s* frame, double parms[2]) {
    if (!frame->selection || frame->selection->selected.empty()) return false;
    return ask_parms_of_hit(frame->selection->selected.back().tag, frame->selection_view, frame->pick_point, parms);
}
