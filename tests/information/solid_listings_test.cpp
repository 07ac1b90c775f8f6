// What is listed of bodies, faces and edges: numbers held against formulas, and the order of the lines.
#include "qdutilsint/information/solid_listings.h"

#include <numbers>

#include "application/sample_part.h"
#include "modelaid/looks.h"
#include "modelaid/solid_facts.h"
#include "modelstore/object_facts.h"
#include "numerix/wcs.h"
#include "occtree/occ.h"
#include "shapeops/link_facts.h"
#include "sheetwork/drafting_facts.h"
#include "tests/support/bracket.h"
#include "tests/support/model.h"
#include "toolshelf/listwin.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_prim.h"

using namespace QDS;
using testing::Contains;
using testing::ElementsAre;
using testing::EndsWith;
using testing::Not;
using testing::StartsWith;

namespace {

// Each call empties the list window, lists one object as a body, face or edge, and returns just
// those lines; labels() and value_of() split them at column 32. The tests for the sample part use
// find(), those in Listed build their own shapes, and those in ListedInAssembly look at
// occurrences. Many cases are reached by overwriting the facts stored for an object, not by
// modelling them. The facts stay set within a test, so the order of its steps matters, and so does
// the state of wcs and of the root part.
std::vector<std::string> list(tag_t object, int kind) {
    LISTWIN_clear();
    MODL_ui_info_obj_solids(object, kind);
    return LISTWIN_ask_lines();
}
std::vector<std::string> labels(const std::vector<std::string>& lines) {
    std::vector<std::string> labels;
    for (const std::string& line : lines) {
        const std::string label = line.substr(0, 32);
        // A line that carries on the one above has only blanks here and gives an empty label,
        // since npos + 1 is 0. A short line without a value column, such as the translucency,
        // stays whole.
        labels.push_back(label.substr(0, label.find_last_not_of(' ') + 1));
    }
    return labels;
}
std::string value_of(const std::vector<std::string>& lines, const std::string& label) {
    for (const std::string& line : lines)
        if (line.starts_with(label + " ") && line.size() > 33) return line.substr(33);
    return "none";
}

class Listed : public Model {
protected:
    Listed() { CONTEXT_set_root_part(part); }
    // Makes a bare entity without a feature, which is enough for curves. The shape has to be
    // valid, as the result is taken unchecked.
    tag_t add(const Zelt::Result<Zelt::Shape>& shape) const { return RM_create_entity(part, *shape)->tag(); }
    tag_t add_face(const Zelt::Result<Zelt::Body>& body, int kind) const {
        MODL_feature* feature = MODL_create_body(part, "Body", body->shape);
        EXPECT_EQ(UPDATE_do_update(), 0);
        // Returns the first face of that form, so for a block or a cylinder's caps it is left open
        // which of the planes it is.
        for (const tag_t face : ES_solid_ask_faces(feature->GetBody()->tag()))
            if (Zelt::form(TAG_ask<RM_entity>(face)->GetShape())->kind == kind) return face;
        // A fatal failure cannot be used in a function that returns a value. The test therefore
        // goes on with the null tag.
        ADD_FAILURE() << "The body has no such face.";
        return NULL_TAG;
    }
};

}  // namespace

