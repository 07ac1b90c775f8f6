// Starting a measurement: one at a time, by the command that measures its type.
#include "qdutilsint/measure/dlog_measure.h"

#include "corebase/error.h"
#include "dlog_measure_data.h"
#include "gaugework/measure.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/measure/dlog_measure_feedback.h"
#include "tracer/bsrf.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/session/evt.h"
#include "widgetry/session/interlocks.h"

// ---- The running measurement ----
static struct {
    // These defaults are also what DLOG__measure_ask_parameters reports while nothing runs: a
    // distance, no flags and no data.
    bool active = false;
    DLOG_measurement_types type = DLOG_MEASURE_DISTANCE;
    int flags = 0;
    // Belongs to the caller of DLOG_measure and is good for the length of that call; launch, for
    // one, passes a local variable.
    DLOG_measurement_data_t* data = nullptr;
} running;
// Holds for one start: start_command takes the value and lowers it again.
static bool with_edit = false;

bool DLOG__get_measurement_active_flag() { return running.active; }
void DLOG__set_measurement_active_flag(bool active) { running.active = active; }
// Until DLOG__measure_set_aside has set it, begin is null, and Measuring goes on as without a
// dialog.
static constinit DLOG__stepping_aside_s stepping_aside;
void DLOG__measure_set_aside(DLOG__stepping_aside_s dialog) { stepping_aside = dialog; }

void DLOG_measure_with_edit(bool on) { with_edit = on; }

DLOG_measurement_data_t* DLOG__measure_ask_parameters(DLOG_measurement_types* type, int* flags) {
    // The flag can also be lowered from outside by DLOG__set_measurement_active_flag. The other
    // fields would then still describe the old measurement, so they go back to their defaults
    // before they are read.
    if (!running.active) running = {};
    *type = running.type;
    *flags = running.flags;
    return running.data;
}

int DLOG__askBuildMeasureCbReason() { return CALLBACK_add_reason("DLOGUI: build measure reason"); }
int DLOG__askClearStatesCbReason() { return CALLBACK_add_reason("DLOGUI: clear states reason"); }
int DLOG__askUnitSyncCbReason() { return CALLBACK_add_reason("DLOGUI: unit sync reason"); }
int DLOG__askUpdateStatesCbReason() { return CALLBACK_add_reason("DLOGUI: update states reason"); }

// ---- What is different while a measurement runs ----
namespace {

// Must be created after running is filled, since its destructor empties running again. Because the
// destructor does the undoing, an exception from a command also ends the measurement properly.
class Measuring {
public:
    explicit Measuring(bool from_expression) {
        DLOG_activate_feedback();
        m_has_dialog = stepping_aside.begin && stepping_aside.begin();
        // Needs the answer of begin from the line above and must be settled before set_menus reads
        // it. The buttons are switched off for an expression or when a dialog has stepped aside.
        m_keeps_menus = !from_expression && !m_has_dialog;
        HELP_push_context("DLOG_MEASURE");
        set_menus(false);
    }
    ~Measuring() {
        DLOG_disable_feedback();
        HELP_pop_context();
        // The end is called only if begin was there and answered true, so the two stay paired.
        if (m_has_dialog) stepping_aside.end();
        set_menus(true);
        // This lowers the active flag as well, which is what lets the next DLOG_measure through.
        running = {};
    }
    Measuring(const Measuring&) = delete;

private:
    // The commands behind these would take the expression from under the measurement.
    void set_menus(bool available) const {
        // The member doesn't change after construction, so both calls decide alike, and buttons
        // that weren't switched off aren't switched on either.
        if (m_keeps_menus) return;
        for (const int button : {10256, 10257, 10258, 10261, 10262}) MB_main_set_availability(button, available);
    }
    bool m_has_dialog, m_keeps_menus;
};

class MeasureManager {  // open for as long as this lives
public:
    MeasureManager() { DLOG__measure_manager_begin(m_part); }
    ~MeasureManager() { DLOG__measure_manager_end(m_part); }
    MeasureManager(const MeasureManager&) = delete;

private:
    // The part is noted once, before the constructor's body runs, so the end names the same part
    // as the beginning even if the work part changes in between.
    const tag_t m_part = CONTEXT_ask_work_part();
};

}  // namespace

