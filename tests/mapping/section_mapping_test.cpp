/*
 * Tests how the curves of a section are paired with those that replace them, and how points, seeds
 * and owners that rest on the old curves follow. A typical test calls replace(), which notes the
 * old curves and then redefines the section, and after it map(), which runs the mapping and
 * gathers the pairs. What cannot be settled without help goes to the assistant dialog, which a
 * UI_script set up beforehand answers while the mapping call is still running. Results are read
 * from the returned status, the gathered pairs and the screen state taken before and after.
 */
#include "corebase/callback_registration.h"
#include "featurecore/frec_facts.h"
#include "modelstore/color.h"
#include "numerix/to_zelt.h"
#include "occtree/occ.h"
#include "planecurve/sketch_sections.h"
#include "qdutilsint/mapping/ui_section_mapping.h"
#include "scriptrec/modeling.h"
#include "scriptrec/section.h"
#include "spacework/point_methods.h"
#include "spacework/section.h"
#include "tests/mapping/screen.h"
#include "tests/support/script.h"
#include "tests/support/sketcher.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/vdg.h"
#include "widgetry/gestures/git.h"
#include "widgetry/trees/tl.h"
#include "zelt/snaps.h"

using namespace QDS;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

const char assistant[] = "Replacement Assistant";

struct Sketcher final : IdleSketcher {
    tag_t AskActiveSketch() override { return 1; }
    int AskSketchType(tag_t) override { return 1; }
};

class SectionMapping : public Screen {
protected:
    tag_t section_of(const std::vector<tag_t>& curves) {
        tag_t made;
        EXPECT_EQ(OrvaneOpen::SectionCollection.CreateSectionByRules(part, {curves}, &made), 0);
        return made;
    }
    // The mapping data has to be prepared before SO_redefine, while the section still holds its
    // old curves; afterwards it has the definition of the second section. The fixture's section is
    // left at the redefined one, so a test with two of them must copy the first tag before the
    // next call.
    void replace(const std::vector<tag_t>& before, const std::vector<tag_t>& after) {
        section = section_of(before);
        UI_SC_section_prepare_mapping_data(1, &section);
        EXPECT_EQ(SO_redefine(section, section_of(after)), 0);
    }
    // The callback captures nothing, so that it can be passed as a plain function, and reaches
    // pairs through the pointer handed in after it. It receives the new curves before the old
    // ones, while pairs is keyed by the old curve. With ask set, a mapping that needs the user
    // begins with the "Map Parents" question.
    int map(bool ask = false) {
        const auto note = [](int count, tag_t* to, tag_t* from, void* noted) {
            for (int i = 0; i < count; ++i) (*static_cast<SC_curve_map*>(noted))[from[i]] = to[i];
        };
        return UI_SC_section_mapping(1, &section, nullptr, note, &pairs, true, ask);
    }
    // The point is tied to the curve at parameter 0.5 and so moves when the curve beneath it is
    // exchanged. On b it lies at (10, 5, 0), and on y at (20, 10, 0).
    tag_t middle_of(tag_t curve) {
        tag_t half, point;
        EXPECT_EQ(SO_create_fixed(part, 0.5, &half), 0);
        EXPECT_EQ(SO_create(part, POINT_on_curve_parms{curve, half}, SO_after_modeling, &point), 0);
        SO_set_internal(point, false);
        return point;
    }
    // Asks for the nearest colour that the displayed part has, since the number wanted need not be
    // in its colour table exactly.
    static bool has_colour(tag_t curve, int name) {
        return ES_ask_entity_color(curve) == COLOR_ask_closest_color_in_displayed_part(name);
    }
    // Gives a row as its cell text, its icon and a star if it is selected, from top to bottom. It
    // reads the front dialog, so it has to be called from a script step while the assistant is
    // open.
    static std::vector<std::string> rows() {
        TL_tree_list* list = MT_ask_tree_control(MT_dialogs_in_reach().front().get(), 1);
        std::vector<std::string> texts;
        for (TL_item_s* row : list->GetAllItems())
            texts.push_back(list->GetCellText(row, 0) + " " + list->GetDisplay(row).icon +
                            (list->GetItemState(row, TL_selected) ? " *" : ""));
        return texts;
    }
    static bool can_accept() { return MT_dialogs_in_reach().front()->buttons[MT_OK_BUTTON]; }

