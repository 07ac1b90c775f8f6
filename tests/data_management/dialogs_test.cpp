// Finding documents, and logging in.
#include "application/start.h"
#include "corebase/env.h"
#include "defaultset/defaults.h"
#include "qdutilsint/blocks/texts.h"
#include "qdutilsint/data_management/document_browser.h"
#include "qdutilsint/data_management/login.h"
#include "tests/part_files/file_commands.h"
#include "toolshelf/replace.h"
#include "toolshelf/rtenv.h"
#include "userwords/secret.h"
#include "vaultlink/login.h"
#include "vaultlink/objects.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_secret.h"

using testing::ElementsAre, testing::HasSubstr, testing::Not, testing::StrEq;

// ---- The browser ----
namespace {
// Fills the vault with documents of different types and works the browser as a user would. Four of
// them share the file name notes.txt, so the file name cannot tell the kinds apart.
struct Documents : PartFolder {
    Documents() {
        VAULT_service() = {.active = true, .user = "ann"};
        for (const auto& [number, type] : {std::pair{"S1", "Spreadsheet"},
                                           {"M1", "math worksheet"},
                                           {"R1", "Requirement"},
                                           {"V1", "Validation Requirement"}})
            VAULT_store_document("@DB/" + std::string(number) + "/A;Document;notes.txt", "x", type);
        VAULT_store_document("@DB/P1/A;Image;photo.png", "x", "Item");
        chosen.clear();
    }
    static void browse(DLOG_BROWSE_QDMGR_filetypes_t kind, DLG_cb_data_s* caller = nullptr) {
        // Captures nothing, so it can be passed as a plain callback, and therefore keeps its notes
        // in static members. Returning false for the refused name turns the choice down.
        const auto take = [](DLG_cb_data_s*, int item, const char* name, int response, void*) {
            EXPECT_EQ(response, MT_OK);
            EXPECT_EQ(item, 7);
            chosen.emplace_back(name);
            return name != refused;
        };
        EXPECT_EQ(DLOG_BROWSE_QDMGR__create_dialog(kind, caller, 7, nullptr, take), 0);
        UI_do("open ann");
        // Which items appear depends on the kind, so a row is expanded only if it is shown with a
        // plus. This brings up revision rows such as S1/A.
        for (const char* item : {"P1", "S1", "M1", "V1"})
            if (seen().find("+ " + std::string(item)) != std::string::npos) UI_do("expand " + std::string(item));
    }
    // An empty string means that no dialog is up, which is how the tests see that the browser has
    // closed.
    static std::string seen() { return UI_show().empty() ? "" : UI_show().back(); }
    static inline std::vector<std::string> chosen;
    static inline std::string refused;
};
}  // namespace

TEST_F(Documents, EachKindHasItsItemsAndWhatCanBeChosen) {
    struct Case {
        DLOG_BROWSE_QDMGR_filetypes_t kind;
        // grey is a row that must not make OK available, row is the one chosen after it, and
        // chosen is the text the callback gets.
        const char *shown, *left_out, *grey, *row, *chosen;
    };
    // The level that can be chosen differs: a requirement is taken as the item R1, while for a
    // validation rule the item V1 is not enough and its revision V1/A is taken.
    const Case cases[] = {
        {DLOG_BROWSE_QDMGR_spreadsheet, "S1 | notes.txt | Item", "M1", "ann", "S1/A", "S1/A"},
        {DLOG_BROWSE_QDMGR_requirement, "R1 | notes.txt | Item", "V1", "ann", "R1", "item:R1"},
        {DLOG_BROWSE_QDMGR_validation_rule, "V1 | notes.txt | Item", "R1", "V1", "V1/A", "V1/A"},
        {DLOG_BROWSE_QDMGR_math, "M1 | notes.txt | Math Worksheet", "S1", "M1", "M1/A", "revision:M1/A"},
        {DLOG_BROWSE_QDMGR_document, "P1 | photo.png | Item", "no such", "ann", "P1", "P1"}};
    for (const auto& [kind, shown, left_out, grey, row, text] : cases) {
        browse(kind);
        EXPECT_THAT(seen(), AllOf(HasSubstr(shown), Not(HasSubstr(left_out)), Not(HasSubstr("<OK>"))));
        UI_do("select " + std::string(grey));
        EXPECT_THAT(seen(), Not(HasSubstr("<OK>"))) << kind;
        UI_do("select " + std::string(row));
        UI_do("press OK");
        EXPECT_THAT(seen(), StrEq(""));
        // exchange empties the list, so each case sees its own choice alone.
        EXPECT_THAT(std::exchange(chosen, {}), ElementsAre(text));
    }
    // The same row gave plain S1/A above; under these defaults it comes with the % in front.
    // Opening the revision chooses it without OK.
    CD_set_default("QDMGR_showItemNames", "1");
    CD_set_default("QDMGR_revisionName0", "%");
    browse(DLOG_BROWSE_QDMGR_spreadsheet);
    UI_do("open S1/A");
    EXPECT_THAT(chosen, ElementsAre("%S1/A"));
}

