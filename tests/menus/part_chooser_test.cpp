/*
 * Plays scripted sessions of the part selection menu on the car assembly and checks the part and
 * occurrence that come back. The fixture keeps both tags as members, and part works in both
 * directions: a tag left in it is the menu's starting choice, so tests reset it where a call must
 * not depend on the last one. The menu also remembers names between calls, which several scripts
 * rely on, so their order matters.
 */
#include "groupwork/part_lists.h"
#include "qdutilsint/menus/menu_select_part.h"
#include "tests/menus/assembly.h"
#include "toolshelf/rtenv.h"
#include "vaultlink/external_changes.h"
#include "vaultservice/vault.h"
#include "viewkit/dss_hilt.h"

using testing::ElementsAre, testing::IsEmpty;

namespace {
struct PartChooser : Car {
    tag_t part = NULL_TAG, occurrence = NULL_TAG;
    MENU_return_code_t choose(MENU_part_filter_t filter = nullptr, MENU_apply_t apply = nullptr) {
        return MENU_select_part(title, title, MENU_offer_both, filter, nullptr, apply, &occurrence, &part);
    }
    // Both rounds start from NULL_TAG, so a second round that merely presses OK can succeed only
    // through what the menu remembered from the first.
    void expect_to_choose_twice(tag_t wanted) {
        for (int time = 0; time < 2; ++time) {
            part = NULL_TAG;
            EXPECT_EQ(choose(), MENU_OK);
            EXPECT_EQ(part, wanted);
        }
    }
};
}  // namespace

TEST_F(PartChooser, EveryWayLeadsToThePartAndItsOccurrence) {
    // The order of the rows matters: the second expects the wheel.prt that the first left behind.
    // Select Owner climbs from AXLE 2/WHEEL to AXLE 2 and on to the car, and Select Component
    // steps back down to AXLE 2. The car named by text has no occurrence, while Displayed Part
    // gives the root one.
    const struct {
        std::vector<UI_script::Step> steps;
        tag_t part;
        std::string occurrence;
    } cases[] = {
        {{sees("<OK>", false), "select wheel", "press OK"}, wheel, "AXLE/WHEEL"},
        {{sees("Part name: wheel.prt"), "open loose"}, loose, ""},
        {{"set Part name axle.prt", "press OK"}, axle, "AXLE"},
        {{"set Part name car", "press OK"}, car, ""},
        {{"pick AXLE 2/WHEEL 2", "press OK"}, wheel, "AXLE 2/WHEEL 2"},
        {{"pick AXLE 2/WHEEL", "press Select Owner", "press Select Owner", "press Select Component", "press OK"},
         axle,
         "AXLE 2"},
        {{"press Displayed Part"}, car, "car"}};
    for (const auto& way : cases) {
        part = NULL_TAG;
        UI_script user{{"Choose", way.steps}};
        EXPECT_EQ(choose(), MENU_OK);
        EXPECT_EQ(part, way.part);
        EXPECT_EQ(OCC_ask_full_name(occurrence), way.occurrence);
        DSS_HILT_unhighlight_all();
    }
}

TEST_F(PartChooser, RefusesWhatIsNotOpenAndLeavesNothingBehind) {
    // The last Choose entry serves two calls: Back ends the first, and the notice about no
    // suitable parts belongs to the second, whose filter rejects everything.
    UI_script user{
        {"Choose", {"set Part name bolt"}},
        {"Select Part", {sees("Only loaded parts may be chosen"), "press OK"}},
        {"Choose", {"set Part name a*b"}},
        {"Error", {sees("No part can have that name."), "press OK"}},
        {"Choose",
         {sees("<OK>", false), "select axle", "press Back", sees("There are no suitable parts"), "press OK"}}};
    EXPECT_EQ(choose(), MENU_BACK);
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
    // A starting choice the filter rejects must be cleared, not handed back with the cancel.
    part = car;
    EXPECT_EQ(choose([](bool, tag_t, void*) { return false; }), MENU_CANCEL);
    EXPECT_EQ(part, NULL_TAG);
}

TEST_F(PartChooser, ApplyKeepsItOpenAndTheRowTellsTwinsApart) {
    static std::vector<tag_t> applied;
    const tag_t twin = PART_create("loose", file("old/loose.prt").c_str(), PART_metric);
    // Two parts are called loose, so their rows add the folder and the script has to name it.
    const std::string select = "select loose (" + CFI_split_filespec(file("old/loose.prt")).directory + ")";
    UI_script user{{"Choose", {"select axle", "press Apply", sees("axle *"), select.c_str(), "press OK"}}};
    // The callback cannot capture, hence the static vector. Apply calls it, but the final OK does
    // not: the twin comes back through part, and applied holds just axle.
    EXPECT_EQ(choose(nullptr, [](tag_t, tag_t chosen) { return static_cast<int>(applied.emplace_back(chosen)); }),
              MENU_OK);
    EXPECT_THAT(applied, ElementsAre(axle));
    EXPECT_EQ(part, twin);
}

