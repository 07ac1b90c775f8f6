// Line editing, on libedit.
#include <histedit.h>
#include <sys/stat.h>
#include <termios.h>
#include <unistd.h>

#include <clocale>
#include <cwchar>
#include <iostream>

#include "application/console/completion.h"
#include "application/console/input.h"
#include "application/console/printable.h"
#include "application/console/signals.h"
#include "corebase/abort.h"
#include "corebase/scope.h"
#include "corebase/sys.h"
#include "corebase/text.h"

namespace {

class Terminal final : public Input {
public:
    Terminal();
    ~Terminal() override;
    Line read(const std::string& dialog) override;
    std::optional<std::string> read_unseen(const std::string& field) override;

private:
    static Terminal& of(EditLine* editor);
    static char* ask_prompt(EditLine* editor) { return of(editor).m_prompt.data(); }
    static int read_character(EditLine* editor, wchar_t* character);
    static unsigned char complete_line(EditLine* editor, int key);

    EditLine* m_editor;
    History* m_history = history_init();
    const std::string m_folder = QDS::System::GetOrvaneUserProfileFolder(true);
    const std::string m_history_file = m_folder.empty() ? "" : m_folder + "/history";
    std::string m_prompt;
    Waited m_waited = Waited::readable;  // how the latest wait for a key ended
};

Terminal::Terminal() {
    std::setlocale(LC_CTYPE, "C.UTF-8");  // as all our texts are
    constexpr int remembered_lines = 1000;
    HistEvent event;
    history(m_history, &event, H_SETSIZE, remembered_lines);
    history(m_history, &event, H_SETUNIQUE, 1);
    if (!m_history_file.empty()) history(m_history, &event, H_LOAD, m_history_file.c_str());
    m_editor = el_init("orvane", stdin, stdout, stderr);
    el_set(m_editor, EL_CLIENTDATA, this);
    el_set(m_editor, EL_EDITOR, "emacs");
    el_set(m_editor, EL_PROMPT, ask_prompt);
    el_set(m_editor, EL_HIST, history, m_history);
    el_set(m_editor, EL_GETCFN, read_character);
    el_set(m_editor, EL_ADDFN, "complete", "Complete the name", complete_line);
    const char* const bindings[][2] = {{"^I", "complete"},
                                       {"^R", "em-inc-search-prev"},
                                       {"^W", "ed-delete-prev-word"},
                                       {"\\e[3~", "ed-delete-next-char"},
                                       {"\\e[1~", "ed-move-to-beg"},
                                       {"\\e[4~", "ed-move-to-end"}};
    for (const auto& [key, action] : bindings) el_set(m_editor, EL_BIND, key, action, nullptr);
}

Terminal::~Terminal() {
    HistEvent event;
    const mode_t usual = umask(S_IRWXG | S_IRWXO);  // nobody else's business
    if (!m_history_file.empty()) history(m_history, &event, H_SAVE, m_history_file.c_str());
    umask(usual);
    el_end(m_editor);
    history_end(m_history);
}

Terminal& Terminal::of(EditLine* editor) {
    void* terminal = nullptr;
    el_get(editor, EL_CLIENTDATA, &terminal);
    return *static_cast<Terminal*>(terminal);
}

// Our own reader, since libedit's would sleep through a signal that comes just before it reads.
int Terminal::read_character(EditLine* editor, wchar_t* character) {
    constexpr std::size_t incomplete = -2, invalid = -1;
    Waited& waited = of(editor).m_waited;
    for (std::mbstate_t state{}; waited == Waited::readable && (waited = wait_for(STDIN_FILENO)) == Waited::readable;) {
        char byte;
        if (::read(STDIN_FILENO, &byte, 1) != 1) {
            waited = Waited::ended;
            break;
        }
        const std::size_t length = std::mbrtowc(character, &byte, 1, &state);
        if (length == invalid) state = {};
        if (length != invalid && length != incomplete) return 1;
    }
    return -1;
}

unsigned char Terminal::complete_line(EditLine* editor, int) {
    const LineInfo* info = el_line(editor);
    const std::string typed(info->buffer, info->cursor);
    const Completion completion = complete(typed);
    if (completion.line != typed) {
        el_deletestr(editor, static_cast<int>(QDS::UString(typed).size()));
        el_insertstr(editor, completion.line.c_str());
        return CC_REFRESH;
    }
    if (completion.candidates.empty()) return CC_ERROR;
    int width = 0;
    el_get(editor, EL_GETTC, "co", &width, nullptr);
    std::cout << "\n" << printable(write_in_columns(completion.candidates, width)) << std::flush;
    return CC_REDISPLAY;
}

Line Terminal::read(const std::string& dialog) {
    m_prompt = printable(dialog) + "> ";
    m_waited = Waited::readable;
    ABORT_clear_abort();  // it came while a command ran, and wasn't meant for the dialog that is there now
    el_resize(m_editor);
    el_set(m_editor, EL_PREP_TERM, 1);  // before the prompt, so that the first key is already the editor's
    int count = 0;
    const char* line = el_gets(m_editor, &count);
    if (m_waited == Waited::interrupted) {
        const LineInfo* info = el_line(m_editor);
        std::cout << "^C" << std::endl;
        return {info->buffer == info->lastchar ? Line::cancel : Line::text};
    }
    if (!line) {
        std::cout << std::endl;
        return {m_waited == Waited::ended ? Line::end : Line::quit};
    }
    const std::string words(line, std::string_view(line).find_last_not_of(" \t\r\n") + 1);
    HistEvent event;
    if (!words.empty()) history(m_history, &event, H_ENTER, words.c_str());
    return {Line::text, words};
}

// Past the editor, which would echo it and keep it in its history.
std::optional<std::string> Terminal::read_unseen(const std::string& field) {
    termios usual{};
    tcgetattr(STDIN_FILENO, &usual);
    const QDS::AtEnd restored([&] {
        tcsetattr(STDIN_FILENO, TCSAFLUSH, &usual);
        std::cout << std::endl;
    });
    termios unseen = usual;
    unseen.c_lflag = (unseen.c_lflag & ~ECHO) | ICANON | ISIG;
    tcsetattr(STDIN_FILENO, TCSAFLUSH, &unseen);
    std::cout << printable(field) << ": " << std::flush;
    std::string typed;
    for (char byte; wait_for(STDIN_FILENO) == Waited::readable && ::read(STDIN_FILENO, &byte, 1) == 1; typed += byte)
        if (byte == '\n') return typed;
    return {};
}

}  // namespace

std::unique_ptr<Input> open_terminal() { return std::make_unique<Terminal>(); }
