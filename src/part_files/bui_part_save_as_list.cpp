// Save As of a part that others use: they may get new names too, so that the copies refer to each other.
#include <algorithm>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "groupwork/where_used.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "part_files.h"
#include "toolshelf/listwin.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/windows/frame.h"

using namespace QDS;
using Entry = bui_Part_save_as_entry_s;
using List = bui_Part_save_as_list;
using Lines = std::vector<std::string>;
using Outcome = bui_Part_outcome;

// ---- Who uses the work part ----
static bool show_problems(const ASSY_where_used_report_s& report) {
    if (report.problems.empty()) return false;
    Lines lines{nat110("The following files produced problems during the Session Where Used Report."), ""};
    for (const auto& [file, code] : report.problems)
        lines.push_back(UString::format(nat110("    %s  Problem: %s"), file, ERROR_decode(code)).to_locale());
    bui_Part__ShowLines(MT_error_notice, nat110("Session Where Used Report"), lines);
    return true;
}

static void bui_Part__BuildSaveAsList(const ASSY_where_used_s& node, tag_t used, int depth, List& list, int& width) {
    auto entry = std::ranges::find(list, node.part, &Entry::part);
    if (entry == list.end()) {
        const auto first_above =
            std::ranges::find_if(list, [&](const Entry& other) { return OCC_is_descendant(node.part, other.part); });
        const UString leaf = PART_name_for_display(PART_leaf_name, node.part);
        width = std::max(width, static_cast<int>(leaf.size()) + 2 * depth);
        entry = list.insert(first_above, {.part = node.part,
                                          .display_name = PART_name_for_display(PART_full_name, node.part),
                                          .status = node.status,
                                          .depth = depth});
    }
    if (used) entry->used.push_back(used);
    for (const ASSY_where_used_s& user : node.users) bui_Part__BuildSaveAsList(user, node.part, depth + 1, list, width);
}

List bui_Part__CollectSaveAsParts(int* count, int* width) {
    const ASSY_where_used_report_s report = ASSY_report_session_where_used(CONTEXT_ask_work_part());
    *count = show_problems(report) ? -1 : static_cast<int>(report.tree.users.size());
    List list;
    if (*count > 0) bui_Part__BuildSaveAsList(report.tree, NULL_TAG, 0, list, *width);
    return list;
}

void bui_Part__ListSessionWhereUsed() {
    constexpr std::size_t rule = 100;
    const ASSY_where_used_report_s report = ASSY_report_session_where_used(CONTEXT_ask_work_part());
    if (report.tree.users.empty()) return;
    {
        const BASE_LISTWIN_device device;
        for (const std::string& line : Lines{"", std::string(rule, '#'), ""}) listUIaddLine(line);
        for (const std::string& line : ASSY_write_where_used(report.tree)) listUIaddLine(line);
    }
    show_problems(report);
}

namespace {

// A part without a file yet may get one under the name that it has.
bool has_own_name(const Entry& entry) {
    return !entry.new_name.empty() &&
           PART_ask_file_key(PART_resolve_file_spec(entry.new_name)) == PART_ask_file_key(entry.display_name);
}
bool keeps_its_name(const Entry& entry) {
    return entry.state == Entry::not_renamed || entry.state == Entry::version || has_own_name(entry);
}

void write_wrapped(std::string_view line, std::size_t first_piece) {
    constexpr std::size_t longest_whole = 130;
    if (UString(line).size() <= longest_whole) return listUIaddLine(line);
    for (std::size_t length = first_piece; !line.empty(); length = LISTWIN_columns) {
        const std::string_view piece = STR_cut(line, line.size(), length);
        listUIaddLine(piece);
        line.remove_prefix(piece.size());
    }
}

class SaveAs {
public:
    SaveAs(List list, int width) : m_list(std::move(list)), m_width(width) {}
    Outcome run();

private:
    enum class Asked { settled, again, given_up, exported };

    bool has(Entry::State state) const { return std::ranges::count(m_list, state, &Entry::state); }
    bool uses_no_renamed_part(const Entry& entry) const;
    Lines names_of(const std::function<bool(const Entry&)>& is_meant, std::string Entry::*name) const;

    Asked ask(Entry& entry);
    Asked take_name(Entry& entry, const std::string& name);
    int check_name(Entry& entry, const std::string& name) const;
    void list(const Entry& entry, const std::string& old_leaf);
    bool ask_to_continue() const;
    void perform();
    void report(const char* heading, const char* advice, const Lines& names) const;