// ---- Commands ----
static int start_command(const char* name, FEATURE_RECORD* edited) {
    // A tag is kept and not the pointer, so the record is looked up afresh when the command is
    // over.
    const tag_t before = OM_ask_object_tag(FREC_ask_global_feature_record());
    // A shared_ptr calls its deleter even for a null pointer, which a unique_ptr doesn't do. That
    // puts the record back on each way out, also after an exception.
    const std::shared_ptr<void> restored(
        nullptr, [=](void*) { FREC_set_global_feature_record(TAG_ask<FEATURE_RECORD>(before)); });
    const bool edits = std::exchange(with_edit, false);
    if (!edits && !edited) return UIFW_create_command(name);
    const int result = UIFW_edit_command(name, edited);
    // For an expression, a successful edit that wasn't asked for through DLOG_measure_with_edit
    // returns 0 in place of MT_OK; other results pass unchanged.
    return result == MT_OK && !edits && running.flags & DLOG_FOR_EXPRESSION ? 0 : result;
}

static int run(DLOG_measurement_types type, FEATURE_RECORD* edited) {
    static const struct {
        // Both ends belong to the range, so a row covers whatever the enumeration puts between
        // them. A new type placed inside such a range goes to that row's command.
        DLOG_measurement_types first, last;
        const char* command;
        bool fits_curves;
    } commands[] = {
        {DLOG_MEASURE_DISTANCE, DLOG_MEASURE_LENGTH, "QDS::DlogUI::UICompMeasureDistance", true},
        {DLOG_MEASURE_ANGLE, DLOG_MEASURE_ANGLE, "QDS::DlogUI::UICompMeasureAngle", false},
        {DLOG_MEASURE_MASS_PROPS, DLOG_MEASURE_MASS_PROPS, "QDS::DlogUI::UICompMeasureBody", false},
        {DLOG_MEASURE_FACE_PROPS, DLOG_MEASURE_FACE_PROPS, "QDS::DlogUI::UICompMeasureFace", false},
        {DLOG_MEASURE_EXTREMES, DLOG_MEASURE_POLAR_AREA, "QDS::DlogUI::UICompMeasureExtreme", true},
        {DLOG_MEASURE_POINT, DLOG_MEASURE_POINT, "QDS::DlogUI::UICompMeasurePoint", false},
        {DLOG_MEASURE_GENERIC, DLOG_MEASURE_GENERIC, "QDS::DlogUI::UICompMeasureManager", true},
    };
    for (const auto& [first, last, command, fits_curves] : commands) {
        if (type < first || type > last) continue;
        // Stays in force until the command has returned. Rows that don't fit curves are given the
        // version that BSRF_crvfit_qur_vers reports.
        const BSRF_fitting fitting(fits_curves ? BSRF_measuring_version : BSRF_crvfit_qur_vers());
        if (type != DLOG_MEASURE_GENERIC) return start_command(command, edited);
        // Only the general command runs with the manager open. As the later local it closes before
        // the fitting ends.
        const MeasureManager manager;
        return start_command(command, edited);
    }
    return DLOG_nothing_run;
}

// The type of the measure to edit. A general measure that an expression uses tells its command what kind it is.
static DLOG_measurement_types resolve(const FEATURE_RECORD* edited) {
    const tag_t measure = running.data->measure;
    if (running.type == DLOG_MEASURE_GENERIC && measure) {
        const DLOG_measurement_types type = DLOG__find_measurement_type(edited, measure);
        // The type found is also written to running, so that DLOG__measure_ask_parameters reports
        // it to the command. If none is found, the type stays general.
        return running.type = type == DLOG_MEASURE_NONE ? DLOG_MEASURE_GENERIC : type;
    }
    if (running.type != DLOG_MEASURE_FROM_MEASURE) return running.type;

    const DLOG_measurement_types type = DLOG__find_measurement_type(edited, measure);
    constexpr int kind_is_told = DLOG_GENERIC_LENGTH | DLOG_GENERIC_ANGLE | DLOG_GENERIC_OTHER;
    // A kind that the caller has already told in the flags is left alone; the measure is examined
    // only when none of the three is set.
    if (type == DLOG_MEASURE_GENERIC && running.flags & DLOG_FOR_EXPRESSION && !(running.flags & kind_is_told)) {
        const SCALAR_so* scalar = SCALAR_ask(measure);
        // The first output decides. Anything but an angle counts as a length, and so does a
        // measure for which no scalar is found.
        const bool is_angle = scalar && MEASURE_ask_outputs(scalar->GetKind()).front().measure == MEASURE_ANGLE;
        running.flags |= is_angle ? DLOG_GENERIC_ANGLE : DLOG_GENERIC_LENGTH;
    }
    // Unlike the general case above, this leaves running.type as it is; the type goes to the
    // caller alone.
    return type;
}

