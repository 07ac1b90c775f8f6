/*
 * Turns error codes into text for an error box, and writes the lines of a failed update to a
 * listing window. For an expression error PNAV_display_error_message gets the first try; if it
 * declines, the box adds the stored detail and part to the decoded text. The listing works by
 * callback, so EXP_register_fail_display_fns has to run before an update can report through it.
 */
#include "qdutilsint/expressions/exp_ui_errors.h"

#include "corebase/error.h"
#include "modelstore/exp_failure.h"
#include "modelstore/exp_interpart.h"
#include "toolshelf/listwin.h"
#include "toolshelf/pnav.h"
#include "widgetry/dialogs/message.h"

using QDS::UString;

static std::string describe(int code) {
    const std::string text = ERROR_decode(code);
    // ERROR_decode answering "Error 7" for 7 counts as no text, and the box then says "Unknown
    // error code 7."
    const bool has_none = text == "Error " + std::to_string(code);
    return has_none ? UString::format(nat110("Unknown error code %d."), code).to_locale() : text;
}

void EXP_UI_show_error_box(const char* title, int code) {
    std::vector lines{describe(code)};
    if (EXP_is_expression_error(code)) {
        if (PNAV_display_error_message(code)) return;
        // What is known of another refusal would mislead.
        const EXP_error_data_s data = EXP_ask_error_data().code == code ? EXP_ask_error_data() : EXP_error_data_s();
        // The empty string makes a blank line before the detail.
        if (!data.detail.empty() && data.detail != lines[0]) lines.insert(lines.end(), {"", data.detail});
        if (data.part && data.part != CONTEXT_ask_work_part())
            lines.insert(lines.end(),
                         {"", UString::format(nat110("Part: %s"), QDS::ExpJq::AskNameOfPart(data.part)).to_locale()});
    }
    mtErrorDialog(title, lines);
}

void EXP_display_error(int code) { EXP_UI_show_error_box(nat110("Expression"), code); }

static void exp_show_failure(const EXP_update_failure_s& failure, bool show) {
    if (!show) return;
    const BASE_LISTWIN_device device;
    for (const std::string& line : failure.lines) base_ListWin_AddLine(line);
}

void EXP_register_fail_display_fns() {
    EXP_generic__declare_show_update_failure_fn(exp_show_failure);
    EXP_file_reference__declare_show_update_failure_fn(exp_show_failure);
}
