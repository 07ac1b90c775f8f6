// Finding a function.
#include "tests/functions/builder.h"

#include "corebase/sm.h"
#include "modelstore/formula_catalogue.h"
#include "qdutilsint/expressions/exp_settings.h"
#include "qdutilsint/help/help.h"
#include "undoledger/undo.h"
#include "widgetry/trees/tl.h"

using QDS::Formula;
using Names = std::vector<std::string>;

// Rows are collected from the trees of the first dialog in reach and compared in order, so the
// sorting is tested along with the content.
static UI_script::Step lists(Names names) {
    return [=] {
        Names rows;
        for (const MT_item_s& item : MT_dialogs_in_reach().at(0)->items)
            if (item.tree)
                for (TL_item_s* row : item.tree->GetAllItems()) rows.push_back(item.tree->GetCellText(row, 0));
        EXPECT_EQ(rows, names);
    };
}
// The category list is found by its position, 3, and has to be looked up anew if items are added
// before it.
static UI_script::Step offers(Names names) {
    return [=] { EXPECT_EQ(MT_dialogs_in_reach().at(0)->item(3).rows, names); };
}

// Every function offered is called with an example for each argument, sent through the dialog and
// evaluated. The result must have the promised type and equal that of the call as typed.
TEST_F(Functions, WhateverIsOfferedCanBeEvaluated) {
    // A function with an argument of another type makes at() throw, so a new type needs an example
    // here.
    const std::map<std::string, std::string> examples{
        {"Number", "1"},           {"Integer", "1"}, {"String", "\"%s\""}, {"List", "{7}"}, {"Point", "Point(1, 2, 3)"},
        {"Any", "Vector(1, 2, 3)"}};
    // The numbers are positions among the alternatives of Formula::Value.
    const std::map<std::string, std::size_t> kinds{
        {"Number", 1}, {"Any", 1}, {"String", 3}, {"Point", 4}, {"Vector", 5}};
    const Names offered = KBL_ask_all_functions(part);
    ASSERT_EQ(offered.size(), Formula::functions().size());
    for (const std::string& name : offered) {
        KBL_function_info_s function;
        ASSERT_EQ(KBL_ask_function_info(name, &function), 0);
        std::string values;
        for (const KBL_argument_s& each : function.arguments)
            values += (values.empty() ? "" : ",") + examples.at(each.type);
        const std::string typed = name + "(" + values + ")";
        // Without arguments no dialog opens, and edit would wait for one.
        const std::string call = values.empty() ? build({}, typed) : edit(typed, {});
        const Formula::Value value = EXP_ask_value_of_exp_str(part, call);
        EXPECT_EQ(value.index(), kinds.at(function.return_type)) << call << ": " << Formula::to_text(value);
        EXPECT_TRUE(Formula::are_same(value, EXP_ask_value_of_exp_str(part, typed))) << call;
        for (const std::string& related : function.related) EXPECT_THAT(offered, testing::Contains(related));
    }
}

// Keywords are separated by commas, and one match is enough: SQRT finds sqrt by name in spite of
// its case, remainder finds mod by its description. When nothing matches, the message stands in
// the list as a row, but opening it must not choose a function.
TEST_F(Functions, KeywordsAreLookedForInNamesAndDescriptions) {
    const std::string call = build(
        {{finder,
          {lists({"sin", "cos", "tan"}), shows("<OK>", false), "set Keywords SQRT, remainder", lists({"mod", "sqrt"}),
           "set Keywords nothing_like_it", lists({"No functions found for keywords entered"}),
           "open No functions found for keywords entered", shows("<OK>", false), "set Keywords ,", "set Keywords sine",
           "select sin", [] { EXPECT_THAT(say("tip asin"), HasSubstr("Angle with this sine")); },
           [] { EXPECT_STREQ(HELP_kq_ask_current_context(), "sin"); }, "popup Related Functions >> cos",
           shows("Cosine of an angle"), "press OK"}},
         {arguments, {"set Angle 60", "press OK"}}});
    EXPECT_EQ(call, "cos( 60 )");
}

// In the second text the last parenthesis belongs to (2) and the quoted one closes nothing, so the
// call to max ends before the product. Both texts lead to the finder instead of the arguments.
TEST_F(Functions, ACallIsEditedOnlyWhereNothingFollowsIt) {
    for (const char* marked : {"sin(30)+cos(40)", "max(sin(1), \")\") * (2)"})
        EXPECT_EQ(build({{finder, {"press Cancel"}}}, marked), "") << marked;
    // Spaces and a semicolon may follow the call, and are dropped.
    EXPECT_EQ(edit("max(sin(30), 2) ;", {}), "max( sin(30), 2 )");
}

