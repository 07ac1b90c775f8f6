/*
 * Draws the temporary marker and normal of a sliding point and reads the formulas that place it.
 * The marker and the cone head each have one label, kept here and shared by all callers, so
 * showing a new one first deletes the last. Reading needs no graphics: it evaluates the text in
 * the work part and tells the user why a value is refused.
 */
#include "src/point/slide.h"

#include <cmath>
#include <utility>

#include "corebase/l10n.h"
#include "modelstore/context.h"
#include "modelstore/exp.h"
#include "viewkit/dss_temp.h"
#include "widgetry/dialogs/message.h"

using namespace QDS;

static int marker = 0, normal_cone = 0;  // labels of temporary graphics
static void erase(int& label) {
    // The label is zeroed as it is handed over, so erasing twice deletes once, and 0 means nothing
    // is shown.
    if (label) DSS_TEMP_delete_by_label(std::exchange(label, 0));
}

void slide::erase_marker() { erase(marker); }
void slide::show_marker(const Math::Point3& at) {
    constexpr int asterisk = 3;
    erase(marker);
    marker = DSS_TEMP_new_label();
    const DSS_TEMP_label under(marker);
    DSS_TEMP_display_markers({at}, asterisk);
}

void slide::erase_normal() { erase(normal_cone); }
void slide::show_normal(const Math::Point3& at, const Math::Vector3& normal) {
    erase(normal_cone);
    normal_cone = DSS_TEMP_new_label();
    const DSS_TEMP_label under(normal_cone);
    DSS_TEMP_display_cone_head(at, normal, {});
}

std::optional<double> slide::read(const std::string& formula, double most, const char* complaint,
                                  Part::Unit::TypeRef unit) {
    constexpr double tolerance = 1e-10;
    const auto refuse = [](const char* text) {
        mtMessage("Message", {nat110(text)});
        return std::nullopt;
    };
    const Formula::Value value = EXP_ask_value_of_exp_str(CONTEXT_ask_work_part(), formula, unit);
    const auto* number = std::get_if<Formula::Number>(&value);
    // NaN has to be caught here, as it compares false with both limits below and would pass.
    if (!number || std::isnan(number->value)) return refuse(complaint);
    // Only the upper limit has a tolerance. With `most` at 1, a value of 1.00000000005 is accepted
    // and returned unchanged, while -1e-12 is refused below.
    if (number->value > most + tolerance) return refuse("Input value exceeds maximum.");
    if (number->value < 0) return refuse("Input value exceeds minimum.");
    return number->value;
}
