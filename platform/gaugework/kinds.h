// What sets the kinds of measures apart. Each has its row in kinds.cpp; others ask for its rules, and don't compare its
// number.
#pragma once
#include "spacework/scalar.h"

// ---- Measures that are kept ----
enum MEASURE_topic_e {  // whose dialog edits them
    MEASURE_of_distance,
    MEASURE_of_length,
    MEASURE_of_angle,
    MEASURE_of_bodies,
    MEASURE_of_faces,
    MEASURE_of_extremes,
    MEASURE_of_point,
    MEASURE_in_general
};
enum MEASURE_ruler_e {  // that their labels show
    MEASURE_ruler_anew,
    MEASURE_ruler_checked,  // the kept one, if it is as long as the kept value says
    MEASURE_ruler_kept
};
struct MEASURE_rules_s {
    MEASURE_topic_e topic;
    int inputs = 0;  // how many objects and directions it can't do without
    int sets = 0;    // or how many sets, of which it needs some object
    MEASURE_ruler_e ruler = MEASURE_ruler_anew;
    bool is_gap = false;          // between solids that may stand in one another
    bool is_weighed = false;      // by densities, and without sheets
    bool stays_in_place = false;  // where several places are equally near
    bool moves = false;           // along with components in motion
    bool needs_feature = false;   // else an expression alone can have it
};
const MEASURE_rules_s& MEASURE_ask_rules(SCALAR_kind_e kind);

struct MEASURE_output_s {  // one result of a measure
    const char* name;
    KQ_UNIT_MEASURE_TYPE_e measure;
    int result_kind = -1;  // by which the user chooses it; -1: there is no choice
};
const std::vector<MEASURE_output_s>& MEASURE_ask_outputs(SCALAR_kind_e kind);  // in the order of the expressions
std::size_t MEASURE_ask_output(SCALAR_kind_e kind, int result_kind);           // which that is; their count: none
const char* MEASURE_ask_title(SCALAR_kind_e kind);                             // the type of its feature

// With all its objects, in the displayed part. 0 and as many values as it has outputs, or an error code.
int MEASURE_compute(const SCALAR_definition_s& definition, SCALAR_result_s* results);

// ---- The ways to take a distance: its method ----
enum MEASURE_takes_e {
    MEASURE_takes_nothing,  // an unknown method
    MEASURE_takes_two,      // objects or points
    MEASURE_takes_components,
    MEASURE_takes_sets,  // of objects
    MEASURE_takes_round,
    MEASURE_takes_curves,
    MEASURE_takes_path,      // curves in a row
    MEASURE_takes_its_ends,  // two points on such curves
    MEASURE_takes_places     // two on the screen
};
struct MEASURE_way_s {
    int method;  // JA_DISTANCE_...
    MEASURE_takes_e takes;
    bool projects = false;       // onto a direction
    int displaced = JA_NO_MODE;  // up to this mode it knows objects that are displaced; the greatest distance always
    int line_style = 0;          // of its dimension line: below 0 that of a radius, above 0 that of a diameter
    const char* sign = "";       // before the number, on its label
    int (*find_ends)(tag_t round, const QDS::Math::Point3& near, QDS::Math::Point3* end,
                     QDS::Math::Point3* start) = nullptr;
};
const MEASURE_way_s& MEASURE_ask_way(int method);
inline const MEASURE_way_s& MEASURE_ask_way(const DLOG__ja_data_t* distance) {
    return MEASURE_ask_way(distance->method);
}
