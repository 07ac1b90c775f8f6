// The application, told by its user to measure.
#pragma once
#include <gmock/gmock.h>

#include "application/start.h"
#include "tests/support/script.h"

// Keeps one Session open for as long as a test runs, and lets scripts check what the UI shows and
// tests ask which objects there are.
class MeasuringSession : public testing::Test {
protected:
    static UI_script::Step shows(const char* text) {
        // Keeps the pointer and not a copy, so the text must live until the step runs; a literal
        // does.
        return [text] { EXPECT_THAT(UI_show(), testing::Contains(testing::HasSubstr(text))); };
    }
    static std::string objects() {
        // Drops earlier answers, so that those returned belong to this command.
        UI_take_answers();
        UI_do("objects");
        return UI_take_answers();
    }
    const Session session;
};
