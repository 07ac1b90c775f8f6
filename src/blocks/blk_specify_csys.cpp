// A coordinate system.
#include "qdutilsint/csys/ui_xform.h"
#include "src/blocks/blk_step.h"

namespace {

const BLK_specify_step::Methods method_rows{{"Inferred", "infercsys.bmp"},
                                            {"Origin, X-Point, Y-Point", "csys_threepoints.bmp"},
                                            {"X Axis, Y Axis", "csys_twovectors.bmp"},
                                            {"X Axis, Y Axis, Origin", "csys_pointtwovectors.bmp"},
                                            {"Z Axis, X-Point", "csys_zaxis_xpoint.bmp"},
                                            {"CSYS of Object", "csys_object.bmp"},
                                            {"Point, Perpendicular Curve", "csys_perppoint.bmp"},
                                            {"Plane and Vector", "csys_planevector.bmp"},
                                            {"Three Planes", "csys_threeplanes.bmp"},
                                            {"CSYS to CSYS", "csys_offsetexisting.bmp"},
                                            {"Absolute CSYS", "csys_absolute.bmp"},
                                            {"CSYS of Current View", "csys_view.bmp"}};

struct SpecifyCsys final : BLK_record<BLK_SpecifyCsys>, BLK_specify_step {
    SpecifyCsys()
        : BLK_specify_step({"Specify CSYS", "Select objects to define CSYS"}, {"CSYS Constructor", "tocsysdialog_sc"},
                           method_rows) {}

    static BLK_properties<SpecifyCsys> properties() {
        return {{Type::label, "Label", "General", {&SpecifyCsys::list, List::label}},
                {Type::tooltip, "Tooltip", "General", {&SpecifyCsys::constructor, BLK_ActionButton::tooltip}},
                {Type::bitmap, "Bitmap", "General", {&SpecifyCsys::constructor, BLK_ActionButton::bitmap}},
                {Type::cue, "Cue", "General", {&SpecifyCsys::toggle, Toggle::cue}}};
    }

    MT_items items() override {
        MT_items items = specify_items();
        construct_on_press(items[Type::constructor_item], this, [] {
            UI_XFORM_options_s options;
            UI_XFORM_init_options(&options);
            options.keep_smart_csys = options.keep_inferred = true;
            int response = MT_CANCEL;
            return UI_XFORM_construct(&options, &response);
        });
        return items;
    }
};
const BLK_definition<SpecifyCsys> definition;

}  // namespace