TEST_F(Documents, ANumberAloneMeansItsNewestRevision) {
    RTENV_set_qdmanager_active(true);
    // Z would come last in plain text order, but as a revision AA is newer. The small a in the
    // script finds A.
    for (const char* part : {"@DB/0042/A", "@DB/0042/Z", "@DB/0042/AA"}) VAULT_write(part, "x", nullptr);
    // Four entries serve three calls: 0043 is not stored, so the dialog comes back, OK with
    // nothing entered does not end it, and Cancel does.
    UI_script user{{"Open", {"set Number 0042", "press OK"}},
                   {"Open", {"set Revision a", "set Number 0042", "press OK"}},
                   {"Open", {"set Number 0043", "press OK"}},
                   {"Open", {"press OK", "press Cancel"}}};
    for (const char* expected : {"@DB/0042/AA", "@DB/0042/A", ""}) {
        std::string name;
        EXPECT_EQ(REPLACE_open_as_dialog("Open", "", &name), *expected ? REPLACE_done : REPLACE_cancelled);
        EXPECT_EQ(name, expected);
    }
}

TEST_F(Documents, RowsAreFilledWhenTheyAreOpened) {
    VAULT_description_s description{"engine", {"@DB/P1/A", "@DB/gone/A"}};
    VAULT_write("@DB/E1/A", "x", &description);
    VAULT_store_document("@DB/E1/A;Image;piston.png", "x", "Item");
    browse(DLOG_BROWSE_QDMGR_secondary_object);
    UI_do("expand E1");
    UI_do("open E1/A");
    EXPECT_THAT(seen(), AllOf(HasSubstr("piston.png | piston.png | Image"), HasSubstr("E1/A-View")));
    UI_do("open E1/A-View");
    // The full path singles out this row, since P1/A is also named in the description of E1/A.
    UI_do("open Vault > ann > P1 > P1/A");
    EXPECT_THAT(seen(), HasSubstr("photo.png | photo.png | Image"));
    // Opening an open row closes it. One more opening is enough to reach photo.png, so the rows
    // below keep their state.
    UI_do("open ann");
    EXPECT_THAT(seen(), AllOf(HasSubstr("+ ann"), Not(HasSubstr("photo.png"))));
    UI_do("open ann");
    UI_do("open photo.png");
    EXPECT_THAT(chosen, ElementsAre("dataset:P1/A;Image;photo.png"));
}

TEST_F(Documents, TheNameOfAPartFillsTheFileFieldOfADialog) {
    const Session session;
    VAULT_write("@DB/E1/A", "x", nullptr);
    const BLK_block<BLK_FileSelect> file;
    // Attach is listed twice because the steps leave it for the file dialog and then return.
    // Opening the item E1 is enough to get the full name of its revision A.
    UI_script user{{"Attach", {"press Browse..."}},
                   {"File Selection Dialog", {"open ann", "open E1"}},
                   {"Attach", {sees("<Label>: @DB/E1/A"), "press OK"}}};
    EXPECT_EQ(mtDialogExtended("", "Attach", {file.item()}), MT_OK);
}

TEST_F(Documents, ACallerMayRefuseOrBeGone) {
    // The callback notes a name before it refuses it, so both tries end up in chosen. The refusal
    // keeps the browser up for the second one.
    refused = "S1";
    browse(DLOG_BROWSE_QDMGR_spreadsheet);
    UI_do("open S1");
    UI_do("open S1/A");
    EXPECT_THAT(chosen, ElementsAre("S1", "S1/A"));
    EXPECT_THAT(seen(), StrEq("")) << "the second was taken";

    DLG_cb_data_s* caller = MT_create_persistent_dialog("", "Caller", {});
    browse(DLOG_BROWSE_QDMGR_spreadsheet, caller);
    browse(DLOG_BROWSE_QDMGR_document, caller);
    EXPECT_EQ(UI_show().size(), 1u) << "there is one browser";
    MT_delete_persistent_dialog(caller);
    // With its caller gone the browser still closes on a choice but does not call back, so chosen
    // stays at 2 names.
    UI_do("open S1");
    EXPECT_EQ(chosen.size(), 2u);
    EXPECT_THAT(seen(), StrEq(""));
}

TEST_F(Documents, OtherDialogsAskInTheSameWords) {
    using namespace QDS::DataManagement;
    // These live across the loop, so a call must replace what the last one left: kind 2 follows
    // kind 0 and has to bring types from 2 to 0 and names from 1 to 0.
    std::map<DatabaseObjectClass::Type, std::vector<QDS::UString>> types;
    std::vector<Model::Core::IFileType::Type> files;
    std::vector<QDS::UString> names;
    struct Case {
        int kind;
        const char *cue, *title;
        std::size_t types, names;
    };
    // Kind 99 gets the same answers as kind 2.
    for (const auto& [kind, cue, title, type_count, name_count] :
         {Case{0, "Choose excel file to open", "File Selection Dialog", 2, 1},
          Case{2, "Choose file to open", "Requirements Selection", 0, 0},
          Case{4, "Choose math file to open", "Select Document", 2, 1},
          Case{6, "Choose guidance file to open", "Select Document", 2, 3},
          Case{8, "Choose automation file to open", "Select item", 0, 0},
          Case{11, "Choose file to open", "Select item", 2, 1},
          Case{99, "Choose file to open", "Requirements Selection", 0, 0}}) {
        EXPECT_EQ(DLOG_BROWSE_QDMGR_GetCueString(kind), cue);
        EXPECT_EQ(DLOG_BROWSE_QDMGR_GetDialogTitle(kind), title);
        DLOG_BROWSE_QDMGR_GetObjectInformation(kind, types, files, names);
        EXPECT_EQ(types.size(), type_count) << kind;
        EXPECT_EQ(names.size(), name_count) << kind;
    }
}

