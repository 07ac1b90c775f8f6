// Who sits at the screen: a person; or a script, whose first mistake ends the session with a failure.
#pragma once
#include "application/console/input.h"
#include "userwords/screen.h"

class Console final : public UI_source {
public:
    Console(std::unique_ptr<Input> input, bool is_script);  // it is the user for as long as it lives
    ~Console() override;
    bool step() override;
    bool failed() const { return m_failed; }

private:
    void tell();
    void forget_status();
    void carry_out(const Line& line);
    void obey(const std::string& words);
    void fail(const std::string& why);

    const std::unique_ptr<Input> m_input;
    const bool m_is_script;
    bool m_ended = false, m_failed = false;
    int m_running = 0;  // steps that have begun and not ended
    UI_screen m_screen;
    std::string m_status, m_prompt;
    int m_news_count = 0;
};
