// How far a section is thickened to one side, to both, or to both alike.
#include <cctype>

#include "corebase/error.h"
#include "qdutilsint/blocks/dimensions.h"
#include "qdutilsint/blocks/modelling.h"
#include "src/blocks/blk_choice.h"

namespace {

// Tells whether a minus can go before the text without brackets. Empty text counts as a word, so
// text.front() is not reached for it.
bool is_number_or_name(const std::string& text) {
    // Takes an unsigned char because std::isalnum is undefined for negative values.
    const auto is_of_a_word = [](unsigned char letter) {
        return std::isalnum(letter) || letter == '_' || letter == '.';
    };
    double number;
    return std::ranges::all_of(text, is_of_a_word) || (text.front() != '-' && MT_write(&number, text));
}

bool is_bracketed(const std::string& text) {  // as a whole, unlike "(a) + (b)"
    int depth = 0;
    // Finds where the depth first returns to 0: at the end of "(a + b)", but already at index 2 of
    // "(a) + (b)".
    const auto closing = std::ranges::find_if(text, [&](char letter) {
        depth += (letter == '(') - (letter == ')');
        return depth == 0;
    });
    return text.starts_with('(') && closing == text.end() - 1;
}

// Removes a minus that covers the whole formula, otherwise adds one: "-5" gives "5", "a+b" gives
// "-(a+b)" and that gives "a+b" again, while "-a+b" gives "-(-a+b)".
std::string negate(const std::string& formula) {
    if (formula.starts_with('-')) {
        const std::string rest = formula.substr(1);
        if (is_number_or_name(rest)) return rest;
        if (is_bracketed(rest)) return rest.substr(1, rest.size() - 2);
    }
    return is_number_or_name(formula) || is_bracketed(formula) ? "-" + formula : "-(" + formula + ")";
}

using Distance = BLK_block<BLK_LinearDim>;

void mirror(const Distance& source, Distance& target) {
    const BLK_text formula = source.ask(BLK_LinearDim::value);
    // An empty field leaves the other side as it is.
    if (formula.empty()) return;
    const std::string negated = negate(formula.str());
    ERROR_lprintf("sync_values: new value is '%s'\n", negated.c_str());
    // Setting only a different text stops the two sides from answering each other without end.
    if (target.ask(BLK_LinearDim::value).str() != negated) target.set(BLK_LinearDim::value, negated);
}

struct PlanarOffset final : BLK_choice_record<BLK_PlanarOffset> {
    Distance start, end;

    PlanarOffset() : BLK_choice_record("Offset Option", {"##54None", "Single Sided", "Two Sided", "Symmetric"}) {
        start.set(BLK_LinearDim::label, "Start");
        start.set(BLK_LinearDim::value, "0.0");
        end.set(BLK_LinearDim::label, "End");
        end.set(BLK_LinearDim::value, "5.0");
    }
    static BLK_properties<PlanarOffset> properties() {
        return {{Type::label, {&PlanarOffset::menu, BLK_Enumeration::label}}};
    }

    MT_items items() override {
        // Single Sided uses the end alone, and None shows neither distance.
        return menu_and({{item_of(start, end), BLK_only(Type::two_sided, Type::symmetric)},
                         {item_of(end, start), BLK_only(Type::single_sided, Type::two_sided, Type::symmetric)}});
    }
    MT_item_s item_of(const Distance& side, Distance& other_side) {
        // Tests the option when the event comes, not when the item is made. Mirroring is listed
        // before pass_on(), so that the owner finds both sides in agreement. The references are to
        // members, which live as long as the record.
        const auto entered = [&](auto*, auto*) {
            if (option == Type::symmetric) mirror(side, other_side);
        };
        return side.item(MT_on(MT_CHANGED, entered), pass_on(MT_CHANGED), MT_on(MT_ACTIVATED, entered),
                         pass_on(MT_ACTIVATED));
    }
    void option_chosen() override {
        if (!ERROR_check(option >= Type::none && option <= Type::symmetric, "blk_planar_offset", "false")) return;
        BLK_choice_record::option_chosen();
        // On a switch to Symmetric the end wins: with the initial values, 5.0 turns the start from
        // 0.0 into -5.0.
        if (option == Type::symmetric) mirror(end, start);
    }
};
const BLK_definition<PlanarOffset> definition;

}  // namespace
