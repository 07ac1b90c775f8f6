// What the dialogs of datum planes, sketches and extrusions say of where these go, held against where they then lie.
#include "featureops/history.h"
#include "modelaid/px.h"
#include "occtree/occ.h"
#include "qdutilsint/blocks/block.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "tests/support/model.h"
#include "tests/support/script.h"

using namespace QDS;
using testing::HasSubstr;

namespace {

// The block's place is given in its part and the component's place in the assembly, so a point of
// the block passes through both before it can be compared with a dialog.
struct Board {  // a block in a component of a metric assembly
    Math::Transform block, component;
    PART_units_t units;
};
// The rows of each matrix are the directions of X, Y and Z. In turned, the part's Y becomes -X, so
// a face looking along the part's -Y looks along X in the assembly.
const Board upright{{{5, 20, 0}}, {}, PART_metric},
    leaning{{{}, {{1, 0, 0}, {0, 0.8, 0.6}, {0, -0.6, 0.8}}}, {}, PART_metric},
    turned{{}, {{100, 0, 0}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}}, PART_english};

// Points and directions are those of the assembly. A point is the assembly's origin dropped onto
// the plane, not a corner of the block: the top of upright is said to be at 0,0,10 although its
// block begins at 5,20,0.
struct Ground {  // a plane 5 before a face
    const char* name;
    const Board& board;
    const char* face;
    std::string face_at, at, along_width, along_depth, along_height;  // as the dialogs say it
    Math::Point3 from;                                                // the same in numbers
    Math::Vector3 width, depth;
};
// For Lid the normal is 0,-0.6,0.8, so the distances 10 and 15 give 0,-6,8 and 0,-9,12. For
// TurnedInches the 5 is in inches, hence 100 + 5 * 25.4 = 227.
const Ground grounds[] = {
    {"Top", upright, "top", "0,0,10", "0,0,15", "X", "Y", "Z", {0, 0, 15}, {1, 0, 0}, {0, 1, 0}},
    {"Front", upright, "side 1", "0,20,0", "0,15,0", "X", "Z", "-Y", {0, 15}, {1, 0, 0}, {0, 0, 1}},
    {"Back", upright, "side 3", "0,60,0", "0,65,0", "X", "-Z", "Y", {0, 65}, {1, 0, 0}, {0, 0, -1}},
    {"Lid", leaning, "top", "0,-6,8", "0,-9,12", "X", "0,0.8,0.6", "0,-0.6,0.8", {0, -9, 12}, {1, 0, 0}, {0, 0.8, 0.6}},
    {"TurnedInches", turned, "side 1", "100,0,0", "227,0,0", "Y", "Z", "X", {227}, {0, 1, 0}, {0, 0, 1}}};
// GoogleTest finds this by its name and prints it for a failing case in place of the bytes of the
// struct.
void PrintTo(const Ground& ground, std::ostream* out) { *out << ground.name; }

class Sketched : public Model, public testing::WithParamInterface<Ground> {
protected:
    Sketched() {
        DLOG_register_ui_component();
        BLK_register_components();
    }
};
// The names become parts of test names, so they must be unique and made of letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(On, Sketched, testing::ValuesIn(grounds), [](const auto& one) { return one.param.name; });

}  // namespace

TEST_P(Sketched, LiesWhereTheDialogSaid) {
    const Ground& ground = GetParam();
    const auto& [block, component, units] = ground.board;
    part = PART_create("board", "", units);
    make("Block", {}, {{"width", 80}, {"depth", 40}, {"height", 10}})->SetOrigin(block);
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t assembly = PART_create("assembly", "", PART_metric);
    tag_t instance = NULL_TAG;
    ASSERT_EQ(OCC_add_instance(assembly, part, component, "", &instance), 0);
    // The assembly is the root while the board inside it is worked on, so features are made in the
    // part but described in the assembly.
    CONTEXT_set_root_part(assembly);
    CONTEXT_set_work_occ(OCC_find_child_part_occ_for_instance(OCC_ask_root_of_occ_part(assembly), instance));

    // The line is captured by copy, because the step runs long after a temporary such as distance
    // + "\n" is gone.
    const auto says = [](const std::string& line) { return [=] { EXPECT_THAT(UI_show().back(), HasSubstr(line)); }; };
    const std::string face = std::string("pick BOARD: Block ") + ground.face,
                      distance = "Distance along " + ground.along_height,
                      line = "From " + ground.at + ", Width along " + ground.along_width + " and Depth along " +
                             ground.along_depth + "\n",
                      numbers = "X and Y from " + ground.at + ", along " + ground.along_width + " and " +
                                ground.along_depth + "\n",
                      height = "Height along " + ground.along_height + "\n";
    // The dialogs are listed in the order in which the steps below open them. The line break after
    // a direction matters: it proves that a new plane's distance names no starting point, while an
    // edited one goes on with "from".
    UI_script user{{"Datum Plane", {face.c_str(), says(distance + "\n"), "set Distance 5", "press OK"}},
                   {"Edit Parameters", {says(distance + " from " + ground.face_at + "\n"), "press Cancel"}},
                   {"Sketch", {"pick Datum Plane(2)", says(line), "set Width 4", "set Depth 2", "press OK"}},
                   {"Extrude", {"pick Sketch(3)", says(height), "set Height 6", "press OK"}},
                   {"Edit Parameters", {says(line), says(numbers), "set sketch3_x 3", "set sketch3_y 1", "press OK"}},
                   {"Edit Parameters", {says(height), "press Cancel"}}};
    for (const char* step :
         {"menu Datum Plane", "pick Datum Plane(2)", "menu Edit Parameters", "unpick", "menu Sketch", "menu Extrude"})
        UI_do(step);
    // The index counts from zero in order of creation: block, datum plane, sketch. Another feature
    // made earlier would make this cast wrong.
    auto* sketch = static_cast<MODL_feature*>(FREC_ask_features_of_part(part)[2]);
    // These two give the edited sketch the fields sketch3_x and sketch3_y that the script sets.
    // They take the unit of the width, so 3 means inches in an inch part.
    for (const char* role : {"x", "y"})  // as when it has lost a dimension
        MODL_add_parameter(sketch, "sketch3_", role, "0", sketch->GetExpression("width")->GetUnit());
    for (const char* step :
         {"pick Sketch(3)", "menu Edit Parameters", "unpick", "pick Extrude(4)", "menu Edit Parameters"})
        UI_do(step);

    const double unit = units == PART_metric ? 1 : 25.4;
    // Offsets are scaled to millimeters, but ground.from already is in them. The top of the
    // extrusion in TurnedInches is expected at 227 + 6 * 25.4 = 379.4 along X.
    const auto is_at = [&](const char* name, double width, double depth, double height) {
        const Math::Vector3 up = VEC3_cross(ground.width, ground.depth);
        const Math::Point3 there = ground.from + unit * (width * ground.width + depth * ground.depth + height * up);
        EXPECT_NEAR(VEC3_mag(PX_ask_point_on(find(name)->tag()) - there), 0, 1e-6) << name;
    };
    // The rectangle is 4 by 2 with its corner at 3,1, so the middle of side 1 is at 5,1 and that
    // of side 4 at 3,2.
    is_at("Sketch(3) side 1", 3 + 2, 1, 0);
    is_at("Sketch(3) side 4", 3, 1 + 1, 0);
    is_at("Extrude(4) top", 3 + 2, 1 + 1, 6);
}
