// What a measurement shows in the graphics window: the value box, and the ruler or protractor in the views.
#include "distance.h"
#include "modelstore/object_facts.h"
#include "numerix/acom.h"
#include "tests/support/script.h"
#include "viewkit/disp_obj.h"
#include "viewkit/dss_prim.h"

using QDS::Math::Point3;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

constexpr const char *hole = "Hole(4) wall", *pocket = "Hole(5) wall";

class DistanceGraphics : public Distance {
protected:
    void show() {
        if (!record.value_box) DLOG__create_dyn_gwif(&record);
        DLOG__create_root_disp_obj(&record);
        DLOG__update_math_and_geometry(true, true, &record);
    }
    // What stands in the value box for a value.
    std::string write(double value) {
        caller.value = value;
        DLOG__manage_dynamic_gwif(&record);
        return record.value_box->items[0].label;
    }
    static std::vector<DSS_primitive_s> drawn(DSS_primitive_s::Kind kind) {
        std::vector<DSS_primitive_s> found;
        std::ranges::copy_if(DSS_ask_picture(), std::back_inserter(found),
                             [kind](const DSS_primitive_s& one) { return one.kind == kind; });
        return found;
    }
    static std::vector<std::string> labels() {
        std::vector<std::string> texts;
        for (const DSS_primitive_s& text : drawn(DSS_primitive_s::text)) texts.push_back(text.label);
        return texts;
    }
};

TEST_F(DistanceGraphics, TheValueBoxFollowsTheMeasurement) {
    begin(JA_DISTANCE_OBJECTS, JA_MINIMUM, {hole, pocket});
    show();
    EXPECT_THAT(UI_show(), ElementsAre(HasSubstr("At (50, 20, 8) ==\n  =26.00000 mm")));
    record.input_kind[1] = JA_NO_INPUT;
    record.inputs[1] = NULL_TAG;
    DLOG__manage_dynamic_gwif(&record);
    EXPECT_THAT(UI_show(), IsEmpty());
    record.inputs[1] = find("Extrude(3) side 4");
    record.input_kind[1] = JA_OBJECT_INPUT;
    show();
    EXPECT_THAT(UI_show(), ElementsAre(HasSubstr("=16.00000 mm")));
    MT_gwif_delete(record.value_box);
    EXPECT_EQ(DLOG__get_dyn_gwif_data(), nullptr);
}

TEST_F(DistanceGraphics, ValuesAreWrittenByTheirSize) {
    begin(JA_DISTANCE_OBJECTS, JA_MINIMUM, {hole, pocket});
    show();
    acom.decimal_places = 3;
    EXPECT_EQ(write(0.25), "=0.250000 mm");
    EXPECT_EQ(write(12.34567), "=12.346 mm");
    EXPECT_EQ(write(2e10), "=2e+10 mm");
    record.approximate = true;
    EXPECT_EQ(write(0.25), "~0.250000 mm");
    EXPECT_EQ(write(12.34567), "~12.35 mm");
    EXPECT_EQ(write(1.5), "~ 1.50 mm");  // as wide as the exact ones
}

TEST_F(DistanceGraphics, FacetsAreMarkedOnlyWhenTheyAreCoarse) {
    RM_facts(find(hole)).kind = {RM_facet_body};
    begin(JA_DISTANCE_OBJECTS, JA_MINIMUM, {hole, "Point(8) point"});
    show();
    EXPECT_EQ(write(12.34567), "=12.34567 mm");
    RM_facts(find(hole)).facet_accuracy = 0.01;
    show();
    EXPECT_EQ(write(12.34567), "~12.34567 mm");
    record.inputs[1] = find(pocket);  // against a solid
    EXPECT_EQ(write(12.34567), "~  12.35 mm");
    EXPECT_FALSE(DLOG__is_circular_cae_geom(find(hole)));
}

