// "Create Section": where the sections stand, and what the dialog leaves behind.
#include "qdutilsint/analysis/create_section.h"

#include "application/sample_part.h"
#include "modelstore/context.h"
#include "modelstore/update.h"
#include "numerix/rotation.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "qdutilsint/help/help.h"
#include "shapeops/ao_draw.h"
#include "tests/support/model.h"
#include "tests/support/script.h"
#include "viewkit/wcs_events.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_codes.h"

using namespace QDS;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// Plays scripts of user input against the "Create Section" dialog and examines the analysis that
// results. Tests hand their steps to run(), which opens the dialog on named faces, and read the
// parameters back with ask() afterwards, or with shown() from a step while the dialog is still
// open. The part is made and displayed in the constructor, before a dialog can open. What a dialog
// accepts is carried into the next one, so the tests that call run() several times depend on the
// order of those calls.
class CreateSection : public Model {
protected:
    CreateSection() {
        DLOG_register_ui_component();
        part = create_shapes_part();
        CONTEXT_set_root_part(part);
    }

    // Looks up the faces by name, lets the script act as the user while the dialog runs, and then
    // updates the model so that the analysis can be examined. The result is null if nothing was
    // applied or accepted, so a test that expects an analysis must not cancel without applying
    // first. The dialog's own answer is kept in response.
    AO* run(std::initializer_list<UI_script::Act> acts, const std::vector<const char*>& faces = {"Cylinder(1) side"}) {
        std::vector<tag_t> tags;
        for (const char* face : faces) tags.push_back(find(face)->tag());
        const UI_script user(acts);
        HELP_push_context("sections");
        AO* made = nullptr;
        const bool is_made = ssao_create_one_ssao_dlg(static_cast<int>(tags.size()), tags.data(), &made, &response);
        EXPECT_EQ(is_made, made != nullptr);
        UPDATE_do_update();
        return made;
    }
    static SSAO_PARM_s ask(const AO* made) { return made->GetParms<SSAO_PARM_s>(); }
    std::vector<AO*> analyses() const { return AO_ask_analyses_of_part(part); }
    // Takes the first analysis of the part, which is the dialog's own only as long as no earlier
    // one exists. After a second run() a test has to look elsewhere, as with analyses().back().
    // Without an analysis at() throws.
    SSAO_PARM_s shown() const { return ask(analyses().at(0)); }

    static void move_wcs(const WCS_s& to) {
        // The move has to be worked out while wcs still holds the old system; the listeners are
        // called only once it holds the new one.
        WCS_move_s move = WCS_ask_move(wcs, to);
        wcs = to;
        CALLBACK_call_list(WCS_changed_reason(), &move);
    }

    int response = 0;
};

double distance(const Math::Vector3& a, const Math::Vector3& b) { return VEC3_mag(a - b); }

TEST_F(CreateSection, NeedsFaces) {
    AO* made = nullptr;
    EXPECT_FALSE(ssao_create_one_ssao_dlg(0, nullptr, &made, &response));
    EXPECT_EQ(response, MT_OK);
    // A count of 1 without tags, and without a place for the result, has to be refused too.
    EXPECT_FALSE(ssao_create_one_ssao_dlg(1, nullptr, nullptr, &response));
    EXPECT_THAT(analyses(), IsEmpty());
}

TEST_F(CreateSection, KeepsWhatWasAppliedAndNothingElse) {
    EXPECT_FALSE(run({{"Create Section", {"set Density 20", "press Cancel"}}}));
    EXPECT_EQ(response, MT_CANCEL);
    EXPECT_THAT(analyses(), IsEmpty());
    // The density of 30 is applied and survives the Cancel, which drops only the later 40. So
    // run() returns an analysis here although the dialog ends with Cancel.
    const AO* applied = run({{"Create Section", {"set Density 30", "press Apply", "set Density 40", "press Cancel"}}});
    ASSERT_TRUE(applied);
    EXPECT_EQ(ask(applied).density, 30);
}

