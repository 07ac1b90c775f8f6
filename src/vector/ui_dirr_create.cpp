// Which creation a method runs, and those that need no curve and no face.
#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "corebase/interfaces.h"
#include "modelaid/mesh_utilities.h"
#include "modelstore/foreign_types.h"
#include "numerix/angles.h"
#include "numerix/wcs.h"
#include "scriptrec/direction.h"
#include "scriptrec/update.h"
#include "spacework/csystem.h"
#include "spacework/geom_functions.h"
#include "src/vector/ui_dirr_private.h"
#include "viewkit/dss_view.h"

using namespace QDS;
using Frame = UI_DIRR_frame_s;
using Method = UI_DIRR_base_method_t;
using Math::Point3, Math::Vector3;
using OrvaneOpen::DirectionCollection, OrvaneOpen::AxisCollection;

// What the call makes; or null, when its error has been shown.
template <class F> static tag_t guarded(Frame* frame, F make, int line = std::source_location::current().line()) {
    // The default for line is evaluated where guarded is called, so an error is passed on with the
    // caller's line and not with one in here.
    tag_t made = NULL_TAG;
    const auto run = [&] {
        // The assignment happens only if make returns. When it throws, made keeps its null, and
        // that null is what tells callers to skip UI_DIRR__finish.
        made = make();
        return 0;
    };
    if (const int error = ERROR_catch(UI_DIRR__source, run, line)) {
        UI_DIRR__report_create_error(frame, error);
        frame->status_text = UI_DIRR__not_created;
    }
    return made;
}

static tag_t make_fixed(Frame* frame, const Point3& origin, const Vector3& vector) {
    // The two collections are called with the same arguments, so one choice here serves axis and
    // direction alike. Nothing is converted on the way: callers bring origin and vector into the
    // work part's space beforehand.
    const auto& create = UI_DIRR__makes_axis(frame) ? AxisCollection.CreateAxis : DirectionCollection.CreateDirection;
    return guarded(frame, [&] { return UI_DIRR__make(frame, create, origin, vector); });
}

// Asked anew at each use, so the result follows a change of work part.
static Math::Transform to_work_part() { return CONTEXT_ask_transform(CONTEXT_displayed_space, CONTEXT_work_space); }
static Vector3 ask_row(const Math::Matrix3& axes, int row) { return row == 0 ? axes.x : row == 1 ? axes.y : axes.z; }

// ---- From numbers ----
static bool is_work_axis(Method method) { return method >= UI_DIRR_XC && method <= UI_DIRR_NEG_ZC; }

namespace {
// Ties a view method to the matrix row it reads (0 for x, 1 for y, 2 for z) and to its three
// descriptions. The table below is filled by position, so the order of the fields matters.
struct ViewMethod {
    Method method;
    int row;
    const char *of_view, *against_view, *of_plane;
};
}  // namespace
static const ViewMethod view_methods[] = {
    {UI_DIRR_VIEW_DIRECTION, 2, "vector direction of current view", "vector direction oppposite current view",
     "vector direction of specified plane Z-axis"},
    {UI_DIRR_VIEW_HORIZONTAL, 0, "vector direction of view X-axis", "vector direction of view X-axis",
     "vector direction of specified plane X-axis"},
    {UI_DIRR_VIEW_VERTICAL, 1, "vector direction of view Y-axis", "vector direction of view Y-axis",
     "vector direction of specified plane Y-axis"}};

static const ViewMethod* find_view_method(Method method) {
    // Null means that the method is not in the table, and callers use this as their test for a
    // view method.
    const auto found = std::ranges::find(view_methods, method, &ViewMethod::method);
    return found == std::end(view_methods) ? nullptr : found;
}

static Vector3 ask_view_axis(const Frame* frame, const ViewMethod& view) {
    const tag_t plane = frame->plane_xform;
    const bool of_plane = UI_DIRR__uses_plane(frame, view.method);
    // The plane's type is asked only when a plane is in use, so plane_xform may be null otherwise.
    // A coordinate system and a transform keep their axes in different places, hence the two ways
    // of reading them.
    const Math::Matrix3 axes = !of_plane                              ? DSS_VIEW_ask_3x3(DSS_VIEW_ask_work_view())
                               : RM_ask_entity_type(plane) == RM_csys ? v6062(plane).axes
                                                                      : XFORM_ask_value(plane).axes;
    // The sign is applied here, so the caller must not reverse the result again.
    return (frame->reverse ? -1 : 1) * ask_row(axes, view.row);
}

