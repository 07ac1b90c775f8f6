// What OK does in the export dialog.
#include <algorithm>
#include <map>

#include "corebase/batch.h"
#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "featureops/exchange.h"
#include "groupwork/transfer.h"
#include "modelstore/part_copy.h"
#include "modelstore/part_file.h"
#include "modelstore/part_turns.h"
#include "modelstore/solid.h"
#include "occtree/original.h"
#include "src/translators/trans_export.h"
#include "undoledger/undo.h"
#include "vaultlink/qdmgr.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/dialogs/question.h"
#include "zelt/geometry.h"

using namespace QDS;
using namespace QDS::Trans;

// ---- Healing ----
static void tell_what_stays_in_vault(tag_t part, const std::string& file) {
    Lines lines{format("%s uses these parts, which stay in the vault. Without it they aren't found:", leaf_of(file))};
    for (const std::string& used : PART_ask_files_in_use(part))
        if (VAULT_is_managed_name(used)) lines.push_back("    " + PART_name_for_display(PART_simple_name, used));
    if (lines.size() > 1 && !VAULT_is_managed_name(file)) MT_notice(MT_warning_notice, "Heal Geometry", lines);
}

static void heal_copy(const Export& job) {
    const char* const title = "Heal Geometry Part Error";
    const std::string output = PART_resolve_file_spec(job.output);
    if (PART_ask_part_of_filename(output))
        return show_error(title, {format("There is a part already loaded with the heal output part's name"), output});
    if (!job.output_stamp.empty() && CFI_ask_stamp(in_start_directory(job.output)) != job.output_stamp)
        return show_error(title, {"Another session has written the output file meanwhile.", output});
    const UNDO_change change("Heal Geometry", UNDO_hidden);  // only the file stays
    tag_t copy = NULL_TAG;
    if (const int error = ASSY_load_copy(job.part, &copy)) return show_error(title, {ERROR_decode(error), job.part});
    TAG_ask<PART_part>(copy)->SetFile(PART_get_stripped_leaf(output), output);
    // It is no new part, though its file is: the dialog has asked.
    if (PART_is_file_gone(copy) || PART_is_file_changed(copy)) PART_agree_to_replace_file(copy);
    const CONTEXT_quiet_scope context;
    CONTEXT_set_root_part_quiet(copy);
    CONTEXT_set_work_part_quiet(copy);
    if (!heal_bodies(job.tolerance)) return;
    if (const int error = PART_save(copy)) return show_error(title, {ERROR_decode(error), output});
    tell_what_stays_in_vault(copy, output);
}

// ---- Selected objects ----
static bool confirm(const char* title, const Lines& lines, const char* yes, const char* no = "Cancel") {
    return mtWarningDialog(title, lines, {{yes, MT_OK}, {no, MT_CANCEL}}) == MT_OK;
}

static bool accepts_losing(const char* title, Lines lines, const std::string& what, bool others_go) {
    if (!others_go) {
        show_error(title, lines);
        return false;
    }
    lines.insert(lines.end(), {"", "Choose Continue to continue the translation without " + what + ".",
                               "Choose Cancel to cancel the translation."});
    return confirm(title, lines, "Co&ntinue");
}

// Datum planes and the like, which no translator writes, as it writes no drawings.
static bool is_datum(tag_t object) {
    const tag_t original = OCC_ask_original(object);
    const auto* entity = TAG_ask<RM_entity>(original);
    const std::vector<RM_entity*> outputs = RM_ask_entities_of_feature(original);
    const auto is_endless = [](const RM_entity* shown) {
        return shown->GetShape() && Zelt::form(shown->GetShape())->endless;
    };
    return entity ? is_endless(entity) : !outputs.empty() && std::ranges::all_of(outputs, is_endless);
}

static bool export_selection(const Export& job, const std::string& file, bool as_component) {
    std::vector<tag_t> objects, datums;
    std::ranges::partition_copy(job.objects, back_inserter(datums), back_inserter(objects), is_datum);
    if (!job.drawings.empty() &&
        !accepts_losing("Export Drawings", {"Drawings cannot be exported."}, "any drawings", !objects.empty()))
        return false;
    Lines lost{"These objects cannot be exported:"};
    for (const tag_t datum : datums) lost.push_back("    " + OM_ask_user_name(datum));
    if (!datums.empty() && !accepts_losing("Export Objects", lost, "them", !objects.empty())) return false;
    const int error = ERROR_catch(source, [&] {
        if (as_component) TransExportCreateAssembly(PART_ask_part_of_filename(job.part), file);
        return PART_export_part(file, objects, !as_component);
    });
    if (error == PART_some_not_exported)
        return confirm("Object Dependency",
                       {"Some selected objects cannot be exported because\nobjects which they depend "
                        "upon cannot be exported.",
                        "Choose Co&ntinue to continue the translation without these objects.",
                        "Choose Cancel to cancel the translation."},
                       "Co&ntinue");
    if (error) show_error("Export Objects", {"Failed to export selected objects to part."});
    return !error;
}

