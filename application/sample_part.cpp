/*
 * Builds the sample parts out of features and expressions, and gives a session a root part when it
 * has none. The finder loads a sample from its file and calls the given creator only if the load
 * reports an error. A creator starts from an empty part, adds features with parents before
 * children, and ends with an update that works them out. Formulas are plain text that name
 * expressions added earlier, so the order of the calls matters. The session step at the end ties
 * this to the start and stop of the session.
 */
#include "application/sample_part.h"

#include <algorithm>
#include <numbers>

#include "application/start.h"
#include "corebase/raise_if.h"
#include "featureops/modl.h"
#include "modelstore/part_creation.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "qdutilsint/part_files/bui_part_open.h"

using namespace QDS;
using namespace QDS::Part::Unit;

namespace {
// One expression to make for a feature. The role is what the feature knows it by, and the name is
// what formulas refer to. They differ where a name is taken: Hole(4) has the role "depth" under
// the name "hole_depth", since "depth" belongs to the sketch.
struct Parameter {
    const char *role, *name, *formula, *description;
};
}  // namespace

// Loading and creating both get their file here, so the name given to find_sample must be the one
// that its creator uses. Otherwise a sample would be made in one file and looked for in another.
static std::string place_sample(const char* name) {
    std::string file;
    ERROR_raise_if(PART_place_new(name, &file));
    return file;
}

tag_t create_empty_sample(const char* name, PART_units_t units) {
    return PART_create(name, place_sample(name).c_str(), units);
}

tag_t find_sample(const char* name, tag_t (*create)()) {
    tag_t part = NULL_TAG;
    KQ_PART_load_status_s status;
    // The status is filled by the load and handed on below. A successful load passes through the
    // next line too, since its code also differs from PART_not_found.
    const int error = PART_load(place_sample(name), &part, &status);
    if (error != PART_not_found) bui_Part_OpenError(name, 0, &status);  // or a sample would pass for the user's work
    if (!error) return part;
    part = create();
    TAG_ask<PART_part>(part)->SetSaved(true);  // nobody's work is in it yet
    return part;
}

// Makes the feature first and then hangs its expressions on it in the order listed. Within one
// list a formula may therefore use the names before it, as "width / 2" does for the depth of the
// sketch.
static MODL_feature* add_feature(tag_t part, const char* type, const char* name,
                                 const std::vector<MODL_feature*>& parents,
                                 const std::vector<Parameter>& parameters = {}) {
    MODL_feature* feature = MODL_create_feature(part, type, name, parents);
    // One length unit, taken from the part's system, serves the whole list, so the formulas need
    // no units: "80" is metric in the bracket and "0.75" is in inches in the spacer. The cast
    // relies on both enumerations having the same values.
    const TypeRef unit =
        GetDefaultType(static_cast<Part::Unit::System>(PART_ask_units(part)), MeasureRef(MEASURE_LENGTH));
    for (const auto& [role, variable, formula, description] : parameters) {
        EXP_generic* expression = EXP_create(part, variable, formula, EXP_generic::Number, unit);
        expression->SetDescription(description);
        feature->AddParameter(role, expression);
    }
    return feature;
}

// Edges are found by name, made of the two sides that meet there. The last corner closes the loop
// and has the lower number first, side 1 / side 4. The names contain "Extrude(3)", so renaming or
// renumbering the plate means changing them here as well.
static void blend_corners(tag_t part, MODL_feature* blend) {
    const std::string corners[] = {"Extrude(3) side 1 / side 2", "Extrude(3) side 2 / side 3",
                                   "Extrude(3) side 3 / side 4", "Extrude(3) side 1 / side 4"};
    for (const RM_entity* entity : RM_ask_entities_of_part(part))
        if (std::ranges::count(corners, entity->GetUserObjectName())) blend->AddEdge(entity);
}

