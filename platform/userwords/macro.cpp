#include "userwords/macro.h"

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <iomanip>
#include <map>
#include <optional>
#include <sstream>

#include "corebase/abort.h"
#include "corebase/cfi.h"
#include "corebase/cfi_directory.h"
#include "corebase/error.h"
#include "corebase/free_number.h"
#include "corebase/quote.h"
#include "corebase/scope.h"
#include "corebase/sm.h"
#include "corebase/sys.h"
#include "modelstore/context.h"
#include "modelstore/part_events.h"
#include "modelstore/part_file.h"
#include "userwords/gestures.h"
#include "userwords/macro_names.h"
#include "userwords/user.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_change.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/dialogs/replace_file.h"
#include "widgetry/palettes/palette_macro.h"
#include "widgetry/palettes/thumbnail.h"
#include "widgetry/session/evt.h"
#include "widgetry/trees/qdtl_macro.h"

static constexpr std::string_view gesture_mark = "@ ", palette_mark = "@palette ", open_mark = "@open ",
                                  close_mark = "@close ", replace_mark = "@replace ", made_mark = "@made ",
                                  units_mark = "@units ", version_line = "@version 2";

// What lengths are typed in; empty without a part.
static std::string ask_units() {
    const tag_t part = CONTEXT_ask_work_part();
    return !part ? "" : PART_ask_units(part) == PART_english ? "inches" : "millimeters";
}

static std::ptrdiff_t count_panels() {
    return std::ranges::count_if(MT_dialogs_in_reach(), [](const auto& dialog) { return !dialog->modal; });
}

// ---- Recording ----
struct MACRO_recording {
    std::string file, former;  // and what it held before
    std::vector<std::string> lines{};
    MACRO_made made{};
    std::map<std::size_t, std::vector<std::string>> names{};  // of what was made by the lines before each place
    std::map<std::size_t, std::string> units{};               // of the numbers in the line at each place
};
static std::shared_ptr<MACRO_recording> recording;

// What no later line names needs no word.
static std::string write_names(const MACRO_recording& of, std::size_t place) {
    const auto found = of.names.find(place);
    if (found == of.names.end()) return "";
    const auto is_needed = [&](const std::string& name) {
        return std::any_of(of.lines.begin() + static_cast<std::ptrdiff_t>(place), of.lines.end(),
                           [&](const std::string& line) { return MACRO_names::mentions(line, name); });
    };
    if (std::ranges::none_of(found->second, is_needed)) return "";
    std::ostringstream line;
    line << "@made";
    for (const std::string& name : found->second) line << ' ' << std::quoted(name);
    return line.str() + "\n";
}
static std::string write_macro(const MACRO_recording& of) {
    std::string text = std::string(version_line) + "\n", present_units;
    for (std::size_t place = 0; place < of.lines.size(); ++place) {
        text += write_names(of, place);
        if (const auto units = of.units.find(place); units != of.units.end() && units->second != present_units)
            text.append(units_mark).append(present_units = units->second).append("\n");
        text += of.lines[place] + "\n";
    }
    return text;
}

static bool has_number(const std::string& line) {
    const auto is_number = [](const std::string& word) {
        const std::size_t first = word.find_first_not_of("+-.");
        return first != word.npos && std::isdigit(static_cast<unsigned char>(word[first]));
    };
    return std::ranges::any_of(UI_words(line).words(), is_number);
}

static std::string verb_of(const std::string& line) {
    const UI_words words(line);
    const UI_verb_s* verb = words.empty() ? nullptr : UI_match_verb(words.words().front());  // by a beginning, too
    return verb ? verb->name : "";
}
static bool is_about_recording(const std::string& line) {
    const std::string verb = verb_of(line);
    return verb == "macro" || verb == "quit";
}

static MACRO_step* present_step = nullptr;

MACRO_step::MACRO_step(const std::string& line)
    : m_exceptions(std::uncaught_exceptions()), m_outer(std::exchange(present_step, this)) {
    if (!recording || is_about_recording(line) || EVT_speaks_for_itself()) return;
    m_recording = recording;
    m_place = recording->lines.size();
    m_panels = count_panels();
    recording->lines.push_back((MT_is_asking_to_replace() ? std::string(replace_mark) : "") + line);
    recording->units.erase(m_place);  // of a step that has failed there
    if (const std::string units = ask_units(); !units.empty() && has_number(line)) recording->units[m_place] = units;
}

