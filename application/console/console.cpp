#include "application/console/console.h"

#include <algorithm>
#include <iostream>
#include <utility>

bool Console::step() {
    const std::vector<std::string> before = std::exchange(m_shown, UI_show());
    for (const std::string& text : m_shown)
        if (!std::ranges::count(before, text)) std::cout << text;
    std::cout << "> " << std::flush;
    std::string line;
    if (m_failed || !std::getline(m_in, line) || line == "quit") {
        m_in.setstate(std::ios::eofbit);
        std::cout << (m_recorded ? "quit\n" : "\n");
        return false;
    }
    if (m_recorded) std::cout << line << "\n";
    if (line.empty() || line.starts_with('#')) return true;
    try {
        UI_do(line);
    } catch (const UI_refused& refused) {
        UI_print(refused.what());
        m_failed = m_recorded;
    }
    std::cout << UI_take_answers();
    if (m_status != MT_ask_status_area()) std::cout << (m_status = MT_ask_status_area()) << "\n";
    return true;
}
