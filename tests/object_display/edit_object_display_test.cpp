// Edit Object Display, as the user goes through it.
#include "application/console/object_names.h"
#include "application/sample_part.h"
#include "groupwork/group.h"
#include "layerdesk/move_facts.h"
#include "modelaid/look_facts.h"
#include "modelaid/looks.h"
#include "modelstore/object_facts.h"
#include "modelstore/solid.h"
#include "planecurve/sket.h"
#include "qdutilsint/object_display/bui_object_modify.h"
#include "qdutilsint/object_display/object_display_ui.h"
#include "scriptrec/layer.h"
#include "sheetwork/drafting_facts.h"
#include "sheetwork/dwg.h"
#include "tests/parts/folder.h"
#include "tests/support/script.h"
#include "userwords/screen.h"
#include "viewkit/cgp.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/visual_options.h"
#include "widgetry/selection/pscm.h"

using namespace QDS;
using testing::HasSubstr;

namespace {

// Scripts choose colors by name while the checks compare numbers, so these must stay the numbers
// that "set Color red" and "set Color green" store.
constexpr int red = 181, green = 19;
// Serves both as the title a script act waits for and as the name of the undo step that OK leaves
// behind.
constexpr char dialog[] = "Edit Object Display";

// Googletest builds a new fixture for each test, so each one starts from its own sample part as
// the root part. The helpers select objects and let a script answer the dialogs while the command
// under test is running.
class ObjectDisplay : public PartFolder {
protected:
    // find gets a name but no part, so the root part has to be set before the lookups. body comes
    // last because it is asked from top.
    ObjectDisplay() {
        EXPECT_EQ(CFI_set_default_directory(folder), 0);
        CONTEXT_set_root_part(part = create_sample_part());
        top = find("Extrude(3) top"), bottom = find("Extrude(3) bottom"), body = ES_solid_ask_body(top);
    }
    // Takes the first match. If nothing matches, at(0) throws, so the test stops here instead of
    // going on with a bad tag.
    static tag_t find(const std::string& name) { return find_objects(UI_words(name)).at(0); }
    // The objects are selected in the order given, and the script is alive before the command
    // starts, so that it can answer its dialogs. With an empty list nothing is selected here, and
    // the acts must begin with "Class Selection".
    static void edit(const std::vector<tag_t>& objects, std::initializer_list<UI_script::Act> acts) {
        for (const tag_t object : objects) PSCM_tag_selected(object);
        UI_script user(acts);
        BUI_modify_object(true);
    }
    // Makes a check that can stand between the text steps of an act. It runs only when the script
    // reaches it, long after this function has returned, so the text is captured by value. It
    // looks at the last entry of UI_show alone.
    static UI_script::Step shows(const std::string& text) {
        return [text] { EXPECT_THAT(UI_show().back(), HasSubstr(text)); };
    }
    // Takes a small image of the model only, so that two pictures can be compared with == without
    // the rest of the window playing a part.
    static Pixelio::Image picture() {
        Pixelio::Image image;
        EXPECT_EQ(CGP_create_raster_image(DSS_DVC_main_window, {.width = 80, .height = 60, .model_only = true}, &image),
                  0);
        return image;
    }
    // The point goes into the sample part, also while an assembly is the root part.
    tag_t point(double x) const { return RM_create_entity(part, *Zelt::point({x, 0, 0}))->tag(); }

    // top and bottom are faces of body. After a part is reopened the tests look objects up by name
    // again instead of using these tags.
    tag_t part, top, bottom, body;
};

}  // namespace

TEST_F(ObjectDisplay, EachChangeIsPaintedAndUndoneInOneStep) {
    // One picture serves all four rounds because each round ends with an undo that must bring
    // exactly this picture back.
    const Pixelio::Image before = picture();
    for (const char* step : {"set Color red", "slide Translucency 50", "set Line Font Dashed", "set Width 2.00 mm"}) {
        edit({body}, {{dialog, {step, "press OK"}}});
        // Without this check a change that is never painted would pass, since the picture after
        // the undo would match anyway.
        EXPECT_FALSE(picture() == before) << step;
        EXPECT_EQ(UNDO_undo_latest(), dialog);
        EXPECT_TRUE(picture() == before) << step;
    }
}

