// Settings and reports that other libraries ask for.
#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "corebase/rdebug.h"
#include "groupwork/family.h"
#include "modelstore/update_warnings.h"
#include "prefstore/pman.h"
#include "qdutilsint/menus/family_report.h"
#include "qdutilsint/services/display_state.h"
#include "qdutilsint/services/logic_editor.h"
#include "qdutilsint/services/preference_gateway.h"
#include "qdutilsint/services/unfreed_text.h"
#include "rulebase/logic_editor.h"
#include "tests/part_files/file_commands.h"
#include "toolshelf/ap.h"
#include "toolshelf/listwin.h"
#include "widgetry/menus/mb_state.h"
#include "widgetry/session/ui_app.h"

using testing::Contains, testing::HasSubstr, testing::IsEmpty, testing::Not;

// Checks services by what they leave behind in stored preferences, menu buttons, the error log,
// the task environment and the listing window. The tests set a state, ask the service, change the
// state and ask again, so the order of the calls within a test is part of what it proves. Where a
// service talks to the user, a UI_script in scope answers the dialog.
TEST(PreferenceGateway, PreferencesCountFromTheFirstQuestionOn) {
    PRFGWY_set_confirm_undo(false);
    PMAN_set("QD_undoConfirmation", 1);
    EXPECT_TRUE(PRFGWY_ask_confirm_undo());
    PRFGWY_set_confirm_undo(false);
    EXPECT_FALSE(PRFGWY_ask_confirm_undo());

    PMAN_set("QD_displayAlertsOnWarnings", 1);
    PRFGWY_set_display_alerts_on_information(true);
    // Information alerts go off with this although they were switched on just before, while alerts
    // on warnings keep the 1 of their own preference.
    PRFGWY_set_display_alerts(false);
    EXPECT_FALSE(PRFGWY_ask_display_alerts());
    EXPECT_TRUE(PRFGWY_ask_display_alerts_on_warnings() && UPDATE_records_feature_update_warnings());
    EXPECT_FALSE(PRFGWY_ask_display_alerts_on_information());
    PRFGWY_set_display_alerts_on_warnings(false);
    EXPECT_FALSE(PRFGWY_ask_display_alerts_on_warnings() || UPDATE_records_feature_update_warnings());
}

TEST(PreferenceGateway, OnlyOneMeansThatUndoIsConfirmed) {
    PMAN_set("QD_undoConfirmation", 2);
    EXPECT_FALSE(PRFGWY_ask_confirm_undo());
}

TEST(DisplayState, ABookmarkIsSavedByAButtonThatCanBeSeenAndUsed) {
    constexpr int save_bookmark = 1133;
    EXPECT_FALSE(UI_BOOKMARK_is_save_bookmark_button_active());
    MB_register(
        {.id = save_bookmark, .name = "", .label = "Save Bookmark", .callback = [](int, void*, MB_callback_info_t*) {
         }});
    EXPECT_TRUE(UI_BOOKMARK_is_save_bookmark_button_active());
    MB_main_set_availability(save_bookmark, false);
    // The question itself writes its reasons to the error log, so debugging has to be on before it
    // is asked.
    RDEBUG_set_enabled(true);
    EXPECT_FALSE(UI_BOOKMARK_is_save_bookmark_button_active());
    EXPECT_THAT(ERROR_ask_log(),
                Contains(HasSubstr("sensitive NO  visible YES  buttonDefined YES  isButtonAvailable NO")));
}

