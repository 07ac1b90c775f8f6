// The expression field, as its user and its dialog meet it.
#include <gmock/gmock.h>

#include "application/expressions/expressions_dialog.h"
#include "corebase/sm.h"
#include "gaugework/measure.h"
#include "modelstore/part_facts.h"
#include "numerix/acom.h"
#include "prefstore/pman.h"
#include "qdutilsint/autocomplete/dlog_tools.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "qdutilsint/measure/dlog_measure.h"
#include "tests/support/checks.h"
#include "tests/support/script.h"
#include "toolshelf/ap.h"
#include "widgetry/dialogs/mt_component_type.h"
#include "widgetry/menus/uifw.h"

using QDS::EXP_generic;
using QDS::Part::Unit::GetType;
using testing::HasSubstr;
using testing::Not;

namespace {

// A test sets what it needs in data or on the part, calls open(), drives the field by scripted
// words such as "set Depth 5", and then compares what is shown, the stored text and the texts in
// heard. The part is metric and holds width = 80 mm, which is where numbers such as 26.667 (80/3)
// and 40 (80/2) come from.
class ExpressionField : public testing::Test {
protected:
    // The default member initialisers run before this body, so part already exists when it becomes
    // the root. formula has no content until open() copies a text into it.
    ExpressionField() {
        DLOG_register_ui_component();
        CONTEXT_set_root_part(part);
        data.formula = formula;
        data.show_units = true;
    }
    // The dialog holds pointers into data, and data points to formula. Closing here ends the
    // dialog while both members still exist.
    ~ExpressionField() override { close(); }

    // Closes the dialog of an earlier call first, so a test can open several fields in turn.
    // Settings in data and locks on width are made before the call, because the dialog is built
    // from &data here. type may be null, which one test uses on purpose.
    void open(const char* type = "Number", const char* text = "") {
        close();
        data.type = type;
        STR_copy_nchars(formula, text, sizeof formula);
        dialog = MT_create_persistent_dialog(
            "", "Slot", {{DLOG_EXPRESSION, "Depth", &data, MT_on(MT_ACTIVATED, [&](auto*, QDUI_value_cb_s* value) {
                              // Collects the text handed over on MT_ACTIVATED, so heard also shows
                              // which actions did not tell the dialog anything.
                              heard.push_back(value->text);
                          })}});
        MT_manage_persistent_dialog(dialog);
    }
    // The pointer is cleared as it is handed to the delete, so a second close(), or the destructor
    // after a test that closed by itself, finds nothing to do.
    void close() {
        if (dialog) MT_delete_persistent_dialog(std::exchange(dialog, nullptr));
    }
    // Takes the last entry of UI_show(), so with two dialogs open it is the later one that is
    // looked at.
    static std::string shown() { return UI_show().back(); }
    // Positions inside the component's own part, not in the dialog, where the whole field is item
    // 0.
    enum { indicator_item = 1, units_item = 2, text_item = 3 };
    const MT_item_s& item(int number) { return dialog->item(0).part->item(number); }
    // Reads the value of the item, which can differ from what is shown: a field opened with
    // "width" can show 3.14961 and still give "width" here.
    std::string text() {
        std::string text;
        mtAskItemValue(dialog, 0, &text);
        return text;
    }

