// Checks for additive manufacturing are started by the names of their commands.
#include "qdutilsint/analysis/additive_checks.h"

#include "corebase/env.h"
#include "proofline/validation_manager.h"
#include "tests/support/bracket.h"
#include "tests/support/checks.h"
#include "tests/support/script.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/menus/uifw.h"

using namespace QDS;
using namespace QDS::ValidateUI::AM;

namespace {

// Puts recorders in place of the three commands, so the tests see which command was started, in
// what order and with which object, without a real check being run.
class AdditiveChecks : public Bracket {
protected:
    AdditiveChecks() {
        for (const char* name : {"CheckPrintTime", "CheckOverheating", "CheckTrappedSupports"})
            UIFW_register_command(std::string("QDS::ValidateUI::AM::") + name, [this, name](const UIFW_start_s& start) {
                // The suffix tells an edit from a new check in the same list.
                started.push_back(std::string(name) + (start.edits ? " edits" : ""));
                object = start.object;
                return MT_OK;
            });
    }
    std::vector<std::string> started;
    void* object = nullptr;
    // Any object of the model would do, since the recorders only pass the pointer on for
    // comparison.
    OM::MethodicObject* const check = TAG_ask<OM::MethodicObject>(top);
};

TEST_F(AdditiveChecks, AreMadeAndEdited) {
    CheckTrappedSupports_ui_main_dialog();
    CheckPrintTime_ui_main_dialog();
    // Comes last because every start overwrites the object; a later one without an object would
    // spoil the comparison below.
    CheckOverheating_ui_edit_dialog(check);
    EXPECT_THAT(started, testing::ElementsAre("CheckTrappedSupports", "CheckPrintTime", "CheckOverheating edits"));
    EXPECT_EQ(object, check);
}

TEST_F(AdditiveChecks, NoneStartsFromADialogWhileTheModelIsUpdating) {
    struct Listener {
        // The callback is a plain function pointer, so it cannot capture the fixture; what it
        // starts is seen in the started list.
        static void* during_update(int, void*, void*) {
            CheckPrintTime_ui_main_dialog();
            return nullptr;
        }
    };
    auto* callback = CALLBACK_add_function(CALLBACK_add_reason("Update exiting"), Listener::during_update, nullptr);
    // Changing the height updates the model, and the listener tries to start a check in the middle
    // of that.
    const auto update = [this](auto*, auto*) { set("height", "13"); };
    // The error appears while "Change" is still being handled, so it stands between the two acts
    // of the same dialog. The script must exist before the dialog opens, as that call returns only
    // when the dialog is closed.
    const UI_script user{
        {"Height", {"press Change"}},
        {"Error",
         {[] { EXPECT_THAT(UI_show().back(), testing::HasSubstr("can not be performed when model is updating")); },
          "press OK"}},
        {"Height", {"press OK"}}};
    mtDialogExtended("", "Height", {{MT_BUTTON, "Change", MT_on(MT_ACTIVATED, update)}});
    CALLBACK_remove_function(callback);
    EXPECT_TRUE(started.empty());
}

TEST_F(AdditiveChecks, AnObjectIsEditedByItsCheckersCommand) {
    struct Manager final : Validate::ValidationManager {
        const Validate::CheckerDesc* AskCheckerDesc(const UString& name) const override {
            static const Validate::CheckerDesc time{"QDS::ValidateUI::AM::CheckPrintTime"}, nameless{};
            return name == UString("Time") ? &time : name == UString("Nameless") ? &nameless : nullptr;
        }
    } manager;
    // Without a manager, without a name and without an object nothing happens, and nothing is
    // asserted either; the check for assertions below covers all three calls.
    Checker_ui_edit_dialog("Time", check);  // nobody is there yet
    const System::LibraryCallbackRegistrant registrant{typeid(Validate::ValidationManager).name(),
                                                       static_cast<Validate::ValidationManager*>(&manager)};
    Checker_ui_edit_dialog("", check);
    Checker_ui_edit_dialog("Time", nullptr);
    EXPECT_TRUE(take_assertions().empty());
    // One has a description without a command, the other no description at all. Each must give
    // exactly one assertion and start nothing.
    for (const char* wrong : {"Nameless", "Unknown"}) {
        Checker_ui_edit_dialog(wrong, check);
        EXPECT_EQ(take_assertions().size(), 1);
    }
    EXPECT_TRUE(started.empty());
    Checker_ui_edit_dialog("Time", check);
    EXPECT_THAT(started, testing::ElementsAre("CheckPrintTime edits"));
}

TEST_F(AdditiveChecks, UnfinishedOnesAreOfferedByAVariable) {
    // No value and "0" both mean off, so it is not enough that the variable is set.
    for (const auto& [value, enabled] : {std::pair<const char*, bool>{nullptr, false}, {"0", false}, {"1", true}}) {
        ENV_set_variable("QDII_AM_VALIDATION_FUTURE", value);
        EXPECT_EQ(IsFutureEnvironmentVariableEnabled(), enabled);
    }
}

}  // namespace
