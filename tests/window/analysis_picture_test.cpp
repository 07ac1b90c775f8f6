// Analysis objects in the graphics window: painted, fitted and picked like all others.
#include "corebase/cfi.h"
#include "modelstore/part_file.h"
#include "numerix/to_zelt.h"
#include "occtree/occ.h"
#include "shapeops/ao_draw.h"
#include "tests/window/window.h"
#include "viewkit/cgp.h"
#include "viewkit/dss_attr.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/map.h"
#include "viewkit/shown.h"
#include "viewkit/view.h"

using namespace testing;
using namespace QDS;
using Math::Point3;
using Pixelio::Pixel;

namespace {

constexpr Pixel white{255, 255, 255};
// The margins leave room for shading and still rule out grey: equal channels fail in all three
// matchers, while 100,200,100 is green because 200 exceeds 160 on both sides.
MATCHER(IsGreen, "") { return arg[1] > arg[0] + 60 && arg[1] > arg[2] + 60; }
MATCHER(IsBlue, "") { return arg[2] > arg[0] + 60 && arg[2] > arg[1] + 60; }
MATCHER(IsOrange, "") { return arg[0] > arg[1] + 40 && arg[1] > arg[2] + 40; }

class AnalysisPictures : public Bracket {
protected:
    AnalysisPictures() {
        DSS_DVC_resize_window(DSS_DVC_main_window, 400, 300);
        say("view top");
        // A needle is as long as the scale times the curvature. With a radius of 4 that is 16 *
        // 1/4 = 4, one radius, so reversed needles end at the centre, where at(centre) looks for
        // them.
        AO* comb =
            AO::Create({rim}, CAAO_PARM_s{.shows_combs = true,
                                          .scale = form->radius * form->radius,  // the needles meet in the middle
                                          .density = 60,
                                          .is_reversed = true});
        comb->SetName("Comb");
        analysis = comb->tag();
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    // Paints a new picture on each call, so a change to the model or the selection shows without a
    // separate redraw. View coordinates count from the middle of the picture with y upwards, but
    // rows count downwards, hence the minus before vdc.y.
    static Pixel at(const Point3& point) {
        Pixelio::Image image;
        EXPECT_EQ(CGP_create_raster_image(DSS_DVC_main_window, {.background = {{1, 1, 1}}}, &image), 0);
        const Point3 vdc = MAP_abs_to_vdc(DSS_VIEW_ask_work_vseq(), point);
        return image.at(static_cast<int>(image.width / 2 + vdc.x), static_cast<int>(image.height / 2 - vdc.y));
    }

    // These initialisers run in the order of declaration, after Bracket is built and before the
    // constructor's body. Each uses the one before it, and the body needs form, so they can't be
    // reordered.
    const tag_t rim = find("Extrude(3) top / Hole(4) wall");
    const Zelt::Result<Zelt::Form> form = Zelt::form(TAG_ask<RM_entity>(rim)->GetShape());
    const Point3 centre = Math::to_point(form->at.origin);
    tag_t analysis = NULL_TAG;
};

TEST_F(AnalysisPictures, ShowNeedlesInTheColoursThatTheirObjectWasGiven) {
    EXPECT_THAT(at(centre), IsGreen());
    OBJ_PREFS_ao_data_s looks = OBJ_PREFS_get_ao_data();
    looks[OBJ_caao] = looks[OBJ_caao + 3] = 6;
    OBJ_MOD_set_ao_data(looks);
    // The object was made under the earlier preferences, so it is brought up to date before the
    // next picture is judged.
    OBJ_MOD_ao_modify_update({analysis});
    EXPECT_THAT(at(centre), IsBlue());
    say("pick Comb");
    EXPECT_THAT(at(centre), IsOrange());
    say("unpick");
    TAG_ask<AO>(analysis)->SetBlanked(true);
    // Looking down the hole there is only background once the needles are gone, so exact white is
    // expected, not just the absence of orange.
    EXPECT_EQ(at(centre), white);
}

TEST_F(AnalysisPictures, AreHiddenByFacesUnlessTheyShowThrough) {
    say("view bottom");
    // With a radius of 4 this point is 7 from the centre. Needles turned outwards reach from 4 to
    // 8, so they cross it on the top side, with the body between them and a view from below.
    const Point3 rim_from_below = centre + Math::Vector3{form->radius + 3, 0, 0};
    // The parameters are a copy. A change to them counts only after SetParms() has taken them
    // back.
    auto parms = TAG_ask<AO>(analysis)->GetParms<CAAO_PARM_s>();
    parms.is_reversed = false;
    TAG_ask<AO>(analysis)->SetParms(parms);
    EXPECT_THAT(at(rim_from_below), Not(IsGreen()));
    DSS_ATTR_set_show_through_by_entity_type(RM_analysis, AO_curve_curvature, true);
    EXPECT_THAT(at(rim_from_below), IsGreen());
}

TEST_F(AnalysisPictures, AreFittedAndPickedWithTheirNeedles) {
    auto parms = TAG_ask<AO>(analysis)->GetParms<CAAO_PARM_s>();
    parms.is_reversed = false;
    parms.scale *= 100;
    TAG_ask<AO>(analysis)->SetParms(parms);
    const auto box = DSS_VIEW_ask_box_of_shown(DSS_VIEW_ask_work_view(), true);
    // The needles are now 100 radii long and start one radius from the centre, so the box spans 2
    // * 101 = 202 radii, or 808 for a radius of 4.
    EXPECT_NEAR(box->high.x - box->low.x, 202 * form->radius, 1);
    say("pick box -10,-10,-10 90,60,30");
    EXPECT_FALSE(PSCM_is_on_list(analysis)) << "its needles reach out of the box";
    say("pick box -900,-900,-10 900,900,30");
    EXPECT_TRUE(PSCM_is_on_list(analysis));
}

TEST_F(AnalysisPictures, ColoursOfAFaceHideNoNeedlesBeforeIt) {
    const Point3 in_front = centre + Math::Vector3{form->radius + 3, 0, 0};
    auto parms = TAG_ask<AO>(analysis)->GetParms<CAAO_PARM_s>();
    parms.is_reversed = false;  // over the top
    TAG_ask<AO>(analysis)->SetParms(parms);
    EXPECT_THAT(at(in_front), IsGreen());
    // The coloured face lies in the same plane as the needles, so its paint could cover them. The
    // last check, about 20 from the centre and past the needles' ends, proves that the green comes
    // from them and not from the face.
    AO::Create({find("Extrude(3) top")}, DRAO_PARM_s{.positive_limit = 3, .positive_outside = {.color = 181}});
    EXPECT_THAT(at(in_front), IsGreen());
    EXPECT_THAT(at(in_front + Math::Vector3{10, 10, 0}), Not(IsGreen()));
}

TEST_F(AnalysisPictures, ColoursCoverACurvedFaceAlsoInALargePicture) {
    // All four regions get the same colour, so the face is green whatever the sign or size of its
    // deviation.
    const tag_t blend = find("Edge Blend(6) (Extrude(3) side 2 / side 3)");
    constexpr DRAO_PARM_s::Region green{.color = 19};
    AO::Create(
        {blend},
        DRAO_PARM_s{
            .positive_outside = green, .positive_inside = green, .negative_outside = green, .negative_inside = green});
    say("view right");
    say("zoom 30 at 78.24264,38.24264,6");  // its middle
    // Every pixel must be green, which is why the view is zoomed until the face fills it. At 1600
    // by 1200 a gap in the colour would be four times as wide in pixels as at 400 by 300.
    for (const int size : {1, 4}) {
        Pixelio::Image image;
        ASSERT_EQ(CGP_create_raster_image(1, {.width = 400 * size, .height = 300 * size}, &image), 0);
        EXPECT_THAT(image.pixels, Each(IsGreen())) << size;
    }
}

TEST_F(AnalysisPictures, LookTheSameAfterSavingAndOpening) {
    AO::Create({find("Extrude(3) top")}, DRAO_PARM_s{.positive_limit = 3, .positive_outside = {.color = 181}});
    AO::Create({find("Hole(4) wall")}, FCAO_PARM_s{.curvature = FCAO_PARM_s::least});
    // Sets the view itself, so that both pictures are taken from the same side, whatever view the
    // opened part starts with.
    const auto paint = [] {
        say("view trimetric");
        Pixelio::Image image;
        EXPECT_EQ(CGP_create_raster_image(DSS_DVC_main_window, {.background = {{1, 1, 1}}}, &image), 0);
        return image.pixels;
    };
    const auto before = paint();
    const std::string file = testing::TempDir() + "/analyses.prt";
    ASSERT_EQ(PART_save_as(part, file), 0);
    PART_close(part);
    tag_t opened = NULL_TAG;
    ASSERT_EQ(PART_load(file, &opened, nullptr), 0);
    CFI_delete_file(file);
    CONTEXT_set_root_part(opened);
    // Comparing inside EXPECT_TRUE keeps the pixels out of the message when the pictures differ.
    EXPECT_TRUE(paint() == before);
}

TEST_F(AnalysisPictures, StandWhereTheirComponentIs) {
    const tag_t assembly = PART_create("turned", "", PART_english);
    const Math::Matrix3 quarter{{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}};
    ASSERT_EQ(OCC_add_instance(assembly, part, {{1, 2, 0}, quarter}), 0);
    CONTEXT_set_root_part(assembly);
    say("view top");
    say("view fit");
    // The assembly is in inches and the part in millimetres, hence 25.4. The quarter turn takes x
    // to y and y to -x before the shift by 1,2. A centre at 20,20,12 thus lands at about
    // 0.213,2.787,0.472.
    EXPECT_THAT(at({1 - centre.y / 25.4, 2 + centre.x / 25.4, centre.z / 25.4}), IsGreen());
    EXPECT_THAT(say("pick BRACKET: Comb"), StartsWith("Picked"));
}

}  // namespace
