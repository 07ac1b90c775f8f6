// What the vector constructor's files share.
#pragma once
#include "corebase/raise_if.h"
#include "qdutilsint/vector/ui_dirr_frame.h"
#include "scriptrec/direction.h"

inline constexpr const char* UI_DIRR__source = "ui_dirr";  // in errors, and as the flag for traces
inline constexpr const char* UI_DIRR__title = "Vector Constructor";
inline constexpr const char* UI_DIRR__not_created = "Vector not created due to error";

// Stands in every function that a client's callback can be reached from, and that uses the frame afterwards.
class UI_DIRR_inside {
public:
    explicit UI_DIRR_inside(UI_DIRR_frame_s* frame) : m_frame(frame) { ++m_frame->calls_inside; }
    UI_DIRR_inside(const UI_DIRR_inside&) = delete;
    ~UI_DIRR_inside();

private:
    UI_DIRR_frame_s* const m_frame;
};

// ---- Traces and messages: ui_dirr_messages.cpp ----
bool UI_DIRR__is_tracing();
void UI_DIRR__trace(const char* format, ...) ERROR_PRINTF(1, 2);
void UI_DIRR__dump_frame(const UI_DIRR_frame_s* frame);
void UI_DIRR__show_error(const UI_DIRR_frame_s* frame, const char* title, const char* message);
void UI_DIRR__report_create_error(UI_DIRR_frame_s* frame, int code);  // and forgets the direction

// ---- Points: ui_dirr_points.cpp ----
void UI_DIRR__prepare_point_frame(UI_DIRR_frame_s* frame);
void UI_DIRR__two_points_option(UI_DIRR_frame_s* frame);
void UI_DIRR__end_point_selection(UI_DIRR_frame_s* frame);  // the constructor's own takes the picks again

// ---- The selection: ui_dirr_selection.cpp, ui_dirr_filter.cpp ----
void UI_DIRR__set_selection_type(UI_DIRR_frame_s* frame);  // one pick, and what else the options allow
void UI_DIRR__clear_constraints(UI_DIRR_frame_s* frame);
void UI_DIRR__enable_all_wires_and_edges(UI_DIRR_frame_s* frame, bool only);
void UI_DIRR__enable_datum_axis(UI_DIRR_frame_s* frame);
void UI_DIRR__enable_faces(UI_DIRR_frame_s* frame);
void UI_DIRR__enable_planes(UI_DIRR_frame_s* frame);
void UI_DIRR__enable_facets(UI_DIRR_frame_s* frame);
void UI_DIRR__enable_section_edges(UI_DIRR_frame_s* frame);

// ---- Picks: ui_dirr_picks.cpp, ui_dirr_csys_axis.cpp ----
tag_t UI_DIRR__get_selected_object(const UI_DIRR_frame_s* frame, const QDUI_selection_s* selection, int kind[]);
tag_t UI_DIRR__map_tag(const UI_DIRR_frame_s* frame, tag_t object);
void UI_DIRR__take_object(UI_DIRR_frame_s* frame, tag_t object);  // as the only constraint so far
void UI_DIRR__set_sense_from_pick(UI_DIRR_frame_s* frame, tag_t curve);
void UI_DIRR__process_nonplanar_face(UI_DIRR_frame_s* frame);
bool UI_DIRR__preselect_axis(UI_DIRR_frame_s* frame);
void UI_DIRR__remove_axis_highlight(UI_DIRR_frame_s* frame);
void UI_DIRR__take_axis_from_pick(UI_DIRR_frame_s* frame, tag_t csys);
// The methods' pick handlers.
int UI_DIRR__process_selection(UI_DIRR_frame_s* frame);
int UI_DIRR__select_datum_axis(UI_DIRR_frame_s* frame);
int UI_DIRR__select_datum_plane(UI_DIRR_frame_s* frame);
int UI_DIRR__select_edge_curve_axis(UI_DIRR_frame_s* frame);
int UI_DIRR__select_face_or_plane(UI_DIRR_frame_s* frame);
int UI_DIRR__select_on_curve(UI_DIRR_frame_s* frame);
int UI_DIRR__select_surface(UI_DIRR_frame_s* frame);

