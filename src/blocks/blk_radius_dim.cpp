// A radius.
#include "src/blocks/blk_dimension.h"

namespace {

struct RadiusDim final : BLK_dimension_record<BLK_RadiusDim> {
    static BLK_properties<RadiusDim> properties() {
        return {{Type::label, "Label", "General", {&RadiusDim::field, BLK_field::label}}};
    }
};
const BLK_definition<RadiusDim> definition;

}  // namespace
