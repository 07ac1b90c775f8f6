// Formulas as they stand in parts: taken apart when they change, evaluated at every update.
#include "modelstore/formula.h"

#include <benchmark/benchmark.h>

using QDS::Formula;

// Times parsing and evaluating separately over the same five formulas, which cover plain names,
// units, arithmetic, functions and a condition. Evaluation gets its names from scope().
static const char* const formulas[] = {"width", "2 * width + 10[mm]", "(width - 2 * rim) / (n + 1)",
                                       "sqrt(width^2 + rim^2)", "if (n > 4) (width * sin(30)) else (2[in])"};

static Formula::Scope scope() {
    static const Formula::Value width = Formula::number(120, QDS::Part::Unit::GetType("mm")),
                                rim = Formula::number(0.5, QDS::Part::Unit::GetType("in")), n = Formula::Number{6};
    // Any name but width and rim yields n, which is 6, so the condition n > 4 holds and its first
    // branch is taken. The lambda captures nothing, as the values are static, and may outlive this
    // call.
    return {.name = [](const std::string& name) { return name == "width" ? width : name == "rim" ? rim : n; }};
}

static void Parse(benchmark::State& state) {
    for (auto _ : state)
        for (const char* text : formulas) benchmark::DoNotOptimize(Formula(text));
    // Counts formulas and not rounds: five for each iteration.
    state.SetItemsProcessed(state.iterations() * std::size(formulas));
}
BENCHMARK(Parse);

static void Evaluate(benchmark::State& state) {
    const std::vector<Formula> parsed(std::begin(formulas), std::end(formulas));
    const Formula::Scope in = scope();
    for (auto _ : state)
        for (const Formula& formula : parsed) benchmark::DoNotOptimize(formula.evaluate(in));
    state.SetItemsProcessed(state.iterations() * std::size(formulas));
}
BENCHMARK(Evaluate);
