// The dialogs of Simplify Body, on the bracket: a plate of 80 x 40 x 12 with a hole, a pocket and four round corners.
#include "qdutilsint/simplify/simplify_body.h"

#include <numbers>

#include "application/features/simplify_body.h"
#include "application/start.h"
#include "featureops/datum.h"
#include "featureops/history.h"
#include "featureops/simplify.h"
#include "modelstore/solid_pieces.h"
#include "shapeops/ao.h"
#include "tests/support/bracket.h"
#include "tests/support/script.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_change.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/session/answer.h"
#include "widgetry/session/simplify_body.h"

using namespace QDS;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

// Plays scripted users through the Simplify Body dialogs and judges the outcome by the body's
// volume, the highlights, the undo marks and the texts shown. A test lists the dialogs it expects
// in a UI_script, then calls UI_SIMPL_create_feature or edit_simplify_body, which use up the
// entries in order; steps such as shows() run while a dialog is up. The volumes follow from the
// plate: 38400 with sharp corners, 38029.168 with round ones, and 36772.531 when the pocket is
// there as well. SimplifyBody holds the common helpers, and Imprints adds datum planes that split
// faces to give new boundaries.
constexpr char title[] = "Simplify Body", edit_title[] = "Edit Simplify Body";

class SimplifyBody : public Bracket {
protected:
    // Finds the body through the top of the extrusion at each call, so it can only be used while
    // that face is kept.
    double volume() const {
        return mass(TAG_ask<RM_entity>(ES_solid_ask_body(find("Extrude(3) top")))->GetShape())->amount;
    }
    // The step runs when the dialog appears, long after this call, so it holds its own copy of the
    // text.
    static UI_script::Step shows(std::string text) {
        return [=] { EXPECT_THAT(UI_show().back(), HasSubstr(text)); };
    }
    // Null if the latest feature isn't a MODL_feature; the callers use the answer without
    // checking. It changes with each feature that is added, so a test that copies features must
    // remember its own beforehand.
    MODL_feature* last() const { return dynamic_cast<MODL_feature*>(FREC_ask_features_of_part(part).back()); }
    // Takes out the hole of diameter 8 and leaves the pocket. Apply creates the feature and opens
    // the dialog anew, which is why a second entry cancels and the answer is MT_CANCEL in spite of
    // the new feature.
    static void remove_small_holes() {
        const UI_script user{
            {title,
             {"pick Extrude(3) top", "set Automatic Hole Removal on", "set Hole Dia Less Than 10", "press Apply"}},
            {title, {"press Cancel"}}};
        EXPECT_EQ(UI_SIMPL_create_feature(nullptr), MT_CANCEL);
    }

    const RM_entity* copy_all() const {  // answers the other body
        std::vector<tag_t> features;
        for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part)) features.push_back(feature->tag());
        MODL_history_copy copy(part);
        // Each parameter is made again under a name ending in _copy, so the copied features don't
        // share expressions with the originals.
        copy.copy(MODL_history_copy::ask_copiable(features, part), {}, [&](const EXP_generic* parameter) {
            return EXP_create(part, parameter->GetVarName() + "_copy", parameter->GetFormula());
        });
        EXPECT_EQ(UPDATE_do_update(), 0);
        // If nothing had been copied, last() would be the original, and its body would pass for
        // the copy.
        EXPECT_NE(last()->tag(), features.back());
        return last()->GetBody();
    }

    // Members are set up in this order, so the session exists before volume() is called for whole.
    const Session session;
    const double whole = volume();
};

TEST_F(SimplifyBody, HolesBelowADiameterGo) {
    // Empties what was gathered earlier, so that the check below sees the answers of this
    // operation alone.
    UI_take_answers();
    remove_small_holes();
    EXPECT_THAT(UI_take_answers(), HasSubstr("The simplification operation removed 1 faces.\n12 faces remain."));
    // Only the hole is filled: radius 4 through a height of 12 adds about 603.186 to the 36169.345
    // of the whole bracket.
    EXPECT_NEAR(volume(), 36772.531, 0.001);
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
    EXPECT_EQ(UNDO_undo_latest(), title);
    // Undoing alone doesn't rebuild the body; the volume is right only after the update.
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(volume(), whole, 0.001);
}

