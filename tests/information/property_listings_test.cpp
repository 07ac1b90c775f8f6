// What bodies and flat faces come to, held against closed formulas, and the order in which it is listed.
#include "qdutilsint/information/property_listings.h"

#include <cmath>
#include <numbers>

#include "application/sample_part.h"
#include "corebase/cfi.h"
#include "featureops/exchange.h"
#include "gaugework/properties.h"
#include "numerix/wcs.h"
#include "occtree/occ.h"
#include "tests/support/model.h"
#include "toolshelf/listwin.h"

using namespace QDS;
using std::numbers::pi;
using testing::ElementsAre;

namespace {

// Bodies and flat faces of known size are measured into one flat array of doubles, and the slots
// are compared with closed formulas by their index. The results depend on shared state: the root
// part gives the units, and wcs gives the origin and axes for the work values. The listing tests
// go the other way. They fill each slot with its own index, so the text shows which slot a line
// was read from.
class Properties : public Model {
protected:
    Properties() { CONTEXT_set_root_part(part); }
    tag_t add(const Zelt::Result<Zelt::Body>& body) const {
        MODL_feature* feature = MODL_create_body(part, "Body", body->shape);
        // The body is made by the update, so it is asked for afterwards.
        EXPECT_EQ(UPDATE_do_update(), 0);
        return feature->GetBody()->tag();
    }
    tag_t add_region(const std::vector<std::vector<Zelt::Shape>>& loops) const {
        Zelt::Profile profile;
        // The loops are put one after another into a single profile, without a mark where one
        // ends; the sheet has to find them from the curves. The size before each push numbers the
        // names, from "curve 0" on.
        for (const auto& loop : loops)
            for (const Zelt::Shape& curve : loop) profile.push_back({"curve " + std::to_string(profile.size()), curve});
        return ES_solid_ask_faces(add(Zelt::sheet(1, profile))).at(0);
    }
    static std::vector<Zelt::Shape> polygon(const std::vector<Zelt::Vec3>& corners) {
        std::vector<Zelt::Shape> lines;
        // The remainder closes the outline: three corners give 0-1, 1-2 and 2-0, so the first
        // corner must not be repeated at the end.
        for (std::size_t i = 0; i < corners.size(); ++i)
            lines.push_back(*Zelt::line(corners[i], corners[(i + 1) % corners.size()]));
        return lines;
    }
    static void expect(const double* values, std::initializer_list<double> expected) {
        // The tolerance is relative above 1 and absolute below: 8e-4 for a volume of 8000, but
        // 1e-7 for an expected zero. The pointer moves along, so the expected values belong to
        // neighbouring slots.
        for (const double value : expected) EXPECT_NEAR(*values++, value, 1e-7 * std::max(1.0, std::abs(value)));
    }
};

}  // namespace

TEST_F(Properties, ABlockOfSteelHasTheMomentsOfTheFormulas) {
    const tag_t block = add(Zelt::block(1, {}, {40, 20, 10}));
    // 8000 mm^3 at 7.85e-6 kg/mm^3 give 0.0628 kg. Each moment about the centre is mass / 12 times
    // the sum of two squared sides, such as 20^2 + 10^2 = 500 about X.
    constexpr double mass = 0.0628, ixx = mass / 12 * 500, iyy = mass / 12 * 1700, izz = mass / 12 * 2000;
    double values[MASS_value_count];
    ASSERT_EQ(MEASURE_calculate_mass_listing({block}, values), 0);
    expect(values, {2800, 8000, mass, 20, 10, 5, mass * 20, mass * 10, mass * 5});
    // The block has a corner at the origin, so its moments there are four times the central ones:
    // mass / 3 instead of mass / 12. The last value is half the sum of the three, (500 + 1700 +
    // 2000) / 2 = 2100.
    expect(values + 9, {4 * ixx, 4 * iyy, 4 * izz, ixx, iyy, izz, mass / 12 * 2100});
    // Work products are mass times two centre coordinates, such as 10 * 5 = 50 for YZ. About the
    // centre they vanish by symmetry.
    expect(values + 16, {mass * 50, mass * 100, mass * 200, 0, 0, 0});
    expect(values + 34, {std::sqrt(4 * ixx / mass), std::sqrt(4 * iyy / mass), std::sqrt(4 * izz / mass),
                         std::sqrt(ixx / mass), std::sqrt(iyy / mass), std::sqrt(izz / mass), std::sqrt(175)});
    // Not checked with expect(), whose absolute 1e-7 would be more than one percent of so small a
    // density.
    EXPECT_DOUBLE_EQ(values[46], 7.85e-6);
    // The order of the principal moments is left open, so they are sorted; ixx < iyy < izz holds
    // for this block.
    std::sort(values + 31, values + 34);
    expect(values + 31, {ixx, iyy, izz});

    // Turned by 90° in the middle of the block, only what is about the work coordinate system's place stays away.
    wcs.origin = {20, 10, 5};
    // The new X runs along the old Y, so the moments about X and Y change places. With the origin
    // in the centre, the first moments are zero and the work moments equal the central ones.
    wcs.axes = {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}};
    ASSERT_EQ(MEASURE_calculate_mass_listing({block}, values), 0);
    expect(values + 3, {0, 0, 0, 0, 0, 0, iyy, ixx, izz, iyy, ixx, izz});
}

