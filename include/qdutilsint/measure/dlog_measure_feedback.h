// Labels: the results of measurements in the graphics window, each a text with a leader and, by its kind, a dimension
// line or an arc.
//
//   const int id = DLOG_measure_add_feedback(DLOG_plain_style, from, to, "12.000 mm", feature, false);
//   DLOG_remove_feedback(id);
//
// Points are three doubles in the displayed part. A label is known by an id that is never used again; with one that is
// gone, nothing happens and the answer is false. Place and look of a feature's label are kept with the feature.
#pragma once
#include "qdutilsint/measure/dlog_measure.h"
#include "widgetry/gestures/git_handles.h"

namespace QDS {
class EXP_generic;
}

constexpr int DLOG_no_label = -1;
enum { DLOG_radius_style = -1, DLOG_plain_style = 0, DLOG_diameter_style = 1 };  // the sign decides

// ---- Adding ----
// Where the feature has a label, or one has the same points, that one is changed and its id answered. The feature may
// be null. A deferred label is not shown yet. An item tells the labels of one feature apart; 0 is any.
QDUTILSINT_EXPORT int DLOG_measure_add_feedback(int style, const double* p1, const double* p2, const char* text,
                                                FEATURE_RECORD* feature, bool defer);
QDUTILSINT_EXPORT int DLOG_measure_add_feedback(const double* p1, const double* p2);  // shows their distance
// A projected distance, which was measured to the third point.
QDUTILSINT_EXPORT int DLOG_measure_add_feedback(const double* p1, const double* p2, const double* p3, const char* text,
                                                FEATURE_RECORD* feature, bool defer);
// An angle at the second point; with sense 1, the reflex one.
QDUTILSINT_EXPORT int DLOG_measure_add_feedback(int sense, const double* p1, const double* p2, const double* p3,
                                                const char* text, FEATURE_RECORD* feature, bool defer);
// Texts at a point: one, several lines, or these with points that are numbered.
QDUTILSINT_EXPORT int DLOG_measure_add_feedback(const double* point, unsigned int item, const char* text,
                                                FEATURE_RECORD* feature, bool defer = false);
QDUTILSINT_EXPORT int DLOG_measure_add_feedback(const double* point, unsigned int item, int line_count,
                                                const char* const* lines, FEATURE_RECORD* feature, bool defer);
QDUTILSINT_EXPORT int DLOG_measure_add_feedback(const double* point, unsigned int item, int point_count,
                                                const double* points, int line_count, const char* const* lines,
                                                FEATURE_RECORD* feature, bool defer);
// Always a new one. Five texts: the name of a bitmap, and four to show, of which the third stands on the colour.
QDUTILSINT_EXPORT int DLOG_measure_add_inspection_feedback(const double* point, unsigned int item,
                                                           const char* const* texts, int colour);

// ---- One label ----
QDUTILSINT_EXPORT bool DLOG__is_feedback_id_valid(int id);               // given out since the labels were last cleared
QDUTILSINT_EXPORT int DLOG_find_feature(const FEATURE_RECORD* feature);  // the label that it shows, or DLOG_no_label
QDUTILSINT_EXPORT bool DLOG_remove_feedback(int id, bool redraw = true);
// Makes it the feature's label, and stores its place and look there.
QDUTILSINT_EXPORT bool DLOG_measure_update_feedback(int id, FEATURE_RECORD* feature, bool redraw = true);
QDUTILSINT_EXPORT void DLOG_allow_remove_button(int id);

// The size is in inches, style 1 is bold. DLOG_no_label stands for the labels that are added later.
QDUTILSINT_EXPORT bool DLOG_set_feedback_attributes(int id, double text_size, int text_style, int line_colour,
                                                    int text_colour, int box_colour);
// Of a label that isn't found, the answer is false and the values are those of later ones.
QDUTILSINT_EXPORT bool DLOG_ask_feedback_attributes(int id, double* text_size, int* text_style, int* line_colour,
                                                    int* text_colour, int* box_colour);
// Of errors, warnings and information, in this order.
QDUTILSINT_EXPORT void DLOG_ask_feedback_message_colours(int box_colours[3], int text_colours[3]);

