// What expression fields remember and tell of expressions.
#include <gmock/gmock.h>

#include "corebase/sm.h"
#include "gaugework/measure.h"
#include "qdutilsint/autocomplete/dlog_tools.h"
#include "tests/support/checks.h"
#include "undoledger/undo.h"

using QDS::UString;
using testing::ElementsAre;

namespace {

// These are named objects because the functions under test take the address of a measure.
const KQ_UNIT_MEASURE_TYPE_e length = MEASURE_LENGTH, angle = MEASURE_ANGLE, unknown = MEASURE_UNKNOWN;

// Reads the six slots of a type and measure. Inserted texts appear from slot 0 on and committed
// values in slots 2 to 5. An unused slot must give an empty string and not null, since a
// std::string is built from each.
std::vector<std::string> saved(const char* type = "Number", const KQ_UNIT_MEASURE_TYPE_e& measure = length) {
    std::vector<std::string> values;
    for (int i = 0; i < 6; ++i) values.emplace_back(DLOG__ask_saved_value(type, &measure, i));
    return values;
}
int id_of(const char* unit) { return GetId(QDS::Part::Unit::GetType(unit)); }
// The formula is a decoy: for a Number the value with its unit is kept, as in 10[mm].
void commit(const char* value) { DLOG__save_committed_value("Number", &length, value, id_of("mm"), "its formula"); }

// The second 10 is a duplicate, so 10, 20, 30 and 40 fill slots 2 to 5 and 50 replaces the oldest,
// in slot 2. Comparison ignores case and covers inserted and committed texts together: 20[MM] and
// WIDTH are both there already and add nothing.
TEST(SavedValues, KeepTheLastOfEachMeasureAndType) {
    for (const char* value : {"10", "10", "20", "30", "40", "50"}) commit(value);
    DLOG__save_inserted_value("Number", &length, "width");
    DLOG__save_inserted_value("Number", &length, "20[MM]");  // is there
    DLOG__save_committed_value("Number", &length, "7", 0, "WIDTH");
    EXPECT_THAT(saved(), ElementsAre("width", "", "50[mm]", "20[mm]", "30[mm]", "40[mm]"));
    EXPECT_THAT(saved("Number", angle), ElementsAre("", "", "", "", "", ""));

    // An Integer keeps its formula instead of the value with a unit.
    DLOG__save_committed_value("Integer", &length, "3", id_of("mm"), "1+2");
    EXPECT_EQ(saved("Integer")[2], "1+2");
    DLOG__save_committed_value("Number", &length, "3", 1000, "3");  // no such unit
    DLOG__save_committed_value("Number", &unknown, "3", 1, "3");
    DLOG__save_committed_value("Point", &length, "3", 1, "3");
    for (const char* type : {"Point", "String"}) EXPECT_THAT(saved(type), ElementsAre("", "", "", "", "", ""));
    EXPECT_EQ(saved("Number", unknown)[2], "");
    EXPECT_EQ(DLOG__ask_saved_value(nullptr, &length, 0), nullptr);
    EXPECT_EQ(take_assertions().at(0), "type != nullptr");
}

TEST(SavedValues, BelongToOneWorkPartAndLeaveMeasurementsOut) {
    const tag_t part = PART_create("plate", "", PART_metric);
    CONTEXT_set_work_part(part);
    DLOG__completion_data_t data;
    DLOG_initialize_record_structure(&data, true, true, false, nullptr, nullptr, nullptr);
    DLOG_initialize_completion_data(&data);
    SCALAR_create(part, {})->SetExpressions({EXP_create(part, "p1", "12")});
    FREC_create(part, "Hole", "Hole(3)")->AddExpression(EXP_create(part, "p2", "5"));
    // The first text refers to an expression that belongs to a scalar, the second to one that
    // belongs to a feature; the second is the one found in slot 0.
    for (const char* text : {"2*p1", "2*p2"}) DLOG__save_inserted_value("Number", &length, text);
    EXPECT_EQ(saved()[0], "2*p2");
    UNDO_change change("Work Part");
    CONTEXT_set_work_part(PART_create("rib", "", PART_metric));
    change.keep();
    EXPECT_EQ(saved()[0], "");
    DLOG__save_inserted_value("Number", &length, "3");
    // Undo changes the work part back to plate. The 3 saved under rib must vanish, and the values
    // saved earlier under plate do not return.
    UNDO_undo_latest();
    EXPECT_EQ(saved()[0], "");
}

TEST(SavedValues, AreCutToFitAMenu) {
    // The limit is 32 bytes, with longer texts cut to at most 30 and three dots. In the last case
    // each umlaut takes two bytes, 35 in all; a cut at 30 would split the first one, so it falls
    // at 29.
    const std::pair<std::string, std::string> cases[] = {
        {std::string(32, 'a'), std::string(32, 'a')},
        {std::string(33, 'b'), std::string(30, 'b') + "..."},
        {std::string(29, 'c') + "äöü", std::string(29, 'c') + "..."},
    };
    // Committed values begin at slot 2, and each case fills the next one.
    int index = 2;
    for (const auto& [text, label] : cases) {
        DLOG__save_committed_value("String", &length, "", 0, text.c_str());
        EXPECT_EQ(DLOG__ask_saved_value_label("String", length, index++), label);
    }
}

// The list runs backwards through the references and passes over b, which has no description. It
// ends after six lines: the long formula has seven described names, so a gives way to the dots.
TEST(Descriptions, AreListedFromTheLastReferenceOn) {
    const tag_t part = PART_create("plate", "", PART_metric);
    CONTEXT_set_work_part(part);
    std::string formula = "0";
    for (const std::string name : {"a", "b", "c", "d", "e", "f", "g", "h"}) {
        QDS::EXP_generic* expression = EXP_create(part, name, "1");
        if (name != "b") expression->SetDescription("of " + name);
        formula += "+" + name;
    }
    // Starts at 1 so that the 0 after success must have been written by the call.
    int error = 1;
    EXPECT_EQ(DLOG_format_exp_description_list("a + b + c", &error), UString("c  of c\na  of a"));
    EXPECT_EQ(error, 0);
    EXPECT_EQ(DLOG_format_exp_description_list(formula, &error),
              UString("h  of h\ng  of g\nf  of f\ne  of e\nd  of d\nc  of c\n..."));
    EXPECT_EQ(DLOG_format_exp_description_list("a +", &error), UString());
    EXPECT_NE(error, 0);
    // This overload returns null when there is nothing to list, and otherwise a copy that the
    // caller must release with SM_free.
    EXPECT_EQ(DLOG_format_exp_description_list("2*b"), nullptr);
    char* copy = DLOG_format_exp_description_list("2*a");
    EXPECT_STREQ(copy, "a  of a");
    SM_free(copy);
}

}  // namespace