static const char* describe_values(const Frame* frame, Method method) {
    static const char* const axes[3][2] = {{"vector direction of X-axis", "vector direction opposite of X-axis"},
                                           {"vector direction of Y-axis", "vector direction opposite of Y-axis"},
                                           {"vector direction of Z-axis", "vector direction opposite of Z-axis"}};
    const char* const typed = "Vector created from coordinate values";
    // Typed coordinates outrank the method: once text_entry is set, no axis or view is named.
    if (frame->text_entry) return typed;
    if (method == UI_DIRR_INFERRED)
        return axes[frame->csys_axis == 0 || frame->csys_axis == 1 ? frame->csys_axis : 2][frame->reverse];
    // This needs the six work axis methods to be consecutive, the three positive ones first. A
    // method four places after UI_DIRR_XC gives 4 % 3 = 1, the Y row. Being a negative one it
    // takes the opposite text, unless reverse is set too: then the two negations cancel and the
    // plain Y text is chosen.
    if (is_work_axis(method)) return axes[(method - UI_DIRR_XC) % 3][(method >= UI_DIRR_NEG_XC) != frame->reverse];
    const ViewMethod* view = find_view_method(method);
    if (!view) return typed;
    // A plane's text is the same whether or not the direction is reversed.
    return UI_DIRR__uses_plane(frame, method) ? view->of_plane : frame->reverse ? view->against_view : view->of_view;
}

int UI_DIRR__create_from_values(Frame* frame) {
    // Returns 1 only for a vector of zero length. A creation that fails returns 0 as well, because
    // guarded has already reported it.
    const Method method = UI_DIRR_ask_method(frame);
    // Must come before i, j and k are read, as the conversion brings them up to date from the
    // spherical input.
    if (frame->options.coord_form == UI_DIRR_SPHERICAL) UI_DIRR__convert_spherical_coords(frame);
    UI_DIRR__trace("data after update: i = %f, j = %f, k = %f\n", frame->i, frame->j, frame->k);
    const ViewMethod* view = find_view_method(method);
    const Vector3 values{frame->i, frame->j, frame->k};
    // For a view method the direction comes from the view or plane and the typed numbers play no
    // part in it. Otherwise i, j and k are meant along the work coordinate system's axes and are
    // turned into absolute ones.
    const Vector3 absolute = view ? ask_view_axis(frame, *view) : mapvwa(values);
    // Tested before anything is made, since no direction can be had from a null vector such as 0,
    // 0, 0. Typed coefficients leave the condition as it was, while other methods fall back to
    // having nothing yet.
    if (VEC3_mag(absolute) <= VEC3_length_tolerance) {
        if (method != UI_DIRR_BY_COEFFICIENTS) frame->condition = UI_DIRR_NOTHING_YET;
        frame->vector = NULL_TAG;
        UI_DIRR__show_error(frame, UI_DIRR__title, "Vector of zero length entered.");
        return 1;
    }

    // These methods say nothing about a place, so the vector starts at the work coordinate
    // system's origin. If the options already carry a vector, or the method is another one,
    // base_point is used and must have been set before.
    const bool from_work_origin =
        !frame->options.vector && (view || is_work_axis(method) || method == UI_DIRR_BY_COEFFICIENTS);
    // The work origin is converted into the work part's space here, but base_point is taken as it
    // stands.
    const tag_t made =
        make_fixed(frame, from_work_origin ? to_work_part()(wcs.origin) : frame->base_point, to_work_part()(absolute));
    if (!made) return 0;
    // Stored only after success, so a failed attempt leaves the last good values in the options.
    frame->options.values = values;
    UI_DIRR__finish(frame, made, describe_values(frame, method));
    return 0;
}

