// The expressions file: what is written comes back, and a line that fails harms nothing.
#include "modelstore/exp_file.h"

#include "modelstore/duc.h"
#include "scriptrec/expression.h"
#include "tests/platform/exp_parts.h"

using OrvaneOpen::ExpressionCollection;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

struct ExpressionsFile : ExpressionParts {
    tag_t part = create_part("shelf");
    const std::string exchange = file("exchange.exp");

    EXP_import_result_s import(tag_t into, int mode = EXP_replace_existing) {
        EXP_import_result_s result;
        EXPECT_EQ(ExpressionCollection.ImportFromFile(into, exchange, mode, &result), 0);
        return result;
    }
    EXP_import_result_s import(const std::string& text, int mode = EXP_replace_existing) {
        EXPECT_EQ(CFI_replace_file(exchange, text), 0);
        return import(part, mode);
    }
    static std::vector<std::string> describe(tag_t part) {
        std::vector<std::string> all;
        for (const EXP_generic* e : EXP_ask_sorted_exps(part))
            all.push_back(QDS::UString::format("%s|%s|%s %s|%d%d%d%d|%s", EXP_get_assignment(e), value(e),
                                               GetName(GetMeasure(e->GetUnit())), GetName(e->GetUnit()), e->GetType(),
                                               e->GetLock(), e->IsNoUpdate(), e->GetOverrideLock(),
                                               EXP__GetGroupOfExp(e)->GetExpGroupName())
                              .to_locale());
        return all;
    }
};

TEST_F(ExpressionsFile, GivesBackWhateverWasWritten) {
    QDS::ExpJq::ExpGroup *frame = nullptr, *legs = nullptr;
    ASSERT_EQ(QDS::ExpJq::ExpGroupCollection(part).Create("@part frame/", &frame), 0);
    ASSERT_EQ(QDS::ExpJq::ExpGroupCollection(part).Create("/Legs", &legs), 0);
    ASSERT_EQ(legs->MoveInto(frame), 0);
    EXP_generic* width = add(part, "width=80", mm);
    EXP_set_comment(width, " a=\"b\r\n\n|[in] // Größe\n@group x\\ ");
    width->SetLock(EXP_generic::locked_by_user);
    width->SetOverrideLock(EXP_generic::no_override_by_user);
    legs->AddExpression(add(part, "area=width *\n  width"));
    add(part, "label=\"// \\\"no\\\" comment\n^\" + width", {}, EXP_generic::String)->SetNoUpdate(true);
    add(part, "big=width >= 3", {}, EXP_generic::Boolean);
    add(part, "count=2", {}, EXP_generic::Integer);
    add(part, "corner=Point(width, 0, 0)", inch, EXP_generic::Point);
    add(part, "all={corner, label}", {}, EXP_generic::List);
    int number = 0;
    for (const TypeRef unit : QDS::Part::Unit::GetTypes()) add(part, "u" + std::to_string(++number) + "=1.5", unit);

    ASSERT_EQ(ExpressionCollection.ExportToFile(part, JA_EXPRESSION_work_part, exchange, EXP_by_name), 0);
    const tag_t copy = create_part("copy");
    EXPECT_THAT(import(copy).errors, IsEmpty());
    EXPECT_EQ(describe(copy), describe(part));
    EXPECT_EQ(EXP__GetGroupOfExp(find(copy, "area"))->GetParent()->GetExpGroupName(), "@part frame/");

    ASSERT_EQ(PART_save(part), 0);
    EXPECT_THAT(import(part).errors, IsEmpty());
    EXPECT_FALSE(PART_ask_modified(part));
}

