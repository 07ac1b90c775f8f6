// Every way to a point from picked geometry, wherever that geometry stands.
#include "occtree/occ.h"
#include "tests/point/shapes.h"

using namespace QDS;
using Math::Point3, Math::Transform;

namespace {

// Runs one table of ways to make a point from picked geometry in six settings, which differ in
// where the geometry stands and whether the point may follow it. The fixture builds the parts, and
// each row names a place in the geometry's own part that is mapped to the work part before it is
// compared. Tests call begin() before a row so that the frame fits the setting. The order of the
// settings matters, because the fixture compares them with >= component and >= neighbour.
enum Setting { own_part, fixed_in_own_part, component, components_own_part, neighbour, fixed_on_neighbour };
// Indexed by the setting's value to name the test instances, so both lists have to keep the same
// order.
constexpr const char* setting_names[] = {"OwnPart",           "Fixed",     "Component",
                                         "ComponentsOwnPart", "Neighbour", "FixedOnNeighbour"};

// Beyond its own part, the geometry is in inches, and stands turned in an assembly in millimetres.
class PointCreators : public PointShapes, public testing::WithParamInterface<Setting> {
public:
    // The body can use to_displayed because members are initialised before it runs. For the two
    // neighbour settings the work part is a second component, 50 higher in the assembly.
    PointCreators() : PointShapes(GetParam() >= component ? PART_english : PART_metric) {
        if (GetParam() < component) return;
        const tag_t assembly = PART_create("assembly", "", PART_metric), work = PART_create("work", "", PART_metric);
        EXPECT_EQ(OCC_add_instance(assembly, part, {to_displayed.origin, to_displayed.axes}), 0);
        EXPECT_EQ(OCC_add_instance(assembly, work, {{0, 0, 50}}), 0);
        CONTEXT_set_root_part(assembly);
        if (GetParam() >= neighbour) CONTEXT_set_work_part(work);
    }
    static bool is_associative() { return GetParam() != fixed_in_own_part && GetParam() != fixed_on_neighbour; }
    // A fixed point needs both fields changed: what the frame allows and what it asks for.
    void begin() {
        start();
        frame.use_component_part = GetParam() == components_own_part;
        if (!is_associative()) frame.types_allowed = frame.point_type = UI_POINT_NON_ASSOCIATIVE;
    }

    // Beyond its own part an object is picked as its occurrence in the assembly. The part is
    // placed there once, so the first occurrence is the one, and at() throws if there is none.
    tag_t seen(const std::string& name) const {
        return GetParam() < component ? own(name)
                                      : OCC_ask_occs_of_entity_in_part(own(name), CONTEXT_ask_root_part()).at(0);
    }
    // Places are given in the geometry's part, but the frame takes its pick point in the displayed
    // part.
    tag_t pick(const std::string& name, const Point3& at = {}) {
        frame.pick_point = to_displayed(at);
        return frame.picked_object = seen(name);
    }
    // Overwrites the pick point of the first pick, so for a crossing it has to come second: this
    // pick decides which crossing is taken.
    tag_t pick_second(const std::string& name, const Point3& at) {
        frame.pick_point = to_displayed(at);
        return frame.picked_object2 = seen(name);
    }
    // The expression is made in the frame's part, so a length has to be given in that part's unit.
    // Fields such as parm_reversed must be set before the call, as the creator runs in here.
    void on_curve(const std::string& name, UI_POINT_parm_mode_t mode, double value) {
        pick(name);
        frame.parm_mode = mode;
        frame.parm_exp = EXP_create(frame.part, "v" + std::to_string(count_members()), std::to_string(value))->tag();
        POINT_on_curve(&frame);
    }
    // Takes two steps: the selection decides whether something was found, and the second call gets
    // that answer through found.
    void infer(const std::string& name, const Point3& at, bool use_centre = false) {
        const tag_t object = pick(name, at);
        const int types[] = {RM_ask_entity_type(object), RM_ask_entity_subtype(object)};
        bool found = false, on_face = false;
        POINT_inferred_pt_selection(&frame, object, types, use_centre, &found, &on_face);
        POINT_inferred_pt(&frame, object, types, &found, false, 0, &status);
    }
    void centre(const std::string& name) {
        const int types[] = {RM_ask_entity_type(own(name)), RM_ask_entity_subtype(own(name))};
        POINT_center_pt_selection(&frame, seen(name), types, &status);
    }

