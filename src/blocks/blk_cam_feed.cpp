// A feed rate that may be inherited.
#include "src/blocks/blk_cam_number.h"

namespace {

// Defines a feed rate as a lock, a menu of units and a number. The record supplies only the metric
// and inch rows and the property choices; layout and locking come from its base.
const MT_property_option_s feeds[] = {{"None", BLK_CamFeed::none},
                                      {"per Minute", BLK_CamFeed::per_minute},
                                      {"per Revolution", BLK_CamFeed::per_revolution},
                                      {}};

struct CamFeed final : BLK_cam_unit_record<BLK_CamFeed> {
    explicit CamFeed(Value* value)
        : BLK_cam_unit_record(value, {"##51None", "mmpm", "mmpr"}, {"##52None", "ipm", "ipr"}) {}
    static BLK_properties<CamFeed> properties() { return unit_properties<CamFeed>(feeds); }
};
const BLK_definition<CamFeed> definition;

}  // namespace