// With the values given, the plate is 80 wide, 80 / 2 = 40 deep and 12 high. The rest is derived
// from these three, so changing the width moves the holes too.
tag_t create_sample_part() {
    const tag_t part = create_empty_sample("bracket", PART_metric);
    auto* plane = add_feature(part, "Datum Plane", "Datum Plane(1)", {});
    auto* sketch = add_feature(
        part, "Sketch", "Sketch(2)", {plane},
        {{"width", "width", "80", "Width of the plate"}, {"depth", "depth", "width / 2", "Depth of the plate"}});
    auto* plate =
        add_feature(part, "Extrude", "Extrude(3)", {sketch}, {{"height", "height", "12", "Height of the plate"}});
    UPDATE_do_update();  // so that the plate has edges to blend
    // The depth is the height itself, so the hole goes through however thick the plate becomes.
    // Its centre is at 80 / 4 = 20 and 40 / 2 = 20.
    auto* hole = add_feature(part, "Hole", "Hole(4)", {plate},
                             {{"diameter", "hole_diameter", "8", "Diameter of the hole"},
                              {"depth", "hole_depth", "height", "Through the plate"},
                              {"x", "hole_distance", "width / 4", "From the left edge"},
                              {"y", "hole_y", "depth / 2", "From the front edge"}});
    // A wider hole that stops inside the plate: diameter 40 / 2 = 20, depth 12 / 3 = 4 of 12. Its
    // centre is at x = 80 - 20 = 60, so it spans 50 to 70 and stays clear of the first hole, which
    // spans 16 to 24.
    auto* pocket = add_feature(part, "Hole", "Hole(5)", {plate},
                               {{"diameter", "pocket_diameter", "depth / 2", "Diameter of the pocket"},
                                {"depth", "pocket_depth", "height / 3", "Depth of the pocket"},
                                {"x", "pocket_x", "width - width / 4", "From the left edge"},
                                {"y", "pocket_y", "depth / 2", "From the front edge"}});
    // The radius is 12 / 2 = 6. The feature has no edges until blend_corners adds them, which has
    // to come before the last update.
    auto* blend = add_feature(part, "Edge Blend", "Edge Blend(6)", {plate},
                              {{"radius", "blend_radius", "height / 2", "Radius of the corners"}});
    blend_corners(part, blend);
    add_feature(part, "Datum Axis", "Datum Axis(7)", {hole});
    add_feature(part, "Point", "Point(8)", {pocket});
    UPDATE_do_update();
    return part;
}

// Cylinder, cone and sphere stand in a row along x, at 0, 40 and 80. The block lies behind them,
// from y = 30 on.
static void add_solids(tag_t part) {
    add_feature(part, "Cylinder", "Cylinder(1)", {},
                {{"diameter", "cylinder_diameter", "20", "Diameter of the cylinder"},
                 {"height", "cylinder_height", "30", "Height of the cylinder"}});
    add_feature(part, "Cone", "Cone(2)", {},
                {{"diameter", "cone_diameter", "30", "At the base"},
                 {"top_diameter", "cone_top_diameter", "10", "At the top"},
                 {"height", "cone_height", "cylinder_height", "Height of the cone"},
                 {"x", "cone_x", "40", "From the cylinder"}});
    // The place follows the cone: 2 * 40 = 80. Raising the centre by the radius, 24 / 2 = 12, puts
    // the lowest point at height 0.
    add_feature(part, "Sphere", "Sphere(3)", {},
                {{"diameter", "sphere_diameter", "24", "Diameter of the sphere"},
                 {"x", "sphere_x", "2 * cone_x", "From the cylinder"},
                 {"z", "sphere_z", "sphere_diameter / 2", "It lies on the ground"}});
    auto* sketch = add_feature(part, "Sketch", "Sketch(4)", {},
                               {{"width", "block_size", "30", "Width of the block"},
                                {"depth", "block_depth", "block_size", "Depth of the block"},
                                {"y", "block_y", "30", "From the cylinder"}});
    auto* block =
        add_feature(part, "Extrude", "Extrude(5)", {sketch}, {{"height", "block_height", "15", "Height of the block"}});
    // The block is the parent because the ball is placed from its edges: 30 / 2 = 15 both ways,
    // the middle of the block.
    auto* ball = add_feature(part, "Sphere", "Sphere(6)", {block},
                             {{"diameter", "dent_diameter", "16", "Diameter of the dent"},
                              {"x", "dent_x", "block_size / 2", "From the left edge"},
                              {"y", "dent_y", "block_depth / 2", "From the front edge"}});
    // The order of the parents counts: the block is what remains, and the ball is what is taken
    // away.
    add_feature(part, "Subtract", "Subtract(7)", {block, ball});
}

