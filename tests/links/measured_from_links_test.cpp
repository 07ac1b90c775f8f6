// What is measured from linked geometry, whose source may change.
#include "featureops/datum_axis.h"
#include "featureops/hole.h"
#include "featureops/position.h"
#include "modelstore/solid_pieces.h"
#include "numerix/to_zelt.h"
#include "tests/support/two_parts.h"

using namespace QDS;

namespace {

using MeasuredFromLinks = TwoParts;

// The next file may have the bore from its other end.
TEST_F(MeasuredFromLinks, NothingChangesSidesWhenASuppliedBoreRunsTheOtherWay) {
    const Zelt::Frame left{{0, 20, 5}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}},
        right{{60, 20, 5}, {0, 1, 0}, {0, 0, -1}, {-1, 0, 0}};
    const auto supply = [&](const Zelt::Frame& end) {
        const Zelt::Body plate = *Zelt::hole(2, *Zelt::block(1, {}, {60, 40, 10}), end, 2, 60);
        MODL_feature* supplied = MODL_create_body(source, "Supplied", plate.shape);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return picked(supplied->GetBody()->tag());
    };
    EXTRACT_link* body = link({.sources = {supply(left)}});
    part = target;  // where the bore runs along y, at x = 80, and the top lies at z = -40
    RM_entity *wall = nullptr, *top = nullptr;
    for (const tag_t tag : ES_solid_ask_faces(body->GetOutputs()[0])) {
        auto* face = TAG_ask<RM_entity>(tag);
        if (Zelt::form(face->GetShape())->kind == Zelt::a_cylinder) wall = face;
        if (Zelt::box(face->GetShape())->a.z > -41) top = face;
    }
    const auto drill = [&](double x, double y) {
        const auto made = MODL_create_hole({top, {x, y, -40}, "2", "3"});
        EXPECT_TRUE(made);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return *made;
    };
    const auto rim_of = [&](const MODL_feature* drilled) {
        const tag_t drilled_wall = find(drilled->GetUserObjectName() + " wall")->tag();
        return RPO_reference_s{TAG_ask<RM_entity>(ES_ask_edges_of_face(drilled_wall).front()), RPO_centre};
    };
    MODL_feature *beside = drill(65, 20), *along = drill(70, 28);
    RPO_dimension::Create(beside, RPO_perpendicular, {wall}, rim_of(beside))->Drive(EXP_create(target, "across", "15"));
    auto* horizontal = RPO_dimension::Create(along, RPO_horizontal, rim_of(beside), rim_of(along));
    horizontal->SetHorizontal({0, 1, 0}, wall);
    horizontal->Drive(EXP_create(target, "way", "8"));
    std::string reason;
    const auto* axis = DATUM_following_axis::Create(wall, {80, 0, -45}, {0, 1, 0}, nullptr, &reason);
    ASSERT_TRUE(axis) << reason;
    for (const Zelt::Frame& end : {left, right, left, right}) {
        ASSERT_EQ(body->Redefine({.sources = {supply(end)}}), 0);
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_NEAR(MODL_ask_own_start(beside)->origin.x, 80 - 15, 1e-6);
        EXPECT_NEAR(MODL_ask_own_start(along)->origin.y, 20 + 8, 1e-6);
        EXPECT_NEAR(axis->GetGiven()->place.z.y, 1, 1e-6);
    }
}

}  // namespace
