// The numbered routines for coordinate systems, axes and planes.
#include "qdutilsint/csys/numbered.h"

#include <cmath>

#include "modelstore/update.h"
#include "numerix/acom.h"
#include "numerix/arrays.h"
#include "numerix/eq.h"
#include "qdutilsint/legacy/points.h"
#include "qdutilsint/legacy/sel_ftn.h"
#include "spacework/csystem.h"
#include "src/csys/internal.h"
#include "tracer/em.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/cue.h"

using namespace csys;
using QDS::Math::Matrix3, QDS::Math::Point3, QDS::Math::Transform, QDS::Math::Vector3;
using QDS::Math::read_matrix, QDS::Math::read_point, QDS::Math::read_vector;

// Runs prompts under numbered entry points and hands the results back as plain arrays and response
// codes. The v60xx routines for a whole coordinate system share construct, which translates the
// old codes to methods and back around UI_XFORM_construct. The routines for lines and planes ask
// step by step and loop, so that Back repeats an earlier step and an unusable pick is asked for
// again. PickedLine carries a picked line through such a step and settles its highlighting when
// the step ends. Some routines also reset fields of the shared acom record.
static bool ends_routine(int response) { return is_any_of(response, RESPONSE_BACK, RESPONSE_CANCEL, RESPONSE_EXTRA); }
// The test relies on RESPONSE_BACK being the lowest and RESPONSE_GIVEN the highest of the
// responses.
static void expect_answer(int response, const char* routine, const char* asked) {
    if (response < RESPONSE_BACK || response > RESPONSE_GIVEN)
        ERROR_internal(routine, __LINE__, "Unexpected %s response %d", asked, response);
}
static void forget_indication() { acom.mode = acom.options = acom.limit = 0; }

static Transform from_work_part() { return CONTEXT_ask_transform(CONTEXT_work_space, CONTEXT_displayed_space); }

// ---- Through the constructor ----
static constexpr Method method_of_code[] = {
    UI_XFORM_METHOD_OriginXY,    UI_XFORM_METHOD_XY,          UI_XFORM_METHOD_ZX,           UI_XFORM_METHOD_CSYS,
    UI_XFORM_METHOD_Inferred,    UI_XFORM_METHOD_OffsetCSYS,  UI_XFORM_METHOD_AbsoluteCSYS, UI_XFORM_METHOD_CSYSView,
    UI_XFORM_METHOD_CSYS,        UI_XFORM_METHOD_XYOrigin,    UI_XFORM_METHOD_PointCurve,   UI_XFORM_METHOD_Inferred,
    UI_XFORM_METHOD_PlaneVector, UI_XFORM_METHOD_ThreePlanes, UI_XFORM_METHOD_OriginXY,     UI_XFORM_METHOD_Dynamic,
    UI_XFORM_METHOD_ZXOrigin,    UI_XFORM_METHOD_ZYOrigin};
// By the number of the method. From Plane, X-axis, Point on these don't lead back to it; callers know them so.
static constexpr int code_of_method[] = {15, 4, 14, 1, 9, 16, 17, 2, 3, 10, 12, 13, 5, 6, 7};
// The same number as the code of Inferred, so a caller that passes it back in starts with
// Inferred.
static constexpr int code_of_others = 4;

