// Positioning a feature by dimensions: each ties a piece of the feature (the tool) to one of the model (the target).
// Responses are those of corebase/c_msg.h; lengths are in the work part's unit. featureops/position.h has the
// dimensions.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

class FEATURE_RECORD;
namespace QDS {
class EXP_generic;
}
struct SEL_selected_object_s;
struct QDUI_selection_s;

// ---- The dialog ----
// Adds dimensions to the global feature record until its place is fixed, or the user has had enough. `creating` is 1
// for a feature that is being made: then it also moves it. The matrix has its axes by rows, with z as the tool's
// direction. The response is OK, Back or Cancel; an error has ended the dialog.
QDUTILSINT_EXPORT void create_rpo_dim_menu(const int* creating, double* matrix, double* origin, int* response,
                                           int* error);
QDUTILSINT_EXPORT bool show_rpo_position_status(FEATURE_RECORD* feature);  // false where that can't be told

// ---- Picking ----
enum RPO_create_option_t {
    RPO_create_groove = 1,
    RPO_create_distance = 2,  // horizontal, vertical, parallel, perpendicular and angular
    RPO_create_parallel_at_distance = 3,
    RPO_create_point_onto_point = 4,
    RPO_create_point_onto_line = 5,
    RPO_create_line_onto_line = 6
};
enum RPO_dimension_kind_e {
    RPO_kind_horizontal = 1,
    RPO_kind_vertical = 2,
    RPO_kind_parallel = 3,
    RPO_kind_cylindrical = 4,
    RPO_kind_perpendicular = 5,
    RPO_kind_angular = 6
};
// Picks two objects and makes the dimension between them, which drives nothing yet. With `auto_tool` the rim of the
// hole or boss is one of them; a given object is the other. OK when there is a dimension.
QDUTILSINT_EXPORT void create_rpo_dim_of_kind(int mode, int kind, int auto_tool, tag_t given_object,
                                              double* given_point, tag_t* dimension, int* response);
// Picks, makes the dimension and drives the feature by what it measures. The method is its place in the dialog.
QDUTILSINT_EXPORT void RPO_create_dim_for_hole(tag_t feature, RPO_create_option_t mode, int method, int auto_tool,
                                               tag_t given_object, double* given_point, tag_t* dimension,
                                               int* response);

struct ANN_ASSOC_object_s {
    tag_t object, view;
    int type;  // 5 an end, 8 a centre, 10 a tangent point
    int end;   // of a line: 0, or 100 for the far one; -101 for a centre or a tangent point
    double point[3];
};
QDUTILSINT_EXPORT int RPO_select_objects(RPO_create_option_t mode, int kind, int auto_tool, ANN_ASSOC_object_s* target,
                                         ANN_ASSOC_object_s* tool);
// The rim of the global feature record, and its centre. Raises an error for one that is suppressed.
QDUTILSINT_EXPORT void RPO_auto_entity(tag_t* object, double* point);

// ---- What may be picked ----
QDUTILSINT_EXPORT int cm_ftn_global_feature_is_sketch();
QDUTILSINT_EXPORT bool this_tag_is_from_this_feature(tag_t object, FEATURE_RECORD* feature);
QDUTILSINT_EXPORT void register_rpo_dim_filter(const int* mode);  // for the next pick: 0 of a target, else of a tool
QDUTILSINT_EXPORT int filter_rpo_dim_entity(SEL_selected_object_s* object, QDUI_selection_s* selection);
// Whether the dimension can position the feature. The class is an RPO_parms_e (dimplacer/rpo.h). -1 when the user has
// been shown what can be picked, and the dimension is gone.
QDUTILSINT_EXPORT void check_rpo_dim_entity(int creating, int parameter_class, tag_t dimension, tag_t objects[2],
                                            bool tool_flags[2], bool interactive, int* error);

// ---- Values ----
enum { RPO_create_value = 1, RPO_edit_value = 2 };
// RESPONSE_GIVEN when the expression has its value. To edit one, it comes in.
QDUTILSINT_EXPORT void ask_rpo_dim_value(FEATURE_RECORD* feature, int mode, int zero_value, tag_t dimension,
                                         bool first_is_tool, QDS::EXP_generic** expression, int* response, int* error);
// Gives an angle the sign of the turn from the target to the tool.
QDUTILSINT_EXPORT void orient_rpo_angle_value(FEATURE_RECORD* feature, tag_t dimension, bool first_is_tool,
                                              double* value);

// ---- Editing ----
// The sketch is none to let the user pick a feature. -2 after an edit that ended with Back or OK.
QDUTILSINT_EXPORT void edit_rpo_dim_menu(tag_t* sketch, int* response);
QDUTILSINT_EXPORT void record_feature_reposition(tag_t feature, bool);  // in the journal
QDUTILSINT_EXPORT bool edit_rpo_dim_menu_after_sel(tag_t* sketch, int* response, FEATURE_RECORD* feature,
                                                   tag_t initial_sketch);  // true when there was nothing to edit
QDUTILSINT_EXPORT void edit_rpos_of_feature(tag_t sketch, FEATURE_RECORD* feature, int* response);
// Cancel takes back all that was done in it; but while dimensions are added, what came before that stays.
QDUTILSINT_EXPORT void edit_rpo_dim_options_menu(tag_t sketch, FEATURE_RECORD* feature, int* response);
QDUTILSINT_EXPORT void add_rpo_dim_menu(int creating, tag_t sketch, FEATURE_RECORD** feature, bool* changed,
                                        int* response);
QDUTILSINT_EXPORT void delete_rpo_dim_menu(FEATURE_RECORD** feature, bool remove_now, int* response, int* error);
QDUTILSINT_EXPORT void edit_rpo_dim_val(tag_t* sketch, FEATURE_RECORD** feature, int* response);

// ---- Showing ----
QDUTILSINT_EXPORT void inquire_dimensions_feature(FEATURE_RECORD* feature, bool show_positioning);
QDUTILSINT_EXPORT void hide_measurement_dimensions(FEATURE_RECORD* feature, bool);
