// Every way to a point through the dialog, in several surroundings.
#include <array>
#include <filesystem>
#include <regex>

#include "application/sample_part.h"
#include "application/start.h"
#include "modelaid/px.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_queries.h"
#include "modelstore/object_facts.h"
#include "modelstore/part_file.h"
#include "numerix/wcs.h"
#include "occtree/occ.h"
#include "qdutilsint/csys/ui_xform.h"
#include "qdutilsint/point/location.h"
#include "qdutilsint/point/ui_point.h"
#include "qdutilsint/vector/ui_dirr.h"
#include "spacework/geom_functions.h"
#include "spacework/point_methods.h"
#include "tests/point/shapes.h"
#include "tests/support/script.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/selection/pscm.h"

using namespace testing;
using QDS::Math::Point3, QDS::Math::Transform, QDS::Math::Vector3;

namespace {

using Lines = std::vector<std::string>;
// The order counts: the fixture compares with OnAComponent, so the settings before it work
// directly in the part of the shapes, and the ones from it on put that part into an assembly. A
// new setting has to go on the right side of it.
enum Setting { Plain, InchesAndTurnedWcs, OnAComponent, InAnInchComponent };
// A quarter turn about Z and a move: X of the turned system runs along the outer Y, and its Y
// along the outer -X. The point 2,0,0 thus lands at 100,52,10. It serves both as a WCS and as the
// place of a component.
constexpr Transform turned{{100, 50, 10}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}};
// Three different amounts, so that coordinates exchanged or left out on the way show up in the
// result.
constexpr Vector3 shift{1, 2, 4};

// %g keeps six significant digits and drops trailing zeros, so the coordinates used here have to
// be short enough to get through it unchanged.
std::string write(const Point3& at) { return QDS::UString::format("%g,%g,%g", at.x, at.y, at.z).to_locale(); }

// A step that looks at the last entry of UI_show at the moment the script reaches it. The text is
// captured by value, since the step runs long after the argument is gone.
UI_script::Step shows(std::string text) {
    return [=] { EXPECT_THAT(UI_show().back(), HasSubstr(text)); };
}

// Tests give places and expectations in the coordinates of the shapes' own part, whatever the
// setting: spell() carries them out to what the user sees, and where() carries the result back.
class PointDialog : public PointShapes {
protected:
    // The unit belongs to the part of the shapes and has to be settled before the base class makes
    // it, hence the choice in the initializer.
    explicit PointDialog(Setting setting = Plain)
        : PointShapes(setting == InchesAndTurnedWcs || setting == InAnInchComponent ? PART_english : PART_metric) {
        // The formulas in the tests refer to this expression. They count on 2 as its starting
        // value, and set_depth() changes it.
        EXP_create(part, "depth", "2");
        if (setting == InchesAndTurnedWcs) wcs = {turned.origin, turned.axes};
        // Without a component, place and component keep their initial values, and seen() hands
        // objects back as they are.
        if (setting < OnAComponent) return;
        // The assembly is metric even when the part in it is in inches, so that InAnInchComponent
        // has two units at work at once.
        const tag_t assembly = PART_create("assembly", "", PART_metric);
        EXPECT_EQ(OCC_add_instance(assembly, part, turned), 0);
        CONTEXT_set_root_part(assembly);
        component = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(assembly)).at(0);
        place = OCC_ask_transform_of_occurrence(component);
        // OnAComponent leaves the assembly as the work part, with shapes picked through the
        // component. InAnInchComponent makes the component the work part, so that new points
        // belong beside the shapes.
        if (setting != OnAComponent) CONTEXT_set_work_occ(component);
        // Asked last, because the work part depends on the lines above. create() looks for the new
        // point in this part.
        frame.part = CONTEXT_ask_work_part();
    }

    // {name} and <x,y,z> are an object and a place of the shapes, as the user has to say them.
    std::string spell(std::string line) const {
        // Each turn replaces the first mark that is left, and the loop ends when none is found.
        // What is put in must therefore contain no mark itself. With the part placed by turned,
        // "at <2,0,0>" becomes "at 100,52,10".
        for (std::smatch found; std::regex_search(line, found, std::regex(R"(\{(.*?)\}|<(.*?),(.*?),(.*?)>)"));) {
            const auto number = [&](int i) { return std::stod(found[i]); };
            // Group 1 is matched just for the {name} form; otherwise groups 2 to 4 hold the
            // coordinates. The text is complete before the line changes, as found points into the
            // line and is worthless after the replacement.
            const std::string said = found[1].matched ? OM_ask_user_name(seen(own(found[1])))
                                                      : write(place(Point3{number(2), number(3), number(4)}));
            line.replace(found.position(), found.length(), said);
        }
        return line;
    }
    // In an assembly the user picks the occurrence of a shape under the component, not the shape
    // in its part.
    tag_t seen(tag_t object) const { return component ? OCC_find_occurrence(component, object) : object; }
    // A line beginning with "? " becomes a check that the rest of it is on show; every other line
    // is something the user does. Checks don't go through spell(), so a {name} or <x,y,z> in them
    // would be looked for literally.
    std::vector<UI_script::Step> steps(const Lines& lines) const {
        std::vector<UI_script::Step> all;
        for (const std::string& line : lines)
            all.push_back(line.starts_with("? ") ? shows(line.substr(2)) : UI_script::Step(spell(line).c_str()));
        return all;
    }
    // Takes the lines by value, so a row of a table can be used again with another ending.
    static Lines with(Lines lines, const char* last) {
        lines.push_back(last);
        return lines;
    }

    // The script has to exist before the command starts, since the command runs the dialog to its
    // end within UI_do. The point is then taken to be the last entity of the part, so nothing else
    // may be added after it.
    tag_t create(const Lines& lines) {
        const UI_script user{{"Point", steps(with(lines, "press OK"))}};
        UI_do("menu Point");
        return RM_ask_entities_of_part(frame.part).back()->tag();
    }
    // The point is selected before the command, which works on the selection. With nothing but
    // checks in the lines, this is an OK without a change.
    void edit(tag_t point, const Lines& lines) {
        const UI_script user{{"Point", steps(with(lines, "press OK"))}};
        PSCM_tag_selected(point);
        UI_do("menu Edit Point");
    }
    // PX_ask_point_on answers in the coordinates of the display; the inverse of place brings them
    // back to those of the shapes.
    Point3 where(tag_t point) const { return place.inverse()(PX_ask_point_on(point)); }
    // Moves the shapes that stand on their own. Results of features and objects for which SO_is_so
    // holds are passed over: a point has to get to its new place through the update alone, or the
    // test would prove nothing.
    void move_shapes(const Vector3& by) {
        for (QDS::RM_entity* entity : RM_ask_entities_of_part(part))
            if (!entity->GetFeature() && !SO_is_so(entity->tag()))
                entity->SetShape(*QDS::Zelt::moved(entity->GetShape(), QDS::Math::to_zelt(Transform{Point3() + by})));
        // A failed assertion here leaves just this function; the test that called it goes on.
        ASSERT_EQ(UPDATE_do_update(), 0);
    }
    // Changes the formula of depth and updates, so that what depends on it has moved by the time
    // this returns.
    void set_depth(const char* formula) {
        ASSERT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, "depth"), formula));
        ASSERT_EQ(UPDATE_do_update(), 0);
    }

    const Session session;
    Transform place;
    // Stays NULL_TAG when the shapes are in the displayed part itself, which is what seen() goes
    // by.
    tag_t component = NULL_TAG;
};

