/*
 * Supplies the steps of a point dialog: selections, typed input, offsets and previews. Each step
 * logs its name and leaves the frame untouched, and each one that returns a response returns
 * UI_POINT_CONTINUE, so the caller gets the same answer whatever the input. The steps share the
 * frame passed in, but none of them reads it, so they need no order among themselves yet. The void
 * steps give the caller no sign that nothing was done; only the log shows it.
 */
#include "qdutilsint/point/steps.h"
#include "src/pending/pending.h"

UI_POINT_response_t UI_POINT__toolbar_infer_selection(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__CreateDumbPointAtSnapPosition(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__bounded_grid_pt_position(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__SplinePoleSelection(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__SplineDefptSelection(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__on_curve_selection(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__on_curve_section_selection(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__on_surf_selection(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__on_curve_parm_data_input(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__on_surf_parms_data_input(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__location_parm_data_input(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
// No point is computed, so whatever position the frame held before the call is still there.
void UI_POINT__calc_curve_point(UI_POINT_frame_s*) { pending(); }
void UI_POINT__calc_surface_point(UI_POINT_frame_s*) { pending(); }
// Returns false for any tag, NULL_TAG included, since the tag isn't read.
bool UI_POINT__hide_surface_uv_parms(tag_t) { return pending(false); }
// The first and second picks are separate steps, yet neither records an object for the other to
// use.
UI_POINT_response_t UI_POINT__intersect_1st_selection(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__intersect_2nd_selection(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__intersect_1st_selection_intent(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__intersect_2nd_selection_intent(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__project_1st_selection(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__project_2nd_selection(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
// Neither the array nor the int before it is read, so no length or range is required yet.
void UI_POINT__set_input_coord_values(UI_POINT_frame_s*, int, double[]) { pending(); }
UI_POINT_response_t UI_POINT__base_pt_data_input(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__csys_base_pt_data_input(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__angle_data_input(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
// Gives back only a response; no expression is created.
UI_POINT_response_t UI_POINT__create_point_expression(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
void UI_POINT__offset_mode_change(UI_POINT_frame_s*) { pending(); }
UI_POINT_response_t UI_POINT__offset_data_input(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__vector_offset_dist_data_input(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__offset_curve_data_input(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
UI_POINT_response_t UI_POINT__curve_offset_selection(UI_POINT_frame_s*) { return pending(UI_POINT_CONTINUE); }
// The tag isn't stored, so a later offset step can't find the curve in the frame.
UI_POINT_response_t UI_POINT__set_offset_curve(UI_POINT_frame_s*, tag_t) { return pending(UI_POINT_CONTINUE); }
void UI_POINT__offset_base(UI_POINT_frame_s*) { pending(); }
void UI_POINT__offset_base_respecify(UI_POINT_frame_s*, bool) { pending(); }
void UI_POINT__offset_reject(UI_POINT_frame_s*) { pending(); }
// The point is neither read nor moved, and nothing is drawn.
void UI_POINT__display_temp_pt(UI_POINT_frame_s*, QDS::Math::Point3*) { pending(); }
void UI_POINT__displayVectorConehead(UI_POINT_frame_s*) { pending(); }
// Nothing passes between options and frame, so both keep what they held.
void UI_POINT__get_point_data(UI_POINT_options_s*, UI_POINT_frame_s*) { pending(); }
