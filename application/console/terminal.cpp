// Line editing, on libedit.
#include <fcntl.h>
#include <histedit.h>
#include <sys/file.h>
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
#include "widgetry/session/evt_timeout.h"

namespace {

class Terminal final : public Input {
public:
    Terminal();
    ~Terminal() override;
    Line read(const std::string& dialog) override;
    std::optional<std::string> read_unseen(const std::string& field) override { return read_unseen_at_terminal(field); }

private:
    static Terminal& of(EditLine* editor);
    static char* ask_prompt(EditLine* editor) { return of(editor).m_prompt.data(); }
    static History* open_history(const std::string& file);
    void keep_history() const;
    void come_back();
    Waited wait();
    static int read_character(EditLine* editor, wchar_t* character);
    static unsigned char complete_line(EditLine* editor, int key);

    EditLine* m_editor;
    const std::string m_folder = QDS::System::GetOrvaneUserProfileFolder(true);
    const std::string m_history_file = m_folder.empty() ? "" : m_folder + "/history";
    History* m_history = open_history(m_history_file);
    std::vector<std::string> m_said;  // in this session
    std::string m_prompt;
    bool m_in_dialog = false;
    Waited m_waited = Waited::readable;  // how the latest wait for a key ended
};

Terminal::Terminal() {
    std::setlocale(LC_CTYPE, "C.UTF-8");  // as all our texts are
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
    keep_history();
    el_end(m_editor);
    history_end(m_history);
}

History* Terminal::open_history(const std::string& file) {
    constexpr int remembered_lines = 1000;
    History* opened = history_init();
    HistEvent event;
    history(opened, &event, H_SETSIZE, remembered_lines);
    history(opened, &event, H_SETUNIQUE, 1);
    if (!file.empty()) history(opened, &event, H_LOAD, file.c_str());
    return opened;
}

// Behind what other sessions have put there meanwhile. Several end at once where their window is closed.
void Terminal::keep_history() const {
    const int file = open(m_history_file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, S_IRUSR | S_IWUSR);  // nobody else's
    if (file < 0) return;
    flock(file, LOCK_EX);
    History* kept = open_history(m_history_file);
    HistEvent event;
    for (const std::string& line : m_said) history(kept, &event, H_ENTER, line.c_str());
    history(kept, &event, H_SAVE, m_history_file.c_str());
    history_end(kept);
    close(file);
}

// After Ctrl-Z, the shell has set the terminal for itself.
void Terminal::come_back() {
    el_set(m_editor, EL_PREP_TERM, 0);
    el_set(m_editor, EL_PREP_TERM, 1);
    el_set(m_editor, EL_REFRESH);
}

Terminal& Terminal::of(EditLine* editor) {
    void* terminal = nullptr;
    el_get(editor, EL_CLIENTDATA, &terminal);
    return *static_cast<Terminal*>(terminal);
}

// What is due, such as a reminder, comes up where it interrupts nothing.
Waited Terminal::wait() {
    constexpr int rest_in_ms = 1000;
    while (true) {
        const Waited waited = wait_for(
            STDIN_FILENO, [this] { come_back(); }, rest_in_ms);
        const LineInfo* info = el_line(m_editor);
        const bool is_at_rest = !m_in_dialog && info->buffer == info->lastchar;
        if (waited != Waited::over || (is_at_rest && EVT_is_timeout_due())) return waited;
    }
}

// Our own reader, since libedit's would sleep through a signal that comes just before it reads.
int Terminal::read_character(EditLine* editor, wchar_t* character) {
    constexpr std::size_t incomplete = -2, invalid = -1;
    Waited& waited = of(editor).m_waited;
    for (std::mbstate_t state{}; waited == Waited::readable && (waited = of(editor).wait()) == Waited::readable;) {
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
    m_in_dialog = !dialog.empty();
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
    if (m_waited == Waited::over) {
        std::cout << "\r";  // the next prompt takes this one's place
        return {Line::none};
    }
    if (!line) {
        std::cout << std::endl;
        return {m_waited == Waited::ended ? Line::end : Line::quit};
    }
    const std::string words(line, std::string_view(line).find_last_not_of(" \t\r\n") + 1);
    HistEvent event;
    if (!words.empty()) history(m_history, &event, H_ENTER, words.c_str());
    if (!words.empty()) m_said.push_back(words);
    return {Line::text, words};
}

}  // namespace

std::optional<std::string> read_unseen_at_terminal(const std::string& field) {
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

std::unique_ptr<Input> open_terminal() { return std::make_unique<Terminal>(); }
