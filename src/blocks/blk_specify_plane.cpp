// A plane.
#include "src/blocks/blk_step.h"

namespace {

const BLK_specify_step::Methods method_rows{
    {"Inferred", "infer_datum_plane"},     {"At Angle", "planes_radial"},
    {"Bisector", "plane_center"},          {"Curves and Points (sub-infer)", "plane_by_curves_and_points"},
    {"Two Lines", "plane_2lines"},         {"Tangent to Face at Point, Line or Face (sub-infer)", "plane_2faces"},
    {"Through Object", "plane_object"},    {"Point and Direction", "datum_plane_pt_vector"},
    {"On Curve", "datum_plane_pt_on_crv"}, {"At Distance", "plane_parallel_dist"}};

struct SpecifyPlane final : BLK_record<BLK_SpecifyPlane>, BLK_specify_step {
    bool show_constructor = true;

    SpecifyPlane()
        : BLK_specify_step({"Specify Plane", "Select objects to define plane"},
                           {"Plane Constructor", "toplanedialog_sc"}, method_rows,
                           refresh_list(this, Type::list_item)) {
        SEL_enable_filter_triples(&selection.filter, {{RM_datum_plane, 0, 0}});
    }

    static BLK_properties<SpecifyPlane> properties() {
        return {{Type::label, "Label", "General", {&SpecifyPlane::list, List::label}},
                {Type::cue, "Cue", "General", {&SpecifyPlane::toggle, Toggle::cue}},
                {Type::show_constructor, "Display Plane Method", "General", &SpecifyPlane::show_constructor},
                {Type::method, "Plane Method", "General", {&SpecifyPlane::toggle, Toggle::option}}};
    }

    MT_items items() override { return specify_items(show_constructor); }
};
const BLK_definition<SpecifyPlane> definition;

}  // namespace
