// Blocks that take the user's picks.
#include "qdutilsint/blocks/selections.h"
#include "qdutilsint/blocks/specify.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "tests/blocks/blocks.h"
#include "tests/window/window.h"
#include "widgetry/selection/sel_intent.h"

using testing::Contains;
using testing::SizeIs;

namespace {

// The components are registered before a test body runs, because the tests make blocks by the name
// of their type. The bracket from the base supplies the part and the objects to pick.
struct SelectionBlocks : Bracket {
    SelectionBlocks() { BLK_register_components(); }

    // Which of these kinds the block takes.
    std::string kinds_taken(const BLK_any_block& block) const {
        // One sample object stands for each kind. The order here is the order of words in the
        // result, so a block that admits edges and curves always gives "edge curve ", with the
        // space at the end.
        const std::pair<const char*, tag_t> samples[] = {{"body ", ES_solid_ask_body(top)},
                                                         {"face ", top},
                                                         {"edge ", find("Extrude(3) side 2 / top")},
                                                         {"curve ", find("Sketch(2) side 1")},
                                                         {"plane ", find("Datum Plane(1) plane")},
                                                         {"feature ", find("Hole(4)")},
                                                         {"sketch ", find("Sketch(2)")}};
        std::string taken;
        // Asks the filter directly instead of picking, so no dialog is needed and nothing is added
        // to the block's selection.
        for (const auto& [kind, object] : samples)
            if (BLK_ask_selection(block).filter.admits(SEL_make_selected_object(object))) taken += kind;
        return taken;
    }
    // Reads the list kept with the block, in the order of picking, so it can be asked after the
    // dialog has closed.
    static std::vector<tag_t> picks(const BLK_any_block& block) {
        return SEL_ask_tags_in_list(&BLK_ask_selection(block).selected);
    }
};

TEST_F(SelectionBlocks, EachTakesItsKindsAndCountsThem) {
    const char *all = "body face edge curve plane feature sketch ", *edge = "Extrude(3) side 2 / top";
    const char* face = "Extrude(3) top";
    // The body's name is asked for, since it is also the word that the pick step uses to find it.
    const std::string body = OM_ask_user_name(ES_solid_ask_body(top));
    const struct {
        std::string type, label, cue, kinds, object;
    } cases[] = {{"SelectObject", "Select Object", "Select object", all, face},
                 {"SelectBody", "Select Body", "Select body", "body ", body},
                 {"SelectComponent", "Select Component", "Select component", all, face},
                 {"SelectSheetBody", "Select Sheet Body", "Select sheet body", all, face},
                 {"SelectTransform", "Define Position", "Select object", all, face},
                 {"SelectCurve", "Select Curve", "Select curve", "edge ", edge},
                 {"CurveCollector", "Select Edge", "Select edge", "edge ", edge},
                 {"FaceCollector", "Select Face", "Select face", "face ", face},
                 {"SelectFeature", "Select Feature", "Select feature", "feature sketch ", "Hole(4)"},
                 {"SectionBuilder", "Select Section", "Select curve", "edge curve ", edge},
                 {"SuperSection", "Select Section", "Select curve", "edge curve ", edge},
                 {"SpecifyPoint", "Specify Point", "Specify inferred point", all, face},
                 {"SpecifyVector", "Specify Vector", "Select objects to define vector", all, face},
                 {"SpecifyCsys", "Specify CSYS", "Select objects to define CSYS", all, face},
                 {"SpecifyPlane", "Specify Plane", "Select objects to define plane", "plane ", "Datum Plane(1) plane"}};
    for (const auto& [type, label, cue, kinds, object] : cases) {
        SCOPED_TRACE(type);
        const BLK_any_block block(BLK_ask_type(type));
        EXPECT_EQ(kinds_taken(block), kinds);
        Shown shown(block);
        // Showing a block does not activate it. Until its label is pressed a pick has no receiver;
        // pressing gives the owner no report but sets the cue and lets picks through.
        EXPECT_EQ(say("pick " + object), "Refused: Nobody waits for an object.");
        EXPECT_THAT(shown.after("press " + label), IsEmpty());
        EXPECT_EQ(MT_ask_prompt_area(), cue);
        UI_do("pick " + object);
        EXPECT_THAT(shown.text(), HasSubstr("  " + label + " (1)  (active)\n"));
        // The block stays active after the pick is taken back, and the label drops its count
        // instead of showing zero.
        UI_do("unpick");
        EXPECT_THAT(shown.text(), HasSubstr("  " + label + "  (active)\n"));
    }
}

TEST_F(SelectionBlocks, OneStepIsActiveAndTheOthersKeepTheirPicksUnlit) {
    const BLK_block<BLK_FaceCollector> faces;
    const BLK_block<BLK_SelectFeature> features;
    const tag_t hole = find("Hole(4)");
    // Builds a check that the script runs later, between two steps. The inner lambda must copy the
    // arguments, because they are gone by the time it is called.
    const auto expect = [](std::string cue, std::vector<tag_t> lit, std::string text) {
        return [=] {
            EXPECT_EQ(MT_ask_prompt_area(), cue);
            EXPECT_EQ(DSS_HILT_ask_highlighted(), lit);
            EXPECT_THAT(UI_show().back(), HasSubstr(text));
        };
    };
    // Pressing another step passes activity on: the cue and the highlighting follow the active
    // step, while the other keeps its count and loses its light. Pressing Face while it is the
    // active step turns it off, after which no step is active and a pick is refused.
    UI_script user{{"Steps",
                    {"press Face", "pick Extrude(3) top Extrude(3) bottom", "press Feature", "pick Hole(4)",
                     expect("Select feature", {hole}, "[ ] Face\n  Select Face (2)\n  [x] Feature\n"),
                     "press Select Face", expect("Select face", {top, bottom}, "[ ] Feature\n  Select Feature (1)\n"),
                     "press Face", expect("", {}, "[ ] Face\n  Select Face (2)\n"),
                     [] { EXPECT_THAT(say("pick Hole(5)"), HasSubstr("Nobody waits")); }, "press Feature", "press OK",
                     expect("", {}, "[ ] Feature\n  Select Feature (1)\n"), "press Cancel"}}};
    EXPECT_EQ(mtDialogExtended("", "Steps", {faces.item(), features.item()}), MT_OK);
    EXPECT_THAT(picks(faces), ElementsAre(top, bottom));
    EXPECT_THAT(picks(features), ElementsAre(hole));
    // Shown a second time, the same blocks still have their picks, but neither step is active and
    // nothing is highlighted, although Feature was active when OK was pressed.
    mtDialogExtended("", "Steps", {faces.item(), features.item()});
}

// The bracket's plate has four sides with blends between them, a hole through it, and one with a bottom.
TEST_F(SelectionBlocks, ARuleTakesAllThatItNames) {
    // The plate has 4 sides, 4 blends, a top and a bottom, and the holes add 1 and 2 faces, which
    // makes 13 for the body. Tangent faces from a side go round all 8 sides and blends; the top
    // meets them at sharp edges and stays alone. The wall of Hole(4) touches the top and the
    // bottom, hence 2.
    const struct {
        const char *type, *rule, *picked;
        // For edges, the outline has 8 at the top, 8 at the bottom and 8 between them, 24 in all
        // and connected. Each hole adds 2 separate circles, which makes 28 for the body. The top
        // face has its 8 and one circle for each hole, hence 10. At a vertex 3 edges meet, and
        // following the tangent ones takes in the whole top outline and one edge down, hence 9.
        std::size_t count;
    } cases[] = {{"FaceCollector", "Single Face", "Extrude(3) side 1", 1},
                 {"FaceCollector", "Tangent Faces", "Extrude(3) side 1", 8},
                 {"FaceCollector", "Tangent Faces", "Extrude(3) top", 1},
                 {"FaceCollector", "Adjacent Face", "Hole(4) wall", 2},
                 {"FaceCollector", "Feature Faces", "Hole(5) bottom", 2},
                 {"FaceCollector", "Body Faces", "Hole(4) wall", 13},
                 {"CurveCollector", "Connected Curves", "Extrude(3) side 1 / top", 24},
                 {"CurveCollector", "Tangent Curves", "Extrude(3) side 1 / top", 8},
                 {"CurveCollector", "Face Edges", "Extrude(3) top", 10},
                 {"CurveCollector", "Body Edges", "Hole(4) wall", 28},
                 {"CurveCollector", "Vertex Edges", "Extrude(3) side 1 / top", 3},
                 {"CurveCollector", "Vertex Tangent Edges", "Extrude(3) side 1 / top", 9},
                 {"SelectCurve", "Feature Edges", "Hole(5) wall", 2},
                 {"SelectCurve", "Any Edges", "Extrude(3) side 1", 4},
                 {"SectionBuilder", "Connected Curves", "Sketch(2) side 1", 4}};
    for (const auto& [type, rule, picked, count] : cases) {
        SCOPED_TRACE(std::string(rule) + " " + picked);
        const BLK_any_block block(BLK_ask_type(type));
        SEL_intent& intent = BLK_ask_intent(block);
        // A block has rules either for faces or for curves, and options that are not zero tell
        // which. The answer selects both the menu added to the dialog and the label used in the
        // step.
        const bool of_faces = intent.faces.options;
        const auto choose = [&] { UI_do((of_faces ? "set Face Rule " : "set Curve Rule ") + std::string(rule)); };
        // The block is activated by a call and not by pressing, because its label differs from
        // type to type. The rule must be chosen before the pick, since it decides what the pick
        // takes.
        const UI_script user{{"Rules",
                              {[&] { BLK_activate_selection(block); }, choose,
                               [&] { UI_do(std::string("pick ") + picked); }, "press OK"}}};
        // The rule menu is an item of its own that works on the block's intent, so it has to be
        // put into the dialog beside the block.
        mtDialogExtended("", "Rules", {block.item(), SEL_rule_menu(of_faces ? &intent.faces : &intent.curves)});
        EXPECT_EQ(picks(block).size(), count);
    }
}

TEST_F(SelectionBlocks, ARegionEndsAtWhatIsPickedAlready) {
    const BLK_block<BLK_FaceCollector> faces;
    // Top and bottom are picked first to serve as borders. From side 1 the region then spreads
    // over the 4 sides and 4 blends and stops there: 8 and the 2 borders make 10. The wall of
    // Hole(4) can be reached only across a border, so it stays out.
    const UI_script user{{"Rules",
                          {"press Face", "pick Extrude(3) top Extrude(3) bottom", "set Face Rule Region Faces",
                           "pick Extrude(3) side 1", "press OK"}}};
    mtDialogExtended("", "Rules", {faces.item(), SEL_rule_menu(&BLK_ask_intent(faces).faces)});
    EXPECT_THAT(picks(faces), SizeIs(10));
    EXPECT_THAT(picks(faces), Not(Contains(find("Hole(4) wall"))));
}

TEST_F(SelectionBlocks, ARefusedPickNamesWhatTheRuleMeans) {
    BLK_block<BLK_FaceCollector> faces;
    // The rule takes the neighbours of what is picked. The bottom of Hole(5) stands for its wall,
    // so the second pick is refused with the name of the wall and not of the bottom.
    faces.set(BLK_FaceCollector::default_rule, INTENT_adjacent_face);
    const Shown shown(faces);
    UI_do("press Face");
    UI_do("pick Hole(5) bottom");
    EXPECT_EQ(say("pick Hole(5) bottom"), "Refused: Hole(5) wall: it is selected already.");
}

TEST_F(SelectionBlocks, TheOptionsSayWhichRulesThereAre) {
    using Collector = BLK_CurveCollector;
    BLK_block<Collector> edges;
    edges.set(Collector::default_rule, INTENT_face_edges);
    const Shown shown(edges);
    UI_do("press Edge");
    // The rule wants a face. An edge lies between two of them and does not say which is meant, so
    // it is refused; picking the side itself gives its 4 edges.
    EXPECT_THAT(say("pick Extrude(3) side 1 / top"), HasSubstr("it bounds two faces"));
    UI_do("pick Extrude(3) side 1");
    EXPECT_THAT(picks(edges), SizeIs(4));
    // The rule in use is no longer among those allowed, so the choice falls back to the single
    // curve.
    edges.set(Collector::intent_rules, INTENT_single_curve | INTENT_body_edges);  // without the default
    EXPECT_EQ(SEL_ask_rule(BLK_ask_intent(edges).curves), INTENT_single_curve);
    edges.set(Collector::default_rule, INTENT_body_edges);
    // With rules in use a face would stand for the edges of its body. Without them it is just a
    // face, which this block does not take, even though the default rule is still set.
    edges.set(Collector::use_intent, false);
    EXPECT_THAT(say("pick Extrude(3) bottom"), HasSubstr("Refused"));
}

TEST_F(SelectionBlocks, AnotherDialogComingUpLeavesThePicksAlone) {
    const BLK_block<BLK_FaceCollector> faces, others;
    const Shown shown(faces);
    UI_do("press Face");
    UI_do("pick Extrude(3) top");
    { const Shown meanwhile(others); }
    UI_do("pick Extrude(3) bottom");
    EXPECT_THAT(picks(faces), ElementsAre(top, bottom));
    EXPECT_THAT(picks(others), IsEmpty());
}

TEST_F(SelectionBlocks, AToggleNeedsNeitherDialogNorSelection) {
    using Toggle = BLK_SelectionToggle;
    BLK_block<Toggle> first;
    // No dialog is up and no selection has been set, yet this must work; the prompt simply stays
    // empty.
    first.set(Toggle::active, true);
    EXPECT_EQ(MT_ask_prompt_area(), "");
    {
        BLK_block<Toggle> second;
        // Only one toggle can be active at a time, so this switches first off.
        second.set(Toggle::active, true);
        EXPECT_FALSE(first.ask(Toggle::active));
        // The prompt is put there so that its disappearance can be seen when second is destroyed
        // while active.
        mtPromptArea("Stale");
    }
    EXPECT_EQ(MT_ask_prompt_area(), "");

    first.set(Toggle::active, true);
    first.set(Toggle::bitmap, "");
    // Showing the block switches it off, although it was made active just before; the user has to
    // press it.
    const Shown shown(first);
    EXPECT_FALSE(first.ask(Toggle::active));
    EXPECT_EQ(shown.item(0).bitmap, "blank");
    UI_do("press Select Object");
    EXPECT_EQ(MT_ask_prompt_area(), "Select Something...");
    // Stands in for a prompt set by the owner. Activating a toggle that is already active must not
    // overwrite it.
    mtPromptArea("Mine");
    first.set(Toggle::active, true);
    EXPECT_EQ(MT_ask_prompt_area(), "Mine");
}

TEST_F(SelectionBlocks, ChoosingAMethodDoesNotActivateButPressingItsMenuDoes) {
    BLK_block<BLK_SpecifyPlane> plane;
    plane.set(BLK_SpecifyPlane::method, 2);
    const Shown shown(plane);
    EXPECT_THAT(shown.text(), HasSubstr("At Angle | [Bisector]"));
    const int through_object = 6;
    // Changes the method from the program: the property follows, but the step is not activated and
    // the prompt stays empty. The user's own choice from the menu in the loop below does activate
    // it.
    mtSetItemValue(shown.item(0).part.get(), 0, &through_object, true);
    EXPECT_EQ(plane.ask(BLK_SpecifyPlane::method), through_object);
    EXPECT_EQ(shown.item(0).part->item(0).row_bitmaps.at(through_object), "plane_object");
    EXPECT_EQ(MT_ask_prompt_area(), "");
    for (const char* step : {"set Method Two Lines", "set Method At Distance"}) {
        UI_do(step);
        EXPECT_EQ(MT_ask_prompt_area(), "Select objects to define plane");
    }
    EXPECT_EQ(shown.value<int>(), 9);
}

TEST_F(SelectionBlocks, AListHandsEveryGestureOnAndGivesTheCallbackBack) {
    // The selection is declared outside the scope of the list, because it must outlive the block
    // that hooks into its callback.
    QDUI_selection_s selection, *address = &selection;
    // Being static, the constant can be used in the lambda below without a capture, which keeps
    // the lambda convertible to a plain function pointer.
    static constexpr int answer = 7;
    selection.callback = [](auto*, auto*) { return answer; };
    // Calls whatever callback the selection holds at that moment, so the same helper reaches the
    // list's callback while the list exists and the original one afterwards.
    const auto gesture = [&](int code) {
        selection.gesture.code = code;
        QDUI_DIALOG_PICK_CB_s pick{SEL_pick_reason, &selection};
        return selection.callback(nullptr, &pick);
    };
    {
        const BLK_block<BLK_SelectObjectList> list(&address);
        const Shown shown(list);
        SEL_add_tag_to_list(&selection.selected, top);
        // The list already has an object in it, but this gesture is only handed on and the label
        // keeps no count. SEL_SELECTED is what makes the list count anew; in both cases the
        // original's answer of 7 comes back.
        EXPECT_EQ(gesture(SEL_POSITION), answer);
        EXPECT_EQ(shown.item(1).label, "<Label>");
        EXPECT_EQ(gesture(SEL_SELECTED), answer);
        EXPECT_EQ(shown.item(1).label, "<Label> (1)");
        SEL_add_tag_to_list(&selection.selected, bottom);
        // Objects added without a gesture are counted once the selection is set as the item's
        // value.
        mtSetItemValue(shown.dialog, 0, MT_data_t(&selection));
        EXPECT_EQ(shown.item(1).label, "<Label> (2)");
        EXPECT_EQ(say("press <Label> (2)"), "Refused: Nothing happens.");
    }
    // The list is gone, so the call must reach the original directly; a callback left behind would
    // work on a destroyed block.
    EXPECT_EQ(gesture(SEL_SELECTED), answer);
}

TEST_F(SelectionBlocks, ASectionsTypesAreItsFilter) {
    using Section = BLK_SectionBuilder;
    BLK_block<Section> section;
    // The numbers are choices and not bits: 1 takes edges and 3 takes faces, not both. After 7 the
    // property reads curves_and_edges, and the whole loop raises exactly one assertion.
    const std::pair<int, const char*> cases[] = {{0, "curve "}, {1, "edge "}, {3, "face "}, {7, "edge curve "}};
    for (const auto& [types, kinds] : cases) {
        section.set(Section::selection_types, types);
        EXPECT_EQ(kinds_taken(section), kinds);
    }
    EXPECT_EQ(section.ask(Section::selection_types), Section::curves_and_edges);
    EXPECT_THAT(take_assertions(), ElementsAre("false"));
}

TEST_F(SelectionBlocks, OptionsStartAsCallersRelyOn) {
    // Property numbers and values are written as literals, so a renumbered property can be caught
    // here as well as a changed default.
    const std::tuple<const char*, int, int> cases[] = {
        {"SelectObject", 9, 4088},   {"SelectCurve", 5, 1023}, {"SelectCurve", 6, 7},       {"SelectCurve", 7, 1},
        {"CurveCollector", 6, 1023}, {"CurveCollector", 7, 1}, {"FaceCollector", 7, 32895}, {"FaceCollector", 8, 1},
        {"SelectFeature", 7, -1},    {"SectionBuilder", 4, 2}, {"SpecifyPoint", 5, 4088}};
    for (const auto& [type, id, value] : cases) {
        const BLK_any_block block(BLK_ask_type(type));
        EXPECT_EQ(BLK_take_property<int>(MT_ask_component_property(block.component(), id)), value) << type << id;
    }
}

TEST_F(SelectionBlocks, ButtonsAreThereAsTheirFlagsSayAndTellTheOwner) {
    const struct {
        const char *type, *button;
        int flag;
        bool at_first;
        int item;
    } cases[] = {
        {"SelectObject", "Class Selection", 2, true, 1},     {"SelectObject", "Display Selected Objects", 10, false, 2},
        {"SelectBody", "Reverse Direction", 0, false, 2},    {"FaceCollector", "Reverse Direction", 0, false, 3},
        {"SpecifyVector", "Reverse Direction", 4, false, 3}, {"SpecifyPoint", "Point Constructor", 4, true, 1},
        {"SpecifyPlane", "Plane Constructor", 0, true, 1},   {"SelectPart", "Open...", 3, true, 3}};
    DLOG_register_ui_component();
    // The flag is the number of the property that shows or hides the button, and at_first says
    // whether a new block has it.
    for (const auto& [type, button, flag, at_first, item] : cases) {
        SCOPED_TRACE(std::string(type) + " " + button);
        const BLK_any_block block(BLK_ask_type(type));
        for (const bool there : {at_first, !at_first}) {
            Shown shown(block);
            EXPECT_EQ(shown.text().find(button) != std::string::npos, there);
            if (there) {
                // The point constructor opens a dialog of its own, which has to be cancelled
                // before the press returns; the other buttons need no script.
                const UI_script user =
                    std::string(type) == "SpecifyPoint" ? UI_script{{"Point", {"press Cancel"}}} : UI_script({});
                EXPECT_THAT(shown.after(std::string("press ") + button), ElementsAre(Report(MT_ACTIVATED, item)));
            }
            // Prepares the next round, which opens a new dialog. Class Selection is there at
            // first, is switched off here, and must be missing in the second round.
            BLK_set_property(block.component(), flag, !there);
        }
    }
}

TEST_F(SelectionBlocks, AnotherConstructedPointTakesThePlaceOfTheFirstWithItsExpressions) {
    DLOG_register_ui_component();
    const BLK_block<BLK_SpecifyPoint> point;
    const Shown shown(point);
    const std::size_t before = EXP_ask_sorted_exps(part).size();
    const UI_script user{{"Point", {"set X 5", "press OK"}}, {"Point", {"set X 6", "press OK"}}};
    for (int i = 0; i < 2; ++i) UI_do("press Point Constructor");
    // One constructed point has 3 expressions. After two of them there are 3 more than before and
    // not 6, so those of the first point went with it.
    EXPECT_THAT(EXP_ask_sorted_exps(part), SizeIs(before + 3));
}

TEST_F(SelectionBlocks, APointShowsItsSnapsWhileItHasTheFocus) {
    const BLK_block<BLK_SpecifyAxis> axis;
    const Shown shown(axis);
    UI_do("press Specify Point");
    // The reference is taken while the point is active, since the current selection changes with
    // the focus. It is used again after the vector is pressed, to see that the point's own toolbar
    // was put away.
    const QDUI_selection_s& selection = *SEL_ask_current_selection_context();
    EXPECT_TRUE(selection.snap_toolbar_shown);
    EXPECT_EQ(selection.snap_switches, 416);
    EXPECT_EQ(ERROR_ask_log().back(), "selection_focus_changed_cb: snap toolbar should now be visible");
    UI_do("press Specify Vector");
    EXPECT_FALSE(selection.snap_toolbar_shown);
    EXPECT_EQ(ERROR_ask_log().back(), "selection_focus_changed_cb: snap toolbar should now be hidden");

    BLK_block<BLK_SpecifyPoint> quiet;
    // With the property off, taking the focus leaves the toolbar hidden, even though the block is
    // activated in the same way.
    quiet.set(BLK_SpecifyPoint::snap_toolbar_on_focus, false);
    const Shown other(quiet);
    BLK_activate_selection(quiet);
    EXPECT_FALSE(BLK_ask_selection(quiet).snap_toolbar_shown);
}

TEST_F(SelectionBlocks, ThePartChooserListsWhatIsLoadedEachTime) {
    BLK_block<BLK_SelectPart> chooser;
    // Opens a new dialog for each call, which matters because the list of parts is read when the
    // block is shown.
    const auto text = [&] { return Shown(chooser).text(); };
    EXPECT_THAT(text(), AllOf(HasSubstr("bracket"), HasSubstr("<No Recently Opened Parts>"), HasSubstr("[ ] Part\n"),
                              Not(HasSubstr("Class Selection"))));
    // Closes the only part that is loaded, so the same block must now say that there are none
    // instead of listing the bracket.
    PART_close(part);
    chooser.set(BLK_SelectPart::show_recent_parts, false);
    chooser.set(BLK_SelectPart::show_select_part, false);
    EXPECT_THAT(text(), AllOf(HasSubstr("<No Loaded Parts>"), Not(HasSubstr("Recent")), Not(HasSubstr("Select Part"))));
}

}  // namespace
