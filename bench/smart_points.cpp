// Associative points: making one and moving a parent cost what they touch, however large the part is.
#include <benchmark/benchmark.h>

#include "modelstore/update.h"
#include "qdutilsint/point/creators.h"
#include "scriptrec/point.h"
#include "spacework/point_methods.h"
#include "undoledger/undo.h"

using QDS::Math::Point3;

namespace {

// So many offset points: in chains of a given length, each of which begins at a fixed point.
class Chains {
public:
    Chains(long points, long length) {
        CONTEXT_set_root_part(m_part);
        tag_t step;
        check(SO_create_fixed(m_part, QDS::Math::Vector3{1, 0, 0}, &step));
        for (long i = 0; i < points; ++i) {
            if (i % length == 0) {
                check(SO_create_fixed(m_part, Point3(), &head));
                SO_set_internal(tail = head, false);
            }
            check(SO_create(m_part, POINT_offset_parms{step, tail}, SO_after_modeling, &tail));
            SO_set_internal(tail, false);
        }
        check(UPDATE_do_update());
    }
    ~Chains() {
        PART_close(m_part);
        OM_sweep();
    }
    static void check(int error) {
        if (error) SO_fail(error);
    }

    tag_t head = NULL_TAG, tail = NULL_TAG;  // of the last chain

private:
    const tag_t m_part = PART_create("bench", "", PART_metric);
};

// Each is done, updated and undone.
template <class Change> void measure(benchmark::State& state, Change change) {
    for (auto _ : state) {
        {
            const UNDO_change undone("Change");
            change();
        }
        Chains::check(UPDATE_do_update());
        JAM_ask_journal().clear();
        OM_sweep();
    }
}

constexpr long short_chain = 10;

void make_point(benchmark::State& state) {  // a copy of a picked point, offset by three formulas, as the dialog does it
    const Chains chains(state.range(0), short_chain);
    measure(state, [&] {
        UI_POINT_frame_s frame;
        UI_POINT_init_options(&frame);
        frame.in_dialog = frame.cursor_smart_point = true;
        frame.types_allowed = UI_POINT_ASSOCIATIVE_ONLY;
        POINT_existing_pt(&frame, chains.tail, RM_point, nullptr);
        frame.offset_base = frame.pt_tag;
        POINT_rect_offset_data(&frame, nullptr);
        Chains::check(OrvaneOpen::SmartObject.SetVisibility.journalled(frame.pt_tag, true));
        Chains::check(UPDATE_do_update());
    });
}

void move_head(benchmark::State& state, long length) {
    const Chains chains(state.range(0), length);
    measure(state, [&] {
        Chains::check(OrvaneOpen::Point.SetCoordinates.journalled(chains.head, {0, 1, 0}));
        Chains::check(UPDATE_do_update());
        if (ES_ask_coordinates_of_point(chains.tail).y != 1) state.SkipWithError("The chain has not followed.");
    });
}
void move_parent_of_ten(benchmark::State& state) { move_head(state, short_chain); }
void move_parent_of_all(benchmark::State& state) { move_head(state, state.range(0)); }  // linear

void sizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMicrosecond);
}
BENCHMARK(make_point)->Apply(sizes);
BENCHMARK(move_parent_of_ten)->Apply(sizes);
BENCHMARK(move_parent_of_all)->Apply(sizes);

}  // namespace