MACRO_step::~MACRO_step() {
    present_step = m_outer;
    if (!m_recording) return;
    std::vector<std::string> made;
    if (!m_outer) made = m_recording->made.take();  // a dialog may still take back what it has made
    if (std::uncaught_exceptions() > m_exceptions) {
        m_recording->lines.resize(m_place);
        return;
    }
    if (!made.empty()) m_recording->names[m_recording->lines.size()] = std::move(made);
    const std::string line = m_recording->lines[m_place];
    const std::ptrdiff_t opened = count_panels() - m_panels;
    const bool asked_nothing = m_place + 1 == m_recording->lines.size();  // else it is no command for a panel
    if (opened && asked_nothing && verb_of(line) == "menu")
        rewrite(std::string(opened > 0 ? open_mark : close_mark) + line);
}

void MACRO_step::rewrite(const std::string& line) {
    if (m_recording) m_recording->lines[m_place] = line;
}

void MACRO_record_as(const std::string& line) {
    if (present_step) present_step->rewrite(line);
}

void MACRO_step::precede(const std::string& line) {
    if (m_recording) m_recording->lines[m_place].insert(0, line + "\n");
}

static std::string taken(char* text) {
    const std::string copy = text ? text : "";
    SM_free(text);
    return copy;
}

void MACRO_record_gesture(const UI_gesture& gesture) {
    QDS::QDTL_macro_handler* handler = gesture.tree->GetMacroHandler();
    if (!recording || !present_step || !handler) return;
    const std::string column = taken(handler->AskStringOfColumn(gesture.column));
    if (column.empty() && gesture.column != 0) return;  // what has no name stays in the user's words
    std::ostringstream line;
    line << gesture_mark << std::quoted(handler->AskTreeName()) << ' ' << gesture.verb;
    for (const std::string& word : {column, taken(handler->AskStringOfLogical(gesture.adds)), gesture.text})
        line << ' ' << std::quoted(word);
    for (TL_item_s* row : gesture.rows) {
        const std::string path = taken(handler->AskPathOfItem(gesture.tree, row));
        if (path.empty()) return;
        line << ' ' << std::quoted(path);
    }
    present_step->rewrite(line.str());
}

// What the user's own folder holds, such as the history, others have with other entries.
static bool is_users_own(const std::string& url) {
    const std::string folder = QDS::System::GetOrvaneUserProfileFolder(false);
    return !folder.empty() && url.starts_with(CFI_append_delimiter(folder));
}

// Whatever is in sight when it is played, and in whatever order.
[[maybe_unused]] static const bool records_palettes = [] {
    MACRO_set_palette_recorder([](const MACRO_palette_event_s& event) {
        if (!recording || !present_step) return;
        if (const TNL_tab_s* tab = MT_ask_active_thumbnail_tab(); tab && is_users_own(event.url))
            return present_step->precede("palette " + tab->title);  // his words hold for them, too
        std::ostringstream line;
        line << palette_mark << std::quoted(event.url) << (event.target.empty() ? "" : " ") << event.target;
        present_step->rewrite(line.str());
    });
    return true;
}();

static std::string read_present(const std::string& file) {
    std::string text;
    return CFI_read_file(file, &text) == 0 ? text : "";
}

// Another session may have put its own there meanwhile.
static std::string choose_file(const MACRO_recording& of) {
    const std::string &wanted = of.file, present = read_present(wanted);
    if (present.empty() || present == of.former) return wanted;
    const std::string stem = CFI_remove_extension(wanted), extension = wanted.substr(stem.size());
    const auto name = [&](int number) { return stem + "_" + std::to_string(number) + extension; };
    return name(QDS::find_free_number(2, [&](int number) { return CFI_ask_file_exist(name(number)) == 0; }));
}

