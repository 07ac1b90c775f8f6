#include "application/console/menu.h"

#include <sys/ioctl.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <set>
#include <tuple>
#include <utility>

#include "corebase/cfi.h"
#include "corebase/quote.h"
#include "qdutilsint/wcs/ui_wcsdyn.h"
#include "userwords/items.h"
#include "userwords/screen.h"
#include "viewkit/dss_temp.h"
#include "viewkit/wcs_events.h"
#include "widgetry/menus/amx.h"
#include "widgetry/menus/mb.h"
#include "widgetry/menus/mb_commands.h"
#include "widgetry/session/evt.h"
#include "widgetry/windows/frame.h"

namespace {

// A command, or a menu that holds some.
struct Entry {
    std::vector<std::string> path;
    int button = 0;
    std::string help{};
};

std::vector<std::string> split_path(const std::string& text) {
    const std::string mark = " > ";
    std::vector<std::string> path;
    for (std::size_t at = 0; at < text.size(); at += path.back().size() + mark.size())
        path.push_back(text.substr(at, text.find(mark, at) - at));
    return path;
}

std::string join(const std::vector<std::string>& path, std::size_t from, const char* mark = " > ") {
    std::string text;
    for (std::size_t i = from; i < path.size(); ++i) text += (i > from ? mark : "") + path[i];
    return text;
}

// Those whose name is in what the user said, or all. Each menu before what it holds: the usual ones in their usual
// order, all else by name.
std::vector<Entry> ask_entries(const std::string& said = "") {
    static const std::vector<std::string> usual{"File",   "Edit",        "View",     "Insert",
                                                "Format", "Assemblies",  "Analysis", "Information",
                                                "Tools",  "Preferences", "Window"};
    const std::string folded = UI_fold(said);
    const auto is_meant = [&](const std::string& name) {
        return said.empty() || folded.find(UI_fold(name)) != folded.npos;
    };
    std::vector<Entry> entries;
    std::set<std::string> places;
    for (const MB_button_s& button : MB_ask_buttons(MB_ask_main_menubar())) {
        if (!button.callback) continue;
        const std::string& place = *places.insert(button.menu.empty() ? "Other" : button.menu).first;
        const std::string name = UI_plain(button.label);
        if (!is_meant(name)) continue;
        std::vector<std::string> path = split_path(place);
        path.push_back(name);
        entries.push_back({path, button.id, button.help});
    }
    std::set<std::vector<std::string>> menus;
    for (const std::string& place : places)
        for (std::vector<std::string> path = split_path(place); !path.empty(); path.pop_back())
            if (is_meant(path.back())) menus.insert(path);
    for (const auto& path : menus) entries.push_back({path});
    std::ranges::sort(entries, {}, [](const Entry& entry) {
        return std::tuple(std::ranges::find(usual, entry.path[0]), entry.path[0] == "Help", entry.path, entry.button);
    });
    return entries;
}

// By every end of its path, with or without the marks between. A command comes before a menu of its name.
UI_names<Entry> name_entries(const std::string& said = "") {
    UI_names<Entry> names("menu", "\"menu\" lists them.");
    for (const Entry& entry : ask_entries(said))
        for (std::size_t from = 0; from < entry.path.size(); ++from) {
            names.add(join(entry.path, from), entry, entry.button ? 0 : 1, join(entry.path, 0));
            if (from + 1 < entry.path.size()) names.add(join(entry.path, from, " "), entry, 2, join(entry.path, 0));
        }
    return names;
}

std::string name_role() {  // that is in force; empty: none
    const std::string& file = LAYUI_ask_last_role_filename();
    const std::string title = file.empty() ? "" : AMX_ask_workspace_properties(file).title;
    return title.empty() ? CFI_split_filespec(file).name : title;
}

// What the user's role leaves out is there nevertheless.
void refuse_left_out(const UI_words& words) {
    const std::string said = " > " + UI_fold(words.all()) + " > ";
    for (const std::string& place : MB_ask_commands())
        if (MB_ask_left_out_commands().contains(place) &&
            (" > " + UI_fold(place) + " > ").find(said) != std::string::npos)
            throw UI_refused("The role " + STR_quote(name_role()) + " leaves out " + STR_quote(words.all()) +
                             ". In \"palette Roles\" you apply another, or edit it.");
}

Entry find_entry(const UI_words& words) {
    if (const auto found = name_entries(join(words.words(), 0, " ")).match_all(words)) return *found;
    refuse_left_out(words);
    return name_entries().find(words);  // which knows what to suggest
}

std::string obstacle_of(const Entry& entry) {
    return entry.button ? MB_ask_obstacle(MB_ask_main_menubar(), entry.button) : "";
}

std::string label_of(const Entry& entry, std::size_t from) {
    return join(entry.path, from) + (obstacle_of(entry).empty() ? "" : " (not now)");
}

std::size_t ask_terminal_width() {  // endless where nobody folds lines: in a file, or in a pipe
    winsize size{};
    return !ioctl(STDOUT_FILENO, TIOCGWINSZ, &size) && size.ws_col ? size.ws_col : std::string::npos;
}

// A line for each menu, folded where it gets long.
void print_menu_bar() {
    constexpr std::size_t longest = 100;
    const std::size_t width = std::min(longest, ask_terminal_width() - 1);  // a comma may follow
    std::string line;
    for (const Entry& entry : ask_entries()) {
        if (entry.path.size() == 1) UI_print(std::exchange(line, entry.path[0] + ":"));
        if (!entry.button) continue;
        const std::string label = label_of(entry, 1);
        if (!line.ends_with(':')) line += ",";
        if (line.size() + label.size() >= width) UI_print(std::exchange(line, "   "));
        line += " " + label;
    }
    UI_print(line);
    if (const std::string role = name_role(); !role.empty())
        UI_print("These are the menus of the role " + STR_quote(role) + ". \"palette Roles\" has others.");
}

// The commands at and below a place, each with its help.
void print_commands(const Entry& place) {
    std::vector<std::pair<std::string, std::string>> lines;
    for (const Entry& entry : ask_entries())
        if (entry.button && (join(entry.path, 0) + " > ").starts_with(join(place.path, 0) + " > "))
            lines.emplace_back(label_of(entry, place.button ? 0 : place.path.size()), entry.help);
    print_columns(lines);
}

// A dialog that follows the work coordinate system lets the user move that, unless a question is in front of it.
bool is_system_followed() { return WCS_follower::is_there() && EVT_loop_ask_modal_level() == 1; }

void press_menu(const UI_dialogs& dialogs, const UI_words& words) {
    if (words.empty()) return print_menu_bar();
    const Entry entry = find_entry(words);
    if (!entry.button) return print_commands(entry);
    if (entry.button != UI_WCSDYN_button || !is_system_followed()) UI_need_no_dialog(dialogs);
    if (const std::string obstacle = obstacle_of(entry); !obstacle.empty())
        throw UI_refused(STR_quote(entry.path.back()) + " can't be used now. " + obstacle);
    DSS_TEMP_delete_unlabelled();
    MB_activate_button(MB_ask_main_menubar(), entry.button);
}

const UI_verb verb{
    {.name = "menu",
     .usage = "[NAME]",
     .help = "Starts a command of the menu bar; without a name, lists them all.",
     .more = "menu Edit Parameters\nmenu View > Details\nmenu View    lists that menu, with a line on each",
     .run = press_menu,
     .offers = [](auto&) { return offer_menus(); }}};

}  // namespace