// ---- The sample part ----
TEST_F(Bracket, AHolesWallIsListedWithItsAxisAndRadius) {
    const std::vector<std::string> lines = list(find("Hole(4) wall"), MODL_info_face);
    // The whole order is pinned here, with empty labels for continued and blank lines. The wall of
    // a hole looks towards its axis, which is why "Normal Reversed" is among them.
    EXPECT_THAT(labels(lines), ElementsAre("Surface Type", "", "Point", "", "", "", "Axis - Absolute", "", "Axis - WCS",
                                           "", "Radius", "", "Normal - Absolute", "", "Normal - WCS", "",
                                           "Normal Reversed", "Face Attributes:", "Grid Count - U", "Grid Count - V",
                                           "Translucency       0%", "Partially Shaded", "Face Analysis"));
    EXPECT_EQ(value_of(lines, "Surface Type"), "Cylindrical");
    EXPECT_EQ(value_of(lines, "Radius"), "4.00000 mm");
    // Counted while the wall is the only face listed, before the calls for the top below.
    const auto cone_heads = std::ranges::count(DSS_ask_picture(), DSS_primitive_s::arrow, &DSS_primitive_s::kind);
    EXPECT_EQ(cone_heads, 2);  // along the axis and the normal
    EXPECT_EQ(value_of(list(top, MODL_info_face), "Surface Type"), "Trimmed Planar");
    EXPECT_EQ(value_of(list(top, MODL_info_face), "Normal - Absolute"), "I = 0.00000, J = 0.00000, K = 1.00000");
}

TEST_F(Bracket, ARimIsListedAsAnArc) {
    const std::vector<std::string> lines = list(find("Extrude(3) top / Hole(4) wall"), MODL_info_edge);
    EXPECT_EQ(value_of(lines, "Edge Geometry"), "Circle/Arc");
    EXPECT_EQ(value_of(lines, "Radius"), "4.00000 mm");
    // A full circle of radius 4: 2 * pi * 4 = 25.13274.
    EXPECT_EQ(value_of(lines, "Arc Length"), "25.13274 mm");
    EXPECT_EQ(value_of(lines, "Delta Angle"), "360.00000 degrees");
    // A closed rim has no ends to list, and an arc has its own label for the length.
    EXPECT_THAT(labels(lines), Not(Contains(testing::AnyOf("Length", "Vertex 1"))));
}

TEST_F(Bracket, ABodyIsListedWithWhatIsKnownOfIt) {
    const tag_t body = find("Extrude(3) body");
    // Without a material the density is the first line; further down the material stands before
    // it.
    EXPECT_EQ(labels(list(body, MODL_info_body)).at(0), "Density");
    // A face serves as the material, since the listing shows just the name of the object set here.
    IP_facts(body).material = top;
    // The same part twice: the chain is listed entry by entry, without merging equal ones.
    PX_facts(body).promoted_from = {part, part};
    LOOK_set(body, LOOK_translucency, 40);
    DSS_HILT_highlight_object(body);
    const std::vector<std::string> lines = list(body, MODL_info_body);
    EXPECT_EQ(value_of(lines, "Material"), "Extrude(3) top");
    EXPECT_EQ(value_of(lines, "Density"), "0.0000078500 kg/mm^3");
    EXPECT_THAT(std::vector(lines.begin() + 2, lines.begin() + 6),
                ElementsAre("Promoted from Parts in Top/Down Order", EndsWith("bracket.prt"), EndsWith("bracket.prt"),
                            "Face Attributes:"));
    EXPECT_THAT(lines, Contains("Translucency       40%"));
    // The body was highlighted before it was listed, and the listing has to take that away.
    EXPECT_FALSE(DSS_HILT_is_highlighted(body));
    // For a body, kind 1 brings no lines at all.
    EXPECT_THAT(list(body, 1), ElementsAre());
}

