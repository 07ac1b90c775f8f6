#include "qdutilsint/links/link_browser.h"

#include <filesystem>

#include "featurecore/frec_facts.h"
#include "modelaid/prod_int.h"
#include "modelstore/exp_interpart.h"
#include "occtree/cset.h"
#include "shapeops/linked_part.h"
#include "shapeops/pmi_link.h"
#include "tests/support/automation.h"
#include "tests/support/script.h"
#include "tests/support/two_parts.h"
#include "toolshelf/rtenv.h"
#include "undoledger/undo.h"
#include "vaultservice/feature_query.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/session/evt.h"
#include "widgetry/trees/tl.h"

using namespace QDS;
using testing::Contains, testing::ElementsAre, testing::ElementsAreArray, testing::IsEmpty;

namespace {

constexpr char title[] = "Interpart Link Browser";
using Texts = std::vector<std::string>;
using Step = UI_script::Step;
enum { chain = 4, parts = 11, links = 38 };  // the lists

class LinkBrowser : public TwoParts {
protected:
    static DLG_cb_data_s& dialog() { return *MT_dialogs_in_reach().front(); }

    // With a dot for each level, and a star when it is selected.
    static Texts rows(int list, const std::vector<int>& columns) {
        TL_tree_list& tree = *dialog().item(list).tree;
        Texts texts;
        for (TL_item_s* row : tree.GetShownItems()) {
            std::string& text = texts.emplace_back();
            for (TL_item_s* above = row; (above = tree.GetParentItem(above));) text += ".";
            for (const int column : columns) text += (column == columns[0] ? "" : "|") + tree.GetCellText(row, column);
            if (tree.GetItemState(row, TL_selected)) text += "*";
        }
        return texts;
    }
    static Step shows(int list, std::vector<int> columns, Texts expected) {
        return [=] { EXPECT_THAT(rows(list, columns), ElementsAreArray(expected)); };
    }
    static Step has_icons(int list, Texts expected) {
        return [=] {
            TL_tree_list& tree = *dialog().item(list).tree;
            Texts icons;
            for (TL_item_s* row : tree.GetShownItems()) icons.push_back(tree.GetDisplay(row).icon);
            EXPECT_EQ(icons, expected);
        };
    }
    static Step offers(Texts expected) {  // of the buttons that have a picture
        return [=] {
            Texts labels;
            for (const MT_item_s& item : dialog().items)
                if (item.kind == MT_BUTTON && item.sensitive && !item.bitmap.empty()) labels.push_back(item.label);
            EXPECT_EQ(labels, expected);
        };
    }
    static Step picks(tag_t object) {
        return [=] {
            SEL_selected_object_s pick = SEL_make_selected_object(object);
            QDUI_selection_s* selection = SEL_ask_current_selection_context();
            ASSERT_EQ(SEL_ask_refusal(selection, &pick), "");
            selection->selected.push_back(pick);
            selection->gesture.code = SEL_SELECTED;
            QDUI_DIALOG_PICK_CB_s told{SEL_pick_reason, selection};
            selection->callback(&dialog(), &told);
            EVT_finish_event();
        };
    }
    static void browse(std::vector<Step> steps, int view = UI_PLEXA_features_view, LinkBrowserFocus focus = {}) {
        steps.push_back("press OK");
        const UI_script user{{title, steps}};
        ui_plexa_launch_browser(view, focus);
    }

