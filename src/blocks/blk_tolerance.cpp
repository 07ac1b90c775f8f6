// A tolerance of distance or of angle.
#include "modelstore/context.h"
#include "modelstore/part_unit.h"
#include "numerix/toler.h"
#include "qdutilsint/blocks/modelling.h"
#include "qdutilsint/blocks/numbers.h"
#include "src/blocks/blk_definition.h"

namespace {

double ask_distance_tolerance() { return TOLER_ask_distance_tol(PART_ask_millimetres(CONTEXT_ask_work_part())); }

const MT_property_option_s measures[] = {{"Distance", MEASURE_LENGTH}, {"Angle", MEASURE_ANGLE}, {}};

struct Tolerance final : BLK_record<BLK_Tolerance> {
    BLK_block<BLK_Double> number;

    Tolerance() {
        number.set(BLK_Double::label, "Tolerance");
        number.set(BLK_Double::form, BLK_input_box);
        number.set(BLK_Double::dimensionality, MEASURE_LENGTH);
        number.set(BLK_Double::initial_value, ask_distance_tolerance());
        number.set(BLK_Double::minimum, 0);
        number.set(BLK_Double::include_minimum, false);
    }

    static BLK_properties<Tolerance> properties() {
        return {{Type::label, "Label", "Presentation", {&Tolerance::number, BLK_Double::label}},
                {Type::dimensionality,
                 "Dimensionality",
                 "General",
                 {&Tolerance::number, BLK_Double::dimensionality},
                 measures},
                {Type::bitmap, {&Tolerance::number, BLK_Double::bitmap}}};
    }
    void property_set(int id) override {
        if (id != Type::dimensionality.number) return;
        const bool is_distance = number.ask(BLK_Double::dimensionality) == MEASURE_LENGTH;
        number.set(BLK_Double::initial_value, is_distance ? ask_distance_tolerance() : TOLER_ask_angular_tol());
    }

    void store() override { BLK_keep_entry(number, BLK_Double::initial_value); }

    MT_items items() override { return {number.item()}; }
};
const BLK_definition<Tolerance> definition;

}  // namespace
