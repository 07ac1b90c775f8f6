// The methods that the constructor's own tests reach in one form only.
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "scriptrec/xforms.h"
#include "spacework/csystem.h"
#include "spacework/xform_methods.h"
#include "tests/support/model.h"
#include "tests/support/places.h"
#include "viewkit/map.h"
#include "viewkit/view.h"

using namespace QDS;
using Math::Point3, Math::Transform, Math::Vector3, OrvaneOpen::XformCollection;

namespace {

constexpr Vector3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};

struct Transforms : Model {
    template <class Value> tag_t fixed(const Value& value) {
        tag_t made;
        EXPECT_EQ(SO_create_fixed(part, value, &made), 0);
        return made;
    }
    tag_t add(const Zelt::Result<Zelt::Shape>& shape) { return RM_create_entity(part, *shape)->tag(); }
};

TEST_F(Transforms, PqrPutsItsPointsOnTheChosenAxes) {
    const tag_t p = fixed(Point3{1, 1, 1}), q = fixed(Point3{5, 1, 1}), r = fixed(Point3{9, 3, 1});
    const std::pair<Vector3, Vector3> expected[] = {{X, Y}, {X, -Z}, {Y, X}, {Z, X}, {Y, Z}, {-Z, Y}};
    for (int order = 0; order < 6; ++order)
        EXPECT_THAT((XformPQRParms{p, q, r, order}.compute()),
                    IsAt({1, 1, 1}, expected[order].first, expected[order].second))
            << order;
}

TEST_F(Transforms, AnglesTurnAboutTheAxesAsTheyThenLie) {
    const tag_t csys = fixed(CSYSTEM_value_s{{1, 2, 3}}), right = fixed(90.0), origin = fixed(Point3{7, 8, 9});
    const auto by = [&](int sequence) {
        return XformEulerTaitBryanAnglesParms{csys, origin, sequence, {right, right, NULL_TAG}}.compute();
    };
    EXPECT_THAT(by(0), IsAt({7, 8, 9}, Y, Z));     // Z, X
    EXPECT_THAT(by(11), IsAt({7, 8, 9}, -Z, -X));  // Z, Y

    XFORM_offset_xform_parms offset{csys, NULL_TAG, fixed(Vector3{10, 0, 0}), {NULL_TAG, NULL_TAG, right}};
    EXPECT_THAT(offset.compute(), IsAt({11, 2, 3}, Y, -X));
    offset.rotation_option = XFORM_rotate_first;
    EXPECT_THAT(offset.compute(), IsAt({1, 12, 3}, Y, -X));
}

TEST_F(Transforms, OnlyFlatCurvesHaveACoordinateSystem) {
    const Transform flat = XFORM_from_object_parms{add(Zelt::spline({{0, 0, 4}, {5, -3, 4}, {10, 0, 4}}))}.compute();
    EXPECT_THAT(flat, IsAt({5, flat.origin.y, 4}));
    for (const tag_t curve :
         {add(Zelt::line({}, {1, 2, 3})), add(Zelt::spline({{}, {5, 0, 0}, {5, 5, 0}, {5, 5, 5}}))}) {
        tag_t xform;
        EXPECT_EQ(XformCollection.CreateFromObject(part, curve, SO_after_modeling, &xform), SO_degenerate);
    }
}

TEST_F(Transforms, AnOccurrenceTransformFollowsBothComponents) {
    const tag_t inches = PART_create("inches", "", PART_english), top = PART_create("top", "", PART_metric);
    tag_t first, second, source, xform;
    ASSERT_EQ(OCC_add_instance(top, part, {{254, 0, 0}}, "", &first), 0);
    ASSERT_EQ(OCC_add_instance(top, inches, {{0, 0, 0}, {Y, -X, Z}}, "", &second), 0);
    const tag_t line = add(Zelt::line({}, {1, 0, 0}));
    CONTEXT_set_root_part(top);
    CONTEXT_set_work_part(inches);
    const tag_t seen = OCC_ask_occs_of_entity_in_part(line, top).at(0);
    ASSERT_EQ(XformCollection.CreateOccurrenceTransform(inches, seen, SO_after_modeling, false, &source, &xform), 0);
    EXPECT_EQ(source, line);
    EXPECT_THAT(XFORM_ask_value(xform), IsAt({0, -10, 0}, -Y, X));
    EXPECT_DOUBLE_EQ(XFORM_ask_value(xform).scale, 1 / 25.4);

    OCC_set_place(second, {{127, 0, 0}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(XFORM_ask_value(xform), IsAt({5, 0, 0}));
    OCC_set_place(first, {{0, 0, 0}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(XFORM_ask_value(xform), IsAt({-5, 0, 0}));
}

TEST_F(Transforms, AViewTransformLeadsOntoTheSheet) {
    const tag_t view = VIEW_create(part, "Side", {{Y, Z, X}, {0, 10, 0}, 2, true, {100, 50, 0}}, VIEW_member);
    tag_t xform;
    ASSERT_EQ(XformCollection.CreateViewTransform(part, view, SO_after_modeling, &xform), 0);
    EXPECT_EQ(XFORM_ask_value(xform)(Point3{0, 13, 4}), (Point3{106, 58, 0}));
}

}  // namespace
