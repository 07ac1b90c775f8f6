#include "widgetry/user.h"

#include <algorithm>
#include <utility>

#include "widgetry/evt.h"
#include "widgetry/macro.h"
#include "widgetry/user_names.h"
#include "widgetry/user_steps.h"

// ---- Words ----
static constexpr char blanks[] = " \t\r\n";

UI_words::UI_words(const std::string& line) : m_line(line) {
    for (std::size_t at = 0; (at = line.find_first_not_of(blanks, at)) != line.npos;) {
        const bool quoted = line[at] == '"' && line.find('"', at + 1) != line.npos;
        const std::size_t end = quoted ? line.find('"', at + 1) : std::min(line.find_first_of(blanks, at), line.size());
        m_places.push_back(at);
        m_words.push_back(line.substr(at + quoted, end - at - quoted));
        at = end + quoted;
    }
}

std::string UI_words::after(std::size_t count) const {
    if (count >= m_words.size()) return "";
    if (count + 1 == m_words.size()) return m_words.back();
    return m_line.substr(m_places[count], m_line.find_last_not_of(blanks) + 1 - m_places[count]);
}

UI_words UI_words::rest(std::size_t count) const {
    return UI_words(count < m_words.size() ? m_line.substr(m_places[count]) : "");
}

std::size_t UI_words::match(const std::string& name) const {
    const std::string wanted = UI_fold(name);
    std::string joined;
    for (std::size_t i = 0; i < m_words.size() && joined.size() < wanted.size(); ++i) {
        joined += (i ? " " : "") + UI_fold(m_words[i]);
        if (joined == wanted) return i + 1;
    }
    return 0;
}

// ---- Answers ----
static std::string answers;
void UI_print(const std::string& text) { answers += text + (text.empty() || text.ends_with('\n') ? "" : "\n"); }
std::string UI_take_answers() { return std::exchange(answers, ""); }

// ---- Verbs ----
static std::map<std::string, UI_verb_s>& verbs() {
    static auto& verbs = *new std::map<std::string, UI_verb_s>;
    return verbs;
}
const std::map<std::string, UI_verb_s>& UI_ask_verbs() { return verbs(); }

UI_verb::UI_verb(UI_verb_s verb) {
    if (verbs().contains(verb.name)) throw std::logic_error("Two files define the verb " + verb.name);
    verbs()[verb.name] = verb;
}

static const UI_verb_s& find_verb(const UI_words& words) {
    const std::string word = words.empty() ? "" : words.words().front();
    if (const auto exact = verbs().find(word); exact != verbs().end()) return exact->second;  // spares the index
    UI_names<const UI_verb_s*> names("command", "\"help\" lists them all.");
    for (const auto& [name, verb] : verbs()) names.add(name, &verb);
    return *names.find(UI_words(word));
}

void UI_need_no_dialog(const UI_dialogs& dialogs) {
    if (!dialogs.empty() && dialogs[0]->modal)
        throw UI_refused(UI_quote(dialogs[0]->title) + " waits for an answer: press one of its buttons first.");
}

QDS::Listeners<std::function<void(const std::string&, const UI_words&)>>& UI_before_step() {
    static auto& listeners = *new std::remove_reference_t<decltype(UI_before_step())>;
    return listeners;
}

void UI_do(const std::string& line, const std::string& title) {
    UI_dialogs dialogs = MT_dialogs_in_reach();
    if (!title.empty()) std::erase_if(dialogs, [&](const auto& dialog) { return dialog->title != title; });
    const UI_words words(line);
    const UI_verb_s& verb = find_verb(words);
    if (verb.usage.empty() && words.words().size() > 1)
        throw UI_refused(UI_quote(verb.name) + " takes no further words.");
    try {
        const MACRO_step recorded(line);
        UI_before_step().tell(verb.name, words.rest(1));
        verb.run(dialogs, words.rest(1));
    } catch (...) {  // what was tried may have been undone, and others still have to hear of it
        EVT_finish_event();
        throw;
    }
    EVT_finish_event();
}