    // Has to be declared before width, whose initialiser creates an expression in this part.
    tag_t part = PART_create("plate", "", PART_metric);
    EXP_generic* width = EXP_create(part, "width", "80", EXP_generic::Number, GetType("mm"));
    char formula[MAX_EXP_BUFSIZE];
    DLOG_data_t data;
    DLG_cb_data_s* dialog = nullptr;
    std::vector<std::string> heard;
};

// Each row is opened, compared, turned into a constant and compared again. "1[in]" stays as typed
// at first and becomes 25.4, its size in the millimetres of the part. Texts that do not fit their
// type, such as "width/", "3[kg]" or an Integer of 3.5, come through both steps unchanged.
TEST_F(ExpressionField, ReadsTextsByTheTypeOfTheirValue) {
    // gap belongs to a scalar, which is why the row that names it alone expects
    // LOCKED_MEASURE_DISPLAY and not the state of a formula.
    SCALAR_create(part, {})->SetExpressions({EXP_create(part, "gap", "3", EXP_generic::Number, GetType("mm"))});
    const struct {
        const char *type, *text;
        DLOG_display_state_t state;
        const char *shown, *constant;
    } cases[] = {
        {"Number", "", USER_STRING_DISPLAY, "", "0"},
        {"Number", "12.5", USER_STRING_DISPLAY, "12.5", "12.5"},
        {"Number", "1e3", USER_STRING_DISPLAY, "1e3", "1000"},
        {"Number", "1[in]", USER_STRING_DISPLAY, "1[in]", "25.4"},
        {"Number", "width/3", LOCKED_FORMULA_DISPLAY, "26.667", "26.6666666666667"},
        {"Number", "gap", LOCKED_MEASURE_DISPLAY, "3.000", "3"},
        {"Number", "nan", USER_STRING_DISPLAY, "nan", "nan"},
        {"Number", "width/", USER_STRING_DISPLAY, "width/", "width/"},
        {"Number", "3[kg]", USER_STRING_DISPLAY, "3[kg]", "3[kg]"},
        {"Integer", "007", USER_STRING_DISPLAY, "007", "7"},
        {"Integer", "+5", USER_STRING_DISPLAY, "+5", "5"},
        {"Integer", "2^3", LOCKED_FORMULA_DISPLAY, "8", "8"},
        {"Integer", "3.5", USER_STRING_DISPLAY, "3.5", "3.5"},
        {"Integer", "3000000000", USER_STRING_DISPLAY, "3000000000", "3000000000"},
        {"Boolean", "False", USER_STRING_DISPLAY, "False", "FALSE"},
        {"Boolean", "width > 10", LOCKED_FORMULA_DISPLAY, "TRUE", "TRUE"},
        {"Boolean", "maybe", USER_STRING_DISPLAY, "maybe", "maybe"},
        {"String", "\"M8\"", USER_STRING_DISPLAY, "\"M8\"", "\"M8\""},
        {"String", "\"\"", USER_STRING_DISPLAY, "\"\"", "\"\""},
        {"String", "\"M\" + 8 + \"~\"\"", LOCKED_FORMULA_DISPLAY, "\"M8\\\"\"", "\"M8\\\"\""},
        {"Point", "width/2", LOCKED_FORMULA_DISPLAY, "40.000", "40"},
        {"String", "M8", USER_STRING_DISPLAY, "M8", "M8"},
    };
    // Governs the shown value but not the constant: width/3 is shown as 26.667, while Make
    // Constant yields 26.6666666666667.
    acom.decimal_places = 3;
    // The bindings text and shown hide the fixture's methods of the same names, hence the this->
    // in the loop.
    for (const auto& [type, text, state, shown, constant] : cases) {
        open(type, text);
        EXPECT_EQ(DLOG_comp_ask_display_state(dialog, 0), state) << text;
        // The space at the end closes the comparison, so an expected "8" is not satisfied by a
        // longer number such as 80.
        EXPECT_THAT(this->shown(), HasSubstr("Depth: " + std::string(shown) + " ")) << text;
        UI_do("popup Depth Make Constant");
        EXPECT_EQ(this->text(), constant) << text;
        // Holds for the rows without a value too: after Make Constant the text can be edited,
        // whether or not it was converted.
        EXPECT_EQ(DLOG_comp_ask_display_state(dialog, 0), USER_STRING_DISPLAY) << text;
    }
}

TEST_F(ExpressionField, AFormulaIsReopenedInItsEditor) {
    open("Number", "width / 2");
    // A field that shows the value of a formula takes no typing, so the formula has to be changed
    // in the editor.
    EXPECT_THROW(UI_do("type Depth 3"), UI_refused);
    register_expressions_dialog();
    // The first popup uses up three of these entries: "width /" is incomplete and brings a
    // message, then the typed 4 completes it to "width /4", which is 80/4 = 20. The second popup
    // uses the last entry and cancels, so the formula stays and heard keeps its single text.
    UI_script user{{"Expressions", {"set Formula width /", "press OK"}},
                   {"Expressions", {"press OK"}},
                   {"Expressions", {"type Formula 4", "press OK"}},
                   {"Expressions", {"set Formula 1", "press Cancel"}}};
    for (int i = 0; i < 2; ++i) UI_do("popup Depth Formula...");
    // Once the editor has closed, no expression of the name this_param may be left behind in the
    // part.
    EXPECT_EQ(EXP_generic_ask_exp_of_var(part, "this_param"), nullptr);
    EXPECT_THAT(shown(), HasSubstr("Depth: 20.00000"));
    EXPECT_THAT(heard, testing::ElementsAre("width /4"));
}

// half is computed from width, and the field edits width itself, so "half + 1" would close a
// circle. The field then keeps the typed text in sight instead of a value (80/2 + 1 would be 41)
// and still accepts the next input.
TEST_F(ExpressionField, AFormulaThatWouldDependOnItselfCanBeTypedAgain) {
    EXP_create(part, "half", "width / 2", EXP_generic::Number, GetType("mm"));
    data.expression = width;
    open("Number", "80");
    UI_do("set Depth half + 1");
    EXPECT_THAT(shown(), HasSubstr("Depth: half + 1 "));
    UI_do("set Depth 90");
    EXPECT_EQ(text(), "90");
}

TEST_F(ExpressionField, AFormulaMayStayInSight) {
    // With this set, the field shows the text "width / 4" where it would otherwise show 20. A
    // plain "5" given later leaves it in the state of an unlocked formula.
    data.formula_in_field = true;
    open("Number", "width / 2");
    UI_do("set Depth width / 4");
    EXPECT_THAT(shown(), testing::AllOf(HasSubstr("Depth: width / 4"), HasSubstr("<formula")));
    DLOG_comp_set_formula(dialog, 0, "5");
    EXPECT_EQ(DLOG_comp_ask_display_state(dialog, 0), UNLOCKED_FORMULA_DISPLAY);
}

// A formula is converted with the unit, as 80 mm is 3.14961 in. A typed number keeps its digits
// and takes on the new unit, so 25 stays 25 when inches become millimetres.
TEST_F(ExpressionField, AFormulaFollowsItsUnitAndAPlainNumberKeepsItsDigits) {
    open("Number", "width");
    EXPECT_THROW(UI_do("set Depth Unit in"), UI_refused);  // the dialog has not allowed it
    DLOG_comp_set_unit_menu(dialog, 0, true);
    UI_do("set Depth Unit in");
    EXPECT_THAT(shown(), HasSubstr("Depth: 3.14961"));
    EXPECT_EQ(DLOG_comp_ask_unit_type(dialog, 0), AskObject(GetType("in"))->tag());
    // Changing the unit calls no callback by default. That starts with
    // DLOG_comp_set_units_activate_cb below, after which the next change reports "25".
    EXPECT_TRUE(heard.empty());
    // Setting the dimensionality also gives up the chosen inch: the value is back at 80 with mm.
    DLOG_comp_set_dimensionality(dialog, 0, MEASURE_LENGTH);
    EXPECT_THAT(shown(), HasSubstr("Depth: 80.00000 [mm]"));
    UI_do("set Depth Unit in");
    DLOG_comp_set_formula(dialog, 0, "25");
    DLOG_comp_set_units_activate_cb(dialog, 0, true);
    UI_do("set Depth Unit mm");
    EXPECT_THAT(heard, testing::ElementsAre("25"));

    DLOG_comp_set_unit_type(dialog, 0, AskObject(GetType("kg"))->tag());  // not for lengths: the first unit
    EXPECT_THAT(shown(), HasSubstr("[mm]"));
    // Cuts the shown unit name to one character, so "mm" appears as "m". The unit itself is not
    // switched to metres.
    DLOG_comp_set_unit_name_size(dialog, 0, 1);
    EXPECT_THAT(shown(), HasSubstr("[m]"));
    DLOG_comp_set_dimensionality(dialog, 0, MEASURE_UNITLESS);
    EXPECT_THAT(shown(), Not(HasSubstr("[")));
    // Item 2 is the unit menu. A field without units must let an entry in it pass without touching
    // the number.
    MT_enter(dialog->items[0].part.get(), 2, "0");  // the "???" that is there
    EXPECT_EQ(text(), "25");
}

TEST_F(ExpressionField, TheMenuOffersWhatFitsTheField) {
    data.formatted_allowed = true;
    open("String", "\"a\"");
    UI_do("popup Depth");
    EXPECT_THAT(UI_take_answers(), testing::AllOf(Not(HasSubstr("Measure")), HasSubstr("Formatted Expression")));
    // Properties are handed over by address, so the value needs a variable of the right type.
    const bool no = false;
    MT_set_component_property(MT_ask_component(dialog, 0), DLOG_comp_show_reference, &no);
    // The callback starts from the default menu, adds an entry and returns the list for display.
    // The string given as the last argument arrives as its void pointer.
    DLOG_comp_set_popup_menu_cb(
        dialog, 0,
        [](DLG_cb_data_s* dialog, int item, void* text) {
            DYN_POP_manager_list_s* menu = DLOG_comp_ask_default_menu(dialog, item);
            // Captures by copy, because the entry is chosen after the outer callback has returned
            // and its parameters are gone.
            DYN_POP_add_item(menu, {.label = "Greet", .callback = [=](int) {
                                        DLOG_comp_insert_into_formula_field(dialog, item, static_cast<char*>(text));
                                    }});
            return menu;
        },
        const_cast<char*>("+\"b\""));
    UI_do("popup Depth");
    // Compares the whole menu, so the Formatted Expression entry seen before must be gone and the
    // added entry must come last.
    EXPECT_EQ(UI_take_answers(), "  Formula...\n  Function...\n  Extended Text...\n  Make Constant\n  Greet\n");
    UI_do("popup Depth Greet");
    // The added text goes behind the existing one: "a" followed by +"b".
    EXPECT_EQ(text(), "\"a\"+\"b\"");
}

// A locked expression refuses both typing and the popup menu, and the kind of lock decides the
// display state. The lock is set before open(), so the field is built with it.
TEST_F(ExpressionField, LockedExpressionsAreLookedAtOnly) {
    data.expression = width;
    // The first element is written as std::pair because the type of the list is deduced from it;
    // the braced ones after it are then converted.
    for (const auto& [lock, state] : {std::pair(EXP_generic::locked_by_user, LOCKED_EXP_DISPLAY),
                                      {EXP_generic::locked_by_rule, LOCKED_JQ_DISPLAY},
                                      {EXP_generic::locked_by_table, TABLE_LOCKED_EXP_DISPLAY}}) {
        width->SetLock(lock);
        open("Number", "80");
        EXPECT_EQ(DLOG_comp_ask_display_state(dialog, 0), state);
        for (const char* words : {"set Depth 5", "popup Depth"}) EXPECT_THROW(UI_do(words), UI_refused) << words;
    }
    width->SetLock(EXP_generic::unlocked);
    width->SetOrigin(EXP_generic::by_measure);  // which writes the formula
    open("Number", "80");
    // No lock is set any more. The measured origin alone leads to the same state as a lock by the
    // user.
    EXPECT_EQ(DLOG_comp_ask_display_state(dialog, 0), LOCKED_EXP_DISPLAY);
}

// "8 8" cannot be evaluated, so there is no constant to put in its place. The text stays, and a
// message appears in the status area.
TEST_F(ExpressionField, MakeConstantKeepsATextWithoutAValueAndSaysWhy) {
    open("Number", "5");
    UI_do("set Depth 8 8");
    UI_do("popup Depth Make Constant");
    EXPECT_EQ(text(), "8 8");
    EXPECT_NE(MT_ask_status_area(), "");
}

// While the application has control, the field shows the value (80/2 = 40) as read only, with the
// given bitmap and tooltip. The state number 7 is the caller's own and comes back unchanged from
// the query.
TEST_F(ExpressionField, TheApplicationMayTakeItOver) {
    int state = 1;
    const char *tooltip = "", *bitmap = "";
    bool allow_edit = true;
    open("Number", "width/2");
    DLOG_comp_set_application_state(dialog, 0, 7, "Taken from the table", "table.bmp", false);
    EXPECT_THAT(shown(), testing::AllOf(HasSubstr("Depth: 40.00000 [mm]  (read only)"),
                                        HasSubstr("<table: Taken from the table>")));
    EXPECT_TRUE(DLOG_comp_ask_application_state(dialog, 0, &state, &tooltip, &bitmap, &allow_edit));
    EXPECT_EQ(state, 7);
    // Setting an ordinary display state ends the application's control. The query then returns
    // false and also resets all four outputs, so the 7 read before does not linger.
    DLOG_comp_set_display_state(dialog, 0, USER_STRING_DISPLAY);
    EXPECT_FALSE(DLOG_comp_ask_application_state(dialog, 0, &state, &tooltip, &bitmap, &allow_edit));
    EXPECT_TRUE(state == 0 && !tooltip && !bitmap && !allow_edit);
    // ApplicationControlled cannot be set this way, since it comes with a tooltip and a bitmap;
    // the attempt raises one assertion.
    DLOG_comp_set_display_state(dialog, 0, ApplicationControlled);
    EXPECT_EQ(take_assertions().size(), 1u);
    EXPECT_EQ(DLOG_comp_ask_display_state(nullptr, 0), DLOG_no_display_state);
}

// The incomplete "width/" brings a warning sign of its own. The application's bitmap takes its
// place, and with a null tooltip the old message goes as well, leaving plain "<table>".
TEST_F(ExpressionField, TheApplicationsBitmapStandsWhateverTheTextIs) {
    open("Number", "width/");
    EXPECT_THAT(shown(), HasSubstr("<warning: A value is missing.>"));
    DLOG_comp_set_application_state(dialog, 0, 1, nullptr, "table.bmp", false);
    EXPECT_THAT(shown(), HasSubstr("Depth: width/ [mm]  (read only)"));
    EXPECT_THAT(shown(), HasSubstr("<table>"));
}

TEST_F(ExpressionField, ItsItemsStayWhenItsRecordIsReplaced) {
    char other_formula[MAX_EXP_BUFSIZE] = "";
    DLOG_data_t other{.formula = other_formula};  // shows no units
    open("Number", "width");
    // The field was built with a unit item, while the new record asks for none. The items stay as
    // built, and the text is handled by the new record.
    DLOG_comp_set_comp_data(dialog, 0, &other);
    DLOG_comp_set_formula(dialog, 0, "7");
    EXPECT_THAT(shown(), HasSubstr("Depth: 7 "));
    // other and its buffer are locals, so the dialog that now points to them is closed before they
    // go out of scope, not later in the destructor.
    close();
}

// A null type leaves the text uninterpreted: Make Constant does not turn 2*3 into 6, and an
// assertion names the missing type.
TEST_F(ExpressionField, WithoutATypeNothingIsRead) {
    open(nullptr, "2*3");
    UI_do("popup Depth Make Constant");
    EXPECT_EQ(text(), "2*3");
    close();
    EXPECT_THAT(take_assertions().at(0), HasSubstr("type == nullptr"));
}

TEST_F(ExpressionField, FieldsOfTwoDialogsAreKeptAlike) {
    open("Number", "width");
    // Takes the first dialog out of the fixture, as the next open() would otherwise close it. From
    // here on the test has to delete it itself.
    DLG_cb_data_s* first = std::exchange(dialog, nullptr);
    open("Number", "1");
    DLOG_comp_set_unit_type(first, 0, AskObject(GetType("in"))->tag());
    // Copies from the first field to the second, unit included: 80 mm shown in inches is 3.14961.
    // The formula arrives as a formula, so text() gives "width" and not the number.
    DLOG_comp_sync(first, 0, dialog, 0);
    EXPECT_THAT(shown(), HasSubstr("Depth: 3.14961"));
    EXPECT_EQ(text(), "width");
    MT_delete_persistent_dialog(first);
}

// Closing a field puts its value, here 80/2 = 40, among those offered by the next menu. Under
// application 67 the popup is refused, and the 6 entered there must not turn up later.
TEST_F(ExpressionField, RemembersWhatItHeldExceptInOneApplication) {
    open("Number", "width / 2"), close();
    AP_set_application(67);
    open("Number", "6");
    EXPECT_THROW(UI_do("popup Depth"), UI_refused);
    close();
    AP_set_application(0);
    open();
    UI_do("popup Depth");
    EXPECT_THAT(UI_take_answers(),
                testing::AllOf(HasSubstr("  --\n  40.00000[mm]\n  --"), Not(HasSubstr("6.00000[mm]"))));
}

// The root part is plate, yet height is known only in housing. The field has to evaluate and
// complete names in the part that owns data.expression: 4/2 is 2, and "h" offers height but not
// the width of plate.
TEST_F(ExpressionField, ExpressionsOfAnotherPartSeeTheirOwnPart) {
    const tag_t other = PART_create("housing", "", PART_english);
    EXP_create(other, "height", "4");
    data.expression = EXP_create(other, "gap", "height / 2");
    data.dimensionality = MEASURE_UNITLESS;
    open("Number", "height / 2");
    EXPECT_THAT(shown(), HasSubstr("Depth: 2.00000"));
    // Empties the field first, because typing adds to the text and a displayed formula refuses it.
    DLOG_comp_set_formula(dialog, 0, "");
    UI_do("type Depth h");
    EXPECT_THAT(shown(), testing::AllOf(HasSubstr("      height"), Not(HasSubstr("width"))));
}

// While a macro is recorded, a field without sid_data raises an assertion. With it, the callback's
// text is appended to the identifier of the text item, giving "/edge 4".
TEST_F(ExpressionField, RecordedMacrosAndGuidedToursTellFieldsApart) {
    std::string edge = "edge 4";
    MT_set_macro_in_action(true);
    open();
    EXPECT_EQ(take_assertions().size(), 1u);
    data.sid_data = &edge;
    data.sid_compute_cb = [](QDS::UString* text, void* data) {
        *text = *static_cast<std::string*>(data);
        return text;
    };
    open();
    EXPECT_EQ(dialog->items[0].part->items[3].identifier, "DLOG_COMP_STRING_ITEM/edge 4");
    MT_set_macro_in_action(false);
    // The guided content alone, with the macro switched off, asks for the same identifier.
    MT_set_visual_assist_content(true);
    open();
    EXPECT_EQ(dialog->items[0].part->items[3].identifier, "DLOG_COMP_STRING_ITEM/edge 4");
}

// The name contains quotes and the value a backslash. Both have to be escaped in the generated
// source, so the text "C:\a" becomes a literal with a doubled backslash and escaped quotes.
TEST_F(ExpressionField, DesignersGetCodeThatCompiles) {
    data.name = "the \"deep\" one";
    open("String", "\"C:\\a\"");
    const auto write = [](int function, std::vector<MT_word_t> arguments) {
        // The returned buffer belongs to the caller. It is copied into a string before SM_free
        // releases it.
        auto* text = (char*)MT_call_component_function(DLOG_EXPRESSION, function, arguments).value();
        const std::string result = text;
        SM_free(text);
        return result;
    };
    const auto field = (MT_word_t)MT_ask_component(dialog, 0);
    EXPECT_EQ(write(MT_fn_write_initializer, {field}), R"("\"C:\\a\"",)"
                                                       "\n"
                                                       R"({ NULL, MEASURE_LENGTH, NULL, "the \"deep\" one", NULL })");
    // The words after the field fill the call: "items" and "2" become items[2], and "slot" and
    // "depth" become &slot.depth.
    EXPECT_EQ(
        write(MT_fn_write_call, {field, (MT_word_t) "items", (MT_word_t) "2", (MT_word_t) "slot", (MT_word_t) "depth"}),
        "DLOG_add_expression(items[2],\n                    &slot.depth,\n"
        "                    \"the \\\"deep\\\" one\");");
}