TEST_F(PartChooser, ANameWithAFolderMeansThePartInThereAndIsWhatIsRemembered) {
    const tag_t twin = PART_create("wheel", file("old/wheel.prt").c_str(), PART_metric);
    // No loaded part lies in new/, so that path is refused although two parts are called wheel.
    // The last OK must give the twin again, so the folder has to be remembered too: a bare
    // wheel.prt would lead to the displayed car's own wheel.
    const std::string there = "set Part name " + file("old/wheel.prt"),
                      nowhere = "set Part name " + file("new/wheel.prt");
    UI_script user{{"Choose", {nowhere.c_str()}},
                   {"Select Part", {sees("Only loaded parts may be chosen"), "press OK"}},
                   {"Choose", {there.c_str(), "press OK"}},
                   {"Choose", {"press OK"}}};
    expect_to_choose_twice(twin);
}

TEST_F(PartChooser, OfSeveralOfOneNameTheDisplayedPartTellsWhichOrTheFileIsAskedFor) {
    const tag_t old_car = PART_create("car", file("old/car.prt").c_str(), PART_metric);
    const tag_t old_wheel = PART_create("wheel", file("old/wheel.prt").c_str(), PART_metric);
    const tag_t elsewhere = PART_create("road", file("new/road.prt").c_str(), PART_metric);
    UI_script user{{"Choose",
                    {"set Part name car", "press OK", "set Part name wheel", "press OK",  //
                     "set Part name car", "press OK", "set Part name wheel", "press OK", "set Part name wheel"}},
                   {"Select Part", {sees("Several parts are called \"wheel\". Say which by its file"), "press OK"}},
                   {"Choose", {sees("<OK>", false), "press Cancel"}}};
    // With car displayed, car means itself and wheel means its component. old_car has no
    // components, so there wheel means the one in the same folder, old/.
    const std::pair<tag_t, std::vector<tag_t>> cases[] = {{car, {car, wheel}}, {old_car, {old_car, old_wheel}}};
    for (const auto& [displayed, meant] : cases) {
        CONTEXT_set_root_part(displayed);
        for (const tag_t expected : meant) {
            part = NULL_TAG;
            EXPECT_EQ(choose(), MENU_OK);
            EXPECT_EQ(part, expected);
        }
    }
    // road has no wheel below it or beside it in new/, so nothing decides between the two and the
    // menu asks for the file.
    CONTEXT_set_root_part(elsewhere);
    part = NULL_TAG;
    EXPECT_EQ(choose(), MENU_CANCEL);
}

TEST_F(PartChooser, WhereTheNameTellsNothingTheFirstChoiceStandsAndTwoOfOneAssemblyAreAskedFor) {
    const tag_t old_loose = PART_create("loose", file("old/loose.prt").c_str(), PART_metric);
    // Both nuts belong to the displayed car, one through axle and one directly, so membership of
    // the assembly cannot decide between them.
    add(axle, create("nut"));
    add(car, PART_create("nut", file("old/nut.prt").c_str(), PART_metric));
    UI_script user{{"Choose", {"set Part name nut"}},
                   {"Select Part", {sees("Several parts are called \"nut\""), "press OK"}},
                   {"Choose", {"press Cancel"}},
                   {"Choose", {"press OK"}}};
    EXPECT_EQ(choose(), MENU_CANCEL);
    CONTEXT_set_root_part(PART_create("road", file("new/road.prt").c_str(), PART_metric));
    // Two parts are called loose and road favours neither, so the tag given at the start has to
    // decide.
    part = old_loose;
    EXPECT_EQ(choose(), MENU_OK);
    EXPECT_EQ(part, old_loose);
}

TEST_F(PartChooser, APartThatIsClosedMeanwhileIsNotChosen) {
    // loose closes after it was selected but before OK, so the menu must check again at that
    // moment. The refusal leads back to the dialog, and Cancel ends it with no part.
    UI_script user{{"Choose", {"select loose", [&] { PART_close(loose); }, "press OK"}},
                   {"Select Part", {sees("Only loaded parts may be chosen"), "press OK"}},
                   {"Choose", {sees("No part found to match name loose"), "press OK", "press Cancel"}}};
    EXPECT_EQ(choose(), MENU_CANCEL);
    EXPECT_EQ(part, NULL_TAG);
}

TEST_F(PartChooser, ManagedPartsAreListedWithTheirStatus) {
    VAULT_service() = {.active = true, .user = "carl"};
    ASSY_object_type(loose) = ASSY_design_subset;
    using QDS::DataManagement::Application::ExternalChangesService::QueryPart;
    QueryPart(axle) = {true, {}, "ann", "bob"};
    QueryPart(car).out_of_date = true;
    char **names, **users, **statuses;
    tag_t* tags;
    // An ASSERT, because the loop below reads three entries from each column. loose is a design
    // subset and is not listed.
    ASSERT_EQ(MENU_get_sorted_part_names(nullptr, nullptr, &names, &tags, &users, &statuses, true), 3);
    std::string all;
    // Joins the text column by column with a dash for null: axle shows ann and Newer Version, car
    // neither, wheel carl and Modified in Session. Each text, each column and the tags are freed
    // separately.
    for (char** column : {names, users, statuses}) {
        for (char* text : std::span(column, 3)) {
            all += std::string(text ? text : "-") + ",";
            SM_free(text);
        }
        SM_free(column);
    }
    SM_free(tags);
    EXPECT_EQ(all, "axle,car,wheel,ann,-,carl,Newer Version,-,Modified in Session,");
}