    // The old curves a and b meet in a corner at (10, 0, 0), and x and y form the same corner at
    // twice the size. Line base ends at the origin, where a and x start, so it can precede either
    // of them. These are set once and shared by the tests through their tags.
    const tag_t base = line("base", {0, 10, 0}, {});
    const tag_t a = line("a", {}, {10, 0, 0}), b = line("b", {10, 0, 0}, {10, 10, 0});
    const tag_t x = line("x", {}, {20, 0, 0}), y = line("y", {20, 0, 0}, {20, 20, 0});
    const tag_t twin = line("twin", {10, 0, 0}, {});  // of a
    tag_t section = NULL_TAG;
    SC_curve_map pairs;
};

TEST_F(SectionMapping, WhatIsPlainNeedsNoDialog) {
    // Reordering alone maps nothing. One changed curve on either side makes a pair, as with a and
    // x. Where curves are merely added or dropped there is nothing to pair, yet the status is
    // complete. A new curve in the same place as an old one is its match even if it runs
    // backwards, so a goes to twin although y is new too.
    const struct {
        std::vector<tag_t> before, after;
        int status;
        SC_curve_map pairs;
    } cases[] = {{{a, b}, {b, a}, UI_SC_MAPPING_NONE, {}},
                 {{base, a}, {base, x}, UI_SC_MAPPING_COMPLETE, {{a, x}}},
                 {{a}, {a, x, y}, UI_SC_MAPPING_COMPLETE, {}},
                 {{a, b}, {a}, UI_SC_MAPPING_COMPLETE, {}},
                 {{a}, {y, twin}, UI_SC_MAPPING_COMPLETE, {{a, twin}}},
                 {{b, a}, {twin}, UI_SC_MAPPING_COMPLETE, {{a, twin}}}};
    for (const auto& one : cases) {
        // The callback just adds to pairs, and the status area keeps its last text, so both are
        // emptied lest one case pass on what the case before it left.
        pairs.clear();
        mtStatusAreaImmediate("");
        replace(one.before, one.after);
        EXPECT_EQ(map(true), one.status);
        EXPECT_EQ(pairs, one.pairs);
        // UI_SC_MAPPING_NONE counts as false here, so the first case expects the status area to
        // stay empty.
        EXPECT_EQ(MT_ask_status_area(), one.status ? "Curves mapped automatically" : "");
        EXPECT_FALSE(SI::IsMappingRequired(1, &section));
    }
}

TEST_F(SectionMapping, TheUserPairsCurvesAndWhatStandsOnThemFollows) {
    const tag_t point = middle_of(b);
    // The seed holds a pointer to its curve and not a tag, and has to be redirected as well as the
    // point on b.
    auto* seed = OM_create_object<SI::ICSSeed>();
    seed->curve = TAG_ask_pointer_of_tag(a);
    // The colours and the tie of y to one view are given on purpose, because the dialog changes
    // both for its display and the checks at the end show that it puts them back.
    ES_write_color(x, 5);
    ES_write_color(base, 6);
    ES_VDG_make_dependent_in_view(y, view(0));
    const auto before = state();
    replace({base, a, b}, {base, x, y});
    UI_script user{{"Map Parents", {"press Yes"}},
                   {assistant,
                    {[&] {
                         EXPECT_THAT(screen(), ElementsAre("(Synch) Current Section: old base old a old b",
                                                           "(Synch) Replacement Section: base x y"));
                         // In the dialog, 260 marks a new curve without a partner, 244 a paired
                         // one and 328 one that is in the old and the new section alike. Curve y
                         // is freed from its view meanwhile, so that it can show beside x.
                         EXPECT_TRUE(has_colour(x, 260) && has_colour(base, 328) && !ES_VDG_ask_first_view(y));
                         EXPECT_TRUE(is_undo_button_locked() && !can_accept());
                         // A curve that is in both sections has no need of a partner, so picking
                         // it is refused with a reason in the status area.
                         EXPECT_THROW(UI_do("pick base"), UI_refused);
                         // The first pair is picked old curve first and the second one new curve
                         // first; either order makes a pair, and OK is available from the first
                         // complete one.
                         EXPECT_EQ(MT_ask_status_area(), "Curve is mapped or not changed");
                     },
                     "pick old a", "pick x", [&] { EXPECT_TRUE(has_colour(x, 244) && can_accept()); }, "pick y",
                     "pick old b", "press OK"}}};
    // No callback is passed, so the point and the seed follow by the mapping's own work and not by
    // that of the caller.
    EXPECT_EQ(UI_SC_section_mapping(1, &section, nullptr, nullptr, nullptr, true, true), UI_SC_MAPPING_COMPLETE);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(VEC3_mag(ES_ask_coordinates_of_point(point) - Math::Point3{20, 10, 0}), 0, 1e-9);
    EXPECT_EQ(seed->curve->tag(), x);
    EXPECT_EQ(state(), before);
    // The tie to a view is not part of state() and needs its own check.
    EXPECT_EQ(ES_VDG_ask_first_view(y), view(0));
}