TEST_F(SimplifyBody, OkLeadsThroughTheStepsBeforeItCreates) {
    const UI_script user{
        {title,
         {"pick Extrude(3) top", "set Automatic Hole Removal on", "set Hole Dia Less Than hole_diameter * 3",
          "press OK", "press OK", "press OK", "press OK"}}};
    EXPECT_EQ(UI_SIMPL_create_feature(nullptr), MT_OK);
    EXPECT_NEAR(volume(), 38029.168, 0.001);
}

TEST_F(SimplifyBody, OkTellsWhatIsMissingOnceAllStepsWereSeen) {
    const auto tells = [](const char* text) { return [=] { EXPECT_THAT(MT_ask_status_area(), HasSubstr(text)); }; };
    const UI_script user{
        {title,
         {"pick Extrude(3) top", "press OK", "press OK", "press OK", tells("A boundary is missing"), "press Cancel"}}};
    EXPECT_EQ(UI_SIMPL_create_feature(nullptr), MT_CANCEL);
}

TEST_F(SimplifyBody, AllThatIsRoundGoes) {
    SIMPL_definition_s definition{.retained = {top, bottom}};
    // Collects the edges next to a face that doesn't come from the extrusion: those of the hole,
    // the pocket and the round corners. An edge between two such faces, like the one at the
    // pocket's bottom, gets into the list twice.
    for (const RM_entity* edge : RM_ask_entities_of_body(ES_solid_ask_body(top)))
        for (const tag_t face : ES_ask_faces_of_edge(edge->tag()))
            if (TAG_ask<RM_entity>(face)->GetFeature()->GetUserObjectName() != "Extrude(3)")
                definition.boundary_edges.push_back(edge->tag());
    // A diameter of 0 matches no hole, so the edges alone decide what goes.
    definition.hole_diameter = EXP_create(part, "none", "0");
    SIMPL_outcome_s outcome;
    EXPECT_EQ(SIMPL_create_simplify_feature(definition, &outcome), 0);
    // 80 x 40 x 12 = 38400: the sides are extended until they meet in sharp corners. The seven
    // faces removed are four corners, the hole's wall and the pocket's wall and bottom; the six of
    // a plain block remain.
    EXPECT_NEAR(volume(), 38400, 1e-6);
    EXPECT_EQ(outcome.remaining, 6);
    EXPECT_EQ(outcome.removed, 7);
}

TEST_F(SimplifyBody, ABoundaryFaceBringsItsEdgesAndIsRetained) {
    const UI_script user{
        {title,
         {"set Automatic Hole Removal on", "pick Extrude(3) top", "set Selection Steps Boundary Faces",
          "pick Extrude(3) side 1", shows("1 selected"), "set Selection Steps Boundary Edges", shows("4 selected"),
          "set Selection Steps Retained Faces", shows("2 selected"), "set Selection Steps Boundary Faces",
          "unpick Extrude(3) side 1", "set Selection Steps Boundary Edges", shows("0 selected"), "press Cancel"}}};
    EXPECT_EQ(UI_SIMPL_create_feature(nullptr), MT_CANCEL);
    // Point(8) is the last feature of the bracket itself, so nothing was added.
    EXPECT_EQ(last()->GetUserObjectName(), "Point(8)");
    EXPECT_EQ(UNDO_undo_latest(), "");  // nothing has changed
}

