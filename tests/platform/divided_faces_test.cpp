// A face or an edge that is divided stays one for all that refers to it, while lists and picks have its pieces.
#include <cmath>
#include <numbers>
#include <random>

#include "featurecore/delete_cm.h"
#include "modelstore/solid_pieces.h"
#include "spacework/point_methods.h"
#include "tests/support/model.h"
#include "tests/support/save_and_open.h"
#include "undoledger/undo.h"
#include "zelt/heal.h"
#include "zelt/mesh.h"

using namespace QDS;
using testing::Contains;
using testing::Key;
using testing::Not;

namespace {

constexpr int red = 186, blue = 211;
constexpr double degree = std::numbers::pi / 180;

class DividedFaces : public Model {
protected:
    MODL_feature* sketch = make("Sketch", {make("Datum Plane", {})}, {{"width", 80}, {"depth", 40}});
    MODL_feature* block = make("Extrude", {sketch}, {{"height", 12}});
    MODL_feature* hole = make("Hole", {block}, {{"depth", 40}, {"diameter", 8}, {"x", 40}, {"y", 20}});
    RM_entity *top, *edge;

    DividedFaces() {
        UPDATE_do_update();
        top = find("Extrude top");
        edge = find("Extrude side 1 / top");
    }
    void divide() { EXPECT_EQ(set(hole, 1, "50"), 0); }  // the plate is cut in two
    void heal() { EXPECT_EQ(set(hole, 1, "8"), 0); }
    MODL_feature* bite(MODL_feature* disc, double at, double diameter, const char* name) {  // at its rim
        const double x = 20 * std::cos(at * degree), y = 20 * std::sin(at * degree);
        return make("Hole", {disc}, {{"depth", 5}, {"diameter", diameter}, {"x", x}, {"y", y}}, name);
    }
    MODL_feature* drill(double x, const char* name) {  // through the edge of the plate
        return make("Hole", {block}, {{"depth", 12}, {"diameter", 4}, {"x", x}, {"y", 0}}, name);
    }
    MODL_feature* make_grooved_boss(double width, double upper_x) {  // answers the upper groove
        make("Boss", {block}, {{"diameter", 8}, {"height", 40}, {"x", 10}, {"y", 10}})->AddEdge(top);
        EXPECT_EQ(UPDATE_do_update(), 0);
        MODL_feature* upper = nullptr;
        for (const auto& [name, x] : {std::pair("Lower", 8.), {"Upper", upper_x}}) {
            upper = make("Groove", {block}, {{"depth", 1}, {"width", width}, {"x", x}}, name);
            upper->AddEdge(find("Boss side"));
        }
        EXPECT_EQ(UPDATE_do_update(), 0);
        return upper;
    }
    static double size(const RM_entity* entity) { return mass(entity->GetShape())->amount; }
};

TEST_F(DividedFaces, AreOneForWhoeverRefersToThem) {
    const auto before = tags();
    const double whole_length = size(edge);
    divide();
    EXPECT_THAT(tags(), Not(Contains(Key("Extrude top"))));
    EXPECT_NEAR(size(top), size(find("Extrude top at side 2")) + size(find("Extrude top at side 4")), 1e-6);
    EXPECT_EQ(Zelt::form(top->GetShape())->kind, Zelt::a_plane);
    EXPECT_EQ(ES_ask_edges_of_face(top->tag()).size(), 8);
    EXPECT_THAT(FREC_ask_rm_children(block), Contains(top->tag()));  // by which Delete finds its users

    const auto along = Zelt::form(edge->GetShape());
    EXPECT_NEAR(along->u1 - along->u0, whole_length, 1e-6);  // over the gap
    EXPECT_LT(size(edge), whole_length - 1);
    const Zelt::Vec3 in_the_last_piece{79, 0, 12};
    EXPECT_NEAR(length(Zelt::project(edge->GetShape(), in_the_last_piece)->point - in_the_last_piece), 0, 1e-6);
    heal();
    EXPECT_EQ(tags(), before);
}

TEST_F(DividedFaces, HavePointsThatStayOnceAPieceIsPartOfTheWhole) {
    divide();
    RM_entity *left = find("Extrude side 1 / top at side 4"), *right = find("Extrude side 1 / top at side 2");
    std::vector<tag_t> points;
    const auto put = [&](const RM_entity* piece, double share) {
        tag_t scalar = NULL_TAG;
        EXPECT_EQ(SO_create_fixed(part, share, &scalar), 0);
        const POINT_on_curve_parms method(piece->tag(), scalar);
        EXPECT_EQ(SO_create(part, method, SO_after_modeling, &points.emplace_back()), 0);
    };
    const auto expect = [&](const std::vector<double>& places, const char* when) {
        for (std::size_t i = 0; i < places.size(); ++i)
            EXPECT_NEAR(ES_ask_coordinates_of_point(points[i]).x, places[i], 1e-6) << when;
    };
    put(left, 0.5);
    put(left, 1);
    put(right, 0.5);
    expect({12.5, 25, 67.5}, "in two");
    heal();
    expect({12.5, 25, 67.5}, "whole");
    ASSERT_EQ(set(sketch, 1, "160"), 0);
    expect({25, 50, 135}, "longer");
    ASSERT_EQ(set(sketch, 1, "80"), 0);
    put(left, 0.25);  // of the whole
    ASSERT_EQ(set(hole, 1, "58"), 0);
    expect({9.5, 19, 70.5, 20}, "in two again");
}

// The corner that a hole cuts off touches nothing that the rest doesn't touch, too.
TEST_F(DividedFaces, AreNotTakenForOneOfTheirPieces) {
    top->SetColor(red);
    const auto before = tags();
    edit(hole, 1, "40");
    edit(hole, 2, "60");
    ASSERT_EQ(set(hole, 3, "5"), 0);
    RM_entity *rest = find("Extrude top at side 3"), *corner = find("Extrude top (1)");
    ASSERT_TRUE(rest && corner);
    EXPECT_EQ(rest->GetColor(), red);
    EXPECT_EQ(corner->GetColor(), red);
    EXPECT_NEAR(size(top), size(rest) + size(corner), 1e-6);
    edit(hole, 2, "40");
    edit(hole, 3, "20");
    heal();
    EXPECT_EQ(tags(), before);
}

TEST_F(DividedFaces, LendTheirPiecesLookNameAndAttributes) {
    top->SetColor(red);
    top->SetName("Seat");
    top->SetUserAttribute("Finish", "ground");
    divide();
    RM_entity *one = find("Seat at Extrude side 2"), *other = find("Seat at Extrude side 4");
    ASSERT_TRUE(one && other);
    EXPECT_EQ(one->GetColor(), red);
    EXPECT_EQ(Attr::GetUserAttribute(one->tag(), "Finish"), Attr::Value("ground"));
    EXPECT_FALSE(one->IsCustomized());

    one->SetColor(blue);
    one->SetName("Left");
    one->SetUserAttribute("Count", 2);  // beside those it had
    EXPECT_EQ(Attr::GetUserAttribute(one->tag(), "Finish"), Attr::Value("ground"));
    EXPECT_EQ(Attr::GetUserAttribute(other->tag(), "Count"), std::nullopt);
    top->SetColor(RM_inherited);
    EXPECT_EQ(other->GetColor(), find("Extrude body")->GetColor());
    heal();
    EXPECT_EQ(find("Seat"), top);
    EXPECT_FALSE(find("Left"));
    divide();
    EXPECT_EQ(find("Left"), one);
    EXPECT_EQ(one->GetColor(), blue);
}

TEST_F(DividedFaces, StayOneInAFileAndThroughUndo) {
    const double whole_area = size(top);
    top->SetColor(red);
    const auto before = tags();
    UNDO_QD_set_mark(UNDO_visible, "Divide");
    divide();
    const double area = size(top);
    UNDO_undo_latest();
    EXPECT_EQ(tags(), before);
    EXPECT_EQ(size(top), whole_area);
    divide();

    const int number = top->GetNumber();
    save_and_open(&part);
    top = TAG_ask<RM_entity>(PART_ask_member(part, number));
    EXPECT_NEAR(size(top), area, 1e-9);
    EXPECT_FALSE(top->IsListed());
    EXPECT_EQ(find("Extrude top at side 4")->GetColor(), red);
    ASSERT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, "p5"), "8"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(find("Extrude top"), top);
    EXPECT_NEAR(size(top), whole_area, 1e-9);
}

