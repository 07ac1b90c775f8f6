/*
 * Shows graded messages in dialogs that wait for an answer, and runs the one working dialog that
 * stands during long work. The working dialog's button only sets a flag, which the working code
 * has to poll. Creating or closing a working dialog clears that flag, so an old press doesn't stop
 * new work.
 */
#include "widgetry/dialogs/notice.h"

#include <sstream>
#include <utility>

#include "corebase/l10n.h"
#include "widgetry/dialogs/mt_dialog.h"
#include "widgetry/session/answer.h"

static void show(MT_notice_kind kind, const std::string& title, MT_items items) {
    // The kind is the index, so the order must match MT_notice_kind.
    const char* const cues[] = {"Error", "Warning", "Information"};
    items.emplace_back(MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 1, 0, 0, 0));
    mtDialogExtended(nat110(cues[kind]), title, items);
}

static MT_items as_labels(const std::vector<std::string>& texts) {
    MT_items labels;
    for (const std::string& text : texts) {
        // The added line end makes an empty text one blank label, where getline would otherwise
        // give none. A text that already ends in one gets a blank label more.
        std::istringstream lines(text + "\n");
        for (std::string line; std::getline(lines, line);) labels.emplace_back(MT_LABEL, line);
    }
    return labels;
}

void MT_notice(MT_notice_kind kind, const std::string& title, const std::vector<std::string>& lines) {
    show(kind, title, as_labels(lines));
}

void MT_notice_list(MT_notice_kind kind, const std::string& title, const std::vector<std::string>& lines) {
    int row = -1;
    show(kind, title, {{MT_LIST, "Messages", &row, lines}});
}

static DLG_cb_data_s* working_dialog = nullptr;
static bool stopped = false;

void MT_create_working_dialog(const std::string& title, const std::string& label, const std::string& button) {
    MT_close_working_dialog();
    MT_items items = as_labels({label});
    items.emplace_back(MT_BUTTON, button, MT_on(MT_ACTIVATED, [](auto*, auto*) { stopped = true; }));
    items.emplace_back(MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 0, 0));
    working_dialog = MT_create_persistent_dialog("", title, items);
    MT_manage_persistent_dialog(working_dialog);
}

int MT_ask_working_dialog_response() { return stopped; }

void MT_close_working_dialog() {
    stopped = false;
    if (!working_dialog) return;
    MT_unmanage_persistent_dialog(working_dialog);
    // The pointer is cleared before the dialog is deleted, so nothing that runs during the
    // deletion finds it here.
    MT_delete_persistent_dialog(std::exchange(working_dialog, nullptr));
}

void MT_create_nonmodal_message(const std::string& title, const std::vector<std::string>& lines) {
    for (const std::string& line : lines) UI_print(title + ": " + line);
}