TEST_F(SimplifyBody, ANamedDiameterServesOneFeatureAfterAnother) {
    const UI_script user{
        {title,
         {"pick Extrude(3) top", "set Automatic Hole Removal on", "set Hole Dia Less Than limit=10", "press Apply"}},
        {title, {"set Hole Dia Less Than most=25", "press Apply"}},
        {title, {shows("Hole Dia Less Than: 25"), "press Cancel"}}};
    EXPECT_EQ(UI_SIMPL_create_feature(nullptr), MT_CANCEL);
    EXPECT_NEAR(volume(), 38029.168, 0.001);
    EXPECT_EQ(last()->GetExpression("hole_diameter")->GetVarName(), "most");
}

TEST_F(SimplifyBody, RecordedMacrosTellTheDiameterFromOtherFields) {
    UICOMP_simplify_body mould{.ask_field_context = [](int) { return "MOULD"; }};
    // Without a command the field goes by SIMPLIFY_BODY; a command that has ask_field_context
    // supplies the name itself.
    const std::pair<UICOMP_simplify_body*, std::string> cases[] = {{nullptr, "SIMPLIFY_BODY"}, {&mould, "MOULD"}};
    MT_set_macro_in_action(true);
    for (const auto& [command, name] : cases) {
        std::vector<std::string> identifiers;
        // Gathers the identifiers while the dialog is open, as its items can't be asked for after
        // Cancel.
        const auto look = [&] {
            for (const UI_spot& spot : UI_find_spots(MT_dialogs_in_reach()))
                identifiers.push_back(spot.item().identifier);
        };
        const UI_script user{{title, {look, "press Cancel"}}};
        UI_SIMPL_create_feature(command);
        EXPECT_THAT(identifiers, Contains("DLOG_COMP_STRING_ITEM/" + name));
    }
}

TEST_F(SimplifyBody, WhatCantBeDoneIsToldAndUndone) {
    const UI_script user{{title,
                          {"pick Extrude(3) top", "set Selection Steps Boundary Edges",
                           "pick Extrude(3) top / Hole(4) wall", "press Apply"}},
                         {title, {shows("No faces would be deleted"), "press OK"}},
                         {title, {shows("1 selected"), "press Cancel"}}};
    EXPECT_EQ(UI_SIMPL_create_feature(nullptr), MT_CANCEL);
    EXPECT_EQ(last()->GetUserObjectName(), "Point(8)");
}

TEST_F(SimplifyBody, WhatStaysIsNotVerifiedAsRemovedNorTheReverseAndAllIsOnOneBody) {
    // A second body, well away from the bracket, offers a face that must not be picked together
    // with the bracket's top.
    MODL_create_body(part, "Other", Zelt::block(0, {{0, 100, 0}}, {10, 10, 10})->shape);
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto refuses = [](std::string object) { return [=] { EXPECT_ANY_THROW(UI_do("pick " + object)); }; };
    const UI_script user{
        {title,
         {"pick Extrude(3) top", refuses("Other face 1"), shows("1 selected"), "set Verify Removed Faces on",
          refuses("Extrude(3) top"), shows("0 selected"), "pick Hole(4) wall", "set Verify Removed Faces off",
          refuses("Hole(4) wall"), shows("1 selected"), "unpick Extrude(3) top", "press Cancel"}}};
    EXPECT_EQ(UI_SIMPL_create_feature(nullptr), MT_CANCEL);
}

TEST_F(SimplifyBody, AHoleWhoseRimsAreTakenOutStaysAlsoWhenEditedAndInACopy) {
    const UI_script user{{title,
                          {"pick Extrude(3) top", "set Automatic Hole Removal on", "set Hole Dia Less Than 25",
                           "set Selection Steps Boundary Edges", "unpick Extrude(3) top / Hole(5) wall",
                           "unpick Hole(5) bottom / wall", "press Apply"}},
                         {title, {"press Cancel"}},
                         {edit_title, {"press OK", "press OK", "press OK", "press OK"}},
                         {edit_title, {"set Hole Dia Less Than 26", "press OK", "press OK", "press OK", "press OK"}}};
    EXPECT_EQ(UI_SIMPL_create_feature(nullptr), MT_CANCEL);
    EXPECT_NEAR(volume(), 36772.531, 0.001);
    // Remembered before copy_all(), since last() answers the copied feature from then on.
    MODL_feature* feature = last();
    edit_simplify_body(feature);
    EXPECT_NEAR(volume(), 36772.531, 0.001);
    EXPECT_NEAR(mass(copy_all()->GetShape())->amount, 36772.531, 0.001);

    edit_simplify_body(feature);  // another diameter proposes all rims
    EXPECT_NEAR(volume(), 38029.168, 0.001);
}