// ---- The methods ----
struct EveryMethod : WithParamInterface<Setting>, PointDialog {
    // GetParam() can be used this early because the framework sets the parameter before it builds
    // the fixture.
    EveryMethod() : PointDialog(GetParam()) {}
};

// Each row is first given up, then made, opened again without a change, moved along with its
// shapes and undone, so that the next row starts from the same part.
TEST_P(EveryMethod, GivesItsPointWhichFollowsAndOpensAsItWasMade) {
    // For the point at 30 degrees on the circle about 4,0,0 with radius 2: x is 4 + 2 cos 30 = 4 +
    // root3, and y is 2 sin 30 = 1.
    const double root3 = std::sqrt(3);
    // For an offset along a curve, the point is first brought onto the curve and then goes toward
    // the picked end. From the middle of the line at 4,0,0, picked near its start, 1+2 leads back
    // to 1,0,0. From A at 1,2,3, 50 percent of the length 8 toward the far end leads to 5,0,0.
    const struct {
        Lines user;
        Point3 expected;
        Lines reopened;
    } rows[] = {
        {{"click end of {line}"}, {8, 0, 0}, {"? [End Point]", "? line"}},
        {{"click middle of {upright}"}, {8, 3, 0}, {"? [Control Point]"}},
        {{"pick {circle}"}, {4, 0, 0}, {"? [Arc/Ellipse/Sphere Center]"}},
        {{"click on {line} at <2,0,0>"}, {2, 0, 0}, {"? [Point on Curve/Edge]", "? Curve Percentage: 25"}},
        {{"click crossing of {line} and {circle} near <7,0,0>"}, {6, 0, 0}, {"? [Intersection Point]"}},
        {{"set Type Existing Point", "pick {A}"}, {1, 2, 3}, {"? [Existing Point]"}},
        {{"set Type End Point", "pick {arc} at <0.1,4,7>"}, {0, 4, 7}, {"? [End Point]"}},
        {{"set Type Intersection Point", "pick {line}", "pick {circle} at <2,0,0>"}, {2, 0, 0}, {"? circle"}},
        {{"set Type Intersection Point", "pick {plane}", "pick {needle}"}, {1, 1, 4}, {"? [Intersection Point]"}},
        {{"set Type Angle on Arc/Ellipse", "pick {circle}", "set Angle 15*2"}, {4 + root3, 1, 0}, {"? Angle: 15*2"}},
        {{"set Type Quadrant Point", "pick {ellipse} at <0,3,-7>"}, {0, 3, -7}, {"? [Quadrant Point]"}},
        {{"set Type Point on Curve/Edge", "pick {upright} at <8,1.5,0>", "? 25", "set Curve Percentage 100/2"},
         {8, 3, 0},
         {"? Curve Percentage: 100/2"}},
        {{"set Type Point on Curve/Edge", "pick {line} at <4,0,0>", "set Location Arc Length", "? Curve Length: 4",
          "set Curve Length 1+2"},
         {3, 0, 0},
         {"? Curve Length: 1+2"}},
        {{"set Type Between Two Points", "pick {A}", "pick {B}", "set % Location 50/2"},
         {2, 2, 5},
         {"? % Location: 50/2"}},
        {{"set Type Between Two Points", "click crossing of {line} and {circle} near <7,0,0>", "pick {A}"},
         {3.5, 1, 1.5},
         {"? [Between Two Points]"}},
        {{"set Type Spline Pole", "pick {spline} at <9,4,20>"}, {9, 4, 20}, {"? [Spline Pole]"}},
        {{"set Type Spline Defining Point", "pick {spline} at <5,1,20>"}, {5, 1, 20}, {"? [Spline Defining Point]"}},
        {{"pick {circle}", "set Offset Rectangular", "set Delta Z 6/2"}, {4, 0, 3}, {"? Center]", "? Delta Z: 6/2"}},
        {{"set Offset Spherical", "set Radius 2", "set Angle 2 90", "pick {A}"}, {1, 2, 5}, {"? Angle 2: 90"}},
        {{"click middle of {line}", "set Offset Along Curve", "pick {line} at <1,0,0>", "set Arc Length 1+2"},
         {1, 0, 0},
         {"? [Control Point]", "? Arc Length: 1+2"}},
        {{"pick {A}", "set Offset Along Curve", "set Measured As Percentage", "set Percentage 50",
          "pick {line} at <7,0,0>"},
         {5, 0, 0},
         {"? Percentage: 50"}},
        {{"pick {A}", "set Offset Along Vector", "pick {upright} at <8,5,0>", "set Distance 1+2"},
         {1, 5, 3},
         {"? Along upright", "? Distance: 1+2"}}};
    // Three numbers to a point. They are facts kept beside the spline and not part of its shape,
    // so the method for defining points has something to choose from only after this line.
    RM_facts(own("spline")).defining_points = {0, 0, 20, 2, 3, 20, 5, 1, 20, 9, 4, 20};

    for (const auto& [user, expected, reopened] : rows) {
        SCOPED_TRACE(PrintToString(user));
        const std::size_t before = count_members();
        {
            // The inner block ends this script before create() sets up its own for the same
            // dialog.
            const UI_script gives_up{{"Point", steps(with(user, "press Cancel"))}};
            UI_do("menu Point");
        }
        // Expressions and helper objects made while the dialog was open have to go with a Cancel,
        // not just the point.
        EXPECT_EQ(count_members(), before);

        const tag_t point = create(user);
        EXPECT_THAT(where(point), IsAt(expected));
        const auto parents = SO_ask_parents(point);
        const std::size_t made = count_members();
        // An OK without a change must keep the very same parents and add no member, so a
        // definition that is rebuilt on opening would be noticed here.
        edit(point, reopened);
        EXPECT_EQ(SO_ask_parents(point), parents);
        EXPECT_EQ(count_members(), made);

        if (user[0] != "set Type Spline Defining Point") {  // which the spline remembers, wherever it goes
            move_shapes(shift);
            // All inputs move by the same amount, so the point does too, whatever its percentage
            // or offset: 8,0,0 becomes 9,2,4.
            EXPECT_THAT(where(point), IsAt(expected + shift));
            move_shapes(-shift);
        }
        // The latest mark is the one of the creation, so the edit without a change has left none
        // of its own. The undo also takes the point away before the next row.
        ASSERT_EQ(UNDO_undo_latest(), "Point");
    }
}

