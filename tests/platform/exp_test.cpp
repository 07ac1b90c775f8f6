// Expressions of a part: formulas that use each other, kept up to date by the update cycle.
#include "modelstore/exp.h"

#include <gmock/gmock.h>

#include "modelstore/update.h"
#include "undoledger/undo.h"

using QDS::EXP_generic;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class Expressions : public testing::Test {
protected:
    tag_t part = PART_create("bracket", "", PART_metric);
    QDS::Part::Unit::TypeRef mm = GetDefaultType(QDS::Part::Unit::Metric, QDS::Part::Unit::MeasureRef(MEASURE_LENGTH));
    EXP_generic* width = EXP_create(part, "width", "80", EXP_generic::Number, mm);
    EXP_generic* depth = EXP_create(part, "depth", "width / 2", EXP_generic::Number, mm);
    EXP_generic* area = EXP_create(part, "area", "width * depth");
    std::string reason;

    static std::string value(const EXP_generic* expression) { return QDS::Formula::to_text(expression->GetValue()); }
};

TEST_F(Expressions, FollowWhatTheyUse) {
    EXPECT_EQ(value(area), "3200");
    ASSERT_TRUE(EXP_edit(width, "2[in]"));
    UPDATE_do_update();
    EXPECT_EQ(value(depth), "25.4");
    EXPECT_EQ(value(area), "1290.32");
}

TEST_F(Expressions, KeepTheirFormulaWhenANewOneIsWrong) {
    for (const auto& [formula, text] : {std::pair("depth * 2", "itself"), {"width +", ""}, {"length * 2", "length"}}) {
        EXPECT_FALSE(EXP_edit(width, formula, &reason)) << formula;
        EXPECT_THAT(reason, HasSubstr(text));
    }
    EXPECT_EQ(width->GetFormula(), "80");
    EXPECT_FALSE(EXP_create(part, "width", "1", EXP_generic::Number, {}, &reason));
    EXPECT_FALSE(EXP_create(part, "my width", "1", EXP_generic::Number, {}, &reason));
}

TEST_F(Expressions, AreRenamedInTheFormulasThatUseThem) {
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Rename");
    ASSERT_TRUE(EXP_rename(width, "length"));
    EXPECT_EQ(area->GetFormula(), "length * depth");
    EXPECT_EQ(EXP_generic_ask_exp_of_var(part, "width"), nullptr);
    EXPECT_EQ(EXP_generic_ask_exp_of_var(part, "length"), width);
    UNDO_QD_undo_to_mark(mark);
    EXPECT_EQ(area->GetFormula(), "width * depth");
    EXPECT_EQ(EXP_generic_ask_exp_of_var(part, "width"), width);
}

TEST_F(Expressions, FailWithoutWhatTheyUseAndRecoverWhenItIsBack) {
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Delete");
    UPDATE_log_entity_to_delete(width->tag());
    UPDATE_do_update();
    EXPECT_TRUE(std::holds_alternative<QDS::Formula::Error>(depth->GetValue()));
    EXPECT_TRUE(std::holds_alternative<QDS::Formula::Error>(area->GetValue()));
    EXP_create(part, "width", "10", EXP_generic::Number, mm);
    UPDATE_do_update();
    EXPECT_EQ(value(area), "50");
    UNDO_QD_undo_to_mark(mark);
    EXPECT_EQ(value(area), "3200");
    EXPECT_TRUE(EXP_edit(width, "100"));
    UPDATE_do_update();
    EXPECT_EQ(value(area), "5000");
}

TEST_F(Expressions, AreListedByNameOrAge) {
    EXPECT_THAT(EXP_ask_sorted_exps(part), ElementsAre(area, depth, width));
    EXPECT_THAT(EXP_ask_sorted_exps(part, EXP_newest_first), ElementsAre(area, depth, width));
    EXPECT_THAT(EXP_ask_sorted_exps(part, EXP_oldest_first), ElementsAre(width, depth, area));
}

}  // namespace