TEST_F(Properties, AnInchPartHasTheSameBodyFromStep) {
    constexpr double inch = 25.4, pound = 0.45359237, mass = 0.0628 / pound;
    const std::string file = CFI_ask_temporary_directory() + "/listed_block.step";
    add(Zelt::block(1, {}, {40, 20, 10}));
    ASSERT_EQ(MODL_export_geometry(part, file, Zelt::step_214), 0);
    // The member itself is replaced, so the import and the measuring below use the inch part. It
    // must also become the root part, which sets the units.
    part = PART_create("inches", "", PART_english);
    CONTEXT_set_root_part(part);
    std::vector<tag_t> bodies;
    ASSERT_EQ(MODL_import_geometry(part, file, Zelt::step_214, &bodies), 0);
    // Removed before the numbers are checked, so that a wrong one leaves no file behind.
    std::remove(file.c_str());
    double values[MASS_value_count];
    ASSERT_EQ(MEASURE_calculate_mass_listing(bodies, values), 0);
    // Lengths are divided by 25.4, areas by its square and volumes by its cube, while the mass
    // turns from 0.0628 kg into about 0.138 lb.
    expect(values, {2800 / (inch * inch), 8000 / std::pow(inch, 3), mass, 20 / inch, 10 / inch, 5 / inch});
    expect(values + 15, {mass * 175 / (inch * inch), mass * 50 / (inch * inch)});
    // Compared exactly: the density has to be in the part's own units and the mass has to be its
    // product with the volume.
    EXPECT_EQ(values[46] * values[1], values[2]);
}

TEST_F(Properties, ABodyCountsOnceWithItsComponent) {
    CONTEXT_set_root_part(create_sample_assembly());
    const tag_t body = OCC_ask_bodies_of_part_occ(OCC_ask_root_of_occ_part(CONTEXT_ask_root_part())).at(0);
    const tag_t component = OCC_ask_part_occurrence(body);
    double alone[MASS_value_count], together[MASS_value_count];
    ASSERT_EQ(MEASURE_calculate_mass_listing({component}, alone), 0);
    // The body is given on its own and again inside its component. Added up twice, it would make
    // the mass larger than that of the component alone.
    ASSERT_EQ(MEASURE_calculate_mass_listing({body, component}, together), 0);
    EXPECT_EQ(alone[MASS_mass], together[MASS_mass]);
}