    EXP_generic* follow_height() const {
        EXP_generic* made = nullptr;
        EXPECT_EQ(EXP_create_interpart_exp(target, static_cast<EXP_generic*>(block->GetExpressions()[height]), &made),
                  0);
        return made;
    }
    tag_t annotation(tag_t in, int index, tag_t from = NULL_TAG, const std::string& from_file = "") const {
        const tag_t object = RM_create_entity(in, *Zelt::point({}))->tag();
        PMI::Declare(object, {"Note", index, "note", from, from_file});
        return object;
    }
    EXTRACT_link* link_to_lost_point() const {
        const tag_t point = RM_create_entity(source, *Zelt::point({1, 2, 3}))->tag();
        EXTRACT_link* made = link({.sources = {picked(point)}});
        UPDATE_log_entity_to_delete(point);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return made;
    }
};

TEST_F(LinkBrowser, ListsThePartsOnceEachAndTheLinksOfTheSelectedOnes) {
    add(source);
    link("Block body")->SetName("Blank");
    link({.sources = {picked("Block top")}, .at_timestamp = true, .position_independent = true});
    link({source, {find("Block bottom")->tag()}});  // within one part
    follow_height();
    annotation(target, 2, annotation(source, 1), file("source"));
    PROD_INT_add(find("Block top")->tag(), "Lid");
    create("apart");
    browse({shows(parts, {0, 1, 2},
                  {"assembly|Fully Loaded|0*", "source|Fully Loaded|0*",
                   "target|Fully Loaded|Geometry(2)/Expressions(1)/PMI(1)*"}),
            has_icons(parts, {"assypart", "piecepart", "piecepart"}),
            shows(links, {0, 1, 3, 4, 5, 6, 7, 8, 9},
                  {"Linked Body|Blank|source|SOURCE: Block body||Up to Date|Position Dependent|No|assembly",
                   "Linked Face(2)||source|Block top|Lid|Up to Date|Position Independent|Block|",
                   "p0=\"source\"::p2=10||source|p2||Up to Date|Expression||",
                   "Note (2)||source|Note (1)||Up to Date|PMI|--------------|"}),
            "select source", shows(links, {0}, {}), offers({"Open in Window", "Select All Parts"}),
            [&] { EXPECT_TRUE(DSS_HILT_is_highlighted(source_component)); }, "set Context All in Session",
            shows(parts, {0}, {"apart", "assembly", "source*", "target"}), "set Show Only Parts Containing Links on",
            shows(parts, {0}, {"target"})});
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
}

TEST_F(LinkBrowser, EachFilterLetsItsOwnLinksPass) {
    const auto named = [&](const char* name, EXTRACT_link* made) {
        made->SetName(name);
        return made;
    };
    named("good", link({.sources = {picked("Block bottom")}, .position_independent = true}));
    named("frozen", link("Block bottom"))->SetFrozen(true);
    named("broken", link("Block bottom"))->Break();
    named("suppressed", link("Block bottom"))->SetSuppressed(true);
    named("lost", link_to_lost_point());
    named("late", link("Block top"));
    DUC_set_interpart_delay(true);
    set(block, height, "20");
    const std::pair<const char*, Texts> by_status[] = {{"set Active (Up-to-date) on", {"good"}},
                                                       {"set Active (Out-of-date) on", {"late"}},
                                                       {"set Broken on", {"broken"}},
                                                       {"set Frozen on", {"frozen"}},
                                                       {"set Suppressed on", {"suppressed"}}};
    for (const auto& [step, names] : by_status) browse({"press Clear All", step, shows(links, {1}, names)});
    browse({"press Set All", "set Position Independent off",
            shows(links, {1}, {"frozen", "broken", "suppressed", "lost", "late"}), "set Position Dependent off",
            shows(links, {1}, {}), "set Position Independent on", shows(links, {1}, {"good", "broken"})});
}

TEST_F(LinkBrowser, ChainHasSourcesAboveAndTheLongestBranchFirst) {
    const EXTRACT_link* body = link("Block body");
    const tag_t copy = body->GetOutputs()[0];
    link({create("short"), {copy}});
    const EXTRACT_link* middle = link({create("long"), {copy}});
    link({create("last"), {middle->GetOutputs()[0]}});
    browse({offers({}), picks(OCC_find_occurrence(target_component, copy)),
            shows(chain, {0, 2, 4},
                  {"source|Block body|", ".target|Linked Body(1)|Up to Date*", "..long|Linked Body(1)|Up to Date",
                   "...last|Linked Body(1)|Up to Date", "..short|Linked Body(1)|Up to Date"}),
            offers({"Break Link", "Edit", "Open in Window"}), "popup last Show Links from/to Selected Feature",
            shows(chain, {0}, {"source", ".target", "..long", "...last*"}), "open source",
            shows(chain, {0}, {"source*", ".target", "..long", "...last", "..short"}), "select long",
            "set Links to Investigate Parts", shows(chain, {0, 2}, {"target|Geometry", ".long|*", "..last|Geometry"}),
            "open target", shows(chain, {0}, {"source", ".target*", "..long", "..short"})},
           UI_PLEXA_objects_view);
}

TEST_F(LinkBrowser, FaceOfALinkedSheetStandsForIt) {
    const EXTRACT_link* face = link("Block top");
    const tag_t sheet = OCC_find_occurrence(target_component, face->GetOutputs()[0]);
    browse({[&] {
               auto pick = SEL_make_selected_object(
                   OCC_find_occurrence(target_component, face->GetOutput(picked("Block top"))));
               EXPECT_EQ(SEL_ask_refusal(SEL_ask_current_selection_context(), &pick), "");
               EXPECT_EQ(pick.tag, sheet);
           }},
           UI_PLEXA_objects_view);
}

TEST_F(LinkBrowser, ExpressionsFeedPartsByFormulaAndByOverride) {
    follow_height();
    EXP_generic* overrider = nullptr;
    ASSERT_EQ(EXP_create_override(assembly, static_cast<EXP_generic*>(block->GetExpressions()[height]), &overrider), 0);
    link("Block top");
    browse({"select source", shows(links, {3, 7}, {"assembly|Expression (Overriding)"}),
            "set Links to Investigate Parts",
            shows(chain, {0, 2}, {"assembly|Expressions", ".source|*", "..target|Geometry/Expressions"})});
}

TEST_F(LinkBrowser, CircleIsReportedAndEnds) {
    const tag_t one = annotation(source, 1), other = annotation(target, 2, one, file("source"));
    PMI::Declare(one, {"Note", 1, "note", other, file("target")});
    const UI_script user{{"Circular Dependency", {"press OK", "press OK"}},
                         {title,
                          {shows(chain, {0}, {"source", ".target", "..source*", "...target"}),
                           has_icons(chain, {"cycle_solutions", "note", "note", "note"}), "press OK"}}};
    ui_plexa_launch_browser(UI_PLEXA_objects_view, {.object = one});
}

TEST_F(LinkBrowser, EachBreakIsOneStepOfUndo) {
    const EXTRACT_link *first = link("Block top"), *second = link("Block bottom");
    const tag_t note = annotation(target, 2, annotation(source, 1), file("source"));
    const UI_script user{{title, {"select Linked Face(1)", "press Break Link"}},
                         {"Break Link", {"press No"}},
                         {title, {shows(links, {6}, {"Up to Date*", "Up to Date", "Up to Date"}), "press Break Link"}},
                         {"Break Link", {"press Yes"}},
                         {title,
                          {shows(links, {3, 6}, {"source|Broken*", "source|Up to Date", "source|Up to Date"}),
                           offers({"Select All Parts", "Load Selected Parts", "Edit", "Select All Links"}),
                           "press Select All Links", "press Break Link"}},
                         {"Break Link", {"press Yes"}},
                         {title, {shows(links, {6}, {"Broken*", "Broken*", "Broken*"}), "press Cancel"}}};
    UI_PLEXA_create_part_browser_dialog();
    EXPECT_EQ(UNDO_undo_latest(), "Redefine Feature");
    EXPECT_TRUE(second->IsAssociative() && PMI::Link::IsLinked(note) && !first->IsAssociative());
    EXPECT_EQ(UNDO_undo_latest(), "Redefine Feature");
    EXPECT_TRUE(first->IsAssociative());
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), UNDO_no_mark);
}

