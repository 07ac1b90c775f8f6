/*
 * Checks the Object Display ribbon tab and the Edit Object Color command by selecting objects,
 * sending user commands and reading back what is shown, stored, highlighted and undoable. A test
 * first calls select, which replaces the selection and finishes the event so that the ribbon can
 * catch up. UI_do then hovers for a preview or sets a value for good. tab and row read the text of
 * the ribbon, while color and LOOK_ask read the objects. undo_all comes after those checks,
 * because it takes the changes back while it collects their names.
 */
#include "widgetry/menus/ribbon_tools.h"

#include "corebase/sys.h"
#include "groupwork/group.h"
#include "modelaid/look_facts.h"
#include "modelaid/looks.h"
#include "modelstore/object_facts.h"
#include "modelstore/part_facts.h"
#include "planecurve/sket.h"
#include "planecurve/skutil.h"
#include "qdutilsint/object_display/object_display_ui.h"
#include "scriptrec/jam.h"
#include "tests/window/window.h"
#include "togglebase/toggles.h"
#include "toolshelf/ap.h"
#include "undoledger/undo.h"
#include "widgetry/session/evt.h"
#include "widgetry/session/interlocks.h"

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::Not;

namespace {

constexpr int red = 181, blue = 6, green = 19;

class Ribbon : public Bracket {
protected:
    // A folded ribbon loads nothing, so the tests start with it unfolded.
    Ribbon() { QDS::UITools::RibbonUI::SetUnfolded(true); }
    // This body runs before the base class is destroyed, so the termination functions run while
    // Bracket is still whole.
    ~Ribbon() override { SYS_run_termination_fns(); }

    tag_t add_line(double y) const { return RM_create_entity(part, *QDS::Zelt::line({0, y, 0}, {9, y, 0}))->tag(); }
    // The old selection is removed first, so the objects passed are the whole new selection, and
    // an empty list clears it.
    static void select(const std::vector<tag_t>& objects) {
        DISPLAY_UI_register_object_display_ui();
        PSCM_remove_all_objects(-1);
        for (const tag_t object : objects) PSCM_tag_selected(object);
        EVT_finish_event();
    }
    // An empty result means that nothing is shown, which is how the tests tell that the tab is
    // away.
    static std::string tab() { return UI_show().empty() ? "" : UI_show().back(); }
    // Cuts one entry out of the tab, from its name to the end of the line: "  Color: 181 (red)"
    // gives "Color: 181 (red)" without the two blanks. The first entry that starts with the name
    // wins, so "Display:" needs its colon to be told from "Display Sample". If there is no such
    // entry the result is empty.
    static std::string row(const std::string& name) {
        const std::string text = tab();
        const std::size_t at = text.find("  " + name);
        return at == text.npos ? "" : text.substr(at + 2, text.find('\n', at) - at - 2);
    }
    static std::vector<std::string> undo_all() {  // the names of the steps, the latest first
        // A preview must not leave a hidden mark behind. The loop then undoes until the name comes
        // back empty, so the list holds each visible step.
        EXPECT_EQ(UNDO_QD_ask_latest_mark(UNDO_hidden), UNDO_no_mark);
        std::vector<std::string> names;
        for (std::string name; !(name = UNDO_undo_latest()).empty();) names.push_back(name);
        EVT_finish_event();
        return names;
    }
    // Gives the color an object really appears in. For a face that has none of its own this is the
    // color of its body.
    static int color(tag_t object) { return ES_ask_entity_true_color(object); }

