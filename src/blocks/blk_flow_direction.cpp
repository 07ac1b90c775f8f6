// In which direction a new surface leaves the one that it joins.
#include "qdutilsint/blocks/modelling.h"
#include "src/blocks/blk_choice.h"

namespace {

struct FlowDirection final : BLK_choice_record<BLK_FlowDirection> {
    FlowDirection()
        : BLK_choice_record("Flow Direction",
                            {"Not Specified", "Isoparametric", "Iso Curve U", "Iso Curve V", "Perpendicular"}) {}
    static BLK_properties<FlowDirection> properties() {
        return {{Type::label, {&FlowDirection::menu, BLK_Enumeration::label}}};
    }
};
const BLK_definition<FlowDirection> definition;

}  // namespace