TEST_F(LinkBrowser, SaysWhyAChosenObjectHasNoLinkToBreak) {
    for (const bool associative : {false, true}) {
        EXTRACT_link* first = link({.sources = {picked("Block body")}, .associative = associative});
        const EXTRACT_link* follower = link({create(associative ? "b" : "a"), {first->GetOutputs()[0]}});
        first->Break();
        const char* reason = associative ? "The link of the highlighted geometry is already broken."
                                         : "The highlighted geometry is not linked.";
        const UI_script user{
            {title, {associative ? "select target and b" : "select target and a", "press Break Link"}},
            {"Break Link", {"press Yes"}},
            {"Break Link", {[&] { EXPECT_THAT(UI_show().back(), testing::HasSubstr(reason)); }, "press OK"}},
            {title, {"press OK"}}};
        ui_plexa_launch_browser(UI_PLEXA_objects_view, {.object = first->tag()});
        EXPECT_FALSE(follower->IsAssociative());
    }
}

TEST_F(LinkBrowser, BreakWhoseUpdateFailsIsTakenBack) {
    const EXTRACT_link* face = link("Block top");
    JAM_fail_next("OrvaneOpen.Update.DoUpdate", UPDATE_in_circles);
    const UI_script user{{title, {"press Select All Links", "press Break Link"}},
                         {"Break Link", {"press Yes"}},
                         {title, {"press OK", shows(links, {6}, {"Up to Date*"}), "press OK"}}};
    UI_PLEXA_create_part_browser_dialog();
    EXPECT_TRUE(face->IsAssociative());
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), UNDO_no_mark);
}

