/*
 * Exercises two helpers of the modelling dialogs. One extends a selection of bodies to those that
 * depend on them, and is fed gestures on a selection record as a dialog would do. The other runs a
 * button's function inside an analysis module, or inside a second module when the first is absent,
 * and puts the session back as it was.
 */
#include "qdutilsint/features/modelling_utilities.h"

#include "featureops/modl.h"
#include "scriptrec/application_module.h"
#include "tests/features/choosing.h"
#include "widgetry/session/interlocks.h"

using testing::ElementsAre;

namespace {

class ModellingUtilities : public Choosing {};

TEST_F(ModellingUtilities, BodiesTakeAlongThoseThatStandOnThem) {
    // The post is built on Datum Axis(7), which depends on the plate through Hole(4); that chain
    // is what ties its body to the plate.
    MODL_feature* post = MODL_create_feature(part, "Cylinder", "Post", {TAG_ask<MODL_feature>(find("Datum Axis(7)"))});
    post->AddParameter("diameter", EXP_create(part, "post_diameter", "4"));
    post->AddParameter("height", EXP_create(part, "post_height", "9"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t plate = find("Extrude(3) body"), body = find("Post body");
    QDUI_selection_s selection;
    const auto gesture = [&](int code, tag_t object) {
        // The object is put in both lists, so the handler finds it whether the code says selected
        // or deselected.
        selection.picked = selection.deselected = {SEL_make_selected_object(object)};
        UI_MODL_UTIL_handle_selection_of_bodies(&selection, code);
        return SEL_ask_tags_in_list(&selection.selected);
    };
    selection.gesture.object = SEL_make_selected_object(plate);
    gesture(SEL_OVER_OBJECT, plate);
    EXPECT_THAT(DSS_HILT_ask_superhighlighted(), ElementsAre(plate, body));
    // Set by the handler during the hover; calling it must put out everything that the hover lit.
    selection.unprehighlight_cb();
    EXPECT_THAT(DSS_HILT_ask_superhighlighted(), ElementsAre());
    // The plate is added by the test itself, after which the handler has only the post's body to
    // add.
    SEL_add_tag_to_list(&selection.selected, plate);
    EXPECT_THAT(gesture(SEL_SELECTED, plate), ElementsAre(plate, body));
    EXPECT_TRUE(DSS_HILT_is_highlighted(body));
    // Deselecting a dependent body leaves the one that it stands on.
    EXPECT_THAT(gesture(SEL_DESELECTED, body), ElementsAre(plate));
    EXPECT_THAT(gesture(SEL_SELECTED, find("Extrude(3) top")), ElementsAre(plate));  // which is no body
}

// Global because `run` is a plain function pointer, and its lambda can capture nothing.
std::vector<std::string> modules;  // that were active when the button ran

TEST_F(ModellingUtilities, ButtonsRunInsideTheStudioAnalysisOrInItsPlace) {
    void (*run)() = [] {
        EXPECT_TRUE(is_undo_button_locked());
        // Records a module only if it is active at the moment when the button's function runs.
        for (const char* name : {"studio_analyze", "gateway"})
            if (JAM_ask_active_module(name, true)) modules.emplace_back(name);
    };
    // Sends the button through both entry points, so a run that succeeds twice leaves two names.
    // The undo button is locked during the run and must be free again afterwards.
    const auto branch_both = [&](int button) {
        modules.clear();
        branch_to_studio_analyze(button, &run, nullptr);
        branch_to_studio_analyze_companion(button, &run, nullptr);
        EXPECT_FALSE(is_undo_button_locked());
        return modules;
    };
    branch_to_studio_analyze(10360, nullptr, nullptr);
    {
        // Neither module is registered yet, so each of the two calls reports an error and the
        // function does not run.
        const UI_script user{{"Error", {shows("The application that this belongs to is not installed."), "press OK"}},
                             {"Error", {"press OK"}}};
        EXPECT_THAT(branch_both(1), ElementsAre());
    }
    // With only "gateway" registered, both calls fall back to it; once "studio_analyze" is
    // registered too, that one is preferred.
    JAM_register_module("gateway");
    EXPECT_THAT(branch_both(10360), ElementsAre("gateway", "gateway"));
    JAM_register_module("studio_analyze");
    EXPECT_THAT(branch_both(10360), ElementsAre("studio_analyze", "studio_analyze"));

    // Static so that the lambda below can take its address without a capture.
    static void (*inner)() = [] {};
    void (*outer)() = [] { branch_to_studio_analyze(10360, &inner, nullptr); };
    branch_to_studio_analyze(10360, &outer, nullptr);
    // The nested call must not leave the module active after the outer one has returned.
    EXPECT_FALSE(JAM_ask_active_module("studio_analyze", true));

    // Entered beforehand this time: the branch must leave the module active, since it did not
    // enter it itself.
    ASSERT_EQ(JAM_enter_module("studio_analyze"), 0);
    branch_both(10360);
    EXPECT_TRUE(JAM_ask_active_module("studio_analyze", true));  // as it was before
}

}  // namespace