// Where the dimension line or the arc passes, and where the text stands. Null leaves it there.
QDUTILSINT_EXPORT bool DLOG_set_feedback_location(int id, const double* label_point, const double* leader_point);
QDUTILSINT_EXPORT bool DLOG_ask_leader_location(int id, double* point);
// Other measured points: of an angle, or of a distance, which is written anew.
QDUTILSINT_EXPORT bool DLOG_set_feedback_points(int id, const char* text, const double* p1, const double* p2,
                                                const double* p3);
QDUTILSINT_EXPORT bool DLOG_set_feedback_points(int id, const double* p1, const double* p2);
// In pixels: the two locations as x and y, the widget as x, y, width and height. False for a label without a widget.
QDUTILSINT_EXPORT bool DLOG_ask_inspection_info(int id, double* leader_point, int* leader_xy, int* label_xy,
                                                int* widget_box);

QDUTILSINT_EXPORT bool DLOG__set_feedback_visible(int id, bool visible);
// A persistent label stays when its feature is no longer highlighted, and stays persistent.
QDUTILSINT_EXPORT void DLOG__set_feedback_persistent(int id, bool persistent);
QDUTILSINT_EXPORT bool DLOG__is_feedback_persistent(int id);
QDUTILSINT_EXPORT void DLOG__set_feedback_highlight_only(int id, bool highlight_only);  // lines in the system's colour
QDUTILSINT_EXPORT double DLOG__ask_feedback_value(const FEATURE_RECORD* feature);       // that its label shows, or 0

// ---- Dragging, while a measurement runs ----
QDUTILSINT_EXPORT void DLOG_activate_feedback();  // shows the handles; labels don't follow the model meanwhile
QDUTILSINT_EXPORT void DLOG_disable_feedback();
// Whether the object is the handle of a label. One that moves its leader has a pointer of its own. The hint may be
// null.
QDUTILSINT_EXPORT bool DLOG__feedback_drag_filter_cb(SEL_selected_object_s* object, QDUI_selection_s* selection,
                                                     void* data, GIT_presel_csr_hint_t* hint);
// Takes the dragged handle to the selection's last position. Answers its label, or DLOG_no_label.
QDUTILSINT_EXPORT int DLOG__process_drag_position(QDUI_selection_s* selection);

// ---- All labels ----
QDUTILSINT_EXPORT bool DLOG__shows_feedback();  // whether there is a label to be seen
// Those of no measure that a soft clear has taken away come back, unless what they show has changed meanwhile.
QDUTILSINT_EXPORT void DLOG__show_hidden_feedback();
QDUTILSINT_EXPORT bool DLOG__hides_feedback();       // whether there are any
QDUTILSINT_EXPORT void DLOG__initialize_feedback();  // done by the first function that needs it
QDUTILSINT_EXPORT void DLOG_initialize_graphics();   // from now on, labels follow their views
// Shows the measure of each label anew, and removes those that can't be shown any more. With regenerate, requirements
// are checked against the values shown; with redisplay, all is measured again.
QDUTILSINT_EXPORT void DLOG__update_feedback_labels(bool regenerate, bool redisplay);
QDUTILSINT_EXPORT void DLOG_update_feedback(bool regenerate = false);  // with redisplay
QDUTILSINT_EXPORT void DLOG__clear_feedback(bool hard);  // while a measurement runs, a soft clear only hides them
QDUTILSINT_EXPORT void DLOG_suppress_feedback_clear(bool suppressed);  // they stay when the views are refreshed
QDUTILSINT_EXPORT bool DLOG_is_feedback_clear_suppressed();
QDUTILSINT_EXPORT void DLOG__set_feedback_undo_suppressed(bool suppressed);  // they aren't looked at after an undo
QDUTILSINT_EXPORT void DLOG__flush_pending_display_objects(bool update);     // the handles of labels that are gone

// ---- Requirements ----
QDUTILSINT_EXPORT void DLOG__ask_status_colors(int box[3], int text[3]);  // for an error, a warning, an information
QDUTILSINT_EXPORT DLOG_measurement_types DLOG__ask_feature_measure_kind(const FEATURE_RECORD* feature);
// What the label of the expression's measure shows, in the expression's unit. False, and 0, when none shows a number.
QDUTILSINT_EXPORT bool DLOG__ask_feedback_value_of_expression(const QDS::EXP_generic* expression, double* value);
// At the present step of a motion. False, and 0, when none plays.
QDUTILSINT_EXPORT bool DLOG__ask_dynamic_value_of_feature(const FEATURE_RECORD* feature, double* value);
