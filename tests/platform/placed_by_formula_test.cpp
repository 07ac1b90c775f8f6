// A hole whose place has a formula, on a body that slides and grows.
#include <cmath>

#include "featureops/history.h"
#include "featureops/moved_twice.h"
#include "featureops/sizes.h"
#include "modelstore/duc.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_table.h"
#include "numerix/angles.h"
#include "tests/platform/placed_by_formula.h"
#include "undoledger/undo.h"

using namespace QDS;
using testing::DoubleNear;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pointwise;

// Whether the body carries the hole is decided by what the formula counts on. The body slides by 7
// here, and that way is added unless the formula contains, directly or through another expression,
// a size that moves the body along x; then its value is the place in the part. write() edits first
// and runs one update after, so sizes that change together reach the hole together.
TEST_F(PlacedByFormula, OnlyWhereItCountsOnWhatMovesTheBody) {
    EXP_create(part, "edge", "offset");
    EXP_create(part, "other", "10");
    write({{sketch->GetExpression("y"), "other"}});  // which moves it at right angles to the formula
    struct Case {
        const char* formula;
        double wanted;  // with an offset of 12 for 5, and a width of 80 for 60
    };
    // width / 2 becomes 40 and is carried by 7 to 47, while offset + 20 is 32 as it stands. edge
    // leads to offset, so the last is 12 + 40 - 1 = 51 with nothing added.
    for (const auto& [formula, wanted] :
         {Case{"30", 37}, {"width / 2", 47}, {"other + 20", 37}, {"offset + 20", 32}, {"edge + width / 2 - 1", 51}}) {
        write({{add("Body top", middle("Body top"), "3", "2", false)->GetExpression("x"), formula}});
        write({{offset, "12"}, {width, "80"}});
        EXPECT_NEAR(stands(), wanted, 1e-6) << formula;
        write({{offset, "5"}, {width, "60"}});
    }
}

// The width has to do with the drawer's way, but moves nothing while that is shut.
TEST_F(PlacedByFormula, InADrawerThatWasShut) {
    EXP_generic* const open = EXP_create(part, "open", "0");
    write({{offset, "open * width"}});
    EXP_generic* const x = add("Body top", middle("Body top"), "3", "2", false)->GetExpression("x");
    std::vector<tag_t> told;
    const Connection heard = MODL_when_moved_twice().connect([&](tag_t feature) { told.push_back(feature); });
    struct Case {
        const char* formula;
        double wanted;  // half open, with a width of 80 for 60
    };
    // With the body at 0.5 * 80 = 40, width / 2 is 40 in the body and stands at 80. offset + width
    // / 2 gives the same 80 by itself, and open * width + 20 gives 60: these name what moves the
    // body, so its 40 mustn't come on top.
    for (const auto& [formula, wanted] : {Case{"width / 2", 80},
                                          {"open * width + 20", 60},
                                          {"offset + width / 2", 80},
                                          {"if (open > 0) (70) else (20)", 70}}) {
        write({{x, "offset + 20"}});  // says where it stands, unlike some of those that come in its place
        write({{x, formula}});
        write({{open, "0.5"}});
        write({{width, "80"}});
        EXPECT_NEAR(stands(), wanted, 1e-6) << formula;
        write({{open, "0"}, {width, "60"}});
    }
    EXPECT_THAT(told, IsEmpty());
}

// Whose width is that of a room without its rims. The room's middle has to do with the shelf's place, but moves it only
// as far as its width doesn't. What a drawer is opened by doesn't fit it in.
TEST_F(PlacedByFormula, InAShelfThatIsFittedIn) {
    EXP_generic *const rim = EXP_create(part, "rim", "5"), *const open = EXP_create(part, "open", "0"),
                       *const wide = EXP_create(part, "wide", "70");
    EXP_create(part, "inset", "30");
    EXP_generic* const x = add("Body top", middle("Body top"), "3", "2", false)->GetExpression("x");
    std::vector<double> told;
    const Connection heard = MODL_when_taken_along().connect(
        [&](tag_t, const EXP_generic*, double stands, bool) { told.push_back(stands); });
    struct Case {
        const char *place, *formula;
        Formulas changes;  // one after the other
        double wanted;
        bool is_told;
        const char* length = "wide - 2 * rim";
    };
    // In the first, rim at 8 narrows the body to 54 and moves it to 8, but its middle stays 35,
    // and so does the hole. Where open is added to the place, its 9 are a true slide: 90 / 2 + 9 =
    // 54. In the one that stays by chance, 5 + 0.5 * 60 and 8 + 0.5 * 54 are both 35. In the last,
    // rim moves a body that can also slide, so the 3 count and the hole is told at 38.
    for (const auto& [place, formula, changes, wanted, is_told, length] :
         {Case{"(wide - width) / 2", "wide / 2", {{rim, "8"}}, 35, false},
          {"(wide - width) / 2", "wide / 2 - 10", {{rim, "8"}, {wide, "90"}}, 35, false},
          {"wide - (wide - 2 * rim) - rim", "wide / 2", {{rim, "8"}}, 35, false},
          {"(wide - width) / 2", "wide / 2", {{width, "wide - 16"}}, 35, false, "wide - 10"},
          {"(wide - width) / 2 + open", "wide / 2", {{open, "9"}, {wide, "90"}}, 54, false},
          {"rim + open * wide", "wide / 2", {{open, "0.5"}, {wide, "90"}}, 90, false},
          {"rim + open * width", "wide / 2", {{open, "0.5"}, {rim, "8"}}, 65, true},  // stays where it is by chance
          {"wide - width + open", "inset", {{open, "9"}, {wide, "90"}}, 39, false},   // and this one always does
          {"(wide - width) / 2 + open", "wide / 2", {{rim, "8"}}, 38, true}}) {
        SCOPED_TRACE(testing::Message() << place << ", " << formula << ", " << wanted);
        write({{rim, "5"}, {open, "0"}, {wide, "70"}, {offset, place}, {width, length}});
        write({{x, "30"}});
        write({{x, formula}});
        told.clear();
        for (const auto& change : changes) write({change});
        EXPECT_NEAR(stands(), wanted, 1e-6);
        EXPECT_EQ(told, is_told ? std::vector{wanted} : std::vector<double>());
    }

    // After a delay, when nobody knows any more what has changed.
    write({{rim, "5"}, {open, "0"}, {wide, "70"}, {offset, "rim + open"}, {width, "wide - 2 * rim"}});
    write({{x, "30"}});
    write({{x, "wide / 2"}});
    write({{open, "9"}});
    told.clear();
    // While the model is delayed, the write leaves its change waiting, and the empty one after it
    // builds with wide at 90. The hole has to come out at 45 + 9 = 54 all the same: its formula's
    // value and the 9 the drawer was opened by before.
    DUC_delay_model(part, true);
    write({{wide, "90"}});
    DUC_delay_model(part, false);
    write({});
    EXPECT_NEAR(stands(), 54, 1e-6);
    EXPECT_THAT(told, IsEmpty());
    write({{open, "0"}, {wide, "70"}});

    // Half open by a closed part, which nobody can shut to see what the rim does then.
    const tag_t chest = PART_create("chest", "", PART_metric);
    EXP_generic* const slide = EXP_create(chest, "slide", "0");
    write({{rim, "5"}, {wide, "70"}, {offset, "rim + \"chest\"::slide * width"}, {width, "wide - 2 * rim"}});
    write({{x, "30"}});
    write({{x, "wide / 2"}});
    write({{slide, "0.5"}});
    // slide keeps its 0.5 when chest is closed. With rim at 8 the body goes from 5 + 30 to 8 + 27,
    // which is 35 both times, and the hole stays at 65, 30 beside its formula. That place is told.
    PART_close(chest);
    told.clear();
    write({{rim, "8"}});
    EXPECT_THAT(told, ElementsAre(DoubleNear(65, 1e-6)));

    // What lies below takes it along.
    write({{rim, "5"}, {offset, "5"}, {width, "60"}});
    MODL_feature* const upper = put_upper_on("Body top", 60, 5, 3);
    // The upper body's place comes down to rim, since wide cancels out, and its length shrinks by
    // twice that, so the rim leaves the hole at 35. The lower body's slide from 5 to 12 isn't in
    // any of this and is added: 42.
    write({{upper->GetExpression("x"), "wide - (wide - 2 * rim) - rim"},
           {upper->GetExpression("width"), "wide - 2 * rim"}});
    write({{add("Upper top", middle("Upper top"), "3", "2", false)->GetExpression("x"), "wide / 2"}});
    write({{rim, "8"}});
    EXPECT_NEAR(stands(), 35, 1e-6);
    write({{offset, "12"}});
    EXPECT_NEAR(stands(), 42, 1e-6);
}

