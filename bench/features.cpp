// The dialogs that list features: opening, filtering and selecting all are linear; giving a name isn't.
#include <benchmark/benchmark.h>

#include <numeric>

#include "corebase/sm.h"
#include "featureops/browse.h"
#include "modelstore/update.h"
#include "qdutilsint/features/feature_selection.h"
#include "qdutilsint/features/rename.h"
#include "qdutilsint/information/feature_browser.h"
#include "undoledger/undo.h"
#include "userwords/user.h"
#include "widgetry/dialogs/mt_input.h"

namespace {

// Times dialogs over a part full of sketches, with a scripted user in place of a person. Features
// builds the part and keeps its User in the global UI_user for as long as it lives; each benchmark
// supplies the script. A call of step() runs one entry and wraps round at the end, so the script
// must not be empty and must match what one round asks for, or the next round begins in the middle
// of it.
struct User final : UI_source {
    std::vector<std::function<void()>> steps;
    std::size_t next = 0;
    bool step() override {
        steps[next++ % steps.size()]();
        return true;
    }
};
// Keeps the pointer and not the text, so the words must outlive the function that is returned, as
// string literals do.
std::function<void()> say(const char* words) {
    return [words] { UI_do(words); };
}

// A part of so many features, in each of whose dialogs the user does the same.
class Features {
public:
    // The user is already installed when this body runs but has no steps until its last line, so
    // nothing in between may ask for one: step() would divide by zero.
    Features(benchmark::State& state, std::vector<std::function<void()>> steps) : m_state(state) {
        CONTEXT_set_root_part(m_part);
        for (long i = 0; i < state.range(0); ++i)
            last = FREC_create(m_part, "Sketch", ("Sketch(" + std::to_string(i + 1) + ")").c_str());
        UPDATE_do_update();
        m_user.steps = std::move(steps);
    }
    // Puts the former user back first, since m_user dies with this object.
    ~Features() {
        UI_user = m_before;
        m_state.SetComplexityN(m_state.range(0));
        PART_close(m_part);
        OM_sweep();
    }
    const FEATURE_RECORD* last = nullptr;

private:
    benchmark::State& m_state;
    const tag_t m_part = PART_create("bench", "", PART_metric);
    User m_user;
    UI_source* const m_before = std::exchange(UI_user, &m_user);
};

void browse(benchmark::State& state) {
    const Features features(state, {say("set Filter *9*"), say("press Cancel")});
    for (auto _ : state) {
        int response = 0;
        UI_MODL_browse_feature(&response);
        UI_take_answers();
    }
}

// A negative mode asks for all features, any other for a list of just the one given. The list is
// made with new and handed over through the pointer.
void offer(int mode, void* feature, QDS::CM_LIST** list, int*) {
    *list = new QDS::CM_LIST(mode < 0 ? MODL_ask_browse_features(CONTEXT_ask_work_part())
                                      : QDS::CM_LIST{static_cast<FEATURE_RECORD*>(feature)});
}
void choose(benchmark::State& state, std::vector<std::function<void()>> steps) {
    const Features features(state, std::move(steps));
    for (auto _ : state) {
        // Set anew in each round, so that nothing written into the buffers carries over to the
        // next.
        char title[] = "Features", filter[400] = "*";
        FEATURE_RECORD** chosen = nullptr;
        int count = 0, response = 0;
        UI_MODL_frec_selection(title, title, title, offer, nullptr, nullptr, 0, filter, &chosen, &count, &response);
        SM_free(chosen);
        UI_take_answers();
    }
}
void filter(benchmark::State& state) { choose(state, {say("set Filter *9*"), say("press Cancel")}); }
void select_all(benchmark::State& state) {
    // Looks up the front dialog, so it works only as a step, while the dialog is open. For 1,000
    // features the rows are 0 to 999.
    const auto select = [&] {
        std::vector<int> rows(state.range(0));
        std::iota(rows.begin(), rows.end(), 0);
        MT_select_rows(MT_dialogs_in_reach().front().get(), 1, rows);
    };
    choose(state, {select, say("press OK")});
}

void rename(benchmark::State& state) {
    const Features features(state, {say("set New Feature Name Plan"), say("press OK")});
    for (auto _ : state) {
        // Going back to this mark gives the feature its old name, so that each round has something
        // to rename. Deleting the mark keeps marks from piling up.
        const int mark = UNDO_QD_set_mark(UNDO_visible, "Rename");
        if (UI_MODL_rename_feature(features.last->tag()) != MT_OK) state.SkipWithError("Nothing was renamed.");
        UPDATE_do_update();
        UNDO_QD_undo_to_mark(mark);
        UNDO_QD_delete_mark(mark);
        UI_take_answers();
    }
}

}  // namespace

#define OF_FEATURES RangeMultiplier(10)->Range(1'000, 100'000)->Unit(benchmark::kMillisecond)->Complexity()
BENCHMARK(browse)->OF_FEATURES;
BENCHMARK(filter)->OF_FEATURES;
BENCHMARK(select_all)->OF_FEATURES;
BENCHMARK(rename)->OF_FEATURES;
