// The geometry of dragging: from the pointer of a selection's last gesture to a distance, an angle or a place. All is
// in the space of the displayed part; angles are degrees from -180 to 180.
#pragma once
#include "numerix/mtx3.h"
#include "qdutilsint/export.h"
#include "spacework/point_on_sight.h"
#include "viewkit/disp_obj.h"
#include "widgetry/selection/sel.h"

struct DMT_directed_offset_point_s {  // a handle that is dragged in another direction than that of its offset
    DISP_OBJ_offset_point_s offset_point{};
    QDS::Math::Vector3 drag_direction{};
};

// ---- Values ----
// From the base to the pointer along the handle's direction, of length 1, less its offset. While the user looks along
// that, within five degrees, it is the distance that the handle has.
QDUTILSINT_EXPORT double DMT_get_linear_offset_drag_distance(const QDUI_selection_s* sel,
                                                             const DISP_OBJ_offset_point_s* handle,
                                                             const QDS::Math::Point3* base);
QDUTILSINT_EXPORT double DMT_get_oriented_linear_drag_distance(const QDUI_selection_s* sel,
                                                               const DISP_OBJ_oriented_linear_point_handle_s* handle,
                                                               const QDS::Math::Point3* base);
// 0, with a note in the log, for a handle outside the plane of the rotation or a zero direction without length.
QDUTILSINT_EXPORT double DMT_get_angular_drag_distance(const QDUI_selection_s* sel, const QDS::Math::Point3* handle,
                                                       const QDS::Math::Vector3* rotation_vector,
                                                       const QDS::Math::Point3* origin,
                                                       const QDS::Math::Vector3* zero_direction);

// ---- Drags that are followed from step to step ----
struct DMT_handle_drag_data_s {
    enum Type { linear, angular } type = linear;
    double view_ratio = 0;          // linear: how much of the direction's length is seen
    double view_direction[2] = {};  // what is seen of it, to the right and up
    double view_position[2] = {};   // where the handle is seen; moves with every query
    QDS::Math::Point3 origin{};     // angular: the centre
    QDS::Math::Matrix3 frame{};     // X is at the angle 0, Z is the axis
    double distance = 0;            // linear: the answer while the direction points at the user
};
// Each makes a record for the caller to free.
QDUTILSINT_EXPORT void DMT_init_linear_offset_drag_data(const QDUI_selection_s* sel,
                                                        const DISP_OBJ_offset_point_s* handle,
                                                        DMT_handle_drag_data_s** drag_data);
QDUTILSINT_EXPORT void DMT_init_oriented_linear_drag_data(const QDUI_selection_s* sel,
                                                          const DISP_OBJ_oriented_linear_point_handle_s* handle,
                                                          DMT_handle_drag_data_s** drag_data);
QDUTILSINT_EXPORT void DMT_init_angular_offset_drag_data(const QDUI_selection_s* sel,
                                                         const DISP_OBJ_offset_point_s* handle,
                                                         const QDS::Math::Vector3* rotation_vector,
                                                         DMT_handle_drag_data_s** drag_data);
QDUTILSINT_EXPORT void DMT_free_handle_drag_data(DMT_handle_drag_data_s* drag_data);
// Since the last query.
QDUTILSINT_EXPORT double DMT_get_linear_drag_distance(const QDUI_selection_s* sel, DMT_handle_drag_data_s* drag_data);
QDUTILSINT_EXPORT double DMT_get_simple_drag_angle(const QDUI_selection_s* sel,
                                                   const DMT_handle_drag_data_s* drag_data);

// ---- Handles that slide on geometry ----
constexpr int DMT_no_point_on_curve = 690026;  // is raised
// The cursor is three device coordinates.
QDUTILSINT_EXPORT void DMT_evaluate_pt_on_crv_handle_loc(const double* cursor, unsigned int vseq, tag_t curve,
                                                         QDS::Math::Point3* location);
