// A place on a linked face stays where it was put when the source is cut elsewhere, and goes along as the source's
// face itself grows.
#include "featureops/hole.h"
#include "modelstore/solid_pieces.h"
#include "spacework/dirr.h"
#include "spacework/xform_methods.h"
#include "tests/support/two_parts.h"
#include "zelt/imprint.h"

using namespace QDS;
using Math::Point3;

namespace {

struct PlacesOnLinks : TwoParts {
    explicit PlacesOnLinks(PART_units_t target_units = PART_metric) : TwoParts(target_units) {}

    tag_t copy_of_top(const EXTRACT_link* link) const { return link->GetOutput(find("Block top")->tag()); }
    template <class Method = POINT_on_surface_parms>
    static tag_t put(tag_t face, double u, double v, auto... settings) {
        const tag_t part = PART_ask_part_of_object(face);
        tag_t at_u = NULL_TAG, at_v = NULL_TAG, made = NULL_TAG;
        EXPECT_EQ(SO_create_fixed(part, u, &at_u) + SO_create_fixed(part, v, &at_v), 0);
        EXPECT_EQ(SO_create(part, Method(face, at_u, at_v, settings...), SO_after_modeling, &made), 0);
        SO_set_internal(made, false);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return made;
    }
    MODL_feature* cut_end() {
        MODL_feature* hole = make("Hole", {block}, {{"depth", 20}, {"diameter", 1}, {"x", 40}, {"y", 10}});
        EXPECT_EQ(set(hole, 1, "24"), 0);
        return hole;
    }
    // Along the block's width, which begins at y = 0 in the target.
    static void expect(tag_t point, Point3 place, double stretch, const char* when) {
        const Point3 expected(place.x, place.y * stretch, place.z);
        EXPECT_LT(VEC3_mag(ES_ask_coordinates_of_point(point) - expected), 1e-6) << when;
    }
    void expect_to_stay(const EXTRACT_request_s& request) { expect_to_stay_on(copy_of_top(link(request))); }
    void expect_to_stay_on(tag_t face) {
        const tag_t point = put(face, 0.75, 0.25), out = put<DIRR_on_surf_parms>(face, 0.75, 0.25, false);
        const Point3 place = ES_ask_coordinates_of_point(point);
        const DIRR_value_s before = DIRR_ask_value(out);
        MODL_feature* end = cut_end();
        expect(point, place, 1, "cut");
        EXPECT_LT(VEC3_mag(DIRR_ask_value(out).origin - place), 1e-6);
        EXPECT_LT(VEC3_mag(DIRR_ask_value(out).vector - before.vector), 1e-6);
        EXPECT_EQ(set(block, width, "80"), 0);
        expect(point, place, 2, "longer");
        EXPECT_EQ(set(end, 1, "30"), 0);
        expect(point, place, 2, "cut again");
        EXPECT_EQ(set(block, width, "40"), 0);
        end->SetSuppressed(true);
        EXPECT_EQ(UPDATE_do_update(), 0);
        expect(point, place, 1, "whole again");
    }
};
struct PlacesOnLinksInInches : PlacesOnLinks {
    PlacesOnLinksInInches() : PlacesOnLinks(PART_english) {}
};

TEST_F(PlacesOnLinks, StayOnABody) { expect_to_stay({.sources = {picked("Block body")}}); }
TEST_F(PlacesOnLinks, StayOnAFace) { expect_to_stay({.sources = {picked("Block top")}}); }
TEST_F(PlacesOnLinks, StayOnAMirroredBody) {
    expect_to_stay(
        {.sources = {picked("Block body")}, .fixed_mirror = Zelt::Frame{{}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}}});
}
TEST_F(PlacesOnLinksInInches, StayOnABody) { expect_to_stay({.sources = {picked("Block body")}}); }
TEST_F(PlacesOnLinksInInches, StayWhereAnAssemblyPutsThemOnAComponent) {
    expect_to_stay_on(OCC_find_occurrence(target_component, copy_of_top(link("Block body"))));
}

