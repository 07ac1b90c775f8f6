// For the benchmarks of drags: a part to drag in, and a user who does it in the dialog that comes next.
#pragma once
#include <benchmark/benchmark.h>

#include "application/sample_part.h"
#include "corebase/heap.h"
#include "modelstore/context.h"
#include "modelstore/solid.h"
#include "userwords/user.h"
#include "viewkit/disp_obj.h"

inline void say(const std::string& line) {
    UI_do(line);
    DISP_OBJ_make_display_current();
    UI_take_answers();
}

inline tag_t create_crowded_part(long points) {
    const tag_t part = create_sample_part();
    for (int i = 0; i < points; ++i) RM_create_entity(part, *QDS::Zelt::point({i % 1000 * 0.1, i / 1000 * 0.1, 0}));
    CONTEXT_set_root_part(part);
    say("view isometric");
    return part;
}

// "bytes" is what the heap has grown by over all the steps.
class Dragger final : public UI_source {
public:
    Dragger(benchmark::State& state, std::vector<std::string> taking_hold)
        : m_state(state), m_taking_hold(std::move(taking_hold)) {
        UI_user = this;
    }
    ~Dragger() override { UI_user = nullptr; }

    bool step() override {
        for (const std::string& line : m_taking_hold) say(line);
        say("move to 40,20,500");
        const long before = heap_in_use();
        int steps = 0;
        for (auto _ : m_state) say("move to 40,20," + std::to_string(100 + ++steps % 10 * 100));
        m_state.counters["bytes"] = static_cast<double>(heap_in_use() - before);
        say("release");
        say("press Cancel");
        return true;
    }

private:
    benchmark::State& m_state;
    const std::vector<std::string> m_taking_hold;
};