    // For example, 1,2,3 in inches is turned to -2,1,3, scaled to -50.8,25.4,76.2 and moved to
    // 49.2,25.4,76.2.
    const Transform to_displayed =
        GetParam() < component ? Transform() : Transform{{100, 0, 0}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}, 25.4};
    // Built from to_displayed, so it has to be declared after it. A neighbour stands 50 higher, so
    // the same place has 50 less in z there.
    const Transform to_work = GetParam() < neighbour ? to_displayed : Transform{{0, 0, -50}}(to_displayed);
};

struct Row {
    const char* name;
    POINT_type_e type;
    Point3 expected;  // in the geometry's part
    // A plain function pointer, which the lambdas of the table convert to because they capture
    // nothing.
    void (*act)(PointCreators& it);
    bool on_body = false;  // which the test doesn't move
};
const double root_half = std::sqrt(0.5);
const Row rows[] = {
    {"end",
     POINT_ON_CURVE,
     {8, 0, 0},
     [](auto& it) {
         // The pick at x = 6 is past the middle of the line, which is at 4, so the end at 8 is
         // taken and not the start.
         POINT_end_pt_selection(&it.frame, it.pick("line", {6, 0, 0}), &it.status);
     }},
    {"start",
     POINT_ON_CURVE,
     {4, 0, 7},
     [](auto& it) {
         POINT_end_pt_selection(&it.frame, it.pick("arc", {4, 1, 7}), &it.status);
     }},
    {"middle",
     POINT_ON_CURVE,
     {4, 0, 0},
     [](auto& it) {
         // From x = 3 the middle at 4 is nearer than the start at 0.
         POINT_control_point(&it.frame, it.pick("line", {3, 0, 0}), true, &it.status);
     }},
    {"knot",
     POINT_ON_CURVE,
     {5, 1, 20},
     [](auto& it) {
         POINT_control_point(&it.frame, it.pick("spline", {5, 2, 20}), false, &it.status);
     }},
    {"control point of a circle",
     POINT_CENTER,
     {4, 0, 0},
     [](auto& it) {
         POINT_control_point(&it.frame, it.pick("circle", {6, 0, 0}), false, &it.status);
     }},
    {"centre of an arc", POINT_CENTER, {0, 0, 7}, [](auto& it) { it.centre("arc"); }},
    {"centre of a ball", POINT_CENTER, {0, 0, 0}, [](auto& it) { it.centre("Ball side"); }, true},
    {"quadrant",
     POINT_QUADRANT,
     {0, -3, -7},
     [](auto& it) {
         POINT_quad_point(&it.frame, it.pick("ellipse", {1, -3, -7}), &it.status);
     }},
    {"angle beyond an arc",
     POINT_AT_ANGLE,
     {-4 * root_half, 4 * root_half, 7},
     [](auto& it) {
         it.pick("arc");
         // The arc covers just the quarter from 0 to 90 degrees, so 135 lies on the rest of its
         // circle, at radius 4.
         it.frame.angle = 135;
         POINT_angle_data(&it.frame, &it.status);
     }},
    {"angle on an ellipse",
     POINT_AT_ANGLE,
     {2.4, 2.4, -7},
     [](auto& it) {
         it.pick("ellipse");
         // This is the true angle seen from the centre and not the ellipse's parameter. With half
         // axes 4 and 3, x = y gives x * x * (1/16 + 1/9) = 1, so x = 2.4; the parameter would
         // give about 2.83,2.12.
         it.frame.angle = 45;
         POINT_angle_data(&it.frame, &it.status);
     }},
    {"picked parameter",
     POINT_ON_CURVE,
     {2, 0, 0},
     [](auto& it) {
         it.pick("line");
         it.frame.parms[0] = 0.25;
         POINT_on_curve(&it.frame);
     }},
    {"percent of length",
     POINT_ON_CURVE,
     {4, 2, 0},
     [](auto& it) { it.on_curve("circle", UI_POINT_PERCENT_OF_LENGTH, 25); }},
    {"percent of parameter",
     POINT_ON_CURVE,
     {-4, 0, -7},
     [](auto& it) { it.on_curve("ellipse", UI_POINT_PERCENT_OF_PARM, 50); }},
    {"arc length",
     POINT_ON_CURVE,
     {3, 0, 0},
     [](auto& it) { it.on_curve("line", UI_POINT_ARC_LENGTH, 3 * it.to_work.scale); }},
    {"parameter from the end",
     POINT_ON_CURVE,
     {6, 0, 0},
     [](auto& it) {
         // A quarter counted from the end of the line is 8 - 0.25 * 8 = 6.
         it.frame.parm_reversed = true;
         it.on_curve("line", UI_POINT_PLAIN_PARM, 0.25);
     }},
    {"on a face",
     POINT_ON_SURFACE,
     {2, 1, 1},
     [](auto& it) {
         it.pick("Block top");
         it.frame.parms[0] = it.frame.parms[1] = 0.5;
         POINT_on_surface(&it.frame);
     },
     true},
    {"pole",
     POINT_SPLINE_POLE,
     {0, 0, 20},
     [](auto& it) {
         // For a pole the place goes into frame.point and not into the pick point, again in the
         // displayed part.
         it.frame.point = it.to_displayed(Point3{0, 0, 20});
         POINT_SplinePolePoint(&it.frame, it.seen("spline"), 0, &it.status);
     }},
    {"defining point",
     POINT_SPLINE_DEFINING_POINT,
     {2, 3, 20},
     [](auto& it) {
         it.frame.point = it.to_displayed(Point3{2, 3, 20});
         POINT_SplineDefiningPoint(&it.frame, it.seen("spline"), 1, &it.status);
     }},
    {"between",
     POINT_BETWEEN,
     {2, 2, 5},
     [](auto& it) {
         // A quarter of the way from 1,2,3 to 5,2,11 is 2,2,5.
         it.frame.parms[0] = 25;
         POINT_between_two_points(&it.frame, it.seen("A"), it.seen("B"));
     }},
    {"inferred end",
     POINT_ON_CURVE,
     {0, 4, 7},
     [](auto& it) {
         it.infer("arc", {1, 4, 7});
     }},
    {"inferred circle",
     POINT_CENTER,
     {4, 0, 0},
     [](auto& it) {
         it.infer("circle", {6, 0, 0});
     }},
    {"inferred centre",
     POINT_CENTER,
     {0, 0, 7},
     [](auto& it) {
         it.infer("arc", {1, 4, 7}, true);
     }},
    {"near crossing",
     POINT_TWO_CURVES,
     {2, 0, 0},
     [](auto& it) {
         it.pick("line");
         // The line cuts the circle at x = 2 and x = 6, and this pick is nearer to 2. The next row
         // picks nearer to 6.
         POINT_int_curve_curve(&it.frame, it.pick_second("circle", {2.5, 1, 0}), &it.status);
     }},
    {"far crossing",
     POINT_TWO_CURVES,
     {6, 0, 0},
     [](auto& it) {
         it.pick("line");
         POINT_int_curve_curve(&it.frame, it.pick_second("circle", {5, -1.5, 0}), &it.status);
     }},
    {"through a plane",
     POINT_SURFACE_CURVE,
     {1, 1, 4},
     [](auto& it) {
         it.pick("plane");
         POINT_int_surface_curve(&it.frame, it.pick_second("needle", {1, 1, 0}), &it.status);
     }},
    {"through a ball",
     POINT_SURFACE_CURVE,
     {1, 1, -std::sqrt(7.0)},
     [](auto& it) {
         it.pick("Ball side");
         // The needle stands at x = y = 1 and the ball has radius 3, so they meet at z = sqrt(9 -
         // 1 - 1) up and down. The pick below the centre chooses the lower one.
         POINT_int_surface_curve(&it.frame, it.pick_second("needle", {1, 1, -1}), &it.status);
     },
     true},
};