TEST_F(CreateSection, BeginsAsItWasLeftButWithoutAProfile) {
    run({{"Create Section",
          {"set Section Type Radial Planes", "set Specify Rotation Axis X-axis", "set Position 30", "set Density 12",
           "press OK"}}});
    // Nothing is set in this second dialog, so each value checked below can only come from what
    // the first one accepted.
    const SSAO_PARM_s again = ask(run({{"Create Section", {"press OK"}}}));
    EXPECT_EQ(again.type, SSAO_PARM_s::radial);
    EXPECT_EQ(again.position, 30);
    EXPECT_EQ(again.density, 12);
    EXPECT_EQ(distance(again.axis_direction, {1, 0, 0}), 0);

    const AO* across = run({{"Create Section", {"set Section Type Perpendicular to Curve"}},
                            {"Class Selection", {"pick rail", "press OK"}},
                            {"Create Section", {"press OK"}}},
                           {"Body(8) face 1"});
    EXPECT_EQ(ask(across).type, SSAO_PARM_s::across_profile);
    // The dialog before ended with a section across a curve. That curve isn't carried over, so the
    // type falls back to parallel planes.
    EXPECT_EQ(ask(run({{"Create Section", {"press OK"}}})).type, SSAO_PARM_s::parallel);
}

TEST_F(CreateSection, RemembersOnlyWhatWasAccepted) {
    // Apply counts as accepting: 12 is remembered, while the 20 set after it is lost with the
    // Cancel. The next dialog is cancelled without Apply, so neither its type nor its 30 may show
    // up in the third.
    run({{"Create Section", {"set Density 12", "press Apply", "set Density 20", "press Cancel"}}});
    run({{"Create Section", {"set Section Type Radial Planes", "set Density 30", "press Cancel"}}});
    const SSAO_PARM_s again = ask(run({{"Create Section", {"press OK"}}}));
    EXPECT_EQ(again.type, SSAO_PARM_s::parallel);
    EXPECT_EQ(again.density, 12);
}

TEST_F(CreateSection, TakesNoAngleForALength) {
    // Makes a step that compares the position at the moment the script reaches it. The wanted
    // value is captured by copy because the step runs after this call has returned.
    const auto position = [this](double wanted) { return [=, this] { EXPECT_EQ(shown().position, wanted); }; };
    // 7 is a length and 60 an angle. Each type keeps its own position: radial planes begin at 0
    // instead of 7, and going back and forth brings up 7 and 60 again.
    run({{"Create Section",
          {"set Position 7", "set Section Type Radial Planes", position(0), "set Position 60",
           "set Section Type Parallel Planes", position(7), "set Section Type Radial Planes", position(60),
           "press OK"}}});
    // This dialog begins with radial planes at 60. Changing to parallel planes must give 0, not
    // the 60 taken as a length.
    run({{"Create Section", {"set Section Type Parallel Planes", "press OK"}}});
    EXPECT_EQ(ask(analyses().back()).position, 0) << "also in the next dialog";
}

TEST_F(CreateSection, FollowsTheWorkCoordinateSystemThatIsMovedMeanwhile) {
    const WCS_s before = wcs;
    // While the Point dialog is open, the menu command for the coordinate system is refused. Back
    // in the main dialog it works: dragging by 5 raises the base plane to a height of 5, and the
    // Cancel at the end also takes back the move of the coordinate system.
    run({{"Create Section", {"press Point Constructor"}},
         {"Point", {[] { EXPECT_THROW(UI_do("menu WCS Dynamics"), UI_refused) << "it asks first"; }, "press Cancel"}},
         {"Create Section", {"menu WCS Dynamics"}},
         {"WCS Dynamics", {"view trimetric", "drag arrow 3 by 5", "press OK"}},
         {"Create Section", {[this] { EXPECT_NEAR(shown().plane_point.z, 5, 1e-9); }, "press Cancel"}}});
    EXPECT_EQ(wcs.origin, before.origin) << "it is a step of this dialog's";
}