// A function counts as used once its arguments have been opened, even if they are then left by
// Back or Cancel.
TEST_F(Functions, BackReturnsToTheCategoryAndCancelStillCountsAsUse) {
    EXPECT_EQ(build({{finder, {"set Or Choose a Category units", "open mm"}},
                     {arguments, {"press Back"}},
                     {finder, {lists({"inch", "mm"}), shows("so many millimeters"), "open inch"}},
                     {arguments, {"press Cancel"}}}),
              "");
    build({{finder,
            {"set Or Choose a Category Most Recently Used", lists({"inch", "mm", "sin", "cos", "tan"}),
             "press Cancel"}}});
    // The newest comes first and eight are kept. After abs, exp and log the list is full: log,
    // exp, abs, inch, mm, sin, cos, tan. Then cos moves to the front without being listed twice,
    // and max pushes out tan.
    for (const char* call : {"abs", "exp", "log", "cos", "max"}) build({{arguments, {"press Cancel"}}}, call);
    build({{finder,
            {"set Or Choose a Category Most Recently Used",
             lists({"max", "cos", "log", "exp", "abs", "inch", "mm", "sin"}), "press Cancel"}}});
}

// Choosing cos again brings back its 30, while sin starts empty. Returning from sqrt shows the
// finder without the keyword that led there.
TEST_F(Functions, BackForgetsTheKeywordsAndAnotherFunctionTheArguments) {
    EXPECT_EQ(build({{arguments, {"press Back"}},
                     {finder, {lists({"cos", "sin", "tan"}), "press OK"}},
                     {arguments, {shows("Angle: 30"), "press Back"}},
                     {finder, {"open sin"}},
                     {arguments, {shows("30", false), "press Back"}},
                     {finder, {"set Keywords sqrt", "press OK"}},
                     {arguments, {"press Back"}},
                     {finder, {shows("Keywords: sqrt", false), "press Cancel"}}},
                    "cos(30)"),
              "");
}

// The category is drawn from the file's name: ruledll gives rule and rules/qd_bolt_func.dfa gives
// bolt, while a folder goes by the function's own name. The functions %hidden, e and f bring no
// category at all.
TEST_F(Functions, CategoriesComeFromFilesAndCanBeFiltered) {
    define("a", {}, "ruledll");
    define("b", {}, "rules/qd_bolt_func.dfa");
    define("c", {}, "Own_func").design_logic = false;
    define("d", {}, "rules/").folder = true;
    define("%hidden", {}, "one");
    define("e", {}, "two").excluded = true;
    define("f", {}, "QD_JQ_interop_func");
    // With false the listed categories are left out, with true they are the ones kept. Both
    // compare without regard to letter case, as MATH and own_func show.
    SetCategories({"MATH", "geometry", "list", "text", "trigonometry", "units"}, false);
    build({{finder,
            {offers({"Most Recently Used", "Find Results", "All Functions", "bolt", "d", "rule"}), "press Cancel"}}});
    // Now the call is built for a rule, where c may appear although it is not for design logic.
    SetCategories({"own_func", "units"}, true);
    build({{finder,
            {offers({"Most Recently Used", "Find Results", "methods of Root:", "All Functions", "Own_func", "units"}),
             "set Or Choose a Category All Functions", lists({"inch", "mm", "c"}), "press Cancel"}}},
          "", true);
}

// The text before the colon names the instance, and its class is looked up from that. Methods of
// the class and those of the instance form two categories, sorted without regard to case, so Grip
// precedes weight.
TEST_F(Functions, MethodsAreThoseOfTheInstanceBeforeTheColon) {
    KBL_facts().class_of_instance["bolt:"] = "Bolt";
    KBL_facts().methods_of_class["Bolt"] = {{"weight", "Number"}, {"Grip", "Number"}};
    KBL_facts().methods_of_instance["bolt:"] = {{"torque", "Number"}};
    DLOG_func_interface_t data{TEXT_create_string("bolt:;"), 0, 0, nullptr};
    const UI_script user{{finder,
                          {"set Or Choose a Category methods of Bolt", lists({"Grip", "weight"}),
                           "set Or Choose a Category methods of bolt:", "press OK"}}};
    DLOG_FUNCBLD__create_dialog(true, &data, TEXT_create_string("Other"));
    // A method keeps its colon before the parentheses. The result is read before data is freed
    // below.
    EXPECT_EQ(data.result->to_locale(), "torque:(  )");
    DLOG_free_func_interface(&data);
}

// Two lines of the description are used, trimmed, and the third is dropped. An argument without a
// description is listed by its name, as washers is.
TEST_F(Functions, DescriptionsListArgumentsAndResult) {
    auto& function = define("grip", {{"size", "Number", "Of the bolt"}, {"washers", "Integer", "", KBL_optional}});
    function.description = " First \nSecond\nunused";
    function.return_description = "Number - The grip";
    // The caller owns the text and must release it with SM_free; an unknown function gives null
    // instead.
    const std::unique_ptr<char, decltype(&SM_free)> text(GetFuncDesc("grip"), SM_free);
    EXPECT_STREQ(text.get(),
                 "First\nSecond\nRequires:\n   Number: Of the bolt\nOptional:\n   Integer: washers\n\nReturns:\n   "
                 "Number: The grip");
    EXPECT_EQ(GetFuncDesc("unknown"), nullptr);
}

// The mark is older than the dialog, so undoing to it takes away the state the dialog was opened
// in. The script has no closing step: the undo itself ends it, with the same empty result as
// Cancel.
TEST_F(Functions, AnUndoToBeforeItClosesTheDialog) {
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Before");
    EXPECT_EQ(build({{finder, {"select sin", [=] { UNDO_QD_undo_to_mark(mark); }}}}), "");
}
