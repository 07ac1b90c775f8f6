/*
 * These tests fix the exact text that the link report writes to the listing window, along with
 * what it returns. They build links between a source part and a target part, change or break them,
 * run the report directly or through scripted user input, and match the resulting lines. Later
 * tests do the same for point objects and expressions that follow another part, and for the
 * listing of references and loops between parts. The listing window is shared state, so it has to
 * be cleared before the text under test is written.
 */
#include "application/dbw/dependency_browser.h"
#include "modelstore/exp_interpart.h"
#include "qdutilsint/links/ui_plexa_info.h"
#include "shapeops/link_facts.h"
#include "spacework/point_methods.h"
#include "tests/support/script.h"
#include "tests/support/two_parts.h"
#include "toolshelf/listwin.h"
#include "undoledger/undo.h"

using namespace QDS;
using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::MatchesRegex, testing::Not,
    testing::StartsWith;

namespace {

class LinkReport : public TwoParts {
protected:
    // Clearing first means the returned lines come from this one write and not from an earlier
    // report.
    static std::vector<std::string> listed(const std::function<void()>& write) {
        LISTWIN_clear();
        write();
        return LISTWIN_ask_lines();
    }
    // Drops the return value, which tells whether a footer is needed; a test that cares about it
    // calls the report function itself.
    static std::vector<std::string> rows(tag_t object) {
        return listed([&] { UI_PLEXA_show_link_info(object); });
    }
    // Builds the expected text of one arrow between two features. The tags differ between runs, so
    // the line has to be computed from the live records.
    static std::string step(const FEATURE_RECORD* from, const FEATURE_RECORD* to) {
        const auto text = [](const FEATURE_RECORD* one) {
            return one->GetUserObjectName() + " (in part " + one->GetPart()->GetUserObjectName() +
                   ") [tag=" + std::to_string(one->tag()) + "]";
        };
        return text(from) + " --> " + text(to);
    }
};

TEST_F(LinkReport, ShowsTheChainAboveAndTheTreeBelowAnObject) {
    EXPECT_THAT(rows(find("Block top")->tag()), ElementsAre(StartsWith("* Block ")));
    const EXTRACT_link* body = link("Block body");
    link("Block top");
    const tag_t third = create("third");
    link({third, {body->GetOutput(picked("Block side 1 / top"))}});
    // Layer 12 differs from the 1 shown for the block, so the middle row proves that the layer is
    // read from the object itself.
    ES_layer_move_entity(body->GetOutputs()[0], 12);
    // Asked from the middle of the chain, the report puts the parent above and the child below.
    // Indentation grows by two per level, and the star replaces the first blank of the row that
    // was asked for.
    EXPECT_THAT(
        rows(body->GetOutputs()[0]),
        ElementsAre(MatchesRegex("  Block {25}source {25}No {8}1   .{10} ..-...-.... ..:.. +"),
                    MatchesRegex("\\*   Linked Body.1. {14}target {25}No {7}12   .*"),
                    MatchesRegex("      Linked Composite Curve.1. third .* 0   .* Position Independent Link +")));
    // Children come depth first: the curve link follows the body link it hangs on, before the face
    // link, which is again a direct child of the block.
    EXPECT_THAT(rows(block->tag()), ElementsAre(StartsWith("* Block"), StartsWith("    Linked Body"),
                                                StartsWith("      Linked Comp"), StartsWith("    Linked Face")));
}

TEST_F(LinkReport, AFeatureListsTheLinksToItsDividedFacesToo) {
    link("Block top");
    // A radius of 12 around y = 10 spans -2 to 22, more than the depth of 20, so the hole cuts the
    // top face in two.
    make("Hole", {block}, {{"depth", 10}, {"diameter", 24}, {"x", 20}, {"y", 10}});  // the block is 20 deep
    ASSERT_EQ(UPDATE_do_update(), 0);
    ASSERT_FALSE(find("Block top"));
    EXPECT_THAT(rows(block->tag()), ElementsAre(StartsWith("* Block"), StartsWith("    Linked Face(1)")));
}

TEST_F(LinkReport, CommentsSayWhatIsWrong) {
    EXTRACT_link *body = link("Block body"), *face = link("Block top");
    // Here row is a pattern for the link's own line and needs_footer is the expected return value.
    // Deleting the block gives "Newly broken" until AcceptBroken is called, after which it reads
    // "Broken".
    const struct {
        std::function<void()> happen;
        EXTRACT_link* link;
        const char* row;
        bool needs_footer;
    } cases[] = {{[&] { body->SetFrozen(true), edit(block, height, "5"); }, body, ".* Yes .* UD +", false},
                 {[&] { DUC_freeze_part(target); }, body, ".* No .* FP +", false},
                 {[&] { OM_delete_object(block); }, body, ".* Newly broken \\( dbm \\) +", true},
                 {[&] { OM_delete_object(block), face->AcceptBroken(), face->SetFrozen(true); }, face,
                  ".* UD, Broken \\( pgm \\) +", true},
                 {[&] { block->SetSuppressed(true); }, body, ".* Inactive \\(ria\\) +", true},
                 {[&] { OCC_suppress_component(source_component); }, body, ".* Inactive \\(rsc\\) +", true},
                 {[&] { add(source); }, body, ".* No .* SOURCE +", false},
                 {[&] { PART_close(source); }, body, ".* SD +", false}};
    for (const auto& one : cases) {
        // Cases reuse the same block and parts, and two of them delete the block, so the change
        // has to be rolled back when the iteration ends.
        const UNDO_change undone("Change");
        one.happen();
        UPDATE_do_update();
        EXPECT_EQ(UI_PLEXA_show_link_info(one.link->tag()), one.needs_footer) << one.row;
        // The link has nothing below it, so its row is the last one. That holds even when a footer
        // is needed, because the call announces the footer without writing it.
        EXPECT_THAT(LISTWIN_ask_lines().back(), MatchesRegex(one.row));
    }
    {
        const UNDO_change undone("Delete");
        OM_delete_object(block);
        // The source keeps its row after deletion, with Unknown for its name and layer 0. The
        // scope then ends so that the block is back before the part is closed.
        EXPECT_THAT(rows(body->tag())[0], MatchesRegex("  Unknown +source +No +0 +Unknown +Deleted +"));
    }
    PART_close(source);
    EXPECT_THAT(rows(body->tag())[0], MatchesRegex("  Unknown +source +No +0 +Unknown +Not loaded +"));
}

TEST_F(LinkReport, AnObjectWithoutATreeLengthensTheNextFooterOnce) {
    const tag_t gone = RM_create_entity(source, *Zelt::point({}))->tag();
    OM_delete_object(TAG_ask_pointer_of_tag(gone));
    EXPECT_THAT(rows(gone), ElementsAre(StartsWith(" ")));
    // Writing the footer uses up the extra remark, so the order of these two checks matters.
    EXPECT_THAT(listed(UI_PLEXA_show_delayed_info_footer), Contains(HasSubstr("may be different")));
    EXPECT_THAT(listed(UI_PLEXA_show_delayed_info_footer), Not(Contains(HasSubstr("may be different"))));
}

TEST_F(LinkReport, TheCommandListsTheWorkPartsLinksOrWhatIsPicked) {
    // The broken body link gives the full list a reason for its footer, while the intact face link
    // gives none.
    link("Block body")->Break();
    link("Block top");
    const UI_script user{{"Link Report", {"press OK", "pick SOURCE: Block top", "press OK"}}};
    const auto run = [] { UI_do("menu \"Link Report\""); };
    // Declarators are initialised left to right, so the first run takes the bare OK and the second
    // takes the pick and the last OK.
    const auto all = listed(run), of_the_face = listed(run);
    EXPECT_THAT(all, Contains(StartsWith("* Linked Body(1)")));
    EXPECT_THAT(all, Contains("Broken Link Descriptions"));
    EXPECT_THAT(of_the_face, Contains(StartsWith("* Block")));
    EXPECT_THAT(of_the_face, Not(Contains("Broken Link Descriptions")));
}

TEST_F(LinkReport, TheNavigatorAndTheDependencyBrowserShowLinksToo) {
    link("Block top")->SetFrozen(true);
    register_browser_clients();
    UI_do("menu Dependencies");
    UI_do("pick Linked Face(1)");
    UI_do("expand Parents");
    EXPECT_THAT(UI_show(), Contains(HasSubstr("Block top")));
    UI_do("menu Part Navigator");
    EXPECT_THAT(UI_show(), Contains(HasSubstr("Frozen")));
    // The menu entries that opened the two windows also close them.
    for (const char* close : {"menu Part Navigator", "menu Dependencies"}) UI_do(close);
}

TEST_F(LinkReport, ASmartObjectThatStandsOnAnotherPartIsListedLikeALink) {
    const tag_t corner = RM_create_entity(source, *Zelt::point({}))->tag();
    tag_t step = NULL_TAG, follower = NULL_TAG;
    ASSERT_EQ(SO_create_fixed(target, Math::Vector3{0, 0, 5}, &step), 0);
    ASSERT_EQ(SO_create(target, POINT_offset_parms{step, picked(corner)}, SO_after_modeling, &follower), 0);
    SO_set_internal(follower, false);
    // The follower is built from step and corner, but step lies in the target like the follower
    // itself, so corner is the sole interpart parent.
    EXPECT_THAT(IP_ask_interpart_parents(follower), ElementsAre(corner));
    EXPECT_THAT(IP_ask_interpart_children(corner), ElementsAre(follower));
    EXPECT_THAT(IP_ask_smart_objects_to_part(source), ElementsAre(follower));
    const UI_script user{{"Link Report", {"press OK"}}};
    EXPECT_THAT(listed([] { UI_do("menu \"Link Report\""); }),
                Contains(StartsWith("*   " + OM_ask_user_name(follower))));
}

TEST_F(LinkReport, AnExpressionThatFollowsAnotherPartIsListedFromBothSides) {
    EXP_generic *source_height = static_cast<EXP_generic*>(block->GetExpressions()[height]), *follower = nullptr;
    ASSERT_EQ(EXP_create_interpart_exp(target, source_height, &follower), 0);
    EXPECT_THAT(rows(follower->tag()), ElementsAre(StartsWith("  " + source_height->GetVarName()),
                                                   StartsWith("*   " + follower->GetVarName())));
    const auto report = [] {
        // The script holds a single OK, so a fresh one is needed for each run.
        const UI_script user{{"Link Report", {"press OK"}}};
        return listed([] { UI_do("menu \"Link Report\""); });
    };
    const auto is_listed = Contains(StartsWith("*   " + follower->GetVarName()));
    EXPECT_THAT(report(), is_listed);
    // With the source as work part the same row must appear, although the follower lives in the
    // target.
    CONTEXT_set_work_occ(source_component);
    EXPECT_THAT(report(), is_listed);
}

TEST_F(LinkReport, ReferencesAreListedByTheirKind) {
    // The second flag adds the reference sections ahead of the loop result; without it the loop
    // result comes first.
    const auto references = [] { return listed([] { UI_PLEXA_debug_graph_relations(true, true); }); };
    EXPECT_THAT(references(), ElementsAre("No circularities exist", std::string(22, '-')));
    const EXTRACT_link* face = link("Block top");
    const FEATURE_RECORD* mating = FREC_create(assembly, "Mating", "Touch");
    // The entry names the block as well as the linked face, which yields one arrow to the mating
    // feature in each of the two mating sections.
    IP_mating_conditions().push_back({mating->tag(), assembly, {block->tag()}, NULL_TAG, face->tag()});
    EXPECT_THAT(references(),
                ElementsAre("Linked feature interpart references", std::string(35, '-'), step(block, face), "",
                            "Mating condition to generating feature references", std::string(49, '-'),
                            step(block, mating), "", "Mating condition timestamp references", std::string(37, '-'),
                            step(face, mating), "No circularities exist", testing::_));
    PART_close(source);
    EXPECT_THAT(references(), Contains(HasSubstr("(in part unloaded object)")));
}

TEST_F(LinkReport, ALoopIsWrittenByWhereItEntersAndLeavesEachPart) {
    const EXTRACT_link* there = link("Block body");
    const tag_t aside = RM_create_entity(assembly, *Zelt::point({}))->tag();
    link({.sources = {aside}});  // lies on the way, and is passed over
    // Switches the fixture to the target, so that the sphere is made there, after the body link.
    part = target;
    const MODL_feature* sphere = make("Sphere", {}, {{"diameter", 5}});
    UPDATE_do_update();
    // Links the sphere back into the source through its occurrence in the assembly. While this
    // link stands after the block, nothing in the source leads from it to the block, so there is
    // no loop yet.
    EXTRACT_link* back = link({source, {OCC_find_occurrence(target_component, find("Sphere body")->tag())}});
    const auto loops = [] { return listed([] { UI_PLEXA_debug_graph_relations(true, false); }); };
    EXPECT_EQ(loops()[0], "No circularities exist");

    // Moving the link ahead of the block closes the loop: sphere to back, back to block by feature
    // order, block to there, and there to sphere by order again.
    ASSERT_EQ(FREC_reorder(back, block, false), 0);
    EXPECT_THAT(loops(), ElementsAre(StartsWith("The following loop was found."), std::string(72, '-'),
                                     step(sphere, back), step(back, block), step(block, there), step(there, sphere)));
}

}  // namespace
