// The report of what uses an expression.
#include "qdutilsint/expressions/exp_used_by.h"

#include "corebase/rdebug.h"
#include "featurecore/frec.h"
#include "modelstore/exp_table.h"
#include "modelstore/object_facts.h"
#include "notework/pmtext.h"
#include "proofline/check.h"
#include "qdutilsint/expressions/exp_single.h"
#include "scriptrec/measure.h"
#include "scriptrec/point.h"
#include "scriptrec/scalar.h"
#include "spacework/scalar.h"
#include "tests/expressions/exp_dialogs.h"
#include "tests/support/bracket.h"
#include "toolshelf/info_window.h"
#include "toolshelf/listwin.h"

using testing::Contains;
using testing::ContainsRegex;
using testing::ElementsAre;

namespace {

// The report is compared line by line, so the lengths of both rules have to match exactly.
const std::string rule(43, '='), thin_rule(35, '-');

// An object that refers to an expression without being of a kind the report knows. The using line
// makes SetPart public, so that the fixture can put the object into a part.
struct Holder : PART_member {
    using PART_member::SetPart;
    std::string GetUserObjectName() const override { return "Holder"; }
    QDS::OM::Ref<QDS::EXP_generic> held{1, "held"};
};
// The same reference, but with an interface through which the report can ask for a name and a
// description.
struct Referencer final : Holder, QDS::Part::IExpressionReferencer {
    std::string GetReferencerName() const override { return "Load"; }
    std::string GetReferencerDescription() const override { return description; }
    std::string description;
};
const QDS::OM::Class<Holder, PART_member> holder_class{"Holder", "Test", 2};
const QDS::OM::Class<Referencer, Holder> referencer_class{"Referencer", "Test", 3};

struct UsedBy : ExpressionDialogs {
    // The reference in held is what makes the new object a user of width; it is placed in the same
    // part as width.
    template <class T> T* hold() {
        T* holder = OM_create_object<T>();
        holder->SetPart(width->GetPart());
        holder->held = width;
        return holder;
    }
    std::vector<std::string> report() {
        // Clearing first keeps an earlier report in the same test out of the lines returned. The
        // callback answers 1 even when it finds no use.
        LISTWIN_clear();
        EXPECT_EQ(EXP__used_by_callback(width, part), 1);
        return LISTWIN_ask_lines();
    }
    EXP_generic* width = add(part, "width=80", mm);
};

// The expressions of the work part come first, then those of wheel under a heading of their own,
// although depth was created between axle and gap. The description follows the name in
// parentheses, and the trailing comment is left out.
TEST_F(UsedBy, ExpressionsAreListedPartByPart) {
    const tag_t wheel = create_part("wheel");
    add(wheel, "axle=cart::width");
    add(part, "depth=width / 2 // half")->SetDescription("of a board");
    add(wheel, "gap=cart::width / 10");
    // Neither this cached expression nor the check below gets a line in the report.
    EXP_facts(add(part, "copy=width")).cached = true;
    MQC_create_check(width, {"narrow"});
    EXPECT_THAT(report(), ElementsAre("Used-by report for expression width=80", rule, "Referenced by expressions", rule,
                                      "depth (of a board)=width / 2", "", thin_rule, "References in part: wheel",
                                      "axle=cart::width", "gap=cart::width / 10"));
}

TEST_F(UsedBy, OtherUsersHaveTheirSections) {
    QDS::Expression::ExpressionParameterTable* table = nullptr;
    ASSERT_EQ(QDS::Expression::ExpressionParameterTable::Create("Wide", {width}, &table), 0);
    hold<Referencer>()->description = "on the deck";
    // Without a description the line ends after the name, with no dash.
    hold<Referencer>();
    FREC_create(part, "Block", "Deck")->AddExpression(width);
    // Dimensions are only counted, while the attribute is listed by its title and part.
    EXP_facts(width) = {
        .dimensions = 2, .attributes = {{"Size", part}}, .scenes = {{part, EXP_facts_s::Scene::stage_size}}};
    EXPECT_THAT(report(), ElementsAre("Used-by report for expression width=80", rule, "Non-expression references", rule,
                                      "Feature: Deck", "Number of dimension objects using this expression: 2", "",
                                      "Attribute reference Size from cart", "",
                                      "Used-by report for expression: ", " Load - on the deck",
                                      "Used-by report for expression: ", " Load", "Parameter table: Wide"));
    // The scene has no line among those above; its details go to the information window.
    EXPECT_THAT(QDS::Gateway::InfoWindow::GetLines(), Contains(ContainsRegex("Type +Size")));
}

// The report follows the chain from width through the scalar to the point. The point uses the
// scalar for all three coordinates and is still listed once.
TEST_F(UsedBy, AScalarIsNamedByThePointThatHangsOnIt) {
    using namespace OrvaneOpen;
    tag_t x = NULL_TAG, point = NULL_TAG;
    ASSERT_EQ(ScalarCollection.CreateScalarFromExpression(part, width->tag(), SCALAR_length_dimension,
                                                          SO_within_modeling, &x),
              0);
    ASSERT_EQ(PointCollection.CreatePointFromScalars(part, x, x, x, SO_within_modeling, &point), 0);
    ASSERT_EQ(SmartObject.SetVisibility(point, true), 0);
    EXPECT_THAT(report(),
                ElementsAre(testing::_, rule, "Non-expression references", rule, testing::StartsWith("Object: Point")));
    // The text is attached to the scalar, not to width, so it too is found by way of the scalar.
    PMTEXT_facts(x).texts = 1;
    EXPECT_THAT(report(), Contains("Number of parametric text objects using this expression: 1"));
}

TEST_F(UsedBy, WhatHasNoSectionIsNamed) {
    // A plain Holder fits none of the sections, so it appears under the name it gives itself.
    hold<Holder>();
    MQC_create_check(width, {"narrow"});
    EXPECT_THAT(report(), ElementsAre(testing::_, rule, "Non-expression references", rule, "Expression [width]",
                                      "     referenced by [Holder]"));
    // The check is left out of the ordinary report and is named only when debugging is on and this
    // flag is set.
    RDEBUG_set_enabled(true);
    RDEBUG_set_flag("EXP_dialog", 1);
    EXPECT_EQ(report().back(), "     referenced by [narrow]");
}

// A check alone does not count as a use: the message appears and the list window stays empty.
TEST_F(UsedBy, NoUseIsSaidInAMessage) {
    MQC_create_check(width, {"narrow"});
    UI_script user{{"Expression Used by",
                    {says({"This expression is not used by any loaded parts in this session."}), "press OK"}}};
    EXPECT_THAT(report(), ElementsAre());
}

using UsedByInBracket = Bracket;

TEST_F(UsedByInBracket, AMeasureControlsItsExpression) {
    tag_t object = NULL_TAG, measure = NULL_TAG;
    ASSERT_EQ(OrvaneOpen::MeasureManager.Distance.Create(part, NULL_TAG, 0, false, top, bottom, &object), 0);
    ASSERT_EQ(OrvaneOpen::MeasureDistance.CreateFeature(object, &measure), 0);
    // The object served to create the feature and can go; the measure and its expression remain.
    ASSERT_EQ(OrvaneOpen::GenericMeasure.Dispose(object), 0);
    QDS::EXP_generic* distance = SCALAR_ask(measure)->GetExpressions().at(0);
    EXP__used_by_callback(distance, part);
    // For a measured expression the report names what controls it, not what uses it.
    EXPECT_THAT(LISTWIN_ask_lines(), ElementsAre("Control-by report for expression " + distance->GetVarName() + "=12",
                                                 rule, "Measure Distance(9)", rule));
    // Entering the value it already has is accepted, even though the measure controls the
    // expression.
    EXPECT_EQ(EXP_UI_edit_exp(part, distance, "12"), 0);
    UI_script user{{"Expression", {ExpressionDialogs::shows("would depend on itself"), "press OK"}}};
    // The distance between the two faces depends on height, so a height that took its formula from
    // that distance would depend on itself.
    EXPECT_EQ(EXP_UI_edit_exp(part, EXP_generic_ask_exp_of_var(part, "height"), distance->GetVarName()), EXP_circular);
}

TEST_F(UsedByInBracket, ASpreadsheetMayUseAnything) {
    QDS::EXP_generic* unused = EXP_create(part, "unused", "1");
    // With a spreadsheet in the part the report cannot rule out a use, so the message is
    // qualified. Once the sheet bears the name given below, the plain message returns.
    RM_facts(top).kind = {RM_spreadsheet};
    UI_script user{{"Expression Used by",
                    {ExpressionDialogs::shows("Unless referenced by the spreadsheet"), "press OK",
                     ExpressionDialogs::shows("This expression is not used"), "press OK"}}};
    EXP__used_by_callback(unused, part);
    TAG_ask<QDS::DisplayableObject>(top)->SetName("DEFAULT_SHEET");
    EXP__used_by_callback(unused, part);
}

}  // namespace