// Of the assembly, on a component that is elsewhere and in other units.
TEST_F(PlacesOnLinksInInches, StayOnAComponentsHoleThatIsOpenForAWhile) {
    MODL_feature* hole = make("Hole", {block}, {{"depth", 20}, {"diameter", 10}, {"x", 20}, {"y", 10}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t own_wall = link("Block body")->GetOutput(find("Hole wall")->tag());
    const std::vector<tag_t> edges = ES_ask_edges_of_face(own_wall);
    const auto own_rim = std::ranges::find_if(
        edges, [](tag_t edge) { return Zelt::form(TAG_ask<RM_entity>(edge)->GetShape())->kind == Zelt::a_circle; });
    const tag_t wall = OCC_find_occurrence(target_component, own_wall),
                rim = OCC_find_occurrence(target_component, *own_rim);
    tag_t share = NULL_TAG, on_wall = NULL_TAG, on_rim = NULL_TAG;
    ASSERT_EQ(SO_create_fixed(assembly, 0.3, &share), 0);
    ASSERT_EQ(SO_create(assembly, POINT_on_surface_parms(wall, share, share), SO_after_modeling, &on_wall), 0);
    ASSERT_EQ(SO_create(assembly, POINT_quadrant_point_parms(rim, 1), SO_after_modeling, &on_rim), 0);
    const Point3 first = ES_ask_coordinates_of_point(on_wall), first_on_rim = ES_ask_coordinates_of_point(on_rim);
    for (const double x : {38, 3, 20}) {
        ASSERT_EQ(set(hole, 2, std::to_string(x)), 0);
        const Math::Vector3 way(0, x - 20, 0);
        EXPECT_LT(VEC3_mag(ES_ask_coordinates_of_point(on_wall) - (first + way)), 1e-6) << x;
        EXPECT_LT(VEC3_mag(ES_ask_coordinates_of_point(on_rim) - (first_on_rim + way)), 1e-6) << x;
    }
}

// The link has the rim alone, and not the wall by which its direction is known.
TEST_F(PlacesOnLinksInInches, StayOnAMirroredRimThatIsOpened) {
    make("Hole", {block}, {{"depth", 5}, {"diameter", 8}, {"x", 20}, {"y", 10}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t rim = ES_ask_edges_of_face(find("Hole wall")->tag()).front();
    const Zelt::Frame mirror{{}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}};
    const tag_t copy = link({.sources = {picked(rim)}, .fixed_mirror = mirror})->GetOutputs().front();
    tag_t system = NULL_TAG;
    ASSERT_EQ(SO_create(target, XFORM_at_object(copy), SO_after_modeling, &system), 0);
    const Math::Matrix3 before = XFORM_ask_value(system).axes;
    for (const double x : {24, 16}) {
        MODL_feature* other = make("Hole", {block}, {{"depth", 5}, {"diameter", 4}, {"x", x}, {"y", 10}});
        ASSERT_EQ(UPDATE_do_update(), 0);
        const Math::Matrix3 now = XFORM_ask_value(system).axes;
        EXPECT_LT(VEC3_mag(now.x - before.x) + VEC3_mag(now.z - before.z), 1e-6) << x;
        other->SetSuppressed(true);
    }
}

TEST_F(PlacesOnLinks, StayOnALinkOfALink) {
    const EXTRACT_link* first = link("Block body");
    const tag_t third = create("third");
    const EXTRACT_link* second = link({.part = third, .sources = {first->GetOutputs().front()}});
    const tag_t point = put(second->GetOutput(copy_of_top(first)), 0.75, 0.25);
    const Point3 place = ES_ask_coordinates_of_point(point);
    cut_end();
    expect(point, place, 1, "cut");
    EXPECT_EQ(set(block, width, "80"), 0);
    expect(point, place, 2, "longer");
}

TEST_F(PlacesOnLinks, StayOnALinkOfALinkToAnOpenHole) {
    MODL_feature* hole = make("Hole", {block}, {{"depth", 5}, {"diameter", 10}, {"x", 38}, {"y", 10}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    const EXTRACT_link* first = link("Block body");
    const EXTRACT_link* second = link({.part = create("third"), .sources = {first->GetOutputs().front()}});
    const tag_t point = put(second->GetOutput(first->GetOutput(find("Hole wall")->tag())), 0.25, 0.25);
    const Point3 place = ES_ask_coordinates_of_point(point);
    for (const double x : {20, 3, 38}) {
        ASSERT_EQ(set(hole, 2, std::to_string(x)), 0);
        expect(point, {place.x, place.y + x - 38, place.z}, 1, "moved");
    }
}

// Its faces begin as the other's have become. It may also lie elsewhere.
TEST_F(PlacesOnLinks, StayWhenASuppliedBodyOfTheSameShapeTakesOver) {
    cut_end();
    EXTRACT_link* body = link("Block body");
    const tag_t point = put(copy_of_top(body), 0.75, 0.25);
    const Point3 place = ES_ask_coordinates_of_point(point);
    const Zelt::Shape shape = find("Block body")->GetShape();
    for (const double way : {0, 500}) {  // along the target's y
        MODL_feature* supplied = MODL_create_body(source, "Supplied", *Zelt::moved(shape, {{way, 0, 0}}));
        ASSERT_EQ(UPDATE_do_update(), 0);
        ASSERT_EQ(body->Redefine({.sources = {picked(supplied->GetBody()->tag())}}), 0);
        ASSERT_EQ(UPDATE_do_update(), 0);
        expect(point, {place.x, place.y + way, place.z}, 1, "taken over");
    }
}

// The next files may have the bore elsewhere, larger, longer, in pieces, or drilled from below, and begin to count
// round it on any side. A place on its wall stays on the side of the bore where it was put, and in the same share of
// the depth.
TEST_F(PlacesOnLinks, StayOnTheirSideOfASuppliedBore) {
    struct File {
        const char* name;
        double x = 30, radius = 4, thickness = 5, begin = 0;  // where U begins: an angle from x
        bool from_below = false;
        std::vector<double> cuts{};  // planes through the axis, by their angles
    };
    const File files[] = {{"first"},
                          {.name = "in halves", .cuts = {0}},
                          {.name = "moved and in halves", .x = 33, .cuts = {0}},
                          {.name = "moved, in other halves", .x = 28, .cuts = {1}},
                          {.name = "in quarters", .x = 30, .cuts = {0, 1.5}},
                          {.name = "whole again", .x = 33},
                          {.name = "begins elsewhere", .x = 33, .begin = 2},
                          {.name = "moved, begins elsewhere", .x = 30, .begin = -1},
                          {.name = "from below", .x = 30, .from_below = true},
                          {.name = "moved, from below, in halves", .x = 31, .from_below = true, .cuts = {0.5}},
                          {.name = "larger, in halves", .x = 31, .radius = 5, .cuts = {0}},
                          {.name = "thicker, in halves", .x = 30, .radius = 5, .thickness = 8, .cuts = {0}},
                          {.name = "the first again"}};
    const auto make_plate = [](const File& file) {
        const double x = std::cos(file.begin), y = std::sin(file.begin);
        const Zelt::Frame down{{file.x, 10, file.thickness}, {x, y, 0}, {y, -x, 0}, {0, 0, -1}},
            up{{file.x, 10, 0}, {x, y, 0}, {-y, x, 0}, {0, 0, 1}};
        const Zelt::Frame corner, opposite{{60, 20, 0}, {-1, 0, 0}, {0, -1, 0}, {0, 0, 1}};
        const auto block = Zelt::block(1, file.from_below ? opposite : corner, {60, 20, file.thickness});
        Zelt::Body plate = *Zelt::hole(2, *block, file.from_below ? up : down, file.radius, file.thickness);
        for (int feature = 3; const double angle : file.cuts) {
            std::set<int> walls;
            for (int i = 0; i < std::ssize(plate.faces); ++i)
                if (Zelt::form(plate.faces[i].shape)->kind == Zelt::a_cylinder) walls.insert(i);
            const Zelt::Vec3 along{std::cos(angle), std::sin(angle), 0}, across{-along.y, along.x, 0};
            const auto cut = Zelt::imprint(feature++, plate, walls, {{file.x, 10, 0}, along, {0, 0, 1}, across},
                                           Zelt::on_faces_alone);
            EXPECT_TRUE(cut) << cut.error.text;
            plate = cut->body;
        }
        return plate.shape;
    };
    EXTRACT_link* body = link("Block body");
    const auto take = [&](const File& file) {
        MODL_feature* supplied = MODL_create_body(source, "Supplied", make_plate(file));
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_EQ(body->Redefine({.sources = {picked(supplied->GetBody()->tag())}}), 0);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return supplied;
    };
    take(files[0]);
    tag_t wall = NULL_TAG, top = NULL_TAG;
    for (const tag_t face : ES_solid_ask_faces(body->GetOutputs()[0])) {
        const Zelt::Shape shape = TAG_ask<RM_entity>(face)->GetShape();
        if (Zelt::form(shape)->kind == Zelt::a_cylinder) wall = face;
        if (Zelt::box(shape)->a.z > -46) top = face;
    }
    const tag_t on_top = put(top, 0.25, 0.1);
    const Point3 place_on_top = ES_ask_coordinates_of_point(on_top);
    const tag_t point = put(wall, 0.3, 0.25), out = put<DIRR_on_surf_parms>(wall, 0.3, 0.25, false);
    const Point3 first = ES_ask_coordinates_of_point(point);
    struct OnRim {
        tag_t point;
        Point3 first;
        double side;  // -1 on a mirrored link
    };
    std::vector<OnRim> on_rims;
    std::vector<std::pair<tag_t, Math::Vector3>> axes;
    std::vector<std::pair<tag_t, Math::Matrix3>> systems;
    const auto is_rim = [](tag_t edge) {
        return Zelt::form(TAG_ask<RM_entity>(edge)->GetShape())->kind == Zelt::a_circle;
    };
    const auto note_axis = [&](tag_t part, tag_t rim) {
        tag_t axis = NULL_TAG;
        EXPECT_EQ(SO_create(part, DIRR_axis_of_conic_parms(rim, false), SO_after_modeling, &axis), 0);
        axes.emplace_back(axis, DIRR_ask_direction(axis));
    };
    const auto note_axes = [&](tag_t part, tag_t face) {
        for (const tag_t edge : ES_ask_edges_of_face(face)) {
            if (!is_rim(edge)) continue;
            note_axis(part, edge);
            tag_t system = NULL_TAG;
            EXPECT_EQ(SO_create(part, XFORM_at_object(edge), SO_after_modeling, &system), 0);
            systems.emplace_back(system, XFORM_ask_value(system).axes);
        }
    };
    const auto note_points = [&](tag_t part, tag_t rim, double side) {
        tag_t number = NULL_TAG;
        EXPECT_EQ(SO_create_fixed(part, 0.3, &number), 0);
        const auto note = [&](const auto& method) {
            tag_t made = NULL_TAG;
            EXPECT_EQ(SO_create(part, method, SO_after_modeling, &made), 0);
            const Point3 place = ES_ask_coordinates_of_point(made);
            on_rims.push_back({made, {side * place.x, place.y, place.z}, side});
        };
        note(POINT_quadrant_point_parms(rim, 1));
        note(POINT_on_arc_at_angle_parms(rim, number, NULL_TAG));
        note(POINT_on_curve_parms(rim, number));
        note(POINT_along_curve_parms(rim, on_rims.back().point, number, true, false));
    };
    const auto note_rims = [&](tag_t part, tag_t face, double side = 1) {
        for (const tag_t edge : ES_ask_edges_of_face(face))
            if (is_rim(edge)) note_points(part, edge, side);
    };
    const tag_t third = create("third");
    const EXTRACT_link* second = link({.part = third, .sources = {body->GetOutputs().front()}});
    note_rims(target, wall);
    note_rims(third, wall);  // of another part
    note_rims(third, second->GetOutput(wall));
    const EXTRACT_link* mirrored = link({.part = third,
                                         .sources = {body->GetOutputs().front()},
                                         .fixed_mirror = Zelt::Frame{{}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}}});
    note_rims(third, mirrored->GetOutput(wall), -1);
    for (const tag_t edge : ES_ask_edges_of_face(wall))
        if (is_rim(edge)) note_points(third, link({.part = third, .sources = {edge}})->GetOutputs().front(), 1);
    ASSERT_EQ(on_rims.size(), 40);
    const tag_t on_mirrored = put(mirrored->GetOutput(wall), 0.3, 0.25);
    note_axes(target, wall);
    note_axes(third, second->GetOutput(wall));
    ASSERT_EQ(axes.size(), 4);
    const auto note_axis_of_wall = [&](tag_t part, tag_t face) {
        tag_t axis = NULL_TAG;
        EXPECT_EQ(SO_create(part, DIRR_axis_of_surface_parms(face, false), SO_after_modeling, &axis), 0);
        axes.emplace_back(axis, DIRR_ask_direction(axis));
    };
    note_axis_of_wall(target, wall);
    note_axis_of_wall(third, wall);
    note_axis_of_wall(third, second->GetOutput(wall));
    note_axis_of_wall(third, mirrored->GetOutput(wall));
    for (const tag_t edge : ES_ask_edges_of_face(wall))
        if (is_rim(edge)) note_axis(third, link({.part = third, .sources = {edge}})->GetOutputs().front());
    const tag_t on_second = put(second->GetOutput(wall), 0.3, 0.25),
                on_second_top = put(second->GetOutput(top), 0.25, 0.1);
    for (const File& file : files) {
        MODL_feature* supplied = take(file);
        // (x, y, z) in the source is (100 - y, x, z - 50) in the target.
        const double wider = file.radius / 4;
        const auto place_of = [&](Point3 at_first) {
            return Point3(90 + wider * (at_first.x - 90), file.x + wider * (at_first.y - 30),
                          -50 + file.thickness / 5 * (at_first.z + 50));
        };
        const Point3 place = place_of(first);
        expect(point, place, 1, file.name);
        for (const auto& [on_rim, at_first, side] : on_rims) {
            const Point3 present = place_of(at_first);
            expect(on_rim, {side * present.x, present.y, present.z}, 1, file.name);
        }
        for (const auto& [axis, at_first] : axes)
            EXPECT_LT(VEC3_mag(DIRR_ask_direction(axis) - at_first), 1e-6) << file.name;
        for (const auto& [system, at_first] : systems) {
            const Math::Matrix3 now = XFORM_ask_value(system).axes;
            EXPECT_LT(VEC3_mag(now.x - at_first.x) + VEC3_mag(now.z - at_first.z), 1e-6) << file.name;
        }
        for (const tag_t high : {on_top, on_second_top})
            expect(high, {place_on_top.x, place_on_top.y, file.thickness - 50}, 1, file.name);
        EXPECT_LT(VEC3_mag(DIRR_ask_value(out).origin - place), 1e-6) << file.name;
        expect(on_second, place, 1, (std::string(file.name) + ", linked on").c_str());
        expect(on_mirrored, {-place.x, place.y, place.z}, 1, (std::string(file.name) + ", mirrored").c_str());
        make("Hole", {supplied}, {{"depth", 20}, {"diameter", 1}, {"x", 5}, {"y", 10}});
        EXPECT_EQ(UPDATE_do_update(), 0);
        expect(point, place, 1, (std::string(file.name) + ", drilled beside it").c_str());
    }
}

// Others cut it open on two sides. All three are elsewhere in the next file, and the bore's halves have one axis.
TEST_F(PlacesOnLinks, StayOnTheirHalfOfASuppliedBore) {
    const auto take = [&](EXTRACT_link* body, double x) {
        Zelt::Body plate = *Zelt::block(1, {}, {60, 20, 5});
        for (int feature = 2;
             const auto& [at_x, at_y, radius] : {std::tuple(x, 10., 4.), {x, 6., 1.5}, {x + 4, 10., 1.5}})
            plate = *Zelt::hole(feature++, plate, {{at_x, at_y, 5}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, radius, 5);
        MODL_feature* supplied = MODL_create_body(source, "Supplied", plate.shape);
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_EQ(body->Redefine({.sources = {picked(supplied->GetBody()->tag())}}), 0);
        EXPECT_EQ(UPDATE_do_update(), 0);
    };
    EXTRACT_link* body = link("Block body");
    take(body, 30);
    std::vector<std::pair<tag_t, Point3>> points;
    for (const RM_entity* edge : RM_ask_entities_of_body(body->GetOutputs()[0])) {
        const Zelt::Form form = *Zelt::form(edge->GetShape());
        if (form.kind != Zelt::a_circle || std::abs(form.radius - 4) > 1e-6) continue;
        tag_t share = NULL_TAG, point = NULL_TAG;
        ASSERT_EQ(SO_create_fixed(target, 0.3, &share), 0);
        ASSERT_EQ(SO_create(target, POINT_on_curve_parms(edge->tag(), share), SO_after_modeling, &point), 0);
        points.emplace_back(point, ES_ask_coordinates_of_point(point));
    }
    ASSERT_EQ(points.size(), 4);
    for (const double x : {30.5, 33., 31., 30.}) {
        take(body, x);
        for (const auto& [point, first] : points) expect(point, {first.x, first.y + x - 30, first.z}, 1, "moved");
    }
}

// The next files may have the same plate drawn along any side.
TEST_F(PlacesOnLinks, StayOnASuppliedFlatFaceWhoseAxesTurn) {
    const Zelt::Vec3 lying{60, 20, 5}, standing{20, 60, 5};
    const auto supply = [&](int quarters, const Zelt::Vec3& size) {
        const Zelt::Frame corners[] = {{},
                                       {{60, 0, 0}, {0, 1, 0}, {-1, 0, 0}},
                                       {{60, 20, 0}, {-1, 0, 0}, {0, -1, 0}},
                                       {{0, 20, 0}, {0, -1, 0}, {1, 0, 0}}};
        const Zelt::Shape plate = Zelt::block(1, {}, size)->shape;
        MODL_feature* supplied = MODL_create_body(source, "Supplied", *Zelt::moved(plate, corners[quarters]));
        EXPECT_EQ(UPDATE_do_update(), 0);
        return supplied;
    };
    EXTRACT_link* body = link({.sources = {picked(supply(0, lying)->GetBody()->tag())}});
    const tag_t third = create("third"), copy = body->GetOutputs()[0];
    const EXTRACT_link* second = link({.part = third, .sources = {copy}});
    const EXTRACT_link* mirrored =
        link({.part = third, .sources = {copy}, .fixed_mirror = Zelt::Frame{{}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}}});
    const std::vector<tag_t> faces = ES_solid_ask_faces(copy);
    const tag_t top = *std::ranges::find_if(
        faces, [](tag_t face) { return Zelt::box(TAG_ask<RM_entity>(face)->GetShape())->a.z > -46; });
    std::vector<std::pair<tag_t, Point3>> points;
    const auto put_more = [&] {
        for (const tag_t face : {top, second->GetOutput(top), mirrored->GetOutput(top)}) {
            const tag_t point = put(face, 0.25, 0.1);
            points.emplace_back(point, ES_ask_coordinates_of_point(point));
        }
    };
    const tag_t out = put<DIRR_on_surf_parms>(top, 0.25, 0.1, false);
    const auto expect_all_to_stay = [&](int quarters, const char* when) {
        EXPECT_LT(VEC3_mag(DIRR_ask_direction(out) - Math::Vector3(0, 0, 1)), 1e-6) << quarters << when;
        for (const auto& [point, place] : points)
            expect(point, place, 1, (std::to_string(quarters) + " quarters, " + when).c_str());
    };
    put_more();
    expect(points[0].first, {98, 15, -45}, 1, "first");  // 15, 2, 5 in the source
    const auto take = [&](MODL_feature* supplied) {
        EXPECT_EQ(body->Redefine({.sources = {picked(supplied->GetBody()->tag())}}), 0);
        EXPECT_EQ(UPDATE_do_update(), 0);
    };
    for (const int quarters : {1, 2, 3, 1, 0}) {
        MODL_feature* supplied = supply(quarters, quarters % 2 ? standing : lying);
        take(supplied);
        expect_all_to_stay(quarters, "taken over");
        put_more();
        MODL_feature* end = make("Hole", {supplied}, {{"depth", 20}, {"diameter", 24}, {"x", 60}, {"y", 10}});
        ASSERT_EQ(UPDATE_do_update(), 0);
        expect_all_to_stay(quarters, "cut");
        put_more();
        end->SetSuppressed(true);
        ASSERT_EQ(UPDATE_do_update(), 0);
        expect_all_to_stay(quarters, "whole again");
    }
    for (const double depth : {20., 70.}) {  // it has turned itself, and perhaps got wider
        take(supply(1, {60, depth, 5}));
        for (const int i : {0, 1}) expect(points[i].first, {85, 60 - 0.1 * depth, -45}, 1, "turned itself");
        take(supply(0, lying));
        expect_all_to_stay(0, "turned back");
    }
}

TEST_F(PlacesOnLinks, ReturnWithAFaceThatWasLedToAnotherSide) {
    EXTRACT_link* first = link({.sources = {picked("Block top")}});
    const tag_t copy = copy_of_top(first), second = link({.part = create("third"), .sources = {copy}})->GetOutput(copy);
    const tag_t points[] = {put(copy, 0.25, 0.1), put(second, 0.25, 0.1)};
    const Point3 place = ES_ask_coordinates_of_point(points[0]);
    for (const char* side : {"Block side 1", "Block side 2", "Block side 3", "Block side 4", "Block bottom"}) {
        for (const char* face : {side, "Block top"}) {
            EXPECT_EQ(first->Redefine({.sources = {picked(face)}}), 0);
            EXPECT_EQ(UPDATE_do_update(), 0);
        }
        for (const tag_t point : points) expect(point, place, 1, side);
    }
}

TEST_F(PlacesOnLinks, StayOnASuppliedBallThatBeginsElsewhere) {
    const auto supply = [&](const Zelt::Shape& shape) {
        MODL_feature* supplied = MODL_create_body(source, "Supplied", shape);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return picked(supplied->GetBody()->tag());
    };
    const Zelt::Shape ball = Zelt::sphere(1, {}, 4)->shape;
    const Zelt::Frame turned{{}, {0.6, 0.8, 0}, {-0.8, 0.6, 0}, {0, 0, 1}},
        mirrored{{}, {1, 0, 0}, {0, -1, 0}, {0, 0, 1}};
    EXTRACT_link* body = link({.sources = {supply(ball)}});
    const tag_t face = ES_solid_ask_faces(body->GetOutputs()[0])[0];
    std::vector<std::pair<tag_t, Point3>> points;
    for (const double u : {0.1, 0.3, 0.9}) {
        const tag_t point = put(face, u, 0.7);
        points.emplace_back(point, ES_ask_coordinates_of_point(point));
    }
    for (const Zelt::Frame& frame : {mirrored, turned, mirrored, Zelt::Frame()}) {
        ASSERT_EQ(body->Redefine({.sources = {supply(*Zelt::moved(ball, frame))}}), 0);
        ASSERT_EQ(UPDATE_do_update(), 0);
        for (const auto& [point, place] : points) {
            expect(point, place, 1, "turned");
            const auto shares = SO_ask_parms<POINT_on_surface_parms>(point)->ask_present_shares();
            expect(put(face, shares[0], shares[1]), place, 1, "put by the numbers of the other");
        }
    }
}

// What it counts on is in the link's own part.
TEST_F(PlacesOnLinks, StayWhileTheSourceIsAway) {
    const tag_t top = copy_of_top(link("Block body"));
    const tag_t point = put(top, 0.75, 0.25);
    const Point3 place = ES_ask_coordinates_of_point(point);
    const int number = TAG_ask<PART_member>(point)->GetNumber(), face = TAG_ask<PART_member>(top)->GetNumber();
    cut_end();
    save_and_close_all();
    CFI_delete_file(file("source"));
    target = open("target");
    const tag_t opened = PART_ask_member(target, number);
    const auto parms = SO_ask_parms<POINT_on_surface_parms>(opened);
    ASSERT_TRUE(parms);
    expect(put(PART_ask_member(target, face), parms->ask_present_shares()[0], parms->ask_present_shares()[1]), place, 1,
           "put by the numbers of the other");
    const Math::Point3 again = parms->compute();
    EXPECT_LT(VEC3_mag(again - place), 1e-6);
}

}  // namespace
