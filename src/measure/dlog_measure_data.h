#pragma once
#include "gaugework/kinds.h"
#include "qdutilsint/measure/dlog_measure.h"
#include "scriptrec/measure.h"

// Types that are measured alike.
enum DLOG__measure_group_e {
    DLOG_LENGTH_GROUP,
    DLOG_ANGLE_GROUP,
    DLOG_BODY_GROUP,
    DLOG_FACE_GROUP,
    DLOG_EXTREME_GROUP,
    DLOG_POINT_GROUP,
    DLOG_NO_GROUP
};
DLOG__measure_group_e DLOG__ask_measure_group(DLOG_measurement_types type);

// What the user chose when a measurement of each type last ended with OK, for the next one of that type.
struct DLOG__measure_choices_s {
    int method = 0, result_kind = 0;
    int angle_qualifier = -1, angle_state = 0;
    int create_option = 0;
    int feedback_choice = 1;
    bool feedback_on = false;
    int inference_toggles = 152;
    int requirement_choice = 0;
};
DLOG__measure_choices_s& DLOG__ask_measure_choices(DLOG_measurement_types type);

// To the decimal places that the user has chosen; an approximate one is marked, and has no more than two.
QDS::UString DLOG__write_result(double value, bool approximate, const std::string& unit);

// By its formula, when the caller names no measure otherwise.
void DLOG__find_measure_of_caller(DLOG_measurement_data_t* caller, bool associative);

// What the user has picked: the first input while the second is missing, else the selection.
std::vector<tag_t> DLOG__ask_measured_objects(const DLOG__measurement_data_s* record);
// One curve alone is measured along its length.
bool DLOG__is_single_curve(const DLOG__measurement_data_s* record);

inline bool DLOG__measures_on_screen(const DLOG__ja_data_t* distance) {  // between two places of the view
    return MEASURE_ask_way(distance).takes == MEASURE_takes_places;
}
inline bool DLOG__measures_round(const DLOG__ja_data_t* data) {
    return MEASURE_ask_way(data).takes == MEASURE_takes_round;
}
inline bool DLOG__measures_sets(const DLOG__ja_data_t* data) {
    return MEASURE_ask_way(data).takes == MEASURE_takes_sets;
}
inline bool DLOG__measures_along_curves(const DLOG__ja_data_t* data) {
    const MEASURE_takes_e takes = MEASURE_ask_way(data).takes;
    return takes == MEASURE_takes_curves || takes == MEASURE_takes_path || takes == MEASURE_takes_its_ends;
}

// They keep what is measured as a feature, or as the expression of the caller's formula, and put it into the caller's
// record; or they change the one that the caller edits. False, with nothing changed but commit_error, when that
// fails. The flag goes to the qualifiers of an angle's objects.
bool DLOG__commit_measure_feature(DLOG__measurement_data_s* record, const OrvaneOpen::MeasureClass& measure_class,
                                  bool reverse = false);
bool DLOG__commit_measure_expression(DLOG__measurement_data_s* record, const OrvaneOpen::MeasureClass& measure_class,
                                     bool reverse = false, int result = 0);