// ---- The login ----
namespace {
struct Login : testing::Test {
    Login() {
        // Answers the prompt for a secret, so that the step "set Password" needs no value and
        // yields s3cret.
        UI_ask_secret = [](const std::string&) { return "s3cret"; };
    }
    int ask(bool for_batch = false) {
        return (for_batch ? UI_QDMGR_batch_login_dialog : UI_QDMGR_login_dialog)(&handled, &automatic, user, password,
                                                                                 group);
    }
    bool handled = false, automatic = false;
    // The buffers start non-empty so that a field left alone differs from one that was cleared.
    char user[UI_QDMGR_login_size] = "x", password[UI_QDMGR_login_size] = "x", group[UI_QDMGR_login_size] = "x";
};
constexpr auto login_title = "Wexa Login Parameters";
}  // namespace

TEST_F(Login, PasswordIsAskedUnseenAndWipedWithItsUser) {
    // Single sign-on would answer without a dialog, as the next test shows, so it is turned off
    // first.
    QDMGR_login().single_sign_on = false;
    UI_script by_hand{
        {login_title,
         {sees("[x] Auto-login Mode"), sees("User:   (not now)"), "set Auto-login Mode off", "set User ann",
          "set Password", sees("Password: (not shown)"), misses("s3cret"), "set Group design", "press OK"}},
        {login_title,
         {"set Auto-login Mode off", "set User ann", "set Password", "set Auto-login Mode on",
          sees("User:   (not now)"), sees("Password:   (not now)"), "press OK"}},
        {login_title, {"set Auto-login Mode off", "set Password", "press Cancel"}}};
    EXPECT_EQ(ask(), MT_OK);
    EXPECT_THAT((std::vector<std::string>{user, password, group}), ElementsAre("ann", "s3cret", "design"));
    EXPECT_FALSE(handled || automatic);
    // The buffers still hold the first call's answers, so the empty strings below must come from
    // this call: switching Auto-login back on drops the user and password just entered.
    EXPECT_EQ(ask(), MT_OK);
    EXPECT_THAT((std::vector<std::string>{user, password, group}), ElementsAre("", "", ""));
    EXPECT_TRUE(automatic);
    EXPECT_EQ(ask(), MT_CANCEL);
    EXPECT_STREQ(password, "");
}

TEST_F(Login, IsOnlyAskedForWhereItIsNeeded) {
    // No script exists for the first two calls, so neither may bring up a dialog. The second gets
    // by without one although the variable is set, because through_services is on.
    EXPECT_EQ(ask(), MT_OK);
    EXPECT_TRUE(handled && automatic) << "by single sign-on";
    ENV_set_variable("QDII_SHOW_WX_LOGIN_DIALOG", "1");
    QDMGR_login().through_services = true;
    EXPECT_EQ(ask(), MT_OK);
    EXPECT_TRUE(handled && automatic);
    UI_script user_says{{login_title, {sees("Join SSO Session"), "press Cancel"}}};
    // The batch login does ask under the same settings. handled was true before, so this call
    // itself must clear it.
    EXPECT_EQ(ask(true), MT_CANCEL);
    EXPECT_FALSE(handled);
}

TEST_F(Login, PasswordIsNoWordOfAStep) {
    std::string password, name;
    // The dialog holds pointers to the two strings, so it is deleted before they go out of scope.
    DLG_cb_data_s* dialog = MT_create_persistent_dialog(
        "", "Safe", {{MT_TEXT, "Name", &name}, {MT_TEXT, "Key", &password, MT_attribute(MT_SECRET)}});
    MT_manage_persistent_dialog(dialog);
    // Steps that spell out a secret are refused, and the text of the refusal must not repeat it.
    for (const char* step : {"set Key hunter2", "type Key hunter2", "mark Key h"}) try {
            UI_do(step);
            ADD_FAILURE() << step;
        } catch (const UI_refused& refused) { EXPECT_THAT(refused.what(), Not(HasSubstr("hunter2"))); }
    // Without a value the step takes the secret from UI_ask_secret. Empty quotes are accepted and
    // clear the field.
    UI_do("set Key");
    EXPECT_EQ(password, "s3cret");
    UI_do("set Key \"\"");
    EXPECT_EQ(password, "");
    MT_delete_persistent_dialog(dialog);
}
