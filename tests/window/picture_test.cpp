/*
 * Each test draws the bracket into an image and checks chosen pixels, so what a person would see
 * is tested and not the drawing calls. Commands given through say() choose the view or the
 * settings, paint() fills the fixture's image, and at() projects a model point through the work
 * view to read its pixel. Because at() combines the last image with the current work view, a test
 * has to paint after changing either the view or the model. Where a whole picture matters, copies
 * are compared, so both a change and the absence of one can be proved.
 */
#include "application/window/picture.h"
#include "corebase/abort.h"
#include "corebase/cfi.h"
#include "featureops/modl.h"
#include "modelaid/looks.h"
#include "numerix/wcs.h"
#include "occtree/occ.h"
#include "sheetwork/dwg.h"
#include "tests/window/window.h"
#include "viewkit/cgp.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/dss_prim.h"
#include "viewkit/dss_temp.h"
#include "viewkit/face_lines.h"
#include "viewkit/layout.h"
#include "viewkit/shown.h"
#include "viewkit/view.h"
#include "viewkit/wcs_display.h"
#include "widgetry/windows/gwif.h"
#include "zelt/mesh.h"

using namespace testing;
using namespace QDS;
using Math::Point3;
using Pixelio::Image;
using Pixelio::Pixel;

namespace {

// These are colour numbers for SetColor, while the matchers below look at the red, green and blue
// of a pixel.
constexpr int red = 181, blue = 6;
constexpr Pixel white{255, 255, 255};
// Shading darkens a face, so the main channel has a low bound of 100 and the other two must stay
// almost zero. White fails through its green and blue.
MATCHER(IsRed, "") { return arg[0] > 100 && arg[1] < 10 && arg[2] < 10; }
MATCHER(IsBlue, "") { return arg[2] > 100 && arg[0] < 10 && arg[1] < 10; }
// Green must lie between red and blue and exceed blue by more than 50, which keeps plain red, with
// green near zero, from passing as orange.
MATCHER(IsOrange, "") { return arg[0] > arg[1] && arg[1] > arg[2] + 50; }
MATCHER(IsDark, "") { return arg[0] < 170 && arg[1] < 170 && arg[2] < 170; }

class Pictures : public Bracket {
protected:
    // The members below are already initialised when this body runs, so body can be coloured here.
    // The work coordinate system is hidden because its axes would cover pixels that the tests
    // read.
    Pictures() {
        DSS_DVC_resize_window(DSS_DVC_main_window, 240, 180);
        body->SetColor(red);
        base_WCS_Display(false);
    }
    // Returns a copy, which stays as it is when a later paint() overwrites image.
    Image paint_afresh() {
        paint();
        return image;
    }
    // The background is set here whatever the caller passes, so empty places are white. ASSERT_EQ
    // needs a function returning void, and on failure it leaves just this function: the test goes
    // on with the image it had.
    void paint(CGP_raster_attributes_s attributes = {}) {
        attributes.background = {1, 1, 1};
        ASSERT_EQ(CGP_create_raster_image(DSS_DVC_main_window, attributes, &image), 0);
    }
    // Projected coordinates start at the centre with y upwards, image rows start at the top. In a
    // picture of 240 by 180, a projected (10, 20) is read at column 130, row 70. This fits
    // pictures of the window's own size.
    Pixel at(const Point3& point) const {
        const Point3 vdc = MAP_abs_to_vdc(DSS_VIEW_ask_work_vseq(), point);
        return image.at(static_cast<int>(image.width / 2 + vdc.x), static_cast<int>(image.height / 2 - vdc.y));
    }

