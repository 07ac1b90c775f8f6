// Datum axes and planes: what can define them, and how their direction is chosen.
#include "application/sample_part.h"
#include "corebase/error.h"
#include "featurecore/datum_csys.h"
#include "qdutilsint/information/datum_constraints.h"
#include "qdutilsint/information/datum_directions.h"
#include "tests/support/bracket.h"
#include "tests/support/script.h"
#include "toolshelf/listwin.h"
#include "viewkit/dss_prim.h"

using namespace QDS;
using Math::Point3;
using Math::Vector3;
using testing::Contains;

namespace {

// The fixture keeps the point, the vectors and the index between calls, because a cycling call
// goes on from the state that the displaying call left in them.
class DatumDirection : public Bracket {
protected:
    // The arrow that is shown, and what the status line calls it.
    static void expect(const Vector3& direction, const char* status) {
        std::vector<DSS_primitive_s> arrows;
        // Other things may be drawn too, so only the arrows are counted. Exactly one must be left,
        // so a call that draws the next arrow without removing the last one fails here.
        for (const DSS_primitive_s& one : DSS_ask_picture())
            if (one.kind == DSS_primitive_s::arrow) arrows.push_back(one);
        ASSERT_EQ(arrows.size(), 1u) << status;
        // The difference of the two ends is compared as a vector, so the length of the arrow
        // counts as well as its sense.
        EXPECT_LT(VEC3_mag(arrows[0].points[1] - arrows[0].points[0] - direction), 1e-9) << status;
        EXPECT_EQ(MT_ask_status_area(), status);
    }
    Point3 point;
    Vector3 vectors[DATUM_vector_count];
    int index = 0;
};

}  // namespace

TEST_F(DatumDirection, OnAStraightEdgeOnlyTurnsRound) {
    const tag_t edge = find("Extrude(3) bottom / side 1");
    // The index is read as well as written: set to the normal beforehand, it makes the normal the
    // first arrow shown.
    index = DATUM_normal;
    DATUM_calc_and_display_vectors(edge, true, 0.5, &point, vectors, &index);
    // This is a copy, so the later steps are compared with the first tangent even if the array is
    // written again.
    const Vector3 along = vectors[DATUM_tangent];
    EXPECT_NEAR(std::abs(along.x), 1, 1e-12);
    expect(vectors[DATUM_normal], "Normal vector selected");
    // Without a feature, the steps on a straight edge leave the normal and then only change
    // between the two senses of the tangent.
    DATUM_cycle_frenet_vectors(nullptr, edge, &point, vectors, &index);
    expect(-along, "Opposite tangent vector selected");
    DATUM_cycle_frenet_vectors(nullptr, edge, &point, vectors, &index);
    expect(along, "Tangent vector selected");

    const auto* feature = TAG_ask<FEATURE_RECORD>(find("Datum Axis(7)"));
    // With this fact cleared, the same edge offers its normal again as the step after the tangent.
    DATUM_facts(feature->tag()).only_turns_round = false;
    DATUM_cycle_frenet_vectors(feature, edge, &point, vectors, &index);
    EXPECT_EQ(index, DATUM_normal);
    EXPECT_NEAR(VEC3_dot(vectors[DATUM_normal], along), 0, 1e-12);
    EXPECT_NEAR(VEC3_mag(vectors[DATUM_normal]), 1, 1e-12);
}

TEST_F(DatumDirection, OnARimGoesThroughAllSix) {
    const tag_t rim = find("Extrude(3) top / Hole(4) wall");  // around (20, 20)
    DATUM_calc_and_display_vectors(rim, true, 0.25, &point, vectors, &index);
    // The factor 0.25 turns a way of length 4 from the rim to its centre into a unit vector, to
    // match the length of the arrow.
    const Vector3 inwards = 0.25 * (Point3{20, 20, 12} - point);
    // The tangent is where the round begins, so it comes last. The pairs hold copies made before
    // the first step.
    for (const auto& [direction, status] : {std::pair{inwards, "Normal vector selected"},
                                            {vectors[DATUM_binormal], "Binormal vector selected"},
                                            {-vectors[DATUM_tangent], "Opposite tangent vector selected"},
                                            {-inwards, "Opposite normal vector selected"},
                                            {-vectors[DATUM_binormal], "Opposite binormal vector selected"},
                                            {vectors[DATUM_tangent], "Tangent vector selected"}}) {
        DATUM_cycle_frenet_vectors(nullptr, rim, &point, vectors, &index);
        expect(direction, status);
    }
    EXPECT_NEAR(std::abs(vectors[DATUM_binormal].z), 1, 1e-12);
    // A face has no tangent to follow, so it is refused with an exception.
    EXPECT_THROW(DATUM_calc_and_display_vectors(top, true, 0, &point, vectors, &index), Error::Exception);
}

TEST_F(DatumDirection, OfADatumTurnsRoundWithItsFollower) {
    // The follower starts opposite to the index, and one step must flip both: (0, 1) becomes (1,
    // 0).
    int follower = 1;
    DATUM_display_datum_direction(find("Datum Axis(7) axis"), &point, vectors);
    expect(vectors[0], "Datum regular direction selected");
    DATUM_cycle_datum_direction(&point, vectors, &index, &follower);
    expect(-vectors[0], "Opposite datum direction selected");
    EXPECT_EQ(std::pair(index, follower), std::pair(1, 0));
    DATUM_display_datum_direction(top, &point, vectors);
    // The axis left its direction in this vector, so zero shows that asking for a face clears it.
    EXPECT_EQ(vectors[0], Vector3());
}

TEST_F(DatumDirection, LeadsAtRightAnglesOntoATarget) {
    const tag_t rim = find("Extrude(3) top / Hole(4) wall");
    DATUM_erase_disp_proj_vectors(rim, bottom, true, nullptr, 0, &point, vectors, index);
    expect({0, 0, -1}, "Perpendicular projection vector selected");
    // The reference to side 1 wins over the bottom: from the hole at y = 20 to the side at y = 0
    // the way is -y.
    DATUM_erase_disp_proj_vectors(rim, bottom, true, MOD_UI_ask_ref_of_disp_entity(find("Extrude(3) side 1")), 0,
                                  &point, vectors, index);
    expect({0, -1, 0}, "Perpendicular projection vector selected");
    // The rim lies in the top face itself, so there is no way between them to take a direction
    // from.
    DATUM_erase_disp_proj_vectors(rim, top, true, nullptr, 0, &point, vectors, index);
    EXPECT_THAT(MT_ask_status_area(), testing::StartsWith("No direction"));
}

TEST(DatumConstraints, AreListedAgainInTheSameWindow) {
    LISTWIN_clear();
    EXPECT_EQ(datum_info_lister(1), 0);
    const std::size_t lines = LISTWIN_ask_lines().size();
    EXPECT_EQ(lines, 11u);
    BASE_LISTWIN_close_device();  // by another report
    datum_info_lister(1);
    // The closed device is opened again without clearing the window: 11 old lines and 11 new ones
    // make 22.
    EXPECT_EQ(LISTWIN_ask_lines().size(), 2 * lines);
    EXPECT_FALSE(BASE_LISTWIN_is_listdev_closed());
    datum_info_lister(0);
    EXPECT_EQ(LISTWIN_ask_lines().back(), "");
    EXPECT_THAT(LISTWIN_ask_lines(), Contains("Angle to Face/Datum Plane   Through Edge"));
    // The first column has run out of entries here and is filled with blanks, so that the second
    // stays in line.
    EXPECT_THAT(LISTWIN_ask_lines(), Contains("                            Tangent to Face"));
}