TEST_F(CreateSection, IsAsLongInTheNextPartWhateverItsUnit) {
    run({{"Create Section", {"set Specify Parallel Plane XC Constant", "set Position 5.08", "press OK"}}});
    part = create_inch_part();
    CONTEXT_set_root_part(part);
    // The length of 5.08 mm was accepted in a metric part; 5.08 / 25.4 gives 0.2 inches. The
    // tolerance is for the rounding of the conversion.
    EXPECT_NEAR(ask(run({{"Create Section", {"press OK"}}})).position, 0.2, 1e-12);
}

TEST_F(CreateSection, StandsAcrossOneProfileOnly) {
    // Cancelling the selection of a curve puts the type back to parallel planes. Picking two
    // curves brings up a message that bears the dialog's title, which is why two entries of that
    // name follow each other. After it the analysis has no guide curve, and OK makes parallel
    // planes.
    const AO* made =
        run({{"Create Section", {"set Section Type Perpendicular to Curve"}},
             {"Class Selection", {"press Cancel"}},
             {"Create Section",
              {[this] { EXPECT_EQ(shown().type, SSAO_PARM_s::parallel); }, "set Section Type Perpendicular to Curve"}},
             {"Class Selection", {"pick rail", "pick wave", "press OK"}},
             {"Create Section", {"press OK"}},  // the message
             {"Create Section", {[this] { EXPECT_THAT(analyses()[0]->GetGuides(), IsEmpty()); }, "press OK"}}});
    EXPECT_EQ(ask(made).type, SSAO_PARM_s::parallel);
}

TEST_F(CreateSection, PutsTheBaseWhereThePointIs) {
    // Counted before the dialog opens, so that the one object more at the end can only be the
    // analysis itself.
    const std::size_t objects = RM_ask_entities_of_part(part).size();
    const AO* made =
        run({{"Create Section", {"press Point Constructor"}},
             {"Point", {"set Z 12", "press OK"}},
             {"Create Section",
              {[this] { EXPECT_NEAR(shown().position, 12, 1e-9); }, "set Specify Parallel Plane XC Constant",
               [this] { EXPECT_NEAR(shown().position, 0, 1e-9) << "the point stays on the base plane"; },
               "set Specify Parallel Plane ZC Constant", "set Density 10", "press OK"}}});
    int through_point = 0;
    // Each section is measured at the middle of its first track. Exactly one may lie at a height
    // of 12, which shows that the sections are still laid out from the point after the changes of
    // plane and density.
    for (const AO_tracks_t& section : AO_ask_sections(*made))
        through_point += std::abs(section[0](0.5).point.z - 12) < 1e-6;
    EXPECT_EQ(through_point, 1);
    EXPECT_EQ(RM_ask_entities_of_part(part).size(), objects + 1) << "no point stays behind";
}

TEST_F(CreateSection, TurnsAboutTheNormalOfAPlaceOnAFace) {
    const AO* made =
        run({{"Create Section",
              {"set Section Type Radial Planes", "set Specify Rotation Axis Surface Face", "press Point on Surface"}},
             {"Point on Surface", {"pick Cylinder(1) side at 0,10,20"}},
             {"Create Section", {"press OK"}}});
    // At 0,10,20 the side of the cylinder faces along +Y, so the axis must pass through the picked
    // place in the direction 0,1,0.
    const SSAO_PARM_s parms = ask(made);
    EXPECT_NEAR(VEC3_mag(parms.axis_point - Math::Point3{0, 10, 20}), 0, 1e-6);
    EXPECT_NEAR(distance(parms.axis_direction, {0, 1, 0}), 0, 1e-6);
}