TEST(LogicEditor, IsHandedTheRuleWhereItIsInstalled) {
    RuleUI_setup_data setup;
    RuleUI_initialize_setup_data(&setup);
    // These are 33 characters, of which 32 are kept. In UTF-8 an é takes two bytes, so the limit
    // counts characters and the last one isn't cut in half.
    RuleUI_set_application(&setup, std::string(31, 'a') + "éé");
    EXPECT_EQ(setup.application, std::string(31, 'a') + "é");
    RuleUI_create_rule_from_XML(&setup);  // nobody is there
    {
        UI_script user{{"Logic Editor", {sees("not installed"), "press OK"}}};
        RuleUI_start_task_environment(&setup);
    }
    struct Editor : QDS::Rule::LogicEditorInterface {
        void CreateRule(RuleUI_setup_data* given) override { setup = given; }
        RuleUI_setup_data* setup = nullptr;
    } editor;
    // The key joins the library's name and the interface's type name. The cast makes the
    // registered address that of the interface, not of Editor.
    const QDS::System::LibraryCallbackRegistrant entry{
        std::string(QDS::Rule::logic_editor_library) + "#" + typeid(QDS::Rule::LogicEditorInterface).name(),
        static_cast<QDS::Rule::LogicEditorInterface*>(&editor)};
    RuleUI_create_rule_from_XML(&setup);
    EXPECT_EQ(editor.setup, &setup);
    MB_register({.id = 1, .name = QDS::Rule::logic_editor_application, .label = ""});
    AP_set_application_name(99, QDS::Rule::logic_editor_application);
    RuleUI_start_task_environment(&setup);
    // The environment holds the address and no copy, so setup must live as long as it may be asked
    // for.
    EXPECT_EQ(UI_APP_ask_task_setup(), &setup);
}

TEST_F(FileCommands, AFamilyMemberThatIsMissingIsExplained) {
    const tag_t screws = display("screws");
    FAM_members(screws) = {{"M8", file("M8.prt")}};
    // No user is scripted here, as error 0 must not bring up a dialog.
    UI_PART_fam_report_establish_error(0, screws, 0);
    {
        UI_script user{{"Problem establishing family member",
                        {sees("family member M8:"), sees(ERROR_decode(PART_not_found)), "press OK"}}};
        UI_PART_fam_report_establish_error(PART_not_found, screws, 0);
    }
    // A part M8 from another folder takes the name first, so that FAM_establish_member gives a
    // genuine error for the report.
    const tag_t taken = PART_create("M8", file("elsewhere/M8.prt").c_str(), PART_metric);
    add(screws, taken);
    std::string member;
    const int error = FAM_establish_member(screws, "M8", &member);
    UI_script user{
        {"Information", {sees("already in use:\n"), sees("elsewhere/M8.prt\n"), sees("screws"), "press OK"}}};
    UI_PART_fam_report_establish_error(error, screws, 0);
}

TEST(UnfreedText, IsListedForDevelopers) {
    // The byte 0xff never occurs in UTF-8, which makes the second text invalid.
    const TEXT_s text("Hello"), damaged("a\xff");
    const RSRCTRK_pool_struct_s pool{{{&text, "edit.cpp, line 3"}}};
    bool flag = true;
    const int level = ERROR_ask_checking_level();
    ERROR_set_checking_level(0);
    TEXT_list_unfreed(&pool, &text, &flag);
    EXPECT_FALSE(flag);
    EXPECT_THAT(LISTWIN_ask_lines(), IsEmpty());
    // Raises the level to 1 at least, but keeps a higher one that was set before. The flag is
    // still false from the first call and doesn't stop the listing.
    ERROR_set_checking_level(std::max(level, 1));
    TEXT_list_unfreed(&pool, &text, &flag);
    EXPECT_THAT(LISTWIN_ask_lines(), AllOf(Contains("String value of Unfreed TEXT_p_t: \"Hello\""),
                                           Contains("edit.cpp, line 3"), Contains(HasSubstr("To get a traceback"))));
    // Without clearing, the traceback hint of the report before would still be found below.
    LISTWIN_clear();
    RDEBUG_set_enabled(true);
    TEXT_list_unfreed(&pool, &damaged, &flag);
    EXPECT_THAT(LISTWIN_ask_lines(),
                AllOf(Contains(HasSubstr("invalid contents")), Not(Contains(HasSubstr("traceback")))));
}
