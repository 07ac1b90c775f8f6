// Whichever of its automation calls fails, a command leaves the part as it was and says so.
#include <gmock/gmock.h>

#include "application/start.h"
#include "tests/support/automation.h"
#include "tests/support/script.h"

using testing::Contains;
using testing::HasSubstr;

namespace {

class FailingAutomation : public testing::Test {
protected:
    static std::string objects() {
        UI_take_answers();
        UI_do("objects");
        return UI_take_answers();
    }
    // Arms one failure at a time and runs the whole command for each, so the operations are tried
    // independently. The listing must match the first one each time, and a refused undo shows that
    // the failed command left no step behind. The command is a plain function pointer, so its
    // lambda can't capture anything.
    static void for_each_failure(std::initializer_list<std::string> operations, void (*command)()) {
        const std::string before = objects();
        for (const std::string& operation : operations) {
            SCOPED_TRACE(operation);
            JAM_fail_next("OrvaneOpen." + operation, 7);
            command();
            EXPECT_EQ(objects(), before);
            EXPECT_THROW(UI_do("undo"), UI_refused);
        }
    }
    // Keeps the pointer and not a copy of the text, so pass a literal or something else that
    // outlives the script.
    static UI_script::Step says(const char* text) {
        return [text] { EXPECT_THAT(UI_show(), Contains(HasSubstr(text))); };
    }

    const Session session;
};

TEST_F(FailingAutomation, Delete) {
    for_each_failure({"Update.AddToDeleteList", "Update.DoUpdate"}, [] {
        UI_script user{{"Notification", {"press OK"}}};
        EXPECT_THROW(UI_do("delete Hole(4) Hole(5)"), UI_refused);
    });
}

TEST_F(FailingAutomation, EditParameters) {
    UI_do("pick Extrude(3)");
    // The script changes both the height and the name, which gives each of the listed operations a
    // reason to be called. The 7 armed above comes back as "Error 7"; the second OK answers that
    // box, and Cancel leaves the dialog.
    for_each_failure({"Expression.EditWithUnits", "Features.Feature.SetName", "Update.DoUpdate"}, [] {
        UI_script user{{"Edit Parameters",
                        {"set height 20", "set Name Plate", "press OK", says("Error 7"), "press OK", "press Cancel"}}};
        UI_do("menu Edit Parameters");
    });
}

TEST_F(FailingAutomation, MeasureDistance) {
    for_each_failure(
        {"MeasureManager.CreateDistance", "GenericMeasure.SetExact", "MeasureDistance.CreateFeature",
         "Update.DoUpdate"},
        [] {
            UI_script user{{"Measure Distance",  // the first OK is the dialog's, the second that of the error box
                            {"pick Extrude(3) top Extrude(3) bottom", "set Associative on", "press OK", "press OK",
                             "press Cancel"}}};
            UI_do("menu Measure Distance");
        });
}

}  // namespace
