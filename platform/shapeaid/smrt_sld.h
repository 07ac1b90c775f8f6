// A number that the user types into a field, or drags on the scale beside it.
//
//   SMRT_SLD_s slider;
//   const MT_items items{
//       {MT_REAL, "Position", &position, MT_on(MT_ACTIVATED, typed)},       // SMRT_SLD_update_from_numeric(&slider)
//       {MT_SCALE, "Slide", &slider.on_scale, MT_scale_options_s{-20, 35, 1},  // with one decimal
//        MT_on(MT_CHANGED, dragged)},                                       // SMRT_SLD_update_from_slider(&slider)
//       {MT_START_CB, start}};  // SMRT_SLD_init(&slider, dialog, 0, 1, &position, {-20, 35})
//
// The number, what the field shows and where the scale stands are the same after each of these functions.
#pragma once
#include "widgetry/dialogs/mt.h"

enum SMRT_SLD_limits_e {
    SMRT_SLD_no_limits = 0,  // a number beyond the range widens it
    SMRT_SLD_lower_limit = 1,
    SMRT_SLD_upper_limit = 2,
    SMRT_SLD_both_limits = 3
};
struct SMRT_SLD_range_s {
    double low = 0, high = 0;
};
struct SMRT_SLD_s {
    double on_scale = 0;  // the scale's item is bound to it

    DLG_cb_data_s* dialog = nullptr;
    int field = 0, scale = 0;  // items
    std::variant<double*, int*> number{};
    SMRT_SLD_range_s range{};
    int limits = SMRT_SLD_both_limits;
};

void SMRT_SLD_init(SMRT_SLD_s* slider, DLG_cb_data_s* dialog, int field, int scale, std::variant<double*, int*> number,
                   const SMRT_SLD_range_s& range, int limits = SMRT_SLD_both_limits);
void SMRT_SLD_set_allowedRange(SMRT_SLD_s* slider, const SMRT_SLD_range_s& range);
void SMRT_SLD_update_from_numeric(
    SMRT_SLD_s* slider);  // what the field holds; a text that is no number changes nothing
void SMRT_SLD_update_from_slider(SMRT_SLD_s* slider);
void SMRT_SLD_update_from_value(SMRT_SLD_s* slider);  // the program has changed the number
