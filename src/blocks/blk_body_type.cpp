// Whether a command makes a solid or a sheet.
#include "qdutilsint/blocks/modelling.h"
#include "src/blocks/blk_choice.h"

namespace {

struct BodyType final : BLK_choice_record<BLK_BodyType> {
    BodyType() : BLK_choice_record("Body Type", {"##02Solid", "##05Sheet"}) {
        menu.set(BLK_Enumeration::form, BLK_Enumeration::option_menu);
    }
    static BLK_properties<BodyType> properties() { return {{Type::label, {&BodyType::menu, BLK_Enumeration::label}}}; }
};
const BLK_definition<BodyType> definition;

}  // namespace