TEST_F(SectionMapping, APointOnASectionOfOneCurveFollowsAndOneOnSeveralStays) {
    const auto middle_of_section = [this](const std::vector<tag_t>& curves) {
        tag_t joined;
        EXPECT_EQ(SO_create(part, CURVE_composite_parms{section_of(curves), 0.01}, SO_after_modeling, &joined), 0);
        return middle_of(joined);
    };
    // Both points end at (10, 0, 0), but for different reasons. The one on a alone starts at (5,
    // 0, 0) and moves to the middle of x. The other starts at the corner, halfway along a and b
    // together, and stays there because its section of two curves is left as it was.
    const tag_t of_one = middle_of_section({a}), of_two = middle_of_section({a, b});
    replace({a}, {x});
    EXPECT_EQ(map(), UI_SC_MAPPING_COMPLETE);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(ES_ask_coordinates_of_point(of_one), (Math::Point3{10, 0, 0}));
    EXPECT_EQ(ES_ask_coordinates_of_point(of_two), (Math::Point3{10, 0, 0}));
    EXPECT_FALSE(SO_is_out_of_date(of_two));
}

TEST_F(SectionMapping, OkUpdatesTheOwnersOfAllSectionsAlsoOfThoseMappedWithoutTheUser) {
    const tag_t owner = make("Point", {})->tag();
    replace({base}, {twin});
    const tag_t plain = section;
    SC_section_facts(plain).owner = owner;
    replace({a, b}, {x, y});
    // Finishes the updates still pending from the set-up, so that what is logged later comes from
    // the mapping.
    ASSERT_EQ(UPDATE_do_update(), 0);
    // The first section has one curve on either side and is mapped without the user; the second
    // one opens the assistant. Pairing just a with x leaves b and y over, which makes the result
    // partial.
    const tag_t both[] = {plain, section};
    UI_script user{{assistant, {"pick old a x", "press OK"}}};
    EXPECT_EQ(UI_SC_section_mapping(2, both, nullptr, nullptr, nullptr, true, false), UI_SC_MAPPING_PARTIAL);
    std::vector<tag_t> updated;
    // The objects are noted at the end of the update, while the log can still be asked. The vector
    // is declared before the registration and so outlives it.
    const CALLBACK_registration noting(UPDATE_add_end_cb(
        [](int, void*, void* noted) -> void* {
            *static_cast<std::vector<tag_t>*>(noted) = UPDATE_ask_logged_objects();
            return nullptr;
        },
        &updated));
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(updated, testing::Contains(owner));
}

TEST_F(SectionMapping, ProposedPairsAreListedAndCanBeTakenBack) {
    // Curve twin lies where a does and is proposed for it, but b and y remain open, so the dialog
    // is still needed.
    replace({a, b}, {twin, y});
    UI_script user{
        {assistant,
         {[&] {
              EXPECT_EQ(rows().size(), 1);
              EXPECT_TRUE(has_colour(twin, 244));
          },
          "unpick twin", [&] { EXPECT_TRUE(has_colour(twin, 260) && !can_accept()); }, "pick y", "press OK"}}};
    EXPECT_EQ(map(), UI_SC_MAPPING_PARTIAL);
    EXPECT_THAT(pairs, ElementsAre(Pair(a, y)));
}