TEST_F(SimplifyBody, ARimThatWasTakenBackStaysSoAfterAPreview) {
    const auto keeps = [](int kept) {
        // The count shows whether the rim stayed out: of 13 faces the pocket's two go and 11 are
        // kept. If the second preview proposed the rim again, the hole's wall would go too and
        // leave 10.
        return [=] { EXPECT_THAT(MT_ask_status_area(), HasSubstr(std::to_string(kept) + " will be retained")); };
    };
    const UI_script user{{title,
                          {"pick Extrude(3) top", "set Automatic Hole Removal on", "set Hole Dia Less Than 25",
                           "set Selection Steps Boundary Edges", shows("Select boundary edges (optional)"),
                           "unpick Extrude(3) top / Hole(4) wall", "press Preview"}},
                         {"Simplify Body Preview", {keeps(11), "press OK"}},
                         {title, {"press Preview"}},
                         {"Simplify Body Preview", {keeps(11), "press OK"}},
                         {title, {"press Cancel"}}};
    EXPECT_EQ(UI_SIMPL_create_feature(nullptr), MT_CANCEL);
}

TEST_F(SimplifyBody, ARefusedEditLeavesTheNamedDiameterToTheDialog) {
    remove_small_holes();
    const UI_script user{{edit_title,
                          {"set Hole Dia Less Than hd=25", "set Verify Removed Faces on", "pick Extrude(3) bottom",
                           "set Verify Removed Faces off", "press OK", "press OK", "press OK", "press OK"}},
                         {title, {shows("does not partition"), "press OK"}},
                         {edit_title, {shows("hd=25"), "press Cancel"}}};
    edit_simplify_body(last());
    // The field still shows hd=25 after the refusal, but once the edit is cancelled the part must
    // not be left with an expression hd.
    EXPECT_FALSE(EXP_generic_ask_exp_of_var(part, "hd"));
}

TEST_F(SimplifyBody, SheetsThatAreKeptOutliveACancelledEdit) {
    remove_small_holes();
    const double before = volume();
    // Bottom is connected to the retained faces, so the preview finds a leak and can make sheets
    // that show it.
    const UI_script user{{edit_title, {"set Verify Removed Faces on", "pick Extrude(3) bottom", "press Preview"}},
                         {title, {shows("partition the Retained Faces"), "press OK"}},
                         {"Simplify Body Preview", {"press Create Sheets", "press OK"}},
                         {edit_title, {"press Cancel"}},
                         {title, {shows("Do you want to delete them now?"), "press No"}}};
    edit_simplify_body(last());
    // The sheets are features of their own, behind the edited one. Cancelling takes back the edit
    // but must leave them in place, active, and the body unchanged.
    EXPECT_EQ(last()->GetUserObjectName(), "Leak");
    EXPECT_FALSE(last()->IsSuppressed());
    EXPECT_NEAR(volume(), before, 1e-6);
}