void UI_DIRR__create_angle(Frame* frame) {
    UI_DIRR__trace("UI_DIRR__create_angle, angle is %f\n", frame->options.angle);
    // The options hold degrees. The angle is measured in the XY plane of the work coordinate
    // system, from X towards Y: 0 gives (1, 0, 0) and 90 gives (0, 1, 0), before the mapping to
    // absolute axes.
    const double angle = frame->options.angle * Math::degree;
    // A fixed origin is used unconverted, so it has to be in the work part's space already.
    const Point3 origin = frame->fixed_available ? frame->options.origin : to_work_part()(wcs.origin);
    if (const tag_t made = make_fixed(frame, origin, to_work_part()(mapvwa({std::cos(angle), std::sin(angle), 0}))))
        UI_DIRR__finish(frame, made, "vector at given angle from horizontal");
}

// By way of the values, which are in the terms of what the user sees.
void UI_DIRR__create_csys_axis(Frame* frame) {
    frame->options.existing_csys = 1;
    UI_DIRR__remove_axis_highlight(frame);
    const Math::Transform csys = v6062(frame->constraint_tag[0]);
    // Under the inferred method UI_DIRR__create_from_values starts the vector at base_point, which
    // puts it at the coordinate system's own origin.
    frame->base_point = csys.origin;
    // The sign goes into the numbers themselves. UI_DIRR__create_from_values then uses reverse
    // only to choose the text, so an X axis (1, 0, 0) is turned once, to (-1, 0, 0), and described
    // as opposite.
    const Vector3 axis = (frame->reverse ? -1 : 1) * ask_row(csys.axes, frame->csys_axis);
    // Runs the mapping of UI_DIRR__create_from_values backwards, from the work part to absolute
    // and on to the work coordinate system. That call undoes both steps and arrives at the same
    // axis again.
    UI_DIRR__assign_values(frame, mapvaw(to_work_part().inverse()(axis)));
    UI_DIRR__create_from_values(frame);
}

// ---- From objects ----
void UI_DIRR__create_two_points(Frame* frame) {
    if (!ERROR_check(frame->constraint_tag[0] && frame->constraint_tag[1], UI_DIRR__source,
                     "vecF->constraint_tag[0] != NULL_TAG && vecF->constraint_tag[1] != NULL_TAG"))
        return;
    const int type = RM_ask_entity_type(frame->constraint_tag[0]);
    // A point cannot be paired with a routing point. Mixed or other types end here without a
    // vector and without a message.
    if (type != RM_ask_entity_type(frame->constraint_tag[1]) || (type != RM_point && type != RM_routing_point)) return;
    const auto& between =
        type == RM_point ? DirectionCollection.CreateBetweenPoints : DirectionCollection.CreateBetweenRoutingPoints;
    const tag_t made = guarded(frame, [&] {
        // This may replace the tags, so they are read only after it.
        UI_DIRR__bring_points_into_one_space(frame);
        // The flag serves as the index: unset, the vector runs from tag 0 to tag 1, and set, from
        // tag 1 to tag 0. An axis goes through whichever point is the start.
        const tag_t from = frame->constraint_tag[frame->reverse], to = frame->constraint_tag[!frame->reverse];
        const tag_t direction = UI_DIRR__make(frame, between, from, to);
        return UI_DIRR__makes_axis(frame) ? UI_DIRR__make(frame, AxisCollection.CreateThroughPoint, from, direction)
                                          : direction;
    });
    if (made)
        UI_DIRR__finish(frame, made,
                        frame->reverse ? "vector from second to first point" : "vector from first to second point");
}

void UI_DIRR__create_datum_plane(Frame* frame) {
    const tag_t made = guarded(frame, [frame] {
        tag_t direction = NULL_TAG;
        // The call reports failure by a code. Raising it makes it an exception, which guarded
        // catches and shows.
        ERROR_raise_if(JAUTL_DIRECTION_COLLECTION_create_direction_planar_object(
            frame->options.part, frame->constraint_tag[0], frame->reverse, frame->options.update_option, &direction));
        return direction;
    });
    if (made)
        UI_DIRR__finish(frame, made,
                        frame->reverse ? "vector opposite normal to datum plane" : "vector normal to datum plane");
}