TEST_F(ObjectDisplay, OkWithoutAChangeAndCancelLeaveNoTrace) {
    LOOK_set(top, LOOK_translucency, 20);
    LOOK_set(top, LOOK_color, red);
    // Read after both LOOK_set calls, so that only marks left by the three dialog sessions could
    // make the last comparison fail.
    const int mark = UNDO_QD_ask_latest_mark();
    // top is red and bottom is not, so there is no common color to show. OK must then leave the
    // two colors apart.
    edit({top, bottom}, {{dialog, {shows("Color: (none)"), "press OK"}}});
    // The check before Cancel proves that the preview really reached bottom with 60. Otherwise the
    // values 20 and 0 below could also come from a slider that does nothing.
    edit({top, bottom}, {{dialog,
                          {"slide Translucency 30", "slide Translucency 60",
                           [&] { EXPECT_EQ(LOOK_ask(bottom, LOOK_translucency), 60); }, "press Cancel"}}});
    // bottom starts at 0, goes to 30 and comes back to 0, so OK finds no difference to the start
    // and must set no mark.
    edit({bottom}, {{dialog, {"slide Translucency 30", "slide Translucency 0", "press OK"}}});
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), mark);
    EXPECT_EQ(LOOK_ask(top, LOOK_translucency), 20);
    EXPECT_EQ(LOOK_ask(bottom, LOOK_translucency), 0);
    EXPECT_EQ(LOOK_ask(top, LOOK_color), red);
}

TEST_F(ObjectDisplay, ADatumPlaneIsTranslucentUntilTheUserSwitchesThatOff) {
    const tag_t plane = RM_ask_entities_of_feature(find("Datum Plane(1)")).at(0)->tag();
    // No test code gives the plane a translucency, so the 70 is its own starting value. The blank
    // after the number keeps a longer number from matching.
    edit({plane}, {{dialog, {shows("Translucency: 70 "), "slide Translucency 0", "press OK"}}});
    edit({plane}, {{dialog, {shows("Translucency: 0 "), "press Cancel"}}});
    // The session before this ended with Cancel, so the latest step is still the one that switched
    // to 0, and undoing it brings the 70 back.
    EXPECT_EQ(UNDO_undo_latest(), dialog);
    edit({plane}, {{dialog, {shows("Translucency: 70 "), "press Cancel"}}});
}

TEST_F(ObjectDisplay, APreviewIsTakenBackAlsoForACallerWithoutMarks) {
    LOOK_set(top, LOOK_translucency, 20);
    // The rows share the faces and depend on their order. top is 20 and bottom 0 at the start, and
    // both Cancel rows must restore that pair. The third row leaves 0 and 0, and the fourth starts
    // from there and ends at 60 and 60.
    const struct {
        const char *slide, *end;
        int top, bottom;
    } cases[] = {{"slide Translucency 0", "press Cancel", 20, 0},
                 {"slide Translucency 60", "press Cancel", 20, 0},
                 {"slide Translucency 0", "press OK", 0, 0},
                 {"slide Translucency 60", "press OK", 60, 60}};
    for (const auto& row : cases) {
        for (const tag_t face : {top, bottom}) PSCM_tag_selected(face);
        // Sliding to 40 first puts a preview on both faces before the value of the row arrives. A
        // second slide to 0 matches what bottom had at first but not the 20 of top, so OK still
        // has to change top.
        UI_script user{{dialog, {"slide Translucency 40", row.slide, row.end}}};
        // With false there is no undo step to rely on, so the values of the faces themselves are
        // checked.
        BUI_modify_object(false);
        EXPECT_EQ(LOOK_ask(top, LOOK_translucency), row.top) << row.slide << row.end;
        EXPECT_EQ(LOOK_ask(bottom, LOOK_translucency), row.bottom) << row.slide << row.end;
    }
    for (const tag_t face : {top, bottom}) PSCM_tag_selected(face);
    // Apply makes 50 the new starting point. Cancel then takes back the 30 only, and does not
    // return to the 60 left by the last row.
    UI_script user{{dialog, {"slide Translucency 50", "press Apply", "slide Translucency 30", "press Cancel"}}};
    BUI_modify_object(false);
    EXPECT_EQ(LOOK_ask(top, LOOK_translucency), 50) << "what was applied stays";
}

