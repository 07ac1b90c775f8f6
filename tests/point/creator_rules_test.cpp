// Points from numbers and offsets; what the creators refuse, and what they fall back on.
#include "corebase/error.h"
#include "modelstore/collector.h"
#include "modelstore/object_facts.h"
#include "numerix/cu.h"
#include "numerix/wcs.h"
#include "occtree/occ.h"
#include "qdutilsint/point/on_curve.h"
#include "scriptrec/section.h"
#include "sheetwork/dwg.h"
#include "spacework/csystem.h"
#include "spacework/dirr.h"
#include "spacework/foreign_geometry.h"
#include "spacework/geom_functions.h"
#include "spacework/point_methods.h"
#include "tests/point/shapes.h"
#include "tests/support/automation.h"
#include "tests/support/checks.h"
#include "tests/support/script.h"
#include "toolshelf/ap.h"
#include "toolshelf/rtenv.h"

using namespace QDS;
using Math::Point3, Math::Vector3;
using testing::ElementsAre, testing::HasSubstr;
using Utilities = UI::Comp::OnCurveSOUtilities;

namespace {

// Each test fills in a frame, calls a point creator on it and looks at the point whose tag the
// creator leaves in pt_tag. Whether that point is associative is checked by editing the expression
// depth or reshaping a picked curve and seeing if the point moves, or by asking SO_is_so. The
// frame carries state from call to call: in the dialog a creator may delete the point it finds in
// pt_tag, so tests that need two points take the first one out. Object counts before and after
// show whether a creator left scalars or expressions behind.
constexpr Math::Matrix3 quarter_turn{{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}},
    from_the_front{{1, 0, 0}, {0, 0, 1}, {0, -1, 0}};

class PointRules : public PointShapes {
protected:
    // The initialiser runs after the base class is built, so part already exists. Many places
    // expected below are worked out from this 8: depth/4 is 2 and depth + 17 is 25.
    EXP_generic* depth = EXP_create(part, "depth", "8");
    // The update after the edit carries the new value on to the points, so both steps are needed
    // before a place is compared. A failed assertion returns from this helper alone, and the test
    // that called it goes on.
    void set_depth(const char* formula) {
        ASSERT_TRUE(EXP_edit(depth, formula));
        ASSERT_EQ(UPDATE_do_update(), 0);
    }
    // Nothing here evaluates the texts, so the caller has to give numbers that agree with them,
    // such as 25.4 for "1[in]" in a part in millimetres.
    void type(std::initializer_list<const char*> texts, const Point3& values) {
        std::ranges::copy(texts, frame.coord_texts);
        frame.coord_values = values;
    }
    // Makes the base first and then copies its tag to offset_base, since the next creator puts its
    // own point in pt_tag. The texts go into consecutive fields from first on, and an empty list
    // leaves the fields alone. The centre is at 4,0,0, so a place expected later is that plus the
    // offset.
    void start_offset(UI_POINT_offset_field_t first, std::vector<const char*> texts) {  // from the circle's centre
        start();
        const int types[] = {RM_arc, 0};
        POINT_center_pt_selection(&frame, own("circle"), types, &status);
        frame.offset_base = frame.pt_tag;
        for (int i = first; const char* text : texts) frame.offset_fields[i++].text = text;
    }
    // Works from the text already in the field, so start_offset has to come first. Until this is
    // called the field has a text but no expression of the test's making.
    void give_expression(UI_POINT_offset_field_t index) {
        UI_POINT_offset_field_s& field = frame.offset_fields[index];
        POINT_create_expression(&field.exp, field.text, field.suffix, Part::Unit::MeasureRef(field.measure), part);
    }
    // Reads into a fresh frame that knows just the tag and the method, so what it holds afterwards
    // has come from the point and not from the frame that made it. It uses EXPECT because the
    // ASSERT macros need a function that returns void.
    UI_POINT_frame_s load(UI_POINT_offset_method_t method) const {
        EXPECT_EQ(POINT_get_offset_type(frame.pt_tag), method);
        UI_POINT_frame_s loaded;
        loaded.point_tag = frame.pt_tag;
        loaded.offset_method = method;
        POINT__load_offset_data(&loaded);
        return loaded;
    }
    static std::string formula_of(tag_t expression) { return TAG_ask<EXP_generic>(expression)->GetFormula(); }
    // The curves go into a single rule in the order given. With no names the section is made
    // empty, which the test of section validity relies on.
    tag_t section_of(std::initializer_list<const char*> names) const {
        std::vector<tag_t> curves;
        for (const char* name : names) curves.push_back(own(name));
        tag_t section;
        EXPECT_EQ(OrvaneOpen::SectionCollection.CreateSectionByRules(part, {curves}, &section), 0);
        return section;
    }
    // The first curve goes in through picked_object and the second as the argument. Where a
    // creator gives a fixed point for curves that just seem to cross, that point lies on the
    // first.
    UI_POINT_response_t intersect(const char* first, const char* second, const Point3& pick = {}) {
        frame.picked_object = own(first);
        frame.pick_point = pick;
        return POINT_int_curve_curve(&frame, own(second), &status);
    }
    // With the sight centred on the model's origin, that origin stands at 100,100 on the sheet.
    // Sheet x is then 100 + 2x and sheet y is 100 + 2z, so the model's 5,1,2 shows at 110,104. The
    // view's z axis is the model's -y, which makes the remaining depth -2y, here -2.
    tag_t show_front_view() const {  // at twice the size
        const tag_t drawing = DWG_create_drawing(part, "Sheet", 400, 300);
        const tag_t view = DWG_add_member_view(drawing, "Front", from_the_front, 2, {100, 100, 0});
        DSS_view_s sight = DSS_VIEW_ask(view);
        sight.centre = {};
        DSS_VIEW_change(view, sight);
        DWG_display_drawing(drawing);
        return view;
    }
};

// ---- Coordinates ----
TEST_F(PointRules, TypedCoordinatesBecomeExpressionsThatAnEditReuses) {
    // In a part in millimetres the texts give 8/4 = 2, then 1, then 25.4.
    type({"depth/4", "1", "1[in]"}, {2, 1, 25.4});
    POINT_base_pt_data(&frame, &status);
    EXPECT_EQ(OM_ask_user_name(frame.coord_field_exp[0]), "p0_x");
    // At 12 the first formula gives 12/4 = 3, so the point has to hang on the expression p0_x and
    // not on the 2 that was typed with it.
    set_depth("12");
    EXPECT_THAT(result(), IsAt(3, 1, 25.4));

    const std::size_t members = count_members();
    // When editing, the expressions already in the fields win over the texts: y stays 1 although
    // its text now says 99, and no object is added.
    frame.editing = true;
    frame.coord_texts[1] = "99";
    POINT_base_pt_data(&frame, &status);
    EXPECT_THAT(result(), IsAt(3, 1, 25.4));
    EXPECT_EQ(count_members(), members);
}

TEST_F(PointRules, WorkCoordinatesGiveAFixedPoint) {
    // The work axes are x = 0,1,0 and y = -1,0,0, so 1,2,3 lands at 10 - 2, 1, 3, that is 8,1,3.
    // Mapping the point back has to give the typed numbers again.
    wcs = {{10, 0, 0}, quarter_turn};
    frame.coord_reference = UI_POINT_IN_WCS;
    type({"1", "2", "3"}, {1, 2, 3});
    POINT_base_pt_data(&frame, &status);
    EXPECT_THAT(result(), IsAt(8, 1, 3));
    EXPECT_EQ(POINT_get_point_type(frame.pt_tag), POINT_OTHER);
    EXPECT_THAT(POINT_map_abs_to_current(&frame, &frame.point), IsAt(1, 2, 3));
}

TEST_F(PointRules, CoordinatesOfTheDisplayedPartAreFollowedUnlessAComponentIsWorkedOn) {
    frame.coord_reference = UI_POINT_IN_DISPLAYED_PART;
    type({"1", "2", "3"}, {1, 2, 3});
    POINT_base_pt_data(&frame, &status);
    EXPECT_TRUE(SO_is_so(frame.pt_tag));

    // Up to here the part was itself the displayed one, and its point was associative. Now the
    // assembly is displayed, with the part at x = 100, so the typed 1 becomes 1 - 100 = -99 in the
    // part and the point is fixed.
    const tag_t assembly = PART_create("assembly", "", PART_metric);
    ASSERT_EQ(OCC_add_instance(assembly, part, {{100, 0, 0}}), 0);
    CONTEXT_set_root_part(assembly);
    CONTEXT_set_work_part(part);
    POINT_base_pt_data(&frame, &status);
    EXPECT_THAT(result(), IsAt(-99, 2, 3));
    EXPECT_FALSE(SO_is_so(frame.pt_tag));
}

TEST_F(PointRules, ACursorLocationInAnInchPartGetsExpressionsInInches) {
    CONTEXT_set_root_part(PART_create("inches", "", PART_english));
    start();
    // A third has no finite decimal form, so comparing the result shows whether the expressions
    // are written with enough digits.
    frame.point = {1.0 / 3, 2, 3};
    ASSERT_TRUE(POINT_create_smart_pt_3_exp(&frame));
    EXPECT_THAT(result(), IsAt(1.0 / 3, 2, 3));
    EXPECT_EQ(EXP_generic_ask_exp_of_var(frame.part, "p0_y")->GetUnit(), Part::Unit::GetType("in"));
    // Two failures of the same call are told apart. SO_degenerate just gives false, while
    // Zelt::unsuitable comes out as an exception with the decoded error in its message.
    JAM_fail_next("OrvaneOpen.PointCollection.CreatePointFromScalars", SO_degenerate);
    EXPECT_FALSE(POINT_create_smart_pt_3_exp(&frame));
    JAM_fail_next("OrvaneOpen.PointCollection.CreatePointFromScalars", Zelt::unsuitable);
    EXPECT_THAT([&] { POINT_create_smart_pt_3_exp(&frame); },
                testing::ThrowsMessage<Error::Exception>(
                    HasSubstr("Error code " + ERROR_decode(Zelt::unsuitable) + " from JA_EXPRESSION call")));
}

TEST_F(PointRules, CoordinatesInASystemRunAlongItsAxes) {
    ASSERT_EQ(SO_create_fixed(part, CSYSTEM_value_s{{10, 0, 0}, quarter_turn}, &frame.reference_object), 0);
    frame.coord_values = {8, 8, 8};
    // No expressions have been put in the fields yet, and with the frame's initial types that
    // throws. Where associativity is merely wanted, the call makes no point but still works out
    // the place: 10 - 8, 8, 8.
    EXPECT_THROW(POINT_csys_base_pt_data(&frame, &status), Error::Exception);
    frame.types_allowed = UI_POINT_ASSOCIATIVE_WANTED;
    POINT_csys_base_pt_data(&frame, &status);
    EXPECT_FALSE(frame.pt_tag);
    EXPECT_THAT(frame.point, IsAt(2, 8, 8));

    frame.types_allowed = UI_POINT_ASSOCIATIVE_ONLY;
    // One expression serves all three fields, so at a depth of 1 the place is 10 - 1, 1, 1.
    std::ranges::fill(frame.coord_field_exp, depth->tag());
    POINT_csys_base_pt_data(&frame, &status);
    set_depth("1");
    EXPECT_THAT(result(), IsAt(9, 1, 1));
}

TEST_F(PointRules, APointExpressionIsFollowed) {
    frame.point_exp = EXP_create(part, "place", "Point(depth, 0, 1[in])", EXP_generic::Point)->tag();
    POINT_point_expression(&frame);
    EXPECT_THAT(frame.point, IsAt(8, 0, 25.4));
    set_depth("2");
    EXPECT_THAT(result(), IsAt(2, 0, 25.4));
    // depth is a number and not a point, and such an expression is refused by an exception.
    frame.point_exp = depth->tag();
    EXPECT_THROW(POINT_point_expression(&frame), Error::Exception);
}

TEST_F(PointRules, AFormulaWithAMeasurementIsKeptAsItsValue) {
    // Once depth counts as measured, a formula that uses it is replaced by its present value, 8/4
    // with eleven decimals. The new expression is a constant, so it doesn't follow depth.
    depth->SetOrigin(EXP_generic::by_measure);
    tag_t expression;
    POINT_create_expression(&expression, "depth/4", "", Part::Unit::MeasureRef(MEASURE_LENGTH), own("A"));
    EXPECT_EQ(formula_of(expression), "2.00000000000");
    EXPECT_THROW(POINT_create_expression(&expression, "2 +", "", Part::Unit::MeasureRef(MEASURE_LENGTH), part),
                 Error::Exception);
}

TEST_F(PointRules, ThePercentageBetweenPointsBecomesItsExpressionsFraction) {
    // The creator rewrites the user's 50 as the fraction 0.5 in the same expression. Halfway from
    // A at 1,2,3 to B at 5,2,11 is 3,2,7.
    frame.percent_exp = EXP_create(part, "percent", "50")->tag();
    POINT_between_two_points(&frame, own("A"), own("B"));
    EXPECT_EQ(formula_of(frame.percent_exp), "0.50000000000");
    EXPECT_THAT(result(), IsAt(3, 2, 7));
}

// ---- Offsets ----
TEST_F(PointRules, OffsetsFollowTheirFormulasAndAreReadBack) {
    // per_depth is the offset for a depth of 1. That is enough because each formula is a multiple
    // of depth, an angle or zero. In the spherical case the angles 180 and 30 give -cos 30 =
    // -sqrt(0.75) along x and sin 30 = 0.5 along z.
    const struct {
        UI_POINT_offset_method_t method;
        UI_POINT_offset_field_t fields;
        void (*create)(UI_POINT_frame_s*, int*);
        std::vector<const char*> texts;
        Vector3 per_depth;
    } cases[] = {{UI_POINT_RECTANGULAR_OFFSET,
                  UI_POINT_RECTANGULAR_FIELDS,
                  POINT_rect_offset_data,
                  {"depth", "0", "-depth/4"},
                  {1, 0, -0.25}},
                 {UI_POINT_CYLINDRICAL_OFFSET,
                  UI_POINT_CYLINDRICAL_FIELDS,
                  POINT_cyl_offset_data,
                  {"depth", "90", "depth/2"},
                  {0, 1, 0.5}},
                 {UI_POINT_SPHERICAL_OFFSET,
                  UI_POINT_SPHERICAL_FIELDS,
                  POINT_sph_offset_data,
                  {"depth", "180", "30"},
                  {-std::sqrt(0.75), 0, 0.5}}};
    for (const auto& [method, fields, create, texts, per_depth] : cases) {
        SCOPED_TRACE(method);
        start_offset(fields, texts);
        create(&frame, &status);
        const std::size_t members = count_members();
        // The second run replaces the point of the first, so an unchanged count means that what
        // belonged to the old point went with it.
        create(&frame, &status);
        EXPECT_EQ(count_members(), members);
        // 8 has to come last: it puts depth back for the next case, and the text read back after
        // the loop is expected to show it.
        for (const double value : {4, 8}) {
            set_depth(std::to_string(value).c_str());
            EXPECT_THAT(result(), IsAt(Point3{4, 0, 0} + value * per_depth));
        }
        const UI_POINT_frame_s loaded = load(method);
        EXPECT_EQ(loaded.offset_base, frame.offset_base);
        for (int i = 0; i < 3; ++i) EXPECT_EQ(formula_of(loaded.offset_fields[fields + i].loaded_exp), texts[i]);
        // fields is also the index of the first field. Where it is zero the text is expected to be
        // "0", although the loaded expression has the formula depth; elsewhere the text is the
        // expression's value.
        EXPECT_EQ(loaded.offset_fields[fields].text, fields ? "8.00000000000" : "0");
    }
}

TEST_F(PointRules, AnOffsetInWorkCoordinatesIsFixedAndKeepsItsBase) {
    start_offset(UI_POINT_RECTANGULAR_FIELDS, {"1", "0", "0"});
    frame.coord_reference = UI_POINT_IN_WCS;
    // The place comes from frame.offset and not from the texts, which say 1,0,0. The second pass
    // has to give y = 2; counted from the point of the first pass instead of the base, it would be
    // 3.
    for (const double y : {1, 2}) {
        frame.offset = {0, y, 0};
        POINT_rect_offset_data(&frame, &status);
        EXPECT_THAT(result(), IsAt(4, y, 0));
        EXPECT_FALSE(SO_is_so(frame.pt_tag));
    }
}

TEST_F(PointRules, InAComponentAnOffsetInWorkCoordinatesIsTurnedIntoItsPart) {
    const tag_t assembly = PART_create("assembly", "", PART_metric);
    ASSERT_EQ(OCC_add_instance(assembly, part, {{100, 0, 0}, quarter_turn}), 0);
    CONTEXT_set_root_part(assembly);
    CONTEXT_set_work_part(part);
    wcs = {{5, 5, 5}, from_the_front};
    start_offset(UI_POINT_RECTANGULAR_FIELDS, {"1", "2", "0"});
    frame.coord_reference = UI_POINT_IN_WCS;
    // This is the typed 1,2,0 in the assembly's axes: 1 along x and 2 along the work y axis, which
    // is 0,0,1. The part's own axes in the assembly are x = 0,1,0 and y = -1,0,0, so in the part
    // the offset is 0,-1,2, and from the centre 4,0,0 that leads to 4,-1,2.
    frame.offset = {1, 0, 2};
    POINT_rect_offset_data(&frame, &status);
    EXPECT_THAT(result(), IsAt(4, -1, 2));
    // The offset in the frame has to be turned as well, so that point and offset add up in the
    // part's axes.
    EXPECT_THAT(frame.point + frame.offset, IsAt(4, -1, 2));
    EXPECT_FALSE(SO_is_so(frame.pt_tag));
}

TEST_F(PointRules, AnOffsetInTheDisplayedPartIsInThatOnesUnit) {
    const tag_t assembly = PART_create("assembly", "", PART_english);
    ASSERT_EQ(OCC_add_instance(assembly, part, {{100, 0, 0}, quarter_turn}), 0);
    CONTEXT_set_root_part(assembly);
    CONTEXT_set_work_part(part);
    start_offset(UI_POINT_RECTANGULAR_FIELDS, {"1", "0", "2"});
    frame.coord_reference = UI_POINT_IN_DISPLAYED_PART;
    // Taken as inches, 1,0,2 is 25.4,0,50.8 in millimetres. The quarter turn makes that
    // 0,-25.4,50.8 in the part.
    frame.offset = {1, 0, 2};
    POINT_rect_offset_data(&frame, &status);
    EXPECT_THAT(result(), IsAt(4, -25.4, 50.8));
    EXPECT_FALSE(SO_is_so(frame.pt_tag));
}

TEST_F(PointRules, AnOffsetAlongAVectorFollowsBaseDirectionAndDistance) {
    // No direction has been given yet, so there is nothing to run along. The answer is
    // UI_POINT_CONTINUE, and the user's point has to survive although it stands in pt_tag.
    frame.pt_tag = frame.picked_object = own("A");
    EXPECT_EQ(POINT_vector_offset_dist_data(&frame, &status), UI_POINT_CONTINUE);
    EXPECT_TRUE(find("A"));

    start_offset(UI_POINT_DISTANCE_FIELD, {"depth/4"});
    give_expression(UI_POINT_DISTANCE_FIELD);
    // The needle runs along z and the true reverses it, so depth/4 = 2 leads down to z = -2. The
    // second pass replaces the first result but needs the base to be still there.
    ASSERT_EQ(SO_create(part, DIRR_line_parms{own("needle"), true}, SO_after_modeling, &frame.offset_guide), 0);
    for (int again = 0; again < 2; ++again) ASSERT_EQ(POINT_vector_offset_dist_data(&frame, &status), UI_POINT_DONE);
    EXPECT_THAT(result(), IsAt(4, 0, -2));
    // All three inputs change: the distance becomes 20/4 = 5, the base moves to 7,0,0 and the
    // reversed direction becomes -y.
    set_depth("20");
    reshape("circle", Zelt::arc({{7, 0, 0}}, 1));
    reshape("needle", Zelt::line({}, {0, 1, 0}));
    EXPECT_THAT(result(), IsAt(7, -5, 0));
    EXPECT_TRUE(load(UI_POINT_VECTOR_OFFSET).offset_reverse);
}

TEST_F(PointRules, AnEditedOffsetKeepsOnlyTheExpressionThatItCameWith) {
    start_offset(UI_POINT_ARC_LENGTH_FIELD, {"1"});
    give_expression(UI_POINT_ARC_LENGTH_FIELD);
    UI_POINT_offset_field_s& field = frame.offset_fields[UI_POINT_ARC_LENGTH_FIELD];
    // The expression made from "1" is in the field, but not recorded as the one the point was
    // loaded with. So the text is used: 4 + 3 = 7.
    field.text = "3";
    frame.editing = true;
    frame.offset_guide = own("line");
    POINT_curve_length_data(&frame, 1, 0, 0, &status);
    EXPECT_THAT(result(), IsAt(7, 0, 0));
    // Now the field's expression is the loaded one and is kept with its 1, whatever the text says:
    // 4 + 1 = 5.
    field.loaded_exp = field.exp;
    POINT_curve_length_data(&frame, 1, 0, 0, &status);
    EXPECT_THAT(result(), IsAt(5, 0, 0));
}

TEST_F(PointRules, APercentageAlongACurveIsOneWhetherTypedOrAFormula) {
    // depth + 17 is 25, and 25 percent of the line's length of 8 is 2. The first call goes
    // forwards from x = 4 with the bare number, the second goes backwards, by its 0, with an
    // expression.
    start_offset(UI_POINT_PERCENT_FIELD, {"depth + 17"});
    frame.offset_guide = own("line");
    frame.curve_offset_kind = UI_POINT_OFFSET_BY_PERCENT;
    POINT_curve_length_data(&frame, 1, 0, 25, &status);
    EXPECT_THAT(result(), IsAt(6, 0, 0));
    give_expression(UI_POINT_PERCENT_FIELD);
    POINT_curve_length_data(&frame, 0, 0, 25, &status);
    EXPECT_THAT(result(), IsAt(2, 0, 0));
    const UI_POINT_frame_s loaded = load(UI_POINT_CURVE_OFFSET);
    EXPECT_DOUBLE_EQ(loaded.curve_percent, 25);
    EXPECT_EQ(formula_of(loaded.offset_fields[UI_POINT_PERCENT_FIELD].exp), "depth + 17");

    // The distance is measured from the point just made, at 2,0,0, to 8,0,0. That is 6 of the
    // line's 8, or 75 percent.
    frame.point_tag = frame.pt_tag;
    frame.point = {8, 0, 0};
    POINT_set_distance_along_curve(&frame, own("line"));
    EXPECT_NEAR(frame.curve_distance, 6, 1e-9);
    EXPECT_NEAR(frame.curve_percent, 75, 1e-9);
}

TEST_F(PointRules, AnOffsetBeyondASplineFailsAndRestoresTheUpdateOption) {
    start_offset(UI_POINT_ARC_LENGTH_FIELD, {});
    frame.offset_guide = own("spline");
    frame.point_type = UI_POINT_NON_ASSOCIATIVE;
    frame.update_option = SO_within_modeling;
    const std::size_t members = count_members();
    // The exception leaves the creator halfway, but a caller that catches it still has the same
    // frame. So the update option has to be what it was before, and nothing half made may remain.
    EXPECT_THROW(POINT_curve_length_data(&frame, 1, 1000, 0, &status), Error::Exception);
    EXPECT_EQ(frame.update_option, SO_within_modeling);
    EXPECT_EQ(count_members(), members);
}

TEST_F(PointRules, APlaceBeyondASplineLeavesNoScalarOnItsExpression) {
    frame.picked_object = own("spline");
    frame.parm_mode = UI_POINT_ARC_LENGTH;
    frame.parm_exp = depth->tag();
    set_depth("1000");
    EXPECT_THROW(POINT_on_curve(&frame), Error::Exception);
    // The user's expression outlives the failure. An empty list of children shows that no scalar
    // made for the point still hangs on it.
    EXPECT_THAT(SO_ask_children(depth->tag()), testing::IsEmpty());
}

// ---- Intersections ----
TEST_F(PointRules, CurvesThatDoNotMeetGiveNothingAndLeaveNothing) {
    // Four ways to miss: a curve with itself, a parallel one, one that stops too early, and a line
    // parallel to a plane. The third needs cursor_smart_point off, because the dialog would
    // otherwise extend the curves until they meet.
    const std::size_t members = count_members();
    EXPECT_EQ(intersect("line", "line"), UI_POINT_CONTINUE);
    EXPECT_EQ(intersect("line", "beside"), UI_POINT_CONTINUE);
    frame.cursor_smart_point = false;
    EXPECT_EQ(intersect("line", "short"), UI_POINT_CONTINUE);
    frame.picked_object = own("plane");
    EXPECT_EQ(POINT_int_surface_curve(&frame, own("line"), &status), UI_POINT_CONTINUE);
    EXPECT_FALSE(frame.pt_tag);
    EXPECT_EQ(count_members(), members);
}

TEST_F(PointRules, TheDialogExtendsCurvesAndThenTakesWhatSeemsToCross) {
    ASSERT_EQ(intersect("line", "short"), UI_POINT_DONE);
    EXPECT_TRUE(SO_ask_parms<POINT_two_curves_parms>(frame.pt_tag)->extension);
    // Neither curve reaches 11,0,0, as the line ends at x = 8 and the other now starts at y = 1.
    // Both have to be extended to meet there.
    reshape("short", Zelt::line({11, 1, 0}, {11, 2, 0}));
    EXPECT_THAT(result(), IsAt(11, 0, 0));

    // These two cross just in appearance, and the script answers the message that comes up. The
    // point lies on the first curve and is fixed, as there is no real crossing to follow.
    const UI_script user{{"Message", {"press OK"}}};
    ASSERT_EQ(intersect("line", "above"), UI_POINT_DONE);
    EXPECT_THAT(result(), IsAt(5, 0, 0));
    EXPECT_FALSE(SO_is_so(frame.pt_tag));
}

TEST_F(PointRules, ACheckedIntersectionStaysAssociativeWhereBothAgree) {
    // With the flags set this way a real crossing still gives an associative point, and curves
    // that merely seem to cross give a fixed one.
    frame.creator_flag_a = false;
    frame.creator_flag_c = true;
    ASSERT_EQ(intersect("line", "circle", {5, 1, 0}), UI_POINT_DONE);
    EXPECT_TRUE(SO_is_so(frame.pt_tag));
    ASSERT_EQ(intersect("line", "above"), UI_POINT_DONE);
    EXPECT_FALSE(SO_is_so(frame.pt_tag));
}

TEST_F(PointRules, CurvesOfTwoComponentsMeetWhereTheyStand) {
    const tag_t assembly = PART_create("assembly", "", PART_metric);
    ASSERT_EQ(OCC_add_instance(assembly, part, {}), 0);
    // The second copy is turned, so its line runs along y from 5,-1,0 and crosses the first copy's
    // line at 5,0,0. Both ways give that place, but only the one by sections follows it.
    ASSERT_EQ(OCC_add_instance(assembly, part, {{5, -1, 0}, quarter_turn}), 0);
    CONTEXT_set_root_part(assembly);
    const std::vector<tag_t> lines = OCC_ask_occs_of_entity_in_part(own("line"), assembly);
    for (const bool by_sections : {true, false}) {
        start();
        frame.no_selection_intent = !by_sections;
        frame.picked_object = lines[0];
        ASSERT_EQ(POINT_int_curve_curve(&frame, lines[1], &status), UI_POINT_DONE);
        EXPECT_THAT(result(), IsAt(5, 0, 0));
        EXPECT_EQ(SO_is_so(frame.pt_tag), by_sections);
    }
}

TEST_F(PointRules, ACollectorsFacesAreFollowed) {
    frame.picked_object = SC_create_collector(part, {own("Block top"), own("Block bottom")});
    // The needle passes through both faces, and the pick at z = 5 lies on the side of the top one.
    // With the block made 3 high, the point has to go up to z = 3.
    frame.pick_point = {1, 1, 5};
    ASSERT_EQ(POINT_int_surface_curve(&frame, own("needle"), &status), UI_POINT_DONE);
    ASSERT_EQ(set(static_cast<MODL_feature*>(find("Block body")->GetFeature()), 1, "3"), 0);
    EXPECT_THAT(result(), IsAt(1, 1, 3));
}

// ---- Refusals ----
TEST_F(PointRules, WhatMayNotBeReferredToGivesAFixedPoint) {
    const auto follows = [&] {
        POINT_end_pt_selection(&frame, own("line"), &status);
        return SO_is_so(frame.pt_tag);
    };
    // Whatever is picked counts as interpart here, which leaves the outcome to interpart_mode.
    frame.interpart_test = [](QDUI_selection_s*, tag_t) { return true; };
    for (const auto mode :
         {UI_POINT_INTERPART_DIRECT, UI_POINT_INTERPART_NONE, UI_POINT_INTERPART_BY_TOGGLE, UI_POINT_INTERPART_COPY}) {
        frame.interpart_mode = mode;
        EXPECT_EQ(follows(), mode == UI_POINT_INTERPART_DIRECT || mode == UI_POINT_INTERPART_COPY) << mode;
    }
    // The loop ended on UI_POINT_INTERPART_COPY, which does follow, so it is sub_body that makes
    // the next points fixed.
    RM_facts(own("line")).sub_body = true;
    EXPECT_FALSE(follows());
    POINT_on_curve(&frame);
    EXPECT_EQ(POINT_get_point_type(frame.pt_tag), POINT_OTHER);

    // A point that may not be referred to is not handed over itself; the frame gets a separate
    // fixed one.
    frame.interpart_mode = UI_POINT_INTERPART_NONE;
    ASSERT_TRUE(POINT_existing_pt(&frame, own("A"), RM_point, &status));
    EXPECT_NE(frame.pt_tag, own("A"));
    EXPECT_FALSE(SO_is_so(frame.pt_tag));
}

TEST_F(PointRules, OnlyTheDialogDeletesAndNeverTheUsersPoint) {
    // With this off the user's own point goes straight into pt_tag, where the next creator looks
    // for a point to supersede. A has to survive that.
    frame.cursor_smart_point = false;
    POINT_existing_pt(&frame, own("A"), RM_point, &status);
    EXPECT_EQ(frame.pt_tag, own("A"));
    frame.picked_object = own("line");
    POINT_on_curve(&frame);
    EXPECT_TRUE(find("A"));

    // Outside the dialog the earlier point stays alive when a new one is made, so a tag that the
    // caller kept is still valid.
    const tag_t superseded = frame.pt_tag;
    frame.in_dialog = false;
    POINT_on_curve(&frame);
    EXPECT_TRUE(TAG_ask_pointer_of_tag(superseded));
}

TEST_F(PointRules, AStraightEdgeHasNoCentre) {
    const int types[] = {RM_solid, RM_edge};
    // The refusal comes as an assertion and an empty pt_tag, not as an exception.
    POINT_center_pt_selection(&frame, own("Block side 1 / top"), types, &status);
    EXPECT_FALSE(frame.pt_tag);
    EXPECT_THAT(take_assertions(), ElementsAre(HasSubstr("is not a solid curve with centre")));
}

TEST_F(PointRules, TheFilterKnowsWhatEachMethodCanUse) {
    // The type defaults to the object's own and the subtype to 0. The call changes just the method
    // in the frame, so the other fields act as the test last set them.
    const auto accepts = [&](UI_POINT_base_method_t method, tag_t object, int type = 0, int subtype = 0) {
        frame.method = method;
        const int types[] = {type ? type : RM_ask_entity_type(object), subtype};
        return POINT_filter_object(&frame, object, types) == 1;
    };
    EXPECT_TRUE(accepts(UI_POINT_CONTROL_PT, own("arc")));
    EXPECT_FALSE(accepts(UI_POINT_CONTROL_PT, own("circle")));
    // The same circle passes under another type, so the filter goes by the types handed in and not
    // by the object alone.
    EXPECT_TRUE(accepts(UI_POINT_CONTROL_PT, own("circle"), RM_non_database));

    GEOM_facts(own("arc")) = {.conic_anchor = Point3(), .invalid_point_methods = {UI_POINT_QUADRANT_PT}};
    EXPECT_FALSE(accepts(UI_POINT_CENTER_PT, own("arc")));
    EXPECT_TRUE(accepts(UI_POINT_ANGLE_PT, own("arc")));
    EXPECT_FALSE(accepts(UI_POINT_QUADRANT_PT, own("arc")));

    EXPECT_TRUE(accepts(UI_POINT_INFERRED_PT, own("plane"), RM_plane));
    EXPECT_TRUE(accepts(UI_POINT_END_PT, own("line"), RM_line, 2));
    // The two picks accepted just before are both refused once an associative copy is wanted
    // outside the dialog.
    frame.point_type = UI_POINT_ASSOCIATIVE_COPY;
    frame.in_dialog = false;
    EXPECT_FALSE(accepts(UI_POINT_INFERRED_PT, own("plane"), RM_plane));
    EXPECT_FALSE(accepts(UI_POINT_END_PT, own("line"), RM_line, 2));

    POINT_between_two_points(&frame, own("A"), own("B"));
    EXPECT_TRUE(accepts(UI_POINT_EXISTING_PT, frame.pt_tag));
    // The point between A and B is associative itself, and is no longer acceptable when the new
    // point has to update within modeling.
    frame.update_option = SO_within_modeling;
    EXPECT_FALSE(accepts(UI_POINT_EXISTING_PT, frame.pt_tag));
}

TEST_F(PointRules, APortGivesAPointThatFollowsIt) {
    // The parameters are checked for a port taken as an existing point, the movement for one taken
    // as a control point.
    RM_facts(own("B")).kind = {RM_routing_port};
    ASSERT_TRUE(POINT_existing_pt(&frame, own("B"), RM_routing_port, &status));
    EXPECT_TRUE(SO_ask_parms<POINT_route_port_parms>(frame.pt_tag));
    POINT_control_point(&frame, own("B"), false, &status);
    reshape("B", Zelt::point({1, 1, 1}));
    EXPECT_THAT(result(), IsAt(1, 1, 1));
}

// ---- Sections ----
TEST_F(PointRules, APointOnASectionCountsAlongAllItsCurves) {
    // The curves are named the other way round, but the 10 are counted from the start of the line:
    // 8 along it and then 2 up the upright.
    frame.picked_object = section_of({"upright", "line"});
    frame.parm_mode = UI_POINT_ARC_LENGTH;
    frame.parm_exp = EXP_create(part, "way", "10")->tag();
    for (int again = 0; again < 2; ++again) POINT_on_curve(&frame);
    EXPECT_THAT(result(), IsAt(8, 2, 0));
    // The line is now 6 long, which leaves 10 - 6 = 4 for the upright. Ending it at x = 7
    // afterwards breaks the chain, and the point goes out of date instead of jumping.
    reshape("line", Zelt::line({2, 0, 0}, {8, 0, 0}));
    EXPECT_THAT(result(), IsAt(8, 4, 0));
    reshape("line", Zelt::line({0, 0, 0}, {7, 0, 0}));
    EXPECT_TRUE(SO_is_out_of_date(frame.pt_tag));
}

TEST_F(PointRules, ASectionIsValidWithExactlyOneLoop) {
    const tag_t two = section_of({"line", "beside"}), empty = section_of({});
    // Starts out non-null to show that it is cleared both times. Two loops count as a failure,
    // while an empty section succeeds with no curve, so the caller has to test the curve too.
    tag_t curve = own("line");
    EXPECT_FALSE(Utilities::GetCurveFromSection(two, &curve) || curve);
    EXPECT_TRUE(Utilities::GetCurveFromSection(empty, &curve) && !curve);
    EXPECT_FALSE(Utilities::IsSectionValid(empty, true) || Utilities::IsSectionValid(two, false));
    EXPECT_FALSE(Utilities::ConvertSectionToSmartCompositeCurve(two, SO_after_modeling));
    EXPECT_TRUE(UI::Comp::OnCurveSOEvaluatorFactory::Create(section_of({"line", "upright"}))->GetPath());
    // The true lets the check speak to the user, so a message has to be answered here; the call on
    // the same section above passes false.
    const UI_script user{{"Message", {"press OK"}}};
    EXPECT_FALSE(Utilities::IsSectionValid(two, true));

    tag_t section;
    EXPECT_EQ(Utilities::CreateSectionAndSmartCompositeCurve(own("A"), &section, SO_after_modeling), own("A"));
    EXPECT_TRUE(Utilities::DoesCurrentApplicationSupportSection());
    AP_set_application(68);
    EXPECT_FALSE(Utilities::DoesCurrentApplicationSupportSection());
}

void give_handler(tag_t edge) {
    // The factory is given a pointer, so the handler is static and outlives this call. Its length
    // of 40 turns a share of 0.25 into 10 in the conversions further down.
    static struct Handler final : Geometry::IEdgeHandler {
        Kind GetKind(tag_t) const override { return line; }
        Point3 GetMiddle(tag_t) const override { return {}; }
        double GetLength(tag_t) const override { return 40; }
    } handler;
    Geometry::GeomFunctionsFactory::RegisterEdgeHandler(RM_cae_geometry, RM_cae_edge, &handler);
    // The kind leads from the edge to the handler; registering alone would not affect this curve.
    RM_facts(edge).kind = {RM_cae_geometry, RM_cae_edge};
}

TEST_F(PointRules, APickOnAnEdgeWithAHandlerIsAPercentageLikeAnyOther) {
    give_handler(frame.picked_object = own("beside"));
    frame.parms[0] = 0.25;
    POINT_on_curve(&frame);
    EXPECT_EQ(frame.parm_text, "25.00000000000");
    EXPECT_THAT(result(), IsAt(2, 3, 0));
}

TEST_F(PointRules, PlacesOnACurveAreConvertedBothWays) {
    give_handler(own("beside"));
    // The arc has radius 4 and runs from 2 to 4 radians. So t = 3 is half the range and lies (3 -
    // 2) * 4 = 4 along it, and a normalised 0.25 lies 0.25 * 2 * 4 = 2 along it.
    reshape("arc", Zelt::arc({}, 4, 2, 4));
    const struct {
        const char* curve;
        double t;
        bool normalised;
        int kind;
        double value;
    } cases[] = {{"arc", 3, false, Utilities::ShareOfParameter, 0.5},
                 {"arc", 0.25, true, Utilities::ShareOfParameter, 0.25},
                 {"arc", 3, false, Utilities::ArcLength, 4},
                 {"arc", 0.25, true, Utilities::ArcLength, 2},
                 {"ellipse", pi / 2, false, Utilities::ShareOfLength, 0.25},
                 {"line", -3, false, Utilities::ArcLength, -3},
                 {"beside", 0.25, true, Utilities::ArcLength, 10},
                 {"beside", 0.25, false, Utilities::ShareOfLength, 25}};
    // Each row is converted there and back. The -3 on the line shows that places before its start
    // are allowed, and the edge with a handler gives its share of length as 25 where the ellipse
    // gives 0.25.
    for (const auto& [curve, t, normalised, kind, value] : cases) {
        EXPECT_NEAR(Utilities::ConvertCurveParamTo(own(curve), t, normalised, kind), value, 1e-7) << curve << kind;
        EXPECT_NEAR(Utilities::ConvertToCurveParam(own(curve), value, normalised, kind), t, 1e-7) << curve << kind;
    }
    EXPECT_EQ(Utilities::ConvertToCurveParam(NULL_TAG, 1, true, Utilities::ShareOfParameter), 0);
}

// ---- Drawings ----
TEST_F(PointRules, APointPickedInAMemberViewLiesOnTheSheet) {
    frame.selection_view = show_front_view();
    frame.suppress_temp_display = true;
    // On the sheet this end stands at 100 + 2 * 5 = 110 and 100 + 2 * 2 = 104, with a depth of -2,
    // while frame.point keeps the place in the model.
    frame.pick_point = {5, 1, 2};
    POINT_end_pt_selection(&frame, own("above"), &status);
    EXPECT_EQ(POINT_GetView(frame.pt_tag), frame.selection_view);
    EXPECT_THAT(result(), IsAt(110, 104, -2));
    EXPECT_THAT(frame.point, IsAt(5, 1, 2));

    RTENV_set_env(RTENV_drafting);
    // In drafting the fixed point is laid flat on the sheet, so the depth of -2 becomes 0.
    frame.types_allowed = UI_POINT_NON_ASSOCIATIVE;
    POINT_end_pt_selection(&frame, own("above"), &status);
    EXPECT_THAT(result(), IsAt(110, 104, 0));
    EXPECT_FALSE(SO_is_so(frame.pt_tag));
}

TEST_F(PointRules, TypedAndBetweenPointsStayInTheirMemberView) {
    const tag_t view = frame.point_view = show_front_view();
    frame.base_point_to_view = frame.suppress_temp_display = true;
    // Takes the tag out of the frame, or the next creator would find the first point there and
    // could delete it as superseded.
    const auto typed = [&](const Point3& place) {
        frame.point = place;
        POINT_base_pt_data(&frame, &status);
        return std::exchange(frame.pt_tag, NULL_TAG);
    };
    const tag_t first = typed({2, 0, 0}), second = typed({6, 0, 4});
    EXPECT_THAT(ES_ask_coordinates_of_point(first), IsAt(104, 100, 0));
    // This is a percentage. The two points stand at 104,100 and 112,108 on the sheet, so the
    // middle is 108,104.
    frame.parms[0] = 50;
    POINT_between_two_points(&frame, first, second);
    EXPECT_EQ(POINT_GetView(frame.pt_tag), view);
    EXPECT_THAT(result(), IsAt(108, 104, 0));
}

TEST_F(PointRules, OnADrawingCurvesCrossAsTheViewShowsThem) {
    frame.view_vseq = frame.gesture_vseq = DSS_VIEW_ask_active_vseq_of_tag(show_front_view());
    frame.cursor_smart_point = false;
    ASSERT_EQ(intersect("line", "needle"), UI_POINT_DONE);
    // From the front just x and z count, so y = 5 doesn't matter: the needle passes z = 0 at x =
    // 7, and the point is put there on the line.
    reshape("needle", Zelt::line({6, 5, -1}, {8, 5, 1}));
    EXPECT_THAT(result(), IsAt(7, 0, 0));
}

TEST_F(PointRules, MarkersAndTheCursorGoBetweenViewAndSheet) {
    frame.map_view = show_front_view();
    // Back from the sheet, (110 - 100) / 2 = 5 is x and (104 - 100) / 2 = 2 is z. The sheet says
    // nothing of y, which becomes 0.
    frame.point = {110, 104, 0};
    POINT_cursor_pt_position(&frame);
    EXPECT_THAT(frame.point, IsAt(5, 0, 2));
    EXPECT_EQ(frame.selection_view, frame.map_view);

    Point3 origin;
    Vector3 vector;
    // The length of 3 shows that a unit vector comes back. At first the direction passes unturned
    // and for any view; after the cu0008 call the view's y becomes the model's z.
    const Vector3 along_view{0, 3, 0};
    int vseq;
    POINT_ask_temp_display_vec(&frame, &along_view, &vector, &vseq);
    EXPECT_THAT(vector, IsAt(0, 1, 0));
    EXPECT_EQ(vseq, POINT_ANY_VIEW);
    cu0008(CU_on_drawing);
    frame.picked_object = own("line");
    POINT_ask_temp_display_vec(&frame, &along_view, &vector, &vseq);
    EXPECT_THAT(vector, IsAt(0, 0, 1));
    // frame.point is the model's 5,0,2 from the cursor call above, and goes back to where it was
    // on the sheet.
    POINT_ask_temp_display_origin(&frame, &frame.point, &origin, &vseq);
    EXPECT_THAT(origin, IsAt(110, 104, 0));
    EXPECT_EQ(vseq, frame.view_vseq);
}

}  // namespace
