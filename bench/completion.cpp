// Typing completion in a part with many expressions or attributes, whose names come in sorted order.
#include <benchmark/benchmark.h>

#include <algorithm>

#include "modelstore/update.h"
#include "qdutilsint/autocomplete/attribute_dictionaries.h"
#include "qdutilsint/autocomplete/dlog_tools.h"

using namespace QDS::GatewayUI::Autocomplete;

// Measures completion against the number of names it has to search. make_part fills a new work
// part with expressions, and close_part removes it so that the sizes don't add up. Sorting the
// names gives a yardstick for building the dictionary. The keystroke benchmarks call the
// completion callback directly, with a dialog, options and a typed text prepared beforehand, and
// release these in the end.
static std::vector<QDS::EXP_generic*> make_part(long count) {
    CONTEXT_set_work_part(PART_create("bench", "", PART_metric));
    std::vector<QDS::EXP_generic*> expressions;
    // Starting at 1000000 keeps all numbers seven digits long, so the order of the names is that
    // of the numbers; otherwise p10 would come before p2.
    for (long i = 0; i < count; ++i)
        expressions.push_back(EXP_create(CONTEXT_ask_work_part(), "p" + std::to_string(1000000 + i), "1"));
    UPDATE_do_update();
    return expressions;
}
static void close_part() {
    PART_close(CONTEXT_ask_work_part());
    OM_sweep();
}

static void sort_names(benchmark::State& state) {  // to compare with
    std::vector<std::string> names;
    for (const auto* expression : make_part(state.range(0))) names.push_back(expression->GetVarName());
    for (auto _ : state) {
        // The copy is made in each pass and is part of the time; the list itself stays unsorted by
        // the loop.
        std::vector<std::string> sorted = names;
        std::ranges::sort(sorted, [](const auto& a, const auto& b) { return STR_compare_i(a, b) < 0; });
    }
    close_part();
}
BENCHMARK(sort_names)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMillisecond);

static void build_dictionary(benchmark::State& state) {
    make_part(state.range(0));
    for (auto _ : state) {
        // Without the clearing, later passes would find a dictionary that is already loaded.
        ClearDictionary(EXPRESSION);
        LoadDictionary(EXPRESSION);
    }
    close_part();
}
BENCHMARK(build_dictionary)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMillisecond);

// One more letter in the field; before it, the change has been made and the model updated.
template <void change(QDS::EXP_generic*, long)> static void keystroke(benchmark::State& state) {
    std::vector<QDS::EXP_generic*> expressions = make_part(state.range(0));
    AutocompleteOptions options;
    for (const DictionaryID id : {EXPRESSION, FUNCTION, UNIT}) options.insert(new AutocompleteOption(id, false));
    DLOG__completion_data_t data;
    // The record is given the address of the options, so they must stay alive and filled until the
    // last callback.
    DLOG_initialize_record_structure(&data, true, true, false, nullptr, nullptr, &options);
    DLOG_initialize_completion_data(&data);
    // Completion has to find the name after the operator. With seven digits per name, p100002
    // leaves room for one more: p1000020 to p1000029.
    std::string text = "2*p100002";  // ten fit
    DLG_cb_data_s* dialog = MT_create_persistent_dialog("", "", {{MT_TEXT, "Formula", &text}});
    QDUI_value_cb_s value{.reason = MT_CHANGED, .text = text};
    long round = 0;
    for (auto _ : state) {
        // Only the change and the update are left out. If the callback has to bring its dictionary
        // up to date first, that counts as part of the keystroke.
        state.PauseTiming();
        // This is p1000500, which isn't among the ten that fit, so the matches stay the same. The
        // smallest size has 1000 expressions, so the index is in range. The growing round gives
        // each rename an unused name: q1, q2 and so on.
        change(expressions[500], ++round);
        UPDATE_do_update();
        state.ResumeTiming();
        DLOG__search_completion_cb(dialog, &data, &value, false);
    }
    MT_delete_persistent_dialog(dialog);
    ClearAutocompleteOptions(options);
    close_part();
}
// The base for the two others: the same loop and update, but no change to catch up with.
static void nothing(QDS::EXP_generic*, long) {}
static void edit(QDS::EXP_generic* expression, long round) { EXP_edit(expression, std::to_string(round)); }
static void rename(QDS::EXP_generic* expression, long round) { EXP_rename(expression, "q" + std::to_string(round)); }
BENCHMARK(keystroke<nothing>)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMicrosecond);
BENCHMARK(keystroke<edit>)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMicrosecond);
BENCHMARK(keystroke<rename>)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMicrosecond);

// The first letter, which all names fit, in a field that takes any attribute or those of one type: every other one.
template <QDS::Attr::Type wanted> static void attribute_keystroke(benchmark::State& state) {
    using namespace QDS::Attr;
    // The type alternates with each name, so a filter for one type has to pass over a name for
    // each one it takes.
    for (long i = 0; i < state.range(0); ++i)
        AddTemplate({"a" + std::to_string(1000000 + i), i % 2 ? RealType : StringType}, ForParts);
    CONTEXT_set_root_part(PART_create("bench", "", PART_metric));
    auto* option = new AutocompleteOption(WORK_PART_ATTRIBUTE, false);
    // The cast is unchecked and relies on WORK_PART_ATTRIBUTE having an AttributeDictionary.
    option->AddFilter(new AttributeDataTypeFilter(static_cast<AttributeDictionary*>(option->GetDictionary()), wanted));
    AutocompleteOptions options{option};
    DLOG__completion_data_t data;
    DLOG_initialize_record_structure(&data, true, true, false, nullptr, nullptr, &options);
    DLOG_initialize_completion_data(&data);
    std::string text = "a";
    DLG_cb_data_s* dialog = MT_create_persistent_dialog("", "", {{MT_TEXT, "Title", &text}});
    QDUI_value_cb_s value{.reason = MT_CHANGED, .text = text};
    for (auto _ : state) DLOG__search_completion_cb(dialog, &data, &value, false);
    // Far more names fit than the list may hold, so a correct search fills it to its limit. Fewer
    // matches mean that the templates weren't found and the times are worthless.
    if (data.match_count != data.most_matches) state.SkipWithError("The names were not found.");
    MT_delete_persistent_dialog(dialog);
    ClearAutocompleteOptions(options);
    // The templates were added without naming a part, so closing the part isn't relied on to
    // remove them; leftovers would swell the next run.
    ClearTemplates();
    close_part();
}
BENCHMARK(attribute_keystroke<QDS::Attr::AnyType>)
    ->RangeMultiplier(10)
    ->Range(1000, 100000)
    ->Unit(benchmark::kMicrosecond);
BENCHMARK(attribute_keystroke<QDS::Attr::RealType>)
    ->RangeMultiplier(10)
    ->Range(1000, 100000)
    ->Unit(benchmark::kMicrosecond);