TEST_F(SectionMapping, TheListFollowsThePicks) {
    const auto name = [](tag_t curve) { return "Curve " + std::to_string(curve); };
    // The lists go straight to UICurveMapping without a section. The empty tag among the old
    // curves has to be passed over, and of the pairs given in advance, base keeps its own while
    // that of b is replaced by y.
    std::vector<tag_t> old_curves{a, NULL_TAG, b}, new_curves{x, y};
    std::map<tag_t, tag_t> mapping{{base, base}, {b, b}};
    const auto revision = TAG_ask<PART_part>(part)->GetRevision();
    UI_script user{
        {assistant,
         {"pick x", "pick y",
          [&] {
              // The newest entry stands on top and is selected. Picking b therefore completes the
              // entry of y, after which the selection moves on to x, which is still open and is
              // what Delete removes.
              EXPECT_THAT(rows(), ElementsAre("- " + name(y) + " questionmark2 *", "- " + name(x) + " questionmark2"));
              EXPECT_EQ(MT_ask_prompt_area(), "Select an old matching curve");
          },
          "pick b",
          [&] {
              EXPECT_THAT(rows(),
                          ElementsAre(name(b) + " - " + name(y) + " checkgreen", "- " + name(x) + " questionmark2 *"));
          },
          "press Delete", [&] { EXPECT_EQ(MT_ask_prompt_area(), "Select a curve to match"); }, "pick a",
          [&] { EXPECT_EQ(rows().front(), name(a) + " - questionmark2 *"); }, "unpick a", "pick x", "press OK"}}};
    EXPECT_EQ(UICurveMapping(old_curves, new_curves, mapping, nullptr, false), UI_SC_MAPPING_PARTIAL);
    EXPECT_THAT(mapping, ElementsAre(Pair(base, base), Pair(b, y)));
    // The mapping fills the caller's map and leaves the part itself unchanged, which the equal
    // revision shows.
    EXPECT_EQ(TAG_ask<PART_part>(part)->GetRevision(), revision);
}

TEST_F(SectionMapping, TheCurvesOfAChosenEntryLightUpAndCanBePairedAgain) {
    std::vector<tag_t> old_curves{a, b}, new_curves{x, y};
    const auto choose_last = [&] {
        TL_tree_list* list = MT_ask_tree_control(MT_dialogs_in_reach().front().get(), 1);
        // Newer entries stand above older ones, so the last row is the first pair made, a with x.
        list->UserSelects({list->GetAllItems().back()}, true, false);
        EXPECT_TRUE(DSS_HILT_is_highlighted(a) && DSS_HILT_is_highlighted(x));
        EXPECT_FALSE(DSS_HILT_is_highlighted(b) || DSS_HILT_is_highlighted(y));
    };
    // After Delete the two curves are free again and are picked the other way round; the old curve
    // is still the key of the pair.
    UI_script user{{assistant, {"pick a x b y", choose_last, "press Delete", "pick x a", "press OK"}}};
    EXPECT_EQ(UICurveMapping(old_curves, new_curves, pairs, nullptr, false), UI_SC_MAPPING_COMPLETE);
    EXPECT_THAT(pairs, ElementsAre(Pair(a, x), Pair(b, y)));
    for (const tag_t curve : {a, b, x, y}) EXPECT_FALSE(DSS_HILT_is_highlighted(curve));
}

TEST_F(SectionMapping, NoMeansCancelledForSectionsAndNothingForCurves) {
    replace({a, b}, {x, y});
    std::vector<tag_t> old_curves{a}, new_curves{x};
    // One answer serves the question for the sections and the other that for the curves. Declining
    // gives a different status in the two cases, and neither adds a pair.
    UI_script user{{"Map Parents", {"press No", "press No"}}};
    EXPECT_EQ(map(true), UI_SC_MAPPING_CANCELLED);
    EXPECT_EQ(UICurveMapping(old_curves, new_curves, pairs, "Pair them?", true), UI_SC_MAPPING_NONE);
    EXPECT_THAT(pairs, IsEmpty());
}

