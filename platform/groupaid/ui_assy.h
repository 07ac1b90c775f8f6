// Opening a part, and telling the user what came of it.
#pragma once
#include <string>

#include "modelstore/part_file.h"

namespace QDS::AssyUI {

struct OpenDisplayPartOptions {
    bool undo_step = true;  // else it belongs to the caller's step, or to none
};

// The dialogs for part files do this much of it; see corebase/interfaces.h.
class IPartFileDialogs {
public:
    virtual void Prepare(const std::string& file) = 0;  // before and after its translator works
    virtual void Finish(const std::string& file) = 0;
    virtual void TellOutcome(const std::string& file, int error, KQ_PART_load_status_s* status) = 0;

protected:
    ~IPartFileDialogs() = default;
};

}  // namespace QDS::AssyUI

// Opens a file as the displayed part. None: it failed, or was open already.
tag_t UI_ASSY_open_display_part(const std::string& file, const QDS::AssyUI::OpenDisplayPartOptions& options = {});
// For whoever wants to see the part, open or not. None: it failed.
tag_t UI_ASSY_show_part(const std::string& name);

// Another part must not come up beneath a dialog that waits for an answer: the user is told, and the answer is false.
bool UI_PAL_check_safe_to_open_part(const std::string& file = "");