TEST_F(ExpressionField, IsMeasuredWhereThatIsPossibleAndConfirmed) {
    // Writes 2.5 in either case but confirms only when DLOG_DISPLAY_ONLY is set. The first attempt
    // is therefore cancelled and leaves "4" in the field, until simple measures are switched on.
    UIFW_register_command("QDS::DlogUI::UICompMeasureManager", [](const UIFW_start_s&) {
        DLOG_measurement_types type;
        int flags;
        DLOG__measure_ask_parameters(&type, &flags)->value = 2.5;
        return flags & DLOG_DISPLAY_ONLY ? MT_OK : MT_CANCEL;
    });
    const auto set = [this](int property, auto value) {
        MT_set_component_property(MT_ask_component(dialog, 0), property, &value);
    };
    open("Number", "4");
    UI_do("popup Depth Measure...");
    EXPECT_EQ(text(), "4");
    set(DLOG_comp_simple_measures, true);
    set(DLOG_comp_measurement, MEASUREMENT_WARNING);
    // With the warning on, a message comes before the measurement. Cancel keeps "4"; Continue goes
    // on and the result is written with ten decimals.
    UI_script user{{"Measurement", {"press Cancel"}}, {"Measurement", {"press Continue"}}};
    UI_do("popup Depth Measure...");
    EXPECT_EQ(text(), "4");
    UI_do("popup Depth Measure...");
    EXPECT_EQ(text(), "2.5000000000");
    EXPECT_THAT(heard, testing::ElementsAre("2.5000000000"));
    set(DLOG_comp_measurement, MEASUREMENT_DISABLED);
    EXPECT_THROW(UI_do("popup Depth Measure..."), UI_refused);
    set(DLOG_comp_measurement, MEASUREMENT_ACTIVE);
    DLOG_comp_set_dimensionality(dialog, 0, MEASURE_MASS);
    // Measuring is active again at this point, so the refusal comes from the mass, which the field
    // does not measure.
    EXPECT_THROW(UI_do("popup Depth Measure..."), UI_refused);
}