TEST_F(SectionMapping, ALoopIsReversedOnlyByOkAfterAnOddNumberOfDoubleClicks) {
    const struct {
        int clicks;
        const char* end;
        double direction;
    } cases[] = {{1, "press OK", -1}, {2, "press OK", 1}, {1, "press Cancel", 1}};
    for (const auto& one : cases) {
        // Redefines a fresh section for each case, so that a loop reversed in one does not carry
        // over into the next.
        replace({a, b}, {x, y});
        UI_script user{{assistant,
                        {[&] {
                             for (int i = 0; i < one.clicks; ++i) UI_do("double-click arrow 1");
                         },
                         "pick old a x", one.end}}};
        // The status is left unchecked since it differs between OK and Cancel; what counts is the
        // direction. Curve x runs from the origin along x, so 1 is the unreversed loop and -1 the
        // reversed one.
        map();
        Math::Point3 point;
        Math::Vector3 direction;
        EXPECT_EQ(SC_ask_loop_direction(section, 0, &point, &direction), 0);
        EXPECT_NEAR(direction.x, one.direction, 1e-9);
    }
}

TEST_F(SectionMapping, TheCurveThatJoinsASectionRunsAsItsArrowPoints) {
    const struct {
        std::vector<tag_t> curves;
        Math::Point3 start, end;
    } cases[] = {{{x}, {}, {20, 0, 0}}, {{x, y}, {}, {20, 20, 0}}, {{b, twin}, {10, 10, 0}, {}}};
    for (const auto& one : cases) {
        section = section_of(one.curves);
        tag_t joined;
        ASSERT_EQ(SO_create(part, CURVE_composite_parms{section, 0.01}, SO_after_modeling, &joined), 0);
        SO_set_internal(joined, false);
        const auto expect_start = [&](const Math::Point3& start, const Math::Point3& end) {
            // The joined curve takes on a change of its section at the update, so its start may be
            // read only after that.
            EXPECT_EQ(UPDATE_do_update(), 0);
            EXPECT_NEAR(VEC3_mag(Math::to_point(*Zelt::along(SO_ask_shape(joined), 0)) - start), 0, 1e-9);
            Math::Point3 point;
            Math::Vector3 direction;
            EXPECT_EQ(SC_ask_loop_direction(section, 0, &point, &direction), 0);
            EXPECT_GT(direction.x * (end.x - start.x), 0);  // each first curve lies along x
        };
        expect_start(one.start, one.end);
        // Reversing the loop has to swap the ends of the joined curve too: for x alone, the start
        // goes from the origin to (20, 0, 0).
        EXPECT_EQ(SC_reverse_loop(section, 0), 0);
        expect_start(one.end, one.start);
    }
}

TEST_F(SectionMapping, TheViewsAreTiedOnlyWhileTheyAreShown) {
    replace({a, b}, {x, y});
    UI_script user{
        {assistant,
         {"view wireframe", [&] { EXPECT_EQ(TAG_ask<VIEW_view>(view(1))->display_mode, VIEW_wireframe); },
          "synchronize", "press Show Context", [&] { EXPECT_EQ(screen().size(), 1); }, "synchronize",
          "press Hide Context", [&] { EXPECT_EQ(screen()[1], "Replacement Section: x y"); }, "set Synchronize Views on",
          [&] { EXPECT_EQ(screen()[1], "(Synch) Replacement Section: x y"); }, "press Cancel"}}};
    EXPECT_EQ(map(), UI_SC_MAPPING_CANCELLED);
}

