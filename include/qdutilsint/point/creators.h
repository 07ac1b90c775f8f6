// Making the point that a step has decided on. Each creator reads the picks and numbers of the frame, deletes the point
// that it supersedes, and leaves the new one in `pt_tag` and its place in the work part in `point`. A new point is
// internal (spacework/so.h). Failures are thrown.
#pragma once
#include "corebase/text.h"
#include "qdutilsint/point/frame.h"

// ---- From coordinates and expressions ----
QDUTILSINT_EXPORT void POINT_create_dumb_point(UI_POINT_frame_s* frame, bool adjust,
                                               int* status);  // at `point`; `adjust`: that is in the displayed part
QDUTILSINT_EXPORT bool POINT_create_smart_pt_3_exp(UI_POINT_frame_s* frame);  // at `point`, with three new expressions
QDUTILSINT_EXPORT void POINT_base_pt_data(UI_POINT_frame_s* frame, int* status);  // from the coordinate fields
QDUTILSINT_EXPORT void POINT_csys_base_pt_data(UI_POINT_frame_s* frame, int* status);
QDUTILSINT_EXPORT void POINT_point_expression(UI_POINT_frame_s* frame);

// ---- From one object; types are its type and subtype ----
QDUTILSINT_EXPORT bool POINT_existing_pt(UI_POINT_frame_s* frame, tag_t object, int entity_type,
                                         int* status);  // false: it gives no point
QDUTILSINT_EXPORT void POINT_center_pt_selection(UI_POINT_frame_s* frame, tag_t object, const int types[2],
                                                 int* status);