TEST_F(ExpressionsFile, SaysWhatFollowedAMeasureOrAnAttribute) {
    add(part, "mass=3")->SetOrigin(EXP_generic::by_measure);
    add(part, "rate=2")->SetOrigin(EXP_generic::by_attribute);
    add(part, "price=mass * rate");
    ASSERT_EQ(ExpressionCollection.ExportToFile(part, JA_EXPRESSION_work_part, exchange, EXP_by_name), 0);
    EXPECT_THAT(import(part).fixed, IsEmpty());
    const tag_t copy = create_part("copy");
    add(copy, "rate=2")->SetOrigin(EXP_generic::by_attribute);
    const std::vector<tag_t> fixed = import(copy).fixed;
    EXPECT_THAT(fixed, ElementsAre(OM_ask_object_tag(find(copy, "mass"))));

    const tag_t heavier = create_part("heavier");
    add(heavier, "mass=4")->SetOrigin(EXP_generic::by_measure);
    import(heavier);
    EXPECT_EQ(find(heavier, "mass")->GetFormula(), "4");
}

TEST_F(ExpressionsFile, RemarksWhereAValueIsOutOfDate) {
    EXP_generic* length = add(create_part("board"), "length=3");
    add(part, "span=board::length");
    add(part, "width=2");
    DUC_set_interpart_delay(true);
    EXPECT_EQ(edit(length, "4"), 0);
    ASSERT_EQ(ExpressionCollection.ExportToFile(part, JA_EXPRESSION_work_part, exchange, EXP_by_name), 0);
    std::string text;
    ASSERT_EQ(CFI_read_file(exchange, &text), 0);
    EXPECT_THAT(text, HasSubstr("\n// Its value is out of date:\n[]span=board::length\n[]width=2\n"));
    EXPECT_THAT(import(part).errors, IsEmpty());
}

TEST_F(ExpressionsFile, APointKeepsItsPlaceInAPartWithAnotherUnit) {
    add(part, "corner=Point(25.4, 0, 0)", {}, EXP_generic::Point);
    add(part, "corners={Point(0, 50.8, 0)}", {}, EXP_generic::List);
    add(part, "x=orvane_x(corner)", mm);
    ASSERT_EQ(ExpressionCollection.ExportToFile(part, JA_EXPRESSION_work_part, exchange, EXP_by_name), 0);
    const tag_t inches = PART_create("inches", "", PART_english);
    EXPECT_THAT(import(inches).errors, IsEmpty());
    for (const tag_t each : {part, inches}) {
        EXPECT_EQ(value(find(each, "x")), "25.4");
        EXPECT_EQ(value(add(each, "y=orvane_y(nth(1, corners))", inch)), "2");
    }
}

TEST_F(ExpressionsFile, ReportsEachLineThatFailsAndTakesTheOthers) {
    add(part, "fixed=1")->SetLock(EXP_generic::locked_by_user);
    const EXP_import_result_s result = import(
        "\xEF\xBB\xBFgood = later + 1\r\n\n// a remark\nnonsense\n[furlong]a=1\n(Matrix) b=1\n[mm]c=1[kg]\nd=e\ne=d\n"
        "fixed=2\nlater=2\nlater=3\n(String) cut=\"no end\n@part nowhere\nf=1");
    EXPECT_TRUE(result.any_imported);
    EXPECT_THAT(
        result.errors,
        ElementsAre("Line 4: nonsense\n    This is not of the form name=formula.", HasSubstr("no unit"),
                    HasSubstr("neither a type"), HasSubstr("dimensions differ"), HasSubstr("d=e"), HasSubstr("e=d"),
                    HasSubstr("locked"), HasSubstr("twice"), HasSubstr("not closed"), HasSubstr("No open part")));
    EXPECT_THAT(EXP_ask_sorted_exps(part), ElementsAre(find(part, "fixed"), find(part, "good"), find(part, "later")));
    EXPECT_EQ(value(find(part, "good")), "3");
}

