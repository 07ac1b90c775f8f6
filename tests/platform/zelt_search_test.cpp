// Our search for nearest points against the kernel's own, on shapes drawn by lot. Both find points of the objects, so
// the shorter distance is the better one.
#include <gmock/gmock.h>

#include <cmath>
#include <functional>
#include <numbers>
#include <random>

#include "zelt/second_opinion.h"

using namespace QDS::Zelt;

namespace {

class ZeltSearch : public testing::Test {
protected:
    using Maker = std::function<Shape()>;

    double between(double low, double high) { return low + (high - low) * m_lot() / m_lot.max(); }
    Vec3 around(double reach) { return {between(-reach, reach), between(-reach, reach), between(-reach, reach)}; }
    Frame anywhere() {
        const auto unit = [](Vec3 a) { return 1 / length(a) * a; };
        const Vec3 z = unit(around(1)), x = unit(cross(z, around(1)));
        return {around(40), x, cross(z, x), z};
    }

    Shape helix() {
        constexpr int per_turn = 8;
        const double radius = between(5, 20), pitch = between(1, 5), turns = between(8, 30);
        const Frame at = anywhere();
        std::vector<Vec3> through;
        for (int i = 0; i < turns * per_turn; ++i) {
            const double turn = double(i) / per_turn, angle = 2 * std::numbers::pi * turn;
            through.push_back(at({radius * std::cos(angle), radius * std::sin(angle), pitch * (turn - turns / 2)}));
        }
        return *spline(through);
    }
    Shape crumpled_sheet() {
        const Frame at = anywhere();
        std::vector<std::vector<Vec3>> rows(14);
        for (int i = 0; i < 14; ++i)
            for (int j = 0; j < 14; ++j) rows[i].push_back(at({4.0 * i, 4.0 * j, between(-3, 3)}));
        return *spline_face(rows);
    }
    Shape plain_curve() {
        if (m_lot() % 2) return *line(around(60), around(60));
        const double from = between(0, 6);
        return *arc(anywhere(), between(5, 30), from, from + between(1, 6));
    }
    Shape plain_body() {
        const Frame at = anywhere();
        const double size = between(5, 15);
        const int kind = m_lot() % 4;
        return (kind == 0   ? block(1, at, {size, 2 * size, 10})
                : kind == 1 ? cylinder(1, at, size, 25)
                : kind == 2 ? cone(1, at, size, 2, 20)
                            : torus(1, at, size, 3))
            ->shape;
    }

    // How far the place is from a point that is known to be on the shape, by its parameters or by the kernel's word.
    static double off(const Shape& shape, Vec3 place) {
        if (const auto spot = project(shape, place)) return length(spot->point - place);
        const auto ruler = distance_by_kernel(shape, *point(place));
        return ruler ? length(ruler->b - ruler->a) : HUGE_VAL;
    }
    static void compare(int count, const Maker& first, const Maker& second) {
        const auto size = [](const Result<Ruler>& ruler) { return length(ruler->b - ruler->a); };
        for (int i = 0; i < count; ++i) {
            SCOPED_TRACE(i);
            const Shape a = first(), b = second();
            const auto ours = distance(a, b), theirs = distance_by_kernel(a, b);
            ASSERT_TRUE(ours && theirs);
            EXPECT_LT(size(ours), size(theirs) + 1e-6);
            if (size(ours) > size(theirs) - 1e-6) continue;
            EXPECT_LT(size(ours) + off(a, ours->a) + off(b, ours->b), size(theirs) + 1e-6);  // and not by cheating
        }
    }

private:
    std::mt19937 m_lot{8};
};

TEST_F(ZeltSearch, HelicalSplines) {
    compare(
        25, [&] { return helix(); }, [&] { return *point(around(60)); });
    compare(
        25, [&] { return helix(); }, [&] { return plain_curve(); });
}
TEST_F(ZeltSearch, SplineFaces) {
    compare(
        15, [&] { return crumpled_sheet(); }, [&] { return *point(around(60)); });
}
TEST_F(ZeltSearch, PlainBodies) {
    compare(
        20, [&] { return plain_body(); }, [&] { return plain_body(); });
    for (const Maker& plain : {Maker([&] { return plain_body(); }), Maker([&] { return plain_curve(); })})
        compare(50, plain, [&] { return *point(around(60)); });
}

TEST_F(ZeltSearch, BallsThatFaceEachOtherBesideTheirPoles) {
    for (const Vec3 way : {Vec3{-1, 2, 45}, {-1, -4, 45}, {0, 0.1, -40}, {3, 1, 40}}) {
        const auto ruler = distance(sphere(1, {}, 15)->shape, sphere(1, way, 15)->shape);
        EXPECT_NEAR(length(ruler->b - ruler->a), length(way) - 30, 1e-6);
    }
}

}  // namespace
