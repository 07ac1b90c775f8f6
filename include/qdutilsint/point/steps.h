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
QDUTILSINT_EXPORT bool UI_POINT__hide_surface_uv_parms(tag_t face);     // it has none
QDUTILSINT_EXPORT tag_t UI_POINT__occurrence_in_context(tag_t object);  // in the work component, or else itself

// ---- Two picks ----
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__intersect_1st_selection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__intersect_2nd_selection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__intersect_1st_selection_intent(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__intersect_2nd_selection_intent(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__project_1st_selection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__project_2nd_selection(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__intersection(UI_POINT_frame_s* frame);  // of the two picked objects
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__project_point(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void UI_POINT__drop_intersection_point(UI_POINT_frame_s* frame);
// One loop of curves, one piece of surface or one plane. Tells the user what else it is.
QDUTILSINT_EXPORT bool UI_POINT__IsFirstSIIntersectSelectionValid(tag_t object);

// ---- Fields ----
// The part in whose unit coordinates and offsets by three numbers are typed.
QDUTILSINT_EXPORT tag_t UI_POINT__ask_reference_part(const UI_POINT_frame_s* frame);
// A field that has an expression shows its name, and the value becomes that one's.
QDUTILSINT_EXPORT void UI_POINT__set_input_offset(UI_POINT_frame_s* frame, int index, double* value);
QDUTILSINT_EXPORT void UI_POINT__set_input_offset_values(UI_POINT_frame_s* frame, int first, int count,
                                                         double values[]);
QDUTILSINT_EXPORT void UI_POINT__set_input_coord_values(UI_POINT_frame_s* frame, int count,
                                                        double values[]);  // their texts
// In the constructor's dialog, the texts become the formulas of expressions; the dialog has worked out the values.
enum UI_POINT_field_kind_t : int {
    UI_POINT_CURVE_FIELD = 1,
    UI_POINT_ANGLE_FIELD,
    UI_POINT_FACE_FIELDS,
    UI_POINT_BETWEEN_FIELD,
    UI_POINT_CSYS_FIELDS,
    UI_POINT_NO_FIELDS = 9
};
QDUTILSINT_EXPORT void UI_POINT__get_coord_input_values(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void UI_POINT__get_offset_input_values(UI_POINT_frame_s* frame, int first, int count);
QDUTILSINT_EXPORT bool UI_POINT__get_parm_input_values(UI_POINT_frame_s* frame, int count, double values[],
                                                       tag_t expressions[], int kind);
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
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__cae_crv_offset_selection(UI_POINT_frame_s* frame, int type,
                                                                         int subtype);
QDUTILSINT_EXPORT bool UI_POINT__check_same_view(UI_POINT_frame_s* frame);  // base and curve; tells the user if not
QDUTILSINT_EXPORT void UI_POINT__offset_base(UI_POINT_frame_s* frame);      // the point so far becomes it
QDUTILSINT_EXPORT void UI_POINT__offset_base_respecify(UI_POINT_frame_s* frame, bool);  // makes the offset again
QDUTILSINT_EXPORT void UI_POINT__offset_reject(UI_POINT_frame_s* frame);

// ---- Markers; places are in the work part ----
QDUTILSINT_EXPORT void UI_POINT__display_temp_pt(UI_POINT_frame_s* frame, QDS::Math::Point3* point);
QDUTILSINT_EXPORT void UI_POINT__displayVectorConehead(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void UI_POINT__map_view_dependent(UI_POINT_frame_s* frame);  // `point` goes where it is shown

// ---- Editing ----
// Fills the frame with the definition of `point_tag`, and makes a point like it. Throws what keeps it from that.
QDUTILSINT_EXPORT void UI_POINT__get_point_data(UI_POINT_options_s* options, UI_POINT_frame_s* frame);
