// For sketches on drawings: between the model, the member view that a sketch lies in, and the sheet. What is not in a
// member view stays as it is. Geometry comes as numbers, which are changed in place.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

struct INFER_PT_data_s;

// To the sheet: a line's ends; a circle's centre, radius and axes; an arc's two limits, which stay, and then the same.
QDUTILSINT_EXPORT void UI_SKETCH_map_line_data_to_drawing(tag_t sketch, double line[6]);
QDUTILSINT_EXPORT void UI_SKETCH_map_circle_data_to_drawing(tag_t sketch, double circle[13]);
QDUTILSINT_EXPORT void UI_SKETCH_map_arc_data_to_drawing(tag_t sketch, double arc[15]);

// Where the user points in the plane of the active sketch. False when that is seen from its side.
QDUTILSINT_EXPORT bool UI_SKETCH_map_cursor_to_sketch(const double cursor[3], int vseq, bool snap_to_grid,
                                                      double point[3]);

// A point of a view, as the active sketch sees it. These answer whether it had to be put on the work plane.
QDUTILSINT_EXPORT bool UI_SKETCH_map_point_to_sketch(const double point[3], tag_t view, double in_sketch[3]);
QDUTILSINT_EXPORT bool UI_SKETCH_map_snap_point_to_sketch(const INFER_PT_data_s* snap, const double point[3],
                                                          double in_sketch[3]);
// The same and on to the sheet, for a point object or, without one, for the coordinates. They are in the work part.
QDUTILSINT_EXPORT bool UI_SKETCH_map_isp_to_drawing(const INFER_PT_data_s* snap, tag_t point, double coordinates[3]);

// Between the sheet and the member view of the active sketch: from the displayed part's sheet into the view, or back.
// The point object moves there, if there is one, and loses its method. The result may be null.
QDUTILSINT_EXPORT void UI_SKETCH_map_point_drawing_to_view(tag_t point, const double coordinates[3], double* result,
                                                           bool from_sheet);
