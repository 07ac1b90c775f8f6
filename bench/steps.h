// For benchmarks of dialogs: while this lives, the user says the same lines over and over.
#pragma once
#include <string>
#include <utility>
#include <vector>

#include "userwords/user.h"

class Steps final : public UI_source {
public:
    explicit Steps(std::vector<std::string> lines) : m_lines(std::move(lines)) {}
    Steps(const Steps&) = delete;
    ~Steps() override { UI_user = m_before; }
    bool step() override {
        UI_do(m_lines[m_next++ % m_lines.size()]);
        return true;
    }

private:
    const std::vector<std::string> m_lines;
    std::size_t m_next = 0;
    UI_source* const m_before = std::exchange(UI_user, this);
};
