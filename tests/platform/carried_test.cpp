// What stands on a face goes with it, however its body turns and moves.
#include <cmath>

#include "featureops/datum.h"
#include "featureops/datum_axis.h"
#include "featureops/feature_types.h"
#include "featureops/history.h"
#include "featureops/hole.h"
#include "featureops/moved_twice.h"
#include "featureops/way_back.h"
#include "modelstore/duc.h"
#include "modelstore/update_failure.h"
#include "numerix/angles.h"
#include "numerix/to_zelt.h"
#include "scriptrec/xforms.h"
#include "spacework/xform_methods.h"
#include "tests/support/model.h"
#include "tests/support/save_and_open.h"
#include "undoledger/undo.h"
#include "zelt/copies.h"

using namespace QDS;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Pose {
    double turn, x, y, height;
};
constexpr Pose poses[] = {{26, 0, 0, 20}, {135, 30, -12, 33}, {-100, -7, 40, 15}, {180, 5, 3, 20}, {0, 5, 3, 20}};

Math::Transform to_transform(const Zelt::Frame& at) { return {Math::to_point(at.origin), Math::to_matrix(at)}; }

MATCHER_P(LiesLike, before, "") {
    constexpr double noise = 1e-5;
    return VEC3_mag(arg.origin - before.origin) < noise && VEC3_mag(arg.axes.x - before.axes.x) < noise &&
           VEC3_mag(arg.axes.z - before.axes.z) < noise;
}

class Carried : public Model {
protected:
    Carried() { EXPECT_EQ(UPDATE_do_update(), 0); }

