// Whether curves are joined into one, and of which degree.
#include "qdutilsint/blocks/modelling.h"
#include "src/blocks/blk_choice.h"

namespace {

struct CurveJoin final : BLK_choice_record<BLK_CurveJoin> {
    CurveJoin() : BLK_choice_record("Join Curves", {"##10No", "Cubic", "##06General", "Quintic"}) {}
    MT_items items() override { return {menu.item(pass_on(MT_CHANGED))}; }
};
const BLK_definition<CurveJoin> definition;

}  // namespace
