// A direction, which may be reversed.
#include "qdutilsint/vector/ui_dirr.h"
#include "src/blocks/blk_step.h"

namespace {

const BLK_specify_step::Methods method_rows{{"Inferred Vector", "infervector"},
                                            {"Two Points", "twopoints"},
                                            {"At Angle", "vectoratangle"},
                                            {"Edge/Curve Vector", "alongcurve"},
                                            {"On Curve Vector", "vectoroncurve"},
                                            {"Face Normal", "facenormal"},
                                            {"Plane Normal", "normaltodatumplane"},
                                            {"Datum Axis", "alongdatumaxis"},
                                            {"XC Axis", "vector_xc"},
                                            {"YC Axis", "vector_yc"},
                                            {"ZC Axis", "vector_zc"},
                                            {"-XC Axis", "vector_xc_negative"},
                                            {"-YC Axis", "vector_yc_negative"},
                                            {"-ZC Axis", "vector_zc_negative"}};

struct SpecifyVector final : BLK_record<BLK_SpecifyVector>, BLK_specify_step {
    bool show_reverse_direction = false;
    BLK_block<BLK_FlipDirection> flip;

    SpecifyVector()
        : BLK_specify_step({"Specify Vector", "Select objects to define vector"},
                           {"Vector Constructor", "tovectordialog_sc"}, method_rows) {}

    static BLK_properties<SpecifyVector> properties() {
        return {
            {Type::label, "Label", "Presentation", {&SpecifyVector::list, List::label}},
            {Type::tooltip, "Tooltip", "Presentation", {&SpecifyVector::constructor, BLK_ActionButton::tooltip}},
            {Type::bitmap, "Bitmap", "Presentation", {&SpecifyVector::constructor, BLK_ActionButton::bitmap}},
            {Type::cue, "Cue", "Vector", {&SpecifyVector::toggle, Toggle::cue}},
            {Type::show_reverse_direction, "Show Reverse Direction", "Vector", &SpecifyVector::show_reverse_direction}};
    }

    MT_items items() override {
        MT_items items = specify_items();
        construct_on_press(items[Type::constructor_item], this, [] {
            UI_DIRR_options_s options;
            UI_DIRR_init_options(&options);
            int response = MT_CANCEL;
            return UI_DIRR_construct(&options, &response);
        });
        items.push_back(flip.item(BLK_shown(show_reverse_direction)));
        return items;
    }
};
const BLK_definition<SpecifyVector> definition;

}  // namespace
