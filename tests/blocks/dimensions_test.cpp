// The blocks that are an expression field.
#include "qdutilsint/blocks/dimensions.h"

#include "application/sample_part.h"
#include "modelstore/context.h"
#include "tests/blocks/blocks.h"

namespace {

struct Dimensions : Blocks {
    Dimensions() { CONTEXT_set_root_part(create_sample_part()); }
};

template <class T> T ask_field(const Shown& shown, DLOG_comp_property_t property) {
    return BLK_take_property<T>(MT_ask_component_property(shown.item(0).part->component, property));
}

TEST_F(Dimensions, EachHasItsMeasure) {
    const std::pair<const char*, KQ_UNIT_MEASURE_TYPE_e> cases[] = {{"Expression", MEASURE_LENGTH},
                                                                    {"AngularDim", MEASURE_ANGLE},
                                                                    {"LinearDim", MEASURE_LENGTH},
                                                                    {"RadiusDim", MEASURE_LENGTH},
                                                                    {"OnPathDim", MEASURE_LENGTH}};
    for (const auto& [name, measure] : cases) {
        const BLK_any_block block(BLK_ask_type(name));
        const Shown shown(block);
        EXPECT_EQ(DLOG_comp_ask_dimensionality(block.component()->dialog(), 0).GetKqUnitMeasureType(), measure) << name;
        EXPECT_THAT(shown.text(), HasSubstr("<Label>: 0.0")) << name;
    }
}

TEST_F(Dimensions, AnExpressionOffersTheUnitsOfItsDimensionality) {
    BLK_block<BLK_Expression> block;
    block.set(BLK_Expression::label, "Size");
    const Shown shown(block);
    UI_do("set Size Unit in");
    block.set(BLK_Expression::dimensionality, MEASURE_ANGLE);
    UI_do("set Size Unit rad");
    EXPECT_EQ(ask_field<int>(shown, DLOG_comp_units_name_size), 3);
    block.set(BLK_Expression::dimensionality, MEASURE_LENGTH);
    EXPECT_EQ(ask_field<int>(shown, DLOG_comp_units_name_size), 0);
}

TEST_F(Dimensions, ALinearOneGivesWhatWasTypedAndMayBeReversed) {
    BLK_block<BLK_LinearDim> block;
    block.set(BLK_LinearDim::label, "Depth");
    block.set(BLK_LinearDim::value, "5");
    EXPECT_THAT(Shown(block).text(), Not(HasSubstr("Reverse")));
    block.set(BLK_LinearDim::show_reverse_direction, true);
    Shown shown(block);
    EXPECT_THAT(shown.after("set Depth 12"), testing::IsSupersetOf({Report(MT_CHANGED, 0), Report(MT_ACTIVATED, 0)}));
    EXPECT_EQ(block.ask(BLK_LinearDim::value).str(), "12");
    EXPECT_THAT(shown.after("press Reverse Direction"), ElementsAre(Report(MT_ACTIVATED, 1)));
    const std::string formula = "2 * 4";
    mtSetItemValue(shown.dialog, 0, &formula);  // which tells nobody
    EXPECT_EQ(block.ask(BLK_LinearDim::value).str(), formula);
}

}  // namespace
