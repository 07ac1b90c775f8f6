// Numbers without a unit, and units that are written like calculations: a formula means what it meant when it was
// written.
#include "modelstore/exp_file.h"
#include "modelstore/exp_table.h"
#include "modelstore/exp_units.h"
#include "modelstore/unit_table.h"
#include "tests/platform/exp_parts.h"

using QDS::Expression::ExpressionParameterTable;

namespace {

// Checks that a plain number in a formula keeps the unit it was written in, so that the formula's
// result stays the same when it is copied, saved, imported, retyped for another unit or activated
// from a parameter table. The fixture holds a metric and an english part, and the shared cases
// read a width of 80 mm that starts in the metric part. Tests add the cases there, carry them into
// the english part and compare both through in_millimetres, which removes the unit an expression
// happens to use. The width has to reach the english part as well, because the carried formulas
// refer to it by name.
struct PlainNumbers : ExpressionParts {
    tag_t metric = create_part("plate"), english = create_part("panel", PART_english);
    // Declared after metric because members are initialised in declaration order and this one
    // needs the part.
    EXP_generic* width = add(metric, "width=80", mm);

    struct Case {
        std::string formula;
        TypeRef unit;
        EXP_generic::Type type = EXP_generic::Number;
        std::string expected;  // a length in millimetres
    };
    // With width at 80 mm, floor(80 / 25) + 1 is 4 and 12 / floor(80 / 30) is 6. The square root
    // mixes units: 4 in is 101.6 mm, so sqrt(101.6^2 + 3^2) gives 101.644282, whereas a 3 read as
    // inches would give 5 in, or 127 mm.
    const std::vector<Case> cases{{"if (width > 50) 4 else 2", mm, EXP_generic::Number, "4"},
                                  {"sqrt(4[in]^2 + 3^2)", mm, EXP_generic::Number, "101.644282"},
                                  {"floor(width / 25) + 1", mm, EXP_generic::Number, "4"},
                                  {"12 / floor(width / 30)", {}, EXP_generic::Number, "6"},
                                  {"width > 50", {}, EXP_generic::Boolean, "TRUE"},
                                  {"format(\"%.1f mm\", width)", {}, EXP_generic::String, "80.0 mm"},
                                  {"Point(width, 3, 0)", {}, EXP_generic::Point, "Point(80,3,0)"},
                                  {"Point(1, 2, 3)", {}, EXP_generic::Point, "Point(1,2,3)"}};

    // Multiplies a number, or each coordinate of a point, by the factor of its scale, so
    // expressions held in different units compare as equal text. Other kinds of value go through
    // to_text unchanged.
    std::string in_millimetres(const EXP_generic* expression) const {
        QDS::Formula::Value value = expression->GetValue();
        if (std::holds_alternative<QDS::Formula::Point>(value)) {
            std::string text;
            for (const auto& number : std::get<QDS::Formula::Point>(value).xyz)
                text += (text.empty() ? "Point(" : ",") + write(number.value * number.scale.factor);
            return text + ")";
        }
        const auto* number = std::get_if<QDS::Formula::Number>(&value);
        return number ? write(number->value * number->scale.factor) : QDS::Formula::to_text(value);
    }
    // Nine significant digits hide the rounding noise of unit conversion while still telling the
    // expected values apart.
    static std::string write(double value) { return QDS::UString::format("%.9g", value).to_locale(); }

