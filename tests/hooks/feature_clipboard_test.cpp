/*
 * Checks when copy, cut and paste of modelling features are taken over from the general selection
 * code. Each check changes the selection, routes a command and looks at the answer, where true
 * means that somebody took it. The effects show in the counters of Modeller, on the clipboard or
 * in dialogs answered by a script. The handlers must be installed before anything is selected,
 * because they keep count of the features as these come and go.
 */
#include "clipkit/clipboard.h"
#include "featurecore/frec_facts.h"
#include "featureops/modelling_interface.h"
#include "modelstore/update.h"
#include "qdutilsint/hooks/ui_feat_pscm.h"
#include "scriptrec/modeling.h"
#include "tests/support/checks.h"
#include "tests/support/model.h"
#include "tests/support/script.h"
#include "toolshelf/ap.h"
#include "undoledger/undo.h"
#include "widgetry/menus/mb.h"
#include "widgetry/palettes/clipboard.h"
#include "widgetry/selection/pscm.h"

namespace {

struct Modeller final : QDS::System::IModelling {
    // Only this command number counts as a copy; others leave the counter alone.
    void RunCommand(int command, void*, void*) override { copies += command == 18449; }
    void PasteFeatures() override { ++pastes; }
    int InsertFeature(const std::string&, const std::string&, const std::string&, const std::string&) override {
        return 0;
    }
    int DropFeature(const std::string&, const std::string&, tag_t, const double*) override { return 0; }
    int copies = 0, pastes = 0;
};

class FeatureClipboard : public Model {
protected:
    FeatureClipboard() {
        CONTEXT_set_root_part(part);
        EXPECT_EQ(UPDATE_do_update(), 0);
        UI_FEAT_init_pscm();
        // The second call must change nothing. Handlers installed twice could count a feature or a
        // copy twice, and a single stop has to be enough.
        UI_FEAT_init_pscm();
    }
    ~FeatureClipboard() override { UI_FEAT_stop_pscm(); }
    tag_t block() { return make("Block", {}, {{"depth", 1}, {"height", 1}, {"width", 1}})->tag(); }
    // Finds the solid body that the second block made, or gives NULL_TAG if there is none.
    tag_t body_of_second() const {
        for (const auto* entity : RM_ask_entities_of_part(part))
            if (ES_solid_is_a_solid_body(entity->tag()) && entity->GetFeature()->tag() == second) return entity->tag();
        return NULL_TAG;
    }
    static bool copy() { return PSCM_route_command(PSCM_copy); }

    // The order of these members matters: entry holds the address of modeller, so modeller has to
    // be made first and destroyed last. The blocks exist before the constructor's body updates the
    // model.
    Modeller modeller;
    const QDS::System::LibraryCallbackRegistrant entry{typeid(QDS::System::IModelling).name(), &modeller};
    const tag_t first = block(), second = block();
};

TEST_F(FeatureClipboard, TheSelectionIsTakenOverWhileItHoldsACopyableFeature) {
    FREC_edit_facts(second).copyable = false;
    PSCM_tag_selected(second);
    EXPECT_FALSE(copy());
    PSCM_tag_deselected(second);  // the count doesn't go below zero
    // Had the count fallen to -1, this would only bring it back to 0 and the copy below would be
    // refused. The second feature may join although it isn't copyable, since one copyable feature
    // is enough.
    PSCM_tag_selected(first);
    PSCM_tag_selected(second);
    EXPECT_TRUE(copy());
    EXPECT_EQ(modeller.copies, 1);
    PSCM_tag_deselected(first);
    EXPECT_FALSE(copy());
}

TEST_F(FeatureClipboard, WhatAnUndoTakesAwayIsNoLongerCounted) {
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Block");
    PSCM_tag_selected(block());
    // The block vanishes without being deselected. If it were still counted, the body selected
    // next would be copied as if a feature were selected.
    UNDO_QD_undo_to_mark(mark);
    PSCM_tag_selected(body_of_second());
    EXPECT_FALSE(copy());
}

TEST_F(FeatureClipboard, ItIsLeftToOthersInASketchWithoutDeleteAndDuringAPick) {
    const std::function<void(bool)> hindrances[] = {
        [](bool on) { (on ? smUIenterState : smUIexitState)(MB_ask_main_menubar(), 90); },
        [](bool on) { MB_main_set_availability(2049, !on); }, PSCM_set_transient_selection};
    for (const auto& hinder : hindrances) {
        hinder(true);
        PSCM_tag_selected(first);
        EXPECT_FALSE(copy());
        hinder(false);
        // Empties the selection, so that the next round starts from nothing.
        PSCM_remove_all_objects(-1);
    }
}

TEST_F(FeatureClipboard, AMixedSelectionGoesAsBodiesIfTheUserAgrees) {
    PSCM_tag_selected(first);
    PSCM_tag_selected(body_of_second());
    // Cancelling must not keep the tick against showing the dialog again: the second copy still
    // asks and uses up "press OK".
    UI_script user{{"Copy", {"set Do not show this again on", "press Cancel", "press OK"}}};
    copy();
    EXPECT_EQ(CLIP_ask_source_name(), "");
    copy();
    EXPECT_EQ(CLIP_ask_source_name(), "model");
    EXPECT_EQ(modeller.copies, 0);
    EXPECT_FALSE(PSCM_is_on_list(first)) << "its body went";
    EXPECT_EQ(SEL_PSCM_ask_tags_in_persistent_list().size(), 2);
}

TEST_F(FeatureClipboard, AFeatureAloneIsCutOnlyWhereItAndThePreferenceAllowIt) {
    PSCM_tag_selected(first);
    // The feature allows the cut but the preference doesn't yet, so the first attempt ends in an
    // assertion. After the preference is set, the same command removes the feature.
    FREC_edit_facts(first).cut_as_body = true;
    PSCM_route_command(PSCM_cut);
    EXPECT_THAT(take_assertions(), testing::ElementsAre("Why is cut feature enabled?"));
    EXPECT_EQ(OrvaneOpen::SessionModeling.CutFeaturesAsBodies.Set(true), 0);
    PSCM_route_command(PSCM_cut);
    EXPECT_FALSE(TAG_ask_pointer_of_tag(first));
}

TEST_F(FeatureClipboard, FeaturesAreNotPastedInDraftingNorByPasteSpecial) {
    EXPECT_FALSE(PSCM_route_command(PSCM_paste));
    CLIPBOARD_announce(CLIPBOARD_establish_datatype("Quadrel_FeatureList"));
    UI_script user{{"Message", {"press OK"}}, {"Paste Special", {"press OK"}}};
    // Paste is routed in both applications but reaches the modeller in just one; with paste
    // special, which doesn't reach it either, the count stays at 1.
    for (const int application : {1, 2}) {
        AP_set_application(application);
        PSCM_route_command(PSCM_paste);
    }
    PSCM_route_command(PSCM_paste_special);
    EXPECT_EQ(modeller.pastes, 1);
}

}  // namespace
