// What bodies weigh together, and where their middle is, held against formulas in many arrangements.
#include <gmock/gmock.h>

#include <cmath>
#include <numbers>
#include <random>

#include "featureops/modl.h"
#include "gaugework/properties.h"
#include "modelaid/density.h"
#include "modelstore/update.h"
#include "numerix/to_zelt.h"
#include "occtree/occ.h"

using namespace QDS;
using Zelt::Vec3;

namespace {

// Blocks and upright cylinders, some of them taken off again.
struct Piece {
    // Goes into the volume as its sign, so that adding up the pieces takes away what was cut.
    double share;  // 1 or -1
    Vec3 low, size;
    bool round = false;

    // A round piece has its diameter in size.x and size.y, which must be equal, and fills pi / 4
    // of its box.
    double volume() const { return share * size.x * size.y * size.z * (round ? std::numbers::pi / 4 : 1); }
    Vec3 middle() const { return low + 0.5 * size; }
    // For a block that is width squared over 12, so a side of 20 gives about 33.3. Across a
    // cylinder it is the radius squared over 4, or the diameter squared over 16; along its axis it
    // is as for a block.
    Vec3 spread() const {  // the mean squares of the distances from the middle
        const double across = round ? 16 : 12;
        return {size.x * size.x / across, size.y * size.y / across, size.z * size.z / 12};
    }
    // A cylinder starts from the centre of its foot and a block from its low corner, hence the
    // half sizes added here.
    Zelt::Result<Zelt::Body> shape(int feature) const {
        return round ? Zelt::cylinder(feature, {low + Vec3{size.x / 2, size.y / 2, 0}}, size.x / 2, size.z)
                     : Zelt::block(feature, {low}, size);
    }
};
using Pieces = std::vector<Piece>;  // that don't overlap, but for those taken off

// The first piece must be matter, as all others are united with it or cut from it in order.
// Features are numbered from 1, a different number for each piece.
Zelt::Shape build(const Pieces& pieces) {
    Zelt::Body body = *pieces[0].shape(1);
    for (std::size_t i = 1; i < pieces.size(); ++i)
        body = *Zelt::combine(pieces[i].share > 0 ? Zelt::unite : Zelt::cut, body, {*pieces[i].shape(1 + i)});
    return body.shape;
}

// Integrals over all matter, in the displayed space.
struct Expected {
    // The squares are sums of mass times coordinate i times coordinate j, taken about the origin
    // until about_centre moves them.
    double volume = 0, mass = 0, squares[3][3] = {};
    Vec3 first;

