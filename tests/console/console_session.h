// The console with lines that a test gives it.
#pragma once
#include <gmock/gmock.h>

#include <deque>

#include "application/console/console.h"
#include "application/console/input.h"
#include "userwords/user.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/session/evt.h"

class Lines final : public Input {
public:
    explicit Lines(std::deque<Line> lines) : m_lines(std::move(lines)) {}
    Line read(const std::string&) override {
        if (m_lines.empty()) return {Line::end};
        const Line line = m_lines.front();
        m_lines.pop_front();
        return line;
    }
    std::optional<std::string> read_unseen(const std::string&) override {
        const Line line = read("");
        return line.kind == Line::text ? std::optional(line.words) : std::nullopt;
    }

private:
    std::deque<Line> m_lines;
};

inline Line say(const std::string& words) { return {Line::text, words}; }

class ConsoleSession : public testing::Test {
protected:
    std::string play(std::deque<Line> lines, bool is_script = false) {
        testing::internal::CaptureStdout();
        {
            Console console(std::make_unique<Lines>(std::move(lines)), is_script);
            UI_APP_event_loop();
            failed = console.failed();
        }
        return testing::internal::GetCapturedStdout();
    }

    static void ask(const UI_dialogs&, const UI_words&) {
        const MT_items items{{MT_CANCEL_CB, [](auto*, auto*) { UI_print("tidied"); }}};
        UI_print(mtDialogExtended("", "Question", items) == MT_OK ? "yes" : "no");
    }
    const UI_verb verb{{.name = "wonder", .help = "", .run = ask}};
    bool failed = false;
};
