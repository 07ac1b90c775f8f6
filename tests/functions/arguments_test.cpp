// Filling in the arguments of a call.
#include "modelaid/embedded_files.h"
#include "modelstore/solid.h"
#include "qdutilsint/functions/extended_text.h"
#include "tests/functions/builder.h"
#include "toolshelf/rtenv.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/menus/uifw.h"

// Each call is opened in the arguments dialog and accepted unchanged, so the differences are what
// the dialog does by itself. A plain number gets its unit in brackets, as 2IN becomes 2[in], while
// a formula such as 1in+max(1, 2) is left alone. A missing required argument becomes its name in
// capitals between angle brackets.
TEST_F(Functions, ValuesAreCompletedAndFormulasStayAsTheyAre) {
    // Optional arguments are written as pairs of name and value in the order defined here,
    // whatever the order or letter case typed. One left out gets its default: "a" for grade, False
    // for nut.
    define("bolt",
           {{"size", "Odd"}, {"grade", "String", "", KBL_optional, {}, "a"}, {"nut", "Boolean", "", KBL_optional}});
    // As sizes names an expression, nth(1, sizes) keeps it bare. The unknown name abc is instead
    // taken as text and quoted by format.
    EXP_create(part, "sizes", "{1, 2}", QDS::EXP_generic::List);
    const std::pair<const char*, const char*> cases[] = {
        {" SIN( 30 ); ", "sin( 30 )"},
        {"sin(0.5[radians])", "sin( 0.5[radians] )"},
        {"sin(2*width)", "sin( 2*width )"},
        {"sin", "sin( <ANGLE> )"},
        {"Point(-1.5, 2IN, 3 [cm])", "Point( -1.5, 2[in], 3[cm] )"},
        {"Point(width, 2*depth, 1in+max(1, 2))", "Point( width, 2*depth, 1in+max(1, 2) )"},
        {"Point(1, <Y>[mm])", "Point( 1, <Y>[mm], <Z>[mm] )"},
        {"max(1)", "max( 1 )"},
        {"max(1; 2, min(3, 4))", "max( 1, 2, min(3, 4) )"},
        {"format(\"a, ~\"b) c\", 1)", "format( \"a, ~\"b) c\", 1 )"},
        {"format(abc)", "format( \"abc\" )"},
        {"format(width)", "format( width )"},
        {"format(\"width\")", "format( \"width\" )"},
        {"nth(1, sizes)", "nth( 1, sizes )"},
        {"bolt(\"M8\")", "bolt( \"M8\", \"grade\", \"a\", \"nut\", False )"},
        {"bolt(8, \"NUT\", true, \"grade\", \"10.9\")", "bolt( 8, \"grade\", \"10.9\", \"nut\", true )"}};
    for (const auto& [typed, call] : cases) EXPECT_EQ(edit(typed, {}), call);
    EXPECT_EQ(edit("Point(1, 2, 3)", {"set Y 4"}), "Point( 1, 4[mm], 3 )") << "only what was typed gets the unit shown";
    // The braces are added around what was typed, since the argument is a list.
    EXPECT_EQ(edit("nth(2)", {"set List 1, 2, 3"}), "nth( 2, { 1, 2, 3 } )");
    // A function without arguments opens no dialog, so the script is empty. The two spaces are
    // those before and after the arguments that are not there.
    EXPECT_EQ(build({}, "pi()"), "pi(  )");
    EXPECT_EQ(DLOG_ask_reference_dialog(), DLOG_function_dialog);
}

TEST_F(Functions, LetterCaseTellsUnitsApart) {
    // Folding the letter case would make 2MN a thousand million times too small. Units that differ
    // in more than case can still be typed either way, as 2IN above.
    const auto force = QDS::Part::Unit::GetMeasure(QDS::Part::Unit::GetType("mN"));
    define("loads", {{"a", "Number", "", KBL_required, force}, {"b", "Number", "", KBL_required, force}});
    EXPECT_EQ(edit("loads(1mN, 2MN)", {}), "loads( 1[mN], 2[MN] )");
}