int DLOG_measure(DLOG_measurement_types type, int flags, DLOG_measurement_data_t* data) try {
    // The refusal comes before Measuring exists, so a nested call doesn't end the measurement that
    // is already running.
    if (type == DLOG_MEASURE_NONE || running.active) return DLOG_refused;
    running = {true, type, flags, data};
    const bool from_expression = flags & DLOG_FOR_EXPRESSION;
    const Measuring measuring(from_expression);
    // The results are cleared first, so that a caller doesn't take values from before for those of
    // a measurement that gave none.
    data->value = 0;
    std::ranges::fill(data->result_point, 0);
    data->has_result_point = 0;
    DLOG__find_measure_of_caller(data, from_expression);
    // A feature given by the caller goes before the one that belongs to the measure.
    FEATURE_RECORD* edited = data->feature ? data->feature : MEASURE_ask_frec(data->measure);
    // resolve has finished before run begins, so start_command already sees the flags it may have
    // added.
    return run(resolve(edited), edited);
} catch (...) { ERROR_rethrow_severe("dlog_measure"); }

// ---- The menu bar ----
// In other contexts the result is only shown, and nothing is kept.
constexpr int properties_only_shown = DLOG_DISPLAY_ONLY | DLOG_FLAG16, only_shown = properties_only_shown | DLOG_FLAG32;

static int launch(DLOG_measurement_types type, int flags_elsewhere = only_shown, int flags = 0) {
    constexpr int main_context = 1, no_general_measure_can_be_kept = 56;
    const bool elsewhere = EVT_loop_ask_current_context() != main_context || smUI_is_in(smUI_sketch_task) ||
                           (type == DLOG_MEASURE_GENERIC && smUI_is_in(no_general_measure_can_be_kept));
    // Lives no longer than this call, so what the menu commands return is the status and not the
    // measured value.
    DLOG_measurement_data_t data;
    // The plain flags go along in either case. A volume runs with DLOG_FLAG8 in the main context,
    // and elsewhere with properties_only_shown added to it.
    return DLOG_measure(type, elsewhere ? flags | flags_elsewhere : flags, &data);
}
int MEASURE_angle_create_ui() { return launch(DLOG_MEASURE_ANGLE); }
// Area and volume name their own flags for elsewhere, which differ from the default by lacking
// DLOG_FLAG32.
int MEASURE_area_create_ui() { return launch(DLOG_MEASURE_FACE_PROPS, properties_only_shown); }
int MEASURE_distance_create_ui() { return launch(DLOG_MEASURE_DISTANCE); }
int MEASURE_extreme_create_ui() { return launch(DLOG_MEASURE_EXTREMES); }
int MEASURE_length_create_ui() { return launch(DLOG_MEASURE_LENGTH); }
int MEASURE_universal_create_ui() { return launch(DLOG_MEASURE_GENERIC); }
int MEASURE_volume_create_ui() { return launch(DLOG_MEASURE_MASS_PROPS, properties_only_shown, DLOG_FLAG8); }
int MEASURE_point_create_ui() {
    // The row for points in run doesn't ask for this version itself, so it is set here around the
    // whole launch.
    const BSRF_fitting fitting(BSRF_measuring_version);
    return launch(DLOG_MEASURE_POINT);
}