// Every row of the table thus runs in both units, with and without a component.
INSTANTIATE_TEST_SUITE_P(PointDialog, EveryMethod, Values(Plain, InchesAndTurnedWcs, OnAComponent, InAnInchComponent));

TEST_F(PointDialog, FormulasAreFollowedAndEditedWithoutLeavingOthersBehind) {
    // A point expression that depends on depth itself: 2,1,0 at first and 4,1,0 once depth is 4.
    ASSERT_TRUE(EXP_create(part, "spot", "Point(depth, 1, 0)", QDS::EXP_generic::Point));
    // at_first holds with a depth of 2, deeper with 4, and changed after the edit, still with 4.
    // In the last row the radius depth at 90 degrees gives 6,2,0 and then 6,4,0. Angle 180 moves
    // the base to 2,0,0, and with Delta Z 1 the result is 2,4,1.
    const struct {
        Lines user;
        Point3 at_first, deeper;
        Lines change;
        Point3 changed;
    } rows[] = {
        {{"set X depth*2", "set Y 1", "set Y 3"}, {4, 3, 0}, {8, 3, 0}, {"? X: depth*2", "set Z depth"}, {8, 3, 4}},
        {{"set Type By Expression", "set Expression spot"},
         {2, 1, 0},
         {4, 1, 0},
         {"set Offset Rectangular", "set Delta Y 1"},
         {4, 2, 0}},
        {{"set Type Between Two Points", "pick A", "click end of line", "pick A", "pick B", "set % Location 25*depth"},
         {3, 2, 7},
         {5, 2, 11},
         {"set % Location 0"},
         {1, 2, 3}},
        {{"set Type Angle on Arc/Ellipse", "pick circle", "set Offset Cylindrical", "set Radius depth",
          "set Offset Angle 90"},
         {6, 2, 0},
         {6, 4, 0},
         {"? Radius: depth", "set Angle 180", "set Delta Z 1"},
         {2, 4, 1}}};
    for (const auto& [user, at_first, deeper, change, changed] : rows) {
        SCOPED_TRACE(PrintToString(user));
        const tag_t point = create(user);
        EXPECT_THAT(where(point), IsAt(at_first));
        set_depth("4");
        EXPECT_THAT(where(point), IsAt(deeper));
        edit(point, change);
        EXPECT_THAT(where(point), IsAt(changed));
        // Back to the starting value, on which at_first of the next row depends.
        set_depth("2");
    }
    // Rows such as "set Y 1", "set Y 3" replace a value before OK. An expression the dialog made
    // for the first value must not outlive it, so each system expression of the part has to be in
    // use; those of the user are let through.
    for (const QDS::EXP_generic* expression : OM_ask_referrers<QDS::EXP_generic>(TAG_ask<PART_part>(part), "part"))
        EXPECT_TRUE(!EXP_is_a_system_exp(expression) || EXP_is_in_use(expression)) << expression->GetFormula();
}

TEST_F(PointDialog, AnOffsetFollowsAVectorThatIsMadeOnTheWayAndCanBeTakenOff) {
    const std::size_t before = count_members();
    {
        // The Point dialog is listed twice because the Vector dialog opens on top of it and then
        // returns to it. The distance 7 is replaced before OK, so its expression must not remain
        // either.
        const UI_script user{{"Point", {"pick circle", "set Offset Along Vector", "press Vector Dialog"}},
                             {"Vector", {"pick upright at 8,5,0", "press OK"}},
                             {"Point", {"set Distance 7", "set Distance depth/4", "press OK"}}};
        UI_do("menu Point");
    }
    const tag_t point = RM_ask_entities_of_part(part).back()->tag();
    set_depth("8");
    // A quarter of 8 along upright, which runs in Y, from the centre 4,0,0.
    EXPECT_THAT(where(point), IsAt(4, 2, 0));
    edit(point, {"? From circle", "? Along upright", "? Distance: depth/4", "set Distance depth", "pick ellipse"});
    // Both base and distance have changed while the vector stayed: the ellipse's centre 0,0,-7
    // plus the full depth of 8 in Y.
    EXPECT_THAT(where(point), IsAt(0, 8, -7));
    edit(point, {"set Offset None"});
    // Taking the offset off must also drop the vector and the distance, leaving the ellipse as the
    // only parent.
    EXPECT_THAT(SO_ask_parents(point), ElementsAre(own("ellipse")));
    EXPECT_EQ(count_members(), before + 2);  // the point and its method
}