TEST_F(ExpressionField, TellsTheMeasurementWhatItWants) {
    // Static, so that the command can write to it without a capture.
    static int flags = 0;
    UIFW_register_command("QDS::DlogUI::UICompMeasureManager", [](const UIFW_start_s&) {
        DLOG_measurement_types type;
        DLOG__measure_ask_parameters(&type, &flags);
        return MT_CANCEL;
    });
    // A length adds 64 and an angle 128 to a base that depends on the kind of part: 3 for a model
    // and 7 for the fem, simulation and assembly_fem kinds.
    const struct {
        KQ_UNIT_MEASURE_TYPE_e measure;
        PART_kind kind;
        int flags;
    } cases[] = {{MEASURE_LENGTH, PART_kind::model, 3 + 64},
                 {MEASURE_ANGLE, PART_kind::model, 3 + 128},
                 {MEASURE_LENGTH, PART_kind::fem, 7 + 64},
                 {MEASURE_ANGLE, PART_kind::simulation, 7 + 128},
                 {MEASURE_LENGTH, PART_kind::assembly_fem, 7 + 64}};
    for (const auto& [measure, kind, expected] : cases) {
        PART_facts(part).kind = kind;
        open();
        DLOG_comp_set_dimensionality(dialog, 0, measure);
        UI_do("popup Depth Measure...");
        EXPECT_EQ(flags, expected);
    }
}