TEST_F(PartChooser, ManagedPartsGoByNumberAndRevision) {
    RTENV_set_qdmanager_active(true);
    PART_create("0041", "@DB/0041/A", PART_metric);
    const tag_t wanted = PART_create("0042", "@DB/0042/10", PART_metric);  // a number alone means the last
    // Created after revision 10 and behind it in text order, where "9" follows "10". Neither order
    // would make 10 the last; comparing the revisions as numbers does.
    PART_create("0042", "@DB/0042/9", PART_metric);
    UI_script user{{"Choose", {"set Part name 0043/A"}},
                   {"Select Part", {sees("Only loaded parts may be chosen"), "press OK"}},
                   {"Choose", {sees("<OK>", false), "set Part name 0042/10", "press OK"}},
                   {"Choose", {"set Part name 0042", "press OK"}}};
    expect_to_choose_twice(wanted);
}

TEST_F(PartChooser, PartFilesBesideTheVaultArePickedToo) {
    RTENV_set_qdmanager_active(true);
    UI_script user{{"Choose", {"pick AXLE 2", "press OK", sees("Part name: axle.prt"), "press OK"}}};
    expect_to_choose_twice(axle);
}

TEST_F(PartChooser, ComponentsAreListedOnlyWithAFilter) {
    MENU_set_use_part_occs(true);
    // Without a filter the menu still lists parts, so loose is there. The second call's filter
    // accepts part occurrences alone, and loose is gone.
    UI_script user{{"Choose", {sees("loose"), "press Cancel", sees("loose", false), "pick AXLE 2", "press OK"}}};
    EXPECT_EQ(choose(), MENU_CANCEL);
    EXPECT_EQ(choose([](bool, tag_t listed, void*) { return OCC_is_part_occurrence(listed); }), MENU_OK);
    EXPECT_EQ(OCC_ask_full_name(occurrence), "AXLE 2");
}

TEST_F(PartChooser, TheWorkPartCommandLeavesNothingLit) {
    // Displayed Part overrides the wheel selected just before it, so the second run makes car the
    // work part.
    UI_script user{{"Work Part", {"pick AXLE 2", "press OK", "select wheel", "press Displayed Part"}}};
    for (const tag_t expected : {axle, car}) {
        UI_do("menu Work Part");
        EXPECT_EQ(CONTEXT_ask_work_part(), expected);
        EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
    }
}

TEST_F(PartChooser, ClosedPartsLeaveTheListAndTheRecentNames) {
    const auto close_loose = [&] {
        PART_close(loose);
        CONTEXT_set_work_part(axle);
    };
    // Four calls share this script. The third proposes loose.prt as the latest choice, then closes
    // that part; the fourth has to fall back to wheel.prt.
    UI_script user{{"Choose",
                    {"open wheel", "open loose", sees("Part name: loose.prt"), "select axle", close_loose,
                     sees("loose", false), "press Cancel", sees("Part name: wheel.prt"), "press Cancel"}}};
    for (const MENU_return_code_t expected : {MENU_OK, MENU_OK, MENU_CANCEL, MENU_CANCEL}) {
        part = NULL_TAG;
        EXPECT_EQ(choose(), expected);
    }
}

TEST_F(PartChooser, ARecentPartThatIsNotListedIsNotProposed) {
    UI_script user{{"Choose", {"open wheel", "open loose", sees("Part name: wheel.prt"), "press Cancel"}}};
    for (int i = 0; i < 2; ++i) EXPECT_EQ(choose(), MENU_OK);
    static tag_t left_out;
    // Takes loose out of part, so that it is not the starting choice, and keeps it where the
    // captureless filter can reach it.
    left_out = std::exchange(part, NULL_TAG);
    choose([](bool, tag_t listed, void*) { return listed != left_out; });
}

TEST_F(PartChooser, ASuppressedComponentServesOnlyWhereThereIsNoOther) {
    tag_t listed[] = {wheel};
    EXPECT_EQ(OCC_ask_full_name(MENU_get_occ_from_list_entry(0, listed)), "AXLE/WHEEL");
    OCC_suppress_component(front);
    EXPECT_EQ(OCC_ask_full_name(MENU_get_occ_from_list_entry(0, listed)), "AXLE 2/WHEEL");
    // Now each path to a wheel crosses a suppressed component, the spare included, and an
    // occurrence is still expected rather than none.
    OCC_suppress_component(rear);
    EXPECT_EQ(OCC_ask_full_name(MENU_get_occ_from_list_entry(0, listed)), "AXLE 2/WHEEL 2");
}
