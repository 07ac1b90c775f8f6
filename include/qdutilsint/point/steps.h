// The steps of the point constructor. A method's option step sets up the selection; its other steps take a pick or
// typed numbers, and answer UI_POINT_DONE when that has given their result.
#pragma once
#include "qdutilsint/point/run.h"

// ---- A method is chosen ----
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__inferred_pt_option(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__toolbar_inferred_pt_option(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__cursor_pt_option(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__exist_pt_option(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__end_pt_option(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__control_pt_option(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__intersect_pt_option(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__center_pt_option(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__angle_pt_option(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__quad_pt_option(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__on_curve_option(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__on_surface_option(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__csys_pt_option(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__project_pt_option(UI_POINT_frame_s* frame);

// ---- One pick or position ----
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__inferred_pt_selection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__cursor_pt_position(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__exist_pt_selection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__end_pt_selection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__control_pt_selection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__center_pt_selection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__quad_pt_selection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__angle_pt_selection(UI_POINT_frame_s* frame);

// ---- Snaps and splines ----
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__toolbar_infer_selection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__CreateDumbPointAtSnapPosition(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__bounded_grid_pt_position(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__SplinePoleSelection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__SplineDefptSelection(UI_POINT_frame_s* frame);

// ---- On a curve, on a face, between two points ----
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__on_curve_selection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__on_curve_section_selection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__on_surf_selection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__on_curve_parm_data_input(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__on_surf_parms_data_input(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__location_parm_data_input(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void UI_POINT__calc_curve_point(
    UI_POINT_frame_s* frame);  // `point`, from `picked_object` and `parms`
QDUTILSINT_EXPORT void UI_POINT__calc_surface_point(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT bool UI_POINT__hide_surface_uv_parms(tag_t face);  // it has none

// ---- Two picks ----
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__intersect_1st_selection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__intersect_2nd_selection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__intersect_1st_selection_intent(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__intersect_2nd_selection_intent(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__project_1st_selection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__project_2nd_selection(UI_POINT_frame_s* frame);

// ---- Fields ----
QDUTILSINT_EXPORT void UI_POINT__set_input_coord_values(UI_POINT_frame_s* frame, int count,
                                                        double values[]);  // their texts
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__base_pt_data_input(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__csys_base_pt_data_input(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__angle_data_input(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__create_point_expression(UI_POINT_frame_s* frame);

// ---- Offsets ----
QDUTILSINT_EXPORT void UI_POINT__offset_mode_change(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__offset_data_input(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__vector_offset_dist_data_input(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__offset_curve_data_input(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__curve_offset_selection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__set_offset_curve(UI_POINT_frame_s* frame, tag_t curve);
QDUTILSINT_EXPORT void UI_POINT__offset_base(UI_POINT_frame_s* frame);                  // the point so far becomes it
QDUTILSINT_EXPORT void UI_POINT__offset_base_respecify(UI_POINT_frame_s* frame, bool);  // makes the offset again
QDUTILSINT_EXPORT void UI_POINT__offset_reject(UI_POINT_frame_s* frame);

// ---- Markers ----
QDUTILSINT_EXPORT void UI_POINT__display_temp_pt(UI_POINT_frame_s* frame, QDS::Math::Point3* point);
QDUTILSINT_EXPORT void UI_POINT__displayVectorConehead(UI_POINT_frame_s* frame);

// ---- Editing ----
// Fills the frame with the definition of `point_tag`, and makes a point like it. Throws what keeps it from that.
QDUTILSINT_EXPORT void UI_POINT__get_point_data(UI_POINT_options_s* options, UI_POINT_frame_s* frame);
