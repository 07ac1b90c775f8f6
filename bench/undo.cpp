// One change, its update and its undo, on the road that the application takes: it must cost what it changes, however
// large the part is.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include "application/dlog_comp/edit_parameters.h"
#include "application/edit/delete_command.h"
#include "featureops/modl.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "scriptrec/expression.h"
#include "undoledger/undo.h"
#include "userwords/user.h"

namespace {

// Times a change to a part full of points together with its update and its undo. Points builds the
// part, measure hands its features to a change, and repeat makes that change, undoes it and clears
// up, so each round begins with the same model. Changes of parameters go through the real dialog,
// answered by a UI_source inside edit. How the points are linked decides how far a change spreads:
// to few others when loose, or down the whole chain. The deletion of a used expression and the
// count of memory have loops of their own.
enum Links {
    loose,   // each point by itself, ten on each parent
    chained  // each point stands on the one before, and its formula uses that one's
};

class Points {
public:
    Points(long count, Links links) {
        // The comma gives the static a value after the call, so the registration runs for the
        // first Points and not for later ones.
        [[maybe_unused]] static const bool once = (DLOG_register_ui_component(), true);
        CONTEXT_set_root_part(m_part);
        for (long i = 0; i < count; ++i) {
            std::vector<MODL_feature*> parents;
            // Point 0 has no parent. When loose, point 25 stands on point 2; when chained, on
            // point 24. Either index is below i, so the parent has been made already.
            if (i) parents.push_back(all[links == chained ? i - 1 : i / 10]);
            // When chained, p1 is "p0", p2 is "p1" and so on, so a new value of p0 reaches them
            // all. When loose, each formula is a plain "1" and reaches no other expression.
            const std::string formula = !i || links == loose ? "1" : name(i - 1);
            all.push_back(MODL_create_feature(m_part, "Point", "Point", parents));
            all.back()->AddParameter("x", EXP_create(m_part, name(i), formula));
        }
        // One update for all points, ahead of any timing.
        UPDATE_do_update();
    }
    ~Points() {
        PART_close(m_part);
        OM_sweep();
    }
    static std::string name(long number) { return "p" + std::to_string(number); }

