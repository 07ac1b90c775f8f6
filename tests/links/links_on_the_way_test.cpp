// The dialog "Point" links what the user picks in a neighbour of the work component.
#include "application/start.h"
#include "qdutilsint/point/ui_point.h"
#include "spacework/dirr.h"
#include "spacework/so_values.h"
#include "tests/support/checks.h"
#include "tests/support/point_at.h"
#include "tests/support/script.h"
#include "tests/support/two_parts.h"
#include "viewkit/dss_view.h"

using namespace testing;

namespace {

const char question[] = "Interpart Copy ", pick_edge[] = "pick SOURCE: Block side 1 / top at 100,39,10";

class LinksOnTheWay : public TwoParts {
protected:
    explicit LinksOnTheWay(PART_units_t units = PART_metric) : TwoParts(units) {
        CONTEXT_set_root_part(assembly);
        CONTEXT_set_work_occ(target_component);
    }
    QDS::Math::Point3 make_point(std::initializer_list<UI_script::Act> acts) const {
        const UI_script user{acts};
        UI_do("menu Point");
        return last_point();
    }
    QDS::Math::Point3 last_point() const {
        const auto entities = RM_ask_entities_of_part(target);
        return entities.empty() ? QDS::Math::Point3() : ES_ask_coordinates_of_point(entities.back()->tag());
    }
    std::size_t count_links() const { return IP_ask_links_of_part(target).size(); }

    const Session session;
};

TEST_F(LinksOnTheWay, ThePointFollowsTheNeighbourByTheOneLinkThatItUses) {
    EXPECT_THAT(make_point({{"Point", {"set Type End Point", "pick SOURCE: Block side 2 / top"}},
                            {question, {"press OK"}},
                            {"Point", {pick_edge}},
                            {question, {"press OK"}},
                            {"Point", {"press OK"}}}),
                IsAt(100, 40, -40));
    EXPECT_EQ(count_links(), 1);
    EXPECT_THAT(make_point({{"Point", {"click middle of SOURCE: Block side 1 / top"}},
                            {question, {"press OK"}},
                            {"Point", {"press OK"}}}),
                IsAt(100, 20, -40));
    EXPECT_EQ(count_links(), 1);
    ASSERT_EQ(set(block, width, "60"), 0);
    EXPECT_THAT(last_point(), IsAt(100, 30, -40));
}

TEST_F(LinksOnTheWay, CancelLeavesEveryPartAsItWas) {
    DSS_VIEW_ask_work_view();  // the views come when they are first needed
    for (const tag_t each : {source, target, assembly}) ASSERT_EQ(PART_save(each), 0);
    const CONTEXT_s context = CONTEXT_ask_user_root_part_context();
    make_point({{"Point", {pick_edge}},
                {question, {"press Cancel"}},
                {"Point", {pick_edge}},
                {question, {"press OK"}},
                {"Point", {[this] { EXPECT_EQ(count_links(), 1); }, "press Cancel"}}});
    EXPECT_EQ(count_links(), 0);
    for (const tag_t each : {source, target, assembly}) EXPECT_FALSE(PART_ask_modified(each));
    EXPECT_EQ(CONTEXT_ask_user_root_part_context(), context);
}

TEST_F(LinksOnTheWay, APointThatIsNotToFollowKeepsNoLink) {
    EXPECT_THAT(make_point({{"Point", {"set Type End Point", pick_edge}},
                            {question, {"press OK"}},
                            {"Point", {"set Associative off", "press OK"}}}),
                IsAt(100, 40, -40));
    make_point({{"Point", {"set Create Interpart Link off", "set Type End Point", pick_edge, "press OK"}}});
    EXPECT_EQ(count_links(), 0);
    ASSERT_EQ(set(block, width, "60"), 0);
    EXPECT_THAT(last_point(), IsAt(100, 40, -40));
}

TEST_F(LinksOnTheWay, BothEndsOfAPointBetweenTwoAreLinked) {
    make_point({{"Point", {"set Type Between Two Points", "click middle of SOURCE: Block side 1 / top"}},
                {question, {"press OK"}},
                {"Point", {"click middle of SOURCE: Block side 3 / top"}},
                {question, {"press OK"}},
                {"Point", {"press OK"}}});
    EXPECT_EQ(count_links(), 2);
    ASSERT_EQ(set(block, width, "60"), 0);
    EXPECT_THAT(last_point(), IsAt(90, 30, -40));
}

TEST_F(LinksOnTheWay, ACallerThatTakesExistingPointsGetsTheLinkedOne) {
    RM_create_entity(source, *QDS::Zelt::point({7}))->SetName("Mark");
    UI_POINT_options_s options;
    UI_POINT_init_options(&options);
    options.interpart_mode = UI_POINT_INTERPART_COPY;
    const UI_script user{
        {"Point", {"set Type Existing Point", "pick SOURCE: Mark"}}, {question, {"press OK"}}, {"Point", {"press OK"}}};
    bool reset = true;
    int response = 0;
    EXPECT_THAT(ES_ask_coordinates_of_point(UI_POINT_construct(&reset, &options, &response)), IsAt(100, 7, -50));
    EXPECT_EQ(count_links(), 1);
}

TEST_F(LinksOnTheWay, AVectorFollowsTheNeighbourByALinkToo) {
    const UI_script user{{"Vector", {pick_edge}},
                         {question, {"press OK"}},
                         {"Vector", {"press Cancel", pick_edge}},
                         {question, {"press OK"}},
                         {"Vector", {"press OK"}}};
    UI_do("menu Vector");
    EXPECT_EQ(count_links(), 0);
    UI_do("menu Vector");
    OCC_set_place(source_component, {});
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(count_links(), 1);
    EXPECT_NEAR(std::abs(DIRR_ask_direction(RM_ask_entities_of_part(target).back()->tag()).x), 1, 1e-9);
}

class LinksIntoInches : public LinksOnTheWay {
protected:
    LinksIntoInches() : LinksOnTheWay(PART_english) {}
};

TEST_F(LinksIntoInches, ThePlaceOfTheClickStays) {
    EXPECT_THAT(make_point({{"Point", {"pick SOURCE: Block side 1 / top at 100,12.7,10"}},
                            {question, {"press OK"}},
                            {"Point", {"press OK"}}}),
                IsAt(100 / 25.4, 0.5, -40 / 25.4));
}

}  // namespace