// ---- Faces of all types ----
TEST_F(Listed, FacesTellTheNumbersOfTheirForm) {
    // The radius goes from 10 to 5 over a height of 5, so the half angle is atan((5 - 10) / 5) =
    // -45 degrees.
    const tag_t cone = add_face(Zelt::cone(1, {}, 10, 5, 5), Zelt::a_cone);
    const tag_t torus = add_face(Zelt::torus(2, {}, 20, 3), Zelt::a_torus);
    const tag_t ball = add_face(Zelt::sphere(3, {1, 2, 3}, 7), Zelt::a_sphere);
    EXPECT_EQ(value_of(list(cone, MODL_info_face), "Surface Type (Non-Parametric)"), "Conical");
    EXPECT_EQ(value_of(list(cone, MODL_info_face), "Half Angle"), "-45.00000 degrees");  // it closes along its axis
    EXPECT_EQ(value_of(list(torus, MODL_info_face), "Major Radius"), "20.00000 mm");
    EXPECT_EQ(value_of(list(torus, MODL_info_face), "Minor Radius"), "3.00000 mm");
    // Moved under the ball, so that its centre at X = 1 has XC = 0 and the two columns can be told
    // apart.
    wcs.origin = {1, 2, 0};
    const std::vector<std::string> lines = list(ball, MODL_info_face);
    EXPECT_EQ(value_of(lines, "Center"), "XC = 0.00000 mm      X = 1.00000 mm");
    EXPECT_EQ(value_of(lines, "Radius"), "7.00000 mm");
    // Two rows of two poles with unequal heights: the face is not flat, and there are two poles in
    // V.
    const auto saddle = Zelt::spline_face({{{0, 0, 1}, {9, 0, 0}}, {{0, 9, 0}, {9, 9, 1}}});
    const tag_t free_form = add_face(Zelt::adopt(4, *saddle), Zelt::a_spline_face);
    EXPECT_EQ(value_of(list(free_form, MODL_info_face), "Surface Type (Non-Parametric)"), "B-SURFACE");
    EXPECT_EQ(value_of(list(free_form, MODL_info_face), "Number of Poles - V"), "2");
}

TEST_F(Listed, OnlyAFaceThatLooksInwardsIsReversed) {
    // Reaches from -20 to 20 in each direction. The tools below stick out at the top, so that
    // cutting them leaves an open hollow with a face of the tool's form.
    const auto block = Zelt::block(1, {{-20, -20, -20}}, {40, 40, 40});
    const struct {
        Zelt::Result<Zelt::Body> tool;
        int kind;
    } cases[] = {{Zelt::cylinder(2, {{0, 0, 5}}, 5, 30), Zelt::a_cylinder},
                 {Zelt::cylinder(2, {{0, 0, 35}}, 5, -30), Zelt::a_cylinder},
                 {Zelt::cone(2, {{0, 0, 5}}, 5, 9, 30), Zelt::a_cone},
                 {Zelt::sphere(2, {0, 0, 20}, 9), Zelt::a_sphere},
                 {Zelt::torus(2, {{0, 0, 20}}, 9, 3), Zelt::a_torus}};
    for (const auto& [tool, kind] : cases) {
        SCOPED_TRACE(kind);
        const auto is_reversed = [&](const Zelt::Result<Zelt::Body>& body) {
            // The count becomes a bool, true as soon as the line is there.
            return std::ranges::count(list(add_face(body, kind), MODL_info_face), "Normal Reversed");
        };
        // On its own, the tool looks outwards. Cut out of the block, the same surface becomes the
        // wall of a hollow and looks inwards.
        EXPECT_FALSE(is_reversed(tool));
        EXPECT_TRUE(is_reversed(Zelt::combine(Zelt::cut, *block, {*tool})));
    }
    // From one plane to its body and on to all the faces of it, so that planes facing either way
    // along each axis are covered.
    for (const tag_t face : ES_solid_ask_faces(ES_solid_ask_body(add_face(block, Zelt::a_plane))))
        EXPECT_THAT(list(face, MODL_info_face), Not(Contains("Normal Reversed")));
}