QDUTILSINT_EXPORT void POINT_end_pt_selection(UI_POINT_frame_s* frame, tag_t curve, int* status);
QDUTILSINT_EXPORT void POINT_control_point(UI_POINT_frame_s* frame, tag_t object, bool at_middle, int* status);
QDUTILSINT_EXPORT void POINT_quad_point(UI_POINT_frame_s* frame, tag_t curve, int* status);
QDUTILSINT_EXPORT void POINT_angle_data(UI_POINT_frame_s* frame, int* status);
QDUTILSINT_EXPORT void POINT_on_curve(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void POINT_on_surface(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void POINT_SplinePolePoint(UI_POINT_frame_s* frame, tag_t spline, int index, int* status);
QDUTILSINT_EXPORT void POINT_SplineDefiningPoint(UI_POINT_frame_s* frame, tag_t spline, int index, int* status);
// The first finds `point`, in the displayed part; the second makes the point there.
QDUTILSINT_EXPORT void POINT_inferred_pt_selection(UI_POINT_frame_s* frame, tag_t object, const int types[2],
                                                   bool use_centre, bool* centre_found, bool* on_face);
QDUTILSINT_EXPORT void POINT_inferred_pt(UI_POINT_frame_s* frame, tag_t object, const int types[2], bool* use_centre,
                                         bool skip_parameter, int drafting_centre, int* status);
// None for the occurrence of one of the work part's own ports that the work part doesn't have as an occurrence.
QDUTILSINT_EXPORT tag_t mapPortOccurrenceToWorkPart(tag_t port);

// ---- From two ----
QDUTILSINT_EXPORT void POINT_between_two_points(UI_POINT_frame_s* frame, tag_t first, tag_t second);
QDUTILSINT_EXPORT UI_POINT_response_t POINT_int_curve_curve(UI_POINT_frame_s* frame, tag_t second, int* status);
QDUTILSINT_EXPORT UI_POINT_response_t POINT_int_surface_curve(UI_POINT_frame_s* frame, tag_t curve, int* status);

// ---- Offsets from `offset_base` ----
QDUTILSINT_EXPORT void POINT_rect_offset_data(UI_POINT_frame_s* frame, int* status);
QDUTILSINT_EXPORT void POINT_cyl_offset_data(UI_POINT_frame_s* frame, int* status);
QDUTILSINT_EXPORT void POINT_sph_offset_data(UI_POINT_frame_s* frame, int* status);
QDUTILSINT_EXPORT UI_POINT_response_t POINT_vector_offset_dist_data(UI_POINT_frame_s* frame, int* status);
QDUTILSINT_EXPORT void POINT_curve_length_data(UI_POINT_frame_s* frame, int direction, double distance, double percent,
                                               int* status);

// ---- For editing: a point like a loaded one, from the frame's objects and expressions. They delete nothing. ----
QDUTILSINT_EXPORT void POINT_create_from_expressions(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void POINT_create_point_expression(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void POINT_create_existing(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void POINT_create_center_pt(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void POINT_create_on_curve(UI_POINT_frame_s* frame, tag_t scalar);
QDUTILSINT_EXPORT void POINT_create_on_surface(UI_POINT_frame_s* frame, tag_t u_scalar, tag_t v_scalar);
QDUTILSINT_EXPORT void POINT_create_quad_pt(UI_POINT_frame_s* frame, int index);
QDUTILSINT_EXPORT void POINT_create_at_angle(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void POINT_create_between_pt(UI_POINT_frame_s* frame, tag_t scalar);
QDUTILSINT_EXPORT void POINT_CreateSplinePole(UI_POINT_frame_s* frame, int index);
QDUTILSINT_EXPORT void POINT_CreateSplineDefiningPoint(UI_POINT_frame_s* frame, int index);
QDUTILSINT_EXPORT void POINT_create_curve_intersect(UI_POINT_frame_s* frame, tag_t help_point);
QDUTILSINT_EXPORT void POINT_create_curve_intersect_extension(UI_POINT_frame_s* frame, tag_t help_point);
QDUTILSINT_EXPORT void POINT_create_surface_intersect(UI_POINT_frame_s* frame, tag_t help_point);
QDUTILSINT_EXPORT void POINT_create_offset_on_curve(UI_POINT_frame_s* frame, tag_t scalar);

// ---- How a point is defined ----
enum POINT_type_e {
    POINT_ON_CURVE,
    POINT_EXTRACTED,
    POINT_OFFSET,
    POINT_CENTER,
    POINT_TWO_CURVES,
    POINT_SURFACE_CURVE,
    POINT_THREE_SCALARS,
    POINT_AT_ANGLE,
    POINT_ALONG_CURVE,
    POINT_ON_SURFACE,
    POINT_BETWEEN,
    POINT_IN_CSYS,
    POINT_BY_EXPRESSION,
    POINT_QUADRANT,
    POINT_SPLINE_POLE,
    POINT_SPLINE_DEFINING_POINT,
    POINT_OTHER  // or fixed. Callers know these numbers, so a new type comes after it.
};
QDUTILSINT_EXPORT int POINT_get_point_type(tag_t point);  // a POINT_type_e
QDUTILSINT_EXPORT UI_POINT_offset_method_t POINT_get_offset_type(tag_t point);
// With the option the value is a share of the curve's length, from 0 to 1; SCALAR_ask_source leads to a percentage.
QDUTILSINT_EXPORT void POINT_get_distance_along_curve(tag_t point, tag_t* base, tag_t* scalar, int* option,
                                                      bool* reverse, tag_t* curve, double* value);
QDUTILSINT_EXPORT void POINT__load_offset_data(UI_POINT_frame_s* frame);  // of `point_tag`, for `offset_method`
// `curve_distance` and `curve_percent` become those from `point` to `point_tag`.
QDUTILSINT_EXPORT void POINT_set_distance_along_curve(UI_POINT_frame_s* frame, tag_t curve);

// ---- Where markers are drawn ----
enum { POINT_ALL_VIEWS = 0, POINT_ANY_VIEW = -1, POINT_ON_SHEET = -4 };  // in place of a view's number
QDUTILSINT_EXPORT void POINT_ask_temp_display_origin(UI_POINT_frame_s* frame, const QDS::Math::Point3* point,
                                                     QDS::Math::Point3* shown, int* vseq);
QDUTILSINT_EXPORT void POINT_ask_temp_display_vec(UI_POINT_frame_s* frame, const QDS::Math::Vector3* vector,
                                                  QDS::Math::Vector3* shown, int* vseq);

// ---- Taking back, in the constructor's dialog only. Only internal points are deleted. ----
QDUTILSINT_EXPORT void POINT_delete_old_point(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void POINT_delete_point(UI_POINT_frame_s* frame, tag_t point);
QDUTILSINT_EXPORT void POINT_delete_offset_base_point(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void POINT_removeParameters(tag_t point);  // it stays where it is

// ---- Between the work part and the terms of `coord_reference` ----
QDUTILSINT_EXPORT QDS::Math::Point3 POINT_map_abs_to_current(UI_POINT_frame_s* frame,
                                                             const QDS::Math::Point3* absolute);
QDUTILSINT_EXPORT QDS::Math::Point3 POINT_map_current_to_abs(UI_POINT_frame_s* frame, const QDS::Math::Point3* current);

QDUTILSINT_EXPORT void POINT_create_expression(tag_t* expression, const QDS::UString& rhs, const QDS::UString& name,
                                               QDS::Part::Unit::MeasureRef measure, tag_t part_object);
QDUTILSINT_EXPORT int POINT_filter_object(UI_POINT_frame_s* frame, tag_t object,
                                          const int types[2]);  // 1: the present method can use it
QDUTILSINT_EXPORT void POINT_cursor_pt_position(
    UI_POINT_frame_s* frame);  // on a drawing: finds the view of `point`, and maps it into the model
