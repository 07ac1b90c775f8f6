// The dialog "Vector": every method, editing, and what is left behind.
#include <filesystem>

#include "modelaid/picking_facts.h"
#include "modelstore/part_file.h"
#include "numerix/wcs.h"
#include "occtree/occ.h"
#include "scriptrec/direction.h"
#include "scriptrec/offset.h"
#include "scriptrec/point.h"
#include "scriptrec/scalar.h"
#include "shapeops/ip.h"
#include "spacework/csystem.h"
#include "spacework/point_methods.h"
#include "tests/vector/shapes.h"
#include "undoledger/undo.h"
#include "viewkit/dss_prim.h"
#include "viewkit/dss_view.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel_scope.h"

using namespace testing;
using namespace QDS;
using Math::Point3, Math::Vector3;

namespace {

// The helpers make and edit drive the dialog through its menu commands and add the closing "press
// OK" themselves, so the steps given to them must leave the dialog open. A test that ends in
// Cancel, or that passes through a second dialog, writes its own UI_script or calls construct
// instead.
class VectorDialog : public Shapes {
protected:
    // Takes the steps by value, so adding to them leaves the caller's list as it was. The result
    // isn't handed back by the command; it is read from the part afterwards as the newest entity,
    // and comes back as NULL_TAG when that entity is not a direction.
    static tag_t make(Steps steps) {
        steps.push_back("press OK");
        // The answers stand ready before the command is given, because the statement after the
        // command already reads what the dialog made.
        const UI_script user{{"Vector", steps}};
        UI_do("menu Vector");
        const tag_t last = RM_ask_entities_of_part(CONTEXT_ask_work_part()).back()->tag();
        return DIRR_is_dirr(last) ? last : NULL_TAG;
    }
    // Edits in place: the caller goes on using the same tag and checks that it now has the new
    // value.
    static void edit(tag_t vector, Steps steps) {
        steps.push_back("press OK");
        const UI_script user{{"Vector", steps}};
        // The edit command takes its object from the selection, so the vector has to be selected
        // before the command runs.
        PSCM_tag_selected(vector);
        UI_do("menu Edit Vector");
    }
    // Puts a coordinate system named "frame" at 1,2,3. The assertion inside leaves just this
    // function when it fails, not the test that called it. A second call gives the same name
    // again, so a test with two systems renames the first one in between.
    static void add_csys() {
        tag_t csys;
        ASSERT_EQ(SO_create_fixed(CONTEXT_ask_work_part(), CSYSTEM_value_s{{1, 2, 3}, quarter_turn}, &csys), 0);
        SO_set_internal(csys, false);
        TAG_ask<RM_entity>(csys)->SetName("frame");
    }
    // The rows are the axes: X points along 0,1,0, Y along -1,0,0 and Z stays 0,0,1. A direction
    // given in these axes as 0,1,0 is therefore -1,0,0 in absolute ones.
    static constexpr Math::Matrix3 quarter_turn{{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}};
};

// ---- Every method ----
struct Way {
    // Becomes the suffix of the test's name, so it must be unique and made of letters and digits.
    const char* name;
    Shapes::Steps steps;
    // The origin comes first, then the vector, which needn't have unit length: 0,3,4 stands for
    // 0,0.6,0.8.
    DIRR_value_s made;
    // The type that the dialog must show on editing. It may differ from the one used for making: a
    // vector made at an angle to XC keeps no angle and comes back as "Fixed".
    const char* reopens_as;
    // Null where nothing is to be followed; the test then skips that part and doesn't read the
    // next field.
    void (*change)() = nullptr;  // of a parent
    DIRR_value_s followed{};
};

// The new line runs from 1,1,1 to 1,4,5, which is 0,3,4 with length 5. A vector towards the other
// end must turn into 0,-3,-4 and start at 1,4,5.
void tilt_rail() { Shapes::reshape("rail", Zelt::line({1, 1, 1}, {1, 4, 5})); }
// Keeps the centre and doubles the radius from 10 to 20, so a place held by arc length moves to
// another angle while one held by percentage keeps its angle.
void widen_ring() { Shapes::reshape("ring", Zelt::arc({{50, -35, 0}}, 20)); }
// A place on the cone's side moves with the height: from z 15 to z 5 for the picks used here, with
// the normal going from 0,3,1 to 0,1,1.
void flatten_cone() { Shapes::set("cone_height", "10"); }
// The sine and the cosine of 45 degrees.
const double half_root = std::numbers::sqrt2 / 2;
// A quarter of the old ring is 10 * pi / 2 = 5 pi long. On radius 20 that length covers 5 pi / 20
// = pi / 4, or 45 degrees, where the tangent is -1,1,0. It is defined ahead of the table because
// the table copies it while being initialized.
const Point3 on_wide_ring{50 + 20 * half_root, -35 + 20 * half_root, 0};  // the same length of arc as a former quarter

// Serves two tests: one makes, edits and follows each entry, the other cancels each one. Steps
// therefore contain neither "press OK" nor "press Cancel", and they must work on the untouched
// sample shapes.
const Way ways[] = {
    {"InferredFromLine",
     {"pick rail at 15,-25,0"},
     {{-10, -25, 0}, {1, 0, 0}},
     "Curve/Axis Vector",
     tilt_rail,
     {{1, 1, 1}, {0, 3, 4}}},
    {"InferredTowardsThePickedEnd",
     {"pick rail at -8,-25,0"},
     {{20, -25, 0}, {-1, 0, 0}},
     "Curve/Axis Vector",
     tilt_rail,
     {{1, 4, 5}, {0, -3, -4}}},
    {"InferredFromPoints",
     {"pick mark", "pick peak"},
     {{20, -35, 0}, {0, 3, 4}},
     "Two Points",
     [] {
         // With mark at 20,-35,0 the difference shrinks from 0,3,4 to 1,0,0, so both the direction
         // and its length change.
         Shapes::reshape("peak", Zelt::point({21, -35, 0}));
     },
     {{20, -35, 0}, {1, 0, 0}}},
    {"InferredFromPointsAfterAReversedPick",
     {"pick rail at -8,-25,0", "pick mark", "pick peak"},
     {{20, -35, 0}, {0, 3, 4}},
     "Two Points"},
    {"InferredFromAnotherPair",
     {"pick mark", "pick peak", "pick peak", "pick mark"},
     {{20, -32, 4}, {0, -3, -4}},
     "Two Points"},
    {"InferredFromTheLastPick",
     {"pick mark", "pick Sphere(3) side", "pick Cylinder(1) bottom"},
     {{0, 0, 0}, {0, 0, -1}},
     "Face/Plane Normal"},
    {"InferredAxisOfFace",
     {"pick Cylinder(1) side"},
     {{0, 0, 15}, {0, 0, -1}},
     "Face/Plane Normal",
     [] { Shapes::set("cylinder_height", "50"); },
     {{0, 0, 25}, {0, 0, -1}}},
    {"InferredOtherSolution",
     {"pick Cone(2) side at 40,10,15", "press Alternate Solution"},
     {{40, 10, 15}, {0, 3, 1}},
     "Face/Plane Normal",
     flatten_cone,
     {{40, 10, 5}, {0, 1, 1}}},
    {"InferredOnSphere",
     {"pick Sphere(3) side at 80,12,12"},
     {{80, 12, 12}, {0, 1, 0}},
     "Face/Plane Normal",
     [] { Shapes::set("sphere_diameter", "10"); },
     {{80, 5, 5}, {0, 1, 0}}},
    {"TwoPoints",
     {"set Type Two Points", "click 20,-25,0", "click 50,-35,0"},
     {{20, -25, 0}, {3, -1, 0}},
     "Two Points"},
    {"TwoSnaps",
     {"set Type Two Points", "click 20,-25,0", "click centre of ring"},
     {{20, -25, 0}, {3, -1, 0}},
     "Two Points"},
    {"TwoPointsAgainAndReversed",
     {"set Type Two Points", "click 1,2,0", "click 3,2,0", "click 20,-25,0", "click 50,-35,0",
      "press Reverse Direction"},
     {{50, -35, 0}, {-3, 1, 0}},
     "Two Points"},
    {"AtAngle", {"set Type At Angle to XC", "set Angle 30"}, {{}, {std::numbers::sqrt3, 1, 0}}, "Fixed"},
    {"AxisOfArc",
     {"set Type Curve/Axis Vector", "pick ring"},
     {{50, -35, 0}, {0, 0, 1}},
     "Curve/Axis Vector",
     [] {
         // The new arc has its X axis along 0,1,0 and its Y axis along 0,0,1, so its normal is
         // their cross product 1,0,0.
         Shapes::reshape("ring", Zelt::arc({{1, 2, 3}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}}, 5));
     },
     {{1, 2, 3}, {1, 0, 0}}},
    {"DatumAxis",
     {"set Type Curve/Axis Vector", "pick spindle", "press Reverse Direction"},
     {{}, {0, 0, -1}},
     "Curve/Axis Vector",
     [] {
         // The reversal is part of the vector and has to survive the change: the axis now points
         // along 0,1,0 and the vector along 0,-1,0.
         Shapes::reshape("spindle", Zelt::datum_axis({1, 0, 0}, {0, 1, 0}));
     },
     {{1, 0, 0}, {0, -1, 0}}},
    {"Tangent",
     {"set Type On Curve Vector", "pick ring at 50,-25,0"},
     {{50, -25, 0}, {-1, 0, 0}},
     "On Curve Vector",
     widen_ring,
     {on_wide_ring, {-1, 1, 0}}},
    {"NormalByPercentage",
     {"set Type On Curve Vector", "pick ring at 50,-25,0", "set Location % Arc Length",
      Shapes::shows("Curve Percentage: 25"), "set Curve Percentage 50", "set Orientation Normal"},
     {{40, -35, 0}, {1, 0, 0}},
     "On Curve Vector",
     widen_ring,
     {{30, -35, 0}, {1, 0, 0}}},
    {"Binormal",
     {"set Type On Curve Vector", "pick ring at 50,-25,0", "set Orientation Binormal"},
     {{50, -25, 0}, {0, 0, 1}},
     "On Curve Vector",
     widen_ring,
     {on_wide_ring, {0, 0, 1}}},
    {"FaceNormal",
     {"set Type Face/Plane Normal", "pick Cone(2) side at 40,-10,15"},
     {{40, -10, 15}, {0, -3, 1}},
     "Face/Plane Normal",
     flatten_cone,
     {{40, -10, 5}, {0, -1, 1}}},
    {"PlaneNormal",
     {"set Type Face/Plane Normal", "pick ground"},
     {{}, {0, 0, 1}},
     "Face/Plane Normal",
     [] {
         // Both the point and the normal of the plane change, so a vector that took over just one
         // of them is noticed.
         Shapes::reshape("ground", Zelt::datum_plane({0, 0, 2}, {1, 0, 0}));
     },
     {{0, 0, 2}, {1, 0, 0}}},
    {"XC", {"set Type XC-axis"}, {{}, {1, 0, 0}}, "Fixed"},
    {"YCReversed", {"set Type YC-axis", "press Reverse Direction"}, {{}, {0, -1, 0}}, "Fixed"},
    {"NegativeZC", {"set Type -ZC-axis"}, {{}, {0, 0, -1}}, "Fixed"},
    {"Components", {"set Type By Coefficients", "set K 0", "set I 3", "set J 4"}, {{}, {3, 4, 0}}, "Fixed"},
    {"Angles",
     {"set Type By Coefficients", "set Coordinates Spherical", "set Theta 90", "set Phi 45"},
     {{}, {0, 1, 1}},
     "Fixed"},
    {"Expression",
     {"set Type By Expression", "set Expression pull"},
     {{}, {30, 0, 40}},
     "By Expression",
     [] { Shapes::set("cylinder_height", "40"); },
     {{}, {1, 0, 1}}}};

