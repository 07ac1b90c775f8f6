// The fit and the join of curves in one block. An advanced fit goes with no join of a fixed degree.
#include "corebase/error.h"
#include "qdutilsint/blocks/modelling.h"
#include "src/blocks/blk_definition.h"

namespace {

// Puts a menu of fit methods, two limits and a menu of joins into one dialog and shows those that
// the form asks for. The menus restrict each other: the advanced method disables the cubic and
// quintic joins, and either of these joins disables the advanced method. The callback of each menu
// updates the other, and start does both for the initial values.
const MT_property_option_s forms[] = {{"Curve Fit Method", BLK_CurveFitAndJoin::fit},
                                      {"Join", BLK_CurveFitAndJoin::join},
                                      {"Curve Fit Method + Join", BLK_CurveFitAndJoin::fit_and_join},
                                      {}};

struct CurveFitAndJoin final : BLK_record<BLK_CurveFitAndJoin> {
    using Fit = BLK_CurveFit;
    using Join = BLK_CurveJoin;
    // Positions in the list that items() returns, so the two must be changed together. The start
    // callback at the end of that list has no number here.
    enum { method_item, degree_item, segments_item, join_item };
    Type::Form form = Type::fit;
    BLK_text label = "Curve Fit";
    int method = Fit::cubic, degree = Fit::usual_degree, segments = 1, join = Join::no;

    static BLK_properties<CurveFitAndJoin> properties() {
        return {{Type::form, "Dialog Form", "Presentation", &CurveFitAndJoin::form, forms},
                {Type::label, &CurveFitAndJoin::label}};
    }

    MT_items items() override {
        const bool fits = form == Type::fit || form == Type::fit_and_join;
        const bool joins = form == Type::join || form == Type::fit_and_join;
        // With the form join the limits stay hidden even if the method is advanced, because fits
        // is false.
        const MT_attribute wide(MT_WIDTH, MT_FULL_WIDTH), advanced = BLK_shown(fits && is_advanced());
        MT_items items{
            {MT_OPTION_MENU, label.str(), &method, MT_rows{"Cubic", "Quintic", "##02Advanced"}, wide, BLK_shown(fits),
             MT_on(MT_ACTIVATED, [this](auto*, auto*) { method_chosen(); }), pass_on(MT_ACTIVATED)},
            {MT_INTEGER, "Maximum Degree", &degree, advanced},
            {MT_INTEGER, "Maximum Segments", &segments, advanced},
            {MT_OPTION_MENU, "Join Curves", &join, MT_rows{"##08No", "Cubic", "##02General", "Quintic"}, wide,
             BLK_shown(joins), MT_on(MT_ACTIVATED, [this](auto*, auto*) { offer_methods(); }), pass_on(MT_ACTIVATED)},
            {MT_START_CB, [this](auto*, auto*) { start(); }}};
        // Indexing by item number works because the limits directly follow the method menu in the
        // list.
        items[degree_item].spin = MT_spin_options_s{Fit::least_degree, Fit::most_degree, 1};
        items[segments_item].spin = MT_spin_options_s{1, Fit::most_segments, 1};
        return items;
    }

    bool is_advanced() const { return method == Fit::advanced; }
    // A cubic join, for example, makes this false, and offer_methods then disables the advanced
    // row; No and General enable it again.
    bool may_be_advanced() const { return join == Join::no || join == Join::general; }
    void offer_methods() { mtChangeSensWithinItem(dialog(), method_item, Fit::advanced, may_be_advanced()); }
    void offer_joins() {
        for (const int row : {Join::cubic, Join::quintic})
            mtChangeSensWithinItem(dialog(), join_item, row, !is_advanced());
    }
    void method_chosen() {
        // The form needn't be asked here, since the method menu that leads here is shown only in
        // forms with a fit.
        for (const int item : {degree_item, segments_item}) mtChangeItemVisibility(dialog(), item, is_advanced());
        offer_joins();
    }
    void start() {
        // The menus prevent a forbidden pair only from here on, so the initial one must be allowed
        // already. The defaults, a cubic fit and no join, pass; an advanced fit with a quintic
        // join fails.
        ERROR_check(may_be_advanced() || !is_advanced(), "blk_curve_fit_and_join",
                    "advancedControlsAllowed || !advancedControlsVisible");
        offer_methods();
        offer_joins();
    }
};
const BLK_definition<CurveFitAndJoin> definition;

}  // namespace