TEST_F(ExpressionsFile, RefusesWhatIsNoTextOrNotThere) {
    EXP_import_result_s result;
    EXPECT_EQ(ExpressionCollection.ImportFromFile(part, exchange, 0, &result), -CFI_not_found);
    const std::pair<std::string, int> cases[] = {{{"a=1\n\0\0", 6}, EXP_not_an_expressions_file},
                                                 {"a=1\nh\xF6he=2", EXP_not_in_utf8}};
    for (const auto& [text, error] : cases) {
        ASSERT_EQ(CFI_replace_file(exchange, text), 0);
        EXPECT_EQ(ExpressionCollection.ImportFromFile(part, exchange, 0, &result), -error);
    }
    EXPECT_THAT(EXP_ask_sorted_exps(part), IsEmpty());
}

TEST_F(ExpressionsFile, ReplacesKeepsOrDeletes) {
    add(part, "a=1 // stays", mm);
    add(part, "b=a * 2", mm);
    EXPECT_THAT(import("a=5\nc=b", EXP_keep_existing).errors, IsEmpty());
    EXPECT_EQ(value(find(part, "c")), "2");
    EXPECT_THAT(import("a=b\nb=7").errors, IsEmpty());  // the other way round than before
    EXPECT_EQ(EXP_print_expression_and_value(find(part, "a")), "a=b // stays  7");
    EXPECT_EQ(find(part, "a")->GetUnit(), mm);
    EXPECT_EQ(value(find(part, "c")), "7");
    EXPECT_THAT(import("b=0\na=0", EXP_delete_imported).errors, ElementsAre(HasSubstr("\"b\" is in use.")));
    EXPECT_THAT(import("b=0\nc=0", EXP_delete_imported).errors, IsEmpty());
    EXPECT_THAT(EXP_ask_sorted_exps(part), IsEmpty());
}

TEST_F(ExpressionsFile, SetsAnotherPartsCountAgainAndAgainThoughTheFileSaysInches) {
    const EXP_generic* trays = add(part, "trays=2");
    const tag_t order = create_part("order", PART_english);
    for (const std::string count : {"15", "16", "16"}) {
        ASSERT_EQ(CFI_replace_file(exchange, "[in]\"shelf\"::trays=" + count), 0);
        EXPECT_THAT(import(order).errors, IsEmpty());
        EXPECT_EQ(value(trays), count);
    }
}

TEST_F(ExpressionsFile, RefusesOnlyTheLinesThatCloseCircles) {
    const tag_t board = create_part("board");
    add(board, "thickness=1");
    for (const char* assignment : {"a=1", "b=a", "c=1", "d=c", "e=1", "f=board::thickness"}) add(part, assignment);
    // The line of d fails, so that d goes on using c.
    EXPECT_THAT(import("e=2\n(no update) a=b\nc=d\nd=nothing\ng=e + b\nboard::thickness=f").errors,
                ElementsAre(HasSubstr("\"a\" would depend on itself"), HasSubstr("\"c\" would depend on itself"),
                            HasSubstr("nothing"), HasSubstr("would depend on itself")));
    EXPECT_EQ(value(find(part, "g")), "3");
    EXPECT_EQ(find(part, "a")->GetFormula(), "1");
    EXPECT_FALSE(find(part, "a")->IsNoUpdate() || EXP_is_rhs_locked(find(board, "thickness")));
    EXPECT_EQ(edit(find(part, "a"), "b"), EXP_circular);
}

TEST_F(ExpressionsFile, HoldsSeveralPartsAndTheirLinks) {
    tag_t board = create_part("board");
    add(board, "length=3");
    add(board, "thickness=1");
    add(part, "span=board::length");
    add(part, "board::thickness=span * 2");
    const auto before = describe(part);
    ASSERT_EQ(ExpressionCollection.ExportToFile(part, JA_EXPRESSION_all_parts, exchange, EXP_by_name), 0);
    PART_close(part);
    PART_close(board);
    part = create_part("shelf");
    board = create_part("board");
    EXPECT_THAT(import(part).errors, IsEmpty());
    EXPECT_EQ(describe(part), before);
    EXPECT_EQ(value(find(board, "thickness")), "6");
}

}  // namespace
