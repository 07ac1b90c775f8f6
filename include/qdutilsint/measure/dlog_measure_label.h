// What stays in the graphics window of a measurement: its label, or a line. And the labels of stored measures.
#pragma once
#include "qdutilsint/measure/dlog_measure.h"

// ---- For the measure commands ----
enum { DLOG_SHOW_LABEL = 1, DLOG_CREATE_LINE = 2 };  // the bits of the record's feedback_choice

// Shows the label and creates the line, as the record's choices say. A label that isn't kept goes with the highlight of
// its feature. 0, or why the line could not be made.
QDUTILSINT_EXPORT int DLOG__process_feedback_choices(DLOG__measurement_data_s* record, bool keep = true,
                                                     bool no_line = false);
QDUTILSINT_EXPORT void DLOG__create_measure_label(DLOG__measurement_data_s* record, bool defer);  // sets label_id
// Stores the label's place and look with the measure that was just kept.
QDUTILSINT_EXPORT void DLOG__update_measure_label_on_ok(DLOG__measurement_data_s* record);
// Between the ends of a distance, in the work part. 0, or an error code.
QDUTILSINT_EXPORT int DLOG__create_measure_line(DLOG__measurement_data_s* record);
// The smallest tag of the record's selection, and of its objects; none when there is none.
QDUTILSINT_EXPORT tag_t DLOG__ask_first_selected_object(const DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT tag_t DLOG__ask_first_listed_object(const DLOG__measurement_data_s* record);

// ---- Their inputs ----
QDUTILSINT_EXPORT bool DLOG__is_preview_geometry(tag_t object, int type);
// Deletes the point that was made for an input, unless the user has made it visible.
QDUTILSINT_EXPORT void DLOG__check_to_delete_smart_point(DLOG__measurement_data_s* record, int input);
// Takes a point that was snapped on a displaced body to where that body is seen.
QDUTILSINT_EXPORT void DLOG__transform_graphics_point(const INFER_PT_data_s* snap, double point[3]);
QDUTILSINT_EXPORT int DLOG_ask_drag_type();  // shared by the measure commands, which give it its meaning
QDUTILSINT_EXPORT void DLOG_set_drag_type(int type);

// ---- Stored measures ----
// Shows the feature's label: with what the measure holds or, with recompute, with what is measured now.
QDUTILSINT_EXPORT void DLOG__reevaluate_measure_feature(FEATURE_RECORD* feature, bool keep, bool recompute);
QDUTILSINT_EXPORT void DLOG__redisplay_measure_feature(FEATURE_RECORD* feature, bool recompute);  // and keeps it
QDUTILSINT_EXPORT void DLOG__inquire_measure_feature(FEATURE_RECORD* feature);  // the user has asked for it
QDUTILSINT_EXPORT void DLOG__inquire_measure_features(const std::vector<FEATURE_RECORD*>& features);  // drawn in one go
// The label comes and goes with the highlight of a feature of the work part, unless it is kept.
QDUTILSINT_EXPORT void DLOG__measure_highlight_dimensions(FEATURE_RECORD* feature, bool show);
// Whether that holds for the members of feature sets too. Asking reads the preference, and forgets what was set.
QDUTILSINT_EXPORT int DLOG_ask_fset_highlight();
QDUTILSINT_EXPORT void DLOG_set_fset_highlight(int on);
