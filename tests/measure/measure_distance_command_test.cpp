// The command of the application that measures distances, told as stories of its user.
#include "modelstore/exp.h"
#include "modelstore/update.h"
#include "qdutilsint/measure/dlog_measure.h"
#include "session.h"

using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;

namespace {

using MeasureDistance = MeasuringSession;

TEST_F(MeasureDistance, TheResultIsKeptFollowsThePartAndCanBeMeasuredAnotherWay) {
    UI_script user{
        {"Measure Distance",
         {shows("Select the first object"), "pick Hole(4) wall", shows("Select the second object"), "pick Hole(5) wall",
          shows("26.00000 mm, from (24, 20, 8) to (50, 20, 8)"), "set Type Projected", shows("Select the direction"),
          "pick Datum Axis(7) axis", shows("\n  0.00000 mm"), "set Type Minimum", "set Associative on", "press OK"}},
        {"Measure Distance", {shows("26.00000 mm"), "set Type Maximum", "press OK"}}};
    UI_do("menu Measure Distance");
    EXPECT_THAT(objects(), AllOf(HasSubstr("Measure Distance(9)"), HasSubstr("p12 = 26 ")));
    UI_do("pick Measure Distance(9)");
    UI_do("menu Edit Parameters");
    EXPECT_THAT(objects(), HasSubstr("p12 = 55.317"));
    EXP_edit(EXP_generic_ask_exp_of_var(CONTEXT_ask_work_part(), "hole_distance"), "10");
    UPDATE_do_update();
    EXPECT_THAT(objects(), HasSubstr("p12 = 65.115"));
}

TEST_F(MeasureDistance, NothingIsKeptUnlessItIsAskedFor) {
    const std::string before = objects();
    UI_script user{
        {"Measure Distance", {"pick Extrude(3) top Extrude(3) bottom", "press OK"}},
        {"Measure Distance", {"pick Extrude(3) top Extrude(3) bottom", "set Associative on", "press Cancel"}}};
    UI_do("menu Measure Distance");
    UI_do("menu Measure Distance");
    EXPECT_EQ(objects(), before);
    EXPECT_THROW(UI_do("undo"), UI_refused);
}

TEST_F(MeasureDistance, AnExpressionGetsItsOwnMeasure) {
    UI_script user{{"Measure Distance",
                    {[] { EXPECT_THAT(UI_show(), Not(Contains(HasSubstr("Associative")))); },
                     "pick Extrude(3) top Extrude(3) bottom", "set Type Length",
                     "pick Extrude(3) side 1 / top Extrude(3) side 3 / top", shows("136.00000 mm"), "press OK"}}};
    DLOG_measurement_data_t data;
    EXPECT_EQ(DLOG_measure(DLOG_MEASURE_DISTANCE, DLOG_FOR_EXPRESSION | DLOG_USES_OK, &data), -2);
    EXPECT_EQ(data.value, 136);
    EXPECT_THAT(objects(), AllOf(HasSubstr(data.formula + " = 136 "), Not(HasSubstr("Measure Length"))));
}

}  // namespace