// Each entry of the table becomes a test of its own with fresh shapes, so the changes made to
// parents can't affect the next entry.
class EveryMethod : public VectorDialog, public WithParamInterface<Way> {};
// The naming function passed below builds its text with this, which is how an entry's name gets
// into the test's name.
void PrintTo(const Way& way, std::ostream* out) { *out << way.name; }
INSTANTIATE_TEST_SUITE_P(Vector, EveryMethod, ValuesIn(ways), PrintToStringParamName());

// Follows one vector through its whole life: made, reopened without a change, reversed twice,
// carried along by its parent and deleted. The object counts taken along the way show whether a
// step has left helpers behind.
TEST_P(EveryMethod, GivesADirectionThatFollowsAndOpensAgain) {
    const Way& way = GetParam();
    // Made for each entry, though one of them uses it, and before the first count, so that it
    // doesn't pass for a leftover. With cylinder_height at 30 it is 30,0,40; at 40 it has the
    // direction 1,0,1.
    ASSERT_TRUE(EXP_create(part, "pull", "Vector(cylinder_height, 0, 40)", EXP_generic::Vector));
    const int before = count_objects();
    const tag_t vector = make(way.steps);
    // Stops here on failure, since everything after it needs a vector to work on.
    ASSERT_THAT(vector, PointsAlong(way.made.vector, way.made.origin));
    // The preview drawn while the dialog was open must be gone once it closes.
    EXPECT_THAT(DSS_ask_picture(), IsEmpty());
    // Includes whatever helper objects the vector stands on, so this number may exceed the first
    // one by more than one.
    const int with_vector = count_objects();

    // An OK that changes nothing must not modify the part, which the unchanged revision proves.
    const auto revision = TAG_ask<PART_part>(part)->GetRevision();
    edit(vector, {shows(std::string("[") + way.reopens_as + "]")});
    EXPECT_EQ(TAG_ask<PART_part>(part)->GetRevision(), revision);
    edit(vector, {"press Reverse Direction"});  // which makes it anew from what was loaded
    // Compares directions alone, because the origin may rightly move: two points taken in reverse
    // start at the second one. The product of two unit vectors is -1 just when they are opposite.
    EXPECT_NEAR(VEC3_dot(DIRR_ask_direction(vector), DIRR_unitized(way.made.vector)), -1, 1e-9);
    edit(vector, {"press Reverse Direction"});
    EXPECT_THAT(vector, PointsAlong(way.made.vector, way.made.origin));
    // Each reversal replaces the construction behind the vector; an equal count shows that the
    // replaced one was removed.
    EXPECT_EQ(count_objects(), with_vector);

    if (way.change) {
        way.change();
        EXPECT_THAT(vector, PointsAlong(way.followed.vector, way.followed.origin));
    }
    OM_delete_object(TAG_ask_pointer_of_tag(vector));  // with all that it stands on, and nothing else is there
    EXPECT_EQ(count_objects(), before);
}

