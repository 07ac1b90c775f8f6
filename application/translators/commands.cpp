// File > Import and File > Export, and what becomes of their jobs.
#include "application/command.h"
#include "application/start.h"
#include "application/translators/installation.h"
#include "corebase/batch.h"
#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/sys.h"
#include "featureops/exchange.h"
#include "qdutilsint/modeling/mod_file.h"
#include "qdutilsint/translators/trans.h"
#include "userwords/user.h"
#include "widgetry/session/evt_timeout.h"

void set_translator_variables() {
    const std::string kit = CFI_append_delimiter(SYS_ask_kit_directory());
    const std::pair<const char*, std::string> defaults[] = {{"IGES_DIR", kit + "iges/"},
                                                            {"STEP203QD_DIR", kit + "step203qd/"},
                                                            {"STEP214QD_DIR", kit + "step214qd/"},
                                                            {"QDII_TMP_DIR", CFI_ask_temporary_directory()}};
    for (const auto& [name, value] : defaults)
        if (!ENV_translate_variable(name)) ENV_set_variable(name, value.c_str());
}

static std::string describe_end(const CFI_script_jobs_s::Ended& job) {
    const std::string file = job.result.empty() ? "." : ": " + CFI_split_filespec(job.result).name + ".";
    if (!job.failed) return "A translation job has ended" + file;
    return "A translation job has failed or is incomplete" + file + " " +
           (job.lacks_log ? "Its log could not be written; the disk may be full." : "\"Review Log File\" tells why.");
}

static int failures = 0;  // since somebody has waited last

static void tell_of_ends(const CFI_script_jobs_s& jobs) {
    for (const auto& job : jobs.ended) {
        UI_print(describe_end(job));
        failures += job.failed;
    }
}

// A script fails where it has waited in vain.
static void wait_for_translations() {
    const CFI_script_jobs_s jobs = CFI_ask_script_jobs(true);
    tell_of_ends(jobs);
    if (std::exchange(failures, 0)) throw UI_refused("Not every translation has succeeded.");
    if (jobs.ended.empty()) UI_print("No translation is running.");
}

static void watch_jobs() {
    constexpr unsigned milliseconds = 500;
    EVT_add_timeout(milliseconds, [] {
        const CFI_script_jobs_s jobs = CFI_ask_script_jobs(false);
        tell_of_ends(jobs);
        return jobs.running ? milliseconds : 0;
    });
}

static const SessionStep step{{.name = "translations", .start = [] {
                                   MODL_when_submitted().add([](auto&&...) {
                                       UI_print(
                                           "The file is written in the background. Open and Import wait for it, "
                                           "and so does \"menu Wait for Translations\".");
                                   });
                               }}};

static Command offer(const std::string& menu, const std::string& name, int kind, const std::string& help) {
    const auto run = [=, dialog = menu == "Import" ? TRANS_import_dialog : TRANS_export_dialog] {
        if (menu == "Export" && mod_file_test(("Export " + name).c_str())) return;
        set_translator_variables();
        dialog(kind);
        watch_jobs();
    };
    return Command({.name = name,
                    .menu = "File > " + menu,
                    .help = help,
                    .obstacle = needs_work_part,
                    .run = run,
                    .button = menu + " " + name});
}

static const Command commands[] = {
    offer("Import", "IGES", TRANS_iges, "Reads an IGES file into the work part or a new part."),
    offer("Import", "STEP203", TRANS_step_203, "Reads a STEP AP203 file into the work part or a new part."),
    offer("Import", "STEP214", TRANS_step_214, "Reads a STEP AP214 file into the work part or a new part."),
    offer("Import", "DXF/DWG", TRANS_dxf, "Reads a drawing file, where that translator is installed."),
    offer("Import", "C4X", TRANS_c4x, "Reads a C4X file, where that translator is installed."),
    offer("Export", "IGES", TRANS_iges,
          "Writes what a part shows, or what you pick by Class Selection, as IGES, without datums, analyses, "
          "densities, subassemblies, layers and translucency."),
    offer("Export", "STEP203", TRANS_step_203,
          "Writes what a part shows, or what you pick by Class Selection, as STEP AP203, without datums, analyses, "
          "densities, layers and translucency."),
    offer("Export", "STEP214", TRANS_step_214,
          "Writes what a part shows, or what you pick by Class Selection, as STEP AP214, without datums, analyses, "
          "densities, layers and translucency."),
    offer("Export", "DXF/DWG", TRANS_dxf, "Writes a drawing file, where that translator is installed."),
    offer("Export", "C4X", TRANS_c4x, "Writes a C4X file, where that translator is installed."),
    offer("Export", "2D Exchange", TRANS_2d, "Projects a drawing or a view, where that translator is installed."),
    offer("Export", "Heal Geometry", TRANS_heal, "Saves a copy of the work part with its bodies repaired."),
    Command({.name = "Wait for Translations",
             .menu = "File",
             .help = "Waits until all files are written that are exported or translated in the background.",
             .run = wait_for_translations})};
