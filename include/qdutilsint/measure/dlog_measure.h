// Measurements: distances, lengths, angles, the properties of faces and bodies, extremes, points.
//
//   DLOG_measurement_data_t data;
//   const int answer = DLOG_measure(DLOG_MEASURE_DISTANCE, DLOG_USES_OK, &data);
//   if ((answer == MT_OK || answer == 0) && data.unit_type) show(data.value, data.unit_type);
//
// MT_OK is also what DLOG_measure answers when no command measures the type. Only a finished measurement names a unit.
//
// DLOG_measure runs the command that measures this type. The command keeps one working record while its dialog is up,
// and has the functions below do the work.
#pragma once
#include <optional>

#include "corebase/text.h"
#include "featurecore/frec.h"
#include "gaugework/inputs.h"
#include "modelstore/unit.h"
#include "qdutilsint/export.h"
#include "widgetry/selection/sel.h"
#include "widgetry/windows/gwif.h"

// ---- Types ----
enum DLOG_measurement_types {
    DLOG_MEASURE_DISTANCE = 0,  // also radius, diameter and the length of curves, see the method
    DLOG_MEASURE_LENGTH = 1,
    DLOG_MEASURE_ANGLE = 2,
    DLOG_MEASURE_MASS_PROPS = 3,
    DLOG_MEASURE_FACE_PROPS = 4,
    DLOG_MEASURE_VOLUME = 5,  // from here to 9: mass properties that show this result
    DLOG_MEASURE_SURFACE_AREA = 6,
    DLOG_MEASURE_MASS = 7,
    DLOG_MEASURE_RADIUS_OF_GYRATION = 8,
    DLOG_MEASURE_CENTROID = 9,
    DLOG_MEASURE_AREA = 10,  // face properties
    DLOG_MEASURE_PERIMETER = 11,
    DLOG_MEASURE_FROM_MEASURE = 12,  // whatever the edited measure is
    DLOG_MEASURE_WEIGHT = 13,
    DLOG_MEASURE_EXTREMES = 14,
    DLOG_MEASURE_POLAR_RADIUS = 15,  // from here to 18: extremes
    DLOG_MEASURE_POLAR_ANGLE = 16,
    DLOG_MEASURE_EXTREME_POINT = 17,
    DLOG_MEASURE_POLAR_AREA = 18,
    DLOG_MEASURE_POINT = 19,
    DLOG_MEASURE_GENERIC = 20,
    DLOG_MEASURE_NONE = 21
};
enum { DLOG_VOLUME, DLOG_SURFACE_AREA, DLOG_MASS, DLOG_GYRATION, DLOG_WEIGHT, DLOG_CENTROID };  // results of bodies
enum { DLOG_FACE_AREA, DLOG_FACE_PERIMETER };                                                   // of faces

// ---- The caller's record ----
struct DLOG_measurement_data_t {
    void *client_data = nullptr, *client_data2 = nullptr;  // the caller's own
    QDS::Part::Unit::Type* unit_type = nullptr;  // in: what the caller's field expects; out: what the value is given in
    tag_t measure = NULL_TAG;                    // in: the measure to edit; out: the one created
    FEATURE_RECORD* feature = nullptr;           // of that measure
    std::string formula{};                       // in: what names the measure; out: the expression with the result
    double value = 0;
    double result_point[3] = {};  // of an extreme point
    int has_result_point = 0;
    void* client_data3 = nullptr;
};

// ---- The working record of a measure dialog ----
struct DLOG__measurement_start_s {
    DLOG_measurement_types type = DLOG_MEASURE_DISTANCE;
    DLOG_measurement_data_t* caller = nullptr;
};
struct DLOG__requirement_s {           // shared with the requirements library, which relies on its layout
    char requirement_text[3469] = {};  // the name of the expression to check
    QDS::Part::Unit::Type* requirement_unit = nullptr;
    int requirement_kind = 0;            // 4 for a point
    void* requirement_result = nullptr;  // set when the user has defined or chosen a requirement
};
static_assert(offsetof(DLOG__requirement_s, requirement_unit) == 3472 && sizeof(DLOG__requirement_s) == 3496);