TEST_F(ObjectDisplay, ObjectsThatDifferAreMadeOpaqueInOneGo) {
    LOOK_set(top, LOOK_translucency, 20);
    // With 20 on top and 0 on bottom the field is empty. Pressing OK for the color alone must not
    // write that empty value to the faces.
    edit({top, bottom}, {{dialog, {shows("Translucency:   (slides"), "set Color red", "press OK"}}});
    EXPECT_EQ(LOOK_ask(top, LOOK_translucency), 20);
    // 0 is already the value of bottom, yet it counts as a change because top still has 20.
    edit({top, bottom}, {{dialog, {"slide Translucency 0", "press OK"}}});
    EXPECT_EQ(LOOK_ask(top, LOOK_translucency), 0);
}

TEST_F(ObjectDisplay, WhatWasSwitchedBackStaysAsItWasThoughTheTranslucencyWasSlid) {
    const tag_t spot = point(5);
    // Show Through goes on and off again while the slider moves in between. Each control has to be
    // compared with its own start: the point ends as it began, and the face still gets its 30.
    edit({spot, top},
         {{dialog,
           {"press Point", "set Show Through on", "slide Translucency 30", "set Show Through off", "press OK"}}});
    EXPECT_EQ(LOOK_ask(spot, LOOK_show_through), 0);
    EXPECT_EQ(LOOK_ask(top, LOOK_translucency), 30);
}

TEST_F(ObjectDisplay, TheMembersOfAGroupKeepWhatTheUserLeavesAlone) {
    const tag_t group = GROUP_create(part, "G", {body, point(5)});
    LOOK_set(body, LOOK_translucency, 50);
    // Only the group is selected, but the dialog shows the 50 of its member body. Setting the
    // color must reach the body without touching that 50.
    edit({group}, {{dialog, {shows("Translucency: 50"), "set Color red", "press OK"}}});
    EXPECT_EQ(LOOK_ask(body, LOOK_color), red);
    EXPECT_EQ(LOOK_ask(body, LOOK_translucency), 50);
    edit({group}, {{dialog, {"slide Translucency 0", "press OK"}}});
    EXPECT_EQ(LOOK_ask(body, LOOK_translucency), 0);
}

TEST_F(ObjectDisplay, InheritedLooksAreSavedAndOpened) {
    edit({top}, {{dialog, {"set Color red", "slide Translucency 40", "set Partially Shaded on", "press OK"}}});
    // Inherit closes the first act, the pick on top hands over its looks, and the third act
    // confirms them back in the main dialog. bottom thus gets all three looks without any being
    // set by hand.
    edit({bottom}, {{dialog, {"press Inherit"}}, {"Inherit", {"pick Extrude(3) top"}}, {dialog, {"press OK"}}});
    const std::string name = PART_ask_filename_of_part(part);
    // Cuts the folder off the file name: "/a/b/x.prt" becomes "x.prt". Without a slash rfind gives
    // npos, and npos + 1 wraps to 0, so the whole name is kept.
    CONTEXT_set_root_part(reopen(name.substr(name.rfind('/') + 1)));
    // The face is found by name in the reopened part, so the values come from the file and not
    // from the session before.
    for (const auto& [look, value] : {std::pair{LOOK_color, red}, {LOOK_translucency, 40}, {LOOK_partially_shaded, 1}})
        EXPECT_EQ(LOOK_ask(find("Extrude(3) bottom"), look), value);
}

TEST_F(ObjectDisplay, ABodyTakesItsFacesAlongUnlessToldNotTo) {
    LOOK_set(top, LOOK_color, green);
    // Apply keeps the dialog open, so the setting can be tried both ways in one session. With it
    // off, the body turns red and the face stays green. Color 6 differs from the red just applied,
    // so the final OK has something to bring to the face.
    edit({body}, {{dialog,
                   {"set Color red", "press Settings", "set Apply to All Faces of Selected Body off", "press Apply",
                    [&] { EXPECT_EQ(LOOK_ask(top, LOOK_color), green); }, "set Apply to All Faces of Selected Body on",
                    "set Color 6", "press OK"}}});
    EXPECT_EQ(LOOK_ask(top, LOOK_color), 6);
}