static void stop_recording() {
    if (!recording) throw UI_refused("No macro is being recorded: \"macro record FILE\" begins one.");
    const std::string text = write_macro(*recording), wanted = recording->file;
    const CFI_turn turn = CFI_take_turn_at_naming(CFI_split_filespec(wanted).directory);
    const std::string file = choose_file(*recording);
    if (const int error = CFI_replace_file(file, text))
        throw UI_refused(STR_quote(file) + " can't be written: " + ERROR_decode(error));
    recording.reset();
    MT_set_macro_in_action(false);
    if (file != wanted)
        UI_print("Another session has written " + STR_quote(wanted) + " meanwhile. Your macro is " + STR_quote(file) +
                 ".");
}

void MACRO_finish() try {
    if (recording) stop_recording();
} catch (const UI_refused& refused) { UI_print(refused.what()); }

static void start_recording(const std::string& file) {
    if (recording) throw UI_refused("A macro is being recorded: \"macro stop\" ends that.");
    if (!MT_may_write_file("Record Macro", file)) return;
    const CFI_turn turn = CFI_take_turn_at_naming(CFI_split_filespec(file).directory);
    const std::string former = read_present(file);
    if (const int error = CFI_replace_file(file, former))  // the former macro stays until there is a new one
        throw UI_refused(STR_quote(file) + " can't be written: " + ERROR_decode(error));
    recording = std::make_shared<MACRO_recording>(file, former);
    MT_set_macro_in_action(true);
}

// ---- Playing a line ----
// The panel may be as the macro is to leave it, so that its command does the opposite.
static void play_panel(const std::string& line, bool opens) {
    const std::ptrdiff_t before = count_panels();
    UI_do(line);
    const std::ptrdiff_t opened = count_panels() - before;
    if (opens ? opened < 0 : opened > 0) UI_do(line);
}

static void play_entry(const std::string& line) {
    std::istringstream words(line);
    MACRO_palette_event_s event;
    if (!(words >> std::quoted(event.url))) throw UI_refused("It is damaged.");
    if (std::getline(words >> std::ws, event.target)) {
        const MACRO_playback playback;
        return UI_do("drag " + STR_quote(event.url) + " " + event.target);
    }
    const MACRO_step recorded(std::string(palette_mark) + line);  // whoever is asked meanwhile may record
    const bool found = MACRO_play_palette_event(event);
    EVT_finish_event();
    if (!found) throw UI_refused("No open palette has the entry " + STR_quote(event.url) + ".");
}

static QDS::TL_tree_list* find_tree(const UI_dialogs& dialogs, const std::string& name) {
    for (const UI_spot& spot : UI_find_spots(dialogs)) {
        QDS::TL_tree_list* tree = spot.item().tree.get();
        if (tree && tree->GetMacroHandler() && tree->GetMacroHandler()->AskTreeName() == name) return tree;
    }
    throw UI_refused("The tree " + STR_quote(name) + " is not within reach.");
}

static void play_gesture(const std::string& line) {
    std::istringstream words(line);
    const UI_dialogs dialogs = MT_dialogs_in_reach();
    UI_gesture gesture;
    std::string tree, column, adds;
    words >> std::quoted(tree) >> gesture.verb >> std::quoted(column) >> std::quoted(adds) >> std::quoted(gesture.text);
    gesture.tree = find_tree(dialogs, tree);
    QDS::QDTL_macro_handler* handler = gesture.tree->GetMacroHandler();
    if (!words || !handler->AskLogicalOfString(adds.c_str(), &gesture.adds)) throw UI_refused("It is damaged.");
    if (!column.empty() && !handler->AskColumnOfString(column.c_str(), &gesture.column))
        throw UI_refused("There is no column " + STR_quote(column) + ".");
    for (std::string path; words >> std::quoted(path);) {
        const QDS::Meanwhile aside(EVT_speaks_for_itself(), true);  // its message is for the user to answer
        TL_item_s* row = handler->AskItemOfPath(gesture.tree, path.c_str());
        if (!row) throw UI_refused("There is no row " + STR_quote(path) + ".");
        gesture.rows.push_back(row);
    }
    const MACRO_step recorded(std::string(gesture_mark) + line);
    UI_perform(gesture);
    EVT_finish_event();
}

static void compare_units(const std::string& recorded) {
    if (const std::string here = ask_units(); !here.empty() && here != recorded)
        UI_print("The macro was recorded in " + recorded + ". Its numbers count as " + here + " here.");
}