TEST_F(Listed, ATypeTellsWhetherTheFaceIsTrimmedOrOffset) {
    constexpr auto was_offset = PX_facts_s::was_offset;
    // A rectangular plane counts as whole, while a plane bounded by a circle counts as trimmed.
    const tag_t whole = add_face(Zelt::block(1, {}, {9, 9, 9}), Zelt::a_plane);
    const tag_t disc = add_face(Zelt::cylinder(2, {}, 5, 9), Zelt::a_plane);
    const tag_t wall = add_face(Zelt::cylinder(3, {}, 5, 9), Zelt::a_cylinder);
    // For a plane, trimmed wins over offset, but for a mesh it is the other way round. A
    // cylinder's wall is not called trimmed here. A faceted face has no name of its own, yet when
    // it was offset it is named after its form.
    const struct {
        tag_t face;
        int type, offset_class;
        const char* text;
    } cases[] = {{whole, 0, 0, "Planar"},
                 {disc, 0, 0, "Trimmed Planar"},
                 {whole, 0, was_offset, "Offset Planar"},
                 {disc, 0, was_offset, "Trimmed Planar"},
                 {wall, 0, 0, "Cylindrical"},
                 {wall, 0, was_offset, "Offset Cylindrical"},
                 {disc, PX_blend, 0, "Trimmed Blending"},
                 {whole, Zelt::an_offset, 0, "Offset"},
                 {disc, Zelt::an_offset, 0, "Trimmed Offset"},
                 {disc, PX_mesh, 0, "Trimmed Mesh"},
                 {disc, PX_mesh, was_offset, "Offset Mesh"},
                 {disc, PX_faceted, 0, "Unknown Surface Type"},
                 {disc, PX_faceted, was_offset, "Offset Planar"}};
    for (const auto& [face, type, offset_class, text] : cases) {
        // The faces are used again from case to case, so both facts are set each time, also to
        // zero. Otherwise the last case would show through.
        PX_facts(face).type = type;
        PX_facts(face).offset_class = static_cast<decltype(PX_facts_s::offset_class)>(offset_class);
        EXPECT_EQ(value_of(list(face, MODL_info_face), "Surface Type (Non-Parametric)"), text);
    }
}

TEST_F(Listed, AnOffsetIsListedBehindTheNormal) {
    const tag_t wall = add_face(Zelt::cylinder(1, {}, 5, 9), Zelt::a_cylinder);
    EXPECT_EQ(value_of(list(wall, MODL_info_face), "Offset Distance"), "none");
    PX_facts(wall).offset_class = PX_facts_s::was_offset;
    // An offset face whose distance is not known still gets the line, but no number.
    EXPECT_EQ(value_of(list(wall, MODL_info_face), "Offset Distance"), "Not Applicable");
    PX_facts(wall).offset = 0.5;
    // Set by hand so that the line appears which the offset has to follow.
    RM_facts(wall).reversed = true;
    const std::vector<std::string> lines = list(wall, MODL_info_face), names = labels(lines);
    EXPECT_EQ(value_of(lines, "Offset Distance"), "0.50000 mm");
    const auto reversed = std::ranges::find(names, "Normal Reversed");
    // Has to stop the test if the line is missing, because the iterator is read just below.
    ASSERT_NE(reversed, names.end());
    EXPECT_EQ(reversed[1], "Offset Distance");
    PX_facts(wall).type = Zelt::an_offset;
    PX_facts(wall).offset_class = PX_facts_s::within_tolerance;
    // For an offset within tolerance, the tolerance comes straight after the type.
    EXPECT_EQ(labels(list(wall, MODL_info_face)).at(1), "Distance Tolerance");
}

// ---- Edges ----
TEST_F(Listed, ALineHasTheSameAngleBothWays) {
    // The angle is kept below 180 degrees: from (0, 5) to (5, 0) it would be -45 and is listed as
    // 135, and -90 becomes 90. The last line runs along Z, has no direction in the work plane and
    // gets 90 as well.
    const struct {
        Zelt::Vec3 from, to;
        const char* angle;
    } cases[] = {{{0, 0, 0}, {8, 0, 0}, "0.00000 degrees"},   {{8, 0, 0}, {0, 0, 0}, "0.00000 degrees"},
                 {{0, 0, 0}, {5, 5, 0}, "45.00000 degrees"},  {{5, 5, 0}, {0, 0, 0}, "45.00000 degrees"},
                 {{0, 5, 0}, {5, 0, 0}, "135.00000 degrees"}, {{5, 0, 0}, {0, 5, 0}, "135.00000 degrees"},
                 {{3, 0, 0}, {3, -8, 0}, "90.00000 degrees"}, {{3, 0, 0}, {3, 0, 4}, "90.00000 degrees"}};
    for (const auto& [from, to, angle] : cases)
        EXPECT_EQ(value_of(list(add(Zelt::line(from, to)), MODL_info_edge), "Angle"), angle);
    // Sides of 3 and 4 make a length of 5.
    const std::vector<std::string> lines = list(add(Zelt::line({}, {3, 4, 0})), MODL_info_edge);
    EXPECT_THAT(labels(lines), ElementsAre("Edge Geometry", "", "Angle", "Length", "", "Vertex 1", "", "", "",
                                           "Vertex 2", "", "", ""));
    EXPECT_EQ(value_of(lines, "Length"), "5.00000 mm");
}

