// The dialog in which the user gives layers one of two states: by their rows, by a range, by categories, or by picking
// objects that lie on them. It changes its record only; the caller applies that.
#pragma once
#include "src/layers/layer_settings.h"

namespace QDS::Layers {

struct bui_layerop_t {
    LAYER_set included{};             // visible in the view, in the category, chosen
    LAYER_set listed = ~LAYER_set();  // those that have a row
    std::string filter{};             // of the categories
};

struct PickingForm {
    const char *cue, *title;
    std::string name{};                                    // of the view or the category
    const char* label = "";                                // in the rows of included layers
    const char *include = "##58Add", *exclude = "Remove";  // the buttons
    const char *choose_buttons_message, *choose_ok_message;
    bool number_list = false;       // no states and buttons: OK includes the layers whose numbers are selected
    std::function<void()> apply{};  // with this, Apply takes the place of Information
};

int buildViewOrCategoryDialog(bui_layerop_t& record, const PickingForm& form);  // MT_OK, MT_CANCEL or MT_BACK

}  // namespace QDS::Layers
