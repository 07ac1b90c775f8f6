/*
 * Puts units that a part defines for itself through formulas, saving, undo, deletion, XML and
 * expressions files. Tests start from the fixture's part, usually give it a hand of 101.6 mm, and
 * judge by the text of a value or by the part's list of custom units. The expressions file tests
 * share one file, all.expr, so it has to be written before import can read it.
 */
#include <cmath>

#include "modelstore/exp_file.h"
#include "tests/units/units_fixture.h"

using namespace QDS::Part::Unit;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

namespace {
struct OwnUnits : UnitsFixture {
    // The read returns 0 even when lines are refused, so what went wrong is in the returned list
    // and the caller has to check that.
    static std::vector<std::string> import(tag_t into) {
        EXP_import_result_s result;
        EXPECT_EQ(EXP_read_file(file("all.expr"), into, EXP_replace_existing, &result), 0);
        return result.errors;
    }
    void export_all() const { EXPECT_EQ(EXP_write_file(file("all.expr"), part, EXP_ask_sorted_exps(part)), 0); }
};
}  // namespace

TEST_F(OwnUnits, AreUnderstoodByTheFormulasOfTheirPartAfterSavingAndOpening) {
    const TypeRef hand = define_hand(part);
    add(part, "reach=2[hh] + 1hand", mm);
    // The formula yields a length, which is then told in the unit of the expression: 304.8 * 5 =
    // 1524 mm is 15 hands.
    add(part, "horse=reach * 5", hand);
    SetDefaultSystem(part, SI);
    SetInfoTypeOverride(part, length, hand);
    EXPECT_FALSE(GetType(create_part("other"), "hh").IsValid());
    save_and_close(part);

    const tag_t again = open("cart");
    EXPECT_EQ(value(find(again, "reach")), "304.8");
    // Now reach is 3 * 101.6 + 4 * 25.4 = 406.4 mm, and horse follows it with 2032 mm, or 20
    // hands.
    EXPECT_EQ(edit(find(again, "reach"), "3 * 1[hh] + 4[in]"), 0);
    EXPECT_EQ(value(find(again, "horse")), "20");
    // The override for information wins over the SI system, while data entry, which has no
    // override, follows the system to metres. The base stays at millimetres whatever is preferred.
    EXPECT_EQ(GetInfoType(again, length), GetType(again, "hh"));
    EXPECT_EQ(GetDefaultType(again, length), GetType("m"));
    EXPECT_EQ(GetBaseType(again, length), mm);
    EXPECT_EQ(GetDefinition(again, GetType(again, "hh")).description, "Four inches");
}

TEST_F(OwnUnits, OfASiteAreKnownToAllPartsAndGoWithThoseThatUseThem) {
    const tag_t other = create_part("other");
    define_hand(other);
    ASSERT_EQ(ExportToXml(other, file("site.xml")), 0);
    EXPECT_FALSE(GetType(part, "hh").IsValid());
    EXPECT_EQ(ReadSharedTypes(file("site.xml")), "");
    EXPECT_EQ(ReadSharedTypes(file("site.xml")), "");  // they are known by now
    // A shared unit can be looked up from the part but does not belong to it until an expression
    // uses it, as the next lines show.
    EXPECT_THAT(GetCustomTypes(part), IsEmpty());
    EXPECT_EQ(value(add(part, "reach=2[hh]", mm)), "203.2");
    EXPECT_THAT(GetCustomTypes(part), ElementsAre(GetType(part, "hh")));
    ASSERT_EQ(ExportToXml(NULL_TAG, file("all.xml")), 0);
    std::string text;
    ASSERT_EQ(CFI_read_file(file("all.xml"), &text), 0);
    EXPECT_THAT(text, HasSubstr("\"Hand\""));
    // The reader answers with a text that is empty on success, so a missing file has to give some
    // text.
    EXPECT_NE(ReadSharedTypes(file("none.xml")), "");
}

TEST_F(OwnUnits, ConvertByFactorAndAddendToTheMetricBaseInAnInchPartToo) {
    const tag_t oven = create_part("oven", PART_english);
    // The factor and addend lead to Celsius although the part is in inches: 4 * 14 + 121 = 177.
    ASSERT_EQ(CreateType(oven, MEASURE_TEMPERATURE, {"GasMark", "gm", "Marks", 14, 121}), 0);
    EXPECT_EQ(value(add(oven, "heat=4[gm]", GetType("C"))), "177");
}

TEST_F(OwnUnits, AreUndone) {
    {
        // The change goes out of scope without being kept, which takes the definition back at the
        // closing brace.
        const UNDO_change dropped("Define");
        define_hand(part);
    }
    EXPECT_THAT(GetCustomTypes(part), IsEmpty());
    const TypeRef hand = define_hand(part);
    SetDefaultTypeOverride(part, length, hand);
    {
        const UNDO_change dropped("Delete");
        EXPECT_EQ(DeleteType(part, hand), 0);
        // Deleting the unit also drops the override that named it, so millimetres return. The undo
        // has to bring back both, or the last check would still find millimetres.
        EXPECT_EQ(GetDefaultType(part, length), mm);
    }
    EXPECT_EQ(GetDefaultType(part, length), hand);
}

