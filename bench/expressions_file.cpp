// Exporting and importing expressions, through the dialogs.
#include <benchmark/benchmark.h>

#include "corebase/cfi.h"
#include "modelstore/update.h"
#include "qdutilsint/expressions/exp_files.h"
#include "qdutilsint/expressions/exp_ui_services.h"
#include "userwords/user.h"
#include "widgetry/dialogs/mt_dialog.h"
#include "widgetry/dialogs/replace_file.h"

using benchmark::State;

namespace {

// Names the file in the box that is open, and accepts it.
struct User : UI_source {
    explicit User(std::string file) : file(std::move(file)) { UI_user = this; }
    ~User() override {
        UI_user = nullptr;
        CFI_delete_file(file);
    }
    bool step() override {
        if (!MT_is_asking_to_replace()) UI_do("set File Name " + file);
        UI_do(MT_is_asking_to_replace() ? "press Yes" : "press OK");
        return true;
    }
    const std::string file;
};
std::string temporary_file() { return CFI_ask_temporary_directory() + "/" + CFI_create_unique_filename() + ".expr"; }

// One chain, the worst for whatever walks along it. By name, each stands before those that it uses: the next
// one, and the one that lies so many steps further on.
tag_t make_part(long count, long steps) {
    const auto name = [count](long number) { return "e" + std::to_string(std::min(number, count)); };
    const tag_t part = PART_create("chain", "", PART_metric);
    for (long i = count; i > 0; --i)
        EXP_create(part, name(i), i == count ? "1 // the first" : name(i + 1) + " + 1 / " + name(i + steps));
    UPDATE_do_update();
    return part;
}

void close_part(tag_t part) {
    PART_close(part);
    UPDATE_do_update();
    OM_sweep();
}

void Export(State& state) {
    const User user(temporary_file());
    const tag_t part = make_part(state.range(0), 1);
    for (auto _ : state) EXP__export(part, EXP_by_name);
    close_part(part);
}

void Import(State& state, bool replaces) {
    const User user(temporary_file());
    const tag_t source = make_part(state.range(0), 3);
    EXP__export(source, EXP_by_name);
    close_part(source);
    const tag_t part = make_part(replaces ? state.range(0) : 0, 2);
    for (auto _ : state) {
        int mark = 0;
        bool imported = false;
        EXP__import(part, &mark, &imported);
        if (!imported || UPDATE_do_update(mark)) return state.SkipWithError("The file can't be imported.");
        state.PauseTiming();
        EXP__undo_and_delete_mark(mark);
        UPDATE_do_update();
        OM_sweep();
        state.ResumeTiming();
    }
    close_part(part);
}

}  // namespace

constexpr auto ms = benchmark::kMillisecond;
BENCHMARK(Export)->RangeMultiplier(10)->Range(1000, 100'000)->Unit(ms);
BENCHMARK_CAPTURE(Import, new_ones, false)->RangeMultiplier(10)->Range(1000, 100'000)->Unit(ms);
BENCHMARK_CAPTURE(Import, other_formulas, true)->RangeMultiplier(10)->Range(1000, 100'000)->Unit(ms);
