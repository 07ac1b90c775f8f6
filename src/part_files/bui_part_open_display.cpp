// What opening a part takes from here, for those below who open one.
#include "corebase/cfi.h"
#include "corebase/interfaces.h"
#include "groupaid/ui_assy.h"
#include "qdutilsint/part_files/bui_part_foreign.h"
#include "qdutilsint/part_files/bui_part_open.h"

namespace {
// Both hooks go with step_hooks set and exporting off, so a STEP file is prepared as 203 and
// finished again. The type is asked from the file each time, so both need the same name.
struct PartFileDialogs final : QDS::AssyUI::IPartFileDialogs {
    void Prepare(const std::string& file) override {
        bui_Part__ForeignPrep(file.c_str(), CFI_get_file_type(file), false, true);
    }
    void Finish(const std::string& file) override {
        bui_Part__ForeignPost(file.c_str(), CFI_get_file_type(file), true);
    }
    void TellOutcome(const std::string& file, int error, KQ_PART_load_status_s* status) override {
        bui_Part_OpenError(file.c_str(), error, status);
    }
} dialogs;
}  // namespace

// Defined after dialogs, so that the object exists before its address is registered under the
// interface's type name.
static const QDS::System::LibraryCallbackRegistrant registrant(typeid(QDS::AssyUI::IPartFileDialogs).name(),
                                                               static_cast<QDS::AssyUI::IPartFileDialogs*>(&dialogs));