// The code goes in as the method to start with and comes out as the method used. On any response
// but OK the code, matrix and origin are left as the caller had them.
static tag_t construct(const C_MSG_PTR& cue, bool keeps_object, int* code, int* response, double matrix[9],
                       double origin[3]) {
    UI_XFORM_options_s options;
    UI_XFORM_init_options(&options);
    const GT_cue_s parts = gt251(cue);
    options.cue = parts.cue.empty() ? MT_cut_cue(parts.title) : qdUIbuildCue(parts.title, parts.cue);
    options.associativity = UI_XFORM_coordinates_only;
    options.keep_smart_csys = keeps_object;
    if (!keeps_object) options.interpart_selection = UI_XFORM_interpart_unlinked;
    // A code outside the table leaves the method that UI_XFORM_init_options set. Code 15, for
    // example, starts with Dynamic, and Dynamic is reported as 15 again.
    if (*code >= 0 && *code < std::ssize(method_of_code)) options.method = method_of_code[*code];

    const SEL_pushed_scope scope(SEL_SCOPE_ANY_PART);
    int answer = 0;
    // Success takes both MT_OK and an object. MT_OK with a null tag is reported as Cancel.
    const tag_t made = UI_XFORM_construct(&options, &answer);
    *response = answer == MT_OK && made ? RESPONSE_OK : answer == MT_BACK ? RESPONSE_BACK : RESPONSE_CANCEL;
    if (*response != RESPONSE_OK) return made;

    // The axes are read from the object that was made, but the origin comes from the options.
    write(v6062(made).axes, matrix);
    write(options.origin, origin);
    *code = options.method < std::ssize(code_of_method) ? code_of_method[options.method] : code_of_others;
    // Callers that want just the numbers get no tag, so the object is logged for deletion. This
    // comes after its axes have been read.
    if (!keeps_object) UPDATE_log_entity_to_delete(made);
    trace("*** Printing output matrix and origin ***\n");
    for (int i = 0; i < 9; ++i) trace(" -- matrix[%d] = %f\n", i, matrix[i]);
    for (int i = 0; i < 3; ++i) trace(" --++ origin[%d] = %f\n", i, origin[i]);
    return made;
}

void v6040(const C_MSG_PTR* cue, int* code, const void*, int* response, double matrix[9], double origin[3]) {
    construct(*cue, false, code, response, matrix, origin);
}
tag_t v6041(const C_MSG_PTR* cue, int* code, const void*, int* response, double matrix[9], double origin[3]) {
    return construct(*cue, true, code, response, matrix, origin);
}
void v6030(const C_MSG_PTR* cue, int* code, int* response, double matrix[9], double origin[3]) {
    forget_indication();
    v6040(cue, code, nullptr, response, matrix, origin);
}

// ---- Points and lines ----
static constexpr int no_options = 0;

// The point is passed in as well as out: v6032 fills it with the default position before the call.
static int ask_position(const C_MSG_PTR& cue, double point[3]) {
    int method = 0, response = 0;
    b401(&cue, &method, &no_options, &response, point);
    return response;
}

namespace {
// The constructor makes the pick, so the object exists with its response already set; check
// response and tag before calling ask_ends.
struct PickedLine {
    int response = 0;
    tag_t tag = NULL_TAG;
    double position[3] = {};

    PickedLine(const C_MSG_PTR& cue, std::initializer_list<int> types) {
        const SEL_saved_mask saved;
        b120();
        for (const int type : types) b123(type);
        // The highlighted objects have to be listed before the pick. Afterwards there would be no
        // telling whether the line was lit already, and the destructor spares a line that was.
        const std::vector<tag_t> lit = DSS_HILT_ask_highlighted();
        b109(&cue, &no_options, &response, position, &tag);
        m_was_lit = std::ranges::count(lit, tag);
    }
    // A copy would run the destructor's cleanup a second time for the same line.
    PickedLine(const PickedLine&) = delete;
    ~PickedLine() {
        if (tag && !m_was_lit) gt310(tag);
    }
    // The one that is nearer to the position first.
    std::array<Point3, 2> ask_ends(const double near[3]) const {
        // The pair is swapped when the position is nearer the end: a line from A to B picked near
        // B gives B, then A.
        const auto [start, end] = em20(tag);
        return em21(tag, read_point(near)) == EM_start ? std::array{start, end} : std::array{end, start};
    }

private:
    bool m_was_lit = false;
};
}  // namespace

void v6032(const C_MSG_PTR* cue, double first[3], double second[3], const double default_point[3], int* response) {
    constexpr int foreign_line = 74;
    do {
        const PickedLine line(gt250(*cue, C_MSG_make("Select Z-Axis")),
                              {RM_line, foreign_line, RM_section_edge, RM_section_segment, RM_silhouette});
        *response = line.response;
        if (ends_routine(*response) || !line.tag) return;
        double position[3] = {};
        if (default_point) write(read_point(default_point), position);
        *response = ask_position(*cue, position);
        // In a do-while, continue jumps to the condition. Back therefore picks the line afresh,
        // while Cancel and Extra leave the loop with both points unwritten.
        if (ends_routine(*response)) continue;
        const auto [near, far] = line.ask_ends(position);
        write(near, first);
        write(far, second);
    } while (*response == RESPONSE_BACK);
}