    List m_list;
    const int m_width;
    bool m_exit_took_over = false, m_listed = false;
    int m_planned = 0;
    std::string m_foreign_name;  // that was refused: the box comes back with its type
};

bool SaveAs::uses_no_renamed_part(const Entry& entry) const {
    return !entry.used.empty() && std::ranges::all_of(entry.used, [&](tag_t part) {
        return keeps_its_name(*std::ranges::find(m_list, part, &Entry::part));
    });
}

Lines SaveAs::names_of(const std::function<bool(const Entry&)>& is_meant, std::string Entry::*name) const {
    Lines names;
    for (const Entry& entry : m_list)
        if (is_meant(entry)) names.push_back(entry.*name);
    return names;
}

// ---- Asking for the names ----
SaveAs::Asked SaveAs::ask(Entry& entry) {
    const bool is_first = &entry == &m_list.front();
    entry.state = Entry::not_renamed;
    entry.error = 0;
    entry.asked = true;
    FSPEC name = PART_add_suffix(entry.display_name);
    m_exit_took_over = m_exit_took_over || bui_Part__fileUI(&name, bui_Part_exit_save_as) > 0;
    if (m_exit_took_over) return Asked::settled;
    if (const int error = name.empty() ? 0 : PART_create_full_filename(FSPEC(name), &name)) {
        MT_notice(MT_error_notice, nat110("Save As"), {ERROR_decode(error)});
        return Asked::given_up;
    }
    if (name.empty()) name = PART_add_suffix(entry.display_name);
    const std::string folder = PART_is_scenario_part(m_list.front().part) ? bui_Part__MotionFolder(entry.part) : "";
    if (!folder.empty()) name = PART_add_leaf(folder, "");
    if (is_first && !m_foreign_name.empty()) name = m_foreign_name;
    const UString cue =
        UString::format(nat110(is_first ? "Enter new file name for work part: %s" : "Enter new file name for part: %s"),
                        PART_get_leaf(entry.display_name));
    const int filter = bui_Part__SaveAsFilter(entry.part);
    if (bui_Part__SaveAsFileBox(cue.to_locale(), nat110("Save As"), &name, filter, entry.part) != MT_OK)
        return is_first ? Asked::given_up : Asked::settled;

    const int foreign_type = bui_Part__ForeignTarget(filter, &name);
    if (!foreign_type) return take_name(entry, name);
    // Writing a foreign file renames nothing, so it concerns no other part.
    if (!is_first) {
        MT_notice(MT_error_notice, nat110("Save As"), {nat110("Enter the name of a part file.")});
        return Asked::again;
    }
    m_foreign_name = name;
    const std::optional<int> error = bui_Part__SaveAsForeign(entry.part, name, foreign_type);
    return !error ? Asked::again : *error ? Asked::given_up : Asked::exported;
}

int SaveAs::check_name(Entry& entry, const std::string& name) const {
    if (const int problem = bui_Part__CheckSaveAsName(entry.display_name, name)) return problem;
    if (PART_is_part_version(entry.display_name, name)) {
        entry.state = Entry::version;
        return 0;
    }
    const auto has_that_leaf = [&](const Entry& other) {
        return !other.new_name.empty() && PART_get_stripped_leaf(other.new_name) == PART_get_stripped_leaf(name);
    };
    return std::ranges::any_of(m_list, has_that_leaf) ? bui_Part_name_exists : 0;
}

SaveAs::Asked SaveAs::take_name(Entry& entry, const std::string& name) {
    entry.state = Entry::to_be_saved;
    entry.error = check_name(entry, name);
    if (entry.error) entry.state = Entry::failed;
    if (PART_is_scenario_part(m_list.front().part) &&
        !bui_Part__CheckMotionFolder(entry.part, name, "MotionMultipleSaveAsErrorTitle",
                                     "MotionMultipleSaveAsErrorMsg"))
        return Asked::again;
    std::vector<std::string> exists{nat110("A file with the same base name already exists."),
                                    nat110("Enter a different base file name.")};
    if (&entry != &m_list.front()) exists.push_back(nat110("Cancel leaves the part its name."));
    if (entry.error)
        bui_Part__RefuseSaveAsName(entry.error, exists);
    else
        entry.new_name = name;
    return entry.error < 0 ? Asked::again : Asked::settled;
}

void SaveAs::list(const Entry& entry, const std::string& old_leaf) {
    constexpr int narrow = 100, tab = 10, verb = 18;
    if (!std::exchange(m_listed, true)) listUIaddLine("");
    const std::string file = PART_ask_filename_of_part(entry.part);
    UString action;
    if (entry.error) {
        action = nat110("will not be saved due to error");
    } else if (entry.state != Entry::not_renamed) {
        action = UString::format(nat110(" will be saved as %s"), entry.new_name);
        ++m_planned;
    } else if (file.empty() || PART_get_leaf(file) == old_leaf) {
        action = nat110(" will not be renamed");
    } else {
        action = UString::format(nat110(" has been saved as %s"), file);
    }
    mtStatusAreaImmediate(old_leaf + " " + action.to_locale());
    const std::size_t column = (m_width + tab - 1) / tab * tab;
    const UString name = std::string(entry.depth * (m_width <= narrow ? 2 : 1), ' ') + old_leaf;
    write_wrapped(name + std::string(column + 1 - name.size(), ' ') + action, column + verb);
}

bool SaveAs::ask_to_continue() const {
    if (has(Entry::version)) return true;
    const auto is_left_unsaved = [](const Entry& entry) {
        return entry.asked && entry.state == Entry::not_renamed && entry.status == ASSY_part_modified;
    };
    const std::string question = nat110("Do you want the Save As to continue?");
    Lines lines = names_of(is_left_unsaved, &Entry::display_name);
    if (lines.empty()) {
        lines = {question, ""};
    } else {
        lines.insert(lines.begin(), {nat110("The following parts have been modified and will not be saved."), ""});
        lines.insert(lines.end(), {"", question});
    }
    return mtMessage(nat110("Save As"), lines, MT_yes_or_no()) == MT_OK;
}

// ---- Saving ----
void SaveAs::report(const char* heading, const char* advice, const Lines& names) const {
    Lines lines{nat110(heading), nat110(advice), ""};
    lines.insert(lines.end(), names.begin(), names.end());
    if (!names.empty()) bui_Part__ShowLines(MT_information_notice, nat110("Save As Report"), lines);
}

// Simulation parts come last, since they are about the others. After a failure, the parts have their former names back,
// and nobody needs the new files.
void SaveAs::perform() {
    const std::function<void()> restore_names = PART_remember_files();
    for (const bool simulations : {false, true})
        for (Entry& entry : m_list) {
            if (PART_is_cae_part(entry.part) != simulations || entry.state == Entry::not_renamed ||
                uses_no_renamed_part(entry))
                continue;
            entry.error = bui_Part__SaveAsFile(entry.part, entry.new_name);
            entry.state = entry.error ? Entry::failed : Entry::saved;
            if (!entry.error) continue;
            restore_names();
            bui_Part__ReportOperationResult(false, bui_Part_save_as, entry.error);
            report("The following files have been produced by a failed Save As operation.",
                   "They should be deleted from disk in order to avoid future inconsistencies.",
                   names_of([](const Entry& other) { return other.state == Entry::saved && !has_own_name(other); },
                            &Entry::new_name));
            for (Entry& other : m_list)
                if (other.state == Entry::saved) other.state = Entry::failed;
            break;
        }
}

Outcome SaveAs::run() {
    const BASE_LISTWIN_device device;
    const auto finish = [](bool saved) {
        mtClearStatusArea();
        return saved ? Outcome::saved : Outcome::not_saved;
    };
    mtClearStatusArea();
    for (Entry& entry : m_list) {
        const bool is_concerned = !uses_no_renamed_part(entry);
        if (!is_concerned || !bui_Part__MaySaveOlderState(entry.part)) {
            if (&entry == &m_list.front()) return finish(false);
            entry.state = Entry::not_renamed;
            continue;
        }
        Asked asked = Asked::again;
        while (asked == Asked::again) asked = ask(entry);
        if (asked == Asked::exported) return Outcome::exported;
        if (asked == Asked::given_up) return finish(false);
        list(entry, PART_get_leaf(entry.display_name));
    }
    if (!m_planned || has(Entry::failed)) return finish(false);
    if (!ask_to_continue()) {
        listUIaddLine(nat110("No parts saved"));
        return finish(false);
    }
    const bool has_version = has(Entry::version);
    FSPEC no_name;
    const bool is_ours = bui_Part__fileUI(&no_name, bui_Part_exit_save_as) <= 0;
    if (is_ours) perform();
    for (const Entry& entry : m_list)
        if (const tag_t part = entry.new_name.empty() ? NULL_TAG : PART_ask_part_of_filename(entry.new_name))
            PART_update_ruf_list(part);
    if (!has(Entry::failed) && !has_version)
        report("The following parts were not renamed during the Save As operation.",
               "If these are subsequently saved they will reference the newly Saved As parts.",
               names_of([](const Entry& entry) { return entry.asked && entry.state == Entry::not_renamed; },
                        &Entry::display_name));
    return finish(!is_ours || has(Entry::saved));
}

}  // namespace

Outcome bui_Part__SaveAsWithDependents(List list, int width) { return SaveAs(std::move(list), width).run(); }