    std::vector<MODL_feature*> all;

private:
    const tag_t m_part = PART_create("bench", "", PART_metric);
};

void edit(FEATURE_RECORD* feature, const std::string& command) {
    struct User final : UI_source {
        std::string command;
        bool step() override {
            // Says the change and OK in one step, so one call of step() is enough to answer the
            // dialog.
            UI_do(command);
            UI_do("press OK");
            return true;
        }
    } user;
    // Set afterwards because User has virtual functions and so can't be initialized with a list of
    // its members.
    user.command = command;
    UI_source* const before = std::exchange(UI_user, &user);
    edit_parameters(feature);
    // The user is local to this call, so the former source has to be back before it ends.
    UI_user = before;
}

template <class Change> void repeat(benchmark::State& state, Change change) {
    const auto once = [&] {
        change();
        // An empty answer means that there was no change to undo. Without this test, a change that
        // fails would look very fast. If it happens in the first call below, the loop doesn't run
        // at all.
        if (UNDO_undo_latest().empty()) state.SkipWithError("Nothing was changed.");
        UI_take_answers();
        OM_sweep();
    };
    once();  // the first dialog fills the dictionaries, the first undo lets go of parts closed before
    for (auto _ : state) once();
}
template <class Change> void measure(benchmark::State& state, Links links, Change change) {
    const Points points(state.range(0), links);
    repeat(state, [&] { change(points.all); });
}

// ---- The same at every size ----
void rename_one(benchmark::State& state) {
    measure(state, loose, [](auto& all) { edit(all.back(), "set Name Mark"); });
}
void edit_one(benchmark::State& state) {
    // The last point's own expression: with 1000 points the user says "set p999 2", where it was
    // 1.
    measure(state, loose, [](auto& all) { edit(all.back(), "set " + Points::name(all.size() - 1) + " 2"); });
}
void delete_one(benchmark::State& state) {
    // The same pointers are used again in the next round, so the undo has to bring back the very
    // feature that was deleted.
    measure(state, loose, [](auto& all) { delete_objects({all.back()->tag()}); });
}
void delete_body(benchmark::State& state) {
    const Points points(state.range(0), loose);
    // The part is private to Points, but its constructor has made it the root part.
    const tag_t part = CONTEXT_ask_root_part();
    // Has no parents and no children among the points, so their number should not matter to its
    // deletion.
    MODL_feature* block = MODL_create_feature(part, "Block", "Block", {});
    for (const char* role : {"width", "depth", "height"}) block->AddParameter(role, EXP_create(part, role, "10"));
    UPDATE_do_update();
    repeat(state, [&] { delete_objects({block->tag()}); });
}
void rename_end_of_chain(benchmark::State& state) {
    measure(state, chained, [](auto& all) { edit(all.back(), "set Name Mark"); });
}

// ---- Linear ----
void new_formula_at_end_of_chain(benchmark::State& state) {  // as OK stores it
    measure(state, chained, [](auto& all) {
        UNDO_change change("Edit Parameters");
        // With 1000 points p999 changes from "p998" to "2 * p998".
        const std::string formula = "2 * " + Points::name(all.size() - 2);
        const tag_t expression = all.back()->GetExpressions()[0]->tag();
        // Both calls answer 0 on success. If either fails, the change is not kept and undoes
        // itself, and repeat then finds nothing to undo and reports it.
        if (!OrvaneOpen::Expression.EditWithUnits(expression, NULL_TAG, formula.c_str(), nullptr) &&
            !UPDATE_do_update())
            change.keep();
    });
}
void edit_head_of_chain(benchmark::State& state) {
    // The whole chain depends on p0 by its formulas, so all points have to be computed again.
    measure(state, chained, [](auto& all) { edit(all.front(), "set p0 2"); });
}
void delete_head_of_chain(benchmark::State& state) {
    measure(state, chained, [](auto& all) { delete_objects({all.front()->tag()}); });
}
void delete_used_expression(benchmark::State& state) {
    const tag_t part = PART_create("bench", "", PART_metric);
    const tag_t used = EXP_create(part, "used", "1")->tag();
    // All of these have the formula "used", so deleting that one expression concerns every one of
    // them.
    for (long i = 0; i < state.range(0); ++i) EXP_create(part, Points::name(i), "used");
    UPDATE_do_update();
    for (auto _ : state) {
        // The tag is taken once, before the loop, so the undo has to give the expression back
        // under the same tag.
        if (delete_objects({used})) state.SkipWithError("It can't be deleted.");
        UNDO_undo_latest();
    }
    PART_close(part);
    OM_sweep();
}

void memory_per_feature(benchmark::State& state) {  // with its expression and its point
    // Bytes in use on the heap plus those in blocks that malloc maps separately. Large vectors may
    // be in the latter, so the first number alone would miss them.
    const auto heap = [] { return mallinfo2().uordblks + mallinfo2().hblkhd; };
    for (auto _ : state) {
        const auto before = heap();
        const Points points(state.range(0), loose);
        // Read while the points are still alive. Each round writes the counter anew, so the last
        // one is reported.
        state.counters["bytes"] = static_cast<double>(heap() - before) / state.range(0);
    }
}

void sizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMicrosecond);
}
BENCHMARK(rename_one)->Apply(sizes);
BENCHMARK(edit_one)->Apply(sizes);
BENCHMARK(delete_one)->Apply(sizes);
BENCHMARK(delete_body)->Apply(sizes);
BENCHMARK(rename_end_of_chain)->Apply(sizes);
BENCHMARK(new_formula_at_end_of_chain)->Apply(sizes);
BENCHMARK(edit_head_of_chain)->Apply(sizes);
BENCHMARK(delete_head_of_chain)->Apply(sizes);
BENCHMARK(delete_used_expression)->Apply(sizes);
BENCHMARK(memory_per_feature)->Apply(sizes);

}  // namespace
