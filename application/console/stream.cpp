#include <unistd.h>

#include <iostream>

#include "application/console/input.h"
#include "application/console/printable.h"
#include "application/console/signals.h"
#include "corebase/abort.h"

namespace {

class Stream final : public Input {
public:
    explicit Stream(int descriptor) : m_descriptor(descriptor) {}
    ~Stream() override { close(m_descriptor); }

    Line read(const std::string&) override {
        if (isatty(m_descriptor)) ABORT_clear_abort();  // it came while a command ran
        std::optional<std::string> line = take_line();
        if (!line) return {why_none()};
        line->erase(line->find_last_not_of(" \t") + 1);
        std::cout << (line->empty() ? "" : "> " + printable(*line)) << std::endl;
        return {Line::text, *line};
    }
    std::optional<std::string> read_unseen(const std::string& field) override {
        return isatty(m_descriptor) ? read_unseen_at_terminal(field) : take_line();
    }

private:
    // Ctrl-D and Ctrl-C mean the same as in the editor, which needs the terminal for its output, too.
    Line::Kind why_none() const {
        if (ask_ending_signal() || m_waited == Waited::ended || !isatty(m_descriptor)) return Line::end;
        return m_waited == Waited::interrupted ? Line::cancel : Line::quit;
    }
    std::optional<std::string> take_line() {
        while (m_unread.find('\n') == m_unread.npos && read_more()) {}
        if (m_unread.empty() || ask_ending_signal()) return {};
        std::string line = m_unread.substr(0, m_unread.find('\n'));
        m_unread.erase(0, line.size() + 1);
        if (line.ends_with('\r')) line.pop_back();
        return line;
    }
    bool read_more() {
        char piece[4096];
        m_waited = wait_for(m_descriptor);
        const auto size = m_waited == Waited::readable ? ::read(m_descriptor, piece, sizeof piece) : 0;
        if (size > 0) m_unread.append(piece, size);
        if (size < 0) m_waited = Waited::ended;  // the terminal can't be read any more
        if (m_waited == Waited::interrupted) m_unread.clear();
        return size > 0;
    }
    const int m_descriptor;
    std::string m_unread;
    Waited m_waited = Waited::readable;  // how the latest wait for input ended
};

}  // namespace

std::unique_ptr<Input> open_stream(int descriptor) { return std::make_unique<Stream>(descriptor); }
