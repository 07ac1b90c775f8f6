// Which edges of a face meet which of its neighbours.
#include "qdutilsint/analysis/edge_pairing.h"

#include "modelstore/solid_pieces.h"
#include "shapeops/foreign_state.h"
#include "spacework/csystem.h"
#include "tests/support/model.h"

using namespace QDS;
using Math::Vector3;

namespace {

// Builds blocks with a known gap between them and asks which edges of a face meet edges of the
// other faces given. Tests collect faces with make_faces() or face() and pass them to ask(), which
// leaves its findings in count, edges and partners. The first face is the one whose edges are
// matched, so the order of the tags matters.
class EdgePairs : public Model {
protected:
    // In units of the part: 0.02 mm in a metric one, which still counts as meeting, but 0.02 *
    // 25.4 = 0.508 mm in one of inches, which doesn't.
    static constexpr double gap = 0.02;

    std::vector<tag_t> make_faces(PART_units_t units) {  // the top of a block, three of its sides, and a top beside it
        part = PART_create("blocks", "", units);
        CONTEXT_set_root_part(part);
        const auto add = [this](double x) { return add_body(Zelt::block(1, {{x, 0, 0}}, {10, 10, 10})->shape); };
        const tag_t block = add(0), neighbour = add(10 + gap);
        return {face(block, {0, 0, 1}), face(block, {-1, 0, 0}), face(block, {0, 1, 0}), face(block, {0, -1, 0}),
                face(neighbour, {0, 0, 1})};
    }
    tag_t add_body(const Zelt::Shape& shape) const {
        MODL_feature* feature = MODL_create_body(part, "Body", shape);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return feature->GetBody()->tag();
    }
    // Returns the first plane of the body whose normal points nearly the wanted way, or NULL_TAG.
    // The kind is checked first, so that only planes are asked for a normal.
    static tag_t face(tag_t body, const Vector3& normal) {
        for (const RM_entity* piece : RM_ask_entities_of_body(body))
            if (piece->GetSubtype() == RM_face && Zelt::form(piece->GetShape())->kind == Zelt::a_plane &&
                VEC3_dot(DatumGetPlanarObjectData(piece->tag()).normal, normal) > 0.9)
                return piece->tag();
        return NULL_TAG;
    }
    int ask(const std::vector<tag_t>& faces, bool animated = false) {
        const SCAO__data_t data{static_cast<int>(faces.size()), faces.data()};
        count = 0;
        return SCAO_get_preselected_animate_face_edges(&data, animated, &count, edges, partners);
    }
    int count = 0;
    tag_t edges[4] = {}, partners[4] = {};
};

TEST_F(EdgePairs, AreThoseWithinATolerance) {
    std::vector<tag_t> faces = make_faces(PART_metric);
    EXPECT_EQ(ask(faces), 0);
    EXPECT_EQ(count, 4);
    const std::vector<tag_t> around = ES_ask_edges_of_face(faces[0]);
    EXPECT_THAT(edges, testing::ElementsAreArray(around));
    int apart = 0;
    // Neighbours of the same block share their edge with the top, so the partner has the same tag.
    // Only the block across the gap has an edge of its own there.
    for (int i = 0; i < 4; ++i) apart += partners[i] != edges[i];
    EXPECT_EQ(apart, 1) << "the others are the very same edges";

    // While the face is pulled at, its edge may be elsewhere.
    for (int i = 0; i < 4; ++i)
        if (partners[i] != edges[i])
            AO_foreign_state().reshaped_edges[edges[i]] = *Zelt::line({10, 0, 11}, {10, 10, 11});
    // The edge across the gap is now held to be at a height of 11, while the top is at 10. With
    // animation that place counts and the pair is lost; without it the edge's own shape is used
    // and all four are found.
    EXPECT_EQ(ask(faces, true), 0);
    EXPECT_EQ(count, 3);
    EXPECT_EQ(ask(faces, false), 0);
    EXPECT_EQ(count, 4);

    // Leaves the top and two sides of its block, so two of the four edges meet nothing.
    faces.resize(3);
    EXPECT_EQ(ask(faces), -1) << "two have no partner";
    EXPECT_EQ(ask({}), 0);
}

TEST_F(EdgePairs, AreCloserInInches) {
    EXPECT_EQ(ask(make_faces(PART_english)), 0);
    EXPECT_EQ(count, 3) << "half a millimetre is no meeting";
}

TEST_F(EdgePairs, NeedAFaceOfThreeOrFourEdges) {
    part = PART_create("can", "", PART_metric);
    const tag_t body = add_body(Zelt::cylinder(1, {}, 5, 10)->shape);
    EXPECT_EQ(ask({face(body, {0, 0, 1}), face(body, {0, 0, -1})}), -1);
}

}  // namespace
