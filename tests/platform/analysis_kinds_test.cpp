// What each kind of analysis shows, against closed formulas.
#include <cmath>
#include <numbers>

#include "modelstore/solid_pieces.h"
#include "shapeops/ao_draw.h"
#include "shapeops/deviation.h"
#include "tests/support/model.h"
#include "zelt/face_facts.h"

using namespace QDS;
using testing::DoubleNear;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

namespace {

constexpr double pi = std::numbers::pi, degree = pi / 180, exact = 1e-6;
const Zelt::Frame upright{};

class AnalysisKinds : public testing::TestWithParam<PART_units_t> {
protected:
    std::vector<tag_t> add(const Zelt::Result<Zelt::Body>& body) const {  // its faces, the largest first
        EXPECT_TRUE(body) << body.error.text;
        const MODL_feature* feature = MODL_create_body(part, "Body", body->shape);
        EXPECT_EQ(UPDATE_do_update(), 0);
        std::vector<RM_entity*> faces;
        for (RM_entity* entity : RM_ask_entities_of_part(part))
            if (entity->GetFeature() == feature && entity->GetSubtype() == RM_face) faces.push_back(entity);
        std::ranges::stable_sort(faces, std::greater(),
                                 [](const RM_entity* face) { return Zelt::mass(face->GetShape())->amount; });
        std::vector<tag_t> tags;
        for (const RM_entity* face : faces) tags.push_back(face->tag());
        return tags;
    }
    tag_t sheet(const std::vector<Zelt::Vec3>& corners) const {
        Zelt::Profile sides;
        for (std::size_t i = 0; i < corners.size(); ++i)
            sides.push_back({std::to_string(i + 1), *Zelt::line(corners[i], corners[(i + 1) % corners.size()])});
        return add(Zelt::sheet(1, sides))[0];
    }
    tag_t add(const Zelt::Result<Zelt::Shape>& curve) const { return RM_create_entity(part, *curve)->tag(); }

    static std::vector<double> read(const AO* analysis) {
        std::vector<double> values;
        for (const RM_figure_s::Number& number : analysis->GetFigure().numbers) values.push_back(number.value);
        return values;
    }
    template <class Parms>
    static std::vector<double> measure(const std::vector<tag_t>& targets, const Parms& parms,
                                       const std::vector<tag_t>& guides = {}) {
        AO* analysis = AO::Create(targets, parms);
        EXPECT_TRUE(analysis->SetGuides(guides));
        return read(analysis);
    }
    static auto are(double first, double second) {
        return ElementsAre(DoubleNear(first, exact), DoubleNear(second, exact));
    }
    static auto is(double value) { return ElementsAre(DoubleNear(value, exact)); }

