// Sketches in a member view: the plan of the bracket, seen from above at a scale of its own.
#include "modelaid/look_facts.h"
#include "numerix/wcs.h"
#include "qdutilsint/drafting/ui_sketch_map.h"
#include "spacework/so_method.h"
#include "tests/drafting/sheets.h"
#include "viewkit/map.h"

using QDS::Math::Point3;
using testing::DoubleNear, testing::Pointwise;

namespace {

class SketchMap : public Sheets {
protected:
    SketchMap() {
        LOOK_session_facts().active_sketch = sketch;
        lie_in(plan);
        DSS_view_s half = DSS_VIEW_ask(plan);
        half.scale = scale;
        EXPECT_TRUE(DSS_VIEW_change(plan, half));
    }
    ~SketchMap() override { LOOK_session_facts().active_sketch = NULL_TAG; }
    void lie_in(tag_t view) const { DWG_facts(sketch).view = view; }
    std::vector<double> on_sheet(const Point3& point) const {
        const Point3 mapped = MAP_model_point_to_drawing_view(plan, point);
        return {mapped.x, mapped.y, 0};
    }
    static auto Are(const std::vector<double>& numbers) { return Pointwise(DoubleNear(1e-9), numbers); }

    const tag_t sketch = find("Sketch(2)"), sheet = DWG_ask_drawing_view(sheets[0]);
    static constexpr double scale = 0.5;
};

TEST_F(SketchMap, GeometryGoesToTheSheetFromMemberViewsOnly) {
    const double line[] = {10, 20, 0, 30, 40, 5};
    const double arc[] = {0, 1, 10, 20, 3, 4, 0, 1, 0, -1, 0, 0, 0, 0, 1};  // a quarter turn about z
    for (const tag_t elsewhere : {NULL_TAG, sheet}) {
        lie_in(elsewhere);
        double same_line[6], same_arc[15];
        std::ranges::copy(line, same_line);
        std::ranges::copy(arc, same_arc);
        UI_SKETCH_map_line_data_to_drawing(sketch, same_line);
        UI_SKETCH_map_arc_data_to_drawing(sketch, same_arc);
        EXPECT_THAT(same_line, Are({std::begin(line), std::end(line)}));
        EXPECT_THAT(same_arc, Are({std::begin(arc), std::end(arc)}));
    }
    lie_in(plan);
    double mapped_line[6], mapped_arc[15];
    std::ranges::copy(line, mapped_line);
    std::ranges::copy(arc, mapped_arc);
    UI_SKETCH_map_line_data_to_drawing(sketch, mapped_line);
    UI_SKETCH_map_arc_data_to_drawing(sketch, mapped_arc);
    auto ends = on_sheet({10, 20, 0});
    std::ranges::copy(on_sheet({30, 40, 5}), back_inserter(ends));
    EXPECT_THAT(mapped_line, Are(ends));
    const auto centre = on_sheet({20, -10, 3});
    EXPECT_THAT(mapped_arc, Are({0, 1, centre[0], centre[1], 0, 4 * scale, 1, 0, 0, 0, 1, 0, 0, 0, 1}));
}

TEST_F(SketchMap, PointsAreSeenFromTheSketch) {
    double mapped[3];
    const double above[] = {10, 1e-12, 0.001}, there[] = {10, 20, 1e-12};
    EXPECT_TRUE(UI_SKETCH_map_point_to_sketch(above, plan, mapped));
    EXPECT_THAT(mapped, Are({10, 0, 0}));
    EXPECT_FALSE(UI_SKETCH_map_point_to_sketch(there, plan, mapped));
    EXPECT_EQ(mapped[2], 0);

    const auto picked = on_sheet({10, 20, 0});
    EXPECT_TRUE(UI_SKETCH_map_point_to_sketch(picked.data(), sheet, mapped));  // it comes at the depth of the view
    EXPECT_THAT(mapped, Are({10, 20, 0}));
    lie_in(sheet);
    EXPECT_FALSE(UI_SKETCH_map_point_to_sketch(there, plan, mapped));
    EXPECT_THAT(mapped, Are(picked));
}

TEST_F(SketchMap, WithoutASnapAPointIsOnlyCleaned) {
    const double point[] = {10, 1e-12, 5};
    double mapped[3];
    const INFER_PT_data_s no_snap;
    for (const INFER_PT_data_s* none : {static_cast<const INFER_PT_data_s*>(nullptr), &no_snap}) {
        EXPECT_FALSE(UI_SKETCH_map_snap_point_to_sketch(none, point, mapped));
        EXPECT_THAT(mapped, testing::ElementsAre(10, 0, 5));
    }
    const INFER_PT_data_s snap{.type = INFER_PT_end, .vseq = DSS_VIEW_ask_active_vseq_of_tag(plan)};
    EXPECT_TRUE(UI_SKETCH_map_snap_point_to_sketch(&snap, point, mapped));
    EXPECT_THAT(mapped, testing::ElementsAre(10, 0, 0));
}

TEST_F(SketchMap, PointObjectsMoveToTheSheetAndBack) {
    tag_t point = NULL_TAG;
    ASSERT_EQ(SO_create_fixed(part, Point3{10, 20, 5}, &point), 0);
    const INFER_PT_data_s snap{.type = INFER_PT_end, .vseq = DSS_VIEW_ask_active_vseq_of_tag(plan)};
    EXPECT_TRUE(UI_SKETCH_map_isp_to_drawing(&snap, point, nullptr));
    const Point3 moved = ES_ask_coordinates_of_point(point);
    EXPECT_THAT((std::vector{moved.x, moved.y, moved.z}), Are(on_sheet({10, 20, 0})));

    double back[3];
    UI_SKETCH_map_point_drawing_to_view(point, nullptr, back, true);
    EXPECT_THAT(back, Are({10, 20, 0}));
    UI_SKETCH_map_point_drawing_to_view(NULL_TAG, back, back, false);
    EXPECT_THAT(back, Are(on_sheet({10, 20, 0})));
}

TEST_F(SketchMap, InTheModelAPointOfThePlaneStays) {
    lie_in(NULL_TAG);
    double in_plane[] = {10, 1e-12, 0};
    EXPECT_FALSE(UI_SKETCH_map_isp_to_drawing(nullptr, NULL_TAG, in_plane));
    EXPECT_EQ(in_plane[1], 1e-12);
}

TEST_F(SketchMap, ThePointerLiesOnTheWorkPlane) {
    const int vseq = DSS_VIEW_ask_active_vseq_of_tag(plan);
    const Point3 pointer = MAP_abs_to_vdc(vseq, {10, 20, 0});
    const double cursor[] = {pointer.x, pointer.y, pointer.z};
    double point[3];
    EXPECT_TRUE(UI_SKETCH_map_cursor_to_sketch(cursor, 0, false, point));
    EXPECT_THAT(point, Are({10, 20, 0}));
    wcs.axes = {{1, 0, 0}, {0, 0, 1}, {0, -1, 0}};  // seen from its side
    EXPECT_FALSE(UI_SKETCH_map_cursor_to_sketch(cursor, 0, false, point));
}

}  // namespace
