// Features are chosen from a list, with what belongs to them.
#include "featurecore/fset.h"
#include "modelstore/part_facts.h"
#include "tests/features/choosing.h"

using QDS::CM_LIST;

namespace {

// Scripts find the dialog by this text, so it has to equal `its_title` in `choose`.
constexpr char title[] = "Features";
constexpr char children_stay[] = "Children features cannot be removed from the list";

class FeatureSelection : public Choosing {
protected:
    // `told` and `keep` are static and outlast a test, so each test starts by resetting them.
    FeatureSelection() {
        told.clear();
        keep = 0;
    }
    // All but the datum plane and the sketch can be chosen, each with its dependants.
    static void offer(int mode, void* feature, CM_LIST** list, int*) {
        // A negative mode asks for the whole list; any other mode asks what comes along with
        // `feature`, which is that feature and its children.
        CM_LIST features = mode < 0 ? MODL_ask_browse_features(CONTEXT_ask_work_part())
                                    : MODL_ask_with_relatives(MODL_children, static_cast<FEATURE_RECORD*>(feature));
        // Drops the first two rows, Datum Plane(1) and Sketch(2). This relies on the browse order
        // and on the part having at least two features.
        if (mode < 0) features.erase(features.begin(), features.begin() + 2);
        *list = new CM_LIST(features);
    }
    // Notes what the dialog passes on and answers with `keep`: a value other than zero refuses, so
    // the dialog does not accept the choice.
    static void apply(CM_LIST* features, int response, int* refuse) {
        told.push_back({{}, response});
        for (const FEATURE_RECORD* feature : *features) told.back().names.push_back(feature->GetUserObjectName());
        *refuse = keep;
    }
    // The script must live until the inner `choose` returns, because the dialog runs its steps
    // during that call.
    Outcome choose(std::vector<UI_script::Step> steps, int keep_toggle = 0) {
        const UI_script user{{title, std::move(steps)}};
        return choose(keep_toggle);
    }
    Outcome choose(int keep_toggle = 0) {
        // Writable arrays rather than literals, since the texts are passed as plain char pointers.
        char cue[] = "Select features", its_title[] = "Features", toggle[] = "With Children";
        FEATURE_RECORD** features = nullptr;
        int count = 0, response = 0;
        UI_MODL_frec_selection(cue, its_title, toggle, offer, nullptr, apply, keep_toggle, filter, &features, &count,
                               &response);
        return take(features, count, response);
    }
    // One entry for each call of `apply`, in order. It is static, like `keep`, because the
    // callback is a plain function without access to the fixture object.
    static inline std::vector<Outcome> told;
    static inline int keep = 0;
};

// Three spaces before a name mark a feature that is in the list because of the head above it. Such
// a row cannot be taken out alone, while taking out a head frees its children to become heads or
// to join another one.
TEST_F(FeatureSelection, GroupsStayTogetherUnderTheirHeads) {
    const Outcome cancelled{{}, UI_MODL_cancel};
    // Choosing Hole(4) brings Datum Axis(7). Adding Extrude(3) puts everything under that one
    // head, and removing Extrude(3) splits it again into Hole(4), Hole(5) with Point(8), and Edge
    // Blend(6). With the toggle off, Hole(5) can go while Point(8) stays.
    EXPECT_EQ(choose({"set List Hole(4)", shows("Selected Features: Hole(4) |    Datum Axis(7)\n"),
                      "set Selected Features Datum Axis(7)", tells(children_stay),
                      shows("Selected Features: Hole(4) |    Datum Axis(7)\n"),
                      "set List Extrude(3) and Hole(4) and Datum Axis(7)",  // which now goes with that one
                      shows("Selected Features: Extrude(3) |    Hole(4) |    Hole(5) |    Edge Blend(6) |    Datum "
                            "Axis(7) |    Point(8)\n"),
                      "set Selected Features Extrude(3)",
                      shows("Selected Features: Hole(4) |    Datum Axis(7) | Hole(5) |    Point(8) | Edge Blend(6)\n"),
                      shows("List: Extrude(3) | [Hole(4)] | [Hole(5)] | [Edge Blend(6)] | [Datum Axis(7)] | "
                            "[Point(8)]\n"),
                      [&] {
                          // Only the removed head goes dark; Datum Axis(7) is still chosen under
                          // Hole(4) and so stays lit.
                          EXPECT_FALSE(is_lit("Extrude(3)"));
                          EXPECT_TRUE(is_lit("Datum Axis(7)"));
                      },
                      "set Selected Features Hole(4) and Datum Axis(7)",  // both at once: neither comes back
                      shows("Selected Features: Hole(5) |    Point(8) | Edge Blend(6)\n"), "press With Children",
                      shows("Selected Features: Hole(5) | Point(8) | Edge Blend(6)\n"), "set Selected Features Hole(5)",
                      shows("Selected Features: Point(8) | Edge Blend(6)\n"), "press Cancel"}),
              cancelled);
    EXPECT_THAT(DSS_HILT_ask_highlighted(), testing::IsEmpty());
    // The first dialog left the toggle off. With `keep_toggle` set it is still off here, and
    // without it the next dialog starts with the toggle on again.
    EXPECT_EQ(choose({shows("[ ] With Children"), "press Cancel"}, true), cancelled);
    EXPECT_EQ(choose({shows("[x] With Children"), "press Cancel"}), cancelled);
}

TEST_F(FeatureSelection, PicksStandForTheFeaturesThatMadeThem) {
    // The wall stands for Hole(5), which brings Point(8). Point(8) cannot be unpicked alone, but
    // once its head is unpicked it remains in the list by itself.
    EXPECT_EQ(choose({"pick Hole(5) wall", shows("Selected Features: Hole(5) |    Point(8)\n"),
                      shows("List: Extrude(3) | Hole(4) | [Hole(5)] | Edge Blend(6) | Datum Axis(7) | [Point(8)]\n"),
                      "pick Sketch(2)", tells("Sketch(2) is not valid for this operation"),
                      [&] { EXPECT_FALSE(is_lit("Sketch(2)")); }, "unpick Point(8)", tells(children_stay),
                      [&] { EXPECT_TRUE(is_lit("Point(8)")); }, "pick Edge Blend(6)", "unpick Hole(5)",
                      shows("Selected Features: Edge Blend(6) | Point(8)\n"), "press OK"}),
              (Outcome{{"Edge Blend(6)", "Point(8)"}, UI_MODL_ok}));
}

TEST_F(FeatureSelection, AFilterNarrowsTheListAndKeepsWhatIsChosen) {
    // Suppressing Hole(5) gives the filter word "suppress" something to find: it lists Hole(5)
    // and, with it, Point(8).
    feature("Hole(5)")->SetSuppressed(true);
    // Edge Blend(6) is hidden by "Hole*" and still comes back in the result. Names return in the
    // order of the features, not of choosing, so Datum Axis(7) follows the blend although it came
    // in with Hole(4).
    EXPECT_EQ(choose({"set List Edge Blend(6)", "set Filter Hole*", shows("List: Hole(4) | Hole(5)\n"),
                      shows("Selected Features: Edge Blend(6)\n"), "set List Hole(4)", "set Filter suppress",
                      shows("List: Hole(5) | Point(8)\n"), "press OK"})
                  .names,
              (std::vector<std::string>{"Hole(4)", "Edge Blend(6)", "Datum Axis(7)"}));
    // The last filter typed is written back to the caller's buffer.
    EXPECT_STREQ(filter, "suppress");
}

TEST_F(FeatureSelection, WhatTheFilterHidesStaysWhenARowIsChosen) {
    // Choosing a row replaces the choice among visible rows only; Edge Blend(6) is filtered out at
    // that time and is therefore kept.
    EXPECT_EQ(choose({"set Filter Hole*", "pick Edge Blend(6)", "set List Hole(5)", "press OK"}).names,
              (std::vector<std::string>{"Hole(5)", "Edge Blend(6)", "Point(8)"}));
}

TEST_F(FeatureSelection, TheCallerMayKeepTheDialogOpenOrRefuse) {
    const Outcome blend{{"Edge Blend(6)"}, UI_MODL_apply};
    keep = 1;
    // The first Apply is refused, the step in between lets go of `keep`, and the second Apply ends
    // the dialog. `apply` hears of both.
    EXPECT_EQ(choose({"set List Edge Blend(6)", "press Apply", [] { keep = 0; }, "press Apply"}), blend);
    EXPECT_THAT(told, testing::ElementsAre(blend, blend));
    keep = 1;
    // After a refused OK the response is still OK, but no features are handed out.
    EXPECT_EQ(choose({"set List Edge Blend(6)", "press OK"}), (Outcome{{}, UI_MODL_ok}));
    EXPECT_EQ(told.back().response, MT_OK);
}

TEST_F(FeatureSelection, TakesOverWhatWasPickedBefore) {
    const std::vector<std::string> axis_and_blend{"Edge Blend(6)", "Datum Axis(7)"};
    const std::string some = "The selected objects are not all supported by this operation.";
    const struct {
        int hierarchy;
        const char* picks;
        Outcome outcome;
    } cases[] = {{0, "pick Datum Axis(7) Edge Blend(6)", {axis_and_blend, UI_MODL_ok}},
                 {1, "pick Hole(5) wall", {{"Hole(5)", "Point(8)"}, UI_MODL_ok}}};
    for (const auto& [hierarchy, picks, outcome] : cases) {
        // With 0 the features are picked as such; with 1 a picked face leads to the feature that
        // made it, and its children come along.
        PMAN_set("QD_searchObjectHierarchy", hierarchy);
        UI_do(picks);
        // No script waits for a dialog here: the earlier picks answer the call by themselves, and
        // they are used up by it.
        EXPECT_EQ(choose(), outcome) << picks;
        EXPECT_THAT(SEL_PSCM_ask_tags_in_persistent_list(), testing::IsEmpty());
    }
    // Taking over earlier picks does not go through `apply`.
    EXPECT_THAT(told, testing::IsEmpty());

    PMAN_set("QD_searchObjectHierarchy", 0);
    // A face among the features, while the preference is 0, makes the selection only partly
    // usable, so the user is asked.
    const auto pick_some = [] { UI_do("pick Datum Axis(7) Edge Blend(6) Extrude(3) top"); };
    pick_some();
    {
        const UI_script user{{"Selection", {shows(some), "press Yes"}}};
        EXPECT_EQ(choose(), (Outcome{axis_and_blend, UI_MODL_ok}));
    }
    // The call before has emptied the selection, so the picks have to be made again.
    pick_some();
    // "No" drops every earlier pick and opens the chooser with nothing selected.
    const UI_script user{{"Selection", {"press No"}}, {title, {shows("0 selected"), "press Cancel"}}};
    EXPECT_EQ(choose(), (Outcome{{}, UI_MODL_cancel}));
    EXPECT_THAT(SEL_PSCM_ask_tags_in_persistent_list(), testing::IsEmpty());
}

TEST_F(FeatureSelection, PatternsAreLitAsAWhole) {
    // Builds a pattern by hand: a set whose parent is Hole(4), and two instances whose parent is
    // the set.
    FEATURE_RECORD* set = FREC_create(part, "LINEAR_ISET", "Pattern");
    set->AddParent(feature("Hole(4)"));
    for (const char* name : {"First", "Second"}) {
        FEATURE_RECORD* instance = FREC_create(part, "Instance", name);
        instance->AddParent(set);
        FREC_edit_facts(instance->tag()).instance = true;
    }
    // With Children is turned off so that Pattern can be removed while First, its child, stays
    // chosen.
    choose({"press With Children", "set List Pattern and First",
            [&] {
                EXPECT_TRUE(is_lit("Pattern"));
                // First is chosen too, but while its pattern is lit as a whole it gets no
                // highlight of its own. That appears only once Pattern is removed.
                EXPECT_FALSE(is_lit("First"));  // by itself
            },
            "set Selected Features Pattern",
            [&] {
                EXPECT_FALSE(is_lit("Pattern"));
                EXPECT_TRUE(is_lit("First"));
            },
            "press OK"});
    EXPECT_FALSE(is_lit("First"));
}

TEST_F(FeatureSelection, InAScenarioTheSizeChooses) {
    PART_facts(part).kind = PART_kind::scenario;
    // The three entries answer the dialogs in turn: the chooser opens the criteria dialog, and OK
    // there leads back to the chooser. A diameter of 20 finds Hole(4), which replaces the blend
    // chosen before and brings its axis.
    const UI_script user{{title, {"set List Edge Blend(6)", "press Selection Criteria"}},
                         {"Selection Criteria", {"press Hole", "set Diameter 20", "press OK"}},
                         {title, {shows("Selected Features: Hole(4) |    Datum Axis(7)\n"), "press OK"}}};
    EXPECT_EQ(choose().names, (std::vector<std::string>{"Hole(4)", "Datum Axis(7)"}));
}

}  // namespace