void v6065(const C_MSG_PTR* cue, double first[3], double second[3], double third[3], int* response) {
    double* const points[] = {first, second, third};
    // Back steps to the previous point: at Point 2 it asks for Point 1 again. Back at Point 1
    // makes the index -1, which ends the loop with the response still Back.
    for (int at = 0; at >= 0 && at < std::ssize(points); at += *response == RESPONSE_BACK ? -1 : 1) {
        const C_MSG_PTR step = nledit("Point %i", at + 1);
        *response = ask_position(C_MSG_make(qdUIbuildCue(cue ? gt251(*cue).title : "", step.text)), points[at]);
        if (*response != RESPONSE_BACK && ends_routine(*response)) return;
    }
}

// ---- Planes ----
void v7017(const int* code, double matrix[9], double origin[3], int* response) {
    // Moves a plane by a distance towards the side on which the picked point lies. Matrix and
    // origin are both input and output, and are written just when the routine succeeds.
    const C_MSG_PTR title = C_MSG_make("Plane Par at Dist");
    while (true) {
        int method = 0;
        tag_t entity = NULL_TAG;
        double given[3] = {}, distance = 0;
        b4001(&title, &method, &no_options, response, &entity, given);
        expect_answer(*response, "v7017", "b4001");
        if (ends_routine(*response)) return;
        gt118(C_MSG_make("Plane Par at Dist*Enter Distance"), C_MSG_make_menu("Distance*"), &distance, response);
        expect_answer(*response, "v7017", "gt118");
        // Back at the distance returns to the point; Back at the point leaves the routine.
        if (*response == RESPONSE_BACK) continue;
        if (ends_routine(*response)) return;

        const Point3 point = from_work_part()(read_point(given));
        Transform plane{read_point(origin), read_matrix(matrix)};
        // The point is already in displayed space, so a plane given in the work part must be
        // brought there before the two are compared.
        if (*code == V7_given_in_work_part) plane = from_work_part()(plane);
        const double height = VEC3_dot(point - plane.origin, plane.axes.z);
        // A point on the plane, within tolerance, picks out no side, so the routine asks again.
        if (std::abs(height) <= EQ_ask_length_tolerance()) {
            gt112(C_MSG_make("No Direction Defined"));
            continue;
        }
        // Moves the origin to the foot of the point. For the plane z = 0 and the point (3, 4, 5)
        // the height is 5 and the foot (3, 4, 0); a distance of 2 then gives (3, 4, 2), or (3, 4,
        // -2) for a point below.
        if (*code == V7_given_in_work_part) plane.origin = point - height * plane.axes.z;
        write(plane.axes, matrix);
        write(plane.origin + (height > 0 ? distance : -distance) * plane.axes.z, origin);
        acom.mode = 0;
        *response = RESPONSE_OK;
        return;
    }
}

void v7018(const void*, const int* code, double plane[4], int* response, double matrix[9], double origin[3]) {
    while (true) {
        const PickedLine line(C_MSG_make("Perp Plane Thru Line*Select Line"), {RM_line});
        *response = line.response;
        expect_answer(*response, "v7018", "b109");
        if (ends_routine(*response) || !line.tag) return;
        // The end nearer the pick comes first, so the far end becomes the origin and the direction
        // runs towards the picked end.
        const auto [picked_end, start] = line.ask_ends(line.position);
        write(start, origin);

        Vector3 normal = read_matrix(matrix).z;
        if (*code == V7_given_in_work_part) {
            // The fourth number completes the plane equation in work space, so that normal · p +
            // plane[3] = 0 at the start point. With the normal (0, 0, 1) and a start at z = 7 it
            // becomes -7. The normal is then turned into displayed space, where the line's ends
            // are.
            plane[3] = -VEC3_dot(read_vector(plane), to_work_space({start}).origin - Point3());
            normal = from_work_part()(read_vector(plane));
        }
        // With the line along the normal the two directions give no axes, so the user is told and
        // picks again.
        if (Matrix3 axes; MTX3_init(axes, picked_end - start, normal)) {
            write(axes, matrix);
            forget_indication();
            *response = RESPONSE_OK;
            return;
        }
        gt112(C_MSG_make("Line Perp to Plane"));
    }
}
