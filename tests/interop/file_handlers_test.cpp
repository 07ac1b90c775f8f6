/*
 * Starts a session with file names among its options and checks which of them go to a registered
 * file name handler and which are opened as parts. The handler adds names to a list shared with
 * the test. The options have to be taken before the Session is constructed, because its start
 * works them off.
 */
#include "application/options.h"
#include "application/start.h"
#include "corebase/error.h"
#include "handoff/interop.h"
#include "tests/parts/folder.h"
#include "tests/support/script.h"

namespace {

std::vector<std::string> received;

class FileTaker final : public QDS::INTEROP_filename_handler {
    void process_filename(const char* file_name) override {
        received.emplace_back(file_name);
        // The name is stored before the error is raised, so the second file is in the list even
        // though its handling fails and the user is told so.
        if (received.size() > 1) ERROR_raise(CFI_not_found);
    }
};
const QDS::OM::Class<FileTaker, QDS::INTEROP_filename_handler> taker_class{"QDS::FileTaker", "QDS::Tests", 1,
                                                                           QDS::OM::window};

using HandedFile = PartFolder;

TEST_F(HandedFile, GoesToTheHandlerOfItsTypeAndElseIsOpened) {
    create("lid");
    save_all();
    close_all();
    QDS::INTEROP interop;
    auto* taker = OM_create_object<FileTaker>();
    taker->init_object(&interop);
    INTEROP_register_filename_handler(CFI_simulation_part, taker);
    take_options({"plate.sim", "gone.SIM", file("lid.prt")});
    const Session session;
    EXPECT_THAT(received, testing::ElementsAre("plate.sim", "gone.SIM"));
    EXPECT_EQ(PART_ask_filename_of_part(CONTEXT_ask_root_part()), file("lid.prt"));
    EXPECT_THAT(UI_take_answers(),
                testing::AllOf(testing::HasSubstr("gone.SIM was not opened"), testing::HasSubstr("is displayed")));
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), UNDO_no_mark);
}

}  // namespace