// Walks through the same table with Cancel as the last step. The part is shared by all entries, so
// the count is compared with one value taken at the start.
TEST_F(VectorDialog, CancelLeavesNothingAfterAnyMethod) {
    // The entry that uses an expression needs "pull" to exist; its value doesn't matter for a
    // vector that is cancelled.
    ASSERT_TRUE(EXP_create(part, "pull", "Vector(0, 0, 1)", EXP_generic::Vector));
    const int before = count_objects();
    for (const Way& way : ways) {
        Steps steps = way.steps;
        steps.push_back("press Cancel");
        // Uses construct rather than make, since it reports the response and returns the tag
        // directly instead of looking for the newest entity.
        EXPECT_EQ(construct(steps), NULL_TAG) << way.name;
        EXPECT_EQ(response, MT_CANCEL);
        EXPECT_EQ(count_objects(), before) << way.name;
        // A selection left pushed by one entry would receive the picks of the next.
        EXPECT_FALSE(SEL_is_any_pushed());
        EXPECT_THAT(DSS_ask_picture(), IsEmpty());
    }
}

// The three points are symmetrical about x = 10, so half of the length lies exactly at 10,5,0,
// where the tangent is level. The pick near the far end shows that the percentage decides the
// place, not the pick.
TEST_F(VectorDialog, ASplineGivesItsTangent) {
    reshape("wave", Zelt::spline({{0, 0, 0}, {10, 5, 0}, {20, 0, 0}}));
    const tag_t vector = make({"pick wave at 19,0,0", "set Location % Arc Length", "set Curve Percentage 50"});
    EXPECT_THAT(vector, PointsAlong({1, 0, 0}, {10, 5, 0}));
}

// A quarter of the ring is 50,-25,0, where the normal points to the centre at 50,-35,0.
TEST_F(VectorDialog, ThePlaceOnACurveStaysUntilAPointIsGiven) {
    const tag_t vector = make({"set Type On Curve Vector", "pick ring", "set Location % Arc Length",
                               "set Curve Percentage 25", "set Orientation Normal"});
    // Through Point is chosen here, yet no point is given. The two reversals force the vector to
    // be made anew, which must then happen at the old place.
    edit(vector, {"set Location Through Point", "press Reverse Direction", "press Reverse Direction"});
    EXPECT_THAT(vector, PointsAlong({0, -1, 0}, {50, -25, 0}));

    // The nearest place on the ring to 20,-35,0 is 40,-35,0, half way round. Switching back to a
    // percentage must show that place as 50 instead of the former 25.
    const UI_script user{{"Vector", {"set Location Through Point", "press Point Constructor"}},
                         {"Point", {"set X 20", "set Y -35", "set Z 0", "press OK"}},
                         {"Vector", {"set Location % Arc Length", shows("Curve Percentage: 50"), "press OK"}}};
    PSCM_tag_selected(vector);
    UI_do("menu Edit Vector");
    EXPECT_THAT(vector, PointsAlong({1, 0, 0}, {40, -35, 0}));
}

// The point needn't lie on the geometry; the nearest place on the curve or the face counts, and it
// moves when the point does.
TEST_F(VectorDialog, APointTellsWhereOnTheCurveOrTheFace) {
    // The point's own dialog opens in the middle, so the vector's dialog appears twice in the
    // script, before and after it.
    const auto through = [&](Steps steps) {
        steps.push_back("press Point Constructor");
        const UI_script user{{"Vector", steps},
                             {"Point", {"set Type Existing Point", "pick mark", "press OK"}},
                             {"Vector", {"press OK"}}};
        const tag_t vector = UI_DIRR_construct(&options, &response);
        SO_set_internal(vector, false);
        return vector;
    };
    // Both vectors stand on mark at 20,-35,0 before it is moved. The ring's nearest place is
    // 40,-35,0, and its tangent there, going counterclockwise, is 0,-1,0.
    const tag_t tangent = through({"set Type On Curve Vector", "pick ring at 50,-25,0", "set Location Through Point"});
    const tag_t normal = through({"pick Sphere(3) side at 80,12,12"});
    EXPECT_THAT(tangent, PointsAlong({0, -1, 0}, {40, -35, 0}));
    // The nearest place is now 50,-45,0 with the tangent 1,0,0, which the reversal in the
    // following edit turns into -1,0,0.
    reshape("mark", Zelt::point({50, -60, 12}));
    edit(tangent, {shows("[Through Point]"), "press Reverse Direction"});
    EXPECT_THAT(tangent, PointsAlong({-1, 0, 0}, {50, -45, 0}));
    // Straight beside the sphere's middle at height 12, so the nearest place is 80,-12,12 and the
    // normal there points away from the sphere.
    reshape("mark", Zelt::point({80, -60, 12}));
    EXPECT_THAT(normal, PointsAlong({0, -1, 0}, {80, -12, 12}));
}

