// Features that stand where dimensions put them.
#include <cmath>

#include "featureops/history.h"
#include "featureops/hole.h"
#include "featureops/missed.h"
#include "featureops/placement.h"
#include "featureops/position.h"
#include "featureops/way_back.h"
#include "modelstore/duc.h"
#include "modelstore/exp_text.h"
#include "modelstore/update_failure.h"
#include "numerix/angles.h"
#include "tests/support/model.h"
#include "tests/support/save_and_open.h"
#include "undoledger/undo.h"

using namespace QDS;
using testing::ElementsAre;

namespace {

// Tests where features end up when driven dimensions position them: holes, bosses' grooves and
// sketches on or beside a block of 100 by 60 by 10. A typical test drills a hole, ties its rim to
// a target with a dimension whose value is an expression, runs an update and compares the built
// geometry with the expected point. Nothing moves until that update, and names such as "Block top
// / Hole(2) wall" can be found only after the update that builds them. The fixture shares one
// part, the block and a running number for expression names. Later tests save, copy, undo or
// suppress, to see what outlives the target or the dimension.
class Positioning : public Model {
protected:
    // The block is a member with an initialiser, so it already exists when this body runs, and the
    // update gives it the faces and edges that the tests look up by name.
    Positioning() { UPDATE_do_update(); }