// ---- Kinds of objects: ui_dirr_kinds.cpp ----
bool UI_DIRR__is_curve_or_edge(tag_t object);
bool UI_DIRR__is_face(tag_t object);
bool UI_DIRR__is_axis_object(tag_t object);    // a datum axis or a kept vector
bool UI_DIRR__is_planar_object(tag_t object);  // a plane, a datum plane or a sketch
bool UI_DIRR__is_facet_face(tag_t object);
bool UI_DIRR__is_collector(tag_t object);
bool UI_DIRR__check_for_missing_parent(tag_t object);
// Of UI_DIRR_get_face_type.
bool UI_DIRR__is_flat(int face_type);
bool UI_DIRR__is_cylindrical(int face_type);
bool UI_DIRR__has_axis(int face_type);
bool UI_DIRR__wants_axis_of_face(const UI_DIRR_frame_s* frame);  // rather than its normal at a point

// ---- Creating: ui_dirr_create.cpp, ui_dirr_curves.cpp, ui_dirr_faces.cpp, ui_dirr_result.cpp ----
void UI_DIRR__create_two_points(UI_DIRR_frame_s* frame);
void UI_DIRR__create_angle(UI_DIRR_frame_s* frame);
void UI_DIRR__create_csys_axis(UI_DIRR_frame_s* frame);
void UI_DIRR__create_datum_axis(UI_DIRR_frame_s* frame);
void UI_DIRR__create_datum_plane(UI_DIRR_frame_s* frame);
void UI_DIRR__create_edge_curve(UI_DIRR_frame_s* frame);
void UI_DIRR__create_on_curve(UI_DIRR_frame_s* frame);
void UI_DIRR__create_face(UI_DIRR_frame_s* frame);
QDS::Math::Vector3 UI_DIRR__ask_work_values(UI_DIRR_type_t type, tag_t vector);  // its components in work coordinates
void UI_DIRR__invoke_vector_callback(UI_DIRR_frame_s* frame);
void UI_DIRR__bring_points_into_one_space(UI_DIRR_frame_s* frame);
void UI_DIRR__take_second(UI_DIRR_frame_s* frame, tag_t point);  // one of the work part, where the object is met
// The last step of every creation: notes, places and shows the direction, and tells the client.
void UI_DIRR__finish(UI_DIRR_frame_s* frame, tag_t vector, const char* description);

// Runs an automation call that makes something, with the options' update option; its error is thrown.
template <class Operation, class... Inputs>
tag_t UI_DIRR__make_in(tag_t part, const UI_DIRR_frame_s* frame, const Operation& operation, Inputs... inputs) {
    tag_t made = NULL_TAG;
    ERROR_raise_if(operation.journalled(part, inputs..., frame->options.update_option, &made));
    return made;
}
template <class Operation, class... Inputs>
tag_t UI_DIRR__make(const UI_DIRR_frame_s* frame, const Operation& operation, Inputs... inputs) {
    return UI_DIRR__make_in(frame->options.part, frame, operation, inputs...);
}
tag_t UI_DIRR__make_scalar(const UI_DIRR_frame_s* frame, double value);
inline const auto& UI_DIRR__transformer_for(tag_t vector) {
    return AXIS_is_axis(vector) ? OrvaneOpen::AxisCollection.CreateTransformed
                                : OrvaneOpen::DirectionCollection.CreateTransformed;
}
inline bool UI_DIRR__makes_axis(const UI_DIRR_frame_s* frame) { return frame->options.type == UI_DIRR_TYPE_AXIS; }
inline bool UI_DIRR__uses_given_point(const UI_DIRR_frame_s* frame) {
    return frame->point_given && !frame->not_given_point;
}
inline bool UI_DIRR__uses_plane(const UI_DIRR_frame_s* frame, UI_DIRR_base_method_t method) {  // in place of the view
    return frame->plane_xform && (frame->use_plane || method != UI_DIRR_VIEW_DIRECTION);
}
