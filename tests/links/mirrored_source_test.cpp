// A hole in a mirrored linked body, whose formula counts on what moves the mirror.
#include "featureops/datum.h"
#include "featureops/hole.h"
#include "featureops/moved_twice.h"
#include "numerix/to_zelt.h"
#include "tests/support/two_parts.h"

using namespace QDS;

namespace {

// The source's x is the target's y: there the image ends at "wide".
struct MirroredSource : TwoParts {
    void drill_image_of(const std::string& body, const char* formula) {
        wide = EXP_create(source, "wide", "100");
        std::string reason;
        const auto* plane = DATUM_offset_plane::Create(find("Block side 4"), "-wide / 2", &reason);
        ASSERT_TRUE(plane) << reason;
        ASSERT_EQ(UPDATE_do_update(), 0);
        const tag_t mirror = picked(plane->GetUserObjectName() + " plane");
        const EXTRACT_link* image = link({.sources = {picked(body + " body")}, .mirror_plane = mirror});
        RM_entity* top = TAG_ask<RM_entity>(image->GetOutput(find(body + " top")->tag()));
        part = target;
        const Math::Point3 middle = Math::to_point(mass(top->GetShape())->axes.origin);
        ASSERT_EQ(MODL_create_hole({top, middle, "1", "1", false}), "");
        ASSERT_EQ(UPDATE_do_update(), 0);
        hole = static_cast<MODL_feature*>(FREC_ask_features_of_part(target).back());
        ASSERT_TRUE(EXP_edit(hole->GetExpression("y"), formula));
        ASSERT_EQ(UPDATE_do_update(), 0);
        part = source;
    }
    bool tells_of_moving_twice(const char* value) const {
        bool told = false;
        const Connection heard = MODL_when_moved_twice().connect([&](tag_t) { told = true; });
        EXPECT_TRUE(EXP_edit(wide, value));
        EXPECT_EQ(UPDATE_do_update(), 0);
        return told;
    }

    EXP_generic* wide = nullptr;
    MODL_feature* hole = nullptr;
};

TEST_F(MirroredSource, WhatMovesTheMirrorMovesNoHoleTwice) {
    drill_image_of("Block", "source::wide - 15");
    EXPECT_NEAR(MODL_ask_own_start(hole)->origin.y, 85, 1e-6);
    EXPECT_FALSE(tells_of_moving_twice("110"));
    EXPECT_NEAR(MODL_ask_own_start(hole)->origin.y, 95, 1e-6);
}

// The body also moves by a number that the formula leaves out, so it takes the hole along.
TEST_F(MirroredSource, OrThatIsTold) {
    make("Block", {}, {{"depth", 20}, {"height", 10}, {"width", 40}, {"x", 5}}, "Moved");
    ASSERT_EQ(UPDATE_do_update(), 0);
    drill_image_of("Moved", "source::wide - 15");
    EXPECT_TRUE(tells_of_moving_twice("110"));
}

}  // namespace