    // Makes a hole of diameter 8 with its centre at (x, 30) on the top face. It updates at once
    // because rim() and centre() look up geometry that exists only once the hole is built.
    MODL_feature* drill(double x = 30) {
        const auto made = MODL_create_hole({find("Block top"), {x, 30, 10}, "8", {}});
        EXPECT_TRUE(made);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return *made;
    }
    // Creates the dimension and drives it by a new expression. It doesn't update, so that a test
    // can add several dimensions and have them solved together; the caller has to update before it
    // looks at the result. Where creation fails it returns null and uses up no name.
    RPO_dimension* dimension(MODL_feature* feature, RPO_method_e method, RPO_reference_s target, RPO_reference_s tool,
                             const std::string& value) {
        auto* made = RPO_dimension::Create(feature, method, target, tool);
        if (!made) return nullptr;
        made->Drive(EXP_create(part, "d" + std::to_string(++m_last), value));
        return made;
    }
    // Refers to the edge between the block's top and the hole's wall, so it suits only holes that
    // start on that face and are already built.
    RPO_reference_s rim(const MODL_feature* hole, RPO_spot_e spot = RPO_centre) const {
        return {find("Block top / " + hole->GetUserObjectName() + " wall"), spot};
    }
    // Reads the axis of the wall as built, not the parameters of the hole, so it shows the old
    // place while the model is delayed. The height is set to 0 because the tests compare x and y.
    Math::Point3 centre(const MODL_feature* hole) const {
        const Zelt::Vec3 at = form(find(hole->GetUserObjectName() + " wall")->GetShape())->at.origin;
        return {at.x, at.y, 0};
    }
    // Copies the features and returns the copies in the order of the originals. The copied
    // expressions get a "c" after their names, as the originals keep theirs in the same part.
    std::vector<MODL_feature*> copy(const MODL_features& features, const Math::Transform& place) {
        MODL_history_copy copy(part);
        copy.copy(features, place, [](const EXP_generic* original) {
            return EXP_create(original->GetPart()->tag(), original->GetVarName() + "c", original->GetFormula());
        });
        EXPECT_EQ(UPDATE_do_update(), 0);
        std::vector<MODL_feature*> copies;
        for (FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
            copies.push_back(static_cast<MODL_feature*>(feature));
        // Relies on new features standing at the end of the part's list: the last features.size()
        // entries are taken as the copies.
        return {copies.end() - static_cast<long>(features.size()), copies.end()};
    }
    // Whether it goes where the dimension points, which that says before it drives anything.
    void expect_to_go_as_it_says(RPO_dimension* dimension) {
        constexpr double noise = 1e-6, more = 3;
        const MODL_feature* feature = dimension->GetPositioned();
        const std::string what = dimension->GetUserObjectName() + " of " + feature->GetUserObjectName();
        const Math::Vector3 way = dimension->GetDirection(), x_axis_at_zero = dimension->GetXAxisAtZero();
        dimension->Drive(EXP_create(part, "d" + std::to_string(++m_last), EXP_format_value(*dimension->Measure())));
        ASSERT_EQ(UPDATE_do_update(), 0) << what;
        EXPECT_LT(VEC3_mag(dimension->GetDirection() - way), noise) << what;
        // A copy, since the edit in the next line moves the feature and the two starts are
        // compared.
        const Math::Transform before = feature->GetStart();
        ASSERT_EQ(edit_value(dimension, EXP_format_value(*dimension->Measure() + more)), 0) << what;
        const Math::Transform& after = feature->GetStart();
        const RPO_method_e method = dimension->GetMethod();
        // The cross product of two unit vectors is as long as the sine of the angle between them
        // and points along the axis of the turn. For 3 degrees that is about 0.0523 times the
        // direction, so a turn the wrong way round fails as well.
        if (dimension->IsAngle())
            EXPECT_LT(VEC3_mag(VEC3_cross(before.axes.x, after.axes.x) - std::sin(more * Math::degree) * way), noise)
                << what;
        else if (method == RPO_parallel || method == RPO_point_onto_point)
            EXPECT_EQ(VEC3_mag(way), 0) << what;
        else
            EXPECT_LT(VEC3_mag(after.origin - before.origin - more * way), noise) << what;
        // Not every dimension has both ends. Where it has, the gap between them must give the
        // measured value: along the direction if there is one, else as the plain distance.
        if (const auto target = dimension->GetTargetEnd(), tool = dimension->GetToolEnd(); target && tool) {
            const Math::Vector3 gap = *tool - *target;
            EXPECT_NEAR(VEC3_mag(way) > 0 ? VEC3_dot(gap, way) : VEC3_mag(gap), *dimension->Measure(), noise) << what;
        }
        if (!dimension->IsAngle()) return;
        EXPECT_LT(VEC3_mag(dimension->GetXAxisAtZero() - x_axis_at_zero), noise) << what;
        // At the value 0 the feature's x axis must lie where the dimension said it would before it
        // was driven.
        ASSERT_EQ(edit_value(dimension, "0"), 0) << what;
        EXPECT_LT(VEC3_mag(feature->GetStart().axes.x - x_axis_at_zero), noise) << what;
    }
    // Writes a new formula into the dimension's expression and updates. The tests take 0 as
    // success; the expression has to exist, so the dimension must have been driven before.
    static int edit_value(const RPO_dimension* dimension, const std::string& value) {
        EXPECT_TRUE(EXP_edit(dimension->GetExpression(), value));
        return UPDATE_do_update();
    }

    // set() takes a parameter by its number in this order: 0 is the depth along y, 1 the height
    // along z and 2 the width along x. Another order here would change what those calls edit.
    MODL_feature* const block = make("Block", {}, {{"depth", 60}, {"height", 10}, {"width", 100}});

private:
    int m_last = 0;
};
// Compares x and y and leaves z out, so it fits points and vectors of either library.
MATCHER_P2(Lies, x, y, "") { return std::hypot(arg.x - x, arg.y - y) < 1e-6; }

// The first dimension puts the centre at x 15, the second 25 from an end of the same edge. That
// leaves the root of 25² - 15², which is 20, along the edge.
TEST_F(Positioning, AHoleStandsWhereItsDimensionsMeet) {
    MODL_feature* hole = drill();
    auto* left = dimension(hole, RPO_horizontal, {find("Block side 4 / top")}, rim(hole), "15");
    dimension(hole, RPO_parallel, {find("Block side 4 / top"), RPO_end, true}, rim(hole), "25");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const Math::Point3 at = centre(hole);
    EXPECT_NEAR(at.x, 15, 1e-6);
    // The end may be at y 0 or at y 60, so the distance to the nearer one is checked.
    EXPECT_NEAR(std::min(at.y, 60 - at.y), 20, 1e-6);
    EXPECT_EQ(RPO_ask_solution(hole)->open, 0);
    EXPECT_EQ(edit_value(left, "-5"), 0);  // on the other side there is no plate: the body is left as it is
    EXPECT_EQ(edit_value(left, "7"), 0);
    EXPECT_NEAR(centre(hole).x, 7, 1e-6);
}

// Dimensions are measured from an edge before and after bores cut it. Each must count from the end
// of the edge as it was before the cuts, and GetTargetEnd() must report that same point.
TEST_F(Positioning, ADimensionCountsFromTheEndOfTheWholeEdgeAndSaysSo) {
    // Bores a hole of diameter 10 with its centre 3 inside the front edge, so that it cuts the
    // edge 4 to either side of x, and returns the name of its rim.
    const auto bore = [&](double x) {
        EXPECT_TRUE(MODL_create_hole({find("Block top"), {x, 3, 10}, "10", {}}));
        EXPECT_EQ(UPDATE_do_update(), 0);
        return "Block top / " + FREC_ask_features_of_part(part).back()->GetUserObjectName() + " wall";
    };
    std::vector<std::tuple<RPO_dimension*, double, double>> dimensions;
    // Places a new hole at x by its distance from the expected end, for instance |85 - 100| = 15.
    // If the dimension counted from another end, the hole would stand elsewhere.
    const auto measure_from = [&](const std::string& edge, double picked_at, double end, double x) {
        MODL_feature* hole = drill();
        const RPO_reference_s target = RPO_refer(hole, find(edge), RPO_end, {picked_at, 0, 10});
        const std::string value = EXP_format_value(std::abs(x - end));
        dimensions.emplace_back(dimension(hole, RPO_horizontal, target, rim(hole), value), end, x);
        ASSERT_EQ(UPDATE_do_update(), 0);
    };
    measure_from("Block side 1 / top", 20, 0, 15);
    // Cuts the front edge between x 46 and 54, which leaves two pieces. The arc's own end at 54 is
    // a true end and is measured from next.
    const std::string arc = bore(50);
    measure_from(arc, 55, 54, 40);
    // Picked at 44, close to the cut at 46, yet the dimension counts from 0, the end of the whole
    // edge. The piece on the other side, picked at 56, counts from 100 likewise.
    measure_from("Block side 1 / top at side 4", 44, 0, 45);
    measure_from("Block side 1 / top at side 2", 56, 100, 85);
    // These two bores take away both corners: the edge now runs from 5 to 95. The dimensions made
    // before must still count from 0 and 100.
    bore(1);
    bore(99);
    for (const auto& [dimension, end, x] : dimensions) {
        EXPECT_NEAR(centre(dimension->GetPositioned()).x, x, 1e-6);
        ASSERT_TRUE(dimension->GetTargetEnd());
        EXPECT_LT(VEC3_mag(*dimension->GetTargetEnd() - Math::Point3{end, 0, 10}), 1e-6);
    }
}

// A rim cut into several arcs is treated as one whole circle and so offers no ends, while a rim
// that is a single piece keeps what it has. The answer depends on the feature to be positioned as
// well as on the edge.
TEST_F(Positioning, ARimThatIsDividedCountsWholeAndSoHasNoEnds) {
    MODL_feature* bore = drill();
    const auto open = MODL_create_hole({find("Block top"), {100, 30, 10}, "10", "5"});  // to a side
    // It runs along x at the height of the top face and ends at x 60. So it splits the top rim of
    // the bore at x 30 into two arcs, but reaches neither the bottom rim nor the holes farther
    // right.
    EXPECT_TRUE(MODL_create_hole({find("Block side 4"), {0, 30, 10}, "2", "60"}));      // a channel across the bore
    EXPECT_EQ(UPDATE_do_update(), 0);
    MODL_feature* hole = drill(80);
    const auto groove = MODL_create_groove({find("Hole(3) wall"), {95, 30, 8}, "1", "1"});
    ASSERT_TRUE(open && groove);
    EXPECT_EQ(UPDATE_do_update(), 0);
    const struct {
        MODL_feature* positioned;
        const char* piece;
        bool loses_ends;
    } cases[] = {{hole, "Block top / Hole(2) wall (1)", true},
                 {hole, "Block top / Hole(2) wall (2)", true},
                 {hole, "Block bottom / Hole(2) wall", false},
                 {hole, "Block top / Hole(3) wall", false},
                 {hole, "Block side 4 / top at side 1", false},
                 {bore, "Block top / Hole(2) wall (1)", true},
                 {bore, "Block bottom / Hole(2) wall", false},
                 {*open, "Block side 2 / Hole(3) wall at bottom (1)", true},
                 {*groove, "Block side 2 / Groove(6) top (1)", false}};  // it moves along its axis, as the edge does
    for (const auto& [positioned, piece, loses_ends] : cases)
        EXPECT_EQ(RPO_loses_ends(positioned, find(piece)), loses_ends) << piece;
}

// The ellipse and the ball are centred at z 50, well above the plate. A hole moves in its own
// plane, so just the x and y of the centre are met.
TEST_F(Positioning, EllipsesAndSpheresHaveACentreToo) {
    RM_entity* ellipse = RM_create_entity(part, *Zelt::ellipse({{40, 20, 50}}, 9, 5));
    MODL_create_body(part, "Ball", Zelt::sphere(1, {70, 35, 50}, 8)->shape);
    ASSERT_EQ(UPDATE_do_update(), 0);
    auto* ball = static_cast<MODL_feature*>(FREC_ask_features_of_part(part).back());
    RM_entity* face = TAG_ask<RM_entity>(ES_solid_ask_faces(ball->GetBody()->tag()).front());
    for (const auto& [target, x, y] : {std::tuple(ellipse, 40, 20), std::tuple(face, 70, 35)}) {
        MODL_feature* hole = drill();
        ASSERT_TRUE(dimension(hole, RPO_point_onto_point, {target, RPO_centre}, rim(hole), "0"));
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_THAT(centre(hole), Lies(x, y));
    }
}

// A dimension takes over the coordinate it fixes, and that coordinate's expression goes, while the
// other one keeps its formula and still obeys it.
TEST_F(Positioning, AHoleKeepsTheFormulaThatItsDimensionLeavesAlone) {
    MODL_feature* hole = drill();
    ASSERT_TRUE(EXP_edit(hole->GetExpression("y"), "20 + 5"));
    auto* left = dimension(hole, RPO_horizontal, {find("Block side 4 / top")}, rim(hole), "15");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(centre(hole), Lies(15, 25));
    EXPECT_FALSE(hole->GetExpression("x"));
    // With the model delayed an update leaves the geometry alone: the wall stays at y 25, while
    // the coming start already gives 20. The geometry catches up once the delay ends.
    DUC_delay_model(part, true);
    ASSERT_TRUE(EXP_edit(hole->GetExpression("y"), "20"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(centre(hole), Lies(15, 25));
    EXPECT_THAT(RPO_ask_coming_start(hole)->origin, Lies(15, 20));
    DUC_delay_model(part, false);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(centre(hole), Lies(15, 20));
    auto* front = dimension(hole, RPO_perpendicular, {find("Block side 1 / top")}, rim(hole), "12");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(centre(hole), Lies(15, 12));
    EXPECT_FALSE(hole->GetExpression("y"));
    // Without its dimension the hole stays at y 12 and has an expression for y again, which the
    // edit below needs; x is still held by the other dimension.
    OM_delete_object(front);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(centre(hole), Lies(15, 12));
    EXPECT_FALSE(hole->GetExpression("x"));
    ASSERT_TRUE(EXP_edit(hole->GetExpression("y"), "14"));
    OM_delete_object(left);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(centre(hole), Lies(15, 14));
    EXPECT_TRUE(hole->GetExpression("x") && hole->GetExpression("y"));
}

// 25 from one hole and 7 below it are met at two points, 24 to either side.
TEST_F(Positioning, AHoleKeepsToItsSideHoweverFarItsTargetMoves) {
    MODL_feature *target = drill(70), *hole = drill(40);
    dimension(hole, RPO_parallel, rim(target), rim(hole), "25");
    auto* front = dimension(hole, RPO_perpendicular, {find("Block side 1 / top")}, rim(hole), "23");
    ASSERT_EQ(UPDATE_do_update(), 0);
    // It is 7 below the target's centre and 24 to the left of it: 70 - 24 = 46.
    EXPECT_THAT(centre(hole), Lies(46, 23));
    const auto place_target = [&](const char* at) {
        ASSERT_TRUE(EXP_edit(target->GetExpression("x"), at));
        ASSERT_EQ(UPDATE_do_update(), 0);
    };
    place_target("30");
    // 30 - 24 = 6. From 46 the other point, 30 + 24 = 54, would be nearer, so a search for the
    // closest solution would fail here.
    EXPECT_THAT(centre(hole), Lies(6, 23));
    // The target moves while the hole is out of the model; the side has to be remembered until it
    // returns: 90 - 24 = 66.
    hole->SetSuppressed(true);
    place_target("90");
    hole->SetSuppressed(false);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(centre(hole), Lies(66, 23));

    // Whoever positions it anew on the other side means that.
    OM_delete_object(front);
    ASSERT_EQ(UPDATE_do_update(), 0);
    place_target("30");
    dimension(hole, RPO_perpendicular, {find("Block side 1 / top")}, rim(hole), "23");
    ASSERT_EQ(UPDATE_do_update(), 0);
    // With the old dimension gone the former side no longer binds. The hole came from the right,
    // so it now stands at 30 + 24 = 54.
    EXPECT_THAT(centre(hole), Lies(54, 23));
    save_and_open(&part);
    // Opening the file makes new objects, so the features are fetched again by their order: block,
    // target, hole. That the hole then goes to 70 + 24 = 94 shows that the side is kept in the
    // file.
    target = static_cast<MODL_feature*>(FREC_ask_features_of_part(part)[1]);
    place_target("70");
    EXPECT_THAT(centre(static_cast<MODL_feature*>(FREC_ask_features_of_part(part)[2])), Lies(94, 23));
}

// 25 from two points that are 40 apart is 15 beside their middle.
TEST_F(Positioning, AHoleKeepsToItsSideOfTwoCirclesThatPassEachOtherOrTurn) {
    // A sense of -1 reverses the x and y axes, which is a half turn about the circle's own centre;
    // the normal stays as it is.
    const auto draw = [](double x, double y, double sense = 1) {
        return *Zelt::arc({{x, y, 10}, {sense, 0, 0}, {0, sense, 0}, {0, 0, 1}}, 3);
    };
    RM_entity *first = RM_create_entity(part, draw(30, 20)), *second = RM_create_entity(part, draw(70, 20));
    MODL_feature* hole = drill(50);
    for (RM_entity* target : {first, second}) dimension(hole, RPO_parallel, {target, RPO_centre}, rim(hole), "25");
    ASSERT_EQ(UPDATE_do_update(), 0);
    // The centres are 20 to either side of x 50, and the root of 25² - 20² is 15. So y is 35 or 5,
    // and the hole starts at 30, nearer to 35.
    EXPECT_THAT(centre(hole), Lies(50, 35));
    const auto move = [&](const Zelt::Shape& to, const Zelt::Shape& second_to) {
        first->SetShape(to);
        second->SetShape(second_to);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return centre(hole);
    };
    EXPECT_THAT(move(draw(30, 40), draw(70, 40)), Lies(50, 55));
    EXPECT_THAT(move(draw(30, 20), draw(70, 20)), Lies(50, 35));
    EXPECT_THAT(move(draw(110, 20), draw(70, 20)), Lies(90, 35));         // past the other
    EXPECT_THAT(move(draw(70, 20, -1), draw(110, 20, -1)), Lies(90, 5));  // both turned about their middle
    EXPECT_THAT(move(draw(70, 20), draw(110, 20, -1)), Lies(90, 5));      // one turned about itself
    EXPECT_THAT(move(draw(70, 20, -1), draw(110, 20)), Lies(90, 5));      // each of them, as another file may draw them
}

// The tangent spot measures to the near side of the rim: 10 to the edge of the hole plus its
// radius of 4 puts the centre at y 14. Nothing fixes x, hence one open freedom.
TEST_F(Positioning, TheNearSideCountsWhereItIsMeant) {
    MODL_feature* hole = drill();
    const auto* side = dimension(hole, RPO_perpendicular, {find("Block side 1 / top")}, rim(hole, RPO_tangent), "10");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(centre(hole), Lies(30, 14));
    EXPECT_NEAR(*side->Measure(), 10, 1e-6);
    EXPECT_EQ(RPO_ask_solution(hole)->open, 1);
}

// One distance lets the hole slide round a circle. Moving the corner away and back could therefore
// leave it at another point of that circle, although the dimension holds.
TEST_F(Positioning, AHoleThatAnEditMovesAwayAndBackStaysInItsPlace) {
    MODL_feature* hole = drill();
    const auto* corner = dimension(hole, RPO_parallel, {find("Block side 4 / top"), RPO_end}, rim(hole), "30");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const Math::Point3 before = centre(hole);
    {
        // It has to live across both edits, since together they are the way out and back; the
        // block ends it before the place is checked.
        const MODL_way_back way_back;
        for (const char* depth : {"80", "60"}) {
            ASSERT_TRUE(EXP_edit(block->GetExpression("depth"), depth));
            ASSERT_EQ(UPDATE_do_update(), 0);
        }
    }
    EXPECT_THAT(centre(hole), Lies(before.x, before.y));
    // The place that the next update would give must agree with the present one, or any later
    // rebuild, like that of the drill below, would shift the hole.
    EXPECT_THAT(RPO_ask_coming_place(hole), Lies(hole->GetPlace().x, hole->GetPlace().y));
    EXPECT_NEAR(*corner->Measure(), 30, 1e-6);
    drill(80);  // which builds the body again
    EXPECT_THAT(centre(hole), Lies(before.x, before.y));
}

// The angle takes one freedom and the common corner the other two, so none is left open. The
// opposite corner (30, 20), turned by 30 degrees, must come to about (15.98, 32.32).
TEST_F(Positioning, ASketchIsTurnedAboutItsCorner) {
    auto* sketch = make("Sketch", {}, {{"depth", 20}, {"width", 30}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    dimension(sketch, RPO_angular, {find("Block bottom / side 1")}, {find("Sketch side 1")}, "30");
    dimension(sketch, RPO_point_onto_point, {find("Block bottom / side 1"), RPO_end}, {find("Sketch side 1"), RPO_end},
              "0");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const Zelt::Shape far = find("Sketch side 3")->GetShape();
    const Zelt::Vec3 corner = evaluate(far, form(far)->u0)->point;
    EXPECT_THAT(corner, Lies(30 * std::cos(M_PI / 6) - 20 * std::sin(M_PI / 6),
                             30 * std::sin(M_PI / 6) + 20 * std::cos(M_PI / 6)));
    EXPECT_EQ(RPO_ask_solution(sketch)->open, 0);
}

// A line laid on a line can point either way. The strip must keep pointing along the arm, so its
// far end stays at 10 times the cosine and sine of the angle.
TEST_F(Positioning, ASketchLiesTheSameWayAlongItsLineHoweverFarThatTurns) {
    MODL_feature *arm = make("Sketch", {}, {{"depth", 5}, {"width", 30}}, "Arm"),
                 *strip = make("Sketch", {}, {{"depth", 2}, {"width", 10}}, "Strip");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const RPO_reference_s corner{find("Block bottom / side 1"), RPO_end};
    const auto* angle = dimension(arm, RPO_angular, {corner.piece}, {find("Arm side 1")}, "10");
    dimension(arm, RPO_point_onto_point, corner, {find("Arm side 1"), RPO_end}, "0");
    ASSERT_EQ(UPDATE_do_update(), 0);
    dimension(strip, RPO_line_onto_line, {find("Arm side 1")}, {find("Strip side 1")}, "0");
    dimension(strip, RPO_point_onto_point, corner, {find("Strip side 1"), RPO_end}, "0");
    ASSERT_EQ(UPDATE_do_update(), 0);
    // The steps turn the arm by 160, 130 and 160 degrees. Each is more than 90, so choosing the
    // direction nearest to the last one would flip the strip.
    for (const int degrees : {10, 170, -60, 100}) {
        ASSERT_EQ(edit_value(angle, std::to_string(degrees)), 0);
        const Zelt::Shape line = find("Strip side 1")->GetShape();
        const double turn = degrees * M_PI / 180;
        EXPECT_THAT(evaluate(line, form(line)->u1)->point, Lies(10 * std::cos(turn), 10 * std::sin(turn))) << degrees;
    }
}

// Recorded macros and journals rely on it.
TEST_F(Positioning, ALineOnItsTargetCountsUpOrToTheLeft) {
    auto* sketch = make("Sketch", {}, {{"depth", 60}, {"width", 100}});  // as large as the block
    ASSERT_EQ(UPDATE_do_update(), 0);
    const struct {
        const char *target, *line;
        double x, y;
    } cases[] = {{"Block bottom / side 1", "Sketch side 1", 0, 7},
                 {"Block bottom / side 2", "Sketch side 2", -7, 0},
                 {"Block bottom / side 3", "Sketch side 3", 0, 7},
                 {"Block bottom / side 4", "Sketch side 4", -7, 0}};
    for (const auto& [target, line, x, y] : cases) {
        auto* one = dimension(sketch, RPO_parallel_at_distance, {find(target)}, {find(line)}, "7");
        ASSERT_EQ(UPDATE_do_update(), 0);
        const Zelt::Vec3 corner = Zelt::evaluate(find("Sketch side 1")->GetShape(), 0)->point;
        EXPECT_THAT(corner, Lies(x, y)) << line;
        // Deleting a dimension leaves the feature where it stands, so the sketch is first brought
        // back onto the block for the next case.
        EXPECT_EQ(edit_value(one, "0"), 0);
        OM_delete_object(one);
        ASSERT_EQ(UPDATE_do_update(), 0);
    }
}

// In a turned component or one in inches, linked geometry lies beside its place by what was rounded.
TEST_F(Positioning, RoundingDoesntChooseTheSideOfWhatStandsOnItsTarget) {
    const struct {
        RPO_method_e method;
        const char* role;
        double x, y;
    } cases[] = {{RPO_horizontal, "x", 37, 30}, {RPO_vertical, "y", 30, 37}};
    for (const auto& [method, role, x, y] : cases)
        for (const char* beside : {"30 - 1e-9", "30 + 1e-9"}) {
            MODL_feature* datum = make("Datum Axis", {}, {{role, 30}});
            ASSERT_EQ(set(datum, 0, beside), 0);
            MODL_feature* hole = drill();
            dimension(hole, method, {find(datum->GetUserObjectName() + " axis")}, rim(hole), "7");
            ASSERT_EQ(UPDATE_do_update(), 0);
            EXPECT_THAT(centre(hole), Lies(x, y)) << beside;
            OM_delete_object(hole);
            OM_delete_object(datum);
            ASSERT_EQ(UPDATE_do_update(), 0);
        }
}

// Follows one dimension from the right edge: the centre is the width less the value, so 100 - 20 =
// 80, and 120 - 20 = 100 when the block is widened.
TEST_F(Positioning, AHoleFollowsTheModelStaysOrFails) {
    MODL_feature* hole = drill();
    const auto* right = dimension(hole, RPO_perpendicular, {find("Block side 2 / top")}, rim(hole), "20");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(centre(hole), Lies(80, 30));
    EXPECT_LT(VEC3_mag(MODL_placement::ask_zero(hole).origin - Math::Point3{0, 0, 10}), 1e-6) << "where its y is 0";
    ASSERT_EQ(set(block, 2, "120"), 0);
    EXPECT_THAT(centre(hole), Lies(100, 30));

    auto* blend = make("Edge Blend", {block}, {{"radius", 2}});
    // The blend consumes the edge that the dimension refers to. Still the dimension must take new
    // values, 120 - 25 = 95, and follow the block, 110 - 25 = 85.
    blend->AddEdge(find("Block side 2 / top"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(centre(hole), Lies(100, 30));
    ASSERT_EQ(edit_value(right, "25"), 0);
    EXPECT_THAT(centre(hole), Lies(95, 30));
    ASSERT_EQ(set(block, 2, "110"), 0);
    EXPECT_THAT(centre(hole), Lies(85, 30));

    save_and_open(&part);  // with a target that no body has any more
    const RPO_dimension* kept = RPO_ask_dimensions(FREC_ask_features_of_part(part)[1]).at(0);
    // A growing value moves the hole to the left, away from the edge, and this direction has to
    // survive the file though the edge itself is gone.
    EXPECT_LT(VEC3_mag(kept->GetDirection() - Math::Vector3{-1, 0, 0}), 1e-6);
    ASSERT_EQ(edit_value(kept, "10"), 0);
    EXPECT_THAT(centre(kept->GetPositioned()), Lies(100, 30));
}

// While the target is suppressed the hole stays put, whatever the value; a deleted target takes
// the dimension with it, and undo brings both back.
TEST_F(Positioning, ATargetOutOfTheModelHoldsNothingAndADeletedOneTakesItsDimensionAlong) {
    auto* datum = make("Datum Axis", {}, {{"x", 10}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    MODL_feature* hole = drill();
    const auto* distance = dimension(hole, RPO_horizontal, {find("Datum Axis axis")}, rim(hole), "25");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(centre(hole), Lies(35, 30));
    std::vector<tag_t> told;
    const Connection heard = MODL_when_target_lost().connect([&](tag_t feature) { told.push_back(feature); });
    datum->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    // Whoever writes the value is told again, be it the same one; other changes are silent.
    for (const char* value : {"28", "30", "15 * 2"}) {
        told.clear();
        ASSERT_EQ(edit_value(distance, value), 0);
        EXPECT_THAT(centre(hole), Lies(35, 30));
        EXPECT_THAT(told, ElementsAre(hole->tag())) << value;
        // The first digit of the value makes the heights 12, 13 and 11, so each pass really
        // changes the block, yet adds no message.
        ASSERT_EQ(set(block, 1, std::string("1") + value[0]), 0);
        EXPECT_EQ(told.size(), 1u) << value;
    }
    datum->SetSuppressed(false);
    ASSERT_EQ(UPDATE_do_update(), 0);
    // The value written in the meantime takes effect now: 10 + 30 = 40.
    EXPECT_THAT(centre(hole), Lies(40, 30));

    const int mark = UNDO_QD_set_mark(UNDO_visible, "Delete");
    OM_delete_object(datum);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(told.size(), 1u);  // Delete names the dimension
    EXPECT_TRUE(RPO_ask_dimensions(hole).empty());
    EXPECT_THAT(centre(hole), Lies(40, 30));
    UNDO_QD_undo_to_mark(mark);
    ASSERT_EQ(RPO_ask_dimensions(hole).size(), 1u);
    // The dimension is asked for again after the undo, because the earlier pointer belongs to the
    // object that was deleted.
    ASSERT_EQ(edit_value(RPO_ask_dimensions(hole)[0], "20"), 0);
    EXPECT_THAT(centre(hole), Lies(30, 30));
}

// A pocket is widened until it swallows the right edge and then narrowed again, twice. Both
// features that are measured from the edge must be told once per loss, and again at the second
// one.
TEST_F(Positioning, WhatGetsItsTargetBackLacksItNoLongerAndIsToldAgainWhenThatGoes) {
    MODL_feature* pocket = drill(90);
    make("Edge Blend", {block}, {{"radius", 2}})->AddEdge(find("Block side 1 / side 4"));
    auto* sketch = make("Sketch", {}, {{"depth", 5}, {"width", 5}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    MODL_feature* hole = drill(20);
    RM_entity* edge = find("Block side 2 / top");
    dimension(hole, RPO_perpendicular, {edge}, rim(hole), "80");
    dimension(sketch, RPO_perpendicular, {edge}, {find("Sketch side 1"), RPO_end}, "80");
    ASSERT_EQ(UPDATE_do_update(), 0);
    std::vector<tag_t> told;
    const Connection heard = MODL_when_target_lost().connect([&](tag_t feature) { told.push_back(feature); });
    const auto widen = [&](const char* diameter) {
        EXPECT_TRUE(EXP_edit(pocket->GetExpression("diameter"), diameter));
        EXPECT_EQ(UPDATE_do_update(), 0);
    };
    for (const char* depth : {"65", "60"}) {
        told.clear();
        // At (90, 30) a radius of 45 covers the whole right side, even at depth 65, where the far
        // corner is about 36 away. It reaches left to x 45 and so spares the hole at x 20.
        widen("90");
        ASSERT_EQ(set(block, 0, depth), 0);
        // Covers two updates, the loss and the change of depth after it, with exactly one message
        // for each feature.
        EXPECT_THAT(told, testing::UnorderedElementsAre(hole->tag(), sketch->tag())) << depth;
        EXPECT_TRUE(RPO_lacks_target(hole) && RPO_lacks_target(sketch)) << depth;
        widen("8");  // which leaves both where they are
        EXPECT_FALSE(RPO_lacks_target(hole) || RPO_lacks_target(sketch)) << depth;
    }
}

// Horizontal is set to y here, so the horizontal dimension fixes y. The vertical one gets no
// direction of its own, yet must measure along x, so it follows the horizontal set on the first.
TEST_F(Positioning, HorizontalIsWhatTheUserSays) {
    MODL_feature* hole = drill();
    const RPO_reference_s corner{find("Block side 4 / top"), RPO_end};
    const Zelt::Shape& edge = corner.piece->GetShape();
    const double corner_y = evaluate(edge, form(edge)->u0)->point.y;
    // Created directly instead of through the helper, since the direction has to be set and the
    // value measured before anything is driven.
    auto* along = RPO_dimension::Create(hole, RPO_horizontal, corner, rim(hole));
    along->SetHorizontal({0, 1, 0});
    EXPECT_NEAR(*along->Measure(), std::abs(30 - corner_y), 1e-6);
    along->Drive(EXP_create(part, "along", "12"));
    dimension(hole, RPO_vertical, corner, rim(hole), "20");
    ASSERT_EQ(UPDATE_do_update(), 0);
    // The corner is at y 0 or 60, so the hole ends at 12 or 48; the absolute value covers both.
    EXPECT_THAT(centre(hole), Lies(20, std::abs(corner_y - 12)));
}

// Tries every method with two lines, from both sides of the base sketch, on the standard plane, a
// leaning one and one whose y axis is reversed and so left-handed. That last one shows up
// directions or turns worked out with the wrong sign.
TEST_F(Positioning, ASketchGoesWhereItsDimensionPointsAsTheValueGrows) {
    const Math::Transform leaning{{7, 8, 9}, {{0, 0.6, 0.8}, {-1, 0, 0}, {0, -0.8, 0.6}}},
        mirrored{{7, 8, 9}, {{0, 0.6, 0.8}, {1, 0, 0}, {0, -0.8, 0.6}}};
    int count = 0;
    for (const Math::Transform& plane : {Math::Transform(), leaning, mirrored}) {
        const auto draw = [&](double x, double y, const std::string& name) {
            MODL_feature* sketch =
                make("Sketch", {}, {{"angle", 10}, {"depth", 20}, {"width", 30}, {"x", x}, {"y", y}}, name.c_str());
            sketch->SetOrigin(plane);
            EXPECT_EQ(UPDATE_do_update(), 0);
            return sketch;
        };
        const std::string base = draw(0, 0, "Base " + std::to_string(++count))->GetUserObjectName();
        for (const int side : {1, 2})
            for (const double beside : {-90, 90})
                for (int method = 0; method <= last_of(RPO_method_e()); ++method) {
                    // The running number goes into the name, because the lines are looked up by it
                    // and must not be mistaken for those of an earlier sketch.
                    const std::string line = " side " + std::to_string(side), name = "S" + std::to_string(++count);
                    MODL_feature* sketch = draw(beside, beside, name);
                    expect_to_go_as_it_says(
                        RPO_dimension::Create(sketch, RPO_method_e(method), {find(base + line)}, {find(name + line)}));
                }
    }
}
// The holes start 10 apart along x and are measured from all four top edges. The slanted
// horizontal (0.6, 0.8) has length 1, which the check of 3 times the direction needs.
TEST_F(Positioning, AHoleAndAGrooveGoWhereTheirDimensionsPoint) {
    double x = 0;
    for (const char* edge : {"Block side 1 / top", "Block side 2 / top", "Block side 3 / top", "Block side 4 / top"})
        for (const RPO_method_e method : {RPO_perpendicular, RPO_horizontal}) {
            MODL_feature* hole = drill(x += 10);
            auto* dimension = RPO_dimension::Create(hole, method, {find(edge)}, rim(hole));
            if (method == RPO_horizontal) dimension->SetHorizontal({0.6, 0.8, 0});
            expect_to_go_as_it_says(dimension);
        }
    for (const bool is_boss : {true, false}) {
        ASSERT_TRUE(MODL_create_hole({find("Block top"), {is_boss ? 40. : 70., 48, 10}, "10", "9", is_boss}));
        ASSERT_EQ(UPDATE_do_update(), 0);
        const std::string below = FREC_ask_features_of_part(part).back()->GetUserObjectName();
        const std::string wall = below + (is_boss ? " side" : " wall");
        // The point must lie on the wall: a boss rises above the top at z 10, hence 12, and a hole
        // goes down from it, hence 8.
        const auto made = MODL_create_groove({find(wall), {0, 0, is_boss ? 12. : 8.}, "1", "1"});
        ASSERT_TRUE(made);
        ASSERT_EQ(UPDATE_do_update(), 0);
        auto* groove = *made;
        expect_to_go_as_it_says(RPO_dimension::Create(groove, RPO_horizontal, {find("Block top / " + wall), RPO_centre},
                                                      {find(groove->GetUserObjectName() + " wall"), RPO_centre}));
    }
}

// A groove can move only along the axis, so one dimension leaves nothing open. Its foot goes 30
// below the top of the shaft: 50 - 30 = 20.
TEST_F(Positioning, AGrooveMovesAlongItsCylinder) {
    make("Cylinder", {}, {{"diameter", 20}, {"height", 50}}, "Shaft");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const double before = volumes().at("Shaft body");
    const auto made = MODL_create_groove({find("Shaft side"), {0, 0, 10}, "4", "2"});
    ASSERT_TRUE(made);
    ASSERT_EQ(UPDATE_do_update(), 0);
    // The groove is 4 wide and takes the radius from 10 to 8, which removes a ring of π(100 -
    // 64)·4.
    EXPECT_NEAR(before - volumes().at("Shaft body"), M_PI * (100 - 64) * 4, 0.01);
    auto* groove = *made;
    const std::string name = groove->GetUserObjectName();
    dimension(groove, RPO_horizontal, {find("Shaft side / top"), RPO_centre},
              {find(name + " bottom / wall"), RPO_centre}, "30");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(Zelt::box(find(name + " wall")->GetShape())->a.z, 20, 1e-4);
    EXPECT_EQ(RPO_ask_solution(groove)->open, 0);
}

// The groove spans z 4 to 6 and the pin z 2 to 5, so they overlap in height. Just the ring between
// the radii 10 and 11 may go; the volume would be smaller if the pin were cut too.
TEST_F(Positioning, AGrooveInAHoleLeavesThePinThatStandsThere) {
    ASSERT_TRUE(MODL_create_hole({find("Block top"), {30, 30, 10}, "20", "8"}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    ASSERT_TRUE(MODL_create_hole({find("Hole(2) bottom"), {30, 30, 2}, "8", "3", true}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    ASSERT_TRUE(MODL_create_groove({find("Hole(2) wall"), {30, 20, 4}, "2", "1"}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const double hole = M_PI * 100 * 8, pin = M_PI * 16 * 3, groove = M_PI * (121 - 100) * 2;
    EXPECT_NEAR(volumes().at("Block body"), 100 * 60 * 10 - hole + pin - groove, 0.01);
}

// The block grows from 10 to 17, which lifts the boss by 7, and the foot of the groove has to go
// along from 12 to 19.
TEST_F(Positioning, AGrooveRisesWithItsBoss) {
    ASSERT_TRUE(MODL_create_hole({find("Block top"), {30, 30, 10}, "20", "15", true}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    ASSERT_TRUE(MODL_create_groove({find("Boss(2) side"), {30, 20, 12}, "4", "2"}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto foot = [&] { return Zelt::box(find("Groove(3) wall")->GetShape())->a.z; };
    EXPECT_NEAR(foot(), 12, 1e-4);
    constexpr int height = 1;
    EXPECT_EQ(set(block, height, "17"), 0);
    EXPECT_NEAR(foot(), 19, 1e-4);
}

// The copy is turned by a quarter and moved, so its dimensions must work in the turned directions:
// (15, 10) comes to (90, 215). The free hole shows the same for a place held by expressions.
TEST_F(Positioning, HoldsInAMovedAndTurnedCopy) {
    const Math::Transform place{{100, 200, 5}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}};
    const auto lies_there = [&](double x, double y) {
        const Math::Point3 there = place(Math::Point3{x, y, 0});
        return Lies(there.x, there.y);
    };
    MODL_feature *free = drill(70), *hole = drill();
    dimension(hole, RPO_horizontal, {find("Block side 4 / top")}, rim(hole), "15");
    dimension(hole, RPO_perpendicular, {find("Block side 1 / top")}, rim(hole), "10");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const std::vector<MODL_feature*> copies = copy({block, free, hole}, place);
    EXPECT_THAT(centre(copies[1]), lies_there(70, 30));
    EXPECT_THAT(centre(copies[2]), lies_there(15, 10));
    EXPECT_FALSE(copies[2]->GetExpression("x"));
    const std::vector<RPO_dimension*> dimensions = RPO_ask_dimensions(copies[2]);
    ASSERT_EQ(dimensions.size(), 2u);
    EXPECT_NEAR(*dimensions[0]->Measure(), 15, 1e-6);
    EXPECT_EQ(edit_value(dimensions[0], "25"), 0);
    EXPECT_THAT(centre(copies[2]), lies_there(25, 10));
    // The copy's dimension has an expression of its own, so the edit must leave the original where
    // it was.
    EXPECT_THAT(centre(hole), Lies(15, 10));
}

// The datum isn't copied, so the copy has nothing to measure x from. It gets the reached value, 10
// + 25 = 35, as a plain parameter, while y stays with the dimension whose target was copied along.
TEST_F(Positioning, ACopyStaysWhereItStandsWithoutItsTarget) {
    make("Datum Axis", {}, {{"x", 10}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    MODL_feature* hole = drill();
    dimension(hole, RPO_horizontal, {find("Datum Axis axis")}, rim(hole), "25");
    dimension(hole, RPO_perpendicular, {find("Block side 1 / top")}, rim(hole), "12");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const MODL_feature* copied = copy({block, hole}, {}).back();
    EXPECT_THAT(centre(copied), Lies(35, 12));
    EXPECT_NEAR(copied->GetParameter("x").value(), 35, 1e-9);
    EXPECT_FALSE(copied->GetExpression("y"));  // its own dimension holds that
}

TEST_F(Positioning, HoldsInAFile) {
    MODL_feature* hole = drill();
    dimension(hole, RPO_horizontal, {find("Block side 4 / top")}, rim(hole), "15");
    ASSERT_EQ(UPDATE_do_update(), 0);
    save_and_open(&part);
    // Entry 0 is the block and entry 1 the hole. The pointers from before the file was opened are
    // no longer used.
    const auto* opened = FREC_ask_features_of_part(part)[1];
    const std::vector<RPO_dimension*> dimensions = RPO_ask_dimensions(opened);
    ASSERT_EQ(dimensions.size(), 1u);
    EXPECT_EQ(edit_value(dimensions[0], "35"), 0);
    EXPECT_THAT(centre(dimensions[0]->GetPositioned()), Lies(35, 30));
}

// One asks for x 15, the other for 100 - 15 = 85. The solution is asked for without an update, and
// its error names the later dimension by its expression, d2.
TEST_F(Positioning, WhatCantHoldTogetherIsNamed) {
    MODL_feature* hole = drill();
    dimension(hole, RPO_horizontal, {find("Block side 4 / top")}, rim(hole), "15");
    dimension(hole, RPO_horizontal, {find("Block side 2 / top")}, rim(hole), "15");
    const Zelt::Result<RPO_solution_s> solution = RPO_ask_solution(hole);
    EXPECT_EQ(solution.error.text, "Horizontal d2 can't be reached together with the other dimensions.");
}

// A link may be given other geometry to follow.
TEST_F(Positioning, WhatIsNoCircleOrNoLineAnyMoreHoldsNothing) {
    const Zelt::Shape circle = *Zelt::ellipse({{40, 20, 10}}, 9, 5), line = *Zelt::line({0, 5, 10}, {90, 5, 10}),
                      upright = *Zelt::line({50, 5, 10}, {50, 5, 40});
    struct Case {
        double x;
        RPO_method_e method;
        RPO_spot_e spot;
        Zelt::Shape before, after;
        const char* reason;
    };
    for (const Case& one :
         {Case{30, RPO_point_onto_point, RPO_centre, circle, line, "It is centred on what isn't round any more."},
          Case{60, RPO_perpendicular, RPO_end, line, circle, "It is measured from what is no line any more."},
          Case{80, RPO_perpendicular, RPO_end, line, upright, ""}}) {
        RM_entity* target = RM_create_entity(part, one.before);
        MODL_feature* hole = drill(one.x);
        ASSERT_TRUE(dimension(hole, one.method, {target, one.spot}, rim(hole), "0"));
        EXPECT_EQ(RPO_ask_solution(hole).error.text, "");
        target->SetShape(one.after);
        EXPECT_EQ(RPO_ask_solution(hole).error.text, one.reason);
        // The old shape is put back because drill() in the next pass updates the whole part and
        // expects that to succeed.
        target->SetShape(one.before);
    }
}

// When the only dimension goes, the place it gave is written back as the parameter x, so the hole
// stays at 15 and doesn't jump to the 30 it was drilled at.
TEST_F(Positioning, TheLastDimensionLeavesItsPlaceBehind) {
    MODL_feature* hole = drill();
    EXPECT_TRUE(hole->GetExpression("x"));
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Dimension");
    auto* left = dimension(hole, RPO_horizontal, {find("Block side 4 / top")}, rim(hole), "15");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_FALSE(hole->GetExpression("x"));
    OM_delete_object(left);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(centre(hole), Lies(15, 30));
    EXPECT_NEAR(hole->GetParameter("x").value(), 15, 1e-9);
    // The mark was set before the dimension was made, so this takes back both its creation and its
    // deletion, and x is 30 again.
    UNDO_QD_undo_to_mark(mark);
    EXPECT_THAT(centre(hole), Lies(30, 30));
}

}  // namespace
