// Solids that count twice, since another one fills the same space.
#include <gmock/gmock.h>

#include <cmath>

#include "featureops/modl.h"
#include "gaugework/properties.h"
#include "modelstore/update.h"

using namespace QDS;

namespace {

TEST(Doubled, TheSolidsThemselvesDecideHoweverTheyWereBuilt) {
    const auto block = [](const Zelt::Frame& at, Zelt::Vec3 size) { return *Zelt::block(1, at, size); };
    const auto brace = [&](double rise) {  // from corner to corner
        const double c = std::sqrt(0.5), s = rise * c;
        return block({{s * 2 - c * 50, -c * 2 - s * 50, 0}, {c, s, 0}, {-s, c, 0}}, {100, 4, 4});
    };
    const Zelt::Body plate = block({}, {40, 20, 5}), pin = *Zelt::cylinder(1, {}, 10, 30),
                     rod = *Zelt::cylinder(2, {}, 10 * std::sqrt(2), 30);
    const struct {
        const char* what;
        Zelt::Body first, second;
        bool is_doubled;
    } cases[] = {
        {"again", plate, plate, true},
        {"from another corner", plate, block({{40, 0, 0}, {0, 1, 0}, {-1, 0, 0}}, {20, 40, 5}), true},
        {"cut out of more", plate,
         *Zelt::combine(Zelt::cut, block({}, {60, 20, 5}), {block({{40, 0, 0}}, {20, 20, 5})}), true},
        {"beside it", plate, block({{0.01, 0, 0}}, {40, 20, 5}), false},
        {"crossed braces", brace(1), brace(-1), false},
        {"as heavy a bush on a pin", pin, *Zelt::combine(Zelt::cut, rod, {pin}), false},
    };
    for (const auto& [what, first, second, is_doubled] : cases) {
        SCOPED_TRACE(what);
        const tag_t part = PART_create("part", "", PART_metric);
        CONTEXT_set_root_part(part);
        MODL_feature* one = MODL_create_body(part, "Body", first.shape);
        MODL_feature* other = MODL_create_body(part, "Body", second.shape);
        ASSERT_EQ(UPDATE_do_update(), 0);
        const tag_t bodies[] = {one->GetBody()->tag(), other->GetBody()->tag()};
        const std::vector<tag_t> doubled = MEASURE_find_doubled({bodies[0], bodies[1], bodies[0]});
        EXPECT_EQ(doubled, is_doubled ? std::vector{bodies[1]} : std::vector<tag_t>());
        PART_close(part);
    }
}

}  // namespace
