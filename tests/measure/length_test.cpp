// Lengths of curves, and of paths along them.
#include <numbers>

#include "distance.h"
#include "modelstore/object_facts.h"
#include "spacework/so.h"
#include "tests/support/script.h"
#include "viewkit/dss_prim.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Two curves of known length, one straight and one round, serve most of these tests. They are put
// into the working record, the length is computed from there, and the sum comes back in the
// caller's data; keeping and loading then start from the same record. The last test uses curves of
// its own.
constexpr const char *edge = "Extrude(3) bottom / side 1", *rim = "Extrude(3) top / Hole(4) wall";

class Length : public Distance {
protected:
    void pick(const std::vector<std::string>& curves) {
        // This ties the record to the caller's data, where compute() later reads the sum, so it
        // has to come before the curves are added.
        DLOG__initialize_measurement_data(DLOG_MEASURE_LENGTH, DLOG_USES_OK, &caller, &record);
        for (const std::string& curve : curves) record.selection.push_back({.tag = find(curve)});
    }
    double compute() {
        DLOG__compute_arc_length(&record, &record.selection);
        return caller.value;
    }
};

TEST_F(Length, IsThatOfAllCurvesTogether) {
    pick({edge, rim, "Hole(4) wall"});  // the face has none
    // The edge gives 68 and the rim, 8 across, gives 8 * pi, together about 93.13.
    EXPECT_NEAR(compute(), 68 + 8 * std::numbers::pi, 1e-6);
    EXPECT_EQ(record.measured_count, 2);
    // The first curve runs from x = 6 to x = 74, which puts its middle at 40.
    EXPECT_NEAR(record.selection.front().point.x, 40, 1e-6);  // where its label goes
    // A null entry is passed over and leaves the sum as it was.
    record.selection.push_back({.tag = NULL_TAG});
    EXPECT_NEAR(compute(), 68 + 8 * std::numbers::pi, 1e-6);
    record.selection.clear();
    EXPECT_EQ(compute(), 0);
    // With nothing selected the length is 0 and there is nothing OK could accept.
    EXPECT_FALSE(DLOG__get_dist_ok_sensitivity(&record));
}

TEST_F(Length, IsKeptAndLoadedWithWhatIsStillThere) {
    pick({edge, rim});
    compute();
    ASSERT_TRUE(DLOG__get_dist_ok_sensitivity(&record));
    ASSERT_TRUE(DLOG__process_dist_ok(nullptr, &record));
    EXPECT_EQ(record.requirement.requirement_text, caller.formula);
    set("width", "90");
    // The plate grows by 10, so the edge goes from 68 to 78 while the rim stays.
    EXPECT_NEAR(value(caller.formula), 78 + 8 * std::numbers::pi, 1e-6);

    OM_delete_object(TAG_ask_pointer_of_tag(find("Hole(4)")));
    UPDATE_do_update();
    DLOG__initialize_measurement_data(DLOG_MEASURE_LENGTH, 0, &caller, &record);
    // The question comes up while the measure is being loaded, so its answer has to be ready
    // before that call.
    const UI_script user{
        {"Measurement", {[] { EXPECT_THAT(UI_show().back(), HasSubstr("could not be identified")); }, "press OK"}}};
    EXPECT_EQ(DLOG__initialize_edit_distance(&record, false, true), DLOG_LOADED_LENGTH);
    // The rim went with its hole; the edge alone is loaded and the measure is still a length.
    EXPECT_EQ(record.measured_count, 1);
    EXPECT_NEAR(compute(), 78, 1e-6);
}

