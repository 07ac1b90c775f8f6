/*
 * Checks helper functions behind the menus: connecting a foreign file, deleting features and
 * objects, approving names in a cloud folder and refusing unsuitable parts. The tests call them
 * directly on the car's parts and judge them by return values, error codes and the state left
 * behind. A script is present where a question or message is due.
 */
#include "qdutilsint/menus/part_utilities.h"

#include "defaultset/ferrox.h"
#include "featurecore/frec.h"
#include "featurecore/fset.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_interop.h"
#include "notework/plist.h"
#include "qdutilsint/menus/GatewayUI_CloudDMUtils.h"
#include "tests/menus/assembly.h"
#include "tests/support/sketcher.h"
#include "toolshelf/cloud.h"

using PartUtilities = Car;

TEST_F(PartUtilities, AForeignPartIsOpenedOnceAndThenUpdated) {
    ASSERT_EQ(CFI_replace_file(file("nut.obj"), ""), 0);
    CCD_ferrox_defaults() = {true, false, false};
    CCD_ferrox_options_s seen;
    tag_t updated = NULL_TAG;
    // The preferences hold the defaults during the reading, so they are recorded here; after the
    // call they equal a default-constructed value again.
    PART_register_translator(CFI_obj, {[&](tag_t, const std::string&) { seen = CCD_ferrox_preferences(); }, {}});
    PART_register_updater(CFI_obj, [&](tag_t part, const std::string&) {
        updated = part;
        return 7;
    });
    EXPECT_EQ(QDUTILSINT_connect_foreign_part(QDUTILSINT_ferrox_part, "nut.obj"), 0);
    EXPECT_EQ(seen, CCD_ferrox_defaults());
    EXPECT_EQ(CCD_ferrox_preferences(), CCD_ferrox_options_s());
    // nut.prt exists since the first call, so this one runs the updater and passes its 7 on. The
    // bare name is found through the default directory that Car sets.
    EXPECT_EQ(QDUTILSINT_connect_foreign_part(QDUTILSINT_ferrox_part, "nut.obj"), 7);
    EXPECT_EQ(PART_ask_filename_of_part(updated), file("nut.prt"));
}

TEST_F(PartUtilities, AGroupTakesItsMembersAlongOnlyWhenItSaysSo) {
    for (const bool along : {false, true}) {
        const auto make = [&] { return FREC_create(loose, "Group", "")->tag(); };
        const tag_t member = make(), instance = make();
        tag_t group = make();
        FREC_edit_facts(group) = {
            .grouping = FREC_grouping::group, .members = {member, instance}, .goes_with_members = along};
        FREC_edit_facts(instance).instance = true;
        // Starts at -1, so that a 0 shows the call has written it.
        int error = -1;
        QDUTILSINT_process_delete_list(0, 1, nullptr, &group, &error, nullptr);
        EXPECT_EQ(error + UPDATE_do_update(), 0);
        EXPECT_FALSE(TAG_ask_pointer_of_tag(group));
        // member goes exactly when along is true, whereas instance outlives its group in both
        // rounds.
        EXPECT_EQ(!TAG_ask_pointer_of_tag(member), along);
        EXPECT_TRUE(TAG_ask_pointer_of_tag(instance));
    }
}

TEST_F(PartUtilities, TheSketcherIsToldWhatGoes) {
    // The delete call is never handed this object, so constructing it has to be enough to make it
    // the one that is told.
    struct Sketcher final : IdleSketcher {
        void ReplacingDimsWithAutoDimWarning(const std::vector<tag_t>& deleted) override { seen = deleted; }
        std::vector<tag_t> seen;
    } sketcher;
    tag_t feature = FREC_create(loose, "Group", "")->tag();
    int error = -1;
    QDUTILSINT_process_delete_list(0, 1, nullptr, &feature, &error, nullptr);
    EXPECT_EQ(error, 0);
    EXPECT_EQ(sketcher.seen, std::vector{feature});
}

TEST_F(PartUtilities, ANameInTheCloudNeedsConsent) {
    using QDS::GatewayUI::CloudDMUtils;
    save_all();
    QDS::DataManagement::Services::Cloud::Utils::Directory() = folder;
    // The two answers go to the two car.prt calls, as that name is already taken in the cloud
    // folder. bolt passes and elsewhere/car fails without a question.
    UI_script user{{"Cloud File Management", {"press Ok", "press Cancel"}}};
    EXPECT_TRUE(CloudDMUtils::ValidateFileName("bolt", true));
    EXPECT_FALSE(CloudDMUtils::ValidateFileName("elsewhere/car", false));
    EXPECT_TRUE(CloudDMUtils::ValidateFileName("car.prt", true));
    EXPECT_FALSE(CloudDMUtils::ValidateFileName("car.prt", true));
}

TEST_F(PartUtilities, BalloonsLeaveTheirGroupsUnlessTheListGoesToo) {
    const auto make = [&] { return FREC_create(car, "Note", "")->tag(); };
    const tag_t list = make(), section = make(), callout = make(), balloon = make();
    PLIST_s& parts_list = PLIST_get_single_plist(car);
    for (const tag_t other : {list, section, balloon}) {
        parts_list = {list, {section}, {{callout, balloon}}, {balloon}};
        tag_t selected[] = {callout, other};
        int error = -1;
        {
            const UNDO_change change("Delete");
            QDUTILSINT_process_delete_list(2, 0, selected, nullptr, &error, nullptr);
            EXPECT_EQ(error, 0);
            // With the list or its section selected too, the groups stay as they are; with callout
            // and balloon alone, balloon is taken out. Leaving the block undoes the deletion, so
            // the membership must be back afterwards.
            EXPECT_EQ(parts_list.in_balloon_groups.empty(), other == balloon);
        }
        EXPECT_TRUE(parts_list.in_balloon_groups.contains(balloon));  // undone
    }
}

TEST_F(PartUtilities, RefusalsAreTold) {
    PART_facts(loose).kind = PART_kind::scenario;
    UI_script user{{"Error", {sees("scenario part"), "press OK", sees("can be promoted"), "press OK"}}};
    EXPECT_FALSE(QDUTILSINT_error_if_scenario_part(car));
    EXPECT_TRUE(QDUTILSINT_error_if_scenario_part(loose));
    tag_t promoted = NULL_TAG;
    // front is a component rather than a body, so the promotion fails and brings the second
    // message.
    EXPECT_NE(QDUTILSINT_promote_body(front, &promoted), 0);
}