TEST_F(Listed, AnArcHasAnglesWhereItLiesInTheWorkPlane) {
    constexpr double right = std::numbers::pi / 2;
    // Both are quarter circles from (10, 0, 0); the first ends on Y, the second stands on the
    // plane and ends on Z.
    const tag_t flat = add(Zelt::arc({}, 10, 0, right)),
                upright = add(Zelt::arc({{}, {1, 0, 0}, {0, 0, 1}, {0, -1, 0}}, 10, 0, right));
    // With its normal downwards, this one runs clockwise as seen from above, from (10, 0, 0) to
    // (0, -10, 0).
    const tag_t seen_from_below = add(Zelt::arc({{}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, 10, 0, right));
    // XC now runs along Y and YC against X.
    wcs.axes = {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}};
    std::vector<std::string> lines = list(flat, MODL_info_edge);
    // The start at X = 10 has XC = 0 and YC = -10, which is 270 degrees. The end lies on XC and is
    // listed as 360, not 0, so that it stays above the start.
    EXPECT_EQ(value_of(lines, "Start Angle"), "270.00000 degrees");
    EXPECT_EQ(value_of(lines, "End Angle"), "360.00000 degrees");
    EXPECT_EQ(value_of(lines, "Start Point"), "XC = 0.00000 mm      X = 10.00000 mm");
    lines = list(seen_from_below, MODL_info_edge);
    // Angles are listed in rising order, so the ends change places: (0, -10, 0) is at 180 degrees
    // and becomes the start, while the arc's own start at X = 10 is listed as the end point.
    EXPECT_EQ(value_of(lines, "Start Angle"), "180.00000 degrees");
    EXPECT_EQ(value_of(lines, "End Angle"), "270.00000 degrees");
    EXPECT_EQ(value_of(lines, "End Point"), "XC = 0.00000 mm      X = 10.00000 mm");
    lines = list(upright, MODL_info_edge);
    // An arc that does not lie in the work plane has no angles there, but keeps its length of 10 *
    // pi / 2.
    EXPECT_EQ(value_of(lines, "Start Angle"), "none");
    EXPECT_EQ(value_of(lines, "Arc Length"), "15.70796 mm");
}

TEST_F(Listed, OtherCurvesTellWhatTheyHave) {
    const tag_t ellipse = add(Zelt::ellipse({}, 15, 8)),
                spline = add(Zelt::spline({{0, 0, 0}, {5, 5, 0}, {9, 0, 0}, {12, 4, 0}, {20, 0, 0}}));
    const tag_t parabola = add(Zelt::parabola({}, 4, -8, 8));
    EXPECT_EQ(value_of(list(ellipse, MODL_info_edge), "Minor Radius"), "8.00000 mm");
    EXPECT_THAT(labels(list(ellipse, MODL_info_edge)), Not(Contains("Vertex 1")));
    EXPECT_EQ(value_of(list(spline, MODL_info_edge), "Edge Geometry"), "Spline");
    // Five points to pass through make four segments.
    EXPECT_EQ(value_of(list(spline, MODL_info_edge), "Number of Segments"), "4");
    EXPECT_EQ(value_of(list(parabola, MODL_info_edge), "Edge Geometry"), "Parabola");
    EXPECT_EQ(labels(list(parabola, MODL_info_edge)).at(2), "Length");

    PX_facts(parabola).type = PX_constant_parameter_curve;
    // The flag picks the direction, false standing for V, and 2 is the value that is shown.
    PX_facts(parabola).constant_parameter = {false, 2};
    EXPECT_EQ(list(parabola, MODL_info_edge).back(), "Parameter Value in V Direction =  2.00000 mm");
    // A trimmed curve is named after the curve it was cut from, so it stays unknown until that
    // type is set.
    PX_facts(parabola).type = PX_trimmed_curve;
    EXPECT_EQ(value_of(list(parabola, MODL_info_edge), "Edge Geometry"), "Unknown Curve Type");
    PX_facts(parabola).basis_type = PX_intersection_curve;
    EXPECT_EQ(value_of(list(parabola, MODL_info_edge), "Edge Geometry"), "Intersection Curve");
    // This goes before all that was set above: the edge is listed as a section line and nothing
    // else follows.
    DWG_facts(parabola).abstract_line = ellipse;
    EXPECT_THAT(list(parabola, MODL_info_edge), ElementsAre(StartsWith("Section Line")));
}

