/*
 * Drives the units converter by script and reads its two sides back as one equation. A change on
 * one side recalculates the other, so the steps of a test build on each other and their order
 * counts. The dialog also has to follow units that come and go in the part, and to close together
 * with its part.
 */
#include "qdutilsint/units/units.h"
#include "tests/units/units_fixture.h"
#include "widgetry/dialogs/mt.h"

namespace {
struct UnitsConverter : UnitsFixture {
    // Each value is followed by its unit menu, whose shown text is the number of a row and not the
    // unit itself. A dialog has to be open, or at(0) throws.
    static std::string reads() {  // "1 mm = 0.1 cm"
        const MT_items& items = MT_dialogs_in_reach().at(0)->items;
        const auto side = [&](int value) {
            return QDS::UString::format("%g %s", std::stod(items[value].shown),
                                        items[value + 1].rows.at(std::stoi(items[value + 1].shown)))
                .to_locale();
        };
        return side(3) + " = " + side(5);
    }
};
}  // namespace

TEST_F(UnitsConverter, ConvertsBothWays) {
    SetDefaultTypeOverride(part, length, define_hand(part));
    UNITS_build_converter_dialog();
    EXPECT_EQ(reads(), "1 hh = 101.6 mm");
    // Typing on the To side works backwards: 60 in / 4 = 15 hh. A new From unit keeps its number,
    // so 15 ft becomes 180 in. Choosing the same quantity again changes nothing, but another one
    // starts over at 1.
    const std::pair<const char*, const char*> steps[] = {
        {"set To Unit in", "1 hh = 4 in"},       {"set To 60", "15 hh = 60 in"},
        {"set From Unit ft", "15 ft = 180 in"},  {"set From 2", "2 ft = 24 in"},
        {"set Quantity Length", "2 ft = 24 in"}, {"set Quantity Count", "1 ea = 1 ea"},
        {"set Quantity Mass", "1 kg = 1000 g"}};
    for (const auto& [step, result] : steps) {
        UI_do(step);
        EXPECT_EQ(reads(), result) << step;
    }
    UI_do("press OK");
}

TEST_F(UnitsConverter, FollowsTheUnitsOfThePart) {
    UNITS_build_converter_dialog();
    UI_do("set From 2032");
    const TypeRef hand = define_hand(part);
    // The new unit must become available without disturbing the value already typed.
    UI_do("show");
    EXPECT_EQ(reads(), "2032 mm = 203.2 cm");
    UI_do("set To Unit hh");
    EXPECT_EQ(reads(), "2032 mm = 20 hh");
    // With a unit in use gone, the dialog returns to its first state instead of keeping 2032.
    EXPECT_EQ(DeleteType(part, hand), 0);
    UI_do("show");
    EXPECT_EQ(reads(), "1 mm = 0.1 cm");
    UI_do("press OK");
}

TEST_F(UnitsConverter, IsOpenOnceAndClosesWithItsPart) {
    const tag_t other = create_part("other"), third = create_part("third");
    const std::function<void()> ends[] = {[] { UI_do("press Cancel"); }, [] { UI_do("press OK"); },
                                          [&] { CONTEXT_set_root_part(other); }, [&] { PART_close(third); }};
    for (const auto& end : ends) {
        // The second call must not open another dialog. The 7 typed at the end of each round shows
        // that the next opening starts afresh.
        UNITS_build_converter_dialog();
        UNITS_build_converter_dialog();
        EXPECT_EQ(MT_dialogs_in_reach().size(), 1u);
        EXPECT_EQ(reads(), "1 mm = 0.1 cm");
        UI_do("set From 7");
        end();
        EXPECT_TRUE(MT_dialogs_in_reach().empty());
    }
}

// The panel has no buttons of its own.
TEST_F(UnitsConverter, ClosesBehindAPanel) {
    UNITS_build_converter_dialog();
    UI_do("menu Part Navigator");
    // OK has to reach the converter although the panel was opened after it.
    UI_do("press OK");
    for (const std::string& dialog : UI_show()) EXPECT_EQ(dialog.find("Units Converter"), std::string::npos) << dialog;
}
