// What the developer and the user are told.
#include "corebase/l10n.h"
#include "corebase/rdebug.h"
#include "corebase/rdebug_trace.h"
#include "src/vector/ui_dirr_private.h"
#include "widgetry/menus/uifw.h"

// Writes trace lines for the developer and shows errors to the user. Tracing passes through one
// function that returns at once while its flag is off, so the frame dump prints nothing then.
// Errors go to an error dialog in menu mode and to the UIFW message otherwise, and a failed
// creation also resets the frame.
bool UI_DIRR__is_tracing() { return RDEBUG_ask_flag(UI_DIRR__source, 0); }

void UI_DIRR__trace(const char* format, ...) {
    if (!UI_DIRR__is_tracing()) return;
    std::va_list arguments;
    // Variadic arguments carry no types, so callers must match the format themselves: pointers are
    // cast to void* for %p and strings are passed as c_str(). The flag is tested before va_start,
    // so the early return leaves no list open.
    va_start(arguments, format);
    RDEBUG_vtrace(format, arguments);
    va_end(arguments);
}

void UI_DIRR__dump_frame(const UI_DIRR_frame_s* frame) {
    const auto word = [](bool flag) { return flag ? "true" : "false"; };
    UI_DIRR__trace("is initialized ? %s\n", word(frame->initialized));
    UI_DIRR__trace("prompt message = %s\n", frame->cue.c_str());
    UI_DIRR__trace("palette label = %s\n", frame->palette_label);
    UI_DIRR__trace("status msg = %s\n", frame->status_text);
    UI_DIRR__trace("vector = %u\n", frame->vector);
    UI_DIRR__trace("point frame = %p\n", static_cast<void*>(frame->point_frame));
    UI_DIRR__trace("vector condition = %d\n", frame->condition);
    UI_DIRR__trace("reverse vector ? %s\n", word(frame->reverse));
    UI_DIRR__trace("i value = %f\nj value = %f\nk value = %f\n", frame->i, frame->j, frame->k);
    UI_DIRR__trace("phi value = %f\ntheta value = %f\n", frame->phi, frame->theta);
    UI_DIRR__trace("menu option = %d\n", frame->menu_option);
    UI_DIRR__trace("menu label = %s\n", frame->menu_label.c_str());
    UI_DIRR__trace("menu index = %d\n", frame->menu_index);
    UI_DIRR__trace("vector callback invoked ? %s\n", word(frame->callback_invoked));
    UI_DIRR__trace("number of constraints = %d\n", frame->num_constraints);
    UI_DIRR__trace("in dialog ? %s\n", word(frame->toolkit_mode == UI_DIRR_TOOLKIT_DIALOG));
    UI_DIRR__trace("point activated ? %s\n", word(frame->point_active));
    UI_DIRR__trace("text entry ? %s\n", word(frame->text_entry));
    UI_DIRR__trace("ON CURVE OPTIONS======>\n");
    UI_DIRR__trace("curve parameter = %f\n", frame->curve_parameter);
    UI_DIRR__trace("curve option = %d\n", frame->curve_location);
    UI_DIRR__trace("curve index = %d\n", frame->curve_index);
    const int count = static_cast<int>(frame->menu_methods.size());
    UI_DIRR__trace("num menu options = %d\n", count);
    for (int row = 0; row < count; ++row) {
        UI_DIRR__trace("   menu option method[%d] = %d\n", row, frame->menu_methods[row]);
        // Relies on menu_labels being as long as menu_methods, which holds because
        // UI_DIRR__configure_menu adds to both in one loop.
        UI_DIRR__trace("   menu option list[%d] = %s\n", row, frame->menu_labels[row].c_str());
    }
}

void UI_DIRR__show_error(const UI_DIRR_frame_s* frame, const char* title, const char* message) {
    if (frame->toolkit_mode == UI_DIRR_TOOLKIT_MENU)
        mtErrorDialog(nat110(title), {nat110(message)});
    else
        UIFW_show_message(nat110(message));
}

void UI_DIRR__report_create_error(UI_DIRR_frame_s* frame, int code) {
    // The sentence and the decoded reason are translated separately. The dialog takes them as two
    // strings, while the message joins them with a space.
    const std::string what = nat110("Unable to create vector due to error:"), why = nat110(ERROR_decode(code).c_str());
    if (frame->toolkit_mode == UI_DIRR_TOOLKIT_MENU)
        mtErrorDialog(nat110(UI_DIRR__title), {what, why});
    else
        UIFW_show_message(what + " " + why);
    // Happens whichever way the error was shown. UI_DIRR__show_error, by contrast, leaves the
    // frame as it is.
    UI_DIRR__reinitialize_data(frame, false);
}