// ---- The lines ----
static std::vector<Line> lines_of_2d(const Export& job, const Files& files, const std::string& base) {
    const bool followed = job.writer.kind->number != TRANS_2d;
    const std::string part = base + "_2d.prt", own_log = base + ".log";
    const std::string log = files.log.empty() ? "" : CFI_remove_extension(files.log) + ".log";
    Line line = Line().word(job.translator.command);
    if (job.output_to == Export::to_drafting) line.text(" m=drafting");
    line.text(" i=").quoted(files.input).text(" o=");
    if (followed)
        line.word(part);
    else
        line.quoted(files.output);
    if (!log.empty()) line.text(" l=").quoted(log);
    if (job.project == Export::project_view && !job.view.empty()) line.text(" view=").word(job.view);
    if (job.project == Export::project_drawing && !job.drawing.empty()) line.text(" draw=").word(job.drawing);
    if (!followed) return {line};
    return {line,
            Line().text("if NOT ERRORLEVEL 0 goto DONE"),
            translator_line(Line().word(job.writer.command), job.writer.kind->number,
                            {part, files.output, files.settings, own_log}),
            Line().text("cat ").word(own_log).text(" >> ").word(log),
            Line().text("del ").word(own_log),
            Line().text(":DONE"),
            Line().text("del ").word(part)};
}

static Files files_of(const Export& job, const std::string& input, const std::string& base) {
    Files files{input, in_start_directory(job.output), job.settings.empty() ? job.writer.settings : job.settings,
                in_start_directory(job.log)};
    if (job.has_selection())
        files.input = base + ".prt";
    else if (is_managed())
        QDMGR_convert_name_to_cli(input, &files.input);
    if (files.output.empty())
        files.output = in_start_directory(PART_get_stripped_leaf(files.input) + "." + job.writer.kind->extension);
    return files;
}

static std::vector<Line> lines_of(const Export& job, const Files& files, const std::string& base) {
    if (job.kind() == TRANS_2d) return lines_of_2d(job, files, base);
    return {translator_line(Line().word(job.translator.command), job.kind(), files)};
}

// ---- Parts of the vault ----
// The translators know nothing of it: they get files of the part and its components, until they have read them.
namespace {
class VaultFiles {
public:
    explicit VaultFiles(std::string folder) : m_folder(std::move(folder)) {}
    VaultFiles(const VaultFiles&) = delete;
    ~VaultFiles() {
        if (!m_parts.empty()) CFI_delete_directory(m_folder);
    }

    int write(const std::string& part, std::string* file) {  // 0, or an error code
        if (const int error = CFI_create_directory(m_folder)) return error;
        *file = place(part);
        const auto lead = [this](const std::string& other) { return place(other); };
        for (std::size_t i = 0; i < m_parts.size(); ++i) {
            const std::string from = m_parts[i], to = m_files.at(from);
            const int error = PART_copy_file(from, to, lead);
            if (error && from == part) return error;  // of a component, the translator tells that it is missing
        }
        return 0;
    }

private:
    std::string place(const std::string& part) {
        if (!VAULT_is_managed_name(part)) return part;
        const auto [entry, is_new] = m_files.try_emplace(part);
        if (!is_new) return entry->second;
        const std::string name = CFI_make_filename(PART_get_stripped_leaf(part));
        const auto is_taken = [&](const std::string& file) {
            return std::ranges::any_of(m_files, [&](const auto& known) { return known.second == file; });
        };
        std::string file = CFI_merge_filespec(m_folder, name, CFI_part);
        for (int number = 2; is_taken(file); ++number)
            file = CFI_merge_filespec(m_folder, name + "_" + std::to_string(number), CFI_part);
        m_parts.push_back(part);
        return entry->second = file;
    }

    const std::string m_folder;
    std::vector<std::string> m_parts;
    std::map<std::string, std::string> m_files;  // by their parts
};
}  // namespace