// The arguments are checked from the last to the first, and one warning is given at a time. After
// it the arguments dialog comes back, so the script corrects one value per round.
TEST_F(Functions, AUnitOfAnotherMeasureIsRefused) {
    // Here the wrong unit is hidden behind a name: an angle where a length is wanted.
    EXP_create(part, "tilt", "5", QDS::EXP_generic::Number, QDS::Part::Unit::GetType("degrees"));
    const char* warning = "JQ Function Builder";
    EXPECT_EQ(build({{arguments, {"press OK"}},
                     {warning, {shows("The unit of argument 3 is incorrect"), "press OK"}},
                     {arguments, {"set Z 3", "press OK"}},
                     {warning, {shows("argument 2"), "press OK"}},
                     {arguments, {"set Y 2", "press OK"}},
                     {warning, {shows("argument 1"), "press OK"}},
                     {arguments, {"set X 1", "press OK"}}},
                    "Point(tilt, 2[kg], 3xyz)"),
              "Point( 1[mm], 2[mm], 3[mm] )");
}

// The third text is the subtle one: put into the call it gives sqrt( (1)) + (2 ), whose
// parentheses balance although the call ends too early. Counting them over the whole text would
// miss it.
TEST_F(Functions, AnArgumentHasOneValue) {
    const char* warning = "JQ Function Builder";
    const auto refuses = [=](const char* typed) {
        return build({{arguments, {typed, "press OK"}},
                      {warning, {shows("Argument 1 takes one value"), "press OK"}},
                      {arguments, {"set Number 1.5", "press OK"}}},
                     "sqrt(4)");
    };
    for (const char* typed : {"set Number 1,5", "set Number 1;5", "set Number (1)) + (2"})
        EXPECT_EQ(refuses(typed), "sqrt( 1.5 )") << typed;
    // A comma inside an inner call separates that call's arguments, so it is allowed.
    EXPECT_EQ(edit("sqrt(4)", {"set Number max(1, 5)"}), "sqrt( max(1, 5) )");
}

TEST_F(Functions, TheCallAndItsValueFollowTheTyping) {
    EXPECT_EQ(edit("mod", {shows("Resulting", false), "press More Options", shows("???"), "set Dividend width",
                           "set Divisor 33", shows("14"), shows("???", false)}),
              "mod( width, 33 )");
    // Without its quotes abc is a name that nothing defines, so the call has no value.
    EXPECT_EQ(edit("format(abc)", {"set Add Quotes to String Arguments off", shows("???")}), "format( abc )");
}

// The mark [x] shows which argument takes the next click. It moves on when a point is given and is
// gone after the last one.
TEST_F(Functions, PointsAreGivenOneAfterTheOther) {
    const std::string call = edit("distance", {shows("[x] First point"), "click 100,60,0", shows("[x] Second point"),
                                               "click 100,90,0", shows("[ ] Second point")});
    EXPECT_EQ(call, "distance( Point(100[mm],60[mm],0[mm]), Point(100[mm],90[mm],0[mm]) )");
    // The two points differ by 90 - 60 along Y, and evaluating the call proves that it is valid as
    // written.
    EXPECT_EQ(QDS::Formula::to_text(EXP_ask_value_of_exp_str(part, call)), "30");
    // Cancel gives an empty text, not the call that was passed in.
    EXPECT_EQ(build({{arguments, {"press Cancel"}}}, call), "");
}

// A picked edge is written as the coordinates of a point, so the call doesn't depend on the edge
// and no point has to be created for it.
TEST_F(Functions, PickedPointsLeaveNothingInThePart) {
    const auto before = RM_ask_entities_of_part(part);
    EXPECT_EQ(edit("distance", {"pick Extrude(3) top / Hole(4) wall", "pick Extrude(3) top / Hole(5) wall"}),
              "distance( Point(20[mm],20[mm],12[mm]), Point(60[mm],20[mm],12[mm]) )");
    EXPECT_EQ(RM_ask_entities_of_part(part), before);
}