struct DLOG__measurement_data_s : DLOG__measurement_start_s, DLOG__ja_data_t {
    DLG_cb_data_s* value_box = nullptr;  // shows the result beside what is measured
    MT_gwif_position_s value_box_position;
    bool value_box_shown = false;
    int angle_qualifier = 0;      // of an edited angle: -1 loaded, 0 not found
    SEL_list_s selection;         // curves, bodies or faces
    QDS::Math::Point3 points[3];  // what was measured: a ruler's start and end; an angle's arm, vertex and other arm
    QDS::Math::Vector3 direction{1, 0, 0};  // of a projected distance
    tag_t display_object = NULL_TAG;        // what the graphics of the measurement belong to
    tag_t draw_object = NULL_TAG;           // below it; draws them
    int angle_state = 0;                    // DLOG_THREE_POINTS_GIVEN...
    QDS::Math::Point3 angle_points[3];
    QDS::Math::Point3 vdc_points[3];  // in device coordinates
    QDS::Math::Point3 absolute_point, reference_origin, point_coordinates;
    int measured_count = 0;
    tag_t calc_unit_type = NULL_TAG, display_unit_type = NULL_TAG;  // computed in, shown in
    std::string unit_name, unit_symbol;                             // of the one shown, localised
    bool uses_ok = false;                                           // ends with OK and hands a result back
    bool associative = false;   // was started for an expression, and makes one that follows the model
    bool display_only = false;  // OK keeps nothing
    bool flag8 = false;
    int feedback_choice = 0;  // 1: a label, 2: a line, 3: both
    bool feedback_on = false;
    tag_t direction_object = NULL_TAG;  // where the direction comes from
    double results[5] = {};             // of bodies and faces, by result_kind; a negative mass: no density is known
    QDS::Math::Point3 centroid;
    QDS::Math::Vector3 moments;  // of inertia about the axes of bodies, in the mass unit times the length unit squared
    int error_code = 0;          // of the last computation
    int commit_error = 0;        // why the last OK could keep nothing
    int inference_toggles = 0;   // which points the user can snap to
    int assembly_warning_shown = 0;  // once in a measurement
    int feedback_default = 0;
    bool transformed[2] = {};    // the input lies in a component that was moved
    bool edit_loaded = false;    // shows a stored measure
    int requirement_choice = 0;  // 0: a new one, else one that exists
    bool requirement_requested = false, requirement_pending = false;
    int label_id = -1;
    DLOG__requirement_s requirement;
    bool label_update_in_place = false;
    bool approximate = false;
    std::optional<std::vector<tag_t>> views;  // where the graphics are seen; not set: everywhere
    std::vector<QDS::Math::Point3> extreme_points;
    QDS::Math::Point3 extreme_point;
    std::optional<QDS::Math::Matrix3> body_axes;  // the principal ones
};

// ---- Measuring ----
enum {                        // flags, which can be combined
    DLOG_FOR_EXPRESSION = 1,  // associative
    DLOG_USES_OK = 2,
    DLOG_DISPLAY_ONLY = 4,
    DLOG_FLAG8 = 8,
    DLOG_FLAG16 = 16,  // these two mean something to the commands only
    DLOG_FLAG32 = 32,
    DLOG_GENERIC_LENGTH = 64,
    DLOG_GENERIC_ANGLE = 128,
    DLOG_GENERIC_OTHER = 512
};

// The answer of the command that measures the type; 0 or MT_OK when the user has finished it. DLOG_nothing_run when no
// command measures it, DLOG_refused while another measurement runs.
enum { DLOG_nothing_run = -2, DLOG_refused = -3 };
QDUTILSINT_EXPORT int DLOG_measure(DLOG_measurement_types type, int flags, DLOG_measurement_data_t* data);
QDUTILSINT_EXPORT void DLOG_measure_with_edit(bool on);  // whether the next command edits, even without a measure

// A dialog that steps aside while something is measured. `begin` answers 0 when it isn't up; then `end` isn't called.
struct DLOG__stepping_aside_s {
    int (*begin)() = nullptr;
    void (*end)() = nullptr;
};
QDUTILSINT_EXPORT void DLOG__measure_set_aside(DLOG__stepping_aside_s dialog);

// For the commands of the menu bar.
QDUTILSINT_EXPORT int MEASURE_angle_create_ui();
QDUTILSINT_EXPORT int MEASURE_area_create_ui();
QDUTILSINT_EXPORT int MEASURE_distance_create_ui();
QDUTILSINT_EXPORT int MEASURE_extreme_create_ui();
QDUTILSINT_EXPORT int MEASURE_length_create_ui();
QDUTILSINT_EXPORT int MEASURE_point_create_ui();
QDUTILSINT_EXPORT int MEASURE_universal_create_ui();
QDUTILSINT_EXPORT int MEASURE_volume_create_ui();

// ---- For the measure commands ----
// The caller's record of the running measurement; null when there is none.
QDUTILSINT_EXPORT DLOG_measurement_data_t* DLOG__measure_ask_parameters(DLOG_measurement_types* type, int* flags);
QDUTILSINT_EXPORT bool DLOG__get_measurement_active_flag();
QDUTILSINT_EXPORT void DLOG__set_measurement_active_flag(bool active);