TEST_F(LinkBrowser, LostSourceIsAccepted) {
    link_to_lost_point();
    browse({"press Select All Links", has_icons(links, {"breaklink"}),
            shows(links, {6}, {"Newly Broken (Source Deleted)*"}),
            offers({"Select All Parts", "Load Selected Parts", "Edit", "Accept Broken Link", "Select All Links"}),
            "set Links to Investigate Objects", "press Accept Broken Link",
            shows(chain, {0, 4}, {"source|", ".target|Broken (Source Deleted)*"}), offers({"Edit", "Open in Window"})});
}

TEST_F(LinkBrowser, EditRunsInTheLinksPartAndLeavesNothingUnlessItSucceeds) {
    EXTRACT_link* face = link("Block top");
    CONTEXT_set_work_occ(source_component);
    int response = MT_CANCEL;
    UIFW_register_command(UI_PLEXA_edit_link_command, [&](const UIFW_start_s& start) {
        EXPECT_EQ(start.feature, face);
        EXPECT_EQ(CONTEXT_ask_work_occ(), target_component);
        face->SetFrozen(true);
        return response;
    });
    browse({"open Linked Face(1)", shows(links, {6}, {"Up to Date*"})});
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), UNDO_no_mark);
    response = MT_OK;
    JAM_fail_next("OrvaneOpen.PartCollection.SetWork", PART_read_only);
    const UI_script user{
        {title, {"open Linked Face(1)"}},
        {"Failed to Edit the Link", {"press OK"}},
        {title, {shows(links, {6}, {"Up to Date*"}), "press Edit", shows(links, {6}, {"Frozen*"}), "press OK"}}};
    UI_PLEXA_create_part_browser_dialog();
    EXPECT_EQ(CONTEXT_ask_work_occ(), source_component);
}

TEST_F(LinkBrowser, ErrorTakesBackAllThatTheViewDid) {
    EXTRACT_link* face = link("Block top");
    UIFW_register_command(UI_PLEXA_edit_link_command, [&](const UIFW_start_s&) -> int {
        face->Break();
        ERROR_raise(PART_damaged);
    });
    const UI_script user{{title, {"open Linked Face(1)"}}};
    EXPECT_ANY_THROW(UI_PLEXA_create_part_browser_dialog());
    EXPECT_TRUE(face->IsAssociative());
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), UNDO_no_mark);
}