TEST_F(SimplifyBody, AnEditKeepsTheBoundaryOfASuppressedFeature) {
    const UI_script user{
        {title,
         {"pick Extrude(3) top", "set Selection Steps Boundary Edges", "pick Extrude(3) top / Hole(4) wall",
          "pick Extrude(3) bottom / Hole(4) wall", "pick Extrude(3) top / Hole(5) wall", "press Apply"}},
        {title, {"press Cancel"}},
        {edit_title, {"press OK", "press OK", "press OK", "press OK"}}};
    EXPECT_EQ(UI_SIMPL_create_feature(nullptr), MT_CANCEL);
    const double before = volume();
    auto* hole = TAG_ask<FEATURE_RECORD>(find("Hole(4)"));
    // While the hole is suppressed its rims don't exist. Four plain OKs must neither drop them
    // from the feature nor leave an undo step; with the hole back, the old volume shows that the
    // boundary was kept.
    hole->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    const std::string latest = UNDO_QD_ask_mark_name(UNDO_QD_ask_latest_mark(UNDO_visible));
    edit_simplify_body(last());
    EXPECT_EQ(UNDO_QD_ask_mark_name(UNDO_QD_ask_latest_mark(UNDO_visible)), latest);
    hole->SetSuppressed(false);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(volume(), before, 1e-6);
}

TEST_F(SimplifyBody, FailingWoundsAreShownUntilTheDialogGoes) {
    const auto sees_edges = [] { EXPECT_THAT(DSS_HILT_ask_highlighted(), Not(IsEmpty())); };
    const UI_script user{
        {title,
         {"pick Extrude(3) side 3", "set Selection Steps Boundary Faces", "pick Extrude(3) top",
          "pick Extrude(3) bottom", "pick Extrude(3) side 2", "pick Extrude(3) side 4", "press Apply"}},
        {title, {shows("heal one or more of the wounds"), sees_edges, "press OK"}},
        {title, {"set Review Failing Wounds on", sees_edges, "press Cancel"}}};
    EXPECT_EQ(UI_SIMPL_create_feature(nullptr), MT_CANCEL);
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
}

TEST_F(SimplifyBody, ThePreviewTellsFacesAndLeaks) {
    const auto looks = [] {
        // 13 = top, bottom, four sides, four round corners, the hole's wall and the pocket's wall
        // and bottom. Below a diameter of 10 only the hole's wall goes.
        EXPECT_EQ(MT_ask_status_area(), "Body has 13 faces: 12 will be retained, 1 will be removed");
    };
    const auto sees_hole = [this] { EXPECT_THAT(DSS_HILT_ask_highlighted(), ElementsAre(find("Hole(4) wall"))); };
    const UI_script user{
        {title, {"pick Extrude(3) top", "set Automatic Hole Removal on", "set Hole Dia Less Than 10", "press Preview"}},
        {"Simplify Body Preview", {looks, "press Preview Removed", sees_hole, "press OK"}},
        {title, {"set Verify Removed Faces on", "pick Hole(5) wall", "press Preview"}},
        {title, {shows("partition the Retained Faces"), "press OK"}},
        {"Simplify Body Preview", {"press Create Sheets", "press Create Sheets", "press OK"}},
        {title, {"press Cancel"}},
        {title, {shows("Do you want to delete them now?"), "press Yes"}}};
    EXPECT_EQ(UI_SIMPL_create_feature(nullptr), MT_CANCEL);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(last()->GetUserObjectName(), "Point(8)");
}

TEST_F(SimplifyBody, EditingBringsBackWhatWasRemoved) {
    remove_small_holes();
    MODL_feature* feature = last();
    const double before = volume();
    {
        // Each script lives in a block of its own, so it ends before the next one begins.
        const UI_script user{{edit_title, {"press OK", "press OK", "press OK", "press OK"}}};
        edit_simplify_body(feature);
        EXPECT_NEAR(volume(), before, 1e-6);
        EXPECT_EQ(UNDO_QD_ask_mark_name(UNDO_QD_ask_latest_mark(UNDO_visible)), title);  // no step without a change
    }
    {
        const UI_script user{{edit_title,
                              {shows("Hole Dia Less Than: 10"), "set Hole Dia Less Than 25", "press OK", "press OK",
                               "press OK", "press OK"}}};
        edit_simplify_body(feature);
        EXPECT_NEAR(volume(), 38029.168, 0.001);
    }
    // Undoing the edit restores the diameter of 10, not the state without the feature; hence the
    // volume is before and not whole.
    EXPECT_EQ(UNDO_undo_latest(), edit_title);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(volume(), before, 1e-6);
    {
        // The change is dropped with Cancel, and what the open dialog had brought back must be
        // removed again.
        const UI_script user{{edit_title, {"set Automatic Hole Removal off", "press Cancel"}}};
        edit_simplify_body(feature);
        EXPECT_NEAR(volume(), before, 1e-6);
    }
    // A suppressed feature removes nothing, so the hole is there again.
    feature->SetSuppressed(true);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(volume(), whole, 0.001);
}

