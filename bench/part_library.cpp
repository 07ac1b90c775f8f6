// A part library of a thousand classes with a hundred parts each, and one class that has as many by itself.
#include <benchmark/benchmark.h>

#include <cstdlib>

#include "partbase/new_library.h"
#include "qdutilsint/part_library/class_selection.h"
#include "qdutilsint/part_library/search_criteria.h"
#include "qdutilsint/part_library/search_results.h"
#include "userwords/user.h"

using namespace QDS;

namespace {

// Writes one library to a temporary folder and times three things on it: opening the class
// selection, counting by conditions and showing all records found. The library is built when it is
// first asked for and then shared, so a benchmark asks for it ahead of its loop to keep the
// building out of its time. Dialogs wait for a user, whom Presses stands in for: one must be alive
// while a dialog runs.
DBC_new_class_s describe(const std::string& name, const std::string& parent, int parts) {
    DBC_new_class_s described{
        name, name, parent, {{"length", "Length", 'd', true}, {"width", "Width", 'd', true}, {"material", "Material"}}};
    // Lengths and widths repeat at different intervals, so a pair comes again only after 97 * 89 =
    // 8633 parts. Part 100 has length 3, width 11 and is of brass.
    constexpr int lengths = 97, widths = 89;
    for (int i = 0; i < parts; ++i)
        described.records.push_back(
            {"Part " + std::to_string(i),
             "part.prt",
             {std::to_string(i % lengths), std::to_string(i % widths), i % 2 ? "Steel" : "Brass"}});
    return described;
}

const std::filesystem::path& ask_library() {
    static const std::filesystem::path folder = [] {
        // mkdtemp writes the name it chose over the six X, so it needs a string that can be
        // changed.
        std::string name = (std::filesystem::temp_directory_path() / "orvane-bench-XXXXXX").string();
        const std::filesystem::path made = mkdtemp(name.data());
        constexpr int groups = 10, classes = 100, parts = 100, all = 100000;
        std::vector<DBC_new_class_s> library;
        for (int group = 0; group < groups; ++group) {
            // A group and its hundred classes take 101 places, so group 2 stands at 2 * 101 = 202.
            // That is where its classes look up their parent's name.
            library.push_back({"group " + std::to_string(group), "Group"});
            for (int i = 0; i < classes; ++i)
                library.push_back(describe("class " + std::to_string(group * classes + i),
                                           library[group * (classes + 1)].name, parts));
        }
        // Stands outside the groups and has as many parts as the thousand classes together.
        library.push_back(describe("all", "", all));
        DBC_write_library(made, library);
        std::atexit([] { std::filesystem::remove_all(ask_library()); });
        return made;
    }();
    return folder;
}

// Whoever sits in front of the dialog presses a button at once.
struct Presses : UI_source {
    // There is one place for a user: a second object would take it over, and the end of either
    // empties it.
    explicit Presses(int button) : button(button) { UI_user = this; }
    ~Presses() override { UI_user = nullptr; }
    bool step() override {
        // Takes the first dialog in reach, so there has to be one when this is called.
        MT_press_button(MT_dialogs_in_reach().front().get(), button);
        return true;
    }
    int button;
};

void open_classes(benchmark::State& state) {
    ask_library();
    const Presses cancel(MT_CANCEL_BUTTON);
    for (auto _ : state) {
        // Opened anew in each iteration, so this is part of the time.
        DBC library(ask_library());
        // The last class of the last group is selected beforehand. Its name is borrowed from the
        // library, which must outlive the dialog.
        ui_lib_class_sel_data_s record{.dbc = &library, .selected_class = library.FindClass("class 999")->name.c_str()};
        UI_LIB_class_sel_dialog(&record, nullptr);
    }
    OM_sweep();
}
BENCHMARK(open_classes)->Unit(benchmark::kMillisecond);

void count(benchmark::State& state) {
    const DBC library(ask_library());
    QRY* query = QRY_transFactory::transient_query();
    // Lengths run from 0 to 96 and widths from 0 to 88, so the first condition keeps 77 of 97
    // lengths and the second 50 of 89 widths.
    for (const char* condition : {"[length]>=20", "[width]<50", "[material]~st*"}) query->AddCondition(condition);
    for (auto _ : state) benchmark::DoNotOptimize(query->Count(&library, "all"));
    OM_delete_object(query);
}
BENCHMARK(count)->Unit(benchmark::kMillisecond);

void show_all_records(benchmark::State& state) {
    DBC library(ask_library());
    QRY* query = QRY_transFactory::transient_query();
    const Presses cancel(MT_CANCEL_BUTTON);
    for (auto _ : state) {
        // The query has no conditions here. The result is owned by this iteration and is still
        // there while the dialog shows it.
        const std::unique_ptr<RSET> found(query->Execute(&library, "all"));
        ui_lib_search_res_data_s record{.rset = found.get(), .dbc = &library};
        char** keys = nullptr;
        UI_LIB_search_res_dialog(&record, true, &keys);
        state.PauseTiming();
        OM_sweep();
        state.ResumeTiming();
    }
    OM_delete_object(query);
}
BENCHMARK(show_all_records)->Unit(benchmark::kMillisecond);

}  // namespace