void UI_DIRR__create_datum_axis(Frame* frame) {
    const tag_t made = guarded(frame, [frame] {
        return UI_DIRR__make(frame, DirectionCollection.CreateAlongDatumAxis, frame->constraint_tag[0], frame->reverse);
    });
    if (made)
        UI_DIRR__finish(frame, made,
                        frame->reverse ? "vector opposite direction of datum axis" : "vector direction of datum axis");
}

static void UI_DIRR__create_by_expression(Frame* frame) {
    // There is no guarded here, so an error leaves this function and reaches the caller of
    // UI_DIRR__create_vector. The direction is made in the work part, named outright.
    const tag_t made = UI_DIRR__make_in(CONTEXT_ask_work_part(), frame, DirectionCollection.CreateFromExpression,
                                        frame->expression, frame->reverse);
    UI_DIRR__finish(frame, made, "Vector created from coordinate values");
}

static void UI_DIRR__create_port_align(Frame* frame) {
    const tag_t made = guarded(frame, [frame] {
        // The picked object only leads to the port. The port found replaces it in both tag arrays,
        // so later steps see the port.
        ERROR_raise_if(
            OrvaneOpen::PortCollection.FindPort.journalled(frame->occ_constraint_tag[0], &frame->constraint_tag[0]));
        frame->occ_constraint_tag[0] = frame->constraint_tag[0];
        return UI_DIRR__make(frame, DirectionCollection.CreateAlongPort, frame->constraint_tag[0], frame->reverse);
    });
    // Here the client's callback is run even when nothing was made, where the neighbouring
    // creations just return.
    if (!made) return UI_DIRR__invoke_vector_callback(frame);
    UI_DIRR__finish(frame, made,
                    frame->reverse ? "Vector created opposite port alignment" : "Vector created along port alignment");
}

static void create_from_mesh(Frame* frame, bool with_point) {
    auto* meshes = System::GetInterface<ModlSubdivUI::IMeshUtilities>();
    const tag_t piece = frame->constraint_tag[0];
    // Stays the options' origin for a normal. AskDirection overwrites it with a point of its own.
    Point3 origin = frame->options.origin;
    Vector3 vector;
    // Without the mesh interface, or when the query finds no direction, nothing is made and
    // nothing is shown.
    if (!meshes || !(with_point ? meshes->AskDirection(piece, &vector, &origin) : meshes->AskNormal(piece, &vector)))
        return;
    // The reverse flag turns only what AskNormal gave. A direction that came with its own point is
    // used as found.
    if (const tag_t made = make_fixed(frame, origin, frame->reverse && !with_point ? -vector : vector))
        UI_DIRR__finish(frame, made, "Vector created from coordinate values");
}

// ---- Which of them ----
static bool has_object(const Frame* frame) {
    return ERROR_check(frame->constraint_tag[0], UI_DIRR__source, "vecF->constraint_tag[0] != NULL_TAG");
}
static void UI_DIRR__create_curve_or_datum_axis(Frame* frame) {
    if (!has_object(frame)) return;
    // Serves both the curve and the datum axis method: what was picked decides, not which of the
    // two methods is set.
    if (UI_DIRR__is_axis_object(frame->constraint_tag[0]))
        UI_DIRR__create_datum_axis(frame);
    else
        UI_DIRR__create_edge_curve(frame);
}
static void UI_DIRR__create_on_face_or_plane(Frame* frame) {
    if (!has_object(frame)) return;
    if (UI_DIRR__is_planar_object(frame->constraint_tag[0]))
        UI_DIRR__create_datum_plane(frame);
    else
        UI_DIRR__create_face(frame);
}