    RM_entity* const body = TAG_ask<RM_entity>(ES_solid_ask_body(top));
    const Point3 on_top{40, 30, 12}, in_hole{22, 22, 12};
    Image image;
};

// Looking along z, on_top and the point beneath it fall on the same pixel, so one point serves for
// both the top and the bottom face.
TEST_F(Pictures, ShowTheNearestFaceItsEdgesAndItsHoles) {
    TAG_ask<RM_entity>(bottom)->SetColor(blue);
    say("view top");
    paint();
    EXPECT_THAT(at(on_top), IsRed());
    EXPECT_EQ(at(in_hole), white);
    // y = 40 is the border of the plate, so this pixel belongs to an edge line.
    EXPECT_THAT(at({40, 40, 12}), IsDark());
    say("view bottom");
    paint();
    EXPECT_THAT(at(on_top), IsBlue());

    TAG_ask<RM_entity>(bottom)->SetTranslucency(50);
    paint();
    // The near blue face lets the red behind it through: both channels are raised while green
    // stays near zero, which white showing through would not allow.
    EXPECT_THAT(at(on_top), ElementsAre(Gt(80), Lt(10), Gt(80)));
    body->SetBlanked(true);
    paint();
    EXPECT_EQ(at(on_top), white);
}

// With so little depth between the two sides, an edge on the far side could easily win over the
// near face. The first point must stay red although an edge lies behind it, the second must still
// show an edge of the near side.
TEST_F(Pictures, AThinPlateHidesWhatIsBehindIt) {
    set("height", "0.6");
    say("view bottom");
    paint();
    EXPECT_THAT(at({70, 20, 0}), IsRed());  // the pocket's rim
    EXPECT_THAT(at({24, 20, 0}), IsDark());
}

// With half-and-half blending the nearer face gives 1/2 of the pixel, the farther 1/4 and the
// ground 1/4. Blending in the wrong order would swap the first two, and the comparison of red with
// blue would turn round.
TEST_F(Pictures, BlendTranslucentFacesFromFarToNear) {
    TAG_ask<RM_entity>(bottom)->SetColor(blue);
    body->SetTranslucency(50);
    for (const auto& [view, nearer_is_red] : {std::pair{"view top", true}, {"view bottom", false}}) {
        say(view);
        paint();
        EXPECT_EQ(at(on_top)[0] > at(on_top)[2], nearer_is_red) << view;
    }
}

TEST_F(Pictures, ShowTheWorkCoordinateSystemWhereItIsDisplayed) {
    say("view top");
    const Image without = paint_afresh();
    wcs.origin = on_top;
    // The menu command toggles. The constructor left the display off, so the first round shows it
    // and the second hides it again.
    for (const bool shown : {true, false}) {
        EXPECT_THAT(say("menu Display WCS"), HasSubstr(shown ? "is shown" : "is hidden"));
        EXPECT_EQ(paint_afresh() != without, shown);
    }
    say("menu Display WCS");
    paint();
    EXPECT_THAT(at(on_top + Math::Vector3{0, 4, 0}), Not(IsRed())) << "its YC axis";
    paint({.model_only = true});
    EXPECT_EQ(image, without);
    // The third toggle left the display on, so the view's own status must be what hides it here.
    VIEW_set_wcs_visibility_status(DSS_VIEW_ask_work_view(), false);
    EXPECT_EQ(paint_afresh(), without);
}

TEST_F(Pictures, ShowHowFacesAndSplinesAreMadeInTheViewsThatThisIsFor) {
    std::vector<std::vector<Zelt::Vec3>> points(5);
    // i / 5 picks the row and i % 5 the place in it: i = 7 adds {20, 70, 4} to points[1]. The
    // sheet starts at y = 50, clear of the plate, which ends at 40.
    for (int i = 0; i < 25; ++i) points[i / 5].push_back({20. * (i / 5), 50 + 10. * (i % 5), i % 3 * 4.});
    const tag_t wave = RM_create_entity(part, *Zelt::spline(points[1]))->tag();
    MODL_create_body(part, "Sheet", *Zelt::spline_face(points));
    // The sheet's entities are asked for right below, so the new feature has to be built first.
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t sheet = RM_ask_entities_of_feature(find("Sheet")).at(0)->tag();
    // Each row names the views in which switching the look on must change the picture. In the
    // views it leaves out, the picture must stay identical.
    const struct {
        tag_t object;
        LOOK_e look;
        std::vector<std::string> views;
    } cases[] = {{top, LOOK_u_grid, {"wireframe", "partly shaded", "face analysis"}},
                 {top, LOOK_v_grid, {"wireframe", "partly shaded", "face analysis"}},
                 {top, LOOK_face_analysis, {"face analysis"}},
                 {top, LOOK_poles, {}},  // a flat face has none
                 {top, LOOK_knots, {}},
                 {sheet, LOOK_poles, {"wireframe", "partly shaded", "shaded", "face analysis"}},
                 {sheet, LOOK_knots, {"wireframe", "partly shaded", "shaded", "face analysis"}},
                 {wave, LOOK_poles, {"wireframe", "partly shaded", "shaded", "face analysis"}},
                 {wave, LOOK_knots, {"wireframe", "partly shaded", "shaded", "face analysis"}}};
    say("view top");
    for (const std::string view : {"wireframe", "partly shaded", "shaded", "face analysis"}) {
        say("view " + view);
        const Image before = paint_afresh();
        for (const auto& row : cases) {
            LOOK_set(row.object, row.look, 1);
            EXPECT_EQ(paint_afresh() != before, std::ranges::count(row.views, view) > 0) << view << row.look;
            // Going back to the inherited value restores the picture in before. A look left on
            // would make the following rows differ for the wrong reason.
            LOOK_set(row.object, row.look, RM_inherited);
        }
    }
}

// Each face is looked at from its own side, so both face the viewer alike. The colour must
// therefore come from the direction in the model: the top is strong in channel 2, blue, and the
// bottom in channel 0, red.
TEST_F(Pictures, FaceAnalysisGoesFromBlueToRedAsAFaceTurnsFromUpToDown) {
    say("view face analysis");
    for (const auto& [face, view, strong, weak] : {std::tuple{top, "view top", 2, 0}, {bottom, "view bottom", 0, 2}}) {
        LOOK_set(face, LOOK_face_analysis, 1);
        say(view);
        paint();
        EXPECT_GT(at(on_top)[strong], 2 * at(on_top)[weak]) << view;
        LOOK_set(face, LOOK_face_analysis, 0);
    }
}

// Three lines of constant U run along the wall and rise by its 12, then two of constant V run
// round it and end at the height where they began. Mixing up the directions would change the order
// or the number of the twelves.
TEST_F(Pictures, GridLinesKeepTheirUOrTheirV) {
    const auto lines = DSS_ask_grid_lines(*TAG_ask<RM_entity>(find("Hole(4) wall")), 3, 2);
    std::vector<int> rises;  // U goes around the wall, V along it
    for (const DSS_polyline_t& line : lines)
        rises.push_back(static_cast<int>(std::lround(std::abs(line.back().z - line.front().z))));
    EXPECT_THAT(rises, ElementsAre(12, 12, 12, 0, 0));
}

TEST_F(Pictures, ShowFacetsAndEmphasisedEdgesOnlyWhereFacesAreShaded) {
    for (const char* setting : {"Show Facet Edges", "Edges Emphasis"}) {
        for (const bool is_shaded : {true, false}) {
            say(is_shaded ? "view shaded" : "view wireframe");
            const Image before = paint_afresh();
            for (const bool on : {true, false}) {
                const std::string step = std::string("set ") + setting + (on ? " on" : " off");
                // The script has to exist before the menu command opens the dialog that it
                // answers. Each setting is switched off again in the second round, which also
                // proves that the picture returns to before.
                UI_script user{{"Shaded Views", {step.c_str(), "press OK"}}};
                say("menu Shaded Views");
                EXPECT_EQ(paint_afresh() != before, on && is_shaded) << setting;
            }
        }
    }
}

// The window is 240 wide, so its sides are at -120 and 120 from the centre. An offset of -1000
// must leave the left end of the text at -120, and one of 1000 the right end, left + width, at
// 120.
TEST_F(Pictures, FieldsLieWhollyInTheWindow) {
    say("view top");
    DLG_cb_data_s* field = MT_gwif_create({{MT_LABEL, "IIIIIIIIIIIIIIIIIIII"}}, {}, {on_top, NULL_TAG, {}, true}, true);
    for (const int offset : {-1000, 1000}) {
        MT_gwif_set_position(field, {on_top, NULL_TAG, {offset, offset}, true});
        // The overlay is asked for after each move, since the copy from the round before holds the
        // old offset. Offsets and text height are in inches, hence the factor.
        const DSS_primitive_s box = DSS_ask_overlay(DSS_VIEW_ask_work_view()).at(0);
        double width, height;
        DSS_PRIM_ask_text_size(box.label, box.height * DSS_DVC_pixels_per_inch, &width, &height);
        const double left =
            MAP_abs_to_vdc(DSS_VIEW_ask_work_vseq(), on_top).x + box.offset[0] * DSS_DVC_pixels_per_inch;
        EXPECT_NEAR(offset < 0 ? left : left + width, offset < 0 ? -120 : 120, 1e-6);
    }
    MT_gwif_delete(field);
}

TEST_F(Pictures, ShowWhatIsPickedAndDrawnUnlessOnlyTheModelIsWanted) {
    say("view top");
    paint();
    const Image plain = image;
    say("pick Extrude(3) top");
    {
        // The label holds for this block, so the markers get 24 and the text drawn further down
        // does not. Deleting by 24 then takes away the markers and leaves the text.
        const DSS_TEMP_label label(24);
        DSS_TEMP_display_markers({{60, 5, 0}}, DSS_ball, {.colour = blue});  // behind the body, and on top of it
    }
    paint();
    EXPECT_THAT(at(on_top), IsOrange());
    EXPECT_THAT(at({60, 5, 0}), IsBlue());
    paint({.model_only = true});
    EXPECT_EQ(image, plain);

    say("unpick");
    DSS_TEMP_display_text("Ø8", {0, 45, 0});
    DSS_TEMP_delete_by_label(24);
    paint();
    EXPECT_THAT(at({60, 5, 0}), IsRed());
    // The pick and the markers are gone by now, so the remaining text is what makes the
    // difference.
    EXPECT_NE(image, plain);
}

TEST_F(Pictures, ABodyIsMeshedOnceHoweverOftenItIsUsedAndShown) {
    // Measured before this test paints and again near its end, because meshing a shape must not
    // alter its box.
    const auto box = *Zelt::box(TAG_ask<RM_entity>(find("Hole(4) wall"))->GetShape());
    paint();
    // Counted after the first paint, when the body already has its mesh. Showing, colouring and
    // picking its occurrences must add none.
    const std::size_t meshes = Zelt::count_meshes();
    const tag_t assembly = PART_create("row", "", PART_english);
    // The assembly is in inches: the plate's 80 mm are about 3.15, so a step of 5 keeps the three
    // apart. The probed 1.5 and 1.2 are 38.1 and 30.5 mm, close to on_top.
    for (const double x : {0, 5, 10}) ASSERT_EQ(OCC_add_instance(assembly, part, {{x, 0, 0}}), 0);
    const auto components = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(assembly));
    CONTEXT_set_root_part(assembly);
    say("view top");
    OCC_suppress_component(components[0]);
    DSS_HILT_highlight_object(OCC_find_occurrence(components[2], top));
    paint();
    EXPECT_EQ(at({1.5, 1.2, 0}), white);
    EXPECT_THAT(at({6.5, 1.2, 0}), IsRed());
    EXPECT_THAT(at({11.5, 1.2, 0}), IsOrange());
    PART_ask_shown<DisplayableObject>(components[1])->SetColor(blue);
    PART_ask_shown<DisplayableObject>(components[2])->SetBlanked(true);
    paint();
    EXPECT_THAT(at({6.5, 1.2, 0}), IsBlue());
    EXPECT_EQ(at({11.5, 1.2, 0}), white);
    EXPECT_EQ(ES_ask_entity_true_color(OCC_find_occurrence(components[1], top)), blue);
    // A colour set on the occurrence of a face wins over the one its component got above.
    LOOK_set(OCC_find_occurrence(components[1], top), LOOK_color, red);  // by the same assembly
    paint();
    EXPECT_THAT(at({6.5, 1.2, 0}), IsRed());
    EXPECT_THAT(say("pick BRACKET 2"), StartsWith("Picked"));
    EXPECT_THAT(say("hover BRACKET 2: Extrude(3) top"), "Pointing at BRACKET 2: Extrude(3) top.\n");
    EXPECT_THAT(say("pick BRACKET 3: Extrude(3) top"), HasSubstr("not shown"));
    EXPECT_EQ(Zelt::count_meshes(), meshes);
    EXPECT_EQ(Zelt::box(TAG_ask<RM_entity>(find("Hole(4) wall"))->GetShape())->b.x, box.b.x);