TEST_F(ObjectDisplay, ABodyAndAFeatureTakeADividedFaceAlong) {
    // No update follows here. The first call of drill runs one, which takes in this distance and
    // the new diameter together.
    EXP_edit(EXP_generic_ask_exp_of_var(part, "hole_distance"), "40");
    const auto drill = [this](const char* diameter) {
        EXP_edit(EXP_generic_ask_exp_of_var(part, "hole_diameter"), diameter);
        EXPECT_EQ(UPDATE_do_update(), 0);
    };
    // The same division of the face is tried through the body in this dialog and through the
    // feature in the Edit Object Color command, whose dialog is titled "Color".
    const std::function<void()> ways[] = {
        [this] {
            edit({body}, {{dialog, {"set Color green", "press OK"}}});
        },
        [] {
            PSCM_tag_selected(find("Extrude(3)"));
            UI_script user{{"Color", {"set Color green", "press OK"}}};
            Display::EditObjectColor();
        },
    };
    for (const auto& make_green : ways) {
        // The first way leaves the face green. Without setting it back to red, the second way
        // would pass even if it did nothing.
        LOOK_set(top, LOOK_color, red);
        drill("50");  // cuts the plate in two
        make_green();
        // This piece exists only while the wide hole divides the plate, so it must be asked before
        // drilling back to 8.
        EXPECT_EQ(LOOK_ask(find("Extrude(3) top at side 4"), LOOK_color), green);
        drill("8");
        EXPECT_EQ(LOOK_ask(top, LOOK_color), green);
    }
}

TEST_F(ObjectDisplay, WrongGridCountsAreRefusedAndFacesKeepTheirLayer) {
    // The refusals come up under the title of the dialog itself, so all five acts wait for the
    // same name. U -1 with V 5 is refused because only one of them is -1, and V is back at -1
    // afterwards. U 10001 is one too many, and 10000 is the largest that passes.
    edit({top}, {{dialog, {"press Wireframe Display", "set U -1", "set V 5", "press Apply"}},
                 {dialog, {shows("then both must be -1"), "press OK"}},
                 {dialog, {shows("V: -1"), "set U 10001", "set V 1", "press Apply"}},
                 {dialog, {shows("no more than 10000"), "press OK"}},
                 {dialog, {"set U 10000", "set V 1", "set Layer 7", "set Width 1.00 mm", "press OK"}}});
    EXPECT_EQ(LOOK_ask(top, LOOK_u_grid), 10000);
    // Layer and width were entered together with the grid. A face takes the grid but stays on
    // layer 1, and the status area tells the user so.
    EXPECT_EQ(ES_ask_entity_layer(top), 1);
    EXPECT_EQ(MT_ask_status_area(), "Changes to the layer and width of faces are ignored");
}

TEST_F(ObjectDisplay, PointsThatDifferKeepTheirOwnAndAGroupReachesItsMembers) {
    const tag_t one = point(1), other = point(2);
    LOOK_set(one, LOOK_show_through, true);
    // Show Through is on for one point and off for the other, hence the [-]. Setting only the
    // symbol must not spread either state to both points.
    edit({one, other},
         {{dialog, {"press Point", shows("[-] Show Through"), "set Point Symbol Filled Circle", "press OK"}}});
    EXPECT_EQ(LOOK_ask(other, LOOK_point_marker), POINT_filled_circle);
    EXPECT_FALSE(LOOK_ask(other, LOOK_show_through));
    edit({GROUP_create(part, "BOTH", {one, other})}, {{dialog, {"set Color red", "set Layer 9", "press OK"}}});
    EXPECT_EQ(LOOK_ask(other, LOOK_color), red);
    EXPECT_EQ(ES_ask_entity_layer(one), 9);
}

TEST_F(ObjectDisplay, ARecordThatTheRibbonFillsMeanwhileTellsTheDialogNothing) {
    // Fills a second record with a point while the command is still waiting in Class Selection. If
    // the two records shared anything, the point would make Show Through available in the dialog,
    // although the user picks only a face.
    const auto fill_ribbon = [&] {
        SEL_list_s list;
        bui_object_modify_data_t ribbon;
        BUI__InitializeModifyData(part, &ribbon, &list, false);
        SEL_selected_object_s peg = SEL_make_selected_object(point(1));
        BUI__ProcessSelectedObject(&ribbon, &peg);
    };
    edit({}, {{"Class Selection", {fill_ribbon, "pick Extrude(3) top", "press OK"}},
              {dialog, {"press Point", shows("[ ] Show Through  (not now)"), "press Cancel"}}});
}

TEST_F(ObjectDisplay, AFaceThatItsFeatureColorsLeadsBackToSelecting) {
    LOOK_facts(top).feature_color = green;
    // The point is selected along with top because it alone would make Show Through available.
    // After the new selection of bottom the control must say "(not now)", which shows that the
    // first selection has been dropped.
    edit({top, point(1)}, {{dialog, {"set Color red", "press OK"}},
                           {"Object Display", {"press Yes"}},
                           {"Class Selection", {"pick Extrude(3) bottom", "press OK"}},
                           {dialog, {"press Point", shows("[ ] Show Through  (not now)"), "press Cancel"}}});
    EXPECT_NE(LOOK_ask(top, LOOK_color), red);
}

