// The road that all creators of points follow.
#pragma once
#include <functional>

#include "corebase/error.h"
#include "corebase/scope.h"
#include "qdutilsint/point/creators.h"
#include "scriptrec/point.h"
#include "spacework/so_values.h"

inline constexpr char POINT__source[] = "ui_point_create";
void POINT__trace(const char* format, ...) ERROR_PRINTF(1, 2);  // with the debug flag "POINT_DEBUG"

// ---- Automation calls ----
void POINT__check_ja_status(int code);                                // throws unless it is 0
void POINT__drop_number(const UI_POINT_frame_s* frame, tag_t input);  // if it is a scalar or an offset, and unused
// Makes a smart object in the frame's part, with its update option. If that fails, the numbers made for it go again.
template <class Operation, class... Inputs>
tag_t POINT__make(const UI_POINT_frame_s* frame, const Operation& operation, const Inputs&... inputs) {
    tag_t made = NULL_TAG;
    const int error = operation.journalled(frame->part, inputs..., frame->update_option, &made);
    const auto drop = [frame]<class Input>(const Input& input) {
        if constexpr (std::is_same_v<Input, tag_t>) POINT__drop_number(frame, input);
    };
    if (error) (drop(inputs), ...);
    POINT__check_ja_status(error);
    return made;
}
tag_t POINT__make_fixed(const UI_POINT_frame_s* frame, const QDS::Math::Point3& place);
// False when the action has thrown an error of the smart objects, whose code is given; any other passes.
bool POINT__attempt(const std::function<void()>& action, int* code = nullptr);

// ---- Numbers ----
tag_t POINT__constant(const UI_POINT_frame_s* frame, double value);
tag_t POINT__scalar_of(const UI_POINT_frame_s* frame, tag_t expression);
tag_t POINT__converted(const UI_POINT_frame_s* frame, tag_t scalar, double factor);
constexpr double POINT__degree = 0.01745329251994328, POINT__percent = 0.01;
constexpr double POINT__tiny = 1e-10;         // numbers that differ by no more are equal
double POINT__snapped_to_ends(double share);  // 0 or 1 where it is all but that
inline constexpr const char* POINT__coordinate_suffixes[] = {"_x", "_y", "_z"};  // of their expressions' names
void POINT__check_expression_call(int code);                                     // throws unless it is 0
std::string POINT__format(double value);                                         // as fields show it
std::string POINT__format(const UI_POINT_frame_s* frame, double value,
                          KQ_UNIT_MEASURE_TYPE_e measure);  // in their unit
tag_t POINT__new_expression(const UI_POINT_frame_s* frame, const std::string& formula, const char* suffix = "",
                            KQ_UNIT_MEASURE_TYPE_e measure = MEASURE_UNITLESS);
void POINT__edit_expression(tag_t expression, const std::string& formula);
void POINT__delete_unused_expression(tag_t* expression);
bool POINT__wants_expressions(UI_POINT_frame_s* frame);  // for the parameters on a curve or a face

// ---- Spaces ----
QDS::Math::Point3 POINT__in_work_part(const QDS::Math::Point3& in_displayed_part);
QDS::Math::Point3 POINT__in_displayed_part(const QDS::Math::Point3& in_work_part);
tag_t POINT__ask_view_of_pick(const UI_POINT_frame_s* frame);

// ---- What a point refers to ----
void POINT__load_fully(tag_t part);  // tells the user what can't be loaded
bool POINT__is_acceptable_reference(tag_t object, const UI_POINT_frame_s* frame);
inline bool POINT__can_follow(const UI_POINT_frame_s* frame, tag_t object) {
    return frame->types_allowed && POINT__is_acceptable_reference(object, frame);
}
// What a point has to refer to for a picked object. A place, which may be null, goes from the displayed part into the
// space of that. Where this is not the work part's, the point needs to be extracted.
tag_t map_tag(tag_t view, bool use_component_part, tag_t object, QDS::Math::Point3* place, bool* needs_extract);
inline tag_t POINT__map(const UI_POINT_frame_s* frame, tag_t object, bool* needs_extract) {
    return map_tag(frame->map_view, frame->use_component_part, object, nullptr, needs_extract);
}
// A copy in the work part of a point that lies in the space of a picked object's prototype.
tag_t POINT_extract_point(const UI_POINT_frame_s* frame, tag_t picked, tag_t point);
tag_t POINT__bring_in(const UI_POINT_frame_s* frame, tag_t point);  // as another point can stand on it
void POINT__promote_lightweight(tag_t part_object, tag_t first, tag_t second = NULL_TAG);
// A section or a collector of curves as one curve, which is new; all else as it is.
tag_t POINT__curve_of_selection(tag_t object, SO_update_option_t option, bool keep_collector = false);
tag_t POINT__curve_of_segment(tag_t object);  // of a section line; all else as it is
constexpr int POINT__loose_line = 2;          // the subtype of lines that no point can follow
inline bool POINT__is_loose_line(tag_t curve) {
    return RM_ask_entity_type(curve) == RM_line && RM_ask_entity_subtype(curve) == POINT__loose_line;
}

// ---- The result ----
// `pt_tag` becomes what is made from the object as it is mapped, brought into the work part; `point` its place.
void POINT__create_on(UI_POINT_frame_s* frame, tag_t object, const std::function<tag_t(tag_t mapped)>& create);
// That, or if it is not to be associative a fixed point at `point`, which is in the displayed part. Then POINT__finish.
void POINT__create_at_pick(UI_POINT_frame_s* frame, tag_t object, bool associative,
                           const std::function<tag_t(tag_t mapped)>& create);
void POINT__finish(UI_POINT_frame_s* frame, bool associative);  // puts it into its view, and fixes it if need be
bool POINT__place_in_selection_view(UI_POINT_frame_s* frame);   // true: there is a new `pt_tag`
void POINT__place_if_smart(UI_POINT_frame_s* frame);            // in the view that the options ask for
tag_t POINT__port_point(const UI_POINT_frame_s* frame, tag_t port);

// ---- Taking back ----
// Internal objects go with their last user, but those that the frame names have to stay.
class POINT_inputs_held {
public:
    explicit POINT_inputs_held(const UI_POINT_frame_s* frame, tag_t another = NULL_TAG);
    POINT_inputs_held(const POINT_inputs_held&) = delete;
    ~POINT_inputs_held();

private:
    std::vector<tag_t> m_held;
};
// What may have been made for the result to stand on. If that doesn't, it goes again.
struct POINT_auxiliary {
    POINT_auxiliary(const UI_POINT_frame_s* frame, tag_t object) : frame(frame), tag(object) {}
    POINT_auxiliary(const POINT_auxiliary&) = delete;
    ~POINT_auxiliary();
    const UI_POINT_frame_s* const frame;
    const tag_t tag;
};
void POINT__fix(UI_POINT_frame_s* frame);                   // `pt_tag` loses its parameters
void POINT__discard(UI_POINT_frame_s* frame, tag_t point);  // if it is internal, and neither picked nor edited

// A point that won't be associative may stand on anything while it is made.
class POINT_late_update {
public:
    explicit POINT_late_update(UI_POINT_frame_s* frame) : m_option(frame->update_option) {
        if (frame->point_type == UI_POINT_NON_ASSOCIATIVE) frame->update_option = SO_after_modeling;
    }

private:
    const QDS::Meanwhile<SO_update_option_t> m_option;
};