    void add(const Piece& piece, const Zelt::Frame& at, double density) {
        // The length of an axis of the frame is its scale: 25.4 for a part in inches, which makes
        // its volume 25.4 cubed, about 16387 times, as large in mm.
        const double scale = Zelt::length(at.x), amount = std::pow(scale, 3) * piece.volume(),
                     matter = density * amount;
        const Vec3 middle = at(piece.middle()), spread = piece.spread();
        volume += amount, mass += matter, first = first + matter * middle;
        // Adds weight times the product of each pair of coordinates; i / 3 is the row and i % 3
        // the column.
        const auto add = [&](Vec3 a, double weight) {
            const double parts[] = {a.x, a.y, a.z};
            for (int i = 0; i < 9; ++i) squares[i / 3][i % 3] += weight * parts[i / 3] * parts[i % 3];
        };
        // The middle counts as a point holding all the mass, and the spread along each axis is
        // added to it. The axes carry the scale and enter squared, so the spread is scaled rightly
        // and a mirrored axis gives the same as a plain one.
        add(middle, matter), add(at.x, matter * spread.x), add(at.y, matter * spread.y), add(at.z, matter * spread.z);
    }
    Vec3 centre() const { return (1 / mass) * first; }
    // Moves the origin to the centre of mass by taking off what the whole mass would give as a
    // point there. The mass must not be zero.
    double about_centre(int i, int j) const {
        const double parts[] = {centre().x, centre().y, centre().z};
        return squares[i][j] - mass * parts[i] * parts[j];
    }
};

// The pieces add up with their signs: hollow is 12000 - 2000 = 10000 around a closed void, and
// two_lumps is 1000 - 200 = 800 in one body of two separate halves.
const Pieces cube{{1, {}, {20, 20, 20}}}, rod{{1, {-3, -3, 0}, {6, 6, 40}, true}},
    hollow{{1, {}, {30, 20, 20}}, {-1, {5, 5, 5}, {20, 10, 10}}},
    pipe{{1, {}, {20, 20, 30}, true}, {-1, {5, 5, 0}, {10, 10, 30}, true}},
    channel{{1, {}, {60, 30, 40}}, {-1, {10, 0, 0}, {40, 20, 40}}},
    angle{{1, {}, {20, 50, 40}}, {-1, {}, {10, 40, 40}}},  // two of its faces cancel, seen from among its corners
    steps{{1, {}, {20, 10, 10}}, {1, {10, 10, 0}, {20, 10, 10}}},
    two_lumps{{1, {}, {10, 10, 10}}, {-1, {4, 0, 0}, {2, 10, 10}}};

class Weighing : public testing::Test {
protected:
    // Both ends are included.
    int pick(int from, int to) { return std::uniform_int_distribution(from, to)(m_random); }
    Math::Transform place_somewhere() {
        // Two times out of three a multiple of a quarter turn, which lines faces up with the axes,
        // and otherwise a whole number of radians, which gives a slanted position.
        const double turn = pick(0, 2) ? std::numbers::pi / 2 * pick(0, 3) : pick(0, 359);
        // The cosine of a quarter turn comes out as about 6e-17 and is taken as exactly 0.
        const double c = std::round(1e9 * std::cos(turn)) == 0 ? 0 : std::cos(turn), s = std::sin(turn);
        const Math::Matrix3 upright{{c, s, 0}, {-s, c, 0}, {0, 0, 1}}, lying{{0, 0, -1}, {0, 1, 0}, {1, 0, 0}};
        // Steps of 10 from -80 to 80 let instances touch or overlap. Overlapping matter counts for
        // each instance, in the formulas too.
        const auto at = [this] { return 10. * pick(-8, 8); };
        return {{at(), at(), at()}, pick(0, 1) ? upright : MTX3_multiply(upright, lying)};
    }
    tag_t make(const Zelt::Shape& shape, PART_units_t units, std::optional<double> density) const {
        const tag_t part = PART_create("piece", "", units);
        MODL_feature* feature = MODL_create_body(part, "Body", shape);
        EXPECT_EQ(UPDATE_do_update(), 0);
        // The body exists after the update and not before. Without a density of its own it is
        // expected to weigh as steel.
        MEASURE_set_own_density(feature->GetBody()->tag(), density);
        return part;
    }
    // A fixed seed repeats the same arrangements, so a failing round can be found again by its
    // number.
    std::mt19937 m_random{7};
};

TEST_F(Weighing, AnyArrangementHasTheCentreOfTheFormulas) {
    const Pieces* const kinds[] = {&cube, &cube, &rod, &hollow, &pipe, &channel, &angle, &steps, &two_lumps};
    struct Part {
        const Pieces* pieces;
        tag_t part;
        double scale, density;
        bool mirrored;
    };
    std::vector<Part> parts;
    const Zelt::Frame mirror{{}, {-1, 0, 0}};
    for (const Pieces* pieces : kinds) {
        // The remainders mix the properties over the nine parts: every third is in inches, every
        // second is mirrored, and parts 1 and 5 have a density of their own. Part 5, the channel,
        // has all three.
        const bool in_inches = parts.size() % 3 == 2, mirrored = parts.size() % 2;
        const std::optional<double> own = parts.size() % 4 == 1 ? std::optional(2.7e-6) : std::nullopt;
        const Zelt::Shape shape = build(*pieces);
        parts.push_back(
            {pieces, make(mirrored ? *Zelt::moved(shape, mirror) : shape, in_inches ? PART_english : PART_metric, own),
             in_inches ? 25.4 : 1, own.value_or(MEASURE_steel), mirrored});
    }
    for (int round = 0; round < 300; ++round) {
        const tag_t assembly = PART_create("assembly", "", PART_metric);
        Expected expected;
        std::string what;
        for (int i = pick(1, 6); i > 0; --i) {
            const Part& part = parts[pick(0, std::size(kinds) - 1)];
            Math::Transform place = place_somewhere();
            ASSERT_EQ(OCC_add_instance(assembly, part.part, place), 0);
            // Set after the instance has been added, which gets the plain placement. The formulas
            // need the factor because their sizes are bare numbers in the unit of the part.
            place.scale = part.scale;
            Zelt::Frame at = Math::to_zelt(place);
            // The shape was mirrored before it became a part, while the pieces weren't. Turning
            // the x axis round puts a middle at x = 10 to -10, where the mirrored shape has it.
            if (part.mirrored) at.x = -1 * at.x;
            for (const Piece& piece : *part.pieces) expected.add(piece, at, part.density);
            what += " " + std::to_string(&part - parts.data());
        }
        SCOPED_TRACE("round " + std::to_string(round) + ", parts" + what);
        CONTEXT_set_root_part(assembly);
        const tag_t root = OCC_ask_root_of_occ_part(assembly);
        double values[MASS_value_count];
        ASSERT_EQ(MEASURE_calculate_mass_listing({root}, values), 0);
        // Tolerances grow with what is weighed: for a volume of 8000 the centre may be off by 1e-7
        // * 20 = 2e-6.
        const double size = 1e-7 * std::cbrt(expected.volume), moment = 1e-7 * expected.mass * 1e4;
        const auto [x, y, z] = expected.centre();
        const auto about = [&](int i, int j) { return expected.about_centre(i, j); };
        // A moment about one axis adds the squares along the other two, so the first one takes y
        // and z. The products come in the order yz, xz, xy and without a minus sign.
        const std::tuple<int, double, double> table[] = {
            {MASS_volume, expected.volume, 1e-7 * expected.volume},
            {MASS_mass, expected.mass, 1e-7 * expected.mass},
            {MASS_centre, x, size},
            {MASS_centre + 1, y, size},
            {MASS_centre + 2, z, size},
            {MASS_centroidal_moments, about(1, 1) + about(2, 2), moment},
            {MASS_centroidal_moments + 1, about(0, 0) + about(2, 2), moment},
            {MASS_centroidal_moments + 2, about(0, 0) + about(1, 1), moment},
            {MASS_centroidal_products, about(1, 2), moment},
            {MASS_centroidal_products + 1, about(0, 2), moment},
            {MASS_centroidal_products + 2, about(0, 1), moment}};
        for (const auto& [value, wanted, tolerance] : table) EXPECT_NEAR(values[value], wanted, tolerance) << value;
        // Closed before the loop can end, so that the next round may create a part of the same
        // name and a failure leaves none behind.
        PART_close(assembly);
        if (HasFailure()) break;
    }
}

}  // namespace