TEST_F(SectionMapping, CancelLeavesAllAsItWas) {
    middle_of(a);  // something to replace
    UPDATE_do_update();
    const auto before = state();
    // The sight of the view is not in state(), and the script zooms, so it is compared separately.
    const DSS_view_s sight = DSS_VIEW_ask(view(0));
    // Marked as saved after the set-up and its update, since otherwise the part would count as
    // modified before the command has begun.
    TAG_ask<PART_part>(part)->SetSaved(true);
    UI_script user{{"Current Section", {"pick a b", "press OK"}},
                   {"Replacement Section", {"pick x y", "press OK"}},
                   {"Map Parents", {"press Yes"}},
                   {assistant, {"pick old a x", "zoom 2", "press Cancel"}}};
    UI_do("menu Replace Section");
    EXPECT_EQ(state(), before);
    EXPECT_EQ(DSS_VIEW_ask(view(0)), sight);
    EXPECT_FALSE(PART_ask_modified(part));
}

TEST_F(SectionMapping, SoDoesAFailureOfAnyAutomationCall) {
    static int calls_left;
    // Fails one call per round: with calls_left at 3, three calls pass, the fourth finds 0 and is
    // refused, and those after it find negative numbers and pass. The counter is static so that
    // the lambda can use it without a capture.
    JAM_veto = [](const std::string&) { return calls_left-- == 0 ? UPDATE_failed : 0; };
    // Answers whatever dialog is in front by its title, because a failure may bring up or leave
    // out dialogs that a fixed script would expect in order. Messages are met with OK.
    struct Obliging final : UI_source {
        bool step() override {
            const std::string title = MT_dialogs_in_reach().front()->title;
            if (title == assistant && !DISP_OBJ_ask_handles().empty()) UI_do("double-click arrow 1");
            if (title == assistant) UI_do("pick old b y");
            if (title.ends_with("Section")) UI_do(title == "Current Section" ? "pick a b" : "pick x y");
            UI_do(title == "Map Parents" ? "press Yes" : "press OK");
            return true;
        }
    } user;
    UI_source* const former = std::exchange(UI_user, &user);
    const tag_t point = middle_of(b);
    UPDATE_do_update();
    const auto before = state();
    int failures = 0;
    // Ends once a round leaves the countdown above 0, which means that the command made fewer
    // calls than were counted off. The counter starts at 0, which lets the first round in.
    for (int call = 0; calls_left <= 0; ++call) {
        SCOPED_TRACE(call);
        calls_left = call;
        try {
            UI_do("menu Replace Section");
            EXPECT_EQ(SO_ask_parents(point).front(), y);
            // A round without failure is undone, so that it too has to end in the state that the
            // checks below expect.
            UNDO_undo_latest();
        } catch (const UI_refused&) { ++failures; }
        ASSERT_EQ(state(), before);
        ASSERT_EQ(SO_ask_parents(point).front(), b);
    }
    // Keeps the test from passing if the veto hardly took effect.
    EXPECT_GT(failures, 20);
    UI_user = former;
}

TEST_F(SectionMapping, InAnAssemblyTheCurvesAndArrowsAreThoseOfTheWorkComponent) {
    const tag_t assembly = PART_create("assembly", "assembly", PART_english);
    ASSERT_EQ(OCC_add_instance(assembly, part, {{0, 3, 0}}), 0);
    CONTEXT_set_root_part(assembly);
    CONTEXT_set_work_part(part);
    replace({a, b}, {x, y});
    const auto pick = [](tag_t curve) {
        // Picks the curve as it appears in the work component, not the one in the part. The pairs
        // checked at the end nevertheless hold the part's own tags.
        const auto picked = SEL_make_selected_object(OCC_find_occurrence(CONTEXT_ask_work_occ(), curve));
        EXPECT_TRUE(GIT_select_single(SEL_ask_current_selection_context(), 0, &picked));
    };
    UI_script user{{assistant,
                    {[&] {
                         EXPECT_THAT(screen(), ElementsAre("(Synch) Current Section: old a old b",
                                                           "(Synch) Replacement Section: x y"));
                         const Math::Point3 foot = DISP_OBJ_ask_object(DISP_OBJ_ask_handles().front()).place->origin;
                         // The assembly is in inches and the part in millimetres: 10 along x
                         // becomes 10 / 25.4, about 0.394, and the component's place adds 3 along
                         // y.
                         EXPECT_NEAR(VEC3_mag(foot - Math::Point3{10 / 25.4, 3, 0}), 0, 1e-9);
                         pick(DSS_VIEW_ask_shown(view(0)).front().object->tag());
                         pick(y);
                     },
                     "press OK"}}};
    EXPECT_EQ(map(), UI_SC_MAPPING_PARTIAL);
    EXPECT_THAT(pairs, ElementsAre(Pair(a, y)));
    EXPECT_EQ(CONTEXT_ask_work_part(), part);
}