TEST_F(Properties, FlatRegionsHaveTheMomentsOfTheFormulas) {
    // The triangle lies at Z = 7: a region need not be in the work plane itself, being parallel is
    // enough, and its height does not enter the moments.
    const tag_t triangle = add_region({polygon({{0, 0, 7}, {30, 0, 7}, {0, 40, 7}})});
    const tag_t ring = add_region({{*Zelt::arc({{10, 0, 0}}, 6)}, {*Zelt::arc({{10, 0, 0}}, 2)}});
    double values[AREA_value_count];
    ASSERT_EQ(MEASURE_calculate_area_listing({triangle}, values), 0);
    // Base times height cubed by 36, for both directions. The spread is the radius of Mohr's
    // circle, from half the difference of the moments and the central product of 20000.
    const double ixx = 30 * 64000 / 36.0, iyy = 40 * 27000 / 36.0, spread = std::hypot((ixx - iyy) / 2, 20000);
    // Along the legs the moments are three times the central ones. The product there is 900 * 1600
    // / 24 = 60000, and less 600 * 10 * 40 / 3 = 80000 it leaves -20000 about the centre.
    expect(values, {120, 600, 10, 40 / 3.0, 6000, 8000, 3 * ixx, 3 * iyy, ixx, iyy, ixx + iyy, 60000, -20000});
    // The mean moment less and plus the spread, the smaller first. The last three are the
    // enclosing circle: in a right triangle the longest side of 50 is its diameter, with the
    // centre halfway at 15, 20.
    expect(values + 22, {(ixx + iyy) / 2 - spread, (ixx + iyy) / 2 + spread, std::sqrt(ixx / 200), std::sqrt(iyy / 200),
                         std::sqrt(ixx / 600), std::sqrt(iyy / 600), std::sqrt((ixx + iyy) / 600), 50, 15, 20});
    const double slope = std::atan2(values[17], values[16]);  // the longer axis points to the far corners
    // The tangent of the doubled angle is the same for an axis and its opposite, so the sense of
    // the axis is left open.
    EXPECT_NEAR(std::tan(2 * slope), -40000 / (iyy - ixx), 1e-6);
    // The second axis is the first turned by 90 degrees.
    expect(values + 19, {-values[17], values[16]});

    ASSERT_EQ(MEASURE_calculate_area_listing({ring}, values), 0);
    // Outer radius 6 and inner 2, each to the power of four. This is 320 pi, and moving the axis
    // by 10 adds the area of 32 pi times 100.
    const double moment = pi / 4 * (1296 - 16);
    expect(values, {16 * pi, 32 * pi, 10, 0, 320 * pi, 0, moment, moment + 3200 * pi, moment, moment, 2 * moment});
    // All directions are alike in a ring, so the axis falls back to X.
    expect(values + 16, {1, 0});
    expect(values + 29, {12, 10, 0});
}

TEST_F(Properties, OnlyFacesInTheWorkPlaneAreRegions) {
    const std::vector<tag_t> faces = ES_solid_ask_faces(add(Zelt::cylinder(1, {}, 5, 10)));
    double values[AREA_value_count] = {-1};
    int regions = 0;
    // The caps at Z = 0 and Z = 10 both count and the wall does not.
    for (const tag_t face : faces) regions += MEASURE_calculate_area_listing({face}, values) == 0;
    EXPECT_EQ(regions, 2);
    // The calls above that succeeded have overwritten the mark, so it is set again to show that a
    // refusal writes nothing. One curved face among the three is enough for that.
    values[0] = -1;
    EXPECT_EQ(MEASURE_calculate_area_listing(faces, values), MEASURE_not_in_work_plane);
    EXPECT_EQ(values[0], -1);
}

// ---- Listings: the values say where they were read from ----
static std::vector<std::string> list(void (*write)(double*), int count) {
    std::vector<double> values;
    for (int i = 0; i < count; ++i) values.push_back(i);
    write(values.data());
    EXPECT_TRUE(BASE_LISTWIN_is_listdev_closed());
    std::vector<std::string> lines;
    for (const std::string& line : LISTWIN_ask_lines()) {  // "Mass=2.0 kg"
        // Headings and blank lines do not reach the value column and are kept as they are.
        if (line.size() < 33) {
            lines.push_back(line);
            continue;
        }
        const std::string label = line.substr(0, 32), value = line.substr(33);
        // Decimals are cut and the unit is kept: "2.0 kg" becomes "2 kg". For a label of blanks
        // the search gives npos, and npos + 1 is 0, so the label is empty and the entry starts
        // with "=".
        lines.push_back(label.substr(0, label.find_last_not_of(' ') + 1) + "=" + value.substr(0, value.find('.')) +
                        (value.find(' ') == value.npos ? "" : value.substr(value.find(' '))));
    }
    return lines;
}