// "width / 2" may mean either. Whoever thinks of the other hears of it where it shows.
TEST_F(PlacedByFormula, ToldWhereItLeavesItsBody) {
    EXP_generic* const open = EXP_create(part, "open", "0");
    EXP_generic* const x = add("Body top", middle("Body top"), "3", "2", false)->GetExpression("x");
    std::vector<bool> stays;
    const Connection heard = MODL_when_left_body().connect([&](tag_t feature, const EXP_generic* place, bool is_there) {
        EXPECT_EQ(std::pair(feature, place), std::pair(last()->tag(), static_cast<const EXP_generic*>(x)));
        stays.push_back(is_there);
    });
    struct Case {
        const char *body, *written_at, *formula;
        Formulas changes;
        std::vector<bool> told;
        double wanted;  // of a width of 60
    };
    // The first is written while the body stands at 0.2 * 60 = 12, where width takes part in
    // moving it: width / 2 is a place in the part, and the hole stays at 30 when the drawer shuts.
    // Written at 0, the same formula is a place in the body and goes along to 30 + 30 = 60. The
    // plain 50 is carried as the body goes from 30 to 12, which makes it 32.
    for (const auto& [body, written_at, formula, changes, told, wanted] :
         {Case{"open * width", "0.2", "width / 2", {{open, "0"}}, {true}, 30},
          {"open * width", "0", "width / 2", {{open, "0.5"}}, {}, 60},
          {"open * width", "0", "width / 2", {{open, "0.5"}, {x, "width / 2 + 5"}}, {false}, 35},
          {"open * width", "0.5", "offset + 20", {{open, "0.2"}}, {}, 32},
          {"open * width", "0.5", "50", {{open, "0.2"}}, {}, 32},
          {"80 - width", "0", "offset + width - 10", {{width, "50"}, {width, "60"}}, {}, 70}}) {  // its far end stays
        // The formula of the case before is replaced first, before the body changes under it. The
        // order of these three writes decides at which opening the new formula is read.
        write({{x, "offset + 20"}});
        write({{offset, body}, {open, written_at}});
        write({{x, formula}});
        stays.clear();
        for (const auto& change : changes) write({change});
        EXPECT_EQ(stays, told) << body << ", " << formula;
        EXPECT_NEAR(stands(), wanted, 1e-6) << body << ", " << formula;
    }
}

// It goes along with the corner, however the ends have moved.
TEST_F(PlacedByFormula, ToldWhereANumberLeavesTheMiddleOfItsBody) {
    std::vector<const EXP_generic*> told;
    const Connection heard =
        MODL_when_off_middle().connect([&](tag_t, const EXP_generic* place) { told.push_back(place); });
    struct Case {
        const char* body;
        double beside_middle;
        Formulas changes;  // from a width of 60, in one update
        double wanted;
        bool is_told;
    };
    const Formulas wider{{width, "80"}};
    double y = 0;
    // For -width / 2 the body runs from -30 to 30 and then from -40 to 40: its middle stays 0, but
    // the hole goes with the corner to -10. Drilled 8 beside the middle it lands at -2, and as it
    // wasn't in the middle before, nobody is told. In the last, the hole is carried to 50 while
    // the middle goes to 60.
    for (const auto& [body, beside_middle, changes, wanted, is_told] :
         {Case{"-width / 2", 0, wider, -10, true},
          {"-width / 2", 8, wider, -2, false},
          {"-width", 0, wider, -50, true},
          {"width / 2", 0, wider, 70, true},
          {"0", 0, wider, 30, false},  // stays where its number says
          {"0", 0, {{offset, "20"}}, 50, false},
          {"0", 0, {{offset, "20"}, {width, "80"}}, 50, true}}) {
        SCOPED_TRACE(testing::Message() << body << ", " << beside_middle << ", " << wanted);
        write({{offset, body}, {width, "60"}});
        const double middle = MODL_ask_length(*offset) + 30;
        const MODL_feature* hole = add("Body top", {middle + beside_middle, y += 5, 20}, "3", "2", false);
        told.clear();
        write(changes);
        // Holes of earlier cases may leave the middle in the same update, so the messages about
        // this one are counted: one or none.
        EXPECT_EQ(std::ranges::count(told, hole->GetExpression("x")), is_told);
        EXPECT_NEAR(stands(), wanted, 1e-6);
    }
}

// The user has moved only the boss, and the hole is still in its middle.
TEST_F(PlacedByFormula, NotToldOfAHoleThatGoesWithItsBoss) {
    MODL_feature* const boss = add("Body top", middle("Body top"), "16", "5", true);
    const std::string top = boss->GetUserObjectName() + " top";
    add(top, middle(top), "3", "2", false);
    int told = 0;
    const Connection heard = MODL_when_off_middle().connect([&](tag_t, const EXP_generic*) { ++told; });
    write({{boss->GetExpression("x"), "42"}});  // for 35
    EXPECT_NEAR(stands(), 42, 1e-6);
    EXPECT_EQ(told, 0);
}

