// Display objects that show a coordinate system: their data, their methods, and the session's decorations.
//
//   CSYS_disp_obj_data_s triad{.origin = &origin, .matrix = &axes, .axis_length = 1, .label = "C"};
//   DISP_OBJ_create_object(owner, root, {.data = &triad, .type = DISP_OBJ_CSYS_TYPE});
#pragma once
#include "qdutilsint/export.h"
#include "viewkit/csys_decorations.h"

struct CSYS_disp_obj_data_s {  // it owns nothing; lengths are inches on the screen
    const QDS::Math::Point3* origin = nullptr;
    const QDS::Math::Matrix3* matrix = nullptr;  // an axis without length is left out
    double axis_length = 0;
    const char* label = nullptr;  // follows the letters of the axes
    double arc_radius = 0;
    const char* axis_labels[3] = {};  // of the labelled type, where there is no label
    CSYS_disp_obj_geom_decorations_t decorations{};
    CSYS_disp_obj_decorations_style_e decorations_style = CSYS_own_style;
};

QDUTILSINT_EXPORT void CSYS_ask_axis_colors(int colours[3]);
QDUTILSINT_EXPORT void CSYS_set_axis_colors(const int colours[3]);
QDUTILSINT_EXPORT void CSYS_ask_default_decorations(CSYS_disp_obj_decorations_style_e style, bool& enabled,
                                                    CSYS_disp_obj_geom_decorations_t& decorations, double& arc_radius,
                                                    double& axis_length);
QDUTILSINT_EXPORT void CSYS_ask_default_decorations(CSYS_disp_obj_decorations_style_e style, bool& enabled,
                                                    CGP_coordinate_system_decorations_s& decorations,
                                                    double& arc_radius, double& axis_length);
QDUTILSINT_EXPORT void CSYS_set_default_decorations(bool enabled, CSYS_disp_obj_decorations_style_e style,
                                                    const CSYS_disp_obj_geom_decorations_t& decorations,
                                                    double arc_radius, double axis_length);
QDUTILSINT_EXPORT void CSYS_reset_default_decorations();

// The default methods of DISP_OBJ_CSYS_TYPE and DISP_OBJ_LABELLED_CSYS_TYPE. Those for geometry data stay as they are.
QDUTILSINT_EXPORT void CSYS_ask_default_disp_obj_methods(int type, int subtype, DISP_OBJ_object_methods_s* methods);
QDUTILSINT_EXPORT void CSYS_with_labels_ask_default_disp_obj_methods(int type, int subtype,
                                                                     DISP_OBJ_object_methods_s* methods);