    CONTEXT_set_root_part(part);
    set("hole_diameter", "2");
    EXPECT_EQ(say("pick 60,5,12"), "Picked Extrude(3) top.\n");
    EXPECT_EQ(Zelt::count_meshes(), meshes);  // while nobody paints it
    // The picked face would be painted orange, and the last check expects plain red where the
    // smaller hole no longer reaches.
    say("unpick");
    say("view top");
    paint();
    EXPECT_THAT(at(in_hole), IsRed());
}

TEST_F(Pictures, EachViewHasItsRectangleAndItsOwnObjects) {
    say("view top");
    const tag_t inset = VIEW_copy_view(DSS_VIEW_ask_work_view());
    // Added to the copy alone, so the work view must go on without the datum plane.
    TAG_ask<VIEW_view>(inset)->shown.add(RM_ask_entities_of_feature(find("Datum Plane(1)")).at(0));
    LAYOUT_add_view_to_layout(DISPLAY_ask_current_layout(), inset, {0, 32000, 0, 32000});
    paint();
    EXPECT_THAT(at({30, 5, 12}), IsRed());
    EXPECT_EQ(at({72, 30, 12}), white);
    // at() works in the window's pixels and does not fit this half-size picture. Its centre is
    // (60, 45), so (62, 43) is two pixels to the right and two up, on the plate.
    paint({.width = 120, .height = 90, .view = DSS_VIEW_ask_work_view()});
    EXPECT_THAT(image.at(62, 43), IsRed());
    // Called directly, because paint() takes a return code other than 0 for a failure.
    EXPECT_EQ(CGP_create_raster_image(1, {.width = 100000}, &image), CGP_bad_size);
    EXPECT_EQ(CGP_create_raster_image(2, {}, &image), CGP_nothing_shown);
}