// ---- Spaces ----
TEST_F(VectorDialog, NumbersAreInWorkCoordinates) {
    // The work system is both moved and turned, so that confusing it with absolute coordinates
    // shows in the origin as well as in the direction.
    wcs = {{5, 6, 7}, quarter_turn};
    EXPECT_THAT(make({"set Type XC-axis"}), PointsAlong({0, 1, 0}, wcs.origin));
    // 45 degrees lie half way between the work axes 0,1,0 and -1,0,0, which gives -1,1,0.
    EXPECT_THAT(make({"set Type At Angle to XC", "set Angle 45"}), PointsAlong({-1, 1, 0}, wcs.origin));
    // K starts at 1 and is left alone, so the numbers are 0,1,1: the work Y axis plus Z, hence
    // -1,0,1.
    EXPECT_THAT(make({"set Type By Coefficients", "set J 1"}), PointsAlong({-1, 0, 1}, wcs.origin));
    // The third row of the view is 1,0,0; that is the view's direction, here reversed. It owes
    // nothing to the work system except the origin.
    ASSERT_TRUE(DSS_VIEW_change(DSS_VIEW_ask_work_view(), {{{0, 1, 0}, {0, 0, 1}, {1, 0, 0}}}));
    EXPECT_THAT(make({"set Type View Direction", "press Reverse Direction"}), PointsAlong({-1, 0, 0}, wcs.origin));

    // The rail runs along 1,0,0, which is -1 times the work Y axis, so it is shown and returned as
    // 0,-1,0. The returned origin stays absolute.
    construct({"pick rail at 15,-25,0", shows("Direction: 0, -1, 0"), "press OK"});
    EXPECT_EQ(options.values, (Vector3{0, -1, 0}));
    EXPECT_THAT(options.origin, IsAt(-10, -25, 0));
    EXPECT_EQ(options.first_object, find("rail"));
}

TEST_F(VectorDialog, ACoordinateSystemGivesTheAxisThatIsPointedAt) {
    add_csys();
    // The work axes agree neither with the absolute ones nor with the frame's, so an axis letter
    // read in the wrong system gives another direction.
    wcs.axes = {{0, 0, 1}, {1, 0, 0}, {0, 1, 0}};
    EXPECT_THAT(make({"pick frame", "set Axis Z", "press Reverse Direction"}), PointsAlong({0, 0, -1}, {1, 2, 3}));
    // The position lies on the frame's Y axis. The first hover lights that axis, the second must
    // not add another handle, and the pick without a position takes the lit axis.
    EXPECT_THAT(make({"hover frame at -5,2,3", "hover frame at -7,2,3",
                      [] { EXPECT_EQ(DISP_OBJ_ask_handles().size(), 1u); }, "pick frame"}),
                PointsAlong({-1, 0, 0}, {1, 2, 3}));
    EXPECT_THAT(DISP_OBJ_ask_handles(), IsEmpty());

    EXPECT_THAT(make({"pick frame at -5,2,3"}), PointsAlong({-1, 0, 0}, {1, 2, 3}));
    // After the pick the axis is settled. The hover lies on X, but the reversal still acts on Y
    // and gives 1,0,0.
    EXPECT_THAT(make({"pick frame at -5,2,3", "hover frame at 1,9,3", "press Reverse Direction"}),
                PointsAlong({1, 0, 0}, {1, 2, 3}));
    // Seen along Z, the point 1,2,9 coincides with the origin 1,2,3, so the view is turned before
    // Z can be pointed at.
    EXPECT_THAT(make({"view isometric", "pick frame at 1,2,9"}), PointsAlong({0, 0, 1}, {1, 2, 3}));
}

TEST_F(VectorDialog, TheLitAxisIsThatOfTheSystemUnderThePointer) {
    add_csys();
    // The new name has to be given before the second add_csys, which names its own system "frame"
    // too.
    TAG_ask<RM_entity>(find("frame"))->SetName("first");
    TAG_ask<CSYSTEM>(find("first"))->SetValue({{60, 2, 3}, quarter_turn});
    add_csys();
    // Returns a step that runs later, inside the dialog. The origin is captured by copy, as the
    // parameter is gone by then.
    const auto is_lit_at = [](Point3 origin) {
        return [=] {
            ASSERT_EQ(DISP_OBJ_ask_objects().size(), 1u);
            EXPECT_THAT(DISP_OBJ_ask_object(DISP_OBJ_ask_objects()[0]).place->origin,
                        IsAt(origin.x, origin.y, origin.z));
        };
    };
    // The pointer goes from one system to the other without a pick. The single lit object must
    // then stand at 1,2,3 and no longer at 60,2,3.
    make({"hover first at 50,2,3", is_lit_at({60, 2, 3}), "hover frame at -5,2,3", "hover frame at -6,2,3",
          is_lit_at({1, 2, 3}), "pick frame"});
}

TEST_F(VectorDialog, APointIsOnlyTakenFromWhatHasOneOrFromItsConstructor) {
    // The step catches the refusal itself, so the script goes on to its next line. The text is
    // captured by value because the step outlives the call.
    const auto refused = [](const char* line) { return [line] { EXPECT_THROW(UI_do(line), UI_refused) << line; }; };
    // The same two picks are refused for the first point and again for the second. The constructor
    // then supplies 20,-35,9, straight above mark, which gives 0,0,1.
    const UI_script user{{"Vector",
                          {"set Type Two Points", refused("pick Cone(2)"), refused("pick cone_height"), "pick mark",
                           refused("pick Cone(2)"), refused("pick cone_height"), "snap constructor"}},
                         {"Point", {"set X 20", "set Y -35", "set Z 9", "press OK"}},
                         {"Vector", {"press OK"}}};
    UI_do("menu Vector");
    EXPECT_THAT(RM_ask_entities_of_part(CONTEXT_ask_work_part()).back()->tag(), PointsAlong({0, 0, 1}, {20, -35, 0}));
}

