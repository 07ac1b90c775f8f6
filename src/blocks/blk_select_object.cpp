// Objects of any kind.
#include "src/blocks/blk_step.h"

namespace {

struct SelectObject final : BLK_record<BLK_SelectObject>, BLK_step {
    bool use_class_selection = true, use_snap_point = true, spare_flag = true;
    bool use_curve_intent = true, use_face_intent = true;
    BLK_bits snap_points = INFER_PT_all_methods;

    SelectObject() : BLK_step({"Select Object", "Select object", "selection_cursor", "Object"}) { apply_rules(); }

    static BLK_properties<SelectObject> properties() {
        return {
            {Type::label, "Label", "Presentation", {&SelectObject::list, List::label}},
            {Type::bitmap, "Bitmap", "Presentation", {&SelectObject::toggle, Toggle::bitmap}},
            {Type::tooltip, "Tooltip", "Presentation", {&SelectObject::toggle, Toggle::tooltip}},
            {Type::cue, "Cue", "Selection", {&SelectObject::toggle, Toggle::cue}},
            {Type::use_class_selection, "Use Class Selection", "Selection", &SelectObject::use_class_selection},
            {Type::use_snap_point, "Use Snap Point", "Point Overlay", &SelectObject::use_snap_point},
            {Type::snap_points, "Snap Point Options", "Point Overlay", &SelectObject::snap_points,
             BLK_snap_point_options},
            {Type::use_curve_intent, "Use Selection Intent (Curves)", "Curve SI Overlay",
             &SelectObject::use_curve_intent},
            {Type::use_face_intent, "Use Selection Intent (Faces)", "Face SI Overlay", &SelectObject::use_face_intent},
            {Type::spare_flag, &SelectObject::spare_flag},
            {Type::show_list_button, {&SelectObject::list, List::show_list_button}}};
    }

    void property_set(int id) override {
        if (id == Type::use_curve_intent.number || id == Type::use_face_intent.number) apply_rules();
    }
    void apply_rules() {
        intent.curves = offer(use_curve_intent, SEL_edge_rules);
        intent.faces = offer(use_face_intent, SEL_face_rules);
    }

    MT_items items() override {
        return {toggle_item(),
                beside_toggle({MT_BUTTON, "Class Selection", BLK_bitmap("class_selection_sc"),
                               BLK_shown(use_class_selection), pass_on(MT_ACTIVATED)}),
                list_item(use_class_selection)};
    }
};
const BLK_definition<SelectObject> definition;

}  // namespace
