// What the files of the coordinate-system constructor share.
#pragma once
#include <algorithm>
#include <optional>

#include "corebase/localize.h"
#include "corebase/raise_if.h"
#include "numerix/transform.h"
#include "qdutilsint/csys/run.h"

namespace csys {

using Frame = UI_XFORM_frame_s;
using Method = UI_XFORM_base_method_t;
using Type = UI_XFORM_constraint_t;
using State = UI_XFORM_csys_cond_t;

inline constexpr char source[] = "ui_xform";
inline constexpr double tolerance = 1e-10;

template <class T, class... Others> constexpr bool is_any_of(T value, Others... others) {
    return ((value == others) || ...);
}
constexpr bool is_planar(Type type) { return is_any_of(type, Type::plane, Type::planar_face); }
constexpr bool is_plane_with_axis(Method method) {
    return is_any_of(method, UI_XFORM_METHOD_PlaneXPoint, UI_XFORM_METHOD_PlaneYaxisPoint);
}
constexpr bool is_origin_with_axes(Method method) {
    return is_any_of(method, UI_XFORM_METHOD_XYOrigin, UI_XFORM_METHOD_ZXOrigin, UI_XFORM_METHOD_ZYOrigin);
}

constexpr int ask_csys_type(int subtype) {
    return subtype == RM_cylindrical ? UI_XFORM_cylindrical
           : subtype == RM_spherical ? UI_XFORM_spherical
                                     : UI_XFORM_cartesian;
}

// ---- ui_xform.cpp ----
void trace(const char* format, ...) ERROR_PRINTF(1, 2);  // while the debug flag is set
inline constexpr QDS::System::L10N::Localizer localize{source, "Insert->Datum/Point->Datum CSYS"};
bool refuse(const std::string& message);  // tells the user, and answers false
void show_ready_prompt(Frame* frame);
tag_t ask_part(const Frame* frame);      // that gets what is made
tag_t hold(Frame* frame, tag_t object);  // an internal one then outlives its users, until the frame is closed
tag_t copy_csys(tag_t csys);             // without its parents

// What an automation operation makes in the frame's part. Raises its error.
template <class Operation, class... Arguments>
tag_t make(Frame* frame, const Operation& operation, const Arguments&... arguments) {
    tag_t made = NULL_TAG;
    ERROR_raise_if(operation.journalled(ask_part(frame), arguments..., &made));
    return hold(frame, made);
}

// ---- menu.cpp ----
std::string ask_method_name(Method method);
bool is_simulation_part(tag_t part);

// ---- constraints.cpp ----
int count_slots(const Frame* frame, Type type);
int count_planar_slots(const Frame* frame);
int find_slot(const Frame* frame, Type type);  // the first; -1 when there is none
Type ask_first_type(const Frame* frame);       // of the slots that are filled
bool is_slot(int index);                       // else an assertion fails

// ---- checks.cpp: geometry is compared as the user sees it ----
enum class Finding { fine, parallel_planes, no_intersection, vector_parallel, vector_is_normal, vector_in_plane };
const char* ask_text(Finding finding);
Finding check_against_planes(const Frame* frame, tag_t plane, int index);  // those of the other slots
Finding check_vector_with_plane(const Frame* frame, tag_t vector, tag_t plane);
bool is_new_point(const Frame* frame, tag_t point, int index);  // else it refuses
bool validate_vector(Frame* frame, tag_t direction, int index, bool from_plane_block);

// ---- spaces.cpp ----
QDS::Math::Transform ask_way_to_seen(tag_t object);                    // from the space in which its value is read
QDS::Math::Transform to_work_space(const QDS::Math::Transform& seen);  // a place, whose scale stays 1
QDS::Math::Point3 ask_work_point(tag_t point);
// What stands for the object in the part that gets the transform: itself, its prototype, or a copy that follows it.
tag_t bring_into_part(Frame* frame, tag_t object);
tag_t create_xform_of_object(Frame* frame, tag_t object);

// ---- create.cpp ----
// Replaces the frame's transform by the one that is made, and does all that follows on that. A failure is shown.
void create(Frame* frame, const std::string& status, const std::function<tag_t()>& make, bool ready = true);
tag_t take_input(Frame* frame, int slot);  // brought into the part

// ---- references.cpp ----
void create_from_reference(Frame* frame);  // which is the only constraint
void create_from_reference_and_point(Frame* frame);
void fill_offset_fields(Frame* frame);  // from the offset point
void set_reference(Frame* frame, tag_t csys);
bool has_reference_and_point(const Frame* frame);

// ---- picks.cpp ----
Type ask_curve_type(tag_t curve);  // line, curve or none

// ---- scalars.cpp ----
[[nodiscard]] int set_formula(tag_t expression, const std::string& formula);
void update_offset_scalars(Frame* frame);
std::array<std::string*, 3> ask_delta_texts(Frame* frame);
std::array<std::string*, 3> ask_angle_texts(Frame* frame);

// ---- ok.cpp ----
void make_csys_and_report_origin(Frame* frame);

}  // namespace csys