TEST_F(PointDialog, APointOnAFaceKeepsItsFormulas) {
    // U and V run from 0 to 1 over the face, which measures 4 by 2. With a depth of 2, U is 0.5
    // and gives x = 2; V 0.5 gives y = 1.
    const tag_t point =
        create({"set Type Point on Face", "pick Block top at 1,1,1", "set U Parameter 1/depth", "set V Parameter 0.5"});
    EXPECT_THAT(where(point), IsAt(2, 1, 1));
    edit(point, {"? U Parameter: 1/depth", "set V Parameter 1/4"});
    set_depth("1");
    // Editing V alone leaves the formula of U in force: a depth of 1 makes U 1, hence x = 4, while
    // V 1/4 gives y = 0.5.
    EXPECT_THAT(where(point), IsAt(4, 0.5, 1));
    EXPECT_THAT(where(create({"click on Block top at 3,0.25,1"})), IsAt(3, 0.25, 1));
}

TEST_F(PointDialog, APointThatItsCurveOrFaceHasLeftStaysAndCanBeCorrected) {
    // At a depth of 4.5 each formula leaves its range: a length of 13.5 on a line of 8, 135 and
    // 225 percent on open curves, and a V of 1.125 on the ball.
    const struct {
        Lines user, correction;
        Point3 at_first, corrected;
    } rows[] = {{{"set Type Point on Curve/Edge", "pick line", "set Location Arc Length", "set Curve Length 3*depth"},
                 {"? From line", "? Curve Length: 3*depth", "set Curve Length 4"},
                 {6, 0, 0},
                 {4, 0, 0}},
                {{"set Type Point on Curve/Edge", "pick line", "set Curve Percentage 30*depth"},
                 {"? From line", "? Curve Percentage: 30*depth", "set Curve Percentage 25"},
                 {4.8, 0, 0},
                 {2, 0, 0}},
                {{"set Type Point on Curve/Edge", "pick spline", "set Curve Percentage 50*depth"},
                 {"? From spline", "set Curve Percentage 0"},
                 {9, 4, 20},
                 {0, 0, 20}},
                {{"set Type Point on Face", "pick Ball side", "set V Parameter depth/4"},
                 {"? From Ball side", "? V Parameter: depth/4", "set V Parameter 0"},
                 {3, 0, 0},
                 {0, 0, -3}}};
    for (const auto& [user, correction, at_first, corrected] : rows) {
        SCOPED_TRACE(PrintToString(user));
        const tag_t point = create(user);
        EXPECT_THAT(where(point), IsAt(at_first));
        set_depth("4.5");
        // The point keeps its definition and carries the error; it is neither deleted nor pulled
        // to the nearest end.
        EXPECT_EQ(SO_ask_error(point), SO_off_the_geometry);
        // The first pass presses OK without a change, which must leave the point at its last good
        // place and let it be opened again. The second pass puts in a value within range.
        for (const Lines& change : {Lines(), correction}) {
            // The message comes before the dialog, in both passes, because the first one has cured
            // nothing.
            const UI_script user{{"Message", {shows("The location does not lie on the geometry."), "press OK"}},
                                 {"Point", steps(with(change, "press OK"))}};
            PSCM_tag_selected(point);
            UI_do("menu Edit Point");
            EXPECT_THAT(where(point), IsAt(change.empty() ? at_first : corrected));
        }
        EXPECT_FALSE(SO_is_out_of_date(point));
        set_depth("2");
    }
}

TEST_F(PointDialog, AClosedCurveOrFaceGoesRound) {
    // 150 percent is once round and half again: from the start at 6,0,0 to the opposite side at
    // 2,0,0.
    EXPECT_THAT(where(create({"set Type Point on Curve/Edge", "pick circle", "set Curve Percentage 150"})),
                IsAt(2, 0, 0));
    // On the ball U goes round and V does not. U 1.25 counts as 0.25, a quarter turn from 3,0,0 to
    // 0,3,0, and V .5 is halfway between the poles.
    EXPECT_THAT(
        where(create({"set Type Point on Face", "pick Ball side", "set U Parameter 1.25", "set V Parameter .5"})),
        IsAt(0, 3, 0));
    // These places lie a hair before the seam, where the parameter is close to a full turn instead
    // of 0. The point must still come out at the seam.
    for (const char* just_before_its_seam : {"click on Ball side at 3,-5e-9,0", "click on Ball side at 3,-1.5e-8,0"})
        EXPECT_THAT(where(create({just_before_its_seam})), IsAt(3, 0, 0));
}

TEST_F(PointDialog, WhatIsSaidOfThePointIsWhatWillBecomeOfIt) {
    // The comparison is for the whole text, not a part of it, so the empty string demands that the
    // status area has been cleared.
    const auto says = [](const char* status) { return [=] { EXPECT_EQ(MT_ask_status_area(), status); }; };
    // Switching Associative off clears the message until the next pick. Switching it on again
    // before OK still counts for the pick made meanwhile, as the check after the command shows.
    const UI_script user{
        {"Point",
         {"set Type Quadrant Point", "pick circle at 4,2,0", says("Associative quadrant point specified"),
          "set Associative off", says(""), "pick circle at 2,0,0", says("Non-associative quadrant point specified"),
          "set Associative on", "press OK"}}};
    UI_do("menu Point");
    EXPECT_TRUE(SO_is_so(RM_ask_entities_of_part(part).back()->tag()));
}

TEST_F(PointDialog, OnAnotherLibrarysEdgeThePercentageIsTheSame) {
    // Stands in for a library with its own edges: a line of length 8 on which each picked place
    // reports the parameter 0.25, so the dialog has to propose 25 percent.
    struct Handler : QDS::Geometry::IEdgeHandler {
        Kind GetKind(tag_t) const override { return line; }
        Point3 GetMiddle(tag_t) const override { return {4, 0, 0}; }
        double GetLength(tag_t) const override { return 8; }
        double GetParameter(tag_t, const Point3&, tag_t) const override { return 0.25; }
        bool MakePoint(int, UI_POINT_frame_s* frame, tag_t, tag_t, int*) override {
            // SO_create_fixed answers 0 on success, which the negation turns into the true this
            // method owes. The parameter is a fraction: 50 percent arrives as 0.5 and gives x = 4.
            return !SO_create_fixed(frame->part, Point3{8 * frame->parms[0], 0, 0}, &frame->pt_tag);
        }
    } handler;
    const auto* line = TAG_ask<QDS::RM_entity>(own("line"));
    // Registered by type and subtype, so every object of the line's kind now goes through the
    // handler.
    QDS::Geometry::GeomFunctionsFactory::RegisterEdgeHandler(line->GetType(), line->GetSubtype(), &handler);
    EXPECT_THAT(where(create({"set Type Point on Curve/Edge", "pick {line}", "? Curve Percentage: 25",
                              "set Curve Percentage 50", "? Curve Percentage: 50"})),
                IsAt(4, 0, 0));
}