// Numbers are remembered as evaluated, in the unit of the field: 80/3 gives "26.66667[mm]" and an
// inch "25.40000[mm]". An Integer keeps its text "2^3". Misspelt, empty or wrongly united texts
// leave nothing.
TEST_F(ExpressionField, RemembersTheTextOfItsValue) {
    const struct {
        const char *type, *typed, *remembered;
    } cases[] = {{"Number", "width/3", "26.66667[mm]"},
                 {"Number", "1[in]", "25.40000[mm]"},
                 {"Number", "widht", ""},
                 {"Number", "3[kg]", ""},
                 {"Number", "", ""},
                 {"Integer", "2^3", "2^3"},
                 {"Point", "5", ""}};
    const KQ_UNIT_MEASURE_TYPE_e length = MEASURE_LENGTH;
    for (const auto& [type, typed, remembered] : cases) {
        open(type, "1");
        // Cleared after open() and before the typing, so that the final query sees just what this
        // row has left behind.
        DLOG__reset_saved_values();
        UI_do("set Depth \"" + std::string(typed) + "\"");
        close();
        // A Point is looked up under "Number", to show that its 5 has not slipped in among the
        // numbers.
        EXPECT_STREQ(DLOG__ask_saved_value(type == std::string("Point") ? "Number" : type, &length, 2), remembered)
            << typed;
    }
}

