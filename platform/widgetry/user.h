// The user: all that a person can do, in a person's words. The console reads them, a test tells them as a story.
#pragma once
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

#include "widgetry/mt_input.h"
#include "widgetry/sel.h"

using UI_dialogs = std::vector<std::shared_ptr<DLG_cb_data_s>>;  // within the user's reach, the front one first
struct UI_refused : std::runtime_error {                         // and nothing has changed
    using runtime_error::runtime_error;
};

// What stands behind the verb. Names with blanks may stand in quotes.
class UI_words {
public:
    explicit UI_words(const std::string& line);
    bool empty() const { return m_words.empty(); }
    const std::vector<std::string>& words() const { return m_words; }
    std::string all() const { return after(0); }
    // The text behind the first words as it was written, or without its quotes when it is one quoted word.
    std::string after(std::size_t count) const;
    // How many words the name takes at the start: 0 when the words don't begin with it.
    std::size_t match(const std::string& name) const;

private:
    std::string m_line;
    std::vector<std::string> m_words;
    std::vector<std::size_t> m_places;
};

struct UI_command {
    std::string usage;
    std::function<void(const UI_dialogs&, const UI_words&)> run;
};
std::map<std::string, UI_command>& UI_commands();  // the application adds its own

void UI_do(const std::string& line, const std::string& title = "");  // in the dialog with that title, or in any
std::vector<std::string> UI_show();                                  // each dialog in reach, the front one last
std::string UI_write_point(const QDS::Math::Point3& point);          // to the decimal places that dialogs show
void UI_print(const std::string& text);                              // an answer to the user
std::string UI_take_answers();                                       // all that was printed since the last call

// ---- Who sits at the screen ----
// A person; or a file, whose commands are echoed and whose first mistake ends the session with a failure.
class UI_console final : public UI_source {
public:
    UI_console(std::istream& in, bool recorded) : m_in(in), m_recorded(recorded) {}
    bool step() override;
    bool failed() const { return m_failed; }

private:
    std::istream& m_in;
    bool m_recorded, m_failed = false;
    std::vector<std::string> m_shown;
    std::string m_status;
};