TEST_F(VectorDialog, AfterTheConstructorAPointMayComeFromAnythingAndAnOffsetCountsOnce) {
    const Steps begin{"set Type Two Points", "snap constructor"};
    const auto ask_last = [] { return RM_ask_entities_of_part(CONTEXT_ask_work_part()).back()->tag(); };
    {
        // The first point is 10 + 5 = 15 in X. The constructor reopens with X still 10, so the
        // second point is 10,5,0 and the difference -5,5,0. Had the offset been added to X for
        // good, the second point would be 15,5,0 and the vector 0,1,0. The block ends this script
        // before the next one begins.
        const UI_script user{{"Vector", begin},
                             {"Point", {"set X 10", "set Offset Rectangular", "set Delta X 5", "press OK"}},
                             {"Vector", {"snap constructor"}},
                             {"Point", {"set Delta X 0", "set Delta Y 5", "press OK"}},
                             {"Vector", {"press OK"}}};
        UI_do("menu Vector");
    }
    EXPECT_THAT(ask_last(), PointsAlong({-1, 1, 0}, {15, 0, 0}));

    // A centre taken through the constructor must not narrow what the next pick accepts: mark is
    // an ordinary point and still goes. From 50,-35,0 to 20,-35,0 the direction is -1,0,0.
    const UI_script user{{"Vector", begin},
                         {"Point", {"set Type Arc/Ellipse/Sphere Center", "pick ring", "press OK"}},
                         {"Vector", {"pick mark", "press OK"}}};
    UI_do("menu Vector");
    EXPECT_THAT(ask_last(), PointsAlong({-1, 0, 0}, {50, -35, 0}));
}

// The crossing is at 0,-25,0, and from there to mark at 20,-35,0 it is 20,-10,0. With the tie at x
// = 10 the crossing moves to 10,-25,0 and the difference becomes 10,-10,0.
TEST_F(VectorDialog, APointWhereCurvesCrossFollowsThem) {
    RM_create_entity(part, *Zelt::line({0, -35, 0}, {0, 0, 0}))->SetName("tie");
    const tag_t vector = make({"set Type Two Points", "click crossing of rail and tie", "pick mark"});
    EXPECT_THAT(vector, PointsAlong({2, -1, 0}, {0, -25, 0}));
    reshape("tie", Zelt::line({10, -35, 0}, {10, 0, 0}));
    EXPECT_THAT(vector, PointsAlong({1, -1, 0}, {10, -25, 0}));
}

// A change of type on editing must keep the tag, so that whatever uses the vector gets the new
// one.
TEST_F(VectorDialog, AFixedVectorBecomesTheNormalAtThePick) {
    const tag_t vector = make({"set Type By Coefficients"});
    edit(vector, {"set Type Face/Plane Normal", "pick Cone(2) side at 40,-10,15"});
    EXPECT_THAT(vector, PointsAlong({0, -3, 1}, {40, -10, 15}));
}

TEST_F(VectorDialog, AKeptVectorGivesItsDirectionAndIsFollowed) {
    const tag_t first = make({"pick rail at 15,-25,0"});
    // The pick goes by the name that the first vector has in the part, so the second one stands on
    // it and not on the rail directly.
    const std::string pick = "pick " + OM_ask_user_name(first);
    const tag_t second = make({pick.c_str(), "press Reverse Direction"});
    EXPECT_THAT(second, PointsAlong({-1, 0, 0}, {-10, -25, 0}));
    // Changes the rail alone. The second vector has to follow through the first and stay reversed.
    tilt_rail();
    EXPECT_THAT(second, PointsAlong({0, -3, -4}, {1, 1, 1}));
}

class VectorInAssembly : public VectorDialog {
protected:
    // The shapes stand on their side at 100,0,0; the spacer, in inches, at 0,0,50.
    VectorInAssembly() {
        // The members have their values before this body runs, so both parts exist when they are
        // added. Fatal assertions can't be used in a constructor, hence the EXPECT form.
        EXPECT_EQ(OCC_add_instance(stand, part, {{100, 0, 0}, on_side}, "", &shapes), 0);
        EXPECT_EQ(OCC_add_instance(stand, spacer, {{0, 0, 50}}), 0);
        // Straight above where mark ends up in the assembly: 20,-35,0 becomes 120,0,-35, so the
        // direction between the two is 0,0,-1.
        RM_create_entity(stand, *Zelt::point({120, 0, 0}))->SetName("own");
        EXPECT_EQ(UPDATE_do_update(), 0);
        CONTEXT_set_root_part(stand);
    }
    // The rows are the component's axes in the assembly. With the offset of 100, a point x,y,z of
    // the part lands at 100 + x, -z, y.
    static constexpr Math::Matrix3 on_side{{1, 0, 0}, {0, 0, 1}, {0, -1, 0}};
    const tag_t stand = create_empty_sample("stand", PART_metric), spacer = create_inch_part();
    tag_t shapes = NULL_TAG;
};

TEST_F(VectorInAssembly, DirectionsFollowAComponentAndItsPart) {
    // The pick at 140,-15,10 is 40,10,15 in the part, where the normal is 0,3,1; turned into the
    // assembly that is 0,-1,3.
    const tag_t on_cone = make({"set Type Face/Plane Normal", "pick SHAPES: Cone(2) side at 140,-15,10"});
    const tag_t in_inches = make({"pick SPACER: Cylinder(1) side"});
    const tag_t between = make({"pick own", "pick SHAPES: mark"});
    const tag_t of_two_points = make({"set Type Two Points", "pick own", "pick SHAPES: mark"});

    EXPECT_THAT(on_cone, PointsAlong({0, -1, 3}, {140, -15, 10}));
    // The middle of the axis lies 6.35 above the component's origin at 50, which is a quarter of
    // an inch and so half of a height of 0.5.
    EXPECT_THAT(in_inches, PointsAlong({0, 0, -1}, {0, 0, 56.35}));
    EXPECT_THAT(between, PointsAlong({0, 0, -1}, {120, 0, 0}));

    edit(on_cone, {shows("From SHAPES: Cone(2) side"), "press Reverse Direction"});
    // From here on both the place of the component and its part change. The pick becomes 40,10,5
    // in the part and so 140,35 - 5,10 in the assembly, with the reversed normal 0,1,-1. With a
    // height of 1 inch the other axis has its middle at 50 + 12.7.
    OCC_set_place(shapes, {{100, 35, 0}, on_side});
    set("cone_height", "10", part);
    set("height", "1", spacer);
    EXPECT_THAT(on_cone, PointsAlong({0, 1, -1}, {140, 30, 10}));
    EXPECT_THAT(in_inches, PointsAlong({0, 0, -1}, {0, 0, 62.7}));
    // Mark is now at 120,35,-35, so 0,35,-35 lies between it and the assembly's own point,
    // whichever of the two methods made the vector.
    for (const tag_t vector : {between, of_two_points}) EXPECT_THAT(vector, PointsAlong({0, 1, -1}, {120, 0, 0}));
}