TEST_F(ExpressionField, ATypeOfTheCallersOwnGetsNothingThatIsForNumbers) {
    // Opened and closed again to leave a remembered length, which the menu of the Point must then
    // not offer.
    open("Number", "7");
    open("Point", "2*3");
    UI_do("popup Depth");
    EXPECT_THAT(UI_take_answers(), testing::AllOf(Not(HasSubstr("Measure")), Not(HasSubstr("[mm]"))));
    // The same 2*3 in a Number field would appear as its tooltip.
    EXPECT_EQ(item(text_item).tooltip, "");
}

// A displayed formula is replaced as a whole, so "2*100" becomes "100+1". In an editable text the
// insertion covers the selection: characters 0 to 2 of "101" give way to "width+", leaving
// "width+1".
TEST_F(ExpressionField, InsertedTextGoesOverTheSelectionOrReplacesAFormula) {
    open("Number", "2*100");
    DLOG_comp_insert_into_formula_field(dialog, 0, "100+1");
    EXPECT_EQ(text(), "100+1");
    UI_do("popup Depth Make Constant");
    MT_text_set_selection(dialog->item(0).part.get(), text_item, 0, 2);
    DLOG_comp_insert_into_formula_field(dialog, 0, "width+");
    EXPECT_EQ(DLOG_comp_ask_display_state(dialog, 0), USER_STRING_DISPLAY);
    DLOG_comp_set_formula(dialog, 0, "101");
    MT_text_set_selection(dialog->item(0).part.get(), text_item, 0, 0);
    DLOG_comp_insert_into_formula_field(dialog, 0, "2*");  // at the cursor, also in a constant
    // The "101" comes from Make Constant. Neither the DLOG_comp_set_formula call nor the
    // selections are reported.
    EXPECT_THAT(heard, testing::ElementsAre("100+1", "101", "width+1", "2*101"));

    // Showing the value of the formula first matters: the application then takes over 2*101 as
    // "202.00000" and not the formula text.
    DLOG_comp_set_display_state(dialog, 0, LOCKED_FORMULA_DISPLAY);
    DLOG_comp_set_application_state(dialog, 0, 1, nullptr, nullptr, false);  // takes the value
    EXPECT_EQ(text(), "202.00000");

    open("Number", "7");
    // Typing goes behind the 7 and is not confirmed. The takeover must still include it, hence 75.
    UI_do("type Depth 5");
    DLOG_comp_set_display_state(dialog, 0, LOCKED_FORMULA_DISPLAY);
    DLOG_comp_set_application_state(dialog, 0, 1, nullptr, nullptr, false);
    EXPECT_EQ(text(), "75.00000");
}