TEST_F(PointDialog, AClickedPlaceIsTakenAsItStands) {
    for (const Point3& stated : {Point3{3.3, 4.4, 0}, {1.1, 2.7, 0.3}, {7.7, 0, 9.9}}) {
        // In an isometric view no coordinate can be read straight off the screen, so a detour
        // through the view would cost the last digits.
        const Point3 place = where(create({"view isometric", "click " + write(stated)}));
        // ElementsAre compares the doubles exactly, where a matcher with a tolerance would let
        // rounding pass.
        EXPECT_THAT((std::array{place.x, place.y, place.z}), ElementsAre(stated.x, stated.y, stated.z));
    }
}

TEST_F(PointDialog, CoordinatesAndOffsetsInTheWcsTurnWithIt) {
    wcs = {turned.origin, turned.axes};
    // 1 along the WCS X and 2 along its Y lead from 100,50,10 to 98,51,10. The Delta X of 10 runs
    // along the same turned X, which is the part's Y, and gives 98,61,10. Choosing the WCS as
    // reference also turns Associative off.
    const tag_t point = create({"set Reference WCS", "set X 1", "set Y 2", "set Z 0", "? [ ] Associative",
                                "set Offset Rectangular", "set Delta X 10"});
    EXPECT_THAT(where(point), IsAt(98, 61, 10));
    EXPECT_FALSE(SO_is_so(point));
    // Radius 2 at 90 and 30 degrees is 0, root3, 1 in the WCS. Its Y is the part's -X, so A moves
    // to 1 - root3, 2, 4.
    EXPECT_THAT(where(create({"pick A", "set Reference WCS", "set Offset Spherical", "set Radius 2", "set Angle 1 90",
                              "set Angle 2 30"})),
                IsAt(1 - std::sqrt(3), 2, 4));
}

TEST_F(PointDialog, AnOffsetAgainstItsCurveStaysSoWhenEdited) {
    // B lies beside x = 5 on the line, and the pick near the start sends the offset backward, to x
    // = 4. The edit brings no new pick, so the direction has to come from the point: 5 - 3 = 2.
    const tag_t point = create({"pick B", "set Offset Along Curve", "pick line at 1,0,0", "set Arc Length 1"});
    edit(point, {"set Arc Length 3"});
    EXPECT_THAT(where(point), IsAt(2, 0, 0));
}

TEST_F(PointDialog, EditedCoordinatesKeepTheirExpressions) {
    const tag_t point = create({"set X 1", "set Y 2", "set Z 3"});
    // Two steps up, because the coordinates' expressions are parents of the object the point hangs
    // on, not of the point. The name hides the fixture's own() in this test.
    const auto own = SO_ask_parents(SO_ask_parents(point).front());
    ASSERT_EQ(RM_ask_entity_type(own.at(0)), RM_expression);
    // A formula of the user that refers to the X of the point by name. It survives an edit only if
    // that same expression is given the new value.
    EXP_create(part, "half", OM_ask_user_name(own[0]) + "/2");
    const std::size_t before = count_members();
    edit(point, {"? X: 1", "set X 8"});
    EXPECT_THAT(where(point), IsAt(8, 2, 3));
    // 8/2. Had the edit made a new expression for X, this would still be half of 1.
    EXPECT_EQ(std::get<QDS::Formula::Number>(EXP_ask_value_of_exp_str(part, "half", {})).value, 4);
    EXPECT_EQ(count_members(), before);
}

TEST_F(PointDialog, APointThatCountsFromTheEndIsEditedWhereItIs) {
    tag_t quarter, point;
    ASSERT_EQ(SO_create_fixed(part, 25.0, &quarter), 0);
    // The last member makes it count from the far end: 25 percent of 8 back from x = 8 is x = 6.
    // The dialog counts from the start and therefore has to show 75.
    const POINT_on_curve_parms from_end{own("line"), quarter, POINT_by_percent_of_length, true};
    ASSERT_EQ(SO_create(part, from_end, SO_within_modeling, &point), 0);
    SO_set_internal(point, false);
    ASSERT_THAT(where(point), IsAt(6, 0, 0));
    edit(point, {"? Curve Percentage: 75", "set Offset Rectangular", "set Delta Y 1"});
    // Adding the offset must not turn the count round, which would bring the point to x = 2.
    EXPECT_THAT(where(point), IsAt(6, 1, 0));
}

TEST_F(PointDialog, ARefusedPickLeavesThePointThatWasThere) {
    const tag_t point = create({"pick circle", "? From circle", "set Type Existing Point", "pick A", "? From A"});
    EXPECT_TRUE(SO_is_so(point));
    // The exception is caught within the step, so the script goes on and can check that the
    // refused plane has not displaced the circle.
    const UI_script user{
        {"Point",
         {"pick circle", [] { EXPECT_THROW(UI_do("pick plane"), UI_refused); }, shows("From circle"), "press OK"}}};
    UI_do("menu Point");
    // Moving the circle's centre proves that the point still depends on it and has not merely kept
    // the coordinates.
    reshape("circle", QDS::Zelt::arc({{5, 0, 0}}, 2));
    EXPECT_THAT(where(RM_ask_entities_of_part(part).back()->tag()), IsAt(5, 0, 0));
}

