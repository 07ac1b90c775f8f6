/*
 * Checks how the modeling preferences are filled from customer defaults and from the displayed
 * part, and which of them are shown. The fixture runs the initialization on top of the bracket
 * part; the tests then change defaults, parts or environment variables and read the outcome back.
 * Making another part the displayed one starts the reading of its preferences, and two tests
 * replace a function called on that path to look inside or to make it fail. The last test needs no
 * part and changes the texts of a running dialog.
 */
#include "qdutilsint/modeling/preferences.h"

#include "corebase/env.h"
#include "defaultset/defaults.h"
#include "featureops/modl_prefs.h"
#include "modelstore/history_free.h"
#include "prefstore/pman.h"
#include "scriptrec/modeling.h"
#include "tests/support/bracket.h"
#include "tests/support/script.h"

using OrvaneOpen::SessionModeling;

namespace {

class ModelingPreferences : public Bracket {
protected:
    ModelingPreferences() { MODL_UI_PREFS__init_internal(); }
};

TEST_F(ModelingPreferences, TakeTheCustomerDefaultsThatAreSet) {
    // No default is set for this preference yet, so the value chosen in the session must survive
    // the next initialization. Only the "0" set further down turns it off.
    ASSERT_EQ(SessionModeling.TriangularMesh.Set(true), 0);
    CD_set_default("Model_Enable_Trimmed_Animation", "1");
    MODL_UI_PREFS__init_internal();
    EXPECT_TRUE(SessionModeling.TrimmedAnimation.IsOn());
    EXPECT_TRUE(SessionModeling.TriangularMesh.IsOn());
    CD_set_default("Model_Use_Triangular_Mesh", "0");
    MODL_UI_PREFS__init_internal();
    EXPECT_FALSE(SessionModeling.TriangularMesh.IsOn());
}

TEST_F(ModelingPreferences, AnotherDisplayedPartBringsTheRebuildLimitsAndIsNotModified) {
    // Static, so that the lambda below can write to it without capturing anything.
    static tag_t seen;
    MODELING_ask_anim_grid_resolution = [](int*) {
        seen = CONTEXT_ask_root_part();
        PART_create("asked on the way", "", PART_metric);
        // PART_set_transient_mod() sets the mark and tells whether it was there already. True here
        // means that the part carries the mark while its preferences are being read.
        EXPECT_TRUE(PART_set_transient_mod(seen));
        return 0;
    };
    PMAN_set("Model_Rebuild_Maximum_Degree", 3);
    const tag_t other = PART_create("other", "", PART_metric), third = PART_create("third", "", PART_metric);
    // Changing the work part alone does not bring the limits; they come with the displayed part.
    CONTEXT_set_work_part(other);
    EXPECT_NE(MODL_rebuild_limits().max_degree, 3);
    CONTEXT_set_root_part(other);
    EXPECT_EQ(MODL_rebuild_limits().max_degree, 3);
    EXPECT_EQ(seen, other);
    // The mark was taken away after the reading. This check sets it again, so the next switch
    // starts with a marked part and has to leave it marked.
    EXPECT_FALSE(PART_set_transient_mod(other));
    CONTEXT_set_root_part(third);
    CONTEXT_set_root_part(other);
    EXPECT_TRUE(PART_set_transient_mod(other));  // as it was before
    PART_clear_transient_mod(other);
}

TEST_F(ModelingPreferences, AFailureOnTheWayLeavesThePartAsItWas) {
    const tag_t other = PART_create("other", "", PART_metric);
    // Makes the reading fail halfway; the error comes out of CONTEXT_set_root_part() and
    // ERROR_catch() turns it into its code.
    MODELING_ask_anim_grid_resolution = [](int*) { return UPDATE_failed; };
    EXPECT_EQ(ERROR_catch("test",
                          [&] {
                              CONTEXT_set_root_part(other);
                              return 0;
                          }),
              UPDATE_failed);
    // The part stays displayed in spite of the failure, but the temporary mark must be gone.
    EXPECT_EQ(CONTEXT_ask_root_part(), other);
    EXPECT_FALSE(PART_set_transient_mod(other));
    PART_clear_transient_mod(other);
}

TEST_F(ModelingPreferences, SayWhichOfThemAreShown) {
    // Gives one letter for each name, in the order of the list: "y----y" means that only the first
    // and the last are shown.
    const auto shown = [] {
        std::string letters;
        for (const char* name : {"Solids_PropagateDelete", "QD_ModelingMode", "QDII_ALLOW_HISTORY_FREE",
                                 "InterruptUpdate_OnError", "InterruptUpdate_OnWarning", "QD_Auto_part_save"})
            letters += PMAN_is_visible(name) ? "y" : "-";
        return letters;
    };
    ENV_set_variable("QDII_HISTORY_FREE", nullptr);
    EXPECT_EQ(shown(), "y----y");
    ENV_set_variable("QDII_HISTORY_FREE", "1");
    PART_set_history_free(part, true);
    // In a history-free part the second and third appear and the first one goes; without a
    // displayed part, as checked below, all three are shown.
    EXPECT_EQ(shown(), "-yy--y");
    CONTEXT_set_root_part(NULL_TAG);
    EXPECT_EQ(shown(), "yyy--y");
}

TEST(DialogTexts, CanBeChangedWhileTheDialogIsUp) {
    std::string text = "height";
    int choice = 1;
    const char* const labels[] = {"Coarse", "Fine"};
    const auto start = [&](DLG_cb_data_s* dialog, auto*) {
        MODL_set_text_pos(dialog, 0, 3);
        EXPECT_EQ(MODL_last_text_pos(dialog, 0), 3);
        // Tried with no labels first, then with two for a box of three rows, so the third row gets
        // none.
        MODL_set_radio_labels(dialog, 1, 0, labels);
        MODL_set_radio_labels(dialog, 1, 2, labels);
    };
    const auto look = [] { EXPECT_THAT(UI_show().back(), testing::HasSubstr("Coarse")); };
    const UI_script user{{"Texts", {look, "set Kind Fine", "press OK"}}};
    EXPECT_EQ(
        mtDialogExtended(
            "", "Texts",
            {{MT_TEXT, "Name", &text}, {MT_RADIO_BOX, "Kind", &choice, MT_rows{"A", "B", "C"}}, {MT_START_CB, start}}),
        MT_OK);
    // Rows count from 0, so "Fine", the new label of the second row, gives 1.
    EXPECT_EQ(choice, 1);
}

}  // namespace