static void play_line(const std::string& line) {
    static constexpr struct {
        std::string_view mark;
        void (*play)(const std::string& rest);
    } kinds[] = {{MACRO_cancel, [](const std::string&) { UI_cancel_dialog(); }},
                 {open_mark, [](const std::string& rest) { play_panel(rest, true); }},
                 {close_mark, [](const std::string& rest) { play_panel(rest, false); }},
                 {palette_mark, play_entry},
                 {units_mark, compare_units},
                 {gesture_mark, play_gesture}};
    for (const auto& [mark, play] : kinds)
        if (line.starts_with(mark)) return play(line.substr(mark.size()));
    if (!UI_words(line).empty()) UI_do(line);
}

static std::vector<std::string> read_names(const std::string& line) {
    std::istringstream words(line.substr(made_mark.size()));
    std::vector<std::string> names;
    for (std::string name; words >> std::quoted(name);) names.push_back(name);
    return names;
}

// ---- Playing a macro ----
namespace {

// Stands in for the user, also in the dialogs that its steps open. Those that it leaves open are the user's.
class Player final : public UI_source {
public:
    explicit Player(const std::string& text) {
        std::istringstream lines(text);
        for (std::string line; std::getline(lines, line); m_lines.push_back(line))
            if (line.ends_with('\r')) line.pop_back();  // another system's editor
        m_is_by_hand = m_lines.empty() || m_lines[0] != version_line;
        MT_set_macro_in_action(true);
    }
    ~Player() override {
        UI_user = m_user;
        MT_set_macro_in_action(recording || dynamic_cast<Player*>(m_user));
    }

    // What comes after the answer to the dialog that it was started in waits until that has closed.
    static void play(std::unique_ptr<Player> player) {
        while (!player->is_dialog_closing() && player->play_next()) {}
        if (!player->m_failure.empty()) throw UI_refused(player->m_failure + player->m_reason);
        if (player->has_lines()) player->m_self = std::move(player);
    }
    bool step() override {
        const bool is_for_user = EVT_speaks_for_itself() || (MT_is_asking_to_replace() && !has_answer());
        if (!is_for_user && play_next()) return true;
        if (m_self && !has_lines() && !m_is_at_work && !m_is_users_turn && UI_user == this) {
            end(std::move(m_self));
            return true;
        }
        if (!m_reason.empty()) UI_print(m_failure + std::exchange(m_reason, ""));  // the dialog waits for the user now
        const QDS::Meanwhile users_turn(m_is_users_turn, true);
        if (m_user && m_user->step()) return true;
        m_number = m_lines.size();  // nothing goes on without him
        return false;
    }
    bool is_users_turn() const { return m_is_users_turn; }

    // Who plays a macro may not know what it says of his other files.
    bool may_replace(const std::string& name) {
        std::error_code none;
        const auto canonical = [&](const std::string& path) {
            return std::filesystem::weakly_canonical(CFI_ask_path(path), none);
        };
        const std::string file = CFI_make_full(name);
        const auto inside = canonical(file).lexically_relative(canonical(CFI_get_default_directory()));
        if (!inside.empty() && *inside.begin() != "..") return true;
        if (!m_may_replace_elsewhere) {
            const QDS::Meanwhile aside(EVT_speaks_for_itself(), true);
            m_may_replace_elsewhere =
                mtWarningDialog("Macro",
                                {"The macro replaces files outside of the folder that you work in:", "    " + file,
                                 "Do you want that?"},
                                MT_yes_or_no()) == MT_OK;
        }
        return *m_may_replace_elsewhere;
    }

private:
    // The command that started it is over, and can't be refused any more.
    static void end(std::unique_ptr<Player> player) {
        const std::string halt = player->m_failure + player->m_reason;
        player.reset();
        const QDS::Meanwhile aside(EVT_speaks_for_itself(), true);
        if (!halt.empty()) mtErrorDialog("Macro", {halt});
    }

