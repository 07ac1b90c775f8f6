// Passwords of encrypted parts.
#include "corebase/host.h"
#include "prefstore/pman.h"
#include "qdutilsint/part_files/part_security.h"
#include "tests/part_files/file_commands.h"
#include "toolshelf/rtenv.h"
#include "userwords/secret.h"

TEST_F(FileCommands, EncryptedPartsAskForTheirPasswordsWhileTheyAreOpened) {
    const tag_t wheel = create("wheel"), car = display("car");
    add(car, wheel);
    save_all();
    close_all();
    // The password callback is installed only if the host encrypts parts, which it is told further
    // down.
    UI_SECURITY_init_module();
    EXPECT_FALSE(SYS_host().ask_password) << "nothing is encrypted here";

    SYS_host().encrypts_parts = true;
    SYS_host().encrypted_files = {file("wheel.prt")};
    SYS_host().check_password = [](const std::string&, const std::string& password) {
        return password == "s3cret" ? SYS_full_rights : SYS_no_rights;
    };
    // A timeout of 0 gives 600 seconds; other values are minutes, so 15 becomes 15 * 60 = 900.
    // Each init reads the preference again.
    for (const auto& [minutes, seconds] : {std::pair{0, 600}, {15, 900}}) {
        PMAN_set("QD_part_safe_timeout", minutes);
        UI_SECURITY_init_module();
        EXPECT_EQ(SYS_host().password_safe_seconds, seconds);
    }
    // Supplies the text for the "set Password" step, which names no value itself.
    UI_ask_secret = [](const std::string&) { return "s3cret"; };
    UI_script user{{"Part Password", {sees("wheel.prt"), "set Password", "press OK"}}};
    const tag_t opened = open("car");
    EXPECT_EQ(SYS_host().rights[file("wheel.prt")], SYS_full_rights);
    // The only scripted dialog has been used up by the opening, so this call must not ask again.
    SYS_host().ask_password(file("wheel.prt"));  // nothing is being opened
    EXPECT_EQ(PART_save_as(PART_ask_part_of_filename(file("wheel.prt")), file("tyre.prt")), 0);
    // A copy of an encrypted part has to be encrypted as well.
    EXPECT_TRUE(SYS_host().encrypted_files.contains(file("tyre.prt")));
    EXPECT_TRUE(opened);
}

TEST_F(FileCommands, ManagedSessionsLeavePasswordsToTheDataManagement) {
    SYS_host().encrypts_parts = true;
    RTENV_set_qdmanager_active(true);
    // Set beforehand, so that the test shows init removing it and not merely leaving it empty.
    SYS_host().ask_password = [](const std::string&) {};
    UI_SECURITY_init_module();
    EXPECT_FALSE(SYS_host().ask_password);
}