static void add_free_form(tag_t part) {
    // Heights over a grid of four by four points, with x growing by 12 for each row and y by 10
    // for each column. The last entry gives the point (86, 60, 6).
    constexpr double heights[4][4] = {{0, 3, 3, 0}, {2, 8, 7, 1}, {1, 4, 6, 4}, {0, 1, 2, 6}};
    std::vector<std::vector<Zelt::Vec3>> points(4);
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            points[row].push_back({50.0 + 12 * row, 30.0 + 10 * column, heights[row][column]});
    // This body is stored without a feature, and its name carries on the numbering after
    // Subtract(7).
    MODL_create_body(part, "Body(8)", *Zelt::spline_face(points));
}

static void add_curves(tag_t part) {
    using namespace Zelt;
    constexpr double half_turn = std::numbers::pi;
    // The curves lie at y = -25 and below, clear of the solids. Angles are in radians: the bend
    // turns a quarter from (30, -35) to (20, -25), where the rail ends, and the mark is its
    // centre.
    const std::pair<const char*, Result<Shape>> curves[] = {
        {"rail", line({-10, -25, 0}, {20, -25, 0})},
        {"bend", arc({{20, -35, 0}}, 10, 0, half_turn / 2)},
        {"ring", arc({{50, -35, 0}}, 10)},
        {"oval", ellipse({{85, -35, 0}}, 15, 8)},
        {"bowl", parabola({{-10, -60, 0}}, 2, -10, 10)},
        {"waist", hyperbola({{10, -60, 0}}, 5, 4, -10, 10)},
        {"wave", spline({{40, -60, 0}, {55, -52, 4}, {70, -68, 8}, {85, -55, 4}, {100, -60, 0}})},
        {"mark", point({20, -35, 0})},
        {"spindle", datum_axis({}, {0, 0, 1})},
        {"ground", datum_plane({}, {0, 0, 1})},
    };
    for (const auto& [name, shape] : curves) RM_create_entity(part, *shape)->SetName(name);
}

tag_t create_shapes_part() {
    const tag_t part = create_empty_sample("shapes", PART_metric);
    add_solids(part);
    add_free_form(part);
    add_curves(part);
    // One update is enough here, since no step above needs edges that an earlier feature has yet
    // to produce.
    UPDATE_do_update();
    return part;
}

// The bore is 0.75 / 3 = 0.25 wide and as deep as the spacer is high. Its offsets are 0 because a
// cylinder is measured from its axis, not from an edge as the plate is.
tag_t create_inch_part() {
    const tag_t part = create_empty_sample("spacer", PART_english);
    auto* blank = add_feature(part, "Cylinder", "Cylinder(1)", {},
                              {{"diameter", "diameter", "0.75", "Diameter of the spacer"},
                               {"height", "height", "0.5", "Height of the spacer"}});
    add_feature(part, "Hole", "Hole(2)", {blank},
                {{"diameter", "bore", "diameter / 3", "Diameter of the bore"},
                 {"depth", "bore_depth", "height", "Through the spacer"},
                 {"x", "bore_x", "0", "From the axis"},
                 {"y", "bore_y", "0", "From the axis"}});
    UPDATE_do_update();
    return part;
}

static void open_sample() {
    if (!CONTEXT_ask_root_part()) CONTEXT_set_root_part(find_sample("bracket", create_sample_part));
}

// This phase comes after the one that opens what the command line names, so such a part is kept.
// At the end the root part of that moment is closed, whether or not it is the sample.
static const SessionStep step{{.name = "sample part", .phase = Phase::sample, .start = open_sample, .stop = [] {
                                   PART_close(CONTEXT_ask_root_part());
                               }}};
