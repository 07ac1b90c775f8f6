// A distance along a path.
#include "src/blocks/blk_dimension.h"

namespace {

// Adds only the label property; the field and the rest of the behaviour come from
// BLK_dimension_record.
struct OnPathDim final : BLK_dimension_record<BLK_OnPathDim> {
    static BLK_properties<OnPathDim> properties() {
        return {{Type::label, "Label", "General", {&OnPathDim::field, BLK_field::label}}};
    }
};
const BLK_definition<OnPathDim> definition;

}  // namespace