TEST_F(LinkBrowser, UndoClosesIt) {
    const int before = UNDO_QD_set_mark(UNDO_visible, "Link");
    link("Block top");
    const UI_script user{{title, {[&] { UNDO_QD_undo_to_mark(before); }}}};
    EXPECT_EQ(UI_PLEXA_create_part_browser_dialog(), 0);
}

TEST_F(LinkBrowser, ClosedSourceIsLoadedAndDisplayed) {
    link("Block top");
    ASSERT_EQ(PART_save(source), 0);
    PART_close(source);
    UPDATE_do_update();
    browse({shows(parts, {0}, {"assembly*", "target*"}), shows(links, {3, 6}, {"source|Source Not Loaded"}),
            "set Show Only Loaded Parts off",
            shows(parts, {0, 1, 2},
                  {"assembly|Fully Loaded|0*", "source|Not Loaded|--------------", "target|Fully Loaded|Geometry(1)*"}),
            "select also source", "press Load Selected Parts", shows(links, {6}, {"Up to Date"}), "select source",
            "press Open in Window", shows(parts, {0, 1}, {"source|Fully Loaded*"})});
    EXPECT_EQ(PART_ask_filename_of_part(CONTEXT_ask_root_part()), file("source"));
    EXPECT_EQ(UNDO_undo_latest(), "Open");
    EXPECT_EQ(CONTEXT_ask_root_part(), assembly);
    EXPECT_TRUE(PART_ask_part_of_filename(file("source")));
    EXPECT_EQ(UNDO_undo_latest(), "Open");
    EXPECT_FALSE(PART_ask_part_of_filename(file("source")));
    EXPECT_TRUE(ASSY_ask_load_options().components && !ASSY_ask_load_options().partially);
}

TEST_F(LinkBrowser, WhoFollowsAPartIsKnownWithoutLoadingIt) {
    link("Block top");
    ASSERT_EQ(PART_save(source), 0);
    PART_close(source);
    browse({shows(chain, {0, 1}, {"source|Not Loaded*", ".target|Fully Loaded"})}, UI_PLEXA_parts_view,
           {.part = Assy::Plexa::InfoPart::Named(file("source"))});
}

TEST_F(LinkBrowser, PartsOfOneNameAreBothListed) {
    CFI_create_directory(folder + "/old");
    PART_create("target", file("old/target").c_str(), PART_metric);
    browse({"set Context All in Session",
            shows(parts, {0}, {"assembly*", "source*", "target (" + folder + "/old)", "target (" + folder + ")*"})});
}

TEST_F(LinkBrowser, SourceThatHasMovedIsFoundBesideItsFollowerAndInTheLibrary) {
    for (const char* name : {"/old", "/library"}) CFI_create_directory(folder + name);
    ASSY_ask_load_options().library = folder + "/library";
    ASSERT_EQ(PART_save_as(source, file("old/source")), 0);
    const tag_t face = link("Block top")->tag();
    std::string was = file("old/source");
    for (const std::string& place : {file("source"), file("library/source")}) {
        PART_close(PART_ask_part_of_filename(was));
        UPDATE_do_update();
        std::filesystem::rename(was, place);
        browse({shows(chain, {1, 4}, {"Not Loaded|", ".Fully Loaded|Source File Not Found*"}), "select source",
                "press Load Selected Parts", shows(chain, {1, 4}, {"Fully Loaded|", ".Fully Loaded|Up to Date*"})},
               UI_PLEXA_objects_view, {.object = face});
        EXPECT_THAT(OCC_ask_current_cset(), ElementsAre(source_component));
        was = place;
    }
}