// Of all that was changed meanwhile, what has come of it counts. Not where the formula knows all that has changed.
TEST_F(PlacedByFormula, ToldOnceItIsBackWhereItsBodyHasMovedMeanwhile) {
    EXP_create(part, "open", "0.2");
    const std::string hole = add("Body top", middle("Body top"), "3", "2", false)->GetUserObjectName();
    write({{offset, "open * width"}});
    write({{named(hole)->GetExpression("x"), "width / 2"}});
    int told = 0;
    const Connection heard = MODL_when_left_body().connect([&](tag_t, const EXP_generic*, bool stays) {
        EXPECT_TRUE(stays);
        ++told;
    });
    using Change = std::pair<const char*, const char*>;
    const auto set = [this](const Change& change) {
        write({{EXP_generic_ask_exp_of_var(part, change.first), change.second}});
    };
    const auto leave_out = [this](const std::string& feature, bool is_out) {
        named(feature)->SetSuppressed(is_out);
        EXPECT_EQ(UPDATE_do_update(), 0);
    };
    struct Case {
        std::string left_out;
        std::vector<Change> changes;
        bool is_saved;
        int told;
    };
    // The body stands at 0.2 * 60 = 12 when the feature is left out. Shut, it has moved, and width
    // / 2 doesn't know of open, so that is told. Opened again to 0.2 there is nothing left to
    // tell, and a width of 80 moves the body by a size the formula names.
    for (const auto& [left_out, changes, is_saved, wanted] : {Case{hole, {{"open", "0"}, {"width", "80"}}, false, 1},
                                                              {"Body", {{"open", "0"}}, false, 1},
                                                              {hole, {{"open", "0"}, {"open", "0.2"}}, false, 0},
                                                              {hole, {{"width", "80"}}, false, 0},
                                                              {hole, {{"open", "0"}}, true, 1}}) {
        set({"open", "0.2"});
        set({"width", "60"});
        told = 0;
        leave_out(left_out, true);
        for (const Change& change : changes) set(change);
        if (is_saved) save_and_open(&part);
        EXPECT_EQ(told, 0);
        UNDO_QD_set_mark(UNDO_visible, "Back");
        leave_out(left_out, false);
        EXPECT_EQ(told, wanted) << left_out << ", " << changes.back().first;
        // The undo takes back the return and, with it, that it was told, so the second return
        // tells again; hence twice the wanted number. After that the hole goes out and back with
        // nothing changed between, and the count stays.
        UNDO_undo_latest();
        leave_out(left_out, false);
        EXPECT_EQ(told, 2 * wanted) << left_out << ", " << changes.back().first;
        leave_out(left_out, true);
        leave_out(left_out, false);
        EXPECT_EQ(told, 2 * wanted) << left_out << ", " << changes.back().first;
    }
}

// It counts as if that weren't turned. Its way in the part isn't that of its number then.
TEST_F(PlacedByFormula, ToldWhereItLeavesABodyThatHasTurned) {
    EXP_generic *const post = EXP_create(part, "post", "5"), *const angle = sketch->GetExpression("angle"),
                       *const aside = sketch->GetExpression("y");
    // 5 + 60 - 60 puts the body at 5. width is in its place, so 20 + width / 4 = 35 says where the
    // hole stands.
    write({{offset, "post + 60 - width"}});
    MODL_feature* hole = add("Body top", middle("Body top"), "3", "2", false);
    EXP_generic* const x = hole->GetExpression("x");
    int told = 0;
    const Connection heard = MODL_when_left_body().connect([&](auto...) { ++told; });
    struct Case {
        const char* formula;
        Formulas change;
        double way;  // in the body
        int told;
    };
    // The 7 that post adds move the body but not a hole at 20 + width / 4, so in the body it goes
    // back by 7 and is told. post + width / 4 grows by the same 7 and keeps its place in the body.
    // This has to come out alike at 0 and at 30 degrees.
    for (const char* turn : {"0", "30"})
        for (const auto& [formula, change, way, is_told] : {Case{"20 + width / 4", {{post, "12"}}, -7, 1},
                                                            {"20 + width / 4", {{aside, "9"}}, 0, 0},
                                                            {"post + width / 4", {{post, "12"}}, 0, 0},
                                                            {"post + width / 4", {{post, "12"}, {aside, "9"}}, 0, 0}}) {
            write({{x, formula}, {angle, "0"}});
            write({{angle, turn}});
            told = 0;
            const double before = place_of(hole).origin.x;
            write(change);
            EXPECT_EQ(told, is_told) << turn << ", " << formula;
            EXPECT_NEAR(place_of(hole).origin.x - before, way, 1e-6) << turn << ", " << formula;
            write({{post, "5"}, {aside, "0"}});
        }
}

// An end of its face may stay where it was, as at the pivot.
TEST_F(PlacedByFormula, ToldWhicheverWayItsBodyTurns) {
    EXP_generic* const rise = EXP_create(part, "rise", "0");
    EXP_create(part, "run", "60");
    write({{sketch->GetExpression("angle"), "atan(rise / run)"}});
    // run moves nothing while rise is 0, but it is in the body's angle, so run / 2 = 30 is a place
    // in the part. A rise of 12 turns the body by atan(12 / 60), about 11 degrees, and the hole
    // has to stay at x = 30, for -12 as well.
    write({{add("Body top", middle("Body top"), "3", "2", false)->GetExpression("x"), "run / 2"}});
    int told = 0;
    const Connection heard = MODL_when_left_body().connect([&](auto...) { ++told; });
    for (const char* turned : {"12", "-12"}) {
        write({{rise, "0"}});
        told = 0;
        write({{rise, turned}});
        EXPECT_EQ(told, 1) << turned;
        EXPECT_NEAR(stands(), 30, 1e-6) << turned;
    }
}

// Of all that moves the panel's body, its formula knows the width only.
TEST_F(PlacedByFormula, NotToldWhereItGoesAlongWithTheRestInABodyThatHasTurned) {
    MODL_feature* panel = put_panel();
    hold(panel, RPO_angular, {find("Base side 1")}, {find("Panel base side 1")}, 0);
    hold(panel, RPO_point_onto_point, {find("Base side 1"), RPO_end, true}, {find("Panel base side 1"), RPO_end}, 0);
    MODL_feature* hole = add("Panel top", middle("Panel top"), "3", "2", false);
    // The base ends at 5 + 60 = 65 and the panel is 20 wide, so 65 + 60 / 6 = 75 is its middle.
    write({{hole->GetExpression("x"), "65 + width / 6"}});
    write({{sketch->GetExpression("angle"), "30"}});
    int told = 0;
    const Connection heard = MODL_when_left_body().connect([&](auto...) { ++told; });
    const double before = place_of(hole).origin.x;
    // Slide and growth move the base's end, and the panel with it. In the panel the hole moves
    // just by what its formula gains, 66 / 6 - 10 = 1.
    write({{offset, "12"}, {width, "66"}});
    EXPECT_EQ(told, 0);
    EXPECT_NEAR(place_of(hole).origin.x - before, 1, 1e-6);
}

// A panel that hangs at the base's end by "gap + reach", and a hole that knows the reach only.
TEST_F(PlacedByFormula, ToldWhereItLeavesABodyOnAnother) {
    MODL_feature* panel = put_panel();
    EXP_generic *const gap = EXP_create(part, "gap", "0"), *const reach = name(panel, "width", "reach"),
                       *const angle = sketch->GetExpression("angle");
    hold(panel, RPO_angular, {find("Base side 1")}, {find("Panel base side 1")}, 0);
    EXP_generic* const apart =
        hold(panel, RPO_parallel_at_distance, {find("Base side 2")}, {find("Panel base side 4")}, 0)->GetExpression();
    hold(panel, RPO_perpendicular, {find("Base side 1")}, {find("Panel base side 1"), RPO_end}, 8);
    // Now the panel begins 0 + 20 beside the base's end, at 85, and 90 + 20 / 4 = 95 is its
    // middle. reach both sizes the panel and moves it, while gap moves it without the formula's
    // knowing.
    write({{apart, "gap + reach"}});
    MODL_feature* hole = add("Panel top", middle("Panel top"), "3", "2", false);
    write({{hole->GetExpression("x"), "90 + reach / 4"}});
    int told = 0;
    const Connection heard = MODL_when_left_body().connect([&](auto...) { ++told; });
    const Connection along = MODL_when_taken_along().connect([&](auto...) { ++told; });  // by what the base has done
    struct Case {
        const char* name;
        Formulas change;
        int told;
        bool is_delayed = false;
    };
    for (const char* turn : {"0", "30"})
        for (const auto& [name, change, is_told, is_delayed] :
             {Case{"gap", {{gap, "12"}}, 1},
              {"gap and reach", {{gap, "12"}, {reach, "24"}}, 1},
              {"gap and reach, delayed", {{gap, "12"}, {reach, "24"}}, 1, true},
              {"gap and angle", {{gap, "12"}, {angle, "40"}}, 1},
              {"gap, and turned back", {{gap, "12"}, {angle, "0"}}, 1},
              {"gap and offset", {{gap, "12"}, {offset, "9"}}, 1},
              {"angle", {{angle, "40"}}, 0},
              {"offset", {{offset, "9"}}, 0}}) {
            write({{gap, "0"}, {reach, "20"}, {offset, "5"}, {angle, turn}});
            told = 0;
            DUC_delay_model(part, is_delayed);
            write(change);
            DUC_delay_model(part, false);
            if (is_delayed) write({});
            // Both signals add to one count, so a gap that changes must bring one message and not
            // one of each, also when other sizes change with it.
            EXPECT_EQ(told, is_told) << turn << ", " << name;
        }
}

