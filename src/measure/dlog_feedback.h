// What the files that keep, place, draw and clear the labels share.
#pragma once
#include <list>
#include <utility>

#include "gaugework/label.h"
#include "modelstore/context.h"
#include "modelstore/solid.h"
#include "qdutilsint/measure/dlog_measure_feedback.h"
#include "undoledger/undo.h"
#include "viewkit/disp_obj.h"

enum class DLOG__label_kind { linear, projected, radius, text, angle, lines, numbered, diameter };

struct DLOG__label_handle_s {
    tag_t object = NULL_TAG;        // none: the label has no such handle
    DISP_OBJ_offset_point_s place;  // where the display object looks for its point
};

struct DLOG__measured_s {  // an object as it was when it was measured
    tag_t object = NULL_TAG;
    QDS::Zelt::Shape shape;
    QDS::Math::Transform place;  // of its component
    std::optional<double> density;
    bool operator==(const DLOG__measured_s&) const = default;
};

// Beside what a feature keeps of it: the two locations and the look.
struct DLOG__feedback_label_s : MEASURE_feedback_attributes_s {
    int id = DLOG_no_label;
    DLOG__label_kind kind = DLOG__label_kind::linear;
    tag_t feature = NULL_TAG;                             // by tag, since an undo may take it away
    unsigned item = 0;                                    // tells labels at the same point apart
    std::optional<MEASURE_feedback_attributes_s> stored;  // what the feature kept when the label last looked

    QDS::Math::Point3 point1, point2, point3;  // what was measured; of an angle, the second is the vertex
    int sense = 0;                             // of an angle: 1 for the reflex one
    std::string text;
    std::optional<double> value;     // that the text shows, as it was measured; whoever gives only a text leaves it out
    std::vector<std::string> lines;  // in place of the text, all equally long
    std::vector<QDS::Math::Point3> numbered_points;

    QDS::Math::Point3 midpoint;              // of the first two points
    QDS::Math::Point3 line_end1, line_end2;  // of the dimension line, or of the arc
    QDS::Math::Point3 anchor;                // between those, where the leader starts
    QDS::Math::Vector3 direction, normal;    // in which the dimension line slides; of the plane of an angle

    CONTEXT_s context;  // in whose displayed part the points stand

    std::vector<tag_t> measured_objects;              // without a feature: what it was taken of,
    std::vector<DLOG__measured_s> measured;           // and how that was, with the bodies of components
    std::optional<QDS::Math::Transform> work_system;  // in which its number counts, if it does

    bool active = true;  // else it is neither drawn nor found by what it shows
    bool persistent = false, highlight_only = false;
    int status_box_colour = 0, status_text_colour = 0;  // as its requirements last had them
    tag_t view = NULL_TAG;                              // where its widget is
    DLOG__label_handle_s leader_handle, dimension_handle;

    int widget_slot = -1;               // none: its text is drawn as graphics
    DLG_cb_data_s* widget = nullptr;    // of that slot, once the label is drawn
    bool inspection = false;            // the widget has a bitmap and four texts
    bool removable = false;             // the widget has a close button
    double screen_x = 0, screen_y = 0;  // where the leader last met the widget
    bool is_moved_aside = false;        // which isn't at the leader point then, since another label is there
};

// It went with what it measures, or with the work part, and comes back at an undo or a redo that leads to where it was.
struct DLOG__lost_label_s {
    int from, until;  // the undo marks between which it was there
    bool waits;       // only for its measure: once that can be taken again, it comes back by itself
    DLOG__feedback_label_s label;
};

struct DLOG__feedback_state_s {
    std::list<DLOG__feedback_label_s> labels;  // the newest first
    std::vector<DLOG__lost_label_s> lost_labels;
    std::vector<DLOG__lost_label_s> undone_labels;  // lost by the undo that runs, since none was shown before
    std::vector<DLOG__lost_label_s> hidden_labels;  // by the user; only of these that belong to no measure
    int first_valid_id = 0, next_id = 0;
    MEASURE_label_look_s defaults;  // of new labels
    struct {
        int box = 0, text = 0;
    } error_colours, warning_colours, information_colours;

    enum { idle, measuring, updating } activity = idle;  // measuring: a measurement runs
    bool display_enabled = true, widgets_enabled = true;
    bool evaluating = false;         // the check data of the expressions is there
    bool view_regeneration = false;  // a view is on its way, and the widgets stay where they are