static void create_inferred(Frame* frame) {
    using Handlers = Geometry::GeomFunctionsFactory;
    const tag_t object = frame->constraint_tag[0];
    const int type = RM_ask_entity_type(object), subtype = RM_ask_entity_subtype(object);
    // The tests run from top to bottom and the first match wins, so a new kind of object has to go
    // above any broader test that would also accept it.
    if (UI_DIRR__is_planar_object(object)) return UI_DIRR__create_datum_plane(frame);
    if (UI_DIRR__is_axis_object(object)) return UI_DIRR__create_datum_axis(frame);
    if (UI_DIRR__is_face(object)) {
        // Has to run before UI_DIRR__create_face, which works from the state of the frame.
        UI_DIRR__process_nonplanar_face(frame);
        return UI_DIRR__create_face(frame);
    }
    if (type == RM_mesh_body && (subtype == RM_face || subtype == RM_edge))
        return create_from_mesh(frame, subtype == RM_face);
    // A single point is not enough for this branch, as UI_DIRR__create_two_points insists on a
    // second tag.
    if (type == RM_point || Handlers::GetPointHandlerForTypeAndSubtype(type, subtype))
        return UI_DIRR__create_two_points(frame);
    if (UI_DIRR__is_curve_or_edge(object) || Handlers::GetEdgeHandlerForTypeAndSubtype(type, subtype))
        return UI_DIRR__create_edge_curve(frame);
    if (type == RM_routing_port) return UI_DIRR__create_port_align(frame);
    if (type == RM_csys) return UI_DIRR__create_csys_axis(frame);
    // Reached only by a type that no test above accepts, which means that something was let
    // through the selection without a creation to match it.
    ERROR_assertion_failed(UI_DIRR__source, __LINE__, "Unrecognized type %d!\n", type);
}

int UI_DIRR__create_vector(Frame* frame) {
    // Finishing a vector can run client callbacks, and one of them may free the frame. The guard
    // keeps it alive until this function returns.
    const UI_DIRR_inside inside(frame);
    frame->creating = true;
    UI_DIRR_erase_temp_display(frame);
    // The frame's tag is cleared before the old vector is put on the delete list. If that call
    // raises, the frame no longer refers to a vector that is on its way out.
    if (frame->vector)
        ERROR_raise_if(OrvaneOpen::Update.AddToDeleteList.journalled(std::exchange(frame->vector, NULL_TAG)));

    // On Surface has no row of its own.
    const Method method = frame->options.method == UI_DIRR_ON_SURFACE ? UI_DIRR_ON_SURFACE : UI_DIRR_ask_method(frame);
    // Methods that rest on numbers go to the values. An inferred method with no object picked has
    // only the numbers to go by, so it joins them.
    if (is_work_axis(method) || method == UI_DIRR_VIEW_DIRECTION || method == UI_DIRR_BY_COEFFICIENTS ||
        method == UI_DIRR_FIXED || method == UI_DIRR_CONSTRUCTED ||
        (method == UI_DIRR_INFERRED && !frame->constraint_tag[0]))
        return UI_DIRR__create_from_values(frame);

    // Built once, on the first call. A method added here must not also pass the test above, which
    // returns before the table is looked at.
    static const std::map<Method, void (*)(Frame*)> creations{{UI_DIRR_INFERRED, create_inferred},
                                                              {UI_DIRR_TWO_POINTS, UI_DIRR__create_two_points},
                                                              {UI_DIRR_AT_ANGLE, UI_DIRR__create_angle},
                                                              {UI_DIRR_CURVE_AXIS, UI_DIRR__create_curve_or_datum_axis},
                                                              {UI_DIRR_DATUM_AXIS, UI_DIRR__create_curve_or_datum_axis},
                                                              {UI_DIRR_ON_CURVE, UI_DIRR__create_on_curve},
                                                              {UI_DIRR_FACE_NORMAL, UI_DIRR__create_on_face_or_plane},
                                                              {UI_DIRR_PLANE_NORMAL, UI_DIRR__create_on_face_or_plane},
                                                              {UI_DIRR_ON_SURFACE, UI_DIRR__create_on_surface},
                                                              {UI_DIRR_BY_EXPRESSION, UI_DIRR__create_by_expression}};
    // A method with no entry makes nothing and still returns 0. Success therefore has to be read
    // from the frame's vector, not from the return value.
    if (creations.contains(method)) creations.at(method)(frame);
    return 0;
}
