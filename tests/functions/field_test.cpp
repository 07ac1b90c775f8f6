// From an expression field to functions, the extended text and the parameters of features.
#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "featurecore/frec_dimensions.h"
#include "featurecore/frec_facts.h"
#include "featurecore/frec_parameters.h"
#include "modelstore/exp_queries.h"
#include "modelstore/object_facts.h"
#include "qdutilsint/functions/extended_text.h"
#include "tests/functions/builder.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/gestures/git.h"

namespace {

// The tests work on a dialog with one expression field, Depth, whose menu opens the other dialogs.
// What comes back is the text left in that field.
class FieldMenu : public Functions {
protected:
    static constexpr const char *slot = "Slot", *extended = "Extended Text Entry", *parameters = "Parameter Selection",
                                *reference = "popup Depth Reference > Feature Parameter...";
    // The field writes into a local buffer, so data.formula is valid during the call alone and is
    // set anew by the next one. The text is copied out on return.
    std::string enter(Acts acts) {
        char formula[MAX_EXP_BUFSIZE] = "5";
        data.formula = formula;
        const UI_script user(acts);
        mtDialogExtended("", slot, {{DLOG_EXPRESSION, "Depth", &data}});
        return formula;
    }
    std::vector<QDS::EXP_generic*> parameters_of(const char* feature) {
        return FREC_ask_all_exps_of_frec(TAG_ask<FEATURE_RECORD>(find(feature)));
    }
    // It is a member so that a test can set the field's own expression before calling enter.
    DLOG_data_t data;
};

// In UTF-8 the letters ö and ß take two bytes each, so sqrt begins at character 6 but at byte 8.
// Mixing up the two counts would replace the wrong stretch of text.
TEST_F(FieldMenu, AMarkedCallIsEditedInItsPlace) {
    EXP_create(part, "größe", "2");
    EXPECT_EQ(
        enter(
            {{slot, {"set Depth \"\"", "type Depth größe*sqrt(4)+1", "mark Depth sqrt(4)", "popup Depth Function..."}},
             {arguments, {shows("Number: 4"), "set Number 9", "press OK"}},
             {slot, {"press OK"}}}),
        "größe*sqrt( 9 )+1");
}

// The text grows from 5 to 5* and then to 5*if (width > 9) (1) else (2), where the marked 2 gives
// way to the function. The finder appears twice in the script because another text is edited while
// it is open, after which it goes on.
TEST_F(FieldMenu, TheExtendedTextTakesWhatItsBuildersMake) {
    EXPECT_EQ(enter({{slot, {"popup Depth Extended Text..."}},
                     {extended, {shows("Insert Loop", false), "type Text *", "press Insert Conditional"}},
                     {"Insert Conditional", {"set If width > 9", "set Then 1", "set Else 2", "press OK"}},
                     {extended, {"mark Text 2", "press Insert Function"}},
                     {finder, {[] {
                          EXPECT_EQ(DLOG_ask_subdialog_active(), DLOG_function_dialog);
                          // The inner text must be returned without disturbing the outer one,
                          // which is still waiting for its function.
                          EXPECT_EQ(DLOG_edit_extended_text("7", 0), "7");  // as a field further on would
                      }}},
                     {extended, {"press OK"}},
                     {finder, {"set Keywords 3.14", "press OK"}},
                     {extended, {[] { EXPECT_TRUE(DLOG_ask_bigtext_active()); }, "press OK"}},
                     {slot, {"press OK"}}}),
              "5*if (width > 9) (1) else (pi(  ))");
    // Both states have to be cleared at the end, or a later field would be taken for part of this
    // dialog.
    EXPECT_FALSE(DLOG_ask_bigtext_active());
    EXPECT_EQ(DLOG_ask_reference_dialog(), DLOG_no_dialog);
}

// A text that is too long is refused with a warning after OK, and the field keeps its 5 just as
// after Cancel.
TEST_F(FieldMenu, ACancelledOrTooLongTextLeavesTheField) {
    const std::string long_text = "set Text " + std::string(1100, '1');
    EXPECT_EQ(enter({{slot, {"popup Depth Extended Text..."}},
                     {extended, {"set Text 7", "press Cancel"}},
                     {slot, {"popup Depth Extended Text..."}},
                     {extended, {long_text.c_str(), "press OK"}},
                     {"Expressions", {shows("too long"), "press OK"}},
                     {slot, {"press OK"}}}),
              "5");
    const UI_script user{{extended, {"press OK"}}};
    // Space at both ends is removed, but the line break inside stays.
    EXPECT_EQ(DLOG_edit_extended_text(" 1 +\n2\n", 0), "1 +\n2");
}

// The field's own expression is left out of the list, as it would refer to itself. So the second
// parameter comes first and is what OK takes.
TEST_F(FieldMenu, AParameterOfAPickedFeatureIsReferredTo) {
    const auto hole = parameters_of("Hole(4)");
    data.expression = hole.at(0);
    EXPECT_EQ(
        enter({{slot, {reference}},
               {parameters, {shows("<OK>", false), "pick Hole(4)", shows(hole[0]->GetVarName(), false), "press OK"}},
               {slot, {"press OK"}}}),
        hole.at(1)->GetVarName());
    EXPECT_EQ(enter({{slot, {reference}}, {parameters, {"pick Hole(4)", "press Cancel"}}, {slot, {"press OK"}}}), "5");

    // For an instance the parameters of its master are offered: Extrude(3) is picked, yet those of
    // the hole are listed.
    FREC_edit_facts(find("Extrude(3)")).instance = true;
    FREC_parameter_facts(TAG_ask<FEATURE_RECORD>(find("Extrude(3)"))).initial_master = find("Hole(4)");
    // A row is the name and the description with two spaces between them.
    const std::string choose = "set List " + hole.at(2)->GetVarName() + "  " + hole.at(2)->GetDescription();
    EXPECT_EQ(
        enter(
            {{slot, {reference}}, {parameters, {"pick Extrude(3)", choose.c_str(), "press OK"}}, {slot, {"press OK"}}}),
        hole[2]->GetVarName());
}

// The reference is inserted as text with the caret behind it, so typing continues the formula.
TEST_F(FieldMenu, AReferenceToAParameterCanBeEditedFurther) {
    const std::string parameter = parameters_of("Hole(4)").at(0)->GetVarName();
    EXPECT_EQ(
        enter({{slot, {reference}}, {parameters, {"pick Hole(4)", "press OK"}}, {slot, {"type Depth -3", "press OK"}}}),
        parameter + "-3");
}

// The cached one would have been first; the next takes its place.
TEST_F(FieldMenu, ACachedExpressionIsNotListed) {
    const auto hole = parameters_of("Hole(4)");
    EXP_facts(hole.at(0)).cached = true;
    EXPECT_EQ(enter({{slot, {reference}}, {parameters, {"pick Hole(4)", "press OK"}}, {slot, {"press OK"}}}),
              hole.at(1)->GetVarName());
}

TEST_F(FieldMenu, ADimensionStandsForItsExpression) {
    const auto hole = parameters_of("Hole(4)");
    const tag_t dimension = find("Extrude(3) top");
    // A face is made to pass for a dimension, since the part has none to pick.
    RM_facts(dimension).kind = RM_kind_s{RM_dimension};
    FREC_dimension_facts(dimension) = {find("Hole(4)"), hole.at(1)->tag()};
    // The dimension is selected through the current context, which exists while the dialog is
    // open, so this has to run as a step.
    const Step pick = [=] {
        const SEL_selected_object_s object = SEL_make_selected_object(dimension);
        EXPECT_TRUE(GIT_select_single(SEL_ask_current_selection_context(), 0, &object));
    };
    const auto is_lit = [=](bool lit) { return Step([=] { EXPECT_EQ(DSS_HILT_is_highlighted(dimension), lit); }); };
    const std::string choose = "set List " + hole[1]->GetVarName() + "  " + hole[1]->GetDescription();
    // Choosing the row lights the dimension that shows the same expression. Picking the dimension
    // accepts it and closes the dialog, which is why no OK follows, and the light must be out
    // afterwards.
    EXPECT_EQ(enter({{slot, {reference}},
                     {parameters, {"pick Hole(4)", is_lit(false), choose.c_str(), is_lit(true), pick}},
                     {slot, {is_lit(false), "press OK"}}}),
              hole[1]->GetVarName());
    EXPECT_TRUE(FREC_ask_dimension(dimension).shown);

    data.expression = hole[1];  // no other one is taken in its place
    EXPECT_EQ(enter({{slot, {reference}}, {parameters, {pick}}, {slot, {"press OK"}}}), "5");
}

// The dimension starts without an expression and the sketcher is asked to supply it. The first
// pick fails, which also withdraws the earlier choice and its <OK>; the second succeeds and ends
// the dialog.
TEST_F(FieldMenu, TheSketcherIsAskedForTheExpressionOfADimension) {
    using QDS::SketchJA::ISketchUtils;
    struct Sketcher : ISketchUtils {
        void ProvideExpression(tag_t dimension, bool) override {
            // The error is raised before anything is written, so a failed request leaves the
            // dimension unchanged.
            if (!expression) ERROR_raise(no_expression, "sketcher", __LINE__);
            FREC_dimension_facts(dimension).expression = expression;
        }
        tag_t expression = NULL_TAG;
    } sketcher;
    // The sketcher is found by the name of its interface's type. This is declared after it and so
    // is destroyed first, which keeps the registration from outliving the object.
    const QDS::System::LibraryCallbackRegistrant offered{typeid(ISketchUtils).name(), &sketcher};
    const tag_t dimension = find("Extrude(3) top");
    RM_facts(dimension).kind = RM_kind_s{RM_dimension};
    const Step pick = [=] {
        const SEL_selected_object_s object = SEL_make_selected_object(dimension);
        EXPECT_TRUE(GIT_select_single(SEL_ask_current_selection_context(), 0, &object));
    };
    // The sketcher is captured by reference, as its expression has to change between the two picks
    // of one open dialog.
    const Step relent = [&] { sketcher.expression = EXP_generic_ask_exp_of_var(part, "width")->tag(); };
    EXPECT_EQ(enter({{slot, {reference}},
                     {parameters, {"pick Hole(4)", shows("<OK>"), pick, shows("<OK>", false), relent, pick}},
                     {slot, {"press OK"}}}),
              "width");
}

}  // namespace