// The same two calls that turn a formula into its value elsewhere leave "width/2" in place in
// expert mode, where 40.00000 would otherwise stand.
TEST_F(ExpressionField, AnExpertKeepsTheFormulaWhenTheApplicationTakesOver) {
    PMAN_set("ORVANE_expression_expert_mode", true);
    open("Number", "width/2");
    EXPECT_EQ(DLOG_comp_ask_display_state(dialog, 0), UNLOCKED_FORMULA_DISPLAY);
    DLOG_comp_set_display_state(dialog, 0, LOCKED_FORMULA_DISPLAY);
    DLOG_comp_set_application_state(dialog, 0, 1, nullptr, nullptr, false);
    EXPECT_EQ(text(), "width/2");
}

TEST_F(ExpressionField, SynchronisingCopiesTheTextsAndSparesALockedField) {
    const tag_t other = PART_create("housing", "", PART_metric);
    char other_formula[MAX_EXP_BUFSIZE] = "width";
    DLOG_data_t source{.formula = other_formula, .expression = EXP_create(other, "width", "5")};
    DLG_cb_data_s* first = MT_create_persistent_dialog("", "First", {{DLOG_EXPRESSION, "Width", &source}});
    open("Number", "1");
    DLOG_comp_sync(first, 0, dialog, 0);
    // 5 is the width in housing. Evaluated in plate, the same name would have given 80.
    EXPECT_THAT(shown(), HasSubstr("Depth: 5.00000"));

    data.expression = width;
    width->SetLock(EXP_generic::locked_by_user);
    open("Number", "2*40");
    // The second field now edits a locked expression, so neither its text nor its display state
    // may change.
    DLOG_comp_sync(first, 0, dialog, 0);
    EXPECT_EQ(text(), "2*40");
    EXPECT_EQ(DLOG_comp_ask_display_state(dialog, 0), LOCKED_EXP_DISPLAY);
    MT_delete_persistent_dialog(first);
}

// A record with a std::string takes a formula of more than 5000 characters. One with a fixed
// buffer takes what fits and refuses the rest as a whole, without cutting it.
TEST_F(ExpressionField, AFormulaIsKeptWholeOrRefused) {
    std::string text = "width";
    for (int i = 0; i < 1000; ++i) text += "+0.01";
    const std::string whole = text;
    DLOG_data_t any_length{.text = &text};
    DLG_cb_data_s* first = MT_create_persistent_dialog("", "First", {{DLOG_EXPRESSION, "Width", &any_length}});
    DLOG_comp_set_formula(first, 0, (whole + "+1").c_str());
    EXPECT_EQ(text, whole + "+1");
    MT_delete_persistent_dialog(first);

    // The added character takes four bytes in UTF-8. The loop stops when another one would leave
    // no room for the closing zero, so one more character is already too much.
    std::string fitting = "\"";
    while (fitting.size() + 4 < MAX_EXP_BUFSIZE) fitting += "𝛼";
    open("String");
    DLOG_comp_set_formula(dialog, 0, fitting.c_str());
    const UI_script user{{"Expressions", {"press OK"}}};  // a message
    // The refusal brings up a message and leaves both the field and the buffer with the previous
    // text.
    DLOG_comp_set_formula(dialog, 0, (fitting + "𝛼").c_str());
    EXPECT_EQ(this->text(), fitting);
    EXPECT_EQ(formula, fitting);
}

// The unit passed in belongs to force per area, the field to stress. The field looks for a unit of
// the same name in its own measure and reports that one's tag.
TEST_F(ExpressionField, AUnitOfAnotherMeasureIsFoundByItsName) {
    data.dimensionality = MEASURE_STRESS;
    open();
    const auto megapascal = [](KQ_UNIT_MEASURE_TYPE_e measure) {
        return AskObject(QDS::Part::Unit::GetTypeWithName(measure, "MegaPascal"))->tag();
    };
    DLOG_comp_set_unit_type(dialog, 0, megapascal(MEASURE_FORCE_PER_AREA));
    EXPECT_EQ(DLOG_comp_ask_unit_type(dialog, 0), megapascal(MEASURE_STRESS));
}

