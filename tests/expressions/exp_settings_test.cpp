// What the expression dialogs remember.
#include "qdutilsint/expressions/exp_settings.h"

#include <gmock/gmock.h>

#include "corebase/reg.h"
#include "modelstore/part.h"

using testing::ElementsAre;

namespace {

// The trailing backslash lets the tests append subkeys directly.
const std::string general = R"(HKEY_CURRENT_USER\Software\Quadrel Solutions\###\@@@@\General\)";

// The vector has its four elements before their addresses are handed out; the fifth value is
// appended only afterwards, because growing may move the others. The flag starts as true so that a
// default of false is seen to be written.
std::vector<int> ask_toggles() {
    std::vector<int> toggles(4);
    bool reorder = true;
    EXP__ask_dialog_toggles(&toggles[0], &toggles[1], &toggles[2], &toggles[3], &reorder);
    toggles.push_back(reorder);
    return toggles;
}

std::vector<std::string> ask_functions(bool as_stored) {
    TEXT_s** functions = nullptr;
    int count = 0;
    EXP__ask_recent_functions(&functions, &count, as_stored);
    std::vector<std::string> names;
    for (int i = 0; i < count; ++i) names.push_back(functions[i]->to_locale());
    return names;
}

TEST(ExpressionSettings, TogglesHaveDefaults) {
    EXPECT_THAT(ask_toggles(), ElementsAre(1, 0, 1, 1, 0));
    EXP__set_dialog_toggles(0, 1, 2, 3, true);
    EXPECT_THAT(ask_toggles(), ElementsAre(0, 1, 2, 3, 1));
    // The flag is not a plain test for nonzero: a stored 2 reads as off.
    REG_store_int(general, "Dialog Group Reorder", 2);
    EXPECT_EQ(ask_toggles().back(), 0);
}

// The third toggle is passed as 1, which is what this session had read, so the 0 stored meanwhile
// survives. The second goes from 0 to 1, a change of the user's, and is stored.
TEST(ExpressionSettings, AToggleThatTheUserLeavesAloneIsAnotherSessions) {
    EXPECT_THAT(ask_toggles(), ElementsAre(1, 0, 1, 1, 0));
    REG_store_int(general, "Dialog Hide Exp Groups", 0);  // by another session
    EXP__set_dialog_toggles(1, 1, 1, 1, false);
    EXPECT_THAT(ask_toggles(), ElementsAre(1, 1, 0, 1, 0));
}

// Eight entries are kept, so the ninth is lost. The list of two then overwrites the first two
// slots and leaves 3 to 8 as they were. A kind with nothing stored answers with a single star.
TEST(ExpressionSettings, AShorterListOfFiltersLeavesTheRest) {
    EXP_filters_t names{"1", "2", "3", "4", "5", "6", "7", "8", "9"}, values, formulas, strings, comments, objects;
    EXP__set_recent_filters(names, {}, {}, {}, {}, {"Größe"});
    // The empty list for objects writes nothing, so the filter stored by the call before can still
    // be read below.
    EXP__set_recent_filters({"a", "b"}, {}, {}, {}, {}, {});
    EXP__ask_recent_filters(names, values, formulas, strings, comments, objects);
    EXPECT_THAT(names, ElementsAre("a", "b", "3", "4", "5", "6", "7", "8"));
    EXPECT_THAT(comments, ElementsAre("*"));
    std::string stored;
    REG_ask_binary_string(general + R"(Expressions\Recent Selected Object Filters\)", "Recent Selected Object Filter 1",
                          &stored);
    EXPECT_EQ(stored, "Größe");
}

// Entries new to this session go first, then what another session has stored in the meantime, then
// what was known before. For the filters this gives mine, then other, then a and b; for the
// functions cos, then sqrt, then sin.
TEST(ExpressionSettings, WhatAnotherSessionHasUsedStaysBehindWhatThisOneHas) {
    const std::string filters = general + R"(Expressions\Recent Name Filters\)",
                      functions = general + R"(JQ\Recent Functions\)";
    EXP_filters_t names{"a", "b"}, values, formulas, strings, comments, objects;
    EXP__set_recent_filters(names, {}, {}, {}, {}, {});
    TEXT_s sine("sin"), cosine("cos");
    TEXT_s* const first[] = {&sine};
    EXP__set_recent_functions(first, 1);

    const char* const by_other[] = {"other", "a", "b"};
    // The stored names count from 1, the array from 0.
    for (int i = 0; i < 3; ++i) REG_store_string(filters, "Recent Name Filter " + std::to_string(i + 1), by_other[i]);
    REG_store_string(functions, "Recent Function 1", "sqrt");
    REG_store_string(functions, "Recent Function 2", "sin");

    EXP__set_recent_filters({"mine", "a", "b"}, {}, {}, {}, {}, {});
    EXP__ask_recent_filters(names, values, formulas, strings, comments, objects);
    EXPECT_THAT(names, ElementsAre("mine", "other", "a", "b"));
    TEXT_s* const used[] = {&cosine, &sine};
    EXP__set_recent_functions(used, 2);
    EXPECT_THAT(ask_functions(true), ElementsAre("cos", "sqrt", "sin"));
}

TEST(ExpressionSettings, OnlyKnownFunctionsAreOffered) {
    CONTEXT_set_root_part(PART_create("shelf", "", PART_metric));
    REG_store_string(general + R"(JQ\Recent Functions\)", "Recent Function 2", "sin");
    // Slot 1 was never written, so the raw list is one empty entry and the sin in slot 2 is not
    // reached. The list on offer drops the empty entry as well.
    EXPECT_THAT(ask_functions(true), ElementsAre(""));
    EXPECT_THAT(ask_functions(false), ElementsAre());

    TEXT_s gone("gone"), root("sqrt"), cosine("cos");
    TEXT_s* const used[] = {&gone, &root, &cosine};
    EXP__set_recent_functions(used, 3);
    // The unknown name is skipped and the others keep their order.
    EXPECT_THAT(ask_functions(false), ElementsAre("sqrt", "cos"));
    // Unlike the filters, a shorter list of functions empties the slots behind it. The text put
    // into the variable beforehand proves that the empty value was really read.
    EXP__set_recent_functions(used, 1);
    std::string second = "unread";
    REG_ask_string(general + R"(JQ\Recent Functions\)", "Recent Function 2", &second);
    EXPECT_EQ(second, "");
}

}  // namespace
