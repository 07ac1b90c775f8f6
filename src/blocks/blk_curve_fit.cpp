// How a spline is fitted to a curve.
#include "qdutilsint/blocks/modelling.h"
#include "qdutilsint/blocks/numbers.h"
#include "src/blocks/blk_choice.h"

namespace {

// Offers three kinds of fit, with limits on degree and segments that are visible only for the
// advanced one. The rules given to menu_and decide this at the start and again whenever the menu
// changes.
void set_up(BLK_block<BLK_Integer>& limit, const char* label, int value, int minimum, int maximum) {
    limit.set(BLK_Integer::label, label);
    limit.set(BLK_Integer::initial_value, value);
    limit.set(BLK_Integer::show_spin, true);
    limit.set(BLK_Integer::minimum, minimum);
    limit.set(BLK_Integer::maximum, maximum);
}

struct CurveFit final : BLK_choice_record<BLK_CurveFit> {
    BLK_block<BLK_Integer> degree, segments;

    // The order of the rows must agree with the numbers in Type, because items() compares the
    // chosen option with Type::advanced.
    CurveFit() : BLK_choice_record("Curve Fit", {"Cubic", "Quintic", "##01Advanced"}) {
        set_up(degree, "Maximum Degree", Type::usual_degree, Type::least_degree, Type::most_degree);
        set_up(segments, "Maximum Segments", 1, 1, Type::most_segments);
    }
    MT_items items() override {
        return menu_and({{degree.item(), BLK_only(Type::advanced)}, {segments.item(), BLK_only(Type::advanced)}});
    }
    // Both limits are kept whatever the option is, so they are also there after a cubic or quintic
    // fit.
    void store() override {
        BLK_keep_entry(degree, BLK_Integer::initial_value);
        BLK_keep_entry(segments, BLK_Integer::initial_value);
    }
};
const BLK_definition<CurveFit> definition;

}  // namespace