// "wide / 2" may well be the middle of what the body is fitted in. It goes along, as in one that only slides.
TEST_F(PlacedByFormula, ToldWhereItGoesAlongWithAFittedBody) {
    EXP_generic *const wall = EXP_create(part, "wall", "5"), *const open = EXP_create(part, "open", "0"),
                       *const wide = EXP_create(part, "wide", "70");
    EXP_create(part, "middle", "35");
    const std::string boss = add("Body top", {35, 30, 20}, "12", "5", true)->GetUserObjectName();
    MODL_feature* const on_boss = add(boss + " top", middle(boss + " top"), "3", "2", false);
    MODL_feature* const hole = add("Body top", {35, 13, 20}, "3", "2", false);
    write({{named(boss)->GetExpression("x"), "wide / 2"},
           {hole->GetExpression("x"), "wide / 2"},
           {on_boss->GetExpression("x"), "middle"}});
    std::map<tag_t, double> told;
    const Connection heard =
        MODL_when_taken_along().connect([&](tag_t feature, const EXP_generic* place, double stands, bool) {
            told.emplace(feature, stands - MODL_ask_length(*place));
        });
    EXP_generic* const angle = sketch->GetExpression("angle");
    struct Case {
        const char *place, *width, *turn;  // of the body
        Formulas change;
        double beside;  // its formula's place; 0 where nobody is told
    };
    // wall at 8 takes a body of 54 from 5 to 8, and the holes stand 3 beside wide / 2 = 35. At 35
    // - width / 2, with open at 10, the body is 70 wide and its corner goes to 0, so they are 5
    // short of the formula. For one at wall + open, opening isn't told.
    for (const auto& [place, its_width, turn, change, beside] :
         {Case{"wall", "wide - 2 * wall", "0", {{wall, "8"}}, 3},
          {"wall", "wide - 2 * wall", "90", {{wall, "8"}}, 3},
          {"wall", "wide - 2 * wall", "90", {{wall, "8"}, {angle, "30"}}, 3},
          {"wall", "wide - 2 * wall", "0", {{wall, "8"}, {wide, "80"}}, 3},
          {"wall", "wide - 2 * wall", "0", {{wide, "80"}}, 0},
          {"wall + open", "wide - 2 * wall", "0", {{open, "9"}}, 0},
          {"wall + open", "wide - 2 * wall", "0", {{open, "9"}, {angle, "30"}}, 0},
          {"wall", "60 + open", "0", {{wall, "8"}, {open, "9"}}, 0},  // which have nothing to do with each other
          {"35 - width / 2", "60 + open", "0", {{open, "10"}}, -5}}) {
        write({{offset, place}, {width, its_width}, {angle, turn}});
        told.clear();
        write(change);
        // A hole nobody was told of has no entry; the index then makes one with 0, which is what
        // such cases want.
        for (MODL_feature* one : {hole, on_boss, named(boss)})
            EXPECT_NEAR(told[one->tag()], beside, 1e-6)
                << place << ", " << its_width << ", " << turn << ", " << one->GetUserObjectName();
        write({{wall, "5"}, {open, "0"}, {wide, "70"}, {angle, "0"}});
    }

    write({{offset, "wall"}, {width, "wide - 2 * wall"}});
    told.clear();
    hole->SetSuppressed(true);
    write({{wall, "8"}});
    hole->SetSuppressed(false);
    write({});
    EXPECT_NEAR(told[hole->tag()], 3, 1e-6);
    told.clear();
    DUC_delay_model(part, true);
    // wall goes from 8 to 9 here, but the distance is counted from the formula, which was written
    // with wall at 5: 9 - 5 = 4.
    write({{wall, "9"}});
    DUC_delay_model(part, false);
    write({});
    EXPECT_NEAR(told[hole->tag()], 4, 1e-6);
}

// Its numbers count from the copy's own corner, but who reads of it looks at the part.
TEST_F(PlacedByFormula, ToldWhereItGoesAlongInACopyThatWasPutElsewhere) {
    EXP_generic* const wall = EXP_create(part, "wall", "5");
    EXP_create(part, "wide", "70");
    MODL_feature* const hole = add("Body top", {35, 13, 20}, "3", "2", false);
    write({{hole->GetExpression("x"), "wide / 2"}, {offset, "wall"}, {width, "wide - 2 * wall"}});
    int copied = 0;
    for (const Math::Transform& place :
         {Math::Transform{{20, 0, 0}, {}}, Math::Transform{{200, 90, 0}, {{-1, 0, 0}, {0, -1, 0}, {0, 0, 1}}}})
        MODL_history_copy(part).copy({sketch, body, hole}, place, [&](const EXP_generic* original) {
            return EXP_create(part, original->GetVarName() + "_" + std::to_string(++copied), original->GetFormula());
        });
    write({});
    std::vector<double> told;
    const Connection heard =
        MODL_when_taken_along().connect([&](tag_t, const auto*, double stands, bool) { told.push_back(stands); });
    // The copies' formulas are taken over as text and still name wall, so one edit moves all three
    // bodies by 3. The second copy is turned half round and counts from 200 downward, so its hole,
    // at 38 in its own numbers, stands at 162.
    write({{wall, "8"}});
    EXPECT_THAT(told, Pointwise(DoubleNear(1e-6), {38, 20 + 38, 200 - 38}));
}

// The first bore's number is written anew as the shelf goes along. The last one's counts from the other end, and so
// goes the other way. One that says how far it stands from the first is right.
TEST_F(PlacedByFormula, ToldWhereANeighboursNewNumberLeadsItAway) {
    EXP_generic* const post = EXP_create(part, "post", "5");
    EXP_create(part, "wide", "70");
    write({{offset, "post"}, {width, "wide - 2 * post"}});
    MODL_feature *const first = add("Body top", {15, 13, 20}, "3", "2", false),
                        *const next = add("Body top", {25, 13, 20}, "3", "2", false),
                        *const last = add("Body top", {55, 13, 20}, "3", "2", false);
    name(first, "x", "first");
    write({{next->GetExpression("x"), "first + 10"}, {last->GetExpression("x"), "wide - first"}});
    std::map<tag_t, double> told;
    const Connection heard = MODL_when_taken_along().connect(
        [&](tag_t feature, const EXP_generic*, double stands, bool) { told.emplace(feature, stands); });
    write({{post, "8"}});
    EXPECT_EQ(told.size(), 1u);
    EXPECT_NEAR(told[last->tag()], 58, 1e-6);  // its number says 70 - 18
    EXPECT_NEAR(stands(last->GetUserObjectName()), 58, 1e-6);

    write({{last->GetExpression("x"), "wide - 1 * first"}});  // as much as before, but now it is to stand there
    EXPECT_NEAR(stands(last->GetUserObjectName()), 52, 1e-6);
    // The body goes back by 1 and takes the bore from 52 to 51. first becomes 17 in doing so,
    // which alone would have made the formula 53; that change isn't let through.
    write({{post, "7"}});
    EXPECT_NEAR(stands(last->GetUserObjectName()), 51, 1e-6);
}

