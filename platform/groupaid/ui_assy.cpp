#include "groupaid/ui_assy.h"

#include <optional>

#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "corebase/l10n.h"
#include "modelstore/part_enter.h"
#include "scriptrec/part.h"
#include "undoledger/showing.h"
#include "widgetry/dialogs/mt_dialog.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/session/answer.h"

using namespace QDS;

static int open_part(const std::string& file, AssyUI::IPartFileDialogs* dialogs, tag_t* part,
                     KQ_PART_load_status_s* status) {
    if (dialogs) dialogs->Prepare(file);
    const int error =
        ERROR_catch("ui_assy", [&] { return OrvaneOpen::PartCollection.OpenDisplay.journalled(file, part, status); });
    if (dialogs) dialogs->Finish(file);
    return error;
}

tag_t UI_ASSY_open_display_part(const std::string& file, const AssyUI::OpenDisplayPartOptions& options) {
    std::optional<UNDO_showing> step;
    if (options.undo_step) step.emplace("Open");
    KQ_PART_load_status_s status;
    tag_t part = NULL_TAG;
    auto* dialogs = System::GetInterface<AssyUI::IPartFileDialogs>();
    const int error = ERROR_catch("ui_assy", [&] { return open_part(file, dialogs, &part, &status); });
    // A failed status holds the error too.
    if (dialogs) dialogs->TellOutcome(file, status.failed ? 0 : error, &status);
    if (!part) return NULL_TAG;
    UI_print(PART_name_for_display(part) + " is displayed.");
    if (step) step->keep();
    return part;
}

tag_t UI_ASSY_show_part(const std::string& name) {
    // The full name, or the part would later be saved to whatever folder is the default then.
    const std::string file = PART_tidy_path(PART_resolve_file_spec(name));
    const tag_t part = PART_ask_part_of_filename(file);
    if (!part) return UI_ASSY_open_display_part(file);
    UNDO_showing change("Displayed Part");
    PART_enter(part, [part] {
        if (const int error = OrvaneOpen::PartCollection.SetDisplay.journalled(part))
            throw UI_refused("The part can't be displayed: " + ERROR_decode(error));
    });
    change.keep();
    UI_print(PART_name_for_display(part) + " is displayed.");
    return part;
}

bool UI_PAL_check_safe_to_open_part(const std::string& file) {
    const auto dialogs = MT_dialogs_in_reach();
    if (dialogs.empty() || !dialogs[0]->modal) return true;
    const UString what = file.empty() ? UString(nat110("A part")) : PART_get_leaf(file);
    MT_notice(MT_information_notice, nat110("##08Open"),
              {UString::format(nat110("%s can't be opened now."), what).to_locale(),
               UString::format(nat110("\"%s\" waits for an answer."), dialogs[0]->title).to_locale()});
    return false;
}