TEST_F(Properties, MassIsListedInTheUnitsOfTheWorkPart) {
    const std::vector<std::string> lines = list(MODL_ui_info_masspr, 47);
    EXPECT_THAT(lines.at(0), testing::StartsWith("Work Part=model : "));
    // The order of the lines is not that of the slots: the density from 46 comes first, and the
    // radii from 34 to 40 stand before the axes from 22 on. Slots 41 to 45 are not listed.
    EXPECT_THAT(
        std::vector(lines.begin() + 1, lines.end()),
        ElementsAre("", "Density=46 kg/mm^3", "Area=0 mm^2", "Volume=1 mm^3", "Mass=2 kg", "", "First Moments",
                    "Mxc=6 kg-mm", "Myc=7 kg-mm", "Mzc=8 kg-mm", "", "Center of Mass", "Xcbar=3 mm", "Ycbar=4 mm",
                    "Zcbar=5 mm", "", "Moments of Inertia (Work)", "Ixxw=9 kg-mm^2", "Iyyw=10 kg-mm^2",
                    "Izzw=11 kg-mm^2", "", "Moments of Inertia (Centroidal)", "Ixx=12 kg-mm^2", "Iyy=13 kg-mm^2",
                    "Izz=14 kg-mm^2", "", "Moments of Inertia (Spherical)", "=15 kg-mm^2", "",
                    "Products of Inertia (Work)", "Pyzw=16 kg-mm^2", "Pxzw=17 kg-mm^2", "Pxyw=18 kg-mm^2", "",
                    "Products of Inertia (Centroidal)", "Pyz=19 kg-mm^2", "Pxz=20 kg-mm^2", "Pxy=21 kg-mm^2", "",
                    "Radii of Gyration (Work)", "Rgxw=34 mm", "Rgyw=35 mm", "Rgzw=36 mm", "",
                    "Radii of Gyration (Centroidal)", "Rgx=37 mm", "Rgy=38 mm", "Rgz=39 mm", "",
                    "Radii of Gyration (Spherical)", "=40 mm", "", "Principal Axes", "Xp(X)=22", "Xp(Y)=23", "Xp(Z)=24",
                    "Yp(X)=25", "Yp(Y)=26", "Yp(Z)=27", "Zp(X)=28", "Zp(Y)=29", "Zp(Z)=30", "",
                    "Principal Moments of Inertia", "Ixxp=31 kg-mm^2", "Iyyp=32 kg-mm^2", "Izzp=33 kg-mm^2", ""));
}

TEST_F(Properties, AreaIsListedWithoutUnits) {
    const std::vector<std::string> lines = list(MODL_ui_info_areapr, 32);
    // Slot 4, listed as MY, is the area times the X of the centre, as the 6000 of the triangle
    // above show. Slots 13 to 15, 18 and 21 have no line.
    EXPECT_THAT(
        std::vector(lines.begin() + 1, lines.end()),
        ElementsAre("", "Perimeter=0", "Area=1", "", "First Moments", "MY=4", "MX=5", "", "Center of Mass", "Xbar=2",
                    "Ybar=3", "", "Moments of Inertia (Work)", "Ixxw=6", "Iyyw=7", "",
                    "Moments of Inertia (Centroidal)", "Ixx=8", "Iyy=9", "", "Moment of Inertia (Polar)", "=10", "",
                    "Product of Inertia (Work)", "Pxyw=11", "", "Product of Inertia (Centroidal)", "Pxy=12", "",
                    "Radii of Gyration (Work)", "Rgxw=24", "Rgyw=25", "", "Radii of Gyration (Centroidal)", "Rgx=26",
                    "Rgy=27", "", "Radii of Gyration (Polar)", "=28", "", "Principal Axes", "Xp(X)=16", "Xp(Y)=17",
                    "Yp(X)=19", "Yp(Y)=20", "", "Principal Moments of Inertia", "Ixxp=22", "Iyyp=23", "", "Circle Size",
                    "  Center", "    XC=30", "    YC=31", "  Diameter=29"));
}

// Its side to the power of four, by twelve.
TEST_F(Properties, MomentsOfSmallRegionsKeepTheirDigits) {
    const tag_t square = add_region({polygon({{0, 0, 0}, {0.01, 0, 0}, {0.01, 0.01, 0}, {0, 0.01, 0}})});
    double values[AREA_value_count];
    ASSERT_EQ(MEASURE_calculate_area_listing({square}, values), 0);
    MODL_ui_info_areapr(values);
    // 0.01^4 / 12 is 8.3333e-10, which five fixed decimals would show as zero. The blank after Ixx
    // keeps the line of Ixxw out.
    EXPECT_THAT(LISTWIN_ask_lines(), testing::Contains(testing::ContainsRegex("^Ixx +8.3333e-10$")));
}
