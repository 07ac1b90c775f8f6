// A plate with many holes: one of them changes, or the change is undone.
#include <benchmark/benchmark.h>

#include "featureops/modl.h"
#include "modelstore/update.h"
#include "undoledger/undo.h"

using QDS::EXP_generic;

static MODL_feature* make(tag_t part, const char* type, const std::vector<MODL_feature*>& parents,
                          const std::vector<std::pair<const char*, double>>& parameters) {
    static int last_name = 0;
    MODL_feature* feature = MODL_create_feature(part, type, type, parents);
    for (const auto& [role, value] : parameters) {
        const std::string name = role + std::to_string(++last_name);
        feature->AddParameter(role, EXP_create(part, name, std::to_string(value)));
    }
    return feature;
}

static void ChangeAHole(benchmark::State& state) {
    const tag_t part = PART_create("plate", "", PART_metric);
    MODL_feature* sketch = make(part, "Sketch", {}, {{"width", 1000}, {"depth", 1000}});
    MODL_feature* plate = make(part, "Extrude", {sketch}, {{"height", 10}});
    MODL_feature* hole = nullptr;
    for (int i = 0; i < state.range(0); ++i)
        hole = make(part, "Hole", {plate},
                    {{"diameter", 5}, {"depth", 5}, {"x", 10 + 10 * (i % 98)}, {"y", 10 + 10 * (i / 98)}});
    UPDATE_do_update();
    auto* diameter = static_cast<EXP_generic*>(hole->GetExpressions()[0]);
    for (auto _ : state) {
        UNDO_change change("Change");  // undone at its end
        EXP_edit(diameter, "6");
        if (UPDATE_do_update()) state.SkipWithError("The hole can't be cut.");
    }
    PART_close(part);
}
BENCHMARK(ChangeAHole)->Arg(1)->Arg(10)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