    tag_t root_object = NULL_TAG, draw_object = NULL_TAG;  // one draws all labels; none until the first is shown
    int undo_mark = UNDO_no_mark;                          // the latest when those were made
    std::vector<tag_t> pending_objects;                    // blanked handles of labels that are gone
};
DLOG__feedback_state_s& DLOG__feedback();

// ---- dlog_feedback.cpp ----
DLOG__feedback_label_s* DLOG__find_label(int id);                // null when it is gone
bool DLOG__is_shown_alike(const DLOG__feedback_label_s& label);  // at its points, by another one
// Between a label and its feature, where it has one. One that has nothing stored yet is given what the label has.
void DLOG__store_label_attributes(DLOG__feedback_label_s& label);
void DLOG__take_label_attributes(DLOG__feedback_label_s& label);
std::optional<double> DLOG__ask_label_value(const FEATURE_RECORD* feature);

// ---- dlog_feedback_life.cpp ----
void DLOG__lose_label(const DLOG__feedback_label_s& label);  // removes it, until the undo of what it goes with

// ---- dlog_feedback_place.cpp: each goes by the points that the label has ----
struct DLOG__seen_size_s {  // in inches on the screen
    double least, most;
};
// The usual size, in the unit of the displayed part, unless the view shows that too small or too large.
double DLOG__fit_to_view(double millimetres, double inches, DLOG__seen_size_s on_screen, tag_t view);
void DLOG__lay_out_label(DLOG__feedback_label_s& label);  // a new one
void DLOG__lay_out_angle_anew(DLOG__feedback_label_s& label, const QDS::Math::Point3& former_vertex);
void DLOG__follow_midpoint(DLOG__feedback_label_s& label);  // keeps its distance from there
void DLOG__recentre_label(DLOG__feedback_label_s& label);
void DLOG__place_label(DLOG__feedback_label_s& label, const QDS::Math::Point3& target, tag_t view);
void DLOG__settle_label(DLOG__feedback_label_s& label);  // the anchor and the line's ends go to the label point
// The text goes to where the user sees the point, at the depth of the anchor.
void DLOG__place_leader(DLOG__feedback_label_s& label, const QDS::Math::Point3& target, tag_t view);
bool DLOG__is_text_on_the_left(const DLOG__feedback_label_s& label, tag_t view);  // of its leader point
QDS::Math::Point3 DLOG__to_screen(const QDS::Math::Point3& point, tag_t view);    // in whole pixels
QDS::Math::Point3 DLOG__from_screen(double x, double y, tag_t view);

// ---- dlog_feedback_display.cpp ----
void DLOG__show_label(DLOG__feedback_label_s& label, bool with_dimension_handle);
void DLOG__blank_label_handles(DLOG__feedback_label_s& label, bool blanked);
void DLOG__retire_label_handles(DLOG__feedback_label_s& label);  // before it goes
void DLOG__delete_feedback_objects();
void DLOG__redraw_feedback(bool regenerate = false);
void DLOG__redraw_feedback_when_allowed(bool regenerate = false);  // not while a step of a motion is evaluated

// ---- dlog_feedback_draw.cpp ----
void DLOG__draw_label(DLOG__feedback_label_s& label, tag_t view);

// ---- dlog_feedback_widget.cpp ----
int DLOG__find_free_widget_slot();  // -1 when there is none
void DLOG__create_label_widget(DLOG__feedback_label_s& label);
void DLOG__fill_inspection_widget(DLOG__feedback_label_s& label, const char* const* texts, int colour);
void DLOG__show_label_in_widget(DLOG__feedback_label_s& label);
double DLOG__ask_text_height(const DLOG__feedback_label_s& label);  // in inches, also where no widget shows it
void DLOG__hide_label_widget(DLOG__feedback_label_s& label);
void DLOG__release_widget_slot(DLOG__feedback_label_s& label);
void* DLOG__on_widget_event(int reason, void* event, void*);

// ---- dlog_feedback_loose.cpp ----
void DLOG__note_measured(int id, const DLOG__measurement_data_s& record);  // with the value
bool DLOG__is_as_measured(const DLOG__feedback_label_s& label);            // else its number may be wrong

// ---- dlog_feedback_status.cpp ----
void DLOG__choose_status_colours(DLOG__feedback_label_s& label);
void DLOG__show_value_of_step(DLOG__feedback_label_s& label);  // during a motion; it stays where that rests
// All that it shows, marked where its measure lacks something that it measured.
std::vector<std::string> DLOG__ask_label_lines(const DLOG__feedback_label_s& label);
