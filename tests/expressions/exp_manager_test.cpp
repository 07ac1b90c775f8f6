// The expression manager between a caller and a dialog, which the test plays.
#include "corebase/error.h"
#include "qdutilsint/expressions/exp_mgr.h"
#include "qdutilsint/nav/Nav_PersistentDialogAdapterApp.h"
#include "tests/platform/exp_parts.h"
#include "tests/support/checks.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/dialogs/mt_navigators.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/session/editf.h"
#include "widgetry/session/interlocks.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Checks the expression manager from both sides: the test acts as the caller that asks for an
// expression and, through a registered command, as the dialog that answers. Before the dialog
// runs, invoke gives it an expression to edit, a temporary one if the caller brings none;
// afterwards the manager decides what the caller gets back and clears up. The dialog reports
// through the setters of the manager, so they must be called while the command is running. State
// raised for the dialog has to fall again on every way out, including an exception.
struct ExpressionManager : ExpressionParts {
    ExpressionManager() {
        // The manager works on the current part, and dialog_state reads the sensitivity of a
        // button, so both must exist before the first call.
        CONTEXT_set_root_part(part);
        for (const int id : {EXP_MGR_expressions_button, EXP_MGR_tables_button})
            MB_register({.id = id, .name = std::to_string(id), .label = "", .callback = [](auto...) {}});
    }
    // Puts a function in the place of the real dialog. Registering the same command again replaces
    // the former one, which the loops below rely on. Captured locals must outlive the call that
    // starts the command.
    static void dialog(std::function<void(const UIFW_start_s&)> play, const char* command = EXP_MGR_navigator_command) {
        UIFW_register_command(command, [=](const UIFW_start_s& start) {
            play(start);
            return MT_OK;
        });
    }
    static EXP_generic* invoke(int type, const char* formula, int caller = EXP_MGR_parameter,
                               EXP_generic* own = nullptr) {
        EXP_MGR_invoke_expression_edit(type, MEASURE_LENGTH, nullptr, "Depth", formula, false, caller, &own);
        // The pointer goes both ways: in with the caller's own expression or null, out with the
        // one to use.
        return own;
    }
    // The last two entries are negated so that all four are true while a dialog is up and false
    // otherwise; one matcher can then check them together.
    static std::vector<bool> dialog_state() {
        return {EXP_MGR_is_dialog_up(), smUIinState(MB_ask_main_menubar(), EXP_MGR_dialog_state),
                !MB_ask_sensitivity(MB_ask_main_menubar(), EXP_MGR_expressions_button), !EDITF_delay().monitors_marks};
    }
    const tag_t part = create_part("shelf", PART_english);
};

TEST_F(ExpressionManager, AParameterGetsATemporaryExpression) {
    struct Case {
        int type;
        const char *formula, *expected;
        TypeRef unit;
    };
    // A formula that does not fit the type gives way to a default: "1 +" becomes 0, a list {}, a
    // vector the z direction. The unit survives the broken sum but not the unknown name.
    const Case cases[] = {
        {EXP_generic::Number, "1 + 2", "1 + 2", inch},   {EXP_generic::Number, "1 +", "0", inch},
        {EXP_generic::Number, "nothing", "0", {}},       {EXP_generic::String, "\"a\"", "\"a\"", {}},
        {EXP_generic::String, "1", "\"\"", {}},          {EXP_generic::Boolean, "", "true", {}},
        {EXP_generic::Integer, "1.5", "0", {}},          {EXP_generic::Point, "1", "Point(0,0,0)", {}},
        {EXP_generic::Vector, "1", "Vector(0,0,1)", {}}, {EXP_generic::List, "1", "{}", {}}};
    // The rounds share one part, so each must also remove the temporary expression of the one
    // before it.
    for (const auto& [type, formula, expected, unit] : cases) {
        void* given = nullptr;
        dialog([&, wanted = type](const UIFW_start_s& start) {
            // Keeps the object that the dialog receives, to compare it with the expression handed
            // back.
            given = start.object;
            EXPECT_EQ(EXP_MGR_requested_type(), wanted);
            EXPECT_EQ(EXP_MGR_ask_param_name(), "Depth");
            EXPECT_EQ(EXP_MGR_ask_caller_id(), EXP_MGR_parameter);
        });
        const EXP_generic* made = invoke(type, formula);
        ASSERT_THAT(EXP_ask_sorted_exps(part), ElementsAre(made)) << formula;
        EXPECT_EQ(given, made);
        EXPECT_EQ(EXP_get_assignment(made), std::string("this_param=") + expected);
        EXPECT_EQ(made->GetUnit(), unit) << formula;
    }
    // The caller is remembered only during the call; afterwards the menu counts as the caller
    // again.
    EXPECT_EQ(EXP_MGR_ask_caller_id(), EXP_MGR_menu);
    EXPECT_FALSE(EXP_setAllowExpFakeName(false));
}

TEST_F(ExpressionManager, CancelTakesOnlyATemporaryExpressionAway) {
    // Both calls below meet the same cancelled dialog. The temporary expression is deleted and
    // null comes back, while the caller's own expression survives and is returned.
    dialog([](auto&) { EXP_MGR_set_response(MT_CANCEL); });
    EXP_generic* own = add(part, "depth=1");
    EXPECT_EQ(invoke(EXP_generic::Number, "2"), nullptr);
    EXPECT_EQ(invoke(EXP_generic::Number, "2", EXP_MGR_parameter, own), own);
    EXPECT_THAT(EXP_ask_sorted_exps(part), ElementsAre(own));
}

