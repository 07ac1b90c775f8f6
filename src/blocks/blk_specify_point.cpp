// A point.
#include "corebase/error.h"
#include "qdutilsint/point/ui_point.h"
#include "src/blocks/blk_step.h"
#include "widgetry/gestures/git.h"

namespace {

const BLK_specify_step::Methods method_rows{
    {"Inferred Point", "inferpoint"},          {"##02End Point", "endpoint"},
    {"Control Point", "controlpoint"},         {"Arc/Ellipse/Sphere Center", "arccenter"},
    {"Intersection Point", "intersectionpt"},  {"Existing Point", "point"},
    {"Point on Curve/Edge", "point_on_curve"}, {"Point on Surface", "pointonsurface"},
    {"Quadrant Point", "quadrantpoint"},       {"Projected Point", "projectpoint"},
    {"Cursor Location", "cursorlocation"}};

struct SpecifyPoint final : BLK_record<BLK_SpecifyPoint>, BLK_specify_step {
    bool show_constructor = true, snap_toolbar_on_focus = true;
    BLK_bits snap_points = INFER_PT_all_methods;

    SpecifyPoint()
        : BLK_specify_step({"Specify Point", "Specify inferred point"}, {"Point Constructor", "topointdialog_sc"},
                           method_rows, refresh_list(this, Type::list_item)) {}

    static BLK_properties<SpecifyPoint> properties() {
        return {
            {Type::label, "Label", "General", {&SpecifyPoint::list, List::label}},
            {Type::bitmap, "Bitmap", "General", {&SpecifyPoint::toggle, Toggle::bitmap}},
            {Type::tooltip, "Tooltip", "General", {&SpecifyPoint::toggle, Toggle::tooltip}},
            {Type::cue, "Cue", "General", {&SpecifyPoint::toggle, Toggle::cue}},
            {Type::show_constructor, "Display Point Constructor", "General", &SpecifyPoint::show_constructor},
            {Type::snap_points, "Snap Point Options", "General", &SpecifyPoint::snap_points, BLK_snap_point_options},
            {Type::snap_toolbar_on_focus, &SpecifyPoint::snap_toolbar_on_focus}};
    }

    MT_items items() override {
        MT_items items = specify_items(show_constructor);
        items.front().callbacks.emplace_back(MT_CHANGED, [this](auto*, auto* told) { focus_changed(told->integer); });
        construct_on_press(items[Type::constructor_item], this, [] {
            UI_POINT_options_s options;
            UI_POINT_init_options(&options);
            bool reset = true;
            int response = MT_CANCEL;
            return UI_POINT_construct(&reset, &options, &response);
        });
        return items;
    }
    void focus_changed(bool gained) {
        if (!snap_toolbar_on_focus) return;
        GIT_set_snap_tb_vis_mask(&selection, static_cast<int>(snap_points));
        ERROR_lprintf("selection_focus_changed_cb: snap toolbar should now be %s\n", gained ? "visible" : "hidden");
        GIT_set_snap_toolbar(&selection, gained);
    }
};
const BLK_definition<SpecifyPoint> definition;

}  // namespace
