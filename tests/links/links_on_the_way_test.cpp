// The constructors and the blocks link what the user picks in a neighbour of the work component.
#include "application/links/dialog_links.h"
#include "application/start.h"
#include "modelaid/prod_int.h"
#include "prefstore/pman.h"
#include "qdutilsint/point/ui_point.h"
#include "qdutilsint/vector/ui_dirr.h"
#include "spacework/dirr.h"
#include "spacework/so_values.h"
#include "tests/support/point_at.h"
#include "tests/support/script.h"
#include "tests/support/two_parts.h"
#include "tests/window/window.h"
#include "viewkit/dss_view.h"
#include "widgetry/selection/sel_scope.h"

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

TEST_F(LinksOnTheWay, TheLinkIsFoundAgainAfterSavingAndOpening) {
    make_point({{"Point", {"set Type End Point", pick_edge}}, {question, {"press OK"}}, {"Point", {"press OK"}}});
    save_and_close_all();
    CONTEXT_set_root_part(open("assembly"));
    CONTEXT_set_work_part(target = open("target"));
    EXPECT_THAT(make_point({{"Point", {"click middle of SOURCE: Block side 1 / top"}},
                            {question, {[] { EXPECT_THAT(say("show"), HasSubstr("re-use")); }, "press OK"}},
                            {"Point", {"press OK"}}}),
                IsAt(100, 20, -40));
    EXPECT_EQ(count_links(), 1);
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

TEST_F(LinksOnTheWay, DirectionsThatAreNotToBeLinkedAreCalledFixed) {
    make_point({{"Point", {"set Create Interpart Link off", "press Cancel"}}});
    const auto shows = [](const char* text) { return [=] { EXPECT_THAT(say("show"), HasSubstr(text)); }; };
    const UI_script user{
        {"Vector",
         {"set Type Face/Plane Normal", "pick SOURCE: Block side 2", shows("Block side 2 as it is now, and fixed"),
          "set Type On Curve Vector", "pick SOURCE: Block side 1 / top", shows("side 1 / top as it is now, and fixed"),
          "press OK"}},
        {"Coordinate System",
         {"set Type X-axis, Y-axis", "pick SOURCE: Block side 1 / top", shows("Given: X-axis (fixed)"),
          "press Cancel"}}};
    UI_do("menu Vector");
    UI_do("unpick");
    UI_do("menu Coordinate System");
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

TEST_F(LinksOnTheWay, WhatWasPickedForAFixedPointIsAskedForAgainWhenItIsToFollow) {
    const std::vector<UI_script::Step> picks[] = {
        {"set Type End Point", pick_edge},
        {"set Type Between Two Points", "click middle of SOURCE: Block side 1 / top", "click 0,0,0"}};
    for (std::vector<UI_script::Step> steps : picks) {
        steps.insert(steps.begin(), "set Associative off");
        steps.push_back("set Associative on");
        make_point({{"Point", steps},
                    {"Point", {[] { EXPECT_THAT(say("show"), HasSubstr("Pick it again")); }, "press OK"}},
                    {"Point", {"press Cancel"}}});
    }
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

TEST_F(LinksOnTheWay, ACallerThatInsistsOnLinksGetsThemWhateverTheToggleSays) {
    SEL_set_associative_interpart_toggle(false);
    UI_DIRR_options_s options;
    UI_DIRR_init_options(&options);
    options.allowAssociativeInterpart = UI_DIRR_INTERPART_ASSOCIATIVE;
    const UI_script user{{"Vector", {pick_edge}}, {question, {"press OK"}}, {"Vector", {"press OK"}}};
    int response = 0;
    EXPECT_TRUE(SO_is_so(UI_DIRR_construct(&options, &response)));
    EXPECT_EQ(count_links(), 1);
}

TEST_F(LinksOnTheWay, WhatTheProductInterfaceWithholdsCannotBePicked) {
    PROD_INT_add(picked("Block top"));
    PROD_INT_set_rule(source, PROD_INT_not_allowed);
    const auto refused = [] { EXPECT_THAT(say("pick SOURCE: Block bottom"), HasSubstr("product interface")); };
    const UI_script user{{"Vector", {refused, "press Cancel"}},
                         {"Point", {"set X 1", "set Offset Along Vector", refused, "press Cancel"}},
                         {"Blocks", {"set Type FaceCollector", "press OK"}},
                         {"FaceCollector", {"press Select Face", refused, "press Cancel"}}};
    for (const char* command : {"menu Vector", "menu Point", "menu Blocks"}) UI_do(command);
}

TEST_F(LinksOnTheWay, WhereAPointIsSoughtInTheWorkPartAloneSoIsTheVectorOfItsOffset) {
    const SEL_pushed_scope scope(SEL_SCOPE_WORK_PART);
    UI_POINT_options_s options;
    UI_POINT_init_options(&options);
    const auto refused = [] { EXPECT_THAT(say(pick_edge), HasSubstr("work part")); };
    const UI_script user{{"Point", {refused, "set X 1", "set Offset Along Vector", refused, "press Cancel"}}};
    bool reset = true;
    int response = 0;
    UI_POINT_construct(&reset, &options, &response);
}

TEST_F(LinksOnTheWay, APointConstructorInAnothersDialogMakesItsOwnCopies) {
    const DialogLinks links;
    UI_POINT_options_s options;
    UI_POINT_init_options(&options);
    options.method = UI_POINT_END_PT;
    options.interpart_mode = UI_POINT_INTERPART_BY_TOGGLE;
    tag_t point = NULL_TAG;
    options.client_data = &point;
    UI_POINT_base_method_t methods[] = {UI_POINT_END_PT};
    UI_POINT_frame_s* frame = nullptr;
    MT_items items(1);
    ASSERT_TRUE(UI_POINT_add_menu(0, items.data(), nullptr, 1, methods, "Method", &options, &frame));
    items.emplace_back(MT_START_CB, [&](DLG_cb_data_s* host, auto*) {
        UI_POINT_activate_selection(host, frame, "", [](void* out, tag_t made) { *static_cast<tag_t*>(out) = made; });
    });
    const UI_script user{{"Host", {pick_edge}}, {question, {"press OK"}}, {"Host", {"press OK"}}};
    mtDialogExtended("", "Host", items);
    EXPECT_THAT(ES_ask_coordinates_of_point(point), IsAt(100, 40, -40));
    ASSERT_EQ(set(block, width, "60"), 0);
    EXPECT_THAT(ES_ask_coordinates_of_point(point), IsAt(100, 60, -40));
    UI_POINT_free(frame);
}

TEST_F(LinksOnTheWay, ACollectorsPicksShareOneLinkWhichGoesWithTheBlock) {
    const struct {
        const char *block, *choice, *begin, *first, *second;
    } cases[] = {
        {"FaceCollector", "set Type FaceCollector", "press Select Face", "pick SOURCE: Block top",
         "pick SOURCE: Block side 1"},
        {"CurveCollector", "set Type CurveCollector", "press Select Edge", pick_edge,
         "pick SOURCE: Block side 2 / top"},
        {"SelectCurve", "set Type SelectCurve", "press Select Curve", pick_edge, "pick SOURCE: Block side 2 / top"},
        {"SectionBuilder", "set Type SectionBuilder", "press Select Section", pick_edge,
         "pick SOURCE: Block side 3 / top"}};
    const auto holds_both = [this] {
        EXPECT_THAT(say("show"), HasSubstr("(2)"));
        EXPECT_THAT(IP_ask_links_of_part(target), Contains(Property(&EXTRACT_link::GetSources, SizeIs(2))));
    };
    for (const auto& [title, choice, begin, first, second] : cases) {
        SCOPED_TRACE(title);
        const UI_script user{{"Blocks", {choice, "press OK"}}, {title, {begin, first}},
                             {question, {"press Cancel"}},     {title, {first}},
                             {question, {"press OK"}},         {title, {second, holds_both, "press OK"}}};
        UI_do("menu Blocks");
        EXPECT_EQ(count_links(), 0);
    }
}

TEST_F(LinksOnTheWay, OnePickOfSeveralAsksOnceAndLinksEach) {
    const auto holds_all = [this] {
        EXPECT_THAT(say("show"), HasSubstr("Select Object (4)"));
        EXPECT_EQ(count_links(), 4);
    };
    const UI_script user{
        {"Blocks", {"set Type SelectObject", "press OK"}},
        {"SelectObject", {"press Select Object", "set Face Rule Adjacent Face", "pick SOURCE: Block top"}},
        {question, {"press OK"}},
        {"SelectObject", {holds_all, "press OK"}}};
    UI_do("menu Blocks");
}

TEST_F(LinksOnTheWay, ThePartNavigatorListsLinksButNoPlainCopies) {
    UI_do("menu Part Navigator");
    make_point({{"Point", {pick_edge}}, {question, {"press OK"}}, {"Point", {"press OK"}}});
    PMAN_set("Assemblies_AllowInterPart", 1);
    make_point({{"Point", {"pick SOURCE: Block side 2 / top", "press OK"}}});
    ASSERT_EQ(count_links(), 2);
    for (const char* when : {"kept up", "opened anew"}) {
        EXPECT_THAT(UI_show(), Contains(HasSubstr("Composite Curve")).Times(1)) << when;
        UI_do("menu Part Navigator");
        UI_do("menu Part Navigator");
    }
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

TEST_F(LinksOnTheWay, ARefusedFreezeIsTakenBackBeforeTheUserReadsWhy) {
    UPDATE_register_evaluator(UPDATE_locks, [](const auto&) { return int(UPDATE_failed); });
    const UI_script user{{"Freeze Links", {"press OK"}}};
    EXPECT_THROW(UI_do("menu Freeze Links"), QDS::Error::Exception);
    EXPECT_EQ(DUC_ask_part_status(target), DUC_not_frozen);
}

}  // namespace