    const tag_t part = PART_create("kinds", "", GetParam());
};

TEST_P(AnalysisKinds, CurvatureOfATorusAndACone) {
    constexpr double R = 20, r = 6;
    const std::vector<tag_t> torus = add(Zelt::torus(1, upright, R, r));
    using P = FCAO_PARM_s;
    const auto of_torus = [&](int curvature) { return measure({torus[0]}, P{.curvature = curvature}); };
    EXPECT_THAT(of_torus(P::gaussian), are(-1 / (r * (R - r)), 1 / (r * (R + r))));
    EXPECT_THAT(of_torus(P::greatest), are(-1 / (R + r), 1 / (R - r)));  // positive where it bends towards its normal
    EXPECT_THAT(of_torus(P::least), is(-1 / r));
    EXPECT_THAT(of_torus(P::mean), are(-(1 / r + 1 / (R + r)) / 2, -(1 / r - 1 / (R - r)) / 2));
    EXPECT_THAT(measure({torus[0]}, P{.curvature = P::greatest, .normal_option = P::towards_point}),
                testing::Contains(DoubleNear(1 / r, exact)))
        << "seen from the middle, the outside bends the other way";
}

TEST_P(AnalysisKinds, CurvatureAndDraftOfACone) {
    constexpr double bottom = 15, top = 5, height = 30;
    const std::vector<tag_t> cone = add(Zelt::cone(1, upright, bottom, top, height));
    const double a = std::atan((bottom - top) / height);
    EXPECT_THAT(measure({cone[0]}, FCAO_PARM_s{.curvature = FCAO_PARM_s::least}),
                are(-std::cos(a) / top, -std::cos(a) / bottom));
    EXPECT_THAT(measure({cone[0]}, FCAO_PARM_s{.curvature = FCAO_PARM_s::greatest}), is(0));
    EXPECT_THAT(measure({cone[0]}, FAAO_PARM_s{}), is(90 - a / degree));
    EXPECT_THAT(measure({cone[0]}, FAAO_PARM_s{.measure = FAAO_PARM_s::distance, .origin = {0, 0, 10}}), are(-10, 20));

    // Exactly at the limit the colour changes.
    const auto color_with = [&](double limit) {
        DRAO_PARM_s parms{.positive_limit = limit};
        const RM_figure_s& figure = AO::Create({cone[0]}, parms)->GetFigure();
        return figure.areas.at(0).corners.at(0).color;
    };
    EXPECT_EQ(color_with(a / degree - exact), color_with(0));
    EXPECT_NE(color_with(a / degree + exact), color_with(0));
}

// Between the corners of the mesh, which cut off what bulges out of them.
TEST_P(AnalysisKinds, ARimHasItsExtremes) {
    constexpr double bottom = 40, narrowing = 0.5, middle = 20, lean = 17 * degree, turn = 37 * degree;
    const double s = std::sin(lean), c = std::cos(lean), x = std::cos(turn), y = std::sin(turn);
    Zelt::Frame aslant{{0, 0, middle}, {x * c, y * c, s}, {-y, x, 0}, {-x * s, -y * s, c}};
    aslant.origin = aslant({-100, -100, 0});
    const auto cone = Zelt::cone(1, upright, bottom, bottom / 4, bottom * 0.75 / narrowing);
    const auto cut = Zelt::combine(Zelt::cut, *cone, {*Zelt::block(2, aslant, {200, 200, 100})});
    const double top = (bottom - narrowing * middle) / (1 + narrowing * std::tan(lean));
    const auto radius_at = [](double width) { return width * std::hypot(1, narrowing); };
    EXPECT_THAT(measure({add(cut)[1]}, FAAO_PARM_s{.measure = FAAO_PARM_s::radius}),
                are(radius_at(top), radius_at(bottom)));
}

TEST_P(AnalysisKinds, RadiiAtOnePlace) {
    constexpr double R = 20, r = 6;
    const std::vector<tag_t> torus = add(Zelt::torus(1, upright, R, r));
    LRAO_PARM_s parms{.shows_least = true, .shows_greatest = true};
    parms.place[0] = 30, parms.place[1] = 0;  // outside
    EXPECT_THAT(measure({torus[0]}, parms), are(r, R + r));
    parms.place[1] = 50;
    EXPECT_THAT(measure({torus[0]}, parms), are(r, R - r));
    EXPECT_THAT(measure({torus[0]}, FAAO_PARM_s{.measure = FAAO_PARM_s::radius}), is(r));
    const tag_t flat = add(Zelt::block(1, {{100, 0, 0}}, {20, 10, 1}))[0];
    const AO* analysis = AO::Create({flat}, FAAO_PARM_s{.measure = FAAO_PARM_s::radius});
    const RM_figure_s& figure = analysis->GetFigure();
    ASSERT_THAT(figure.numbers, testing::SizeIs(1));
    EXPECT_EQ(figure.numbers[0].in_words({}), "flat");
    EXPECT_GE(figure.numbers[0].at.x, 100) << "it stands on the face";
}

TEST_P(AnalysisKinds, ATipHasNoCurvature) {
    constexpr double r = 20;
    const tag_t cone = add(Zelt::cone(1, upright, r, 0, r))[0];
    const double half = std::sqrt(0.5);
    EXPECT_THAT(measure({cone}, FAAO_PARM_s{.measure = FAAO_PARM_s::radius}), are(0, r / half));
    EXPECT_THAT(measure({cone}, FAAO_PARM_s{}), is(45));
    const AO* analysis = AO::Create({cone}, FCAO_PARM_s{.curvature = FCAO_PARM_s::least});
    ASSERT_THAT(read(analysis), ElementsAre(-INFINITY, DoubleNear(-half / r, exact)));
    EXPECT_EQ(analysis->GetFigure().numbers[0].in_words({}), "sharp");
    EXPECT_THAT(*Zelt::smallest_radii(TAG_ask<RM_entity>(cone)->GetShape()), IsEmpty());
}

// Who looks along the rays that are reflected sees rings, also where a pole lies among them.
TEST_P(AnalysisKinds, ABallReflectsRingsAlsoAroundItsPoles) {
    constexpr double lean = 28 * degree, width = 7.5;
    const Math::Vector3 way{std::sin(lean), 0, std::cos(lean)};
    const FAAO_PARM_s rings{.measure = FAAO_PARM_s::reflection, .direction = way, .view_direction = way, .stripes = 12};
    const AO* analysis = AO::Create({add(Zelt::sphere(1, {}, 10))[0]}, rings);
    int checked = 0;
    for (const RM_figure_s::Area& area : analysis->GetFigure().areas)
        for (const RM_figure_s::Area::Corner& corner : area.corners) {
            const Math::Vector3 normal = corner.at - Math::Point3();
            const double ring = 2 * std::acos(VEC3_dot(normal, way) / VEC3_mag(normal)) / degree / width;
            if (VEC3_dot(normal, way) <= 0 || std::abs(ring - std::round(ring)) < 0.25) continue;
            ASSERT_EQ(corner.color.x > 0.5, static_cast<int>(ring) % 2 == 1) << ring;
            ++checked;
        }
    EXPECT_GT(checked, 100);
}

TEST_P(AnalysisKinds, ABlendGoesOnSmoothlyButForItsCurvature) {
    constexpr double r = 4;
    const auto block = Zelt::block(1, upright, {50, 40, 30});
    const std::vector<tag_t> faces = add(Zelt::blend(2, *block, {block->edges[0].id}, r));
    const auto blend = std::ranges::find_if(
        faces, [](tag_t face) { return Zelt::form(TAG_ask<RM_entity>(face)->GetShape())->kind == Zelt::a_cylinder; });
    ASSERT_NE(blend, faces.end());
    SCAO_PARM_s parms{.deviation_type = SCAO_PARM_s::many_faces,
                      .orders = {true, true, true, true},
                      .report_per = SCAO_PARM_s::for_all,
                      .angular_threshold = 45};
    EXPECT_THAT(measure({*blend}, parms), ElementsAre(DoubleNear(0, exact), DoubleNear(0, exact),
                                                      DoubleNear(1 / r, exact), DoubleNear(0, exact)));
    parms.angular_threshold = 0;
    EXPECT_THAT(measure({*blend}, parms)[1], DoubleNear(90, exact)) << "at its ends";
    parms.tolerances[1] = 91;
    parms.shows_out_of_tolerance = true;
    EXPECT_THAT(measure({*blend}, parms), ElementsAre(DoubleNear(1 / r, exact))) << "the only one above its tolerance";
}

TEST_P(AnalysisKinds, ALineGoesOnIntoAnArc) {
    constexpr double r = 10;
    const tag_t line = add(Zelt::line({-10, r, 0}, {0, r + 0.5, 0})), arc = add(Zelt::arc(upright, r, 0, pi / 2)),
                far = add(Zelt::line({500, 0, 0}, {600, 0, 0}));
    const CCAO_PARM_s parms{.type = CCAO_PARM_s::among_curves, .orders = {true, true, true}, .shows_deviation = true};
    const double kink = std::atan(0.05) / degree;
    const auto joint = ElementsAre(DoubleNear(0.5, exact), DoubleNear(kink, exact), DoubleNear(1 / r, exact));
    EXPECT_THAT(measure({line, far, arc}, parms), joint);
    CCAO_PARM_s with_object = parms;
    with_object.type = CCAO_PARM_s::with_object;
    EXPECT_THAT(measure({arc}, with_object), IsEmpty()) << "no curve yet";
    EXPECT_THAT(measure({arc}, with_object, {line}), joint);
}

TEST_P(AnalysisKinds, TwoFacesMeetAtTheEdgeBetweenThem) {
    const auto block = Zelt::block(1, upright, {50, 40, 30});
    const std::vector<tag_t> faces = add(Zelt::blend(2, *block, {block->edges[0].id}, 4));
    const auto share_an_edge = [](tag_t a, tag_t b) {
        return std::ranges::any_of(ES_ask_edges_of_face(a),
                                   [=](tag_t edge) { return std::ranges::count(ES_ask_faces_of_edge(edge), b); });
    };
    const auto blend = *std::ranges::find_if(
        faces, [](tag_t face) { return Zelt::form(TAG_ask<RM_entity>(face)->GetShape())->kind == Zelt::a_cylinder; });
    const SCAO_PARM_s parms{.deviation_type = SCAO_PARM_s::between_edges, .orders = {true, true}};
    int smooth = 0;
    for (const tag_t face : faces) {
        if (face == blend || !share_an_edge(face, blend)) continue;
        const std::vector<double> joint = measure({face, blend}, parms);
        EXPECT_THAT(joint, testing::AnyOf(are(0, 0), are(0, 90))) << "one edge, along the blend or at its end";
        EXPECT_EQ(measure({blend, face}, parms), joint);
        EXPECT_EQ(measure({face}, parms, {blend}), joint);
        smooth += joint.at(1) < exact;
    }
    EXPECT_EQ(smooth, 2);
}

// A parabola that goes on straight along its tangent, and the walls above them.
TEST_P(AnalysisKinds, ThePlaceWhereAParabolaEnds) {
    constexpr double f = 5, y = 10, x = y * y / (4 * f);  // its focal length, and where it ends
    const double slope = y / (2 * f), s = std::hypot(1, slope);
    const double bend = 1 / (2 * f * std::pow(s, 3)), change = 3 * y / (8 * std::pow(f, 3) * std::pow(s, 6));
    const auto parabola = Zelt::parabola(upright, f, 0, y);
    const Zelt::Vec3 end{x, y, 0}, on = end + 20 * Zelt::Vec3{slope, 1, 0}, corner{0, on.y, 0};
    const auto straight = Zelt::line(end, on);
    const auto joint =
        ElementsAre(DoubleNear(0, exact), DoubleNear(0, exact), DoubleNear(bend, exact), DoubleNear(change, exact));
    EXPECT_THAT(measure({add(straight), add(parabola)}, CCAO_PARM_s{.type = CCAO_PARM_s::among_curves,
                                                                    .orders = {true, true, true, true},
                                                                    .shows_deviation = true}),
                joint);

    const std::vector<tag_t> walls = add(Zelt::extrude(1,
                                                       {{"bent", *parabola},
                                                        {"straight", *straight},
                                                        {"back", *Zelt::line(on, corner)},
                                                        {"down", *Zelt::line(corner, {})}},
                                                       {}, 12));
    const auto bent = std::ranges::find_if(
        walls, [](tag_t face) { return Zelt::form(TAG_ask<RM_entity>(face)->GetShape())->kind != Zelt::a_plane; });
    ASSERT_NE(bent, walls.end());
    SCAO_PARM_s parms{.deviation_type = SCAO_PARM_s::many_faces,
                      .orders = {true, true, true, true},
                      .report_per = SCAO_PARM_s::for_all,
                      .angular_threshold = 30};
    EXPECT_THAT(measure({*bent}, parms), joint);
    parms.curvature = SCAO_PARM_s::mean;
    EXPECT_THAT(measure({*bent}, parms),
                ElementsAre(testing::_, testing::_, DoubleNear(bend / 2, exact), DoubleNear(change / 2, exact)));
    parms.curvature = SCAO_PARM_s::gaussian;
    const RM_figure_s& figure = AO::Create({*bent}, parms)->GetFigure();
    EXPECT_EQ(figure.numbers.at(3).power, -3) << "the change of a product of two curvatures";
}

// Cut in two, it goes on as itself: what changes on one side changes alike on the other.
TEST_P(AnalysisKinds, AParabolaGoesOnSmoothly) {
    constexpr double f = 5, y = 10;
    const auto first = Zelt::parabola(upright, f, 0, y), second = Zelt::parabola(upright, f, y, 2 * y);
    const Zelt::Vec3 end{y * y / f, 2 * y, 0}, corner{0, 2 * y, 0};
    const auto smooth = testing::AllOf(SizeIs(4), testing::Each(DoubleNear(0, exact)));
    EXPECT_THAT(measure({add(first), add(second)}, CCAO_PARM_s{.type = CCAO_PARM_s::among_curves,
                                                               .orders = {true, true, true, true},
                                                               .shows_deviation = true}),
                smooth);
    std::vector<tag_t> bent = add(Zelt::extrude(
        1, {{"1", *first}, {"2", *second}, {"back", *Zelt::line(end, corner)}, {"down", *Zelt::line(corner, {})}}, {},
        12));
    std::erase_if(bent,
                  [](tag_t face) { return Zelt::form(TAG_ask<RM_entity>(face)->GetShape())->kind == Zelt::a_plane; });
    const SCAO_PARM_s parms{.deviation_type = SCAO_PARM_s::many_faces, .orders = {true, true, true, true}};
    EXPECT_THAT(measure(bent, parms), smooth);
}

TEST_P(AnalysisKinds, ALineRunsIntoAWall) {
    constexpr double r = 10;
    const tag_t wall = add(Zelt::cylinder(1, upright, r, 20))[0];
    const CCAO_PARM_s parms{.type = CCAO_PARM_s::with_object,
                            .orders = {true, true, true, true},
                            .shows_deviation = true,
                            .angular_threshold = 0};
    const Zelt::Vec3 touch{r, 0, 5};
    const auto from = [&](Zelt::Vec3 way) { return add(Zelt::line(touch + 10 * way, touch)); };
    EXPECT_THAT(
        measure({wall}, parms, {from({0, -1, 0})}),
        ElementsAre(DoubleNear(0, exact), DoubleNear(0, exact), DoubleNear(1 / r, exact), DoubleNear(0, exact)));
    EXPECT_THAT(measure({wall}, parms, {from({0.5, -std::sqrt(0.75), 0})})[1], DoubleNear(30, exact));
    EXPECT_THAT(measure({wall}, parms, {from({0, 0, 1})})[2], DoubleNear(0, exact)) << "up the wall it is straight";
}

// Two blocks side by side, a step apart: whoever names the edges between them means the faces that go on.
TEST_P(AnalysisKinds, EdgesStandForTheFacesThatGoOn) {
    constexpr double step = 0.5;
    const std::vector<tag_t> left = add(Zelt::block(1, upright, {20, 30, 10})),
                             right = add(Zelt::block(1, {{20, 0, -step}}, {20, 30, 10}));
    const auto edge_along = [](const std::vector<tag_t>& faces, Zelt::Vec3 middle) {
        for (const tag_t face : faces)
            for (const tag_t edge : ES_ask_edges_of_face(face))
                if (length((*Zelt::track(TAG_ask<RM_entity>(edge)->GetShape()))(0.5).point - middle) < exact)
                    return edge;
        ADD_FAILURE();
        return NULL_TAG;
    };
    const SCAO_PARM_s parms{.orders = {true, true}};
    const tag_t here = edge_along(left, {20, 15, 10}), there = edge_along(right, {20, 15, 10 - step});
    EXPECT_THAT(measure({here}, parms, {there}), are(step, 0));
    EXPECT_THAT(measure({there}, parms, {here}), are(step, 0));
    EXPECT_THAT(measure({here}, parms), are(0, 90)) << "without a partner, its own two faces";
    const auto top = [](const std::vector<tag_t>& faces) {
        return *std::ranges::find_if(faces, [](tag_t face) {
            return Zelt::evaluate(TAG_ask<RM_entity>(face)->GetShape(), 0, 0)->normal.z > 0.5;
        });
    };
    EXPECT_THAT(measure({top(left), top(right)}, parms), are(step, 0)) << "the nearest edge";
}

// A long sheet that two short ones adjoin, one with its back to it.
TEST_P(AnalysisKinds, SheetsAdjoinAlongAPartOfAnEdge) {
    const auto sheet = [&](Zelt::Vec3 from, Zelt::Vec3 to) {
        const Zelt::Vec3 a{to.x, from.y, from.z}, b{from.x, to.y, to.z};
        return add(Zelt::sheet(1, {{"1", *Zelt::line(from, a)},
                                   {"2", *Zelt::line(a, to)},
                                   {"3", *Zelt::line(to, b)},
                                   {"4", *Zelt::line(b, from)}}))[0];
    };
    const tag_t whole = sheet({}, {100, 50, 0}), first = sheet({0, 50, 0}, {40, 90, 0}),
                second = sheet({100, 50, 0}, {40, 90, 10}), far = sheet({0, 200, 0}, {40, 250, 0});
    const SCAO_PARM_s parms{.deviation_type = SCAO_PARM_s::many_faces, .orders = {false, true}};
    EXPECT_THAT(measure({whole, first}, parms), is(0));
    EXPECT_THAT(measure({second, whole}, parms), is(std::atan(0.25) / degree));
    EXPECT_THAT(measure({whole, far}, parms), IsEmpty());
    const SCAO_PARM_s by_edges{.deviation_type = SCAO_PARM_s::between_edges, .orders = {true, true}};
    EXPECT_THAT(measure({first, whole}, by_edges), are(0, 0));
    EXPECT_THAT(measure({whole, first}, by_edges), are(0, 0)) << "the long edge goes on beyond the other";
}

// A gap that opens from one end counts to its other end, if the two are meant to meet at all.
TEST_P(AnalysisKinds, AThresholdTakesOrLeavesAWholeEdge) {
    constexpr double gap = 0.3;
    const tag_t left = sheet({{}, {100, 0, 0}, {100, 50, 0}, {0, 50, 0}}),
                right = sheet({{0, 50, 0}, {100, 50 + gap, 0}, {100, 90, 0}, {0, 90, 0}});
    SCAO_PARM_s parms{.deviation_type = SCAO_PARM_s::many_faces, .orders = {true}, .distance_threshold = 0.1};
    EXPECT_THAT(measure({left, right}, parms), ElementsAre(DoubleNear(gap, 1e-3)));
    parms.deviation_type = SCAO_PARM_s::between_edges;
    EXPECT_THAT(measure({left, right}, parms), ElementsAre(DoubleNear(gap, 1e-3)));
    const tag_t away = sheet({{0, 50.2, 0}, {100, 50.2, 0}, {100, 90, 0}, {0, 90, 0}});
    EXPECT_THAT(measure({left, away}, parms), IsEmpty());
}

TEST_P(AnalysisKinds, APointedSheetKeepsItsNeighboursApart) {
    const tag_t below = sheet({{0, -50, 0}, {100, -50, 0}, {100, 0, 0}, {}}),
                pointed = sheet({{}, {100, 0, 0}, {100, 8, 0}}),
                above = sheet({{}, {100, 8, 0}, {100, 90, 0}, {0, 90, 0}});
    const SCAO_PARM_s parms{.deviation_type = SCAO_PARM_s::many_faces, .orders = {true}};
    for (const std::vector<tag_t>& some : {std::vector{below, pointed}, {below, pointed, above}}) {
        const std::vector<double> gaps = measure(some, parms);
        EXPECT_THAT(gaps, Not(IsEmpty()));
        EXPECT_THAT(gaps, Each(DoubleNear(0, exact)));
    }
}

TEST_P(AnalysisKinds, SectionsSayWhereTheyEnd) {
    const tag_t top = add(Zelt::block(1, upright, {1000, 1, 1}))[0];
    const auto note_at = [=](double interval) {
        return AO::Create({top}, CSAO_PARM_s{.alignment = CSAO_PARM_s::along_axes,
                                             .axes = {true},
                                             .is_by_spacing = true,
                                             .spacing = interval})
            ->GetFigure()
            .note;
    };
    EXPECT_EQ(note_at(10), "");
    EXPECT_NE(note_at(2), "");
}

TEST_P(AnalysisKinds, ALeaningPlaneCutsAnEllipse) {
    constexpr double r = 8;
    const double half = std::sqrt(0.5);
    const tag_t wall = add(Zelt::cylinder(1, upright, r, 60))[0];
    const Zelt::Frame leaning{{0, -100 * half, 30 - 100 * half}, {0, half, half}, {-1, 0, 0}, {0, -half, half}};
    Zelt::Frame at = leaning;
    at.origin = at.origin + 100 * Zelt::Vec3{1, 0, 0};
    const std::vector<tag_t> block = add(Zelt::block(1, at, {200, 200, 1}));
    SIAO_PARM_s parms{.shows_least = true, .shows_greatest = true};
    EXPECT_THAT(measure({wall}, parms), IsEmpty()) << "it meets nothing yet";
    EXPECT_THAT(measure({wall}, parms, {block[0]}), are(1 / (2 * r), std::numbers::sqrt2 / r));
}

TEST_P(AnalysisKinds, DeviationsHaveASideAndALimit) {
    constexpr double r = 8, R = 10;
    const tag_t inner = add(Zelt::cylinder(1, upright, r, 40))[0], outer = add(Zelt::cylinder(1, upright, R, 40))[0];
    DDAO_PARM_s parms;
    parms.samples = 25;
    EXPECT_THAT(measure({inner}, parms), IsEmpty()) << "nothing to compare with";
    EXPECT_THAT(measure({inner}, parms, {outer}), are(r - R, r - R));
    EXPECT_THAT(measure({outer}, parms, {inner}), are(R - r, R - r));
    const tag_t around = add(Zelt::cylinder(1, upright, 5 * R, 40))[0];
    EXPECT_THAT(measure({inner}, parms, {around, outer}), are(r - R, r - R)) << "the nearer of two";
    const tag_t beyond = add(Zelt::line({R, 0, 30}, {R, 0, 60}));
    const AO* gauge = AO::Create({beyond}, parms);
    const_cast<AO*>(gauge)->SetGuides({inner});
    EXPECT_THAT(read(gauge), are(R - r, R - r)) << "what lies above the wall isn't compared";
    parms.measurement_options = DDAO_PARM_s::in_plane;  // seen along X, which is the usual vector
    const tag_t beside = add(Zelt::line({0, 2 * R, 10}, {1, 2 * R, 10}));
    EXPECT_THAT(measure({beside}, parms, {add(Zelt::line({-9, 0, 10}, {9, 0, 10}))}), are(2 * R, 2 * R));
    parms.measurement_options = DDAO_PARM_s::in_space;
    parms.farthest = 1;
    EXPECT_THAT(measure({inner}, parms, {outer}), IsEmpty());
}

TEST_P(AnalysisKinds, OfAllFacesTheNearestIsComparedWith) {
    const std::vector<tag_t> inner = add(Zelt::block(1, {}, {20, 20, 20})),
                             outer = add(Zelt::block(1, {{-1, -2, -3}}, {25, 27, 29}));  // 4, 5 and 6 on the far sides
    DDAO_PARM_s parms;
    parms.samples = 121;
    EXPECT_THAT(measure(inner, parms, outer), are(-1, -6));
}

INSTANTIATE_TEST_SUITE_P(InBothUnits, AnalysisKinds, testing::Values(PART_metric, PART_english));

}  // namespace
