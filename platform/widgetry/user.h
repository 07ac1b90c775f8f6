// The user: all that a person can do, in a person's words. The console reads them, a test tells them as a story.
#pragma once
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

#include "widgetry/mt_input.h"
#include "widgetry/sel.h"

using UI_dialogs = std::vector<std::shared_ptr<DLG_cb_data_s>>;  // within the user's reach, the front one first
// Nothing has changed. It says why and what to do instead, in the words that the user sees.
struct UI_refused : std::runtime_error {
    using runtime_error::runtime_error;
};

// What stands behind the verb. Names with blanks may stand in quotes.
class UI_words {
public:
    explicit UI_words(const std::string& line);
    bool empty() const { return m_words.empty(); }
    const std::vector<std::string>& words() const { return m_words; }
    bool is_quoted(std::size_t word) const { return m_line[m_places[word]] == '"'; }
    std::string all() const { return after(0); }
    // The text behind the first words as it was written, or without its quotes when it is one quoted word.
    std::string after(std::size_t count) const;
    UI_words rest(std::size_t count) const;  // the words behind the first ones
    // How many words the name takes at the start, in any letter case: 0 when the words don't begin with it.
    std::size_t match(const std::string& name) const;

private:
    std::string m_line;
    std::vector<std::string> m_words;
    std::vector<std::size_t> m_places;
};

struct UI_verb_s {
    std::string name;
    std::string usage{};  // "ITEM VALUE"; with "..." Tab completes again and again; without any, words are refused
    std::string help;     // one line
    std::string more{};   // what `help VERB` adds
    std::function<void(const UI_dialogs&, const UI_words&)> run;
    std::function<std::vector<std::string>(const UI_dialogs&)> offers{};  // what Tab may put behind the verb
};
// At file level, it teaches every user the verb: const UI_verb undo_verb{{.name = "undo", .help = …, .run = undo}};
struct UI_verb {
    explicit UI_verb(UI_verb_s verb);
};
const std::map<std::string, UI_verb_s>& UI_ask_verbs();

void UI_do(const std::string& line, const std::string& title = "");  // in the dialog with that title, or in any
void UI_need_no_dialog(const UI_dialogs& dialogs);                   // refuses while a modal one waits
std::vector<std::string> UI_show();                                  // each dialog in reach, the front one last
std::string UI_write_number(double number);                          // to the decimal places that dialogs show
std::string UI_write_point(const QDS::Math::Point3& point);
void UI_print(const std::string& text);  // an answer to the user
std::string UI_take_answers();           // all that was printed since the last call
