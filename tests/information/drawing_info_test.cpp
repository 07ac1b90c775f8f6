// What is listed of drawings and their views.
#include "qdutilsint/information/drawing_info.h"

#include "layerdesk/layer.h"
#include "sheetwork/member_view.h"
#include "spacework/csystem.h"
#include "spacework/so_values.h"
#include "tests/drafting/sheets.h"
#include "toolshelf/listwin.h"
#include "viewkit/dss_prim.h"
#include "viewkit/dss_temp.h"
#include "viewkit/view.h"
#include "viewkit/view_layers.h"

using namespace QDS;
using testing::Contains;
using testing::Not;
using testing::StartsWith;

namespace {

class DrawingInformation : public Sheets {
protected:
    // The lister is passed in, so that sheets and single views are read in the same way. The
    // window is cleared first, and each call returns one listing only.
    static std::vector<std::string> list(void (*lister)(tag_t), tag_t object) {
        LISTWIN_clear();
        lister(object);
        std::vector<std::string> lines;  // with single blanks
        for (const std::string& line : LISTWIN_ask_lines()) {
            std::string text;
            // The width of the columns is dropped, so an expected line can be written with one
            // blank between its words. The named object keeps the words alive for the whole loop.
            // A blank line stays in the result as an empty string.
            for (const UI_words words(line); const std::string& word : words.words())
                text += (text.empty() ? "" : " ") + word;
            lines.push_back(text);
        }
        return lines;
    }
    static std::vector<std::string> names() {  // that stand in the picture
        std::vector<std::string> names;
        for (const DSS_primitive_s& one : DSS_ask_picture())
            if (one.kind == DSS_primitive_s::text) names.push_back(one.label);
        return names;
    }
};

TEST_F(DrawingInformation, TellsOfTheSheetAndThenOfEachView) {
    // The listing of a sheet goes on with that of its views, so the details of Large Plan are
    // expected in the same lines.
    const auto lines = list(INFO_drawing, sheets[2]);
    EXPECT_THAT(lines, testing::IsSupersetOf({"Information on Drawing Detail", "Height 210.00000 mm",
                                              "Length 297.00000 mm", "Drawing Scale 2.00000",
                                              "Orthographic Projection Angle Third", "Visible Layers Global", "1-256",
                                              "Number of Drawing Views 1", "Information on View Large Plan"}));
    EXPECT_THAT(names(), IsEmpty());  // it is not shown
    DWG_set_projection_angle(sheets[0], DWG_first_angle);
    // The number is a set of bits: 5 is 101 in binary, which gives layers 1 and 3 in the listing.
    VIEW_set_visible_layers(DWG_ask_drawing_view(sheets[0]), LAYER_set(5));
    EXPECT_THAT(list(INFO_drawing, sheets[0]), testing::IsSupersetOf({"Orthographic Projection Angle First",
                                                                      "Visible Layers Drawing Specific", "1, 3"}));
    // Listing the sheet that is shown also writes the names of its views into the picture.
    EXPECT_THAT(names(), ElementsAre("Plan", "Elevation"));
    const tag_t empty = DWG_create_drawing(part, "Empty", 100, 50);
    EXPECT_THAT(list(INFO_drawing, empty), Contains("Number of Drawing Views 0"));
    EXPECT_THAT(list(INFO_drawing, empty), Not(Contains(StartsWith("Information on View"))));
}

TEST_F(DrawingInformation, NamesABrokenViewOnce) {
    // A view that only decorates its master gets no name of its own, and neither does a slave
    // below.
    DWG_facts(elevation) = {.master = plan, .decoration = true};
    INFO_view_display_names();
    EXPECT_THAT(names(), ElementsAre("Plan"));
    // The names drawn before would be counted again, so the picture is emptied between the two
    // cases.
    DSS_ask_picture().clear();
    DWG_facts(elevation) = {.master = plan, .slave = true};
    INFO_view_display_names();
    EXPECT_THAT(names(), ElementsAre("Plan"));
    DWG_display_model();
    // Showing the model may draw things itself. With the picture emptied, anything found
    // afterwards comes from the naming, which must do nothing when no sheet is shown.
    DSS_ask_picture().clear();
    INFO_view_display_names();
    EXPECT_THAT(DSS_ask_picture(), IsEmpty());
}

TEST_F(DrawingInformation, TellsWhereAViewIsAndHowItLooksAtTheModel) {
    EXPECT_THAT(
        list(INFO_dmv, elevation),
        testing::IsSupersetOf({"View Type Orthogonal View", "View Representation Exact", "Lock Method None",
                               "Scale on Drawing 1.00000", "Location XC 90.00000 mm", "YC 70.00000 mm",
                               "Angle 0.00000 degrees", "Anchor Point Undefined", "View Bounds Automatic Rectangle",
                               "Part Name bracket", "Hidden Line On", "Style Invisible"}));
    // These are the sine and cosine of 30 degrees. The first row of the matrix, (0.866, -0.5, 0),
    // is what goes to the right on paper, and the listing must give the angle as +30 and not as
    // -30.
    constexpr double sine = 0.5, cosine = 0.86602540378443865;
    // The model is turned against the clock, so what goes to the right on paper goes down in it.
    const tag_t turned = DWG_add_member_view(sheets[0], "Turned", {{cosine, -sine, 0}, {sine, cosine, 0}, {0, 0, 1}},
                                             0.5, {200, 100, 0});
    EXPECT_THAT(list(INFO_dmv, turned),
                testing::IsSupersetOf({"View Type Base View", "Scale on Drawing 0.50000", "Angle 30.00000 degrees"}));
}

TEST_F(DrawingInformation, AViewMayLookAlongTheNormalOfAPlane) {
    // The view only holds the tag of the plane, so the plane is made in the part first. Its normal
    // is y, the direction the view is to look along.
    auto* plane = SO_valued<PLANE_value_s>::Create(TAG_ask<PART_part>(part), {{}, {0, 1, 0}});
    DMV_settings(plan).plane = plane->tag();
    EXPECT_THAT(list(INFO_dmv, plan),
                testing::IsSupersetOf({StartsWith("Orientation Defined by Plane : Yes"), StartsWith("Plane Matrix")}));
}

TEST_F(DrawingInformation, ProjectsAViewFromTheSideOnWhichItLies) {
    // In third angle a view placed below the plan shows the side that faces -y, and in first angle
    // the same place gives +y. Left and right change over in the same way. The last case lies 10
    // higher than the third, but it still counts as a view to the right.
    const struct {
        DWG_projection_angle_e angle;
        Math::Point3 place;
        Math::Vector3 towards;  // the user
    } cases[] = {{DWG_third_angle, {90, 10, 0}, {0, -1, 0}},  {DWG_third_angle, {90, 200, 0}, {0, 1, 0}},
                 {DWG_third_angle, {250, 140, 0}, {1, 0, 0}}, {DWG_third_angle, {10, 140, 0}, {-1, 0, 0}},
                 {DWG_first_angle, {90, 10, 0}, {0, 1, 0}},   {DWG_first_angle, {250, 150, 0}, {-1, 0, 0}}};
    for (const auto& [angle, place, towards] : cases) {
        SCOPED_TRACE(&towards - &cases[0].towards);
        DWG_set_projection_angle(sheets[0], angle);
        const tag_t view = DWG_project_view(plan, "Side", place);
        const auto& [right, up, out] = DSS_VIEW_ask_3x3(view);
        EXPECT_EQ(out, towards);
        // The direction alone would also fit a mirrored view. The cross product makes sure that
        // right, up and out form a right-handed system.
        EXPECT_EQ(VEC3_cross(right, up), out);
        EXPECT_EQ(TAG_ask<VIEW_view>(view)->parent, TAG_ask<VIEW_view>(plan));
    }
    // The sheet's own view can't be projected, and the answer is a null tag instead of a new view.
    EXPECT_EQ(DWG_project_view(DWG_ask_drawing_view(sheets[0]), "None", {}), NULL_TAG);
}

TEST_F(DrawingInformation, TheSheetAndItsViewsCanBeNamedWhileItIsShown) {
    EXPECT_EQ(say("pick Plan"), "Picked Plan.\n");
    UI_do("delete Plan");
    EXPECT_THAT(DWG_ask_views_of_drawing(sheets[0]), ElementsAre(elevation));
    // Elevation outlives the view it was projected from, and its link to that parent is cleared.
    EXPECT_FALSE(TAG_ask<VIEW_view>(elevation)->parent);
    UI_do("delete Sheet 1");  // not only its paper
    EXPECT_THAT(DWG_ask_drawings(part), ElementsAre(sheets[1], sheets[2]));
    EXPECT_EQ(DWG_ask_current_drawing(), NULL_TAG);
    // The view went with its sheet, so its name no longer leads to anything.
    EXPECT_THAT(say("pick Elevation"), StartsWith("Refused: There is no object"));
    UI_do("undo");
    // One undo takes back one command: the sheet returns with Elevation, but Plan, which was
    // deleted before it, stays away.
    EXPECT_THAT(DWG_ask_views_of_drawing(sheets[0]), ElementsAre(elevation));
}

TEST_F(DrawingInformation, GivesReasonsWhereAssertionsAreChecked) {
    // Two bits are set, and two reasons are expected in the listing.
    DMV_settings(plan) = {.out_of_date = true, .out_of_date_reasons = 0x1 | 0x80000};
    // The level is shared by the whole program, so it is kept here and put back below.
    const int level = ERROR_ask_checking_level();
    ERROR_set_checking_level(1);
    EXPECT_THAT(list(INFO_dmv, plan),
                testing::IsSupersetOf({"This View is OUT-OF-DATE", "View bounds have been updated",
                                       "View has out of date annotation(s)"}));
    ERROR_set_checking_level(0);
    // Without checking, the listing still says that the view is out of date, but leaves the
    // reasons away.
    const auto lines = list(INFO_dmv, plan);
    ERROR_set_checking_level(level);
    EXPECT_THAT(lines, Contains("This View is OUT-OF-DATE"));
    EXPECT_THAT(lines, Not(Contains("View bounds have been updated")));
    // The view is still marked as out of date, but when it lacks its geometry the line is not
    // written.
    DMV_settings(plan).lacks_geometry = true;
    EXPECT_THAT(list(INFO_dmv, plan), Not(Contains("This View is OUT-OF-DATE")));
}

TEST_F(DrawingInformation, OfAViewWithoutTheModelEndsAfterTheArrangement) {
    // The type alone makes the listing stop early; the other settings of the view are not taken
    // away.
    TAG_ask<VIEW_view>(plan)->type = VIEW_drafting;
    DMV_settings(plan).orientation_2d = {.side = 9, .normal = {0, 1, 0}};
    const auto lines = list(INFO_dmv, plan);
    // The arrangement has to be the very last line, so nothing about the representation or the
    // styles may follow.
    EXPECT_EQ(lines.back(), "Arrangement Name No Arrangement Specified");
    EXPECT_THAT(lines, testing::IsSupersetOf({"View Type Drawing View", "View 2D Orientation : User-Defined",
                                              "Y 1.00000", "Primary Vector : Inferred", "Rotation Matrix None"}));
    EXPECT_THAT(lines, Not(Contains(StartsWith("View Representation"))));
}

TEST_F(DrawingInformation, ASectionTellsWhereItsLineLies) {
    // Any object can be the section line for this test. A face is taken, and the facts set next
    // tell in which view it lies.
    const tag_t line = top;
    DWG_facts(line).view = plan;
    TAG_ask<VIEW_view>(elevation)->type = VIEW_section;
    // No direction is set yet, so the hinge line is listed as Retained. Once there is a direction,
    // it is listed as Yes, although the flag is still set.
    DMV_settings(elevation) = {.section_line = line, .retains_hinge = true};
    EXPECT_THAT(list(INFO_dmv, elevation),
                testing::IsSupersetOf({"View Type Section View", "Section Line in View Plan", "on Drawing Sheet 1",
                                       "Associative Hinge Line : Retained", "Section View Background On"}));
    auto* direction = SO_valued<DIRR_value_s>::Create(TAG_ask<PART_part>(part), {{}, {0, 0, 1}});
    DMV_settings(elevation).hinge_direction = direction->tag();
    // The direction is z in the model but is listed as YC 1.00000, so the listing does not simply
    // repeat the numbers of the model.
    EXPECT_THAT(list(INFO_dmv, elevation),
                testing::IsSupersetOf({"Associative Hinge Line : Yes", "Hinge Line Vector Defined", "YC 1.00000"}));
    // Returns the view in which the first arrow is drawn and the point where it starts. Without an
    // arrow it gives a null tag and a default point.
    const auto ask_arrow = [] {
        const auto& picture = DSS_ask_picture();
        const auto arrow = std::ranges::find(picture, DSS_primitive_s::arrow, &DSS_primitive_s::kind);
        return arrow == picture.end() ? std::pair(NULL_TAG, Math::Point3()) : std::pair(arrow->view, arrow->points[0]);
    };
    const DSS_view_s& sight = DSS_VIEW_ask(elevation);
    // While the sheet is shown, the arrow belongs to the sheet's own view and starts where the
    // section view is placed on paper.
    EXPECT_EQ(ask_arrow(), std::pair(DWG_ask_drawing_view(sheets[0]), sight.place));
    DWG_display_model();
    // Only the first arrow is looked at, so the one from the sheet has to be erased before the
    // next listing.
    DSS_TEMP_erase();
    list(INFO_dmv, elevation);
    // With the model shown, the arrow belongs to no single view and starts at the centre of the
    // view instead of its place on paper.
    EXPECT_EQ(ask_arrow(), std::pair(NULL_TAG, sight.centre)) << "the model is shown";
}

TEST_F(DrawingInformation, SettingsReadAsTheyAreSet) {
    DMV_settings_s& settings = DMV_settings(plan);
    // The cases run in order on the same settings, and nothing is reset between them. Zero reads
    // as Original for colour, style and width, while a width of 5 reads as invalid. The smooth
    // angle is kept in radians, so 0.1 is listed as 5.72958 degrees, but the angle tolerance of 12
    // is listed as it stands.
    const struct {
        std::function<void()> set;
        std::vector<std::string> lines;
    } cases[] = {
        {[&] { settings.hides_lines = false; }, {"Hidden Line Off"}},
        {[&] { settings.visible = {181, 2, 6}; },
         {"Visible Color 181 (red)", "Visible Style Dashed", "Visible Width 0.13 mm"}},
        {[&] { settings.visible = {0, 0, 0}; },
         {"Visible Color Original", "Visible Style Original", "Visible Width Original"}},
        {[&] { settings.visible.width = 5; }, {"Visible Width Invalid width"}},
        {[&] { settings.shade_tolerance = 5, settings.angle_tolerance = 12; },
         {"Custom Angle Tolerance 12.00000 degrees"}},
        {[&] { settings.smooth_angle = 0.1; }, {"Angle Tolerance On", "Angle Tolerance Value 5.72958 degrees"}},
        {[&] { settings.arrangement = "Open", settings.inherits_arrangement = true; },
         {"Arrangement Name Open (Inherited from Parent View)"}},
        {[&] {
             // The first case switched the hidden lines off, so they are switched on again before
             // small features are hidden.
             settings.hides_lines = true, settings.small_features = DMV_settings_s::small_hidden,
             settings.small_tolerance = 2.5;
         },
         {"Hide Features Smaller Than 2.500% On"}},
        {[&] { settings.interfering_solids = DMV_settings_s::interference_shown; },
         {"Interfering Solids Display Interference Curves"}},
        {[&] { settings.render_sets = {{"", {top}}, {"Tops", {top}}}; },
         {"Drawing Member View Render Sets", "Render Set Name Tops", "Object Name Extrude(3) top"}},
    };
    for (const auto& [set, lines] : cases) {
        set();
        // Only the lines that the setting changes are named, and the rest of the listing may be
        // anything.
        EXPECT_THAT(list(INFO_dmv, plan), testing::IsSupersetOf(lines));
    }
}

TEST_F(DrawingInformation, ABrokenViewListsItsOtherRegions) {
    auto* direction = SO_valued<DIRR_value_s>::Create(TAG_ask<PART_part>(part), {{}, {0, 1, 0}});
    DWG_facts(plan).broken = true;
    // The first region is shown by the listed view itself and is left out. In the second, a
    // reference without a view is listed as Plan, and one without a direction as having an
    // undefined vector.
    DMV_settings(plan).regions = {{.name = "Main", .view = plan},
                                  {.name = "Far",
                                   .view = elevation,
                                   .position = DMV_region_s::two_regions,
                                   .references = {{NULL_TAG, direction->tag()}, {elevation, NULL_TAG}}}};
    const auto lines = list(INFO_dmv, plan);
    EXPECT_THAT(lines, testing::IsSupersetOf({"Broken View Regions", "Region Name Far", "Reference View Plan",
                                              "Reference View Elevation", "Alignment Vector Defined",
                                              "Alignment Vector Undefined"}));
    EXPECT_THAT(lines, Not(Contains("Region Name Main")));
    // For a broken view the regions are listed, and the line about its bounds is missing.
    EXPECT_THAT(lines, Not(Contains(StartsWith("View Bounds"))));
}

}  // namespace
