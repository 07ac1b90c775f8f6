#include "src/blocks/blk_measures.h"

#include "src/dlog_comp/expression_field.h"

// Those that the expression field offers, and a count at its place in the alphabet.
static std::vector<MT_property_option_s> make_measures() {
    std::vector<MT_property_option_s> measures;
    for (const MT_property_option_s* measure = DLOG__measures; measure->name; ++measure) {
        measures.push_back(*measure);
        if (measure->value == MEASURE_CONVECTION_COEFF) measures.push_back({"MEASURE_COUNT", MEASURE_COUNT});
    }
    measures.push_back({});
    return measures;
}

const MT_property_option_s* BLK_list_measures() {
    static const auto measures = make_measures();
    return measures.data();
}