    void put(const Pose& pose) {
        enum { angle, depth, width, x, y };  // of the sketch, by the alphabet
        edit(sketch, angle, std::to_string(pose.turn));
        edit(sketch, x, std::to_string(pose.x));
        edit(sketch, y, std::to_string(pose.y));
        ASSERT_EQ(set(body, 0, std::to_string(pose.height)), 0);
    }
    Math::Point3 middle(const std::string& face) const {
        return Math::to_point(mass(find(face)->GetShape())->axes.origin);
    }
    MODL_feature* last() const { return static_cast<MODL_feature*>(FREC_ask_features_of_part(part).back()); }
    MODL_feature* add(const std::string& face, const Math::Point3& at, const char* diameter,
                      const std::optional<std::string>& height, bool is_boss) {
        EXPECT_EQ(MODL_create_hole({find(face), at, diameter, height, is_boss}), "");
        EXPECT_EQ(UPDATE_do_update(), 0);
        return last();
    }
    RPO_dimension* hold(MODL_feature* feature, RPO_method_e method, const RPO_reference_s& target,
                        const RPO_reference_s& tool, double value) {
        auto* dimension = RPO_dimension::Create(feature, method, target, tool);
        dimension->Drive(EXP_create(part, "d" + std::to_string(++m_last), std::to_string(value)));
        EXPECT_EQ(UPDATE_do_update(), 0);
        return dimension;
    }
    // As the sketch sees it.
    Math::Transform place_of(MODL_feature* feature) const {
        return to_transform(MODL_ask_place(sketch)).inverse()(to_transform(MODL_ask_place(feature)));
    }
    void expect_all_stay(const std::vector<MODL_feature*>& features) {
        std::vector<Math::Transform> before;
        for (MODL_feature* feature : features) before.push_back(place_of(feature));
        for (const Pose& pose : poses) {
            put(pose);
            for (std::size_t i = 0; i < features.size(); ++i) {
                Math::Transform wanted = before[i];
                if (rises(features[i])) wanted.origin.z += pose.height - 20;
                EXPECT_THAT(place_of(features[i]), LiesLike(wanted))
                    << features[i]->GetUserObjectName() << " at " << pose.turn << " degrees";
            }
        }
    }
    template <class T> void forget(std::string_view attribute, const T& initial) const {
        const auto* members = TAG_ask<PART_part>(part);
        for (int number = 1; number <= members->GetLastNumber(); ++number) {
            PART_member* member = members->GetMember(number);
            if (!member) continue;
            for (const OM::AttributeInfo& info : member->om_class().attributes)
                if (info.name == attribute) static_cast<OM::Value<T>&>(attribute_of(*member, info)) = initial;
        }
    }
    void open_as_older_file() {
        for (const char* place : {"carrier", "start"}) forget(place, Math::Transform{.scale = 0});
        forget("sense", 0);
        save_and_open(&part);
    }
    MODL_feature* named(const std::string& name) const {
        for (FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
            if (feature->GetUserObjectName() == name) return static_cast<MODL_feature*>(feature);
        return nullptr;
    }
    bool rises(const MODL_feature* feature) const {
        const std::vector<MODL_reference_s> on = feature->GetReferences();
        if (on.empty()) return false;
        const auto* face = static_cast<const RM_entity*>(on.front().object);
        if (face->GetFeature() == body) return face->GetUserObjectName() == "Body top";
        return rises(dynamic_cast<const MODL_feature*>(face->GetFeature()));
    }

    MODL_feature* const sketch =
        make("Sketch", {}, {{"angle", 0}, {"depth", 40}, {"width", 60}, {"x", 5}, {"y", 3}}, "Base");
    MODL_feature* const body = make("Extrude", {sketch}, {{"height", 20}}, "Body");

private:
    int m_last = 0;
};

TEST_F(Carried, BossesOnAllFacesWithTheirGrooves) {
    std::vector<MODL_feature*> standing;
    for (const char* face : {"side 1", "side 2", "side 3", "side 4", "top", "bottom"}) {
        standing.push_back(add("Body " + std::string(face), middle("Body " + std::string(face)), "6", "8", true));
        const std::string boss = standing.back()->GetUserObjectName();
        const Math::Point3 end = middle(boss + " top"), start = middle("Body " + std::string(face));
        ASSERT_EQ(MODL_create_groove({find(boss + " side"), start + 0.5 * (end - start), "2", "1"}), "");
        ASSERT_EQ(UPDATE_do_update(), 0);
        standing.push_back(last());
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
    ASSERT_EQ(UPDATE_do_update(), 0);
    std::vector<Math::Transform> before{place_of(on_it), place_of(block)};
    for (const Pose& pose : poses) {
        put(pose);
        EXPECT_THAT(place_of(on_it), LiesLike(before[0])) << pose.turn;
        EXPECT_THAT(place_of(block), LiesLike(before[1])) << pose.turn;
    }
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

// An older file doesn't say where things stood when they were made. It counts as it was saved.
TEST_F(Carried, InAnOlderFile) {
    put({.turn = 20, .x = 5, .y = 3, .height = 20});
    std::vector<std::string> names;
    for (const std::string face : {"Body side 1", "Body side 2", "Body top"}) {
        names.push_back(add(face, middle(face), "6", "8", true)->GetUserObjectName());
        const RPO_reference_s rim{find(face + " / " + names.back() + " side"), RPO_centre};
        hold(last(), RPO_perpendicular, {find(face == "Body top" ? "Body side 1 / top" : face + " / top")}, rim, 6);
    }
    open_as_older_file();
    EXPECT_FALSE(PART_ask_modified(part));
    const auto places = [&] {
        std::vector<Math::Transform> places;
        for (const std::string& name : names)
            places.push_back(
                to_transform(MODL_ask_place(named("Base"))).inverse()(to_transform(MODL_ask_place(named(name)))));
        return places;
    };
    const std::vector<Math::Transform> before = places();
    for (const char* turn : {"150", "-75", "20"}) {
        ASSERT_EQ(set(named("Base"), 0, turn), 0);
        for (std::size_t i = 0; i < names.size(); ++i)
            EXPECT_THAT(places()[i], LiesLike(before[i])) << names[i] << " at " << turn;
    }
}

// Its values aren't those of the saved model, and may be taken back.
TEST_F(Carried, InAnOlderFileWhoseUpdateWasDelayed) {
    const std::string boss = add("Body side 2", middle("Body side 2"), "6", "8", true)->GetUserObjectName();
    const RPO_reference_s rim{find("Body side 2 / " + boss + " side"), RPO_centre};
    hold(last(), RPO_perpendicular, {find("Body side 2 / top")}, rim, 6);
    DUC_delay_model(part, true);
    ASSERT_EQ(set(body, 0, "50"), 0);
    open_as_older_file();
    ASSERT_EQ(set(named("Body"), 0, "20"), 0);
    DUC_delay_model(part, false);
    ASSERT_TRUE(EXP_edit(named(boss)->GetExpression("diameter"), "5"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(middle("Body top").z, 20, 1e-6);
}

// The values that wait are not those of the saved model, either.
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

// Numbers go along, and so always say where the hole stands. A formula says where it is to stand.
TEST_F(Carried, AHoleOnABossThatMovesCountsAsTheBodyDoes) {
    MODL_feature* boss = add("Body top", middle("Body top"), "16", "5", true);
    put({.turn = 35, .x = 7, .y = 4, .height = 20});
    const std::string top = boss->GetUserObjectName() + " top", side = boss->GetUserObjectName() + " side";
    MODL_feature* hole = add(top, middle(top), "3", "2", false);
    ASSERT_EQ(MODL_create_groove({find(side), middle(top) - Math::Vector3{0, 0, 3}, "1", "1"}), "");
    ASSERT_EQ(UPDATE_do_update(), 0);
    MODL_feature* groove = last();
    const double x = *boss->GetParameter("x"), up = *groove->GetParameter("x");
    const auto expect_on_axis = [&](double wanted) {
        const Zelt::Vec3 beside = MODL_ask_own_start(hole)->origin - MODL_ask_own_start(boss)->origin;
        EXPECT_NEAR(std::hypot(beside.x, beside.y), 0, 1e-6);
        EXPECT_NEAR(*hole->GetParameter("x"), wanted, 1e-6);
    };
    const auto move_boss = [&](double to) {
        ASSERT_TRUE(EXP_edit(boss->GetExpression("x"), std::to_string(to)));
        ASSERT_EQ(UPDATE_do_update(), 0);
        expect_on_axis(to);
    };
    expect_on_axis(x);
    move_boss(x - 6);
    put({.turn = 80, .x = 7, .y = 4, .height = 24});
    expect_on_axis(x - 6);
    EXPECT_NEAR(*groove->GetParameter("x"), up + 4, 1e-6);
    ASSERT_TRUE(EXP_edit(hole->GetExpression("x"), boss->GetExpression("x")->GetVarName()));
    move_boss(x + 3);
}

// Also where it is typed together with the boss's, or the boss takes it over.
TEST_F(Carried, ANumberThatWasTypedIsWhereTheHoleStands) {
    MODL_feature* boss = add("Body top", middle("Body top"), "16", "5", true);
    const std::string top = boss->GetUserObjectName() + " top";
    MODL_feature* hole = add(top, middle(top), "3", "2", false);
    ASSERT_EQ(UPDATE_do_update(), 0);
    const double x = *boss->GetParameter("x");
    const auto type = [](MODL_feature* feature, const std::string& formula) {
        ASSERT_TRUE(EXP_edit(feature->GetExpression("x"), formula));
    };
    const auto expect = [&](double boss_at, double hole_at) {
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_NEAR(*boss->GetParameter("x"), boss_at, 1e-6);
        EXPECT_NEAR(*hole->GetParameter("x"), hole_at, 1e-6);
        const Zelt::Vec3 beside = MODL_ask_own_start(hole)->origin - MODL_ask_own_start(boss)->origin;
        EXPECT_NEAR(std::hypot(beside.x, beside.y), std::abs(boss_at - hole_at), 1e-6);
    };
    type(boss, std::to_string(x - 6));
    type(hole, std::to_string(x - 4));
    expect(x - 6, x - 4);
    type(boss, std::to_string(x));
    expect(x, x + 2);
    type(boss, hole->GetExpression("x")->GetVarName());
    expect(x + 2, x + 2);
    type(hole, std::to_string(x - 3));
    expect(x - 3, x - 3);
}

// Who writes a formula for the place where the hole is thinks of the part's axes. Where it counts on what moves the
// body, too, it says where the hole stands.
class PlacedByFormula : public Carried {
protected:
    using Formulas = std::vector<std::pair<EXP_generic*, std::string>>;
    void write(const Formulas& formulas) {
        for (const auto& [expression, formula] : formulas) EXPECT_TRUE(EXP_edit(expression, formula)) << formula;
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    EXP_generic* name(MODL_feature* feature, const char* role, const std::string& name) {
        EXP_generic* expression = feature->GetExpression(role);
        EXPECT_TRUE(EXP_rename(expression, name));
        return expression;
    }
    // The body "Upper", on a datum plane over a face; answers its sketch.
    MODL_feature* put_upper_on(const std::string& face, double width, double x, double y) {
        std::string reason;
        MODL_feature* plane = DATUM_offset_plane::Create(find(face), "1", &reason);
        EXPECT_TRUE(plane) << reason;
        MODL_feature* base =
            make("Sketch", {plane}, {{"depth", 40}, {"width", width}, {"x", x}, {"y", y}}, "Upper base");
        make("Extrude", {base}, {{"height", 20}}, "Upper");
        EXPECT_EQ(UPDATE_do_update(), 0);
        return base;
    }
    MODL_feature* put_panel() {  // to be held by dimensions; answers its sketch
        MODL_feature* base = make("Sketch", {}, {{"depth", 30}, {"width", 20}}, "Panel base");
        make("Extrude", {base}, {{"height", 3}}, "Panel");
        EXPECT_EQ(UPDATE_do_update(), 0);
        return base;
    }
    double stands(const std::string& hole = "") const {  // along the part's x
        return MODL_ask_own_start(hole.empty() ? last() : named(hole))->origin.x;
    }

    EXP_generic *const offset = name(sketch, "x", "offset"), *const width = name(sketch, "width", "width");
};

TEST_F(PlacedByFormula, OnlyWhereItCountsOnWhatMovesTheBody) {
    EXP_create(part, "edge", "offset");
    EXP_create(part, "other", "10");
    write({{sketch->GetExpression("y"), "other"}});  // which moves it at right angles to the formula
    struct Case {
        const char* formula;
        double wanted;  // with an offset of 12 for 5, and a width of 80 for 60
    };
    for (const auto& [formula, wanted] :
         {Case{"30", 37}, {"width / 2", 47}, {"other + 20", 37}, {"offset + 20", 32}, {"edge + width / 2 - 1", 51}}) {
        write({{add("Body top", middle("Body top"), "3", "2", false)->GetExpression("x"), formula}});
        write({{offset, "12"}, {width, "80"}});
        EXPECT_NEAR(stands(), wanted, 1e-6) << formula;
        write({{offset, "5"}, {width, "60"}});
    }
}

TEST_F(PlacedByFormula, UndoneSavedAndWrittenAnew) {
    MODL_feature* hole = add("Body top", middle("Body top"), "3", "2", false);
    const std::string called = hole->GetUserObjectName();
    write({{hole->GetExpression("x"), "offset + 20"}});
    UNDO_QD_set_mark(UNDO_visible, "Offset");
    write({{offset, "12"}});
    EXPECT_NEAR(stands(called), 32, 1e-6);
    UNDO_undo_latest();
    write({});
    EXPECT_NEAR(stands(called), 25, 1e-6);
    write({{offset, "9"}});
    save_and_open(&part);
    EXP_generic *const at = EXP_generic_ask_exp_of_var(part, "offset"), *const x = named(called)->GetExpression("x");
    write({{at, "10"}});
    EXPECT_NEAR(stands(called), 30, 1e-6);
    write({{x, "30"}});  // a number goes along from here on
    EXPECT_NEAR(stands(called), 30, 1e-6);
    write({{at, "12"}});
    EXPECT_NEAR(stands(called), 32, 1e-6);
}

// As in a copy that follows another size than its original.
TEST_F(PlacedByFormula, WhereBodyAndHoleChangeToAnotherSize) {
    EXP_create(part, "low", "5");
    EXP_generic* const high = EXP_create(part, "high", "11");
    for (const bool is_hole_first : {false, true}) {
        write({{offset, "low"}});
        EXP_generic* const x = add("Body top", middle("Body top"), "3", "2", false)->GetExpression("x");
        write({{x, "low + 20"}});
        if (is_hole_first) write({{x, "high + 20"}});
        write({{offset, "high"}});
        if (!is_hole_first) write({{x, "high + 20"}});
        EXPECT_NEAR(stands(), 31, 1e-6) << is_hole_first;
        write({{high, "13"}});
        EXPECT_NEAR(stands(), 33, 1e-6) << is_hole_first;
        write({{high, "11"}});
    }
}

// The body has carried the hole while the two counted on different sizes.
TEST_F(PlacedByFormula, OnceItSharesASizeWithTheBodyAgain) {
    EXP_create(part, "low", "5");
    EXP_generic* const high = EXP_create(part, "high", "11");
    write({{offset, "low"}});
    EXP_generic* const x = add("Body top", middle("Body top"), "3", "2", false)->GetExpression("x");
    write({{x, "low + 20"}});
    write({{x, "high + 20"}});
    write({{offset, "7"}});
    EXPECT_NEAR(stands(), 33, 1e-6);
    write({{offset, "high"}});
    EXPECT_NEAR(stands(), 31, 1e-6);
    write({{offset, "7"}});
    write({{high, "7"}});
    write({{offset, "high"}});  // which moves nothing
    EXPECT_NEAR(stands(), 23, 1e-6);
    write({{x, "20 + high"}});
    EXPECT_NEAR(stands(), 27, 1e-6);
}

// One number goes along and is written anew, the other has a formula.
TEST_F(PlacedByFormula, AnEditThatMovesItsBodyAwayAndBackLeavesItsPlace) {
    EXP_generic* const aside = name(sketch, "y", "aside");
    write({{aside, "3"}});
    MODL_feature* const hole = add("Body top", middle("Body top"), "3", "2", false);
    write({{hole->GetExpression("x"), "30"}, {hole->GetExpression("y"), "aside + 20"}});
    {
        const MODL_way_back way_back;
        write({{offset, "9"}, {aside, "8"}});
        write({{offset, "5"}, {aside, "3"}});
    }
    EXPECT_NEAR(stands(), 30, 1e-6);
    write({{offset, "6"}});
    EXPECT_NEAR(stands(), 31, 1e-6);
    EXPECT_NEAR(*hole->GetParameter("x"), 31, 1e-9);
}

// It was put on a tilted body, so its numbers are places in the part.
TEST_F(PlacedByFormula, WhereBothNumbersCountOnTheAngleOfItsBody) {
    EXP_generic* const slope = EXP_create(part, "slope", "10");
    write({{sketch->GetExpression("angle"), "slope"}});
    MODL_feature* const hole = add("Body top", middle("Body top"), "3", "2", false);
    write({{slope, "15"}});
    write({{hole->GetExpression("x"), "slope + 15"}, {hole->GetExpression("y"), "slope + 10"}});
    const auto expect_at = [&](double x, double y) {
        const Zelt::Vec3 at = MODL_ask_own_start(hole)->origin;
        EXPECT_NEAR(at.x, x, 1e-6);
        EXPECT_NEAR(at.y, y, 1e-6);
    };
    expect_at(30, 25);
    for (const int angle : {20, 0, 30}) {
        write({{slope, std::to_string(angle)}});
        expect_at(angle + 15, angle + 10);
    }
    write({{offset, "9"}});  // on which they don't count
    expect_at(49, 40);
    write({{offset, "7"}, {slope, "20"}});
    expect_at(37, 30);
}

// The upper body moves by numbers of its own, and with the lower one.
TEST_F(PlacedByFormula, WhatLiesBelowTakesTheHoleAlong) {
    MODL_feature* upper = put_upper_on("Body top", 90, 5, 3);
    EXP_generic* const aside = name(upper, "x", "aside");
    MODL_feature* hole = add("Upper top", middle("Upper top"), "3", "2", false);
    write({{hole->GetExpression("x"), "aside + 20"}});
    write({{aside, "9"}});
    EXPECT_NEAR(stands(), 29, 1e-6);
    write({{offset, "8"}});
    EXPECT_NEAR(stands(), 32, 1e-6);
    hole->SetSuppressed(true);
    write({{aside, "10"}});
    write({{offset, "5"}});
    hole->SetSuppressed(false);
    write({{aside, "11"}, {offset, "6"}});
    EXPECT_NEAR(stands(), 32, 1e-6);
}

// A panel ends where the width of something else does.
TEST_F(PlacedByFormula, WhatItsBodyIsMeasuredFromMovesIt) {
    MODL_feature* panel = put_panel();
    EXP_generic* const apart =
        hold(panel, RPO_parallel_at_distance, {find("Base side 2")}, {find("Panel base side 4")}, 0)->GetExpression();
    hold(panel, RPO_perpendicular, {find("Base side 1")}, {find("Panel base side 1"), RPO_end}, 8);
    MODL_feature* hole = add("Panel top", middle("Panel top"), "3", "2", false);
    write({{hole->GetExpression("x"), "width + 15"}, {hole->GetExpression("y"), "width / 3"}});
    write({{width, "90"}});
    EXPECT_NEAR(stands(), 105, 1e-6);
    write({{offset, "7"}});  // of what it is measured from
    EXPECT_NEAR(stands(), 107, 1e-6);
    write({{EXP_create(part, "gap", "0"), "0"}, {hole->GetExpression("x"), "gap + 105"}, {apart, "gap"}});
    write({{width, "95"}});
    write({{EXP_generic_ask_exp_of_var(part, "gap"), "4"}});
    EXPECT_NEAR(stands(), 116, 1e-6);
    write({{sketch->GetExpression("y"), "5"}});  // it goes along at right angles, which no width moves
    EXPECT_NEAR(MODL_ask_own_start(hole)->origin.y, 95 / 3. + 2, 1e-6);
}

TEST_F(PlacedByFormula, OnceItCountsOnAllThatMovesItsBody) {
    MODL_feature* arm = make("Sketch", {}, {{"depth", 30}, {"width", 70}}, "Arm");
    MODL_feature* panel = put_panel();
    const std::string gap = hold(panel, RPO_parallel_at_distance, {find("Arm side 2")}, {find("Panel base side 4")}, 0)
                                ->GetExpression()
                                ->GetVarName();
    EXP_generic* const reach = name(arm, "width", "reach");
    EXP_generic* const x = add("Panel top", middle("Panel top"), "3", "2", false)->GetExpression("x");
    write({{x, gap + " + 80"}});
    write({{reach, "75"}});
    EXPECT_NEAR(stands(), 85, 1e-6);
    write({{x, "reach + " + gap + " + 12"}});
    EXPECT_NEAR(stands(), 87, 1e-6);
}

// A head at the end of an arm, which tilts and grows.
TEST_F(PlacedByFormula, WhatItsBodyHangsOnTurns) {
    EXP_generic* const slope = EXP_create(part, "slope", "0");
    write({{sketch->GetExpression("angle"), "slope"}});
    MODL_feature* head = make("Sketch", {}, {{"depth", 30}, {"width", 20}}, "Head base");
    make("Extrude", {head}, {{"height", 3}}, "Head");
    ASSERT_EQ(UPDATE_do_update(), 0);
    hold(head, RPO_point_onto_point, {find("Base side 1"), RPO_end, true}, {find("Head base side 1"), RPO_end}, 0);
    EXP_generic* const x = add("Head top", middle("Head top"), "3", "2", false)->GetExpression("x");
    struct Case {
        const char* formula;
        double wanted;  // with a width of 90 for 60 and a slope of 60 for 0
    };
    for (const auto& [formula, wanted] : {Case{"offset + width*cos(slope) + 8", 58},
                                          {"13 + 60*cos(slope)", 58},
                                          {"offset + width + 8", 103},
                                          {"73", 58}}) {
        write({{x, formula}});
        for (const Formulas& change : {Formulas{{slope, "60"}}, {{width, "90"}}}) write(change);
        EXPECT_NEAR(stands(), wanted, 1e-6) << formula;
        for (const Formulas& change : {Formulas{{width, "60"}}, {{slope, "0"}}}) write(change);
        EXPECT_NEAR(stands(), 73, 1e-6) << formula;
    }
}

TEST_F(PlacedByFormula, WhereItsBodyIsHeldByTheFarSide) {
    MODL_feature* panel = put_panel();
    hold(panel, RPO_parallel_at_distance, {find("Base side 2")}, {find("Panel base side 2")}, 0);
    EXP_generic* const wide = name(panel, "width", "wide");
    MODL_feature* hole = add("Panel top", middle("Panel top"), "3", "2", false);
    write({{hole->GetExpression("x"), "65 - wide + 8"}});
    write({{wide, "30"}});
    EXPECT_NEAR(stands(), 43, 1e-6);
}

TEST_F(PlacedByFormula, InABodyThatHasTurned) {
    MODL_feature* hole = add("Body top", middle("Body top"), "3", "2", false);
    write({{hole->GetExpression("x"), "offset + 20"}});
    write({{sketch->GetExpression("angle"), "90"}});
    const Zelt::Vec3 before = MODL_ask_own_start(hole)->origin;
    write({{offset, "12"}});
    const Zelt::Vec3 way = MODL_ask_own_start(hole)->origin - before;
    EXPECT_NEAR(way.x, 7, 1e-6);  // as its body
    EXPECT_NEAR(way.y, 0, 1e-6);
}

// Its numbers went along until then, and the body has turned about another point than it began at.
TEST_F(PlacedByFormula, WrittenOrChangedWhileTheBodyIsTurned) {
    MODL_feature* boom = make("Sketch", {}, {{"depth", 10}, {"width", 100}}, "Boom base");
    make("Extrude", {boom}, {{"height", 5}}, "Boom");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const RPO_reference_s post{find("Base side 1"), RPO_end}, pin{find("Boom base side 1"), RPO_end, true};
    EXP_generic* const tilt =
        hold(boom, RPO_angular, {find("Base side 1")}, {find("Boom base side 1")}, 0)->GetExpression();
    EXP_generic* const pivot = hold(boom, RPO_horizontal, post, pin, 150)->GetExpression();
    hold(boom, RPO_vertical, post, pin, 60);
    const std::string called = add("Boom top", middle("Boom top"), "3", "2", false)->GetUserObjectName();
    ASSERT_TRUE(EXP_rename(pivot, "pivot"));
    ASSERT_TRUE(EXP_rename(tilt, "tilt"));
    const auto expect_at = [&](double from_pivot, double turn) {  // along the boom, which is 10 wide
        const MODL_feature* base = named("Boom base");
        const Math::Transform& start = base->GetStart();
        const Math::Point3 pin_now = start(Math::Point3{base->GetParameter("width").value_or(0), 0, 0});
        const Math::Vector3 along{std::cos(turn * Math::degree), std::sin(turn * Math::degree), 0},
            across{-along.y, along.x, 0}, gap = Math::to_point(MODL_ask_own_start(named(called))->origin) - pin_now;
        EXPECT_NEAR(VEC3_dot(gap, along), from_pivot, 1e-6) << turn;
        EXPECT_NEAR(VEC3_dot(gap, across), 5, 1e-6) << turn;
    };
    write({{pivot, "170"}});
    write({{tilt, "40"}});
    expect_at(-50, 40);
    write(
        {{named(called)->GetExpression("x"), "offset + pivot - 30"}});  // where it would be if the boom weren't turned
    expect_at(-30, 40);
    UNDO_QD_set_mark(UNDO_visible, "Pivot");
    write({{pivot, "190"}, {tilt, "75"}});
    expect_at(-30, 75);
    UNDO_undo_latest();
    write({});
    expect_at(-30, 40);
    save_and_open(&part);
    write({{EXP_generic_ask_exp_of_var(part, "pivot"), "140"}, {EXP_generic_ask_exp_of_var(part, "tilt"), "-90"}});
    expect_at(-30, -90);
    write({{named("Boom base")->GetExpression("width"), "120"}, {EXP_generic_ask_exp_of_var(part, "tilt"), "0"}});
    expect_at(-30, 0);
}

// The plane turns what lies on it: only at right angles to it does the body below move.
TEST_F(PlacedByFormula, OnADatumPlaneAtASide) {
    MODL_feature* upper = put_upper_on("Body side 2", 40, 0, 0);
    MODL_feature* hole = add("Upper top", middle("Upper top"), "3", "2", false);
    write({{hole->GetExpression("x"), "offset + 20"}, {hole->GetExpression("y"), "offset + 20"}});
    const Zelt::Vec3 before = MODL_ask_own_start(hole)->origin, base = MODL_ask_own_start(upper)->origin;
    write({{upper->GetExpression("x"), "4"}, {upper->GetExpression("y"), "6"}});
    const Zelt::Vec3 way = MODL_ask_own_start(hole)->origin - before;
    EXPECT_NEAR(Zelt::length(way - (MODL_ask_own_start(upper)->origin - base)), 0, 1e-6);
    EXPECT_NEAR(Zelt::length(way), std::hypot(4, 6), 1e-6);
}

// Others may use it: they move once.
TEST_F(PlacedByFormula, ANumberSaysWhereTheHoleStandsOnceItsBodyHasMoved) {
    const auto drill = [&](double y) { return add("Body top", {35, y, 20}, "3", "2", false); };
    MODL_feature *first = drill(10), *second = drill(20), *locked = drill(30);
    locked->GetExpression("x")->SetLock(EXP_generic::locked_by_user);
    write({{name(first, "x", "place"), "30"}, {second->GetExpression("x"), "place - 12"}});
    const auto expect = [&](double first_at, double second_at, double locked_at) {
        EXPECT_NEAR(*first->GetParameter("x"), first_at, 1e-9);
        EXPECT_NEAR(stands(first->GetUserObjectName()), first_at, 1e-6);
        EXPECT_NEAR(*second->GetParameter("x"), second_at, 1e-9);
        EXPECT_NEAR(stands(second->GetUserObjectName()), second_at, 1e-6);
        EXPECT_NEAR(*locked->GetParameter("x"), 35, 1e-9);
        EXPECT_NEAR(stands(locked->GetUserObjectName()), locked_at, 1e-6);
    };
    expect(30, 18, 35);
    UNDO_QD_set_mark(UNDO_visible, "Offset");
    write({{offset, "105"}});  // beyond where it stood
    expect(130, 118, 135);
    UNDO_undo_latest();
    write({});
    expect(30, 18, 35);
    write({{offset, "7"}, {first->GetExpression("x"), "31"}});  // typed in the same step
    expect(31, 19, 37);
    write({{width, "2 * place"}, {offset, "9"}});  // what is below counts on it, so it stays
    EXPECT_NEAR(*first->GetParameter("x"), 31, 1e-9);
    EXPECT_NEAR(stands(first->GetUserObjectName()), 33, 1e-6);
}

// Whatever its formula makes of a number that the body's way has changed.
TEST_F(PlacedByFormula, ASymmetricHoleStaysSymmetric) {
    MODL_feature *first = add("Body top", {30, 10, 20}, "3", "2", false),
                 *second = add("Body top", {40, 10, 20}, "3", "2", false);
    EXP_generic* const place = name(first, "x", "place");
    write({{second->GetExpression("x"), "70 - place"}});
    const auto expect = [&](double first_at, double second_at) {
        EXPECT_NEAR(stands(first->GetUserObjectName()), first_at, 1e-6);
        EXPECT_NEAR(stands(second->GetUserObjectName()), second_at, 1e-6);
    };
    expect(30, 40);
    write({{offset, "9"}});
    expect(34, 44);
    write({{offset, "7"}, {place, "31"}});  // typed in the same step
    expect(31, 43);
    write({{place, "30"}});
    expect(30, 44);
}

TEST_F(PlacedByFormula, ANumberThatIsWrittenAnewReachesOtherBodies) {
    name(add("Body top", {30, 10, 20}, "3", "2", false), "x", "place");
    MODL_feature* base = make("Sketch", {}, {{"depth", 30}, {"width", 20}}, "Panel base");
    make("Extrude", {base}, {{"height", 3}}, "Panel");
    ASSERT_EQ(UPDATE_do_update(), 0);
    write({{named("Panel")->GetExpression("height"), "place"}});
    write({{offset, "9"}});
    EXPECT_NEAR(Zelt::form(find("Panel top")->GetShape())->at.origin.z, 34, 1e-6);
}

// It counts as the boss does, which goes with the body.
TEST_F(PlacedByFormula, OnABoss) {
    const std::string boss = add("Body top", middle("Body top"), "16", "5", true)->GetUserObjectName();
    write({{offset, "6"}});
    const std::string called = add(boss + " top", middle(boss + " top"), "3", "2", false)->GetUserObjectName();
    write({{named(called)->GetExpression("x"), "offset + 30"}});
    EXPECT_NEAR(stands(called), 36, 1e-6);
    write({{offset, "9"}});
    EXPECT_NEAR(stands(called), 39, 1e-6);
    EXPECT_NEAR(stands(boss), 39, 1e-6);
    write({{named(boss)->GetExpression("x"), "offset + 28"}, {sketch->GetExpression("y"), "5"}});
    save_and_open(&part);
    write({{EXP_generic_ask_exp_of_var(part, "offset"), "4"}});
    EXPECT_NEAR(stands(called), 34, 1e-6);
    EXPECT_NEAR(stands(boss), 32, 1e-6);
    EXPECT_NEAR(MODL_ask_own_start(named(called))->origin.y, 25, 1e-6);
    write({{named(called)->GetExpression("x"), "33"}});  // a number counts as that of the boss does
    write({{EXP_generic_ask_exp_of_var(part, "offset"), "5"}});
    EXPECT_NEAR(stands(called), 34, 1e-6);
}

// In a part of before.
class MovedTwice : public PlacedByFormula {
protected:
    // In one update: does it say that the hole has moved twice?
    bool tells(const Formulas& formulas) {
        std::vector<tag_t> told;
        const Connection heard = MODL_when_moved_twice().connect([&](tag_t feature) { told.push_back(feature); });
        write(formulas);
        EXPECT_THAT(told, testing::AnyOf(IsEmpty(), ElementsAre(hole->tag())));
        forget("by_formula", std::vector<std::string>());
        forget("says_place", false);
        return !told.empty();
    }

    MODL_feature* hole = add("Body top", middle("Body top"), "3", "2", false);
};

TEST_F(MovedTwice, OnlyWhereBodyAndFormulaCountOnTheSameChange) {
    EXP_generic *const x = hole->GetExpression("x"), *const pitch = EXP_create(part, "pitch", "4");
    EXPECT_FALSE(tells({{x, "width / 2"}}));
    EXPECT_FALSE(tells({{offset, "9"}, {width, "70"}}));
    EXPECT_FALSE(tells({{offset, "2"}, {x, "31"}}));
    EXPECT_FALSE(tells({{x, "offset + 20"}}));
    EXPECT_TRUE(tells({{offset, "12"}}));

    EXP_create(part, "step", "2 * pitch");
    EXPECT_FALSE(tells({{x, "step + width / 2"}, {offset, "pitch + 1"}}));
    EXPECT_FALSE(tells({{offset, "pitch + 2"}, {width, "60"}}));  // the pitch is the same
    EXPECT_TRUE(tells({{pitch, "5"}}));
    EXPECT_FALSE(tells({{sketch->GetExpression("angle"), "40"}}));
}

TEST_F(MovedTwice, WithItsBodyBeforeItGetsAFormula) {
    EXP_create(part, "place", "30");
    EXP_generic* const x = hole->GetExpression("x");
    EXPECT_FALSE(tells({{x, "place - 1"}}));
    EXPECT_FALSE(tells({{x, "31"}}));
    EXPECT_FALSE(tells({{offset, "9"}}));
    EXPECT_FALSE(tells({{x, "32"}}));
    EXPECT_TRUE(tells({{x, "place"}}));
}

TEST_F(MovedTwice, ByAnotherPartThatHasChangedBefore) {
    const tag_t frame = PART_create("frame", "", PART_metric);
    EXP_generic* const length = EXP_create(frame, "length", "40");
    EXP_create(frame, "half", "length / 2");
    EXP_create(frame, "third", "length / 3");
    EXPECT_FALSE(tells({{offset, "frame::half"}}));
    for (const auto& [place, changed] : {std::pair("frame::half + 20", "50"), {"frame::third + 20", "60"}}) {
        EXPECT_FALSE(tells({{hole->GetExpression("x"), place}}));
        DUC_set_interpart_delay(true);
        EXPECT_FALSE(tells({{length, changed}}));
        DUC_set_interpart_delay(false);
        EXPECT_TRUE(tells({})) << place;
        EXPECT_FALSE(tells({})) << place;
    }
}

TEST_F(MovedTwice, ABodyOnAnother) {
    MODL_feature* upper = put_upper_on("Body top", 90, 5, 3);
    EXP_generic *const height = name(body, "height", "height"), *const aside = name(upper, "x", "aside");
    hole = add("Upper side 1", middle("Upper side 1"), "3", "2", false);
    EXP_generic *const x = hole->GetExpression("x"), *const y = hole->GetExpression("y");
    EXPECT_FALSE(tells({{x, "width / 2 + 10"}, {y, "height + 10"}}));
    EXPECT_FALSE(tells({{aside, "9"}, {width, "70"}}));  // of the lower one, which doesn't move this one aside
    EXPECT_TRUE(tells({{height, "25"}}));
}

TEST_F(MovedTwice, WithABodyThatIsHeldByItsFarSide) {
    MODL_feature* panel = put_panel();
    hold(panel, RPO_parallel_at_distance, {find("Base side 2")}, {find("Panel base side 2")}, 0);
    EXP_generic* const wide = name(panel, "width", "wide");
    hole = add("Panel top", middle("Panel top"), "3", "2", false);
    EXPECT_FALSE(tells({{hole->GetExpression("x"), "65 - wide + 8"}}));
    EXPECT_TRUE(tells({{wide, "30"}}));
}

TEST_F(MovedTwice, OnABoss) {
    const std::string boss = add("Body top", middle("Body top"), "16", "5", true)->GetUserObjectName();
    hole = add(boss + " top", middle(boss + " top"), "3", "2", false);
    EXPECT_FALSE(tells({{offset, "7"}}));
    EXPECT_FALSE(tells({{hole->GetExpression("x"), "offset + 30"}}));
    EXPECT_TRUE(tells({{offset, "9"}}));
}

// Its body turns in the same update. That is clear as long as only one angle can have turned it.
TEST_F(MovedTwice, AlsoWhereTheFormulaSaysWhereItStands) {
    write({{hole->GetExpression("x"), "offset + 20"}});
    EXPECT_FALSE(tells({{offset, "12"}, {sketch->GetExpression("angle"), "30"}}));

    std::string reason;
    MODL_feature* plane = DATUM_offset_plane::Create(find("Body top"), "1", &reason);
    ASSERT_TRUE(plane) << reason;
    MODL_feature* upper =
        make("Sketch", {plane}, {{"angle", 10}, {"depth", 40}, {"width", 90}, {"x", 5}}, "Upper base");
    make("Extrude", {upper}, {{"height", 20}}, "Upper");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXP_generic* const aside = name(upper, "x", "aside");
    hole = add("Upper top", middle("Upper top"), "3", "2", false);
    write({{hole->GetExpression("x"), "aside + 20"}});
    EXPECT_TRUE(tells({{aside, "9"}, {upper->GetExpression("angle"), "30"}}));
}

// Whoever drills a tilted rail and counts on its slope thinks of the part's axes. Along an untilted one he doesn't.
TEST_F(MovedTwice, ByTheAngleThatTheFormulaCountsOn) {
    EXP_generic* const slope = EXP_create(part, "slope", "0");
    EXPECT_FALSE(tells({{sketch->GetExpression("angle"), "slope"}, {hole->GetExpression("x"), "slope + 30"}}));
    EXPECT_FALSE(tells({{slope, "5"}}));
    write({{hole->GetExpression("x"), "30"}});
    hole = add("Body top", middle("Body top"), "3", "2", false);
    EXPECT_FALSE(tells({{hole->GetExpression("x"), "slope + 25"}}));
    EXPECT_TRUE(tells({{slope, "7"}}));
    EXPECT_FALSE(tells({{hole->GetExpression("x"), "32"}, {slope, "5"}}));
}

// It is picked where it stands, and goes with what waits when that is built together with it.
TEST_F(Carried, WhatIsPutOnAFaceWhileValuesWait) {
    struct Case {
        std::string face, turn;
        bool is_older_file, opened_so;
    };
    for (const auto& [face, turn, is_older_file, opened_so] : {Case{"Body side 2", "70", false, false},
                                                               {"Body side 3", "200", false, true},
                                                               {"Body side 4", "-20", true, false}}) {
        if (is_older_file) open_as_older_file();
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
    hold(boss, RPO_horizontal, RPO_refer(find("Body side 1 / top"), RPO_end, {5, 3, 20}),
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
    const RPO_reference_s corner = RPO_refer(find("Base side 1"), RPO_end, {5, 3, 0});
    std::map<double, MODL_feature*> bosses;
    for (const auto& [along, reference] : {std::pair(10., find("Compass side 1 / top")), std::pair(18., line)}) {
        MODL_feature* boss = bosses[along] = add("Body top", {along + 25, 23, 20}, "4", "5", true);
        const RPO_reference_s rim{find("Body top / " + boss->GetUserObjectName() + " side"), RPO_centre};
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
    auto* second = RPO_dimension::Create(boss, RPO_horizontal, RPO_refer(find("Base side 1"), RPO_end, {5, 3, 0}), rim);
    second->SetHorizontal({1, 0, 0}, find("Compass side 1 / top"));
    second->Drive(EXP_create(part, "second", "10"));
    ASSERT_EQ(set(compass, 0, "30"), 0);
    DUC_delay_model(part, true);
    ASSERT_TRUE(EXP_edit(boss->GetExpression("diameter"), "4.0"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_FALSE(DUC_is_waiting(boss->tag()));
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
    expect_all_stay({boss});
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

}  // namespace
