#include "modelaid/looks.h"
#include "occtree/occ.h"
#include "qdutilsint/manipulator/angular_cone_head.h"
#include "qdutilsint/manipulator/anim_obj.h"
#include "tests/handles/handles.h"
#include "viewkit/disp_obj_pipes.h"
#include "viewkit/view.h"
#include "zelt/bsurface.h"

using namespace testing;
using namespace QDS;

namespace {
Zelt::Shape make_strip(int rows, int columns, double length, double width) {
    std::vector<std::vector<Zelt::Vec3>> points(rows);
    for (int u = 0; u < rows; ++u)
        for (int v = 0; v < columns; ++v) points[u].push_back({length * u / (rows - 1), width * v / (columns - 1), 0});
    return *Zelt::spline_face(points);
}

struct Edited final : ANIM_OBJ_animation {
    SURF GetGeometry() const override { return surface; }
    Zelt::Shape GetCurve() const override { return *Zelt::line({0, 0, 0}, {10, 20, 0}); }
    tag_t GetFace() const override { return face; }
    const Zelt::Facets* GetFacets() const override { return &triangle; }
    bool IsInAnalysis() const override { return analysed; }
    int GetGridType() const override { return grid_type; }
    bool ShowsGridLines() const override { return grid_lines; }
    bool ShowsPoles() const override { return poles; }
    int GetFacetFlag() const override { return faceted; }
    bool ShowsKnotLines() const override { return knots; }
    std::optional<int> GetTranslucency() const override { return 30; }

    SURF surface{make_strip(6, 6, 40, 30)};
    Zelt::Facets triangle{{{0, 0, 0}, {5, 0, 0}, {0, 5, 0}}, {}, {}, {{0, 1, 2}}};
    tag_t face = NULL_TAG;
    int grid_type = 2;
    bool analysed = false, grid_lines = true, poles = false, faceted = false, knots = false;
};

class Animation : public Handles {
protected:
    Animation() { look({}); }
    std::vector<DSS_primitive_s> draw(int mode = VIEW_wireframe) {
        TAG_ask<VIEW_view>(view())->display_mode = mode;
        DISP_OBJ_update_object_geometry(object);
        return drawn(object);
    }
    bool is_hit(tag_t what, const Point3& at) {
        DISP_OBJ_pick_s pick{view(), at, 0.2};
        return DISP_OBJ_ask_object_methods(what).ask_distance_squared(what, nullptr, &pick);
    }
    bool passes(const Point3& corner, int criterion) {
        const DISP_OBJ_region_s region{view(), {{-1, -1, 0}, corner}, criterion};
        return DISP_OBJ_ask_object_methods(object).test_selection_region(object, nullptr, region);
    }

    Edited edited;
    const tag_t object = DISP_OBJ_create_object(0, part, {.appl_data = &edited, .type = ANIM_OBJ_SURFACE_TYPE});
};
}  // namespace

TEST_F(Animation, TheGridFollowsItsTypeAndTheSurfacesProportions) {
    for (const auto& [type, lines] : {std::pair{0, 10}, {1, 10}, {2, 20}, {3, 40}, {9, 20}, {-1, 20}}) {
        edited.grid_type = type;
        EXPECT_THAT(draw(), SizeIs(2 * lines)) << type;
    }
    edited.surface = {make_strip(6, 6, 60, 10)};
    EXPECT_THAT(draw(), SizeIs(20 + 7));
    EXPECT_THAT(draw().front().points, SizeIs(7));
    edited.surface.closed[1] = 1;
    EXPECT_THAT(draw(), SizeIs(20 + 20));
    edited.grid_lines = false;
    const auto ends_at = [](double x, double y) { return Field(&DSS_primitive_s::points, Contains(IsAt(x, y, 0))); };
    EXPECT_THAT(draw(), ElementsAre(ends_at(0, 10), ends_at(60, 0), ends_at(60, 0), ends_at(0, 10)));
}

