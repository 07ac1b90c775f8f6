// An angle.
#include "src/blocks/blk_dimension.h"

namespace {

struct AngularDim final : BLK_dimension_record<BLK_AngularDim> {
    // The measure is fixed here for good; label and value belong to the field in the base record.
    AngularDim() : BLK_dimension_record(MEASURE_ANGLE) {}

    static BLK_properties<AngularDim> properties() {
        return {{Type::label, "Label", "General", {&AngularDim::field, BLK_field::label}},
                {Type::value, "Value", "General", {&AngularDim::field, BLK_field::value}}};
    }
};
const BLK_definition<AngularDim> definition;

}  // namespace