    // What a line says to the question whether a file may be replaced; empty for nothing.
    std::string read_answer(const std::string& line) const {
        if (line.starts_with(replace_mark)) return line.substr(replace_mark.size());
        const std::string words = m_is_by_hand ? UI_fold(line) : "";
        if (words == "press replace") return "press Yes";  // as the button was called in some places
        return words == "press yes" || words == "press no" ? line : "";
    }

    bool has_lines() const { return m_failure.empty() && m_number < m_lines.size(); }
    bool has_answer() const { return has_lines() && !read_answer(m_lines[m_number]).empty(); }

    bool is_dialog_closing() const {
        const UI_dialogs dialogs = MT_dialogs_in_reach();
        return !dynamic_cast<Player*>(m_user) && !dialogs.empty() && dialogs[0]->response;
    }

    bool play_next() {
        if (!has_lines()) return false;
        const std::size_t number = ++m_number;  // answers to its dialogs are lines, too
        try {
            play_line_in_turn(m_lines[number - 1]);
            return true;
        } catch (const std::runtime_error& error) {
            m_failure = "The macro halted at line " + std::to_string(number) + ".";
            m_reason = std::string(" ") + error.what();
            return false;
        }
    }

    void play_line_in_turn(const std::string& recorded) {
        if (recorded.starts_with(made_mark)) {
            const tag_t part = m_made.part();  // the step may have led to another
            return m_names.add(part, read_names(recorded), m_made.take());
        }
        if (!m_is_at_work) m_made.take();  // what earlier lines have made
        const QDS::Meanwhile at_work(m_is_at_work, true);
        const std::string line = m_names.translate(recorded);
        if (ABORT_ask_flag_status()) {
            ABORT_clear_abort();
            throw UI_refused("You have broken it off.");
        }
        const std::string answer = MT_is_asking_to_replace() ? read_answer(line) : "";
        if (!answer.empty())
            play_line(UI_fold(answer) != "press no" && !may_replace(MT_ask_file_to_replace()) ? "press No" : answer);
        else if (!line.starts_with(replace_mark) && line != version_line)  // no file is in the way this time
            play_line(line);
    }

    UI_source* const m_user = std::exchange(UI_user, this);
    std::vector<std::string> m_lines;
    bool m_is_by_hand = false;
    std::optional<bool> m_may_replace_elsewhere;  // once the user has been asked
    std::size_t m_number = 0;                     // of the latest line, from 1
    MACRO_made m_made;
    MACRO_names m_names;
    bool m_is_at_work = false, m_is_users_turn = false;
    std::string m_failure, m_reason;
    std::unique_ptr<Player> m_self;  // while it outlives its command
};

}  // namespace

bool MACRO_may_replace(const std::string& file) {
    auto* player = dynamic_cast<Player*>(UI_user);
    return !player || player->is_users_turn() || !PART_file_exists_already(file) || player->may_replace(file);
}
[[maybe_unused]] static const bool asks_about_parts = (PART_ask_before_replacing(MACRO_may_replace), true);

static void play(const std::string& file) {
    const auto* player = dynamic_cast<Player*>(UI_user);
    if (recording || (player && !player->is_users_turn()))
        throw UI_refused("Another macro is being recorded or played.");
    std::string text;
    if (const int error = CFI_read_file(file, &text))
        throw UI_refused(STR_quote(file) + " can't be read: " + ERROR_decode(error));
    Player::play(std::make_unique<Player>(text));
}

static void macro(const UI_dialogs&, const UI_words& words) {
    const bool has_file = words.words().size() > 1;
    if (words.match("stop") && !has_file) return stop_recording();
    if (words.match("record") && has_file) return start_recording(words.after(1));
    if (words.match("play") && has_file) return play(words.after(1));
    throw UI_refused("Say \"record FILE\", \"stop\" or \"play FILE\".");
}

static const UI_verb macro_verb{
    {.name = "macro",
     .usage = "record FILE|stop|play FILE",
     .help = "Records your steps in a file, or plays them again.",
     .more = "Rows are recorded by their whole paths, and columns by their names.\nWhen it is played, "
             "you are asked before it replaces a file, unless you answered that while it was recorded. About files "
             "outside of the working folder you are asked once in any case.",
     .run = macro,
     .offers = [](const UI_dialogs&) {
         return std::vector<std::string>{"record", "stop", "play"};
     }}};