TEST_F(DistanceGraphics, TheUnitOfAnExpressionCountsForTheValueAndItsSymbol) {
    begin(JA_DISTANCE_OBJECTS, JA_MINIMUM, {hole, pocket}, DLOG_FOR_EXPRESSION);
    caller.unit_type = QDS::Part::Unit::AskObject(QDS::Part::Unit::GetType("in"));
    show();
    EXPECT_NEAR(caller.value, 26 / 25.4, 1e-9);
    EXPECT_EQ(write(caller.value), "=1.02362 in");
    EXPECT_THAT(labels(), ElementsAre(" 0", " 1"));
}

TEST_F(DistanceGraphics, TheRulersScaleFollowsItsLength) {
    begin(JA_DISTANCE_OBJECTS, JA_MINIMUM, {hole, pocket});
    show();
    const struct {
        double length;
        const char* last;
        std::size_t count;
    } cases[] = {{0.5, "0.5", 6},    {15, "15", 16},      {16, "10", 2},
                 {2000, "2000", 21}, {2000.5, "2000", 3}, {3e10, "30000000000", 31}};
    for (const auto& [length, last, count] : cases) {
        caller.value = length;
        DLOG__make_display_current(&record);
        EXPECT_EQ(labels().back(), last);
        EXPECT_EQ(labels().size(), count) << length;
    }
}

TEST_F(DistanceGraphics, TheRulerStandsWhereWasMeasured) {
    begin(JA_DISTANCE_PROJECTED, JA_MINIMUM, {"Point(8) point", "Extrude(3) side 1"});
    record.direction_object = find("Extrude(3) side 2 / top");
    record.direction = {0, 1, 0};
    show();
    EXPECT_THAT(labels(), ElementsAre(" 0", "10", "20"));
    const auto lines = drawn(DSS_primitive_s::line);
    EXPECT_EQ(lines.at(0).points, std::vector(record.points, record.points + 2));
    EXPECT_EQ(lines.at(1).points, std::vector(record.points + 1, record.points + 3));
    EXPECT_EQ(lines.at(1).style.font, DSS_dashed);

    DISP_OBJ_box_s box;
    ASSERT_TRUE(DISP_OBJ_ask_extents(record.draw_object, &box));
    EXPECT_NEAR(box.low.y, 0, 1e-9);
    EXPECT_NEAR(box.high.y, 20, 1e-9);

    record.views = std::vector<tag_t>{};
    DLOG__make_display_current(&record);
    EXPECT_THAT(DSS_ask_picture(), IsEmpty());
    record.views.reset();
    DLOG__make_display_current(&record);
    EXPECT_FALSE(DSS_ask_picture().empty());
    DLOG__clear_graphics_objects(&record);
    EXPECT_THAT(DSS_ask_picture(), IsEmpty());
}

TEST_F(DistanceGraphics, Protractor) {
    DLOG__initialize_measurement_data(DLOG_MEASURE_ANGLE, 0, &caller, &record);
    record.method = 1;
    record.angle_state = 11;
    const Point3 arms[] = {{100, 0, 0}, {0, 0, 0}, {0, 10, 0}};
    std::ranges::copy(arms, record.points);
    DLOG__create_root_disp_obj(&record);
    DLOG__make_display_current(&record);
    EXPECT_THAT(labels(), ElementsAre(" 0", "10", "20", "30", "40", "50", "60", "70", "80", "90"));
    const auto extended = drawn(DSS_primitive_s::line).back();  // the short arm, to the rim
    EXPECT_EQ(extended.style.font, DSS_dashed);
    EXPECT_NEAR(extended.points[1].y, 45, 1e-9);

    record.create_option = 1;
    DLOG__make_display_current(&record);
    EXPECT_EQ(labels().back(), "270");
}

TEST_F(DistanceGraphics, TheBoxOfBodiesOffersTheirResults) {
    DLOG__initialize_measurement_data(DLOG_MEASURE_MASS_PROPS, 0, &caller, &record);
    record.measured_count = 1;
    record.results[DLOG_SURFACE_AREA] = 33;
    DLOG__create_dyn_gwif(&record);
    DLOG__manage_dynamic_gwif(&record);
    UI_do("set Result Surface Area");
    EXPECT_EQ(caller.value, 33);
}

}  // namespace
