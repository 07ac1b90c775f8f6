#include "qdutilsint/legacy/sel_ftn.h"

#include "tests/selection/drawing_board.h"
#include "undoledger/ki.h"

using namespace testing;

namespace {

const C_MSG_PTR cue = C_MSG_make("Trim*Pick one*All"), menu = C_MSG_make_menu("Left*Right*");
auto refused(const char* words) {
    return [words] { EXPECT_THAT(say(words), StartsWith("Refused")) << words; };
}

class Picks : public DrawingBoard {
protected:
    Picks() { b126(); }

    const tag_t rail = line("rail", {0, 0, 0}, {100, 0, 0}), post = line("post", {50, -50, 9}, {50, 50, 9});
    int options = 0, mode = 0, response = -1, by_name = -1;
    double position[3] = {};
    tag_t object = NULL_TAG;
};

TEST_F(Picks, EveryWayOutHasItsResponse) {
    const struct {
        const char* words;
        int options, mode, response;
    } cases[] = {{"press Back", 0, 0, 1}, {"press Cancel", 0, 0, 2}, {"press OK", 0x4, 0, 3},
                 {"press OK", 0, 1, 3},   {"press All", 0x2, 0, 4},  {"pick rail", 0, 0, 5},
                 {"press Left", 0, 0, 6}, {"press Right", 0x2, 0, 7}};
    for (const auto select : {sel_ftn_select_with_menu, sel_ftn_select_with_menu_x})
        for (const auto& one : cases) {
            UI_script user{{"Trim", {one.words}}};
            select(&menu, &cue, &one.options, &one.mode, &by_name, &response, position, &object);
            EXPECT_EQ(response, one.response) << one.words;
            EXPECT_EQ(by_name, 0);
        }
}

TEST_F(Picks, ANameThatNothingHasIsAskedAgain) {
    UI_script user{{"Trim", {"set Name nothing", "set Name post", "pick rail at 7,1,0"}}};
    sel_ftn_select_with_menu(&menu, &cue, &options, &mode, &by_name, &response, position, &object);
    EXPECT_EQ(std::tuple(response, by_name, object), std::tuple(5, 1, post));
    EXPECT_THAT(position, ElementsAre(Lt(-1e6), Lt(-1e6), 0));
    b109(&cue, &options, &response, position, &object);
    EXPECT_THAT(position, ElementsAre(DoubleNear(7, 1e-9), 0, 0));
}

TEST_F(Picks, ARegisteredFilterServesTheNextSelectionThatTakesOne) {
    gt1052x_register_filter([this](SEL_selected_object_s* candidate, auto*) { return candidate->tag == post; });
    UI_script user{{"Trim", {"pick rail", refused("pick rail"), "pick post", "pick rail"}}};
    b104(&cue, &options, &menu, &response, &object);
    for (const tag_t expected : {post, rail}) {
        sel_ftn_select_no_menu_x(&cue, &options, &response, position, &object);
        EXPECT_EQ(object, expected);
    }
}

TEST_F(Picks, AnErrorEndsSuchASelectionWithNoResponse) {
    gt1052x_register_filter([](auto*, auto*) { ERROR_raise(1); });
    UI_script user{{"Trim", {"pick rail"}}};
    sel_ftn_select_no_menu_x(&cue, &options, &response, position, &object);
    EXPECT_EQ(response, 0);
}

TEST_F(Picks, TheModeNamesTheKind) {
    add("ring", *QDS::Zelt::arc({}, 5));
    add("wave", *QDS::Zelt::spline({{0, 0, 0}, {1, 1, 0}, {2, 0, 0}, {3, 1, 0}}));
    UI_script user{{"Trim",
                    {refused("pick ring"), "pick rail", "pick ring", refused("pick rail"), "pick ring",
                     refused("pick ring"), "pick wave"}}};
    for (const int kind : {1, 2, 3, 7}) tol102(&cue, &kind, &object, &response);
}

TEST_F(Picks, TwoCurvesAreTakenWhereTheyCrossOnTheScreen) {
    line("farther", {52, -50, 0}, {52, 50, 0});
    const auto told = [] {
        EXPECT_THAT(UI_show().back(), HasSubstr("Cannot find two curves"));
        EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
    };
    UI_script user{{"Trim", {"pick rail at 10,0,0", told, "press OK", "pick rail at 50.5,0,0"}}};
    tag_t second;
    b203(&cue, &options, &response, position, &object, &second);
    EXPECT_EQ(std::tuple(response, object, second), std::tuple(5, rail, post));
    EXPECT_THAT(DSS_HILT_ask_highlighted(), ElementsAre(rail, post));

    options = SEL_DESELECT;
    b223(position, &options, &object);
    EXPECT_THAT(DSS_HILT_ask_highlighted(), ElementsAre(post));
}

using SolidPicks = Bracket;

TEST_F(SolidPicks, FacesAndBodies) {
    const tag_t body = ES_solid_ask_body(top);
    const std::string pick_body = "pick " + OM_ask_user_name(body);
    UI_script user{{"Trim",
                    {refused(pick_body.c_str()), "pick Extrude(3) top", pick_body.c_str(), "press Cancel",
                     pick_body.c_str(), "press OK"}}};
    int options = 0, response, count;
    tag_t face;
    b1073(&cue, &options, &response, &face);
    EXPECT_EQ(face, top);

    const KI_scratch_list a, b;
    ASSERT_EQ(KI_ptinli(a.number, {bottom}), 0);
    b1078(&cue, &options, &response, &a.number, &b.number, &count);
    EXPECT_THAT(a.values(), ElementsAre(bottom));
    b1078(&cue, &options, &response, &a.number, &b.number, &count);
    EXPECT_EQ(std::tuple(a.values(), b.values(), count), std::tuple(std::vector{body}, std::vector{body}, 1));
}

}  // namespace