// ---- In an assembly: the part in inches, and one that is turned by 90 degrees ----
namespace {
class ListedInAssembly : public testing::Test {
protected:
    ListedInAssembly() { CONTEXT_set_root_part(create_sample_assembly()); }
    static tag_t find(const std::string& end_of_name) {
        // Goes through the bodies as they occur in the assembly, so the tags found are
        // occurrences, not the faces of the parts themselves.
        for (const tag_t body : OCC_ask_bodies_of_part_occ(OCC_ask_root_of_occ_part(CONTEXT_ask_root_part())))
            for (const tag_t face : LOOK_ask_faces(body))
                if (OM_ask_user_name(face).ends_with(end_of_name)) return face;
        ADD_FAILURE() << "There is no " << end_of_name;
        return NULL_TAG;
    }
    static std::string value_alone(tag_t face, const std::string& label) {
        const tag_t prototype = OCC_ask_prototype_of_occ(face);
        // Changes the work part and does not set it back, so calls to this belong at the end of a
        // test. The prototype is looked up beforehand, while the assembly is still the root.
        CONTEXT_set_root_part(PART_ask_part_of_object(prototype));
        return value_of(list(prototype, MODL_info_face), label);
    }
};
}  // namespace

TEST_F(ListedInAssembly, FacesAreListedAsTheyAreSeen) {
    const tag_t bore = find("SPACER: Hole(2) wall"), side = find("SHAPES: Extrude(5) side 1");
    // 0.125 in * 25.4 = 3.175 mm: the part is in inches, but the listing uses the units of the
    // assembly.
    EXPECT_EQ(value_of(list(bore, MODL_info_face), "Radius"), "3.17500 mm");
    // In its own part this side looks along -Y, as the last line shows; the turn by 90 degrees
    // brings it to +X.
    EXPECT_EQ(value_of(list(side, MODL_info_face), "Normal - Absolute"), "I = 1.00000, J = 0.00000, K = 0.00000");
    const tag_t top = find("SPACER: Cylinder(1) top");
    PX_facts(top).type = Zelt::an_offset;
    // Set in the inches of the part, although the tag is that of the occurrence: 0.5 * 25.4 = 12.7
    // mm.
    PX_facts(top).offset = 0.5;
    EXPECT_EQ(value_of(list(top, MODL_info_face), "Offset Distance"), "12.70000 mm");
    PX_facts(top).type = PX_blend;
    // As a blend, the same flat face is listed with the radius of the blend, 0.25 * 25.4 = 6.35
    // mm.
    PX_facts(top).blend_radius = 0.25;
    EXPECT_EQ(value_of(list(top, MODL_info_face), "Radius"), "6.35000 mm");
    EXPECT_EQ(value_alone(bore, "Radius"), "0.12500 in");
    EXPECT_EQ(value_alone(side, "Normal - Absolute"), "I = 0.00000, J = -1.00000, K = 0.00000");
}