// ---- The job ----
// It translates the part as it is now, not what is saved while it goes on; and it replaces no file that another session
// has written since the user agreed.
namespace {
class Reading {
public:
    Reading(const std::string& base, const Export& job) : m_sign(base + ".reading") {
        CFI_replace_file(m_sign, "");
        ENV_set_variable(CFI_reading_sign, m_sign.c_str());
        ENV_set_variable(CFI_output_stamp, job.output_stamp.empty() ? nullptr : job.output_stamp.c_str());
        ENV_set_variable(PART_search_variable, PART_write_search().c_str());
    }
    Reading(const Reading&) = delete;
    ~Reading() {
        ENV_set_variable(CFI_reading_sign, nullptr);
        ENV_set_variable(CFI_output_stamp, nullptr);
        ENV_set_variable(PART_search_variable, nullptr);
        CFI_delete_file(m_sign);
    }
    void wait() const { CFI_wait_for_reading(m_sign); }

private:
    const std::string m_sign;
};
}  // namespace

// A whole part is translated from its file, which may lack what the user sees.
static bool is_file_ready(const Export& job) {
    const tag_t open = PART_ask_part_of_filename(job.part);
    return !open || job.temporary.loaded || TransPartAskModified(open) != MT_CANCEL;
}

// Another session may have saved the files since the user was asked. From here on it waits, until they are read.
static bool hold_files(const Export& job, std::list<CFI_turn>* turns) {
    const tag_t open = PART_ask_part_of_filename(job.part);
    if (!open || job.temporary.loaded) return true;
    std::vector<tag_t> parts = ask_parts_read(open);
    std::erase_if(parts, [](tag_t part) { return VAULT_is_managed_name(PART_ask_filename_of_part(part)); });
    for (;;) {
        *turns = PART_take_turns(parts);
        if (std::ranges::none_of(parts, PART_is_file_changed_again)) return true;
        turns->clear();
        if (!is_file_ready(job)) return false;
    }
}

// ---- What the user is asked before ----
static bool has_source(const Export& job) {
    if (job.has_selection()) return true;
    if (job.part.empty()) {
        show_error("Export Objects", {"No part specified"});
        return false;
    }
    return job.source == Export::existing_part || job.kind() == TRANS_heal ||
           confirm(
               "No Objects Selected",
               {"You have not selected any objects to translate.", "Do you want to translate the entire work part?"},
               "&Yes", "&No");
}

static bool wants_part_as_component(const Export& job) {
    return !job.drawings.empty() &&
           confirm("Drawing Associativity",
                   {"To preserve drawing associativity to geometry in this part,\nyou should add the current part as a "
                    "component of the new part.",
                    "Choose OK to preserve drawing associativity or\nCancel to export to a new piece part."},
                   "OK");
}

// ---- The script ----
static bool write_script_for(const Export& job, const Files& files, const std::string& base, bool as_component) {
    return write_script(lines_of(job, files, base), base, job.has_selection(), is_managed() && as_component,
                        as_component ? CFI_split_filespec(job.part).directory : "");
}

static void show_script(const Export& job, const std::string& base, bool as_component) {
    if (!write_script_for(job, files_of(job, job.part, base), base, as_component)) return;
    TransShowFile("View Command", base + ".cmd", false);
    delete_script(base);
}

static void submit(const Export& job, const std::string& base, bool as_component) {
    const bool selected = job.has_selection();
    if (selected && !base.empty() && !export_selection(job, base + ".prt", as_component)) return delete_script(base);
    VaultFiles vault_files(base + "_parts");
    std::string input = job.part;
    if (!selected && !base.empty() && VAULT_is_managed_name(job.part))
        if (const int error = vault_files.write(job.part, &input))
            return show_error("Export Objects", {ERROR_decode(error), PART_name_for_display(PART_leaf_name, job.part)});
    const Files files = files_of(job, input, base);
    if (!write_script_for(job, files, base, as_component)) return;

    std::list<CFI_turn> turns;
    if (!selected && !hold_files(job, &turns)) return delete_script(base);
    const Reading reading(base, job);
    if (!start_script(base, false, files)) return;
    reading.wait();
    turns.clear();
    mtStatusAreaImmediate("Export translation job submitted");
    MT_notice(MT_information_notice, "Export Translation Job", {"Export translation job submitted."});
    MODL_when_submitted().tell(PART_ask_part_of_filename(job.part),
                               std::vector(job.objects.begin(), job.objects.end()));
}

void QDS::Trans::run_export(const Export& job, bool only_show) {
    if (!has_source(job)) return;
    const bool reads_file = !job.has_selection() || job.source == Export::existing_part;
    if (reads_file && !only_show && !is_file_ready(job)) return;
    if (job.kind() == TRANS_heal) return heal_copy(job);

    const std::string base = script_base(CFI_create_unique_filename());
    const bool as_component = wants_part_as_component(job);
    if (only_show) return show_script(job, base, as_component);
    if (as_component && !reads_file && !is_file_ready(job)) return;
    submit(job, base, as_component);
}
