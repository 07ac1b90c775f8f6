#include "spacework/point_methods.h"
#include "tests/support/model.h"

using namespace QDS;

namespace {

// The edge of a bore that is open to a side runs along two lines, and each keeps what refers to it.
class OpenBore : public Model {
protected:
    MODL_feature* sketch = make("Sketch", {make("Datum Plane", {})}, {{"width", 80}, {"depth", 40}});
    MODL_feature* block = make("Extrude", {sketch}, {{"height", 30}});
    MODL_feature* hole = make("Hole", {block}, {{"depth", 20}, {"diameter", 6}, {"x", 37}, {"y", 1}});

    OpenBore() { UPDATE_do_update(); }
    void refer_to_pieces(std::size_t count) {
        for (const auto& [name, tag] : tags()) {
            if (!name.starts_with("Extrude side 1 / Hole wall")) continue;
            auto* piece = TAG_ask<RM_entity>(tag);
            tag_t scalar = NULL_TAG, point = NULL_TAG;
            EXPECT_EQ(SO_create_fixed(part, 0.5, &scalar), 0);
            EXPECT_EQ(SO_create(part, POINT_on_curve_parms(tag, scalar), SO_after_modeling, &point), 0);
            m_pieces.push_back({piece, point, middle_of(piece).x > 37});
        }
        ASSERT_EQ(m_pieces.size(), count);
    }
    void expect_own_sides(double middle) const {
        for (const auto& [piece, point, is_right] : m_pieces) {
            EXPECT_EQ(middle_of(piece).x > middle, is_right);
            EXPECT_EQ(ES_ask_coordinates_of_point(point).x > middle, is_right);
            EXPECT_EQ(SO_ask_error(point), 0);
        }
    }

private:
    static Zelt::Vec3 middle_of(const RM_entity* piece) { return mass(piece->GetShape())->axes.origin; }
    struct Piece {
        RM_entity* edge;
        tag_t point;
        bool is_right;
    };
    std::vector<Piece> m_pieces;
};

TEST_F(OpenBore, MayBeDividedByASlot) {
    MODL_feature* slot = make("Hole", {block}, {{"depth", 80}, {"diameter", 4}, {"x", 1.5}, {"y", 25}}, "Slot");
    slot->AddEdge(find("Extrude side 2"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    refer_to_pieces(4);
    ASSERT_EQ(set(hole, 2, "60"), 0);
    for (const char* depth : {"13", "80"}) {  // ends before the bore, and passes it again
        ASSERT_EQ(set(slot, 0, depth), 0);
        expect_own_sides(60);
    }
}

TEST_F(OpenBore, MayComeToPassThrough) {
    refer_to_pieces(2);
    edit(hole, 2, "60");
    for (const char* depth : {"30", "20"}) {
        ASSERT_EQ(set(hole, 0, depth), 0);
        expect_own_sides(60);
    }
}

}  // namespace