TEST_F(SimplifyBody, WhoeverLosesAFaceIsAskedAbout) {
    // Each face gets an object that depends on it, so removing either wall raises a notification.
    AO::Create({find("Hole(4) wall")}, CSAO_PARM_s());
    AO::Create({find("Hole(5) wall")}, CSAO_PARM_s());
    // Back refuses the loss and OK accepts it. After a refusal the dialog returns with its
    // settings and the body is complete, which is_whole checks.
    const UI_script::Act refused{"Notification", {"press Back"}}, accepted{"Notification", {"press OK"}};
    const auto is_whole = [this] { EXPECT_NEAR(volume(), whole, 1e-6); };
    const UI_script user{
        {title, {"pick Extrude(3) top", "set Automatic Hole Removal on", "set Hole Dia Less Than 10", "press Apply"}},
        refused,
        {title, {is_whole, "press Apply"}},
        accepted,
        {title, {"press Cancel"}},
        {edit_title, {"press OK", "press OK", "press OK", "press OK"}},  // it has gone already
        {edit_title, {"set Hole Dia Less Than 25", "press OK", "press OK", "press OK", "press OK"}},
        refused,
        {edit_title, {is_whole, shows("Hole Dia Less Than: 25"), "press OK"}},
        refused,
        {edit_title, {"press Cancel"}}};
    EXPECT_EQ(UI_SIMPL_create_feature(nullptr), MT_CANCEL);
    const double before = volume();
    // Makes sure that the accepted Apply took effect: filling the hole adds about 603.
    EXPECT_GT(before, whole + 1);
    // The first round uses the plain edit, the second the one that is refused twice and cancelled.
    // Both must end with the volume they began with.
    for (int i = 0; i < 2; ++i) {
        edit_simplify_body(last());
        EXPECT_NEAR(volume(), before, 1e-6);
    }
}

// ---- Imprints ----
class Imprints : public SimplifyBody {
protected:
    // Of the bracket's left end, with one hole and two round corners.
    static double volume_up_to(double x) {
        constexpr double pi = std::numbers::pi, depth = 40, height = 12, hole = 4, corner = 6;
        return height * (x * depth - pi * hole * hole - (2 - pi / 2) * corner * corner);
    }
    // A negative distance leads into the body, so "-45" cuts 45 from the left end. The scripts
    // call the result Datum Plane(9), so it must be the first feature added to the bracket.
    DATUM_offset_plane* make_plane(const char* distance) const {  // from the left end
        std::string reason;
        auto* plane = DATUM_offset_plane::Create(TAG_ask<RM_entity>(find("Extrude(3) side 4")), distance, &reason);
        EXPECT_EQ(reason, "");
        return plane;
    }
    // Needs the plane from make_plane(). In the imprint dialog a second pick replaces the first,
    // hence 1 selected after bottom and top. The imprint then serves as boundary: side 4 is picked
    // as retained, and what lies beyond the plane is removed.
    static void cut_off() {
        const UI_script user{{title, {"press Imprint Faces"}},
                             {imprint_title,
                              {"pick Extrude(3) bottom", "pick Extrude(3) top", shows("1 selected"), "press OK",
                               "pick Datum Plane(9) plane", "press OK", "press OK"}},
                             {title, {"pick Extrude(3) side 4", "press Apply"}},
                             {title, {"press Cancel"}}};
        EXPECT_EQ(UI_SIMPL_create_feature(nullptr), MT_CANCEL);
    }
    static constexpr char imprint_title[] = "Imprint on Faces";
};