TEST_F(LinkBrowser, AnotherPartOfTheSourcesNameIsNotTakenForIt) {
    CFI_create_directory(folder + "/old");
    ASSERT_EQ(PART_save_as(source, file("old/source")), 0);
    follow_height();
    const tag_t face = link("Block top")->tag();
    PART_close(source);
    UPDATE_do_update();
    std::filesystem::rename(file("old/source"), file("old/away"));
    const Step expression_waits = [] { EXPECT_EQ(rows(links, {6}).back(), "Source Not Loaded"); };
    const std::uint64_t revision = TAG_ask<PART_part>(target)->GetRevision();
    for (const auto& [place, reason] : {std::pair{"source", "source.prt is another one"},  // beside the follower
                                        {"old/source", "Another part has the name"}}) {    // where the source was
        const Step tells_why = [=] { EXPECT_THAT(UI_show().back(), testing::HasSubstr(reason)); };
        const tag_t namesake = PART_create("source", file(place).c_str(), PART_metric);
        ASSERT_EQ(PART_save(namesake), 0);
        for (const bool is_open : {true, false}) {
            if (!is_open) PART_close(namesake);
            browse({expression_waits});
            const UI_script user{{title, {"select source", "press Load Selected Parts"}},
                                 {"Open", {tells_why, "press OK"}},
                                 {title, {"press OK"}}};
            ui_plexa_launch_browser(UI_PLEXA_objects_view, {.object = face});
            EXPECT_EQ(TAG_ask<PART_part>(target)->GetRevision(), revision) << place << is_open;
        }
    }
    std::filesystem::rename(file("old/away"), file("old/source"));
    browse({"select source", "press Load Selected Parts", shows(chain, {4}, {"", ".Up to Date*"})},
           UI_PLEXA_objects_view, {.object = face});
}

TEST_F(LinkBrowser, LinkOfAPartlyLoadedPartIsChangedOnlyAfterLoading) {
    link("Block top");
    save_and_close_all();
    ASSY_ask_load_options().partially = true;
    CONTEXT_set_root_part(open("assembly"));
    browse({"select target", "press Select All Links",
            offers({"Open in Window", "Select All Parts", "Load Selected Parts", "Select All Links"}),
            "press Load Selected Parts", shows(parts, {1}, {"Fully Loaded", "Partially Loaded", "Fully Loaded*"}),
            offers({"Open in Window", "Select All Parts", "Break Link", "Edit", "Select All Links"})});
}

TEST_F(LinkBrowser, OfTwoPartsOfOneNameTheChosenOneIsDisplayed) {
    CFI_create_directory(folder + "/other");
    const tag_t namesake = PART_create("source", file("other/source").c_str(), PART_metric);
    const tag_t copy = link("Block body")->GetOutputs()[0];
    link({namesake, {copy}});
    browse({shows(chain, {0}, {"source", ".target*", "..source"}),
            [] {
                TL_tree_list& tree = *dialog().item(chain).tree;
                tree.UserSelects({tree.GetShownItems().back()}, true, false);
            },
            "press Open in Window"},
           UI_PLEXA_objects_view, {.object = copy});
    EXPECT_EQ(CONTEXT_ask_root_part(), namesake);
}

TEST_F(LinkBrowser, LinkThatAnotherFeatureControlsIsEditedButNotBroken) {
    const EXTRACT_link *controlled = link("Block top"), *other = link("Block bottom");
    FREC_edit_facts(controlled->tag()).control = other->tag();
    const UI_script user{
        {title,
         {"select Linked Face(1)", offers({"Select All Parts", "Load Selected Parts", "Edit", "Select All Links"}),
          "press Select All Links", "press Break Link"}},
        {"Break Link", {"press Yes"}},
        {title, {shows(links, {6}, {"Up to Date*", "Broken*"}), "press OK"}}};
    UI_PLEXA_create_part_browser_dialog();
}

