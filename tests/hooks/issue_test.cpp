/*
 * Checks the question about unsaved issue data on exit and the conditions for attaching a part to
 * an issue. The first half registers callbacks that write their steps into a shared string,
 * answers the exit dialog and compares the string and the returned code. The second half asks for
 * parts in a folder, in managed mode and as components. A script has to exist before the call,
 * since the dialogs open and are answered during it.
 */
#include "corebase/error.h"
#include "qdutilsint/hooks/ui_issue.h"
#include "qdutilsint/update/bui_util.h"
#include "tests/parts/folder.h"
#include "tests/support/automation.h"
#include "tests/support/script.h"
#include "toolshelf/rtenv.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_codes.h"

using namespace testing;

static std::string calls;
static bool modified = false;
static int failure = 0;

// The number is a template parameter so that the lambdas can use it without capturing anything.
template <int number> static void enrol(const char* name) {
    // Resizing by a bool gives one name when something is modified and none otherwise.
    const REG_ISSUE_data_t data{name, [] {}, [](std::vector<QDS::UString>* names) { names->resize(modified); },
                                [](bool save) {
                                    calls += (save ? "save" : "discard") + std::to_string(number) + " ";
                                    return failure;
                                },
                                [] {
                                    calls += "exit" + std::to_string(number) + " ";
                                    return 0;
                                }};
    UI_ISSUE_register_issue_warning_func(REG_ISSUE_application_t{number}, &data);
}

// Makes a script step that checks the latest dialog. The text is captured by value because the
// step runs after this function has returned.
static auto shows(std::string text) {
    return [text] { EXPECT_THAT(UI_show().back(), ContainsRegex(text)); };
}

TEST(IssueWarning, EachApplicationIsAskedInTurn) {
    enrol<2>("");
    enrol<1>("replaced");
    // Takes the place of "replaced", as an application has one entry. The calls then go by number,
    // 1 before 2, although 2 was enrolled first.
    enrol<1>("markups");
    EXPECT_EQ(bui_Session_ask_issue_warning_func()(), MT_OK);
    EXPECT_EQ(calls, "exit1 exit2 ");
    modified = true;
    // Each application is saved or discarded and then left before the next one's turn. Cancelling
    // calls nobody. When saving fails, here with 5, the round stops after "save1" and the exit is
    // cancelled.
    const struct {
        const char *step, *calls;
        int failure, answer;
    } cases[] = {{"press Save Changes", "save1 exit1 save2 exit2 ", 0, MT_OK},
                 {"press Discard Changes", "discard1 exit1 discard2 exit2 ", 0, MT_BACK},
                 {"press Cancel", "", 0, MT_CANCEL},
                 {"press Save Changes", "save1 ", 5, MT_CANCEL}};
    for (const auto& each : cases) {
        calls.clear();
        failure = each.failure;
        UI_script user{{"Exit Orvane", {shows("some markups.*some issues.*How do you"), each.step}}};
        EXPECT_EQ(UI_ISSUE_issue_warning_on_exit(), each.answer);
        EXPECT_EQ(calls, each.calls);
    }
    // Registering a null pointer removes an entry, and with the last one the session's function
    // goes too.
    for (const int number : {1, 2}) UI_ISSUE_register_issue_warning_func(REG_ISSUE_application_t{number}, nullptr);
    EXPECT_FALSE(bui_Session_ask_issue_warning_func());
}

namespace {
class IssueAttaching : public PartFolder {
protected:
    bool attach(tag_t part) { return UI_ISSUE_can_attach_part(part, false, name, spec, uid, cli); }
    // Filled by the latest attach().
    QDS::UString name, spec, uid, cli;
};
}  // namespace

TEST_F(IssueAttaching, APartHasToBeSavedAndOnDisk) {
    const tag_t part = create("lid");
    UI_script user{{"Attach Part", {"press Cancel", "press Save Part"}},
                   {"Error", {shows("Failed to Save Part"), "press OK"}},
                   {"Attach Part", {"press Save Part", shows("File not found"), "press OK"}}};
    EXPECT_FALSE(attach(part));
    // Makes just the next save fail, so the second attempt shows the error and the third succeeds.
    JAM_fail_next("OrvaneOpen.BasePart.Save", 1);
    EXPECT_FALSE(attach(part));
    EXPECT_TRUE(attach(part));
    EXPECT_THAT((std::vector{name, spec, uid, cli}), ElementsAre("lid.prt", file("lid.prt"), "", ""));
    // The part is still loaded and unmodified, but without its file it can't be attached.
    CFI_delete_file(file("lid.prt"));
    EXPECT_FALSE(attach(part));
}

TEST_F(IssueAttaching, AManagedPartGivesItsDataset) {
    // Saved before managed mode is switched on, so it is a plain file without a dataset and is
    // refused at the end.
    const tag_t on_disk = create("lid");
    save_all();
    RTENV_set_qdmanager_active(true);
    const tag_t part = PART_create("0815", "@DB/0815/A", PART_metric);
    save_all();
    EXPECT_TRUE(attach(part));
    EXPECT_THAT((std::vector{name, spec, uid, cli}), ElementsAre("0815-A", "", "dataset:0815/A", "0815/A"));
    UI_script user{{"Attach Part", {shows("Dataset Not Found"), "press OK"}}};
    EXPECT_FALSE(attach(on_disk));
}

TEST_F(IssueAttaching, AComponentIsSavedAsADesignElement) {
    const tag_t wheel = create("wheel"), car = create("car");
    add(car, wheel);
    CONTEXT_set_root_part(car);
    const tag_t component = OCC_ask_occs_of_part_in_assy(wheel, car).at(0);
    UI_script user{{"Attach Part", {"press Save Part", "press Save Part"}}};
    // The part behind the component is not saved at this point, which is why the script has to
    // press "Save Part" again for the second attempt.
    EXPECT_FALSE(attach(component));
    EXPECT_THAT(ERROR_ask_log().back(), HasSubstr("isn't a Primary DesignElementOccurrence tag"));
    TAG_ask<QDS::OCC_part_occurrence>(component)->facts.primary_design = true;
    EXPECT_TRUE(attach(component));
    EXPECT_EQ(MT_ask_status_area(), "Components Saved");
    EXPECT_FALSE(PART_ask_modified(wheel));
}