TEST_F(VectorInAssembly, ALengthOnAComponentsCurveIsInTheWorkPartsUnit) {
    // The edge has a radius of 9.525 mm, so this length is half of its way round and ends at x =
    // -9.525. Read in the component's inches it would be 25.4 times as long.
    EXPECT_THAT(make({"set Type On Curve Vector", "pick SPACER: Cylinder(1) side / top", "set Location Arc Length",
                      "set Curve Length 9.525*pi()"}),
                PointsAlong({0, -1, 0}, {-9.525, 0, 62.7}));
}

TEST_F(VectorInAssembly, AWorkComponentGetsDirectionsInItsOwnSpace) {
    SEL_set_associative_interpart_toggle(false);
    CONTEXT_set_work_part(part);
    // The assembly's origin is -100,0,0 in this part and its Z axis is the part's Y axis.
    EXPECT_THAT(make({"set Type ZC-axis"}), PointsAlong({0, 1, 0}, {-100, 0, 0}));
    // Two spaces in one step: the dialog shows the direction as the assembly sees it, 0,1,0, while
    // the vector is kept in the part's own space as 0,0,-1.
    EXPECT_THAT(make({"pick Cylinder(1) side", shows("Direction: 0, 1, 0")}), PointsAlong({0, 0, -1}, {0, 0, 15}));
    EXPECT_THAT(make({"pick SPACER: Cylinder(1) side"}), PointsAlong({0, -1, 0}, {-100, 56.35, 0}));
    CONTEXT_set_work_part(spacer);
    // The axis has its middle at 100,-15,0 in the assembly. Less the spacer's offset of 50 in Z
    // and divided by 25.4, that is its place in the inch part.
    EXPECT_THAT(make({"pick SHAPES: Cylinder(1) side"}), PointsAlong({0, 1, 0}, {100 / 25.4, -15 / 25.4, -50 / 25.4}));
}

// The pick is named as an occurrence in the assembly, yet the face belongs to the work part
// itself. The vector must stay associative when made and again after an edit without a change.
TEST_F(VectorInAssembly, AnInchComponentsOwnObjectsAreFollowedInAMetricAssembly) {
    CONTEXT_set_work_part(spacer);
    const tag_t vector = make({"pick SPACER: Cylinder(1) side"});
    EXPECT_TRUE(SO_is_so(vector));
    edit(vector, {shows("[Face/Plane Normal]"), shows("Cylinder(1) side")});
    EXPECT_TRUE(SO_is_so(vector));
}

TEST_F(VectorInAssembly, TwoPointsOfANeighbourAreLinkedLikeOtherPicks) {
    CONTEXT_set_work_part(part);
    // The neighbour's edge brings up the question about copying, which is answered with OK. The
    // second point is free and adds no link, so one link is expected.
    const UI_script user{{"Vector", {"set Type Two Points", "click centre of SPACER: Cylinder(1) side / top"}},
                         {"Interpart Copy ", {"press OK"}},
                         {"Vector", {"click 0,0,0", "press OK"}}};
    UI_do("menu Vector");
    EXPECT_EQ(IP_ask_links_of_part(part).size(), 1);
}

TEST_F(VectorInAssembly, ANeighboursPointObjectIsFollowedByItsLink) {
    CONTEXT_set_work_part(spacer);
    // After the link is made, the dialog names the linked point as its source and no longer the
    // object in the neighbour.
    const UI_script user{{"Vector", {"set Type Two Points", "pick SHAPES: mark"}},
                         {"Interpart Copy ", {"press OK"}},
                         {"Vector", {"click 0,0,0", shows("From Linked Point(3) point 1"), "press OK"}}};
    UI_do("menu Vector");
    EXPECT_EQ(IP_ask_links_of_part(spacer).size(), 1);
}

TEST_F(VectorInAssembly, WhatIsNotAssociativeIsFixed) {
    // The defaults are filled in first; the two settings after them would otherwise be
    // overwritten.
    UI_DIRR_init_options(&options);
    options.use_component_part = false;
    options.associativity = UI_DIRR_NON_ASSOCIATIVE;
    const tag_t vector = construct({"pick SHAPES: Cylinder(1) side", "press OK"});
    EXPECT_THAT(vector, PointsAlong({0, 1, 0}, {100, -15, 0}));
    EXPECT_FALSE(SO_is_so(vector));
}

// All three modes must give the same direction. They differ in whether the point under it is an
// extracted one, which is so in each mode but the first.
TEST_F(VectorInAssembly, ThePointOfAPickMayStandOnThePrototype) {
    UI_DIRR_init_options(&options);
    options.use_component_part = false;
    for (const int mode : {UI_DIRR_INTERPART_NONE, UI_DIRR_INTERPART_NON_ASSOCIATIVE,
                           UI_DIRR_INTERPART_ASSOCIATIVE_AND_NON_ASSOCIATIVE}) {
        options.allowAssociativeInterpart = mode;
        const tag_t vector =
            construct({"set Type Face/Plane Normal", "pick SHAPES: Cone(2) side at 140,-15,10", "press OK"});
        ASSERT_THAT(vector, PointsAlong({0, -1, 3}, {140, -15, 10})) << mode;
        EXPECT_EQ(POINT_is_extracted_point(SO_ask_parms<DIRR_nor_to_surf_pt_parms>(vector)->point),
                  mode != UI_DIRR_INTERPART_NONE);
    }
}

