/*
 * Checks how the routines around point entry translate between their own method words and the
 * point constructor, and what a pick on a curve is taken to mean. The constructor is replaced by a
 * stub that records its input and gives the answer a test has set. Each translation test sets the
 * stub, calls b401 and compares the record with the values that come back. The other tests call
 * the pick and display routines directly and count or read the points drawn.
 */
#include <numbers>

#include "modelaid/neighbours.h"
#include "modelstore/condemned.h"
#include "modelstore/object_facts.h"
#include "numerix/acom.h"
#include "qdutilsint/legacy/points.h"
#include "qdutilsint/point/location.h"
#include "tests/legacy/legacy.h"
#include "tracer/em.h"
#include "viewkit/dss_prim.h"

using namespace QDS;
using Points = Legacy;

// Stands in for the library's point constructor in this program: notes what it is given, and answers as it is told.
static struct {
    std::string prompt;
    bool reset;
    LOCATION_OPTIONS options;
    LOCATION_DATA given;
    response_e response = RESPONSE_OK;
    std::optional<int> base_method;
    std::function<tag_t()> make = [] { return NULL_TAG; };
    tag_t made = NULL_TAG;
} constructor;
response_e LOC__locate_point(const char* prompt, bool* reset, LOCATION_OPTIONS* options, LOCATION_DATA* location,
                             tag_t* point, bool, GIT_rub_fn_t) {
    constructor.prompt = prompt;
    constructor.reset = *reset;
    constructor.options = *options;
    constructor.given = *location;
    location->point = {1, 2, 3};
    // Unless a test sets a base method, the one passed in is handed back, which lets the table
    // test see both directions of the translation.
    location->base_method = constructor.base_method.value_or(location->base_method);
    *point = constructor.made = constructor.make();
    return constructor.response;
}

// The low byte of the word selects the base method and the high byte the offset. For example,
// 0x304 becomes base 4 with offset 2 and comes back unchanged, while 0x204 has no offset there and
// returns as 4. Several words share a base method, so 11 comes back as 7 and 16 as 1.
TEST_F(Points, MethodsAreTranslatedThereAndBack) {
    const struct {
        int word, base, offset, word_after;
    } cases[] = {{1, 3, 0, 1},         {11, 7, 0, 7},         {17, 2, 0, 0},       {12, 10, 0, 12},
                 {18, 16, 0, 18},      {16, 3, 0, 1},         {10, 2, 0, 0},       {0x204, 4, 0, 4},
                 {0x304, 4, 2, 0x304}, {0x70f, 13, 5, 0x70f}, {0x100, 2, 1, 0x100}};
    for (const auto& [word, base, offset, word_after] : cases) {
        SCOPED_TRACE(word);
        acom.offset = {0, 0, 7};
        int method = word;
        double point[] = {4, 5, 6};
        b401(&cue, &method, &options, &response, point);
        EXPECT_EQ(std::tuple(constructor.given.base_method, constructor.given.offset_method, method, response),
                  std::tuple(base, offset, word_after, 3));
        EXPECT_EQ(constructor.options.overrideBaseMethod, word != 10);
        // Only word 16 passes on the point given as the base point; the others start from zero.
        // The offset kept in acom is passed only when the word asks for one.
        EXPECT_EQ(constructor.given.base_point.x, word == 16 ? 4 : 0);
        EXPECT_EQ(constructor.given.offset.z, offset ? 7 : 0);
        EXPECT_THAT(point, ElementsAre(1, 2, 3));
    }
    EXPECT_EQ(constructor.prompt, "Job");
}

// Method 0 lets the constructor choose: the answer is 5 instead of 3, the stub's base method 14 is
// reported as 2, and the point is stored in acom too.
TEST_F(Points, WithoutAMethodOkGivesAPointAndCancelClearsIt) {
    constructor.make = [this] {
        const tag_t scratch = add("scratch", Zelt::point({}));
        // The constructor's point is condemned, and b401 has to delete it once its coordinates are
        // read, so its tag no longer leads to an object.
        RM_set_condemned_state(scratch, true);
        return scratch;
    };
    constructor.base_method = 14;
    int method = 0;
    double point[3];
    b401(&cue, &method, &options, &response, point);
    EXPECT_TRUE(constructor.reset);
    EXPECT_EQ(std::pair(response, method), std::pair(5, 2));
    EXPECT_THAT(acom.point, IsAt(1, 2, 3));
    EXPECT_TRUE(constructor.made);
    EXPECT_EQ(TAG_ask_pointer_of_tag(constructor.made), nullptr);

    // The earlier function holds this fixture's pointer, and the static stub outlives the fixture.
    constructor.make = [] { return NULL_TAG; };
    constructor.response = RESPONSE_CANCEL;
    method = 17;
    // Cancel leaves the method word at 17 and clears the point, although the stub has written 1,
    // 2, 3.
    b401(&cue, &method, &options, &response, point);
    EXPECT_EQ(std::pair(response, method), std::pair(2, 17));
    EXPECT_THAT(point, ElementsAre(0, 0, 0));
}