// Who leads the first bore back by the size that has moved the body leaves the last one where that had taken it.
TEST_F(PlacedByFormula, ToldOfOneThatCountsOnANeighbourWhichWasLedBack) {
    EXP_generic* const post = EXP_create(part, "post", "5");
    EXP_create(part, "wide", "80");
    write({{offset, "post"}, {width, "wide - 2 * post"}});
    MODL_feature* const first = add("Body top", {20, 13, 20}, "3", "2", false);
    MODL_feature* const last = add("Body top", {60, 13, 20}, "3", "2", false);
    EXP_generic* const place = name(first, "x", "first");
    write({{place, "wide / 4"}, {last->GetExpression("x"), "wide - first"}});
    write({{post, "8"}});
    // 0 * post adds nothing to the value but makes the formula count on what moves the body, so
    // the first bore stands at 20 again and no longer at 23. The last stays at 63.
    write({{place, "wide / 4 + 0 * post"}});
    EXPECT_NEAR(stands(first->GetUserObjectName()), 20, 1e-6);
    std::map<tag_t, double> told;
    const Connection heard = MODL_when_taken_along().connect(
        [&](tag_t feature, const EXP_generic*, double stands, bool) { told.emplace(feature, stands); });
    // The body goes from 8 to 6. The first keeps its 20, the last is carried from 63 to 61, and
    // its formula gives 80 - 20 = 60.
    write({{post, "6"}});
    EXPECT_NEAR(stands(last->GetUserObjectName()), 61, 1e-6);
    EXPECT_THAT(told, ElementsAre(testing::Pair(last->tag(), DoubleNear(61, 1e-6))));  // its number says 60
}

// A roof's sheet between two walls is the longer, the more it leans. Its bores go along, as far apart as they should.
TEST_F(PlacedByFormula, NotToldWhereItKeepsItsDistanceInAFittedBody) {
    MODL_feature* const base = make("Sketch", {}, {{"depth", 10}, {"width", 100}, {"x", 125}, {"y", 83}}, "Sheet base");
    make("Extrude", {base}, {{"height", 5}}, "Sheet");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXP_generic *const fall = EXP_create(part, "fall", "4"), *const wide = EXP_create(part, "wide", "100");
    RM_entity *const wall = find("Base side 1"), *const sheet = find("Sheet base side 1");
    EXP_generic* const turn = hold(base, RPO_angular, {wall}, {sheet}, 0)->GetExpression();
    EXP_generic* const top = hold(base, RPO_vertical, {wall, RPO_end}, {sheet, RPO_end}, 80)->GetExpression();
    hold(base, RPO_horizontal, {wall, RPO_end}, {sheet, RPO_end}, 120);
    write({{turn, "-fall"}, {top, "40 + wide * tan(fall)"}, {base->GetExpression("width"), "wide / cos(fall)"}});
    MODL_feature* const first = add("Sheet side 1", middle("Sheet side 1"), "3", "2", false);
    name(first, "x", "first");
    // This is 15 along the sheet, which leans by 4 degrees, so the point lies on its face. It is
    // just where the bore is drilled; first + 20 then moves it on.
    const Math::Vector3 beside{15 * std::cos(4 * Math::degree), -15 * std::sin(4 * Math::degree), 0};
    MODL_feature* const next = add("Sheet side 1", middle("Sheet side 1") + beside, "3", "2", false);
    write({{next->GetExpression("x"), "first + 20"}});
    int told = 0;
    const Connection along = MODL_when_taken_along().connect([&](auto...) { ++told; });
    const Connection left = MODL_when_left_body().connect([&](auto...) { ++told; });
    for (const auto& [angle, width] : {std::pair{6, 100}, {15, 90}, {-3, 90}, {0, 100}}) {
        write({{fall, std::to_string(angle)}, {wide, std::to_string(width)}});
        // x counts along the sheet, so 20 between the bores is 20 * cos(angle) along the part's x:
        // about 19.3 at 15 degrees.
        const double apart = stands(next->GetUserObjectName()) - stands(first->GetUserObjectName());
        EXPECT_NEAR(apart, 20 * std::cos(angle * Math::degree), 1e-6) << angle;
        EXPECT_EQ(std::exchange(told, 0), 0) << angle;
    }
}

// What its formula counted on moves the body no longer, so that it goes along. Nobody sees that by its number.
TEST_F(PlacedByFormula, ToldWhereSomethingElseMovesItsBody) {
    EXP_generic* const wall = EXP_create(part, "wall", "5");
    const std::string boss = add("Body top", {35, 30, 20}, "12", "5", true)->GetUserObjectName();
    EXP_generic* const on_boss = add(boss + " top", middle(boss + " top"), "3", "2", false)->GetExpression("x");
    EXP_generic* const x = add("Body top", {35, 13, 20}, "3", "2", false)->GetExpression("x");
    std::map<const EXP_generic*, double> told;
    const Connection heard = MODL_when_taken_along().connect(
        [&](tag_t, const EXP_generic* place, double stands, bool) { told.emplace(place, stands); });
    struct Case {
        const char* formula;
        Formulas change;
        double stands;  // 0 where nobody is told
    };
    // When offset is typed as 12, wall is out of the body's place and the hole goes along: 35 + 7
    // = 42. With wall at 6 besides, it is 36 + 7 = 43. Typing 5 takes wall out too, but the body
    // stays where it was, so there is nothing to tell.
    for (const auto& [formula, change, stands] : {Case{"wall + 30", {{offset, "12"}}, 42},
                                                  {"wall + 30", {{offset, "12"}, {wall, "6"}}, 43},
                                                  {"wall + 30", {{offset, "5"}}, 0},
                                                  {"width / 2", {{offset, "12"}}, 0},
                                                  {"width / 2", {{wall, "12"}}, 0}}) {
        // The body is tied to wall again before the formulas are written, because what a formula
        // means depends on what moves the body at that time.
        write({{wall, "5"}, {offset, "wall"}});
        write({{x, "wall + 20"}, {on_boss, "wall + 20"}});  // says where it stands, unlike some that come in its place
        write({{x, formula}, {on_boss, formula}});
        told.clear();
        write(change);
        for (const EXP_generic* place : {x, on_boss}) EXPECT_NEAR(told[place], stands, 1e-6) << formula;
    }
}