TEST_F(Functions, ObjectsArePickedAndFoundAgain) {
    KBL_argument_s face{"face", "Any", "Face"}, edges{"edges", "List", "Edges"};
    // The letter case of these kinds differs on purpose of the test: both are understood.
    face.selectable = {"face"};
    edges.selectable = {"Edge"};
    define("gap", {face, edges});
    const auto text = [this](const char* name) { return JQ_get_hostpointer_rule_text(find(name)); };
    // While the face is asked for, an edge can't be picked. Once it is given the edges take their
    // turn, and they stay active after the first one because a list takes several.
    const std::string call = edit("gap", {[] { EXPECT_ANY_THROW(UI_do("pick Extrude(3) side 1 / top")); },
                                          "pick Extrude(3) top", shows("[x] Edges"), "pick Extrude(3) side 1 / top",
                                          "pick Extrude(3) top / Hole(4) wall", "set Edges off"});
    const std::string list =
        ", { " + text("Extrude(3) side 1 / top") + ", " + text("Extrude(3) top / Hole(4) wall") + " } )";
    EXPECT_EQ(call, "gap( " + text("Extrude(3) top") + list);
    // The finished call is read back into objects. Picking another face replaces the old one and
    // leaves the list as it was; two objects are lit then, as many as the list has edges.
    EXPECT_EQ(edit(call, {"pick Extrude(3) bottom", [] { EXPECT_EQ(DSS_HILT_ask_highlighted().size(), 2u); }}),
              "gap( " + text("Extrude(3) bottom") + list);
    // Closing the dialog must put out whatever it lit.
    EXPECT_TRUE(DSS_HILT_ask_highlighted().empty());
}

// The names of the arguments decide what their buttons open: my_spreadsheet leads to the command
// for embedded files, file_name to the dialog for a file name.
TEST_F(Functions, FilesAreBrowsedFor) {
    define("cell", {{"my_spreadsheet", "String", "Sheet"}, {"file_name", "String", "Log"}});
    // This takes the place of the command. Adding to the selection rather than replacing it shows
    // both ways of the exchange: "sizes" is handed over and "sizes 2" is read back.
    UIFW_register_command(QDS::PartUtils::EmbeddedFilesClient::command, [](const UIFW_start_s& start) {
        static_cast<QDS::PartUtils::EmbeddedFilesClient*>(start.object)->selected += " 2";
        return MT_OK;
    });
    EXPECT_EQ(build({{arguments, {shows("Wexa", false), "set File System Embedded", "press Sheet", "press Log"}},
                     {"Specify File Name", {"set File Name /tmp/a.log", "press OK"}},
                     {arguments, {"press OK"}}},
                    "cell(\"sizes\")"),
              "cell( \"sizes 2\", \"/tmp/a.log\" )");
    // The button's other label, absent above, appears with this setting.
    RTENV_set_qdmanager_active(true);
    edit("cell", {shows("Wexa Integration for Orvane")});
}

// The search for "Specified" heeds letter case, so the words "Required, but not specified" don't
// satisfy it. Quotes with nothing between them count as not specified.
TEST_F(Functions, ARulesArgumentsShowTheirState) {
    define("rule", {{"on", "Boolean"}, {"note", "String"}, {"sizes", "List"}, {"more", "Any", "", KBL_rest}});
    // From inside the dialog for the boolean a second call is built and cancelled, and the first
    // must then go on with its own data. The 10 is the length of rule(True), so all of it is
    // marked. In a rule abc stays unquoted.
    EXPECT_EQ(build({{arguments,
                      {shows("Specified", false), "set note abc", shows("Specified"), "set note \"\"",
                       shows("Specified", false), "set note abc", "set sizes width", "press Boolean Value: on"}},
                     {"Edit Boolean Value",
                      {[] { DLOG_ask_function_call(true, "rule(True)", 0, 10); }}},  // as for a field further on
                     {arguments, {"set note ab", "press Cancel"}},
                     {"Edit Boolean Value",
                      {[] { EXPECT_TRUE(DLOG_get_builder_dialog_data()); }, "set on False", "press OK"}},
                     {arguments, {shows("Required, but not specified", false), "press OK"}}},
                    "rule", true),
              "rule( False, abc, { width }, <MORE> )");
    int caret = 0, start = 0, end = 0;
    CLASSED__ask_funcparm_current_typein(&caret, &start, &end);
    // This is the length of False, typed last into the outer call; the ab of the inner one would
    // have given 2.
    EXPECT_EQ(caret, 5);
}