TEST_F(ExpressionManager, HandsBackWhatWasSelectedOrCreated) {
    EXP_generic *selected = add(part, "selected=1"), *created = add(part, "created=2"), *none = nullptr;
    // Columns: kind of caller, selected, created, expected. A caller that chooses prefers the
    // selected expression and falls back on the created one; a caller that creates ignores the
    // selection.
    const std::tuple<int, EXP_generic*, EXP_generic*, EXP_generic*> cases[] = {
        {EXP_MGR_chooses, selected, created, selected},
        {EXP_MGR_chooses, none, created, created},
        {EXP_MGR_creates, selected, created, created},
        {EXP_MGR_creates, selected, none, none},
        {EXP_MGR_chooses, none, none, none}};
    for (const auto& one : cases) {
        dialog([&](auto&) {
            // A null entry stands for a dialog that reports nothing, so the setter is not called
            // at all.
            if (std::get<1>(one)) EXP_MGR_set_last_selected(std::get<1>(one)->tag());
            if (std::get<2>(one)) EXP_MGR_set_last_created(std::get<2>(one)->tag());
        });
        EXPECT_EQ(invoke(EXP_generic::Number, "3", std::get<0>(one)), std::get<3>(one));
    }
    // The temporary expression must be gone even where nothing was handed back.
    EXPECT_EQ(find(part, "this_param"), nullptr);
}

TEST_F(ExpressionManager, ADialogThatThrowsLeavesNothingBehind) {
    EDITF_delay().delayed = true;
    dialog([](auto&) {
        // Checked inside the dialog, because the state exists only while it is up.
        EXPECT_THAT(dialog_state(), testing::Each(true));
        ERROR_raise(EXP_locked);
    });
    // Both entry points let the error through, and the second one also shows that the first left
    // the manager usable.
    EXPECT_THROW(invoke(EXP_generic::Number, "1"), QDS::Error::Severe);
    EXPECT_THROW(EXP_MGR_create_expression_dialog(), QDS::Error::Severe);
    EXPECT_THAT(dialog_state(), testing::Each(false));
    // The temporary expression made before the error is removed as well.
    EXPECT_THAT(EXP_ask_sorted_exps(part), IsEmpty());
}

TEST_F(ExpressionManager, APanicIsPassedOn) {
    int code = EXP_locked;
    // Holds the code by reference, so changing the variable below changes what the same dialog
    // reports.
    dialog([&](const UIFW_start_s& start) { *start.panic = {true, code}; });
    // The panic reaches the caller as an error with the same code.
    EXPECT_EQ(ERROR_catch("test",
                          [] {
                              EXP_MGR_create_expression_dialog();
                              return 0;
                          }),
              EXP_locked);
    {
        // While this state is set, the same panic is not raised. The block ends it before the next
        // check.
        const smUI_state no_loop(EXP_MGR_no_loop_state);
        EXPECT_NO_THROW(EXP_MGR_create_expression_dialog());
    }
    // A panic without an error code raises nothing but fails an assertion, which is taken here so
    // that it does not count against the test.
    code = 0;
    EXP_MGR_create_expression_dialog();
    EXPECT_THAT(take_assertions(), ElementsAre(HasSubstr("userData.m_panicErrorCode != ERROR_OK")));
}

TEST_F(ExpressionManager, ATypeMayHaveADialogOfItsOwn) {
    std::string ran;
    dialog([&](auto&) { ran += "navigator "; });
    dialog([&](auto&) { ran += "own "; }, "Own");
    // Of these, only type 2 is seen to take effect: type 5 is registered too but still opens the
    // navigator.
    for (const int type : {2, 5, 7, -1}) EXP_register_expression_dialog(type, "Own");
    for (const int type : {1, 2, 5}) invoke(type, "");
    EXPECT_EQ(ran, "navigator own navigator ");
}

TEST_F(ExpressionManager, TheNavigatorIsMadeOnce) {
    struct Component final : QDS::UICOMP {};
    static const QDS::OM::Class<Component, QDS::UICOMP> component_class{"Component", "Test", 1};
    std::vector<QDS::UICOMP*> made;
    UIFW_ask_uifw()->RegisterNavigator(EXP_MGR_navigator_command, [&](auto...) {
        // While the navigator is being made, the manager has no component yet, so null matches;
        // afterwards it no longer does.
        EXPECT_TRUE(EXP_MGR_is_navigator(nullptr));
        return made.emplace_back(OM_create_object<Component>());
    });
    EXP_MGR_register_navigator();
    const MT_navigator_s navigator = MT_ask_navigators().at(0);
    // The second call must find the existing component and make no other.
    navigator.create();
    navigator.create();
    ASSERT_EQ(made.size(), 1u);
    EXPECT_TRUE(EXP_MGR_is_navigator(made[0]));
    EXPECT_FALSE(EXP_MGR_is_navigator(nullptr));

    EXPECT_TRUE(navigator.is_available());
    // A running dialog blocks the navigator, just as a missing part does further down.
    dialog([&](auto&) { EXPECT_FALSE(navigator.is_available()); });
    EXP_MGR_create_expression_dialog();
    PART_close(part);
    EXPECT_FALSE(navigator.is_available());
}

}  // namespace