TEST_F(Animation, IsPaintedAsTheViewsModeSays) {
    const auto mesh = [](int kind, int translucency) {
        return Each(AllOf(Field(&DSS_primitive_s::shape, kind),
                          Field(&DSS_primitive_s::style, Field(&DSS_style_s::translucency, translucency))));
    };
    EXPECT_THAT(draw(VIEW_partly_shaded), SizeIs(40));
    EXPECT_THAT(draw(3), SizeIs(40));
    EXPECT_THAT(draw(VIEW_shaded), AllOf(SizeIs(2 * 19 * 19), mesh(ANIM_OBJ_shaded, 0)));
    edited.face = find("Extrude(3) top");
    edited.analysed = true;
    EXPECT_THAT(draw(3), AllOf(SizeIs(2 * 20 * 20), mesh(ANIM_OBJ_analysed, 30)));
    LOOK_set(edited.face, LOOK_translucency, 10);
    EXPECT_THAT(draw(4), mesh(ANIM_OBJ_studio, 10));
    ANIM_OBJ_settings().materials[edited.face] = {ANIM_OBJ_material_s::clear, true};
    EXPECT_THAT(draw(4), mesh(ANIM_OBJ_textured, 78));

    edited.faceted = true;
    EXPECT_THAT(draw(VIEW_partly_shaded), AllOf(SizeIs(1), mesh(ANIM_OBJ_shaded, 0)));
    EXPECT_THAT(draw(), SizeIs(1));
    edited.grid_type = 0;
    EXPECT_THAT(draw(), SizeIs(4));
}

TEST_F(Animation, ShowsKnotLinesAndPoles) {
    const Zelt::BSurface spline = *Zelt::bsurface(edited.surface.face);
    const std::size_t inner_knots = spline.knots[0].size() + spline.knots[1].size() - 4;
    ASSERT_GT(inner_knots, 0);
    edited.knots = true;
    EXPECT_THAT(draw(), SizeIs(inner_knots + 4));
    edited.face = find("Extrude(3) top");
    EXPECT_THAT(draw(), SizeIs(4));  // the face has its own switch
    LOOK_set(edited.face, LOOK_knots, 1);
    ANIM_OBJ_settings().trimmed = true;
    EXPECT_GE(draw().size(), inner_knots);

    edited = {};
    edited.grid_lines = false;
    edited.poles = true;
    ANIM_OBJ_settings().pole_marker = DSS_dot;
    const std::size_t rows = spline.poles.size(), columns = spline.poles.front().size();
    EXPECT_THAT(draw(), SizeIs(4 + rows + columns + rows * columns));
}

TEST_F(Animation, IsBoundedAndHitByItsLines) {
    DISP_OBJ_box_s box;
    ASSERT_TRUE(DISP_OBJ_ask_extents(object, &box));
    EXPECT_THAT(box.high, IsAt(40, 30, 0));
    EXPECT_TRUE(is_hit(object, {13, 30, 0}));
    EXPECT_FALSE(is_hit(object, {1, 1, 0}));
    EXPECT_TRUE(passes({41, 31, 0}, DISP_OBJ_inside));
    EXPECT_FALSE(passes({20, 31, 0}, DISP_OBJ_inside));
    EXPECT_TRUE(passes({20, 31, 0}, DISP_OBJ_touching));
    edited.faceted = true;
    EXPECT_TRUE(is_hit(object, {5, 0, 0}));
    EXPECT_FALSE(is_hit(object, {2, 0, 0}));

    const tag_t curve = DISP_OBJ_create_object(0, part, {.appl_data = &edited, .type = ANIM_OBJ_CURVE_TYPE});
    EXPECT_EQ(DISP_OBJ_ask_type_name(curve), "Curve Animation");
    EXPECT_TRUE(is_hit(curve, {2.5, 5, 0}));
    EXPECT_THAT(drawn(curve).at(0).points.back(), IsAt(10, 20, 0));
}

TEST_F(Handles, AnAngularConeHeadSweepsASixthOfACircleWhereTheWorkPartIsSeen) {
    const tag_t assembly = PART_create("rack", "", PART_metric);
    ASSERT_EQ(OCC_add_instance(assembly, part, {{10, 0, 0}}, "B"), 0);
    CONTEXT_set_root_part(assembly);
    CONTEXT_set_work_part(part);
    int colour = 7;
    double origin[] = {1, 0, 0}, size = 2, first[] = {0, 3, 0}, second[] = {0, 0, 5};
    draw_angular_cone_head(&colour, origin, &size, first, second, CONTEXT_work_space);
    const std::vector<DSS_primitive_s>& pieces = DSS_ask_picture();
    ASSERT_THAT(pieces, SizeIs(3));
    EXPECT_THAT(pieces[0].points, ElementsAre(IsAt(11, 0, 0), IsAt(11, 2 * inch(), 0)));
    for (const int piece : {1, 2}) EXPECT_THAT(pieces[piece].points.back(), IsAt(11, inch(), std::sqrt(3) * inch()));
}