TEST_F(ObjectDisplay, TranslucencyStaysOnOnlyIfTheUserAgrees) {
    DSS_disable_translucency(DSS_DVC_main_window, true);
    // The slider switches translucent drawing on for the window during the preview. Cancel in the
    // warning switches it off again.
    edit({top},
         {{dialog,
           {"slide Translucency 40", [] { EXPECT_TRUE(CGP_draws_translucency(DSS_DVC_main_window)); }, "press OK"}},
          {"Translucency Performance Warning", {"press Cancel"}}});
    EXPECT_FALSE(CGP_draws_translucency(DSS_DVC_main_window));
    // Nothing is changed this time, yet OK brings up the same warning, and agreeing leaves
    // translucency drawn.
    edit({top}, {{dialog, {"press OK"}}, {"Translucency Performance Warning", {"press OK"}}});
    EXPECT_TRUE(CGP_draws_translucency(DSS_DVC_main_window));
}

TEST_F(ObjectDisplay, AnAnalysisObjectOpensOnItsPageAndIsUndone) {
    const tag_t analysis = point(1);
    // Changing the facts makes an ordinary point count as an analysis object.
    RM_facts(analysis).kind = {RM_analysis};
    edit({analysis}, {{dialog, {"press Highlight Line Display", "set Highlight Line Color red", "press OK"}}});
    EXPECT_EQ(OBJ_MOD_ask_ao_data_of(analysis)[OBJ_hpao], red);
    EXPECT_EQ(UNDO_undo_latest(), dialog);
    // With the step undone, the object must again give the same data as the preferences.
    EXPECT_EQ(OBJ_MOD_ask_ao_data_of(analysis), OBJ_PREFS_get_ao_data());
    edit({analysis}, {{dialog, {"press General", "set Color red", "press OK"}}});
    EXPECT_EQ(LOOK_ask(analysis, LOOK_color), red);
}

TEST_F(ObjectDisplay, SeveralAnalysesGetOnlyWhatTheUserChanges) {
    const tag_t first = point(1), second = point(2);
    for (const tag_t analysis : {first, second}) RM_facts(analysis).kind = {RM_analysis};
    edit({first}, {{dialog, {"press Highlight Line Display", "set Highlight Line Color red", "press OK"}}});
    // first has its own red by now and second has nothing. OK without a change must not copy the
    // data of one to the other.
    edit({second, first}, {{dialog, {"press OK"}}});
    EXPECT_EQ(OBJ_MOD_ask_ao_data_of(second), OBJ_PREFS_get_ao_data());
    // Only the font is changed, so first keeps its red and second keeps the color of the
    // preferences, while both get the dashed font in the slot after the color.
    edit({first, second}, {{dialog, {"press Highlight Line Display", "set Highlight Line Font Dashed", "press OK"}}});
    EXPECT_EQ(OBJ_MOD_ask_ao_data_of(first)[OBJ_hpao], red);
    EXPECT_EQ(OBJ_MOD_ask_ao_data_of(second)[OBJ_hpao], OBJ_PREFS_get_ao_data()[OBJ_hpao]);
    for (const tag_t analysis : {first, second})
        EXPECT_EQ(OBJ_MOD_ask_ao_data_of(analysis)[OBJ_hpao + 1], RM_dashed_font);
}