// A pick at 49 is one away from the middle of the line, so the control point is meant. At 80 the
// end at 100 is still answered as the nearest one, but the status says that the object is meant.
// Without an object the point stays as it was, and on a body it is the pick itself.
TEST_F(Points, APickMeansAControlPointOnlyNearIt) {
    const tag_t line = add("line", Zelt::line({}, {100, 0, 0})), ring = add("ring", Zelt::arc({}, 50)),
                bow = add("bow", Zelt::arc({}, 50, 0, std::numbers::pi)),
                wave = add("wave", Zelt::spline({{}, {30, 20, 0}, {60, -20, 0}, {90, 0, 0}}));
    const struct {
        tag_t object;
        std::array<double, 3> pick, point;
        int status, markers;
        const char* text;
    } cases[] = {{NULL_TAG, {1, 1, 1}, {9, 9, 9}, 2, 0, "Screen position specified"},
                 {line, {49, 0, 0}, {50, 0, 0}, 3, 3, "Control point specified"},
                 {line, {80, 0, 0}, {100, 0, 0}, 1, 3, "Object selected"},
                 {ring, {50, 0, 0}, {0, 0, 0}, 1, 1, "Object selected"},
                 {ring, {1, 0, 0}, {0, 0, 0}, 3, 1, "Control point specified"},
                 {bow, {0, 50, 0}, {0, 50, 0}, 3, 3, "Control point specified"},
                 {wave, {30, 21, 0}, {30, 20, 0}, 3, 4, "Control point specified"},
                 {ES_solid_ask_body(top), {40, 5, 12}, {40, 5, 12}, 1, 0, "Point specified "}};
    for (const auto& one : cases) {
        SCOPED_TRACE(&one - cases);
        // Each case must start with no markers in the picture, or the counts would add up.
        gt319();
        std::array<double, 3> point{9, 9, 9};
        int status, markers = 0;
        b405z(&one.object, one.pick.data(), point.data(), &status);
        for (const DSS_primitive_s& drawn : DSS_ask_picture()) markers += static_cast<int>(drawn.points.size());
        EXPECT_EQ(std::tuple(status, markers, MT_ask_status_area()), std::tuple(one.status, one.markers, one.text));
        EXPECT_THAT(point, testing::Pointwise(testing::DoubleNear(1e-6), one.point));
    }
}

TEST_F(Points, AnOpenRoundEdgeIsMeantAsAWholeEvenAtItsEnd) {
    int round_edges = 0;
    for (const tag_t edge : pxgted({top})) {
        // Leaves the rounded corners: straight sides are passed over, and so is the closed edge of
        // the hole.
        if (EM_ask_curve_type(edge) != QDS::Zelt::a_circle || em05(edge) == EM_closed) continue;
        const QDS::Math::Point3 end = em20(edge)[0];
        double pick[] = {end.x, end.y, end.z}, point[3];
        int status;
        b405z(&edge, pick, point, &status);
        EXPECT_EQ(status, B405_object);
        ++round_edges;
    }
    // Makes sure that the loop has really met the four corners.
    EXPECT_EQ(round_edges, 4);
}

TEST_F(Points, ASketchSplineShowsItsDefiningPointsOrItsEnds) {
    const tag_t line = add("line", Zelt::line({}, {100, 0, 0}));
    int status;
    display_curve_knot_points(line, &status);
    EXPECT_EQ(status, -1);
    bcui_display_sketch_bcurve_pts(line);
    EXPECT_THAT(DSS_ask_picture().back().points.back(), IsAt(100, 0, 0));
    // Six numbers are two points, the last of them 4, 5, 6. With dimension 2 the same numbers are
    // refused by an exception.
    RM_facts(line).defining_points = {0, 0, 0, 4, 5, 6};
    bcui_display_sketch_bcurve_pts(line);
    EXPECT_THAT(DSS_ask_picture().back().points.back(), IsAt(4, 5, 6));
    RM_facts(line).defining_dimension = 2;
    EXPECT_THROW(bcui_display_sketch_bcurve_pts(line), Error::Exception);
}