// Each new line lies farther out than the one before, from 500 to 1000 in x, then from 1000 to
// 2000, so it is seen if the picture is fitted afresh. After a zoom the chosen extent must hold,
// until a fit or a new layout ends that.
TEST_F(Pictures, ShowWhatIsBuiltLaterUntilSomebodyZooms) {
    body->SetColor(blue);
    double far = 0;
    for (const auto& [words, is_seen] : {std::pair{"view isometric", true},
                                         {"view top", true},
                                         {"zoom 1", false},
                                         {"view fit", true},
                                         {"layout front", true}}) {
        say(words);
        far += 500;
        RM_entity* newcomer = RM_create_entity(part, *Zelt::line({far, far, far}, {2 * far, far, far}));
        newcomer->SetColor(red);
        newcomer->SetWidth(RM_thickest);
        // Fitting may serve the picture, but the stored view must come out of painting unchanged.
        const DSS_view_s before = DSS_VIEW_ask(DSS_VIEW_ask_work_view());
        EXPECT_EQ(paint_active_window(&image), 0);
        // The two matchers have different types, so one is converted by name to give the
        // conditional a common type.
        EXPECT_THAT(image.pixels, is_seen ? Matcher<std::vector<Pixel>>(Contains(IsRed())) : Each(Not(IsRed())))
            << words;
        EXPECT_EQ(DSS_VIEW_ask(DSS_VIEW_ask_work_view()), before) << "later picks mean what they meant";
        // Hidden again, so that red in the next round can come from the next line alone.
        newcomer->SetBlanked(true);
    }
}

