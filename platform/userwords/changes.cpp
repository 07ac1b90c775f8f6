// What has changed on the screen.
#include <algorithm>
#include <ranges>
#include <utility>

#include "userwords/names.h"
#include "userwords/screen.h"

namespace {

// Lines, each known by its subject and by those that it stands under, wherever it has moved.
struct Outline {
    static constexpr std::size_t none = -1;
    std::vector<std::string> keys;
    std::vector<std::size_t> parents;
    std::unordered_map<std::string, std::size_t> places;

    explicit Outline(const std::vector<UI_line>& lines) {
        std::unordered_map<std::string, int> twins;
        for (std::size_t i = 0; i < lines.size(); ++i) {
            std::size_t parent = i - 1;
            while (parent != none && lines[parent].depth >= lines[i].depth) parent = parents[parent];
            const std::string key = (parent == none ? "" : keys[parent]) + "\n" +
                                    (lines[i].subject.empty() ? lines[i].text : lines[i].subject);
            keys.push_back(key + "#" + std::to_string(++twins[key]));
            parents.push_back(parent);
            places[keys.back()] = i;
        }
    }
    std::size_t find(const std::string& key) const { return places.contains(key) ? places.at(key) : none; }
};

bool is_folded(const UI_line& line) { return line.text.compare(line.text.find_first_not_of(' '), 2, "+ ") == 0; }

// New and changed lines under those that they belong to, then what is gone. All lines where their order has changed.
std::string write_changes(const std::vector<UI_line>& old_lines, const std::vector<UI_line>& lines) {
    if (std::ranges::equal(old_lines, lines, {}, &UI_line::text, &UI_line::text)) return "";  // there may be very many
    const Outline before(old_lines), now(lines);
    std::vector<bool> told(lines.size());
    for (std::size_t i = 0, last = 0; i < lines.size(); ++i) {
        const std::size_t old = before.find(now.keys[i]);
        if (old != Outline::none && !lines[i].subject.empty() && old < std::exchange(last, old)) return UI_write(lines);
        if (old != Outline::none && old_lines[old].text == lines[i].text) continue;
        for (std::size_t line = i; line != Outline::none; line = now.parents[line]) told[line] = true;
    }
    std::vector<UI_line> changed;
    for (std::size_t i = 0; i < lines.size(); ++i)
        if (told[i]) changed.push_back(lines[i]);

    std::vector<std::string> gone;
    for (std::size_t old = 0; old < old_lines.size(); ++old) {
        if (old_lines[old].subject.empty() || now.find(before.keys[old]) != Outline::none) continue;
        if (before.parents[old] != Outline::none) {
            const std::size_t parent = now.find(before.keys[before.parents[old]]);
            if (parent == Outline::none || is_folded(lines[parent])) continue;  // that tells it
        }
        gone.push_back(old_lines[old].subject);
    }
    if (!gone.empty()) changed.push_back({"  Gone: " + UI_list(gone)});
    return UI_write(changed);
}

}  // namespace

// Behind a modal dialog, others are out of reach and still there.
std::string UI_screen::forget_closed(const UI_dialogs& dialogs) {
    const bool covered = !dialogs.empty() && dialogs.front()->modal;
    const auto is_front = [&](const Seen& seen) { return seen.dialog.lock() == dialogs.front(); };
    const bool is_new = covered && std::ranges::none_of(m_seen, is_front);
    std::string text;
    std::erase_if(m_seen, [&](const Seen& seen) {
        const auto dialog = seen.dialog.lock();
        if (std::ranges::count(dialogs, dialog) || (dialog && covered && !seen.in_graphics)) return false;
        const bool goes_on = is_new && seen.title == dialogs.front()->title;  // as a wizard's next step does
        if (!seen.in_graphics && !goes_on) text += "Closed " + (seen.title.empty() ? "the dialog" : seen.title) + ".\n";
        return true;
    });
    if (text.empty() || !covered || is_new) return text;
    m_latest = dialogs.front();
    return "Back in " + dialogs.front()->title + ".\n";
}

std::string UI_screen::take_changes(const std::shared_ptr<DLG_cb_data_s>& dialog) {
    const Seen now{dialog, dialog->title, dialog->in_graphics, UI_describe(*dialog)};
    const auto seen = std::ranges::find(m_seen, dialog, [](const Seen& one) { return one.dialog.lock(); });
    if (seen == m_seen.end() || seen->title != now.title) {
        (seen == m_seen.end() ? m_seen.emplace_back() : *seen) = now;
        m_latest = dialog;
        return "== " + now.title + " ==\n" + UI_write(now.lines);
    }
    const std::string changes = write_changes(std::exchange(*seen, now).lines, now.lines);
    if (changes.empty()) return "";
    const bool is_plain = std::exchange(m_latest, dialog).lock() == dialog && dialog->modal;
    return (is_plain ? "" : "-- " + now.title + " --\n") + changes;
}

std::string UI_screen::take_changes() {
    const UI_dialogs dialogs = MT_dialogs_in_reach();
    std::string text = forget_closed(dialogs);
    for (const auto& dialog : dialogs | std::views::reverse) text += take_changes(dialog);
    return text;
}