TEST_F(DividedFaces, AreBlendedAndBuiltOnAsOne) {
    MODL_feature* blend = make("Edge Blend", {block}, {{"radius", 2}});
    blend->AddEdge(edge);
    ASSERT_EQ(UPDATE_do_update(), 0);
    divide();
    EXPECT_TRUE(find("Edge Blend (Extrude side 1 / top) at side 2"));
    EXPECT_TRUE(find("Edge Blend (Extrude side 1 / top) at side 4"));
}

// A bore across another hole has two walls from the start, until that hole is gone.
TEST_F(DividedFaces, HaveAnObjectOfTheirOwnAlsoWhenTheyWereBornInPieces) {
    MODL_feature* bore = make("Hole", {block}, {{"depth", 40}, {"diameter", 2}, {"x", 40}, {"y", 6}}, "Bore");
    bore->AddEdge(find("Extrude side 1"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const char* names[] = {"Bore wall at Extrude side 1", "Bore wall at Extrude side 3", "Hole wall / Bore wall (1)"};
    RM_entity* pieces[] = {find(names[0]), find(names[1]), find(names[2])};
    ASSERT_TRUE(pieces[0] && pieces[1] && pieces[2]);
    const double area = size(pieces[0]);
    for (RM_entity* piece : pieces) piece->SetColor(red);
    pieces[1]->SetColor(blue);

    const auto suppress = [](MODL_feature* feature, bool suppressed) {
        feature->SetSuppressed(suppressed);
        ASSERT_EQ(UPDATE_do_update(), 0);
    };
    for (const bool bore_sleeps : {false, true, false}) {
        suppress(bore, bore_sleeps);  // born again in pieces
        suppress(bore, false);
        suppress(hole, true);
        RM_entity* wall = find("Bore wall");
        ASSERT_TRUE(wall);
        EXPECT_FALSE(wall->IsCustomized());
        EXPECT_NEAR(size(pieces[0]), size(wall), 1e-6);
        if (bore_sleeps) suppress(bore, true);
        if (bore_sleeps) suppress(bore, false);
        suppress(hole, false);
        for (int i = 0; i < 3; ++i) EXPECT_EQ(find(names[i]), pieces[i]) << names[i];
        EXPECT_NEAR(size(pieces[0]), area, 1e-6);
    }
}

// One of the new pieces gets the name that the divided one had.
TEST_F(DividedFaces, MayBePiecesThemselves) {
    edit(sketch, 1, "160");
    divide();
    MODL_feature* second = make("Hole", {block}, {{"depth", 40}, {"diameter", 4}, {"x", 110}, {"y", 20}}, "Second");
    ASSERT_EQ(UPDATE_do_update(), 0);
    RM_entity *right = find("Extrude top at side 2"), *rim = find("Extrude side 1 / top at side 2");
    ASSERT_TRUE(right && rim);
    const double length = size(rim), area = size(right);
    right->SetColor(red);
    rim->SetColor(blue);
    const auto check = [&] {
        RM_entity *middle = find("Extrude top at Hole wall and Second wall"), *rest = find("Extrude top at side 2");
        const RM_entity* left = find("Extrude top at side 4");
        ASSERT_TRUE(middle && rest && left);
        EXPECT_NE(rest, right);
        EXPECT_NEAR(size(right), size(middle) + size(rest), 1e-6);
        EXPECT_EQ(RM_ask_present(right).size(), 2u);
        EXPECT_LT(size(rim), length - 1);
        for (const RM_entity* piece : {middle, rest}) EXPECT_EQ(piece->GetColor(), red);
        EXPECT_NE(left->GetColor(), red);
    };
    for (int round = 0; round < 2; ++round) {
        ASSERT_EQ(set(second, 1, "50"), 0);
        check();
        ASSERT_EQ(set(second, 1, "51"), 0);
        check();
        heal();  // now the middle is one with the left
        divide();
        check();
        block->SetSuppressed(true);
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_TRUE(right->IsAsleep());
        block->SetSuppressed(false);
        ASSERT_EQ(UPDATE_do_update(), 0);
        check();
        ASSERT_EQ(set(second, 1, "4"), 0);
        EXPECT_EQ(find("Extrude top at side 2"), right);
        EXPECT_EQ(find("Extrude side 1 / top at side 2"), rim);
        EXPECT_NEAR(size(right), area, 1e-6);
        EXPECT_NEAR(size(rim), length, 1e-6);
    }
}

TEST_F(DividedFaces, CarryWhatStandsOnOneOfTheirPiecesAlsoWhenThatIsPartOfAnother) {
    edit(sketch, 1, "160");
    divide();
    MODL_feature* second = make("Hole", {block}, {{"depth", 40}, {"diameter", 50}, {"x", 110}, {"y", 20}}, "Second");
    make("Edge Blend", {block}, {{"radius", 2}})->AddEdge(find("Extrude side 1 / side 2"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    MODL_feature* third = make("Hole", {block}, {{"depth", 5}, {"diameter", 4}, {"x", 75}, {"y", 20}}, "Third");
    third->AddEdge(find("Extrude top at Hole wall and Second wall"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    second->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    ASSERT_EQ(set(third, 1, "3"), 0);
    EXPECT_TRUE(find("Third wall"));
}

// Two grooves change places, one after the other.
TEST_F(DividedFaces, KeepWhatLiesBetweenTwoCuts) {
    MODL_feature* boss = make("Boss", {block}, {{"diameter", 8}, {"height", 30}, {"x", 10}, {"y", 10}});
    boss->AddEdge(top);
    ASSERT_EQ(UPDATE_do_update(), 0);
    MODL_feature* grooves[2];
    for (int i = 0; i < 2; ++i) {
        grooves[i] = make("Groove", {block}, {{"depth", 1}, {"width", 2}, {"x", 8. + 10 * i}}, i ? "Upper" : "Lower");
        grooves[i]->AddEdge(find("Boss side"));
    }
    ASSERT_EQ(UPDATE_do_update(), 0);
    const char* names[] = {"Boss side at Extrude top", "Boss side at Lower top", "Boss side at top"};
    RM_entity* pieces[3];
    for (int i = 0; i < 3; ++i) {
        pieces[i] = find(names[i]);
        ASSERT_TRUE(pieces[i]) << names[i];
        pieces[i]->SetColor(red + i);
    }
    for (const auto& [groove, x] : {std::pair(1, "3"), {0, "23"}, {1, "26"}, {0, "8"}, {1, "18"}})
        ASSERT_EQ(set(grooves[groove], 2, x), 0);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(find(names[i]), pieces[i]) << names[i];

    // One that has gone, and comes back below, divides the lowest piece until it is above again.
    const double area = size(pieces[0]);
    grooves[1]->SetSuppressed(true);
    ASSERT_EQ(set(grooves[1], 2, "3"), 0);
    grooves[1]->SetSuppressed(false);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_LT(size(pieces[0]), area - 1);
    ASSERT_EQ(set(grooves[1], 2, "18"), 0);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(find(names[i]), pieces[i]) << names[i];
    EXPECT_NEAR(size(pieces[0]), area, 1e-6);
}

// A groove passes another and comes back, also to the middle of what lay between them.
TEST_F(DividedFaces, AreWhatTheyWereWhenAllPiecesAreBack) {
    MODL_feature* upper = make_grooved_boss(2, 28);
    RM_entity *between = find("Boss side at Lower top"), *highest = find("Boss side at top");
    ASSERT_TRUE(between && highest);
    between->SetColor(red);
    highest->SetColor(blue);
    const double area = size(between);
    for (const char* last : {"28", "15", "33"}) {
        for (const char* x : {"9", "3", "8.5", last}) ASSERT_EQ(set(upper, 2, x), 0) << x;
        EXPECT_EQ(find("Boss side at Lower top"), between) << last;
        EXPECT_EQ(find("Boss side at top"), highest) << last;
    }
    ASSERT_EQ(set(upper, 2, "3"), 0);
    const int number = between->GetNumber();
    save_and_open(&part);
    ASSERT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, "p17"), "28"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    between = TAG_ask<RM_entity>(PART_ask_member(part, number));
    EXPECT_EQ(find("Boss side at Lower top"), between);
    EXPECT_NEAR(size(between), area, 1e-6);
}

// A hole passes a pocket, and the pocket goes over to the other half. Names go with them.
TEST_F(DividedFaces, StayWhereTheyAreWhateverPassesBy) {
    MODL_feature* pocket = make("Hole", {block}, {{"depth", 4}, {"diameter", 20}, {"x", 40}, {"y", 5}}, "Pocket");
    MODL_feature* blend = make("Edge Blend", {block}, {{"radius", 6}});
    for (const char* corner : {"Extrude side 1 / side 2", "Extrude side 1 / side 4"}) blend->AddEdge(find(corner));
    edit(hole, 2, "20");
    ASSERT_EQ(set(hole, 3, "2"), 0);
    RM_entity* left = find("Extrude side 1 at Edge Blend (Extrude side 1 / side 4)");
    ASSERT_TRUE(left);
    left->SetColor(red);
    const double half_gap = std::sqrt(12), notch = 4 * std::sqrt(300);
    const auto check = [&](double x, double cut) {
        EXPECT_TRUE(left->IsListed());
        EXPECT_NEAR(size(left), 12 * (x - half_gap - 6) - cut, 1e-6) << x;
    };
    check(20, 0);
    for (const auto& [x, pocket_x, cut] : {std::tuple(62, 40, notch), {45, 60, 0.}, {45, 25, notch}, {20, 50, 0.}}) {
        edit(pocket, 2, std::to_string(pocket_x));
        UNDO_QD_set_mark(UNDO_visible, "Pass");
        ASSERT_EQ(set(hole, 2, std::to_string(x)), 0);
        check(x, cut);
    }
    UNDO_undo_latest();
    check(45, notch);
}

// The hole between the halves closes for a while, and another one is drilled meanwhile.
TEST_F(DividedFaces, FindThemselvesAgainBesideANewCut) {
    edit(hole, 2, "52");
    divide();
    RM_entity *left = find("Extrude side 1 at side 4"), *right = find("Extrude side 1 at side 2");
    ASSERT_TRUE(left && right);
    left->SetColor(red);
    right->SetColor(blue);
    heal();
    MODL_feature* second = make("Hole", {block}, {{"depth", 40}, {"diameter", 4}, {"x", 75}, {"y", 0}}, "Second");
    ASSERT_EQ(UPDATE_do_update(), 0);
    divide();
    EXPECT_NEAR(size(left), 37 * 12, 1e-6);
    EXPECT_NEAR(size(right), (13 - 4) * 12, 1e-6);

    // A later cut divides what the halves are by then.
    ASSERT_EQ(set(second, 3, "20"), 0);
    ASSERT_EQ(set(hole, 2, "28"), 0);
    edit(second, 2, "55");
    ASSERT_EQ(set(second, 3, "0"), 0);
    EXPECT_NEAR(size(left), 13 * 12, 1e-6);
    EXPECT_NEAR(size(right), (37 - 4) * 12, 1e-6);
}

// A hole goes away, and comes back among the pieces on the other side of two others.
TEST_F(DividedFaces, StayWithWhatHasNotChanged) {
    MODL_feature* first = make("Hole", {block}, {{"depth", 40}, {"diameter", 8}, {"x", 20}, {"y", 0}}, "First");
    make("Hole", {block}, {{"depth", 40}, {"diameter", 8}, {"x", 45}, {"y", 0}}, "Second");
    edit(hole, 2, "65");
    ASSERT_EQ(set(hole, 3, "0"), 0);
    RM_entity* between = find("Extrude side 1 at First wall and Second wall");
    RM_entity* last = find("Extrude side 1 at side 2");
    ASSERT_TRUE(between && last);
    between->SetColor(red);
    last->SetColor(blue);
    ASSERT_EQ(set(hole, 3, "20"), 0);
    ASSERT_EQ(set(first, 2, "22"), 0);
    edit(hole, 2, "10");
    ASSERT_EQ(set(hole, 3, "0"), 0);
    EXPECT_NEAR(size(between), (41 - 26) * 12, 1e-6);
    EXPECT_NEAR(size(last), (80 - 49) * 12, 1e-6);
    edit(hole, 2, "65");
    ASSERT_EQ(set(first, 2, "20"), 0);
    EXPECT_NEAR(size(between), (41 - 24) * 12, 1e-6);
    EXPECT_NEAR(size(last), (80 - 69) * 12, 1e-6);
}

// Whoever refers to what lies between two bores has all of it, whichever bores come, go and move, also several at once.
TEST_F(DividedFaces, HaveWhatLiesBetweenTheirCutsWhicheverOfTheseAreThere) {
    edit(sketch, 1, "120");
    struct Bore {
        int number;
        double x;
        bool is_there = true;
    };
    std::vector<Bore> bores;
    const auto drill = [&](double x) {
        const std::string name = "Bore " + std::to_string(bores.size());
        const Parameters sizes{{"depth", 40}, {"diameter", 4}, {"x", x}, {"y", 0}};
        bores.push_back({make("Hole", {block}, sizes, name.c_str())->GetNumber(), x});
    };
    const auto feature = [&](const Bore& bore) { return TAG_ask<MODL_feature>(PART_ask_member(part, bore.number)); };
    for (int i = 1; i < 8; ++i) drill(15 * i);
    ASSERT_EQ(UPDATE_do_update(), 0);

    struct Piece {
        int number, bore;  // the one before it; -1 at the left end
        double height;
    };
    std::vector<Piece> pieces;
    for (const auto& [name, tag] : tags()) {
        auto* piece = TAG_ask<RM_entity>(tag);
        const bool is_face = name.starts_with("Extrude side 1 at");
        if (!is_face && !name.starts_with("Extrude side 1 / top at")) continue;
        const double middle = mass(piece->GetShape())->axes.origin.x;
        pieces.push_back({piece->GetNumber(), int(middle / 15) - 1, is_face ? 12. : 1.});
        piece->SetColor(red);
    }
    ASSERT_EQ(pieces.size(), 16u);

    const auto length_after = [&](int bore) {
        double left = bore < 0 ? 0 : bores[bore].x, right = bore == 6 ? 120 : bores[bore + 1].x, gaps = 0;
        const auto is_away = [&](int one) { return one >= 0 && one < 7 && !bores[one].is_there; };
        const double from = left, to = right;
        if (is_away(bore)) left = 0;
        if (is_away(bore + 1)) right = 120;
        for (const Bore& other : bores) {
            if (other.is_there && other.x < from) left = std::max(left, other.x);
            if (other.is_there && other.x > to) right = std::min(right, other.x);
        }
        for (const Bore& other : bores)
            if (other.is_there)
                gaps += other.x == left || other.x == right ? 2 : other.x > left && other.x < right ? 4 : 0;
        return right - left - gaps;
    };
    std::mt19937 random{1};
    for (int step = 0; step < 24; ++step) {
        if (step == 8) drill(53);
        if (step == 16) save_and_open(&part);
        for (std::size_t i = 0; i < bores.size(); ++i) {
            Bore& bore = bores[i];
            bore.is_there = step % 3 == 2 || random() % 2;
            feature(bore)->SetSuppressed(!bore.is_there);
            if (step % 3 < 2 || i == 7) continue;
            bore.x = 15. * double(i + 1) + double(random() % 3);
            edit(feature(bore), 2, std::to_string(bore.x));
        }
        ASSERT_EQ(UPDATE_do_update(), 0);
        for (const auto& [number, bore, height] : pieces) {
            const auto* piece = TAG_ask<RM_entity>(PART_ask_member(part, number));
            ASSERT_NEAR(size(piece), length_after(bore) * height, 1e-6) << "step " << step << ", after " << bore;
        }
    }
}

// The bore's own faces and edges go before the body changes.
TEST_F(DividedFaces, KeepTheirPlaceWhenACutBesideThemIsDeleted) {
    ASSERT_EQ(set(hole, 3, "0"), 0);
    RM_entity *side = find("Extrude side 1 at side 2"), *rim = find("Extrude side 1 / top at side 2");
    ASSERT_TRUE(side && rim);
    side->SetColor(red);
    rim->SetColor(red);
    UPDATE_log_entity_to_delete(hole->tag());
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto drill = [&](double x, const char* name) {
        make("Hole", {block}, {{"depth", 40}, {"diameter", 4}, {"x", x}, {"y", 0}}, name);
        EXPECT_EQ(UPDATE_do_update(), 0);
    };
    drill(60, "Within");
    EXPECT_NEAR(size(side), (80 - 4) * 12, 1e-6);
    EXPECT_NEAR(size(rim), 80 - 4, 1e-6);
    drill(20, "Beside");
    EXPECT_NEAR(size(side), (80 - 22 - 4) * 12, 1e-6);
    EXPECT_NEAR(size(rim), 80 - 22 - 4, 1e-6);
}

// The lowest piece had its name already before the lower groove was cut, when it reached up to the other one.
TEST_F(DividedFaces, KeepTheirLookWhenTheirNeighbourIsCutAway) {
    MODL_feature* boss = make("Boss", {block}, {{"diameter", 8}, {"height", 40}, {"x", 10}, {"y", 10}});
    boss->AddEdge(top);
    ASSERT_EQ(UPDATE_do_update(), 0);
    MODL_feature* upper = make("Groove", {block}, {{"depth", 1}, {"width", 2}, {"x", 28}}, "Upper");
    upper->AddEdge(find("Boss side"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    MODL_feature* lower = make("Groove", {block}, {{"depth", 1}, {"width", 2}, {"x", 8}}, "Lower");
    lower->AddEdge(find("Boss side at Extrude top"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    RM_entity* lowest = find("Boss side at Extrude top");
    ASSERT_TRUE(lowest);
    lowest->SetColor(red);
    for (const char* width : {"20.5", "2"}) {
        ASSERT_EQ(set(lower, 1, width), 0);
        EXPECT_EQ(find("Boss side at Extrude top"), lowest) << width;
    }
    ES_ask_edges_of_face(lowest->tag());  // the other groove's edges go before the body changes
    UPDATE_log_entity_to_delete(upper->tag());
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(find("Boss side at Extrude top"), lowest);
}

// Its corner, too, touches only what the rest does.
TEST_F(DividedFaces, GiveTheirOwnLookToWhatAPieceIsDividedInto) {
    edit(hole, 1, "44");
    ASSERT_EQ(set(hole, 2, "20"), 0);
    RM_entity* right = find("Extrude top at side 1 and side 2");
    ASSERT_TRUE(right);
    right->SetColor(blue);
    MODL_feature* second = make("Hole", {block}, {{"depth", 40}, {"diameter", 40}, {"x", 60}, {"y", 5}}, "Second");
    ASSERT_EQ(UPDATE_do_update(), 0);
    RM_entity* rest = find("Extrude top at side 1 and side 2 and side 3");
    RM_entity* corner = find("Extrude top at side 1 and side 2 (1)");
    ASSERT_TRUE(rest && corner);
    EXPECT_EQ(rest->GetColor(), blue);
    EXPECT_EQ(corner->GetColor(), blue);
    EXPECT_NE(find("Extrude top at side 1 and side 4")->GetColor(), blue);
    ASSERT_EQ(set(second, 1, "4"), 0);
    EXPECT_EQ(find("Extrude top at side 1 and side 2"), right);
}

// A hole that was there before lets the bottom of a rod be seen again, and another one another piece of it.
TEST_F(DividedFaces, KeepTheirLookInsideAnotherBody) {
    MODL_feature* rod = make("Cylinder", {}, {{"diameter", 10}, {"height", 30}, {"x", 10}, {"y", 20}, {"z", 6}}, "Rod");
    MODL_feature* second = make("Hole", {block}, {{"depth", 40}, {"diameter", 8}, {"x", 60}, {"y", 20}}, "Second");
    ASSERT_EQ(UPDATE_do_update(), 0);
    RM_entity* bottom = find("Rod bottom");
    bottom->SetColor(red);
    make("Unite", {block, rod});
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_TRUE(bottom->IsAsleep());
    edit(second, 2, "16");
    ASSERT_EQ(set(hole, 2, "4"), 0);
    RM_entity *left = find("Rod bottom at Hole wall"), *right = find("Rod bottom at Second wall");
    ASSERT_TRUE(left && right);
    EXPECT_EQ(left->GetColor(), red);
    EXPECT_EQ(right->GetColor(), red);
    ASSERT_EQ(set(hole, 2, "40"), 0);
    EXPECT_EQ(find("Rod bottom"), bottom);
}

// Two bites out of a disc's rim leave two arcs, both from bite to bite.
TEST_F(DividedFaces, TwinsKeepTheirNumbersWhicheverIsLonger) {
    MODL_feature* disc = make("Cylinder", {}, {{"diameter", 40}, {"height", 5}}, "Disc");
    make("Hole", {disc}, {{"depth", 5}, {"diameter", 4}, {"x", 20}, {"y", 0}}, "Fixed");
    MODL_feature* wandering = make("Hole", {disc}, {{"depth", 5}, {"diameter", 4}, {"x", 0}, {"y", 20}}, "Wandering");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto before = tags();
    const auto arcs = [&] { return std::pair(size(find("Disc side / top (1)")), size(find("Disc side / top (2)"))); };
    const auto [first, second] = arcs();
    edit(wandering, 2, "0");
    ASSERT_EQ(set(wandering, 3, "-20"), 0);  // from a quarter turn to three
    EXPECT_EQ(tags(), before);
    EXPECT_NEAR(arcs().first, second, 1e-6);
    EXPECT_NEAR(arcs().second, first, 1e-6);
}

TEST_F(DividedFaces, AreGoneWithWhatLayBetweenTwoBites) {
    MODL_feature* disc = make("Cylinder", {}, {{"diameter", 40}, {"height", 5}}, "Disc");
    make("Hole", {disc}, {{"depth", 5}, {"diameter", 4}, {"x", 20}, {"y", 0}}, "Fixed");
    MODL_feature* near = make("Hole", {disc}, {{"depth", 5}, {"diameter", 4}, {"x", 16}, {"y", 12}}, "Near");
    ASSERT_EQ(UPDATE_do_update(), 0);
    RM_entity *between = find("Disc side / top (1)"), *rest = find("Disc side / top (2)");
    ASSERT_TRUE(between && rest);
    if (size(between) > size(rest)) std::swap(between, rest);
    for (RM_entity* arc : {between, rest}) arc->SetColor(red);
    const double length = size(between);
    for (const char* diameter : {"26", "34"}) {  // over a part of the other bite, and over all of it
        ASSERT_EQ(set(near, 1, diameter), 0);
        EXPECT_TRUE(between->IsAsleep()) << diameter;
        EXPECT_FALSE(rest->IsAsleep()) << diameter;
    }
    ASSERT_EQ(set(near, 1, "4"), 0);
    EXPECT_FALSE(between->IsAsleep());
    EXPECT_NEAR(size(between), length, 1e-6);
}

TEST_F(DividedFaces, KeepTheirEndWhereABiteIsAwayAndAnotherMoves) {
    MODL_feature* disc = make("Cylinder", {}, {{"diameter", 40}, {"height", 5}}, "Disc");
    bite(disc, 300, 4, "First");
    MODL_feature *second = bite(disc, 10, 4, "Second"), *third = bite(disc, 180, 4, "Third");
    ASSERT_EQ(UPDATE_do_update(), 0);
    RM_entity* arc = find("Disc side / top at First wall and Second wall");
    ASSERT_TRUE(arc);
    arc->SetColor(red);
    second->SetSuppressed(true);  // now it goes on to the third
    ASSERT_EQ(UPDATE_do_update(), 0);
    edit(third, 2, "0");
    ASSERT_EQ(set(third, 3, "20"), 0);  // at 90 degrees
    const double half_a_bite = 2 * std::asin(2. / 40);
    EXPECT_NEAR(size(arc), 20 * (150 * degree - 2 * half_a_bite), 1e-6);
}

// The last bore seems to have moved, since only one of its sides is left.
TEST_F(DividedFaces, AreGoneUnderAWiderBoreAlsoWhileAnotherIsAway) {
    MODL_feature* first = drill(20, "First");
    drill(50, "Middle");
    MODL_feature* last = drill(60, "Last");
    ASSERT_EQ(UPDATE_do_update(), 0);
    RM_entity* between = find("Extrude side 1 / top at Middle wall and Last wall");
    ASSERT_TRUE(between);
    between->SetColor(red);
    first->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    ASSERT_EQ(set(last, 1, "44"), 0);  // over the middle one and the end
    EXPECT_TRUE(between->IsAsleep());
    ASSERT_EQ(set(last, 1, "4"), 0);
    EXPECT_NEAR(size(between), 6, 1e-6);
}

TEST_F(DividedFaces, AreGoneWhereABiteIsMovedOverAnother) {
    MODL_feature* disc = make("Cylinder", {}, {{"diameter", 40}, {"height", 5}}, "Disc");
    bite(disc, 350, 2, "First");
    bite(disc, 180, 4, "Second");
    MODL_feature* third = bite(disc, 270, 12, "Third");
    ASSERT_EQ(UPDATE_do_update(), 0);
    RM_entity* arc = find("Disc side / top at First wall and Third wall");
    ASSERT_TRUE(arc);
    arc->SetColor(red);
    edit(third, 2, std::to_string(20 * std::cos(345 * degree)));
    ASSERT_EQ(set(third, 3, std::to_string(20 * std::sin(345 * degree))), 0);
    EXPECT_TRUE(arc->IsAsleep());
}

TEST_F(DividedFaces, EndAtTheMiddleOfABoreThatShowsOneSide) {
    MODL_feature *first = drill(20, "First"), *second = drill(45, "Second");
    ASSERT_EQ(UPDATE_do_update(), 0);
    RM_entity *between = find("Extrude side 1 at First wall and Second wall"),
              *rest = find("Extrude side 1 / top at side 2");
    ASSERT_TRUE(between && rest);
    for (RM_entity* piece : {between, rest}) piece->SetColor(red);
    ASSERT_EQ(set(first, 1, "10"), 0);
    ASSERT_EQ(set(second, 1, "56"), 0);  // from 17 on, so the first one's left side is left
    EXPECT_TRUE(between->IsAsleep());
    ASSERT_EQ(set(first, 2, "30"), 0);  // under the second one
    EXPECT_TRUE(between->IsAsleep());
    ASSERT_EQ(set(second, 1, "80"), 0);  // over the end, too
    EXPECT_TRUE(rest->IsAsleep());
    second->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(size(rest), 80 - 35, 1e-6);
}

TEST_F(DividedFaces, HaveWhatIsLeftWhereABoreWas) {
    MODL_feature *first = drill(20, "First"), *second = drill(45, "Second");
    ASSERT_EQ(UPDATE_do_update(), 0);
    RM_entity *start = find("Extrude side 1 / top at side 4"), *end = find("Extrude side 1 / top at side 2");
    ASSERT_TRUE(start && end);
    for (RM_entity* piece : {start, end}) piece->SetColor(red);
    first->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    ASSERT_EQ(set(second, 1, "60"), 0);  // over the first one's place
    EXPECT_NEAR(size(start), 15, 1e-6);
    ASSERT_EQ(set(second, 2, "28"), 0);  // and over the end there
    EXPECT_TRUE(start->IsAsleep());
    EXPECT_NEAR(size(end), 80 - 58, 1e-6);

    first->SetSuppressed(false);
    ASSERT_EQ(set(second, 1, "4"), 0);
    ASSERT_EQ(set(second, 2, "70"), 0);
    second->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    ASSERT_EQ(set(sketch, 1, "60"), 0);  // its place has gone with the end of the plate
    EXPECT_NEAR(size(end), 60 - 22, 1e-6);
}

TEST_F(DividedFaces, AreGoneWhereGroovesRunIntoEachOther) {
    MODL_feature* upper = make_grooved_boss(4, 18);
    RM_entity *between = find("Boss side at Lower top"), *highest = find("Boss side at top");
    ASSERT_TRUE(between && highest);
    for (RM_entity* piece : {between, highest}) piece->SetColor(red);
    const double highest_area = size(highest);
    ASSERT_EQ(set(upper, 2, "11"), 0);
    EXPECT_TRUE(between->IsAsleep());
    EXPECT_NEAR(size(highest), highest_area + 7 * 8 * std::numbers::pi, 1e-6);
    ASSERT_EQ(set(upper, 2, "20"), 0);
    EXPECT_FALSE(between->IsAsleep());
    EXPECT_NEAR(size(between), 8 * 8 * std::numbers::pi, 1e-6);
}

// The tool that goes through the plate gets longer with it.
TEST_F(DividedFaces, HaveAllOfABoreThatHealsWhileItsPlateGrows) {
    make("Hole", {block}, {{"diameter", 2}, {"x", 60}, {"y", 6}}, "Bore")->AddFace(find("Extrude side 1"));
    edit(hole, 2, "60");
    ASSERT_EQ(set(hole, 1, "20"), 0);
    RM_entity* piece = find("Bore wall at Extrude side 3");
    ASSERT_TRUE(piece);
    piece->SetColor(red);
    ASSERT_EQ(set(hole, 3, "0"), 0);  // side 1 has no piece any more
    edit(hole, 2, "120");
    edit(sketch, 1, "160");
    ASSERT_EQ(set(sketch, 0, "80"), 0);
    EXPECT_FALSE(piece->IsAsleep());
    EXPECT_NEAR(size(piece), 80 * 2 * std::numbers::pi, 1e-6);
}

// The rims of both bores are one feature's, and yet two cuts.
TEST_F(DividedFaces, EndAtABoreThatCoversARimBlendedWithAnother) {
    drill(20, "First");
    drill(45, "Second");
    ASSERT_EQ(UPDATE_do_update(), 0);
    MODL_feature* blend = make("Edge Blend", {block}, {{"radius", 1}});
    for (const char* rim : {"Extrude top / First wall", "Extrude top / Second wall"}) blend->AddEdge(find(rim));
    MODL_feature* third = drill(70, "Third");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const std::string rims = "Edge Blend (Extrude top / First wall) and Edge Blend (Extrude top / Second wall)";
    RM_entity* between = find("Extrude side 1 / top at " + rims);
    ASSERT_TRUE(between);
    between->SetColor(red);
    edit(third, 1, "16");
    ASSERT_EQ(set(third, 2, "45"), 0);
    EXPECT_NEAR(size(between), 45 - 8 - 23, 1e-6);
}

// The sides of a pointed arch are round about each other's foot, at 20 and 40.
TEST_F(DividedFaces, EndAtARoundSideWhereverItsAxisIs) {
    const Zelt::Vec3 left{20}, right{40}, up{0, 1}, out{0, 0, 1};
    const Zelt::Profile arch{{"left", *Zelt::arc({right, {-1}, up, -1 * out}, 20, 0, 60 * degree)},
                             {"right", *Zelt::arc({left, {1}, -1 * up, -1 * out}, 20, -60 * degree, 0)},
                             {"foot", *Zelt::line(right, left)}};
    make("Subtract", {block, MODL_create_body(part, "Arch", Zelt::extrude(0, arch, {}, 12)->shape)});
    MODL_feature* bore = drill(60, "Bore");
    ASSERT_EQ(UPDATE_do_update(), 0);
    RM_entity* start = find("Extrude side 1 / top at side 4");
    ASSERT_TRUE(start);
    start->SetColor(red);
    ASSERT_EQ(set(bore, 2, "10"), 0);
    EXPECT_NEAR(size(start), 20 - 4, 1e-6);  // on both sides of the bore
    ASSERT_EQ(set(bore, 1, "30"), 0);
    EXPECT_TRUE(start->IsAsleep());
}

// Beside a narrow bite the kernel leaves the side of a disc in two halves.
TEST_F(DividedFaces, GoOnOverASeam) {
    MODL_feature* disc = make("Cylinder", {}, {{"diameter", 40}, {"height", 5}}, "Disc");
    MODL_feature *first = bite(disc, 60, 2, "First"), *second = bite(disc, 200, 2, "Second");
    bite(disc, 280, 2, "Third");
    ASSERT_EQ(UPDATE_do_update(), 0);
    RM_entity *side = find("Disc side at First wall and Second wall"),
              *arc = find("Disc side / top at First wall and Second wall");
    ASSERT_TRUE(side && arc);
    for (RM_entity* piece : {side, arc}) piece->SetColor(red);
    for (MODL_feature* away : {first, second}) away->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    ASSERT_TRUE(find("Disc side (2)"));
    const double half_a_bite = 2 * std::asin(1. / 40), length = 20 * (360 * degree - 2 * half_a_bite);
    EXPECT_NEAR(size(arc), length, 1e-6);
    EXPECT_NEAR(size(side), 5 * length, 1e-6);
}

// A pocket takes a piece out of a bore's rim. The wall is whole below, so that it has a seam, which ends in the middle
// of what is left.
TEST_F(DividedFaces, HaveOneEdgeWhereASeamEnds) {
    make("Hole", {block}, {{"depth", 4}, {"diameter", 6}, {"x", 35}, {"y", 20}}, "Pocket");
    ASSERT_EQ(UPDATE_do_update(), 0);
    RM_entity* rim = find("Extrude top / Hole wall");
    ASSERT_TRUE(rim);
    const double turn = 2 * (std::numbers::pi - std::acos(0.8));
    const auto form = Zelt::form(rim->GetShape());
    EXPECT_EQ(form->kind, Zelt::a_circle);
    EXPECT_NEAR(form->u1 - form->u0, turn, 1e-6);
    EXPECT_NEAR(size(rim), 4 * turn, 1e-6);
    const Zelt::Vec3 middle = Zelt::evaluate(rim->GetShape(), (form->u0 + form->u1) / 2)->point;
    EXPECT_NEAR(length(middle - Zelt::Vec3{44, 20, 12}), 0, 1e-6);
    const double at = Zelt::project(rim->GetShape(), {40, 24, 12})->u;
    EXPECT_NEAR(std::abs(at - (form->u0 + form->u1) / 2), std::numbers::pi / 2, 1e-6);

    EXPECT_EQ(ES_ask_faces_of_edge(rim->tag()).size(), 2u);
    EXPECT_EQ(ES_ask_edges_of_face(top->tag()).size(), 6u);
    const auto mesh = Zelt::mesh(rim->GetWhole()->GetShape());
    const auto& drawn = (*mesh)->of(rim->GetShape()).points;
    ASSERT_GT(drawn.size(), 4u);
    for (std::size_t i = 1; i < drawn.size(); ++i) EXPECT_LT(length(drawn[i] - drawn[i - 1]), 2);
    EXPECT_NEAR(length(drawn.front() - drawn.back()), 8 * std::sin(turn / 2), 1e-6);

    auto healing = Zelt::begin_healing(rim->GetWhole()->GetShape(), {rim->GetShape()}, 0.01);
    ASSERT_TRUE(healing) << healing.error.text;
    ASSERT_TRUE(delete_redundant(healing.value));
    const auto is_rim = [&](const Zelt::Element& one) { return is_same_element(one.shape, healing->followed[0]); };
    EXPECT_EQ(std::ranges::count_if(Zelt::adopt(1, healing->body)->edges, is_rim), 1);

    const int number = rim->GetNumber();
    save_and_open(&part);
    rim = TAG_ask<RM_entity>(PART_ask_member(part, number));
    EXPECT_NEAR(size(rim), 4 * turn, 1e-6);
    ASSERT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, "p2"), "81"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(find("Extrude top / Hole wall"), rim);
}

}  // namespace
