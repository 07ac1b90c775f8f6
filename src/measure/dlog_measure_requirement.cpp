// Puts a requirement on a measurement. The dialogs and the checks are those of the requirements library.
#include "qdutilsint/measure/dlog_measure_requirement.h"

#include "corebase/error.h"
#include "corebase/libraries.h"
#include "scriptrec/update.h"
#include "undoledger/undo.h"

using namespace QDS::Part::Unit;
using Record = DLOG__measurement_data_s;

namespace {
struct Library {
    std::function<int(DLOG__requirement_s*)> define, create_check;
    std::function<int(DLOG__requirement_s*, int)> select;
    explicit operator bool() const { return define && select && create_check; }
};
}  // namespace

static const Library& load_library() {
    static Library library;
    const auto look_up = [] {
        constexpr const char* name = "Reqtwerkint";
        library = {SYS_find_entry<int(DLOG__requirement_s*)>(name, "REQT_launch_AdHocRequirement_dialog"),
                   SYS_find_entry<int(DLOG__requirement_s*)>(name, "REQT_create_check_from_outside_gadget"),
                   SYS_find_entry<int(DLOG__requirement_s*, int)>(name, "REQT_select_existing_requirement")};
        return 0;
    };
    constexpr int line_in_the_log = 359;
    if (!library) ERROR_catch("dlog_measure_util", look_up, line_in_the_log);
    return library;
}

static KQ_UNIT_MEASURE_TYPE_e ask_measure(DLOG_measurement_types type, int result_kind, int method) {
    static constexpr KQ_UNIT_MEASURE_TYPE_e of_bodies[] = {MEASURE_VOLUME, MEASURE_AREA,  MEASURE_MASS,
                                                           MEASURE_LENGTH, MEASURE_FORCE, MEASURE_LENGTH},
                                            of_faces[] = {MEASURE_AREA, MEASURE_LENGTH};
    const auto of_result = [result_kind](const auto& measures) {
        return result_kind >= 0 && result_kind < std::ssize(measures) ? measures[result_kind] : MEASURE_UNKNOWN;
    };
    switch (type) {
        case DLOG_MEASURE_MASS_PROPS:
            return of_result(of_bodies);
        case DLOG_MEASURE_FACE_PROPS:
            return of_result(of_faces);
        case DLOG_MEASURE_ANGLE:
        case DLOG_MEASURE_POLAR_ANGLE:
            return MEASURE_ANGLE;
        case DLOG_MEASURE_VOLUME:
            return MEASURE_VOLUME;
        case DLOG_MEASURE_SURFACE_AREA:
        case DLOG_MEASURE_AREA:
            return MEASURE_AREA;
        case DLOG_MEASURE_MASS:
            return MEASURE_MASS;
        case DLOG_MEASURE_WEIGHT:
            return MEASURE_FORCE;
        case DLOG_MEASURE_FROM_MEASURE:
            return MEASURE_UNKNOWN;
        case DLOG_MEASURE_EXTREMES:
            return method == JA_EXTREME_ANGLE ? MEASURE_ANGLE : MEASURE_LENGTH;
        default:
            return type < DLOG_MEASURE_GENERIC ? MEASURE_LENGTH : MEASURE_UNKNOWN;
    }
}

Type* DLOG__ask_requirement_unit_type(const Record* record) {
    const KQ_UNIT_MEASURE_TYPE_e measure = ask_measure(record->type, record->result_kind, record->method);
    if (measure == MEASURE_UNKNOWN) return nullptr;
    const tag_t part = CONTEXT_ask_work_part();
    return AskObject(measure == MEASURE_ANGLE ? GetDefaultType(part, measure) : GetInfoType(part, measure));
}

void DLOG__create_requirement_check(Record* record) {
    DLOG__requirement_s& exchange = record->requirement;
    const std::string& name = record->caller->formula;
    STR_copy_nchars(exchange.requirement_text, name, sizeof exchange.requirement_text);
    const Library& library = load_library();
    if (!library || !std::exchange(record->requirement_pending, false)) return;
    if (name != exchange.requirement_text) {  // another expression may have what is left of the name
        mtErrorDialog(nat110("Requirement"), {nat110("The name of the expression is too long."), name});
        return;
    }
    library.create_check(&exchange);
    JAM_log_failure(OrvaneOpen::Update.DoUpdate(UNDO_QD_ask_latest_mark()));  // a failure has its own dialog
}

static bool is_of_point(const Record* record) {
    return record->type == DLOG_MEASURE_POINT ||
           (record->type == DLOG_MEASURE_EXTREMES && record->method == JA_EXTREME_POINT);
}

// False: the user has cancelled, and what was given before still holds.
static bool ask_user(const Library& library, Record* record) {
    DLOG__requirement_s& exchange = record->requirement;
    const DLOG__requirement_s before = exchange;
    exchange = {.requirement_kind = is_of_point(record) ? DLOG_point_requirement : 0};
    int response = MT_OK;
    if (record->requirement_choice) {
        library.select(&exchange, 0);
    } else {
        exchange.requirement_unit = DLOG__ask_requirement_unit_type(record);
        response = library.define(&exchange);
    }
    if (response == MT_OK && exchange.requirement_result) return true;
    exchange = before;
    return false;
}

void DLOG__name_expression_to_check(Record* record) {
    DLOG_measurement_data_t& caller = *record->caller;
    const tag_t measure = caller.measure;
    if (!measure) caller.measure = OM_ask_object_tag(caller.feature);
    DLOG__set_result_expression_name(record);
    caller.measure = measure;
}

void DLOG__req_dialog(DLG_cb_data_s*, Record* record) {
    if (!record->requirement_requested) return;
    const Library& library = load_library();
    if (!library || !ask_user(library, record)) return;
    record->requirement_pending = true;

    const DLOG_measurement_data_t& caller = *record->caller;
    if (!record->uses_ok || (!caller.feature && !caller.measure)) return;
    DLOG__name_expression_to_check(record);
    if (!caller.formula.empty()) DLOG__create_requirement_check(record);
}