TEST_F(Length, IsNotKeptOfCurvesThatCannotBeFollowed) {
    // The facts are given to the rim alone. The edge stays as it is, so one curve that can't be
    // followed is enough to refuse the whole length.
    const std::pair<RM_facts_s, bool> cases[] = {{{.smart = true, .update_option = SO_within_modeling}, true},
                                                 {{.smart = true, .update_option = SO_after_modeling}, false},
                                                 {{.transient = true}, false},
                                                 {{.kind = {{RM_facet_body, RM_facet_edge}}}, false}};
    for (const auto& [facts, can_be_kept] : cases) {
        // The whole set of facts is replaced, so a case takes over nothing from the one before.
        RM_facts(find(rim)) = facts;
        pick({edge, rim});
        // Computing has to clear this, or the first case would be refused for an error that isn't
        // its own.
        record.error_code = MEASURE_radius_too_small;  // of an earlier measurement
        compute();
        EXPECT_EQ(DLOG__get_dist_ok_sensitivity(&record), can_be_kept);
    }
}

TEST_F(Length, OfAPathBetweenPoints) {
    // A U of three curves, and a longer way round.
    using namespace QDS::Zelt;
    const tag_t pipes = PART_create("pipes", "C:\\parts\\pipes.prt", PART_metric);
    // The U measures 10 + 30 + 10 = 50. The other way takes 50 up and about 58.3 back, together
    // about 108.3. "last" is listed before "first" and drawn from the end point, so neither the
    // order nor the sense of the curves gives the path away.
    const std::pair<const char*, Shape> shapes[] = {
        {"start", *QDS::Zelt::point({0, 0, 0})},    {"end", *QDS::Zelt::point({30, 0, 0})},
        {"last", *line({30, 0, 0}, {30, 10, 0})},   {"first", *line({0, 0, 0}, {0, 10, 0})},
        {"middle", *line({0, 10, 0}, {30, 10, 0})}, {"detour", *line({0, 0, 0}, {0, 0, 50})},
        {"back", *line({0, 0, 50}, {30, 0, 0})}};
    CONTEXT_set_root_part(pipes);
    std::map<std::string, tag_t> objects;
    for (const auto& [name, shape] : shapes) objects[name] = RM_create_entity(pipes, shape)->tag();

    begin(JA_DISTANCE_PATH_BETWEEN_POINTS, JA_MINIMUM, {});
    record.inputs[0] = objects["start"];
    record.inputs[1] = objects["end"];
    EXPECT_EQ(DLOG__compute_arc_length_between_points(&record, nullptr), 0);
    EXPECT_NEAR(caller.value, 50, 1e-9);
    // The curves come in the order they are walked, from the start to the end, and are numbered so
    // in the picture.
    EXPECT_THAT(record.objects, ElementsAre(objects["first"], objects["middle"], objects["last"]));
    std::vector<std::string> labels;
    for (const DSS_primitive_s& one : DSS_ask_picture())
        if (one.kind == DSS_primitive_s::text) labels.push_back(one.label);
    EXPECT_THAT(labels, ElementsAre("1", "2", "3"));

    record.method = JA_DISTANCE_PATH_ALONG_OBJECTS;
    // Without the last curve 10 + 30 = 40 remain. This method takes the curves as they are listed
    // and looks for no path.
    record.objects.pop_back();
    EXPECT_EQ(DLOG__compute_routing_path_length(&record), 0);
    EXPECT_NEAR(caller.value, 40, 1e-9);

    // The point lies on the detour, but between its ends at heights 0 and 50, and a path can't
    // stop halfway along a curve.
    record.inputs[1] = RM_create_entity(pipes, *QDS::Zelt::point({0, 0, 7}))->tag();  // on no curve's end
    EXPECT_EQ(DLOG__compute_arc_length_between_points(&record, nullptr), MEASURE_no_path);

    // This is no error, unlike a missing path: the call returns 0 with no length and no curves
    // counted.
    record.inputs[1] = objects["last"];  // no point
    EXPECT_EQ(DLOG__compute_arc_length_between_points(&record, nullptr), 0);
    EXPECT_EQ(caller.value, 0);
    EXPECT_EQ(record.measured_count, 0);
}

}  // namespace