TEST_F(CreateSection, KeepsOneFace) {
    // Unpicking the only face is refused with a message in the status area. With the cone's face
    // added there are two, so the second unpick can take one away and still leave one.
    const AO* made = run(
        {{"Create Section",
          {"unpick Cylinder(1) side", [] { EXPECT_EQ(MT_ask_status_area(), "At least one face should be selected"); },
           "pick Cone(2) side", "unpick", "press OK"}}});
    EXPECT_THAT(made->GetTargets(), SizeIs(1));
    // The seven are the cylinder's side that run() starts with and six faces of the extrusion.
    // Unpicking the feature takes the six away together, which leaves one.
    EXPECT_THAT(run({{"Create Section", {"pick Extrude(5)", "press OK"}}})->GetTargets(), SizeIs(7))
        << "a feature stands for its faces";
    EXPECT_THAT(run({{"Create Section", {"pick Extrude(5)", "unpick Extrude(5)", "press OK"}}})->GetTargets(),
                SizeIs(1));
}

TEST_F(CreateSection, FollowsTheWorkCoordinateSystem) {
    // Turns the axes about the present origin and leaves the origin where it is. It reads wcs at
    // each call, so a turn by -30 after one by 30 leads back to the start.
    const auto turned = [](double degrees, const Math::Vector3& axis) {
        const Math::Matrix3 turn = MTX3_rot_about_axis(axis, degrees * std::numbers::pi / 180);
        return WCS_s{wcs.origin, {turn * wcs.axes.x, turn * wcs.axes.y, turn * wcs.axes.z}};
    };
    const auto direction = [this] { return shown().plane_normal; };
    run({{"Create Section",
          {[&] {
               move_wcs({{0, 0, 5}, wcs.axes});
               move_wcs(turned(30, {1, 0, 0}));
               EXPECT_EQ(shown().plane_point.z, 5);
               EXPECT_NEAR(distance(direction(), wcs.axes.z), 0, 1e-12) << "ZC Constant stays across ZC";
               move_wcs(turned(-30, {1, 0, 0}));
           },
           "set Specify Parallel Plane General Plane"}},
         {"General Plane", {"pick Extrude(5) top", "press OK"}},
         {"Create Section",
          {[&] {
               const Math::Point3 before = shown().plane_point;
               move_wcs(turned(90, {1, 0, 0}));  // about an axis at the height of 5
               EXPECT_NEAR(distance(direction(), {0, -1, 0}), 0, 1e-12);
               // A quarter turn about X through the height of 5 takes y to the height above that
               // axis. A point at y therefore ends up at 5 + y, and the normal 0,0,1 becomes
               // 0,-1,0.
               EXPECT_NEAR(shown().plane_point.z, 5 + before.y, 1e-9);
               move_wcs(turned(-90, {1, 0, 0}));
           },
           "set Section Type Radial Planes", "set Specify Rotation Axis Z-axis",
           [&] {
               const double before = shown().position;
               move_wcs(turned(100, {0, 0, 1}));
               // A plane through the axis is the same plane after half a turn, so the angle is
               // brought back by 180: a position of 0, for instance, becomes -80 after a turn by
               // 100.
               EXPECT_NEAR(shown().position, before + 100 - 180, 1e-9);
           },
           "press OK"}}});
}

TEST_F(CreateSection, ChangesNothingOfAnAnalysisThatIsOnlyLookedAt) {
    // The values are unusual on purpose: if the dialog wrote its own settings into the picked
    // analysis, the comparison with the copy in before would show it.
    const SSAO_PARM_s parms{.plane_point = {1, 2, 300}, .type = SSAO_PARM_s::parallel, .position = 77.25, .density = 3};
    AO* older = AO::Create({find("Cone(2) side")->tag()}, parms);
    const AO_values_t before = older->GetSettings();
    const std::string pick = "pick " + older->GetUserObjectName();
    run({{"Create Section", {pick.c_str(), "press OK"}}});
    EXPECT_EQ(older->GetSettings(), before);
    EXPECT_THAT(older->GetTargets(), SizeIs(1));
}

}  // namespace