TEST_F(ObjectDisplay, AnAssemblyOverridesOneOccurrenceOrChangesTheOwningPart) {
    const tag_t assembly = create("pair");
    add(assembly, part), add(assembly, part);
    CONTEXT_set_root_part(assembly);
    // Finds the face in the given component: it goes from the root occurrence to the child, looks
    // for the name in the prototype part and turns that entity into its occurrence. It asks for
    // the current root part each time, so it still works after the assembly is reopened. If the
    // name is missing it returns NULL_TAG.
    const auto top_of = [&](int component) {
        const tag_t which =
            OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(CONTEXT_ask_root_part())).at(component);
        for (const RM_entity* entity : RM_ask_entities_of_part(OCC_ask_prototype_of_occ(which)))
            if (entity->GetUserObjectName() == "Extrude(3) top") return OCC_find_occurrence(which, entity->tag());
        return NULL_TAG;
    };
    // Both components come from one part, so only an override on the occurrence can make the first
    // red and leave the second alone, also after reopening.
    edit({top_of(0)}, {{dialog, {"set Color red", "press OK"}}});
    CONTEXT_set_root_part(reopen("pair.prt"));
    EXPECT_EQ(LOOK_ask(top_of(0), LOOK_color), red);
    EXPECT_NE(LOOK_ask(top_of(1), LOOK_color), red);
    // The change now goes to the owning part, so both components turn green. The first must do so
    // in spite of the red override it got before.
    edit({top_of(0)},
         {{dialog, {"set Color green", "press Settings", "set Apply Changes to Owning Part on", "press OK"}}});
    EXPECT_EQ(LOOK_ask(top_of(0), LOOK_color), green);
    EXPECT_EQ(LOOK_ask(top_of(1), LOOK_color), green);
}

TEST_F(ObjectDisplay, SomeLooksArePaintedWhenTheViewAsksForThem) {
    for (const auto& [view, step] : {std::pair{"view names", "set Display Object Name on"},
                                     {"view partly shaded", "set Partially Shaded on"},
                                     {"view face analysis", "set Face Analysis on"}}) {
        // The view is switched before the first picture is taken, so that the difference found
        // later comes from the look and not from the view.
        UI_do(view);
        const Pixelio::Image before = picture();
        edit({top}, {{dialog, {step, "press OK"}}});
        EXPECT_FALSE(picture() == before) << step;
        EXPECT_EQ(UNDO_undo_latest(), dialog);
        EXPECT_TRUE(picture() == before) << step;
    }
}

TEST_F(ObjectDisplay, AColorOnAMonochromeDrawingAsksWhetherToShowColors) {
    DWG_display_drawing(DWG_create_drawing(part, "SHEET", 297, 210));
    // The script has no answer ready for a question, as a width alone must not raise one. A color
    // does, and No keeps the drawing monochrome while the color is still applied.
    edit({body}, {{dialog, {"set Width 1.00 mm", "press OK"}}});
    edit({body}, {{dialog, {"set Color red", "press OK"}}, {dialog, {shows("Monochrome Display"), "press No"}}});
    EXPECT_EQ(LOOK_ask(body, LOOK_color), red);
    EXPECT_TRUE(DISPLAY_ask_drawing_monochrome_display(part));
    for (const bool again : {false, true}) {  // both in one undo step
        edit({body}, {{dialog, {"set Color green", "press OK"}}, {dialog, {"press Yes"}}});
        EXPECT_FALSE(DISPLAY_ask_drawing_monochrome_display(part));
        // The second round stops before the undo, so the drawing goes on showing colors. The last
        // edit below can then set a color with no question to answer.
        if (again) break;
        EXPECT_EQ(UNDO_undo_latest(), dialog);
        EXPECT_EQ(LOOK_ask(body, LOOK_color), red);
        EXPECT_TRUE(DISPLAY_ask_drawing_monochrome_display(part));
    }
    edit({body}, {{dialog, {"set Color red", "press OK"}}});
}

TEST_F(ObjectDisplay, AColorThatTheOwningPartWouldLoseIsAppliedOnlyIfTheUserKeepsIt) {
    LOOK_facts(top).feature_color = green;
    const tag_t assembly = create("one");
    add(assembly, part);
    CONTEXT_set_root_part(assembly);
    const tag_t face = OCC_find_occurrence(OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(assembly)).at(0), top);
    // No leaves the color unapplied and returns to the dialog, where OK asks again. Here Yes
    // applies the color, whereas Yes under the same title in
    // AFaceThatItsFeatureColorsLeadsBackToSelecting goes back to selecting.
    edit({face}, {{dialog, {"set Color red", "press Settings", "set Apply Changes to Owning Part on", "press Apply"}},
                  {"Object Display", {shows(PART_ask_filename_of_part(part)), "press No"}},
                  {dialog, {[&] { EXPECT_NE(LOOK_ask(face, LOOK_color), red); }, "press OK"}},
                  {"Object Display", {"press Yes"}}});
    // Asks the face in the part itself, not its occurrence, since the change was meant for the
    // owning part.
    EXPECT_EQ(LOOK_ask(top, LOOK_color), red);
}