TEST_F(Pictures, AreFilledWhateverTheirProportions) {
    // Hides everything but the body and what belongs to a larger whole, so that nothing else
    // affects the fit.
    for (const RM_entity* entity : RM_ask_entities_of_part(part))
        if (entity != body && !entity->GetWhole()) TAG_ask<RM_entity>(entity->tag())->SetBlanked(true);
    say("view top");  // of a plate of 80 by 40
    // The tighter direction decides the scale, and the plate fills 80 percent of it. At 960 by 180
    // the height of 40 gets 144 pixels, so the width of 80 gets 288. At 180 by 960 the width
    // itself gets 144.
    for (const auto& [width, height, seen] : {std::tuple{960, 180, 288}, {180, 960, 144}}) {
        ASSERT_EQ(paint_active_window(&image, {.width = width, .height = height}), 0);
        const auto row = image.pixels.begin() + height / 2 * width;
        const auto is_red = [](const Pixel& pixel) { return Matches(IsRed())(pixel); };
        const auto first = std::find_if(row, row + width, is_red);
        // The plate is centred, so twice the distance from the middle to the first red pixel is
        // its width: 2 * (480 - 336) = 288. The tolerance leaves room for the dark outline.
        EXPECT_NEAR(2 * (width / 2 - (first - row)), seen, 4) << width;
    }
}