TEST_F(VectorInAssembly, AComponentThatTheScopeDoesNotReachIsNotFollowed) {
    // Works on a bare frame, without a dialog, so that the scope can be narrowed between two calls
    // with the same occurrence.
    UI_DIRR_frame_s* frame = nullptr;
    UI_DIRR_init_inferred_selection(nullptr, &frame);
    UI_DIRR_activate_selection(nullptr, frame, nullptr, nullptr);
    UI_do("pick SHAPES: spindle");
    EXPECT_TRUE(SO_is_so(frame->vector));
    frame->selection->scope = SEL_SCOPE_WORK_PART;
    // The same axis is handed over once more. Its direction is still found, 0,0,1 turned to
    // 0,-1,0, but this time it is kept as a fixed one.
    UI_DIRR__create_datum_axis_external(frame, frame->occ_constraint_tag[0]);
    EXPECT_THAT(frame->vector, PointsAlong({0, -1, 0}, {100, 0, 0}));
    EXPECT_FALSE(SO_is_so(frame->vector));
    // The vector is read through the frame, so the checks come before this.
    UI_DIRR_free(frame);
}

TEST_F(VectorInAssembly, InAShadowViewTheOccurrenceCounts) {
    const Steps steps{"pick SHAPES: Cylinder(1) side"};
    // In an ordinary view the vector is an extract of what was made in the component.
    EXPECT_TRUE(SO_ask_parms<DIRR_extract_parms>(make(steps)));
    PICKING_facts().shadow_views.insert(DSS_VIEW_ask_work_view());
    const tag_t vector = make(steps);
    ASSERT_THAT(vector, PointsAlong({0, 1, 0}, {100, -15, 0}));
    // In the shadow view the vector stands directly on the face, and that face must be the
    // occurrence, not its prototype.
    const auto parms = SO_ask_parms<DIRR_axis_of_surface_parms>(vector);
    EXPECT_TRUE(parms && OCC_is_occurrence(parms->face));
}

// ---- What can't be ----
TEST_F(VectorDialog, AVectorCannotStandOnWhatStandsOnIt) {
    // Builds a chain: the offset uses the vector and the point "ahead" uses the offset. If the
    // vector took that point as a parent, it would depend on itself.
    const tag_t vector = make({"pick rail at 15,-25,0"});
    tag_t way, offset, ahead;
    ASSERT_EQ(OrvaneOpen::ScalarCollection.CreateScalarFromValue(part, 5, SCALAR_no_dimension, SO_after_modeling, &way),
              0);
    ASSERT_EQ(OrvaneOpen::OffsetCollection.CreateDirectionDistanceOffset(part, vector, way, SO_after_modeling, &offset),
              0);
    ASSERT_EQ(OrvaneOpen::PointCollection.CreatePointFromOffset(part, offset, find("mark"), SO_after_modeling, &ahead),
              0);
    SO_set_internal(ahead, false);
    TAG_ask<RM_entity>(ahead)->SetName("ahead");
    // Peak is picked first, so that the refused point would be the second one and complete a
    // vector. The step catches the refusal and the dialog is cancelled, after which the old
    // direction must still stand.
    const UI_script user{{"Vector",
                          {"set Type Inferred Vector", "pick peak",
                           [] { EXPECT_THROW(UI_do("pick ahead"), UI_refused); }, "press Cancel"}}};
    PSCM_tag_selected(vector);
    UI_do("menu Edit Vector");
    EXPECT_THAT(vector, PointsAlong({1, 0, 0}, {-10, -25, 0}));
}

TEST_F(VectorDialog, DegenerateInputIsToldAndLeavesNothing) {
    RM_create_entity(part, *Zelt::point({20, -35, 0}))->SetName("twin");
    // Each entry's last step raises the message. The texts may be just a part of what is shown, as
    // where the reason after the colon is left out.
    const std::pair<Steps, const char*> cases[] = {
        {{"set Type Two Points", "click 1,2,0", "click 1,2,0"}, "Coincident points selected."},
        {{"pick mark", "pick twin"}, "Unable to create vector due to error: The given objects define no result."},
        {{"set Type By Coefficients", "set K 0", "press OK"}, "Vector of zero length entered."},
        {{"set Type On Curve Vector", "pick wave", "set Curve Length 1000"}, "Unable to create vector due to error:"},
        {{"set Type On Curve Vector", "pick rail", "set Curve Length 1000"}, "The curve doesn't reach that far."},
        {{"set Type By Expression", "set Expression cone_x"}, "no vector expression"},
        {{"pick rail", "set Type Two Points", "press OK"}, "There is no vector yet."}};
    const int before = count_objects();
    for (const auto& [steps, message] : cases) {
        // After the first message an OK must fail again with a message instead of closing the
        // dialog, and then Cancel gets out.
        const UI_script user{{"Vector", steps},
                             {"Message", {shows(message), "press OK"}},
                             {"Vector", {"press OK"}},
                             {"Message", {"press OK"}},
                             {"Vector", {"press Cancel"}}};
        EXPECT_EQ(UI_DIRR_construct(&options, &response), NULL_TAG);
        EXPECT_EQ(count_objects(), before) << message;
    }
}