void print_folded(std::string line, std::size_t indent) {
    const std::size_t width = ask_terminal_width();
    while (line.size() > width) {
        std::size_t end = line.rfind(' ', width);
        const std::size_t start = line.find_first_not_of(' ');
        if (end == line.npos || end <= start) end = line.find(' ', start);  // a word that is wider than the terminal
        const std::size_t next = line.find_first_not_of(' ', end);
        if (next == line.npos) break;
        UI_print(line.substr(0, line.find_last_not_of(' ', end) + 1));
        line = std::string(indent, ' ') + line.substr(next);
    }
    UI_print(line);
}

void print_columns(const std::vector<std::pair<std::string, std::string>>& lines) {
    std::size_t width = 0;
    for (const auto& [left, right] : lines)
        if (left.size() <= UI_widest_column) width = std::max(width, left.size());
    constexpr std::size_t least_indent = 8, least_width = 30;
    const std::size_t column = width + 4 + least_width <= ask_terminal_width() ? width + 4 : least_indent;
    for (const auto& [left, right] : lines) {
        std::string line = "  " + left;
        if (!right.empty()) line.resize(std::max(width, left.size()) + 4, ' ');
        print_folded(line + right, column);
    }
}

std::vector<std::string> offer_menus() {
    std::vector<std::string> offers;
    for (const Entry& entry : ask_entries())
        for (std::size_t from = 0; from < entry.path.size(); ++from) offers.push_back(join(entry.path, from));
    return offers;
}

static std::string respell(const std::string& text) {
    static constexpr std::pair<std::string_view, const char*> words[] = {
        {"colour", "color"}, {"centre", "center"}, {"grey", "gray"}};
    std::string spelt = UI_fold(text);
    for (const auto& [one, other] : words)
        for (std::size_t at = 0; (at = spelt.find(one, at)) != spelt.npos;) spelt.replace(at, one.size(), other);
    return spelt;
}
bool tells_of(const std::string& help, const std::string& word) {
    const std::string text = respell(help);
    std::string wanted = respell(word);
    if (wanted.size() > 3 && wanted.ends_with('s') && !wanted.ends_with("ss")) wanted.pop_back();
    for (std::size_t at = 0; (at = text.find(wanted, at)) != text.npos; ++at)
        if (at == 0 || !std::isalnum(static_cast<unsigned char>(text[at - 1]))) return true;
    return false;
}

std::vector<std::pair<std::string, std::string>> find_commands(const std::string& word, bool by_name) {
    std::vector<std::pair<std::string, std::string>> lines;
    const auto is_meant = [&](const Entry& entry) {
        return tells_of(by_name ? entry.path.back() : join(entry.path, 0) + " " + entry.help, word);
    };
    for (const Entry& entry : ask_entries())
        if (entry.button && is_meant(entry)) lines.emplace_back("menu " + label_of(entry, 0), entry.help);
    return lines;
}

bool explain_menu(const UI_words& words) {
    const auto found = name_entries().match(words);
    if (!found || found->length < words.words().size()) return false;
    print_commands(found->thing);
    if (const std::string obstacle = obstacle_of(found->thing); !obstacle.empty()) UI_print("  " + obstacle);
    return true;
}