TEST_F(Pictures, LinesStandOutOnThePaleGroundAndNamesOnDarkFaces) {
    constexpr int pale = 216, black = 1;
    say("view top");
    say("view wireframe");
    body->SetColor(pale);
    body->SetWidth(9);
    paint();
    EXPECT_THAT(at({40, 40, 12}), IsDark());

    say("view shaded");
    body->SetColor(black);
    LOOK_set(body->tag(), LOOK_show_name, 1);
    // The body's name is already switched on here, but the view does not show names yet. The
    // difference to the next picture is therefore the lettering.
    const Image without = paint_afresh();
    say("view names");
    paint();
    int brighter = 0;
    for (std::size_t i = 0; i < image.pixels.size(); ++i) brighter += image.pixels[i][0] > without.pixels[i][0] + 100;
    EXPECT_GT(brighter, 100);
}

TEST_F(Pictures, LargeOnesLookTheSameAndAreFiner) {
    base_WCS_Display(true);
    LOOK_set(body->tag(), LOOK_show_name, 1);
    say("view names");
    for (const char* words : {"view wireframe", "view shaded"}) {
        say(words);
        say("view isometric");
        const Image usual = paint_afresh();
        paint({.width = 960, .height = 720});
        // The large picture has four times the width and height. At 48 by 36, a cell stands for 5
        // by 5 pixels of the usual one and 20 by 20 of the other, so lines, names and axes must
        // have grown along with the model.
        const Image both[] = {scaled(usual, 48, 36), scaled(image, 48, 36)};  // so that the samples don't matter
        int most = 0;
        for (std::size_t i = 0; i < both[0].pixels.size(); ++i)
            for (const int channel : {0, 1, 2})
                most = std::max(most, std::abs(both[0].pixels[i][channel] - both[1].pixels[i][channel]));
        EXPECT_LT(most, 25) << words;
    }
    const Zelt::Shape& rim = TAG_ask<RM_entity>(find("Extrude(3) top / Hole(4) wall"))->GetShape();
    const auto count_points = [&](Zelt::Fineness fineness) {
        return (*Zelt::mesh(body->GetShape(), fineness))->of(rim).points.size();
    };
    EXPECT_GT(count_points(Zelt::for_paper), 2 * count_points(Zelt::for_the_screen));
}