// Deleting the rail leaves the vector in the part, marked as out of date, with its last value.
TEST_F(VectorDialog, ALostParentLeavesTheLastDirectionUntilAnotherIsPicked) {
    const tag_t vector = make({"pick rail at 15,-25,0"});
    UPDATE_log_entity_to_delete(find("rail"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_TRUE(SO_is_out_of_date(vector));
    // There is nothing left to reverse, so the button isn't offered; the OK that follows must
    // leave the old value alone.
    edit(vector, {[] { EXPECT_THAT(say("show"), Not(HasSubstr("Reverse Direction"))); }});
    EXPECT_THAT(vector, PointsAlong({1, 0, 0}, {-10, -25, 0}));
    edit(vector, {"pick spindle"});
    EXPECT_THAT(vector, PointsAlong({0, 0, 1}));
    EXPECT_FALSE(SO_is_out_of_date(vector));
    // One undo takes back the whole edit, including the new parent, so the vector is out of date
    // once more.
    EXPECT_EQ(UNDO_undo_latest(), "Edit Vector");
    EXPECT_TRUE(SO_is_out_of_date(vector));
}

// Each change makes the construction impossible without deleting a parent: peak moves onto mark,
// the expression becomes 10 - 10 = 0, and the rail shrinks from 30 to 20 while the place lies at
// 25.
TEST_F(VectorDialog, AVectorThatCannotFollowSaysWhy) {
    ASSERT_TRUE(EXP_create(part, "pull", "Vector(cylinder_height - 10, 0, 0)", EXP_generic::Vector));
    const struct {
        Steps steps;
        std::function<void()> change;
        const char* reason;
    } cases[] = {{{"pick mark", "pick peak"},
                  [] {
                      reshape("peak", Zelt::point({20, -35, 0}));
                  },
                  "Its two points coincide."},
                 {{"set Type By Expression", "set Expression pull"},
                  [] { set("cylinder_height", "10"); },
                  "Its expression has no length."},
                 {{"set Type On Curve Vector", "pick rail", "set Curve Length 25"},
                  [] {
                      reshape("rail", Zelt::line({-10, -25, 0}, {10, -25, 0}));
                  },
                  "The location does not lie on the geometry."}};
    for (const auto& [steps, change, reason] : cases) {
        const tag_t vector = make(steps);
        change();
        EXPECT_TRUE(SO_is_out_of_date(vector)) << reason;
        // The reason is read from the status area while the dialog is open, before the added OK
        // closes it.
        edit(vector,
             {[reason] { EXPECT_EQ(MT_ask_status_area(), std::string("The vector stays as it was. ") + reason); }});
    }
}

// ---- For callers ----
TEST_F(VectorDialog, AnAxisGoesThroughAPointOfItsObject) {
    // As an axis, the rail gives the end that it points towards: 20,-25,0 for a pick at x = 15,
    // where a plain vector starts at the other end, -10,-25,0.
    options.type = UI_DIRR_TYPE_AXIS;
    const std::pair<Steps, AXIS_value_s> cases[] = {
        {{"pick rail at 15,-25,0"}, {{20, -25, 0}, {1, 0, 0}}},
        {{"pick rail at -9,-25,0"}, {{-10, -25, 0}, {-1, 0, 0}}},
        {{"pick ring"}, {{50, -35, 0}, {0, 0, 1}}},
        {{"pick mark", "pick peak", "press Reverse Direction"}, {{20, -32, 4}, {0, -3, -4}}},
        {{"set Type On Curve Vector", "pick ring at 50,-25,0"}, {{50, -25, 0}, {-1, 0, 0}}},
        {{[] {
              // These three kinds give no axis, so none may be reported as picked. The step then
              // goes on with a type that needs no pick.
              EXPECT_THAT(say("pick ground") + say("pick spindle") + say("pick Cone(2) side"),
                          Not(HasSubstr("Picked")));
          },
          "set Type YC-axis"},
         {{}, {0, 1, 0}}}};
    // Taken by value, since the closing step is added to each entry's list.
    for (auto [steps, expected] : cases) {
        steps.push_back("press OK");
        const tag_t axis = construct(steps);
        EXPECT_TRUE(AXIS_is_axis(axis));
        EXPECT_THAT(axis, PointsAlong(expected.direction, expected.point));
    }
}

TEST_F(VectorDialog, EditingTellsWhetherItPointsElsewhere) {
    tag_t vector = construct({"pick rail at 15,-25,0", "press OK"});
    const tag_t original = vector;
    // The entries run in this order on one vector. XC-axis points the same way as the rail, so it
    // doesn't count as a change; the reversal does.
    const std::tuple<Steps, int, bool> cases[] = {{{"press OK"}, MT_OK, false},
                                                  {{"pick spindle", "press Cancel"}, MT_CANCEL, false},
                                                  {{"set Type XC-axis", "press OK"}, MT_OK, false},
                                                  {{"press Reverse Direction", "press OK"}, MT_OK, true}};
    for (const auto& [steps, answer, expected] : cases) {
        const UI_script user{{"Vector", steps}};
        // Starts as the opposite of what is expected, so a call that leaves it unset fails as
        // well.
        bool changed = !expected;
        EXPECT_EQ(UI_DIRR_edit_dialog(&options, &vector, &changed), answer);
        EXPECT_EQ(changed, expected);
    }
    EXPECT_EQ(vector, original);
    // The origin is still the rail's and not the 0,0,0 of a plain XC-axis, so the edit that
    // changed nothing left the construction in place.
    EXPECT_THAT(vector, PointsAlong({-1, 0, 0}, {-10, -25, 0}));
    // Without a place for the answer the call is refused as a cancel and raises one assertion,
    // which is collected here.
    EXPECT_EQ(UI_DIRR_edit_dialog(&options, &vector, nullptr), MT_CANCEL);
    EXPECT_THAT(take_assertions(), SizeIs(1));
}

TEST_F(VectorDialog, JournalAndScopeAreRestoredOnEveryPath) {
    // By default the journal stays empty; with keep_journalling the second run has to record how
    // the vector was made.
    construct({"pick rail", "press OK"});
    EXPECT_THAT(JAM_ask_journal(), IsEmpty());
    options.keep_journalling = true;
    construct({"pick rail", "press OK"});
    EXPECT_THAT(JAM_ask_journal(), Contains(HasSubstr("CreateAlongLine")));

    options.keep_journalling = false;
    // Takes the place of the dialog's command: it changes the scope and then fails. The exception
    // must reach the caller, with the recording resumed and the scope set back on the way.
    UIFW_register_command(UI_DIRR_command_name, [](const UIFW_start_s&) -> int {
        SEL_set_scope_and_list(SEL_SCOPE_WORK_PART, {SEL_SCOPE_WORK_PART});
        ERROR_raise(SO_degenerate);
    });
    EXPECT_THROW(UI_DIRR_construct(&options, &response), Error::Severe);
    EXPECT_FALSE(JAM_is_recording_paused());
    EXPECT_EQ(SEL_ask_dialog_scope(), SEL_SCOPE_ANY_PART);
}

TEST_F(VectorDialog, ASavedVectorStillFollows) {
    // The tag has no use after the part is closed, so the vector is remembered by its name and
    // looked up in the reopened part.
    const std::string name = OM_ask_user_name(make({"set Type Face/Plane Normal", "pick Cone(2) side at 40,10,15"}));
    const std::string file = std::filesystem::temp_directory_path() / "saved.prt";
    ASSERT_EQ(PART_save_as(part, file), 0);
    PART_close(part);
    CONTEXT_set_root_part(find_sample(file.c_str(), nullptr));
    // Acts on the part that was read from the file, so the vector has to bring its construction
    // along and not merely its last value.
    flatten_cone();
    EXPECT_THAT(find(name), PointsAlong({0, 1, 1}, {40, 10, 5}));
}

}  // namespace
