#include "tests/support/checks.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <utility>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "modelstore/context.h"
#include "modelstore/part.h"
#include "numerix/wcs.h"
#include "scriptrec/jam.h"
#include "tests/support/scratch.h"
#include "undoledger/undo.h"
#include "viewkit/dss_prim.h"
#include "widgetry/dialogs/mt_dialog.h"
#include "widgetry/palettes/thumbnail.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/evt.h"

static auto& brackets() {
    static std::vector<std::pair<const char*, bool (*)()>> brackets;
    return brackets;
}
MustBeClosed::MustBeClosed(const char* what, bool (*is_open)()) { brackets().emplace_back(what, is_open); }

std::vector<std::string> take_assertions() {
    std::vector<std::string> texts;
    for (const ERROR_assertion_s& failed : std::exchange(ERROR_ask_assertions(), {})) texts.push_back(failed.text);
    return texts;
}

// Where several tests run in one process, the next one finds neither parts nor their files.
static void clear_session() {
    JAM_veto = nullptr;
    PSCM_remove_all_objects(-1);
    EVT_finish_event();
    CONTEXT_set_root_part(NULL_TAG);
    for (const tag_t part : PART_ask_parts()) PART_close(part);
    while (UNDO_QD_ask_latest_mark() != UNDO_no_mark) UNDO_QD_delete_mark(UNDO_QD_ask_latest_mark());
    MT_activate_thumbnail_list(nullptr);  // it holds its panel
    for (const auto& panel : MT_dialogs_in_reach()) MT_delete_persistent_dialog(panel.get());
    EVT_finish_event();
    DSS_ask_picture().clear();
    wcs = {};
    const std::string folder = CFI_ask_temporary_directory();
    if (folder.find(scratch_folder_name) == folder.npos) {
        ADD_FAILURE() << "Only what is linked with scratch.cpp has temporary files of its own to delete.";
        return;
    }
    for (const auto& file : std::filesystem::directory_iterator(folder)) std::filesystem::remove_all(file);
}

namespace {
class Checks : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        if (has_several_tests()) m_bring_state_back = remember_session_state();
    }
    void OnTestEnd(const testing::TestInfo&) override {  // the fixture is gone by now
        for (const auto& [source, line, text] : std::exchange(ERROR_ask_assertions(), {}))
            ADD_FAILURE_AT(source.c_str(), line) << "Assertion failed: " << text << "\n(If meant, take_assertions().)";
        for (const auto& [what, is_open] : brackets())
            if (is_open()) ADD_FAILURE() << "Left open: " << what;
        if (!has_several_tests()) return;
        clear_session();
        m_bring_state_back();
    }

    static bool has_several_tests() { return testing::UnitTest::GetInstance()->test_to_run_count() > 1; }
    std::function<void()> m_bring_state_back;
};
}  // namespace

[[maybe_unused]] static const bool registered = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new Checks);
    return true;
}();
