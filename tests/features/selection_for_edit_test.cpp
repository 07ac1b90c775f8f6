// The feature that a command edits is chosen, with what its command relates to it.
#include "application/sample_part.h"
#include "featurecore/frec_parameters.h"
#include "modelstore/part_names.h"
#include "tests/features/choosing.h"

using QDS::CM_LIST;

namespace {

// Mode 1 lets one feature be chosen and mode 2 several; both go through the same `choose`.
class SelectionForEdit : public Choosing {
protected:
    static void offer(int mode, FEATURE_RECORD* feature, CM_LIST** list, int*) {
        // Returning without setting `*list` is how this callback turns a feature down, and the
        // user then reads that it is not valid. The test for the mode comes first because
        // `feature` is looked at only when a single one is asked about.
        if (mode >= 0 && feature->GetType() == "Sketch") return;  // it refuses that one
        *list = new CM_LIST(mode < 0 ? MODL_ask_browse_features(CONTEXT_ask_work_part()) : CM_LIST{feature});
    }
    // `from_preselection` goes in as leave to use earlier picks and comes out telling whether they
    // were used. Without it a local false takes its place, so the dialog opens.
    Outcome choose(int mode, bool* from_preselection = nullptr) {
        char cue[] = "Select features", title[] = "Edit";
        bool none = false;
        FEATURE_RECORD** features = nullptr;
        int count = 0, response = 0;
        const bool by_dialog = UI_MODL_frec_sel_for_edit(cue, title, mode, 0, 0, true, offer,
                                                         from_preselection ? from_preselection : &none, filter,
                                                         &features, &count, &response);
        // True is returned only if something was chosen and the dialog was what chose it; a
        // cancelled dialog and a taken-over selection both give false.
        EXPECT_EQ(by_dialog, count && !(from_preselection && *from_preselection));
        return take(features, count, response);
    }
    Outcome choose(int mode, std::vector<UI_script::Step> steps) {
        const UI_script user{{"Edit", std::move(steps)}};
        return choose(mode);
    }
};

TEST_F(SelectionForEdit, OneReplacesTheOther) {
    // In mode 1 the picked wall of Hole(5) pushes out Hole(4), which loses its highlight at once.
    EXPECT_EQ(choose(1, {"set List Hole(4)", "pick Hole(5) wall",
                         shows("List: Datum Plane(1) | Sketch(2) | Extrude(3) "
                               "| Hole(4) | [Hole(5)] |"),
                         [&] { EXPECT_FALSE(is_lit("Hole(4)")); }, "press OK"}),
              (Outcome{{"Hole(5)"}, UI_MODL_ok}));
    // Unlike the chooser with children, this one leaves the chosen feature lit after OK.
    EXPECT_TRUE(is_lit("Hole(5)"));  // for the command
}

// List and window work on the same choice. The sketch is refused while Hole(4), chosen in the same
// step, is accepted, and the result keeps the order of picking: Hole(5) before Extrude(3).
TEST_F(SelectionForEdit, SeveralAreChosenInTheListAndInTheWindow) {
    EXPECT_EQ(
        choose(2, {"set List Hole(4) and Sketch(2)", tells("Sketch(2) is not valid for this operation"), "pick Hole(5)",
                   "pick Extrude(3)", "unpick Hole(4)",
                   shows("List: Datum Plane(1) | Sketch(2) | [Extrude(3)] | Hole(4) | [Hole(5)] |"), "press Apply"}),
        (Outcome{{"Hole(5)", "Extrude(3)"}, UI_MODL_apply}));
}

TEST_F(SelectionForEdit, WhatIsDeletedMeanwhileIsNotHandedOut) {
    const auto deletes = [this](const char* name) {
        // The name is looked up when the step runs, with the dialog open. The update and the sweep
        // follow the deletion so that the feature is really gone before the next step.
        return [=, this] {
            OM_delete_object(feature(name));
            UPDATE_do_update();
            OM_sweep();
        };
    };
    EXPECT_EQ(choose(2, {"pick Hole(4)", "pick Hole(5)", deletes("Hole(5)"), "press OK"}),
              (Outcome{{"Hole(4)"}, UI_MODL_ok}));
    // Here everything chosen is deleted, once before the list is filled again and once just before
    // OK. With nothing left to hand out, OK is reported as a cancel.
    EXPECT_EQ(choose(2, {"pick Hole(4)", deletes("Hole(4)"), "set Filter *", "set List Extrude(3)",
                         deletes("Extrude(3)"), "press OK"}),
              (Outcome{{}, UI_MODL_cancel}));
}

TEST_F(SelectionForEdit, ANewFilterClearsTheChoice) {
    // A choice is dropped even if the new filter still lists it: Hole(4) matches "H*" and goes
    // dark all the same.
    EXPECT_EQ(choose(2, {"set List Hole(4)", "set Filter H*", [&] { EXPECT_FALSE(is_lit("Hole(4)")); },
                         shows("List: Hole(4) | Hole(5)\n"), "set List Hole(5)", "press Cancel"}),
              (Outcome{{}, UI_MODL_cancel}));
    EXPECT_FALSE(is_lit("Hole(5)"));
    // The typed filter is kept for the caller although the dialog was cancelled.
    EXPECT_STREQ(filter, "H*");
}

TEST_F(SelectionForEdit, SomePartsHaveFeaturesThatAreEditedAlone) {
    // With these facts set, picking Extrude(3) replaces Hole(5) instead of joining it, even in
    // mode 2.
    FREC_edit_facts(find("Extrude(3)")).part_module = true;
    FREC_parameter_facts(feature("Hole(4)")).edited_alone = true;
    EXPECT_EQ(choose(2, {"pick Hole(5)", "pick Extrude(3)", "press OK"}).names, std::vector<std::string>{"Extrude(3)"});
}

TEST_F(SelectionForEdit, TakesOverWhatWasPickedBefore) {
    // Both picks can be used in mode 2, so the call returns them without a script for the Edit
    // dialog.
    UI_do("pick Hole(4) Hole(5)");
    bool from_preselection = true;
    EXPECT_EQ(choose(2, &from_preselection), (Outcome{{"Hole(4)", "Hole(5)"}, UI_MODL_ok}));
    EXPECT_TRUE(from_preselection);

    UI_do("pick Hole(4)");
    // The wall resolves to Hole(4), which is already picked; the two count as one, so mode 1
    // accepts them.
    UI_do("pick Hole(4) wall");  // still one feature
    EXPECT_EQ(choose(1, &from_preselection), (Outcome{{"Hole(4)"}, UI_MODL_ok}));

    UI_do("pick Hole(4) Hole(5)");
    // Two different features are too many for mode 1. After the message the dialog opens, the flag
    // turns false and the earlier picks are dropped.
    const UI_script user{{"Selection", {shows("Only one feature is allowed in this operation."), "press OK"}},
                         {"Edit", {"press Cancel"}}};
    choose(1, &from_preselection);
    EXPECT_FALSE(from_preselection);
    EXPECT_THAT(SEL_PSCM_ask_tags_in_persistent_list(), testing::IsEmpty());
}

TEST_F(SelectionForEdit, AFaceThatWasPickedInAnAssemblyStandsForItsFeatureToo) {
    PART_close(part);
    // The assembly becomes the root while the bracket inside it is the work part, so the face is
    // picked through a component and has to be traced back to Hole(5) in the bracket.
    CONTEXT_set_root_part(create_sample_assembly());
    CONTEXT_set_work_part(PART_ask_part_of_filename_tol("bracket"));
    UI_do("pick BRACKET: Hole(5) wall");
    bool from_preselection = true;
    EXPECT_EQ(choose(1, &from_preselection), (Outcome{{"Hole(5)"}, UI_MODL_ok}));
}

}  // namespace
