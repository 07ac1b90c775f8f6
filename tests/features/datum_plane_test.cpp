/*
 * Checks planes set off from a face, or from the work coordinate system when no base is given.
 * Each test creates a plane through the scripting call, edits expressions, runs an update and
 * measures where the plane ends up. Refused requests must leave the part's objects as they were.
 */
#include "featureops/datum.h"

#include "modelaid/wcs_set.h"
#include "numerix/wcs.h"
#include "scriptrec/datum.h"
#include "tests/window/window.h"

namespace {
class DatumPlane : public Bracket {
protected:
    // Projects the origin onto the plane's own normal, so the result does not depend on which
    // point of the plane is stored.
    double height() const {
        const auto form = QDS::Zelt::form(TAG_ask<QDS::RM_entity>(find("Datum Plane(9) plane"))->GetShape());
        return dot(form->at.origin, form->at.z);
    }
    static void set(const char* name, const char* formula) {
        EXP_edit(EXP_generic_ask_exp_of_var(CONTEXT_ask_work_part(), name), formula);
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
};
}  // namespace

TEST_F(DatumPlane, FollowsItsFaceAndItsDistance) {
    std::string reason;
    // The top lies at 12, so an offset of 5 puts the plane at 17; with the height at 20 it moves
    // to 25.
    ASSERT_EQ(OrvaneOpen::Datum.CreateOffsetPlane(top, "5", &reason), 0) << reason;
    EXPECT_NEAR(height(), 17, 1e-9);
    set("height", "20");
    EXPECT_NEAR(height(), 25, 1e-9);
    const auto* datum = dynamic_cast<DATUM_offset_plane*>(TAG_ask<FEATURE_RECORD>(find("Datum Plane(9)")));
    ASSERT_TRUE(datum);
    EXPECT_EQ(datum->GetReferences().at(0).object->tag(), top);
    // The distance may be a formula, and a negative one: -20 / 2 is -10, which brings the plane
    // down to 10.
    EXP_edit(datum->GetExpression("distance"), "-height / 2");
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(height(), 10, 1e-9);
}

TEST_F(DatumPlane, WhatIsRefusedLeavesNothing) {
    const std::string before = say("objects");
    std::string reason;
    EXPECT_NE(OrvaneOpen::Datum.CreateOffsetPlane(top, "no_such", &reason), 0);
    // The wall of a hole is round, so it cannot serve as the base of a parallel plane.
    EXPECT_NE(OrvaneOpen::Datum.CreateOffsetPlane(find("Hole(4) wall"), "5", &reason), 0);
    EXPECT_NE(reason, "");
    EXPECT_EQ(say("objects"), before);
}

TEST_F(DatumPlane, WithoutABaseStandsInTheWorkCoordinateSystem) {
    WCS_set_origin_and_orientation({0, 0, 30}, wcs.axes);
    std::string reason;
    ASSERT_EQ(OrvaneOpen::Datum.CreateOffsetPlane(NULL_TAG, "5", &reason), 0) << reason;
    EXPECT_NEAR(height(), 35, 1e-9);
    // Neither moving the coordinate system back nor changing the height shifts the plane from 30 +
    // 5 = 35: it was placed once and follows nothing.
    WCS_set_origin_and_orientation({}, wcs.axes);
    set("height", "20");
    EXPECT_NEAR(height(), 35, 1e-9);
}