TEST_F(SectionMapping, WithinAGreaterEditOnlyEditedSectionsForget) {
    const tag_t owner = make("Point", {})->tag();
    replace({a}, {x});
    const tag_t edited = section;
    // Both sections have the same owner and differ in the edited mark, so that mark alone decides
    // which one forgets its old curves.
    SC_section_facts(edited) = {.owner = owner, .edited = true};
    replace({b}, {y});
    SC_section_facts(section) = {.owner = owner};
    const CALLBACK_registration cleaning(UPDATE_add_end_cb(
        [](int, void*, void*) -> void* {
            SI::CleanSectionsMappingDataInSuperSectionEdit();
            return nullptr;
        },
        nullptr));
    // The cleaning hangs on the end of an update, so nothing is forgotten before this call.
    UPDATE_do_update();
    EXPECT_FALSE(SI::IsMappingRequired(1, &edited));
    EXPECT_TRUE(SI::IsMappingRequired(1, &section));
}

TEST_F(SectionMapping, TheUserHearsOfObsoleteCurvesOnlyWhereAUserOfTheSectionFollowsThem) {
    ASSERT_EQ(OrvaneOpen::SessionModeling.NotifyOnDelete.Set(true), 0);
    FREC_edit_facts(make("Point", {})->tag()).references = {{b}};
    const auto map_for = [&](bool follows, const std::vector<tag_t>& after) {
        replace({a, b}, after);
        // The section has two users, of which the second follows obsolete curves or not as the
        // case asks. Replacing a and b by twin pairs a and leaves b obsolete, while another
        // feature still refers to b.
        SC_section_facts(section).users = {{make("Point", {})->tag(), false}, {base, follows}};
        EXPECT_EQ(map(true), UI_SC_MAPPING_COMPLETE);
    };
    {
        // The empty script has no answer for a notification, and its block ends it before the next
        // script is set up. The first and the last call differ just in whether the user follows.
        UI_script unasked({});
        map_for(false, {twin});
        map_for(true, {a});  // the rule that had collected b still gives a
    }
    UI_script user{{"Notification", {"press Close"}}};
    map_for(true, {twin});
}

TEST_F(SectionMapping, TheActiveSketchHidesItsConstraintsMeanwhile) {
    Sketcher sketcher;
    // The sketcher reports an active sketch, and this state is held to the end of the test, so
    // both are in force during the mapping and at the last check.
    const smUI_state sketching(90);
    replace({a, b}, {x, y});
    UI_script user{{assistant, {[] { EXPECT_FALSE(Sketch::AskDisplayConstraintSymbols()); }, "press Cancel"}}};
    map();
    EXPECT_TRUE(Sketch::AskDisplayConstraintSymbols());
}

TEST_F(SectionMapping, OnlySectionsOfFeaturesForgetWithTheSketchersRecord) {
    replace({a}, {x});
    const tag_t loose = section;
    replace({b}, {y});
    SC_section_facts(section) = {.owner = make("Point", {})->tag(), .no_journal = true};
    // Both sections are in the sketcher's record, so being listed there is not enough to be
    // forgotten: the loose one has no owner and keeps its mapping data. The record itself is gone
    // afterwards.
    Sketch::GetSectionErrorCodeMap().reset(new std::map<tag_t, int>{{loose, 1}, {section, 1}});
    SI::CleanSectionsMappingData();
    EXPECT_TRUE(SI::IsMappingRequired(1, &loose));
    EXPECT_FALSE(SI::IsMappingRequired(1, &section));
    EXPECT_FALSE(Sketch::GetSectionErrorCodeMap());
    EXPECT_THAT(JAM_ask_journal(), testing::Not(testing::Contains(testing::HasSubstr("CleanMappingData"))));
}

}  // namespace
