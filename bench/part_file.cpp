// Saving and opening parts and assemblies, and moving about in an assembly.
#include <benchmark/benchmark.h>

#include "corebase/cfi.h"
#include "featureops/modl.h"
#include "modelstore/part_close.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "qdutilsint/previews/ui_prev.h"
#include "undoledger/undo.h"

using benchmark::State;

namespace {

// Takes its files and parts with it.
struct Folder {
    Folder() { CFI_create_directory(path); }
    // The parts go first, as their files lie in the directory that is then deleted.
    ~Folder() {
        close_all();
        CFI_delete_directory(path);
    }
    // Closes all parts of the session, not just those of one folder, so no two folders with open
    // parts should be in use at once.
    static void close_all() {
        for (const tag_t part : PART_ask_parts()) PART_close(part);
        UPDATE_do_update();
        OM_sweep();
    }
    // The file is named after the part: "top" becomes top.prt, the one that Open and
    // ReadThePreview read back.
    tag_t create(const std::string& name) const {
        return PART_create(name.c_str(), (path + "/" + name + ".prt").c_str(), PART_metric);
    }
    // Must stay ahead of top, which is built from it: members are initialised in the order of
    // their declaration. Both are ready when the constructor's body makes the directory.
    const std::string path = CFI_ask_temporary_directory() + "/" + CFI_create_unique_filename();
    const std::string top = path + "/top.prt";
};

// Each formula refers to the one at half its index: e1 is e0 + 1, e2 and e3 are e1 + 1. Chains
// stay short that way; e999 is ten steps from e0 and has the value 11.
tag_t make_expressions(const Folder& folder, long count) {
    const tag_t part = folder.create("top");
    for (long i = 0; i < count; ++i)
        EXP_create(part, "e" + std::to_string(i), i ? "e" + std::to_string(i / 2) + " + 1" : "1");
    return part;
}

// All blocks take their three sizes from the same expression, so the bodies grow in number but the
// expressions made here don't.
tag_t make_bodies(const Folder& folder, long count) {
    const tag_t part = folder.create("top");
    QDS::EXP_generic* size = EXP_create(part, "size", "5");
    for (long i = 0; i < count; ++i) {
        MODL_feature* block = MODL_create_feature(part, "Block", "Block");
        for (const char* role : {"width", "depth", "height"}) block->AddParameter(role, size);
    }
    return part;
}

tag_t make_assembly(const Folder& folder, long count) {  // every part is used ten times
    const tag_t top = folder.create("top");
    tag_t part = NULL_TAG;
    for (long i = 0; i < count; ++i) {
        // A new part at 0, 10, 20 and so on: a hundred components come from ten parts, each with a
        // file of its own.
        if (i % 10 == 0) part = folder.create("part" + std::to_string(i));
        if (OCC_add_instance(top, part, {{static_cast<double>(i), 0, 0}})) return NULL_TAG;
    }
    return top;
}

// Saves the components' parts along with the top one, then leaves nothing open, so what follows
// has to go to the files.
void save_and_close(State& state) {
    if (!PART_save_modified(PART_ask_parts()).failed.empty()) state.SkipWithError("The parts can't be saved.");
    Folder::close_all();
}

void Save(State& state) {
    const Folder folder;
    const tag_t part = make_expressions(folder, state.range(0));
    // Done ahead of the loop, so that only the saving is timed.
    UPDATE_do_update();
    for (auto _ : state)
        if (PART_save(part)) state.SkipWithError("The part can't be saved.");
}

// With all its components asked for, as a navigator would.
void Open(State& state, tag_t (*make)(const Folder&, long)) {
    const Folder folder;
    // Whatever is passed as make has to create a part named "top", because that file is opened
    // below.
    make(folder, state.range(0));
    save_and_close(state);
    for (auto _ : state) {
        tag_t part = NULL_TAG;
        if (BASE_open_part(folder.top, &part, nullptr)) state.SkipWithError("The part can't be opened.");
        benchmark::DoNotOptimize(OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(part)));
        state.PauseTiming();
        // Without this the next iteration would find the parts already open.
        Folder::close_all();
        state.ResumeTiming();
    }
}

void Close(State& state) {  // with all its components
    for (auto _ : state) {
        state.PauseTiming();
        const Folder folder;
        // An assembly can be closed just once, so each iteration builds its own while the clock
        // stands.
        const tag_t top = make_assembly(folder, state.range(0));
        state.ResumeTiming();
        PART_close_with_components(top);
    }
}

void ReadThePreview(State& state) {
    const Folder folder;
    CONTEXT_set_root_part(make_expressions(folder, state.range(0)));
    // Comes before the saving, which puts the preview into the file that the loop reads.
    UI_PREV_generate_udf_preview(CONTEXT_ask_root_part());
    save_and_close(state);
    for (auto _ : state) {
        UI_PREV_image_t* image = nullptr;
        if (UI_PREV_read_preview_image(folder.top.c_str(), &image)) state.SkipWithError("It can't be read.");
        UI_PREV_free_image(image);
    }
}

void ChangeTheWorkPart(State& state) {  // by its component, by the part, and back
    const Folder folder;
    const tag_t top = make_assembly(folder, state.range(0));
    CONTEXT_set_root_part(top);
    const std::vector<tag_t> components = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(top));
    for (auto _ : state) {
        CONTEXT_set_work_occ(components.front());
        CONTEXT_set_work_part(OCC_ask_prototype_of_occ(components.back()));
        // Back to the top part, so each iteration begins with the same work part.
        CONTEXT_set_work_part(top);
    }
}

}  // namespace

constexpr auto ms = benchmark::kMillisecond;
BENCHMARK(Save)->RangeMultiplier(10)->Range(1000, 100'000)->Unit(ms);
BENCHMARK_CAPTURE(Open, expressions, make_expressions)->RangeMultiplier(10)->Range(1000, 100'000)->Unit(ms);
BENCHMARK_CAPTURE(Open, bodies, make_bodies)->RangeMultiplier(10)->Range(10, 1000)->Unit(ms);
BENCHMARK_CAPTURE(Open, components, make_assembly)->RangeMultiplier(10)->Range(100, 10'000)->Unit(ms);
BENCHMARK(Close)->RangeMultiplier(10)->Range(1000, 100'000)->Unit(ms);
BENCHMARK(ReadThePreview)->RangeMultiplier(10)->Range(1000, 100'000)->Unit(ms);
// No unit is given, so the times are in nanoseconds, the library's default.
BENCHMARK(ChangeTheWorkPart)->RangeMultiplier(10)->Range(100, 10'000);
