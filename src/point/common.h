// What the files of the point constructor share, and nobody else needs.
#pragma once
#include "corebase/localize.h"
#include "numerix/cu.h"
#include "numerix/eq.h"
#include "qdutilsint/point/creators.h"
#include "qdutilsint/point/steps.h"
#include "src/point/trace.h"

inline constexpr QDS::System::L10N::Localizer UI_POINT__localize{"ui_point", "Point Constructor Block and Dialog"};

inline bool UI_POINT__are_apart(const QDS::Math::Point3& a, const QDS::Math::Point3& b) {
    return VEC3_mag(a - b) > EQ_ask_length_tolerance();
}

// The two methods that take their points from snaps.
constexpr bool UI_POINT__infers(UI_POINT_base_method_t method) {
    return method == UI_POINT_INFERRED_PT || method == UI_POINT_FIXED_PT;
}
// A bare position will do. In a sketch it does even where an associative point is required.
inline bool UI_POINT__allows_cursor(UI_POINT_frame_s* frame) {
    return !UI_POINT_requires_associative(frame->point_type) || UI_POINT__is_sketch_smart_point(frame);
}

constexpr int UI_POINT__snap_gestures = GIT_GCB_SNAP | GIT_GCB_SINGLE_POSITION;

bool UI_POINT__is_analysis_part();  // the work part is a mesh, a simulation or an assembly of meshes
std::string UI_POINT__write_typed(const UI_POINT_frame_s* frame, double value,
                                  KQ_UNIT_MEASURE_TYPE_e measure);  // for a field of a coordinate or an offset
// The three numbers of an offset, a vector of the work part, in the terms of the frame's method and reference. Those
// that give it already stay as they are.
void UI_POINT__keep_offset(UI_POINT_frame_s* frame, const QDS::Math::Vector3& offset);
void UI_POINT__take_options(UI_POINT_frame_s* frame, const UI_POINT_options_s& options);  // with what they leave open
void UI_POINT__take_coordinates(UI_POINT_frame_s* frame);      // the fields get `point`, unless they have it
void UI_POINT__note_view(UI_POINT_frame_s* frame, int vseq);   // of a gesture
void UI_POINT__show_point(UI_POINT_frame_s* frame);            // the point so far, unless it was picked
void UI_POINT__extract_if_required(UI_POINT_frame_s* frame);   // for UI_POINT_ASSOCIATIVE_COPY
void UI_POINT__filter_snaps(UI_POINT_frame_s* frame);          // by UI_POINT__filter_cb
void UI_POINT__bypass_global_filter(UI_POINT_frame_s* frame);  // of a point block, where the menu bar says so
// Runs the whole constructor for a frame in a host's dialog, and hands on the point. Answers the response.
int UI_POINT__construct_nested(UI_POINT_frame_s* frame);

struct UI_POINT_pick_s {
    tag_t object;
    int types[2];                 // its type and subtype
    const INFER_PT_data_s* snap;  // null for a plain pick
};
// The snap while the method infers, whose place becomes `pick_point`; or else the last pick.
UI_POINT_pick_s UI_POINT__take_pick(UI_POINT_frame_s* frame);

inline void UI_POINT__tell_status(UI_POINT_frame_s* frame) {
    if (frame->status_cb) frame->status_cb(frame, frame->pt_tag);
}
UI_POINT_response_t UI_POINT__end_input(UI_POINT_frame_s* frame);  // no more numbers are waited for; answers done
// Along `offset_direction`, at a place of the work part.
void UI_POINT__display_cone_head(UI_POINT_frame_s* frame, const QDS::Math::Point3& at);

constexpr int UI_POINT__invalid_collector = 670514, UI_POINT__section_out_of_date = 670991;  // errors of loading

class UI_POINT_in_model {  // the older routines take coordinates of the model meanwhile
public:
    explicit UI_POINT_in_model(int mode_afterwards) : m_afterwards(mode_afterwards) { cu0008(CU_in_model); }
    ~UI_POINT_in_model() { cu0008(m_afterwards); }
    UI_POINT_in_model(const UI_POINT_in_model&) = delete;

private:
    const int m_afterwards;
};

// Runs a creator with the interpart mode resolved. False: it has failed, and the user has been told why.
bool UI_POINT__create_guarded(UI_POINT_frame_s* frame, const std::function<void()>& create);
// False when the action has failed: the error is logged and shown.
bool UI_POINT__report_failure(const std::function<void()>& action);