TEST_P(PointCreators, GiveThePlaceInTheWorkPartAndFollowItIfAssociative) {
    std::vector<std::pair<const Row*, tag_t>> made;
    for (const Row& row : rows) {
        SCOPED_TRACE(row.name);
        begin();
        ASSERT_NO_THROW(row.act(*this));
        ASSERT_TRUE(frame.pt_tag);
        EXPECT_THAT(result(), IsAt(to_work(row.expected)));
        EXPECT_THAT(frame.point, IsAt(to_work(row.expected)));
        EXPECT_EQ(PART_ask_part_of_object(frame.pt_tag), CONTEXT_ask_work_part());
        EXPECT_EQ(SO_is_so(frame.pt_tag), is_associative());
        // The type is compared just where the geometry is in the work part or in a component
        // directly below it.
        if (GetParam() == own_part || GetParam() == component) EXPECT_EQ(POINT_get_point_type(frame.pt_tag), row.type);
        made.emplace_back(&row, frame.pt_tag);
    }

    // The steps differ by axis, so a mix-up of axes in the turned component would show. They are
    // in the geometry's unit: 0.25 in the inch part is 6.35 in the work part.
    const Transform move{{0.25, 0.5, 0.125}};
    for (RM_entity* entity : RM_ask_entities_of_part(part))
        entity->SetShape(*Zelt::moved(entity->GetShape(), to_zelt(move)));
    ASSERT_EQ(UPDATE_do_update(), 0);
    // The fixed points are asked too, and have to be still where they were.
    for (const auto& [row, point] : made)
        if (!row->on_body)
            EXPECT_THAT(ES_ask_coordinates_of_point(point),
                        IsAt(to_work(is_associative() ? move(row->expected) : row->expected)))
                << row->name;
}