// Reasons by which the parts of a measure command call each other.
QDUTILSINT_EXPORT int DLOG__askBuildMeasureCbReason();
QDUTILSINT_EXPORT int DLOG__askClearStatesCbReason();
QDUTILSINT_EXPORT int DLOG__askUnitSyncCbReason();
QDUTILSINT_EXPORT int DLOG__askUpdateStatesCbReason();

// The record for a new dialog, with what the user chose the last time.
QDUTILSINT_EXPORT void DLOG__initialize_measurement_data(DLOG_measurement_types type, int flags,
                                                         DLOG_measurement_data_t* caller,
                                                         DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT void DLOG__remember_measure_choices(const DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT bool DLOG__measure_data_is_available(const DLOG__measurement_data_s* record);  // all inputs are given
QDUTILSINT_EXPORT bool DLOG__measure_data_is_valid(const DLOG__measurement_data_s* record, bool check_extremes);
QDUTILSINT_EXPORT bool DLOG__measure_uses_ok(const DLOG__measurement_data_s* record);
// Which of the first two inputs the user gives next; -1 for none.
QDUTILSINT_EXPORT int DLOG__determine_current_input(const DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT bool DLOG__allow_point_drag(const DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT bool DLOG__current_input_is_constructed_point(const DLOG__measurement_data_s* record);

// ---- Stored measures: features, or scalars behind an expression ----
QDUTILSINT_EXPORT DLOG_measurement_types DLOG__find_measurement_type(const FEATURE_RECORD* feature, tag_t scalar);
QDUTILSINT_EXPORT DLOG_measurement_types DLOG__find_measurement_type_of_formula(const QDS::UString& formula);
QDUTILSINT_EXPORT bool DLOG__is_measure_feature(const FEATURE_RECORD* feature);
// The measure that the formula names. Its feature is set when it was found through an expression.
QDUTILSINT_EXPORT tag_t DLOG__find_measure_from_formula(const QDS::UString& formula, FEATURE_RECORD** feature,
                                                        bool associative, bool search_expressions);
// The caller's formula becomes the name of the expression that holds the chosen result of the caller's measure.
QDUTILSINT_EXPORT void DLOG__set_result_expression_name(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT bool DLOG__measure_inputs_lost(const FEATURE_RECORD* feature);
QDUTILSINT_EXPORT bool DLOG__collector_inputs_lost(tag_t collector);

// ---- Units and texts of results ----
// Left as they are where the type has no such result.
QDUTILSINT_EXPORT void DLOG__ask_measurement_unit_types(DLOG_measurement_types type,
                                                        const QDS::Part::Unit::Type* callers_unit, int result_kind,
                                                        int method, tag_t* calc_unit_type, tag_t* display_unit_type);
QDUTILSINT_EXPORT void DLOG__initialize_distance_conversion(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT void DLOG__set_result_unit_texts(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT double DLOG__convert_to_display_unit(const DLOG__measurement_data_s* record, double value);
QDUTILSINT_EXPORT void DLOG__format_result_text(QDS::UString* text, const FEATURE_RECORD* feature,
                                                DLOG_measurement_types type, const QDS::Part::Unit::Type* callers_unit,
                                                int result_kind, int method, double value, tag_t first, tag_t second);
QDUTILSINT_EXPORT std::string DLOG__format_label_value(const std::string& label, double value, const std::string& unit,
                                                       int decimal_places);

// How exactly mass properties are computed. A negative selector: as the user prefers.
QDUTILSINT_EXPORT void DLOG_ask_measurement_tols(double* tolerance, double* accuracy, int* selector, double values[12]);
QDUTILSINT_EXPORT void DLOG_set_measurement_tols(double tolerance, double accuracy, int selector,
                                                 const double values[12]);

// ---- Keeping a measurement in the part ----
// 0 and a measure object for the automation classes, or an error code; -1 when the type and method have none. The flag
// goes to the qualifier of an angle's objects.
QDUTILSINT_EXPORT int DLOG__create_measure_object(DLOG__measurement_data_s* record, bool reverse, tag_t* object);
// They create the caller's measure, or change it when there is one already.
QDUTILSINT_EXPORT bool DLOG__commit_body_measure_feature(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT bool DLOG__commit_body_measure_expression(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT bool DLOG__create_point_measure(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT void DLOG__measure_manager_begin(tag_t work_part);
QDUTILSINT_EXPORT void DLOG__measure_manager_end(tag_t work_part);
