/*
 * Drives the collection of points for a spline: chains through existing points, points constructed
 * one by one, and points read from a file. UI_script holds the user's answers under each dialog
 * title, and its steps, including the lambdas that check the screen, run while the call under test
 * waits for input. collect calls b150 and returns the resulting list as text; two tests call
 * SEL_select_point_collection directly.
 */
#include "qdutilsint/selection/point_collection.h"

#include <deque>

#include "application/edit/delete_command.h"
#include "corebase/cfi.h"
#include "corebase/sm.h"
#include "corebase/wf.h"
#include "occtree/occ.h"
#include "qdutilsint/legacy/points.h"
#include "sheetwork/dwg.h"
#include "tests/selection/drawing_board.h"
#include "viewkit/map.h"
#include "viewkit/vde.h"
#include "widgetry/session/interlocks.h"

using namespace testing;

// The point constructor of this program gives what the test has queued, and notes what it was asked.
namespace {
// One answer of the constructor. The tests use 5 for a point at x, 1 to go back one point, 3 or 4
// to finish and 2 to give up with nothing.
struct Given {
    int response;
    double x = 0;
};
std::deque<Given> queued;
std::vector<std::string> asked;
}  // namespace

// Takes one queued answer per call; at(0) throws if a test has queued too few. The undo lock is
// noted as it stands at the moment of the call. Only point[0] is written, so y and z stay as the
// caller set them.
void b401(const C_MSG_PTR* cue, int*, const int*, int* response, double point[3]) {
    asked.push_back(cue->text + (is_undo_button_locked() ? "" : ", undo"));
    *response = queued.at(0).response;
    point[0] = queued.front().x;
    queued.pop_front();
}

namespace {

class Points : public DrawingBoard {
protected:
    // Reads the list back after the call: entries are numbered from 1 and hold x, y and z as their
    // first three reals. choice, list and response stay in the fixture for later checks. No
    // highlight and no undo lock may be left behind.
    std::string collect(int first_choice, int mode = SEL_without_files, int method = 0) {
        const C_MSG_PTR title = C_MSG_make("Spline*Old cue");
        int keep_coincident = 0, count = -1;
        choice = first_choice;
        b150(&title, &choice, &keep_coincident, &mode, &method, &list, &count, &response);
        std::vector<Point3> points;
        for (int number = 1; number <= count; ++number) {
            const std::vector<double>& at = wf218(list, number).reals;
            points.push_back({at[0], at[1], at[2]});
        }
        EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
        EXPECT_FALSE(is_undo_button_locked());
        return write(points);
    }
    static auto tells(const char* text) {
        return [text] { EXPECT_THAT(UI_show().back(), HasSubstr(text)); };
    }

