// What stands on a face goes with it, however its body turns and moves.
#include <array>
#include <cmath>
#include <map>

#include "featureops/datum.h"
#include "featureops/datum_axis.h"
#include "featureops/feature_types.h"
#include "featureops/history.h"
#include "featureops/missed.h"
#include "modelstore/duc.h"
#include "modelstore/update_failure.h"
#include "numerix/angles.h"
#include "scriptrec/xforms.h"
#include "tests/platform/carried.h"
#include "undoledger/undo.h"
#include "zelt/copies.h"

using namespace QDS;

namespace {

TEST_F(Carried, BossesOnAllFacesWithTheirGrooves) {
    std::vector<MODL_feature*> standing;
    for (const char* face : {"side 1", "side 2", "side 3", "side 4", "top", "bottom"}) {
        standing.push_back(add("Body " + std::string(face), middle("Body " + std::string(face)), "6", "8", true));
        const std::string boss = standing.back()->GetUserObjectName();
        const Math::Point3 end = middle(boss + " top"), start = middle("Body " + std::string(face));
        const auto made = MODL_create_groove({find(boss + " side"), start + 0.5 * (end - start), "2", "1"});
        ASSERT_TRUE(made);
        ASSERT_EQ(UPDATE_do_update(), 0);
        standing.push_back(*made);
    }
    expect_all_stay(standing);
}

TEST_F(Carried, SketchesAndHolesThatAreHeldByItsEdges) {
    std::vector<MODL_feature*> held;
    const char* lines[] = {"Base side 1", "Base side 2", "Body bottom / side 3", "Body bottom / side 4"};
    for (int i = 0; i < 4; ++i) {
        const std::string name = "Held " + std::to_string(i);
        held.push_back(make("Sketch", {}, {{"depth", 7}, {"width", 10}, {"x", 25 * i - 30}, {"y", -20}}, name.c_str()));
        ASSERT_EQ(UPDATE_do_update(), 0);
        const RPO_reference_s corner{find(name + " side 1"), RPO_end};
        hold(held.back(), RPO_angular, {find(lines[i])}, {find(name + " side 1")}, 10 * i + 5);
        hold(held.back(), RPO_perpendicular, {find(lines[i])}, corner, 12);
        hold(held.back(), RPO_perpendicular, {find(lines[(i + 1) % 4])}, corner, 9);
    }
    for (const std::string face : {"Body side 1", "Body side 2", "Body side 3"}) {
        held.push_back(add(face, middle(face), "4", "3", false));
        const RPO_reference_s rim{find(face + " / " + held.back()->GetUserObjectName() + " wall"), RPO_centre};
        hold(held.back(), RPO_perpendicular, {find("Body bottom / " + face.substr(5))}, rim, 6);
        const std::string next = face + " / side " + std::to_string(face.back() - '0' + 1);
        hold(held.back(), RPO_perpendicular, {find(next)}, rim, 11);
    }
    expect_all_stay(held);
}

TEST_F(Carried, ASketchOnADatumPlaneThere) {
    std::string reason;
    DATUM_offset_plane* datum = DATUM_offset_plane::Create(find("Body side 2"), "5", &reason);
    ASSERT_TRUE(datum) << reason;
    DATUM_offset_plane* second = DATUM_offset_plane::Create(find(datum->GetUserObjectName() + " plane"), "3", &reason);
    ASSERT_TRUE(second) << reason;
    auto* on_it = make("Sketch", {second}, {{"depth", 7}, {"width", 10}, {"x", 2}, {"y", 1}}, "On it");
    auto* block = make("Extrude", {on_it}, {{"height", 4}}, "Block");
    auto* held = make("Sketch", {datum}, {{"depth", 6}, {"width", 8}}, "Held");
    ASSERT_EQ(UPDATE_do_update(), 0);
    hold(held, RPO_parallel_at_distance, {find("Body bottom / side 2")}, {find("Held side 1")}, 2);
    hold(held, RPO_perpendicular, {find("Body side 1 / side 2")}, {find("Held side 4"), RPO_end}, 5);
    std::vector<Math::Transform> before{place_of(on_it), place_of(block), place_of(held)};
    for (const Pose& pose : poses) {
        put(pose);
        EXPECT_THAT(place_of(on_it), LiesLike(before[0])) << pose.turn;
        EXPECT_THAT(place_of(block), LiesLike(before[1])) << pose.turn;
        EXPECT_THAT(place_of(held), LiesLike(before[2])) << pose.turn;
    }
    edit(sketch, 1, "50");  // the other end stays, and yet: the same sizes give the same place, in whatever steps
    put({0, 5, -7, 20});
    EXPECT_THAT(place_of(on_it), LiesLike(before[0]));

    for (const bool is_out : {true, false}) {  // it turns while all that is out of the model, and somebody asks
        for (MODL_feature* feature : std::initializer_list<MODL_feature*>{body, datum, second, on_it, block, held})
            feature->SetSuppressed(is_out);
        EXPECT_EQ(set(sketch, 0, "90"), 0);
        (void)place_of(datum);
    }
    EXPECT_THAT(place_of(held), LiesLike(before[2]));
}

TEST_F(Carried, AStackWithADatumPlaneUnderEachOfItsBoards) {
    constexpr int boards = 11;
    std::string reason, below = "Body";
    std::vector<MODL_feature*> stack;
    for (int i = 0; i < boards; ++i) {
        auto* plane = DATUM_offset_plane::Create(find(below + " top"), "0", &reason);
        ASSERT_TRUE(plane) << reason;
        below = "Board " + std::to_string(i);
        auto* outline = make("Sketch", {plane}, {{"depth", 7}, {"width", 10}, {"x", 0}, {"y", 0}});
        stack.push_back(make("Extrude", {outline}, {{"height", 2}}, below.c_str()));
        ASSERT_EQ(UPDATE_do_update(), 0);
    }
    const double before = middle(below + " top").z;
    for (const MODL_feature* board : stack) edit(board, 0, "3");
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(middle(below + " top").z, before + boards, 1e-9);
    EXPECT_EQ(set(stack.front(), 0, "5"), 0);
    EXPECT_NEAR(middle(below + " top").z, before + boards + 2, 1e-9);
}

TEST_F(Carried, CoordinateSystemsOfItsFaces) {
    for (const char* face : {"Body top", "Body side 2"}) {
        tag_t xform;
        const tag_t object = find(face)->tag();
        ASSERT_EQ(OrvaneOpen::XformCollection.CreateFromObject(part, object, SO_after_modeling, &xform), 0);
        const auto axes = [&] { return to_transform(MODL_ask_place(sketch)).inverse()(XFORM_ask_value(xform)).axes; };
        const Math::Matrix3 before = axes();
        for (const Pose& pose : poses) {
            put(pose);
            EXPECT_LT(VEC3_mag(axes().x - before.x) + VEC3_mag(axes().z - before.z), 1e-9) << face << pose.turn;
        }
    }
}

// By which points on them are found.
TEST_F(Carried, TheParametersOfItsFaces) {
    const auto spot = [&](const RM_entity* face) {
        const Zelt::Form at = *form(face->GetShape());
        const auto found = evaluate(face->GetShape(), std::lerp(at.u0, at.u1, 0.9), std::lerp(at.v0, at.v1, 0.3));
        return to_transform(MODL_ask_place(sketch)).inverse()(Math::to_point(found->point));
    };
    for (const char* name : {"Body top", "Body bottom"}) {
        put({.turn = 0, .x = 5, .y = 3, .height = 20});
        const Math::Point3 before = spot(find(name));
        for (const Pose& pose : poses) {
            put(pose);
            const Math::Point3 now = spot(find(name));
            EXPECT_LT(std::hypot(now.x - before.x, now.y - before.y), 1e-5) << name << " at " << pose.turn;
        }
    }
}

// The values that wait are not those of the saved model.
TEST_F(Carried, WhoeverAsksWhileValuesWaitLeavesNothingBehind) {
    const std::string boss = add("Body side 2", middle("Body side 2"), "6", "8", true)->GetUserObjectName();
    DUC_delay_model(part, true);
    ASSERT_EQ(set(body, 0, "50"), 0);
    save_and_open(&part);
    (void)MODL_ask_place(named(boss));
    ASSERT_EQ(set(named("Body"), 0, "20"), 0);
    DUC_delay_model(part, false);
    ASSERT_TRUE(EXP_edit(named(boss)->GetExpression("diameter"), "5"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(middle("Body top").z, 20, 1e-6);
}

// They count from where the feature begins that made the face, along its axes.
TEST_F(Carried, NumbersSayWhereSomethingStandsOnWhatItStandsOn) {
    put(poses[1]);
    const Math::Transform base = to_transform(MODL_ask_place(sketch));
    MODL_feature *boss = add("Body top", base(Math::Point3{20, 15, 33}), "10", "5", true),
                 *pocket = add("Body top", base(Math::Point3{45, 15, 33}), "10", "5", false);
    const std::string on_boss = boss->GetUserObjectName(), in_pocket = pocket->GetUserObjectName();
    struct Case {
        std::string face;
        Math::Point3 at;  // as the sketch sees it
        double x, y;
        bool is_boss = false;
    };
    std::vector<MODL_feature*> standing{boss, pocket};
    std::map<MODL_feature*, std::array<double, 2>> numbers{{boss, {20, 15}}, {pocket, {45, 15}}};
    for (const Case& one : {Case{"Body bottom", {50, 30, 0}, 50, 30},
                            {"Body side 1", {30, 0, 5}, 30, 5},
                            {"Body side 2", {60, 30, 5}, 30, 5, true},
                            {"Body side 3", {30, 40, 5}, 30, 5},
                            {on_boss + " top", {21, 17, 38}, 1, 2, true},
                            {in_pocket + " bottom", {45, 15, 28}, 0, 0}}) {
        standing.push_back(add(one.face, base(one.at), "2", "1", one.is_boss));
        numbers[standing.back()] = {one.x, one.y};
    }
    const auto expect_numbers = [&] {
        for (const auto& [feature, wanted] : numbers) {
            EXPECT_NEAR(*feature->GetParameter("x"), wanted[0], 1e-6) << feature->GetUserObjectName();
            EXPECT_NEAR(*feature->GetParameter("y"), wanted[1], 1e-6) << feature->GetUserObjectName();
        }
    };
    expect_numbers();
    put({0, 5, 3, 20});
    expect_all_stay(standing);
    expect_numbers();
    ASSERT_TRUE(EXP_edit(boss->GetExpression("x"), "30"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const Math::Point3 there = place_of(standing[6]).origin;
    EXPECT_NEAR(there.x, 31, 1e-6);  // it stands on that boss

    const auto built = shapes();
    ASSERT_TRUE(EXP_edit(boss->GetExpression("x"), boss->GetExpression("diameter")->GetVarName() + " * 3"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(shapes(), built);  // the same number builds nothing
}

// Up a boss and down a bore.
TEST_F(Carried, AGrooveCountsTheWayThatItsCylinderGoes) {
    std::vector<MODL_feature*> grooves;
    for (const auto& [is_boss, x, z] : {std::tuple(true, 20., 23.), {false, 45., 17.}}) {
        const Math::Transform base = to_transform(MODL_ask_place(sketch));
        const std::string below =
            add("Body top", base(Math::Point3{x, 15, 20}), "10", "8", is_boss)->GetUserObjectName();
        const RM_entity* wall = find(below + (is_boss ? " side" : " wall"));
        const auto made = MODL_create_groove({wall, base(Math::Point3{x, 15, z}), "2", "1"});
        ASSERT_TRUE(made);
        ASSERT_EQ(UPDATE_do_update(), 0);
        grooves.push_back(*made);
    }
    for (const Pose& pose : poses) {
        put(pose);
        for (int i = 0; i < 2; ++i) {
            EXPECT_NEAR(*grooves[i]->GetParameter("x"), 3, 1e-6) << pose.turn;
            EXPECT_NEAR(place_of(grooves[i]).origin.z, pose.height + (i ? -3 : 3), 1e-6) << pose.turn;
        }
    }
}

TEST_F(Carried, AFormulaIsForThePlaceOnTheBodyToo) {
    EXP_rename(sketch->GetExpression("width"), "wide");
    MODL_feature* hole = add("Body top", {15, 13, 20}, "2", "1", false);
    ASSERT_TRUE(EXP_edit(hole->GetExpression("x"), "wide / 2"));
    for (const char* width : {"60", "90"}) {
        ASSERT_TRUE(EXP_edit(sketch->GetExpression("width"), width));
        for (const Pose& pose : poses) {
            put(pose);
            EXPECT_NEAR(place_of(hole).origin.x, std::stod(width) / 2, 1e-6) << pose.turn;
        }
    }
}

// One that comes from elsewhere counts from its copied body, and so does a row that goes on by its formula.
TEST_F(Carried, ACopyHasTheNumbersOfItsOriginal) {
    put(poses[0]);
    MODL_feature* hole = add("Body top", middle("Body top"), "2", "1", false);
    const Math::Transform before = place_of(hole);
    MODL_history_copy copy(part);
    const Math::Transform elsewhere = to_transform({{70, -20, 5}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}});
    copy.copy(MODL_history_copy::ask_copiable({sketch->tag(), body->tag(), hole->tag()}, part), elsewhere,
              [&](const EXP_generic* original) {
                  return EXP_create(part, "copied_" + original->GetVarName(), original->GetFormula());
              });
    ASSERT_EQ(UPDATE_do_update(), 0);
    MODL_feature *there = copy.ask_copy(hole), *base = copy.ask_copy(sketch);
    for (const char* angle : {"26", "70"}) {
        ASSERT_EQ(set(base, 0, angle), 0);
        EXPECT_THAT(to_transform(MODL_ask_place(base)).inverse()(to_transform(MODL_ask_place(there))),
                    LiesLike(before));
        EXPECT_NEAR(*there->GetParameter("x"), *hole->GetParameter("x"), 1e-9);
    }
}

// It is picked where it stands, and goes with what waits when that is built together with it.
TEST_F(Carried, WhatIsPutOnAFaceWhileValuesWait) {
    struct Case {
        std::string face, turn;
        bool opened_so;
    };
    for (const auto& [face, turn, opened_so] :
         {Case{"Body side 2", "70", false}, {"Body side 3", "200", true}, {"Body side 4", "-20", false}}) {
        DUC_delay_model(part, true);
        ASSERT_EQ(set(named("Base"), 0, turn), 0);
        if (opened_so) save_and_open(&part);
        const Math::Point3 picked = middle(face);
        MODL_feature* boss = add(face, picked, "6", "8", true);
        EXPECT_GT(VEC3_mag(middle(face) - picked), 1) << face;
        EXPECT_NEAR(VEC3_mag(Math::to_point(MODL_ask_own_start(boss)->origin) - middle(face)), 0, 1e-5) << face;
    }
}

TEST_F(Carried, TheCopyOfADatumFollowsTheCopyOfItsBase) {
    std::string reason;
    const auto* plane = DATUM_offset_plane::Create(find("Body side 2"), "5", &reason);
    const Zelt::Spot spot = *Zelt::evaluate(find("Body side 2 / top")->GetShape(), 0);
    const auto* axis =
        DATUM_following_axis::Create(find("Body side 2 / top"), spot.point, spot.along_u, nullptr, &reason);
    MODL_history_copy copy(part);
    const std::vector<tag_t> all{sketch->tag(), body->tag(), plane->tag(), axis->tag()};
    copy.copy(MODL_history_copy::ask_copiable(all, part), {}, [&](const EXP_generic* original) {
        return EXP_create(part, "copied_" + original->GetVarName(), original->GetFormula());
    });
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto pairs = copy.match_entities();
    const auto line = std::ranges::find(pairs, sketch, [](const auto& pair) { return pair.first->GetFeature(); });
    const auto* copied_sketch = static_cast<MODL_feature*>(line->second->GetFeature());
    for (const char* turn : {"70", "200"}) {
        ASSERT_TRUE(EXP_edit(copied_sketch->GetExpression("angle"), turn));
        ASSERT_TRUE(EXP_edit(sketch->GetExpression("angle"), turn));
        ASSERT_EQ(UPDATE_do_update(), 0);
        for (const auto& [original, made] : pairs)
            EXPECT_TRUE(Zelt::alike(original->GetShape(), made->GetShape())) << made->GetUserObjectName();
    }
}

// ---- What a change of its neighbours brings ----
TEST_F(Carried, AnEndThatABlendMovesTakesAlongWhatItHolds) {
    auto* blend = make("Edge Blend", {body}, {{"radius", 6}});
    blend->AddEdge(find("Body side 1 / side 4"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    MODL_feature* boss = add("Body top", {40, 20, 20}, "4", "5", true);
    hold(boss, RPO_horizontal, RPO_refer(boss, find("Body side 1 / top"), RPO_end, {5, 3, 20}),
         {find("Body top / " + boss->GetUserObjectName() + " side"), RPO_centre}, 10);
    const std::string top = boss->GetUserObjectName() + " top";
    const std::string upper = add(top, middle(top), "2", "5", true)->GetUserObjectName();
    for (const double radius : {6, 3, 8, 6}) {
        ASSERT_EQ(set(blend, 0, std::to_string(radius)), 0);
        EXPECT_NEAR(MODL_ask_place(boss).origin.x, 5 + radius + 10, 1e-6);
        EXPECT_NEAR(middle(upper + " top").x, 5 + radius + 10, 1e-6);
    }
}

TEST_F(Carried, WhatIsHorizontalTurnsWithItsReference) {
    const auto* compass =
        make("Block", {}, {{"angle", 0}, {"depth", 5}, {"height", 5}, {"width", 20}, {"x", -60}}, "Compass");
    const auto line_at = [](double turn) {
        return *Zelt::line({}, {std::cos(turn * Math::degree), std::sin(turn * Math::degree), 0});
    };
    RM_entity* line = RM_create_entity(part, line_at(0));
    ASSERT_EQ(UPDATE_do_update(), 0);
    std::map<double, MODL_feature*> bosses;
    for (const auto& [along, reference] : {std::pair(10., find("Compass side 1 / top")), std::pair(18., line)}) {
        MODL_feature* boss = bosses[along] = add("Body top", {along + 25, 23, 20}, "4", "5", true);
        const RPO_reference_s corner = RPO_refer(boss, find("Base side 1"), RPO_end, {5, 3, 0}),
                              rim{find("Body top / " + boss->GetUserObjectName() + " side"), RPO_centre};
        auto* first = RPO_dimension::Create(boss, RPO_horizontal, corner, rim);
        first->SetHorizontal({1, 0, 0}, reference);
        first->Drive(EXP_create(part, "first" + std::to_string(boss->GetNumber()), std::to_string(along)));
        hold(boss, RPO_vertical, corner, rim, 8);
    }
    for (const double turn : {0, 30, 150, -100, 0}) {
        line->SetShape(line_at(turn));
        ASSERT_EQ(set(compass, 0, std::to_string(turn)), 0);
        const double cosine = std::cos(turn * Math::degree), sine = std::sin(turn * Math::degree);
        for (const auto& [along, boss] : bosses) {
            const Zelt::Vec3 at = MODL_ask_place(boss).origin;
            EXPECT_NEAR(at.x, 5 + along * cosine - 8 * sine, 1e-6) << boss->GetUserObjectName() << " at " << turn;
            EXPECT_NEAR(at.y, 3 + along * sine + 8 * cosine, 1e-6) << boss->GetUserObjectName() << " at " << turn;
        }
    }
}

// Else it would be built again with whatever changes next.
TEST_F(Carried, WhatHasTurnedWithItsHorizontalIsUpToDate) {
    const auto* compass =
        make("Block", {}, {{"angle", 0}, {"depth", 5}, {"height", 5}, {"width", 20}, {"x", -60}}, "Compass");
    ASSERT_EQ(UPDATE_do_update(), 0);
    MODL_feature* boss = add("Body top", {35, 23, 20}, "4", "5", true);
    const RPO_reference_s rim{find("Body top / " + boss->GetUserObjectName() + " side"), RPO_centre};
    hold(boss, RPO_perpendicular, {find("Body side 1 / top")}, rim, 8);
    auto* second =
        RPO_dimension::Create(boss, RPO_horizontal, RPO_refer(boss, find("Base side 1"), RPO_end, {5, 3, 0}), rim);
    second->SetHorizontal({1, 0, 0}, find("Compass side 1 / top"));
    second->Drive(EXP_create(part, "second", "10"));
    ASSERT_EQ(set(compass, 0, "30"), 0);
    DUC_delay_model(part, true);
    ASSERT_TRUE(EXP_edit(boss->GetExpression("diameter"), "4.0"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(std::ranges::count(DUC_ask_waiting(part), boss->tag()), 0);
}

TEST_F(Carried, AHoleGoesThroughWhateverGrowsThere) {
    const MODL_feature* boss = add("Body top", {15, 13, 20}, "10", "5", true);
    const std::string hole = add("Body bottom", {15, 13, 0}, "4", {}, false)->GetUserObjectName();
    for (const char* height : {"5", "100", "300", "5"}) {
        ASSERT_TRUE(EXP_edit(boss->GetExpression("height"), height));
        ASSERT_EQ(UPDATE_do_update(), 0);
        const RM_entity* floor = find(hole + " bottom");
        EXPECT_TRUE(!floor || floor->IsAsleep()) << height;
    }
}

TEST_F(Carried, ADimensionHoldsAgainWhenItsTargetIsBack) {
    auto* blend = make("Edge Blend", {body}, {{"radius", 2}});
    blend->AddEdge(find("Body side 4 / top"));
    blend->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    const std::string boss = add("Body top", {40, 20, 20}, "4", "5", true)->GetUserObjectName();
    const auto* gap = hold(last(), RPO_perpendicular, {find("Body side 4 / top")},
                           {find("Body top / " + boss + " side"), RPO_centre}, 30);
    const auto place = [&] { return form(find(boss + " side")->GetShape())->at.origin.x; };
    EXPECT_NEAR(place(), 35, 1e-6);
    blend->SetSuppressed(false);
    ASSERT_EQ(UPDATE_do_update(), 0);
    ASSERT_TRUE(EXP_edit(gap->GetExpression(), "45"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    blend->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(place(), 50, 1e-6);
}

TEST_F(Carried, ASketchTurnsAsItsDimensionSaysWhenTheTargetIsBack) {
    auto* turned = make("Sketch", {}, {{"depth", 7}, {"width", 10}, {"x", -30}, {"y", -20}}, "Turned");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto* angle = hold(turned, RPO_angular, {find("Body side 1 / top")}, {find("Turned side 1")}, 20);
    auto* block = make("Extrude", {turned}, {{"height", 4}}, "Block");
    const auto edit_angle = [&](const char* value) {
        ASSERT_TRUE(EXP_edit(angle->GetExpression(), value));
        ASSERT_EQ(UPDATE_do_update(), 0);
    };
    ASSERT_EQ(UPDATE_do_update(), 0);
    const std::vector<Math::Transform> before{place_of(turned), place_of(block)};
    edit_angle("80");
    auto* blend = make("Edge Blend", {body}, {{"radius", 2}});
    FREC_reorder(blend, turned, false);
    blend->AddEdge(find("Body side 1 / top"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    edit_angle("20");
    EXPECT_THAT(place_of(turned), testing::Not(LiesLike(before[0])));
    blend->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(place_of(turned), LiesLike(before[0]));
    EXPECT_THAT(place_of(block), LiesLike(before[1]));
}

int accept(OM::TaggedObject*, int, const UPDATE_failure_s*, int, void*, int) { return UPDATE_accept; }

TEST_F(Carried, AFailureThatWasAcceptedEndsWithItsCause) {
    UPDATE_set_failure_handler(accept);
    auto* tool = make("Block", {}, {{"depth", 60}, {"height", 60}, {"width", 10}, {"x", 80}, {"y", -5}, {"z", -5}});
    make("Subtract", {body, tool});
    ASSERT_EQ(UPDATE_do_update(), 0);
    auto* blend = make("Edge Blend", {body}, {{"radius", 1}});
    blend->AddEdge(find("Body side 1 / side 4"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    constexpr int x = 3;
    EXPECT_FALSE(blend->IsSuppressed());
    ASSERT_EQ(set(tool, x, "0"), 0);  // it takes the edge
    EXPECT_TRUE(blend->IsSuppressed(SUP_by_failure));
    ASSERT_EQ(set(tool, x, "1"), 0);
    EXPECT_TRUE(blend->IsSuppressed(SUP_by_failure));
    ASSERT_EQ(set(tool, x, "80"), 0);
    EXPECT_FALSE(blend->IsSuppressed());
}

TEST_F(Carried, WhatIsMeasuredFromAnAxisThatFollowsAnEdge) {
    RM_entity* edge = find("Body side 2 / top");
    ASSERT_TRUE(edge);
    const Zelt::Form form = *Zelt::form(edge->GetShape());
    const Zelt::Spot spot = *Zelt::evaluate(edge->GetShape(), 0.5 * (form.u0 + form.u1));
    std::string reason;
    auto* axis = DATUM_following_axis::Create(edge, spot.point, spot.along_u, nullptr, &reason);
    ASSERT_TRUE(axis) << reason;
    ASSERT_EQ(UPDATE_do_update(), 0);
    const std::string name = axis->GetUserObjectName();
    MODL_feature* boss = add("Body top", middle("Body top"), "6", "8", true);
    hold(boss, RPO_perpendicular, {find(name + " axis")},
         {find("Body top / " + boss->GetUserObjectName() + " side"), RPO_centre}, 11);
    auto* held = make("Sketch", {}, {{"depth", 6}, {"width", 8}}, "Held");
    ASSERT_EQ(UPDATE_do_update(), 0);
    hold(held, RPO_parallel_at_distance, {find(name + " axis")}, {find("Held side 1")}, 9);
    hold(held, RPO_perpendicular, {find("Body side 1 / top")}, {find("Held side 4"), RPO_end}, 5);
    expect_all_stay({boss, held});
    for (const Pose& pose : poses) {
        put(pose);
        const Zelt::Form now = *Zelt::form(find("Body side 2 / top")->GetShape());
        const Zelt::Spot there = *Zelt::evaluate(find("Body side 2 / top")->GetShape(), 0.5 * (now.u0 + now.u1));
        const Zelt::Frame at = Zelt::form(find(name + " axis")->GetShape())->at;
        EXPECT_NEAR(length(at.origin - there.point), 0, 1e-6) << pose.turn;
        EXPECT_NEAR(length(cross(at.z, there.along_u)) / length(there.along_u), 0, 1e-6) << pose.turn;
        EXPECT_GT(dot(at.z, there.along_u), 0) << pose.turn;
    }
}

TEST_F(Carried, AnAxisOnAPieceOfAnEdgeStaysWhateverIsCutOff) {
    const Math::Point3 half = middle("Body side 2 / top");
    add("Body top", half, "6", "4", false);
    RM_entity* piece = find("Body side 2 / top at side 3");
    const Zelt::Form form = *Zelt::form(piece->GetShape());
    const Zelt::Spot end = *Zelt::evaluate(piece->GetShape(), form.u1);
    std::string reason;
    ASSERT_TRUE(DATUM_following_axis::Create(piece, end.point, {0, 0, 1}, nullptr, &reason)) << reason;
    const std::string axis = last()->GetUserObjectName() + " axis";
    const auto as_sketch_sees = [&](const Zelt::Vec3& point) {
        return to_transform(MODL_ask_place(sketch)).inverse()(Math::to_point(point));
    };
    const Math::Point3 before = as_sketch_sees(end.point);
    add("Body top", Math::to_point(end.point), "5", "4", false);
    for (const char* turn : {"70", "0"}) {
        ASSERT_EQ(set(sketch, 0, turn), 0);
        const Zelt::Frame now = Zelt::form(find(axis)->GetShape())->at;
        EXPECT_NEAR(VEC3_mag(as_sketch_sees(now.origin) - before), 0, 1e-6) << turn;
    }
}

TEST_F(Carried, ABlendWithAnAxisOnItTurnsWhileAllIsOutOfTheModel) {
    auto* blend = make("Edge Blend", {body}, {{"radius", 3}});
    blend->AddEdge(find("Body side 2 / top"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    RM_entity* edge = find("Body top / Edge Blend (Body side 2 / top)");
    ASSERT_TRUE(edge);
    const Zelt::Spot spot = *Zelt::evaluate(edge->GetShape(), Zelt::form(edge->GetShape())->u0);
    std::string reason;
    auto* axis = DATUM_following_axis::Create(edge, spot.point, spot.along_u, nullptr, &reason);
    ASSERT_TRUE(axis) << reason;
    auto* held = make("Sketch", {}, {{"depth", 6}, {"width", 8}}, "Held");
    ASSERT_EQ(UPDATE_do_update(), 0);
    hold(held, RPO_parallel_at_distance, {find(axis->GetUserObjectName() + " axis")}, {find("Held side 1")}, 9);
    hold(held, RPO_perpendicular, {find("Body side 1 / top")}, {find("Held side 4"), RPO_end}, 5);
    const Math::Transform before = place_of(held);
    for (const bool is_out : {true, false}) {
        for (MODL_feature* feature : std::initializer_list<MODL_feature*>{body, blend, axis, held})
            feature->SetSuppressed(is_out);
        ASSERT_EQ(set(sketch, 0, "90"), 0);
        (void)place_of(axis);  // somebody asks
    }
    EXPECT_THAT(place_of(held), LiesLike(before));
}

TEST_F(Carried, AnAxisTurnsTogetherWithTheCurveThatItFollows) {
    const auto line_at = [](double turn) {
        return *Zelt::line({}, {std::cos(turn * Math::degree), std::sin(turn * Math::degree), 0});
    };
    RM_entity *along = RM_create_entity(part, line_at(0)), *across = RM_create_entity(part, line_at(90));
    std::string reason;
    auto* axis = DATUM_following_axis::Create(along, {}, {1, 0, 0}, nullptr, &reason);
    ASSERT_TRUE(axis) << reason;
    auto* held = make("Sketch", {}, {{"depth", 6}, {"width", 8}}, "Held");
    ASSERT_EQ(UPDATE_do_update(), 0);
    hold(held, RPO_parallel_at_distance, {find(axis->GetUserObjectName() + " axis")}, {find("Held side 1")}, 9);
    hold(held, RPO_perpendicular, {across}, {find("Held side 4"), RPO_end}, 5);
    const Math::Transform before = to_transform(MODL_ask_place(held));
    for (const double turn : {90, 180, -90, 30, 0}) {
        along->SetShape(line_at(turn));
        across->SetShape(line_at(turn + 90));
        ASSERT_EQ(UPDATE_do_update(), 0);
        const Math::Transform turned = to_transform(Zelt::form(along->GetShape())->at);
        EXPECT_NEAR(VEC3_dot(to_transform(MODL_ask_place(held)).axes.x, turned.axes.z), before.axes.x.x, 1e-9) << turn;
    }
}

}  // namespace
