#include "application/start.h"
#include "corebase/heap.h"
#include "qdutilsint/csys/run.h"
#include "tests/manipulator/manipulator.h"
#include "tracer/em.h"
#include "undoledger/undo.h"

using namespace testing;

namespace {
class ManipulatorDialog : public Handles {
protected:
    ManipulatorDialog() { look({}); }
    ~ManipulatorDialog() override {
        EXPECT_THAT(DISP_OBJ_ask_objects(), IsEmpty());
        EXPECT_THAT(MT_dialogs_in_reach(), IsEmpty());
        EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
    }
    static std::function<void()> has_handles(std::size_t count) {
        return [count] { EXPECT_THAT(DISP_OBJ_ask_handles(), SizeIs(count)); };
    }
    static auto count_drawn(DSS_primitive_s::Kind kind) {
        return std::ranges::count(DSS_ask_picture(), kind, &DSS_primitive_s::kind);
    }

    const char* const title = "Manipulator Tool and Facet Data Review";
    const tag_t line = RM_create_entity(part, *QDS::Zelt::line({0, 0, 0}, {30, 0, 0}))->tag();
    const std::function<void()> pick = [this] { UI_do("pick " + OM_ask_user_name(line)); };
    const std::function<void()> unpick = [this] { UI_do("unpick " + OM_ask_user_name(line)); };
};
}  // namespace

TEST_F(ManipulatorDialog, MovesTheEndsOfALineUnderOneMark) {
    UI_script user{{title, {pick, has_handles(11), "drag arrow 1 by 10", "drag origin 2 to 40,5,0", "press OK"}}};
    MANIP_test(0);
    EXPECT_THAT(em20(line), ElementsAre(IsAt(0, 10, 0), IsAt(40, 5, 0)));  // the tool starts turned by 90 degrees
    EXPECT_EQ(UNDO_undo_latest(), "Transform Line");
    EXPECT_THAT(em20(line), ElementsAre(IsAt(0, 0, 0), IsAt(30, 0, 0)));
}

TEST_F(ManipulatorDialog, TwoToolsWithLimits) {
    UI_script user{{title,
                    {"set Tools Display Two Tools", "press Limit Origin Translation", "press Limit Rotation Angle",
                     pick, has_handles(20), "pick arrow 6"}},
                   {"At the arrow", {"set Distance 60", "set Distance 60"}},
                   {title, {[&] { EXPECT_THAT(em20(line)[1], IsAt(30, 0, 60)); }, "pick ball 3"}},
                   {"At the ball", {"set Angle 20"}},
                   {title, {"press OK"}}};
    MANIP_test(0);
    EXPECT_THAT(em20(line)[1], IsAt(-30, 0, 0));
}

TEST_F(ManipulatorDialog, CyclesThroughTheHandlesAndMakesThemAnew) {
    const int mark = UNDO_QD_ask_latest_mark();
    const auto cycle = [] {
        std::string names;
        for (int press = 0; press < 11; ++press) {
            UI_do("press Cycle Activated Handle");
            for (const tag_t lit : DSS_HILT_ask_highlighted())
                if (DISP_OBJ_is_display_object(lit)) names += OM_ask_user_name(lit) + ",";
            if (press == 4) EXPECT_EQ(std::atof(MT_gwif_ask_focus().field->item(0).shown.c_str()), 33);
        }
        EXPECT_EQ(names, "origin 1,arrow 1,arrow 2,arrow 3,ball 1,ball 2,ball 3,bar 1,bar 2,bar 3,");
    };
    UI_script user{{title,
                    {pick, cycle, "press Unset All", "press Origin Visibility", "press Apply", has_handles(2), unpick,
                     has_handles(0), pick, has_handles(11), "press Destroy Objects", has_handles(0), pick,
                     has_handles(11), "press Cancel"}}};
    MANIP_test(0);
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), mark);
}

TEST_F(ManipulatorDialog, RestartsForTheClientsButtonAndWithoutASelection) {
    const Session session;
    UI_script user{{title, {"press Client Vector Button", pick, "pick bar 1"}},
                   {"Manipulator Test", {"press Vector Constructor"}},
                   {"Vector", {"set Type ZC-axis", "press OK"}},
                   {title, {has_handles(11), "press OK"}},
                   {title, {"press No Selection Context"}},
                   {title, {has_handles(20), "drag arrow 1 by 10", "press OK"}}};
    MANIP_test(0);
    MANIP_test(0);
    EXPECT_THAT(em20(line), ElementsAre(IsAt(0, 0, 0), IsAt(0, 0, 30)));
}

TEST_F(ManipulatorDialog, AnErrorInADragLeavesNothing) {
    UI_script user{{title, {pick, "hold arrow 1", "move to 0,60,0", [] { ERROR_raise(1); }}}};
    EXPECT_THROW(MANIP_test(0), QDS::Error::Severe);
}

TEST_F(ManipulatorDialog, ADragDoesNotGrowInMemory) {
    constexpr int steps = 100;
    const auto held = [] {  // but for the log, which has a limit of its own
        return heap_in_use() - static_cast<long>(ERROR_ask_log().capacity() * sizeof(std::string));
    };
    const auto move = [&] {
        for (int step = 0; step < steps; ++step) {
            UI_do(step % 2 ? "move to 40,20,0" : "move to 20,40,0");
            DISP_OBJ_make_display_current();
            UI_take_answers();
        }
        return held();
    };
    const auto drag = [&] {
        for (const std::string handle : {"arrow 1", "ball 3", "origin 1"}) {
            UI_do("hold " + handle);
            const long before = move();
            EXPECT_LT(move() - before, steps) << handle;
            UI_do("release");
        }
    };
    UI_script user{{title, {pick, drag, "press OK"}}};
    MANIP_test(0);
}

TEST_F(ManipulatorDialog, ShowsFacets) {
    long edges = 0;
    const auto check_facets = [&] {
        EXPECT_GT(edges, 0);
        EXPECT_EQ(count_drawn(DSS_primitive_s::area) * 3, edges);
        EXPECT_EQ(count_drawn(DSS_primitive_s::line), 0);
        EXPECT_GT(count_drawn(DSS_primitive_s::arrow), 0);
        EXPECT_EQ(count_drawn(DSS_primitive_s::arrow), count_drawn(DSS_primitive_s::text));
    };
    UI_script user{{title,
                    {"press Show facets data", [&] { edges = count_drawn(DSS_primitive_s::line); }, "set Display Facet",
                     "press Show facets Normal data", "press Show facets UV data", "press Show facets data",
                     check_facets, "press Cancel"}}};
    MANIP_test(0);
    EXPECT_EQ(count_drawn(DSS_primitive_s::area) + count_drawn(DSS_primitive_s::arrow), 0);
}

TEST_F(ManipulatorDialog, PlacesADynamicCoordinateSystem) {
    const Session session;
    UI_XFORM_options_s options;
    UI_XFORM_init_options(&options);
    UI_script user{{"Coordinate System",
                    {"set X 5", "drag arrow 2 by 10", "drag ball 3 by 90", "double-click arrow 3", "set Z 2",
                     "click 7,8,2", "drag arrow 1 by 10", "press OK"}}};
    int response = 0;
    const QDS::Math::Transform place = UI_XFORM__ask_seen_place(UI_XFORM_construct(&options, &response));
    EXPECT_THAT(place.axes.x, PointsTo(0, -1, 0));
    EXPECT_THAT(place.axes.z, PointsTo(0, 0, -1));
    EXPECT_THAT(place.origin, IsAt(7, -2, 2));
}
