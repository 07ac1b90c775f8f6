// A round trip of a STEP file: through the dialogs, and by the kernel alone.
#include <benchmark/benchmark.h>

#include "application/translators/installation.h"
#include "bench/steps.h"
#include "corebase/batch.h"
#include "corebase/cfi.h"
#include "corebase/env.h"
#include "modelstore/part_file.h"
#include "qdutilsint/translators/trans.h"
#include "widgetry/dialogs/mt_input.h"
#include "zelt/exchange.h"

using namespace QDS;

namespace {

// Takes one STEP file in and writes it out again, in two ways that can be compared.
// ThroughTheDialogs copies it to a folder of its own, imports it into a new part and exports that,
// with a Steps object giving the user's answers. ByTheKernelAlone reads and writes the same
// contents in memory. Both are measured in real time, which also counts what happens outside this
// process's own CPU time.
const std::string sample = "/usr/share/opencascade/data/step/linkrods.step";

void ThroughTheDialogs(benchmark::State& state) {
    // Two levels above the executable: for /build/bench/run this is /build, and the base directory
    // becomes /build/application.
    const auto build = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
    ENV_set_variable("QDII_BASE_DIR", (build / "application").c_str());
    set_translator_variables();
    // One name for all rounds. Each round makes the folder and deletes it again, so no file of an
    // earlier export is in the way.
    const std::string folder = CFI_merge_filespec(CFI_ask_temporary_directory(), CFI_create_unique_filename());
    for (auto _ : state) {
        CFI_create_directory(folder);
        CFI_set_default_directory(folder);
        CFI_copy_file(sample, folder + "/in.stp");  // the export goes beside it
        const tag_t part = PART_create("trip", (folder + "/trip.prt").c_str(), PART_metric);
        CONTEXT_set_root_part(part);
        // Both dialogs draw on this one list, in this order. A new object in each round starts
        // again at the first line, and its end gives UI_user back.
        const Steps user({"press OK", "set File Name " + folder + "/in.stp", "press OK", "press OK", "press OK",
                          "press Yes", "press Yes", "press OK"});
        TRANS_import_dialog(TRANS_step_214);
        TRANS_export_dialog(TRANS_step_214);
        if (CFI_ask_script_jobs(true).failed) state.SkipWithError("The export has failed.");
        // The part's file is in the folder, so the part is closed before the folder goes.
        PART_close(part);
        CFI_delete_directory(folder);
    }
}

void ByTheKernelAlone(benchmark::State& state) {
    std::string contents;
    // Read once, ahead of the loop, so the disk is not part of the kernel's time.
    CFI_read_file(sample, &contents);
    for (auto _ : state)
        if (!Zelt::write(Zelt::step_214, "trip", *Zelt::read(Zelt::step_214, contents)))
            state.SkipWithError("It has failed.");
}

}  // namespace

BENCHMARK(ThroughTheDialogs)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(ByTheKernelAlone)->UseRealTime()->Unit(benchmark::kMillisecond);
