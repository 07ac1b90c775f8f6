/*
 * Keeps a number, its field and its scale in step. The update functions take the new number from
 * one of these three, and put limits it, writes it back through the pointer, moves the scale and
 * shows both items. SMRT_SLD_init has to come first, since the others use the dialog and the
 * pointer that it stores.
 */
#include "shapeaid/smrt_sld.h"

#include <algorithm>
#include <cmath>

static void show(SMRT_SLD_s* slider) {
    std::visit([=](const auto* number) { mtSetItemValue(slider->dialog, slider->field, number); }, slider->number);
    mtSetItemValue(slider->dialog, slider->scale, &slider->on_scale);
}

static void put(SMRT_SLD_s* slider, double number) {
    auto& [low, high] = slider->range;
    if (slider->limits & SMRT_SLD_lower_limit) number = std::max(number, low);
    if (slider->limits & SMRT_SLD_upper_limit) number = std::min(number, high);
    // Rounded before the scale is set, so that it stands at the whole number stored and not at the
    // dragged fraction.
    if (std::holds_alternative<int*>(slider->number)) number = std::round(number);
    // Without limits, 50 typed for a range of -20 to 35 widens it to 50, and it stays so until the
    // range is set anew.
    low = std::min(low, number), high = std::max(high, number);
    std::visit([=]<class Number>(Number* its) { *its = static_cast<Number>(number); }, slider->number);

    std::optional<MT_scale_options_s>& options = slider->dialog->item(slider->scale).scale;
    if (!options) options = MT_scale_options_s{low, high};
    options->minimum = low, options->maximum = high;
    slider->on_scale = number;
    show(slider);
}

void SMRT_SLD_init(SMRT_SLD_s* slider, DLG_cb_data_s* dialog, int field, int scale, std::variant<double*, int*> number,
                   const SMRT_SLD_range_s& range, int limits) {
    slider->dialog = dialog;
    slider->field = field, slider->scale = scale;
    slider->number = number;
    slider->limits = limits;
    // Last, as it already reads the number and shows it in the dialog.
    SMRT_SLD_set_allowedRange(slider, range);
}
void SMRT_SLD_set_allowedRange(SMRT_SLD_s* slider, const SMRT_SLD_range_s& range) {
    slider->range = {std::min(range.low, range.high), std::max(range.low, range.high)};
    SMRT_SLD_update_from_value(slider);
}

void SMRT_SLD_update_from_numeric(SMRT_SLD_s* slider) {
    double typed = 0;
    if (mtAskItemValue(slider->dialog, slider->field, &typed) && std::isfinite(typed)) return put(slider, typed);
    SMRT_SLD_update_from_value(slider);
}
void SMRT_SLD_update_from_slider(SMRT_SLD_s* slider) { put(slider, slider->on_scale); }
void SMRT_SLD_update_from_value(SMRT_SLD_s* slider) {
    put(slider, std::visit([](const auto* number) { return static_cast<double>(*number); }, slider->number));
}
