// Truth values, points, vectors and frames as formulas, and as arguments.
#include "qdutilsint/functions/value_formulas.h"

#include "application/sample_part.h"
#include "application/start.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "tests/functions/builder.h"

namespace {

// Entries start at 9, so the results show what the parser wrote and what it left alone: "origin"
// writes nothing, "Vector(1" writes the first entry, and an empty text writes three zeros. In
// "Point(a,2,3)" the name gives no number, and the 2 ends up in the third place.
TEST(ValueFormulas, NumbersAreReadFromPointsAndVectors) {
    using Three = std::array<double, 3>;
    const std::pair<const char*, Three> cases[] = {{"", {0, 0, 0}},
                                                   {"origin", {9, 9, 9}},
                                                   {"Point(4, 5.5,-6)", {4, 5.5, -6}},
                                                   {"Vector(1", {1, 9, 9}},
                                                   {"Point(60[mm],20[mm],12[mm])", {60, 20, 12}},
                                                   {"Point(a,2,3)", {0, 0, 2}}};
    for (const auto& [text, expected] : cases) {
        Three values{9, 9, 9};
        DLOG_parse_point_vector(text, values.data());
        EXPECT_EQ(values, expected) << text;
    }
}

// The dialog returns 0 after Cancel and leaves the text as it was; after OK it returns 1 and
// writes the plain word. Blanks and a semicolon after "false" make no difference, and "0" counts
// as true.
TEST_F(Functions, ATruthValueIsTrueUnlessItSaysFalse) {
    for (const auto& [text, result] : {std::pair{"false  ;", "False"}, {"0", "True"}}) {
        TEXT_s* value = TEXT_create_string(text);
        // One list of steps serves both calls below: the first dialog ends at Cancel, and the
        // second goes on from there.
        const UI_script user{{"Edit Boolean Value", {"press Cancel", "press OK"}}};
        EXPECT_EQ(DLOG_do_boolean_dialog("on", &value), 0);
        EXPECT_EQ(value->to_locale(), text);
        EXPECT_EQ(DLOG_do_boolean_dialog("on", &value), 1);
        EXPECT_EQ(value->to_locale(), result);
        delete value;
    }
}

TEST(ValueFormulas, AConstructedVectorBecomesAFormula) {
    const Session session;
    TEXT_s* formula = nullptr;
    const UI_script user{{"Vector", {"press Cancel", "set Type -YC-axis", "press OK"}}};
    EXPECT_EQ(DLOG_get_vector_formula("", &formula), 0);
    // An ASSERT, because the formula starts as null and is dereferenced next.
    ASSERT_EQ(DLOG_get_vector_formula("", &formula), 1);
    // A zero may be printed as -0.0, so the pattern leaves the sign of X and Z open.
    EXPECT_THAT(formula->to_locale(), testing::MatchesRegex(R"(Vector\(-?0\.0,-1\.0,-?0\.0\))"));
    delete formula;
}

// The constructors' dialogs are the application's.
class Constructed : public testing::Test {
protected:
    using Step = UI_script::Step;
    static constexpr const char *arguments = "Function Arguments", *point = "Point", *csys = "Coordinate System";