    int choice = 0, list = -1, response = 0;
};

TEST_F(Points, AChainGoesToTheNearestUntilThatIsTheEnd) {
    const struct {
        std::vector<double> places;  // the first is the start, the second the end
        bool keep_coincident;
        std::vector<int> chain;
    } cases[] = {{{0, 1}, false, {0, 1}},
                 {{0, 1, 5}, false, {0, 2, 1}},           // never straight to the end
                 {{0, 3, 9, 2, 1}, false, {0, 4, 3, 1}},  // what lies beyond is left
                 {{0, 9, 1, -1}, false, {0, 2, 3, 1}},    // the earlier of two that are as near
                 {{0, 2, 1, 0}, true, {0, 3, 2, 1}},      // a twin is kept,
                 {{0, 2, 1, 0}, false, {0, 2, 1}},        // or passed over,
                 {{0, 1, 1}, false, {0, 2}},              // also when it is the end
                 {{0, 5, 0}, false, {0, 1}}};             // nothing but the end is left
    // Take {0, 3, 9, 2, 1}: from 0 the nearest is p4 at 1, then p3 at 2. From there the end at 3
    // is nearer than 9, so the chain stops and p2 is left out.
    for (const auto& [places, keep_coincident, chain] : cases) {
        std::vector<tag_t> objects;
        for (const double x : places) objects.push_back(point(("p" + std::to_string(objects.size())).c_str(), x));
        UI_script user{{"Spline", {"press Chain from All"}}, {"Specify Points", {"pick p0", "pick p1"}}};
        KQ_UI_chained_points_s* points;
        int count;
        SEL_select_point_collection("Spline", keep_coincident, &points, &count, &response);
        std::vector<int> built;
        for (int i = 0; i < count; ++i) built.push_back(std::ranges::find(objects, points[i].object) - objects.begin());
        SM_free(points);
        // Leftovers would be picked up by the next case's Chain from All, and the names start at
        // p0 again.
        ASSERT_EQ(delete_objects(objects), 0);
        EXPECT_EQ(built, chain) << PrintToString(places);
    }
}

TEST_F(Points, TheCallerGetsAChainThroughAllThatCanBePicked) {
    // Created out of order, so that the result a, b, c must come from distances and not from the
    // order in the part.
    const tag_t c = point("c", 20), a = point("a", 0), b = point("b", 10, 1);
    TAG_ask<QDS::RM_entity>(point("blanked", 5))->SetBlanked(true);
    line("rail", {1, 0, 0}, {2, 0, 0});
    const auto no_files = [] { EXPECT_THAT(UI_show().back(), Not(HasSubstr("File"))); };
    const auto only_points = [] { EXPECT_THAT(say("pick rail"), StartsWith("Refused")); };
    // Back after "pick b" withdraws that start, and the chain then runs from a to c. The last two
    // entries serve the two further calls: Back ends the first with -4, Cancel the second with -3.
    UI_script user{
        {"Spline", {no_files, "press Chain from All"}},
        {"Specify Points",
         {only_points, "pick b", [] { EXPECT_TRUE(is_undo_button_locked()); }, "press Back", "pick a", "pick c"}},
        {"Spline", {"press Back", "press Chain from All"}},
        {"Specify Points", {"press Cancel"}}};
    KQ_UI_chained_points_s* points;
    int count;
    SEL_select_point_collection("Spline", false, &points, &count, &response);
    EXPECT_EQ(response, -2);
    ASSERT_EQ(count, 3);
    EXPECT_THAT((std::vector{points[0].object, points[1].object, points[2].object}), ElementsAre(a, b, c));
    EXPECT_THAT(points[1].point, ElementsAre(10, 1, 0));
    EXPECT_THAT(drawn(DSS_primitive_s::marker), ElementsAre("0,0,0", "10,1,0", "20,0,0"));
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
    EXPECT_FALSE(is_undo_button_locked());
    SM_free(points);

    for (const int expected : {-4, -3}) {
        SEL_select_point_collection("Spline", false, &points, &count, &response);
        EXPECT_EQ(response, expected);
        EXPECT_EQ(points, nullptr);
    }
}

TEST_F(Points, InAnAssemblyTheyAreInTheWorkPartsSpaceAndUnit) {
    const tag_t inch_part = PART_create("inch", "", PART_english);
    // y -2 in inches is -50.8 mm, which the instance's origin at y 50.8 brings to 0 in the root
    // part.
    RM_create_entity(inch_part, *QDS::Zelt::point({0, -2, 0}))->SetName("a");
    RM_create_entity(inch_part, *QDS::Zelt::point({1, -2, 0}))->SetName("b");
    tag_t instance;
    ASSERT_EQ(OCC_add_instance(part, inch_part, {.origin = {0, 50.8, 0}}, "", &instance), 0);
    CONTEXT_set_work_part(inch_part);
    UI_script user{{"Specify Points", {"pick a", "pick b"}}};
    // The list is in the work part's inches, the markers in the root part's millimetres, so x 1 is
    // drawn at 25.4.
    EXPECT_EQ(collect(SEL_chain_from_all), "0,-2,0 1,-2,0");
    EXPECT_THAT(drawn(DSS_primitive_s::marker), ElementsAre("0,0,0", "25.4,0,0"));
}

TEST_F(Points, ARectangleBoundsTheChain) {
    const std::vector inside{point("a", 0), point("b", 10), point("c", 20)};
    point("out", 5, 3);
    const auto band = [] { EXPECT_THAT(drawn(), ElementsAre("-1,-1,0 9,-1,0 9,2,0 -1,2,0 -1,-1,0")); };
    const auto lit = [&] { EXPECT_THAT(DSS_HILT_ask_highlighted(), UnorderedElementsAreArray(inside)); };
    // The rectangle from -1,-1 to 21,1 holds a, b and c but not out at y 3. out can still be
    // picked; as the end it makes the chain fail, and after the message the user is back at the
    // choice of method.
    UI_script user{
        {"Specify Points",
         {"click 50,50,0", "click 60,60,0", tells("No points selected"), "press OK", "click 7,7,0", "press Back",
          "click -1,-1,0", "hover 9,2,0", band, "click 21,1,0", lit, "pick out", "press Back", lit, "pick a",
          "pick out", tells("Unable to build chain"), "press OK"}},
        {"Spline", {"press Chain within Rectangle"}},
        {"Specify Points",
         {"click 21,1,0", "click -1,-1,0", "pick c", "pick c", tells("End cannot equal start"), "press OK", "pick a"}}};
    EXPECT_EQ(collect(SEL_chain_in_rectangle), "20,0,0 10,0,0 0,0,0");
    EXPECT_EQ(response, 3);
    EXPECT_EQ(wf218(list, 2).integers.at(0), inside[1]);
    EXPECT_THAT(drawn(), IsEmpty());
}

TEST_F(Points, OnASheetARectangleHoldsWhatIsSeenThere) {
    const std::vector inside{point("a", 0), point("b", 10), point("c", 20)};
    const tag_t outside = point("out", 40);
    const tag_t sheet = DWG_create_drawing(part, "Sheet 1", 297, 210);
    const tag_t view = DWG_add_member_view(sheet, "Top@1", QDS::Math::Matrix3(), 2, {150, 100, 0});
    for (const tag_t one : inside) ES_VDE_show_in_view(one, view);  // else a sheet has no points
    // Visible on the sheet too, but at x 40 outside the rectangle, so being shown does not suffice
    // to be taken.
    ES_VDE_show_in_view(outside, view);
    DWG_display_drawing(sheet);
    const auto click = [view](double x, double y) {
        return [=] { UI_do("click " + UI_write_place(MAP_model_point_to_drawing_view(view, {x, y, 0}))); };
    };
    const auto lit = [&] { EXPECT_THAT(DSS_HILT_ask_highlighted(), UnorderedElementsAreArray(inside)); };
    UI_script user{{"Specify Points", {click(-1, -1), click(21, 1), lit, "pick a", "pick c"}}};
    EXPECT_EQ(collect(SEL_chain_in_rectangle), "0,0,0 10,0,0 20,0,0");
}

TEST_F(Points, APolygonIsGivenVertexByVertex) {
    point("a", 1, 1);
    point("b", 8, 1);
    point("c", 1, 8);
    point("out", 6, 6);
    const auto edges = [](const char* lines) { return [=] { EXPECT_THAT(drawn(), ElementsAre(lines)); }; };
    // OK with one vertex is refused. Later the second click on 10,0,0 adds no vertex and Back
    // withdraws 10,10,0, which leaves the triangle 0,0 10,0 0,10. a, b and c lie within it, while
    // out at 6,6 is beyond the edge x + y = 10.
    UI_script user{{"Specify Points", {"click 5,5,0",  "press OK",      tells("Three vertices needed"),
                                       "press OK",     "click 5,5,0",   "click 6,5,0",
                                       "click 7,7,0",  "press Back",    edges("5,5,0 6,5,0"),
                                       "press Back",   "click 0,0,0",   "click 10,0,0",
                                       "click 10,0,0", "click 10,10,0", "press Back",
                                       "click 0,10,0", "press OK",      edges("0,0,0 10,0,0 0,10,0 0,0,0"),
                                       "pick b",       "pick c"}}};
    EXPECT_EQ(collect(SEL_chain_in_polygon), "8,1,0 1,1,0 1,8,0");
    EXPECT_THAT(drawn(), IsEmpty());
}

TEST_F(Points, OneByOneBackReplacesAndAnEqualPointAsksWhetherThatIsAll) {
    // Back at point 2 lets x 2 replace x 1. The second x 3 equals the last point and raises the
    // question; No asks for point 3 again, which becomes 4. The closing response 3 raises the
    // question once more, and Yes ends.
    queued = {{5, 1}, {1}, {5, 2}, {5, 3}, {5, 3}, {5, 4}, {3}};
    UI_script user{{"Specify Points", {tells("Done specifying points?"), "press No", "press Yes"}}};
    EXPECT_EQ(collect(SEL_construct_points), "2,0,0 3,0,0 4,0,0");
    EXPECT_THAT(asked, ElementsAre("Specify point 1, undo", "Specify point 2", "Specify point 1, undo",
                                   "Specify point 2", "Specify point 3", "Specify point 3", "Specify point 4"));
}

TEST_F(Points, OneByOneSomeMethodsRejectAnEqualPointAndEveryEndingHasItsCount) {
    constexpr int cursor = 1;
    // With the cursor method a repeated point brings a message instead of a question, and 4 then
    // ends with one point. The last two answers serve the second call, where 2 discards the point
    // already given.
    queued = {{5, 1}, {5, 1}, {4}, {5, 1}, {2}};
    UI_script user{{"Specify Points", {tells("Last point rejected"), "press OK"}}};
    EXPECT_EQ(collect(SEL_construct_points, SEL_without_files, cursor), "1,0,0");
    EXPECT_EQ(response, 3);
    EXPECT_EQ(collect(SEL_construct_points), "");
    EXPECT_EQ(response, 2);
    EXPECT_EQ(list, 0);
}

TEST_F(Points, AFileIsReadWholeOrNotAtAll) {
    const std::string folder = CFI_ask_temporary_directory();
    ASSERT_EQ(CFI_set_default_directory(folder), 0);
    // good.dat mixes blanks, commas, comments, an empty line and both line endings; 1,2,3 occurs
    // twice and is kept once, and -6e1 reads as -60. bad.dat fails on its second line, so its
    // readable first point must not turn up either.
    for (const auto& [name, text] : {std::pair{"good.dat", "# rib\n1 2 3\r\n1,2,3\n\n4 5 -6e1 # tip"},
                                     {"bad.dat", "7 7 7\n1 2 3 x\n"},
                                     {"empty.dat", ""}})
        ASSERT_EQ(CFI_replace_file(folder + "/" + name, text), 0);
    UI_script user{
        {"Points from File", {"set File Name empty.dat", "press OK"}},
        {"Specify Points", {tells("No points in file"), "press OK"}},
        {"Spline", {"press Points from File"}},
        {"Points from File",
         {"set File Name bad.dat", "press OK", tells("Line 2"), "press OK", "set File Name good.dat", "press OK"}}};
    EXPECT_EQ(collect(SEL_read_points, SEL_end_after_file), "");
    EXPECT_EQ(response, 1);
    EXPECT_EQ(collect(SEL_ask_for_method, SEL_with_files), "1,2,3 4,5,-60");
    EXPECT_EQ(choice, 5);
    EXPECT_THROW(collect(6), QDS::Error::Exception);
}

}  // namespace