TEST_F(Imprints, BoundWhatIsKeptAndFollowTheirPlane) {
    auto* plane = make_plane("-45");
    cut_off();
    EXPECT_NEAR(volume(), volume_up_to(45), 1e-6);
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
    // The imprint and the simplification depend on the plane, so the new distance has to reach the
    // body through the update alone.
    EXP_edit(plane->GetExpression("distance"), "-30");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(volume(), volume_up_to(30), 1e-6);
    EXPECT_NEAR(mass(copy_all()->GetShape())->amount, volume_up_to(30), 1e-6);
    // Measured once more because making the copy must not alter the original.
    EXPECT_NEAR(volume(), volume_up_to(30), 1e-6);
}

TEST_F(Imprints, HolesAreProposedAlsoAfterAFirstPickThere) {
    make_plane("-45");
    const UI_script user{
        {title, {"set Automatic Hole Removal on", "set Hole Dia Less Than 10", "press Imprint Faces"}},
        {imprint_title, {"pick Extrude(3) top", "press OK", "pick Datum Plane(9) plane", "press OK", "press OK"}},
        {title, {"pick Extrude(3) side 4", "set Selection Steps Boundary Edges", shows("6 selected"), "press Cancel"}}};
    EXPECT_EQ(UI_SIMPL_create_feature(nullptr), MT_CANCEL);
}

TEST_F(Imprints, AreChosenAmongThoseBeforeTheFeature) {
    make_plane("-45");
    cut_off();
    MODL_feature* feature = last();
    // Opens an edit, chooses among the imprints and checks how many boundary edges that gives.
    // Both calls end in Cancel, so the second starts from the unchanged feature and the volume
    // stays.
    const auto edit = [&](UI_script::Step choose, const char* edges, const char* end) {
        const UI_script user{{edit_title, {"press Edit Imprints"}},
                             {"Edit Imprints", {shows("[Imprint Loop(10)]"), choose, "press OK"}},
                             {edit_title, {"set Selection Steps Boundary Edges", shows(edges), end}}};
        edit_simplify_body(feature);
    };
    // Without a row nothing is chosen, and the loop's four edges leave the boundary.
    edit("set Imprints", "0 selected", "press Cancel");
    edit("set Imprints row 1", "4 selected", "press Cancel");
    EXPECT_NEAR(volume(), volume_up_to(45), 1e-6);
}

TEST_F(Imprints, OnSelectedFacesLeaveTheOthersAlone) {
    make_plane("-45");
    const auto count = [this] { return ES_solid_ask_faces(ES_solid_ask_body(find("Extrude(3) side 4"))).size(); };
    const std::size_t before = count();
    const UI_script user{
        {title, {"press Imprint Faces"}},
        {imprint_title,
         {"set Imprint on Selected Faces", "pick Extrude(3) top", "pick Extrude(3) side 1", "pick Extrude(3) side 3",
          shows("3 selected"), "set Imprint on Connected Faces", shows("1 selected"), "set Imprint on Selected Faces",
          "pick Extrude(3) side 1", "set Selection Steps Datum Plane", "pick Datum Plane(9) plane", "press Apply",
          [&] { EXPECT_EQ(count(), before + 2); }, "pick Extrude(3) side 2", "set Selection Steps Datum Plane",
          "pick Datum Plane(9) plane", "press Apply"}},
        {imprint_title, {shows("doesn't split the picked faces"), "press OK"}},
        {imprint_title, {"press Cancel"}}};
    EXPECT_EQ(UI_SIMPL_create_feature(nullptr), 14);
    EXPECT_EQ(last()->GetType(), "Imprint Faces");
    EXPECT_EQ(count(), before + 2);
    EXPECT_EQ(UNDO_undo_latest(), title);  // it outlives the dialog's end, as a step of its own
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(count(), before);
}

}  // namespace