// Such as that of an anchor in the floor, which knows nothing of the body. Its value is then typed for it.
TEST_F(PlacedByFormula, ToldWhereItLeavesAPlaceInAnotherPart) {
    const tag_t floor = PART_create("floor", "", PART_metric);
    EXP_create(floor, "anchor", "35");
    EXP_create(part, "middle", "35");
    std::vector<double> told;
    const Connection heard =
        MODL_when_taken_along().connect([&](tag_t feature, const EXP_generic*, double stands, bool) {
            if (feature == last()->tag()) told.push_back(stands);
        });
    struct Case {
        double begins;  // the body, which then slides by 7
        const char* formula;
        std::vector<double> told;
    };
    // With the body at 5 the hole stands at 35, and the slide takes it to 42. With the body at 0,
    // 35 is the same from its corner and in the part, so the formula can't be said to mean the
    // floor's place.
    for (double y = 0;
         const auto& [begins, formula, wanted] : {Case{5, "\"floor\"::anchor", {42}},
                                                  {5, "\"floor\"::anchor + width - 60", {}},  // in the body's length
                                                  {0, "\"floor\"::anchor", {}},               // may be either
                                                  {5, "middle", {}}}) {
        write({{offset, std::to_string(begins)}});
        EXP_generic* const x = add("Body top", {begins + 30, y += 8, 20}, "3", "2", false)->GetExpression("x");
        write({{x, formula}});
        write({{offset, std::to_string(begins + 7)}});
        EXPECT_THAT(told, Pointwise(DoubleNear(1e-6), wanted)) << formula;
        told.clear();
        // 35 is just what the formula gave, so it is taken as the formula's value put in its
        // place: the hole stays at 42, and that is told. After that the second 35 counts as a
        // number the user wants, and moves the hole there without a message.
        write({{x, "35"}});
        EXPECT_THAT(told, ElementsAre(DoubleNear(42, 1e-6))) << formula;
        told.clear();
        write({{x, "35"}});
        EXPECT_THAT(told, IsEmpty()) << formula;
        EXPECT_NEAR(stands(), 35, 1e-6) << formula;
    }
    write({{offset, "5"}});
    write({{add("Body top", {30, 20, 20}, "3", "2", false)->GetExpression("x"), "\"floor\"::anchor"}});
    PART_close(floor);
    write({{offset, "12"}});
    EXPECT_THAT(told, ElementsAre(DoubleNear(42, 1e-6))) << "while that part is closed";
}

// So that nobody can ask what its sizes have to do with the body's way.
TEST_F(PlacedByFormula, StaysWhereItSaysWhileOtherPartsAreClosed) {
    const tag_t own = std::exchange(part, PART_create("floor", "", PART_metric));
    make("Block", {}, {{"depth", 60}, {"height", 10}, {"width", 90}});
    EXPECT_EQ(UPDATE_do_update(), 0);
    name(add("Block top", {40, 30, 10}, "3", "2", false), "x", "anchor");
    EXP_create(part, "axis", "35");
    EXP_create(part, "low", "axis - 10");
    const tag_t floor = std::exchange(part, own), wall = PART_create("wall", "", PART_metric);
    EXP_create(wall, "twice", "2 * \"floor\"::axis");

    EXP_generic* const side = EXP_create(part, "side", "60");
    // 25 + 10 - 60 / 2 = 5, the place the body has already. The four formulas give 37, 35, 40 and
    // 35.
    write({{offset, "\"floor\"::low + 10 - side / 2"}});
    std::vector<MODL_feature*> holes;
    for (const char* formula : {"\"floor\"::low + 12", "\"floor\"::axis", "\"floor\"::anchor", "\"wall\"::twice / 2"}) {
        holes.push_back(add("Body top", {30, 8. + 8 * holes.size(), 20}, "3", "2", false));
        write({{holes.back()->GetExpression("x"), formula}});
    }
    const auto expect_at = [&](const std::vector<double>& wanted) {
        std::vector<double> found;
        for (MODL_feature* hole : holes) found.push_back(MODL_ask_own_start(hole)->origin.x);
        EXPECT_THAT(found, Pointwise(DoubleNear(1e-6), wanted));
    };
    PART_close(wall);
    PART_close(floor);
    // The body slides to 35 - 25 = 10, and later, with side at 44, to 13. With both parts closed
    // the holes have to stay at their formulas' values and not go along.
    write({{side, "50"}});
    expect_at({37, 35, 40, 35});
    write(
        {{holes[0]->GetExpression("x"), "\"floor\"::low + 14"}, {holes[1]->GetExpression("x"), "\"floor\"::axis + 3"}});
    write({{side, "44"}});
    expect_at({39, 38, 40, 35});
}

// Of its two sizes, one moves the lower body, and what moves the upper one is worked out from the other.
TEST_F(PlacedByFormula, StaysWhereItSaysOnTwoBodiesWhileTheOtherPartIsClosed) {
    const tag_t floor = PART_create("floor", "", PART_metric);
    for (const auto& [name, formula] : {std::pair{"gap", "2"}, {"axis", "35"}, {"low", "axis - 10"}})
        EXP_create(floor, name, formula);
    EXP_generic* const side = EXP_create(part, "side", "60");
    MODL_feature* const upper = put_upper_on("Body top", 60, 5, 3);
    write({{offset, "\"floor\"::axis - side / 2"}, {upper->GetExpression("x"), "\"floor\"::gap"}});
    // 25 + 10 + 2 = 37. low is worked out from axis, which moves the lower body, and gap moves the
    // upper one, so the formula names both ways. Later the lower body slides by 5, and a hole that
    // was carried would stand at 42.
    write({{add("Upper top", middle("Upper top"), "3", "2", false)->GetExpression("x"),
            "\"floor\"::low + 10 + \"floor\"::gap"}});
    PART_close(floor);
    write({{side, "50"}});
    EXPECT_NEAR(stands(), 37, 1e-6);
}

// It stands 7 beside that formula. A sum is a number, too. While the model is delayed, none is written anew.
TEST_F(PlacedByFormula, ToldWhereASumOrADelayedNumberIsNotTaken) {
    EXP_create(PART_create("floor", "", PART_metric), "anchor", "35");
    EXP_generic* const x = add("Body top", {35, 8, 20}, "3", "2", false)->GetExpression("x");
    write({{x, "\"floor\"::anchor"}});
    write({{offset, "12"}});
    std::vector<double> told;
    const Connection heard =
        MODL_when_taken_along().connect([&](tag_t, const auto*, double stands, bool) { told.push_back(stands); });
    const auto expect_told = [&](const char* typed, const std::vector<double>& wanted) {
        told.clear();
        write({{x, typed}});
        EXPECT_THAT(told, Pointwise(DoubleNear(1e-6), wanted)) << typed;
    };
    // All three come to 35, the last as 25.4 + 9.6, and that is the formula's value; the hole
    // keeps its 42 and the number is written as 42. 30 + 15 differs from it and is taken at its
    // word.
    for (const char* sum : {"30 + 5", "5 * 7", "1[in] + 9.6"}) {
        expect_told(sum, {42});
        EXPECT_NEAR(MODL_ask_length(*x), 42, 1e-6) << sum;
        expect_told("30 + 15", {});
        EXPECT_NEAR(stands(), 45, 1e-6);
        write({{offset, "14"}});
        EXPECT_NEAR(MODL_ask_length(*x), 47, 1e-6) << "which goes along";
        write({{offset, "5"}, {x, "35"}});
        write({{x, "\"floor\"::anchor"}});
        write({{offset, "12"}});
    }
    DUC_delay_model(part, true);
    // No number becomes 42 during the delay, so after 40 a 35 is still the formula's value and is
    // told again. What is typed last, 41, is what the hole gets when the delay ends.
    expect_told("35", {42});
    expect_told("40", {});  // which waits
    expect_told("35", {42});
    expect_told("41", {});
    DUC_delay_model(part, false);
    write({});
    EXPECT_NEAR(stands(), 41, 1e-6);
}

