#include "qdutilsint/functions/value_formulas.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "corebase/error.h"
#include "modelstore/context.h"
#include "modelstore/exp.h"
#include "modelstore/unit.h"
#include "modelstore/update.h"
#include "qdutilsint/csys/ui_xform.h"
#include "qdutilsint/point/location.h"
#include "qdutilsint/vector/ui_dirr.h"
#include "spacework/csystem.h"
#include "spacework/dirr.h"
#include "src/functions/call.h"
#include "widgetry/session/interlocks.h"
#include "widgetry/windows/frame.h"

using QDS::UString;

static int replace(TEXT_s** text, const UString& by) {
    delete std::exchange(*text, TEXT_create_string(by));
    return 1;
}

// ---- Truth values ----
int DLOG_do_boolean_dialog(const char* name, TEXT_s** value) {
    const MT_rows choices{"True", "False"};
    std::string present = *value ? (*value)->to_locale() : "";
    present.erase(present.find_last_not_of(' ') + 1);
    if (present.ends_with(';')) present.pop_back();
    present.erase(present.find_last_not_of(' ') + 1);
    int choice = STR_compare_i(present, "False") == 0;
    const int response = mtDialogExtended("Specify value for Boolean parameter", "Edit Boolean Value",
                                          {{MT_OPTION_MENU, name ? name : "", &choice, choices}});
    if (response == MT_OK) return replace(value, choices.at(choice));
    ERROR_check(response == MT_CANCEL || response == MT_BACK, FUNC_source, "FALSE");
    return 0;
}

// ---- Three numbers ----
static std::string write_number(double number) {
    std::string text = UString::format("%f", number).to_locale();
    while (text.ends_with('0') && !text.ends_with(".0")) text.pop_back();
    return text;
}
static UString write(const double xyz[3], const std::string& unit = "") {
    const auto write = [&](double number) { return write_number(number) + unit; };
    return UString::format("%s,%s,%s", write(xyz[0]), write(xyz[1]), write(xyz[2]));
}
// A formula would not take plain numbers to be in the part's own unit.
static UString write_point(const double xyz[3]) {
    return UString::format("Point(%s)", write(xyz, std::string("[") + GetSymbol(FUNC_ask_unit_of_points()) + "]"));
}

QDS::Part::Unit::TypeRef FUNC_ask_unit_of_points() {
    return QDS::Part::Unit::GetBaseType(CONTEXT_ask_work_part(), MEASURE_LENGTH);
}

std::optional<QDS::Math::Point3> FUNC_read_point(const std::string& formula) {
    using QDS::Formula;
    const Formula::Value value = EXP_ask_value_of_exp_str(CONTEXT_ask_work_part(), formula);
    const auto* point = std::get_if<Formula::Point>(&value);
    if (!point) return {};
    const auto read = [unit = GetScale(FUNC_ask_unit_of_points())](const Formula::Number& number) {
        return Convert(number.scale, unit, number.value);
    };
    return QDS::Math::Point3{read(point->xyz[0]), read(point->xyz[1]), read(point->xyz[2])};
}

static void copy(const auto& from, double to[3]) { std::ranges::copy(std::array{from.x, from.y, from.z}, to); }

void DLOG_parse_point_vector(const char* text, double values[3]) {
    if (!text || !*text) return copy(QDS::Math::Point3{}, values);
    const char* before = std::strchr(text, '(');  // the character before the next number
    for (int i = 0; i < 3 && before && before[0] && before[1]; ++i) {
        char* end = nullptr;
        values[i] = std::strtod(before + 1, &end);
        before = *end == '[' && std::strchr(end, ']') ? std::strchr(end, ']') + 1 : end;
    }
}

// ---- The constructors ----
int DLOG_invoke_point_function(double point[3]) {
    char cue[] = "Select point";
    bool reset = true;
    LOCATION_OPTIONS options;
    LOC_defaultOptions(&options);
    options.overrideBasePt = true;
    LOCATION_DATA location;
    location.point = location.base_point = {point[0], point[1], point[2]};
    const bool given = LOC_location(cue, &reset, &options, &location) == RESPONSE_GIVEN;
    if (given) copy(location.point, point);
    mtClearStatusArea();
    return given;
}

static QDS::Math::Vector3 as_displayed(QDS::Math::Vector3 direction) {
    CONTEXT_adjust_direction(CONTEXT_work_space, direction, CONTEXT_displayed_space, direction);
    return direction;
}

int DLOG_invoke_vector_function(double vector[3]) {
    const UNDO_button_lock lock;
    const SEL_pushed_scope scope(SEL_SCOPE_ANY_PART);
    UI_POINT_options_s point_options;
    UI_POINT_init_options(&point_options);
    UI_DIRR_options_s options;
    UI_DIRR_init_options(&options);
    options.direction = as_displayed({vector[0], vector[1], vector[2]});
    options.point_options = &point_options;
    int response = MT_CANCEL;
    const tag_t direction = UI_DIRR_construct(&options, &response);
    mtClearStatusArea();
    if (response != MT_OK || !direction) return 0;
    copy(DIRR_ask_direction(direction), vector);  // in the work part's space, as points and frames are
    return 1;
}

int DLOG_invoke_csys_function(double origin[3], double x_axis[3], double y_axis[3]) {
    UI_XFORM_options_s options;
    UI_XFORM_init_options(&options);
    options.cue = "Orient Frame";
    options.use_component_part = options.csys_selectable = true;
    options.associativity = UI_XFORM_coordinates_only;
    const SEL_pushed_scope scope(SEL_SCOPE_ANY_PART);
    int response = MT_CANCEL;
    const tag_t csys = UI_XFORM_construct(&options, &response);
    if (response != MT_OK || !csys) return 0;
    const QDS::Math::Transform frame = v6062(csys);
    copy(frame.origin, origin);
    copy(frame.axes.x, x_axis);
    copy(frame.axes.y, y_axis);
    UPDATE_log_entity_to_delete(csys);
    return 1;
}

// ---- Their results as formulas ----
int DLOG_get_point_formula(const char* start, TEXT_s** formula) {
    double point[3] = {};
    if (const auto place = FUNC_read_point(start ? start : ""))
        copy(*place, point);
    else
        DLOG_parse_point_vector(start, point);
    return DLOG_invoke_point_function(point) && replace(formula, write_point(point));
}

int DLOG_get_vector_formula(const char* start, TEXT_s** formula) {
    double vector[3] = {};
    DLOG_parse_point_vector(start, vector);
    return DLOG_invoke_vector_function(vector) && replace(formula, UString::format("Vector(%s)", write(vector)));
}

int DLOG_get_csys_formula(TEXT_s** formula) {
    double origin[3], x_axis[3], y_axis[3];
    return DLOG_invoke_csys_function(origin, x_axis, y_axis) &&
           replace(formula, UString::format("FrameXY(%s;Vector(%s);Vector(%s))", write_point(origin), write(x_axis),
                                            write(y_axis)));
}