    static std::string edit(const std::string& call, bool for_rules, std::initializer_list<UI_script::Act> acts) {
        // The script has to be in place before the dialogs open and until the call returns, as its
        // steps answer them.
        const UI_script user(acts);
        return DLOG_ask_function_call(for_rules, call, 0, call.size());
    }
    const Session session;
};

// The constructor starts from the typed point, in millimetres: 1[in] comes back as 25.4, and X
// stays 4 because just Y is set. Cancel drops the X of 1, and once the field is emptied the
// constructor starts at the origin.
TEST_F(Constructed, ARulesPointStartsAtWhatIsTyped) {
    EXPECT_EQ(edit("distance(Point(4,5[mm],1[in]), Point(7,8,9))", true,
                   {{arguments, {"press Point Constructor: First point"}},
                    {point, {"set Y 2.5", "press OK"}},
                    {arguments, {"press Point Constructor: Second point"}},
                    {point, {"set X 1", "press Cancel"}},
                    {arguments, {"set Second point \"\"", "press Point Constructor: Second point"}},
                    {point, {"press OK"}},
                    {arguments, {"press OK"}}}),
              "distance( Point(4.0[mm],2.5[mm],25.4[mm]), Point(0.0[mm],0.0[mm],0.0[mm]) )");
}

TEST_F(Constructed, AFrameIsAskedForAtOnceInAnExpressionAndByItsButtonInARule) {
    KBL_facts().functions.push_back({"place", "Number", {{"frame", "Frame", "Frame"}}, "qd_func"});
    const std::vector<Step> turn{"set Type Offset CSYS", "set From Absolute", "set Z Offset 2.5", "set Angle Z 180",
                                 "press OK"};
    // Counted before and after, as asking for a frame must not leave expressions behind in the
    // work part.
    const std::size_t expressions = EXP_ask_sorted_exps(CONTEXT_ask_work_part()).size();
    // Half a turn about Z takes the X axis to -1,0,0 and the Y axis to 0,-1,0, while the offset of
    // 2.5 goes into the origin. Zeros of the vectors may carry a minus sign.
    const auto is_turned = testing::MatchesRegex(
        R"(place\( FrameXY\(Point\(0.0\[mm\],0.0\[mm\],2.5\[mm\]\);Vector\(-1.0,-?0.0,-?0.0\);Vector\(-?0.0,-1.0,-?0.0\)\) \))");
    EXPECT_THAT(edit("place", false, {{csys, turn}, {arguments, {"press OK"}}}), is_turned);
    EXPECT_THAT(
        edit("place", true, {{arguments, {"press CSYS Constructor: Frame"}}, {csys, turn}, {arguments, {"press OK"}}}),
        is_turned);
    // Cancelling the frame keeps the old argument, and the dialog for the arguments still follows.
    EXPECT_EQ(edit("place(old)", false, {{csys, {"press Cancel"}}, {arguments, {"press OK"}}}), "place( old )");
    EXPECT_EQ(EXP_ask_sorted_exps(CONTEXT_ask_work_part()).size(), expressions);
}

TEST_F(Constructed, AComponentInInchesGetsItsOwnCoordinates) {
    const tag_t spacer = create_empty_sample("spacer", PART_english), stand = create_empty_sample("stand", PART_metric);
    ASSERT_EQ(OCC_add_instance(stand, spacer, {{254, 0, 0}}), 0);
    ASSERT_EQ(UPDATE_do_update(), 0);
    // The assembly is displayed while the component is the work part, so clicks are in millimetres
    // of the assembly and results in inches of the component.
    CONTEXT_set_root_part(stand);
    CONTEXT_set_work_part(spacer);
    UI_do("view top");
    EXPECT_EQ(edit("Point(1, 2mm, 3)", false, {{arguments, {"press OK"}}}), "Point( 1, 2[mm], 3 )");
    // The component sits 254 mm along X. The click at 254,127,0 gives (254 - 254) / 25.4 = 0 and
    // 127 / 25.4 = 5; the one at X 508 gives 10.
    EXPECT_EQ(edit("distance", false, {{arguments, {"click 254,127,0", "click 508,127,0", "press OK"}}}),
              "distance( Point(0[in],5[in],0[in]), Point(10[in],5[in],0[in]) )");
    EXPECT_EQ(edit("distance(Point(1,2,3), a)", true,
                   {{arguments, {"press Point Constructor: First point"}},
                    {point, {"press OK"}},
                    {arguments, {"press Point Constructor: Second point"}},
                    {point, {"click 508,127,0", "press OK"}},
                    {arguments, {"press OK"}}}),
              "distance( Point(1.0[in],2.0[in],3.0[in]), Point(10.0[in],5.0[in],0.0[in]) )");
}

TEST_F(Constructed, ATurnedComponentGetsVectorsInItsOwnSpace) {
    const tag_t spacer = create_empty_sample("spacer", PART_metric), stand = create_empty_sample("stand", PART_metric);
    // The component's X axis lies along the assembly's Y, and its Y axis along minus X.
    ASSERT_EQ(OCC_add_instance(stand, spacer, {{0, 0, 0}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}}), 0);
    ASSERT_EQ(UPDATE_do_update(), 0);
    CONTEXT_set_root_part(stand);
    CONTEXT_set_work_part(spacer);
    UI_do("view top");
    // The clicks lead 20 mm along the assembly's Y, which is X for the component; the result has
    // length 1, not 20.
    const UI_script user{{"Vector", {"set Type Two Points", "click 0,10,0", "click 0,30,0", "press OK"}}};
    double vector[3] = {};
    ASSERT_EQ(DLOG_invoke_vector_function(vector), 1);
    EXPECT_THAT(vector, testing::ElementsAre(testing::DoubleNear(1, 1e-9), testing::DoubleNear(0, 1e-9),
                                             testing::DoubleNear(0, 1e-9)));
}

}  // namespace
