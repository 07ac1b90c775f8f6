// From the menu of an expression field to the formula editor, and to what a formula may refer to.
#include "modelaid/reference_commands.h"
#include "modelstore/attr.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "tests/expressions/exp_main_dialog.h"
#include "widgetry/menus/uifw.h"

namespace {

struct FieldReferences : ExpressionsDialogTest {
    // What the field holds after these acts.
    std::string fill(const char* type, const char* text, std::initializer_list<UI_script::Act> acts) {
        char formula[MAX_EXP_BUFSIZE];
        STR_copy_nchars(formula, text, sizeof formula);
        field.formula = formula;
        field.type = type;
        const UI_script user(acts);
        mtDialogExtended("", "Slot", {{DLOG_EXPRESSION, "Size", &field}});
        return formula;
    }
    const UI_script::Act done{"Slot", {"press OK"}}, to_editor{"Slot", {"popup Size Formula..."}};
    DLOG_data_t field;
};

TEST_F(FieldReferences, TheEditorChangesTheFieldsOwnExpressionInItsPart) {
    const tag_t wheel = create_part("wheel");
    add(wheel, "hub=2", mm);
    field.expression = add(wheel, "size=5", mm);
    EXPECT_EQ(fill("Number", "7", {to_editor, {"Expressions", {"press Cancel"}}, done}), "7");
    EXPECT_EQ(fill("Number", "7", {to_editor, {"Expressions", {"type Formula *", "open hub", "press OK"}}, done}),
              "7*hub");
    EXPECT_EQ(CONTEXT_ask_work_part(), part);

    field.unit_type = AskObject(inch);  // which the editor takes, and leaves to the field after Cancel
    const std::string before = EXP_GetRhsString(field.expression);
    fill("Number", "7",
         {to_editor, {"Expressions", {[&] { EXPECT_EQ(field.expression->GetUnit(), inch); }, "press Cancel"}}, done});
    EXPECT_EQ(field.expression->GetUnit(), mm);
    EXPECT_EQ(EXP_GetRhsString(field.expression), before);
}

TEST_F(FieldReferences, TheEditorTakesTexts) {
    EXPECT_EQ(
        fill("String", "\"a\"", {to_editor, {"Expressions", {"type Formula +format(\"%d\",count)", "press OK"}}, done}),
        "\"a\"+format(\"%d\",count)");
    EXPECT_EQ(EXP_ask_sorted_exps(part).size(), 3);
}

TEST_F(FieldReferences, AnAttributeAndAnotherPartAreReferredTo) {
    TAG_ask<QDS::Attr::Owner>(part)->SetUserAttribute("Legs", 4);
    add(create_part("wheel"), "size=5");
    const std::string formula = fill("Number", "",
                                     {{"Slot", {"popup Size Part Attribute..."}},
                                      {"Attribute", {"press OK"}},
                                      {"Slot", {"type Size *", "popup Size Interpart Expression..."}},
                                      {"Interpart Expressions", {"set Expressions size=5", "press OK"}},
                                      done});
    EXPECT_EQ(value(add(part, "all=" + formula)), "20");
}

TEST_F(FieldReferences, AFormattedValueLeavesNoExpression) {
    field.formatted_allowed = true;
    EXPECT_EQ(fill("String", "",
                   {{"Slot", {"popup Size Formatted Expression..."}},
                    {"Formatted Expression", {"set Expressions count=3", "set Format %.1f", "press OK"}},
                    done}),
              "format(\"%.1f\", count)");
    EXPECT_EQ(EXP_ask_sorted_exps(part).size(), 3);
}

TEST_F(FieldReferences, AnApplicationsAttributeDialogTakesThePlaceOfOurs) {
    const tag_t wheel = create_part("wheel");
    field.expression = add(wheel, "size=5");
    TAG_ask<QDS::Attr::Owner>(wheel)->SetUserAttribute("Spokes", 12);
    int response = MT_CANCEL;
    UIFW_register_command("Own attributes", [&](const UIFW_start_s& start) {
        auto* asked = static_cast<QDS::Gateway::AttributePropertiesDialogData*>(start.object);
        EXPECT_EQ(std::pair(asked->object, CONTEXT_ask_work_part()), std::pair(NULL_TAG, wheel));
        *asked = {.object = wheel, .title = "Spokes"};
        return response;
    });
    EXP_OverrideAttributeDialog("Own attributes");
    const UI_script::Act ask{"Slot", {"set Size 2", "type Size *", "popup Size Object Attribute..."}};
    const std::string formula = fill("Number", "5", {ask, {"Slot", {[&] { response = MT_OK; }}}, ask, done});
    EXPECT_EQ(value(add(wheel, "all=" + formula)), "24");
    EXPECT_EQ(CONTEXT_ask_work_part(), part);
}

}  // namespace