TEST_P(PointCreators, LeaveNothingOfThePointThatTheySupersede) {
    for (const Row& row : rows) {
        SCOPED_TRACE(row.name);
        begin();
        const std::size_t before = count_members();
        row.act(*this);
        POINT_delete_old_point(&frame);
        // Expressions that the frame's fields still hold are not part of the point and may stay.
        // Each !! turns a tag into 0 or 1, so a row that fills parm_exp alone may leave one object
        // more.
        const int in_fields = !!frame.parm_exp + !!frame.u_exp + !!frame.v_exp;
        EXPECT_EQ(count_members(), before + in_fields);
    }
}

TEST_P(PointCreators, AnExistingPointIsCopiedWhereACopyIsWanted) {
    begin();
    ASSERT_TRUE(POINT_existing_pt(&frame, seen("A"), RM_point, &status));
    EXPECT_THAT(frame.point, IsAt(to_work(Point3{1, 2, 3})));
    // When a fixed point is asked for, the picked point itself comes back; otherwise it is a new
    // one that follows A.
    EXPECT_EQ(frame.pt_tag == seen("A"), !is_associative());
    reshape("A", Zelt::point({7, 7, 7}));
    if (is_associative()) EXPECT_THAT(result(), IsAt(to_work(Point3{7, 7, 7})));
    // A line is no existing point, so the call gives false, and the user's A has to survive it.
    EXPECT_FALSE(POINT_existing_pt(&frame, seen("line"), RM_line, &status));
    EXPECT_TRUE(find("A"));
}

TEST_P(PointCreators, OffsetsRunAlongTheCurveInTheWorkPartsUnit) {
    begin();
    POINT_control_point(&frame, pick("line", {4, 0, 0}), true, &status);
    frame.offset_base = frame.pt_tag;
    frame.offset_guide = seen("line");
    // The -1 goes back along the line by 3 of its own units, from the middle at 4 to 1. The
    // distance is given in the work part's unit, so in the assembly it is 3 * 25.4 = 76.2.
    POINT_curve_length_data(&frame, -1, 3 * to_work.scale, 0, &status);
    EXPECT_THAT(result(), IsAt(to_work(Point3{1, 0, 0})));
    EXPECT_THAT(frame.point + frame.offset, IsAt(result()));
    // With a guide in a neighbour the offset point is fixed, even where an associative one was
    // allowed.
    EXPECT_EQ(SO_is_so(frame.pt_tag), is_associative() && GetParam() != neighbour);
}

INSTANTIATE_TEST_SUITE_P(In, PointCreators,
                         testing::Values(own_part, fixed_in_own_part, component, components_own_part, neighbour,
                                         fixed_on_neighbour),
                         [](const auto& info) { return setting_names[info.param]; });

}  // namespace