TEST_F(PointDialog, AnOffsetPointWithoutItsParentStaysWhereItIs) {
    const tag_t point = create({"pick circle", "set Offset Rectangular", "set Delta X 5"});
    // The parent is deleted, but the point is not; it stays at 9,0,0, the centre 4,0,0 plus 5.
    OM_delete_object(find("circle"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    // With the parent gone the dialog opens with plain coordinates of the whole result, offset
    // included. Setting Y alone must therefore keep the 9 in X.
    const UI_script user{{"Message", {shows("Error loading point parent for edit"), "press OK"}},
                         {"Point", {shows("X: 9"), "set Y 30", "press OK"}}};
    PSCM_tag_selected(point);
    UI_do("menu Edit Point");
    EXPECT_THAT(where(point), IsAt(9, 30, 0));
}

TEST_F(PointDialog, AnEditThatIsGivenUpOrUndoneLeavesTheFormulasAsTheyWere) {
    const tag_t point = create({"set Type Point on Curve/Edge", "pick line", "set Curve Percentage 25*depth",
                                "set Offset Rectangular", "set Delta Z depth"});
    const std::size_t before = count_members();
    const Lines change{"set Curve Percentage 25", "set Delta Z 9"};
    // Checks place and members first and then opens the point to see the formulas. That edit
    // changes nothing, so it can be used both after the Cancel and after the undo.
    const auto expect_as_it_was = [&] {
        // 25 times 2 is 50 percent of the line, x = 4, and the offset in Z is the depth, 2.
        EXPECT_THAT(where(point), IsAt(4, 0, 2));
        EXPECT_EQ(count_members(), before);
        edit(point, {"? Curve Percentage: 25*depth", "? Delta Z: depth"});
    };
    {
        const UI_script user{{"Point", steps(with(change, "press Cancel"))}};
        PSCM_tag_selected(point);
        UI_do("menu Edit Point");
    }
    expect_as_it_was();
    edit(point, change);
    EXPECT_THAT(where(point), IsAt(2, 0, 9));
    EXPECT_EQ(count_members(), before);
    // The mark has to be the one of the changing edit; the edits in expect_as_it_was() come before
    // it or after this line.
    ASSERT_EQ(UNDO_undo_latest(), "Edit Point");
    expect_as_it_was();
}

TEST_F(PointDialog, AnOffsetIsChangedForAnotherAndItsBaseForAnother) {
    const tag_t point = create({"pick A", "set Offset Along Curve", "pick line at 7,0,0", "set Arc Length depth"});
    edit(point, {"? [Existing Point]", "? From A", "? Along line", "set Arc Length depth*2"});
    // From x = 1, beside A, by 2 times 2 toward the end picked at creation.
    EXPECT_THAT(where(point), IsAt(5, 0, 0));
    edit(point, {"pick B", "set Arc Length 1"});
    // The new base B lies beside x = 5, and the offset keeps its line and direction.
    EXPECT_THAT(where(point), IsAt(6, 0, 0));
    edit(point, {"set Offset Rectangular", "set Delta Y depth"});
    // A rectangular offset starts from B itself, 5,2,11, and no longer from the foot on the line.
    EXPECT_THAT(where(point), IsAt(5, 4, 11));
    // Typing a coordinate gives up the object: Y and Z stay at B's 2 and 11 while X takes the
    // formula. The status area tells the user of the loss.
    edit(point, {"? From B", "set X depth"});
    EXPECT_THAT(MT_ask_status_area(), EndsWith("no longer B."));
    EXPECT_THAT(where(point), IsAt(2, 4, 11));
    edit(point, {"? X: depth", "? Delta Y: depth", "set Z 0"});
    set_depth("3");
    // X follows the depth of 3, Y is 2 + 3, and Z is the 0 just set.
    EXPECT_THAT(where(point), IsAt(3, 5, 0));
    // The point keeps its place but drops its definition, so formulas and offset no longer reach
    // it.
    edit(point, {"set Associative off"});
    EXPECT_THAT(where(point), IsAt(3, 5, 0));
    EXPECT_FALSE(SO_is_so(point));
}

TEST_F(PointDialog, SavedPointsOpenAsTheyWereMadeAndStillFollow) {
    const struct {
        Lines user, reopened;
        Point3 deeper;  // with a depth of 4, and the shapes where they were
    } rows[] = {{{"set X depth*2"}, {"? X: depth*2"}, {8, 0, 0}},
                {{"set Type Point on Curve/Edge", "pick line", "set Curve Percentage 25*depth"},
                 {"? [Point on Curve/Edge]", "? From line", "? Curve Percentage: 25*depth"},
                 {8, 0, 0}},
                {{"set Type Between Two Points", "pick A", "pick B", "set % Location 50/depth"},
                 {"? From A and B", "? % Location: 50/depth"},
                 {1.5, 2, 4}},
                {{"set Type Point on Face", "pick Block top at 1,1,1", "set U Parameter 1/depth"},
                 {"? From Block top", "? U Parameter: 1/depth"},
                 {1, 1, 1}},
                {{"pick circle", "set Offset Cylindrical", "set Radius depth", "set Offset Angle 45*depth"},
                 {"? Center]", "? Radius: depth", "? Offset Angle: 45*depth"},
                 {0, 0, 0}}};
    std::vector<std::string> names;
    // Names are kept instead of tags, because the points are looked up again in the part that is
    // loaded from the file.
    for (const auto& row : rows) names.push_back(OM_ask_user_name(create(row.user)));

    const std::string file = std::filesystem::temp_directory_path() / "saved.prt";
    ASSERT_EQ(PART_save_as(part, file), 0);
    PART_close(part);
    // part has to be the loaded one from here on, as set_depth() and the lookup of shapes and
    // points work on it.
    CONTEXT_set_root_part(part = find_sample(file.c_str(), nullptr));
    set_depth("4");
    for (std::size_t i = 0; i < names.size(); ++i) {
        SCOPED_TRACE(PrintToString(rows[i].user));
        // Just checks and OK: the saved definition must open with its formulas, not with the
        // numbers they had. With a depth of 4, 50/depth is 12.5 percent from A to B, which is
        // 1.5,2,4.
        edit(own(names[i]), rows[i].reopened);
        EXPECT_THAT(where(own(names[i])), IsAt(rows[i].deeper));
    }
}

// ---- What goes wrong ----
TEST_F(PointDialog, OkDoesNotTakeThePointFromBeforeATextThatWasRefused) {
    ASSERT_TRUE(EXP_create(part, "spot", "Point(1, 1, 0)", QDS::EXP_generic::Point));
    const std::size_t before = count_members();
    // Each row ends with an input that can't be used, after an earlier one that could. The second
    // member is a part of the refusal that a later OK has to repeat.
    const std::pair<Lines, const char*> rows[] = {
        {{"set X 5", "set Y nothing"}, "nothing"},
        {{"pick circle", "set Offset Rectangular", "set Delta Y 1/0"}, "Division by zero"},
        {{"set Type Angle on Arc/Ellipse", "pick circle", "set Angle nothing"}, "nothing"},
        {{"set Type Point on Curve/Edge", "pick line", "set Location Arc Length", "set Curve Length 900"},
         "The curve doesn't reach that far."},
        {{"set Type Point on Face", "pick Block top at 1,1,1", "set U Parameter 50"},
         "The face reaches from 0 to 1 in U and V."},
        {{"set Type By Expression", "set Expression spot", "set Expression nothing"}, "Specify the point first."}};
    for (const auto& [lines, refusal] : rows) {
        // The title is shared by dialog and complaint. The lines raise the first complaint, which
        // is answered; OK in the dialog then raises a second one with the refusal instead of
        // making the earlier point; Cancel ends it.
        const UI_script user{{"Point", steps(lines)},
                             {"Point", {"press OK"}},  // the complaint
                             {"Point", {"press OK"}},
                             {"Point", {shows(refusal), "press OK"}},
                             {"Point", {"press Cancel"}}};
        UI_do("menu Point");
        EXPECT_EQ(count_members(), before);
    }
}

TEST_F(PointDialog, CurvesThatNeverMeetAreToldAndTheFirstStays) {
    const std::size_t before = count_members();
    // After the failed pair, OK finds no point. One more pick is enough to get 8,0,0, which shows
    // that the line is still held as the first curve and just the second was dropped.
    const UI_script user{{"Point", {"set Type Intersection Point", "pick line", "pick beside"}},
                         {"Point Constructor", {shows("No intersection point found"), "press OK"}},
                         {"Point", {"press OK"}},
                         {"Point", {shows("Specify the point first."), "press OK"}},
                         {"Point", {"pick upright", shows("X: 8"), "press Cancel"}}};
    UI_do("menu Point");
    EXPECT_EQ(count_members(), before);
}

TEST_F(PointDialog, APointThatHasLostItsParentSaysSoAndIsDefinedAnew) {
    const tag_t point = create({"pick circle"});
    // Here the circle goes in the course of the update, not by a direct deletion, and the point
    // has to outlive that as well.
    UPDATE_log_entity_to_delete(own("circle"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const UI_script user{{"Message", {shows("Error loading point parent for edit"), "press OK"}},
                         {"Point", {shows("X: 4"), "pick ellipse", "press OK"}}};
    PSCM_tag_selected(point);
    UI_do("menu Edit Point");
    EXPECT_THAT(where(point), IsAt(0, 0, -7));
    EXPECT_FALSE(SO_is_out_of_date(point));
}

TEST_F(PointDialog, AnOffsetAlongACurveStartsWithTheWholeOfIt) {
    // The proposed length is that of the picked curve, known once the line is picked. As a
    // percentage it is 100 for any curve, so that can be checked before the pick.
    EXPECT_THAT(
        where(create({"click start of line", "set Offset Along Curve", "pick line at 7,0,0", "? Arc Length: 8"})),
        IsAt(8, 0, 0));
    EXPECT_THAT(where(create({"click start of line", "set Offset Along Curve", "set Measured As Percentage",
                              "? Percentage: 100", "pick line at 7,0,0"})),
                IsAt(8, 0, 0));
}

TEST_F(PointDialog, ThePromptSaysWhatIsWantedOnceAnObjectIsPicked) {
    const auto asks = [](const char* text) {
        return UI_script::Step([=] { EXPECT_THAT(MT_ask_prompt_area(), HasSubstr(text)); });
    };
    // The prompt has to follow both the pick and each change of type, even when an object from the
    // type before is still there.
    const UI_script user{{"Point",
                          {"set Type Angle on Arc/Ellipse", "pick circle", asks("Enter angle on arc/ellipse"),
                           "set Type Point on Face", "pick Block top at 1,1,1", asks("Specify U and V, from 0 to 1"),
                           "set Type End Point", asks("Select curve near end point"), "press Cancel"}}};
    UI_do("menu Point");
}

TEST_F(PointDialog, AnEditedPointThatIsDeletedMeanwhileDoesNotComeBack) {
    const tag_t point = create({"set X 1", "set Associative off"});
    UI_POINT_options_s options;
    UI_POINT_init_options(&options);
    options.point_tag = point;
    bool reset = true;
    int response = MT_CANCEL;
    // The deletion runs as a step, while the dialog is open on the point. OK then has nothing left
    // to change and must answer with a new point at the same place.
    const UI_script user{{"Point", {[point] { OM_delete_object(TAG_ask_pointer_of_tag(point)); }, "press OK"}}};
    const tag_t made = UI_POINT_construct(&reset, &options, &response);
    EXPECT_NE(made, point);
    EXPECT_THAT(where(made), IsAt(1, 0, 0));
}

TEST_F(PointDialog, WithoutAPartTheConstructorsSaySo) {
    CONTEXT_set_root_part(NULL_TAG);
    // One list of steps serves all three constructors, which share the message but each under its
    // own title.
    const std::vector<UI_script::Step> told{shows("No part is open"), "press OK"};
    const UI_script user{{"Point", told}, {"Vector", told}, {"Coordinate System", told}};
    UI_POINT_options_s points;
    UI_POINT_init_options(&points);
    UI_DIRR_options_s vectors;
    UI_DIRR_init_options(&vectors);
    bool reset = true;
    int responses[3] = {};
    // Besides the message, each caller must get NULL_TAG and a response it can treat like a
    // Cancel.
    EXPECT_EQ(UI_POINT_construct(&reset, &points, &responses[0]), NULL_TAG);
    EXPECT_EQ(UI_DIRR_construct(&vectors, &responses[1]), NULL_TAG);
    EXPECT_EQ(UI_XFORM_construct(nullptr, &responses[2]), NULL_TAG);
    EXPECT_THAT(responses, Each(MT_CANCEL));
}

TEST_F(PointDialog, AConstructorNeedsNobodyWhoAsksForItsResponse) {
    // The point is taken from what the dialog proposes, since OK is the only step; the vector
    // needs a type first.
    const UI_script user{{"Point", {"press OK"}}, {"Vector", {"set Type ZC-axis", "press OK"}}};
    UI_POINT_options_s points;
    UI_POINT_init_options(&points);
    bool reset = true;
    EXPECT_TRUE(UI_POINT_construct(&reset, &points, nullptr));
    UI_DIRR_options_s vectors;
    UI_DIRR_init_options(&vectors);
    EXPECT_TRUE(UI_DIRR_construct(&vectors, nullptr));
}

// ---- Locations ----
TEST_F(PointDialog, ALocationStartsAtTheLastOfItsPartAndLeavesNoObject) {
    // With no earlier location in this part, the dialog starts at the WCS origin, so X: 7 tells
    // that start from any other.
    wcs.origin = {7, 8, 9};
    const std::size_t before = count_members();
    LOCATION_DATA location;
    LOCATION_OPTIONS options;
    LOC_defaultOptions(&options);
    // The ending is part of the lines here, since OK, Back and Cancel are what is being compared.
    // reset is false, so each request builds on the one before.
    const auto ask = [&](const Lines& lines) {
        const UI_script user{{"Point", steps(lines)}};
        char prompt[] = "Where?";
        bool reset = false;
        return LOC_location(prompt, &reset, &options, &location);
    };
    EXPECT_EQ(ask({"? X: 7", "set Type Quadrant Point", "pick circle at 6,0,0", "set Offset Rectangular",
                   "set Delta Y 5", "press OK"}),
              RESPONSE_GIVEN);
    // The quadrant at 6,0,0 plus 5 in Y. The location carries the method, the offset and the
    // object along with the coordinates.
    EXPECT_THAT(location.point, IsAt(6, 5, 0));
    EXPECT_THAT(std::tie(location.base_method, location.offset_method, location.selected_object),
                FieldsAre(10, 1, own("circle")));
    // Back and Cancel must not touch what is remembered: the next request again starts with Y: 5,
    // not with 1 or A.
    EXPECT_EQ(ask({"? Y: 5", "set Y 1", "press Back"}), RESPONSE_BACK);
    EXPECT_EQ(ask({"? Y: 5", "pick A", "press Cancel"}), RESPONSE_CANCEL);
    options.require_change = true;
    // With require_change, an OK on the untouched proposal is answered as RESPONSE_OK instead of
    // RESPONSE_GIVEN, and the location still holds the old place.
    EXPECT_EQ(ask({"press OK"}), RESPONSE_OK);
    EXPECT_THAT(location.point, IsAt(6, 5, 0));
    EXPECT_EQ(ask({"set Type Intersection Point", "pick line", "pick short", "press OK"}), RESPONSE_GIVEN);
    EXPECT_THAT(location.point, IsAt(3, 0, 0));
    // The reference changes only how coordinates are shown; the answer stays absolute. The next
    // request remembers the reference and shows 1 - 7 = -6.
    EXPECT_EQ(ask({"pick A", "set Reference WCS", "press OK"}), RESPONSE_GIVEN);
    EXPECT_THAT(location.point, IsAt(1, 2, 3));
    ask({"? [WCS]", "? X: -6", "press Cancel"});
    EXPECT_EQ(count_members(), before);

    // The last location belongs to its part, so another part starts from its own WCS origin again.
    CONTEXT_set_root_part(PART_create("other", "", PART_metric));
    wcs.origin = {7, 8, 9};
    ask({"? X: 7", "press Cancel"});

    ask({"set X 10", "set Offset Rectangular", "set Delta X 5", "press OK"});
    // With both overrides the request shows the base, 10, and the offset, 5, apart. Applying the
    // offset to the finished 15 would give 20.
    options.overrideOffsetMethod = options.overrideOffset = true;  // the same offset again, on the same base
    ask({"? X: 10", "press OK"});
    EXPECT_THAT(location.point, IsAt(15, 8, 9));
    location.offset_method = UI_POINT_VECTOR_OFFSET;  // which gave it; the vector is gone
    ask({"? [Rectangular]", "? Delta X: 5", "press OK"});
    EXPECT_THAT(location.point, IsAt(15, 8, 9));
    location.offset_method = UI_POINT_VECTOR_OFFSET;
    // Without the override of the offset itself, just the method is taken over, and the vector is
    // still to be given.
    options.overrideOffset = false;
    ask({"? [Along Vector]", "press Cancel"});
}

// An inch component as the work part within a metric assembly, so that unit and axes of the two
// differ.
struct PointInInchComponent : PointDialog {
    PointInInchComponent() : PointDialog(InAnInchComponent) {}
};
TEST_F(PointInInchComponent, AnOffsetIsProposedInTheUnitAndAxesOfTheNextRequest) {
    LOCATION_DATA location;
    const auto ask = [&](const Lines& lines) {
        const UI_script user{{"Point", steps(lines)}};
        char prompt[] = "Where?";
        bool reset = false;
        return LOC_location(prompt, &reset, nullptr, &location);
    };
    // The offset is given in the assembly: 25.4 mm along its Y, which is the X of the turned
    // component.
    ask({"set Reference Absolute - Displayed Part", "set Offset Rectangular", "set Delta Y 25.4", "press OK"});
    // The next request is in the component's terms, where the same offset is 1 inch in X and 0 in
    // Y. It is not applied unasked: the offset starts at None, and the values appear once
    // Rectangular is chosen.
    ask({"? Offset: [None]", "set Offset Rectangular", "? Delta X: 1 [in]", "? Delta Y: 0 [in]", "press Cancel"});
}

}  // namespace
