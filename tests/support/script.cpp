#include "tests/support/script.h"

#include <algorithm>
#include <iostream>
#include <utility>

[[noreturn]] static void fail(const std::string& what) {
    std::cerr << what << "\nThe user sees:\n";
    for (const std::string& text : UI_show()) std::cerr << text;
    std::_Exit(1);
}

UI_script::UI_script(std::initializer_list<Act> acts) : m_before(std::exchange(UI_user, this)) {
    for (const Act& act : acts)
        for (const Step& step : act.steps) m_steps.emplace_back(act.dialog, step);
}
UI_script::~UI_script() {
    UI_user = m_before;
    if (!m_steps.empty() && !std::uncaught_exceptions())
        fail("The story never came to \"" + m_steps[0].second.words + "\" in " + m_steps[0].first + ".");
}
bool UI_script::step() {
    if (m_steps.empty()) fail("The story is over, and the user is asked for more.");
    const auto [title, step] = m_steps.front();
    m_steps.pop_front();
    const auto expected = [&](const auto& dialog) { return dialog->title == title; };
    if (std::ranges::none_of(MT_dialogs_in_reach(), expected)) fail("The story goes on in " + title + ".");
    if (step.check) {
        step.check();
        return true;
    }
    try {
        UI_do(step.words, title);
    } catch (const UI_refused& refused) { fail(step.words + ": " + refused.what()); }
    return true;
}