TEST_F(ObjectDisplay, ACopyLooksLikeItsOriginal) {
    const tag_t original = point(1);
    LOOK_set(original, LOOK_point_marker, POINT_dot);
    LOOK_set(top, LOOK_partially_shaded, true);
    // Stops the test on failure, because the counts below mean something only after a copy was
    // made.
    ASSERT_EQ(OrvaneOpen::Layer::LayerManager.CopyObjects(part, 9, {original, body}), 0);
    // Counts the entities of the part whose look is not zero. Each look was set on one object, so
    // 2 means the original and its copy. For the second look it is a face that was copied as part
    // of body.
    const auto count = [&](LOOK_e look) {
        return std::ranges::count_if(RM_ask_entities_of_part(part),
                                     [look](const RM_entity* one) { return LOOK_ask(one->tag(), look); });
    };
    EXPECT_EQ(count(LOOK_point_marker), 2);
    EXPECT_EQ(count(LOOK_partially_shaded), 2);
}

TEST_F(ObjectDisplay, WhatTheFilterRefusesKeepsItsColor) {
    const tag_t ordinary = point(0);
    // Each of the eight further points is given one reason of its own to be refused, so a reason
    // that stops working shows up as one red point.
    std::vector<tag_t> objects{ordinary};
    for (int i = 1; i < 9; ++i) objects.push_back(point(i));
    RM_facts(objects[1]).kind = {RM_point, 3};
    LOOK_facts(objects[2]).sketch_origin = true;
    LOOK_facts(objects[3]).suppressed_pmi = true;
    LOOK_facts(objects[4]).refused_as_member = true;
    LAYER_facts(objects[5]).drafting_view_curve = true;
    LAYER_facts(objects[6]).mirrored_annotation = true;
    DWG_facts(objects[7]).abstract_line = top;
    DWG_facts(objects[8]).view = bottom;
    // The last point has nothing against it in its own facts but the view it names. The reason
    // sits on that view, which is bottom here.
    DWG_facts(bottom).associative_detail = true;
    edit(objects, {{dialog, {"set Color red", "press OK"}}});
    // Both sides are yes-or-no values, so this demands red for the ordinary point and refuses it
    // for the others. It also shows that refused objects do not hold up the rest of the selection.
    for (const tag_t object : objects) EXPECT_EQ(LOOK_ask(object, LOOK_color) == red, object == ordinary) << object;
}

TEST_F(ObjectDisplay, ASketchShowsTheLineFontThatItsCurvesShare) {
    const tag_t sketch = point(0), solid = point(1), dashed = point(2);
    RM_facts(sketch).kind = {RM_sketch};
    SKET_curve_facts(solid).sketch = sketch;
    // The brackets mark the current choice. Only the solid curve belongs to the sketch so far, so
    // its font is shared by all curves.
    edit({sketch}, {{dialog, {shows("Line Font: No Change | [Solid]"), "press Cancel"}}});
    // Now a dashed curve joins, the fonts differ and the choice falls back to No Change.
    SKET_curve_facts(dashed).sketch = sketch;
    LOOK_set(dashed, LOOK_font, RM_dashed_font);
    edit({sketch}, {{dialog, {shows("Line Font: [No Change]"), "press Cancel"}}});
}

TEST_F(ObjectDisplay, ValuesThatDifferSayNoChangeAndStayEachObjectsOwn) {
    const tag_t line = RM_create_entity(part, *Zelt::line({}, {1, 0, 0}))->tag();
    LOOK_set(line, LOOK_font, RM_dashed_font);
    LOOK_set(line, LOOK_width, RM_thickest);
    LOOK_set(top, LOOK_v_grid, 6);
    ES_layer_move_entity(line, 5);
    // Layer 0 and U -1 are shown here as values that change nothing. The color is set so that OK
    // has something to apply, and the checks then find font, width, V count and layer as they
    // were.
    edit({line, body}, {{dialog,
                         {"press Wireframe Display", shows("Layer: 0"), shows("Line Font: [No Change]"),
                          shows("Width: [No Change]"), shows("U: -1"), "set Color red", "press OK"}}});
    EXPECT_EQ(LOOK_ask(line, LOOK_font), RM_dashed_font);
    EXPECT_EQ(LOOK_ask(body, LOOK_width), RM_normal_width);
    EXPECT_EQ(LOOK_ask(top, LOOK_v_grid), 6);
    EXPECT_EQ(ES_ask_entity_layer(line), 5);
}
