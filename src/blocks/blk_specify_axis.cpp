// A direction through a point.
#include "qdutilsint/blocks/specify.h"
#include "src/blocks/blk_definition.h"
#include "widgetry/gestures/infer_pt.h"

namespace {

struct SpecifyAxis final : BLK_record<BLK_SpecifyAxis> {
    BLK_block<BLK_SpecifyVector> vector;
    BLK_block<BLK_SpecifyPoint> point;

    SpecifyAxis() {
        point.set(BLK_SpecifyPoint::snap_points, INFER_PT_control_points | INFER_PT_centres | INFER_PT_quadrants);
    }
    MT_items items() override { return {vector.item(), point.item()}; }
};
const BLK_definition<SpecifyAxis> definition;

}  // namespace
