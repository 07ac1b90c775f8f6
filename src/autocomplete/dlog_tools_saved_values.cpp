// Values that the user entered lately, offered again by the popup menus of expression fields.
#include <algorithm>
#include <array>
#include <map>

#include "corebase/error.h"
#include "gaugework/measure.h"
#include "qdutilsint/autocomplete/dlog_tools.h"

using QDS::UString;

namespace {
// A ring covers the slots from first to first + size - 1, and next counts from first, not from the
// start of the record.
struct Ring {  // of slots in a record; the oldest text gives way
    std::size_t first, size, next = 0;
};
// Inserted texts use slots 0 and 1, committed ones 2 to 5. The rings must not overlap, and
// DLOG_saved_value_count must cover both. The slot number is also the index callers ask by.
struct DLOG_saved_values {
    Ring inserted{0, 2}, committed{2, 4};
    std::array<UString, DLOG_saved_value_count> texts{};
};
}  // namespace
// The keys only view their text, so they must be made from literals, never from a caller's string.
static std::map<std::pair<std::string_view, int>, DLOG_saved_values> records;  // by type, and measure of numbers

void DLOG__reset_saved_values() { records.clear(); }

// Makes an empty record at the first question for a type. Null means that nothing is remembered:
// an unknown type, or a number without a measure. The measure is read for numbers only.
static DLOG_saved_values* find_record(std::string_view type, const KQ_UNIT_MEASURE_TYPE_e* measure) {
    constexpr int no_measure = 5000;
    if (type == "Number" && *measure != MEASURE_UNKNOWN && *measure != no_measure)
        return &records[{"Number", *measure}];
    for (const char* other : {"String", "Integer", "Boolean"})
        if (type == other) return &records[{other, 0}];
    return nullptr;
}

// ---- Remembering ----
static void save(DLOG_saved_values* values, Ring DLOG_saved_values::*ring, const UString& text) {
    if (!values || text.empty()) return;
    // A text already in either ring, in any case of letters, is left where it is and does not
    // become newer.
    if (std::ranges::any_of(values->texts, [&](const UString& other) { return other.equal_i(text); })) return;
    if (MEASURE_ask_so_in_formula(CONTEXT_ask_work_part(), text.to_locale())) return;  // it holds for one place only
    auto& [first, size, next] = values->*ring;
    values->texts[first + next] = text;
    // After four committed texts next is back at 0, so the fifth overwrites slot 2, the oldest.
    next = (next + 1) % size;
}

void DLOG__save_committed_value(const char* type, const KQ_UNIT_MEASURE_TYPE_e* measure, const char* value, int unit_id,
                                const char* formula) {
    if (!ERROR_check(type, "dlog_tools", "type != nullptr")) return;
    UString text = formula;
    // A number with a unit is kept as value and symbol, such as "5[mm]", in place of its formula.
    // If the unit is not valid, nothing is saved.
    if (std::string_view(type) == "Number" && *measure >= 0 && unit_id >= 1) {
        const QDS::Part::Unit::TypeRef unit = GetTypeWithId(QDS::Part::Unit::MeasureRef(*measure), unit_id);
        if (!unit.IsValid()) return;
        text = UString::format("%s[%s]", value, GetSymbol(unit));
    }
    save(find_record(type, measure), &DLOG_saved_values::committed, text);
}

void DLOG__save_inserted_value(const char* type, const KQ_UNIT_MEASURE_TYPE_e* measure, const char* text) {
    if (!ERROR_check(type, "dlog_tools", "type != nullptr")) return;
    save(find_record(type, measure), &DLOG_saved_values::inserted, text);
}

// ---- Offering ----
const char* DLOG__ask_saved_value(const char* type, const KQ_UNIT_MEASURE_TYPE_e* measure, int index) {
    if (!ERROR_check(type, "dlog_tools", "type != nullptr")) return nullptr;
    const DLOG_saved_values* values = find_record(type, measure);
    // An empty text means an unused slot or no record. An index beyond the array throws, and the
    // pointer lasts only until the slot is overwritten or the records are reset.
    return values ? values->texts.at(index).c_str() : "";
}

const char* DLOG__ask_saved_value_label(const char* type, QDS::Part::Unit::MeasureRef measure, int index) {
    // One string for each index, so labels of different entries can be used side by side; asking
    // again for the same index replaces its text.
    static std::array<std::string, DLOG_saved_value_count> labels;
    const KQ_UNIT_MEASURE_TYPE_e measure_type = measure.GetKqUnitMeasureType();
    const char* value = DLOG__ask_saved_value(type, &measure_type, index);
    if (!value) return nullptr;
    std::string& label = labels.at(index) = value;
    constexpr std::size_t longest = 32, kept = 30;  // bytes
    // A text of 32 bytes stays whole, while one of 33 is cut to at most 30 before the dots, so the
    // result stays within 33.
    if (label.size() > longest) label = std::string(STR_cut(label, kept)) + "...";
    return label.c_str();
}