// Both its numbers may be beside its place, and one mustn't hide the other.
TEST_F(PlacedByFormula, ToldOfBothItsNumbers) {
    EXP_generic *const wall = EXP_create(part, "wall", "5"), *const open = EXP_create(part, "open", "0");
    EXP_create(part, "wide", "70");
    EXP_create(part, "deep", "60");
    const MODL_feature* hole = add("Body top", middle("Body top"), "3", "2", false);
    EXP_generic *const x = hole->GetExpression("x"), *const y = hole->GetExpression("y");
    const std::set both{x->tag(), y->tag()};
    std::set<tag_t> along, staying;
    const Connection goes =
        MODL_when_taken_along().connect([&](tag_t, const auto* place, double, bool) { along.insert(place->tag()); });
    const Connection stays =
        MODL_when_left_body().connect([&](tag_t, const auto* place, bool) { staying.insert(place->tag()); });
    // wall moves the corner in both directions and takes twice as much off the body's size, so the
    // body is fitted in along x and y: 70 / 2 and 60 / 2 stay the middles while the corner goes by
    // 3 each way.
    write({{offset, "wall + open"},
           {sketch->GetExpression("y"), "wall + open"},
           {width, "wide - 2 * wall"},
           {sketch->GetExpression("depth"), "deep - 2 * wall"}});
    write({{x, "wide / 2"}, {y, "deep / 2"}});
    write({{wall, "8"}});
    EXPECT_EQ(along, both);
    write({{x, "wall + 20"}, {y, "wall + 15"}});
    staying.clear();
    write({{open, "4"}});
    EXPECT_EQ(staying, both);
}

// Whoever has a table or an assembly set it wants the hole there, wherever the body is by then.
TEST_F(PlacedByFormula, StandsWhereATableOrAnAssemblySetsIt) {
    using Table = Expression::ExpressionParameterTable;
    const std::string hole = add("Body top", {35, 8, 20}, "3", "2", false)->GetUserObjectName(),
                      beside = add("Body top", {50, 8, 20}, "3", "2", false)->GetUserObjectName();
    EXP_generic* const x = named(hole)->GetExpression("x");
    write({{named(beside)->GetExpression("x"), x->GetVarName() + " + 15"}});
    // small keeps x at 35, large keeps offset at 12 and x at 45; each takes the values of the
    // moment it is created.
    Table *small = nullptr, *large = nullptr;
    ASSERT_EQ(Table::Create("small", {x}, &small), 0);
    write({{offset, "12"}, {x, "45"}});
    ASSERT_EQ(Table::Create("large", {offset, x}, &large), 0);
    std::set<tag_t> told;
    const Connection heard = MODL_when_left_body().connect([&](tag_t feature, auto...) { told.insert(feature); });
    const auto expect_at = [&](double wanted, const char* when) {
        EXPECT_NEAR(stands(hole), wanted, 1e-6) << when;
        EXPECT_NEAR(stands(beside), wanted + 15, 1e-6) << when;
        EXPECT_NEAR(MODL_ask_length(*x), wanted, 1e-6) << when;
    };
    const auto activate = [&](Table* table) {
        ASSERT_EQ(table->Activate(), 0);
        write({});
    };
    activate(small);
    EXPECT_THAT(told, IsEmpty());
    ASSERT_EQ(small->Activate(), 0);  // once more, which changes nothing
    // Carried, the hole would go with the body from 12 to 5 and stand at 28. The table holds it at
    // 35, and the hole is told of as it leaves the body.
    write({{offset, "5"}});
    expect_at(35, "its body has moved");
    EXPECT_TRUE(told.contains(named(hole)->tag()));
    for (int round = 0; round < 2; ++round) {
        activate(large);
        expect_at(45, "both are set");
        activate(small);
        expect_at(35, "only its place is set");
    }
    small->Deactivate();
    // The body is still at 12 from the tables, so this is a way of 3, and the hole is carried from
    // 35 to 38.
    write({{offset, "15"}});
    expect_at(38, "it goes along again");

    std::vector<double> gone;
    const Connection along =
        MODL_when_taken_along().connect([&](tag_t, const auto*, double stands, bool) { gone.push_back(stands); });
    x->SetLock(EXP_generic::locked_by_user);  // which only keeps the number
    write({{offset, "20"}});
    EXPECT_NEAR(stands(hole), 43, 1e-6);
    EXPECT_THAT(gone, Pointwise(DoubleNear(1e-6), {43.0}));
    x->SetLock(EXP_generic::unlocked);
    write({{offset, "15"}});
    expect_at(38, "it is free again");

    EXP_generic* overrider = nullptr;
    ASSERT_EQ(EXP_create_override(PART_create("assembly", "", PART_metric), x, &overrider), 0);
    // From 15 to 5 the body goes without the hole. In the next write the assembly's 40 is the
    // place, and the 3 the body moves meanwhile aren't added.
    write({{offset, "5"}});
    expect_at(38, "an assembly sets it");
    write({{offset, "8"}, {overrider, "40"}});
    expect_at(40, "an assembly sets both");
}

// The formula has to give the right place after an undo, after saving and opening, and until a
// number replaces it. offset + 20 is 25, 32 and again 25, then 30 with offset at 10 in the opened
// part. The plain 30 leaves the hole there but is carried from then on: 12 - 10 = 2 makes it 32.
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
    // Between the two edits body and hole count on different sizes. Whichever goes first, both end
    // on high: 11 + 20 = 31, and not 37 with the body's way of 6 on top. 13 then moves both once,
    // to 33.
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
    // low + 20 is 25 and high + 20 is 31, but the body stays on low at 5, so the next slide to 7
    // carries the hole to 33. Once the body takes high, the formula is the place again: 31.
    write({{x, "high + 20"}});
    write({{offset, "7"}});
    EXPECT_NEAR(stands(), 33, 1e-6);
    write({{offset, "high"}});
    EXPECT_NEAR(stands(), 31, 1e-6);
    // From 11 to 7 the body carries the hole to 27, and high at 7 takes 4 off the formula, which
    // leaves 23. Tying the body to high at the same value moves nothing and so corrects nothing;
    // the formula written anew, 20 + 7, is read as the place.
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
        // It lives for the block, so the way there and the way back both fall under it. Afterwards
        // the number must be what it was before, and it goes along as ever: 30 to 31.
        const MODL_way_back way_back;
        write({{offset, "9"}, {aside, "8"}});
        write({{offset, "5"}, {aside, "3"}});
    }
    EXPECT_NEAR(stands(), 30, 1e-6);
    write({{offset, "6"}});
    EXPECT_NEAR(stands(), 31, 1e-6);
    EXPECT_NEAR(*hole->GetParameter("x"), 31, 1e-9);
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
    // Left out, the hole misses aside at 10 and the lower body's way back to 5. Back again, its
    // formula gives 11 + 20 = 31 and the lower body adds 6 - 5 = 1.
    hole->SetSuppressed(true);
    write({{aside, "10"}});
    write({{offset, "5"}});
    hole->SetSuppressed(false);
    write({{aside, "11"}, {offset, "6"}});
    EXPECT_NEAR(stands(), 32, 1e-6);
}