TEST_F(Pictures, ADrawingShowsVisibleLinesWhereItsViewsStand) {
    const tag_t sheet = DWG_create_drawing(part, "Sheet 1", 297, 210);
    const tag_t below =
        DWG_add_member_view(sheet, "Below", DSS_VIEW_ask_3x3(ES_find_existing_view(part, "Bottom")), 2, {150, 100, 0});
    body->SetWidth(9);
    say("view Sheet 1");
    say("view fit");
    paint();
    // Two steps: from the model to its place on the sheet, then from the sheet to a pixel. The
    // second needs the drawing to be the work view, as it is since "view Sheet 1".
    const auto seen = [&](const Point3& point) { return at(MAP_model_point_to_drawing_view(below, point)); };
    EXPECT_THAT(seen({40, 40, 0}), IsDark());
    EXPECT_THAT(seen({24, 20, 0}), IsDark());
    // A point inside a face stays white, since the drawing consists of lines.
    EXPECT_EQ(seen(on_top), white);
    EXPECT_EQ(seen({70, 20, 12}), white);  // the pocket is on the other side
    EXPECT_THAT(DSS_VIEW_ask_shown(below), ElementsAre(Field(&DSS_shown_s::object, body))) << "no sketches and points";
    set("width", "95");
    paint();
    // The right-hand edge has moved to x = 95, so the drawing must follow the changed model.
    EXPECT_THAT(seen({95, 20, 0}), IsDark());
}

TEST_F(Pictures, AreWrittenAsPngOrJpegOrNotAtAll) {
    const std::string folder = CFI_ask_temporary_directory() + "/";
    EXPECT_THAT(say("picture " + folder + "nowhere/a.png"), HasSubstr("was not written"));
    EXPECT_THAT(say("picture " + folder + "a.txt"), HasSubstr(".png or .jpg"));

    std::string png, jpeg;
    say("view fit");
    say("picture " + folder + "a.png");
    say("picture " + folder + "a.jpg");
    ASSERT_EQ(CFI_read_file(folder + "a.png", &png) + CFI_read_file(folder + "a.jpg", &jpeg), 0);
    // Not through paint(), which sets its own background: the file was written with the default
    // one. PNG loses nothing and must match exactly, while JPEG is checked for the kind of colour.
    ASSERT_EQ(CGP_create_raster_image(DSS_DVC_main_window, {}, &image), 0);
    EXPECT_EQ(Pixelio::from_png(png), image);
    image = Pixelio::from_jpeg(jpeg).value();
    EXPECT_THAT(at(on_top), IsRed());

    std::string huge = jpeg;
    // FF C0 starts the JPEG frame header. Two marker bytes, two of length and one of precision
    // come first, so at + 5 stand height and width, both set to 32767 here.
    huge.replace(jpeg.find("\xFF\xC0") + 5, 4, "\x7F\xFF\x7F\xFF");
    for (const std::string& damaged :
         {std::string(), jpeg.substr(0, jpeg.size() / 2), png.substr(0, png.size() / 2), huge}) {
        EXPECT_FALSE(Pixelio::from_jpeg(damaged));
        EXPECT_FALSE(Pixelio::from_png(damaged));
    }
}

// Nothing is painted before the request, as a finished mesh could be used again and nothing would
// be missing. The second picture proves that an interrupted mesh is not kept as if it were
// complete.
TEST_F(Pictures, TellWhatTheyLackAndAreWholeTheNextTime) {
    const std::string picture = "picture " + CFI_ask_temporary_directory() + "/a.png";
    ABORT_request();  // as the user does while the body is meshed
    EXPECT_THAT(say(picture), HasSubstr("missing"));
    ABORT_clear_abort();
    EXPECT_THAT(say(picture), Not(HasSubstr("missing")));
}

}  // namespace
