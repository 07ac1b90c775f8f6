// A distance that may be inherited, and may be given as a share of the tool's size.
#include "src/blocks/blk_cam_number.h"

namespace {

const MT_property_option_s measures[] = {
    {"Distance", BLK_CamToolDepDouble::distance}, {"% Tool", BLK_CamToolDepDouble::percent_of_tool}, {}};

struct CamToolDepDouble final : BLK_cam_unit_record<BLK_CamToolDepDouble> {
    explicit CamToolDepDouble(Value* value) : BLK_cam_unit_record(value, {"mm", "% Tool"}, {"##02in", "% Tool"}) {}
    static BLK_properties<CamToolDepDouble> properties() { return unit_properties<CamToolDepDouble>(measures); }
};
const BLK_definition<CamToolDepDouble> definition;

}  // namespace
