// The scripted user.
#pragma once
#include <concepts>
#include <deque>

#include "userwords/user.h"

// A test: acts in dialogs, each a list of commands and checks.
//   UI_script user{{"Hole", {"press Thread..."}}, {"Thread", {"set Pitch 1.25", [&] { EXPECT_EQ(pitch, 1.25); }, "press
//   OK"}}};
// A step that does not fit, is missing or is left over ends the process with a message: nothing hangs, nobody can catch
// it.
class UI_script final : public UI_source {
public:
    struct Step {
        std::string words;
        std::function<void()> check;
        Step(const char* words) : words(words) {}
        template <std::invocable F> Step(F check) : check(check) {}
    };
    struct Act {
        std::string dialog;
        std::vector<Step> steps;
    };
    UI_script(std::initializer_list<Act> acts);
    ~UI_script() override;
    bool step() override;

private:
    std::deque<std::pair<std::string, Step>> m_steps;
    UI_source* const m_before;
};