    // Names run e0, e1 and so on in the order of cases; expect_same relies on that to pair an
    // expression with its expected text.
    std::vector<EXP_generic*> add_cases() {
        std::vector<EXP_generic*> made;
        for (const Case& each : cases)
            made.push_back(add(metric, "e" + std::to_string(made.size()) + "=" + each.formula, each.unit, each.type));
        return made;
    }
    void expect_same(tag_t part) const {
        for (std::size_t i = 0; i < cases.size(); ++i)
            EXPECT_EQ(in_millimetres(find(part, "e" + std::to_string(i))), cases[i].expected) << cases[i].formula;
    }
};

TEST_F(PlainNumbers, KeepTheirMeaningInACopy) {
    const std::vector<EXP_generic*> originals = add_cases();
    // Copied before the cases, since their formulas refer to width in the part they are copied to.
    EXP_create_copy(english, "width", "80", width);
    for (const EXP_generic* original : originals)
        ASSERT_TRUE(EXP_create_copy(english, original->GetVarName(), original->GetFormula(), original));
    expect_same(metric);
    expect_same(english);

    // The new 40 and the 50 it is compared with both count as millimetres here, so the condition
    // fails and e0 gives 2. A 40 taken as inches would be 1016 mm and give 4.
    ASSERT_EQ(edit(find(english, "width"), "40"), 0);
    EXPECT_EQ(in_millimetres(find(english, "e0")), "2");
    save_and_close(english);
    english = open("panel");
    // After reopening, 3.15 in is 80.01 mm and exceeds 50 mm. Had the 50 become inches on saving,
    // the result would be 2.
    ASSERT_EQ(edit(find(english, "width"), "3.15[in]"), 0);
    EXPECT_EQ(in_millimetres(find(english, "e0")), "4");
}

// Results without a unit leave no trace of the unit used inside: width * 0.05 is 4 in millimetres
// but about 0.157 in inches. Each one is therefore checked in its own part, through a reference
// from the english part and as a copy there.
TEST_F(PlainNumbers, AreTheSameInAnyPartWhereTheyHaveNoUnit) {
    const EXP_generic* const counts[] = {add(metric, "price=width * 0.05"), add(metric, "posts=floor(width / 25) + 1"),
                                         add(metric, "racks=floor(600 / width)"),
                                         add(metric, "rows=floor(width / 25)", {}, EXP_generic::Integer)};
    const char* const expected[] = {"4", "4", "7", "3"};
    EXP_create_copy(english, "width", "80", width);
    for (std::size_t i = 0; i < std::size(counts); ++i) {
        const std::string name = counts[i]->GetVarName();
        EXPECT_EQ(value(counts[i]), expected[i]) << name;
        EXPECT_EQ(value(add(english, "other_" + name + "=\"plate\"::" + name)), expected[i]) << name;
        EXPECT_EQ(value(EXP_create_copy(english, name, counts[i]->GetFormula(), counts[i])), expected[i]) << name;
    }
    EXPECT_EQ(value(add(metric, "row=posts * width", mm)), "320");
    EXPECT_EQ(value(add(metric, "all=racks * 2[kg]", QDS::Part::Unit::GetType("kg"))), "14");
    // 10 K over 4 W is 2.5 K/W, so the 8 K below divided by it gives 3.2 W.
    add(metric, "resistance=10[K] / 4[W]");  // no measure has such a unit
    EXPECT_EQ(value(add(metric, "loss=8[K] / resistance", QDS::Part::Unit::GetType("W"))), "3.2");
}

TEST_F(PlainNumbers, KeepTheirMeaningInAFile) {
    add_cases();
    ASSERT_EQ(EXP_write_file(file("plate.exp"), metric, EXP_ask_sorted_exps(metric)), 0);
    // The first pass creates the expressions, width included, and the second replaces them;
    // neither may shift a value.
    for (int times = 0; times < 2; ++times) {
        EXP_import_result_s result;
        ASSERT_EQ(EXP_read_file(file("plate.exp"), english, EXP_replace_existing, &result), 0);
        EXPECT_THAT(result.errors, testing::IsEmpty());
        expect_same(english);
    }
}

TEST_F(PlainNumbers, AreThePartsInAFileThatSaysNothing) {
    // The file gives the result's unit but not that of the 3, which is then taken in millimetres
    // from the metric part that reads it.
    ASSERT_EQ(CFI_replace_file(file("by_hand.exp"), "[in]diagonal=sqrt(4[in]^2 + 3^2)\n"), 0);
    EXP_import_result_s result;
    ASSERT_EQ(EXP_read_file(file("by_hand.exp"), metric, EXP_replace_existing, &result), 0);
    EXPECT_EQ(in_millimetres(find(metric, "diagonal")), "101.644282");
}

TEST_F(PlainNumbers, KeepTheirMeaningWhenTheResultIsWantedInAnotherUnit) {
    EXP_generic* wall = add(metric, "wall=4[in] + 3", mm);
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Edit");
    // Only spacing and a comment differ from the old formula, so the 3 stays in millimetres
    // although the result is now in inches: 101.6 + 3 is 104.6.
    ASSERT_EQ(EXP_generic_edit_exp_with_units(wall, inch, "4[in]+3 // as the shelf has it"), 0);
    EXPECT_EQ(in_millimetres(wall), "104.6");
    EXPECT_EQ(EXP_describe_plain_units(wall), "plain numbers in millimeters");
    ASSERT_EQ(EXP_generic_edit_exp_with_units(wall, inch, "4[in] + 2"), 0);  // written for inches
    EXPECT_EQ(value(wall), "6");
    EXPECT_EQ(EXP_describe_plain_units(wall), "");
    // The mark precedes both edits, so the undo brings back the unit as well as the formula, and
    // there is no longer a difference to describe.
    UNDO_QD_undo_to_mark(mark);
    EXPECT_EQ(value(wall), "104.6");
    EXPECT_EQ(EXP_describe_plain_units(wall), "");

    for (const auto& [number, expected] : {std::pair("80", "80"), std::pair("3 / 8", "0.375")}) {
        ASSERT_EQ(EXP_generic_edit_exp_with_units(width, mm, number), 0);
        // The text is the same as in the edit before, yet the value follows the new unit: 80 mm
        // becomes 80 in. The quotient 3 / 8 counts as a mere number too.
        ASSERT_EQ(EXP_generic_edit_exp_with_units(width, inch, number), 0);  // a mere number is in the unit beside it
        EXPECT_EQ(value(width), expected);
    }
    EXPECT_EQ(value(add(metric, "diagonal=sqrt(4[in]^2 + 3^2)", inch)), "5");
}

// Asks whether a formula could give another result if its plain numbers were read in the former
// units. The answer must hold for later values too, not just today's: with has_lip false the plain
// 5 is not reached, but it would matter once has_lip is true. A number that only divides or
// multiplies a size, as in width / 2, makes no difference.
TEST_F(PlainNumbers, MatterOnlyBesideSizes) {
    using enum EXP_generic::Type;
    EXP_create_copy(english, "width", "80", width);
    add(english, "pieces=4");
    add(english, "has_lip=false", {}, EXP_generic::Boolean);
    add(english, "sizes={10[mm], 20[mm]}", {}, EXP_generic::List);
    const struct {
        std::string formula;
        TypeRef unit, former_unit;
        EXP_generic::Type type;
        bool differs;
    } formulas[] = {{"4[in] + 2", inch, mm, Number, true},
                    {"80", inch, mm, Number, true},
                    {"4[in] / 2", inch, mm, Number, false},
                    {"floor(600 / width)", {}, {}, Number, true},
                    {"pieces * 2", {}, {}, Number, false},
                    {"if (width > 500) \"large\" else \"small\"", {}, {}, String, true},  // once it is larger
                    {"format(\"%.1f wide\", width)", {}, {}, String, true},
                    {"format(\"%d pieces\", pieces)", {}, {}, String, false},
                    {"width / 2", inch, mm, Number, false},
                    {"width * 0.05", {}, {}, Number, true},  // as a price
                    {"floor(nth(2, sizes))", inch, mm, Number, true},
                    {"nth(2, sizes) * pieces", inch, mm, Number, false},
                    // Today these come to 0.
                    {"if (has_lip) 5 else 0", inch, mm, Number, true},
                    {"if (has_lip) 5[mm] else 0", inch, mm, Number, false},
                    {"if (pieces > 8) 2 else if (has_lip & pieces > 5) 5 else 0", inch, mm, Number, true},
                    {"max(0, pieces - 4) * 5", inch, mm, Number, true},
                    {"max(0, pieces - 4) * 5[mm]", inch, mm, Number, false},
                    {"if (pieces = 4) 0 else 100[mm] / (pieces - 4)", inch, mm, Number, false}};
    std::string name = "e";
    for (const auto& [formula, unit, former_unit, type, differs] : formulas) {
        // The name grows by one letter each round, which keeps the expressions distinct.
        const EXP_generic* typed = add(english, (name += "e") + "=" + formula, unit, type);
        EXPECT_EQ(EXP_may_differ_in(typed, {QDS::Part::Unit::Metric, former_unit}), differs) << formula;
    }
}

TEST_F(PlainNumbers, KeepTheirMeaningInAParameterTable) {
    EXP_generic* wall = add(metric, "wall=width / 2 + 3", mm);
    // Retyping the same formula for inches leaves the 3 in millimetres, so the table is created
    // from a wall of 80 / 2 + 3 = 43 mm.
    ASSERT_EQ(EXP_generic_edit_exp_with_units(wall, inch, "width / 2 + 3"), 0);
    ExpressionParameterTable* table = nullptr;
    ASSERT_EQ(ExpressionParameterTable::Create("Long", {wall}, &table), 0);
    // Changes the formula and the meaning of its numbers after the table was created, so that
    // activating has to restore both.
    ASSERT_EQ(EXP_generic_edit_exp_with_units(wall, inch, "1"), 0);
    ASSERT_EQ(table->Activate(), 0);
    EXPECT_EQ(in_millimetres(wall), "43");
    EXP_create_copy(english, "width", "80", width);
    EXP_generic* copy = EXP_create_copy(english, "wall", "1", wall);
    // The first callback supplies the expression that stands for wall in the other part; the
    // second passes formulas through as they are.
    table->CopyTo([&](auto*) { return copy; }, [](const std::string& formula) { return formula; });
    ASSERT_EQ(ExpressionParameterTable::Of(english).at(0)->Activate(), 0);
    EXPECT_EQ(in_millimetres(copy), "43");
    // The edit to 1 above succeeded while the table existed but was not yet activated; after
    // activation the same expression is locked.
    EXPECT_EQ(EXP_edit_exp(metric, wall, "2"), EXP_locked);
    EXPECT_THAT(EXP_describe_error(EXP_locked), testing::HasSubstr("parameter table \"Long\""));
}

TEST_F(PlainNumbers, UnitsMayBeWrittenAsTheyAreListed) {
    const auto unit = [](const char* symbol) { return QDS::Part::Unit::GetType(symbol); };
    EXPECT_EQ(value(add(metric, "strength=210 N/mm^2", unit("N/m^2"))), "210000000");
    // 36 km/h is 10 m/s, doubled to 20. The formula is stored with the unit in brackets and the
    // trailing comment kept.
    EXPECT_EQ(value(add(metric, "speed=2 * (36 km/h) // fast", unit("m/s"))), "20");
    EXPECT_EQ(find(metric, "speed")->GetFormula(), "2 * (36 [km/h]) // fast");
    EXPECT_EQ(value(add(metric, "film=50 W/m^2-K", unit("W/m^2-K"))), "50");
    // Makes mm/min a known unit, so the next formula could be misread; min(4, 2) has to win as a
    // call, giving 100 mm / 2 = 50.
    ASSERT_EQ(QDS::Part::Unit::CreateType(metric, MEASURE_VELOCITY, {"Feed", "mm/min", "Feed"}), 0);
    EXPECT_EQ(value(add(metric, "part=100 mm/min(4, 2)", mm)), "50");  // a call
    add(metric, "h=2", {});
    // With h at 2 this is 36 km divided by 2, not a speed. The earlier speed expression keeps its
    // unit although h now exists.
    EXPECT_EQ(value(add(metric, "step=36 km/h", unit("km"))), "18");  // an expression of that name is meant
    EXPECT_EQ(value(find(metric, "speed")), "20");
}

TEST_F(PlainNumbers, APartsOwnUnitIsWhatItWasWhateverTheSiteCallsSo) {
    using namespace QDS::Part::Unit;
    const Definition own{.name = "Pitch", .symbol = "pp", .description = "Pitch", .factor = 5};
    ASSERT_EQ(CreateType(metric, MEASURE_LENGTH, own), 0);
    const EXP_generic* row = add(metric, "row=2[pp]", mm);
    // The shared unit takes the same symbol with twice the factor. The metric part goes on using
    // its own, so 2[pp] stays 10 mm there, while the english part has none and gets 20 mm.
    ASSERT_EQ(CreateSharedType(MEASURE_LENGTH, {.name = "Step", .symbol = "pp", .description = "Step", .factor = 10}),
              0);
    EXPECT_EQ(value(add(metric, "other=2[pp]", mm)), value(row));
    EXPECT_EQ(value(add(english, "other=2[pp]", mm)), "20");
}

}  // namespace