    // Members are initialized in the order of their declaration, so line exists before usual is
    // read from it.
    const tag_t body = ES_solid_ask_body(top), line = add_line(1), other = add_line(2);
    const int usual = color(line);
};

TEST_F(Ribbon, IsThereForWhatItCanEditOnly) {
    const tag_t note = add_line(3), origin = add_line(4);
    RM_facts(note).kind = {RM_annotation};
    LOOK_facts(origin).sketch_axis = true;
    const struct {
        std::vector<tag_t> objects;
        bool shown;
    } cases[] = {{{body}, true},
                 {{body, note}, false},
                 {{top, line}, true},
                 {{line, origin}, false},
                 {{line, find("Hole(4)")}, false},
                 {{line}, true},
                 {{}, false}};
    // The cases run one after another in the same session, so the tab must also go away after it
    // was shown. One object that cannot be edited is enough to hide it, but the highlighting must
    // match the selection either way.
    for (const auto& [objects, shown] : cases) {
        select(objects);
        EXPECT_EQ(tab().starts_with("== Object Display =="), shown) << objects.size() << tab();
        EXPECT_THAT(DSS_HILT_ask_highlighted(), testing::UnorderedElementsAreArray(objects));
    }
}

TEST_F(Ribbon, StaysAwayWhereItIsNotWantedAndStillFollowsTheSelection) {
    select({find("Hole(4)")});
    {
        // While this state lives the tab stays away, although the selection moves from the hole to
        // the line. Picking another line after its end must bring the tab up.
        const smUI_state state(272);
        PSCM_tag_deselected(find("Hole(4)"));
        PSCM_tag_selected(line);
        EVT_finish_event();
        EXPECT_EQ(tab(), "");
    }
    PSCM_tag_selected(other);
    EVT_finish_event();
    EXPECT_NE(tab(), "");
    AP_set_application_name(AP_ask_application(), "APP_AUTOMATION_DESIGNER");
    select({line});
    EXPECT_EQ(tab(), "");
}

TEST_F(Ribbon, LoadsNothingWhileFoldedAndCatchesUpWhenUnfolded) {
    const auto unfold = [](bool unfolded) {
        QDS::UITools::RibbonUI::SetUnfolded(unfolded);
        EVT_finish_event();
    };
    unfold(false);
    select({GROUP_create(part, "LINES", {line, other})});
    EXPECT_FALSE(DSS_HILT_is_highlighted(other));  // loading lights a group's members
    unfold(true);
    EXPECT_TRUE(DSS_HILT_is_highlighted(other));
    UI_do("set Color red");
    EXPECT_EQ(color(other), red);
    // The group is still selected, but folding must remove the text and put out the member that
    // loading had lit.
    unfold(false);
    EXPECT_EQ(tab(), "");
    EXPECT_FALSE(DSS_HILT_is_highlighted(other));
}

TEST_F(Ribbon, NeedsItsFeatureToggle) {
    QDS::Toggles::ToggleConfigurationManager::GetInstance().Define(
        {"CREditObjectFeatureToggle_ContextRibbonEditObject", {"Off", "On"}});
    select({line});
    EXPECT_EQ(tab(), "");
}

TEST_F(Ribbon, ShowsWhatTheObjectsHaveInCommon) {
    LOOK_set(line, LOOK_font, RM_dashed_font);
    LOOK_set(line, LOOK_color, red);
    ES_layer_move_entity(line, 61);
    select({line});
    EXPECT_THAT(row("Line Font"), HasSubstr("[Dashed]"));
    EXPECT_THAT(row("Layer"), HasSubstr(": 61"));
    EXPECT_EQ(row("Color"), "Color: 181 (red)");
    EXPECT_THAT(row("Translucency"), HasSubstr("(not now)"));
    EXPECT_THAT(row("Display:"), HasSubstr("(not now)"));

    // The two lines now differ in font, color and layer, and each control has its own way of
    // saying so.
    select({line, other});
    EXPECT_THAT(tab(), HasSubstr("(Mixed Value)"));
    EXPECT_THAT(row("Layer"), HasSubstr("N/A"));
    EXPECT_EQ(row("Color"), "Color: (none)");

    LOOK_set(top, LOOK_translucency, 30);
    // "N/A" stands for a control that fits the faces but finds different values, 30 and none.
    // "(not now)" stands for one that does not apply to faces at all.
    select({top, bottom});
    EXPECT_THAT(row("Translucency"), HasSubstr("N/A"));
    for (const char* name : {"Layer", "Line Font", "Line Width"}) EXPECT_THAT(row(name), HasSubstr("(not now)"));

    select({RM_create_entity(part, *QDS::Zelt::point({}))->tag()});
    EXPECT_THAT(row("Line Font"), HasSubstr("(not now)"));
    EXPECT_THAT(row("Line Width"), Not(HasSubstr("(not now)")));
}

TEST_F(Ribbon, APreviewThatIsLeftLeavesNothing) {
    // The two lines get different colors, so taking a preview back has to restore each one's own
    // and not a common value.
    LOOK_set(other, LOOK_color, green);
    select({line, other});
    UI_do("hover Color red");
    UI_do("hover Color blue");
    UI_do("show");
    EXPECT_EQ(color(other), blue);
    // The highlighting is off during a preview and must return when the preview ends.
    EXPECT_FALSE(DSS_HILT_is_highlighted(line));
    // Moving on to another control ends the color preview first, so only the font differs from the
    // start.
    UI_do("hover Line Font Dashed");
    EXPECT_EQ(color(line), usual);
    EXPECT_EQ(color(other), green);
    EXPECT_EQ(ES_ask_line_font(line), RM_dashed_font);
    UI_do("hover Line Font");
    EXPECT_EQ(ES_ask_line_font(line), RM_solid_font);
    EXPECT_TRUE(DSS_HILT_is_highlighted(line));
    UI_do("hover Line Font Dotted");
    // Dropping the selection in the middle of a preview must restore the font as well, although
    // the lines are no longer selected.
    UI_do("unpick");
    EXPECT_EQ(ES_ask_line_font(line), RM_solid_font);
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
    EXPECT_THAT(undo_all(), IsEmpty());
}

TEST_F(Ribbon, AFaceStillFollowsItsBodyAfterAPreviewThatCameBackToItsColor) {
    // The preview ends on blue, which the face already had from its body. Were blue stored on the
    // face, nothing would look wrong until the body is recolored. So the body is turned green
    // afterwards, and the face must follow, whether the preview is left for the view or confirmed.
    for (const char* last : {"view", "set Color blue"}) {
        LOOK_set(body, LOOK_color, blue);
        select({top});
        for (const char* step : {"hover Color red", "hover Color blue", last}) UI_do(step);
        EXPECT_TRUE(DSS_HILT_is_highlighted(top));
        EXPECT_THAT(undo_all(), IsEmpty());
        LOOK_set(body, LOOK_color, green);
        EXPECT_EQ(color(top), green) << last;
    }
}

TEST_F(Ribbon, EachFinishedChangeIsOneStepNamedAfterItsControl) {
    // Hovering over blue and red and then setting red must give a single step from the first color
    // to the last. For Translucency, going to the view after hovering over 10 keeps the 10 as a
    // finished change.
    const struct {
        tag_t object;
        std::vector<const char*> steps;
        LOOK_e look;
        int value;
        const char* name;
    } cases[] = {{line, {"hover Color blue", "hover Color red", "set Color red"}, LOOK_color, red, "Color"},
                 {line, {"set Color red"}, LOOK_color, red, "Color"},  // again, after the undo
                 {line, {"hover Line Font Dotted", "set Line Font Dashed"}, LOOK_font, RM_dashed_font, "Line Font"},
                 {line, {"set Line Width 0.13 mm"}, LOOK_width, RM_thinnest, "Line Width"},
                 {top,
                  {"hover Translucency 10", "hover Translucency 20", "slide Translucency 40"},
                  LOOK_translucency,
                  40,
                  "Translucency"},
                 {top, {"hover Translucency 10", "view"}, LOOK_translucency, 10, "Translucency"},
                 {top, {"press Partially Shaded"}, LOOK_partially_shaded, 1, "Partially Shaded"},
                 {top, {"press Face Analysis"}, LOOK_face_analysis, 1, "Face Analysis"}};
    for (const auto& [object, steps, look, value, name] : cases) {
        SCOPED_TRACE(steps.back());
        // Rows with the same object go on with the selection they find, so a change must also work
        // right after the undo of the one before.
        if (!PSCM_is_on_list(object)) select({object});
        const int before = LOOK_ask(object, look);
        for (const char* step : steps) UI_do(step);
        EXPECT_EQ(LOOK_ask(object, look), value);
        EXPECT_TRUE(DSS_HILT_is_highlighted(object));
        EXPECT_THAT(undo_all(), ElementsAre(std::string("Object Display:") + name));
        EXPECT_EQ(LOOK_ask(object, look), before);
    }
}

TEST_F(Ribbon, ChoosingWhatIsThereIsNoStepAndTouchesNoOtherMark) {
    select({line});
    // Stands for a hidden mark that some other command still needs. Choosing the present font or
    // layer must neither remove it nor put another above it.
    const int foreign = UNDO_QD_set_mark(UNDO_hidden, "of another command");
    for (const char* step : {"hover Line Font Dashed", "set Line Font Solid", "set Line Font Solid", "set Layer 1"})
        UI_do(step);
    EXPECT_EQ(ES_ask_line_font(line), RM_solid_font);
    EXPECT_EQ(UNDO_QD_ask_latest_mark(UNDO_hidden), foreign);
    // undo_all expects that no hidden mark is left, so this one has to go first.
    UNDO_QD_delete_mark(foreign);
    EXPECT_THAT(undo_all(), IsEmpty());
}

TEST_F(Ribbon, ALayerCanBeTyped) {
    select({body});
    // Typing only fills the field. The body changes its layer when Enter is pressed.
    UI_do("type Layer 12");
    EXPECT_THAT(row("Layer"), HasSubstr("12"));
    UI_do("press Enter");
    EXPECT_EQ(ES_ask_entity_layer(body), 12);
    UI_do("set Layer 0");  // no change
    EXPECT_EQ(ES_ask_entity_layer(body), 12);
}

TEST_F(Ribbon, RefusesWhatIsNoLayerOrColor) {
    select({line});
    {
        // The script lives only in this block, so the error box must come from the layer number
        // 300. The two refusals below are read from the reply instead.
        UI_script user{{"Error", {"press OK"}}};
        UI_do("set Layer 300");
    }
    EXPECT_THAT(say("set Color 999"), HasSubstr("Refused"));
    EXPECT_THAT(say("set Layer x"), HasSubstr("Refused"));
    // Goes from 1 to 2, which shows that neither 300 nor x stayed behind in the field. It is also
    // the only step to undo.
    UI_do("spin Layer up");
    EXPECT_EQ(ES_ask_entity_layer(line), 2);
    EXPECT_THAT(undo_all(), ElementsAre("Object Display:Layer"));
}

TEST_F(Ribbon, AMixedToggleGoesOnWhateverItSays) {
    LOOK_set(top, LOOK_partially_shaded, 1);
    select({top, bottom});
    EXPECT_NE(row("[-] Partially Shaded"), "");
    // With top on and bottom off, a press can only switch both on, even when the command says off.
    // bottom is asked because top was on before.
    UI_do("set Partially Shaded off");
    EXPECT_EQ(LOOK_ask(bottom, LOOK_partially_shaded), 1);
    EXPECT_NE(row("[x] Partially Shaded"), "");
}

TEST_F(Ribbon, TheSampleOfAFacetBodyNeedsMarkers) {
    RM_facts(body).kind = {RM_facet_body};
    LOOK_set(body, LOOK_facet_sample, 2);
    select({body});
    // The sample control is available only while markers are displayed. The preview of Circle
    // opens it with the stored 2, and leaving for the view takes the preview back and closes it
    // again.
    UI_do("hover Display Circle");
    EXPECT_EQ(row("Display Sample"), "Display Sample: 2");
    UI_do("view");
    EXPECT_THAT(row("Display Sample"), HasSubstr("(not now)"));
    UI_do("set Display Circle");
    UI_do("set Display Sample 3");
    EXPECT_EQ(LOOK_ask(body, LOOK_facet_points), 4);
    EXPECT_EQ(LOOK_ask(body, LOOK_facet_sample), 3);
    EXPECT_THAT(undo_all(), ElementsAre("Object Display:Display Sample", "Object Display:Display"));
}

TEST_F(Ribbon, ASketchThatHidesColorsAsksFirst) {
    // Makes other the sketch that line belongs to.
    const tag_t sketch = SKET_curve_facts(line).sketch = other;
    select({line});
    UI_script user{{"Sketch Object Color", {"press No", "press Yes"}}};
    UI_do("hover Color red");
    EXPECT_EQ(color(line), usual);
    // The No above ended the first hover without a change, so the question comes again. After Yes
    // the color counts as finished: going to the view keeps the red, and one step covers it.
    UI_do("hover Color red");
    UI_do("view");
    EXPECT_EQ(color(line), red);
    EXPECT_TRUE(SKUTIL_ask_display_object_color_state(sketch));
    EXPECT_THAT(undo_all(), ElementsAre("Object Display:Color"));
}

TEST_F(Ribbon, HeedingTheWarningOfFeatureColorsTakesThePreviewBack) {
    LOOK_facts(top).feature_color = green;
    const int before = color(top);
    select({top});
    // Blue is already on the face as a preview when the warning about red appears. Yes gives up
    // the change, so both colors have to go and no step may remain.
    UI_do("hover Color blue");
    UI_script user{{"Object Display", {"press Yes"}}};
    UI_do("set Color red");
    EXPECT_EQ(color(top), before);
    EXPECT_THAT(undo_all(), IsEmpty());
}

TEST_F(Ribbon, InAReadOnlyPartAPreviewIsAChange) {
    PART_facts(part).read_only = true;
    select({line});
    UI_do("hover Color red");
    // In a writable part, leaving for the view would take a color preview back. Here the red stays
    // and has a step of its own to undo.
    UI_do("view");
    EXPECT_EQ(color(line), red);
    EXPECT_EQ(row("Color"), "Color: 181 (red)");
    EXPECT_THAT(undo_all(), ElementsAre("Object Display:Color"));
}

TEST_F(Ribbon, TheMembersOfAGroupChangeWithItAndGoOutWithIt) {
    select({GROUP_create(part, "LINES", {line, other})});
    UI_do("set Color red");
    EXPECT_EQ(color(other), red);
    // The members were lit through their group, so dropping the group must put them out too.
    UI_do("unpick");
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
}

// ---- Edit Object Color ----
TEST_F(Ribbon, EditObjectColorTakesAFeatureForItsFaces) {
    const tag_t wall = find("Hole(4) wall");
    const int before = color(top);
    LOOK_set(line, LOOK_color, blue);
    // The line and a feature are selected together. The feature stands for its faces, so the wall
    // of the hole turns red while top, which belongs to another feature, keeps its color.
    select({line, find("Hole(4)")});
    UI_script user{{"Color", {[] { EXPECT_THAT(tab(), HasSubstr("6 (blue)")); }, "set Color red", "press OK"}}};
    QDS::Display::EditObjectColor();
    EXPECT_THAT((std::vector{color(line), color(wall), color(top)}), ElementsAre(red, red, before));
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
    EXPECT_THAT(undo_all(), ElementsAre("Edit Object Color"));
    EXPECT_EQ(color(wall), before);
}

TEST_F(Ribbon, EditObjectColorTellsThatAFeatureHasNoFaces) {
    select({find("Datum Plane(1)")});
    // The datum plane feature has no faces to color, so a message comes up in place of the color
    // dialog and no step is left.
    UI_script user{{"Edit Object Color", {"press OK"}}};
    QDS::Display::EditObjectColor();
    EXPECT_THAT(undo_all(), IsEmpty());
}

TEST_F(Ribbon, EditObjectColorChangesNothingAfterCancelOrAFailure) {
    const tag_t body = ES_solid_ask_body(top);
    const int before = color(body);
    const char* pick = "pick Extrude(3) body";
    // Makes operations whose name ends in ".Apply" fail, so that the third run gets through both
    // dialogs and still cannot finish.
    JAM_veto = [](const std::string& operation) { return operation.ends_with(".Apply") ? 1 : 0; };
    // The acts are read across, row by row. The first run ends at the selection, the second at the
    // color, and the third confirms both and then gets the message about the failure.
    UI_script user{{"Class Selection", {pick, "press Cancel"}},  {"Class Selection", {pick, "press OK"}},
                   {"Color", {"set Color red", "press Cancel"}}, {"Class Selection", {pick, "press OK"}},
                   {"Color", {"set Color red", "press OK"}},     {"Edit Object Color", {"press OK"}}};
    for (int run = 0; run < 3; ++run) QDS::Display::EditObjectColor();
    EXPECT_EQ(color(body), before);
    EXPECT_THAT(undo_all(), IsEmpty());
    // None of the three ways out may leave this state set on the main menu bar.
    EXPECT_FALSE(smUIinState(MB_ask_main_menubar(), 62));
}

}  // namespace