TEST_F(OwnUnits, ThatFormulasCouldNotUseAreRefused) {
    // A factor has to be above zero and the addend a number. A bracket would end the unit early in
    // a formula, two slashes would begin a remark, and kg is taken even though it measures mass
    // and not length.
    const std::pair<Definition, int> cases[] = {
        {{"Nil", "nil", "", 0}, UNIT_bad_factor},     {{"Back", "bk", "", -1}, UNIT_bad_factor},
        {{"Odd", "od", "", 1, NAN}, UNIT_bad_factor}, {{"Shut", "a]b", "", 1}, UNIT_bad_name},
        {{"Remark", "a//b", "", 1}, UNIT_bad_name},   {{"Weight", "kg", "", 1}, UNIT_name_in_use}};
    for (const auto& [definition, error] : cases)
        EXPECT_EQ(CreateType(part, length, definition), error) << definition.name;
    EXPECT_THAT(GetCustomTypes(part), IsEmpty());
}

TEST_F(OwnUnits, StayWhileAnExpressionNeedsThem) {
    const TypeRef hand = define_hand(part);
    // This name ends in the unit's symbol, to show that letters inside a name do not count as a
    // use.
    add(part, "p2hh=1", mm);
    EXP_generic* user = add(part, "reach=1", mm);
    // The unit is found with blanks in the brackets, without brackets, after an exponent, by its
    // name instead of its symbol, and in a branch that is not taken.
    for (const char* formula : {"2[ hh ]", "2.5hh", "1e2hh", "1e-2Hand", "if (p2hh > 0) (1) else (2[hh])"}) {
        ASSERT_EQ(edit(user, formula), 0) << formula;
        EXPECT_EQ(DeleteType(part, hand), UNIT_in_use) << formula;
    }
    // Neither the name p2hh nor the text of a remark holds the unit, so the deletion goes through.
    ASSERT_EQ(edit(user, "p2hh // was 2[hh]"), 0);
    EXPECT_EQ(DeleteType(part, hand), 0);
    EXPECT_NE(edit(user, "2[hh]"), 0);
}

TEST_F(OwnUnits, StayWithAnotherPartThatFollowsAnExpression) {
    const tag_t stable = create_part("stable");
    EXP_generic* link = nullptr;
    ASSERT_EQ(EXP_create_interpart_exp(stable, add(part, "horse=15", define_hand(part)), &link), 0);
    // The link brought the hand into this part, which never defined it: 2 * 101.6 = 203.2.
    EXPECT_EQ(value(add(stable, "gap=2[hh]", mm)), "203.2");
    add(stable, "door=" + link->GetVarName(), mm);
    save_and_close(stable);
    PART_close(part);
    const tag_t again = open("stable");
    // Once opened again, the link still gives 15 * 101.6 = 1524 mm, and the edit adds 1.
    EXPECT_EQ(edit(find(again, "door"), find(again, "door")->GetFormula() + " + 1"), 0);
    EXPECT_EQ(value(find(again, "door")), "1525");
}

TEST_F(OwnUnits, GiveWayWhereTheOtherPartMeansSomethingElse) {
    const tag_t ranch = create_part("ranch");
    // The two parts disagree on the size of a hand, so the link falls back to millimetres and
    // keeps the true length, 1524, not the 1500 that the local hand would give.
    define_hand(ranch, 100);
    EXP_generic* link = nullptr;
    ASSERT_EQ(EXP_create_interpart_exp(ranch, add(part, "horse=15", define_hand(part)), &link), 0);
    EXPECT_EQ(link->GetUnit(), mm);
    EXPECT_EQ(value(link), "1524");
}

TEST_F(OwnUnits, GoThroughAnExpressionsFile) {
    const TypeRef hand = define_hand(part);
    // The colon, comma and parentheses have to survive being written to a line of text and read
    // back. A factor of one third checks the digits: 3 / 3 + 0.1 = 1.1.
    ASSERT_EQ(CreateType(part, MEASURE_MASS_DENSITY, {"Third", "a:b", "A third, (about)", 1.0 / 3, 0.1}), 0);
    add(part, "horse=15", hand);
    add(part, "heavy=3[a:b]", GetType("kg/mm^3"));
    export_all();
    // Reading the file into the part it came from meets the same definitions again, which is no
    // error.
    EXPECT_THAT(import(part), IsEmpty());

    const tag_t other = create_part("other", PART_english);
    EXPECT_THAT(import(other), IsEmpty());
    EXPECT_EQ(find(other, "horse")->GetUnit(), hand);
    EXPECT_EQ(value(find(other, "heavy")), "1.1");
    EXPECT_EQ(GetType(other, "a:b"), GetType(part, "a:b"));
    EXPECT_EQ(GetDefinition(other, GetType(other, "a:b")).description, "A third, (about)");
    EXPECT_FALSE(GetDefinition(other, hand).is_metric);
}

TEST_F(OwnUnits, OfAFileAreNotTakenForOthersOfTheSameName) {
    add(part, "horse=15", define_hand(part));
    add(part, "reach=2 hh", mm);
    add(part, "width=80", mm);
    export_all();
    const tag_t other = create_part("other");
    define_hand(other, 100);
    // The clashing unit is refused, and so are the two expressions that use it, by their own unit
    // or in their formula. Taking them with the local hand of 100 mm would change their size. Only
    // width is independent of it.
    EXPECT_THAT(import(other), ElementsAre(HasSubstr("@unit"), HasSubstr("horse"), HasSubstr("reach")));
    EXPECT_THAT(EXP_ask_sorted_exps(other), ElementsAre(find(other, "width")));

    // The first line stops after the name, and the second gives Size as its measure.
    ASSERT_EQ(CFI_replace_file(file("all.expr"), "@unit (Length) Rod\n@unit (Size) Rod rd 5 0 both\n"), 0);
    EXPECT_THAT(import(other), ElementsAre(HasSubstr("not of the form"), HasSubstr("not of the form")));
}
