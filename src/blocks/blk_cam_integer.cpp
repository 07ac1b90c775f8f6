// A whole number that may be inherited.
#include "src/blocks/blk_cam_number.h"

namespace {

struct CamInteger final : BLK_cam_number_record<BLK_CamInteger, BLK_Integer> {
    using BLK_cam_number_record::BLK_cam_number_record;
    static BLK_properties<CamInteger> properties() { return number_properties<CamInteger>(); }
};
const BLK_definition<CamInteger> definition;

}  // namespace