TEST_F(ExpressionField, WithoutAPartEveryTextIsAFormulaAndNothingIsOffered) {
    // Closed before open(), so the field starts without a part. Even a plain 12 then counts as a
    // formula, which it does not elsewhere.
    PART_close(part);
    open("Number", "12");
    EXPECT_EQ(DLOG_comp_ask_display_state(dialog, 0), LOCKED_FORMULA_DISPLAY);
    for (const char* entry : {"Formula...", "Make Constant"})
        EXPECT_THROW(UI_do(std::string("popup Depth ") + entry), UI_refused) << entry;
    // Makes the field editable, as typing would be refused otherwise. The open bracket then brings
    // no unit suggestions, but the text is still taken.
    DLOG_comp_set_display_state(dialog, 0, USER_STRING_DISPLAY);
    UI_do("type Depth [m");
    EXPECT_THAT(item(text_item).editing.options, testing::IsEmpty());
    EXPECT_EQ(text(), "12[m");
}

TEST_F(ExpressionField, ItsTooltipTellsOfFormulasAndSparesTheApplications) {
    width->SetDescription("of the plate");
    open();
    MT_set_text_tooltip(dialog->item(0).part.get(), text_item, "How deep?");
    // The order of the steps counts. The application's tooltip outlasts a plain number, is
    // replaced by the first formula and does not come back: the closing 6 leaves it empty. Names
    // in a formula add a line with their description.
    const struct {
        const char *typed, *tooltip, *bitmap;
    } steps[] = {{"5", "How deep?", "arrowdropdown.bmp"},
                 {"2*3", "2*3", "arrowdropdown.bmp"},
                 {"2*width", "2*width\nwidth  of the plate", "arrowdropdown.bmp"},
                 {"2*", "2*", "warning.bmp"},
                 {"6", "", "arrowdropdown.bmp"}};
    for (const auto& [typed, tooltip, bitmap] : steps) {
        UI_do(std::string("set Depth ") + typed);
        EXPECT_EQ(item(text_item).tooltip, tooltip) << typed;
        EXPECT_EQ(item(indicator_item).bitmap, bitmap) << typed;
    }
}

TEST_F(ExpressionField, ALockedFieldTakesOnlyTheValueThatItsDialogSets) {
    data.expression = width;
    width->SetLock(EXP_generic::locked_by_rule);
    open("Number", "80");
    // Puts 5 into the caller's buffer and asks the field to read it again, then passes 6 directly.
    // The locked field ignores both; DLOG_comp_set_formula gets through, even with the incomplete
    // "7*".
    STR_copy_nchars(formula, "5", sizeof formula);
    mtSetItemValue(dialog, 0, nullptr);
    std::string other = "6";
    mtSetItemValue(dialog, 0, &other);
    EXPECT_EQ(text(), "80");
    DLOG_comp_set_formula(dialog, 0, "7*");
    EXPECT_EQ(text(), "7*");
    EXPECT_EQ(item(indicator_item).bitmap, "rulewright.bmp");  // and no warning
}

TEST_F(ExpressionField, ItsDialogHearsTheFormulaBehindTheValue) {
    open("Number", "width/2");
    // The callback arrives with the displayed value. What the dialog gets to hear is the formula
    // behind it.
    QDUI_value_cb_s enter{.reason = MT_ACTIVATED, .text = "40.00000"};
    MT_run_callbacks(dialog->item(0).part.get(), text_item, &enter);
    EXPECT_THAT(heard, testing::ElementsAre("width/2"));
    mtChangeItemEditability(dialog, 0, false);
    // An uneditable field loses its menu, while its unit can still be changed.
    EXPECT_FALSE(item(indicator_item).sensitive);
    EXPECT_TRUE(item(units_item).sensitive);
}

TEST_F(ExpressionField, TheDefaultOfItsMenuIsWhereTheValueCameFrom) {
    SCALAR_create(part, {})->SetExpressions({EXP_create(part, "gap", "3", EXP_generic::Number, GetType("mm"))});
    // gap alone stems from a measurement and marks entry 1000. As soon as it is part of a larger
    // formula, or the text is a plain number, 1001 is marked.
    for (const auto& [text, entry] : {std::pair("gap", 1000), {"2*gap", 1001}, {"5", 1001}}) {
        open("Number", text);
        DYN_POP_manager_list_s* menu = DLOG_comp_ask_default_menu(dialog, 0);
        // Checks the flag on all entries, so a second default would fail as well.
        for (const DYN_POP_item_s* one = menu->first; one; one = one->next)
            EXPECT_EQ((one->flags & DYN_POP_default) != 0, one->id == entry) << text;
        DYN_POP_free_list(menu);
    }
}

TEST_F(ExpressionField, ANullDialogIsLeftAlone) {
    DLOG_update_comp_string_indentifier(nullptr, 0, "edge 4", "DEPTH");
    DLOG_comp_set_formula(nullptr, 0, "1");
    EXPECT_FALSE(DLOG_comp_ask_dimensionality(nullptr, 0).IsValid());
    open();
    // With a dialog, the last two arguments are joined into the identifier, the name first and
    // then the text after a slash.
    DLOG_update_comp_string_indentifier(dialog, 0, "edge 4", "DEPTH");
    EXPECT_EQ(dialog->item(0).identifier, "DEPTH/edge 4");
}

}  // namespace