TEST_F(LinkBrowser, AnnotationsAloneDoNotMakeAPartOneWithLinks) {
    annotation(target, 2, annotation(source, 1), file("source"));
    browse({"set Show Only Parts Containing Links on", shows(parts, {0}, {})});
}

TEST_F(LinkBrowser, NothingIsAcceptedWhileNewlyBrokenLinksAreFilteredOut) {
    EXTRACT_link* lost = link_to_lost_point();
    lost->SetFrozen(true);
    browse({"press Clear All", "set Frozen on", "press Select All Links", "press Accept Broken Link"});
    EXPECT_TRUE(lost->IsNewlyBroken());
}

TEST_F(LinkBrowser, ChainEditsOnlyTheFirstSelectedLink) {
    EXTRACT_link* first = link("Block body");
    const tag_t third = create("third");
    add(third);
    link({third, {first->GetOutputs()[0]}});
    std::vector<FEATURE_RECORD*> edited;
    UIFW_register_command(UI_PLEXA_edit_link_command, [&](const UIFW_start_s& start) {
        edited.push_back(start.feature);
        return MT_OK;
    });
    browse({"select also third", "press Edit", shows(chain, {0}, {"source", ".target*", "..third"})},
           UI_PLEXA_objects_view, {.object = first->tag()});
    EXPECT_THAT(edited, ElementsAre(first));
}

TEST_F(LinkBrowser, EditOfAnOlderDialogIsKept) {
    EXTRACT_link* face = link("Block top");
    UIFW_register_command(UI_PLEXA_edit_link_command, [&](const UIFW_start_s&) {
        face->SetFrozen(true);
        return 3;
    });
    browse({"open Linked Face(1)", shows(links, {6}, {"Frozen*"})});
}

TEST_F(LinkBrowser, SourceThatWasRenamedOrReplacedOnDiskSaysSo) {
    link("Block top");
    save_and_close_all();
    std::filesystem::rename(file("source"), file("renamed"));
    CONTEXT_set_root_part(open("assembly"));
    {
        const UI_script user{{title,
                              {shows(links, {3, 4, 6}, {"source|Block top|Source File Not Found"}),
                               "set Show Only Loaded Parts off", "open source"}},
                             {"Open", {"press OK"}},
                             {title, {shows(parts, {1}, {"Fully Loaded", "Not Loaded*", "Fully Loaded"}), "press OK"}}};
        UI_PLEXA_create_part_browser_dialog();
    }
    part = create("source");
    make("Sphere", {}, {{"diameter", 5}});
    UPDATE_do_update();
    save_and_close_all();
    CONTEXT_set_root_part(open("assembly"));
    browse({shows(links, {3, 4, 6}, {"source|Block top|Newly Broken (Source File Replaced)"})});
}

TEST_F(LinkBrowser, LinksOfAMirrorPartStayAsTheyAre) {
    CONTEXT_set_root_part(IP_create_new_link_part(source, file("left"), "Model", {.fixed = Zelt::Frame()}));
    save_and_close_all();
    CONTEXT_set_root_part(open("left"));
    browse({has_icons(parts, {"mirrored_linkedpiecepart"}), "press Select All Links",
            offers({"Select All Parts", "Select All Links"})});
}

TEST_F(LinkBrowser, DataManagementIsAskedOnceForAllParts) {
    ASSERT_EQ(PART_save(source), 0);
    RTENV_set_qdmanager_active(true);
    browse({"set Include Wexa Relations on", "select target", "select source"});
    EXPECT_THAT(VAULT_feature_query().fetches,
                ElementsAre(ElementsAre(file("assembly"), file("source"), file("target"))));
    PART_close(source);
    VAULT_feature_query().links[file("source")] = {.geometry = true};
    browse({"set Show Only Loaded Parts off",
            [] { EXPECT_THAT(rows(parts, {2}), Contains("Geometry/--------------/--------------")); }});
}

}  // namespace
