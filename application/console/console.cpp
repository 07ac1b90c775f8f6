#include "application/console/console.h"

#include <iostream>
#include <utility>

#include "application/console/printable.h"
#include "application/start.h"
#include "corebase/quote.h"
#include "corebase/scope.h"
#include "userwords/names.h"
#include "userwords/secret.h"
#include "widgetry/dialogs/status.h"
#include "widgetry/session/evt.h"
#include "widgetry/windows/frame.h"

static bool wants_to_quit = false;
static const UI_verb quit_verb{
    {.name = "quit",
     .help = "Ends the session; so does Ctrl-D.",
     .more =
         "Dialogs that wait for an answer are cancelled. You are asked about what isn't saved.\nWhere you can't be, "
         "since the terminal was closed or the session killed, that goes into files beside the parts, such as "
         "bracket_unsaved.prt. A script or pipe that ends keeps only what it has saved.",
     .run = [](auto&, auto&) { wants_to_quit = true; },
     .also = {"exit"}}};

static std::shared_ptr<DLG_cb_data_s> ask_waiting_dialog() {
    const UI_dialogs dialogs = MT_dialogs_in_reach();
    return !dialogs.empty() && dialogs.front()->modal ? dialogs.front() : nullptr;
}

Console::Console(std::unique_ptr<Input> input, bool is_script) : m_input(std::move(input)), m_is_script(is_script) {
    UI_user = this;
    UI_ask_secret = [this](const std::string& field) { return m_input->read_unseen(field); };
    wants_to_quit = false;
}
Console::~Console() {
    std::cout << printable(UI_take_answers()) << std::flush;
    UI_user = nullptr;
    UI_ask_secret = nullptr;
}

void Console::tell() {
    std::string news = UI_take_answers();
    try {
        news += m_screen.take_changes();
    } catch (...) { news += EVT_explain_exception() + "\n"; }  // of a row's owner; the user's next step counts
    const bool has_news = std::exchange(m_news_count, MT_ask_news_count()) != m_news_count;
    const bool has_changed = std::exchange(m_status, MT_ask_status_area()) != m_status;
    if ((has_news || has_changed) && !m_status.empty()) news += m_status + "\n";
    if (std::exchange(m_prompt, MT_ask_prompt_area()) != m_prompt && !m_prompt.empty()) news += m_prompt + "\n";
    std::cout << printable(news) << std::flush;
}

// What the next command says is news, also when the last one said the same. A dialog only keeps its message standing.
void Console::forget_status() {
    mtClearStatusArea();
    m_status.clear();
}

void Console::fail(const std::string& why) {
    UI_print(why);
    if (m_is_script) m_failed = m_ended = true;
}

// A line that begins with "!" is meant to be refused.
void Console::obey(const std::string& words) {
    const std::size_t start = words.find_first_not_of(" \t");
    if (start == words.npos || words[start] == '#') return;
    const bool is_wrong = m_is_script && words[start] == '!';
    try {
        UI_do(words.substr(start + is_wrong));
        if (is_wrong) fail("That was not refused.");
    } catch (const UI_refused& refused) { is_wrong ? UI_print(refused.what()) : fail(refused.what()); }
}

void Console::carry_out(const Line& line) {
    ++m_running;
    const QDS::AtEnd ended([this] { --m_running; });
    switch (line.kind) {
        case Line::text:
            return obey(line.words);
        case Line::cancel:
            if (!UI_cancel_dialog()) UI_print("\"quit\" or Ctrl-D ends the session.");
            return;
        case Line::quit:
            return obey("quit");
        case Line::none:
            return EVT_finish_event();
        case Line::end:
            m_ended = true;
    }
}

bool Console::step() {
    if (m_ended) return false;
    const auto dialog = ask_waiting_dialog();
    if (wants_to_quit) {
        if (m_running || dialog) return false;  // first every command ends, so that nobody keeps half of a change
        wants_to_quit = false;
        const QDS::Meanwhile aside(EVT_speaks_for_itself(), true);
        m_ended = Session::may_quit() || m_ended;
        wants_to_quit = false;  // said again in a question, it was the answer "cancel"
        return !m_ended;
    }
    tell();
    if (!dialog) forget_status();
    try {
        carry_out(m_input->read(dialog ? dialog->title : ""));
    } catch (...) {
        if (!EVT_speaks_for_itself()) throw;
        fail(EVT_explain_exception());  // else it would end what is being said, and the program with it
    }
    if (m_is_script && !m_failed && (m_ended || wants_to_quit) && dialog && !dialog->response)
        fail("The script ends while " + STR_quote(dialog->title) + " waits for an answer.");
    return !m_ended;
}