// By sizes that its former formula left out, or that change in the same step.
TEST_F(PlacedByFormula, WhateverHasCarriedItBeforeTheFormulaWasWritten) {
    EXP_generic* const aside = name(put_upper_on("Body top", 90, 5, 3), "x", "aside");
    EXP_generic* const x = add("Upper top", middle("Upper top"), "3", "2", false)->GetExpression("x");
    struct Step {
        Formulas written;
        double wanted;
    };
    // The lower body's 3 go on top of aside + 20, and writing the same text again keeps them: 28.
    // Another text, even with the same value, is read as the place, 25, and the way before it is
    // dropped. The next 3 back then make 22. Later 6 + 21 = 27 takes in the step to 9, and the
    // step after that adds its 1: 7 + 21 + 1 = 29.
    for (const auto& [written, wanted] : {Step{{{x, "aside + 20"}}, 25},
                                          {{{offset, "8"}}, 28},
                                          {{{x, "aside + 20"}}, 28},  // the same again
                                          {{{x, "20 + aside"}}, 25},
                                          {{{offset, "5"}}, 22},
                                          {{{x, "aside + 21"}, {offset, "9"}, {aside, "6"}}, 27},
                                          {{{offset, "10"}, {aside, "7"}}, 29}}) {
        write(written);
        EXPECT_NEAR(stands(), wanted, 1e-6) << wanted;
    }
}

// Its formula says nothing of how the body moves.
TEST_F(PlacedByFormula, APlaceInTheBodyStaysOneWhenItIsWrittenAnew) {
    const std::string boss = add("Body top", middle("Body top"), "16", "5", true)->GetUserObjectName();
    for (const std::string& face : {std::string("Body side 1"), boss + " top"}) {
        EXP_generic* const x = add(face, middle(face), "3", "2", false)->GetExpression("x");
        write({{x, "width / 2 + 5"}});
        write({{offset, "105"}});
        EXPECT_NEAR(stands(), 135, 1e-6) << face;
        // 36 in the body is 136 in the part: the new formula doesn't name offset either, so the
        // 100 the body has come stay on top.
        write({{x, "width / 2 + 6"}});
        EXPECT_NEAR(stands(), 136, 1e-6) << face;
        write({{offset, "5"}});
    }
}

// The upper body follows its face a round later than that has moved.
TEST_F(PlacedByFormula, WhatLiesBelowAFaceTakesTheHoleAlong) {
    put_upper_on("Body side 2", 40, 0, 0);
    write({{add("Upper side 1", middle("Upper side 1"), "3", "2", false)->GetExpression("y"), "width + 15"}});
    const double before = stands();
    write({{offset, "12"}});
    EXPECT_NEAR(stands(), before + 7, 1e-6);
    // The width is in the formula and moves the face as well, so its 20 count once: 7 + 20 = 27.
    // Counted both ways it would be 47.
    write({{width, "80"}});
    EXPECT_NEAR(stands(), before + 27, 1e-6);
}

// A panel ends where the width of something else does.
TEST_F(PlacedByFormula, WhatItsBodyIsMeasuredFromMovesIt) {
    MODL_feature* panel = put_panel();
    EXP_generic* const apart =
        hold(panel, RPO_parallel_at_distance, {find("Base side 2")}, {find("Panel base side 4")}, 0)->GetExpression();
    hold(panel, RPO_perpendicular, {find("Base side 1")}, {find("Panel base side 1"), RPO_end}, 8);
    MODL_feature* hole = add("Panel top", middle("Panel top"), "3", "2", false);
    // The base ends at 65 and the panel is 20 wide, so width + 15 = 75 is its middle. At 90 it is
    // 105, in step with the base's end at 95.
    write({{hole->GetExpression("x"), "width + 15"}, {hole->GetExpression("y"), "width / 3"}});
    write({{width, "90"}});
    EXPECT_NEAR(stands(), 105, 1e-6);
    write({{offset, "7"}});  // of what it is measured from
    EXPECT_NEAR(stands(), 107, 1e-6);
    // The panel's distance now comes from gap, and the hole names gap instead of width. So a width
    // of 95 carries it by 5 to 110, and the 4 of gap, which is in both, come once: 114.
    write({{EXP_create(part, "gap", "0"), "0"}, {hole->GetExpression("x"), "gap + 105"}, {apart, "gap"}});
    write({{width, "95"}});
    write({{EXP_generic_ask_exp_of_var(part, "gap"), "4"}});
    EXPECT_NEAR(stands(), 114, 1e-6);
    write({{sketch->GetExpression("y"), "5"}});  // it goes along at right angles, which no width moves
    // In this direction width / 3 is a length in the body, so the 2 by which the base goes on are
    // added to it.
    EXPECT_NEAR(MODL_ask_own_start(hole)->origin.y, 95 / 3. + 2, 1e-6);
}

// Nothing moves the arm, but its sketch's width moves the edge.
TEST_F(PlacedByFormula, TheEdgeOfABodyThatItsOwnIsMeasuredFromMovesIt) {
    MODL_feature* arm = make("Sketch", {}, {{"depth", 30}, {"width", 70}}, "Arm base");
    make("Extrude", {arm}, {{"height", 5}}, "Arm");
    MODL_feature* panel = put_panel();
    const RPO_dimension* apart =
        hold(panel, RPO_parallel_at_distance, {find("Arm side 2 / top")}, {find("Panel base side 4")}, 0);
    EXP_generic* const x = add("Panel top", middle("Panel top"), "3", "2", false)->GetExpression("x");
    // The formula names the distance itself, which is 0: 80 is the panel's middle, 70 + 10. The
    // arm's growth by 5 isn't in it, so the hole goes along to 85.
    write({{x, apart->GetExpression()->GetVarName() + " + 80"}});
    write({{arm->GetExpression("width"), "75"}});
    EXPECT_NEAR(stands(), 85, 1e-6);
}

// The arm's reach moves the panel without being in the first formula, so its 5 are added: 0 + 80
// becomes 85. The second formula names both the gap and the reach that move the panel here, and so
// gives the place itself: 75 + 0 + 12 = 87. If the 5 were still added, the hole would stand at 92.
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

// With its far side held at the base's end, at 65, the panel's corner goes back as it grows. 65 -
// 20 + 8 = 53 names wide, which is what moves that corner, so at 30 the hole has to stand at 43;
// carried by the 10 as well it would be at 33.
TEST_F(PlacedByFormula, WhereItsBodyIsHeldByTheFarSide) {
    MODL_feature* panel = put_panel();
    hold(panel, RPO_parallel_at_distance, {find("Base side 2")}, {find("Panel base side 2")}, 0);
    EXP_generic* const wide = name(panel, "width", "wide");
    MODL_feature* hole = add("Panel top", middle("Panel top"), "3", "2", false);
    write({{hole->GetExpression("x"), "65 - wide + 8"}});
    write({{wide, "30"}});
    EXPECT_NEAR(stands(), 43, 1e-6);
}

// The plane turns what lies on it: only at right angles to it does the body below move.
TEST_F(PlacedByFormula, OnADatumPlaneAtASide) {
    MODL_feature* upper = put_upper_on("Body side 2", 40, 0, 0);
    MODL_feature* hole = add("Upper top", middle("Upper top"), "3", "2", false);
    write({{hole->GetExpression("x"), "offset + 20"}, {hole->GetExpression("y"), "offset + 20"}});
    const Zelt::Vec3 before = MODL_ask_own_start(hole)->origin, base = MODL_ask_own_start(upper)->origin;
    write({{upper->GetExpression("x"), "4"}, {upper->GetExpression("y"), "6"}});
    const Zelt::Vec3 way = MODL_ask_own_start(hole)->origin - before;
    // The hole's way is compared with that of the upper body itself, so nothing here rests on how
    // the plane turns its axes.
    EXPECT_NEAR(Zelt::length(way - (MODL_ask_own_start(upper)->origin - base)), 0, 1e-6);
    EXPECT_NEAR(Zelt::length(way), std::hypot(4, 6), 1e-6);
}
