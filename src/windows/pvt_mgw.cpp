// The dialog around a preview that has a window of its own.
#include "corebase/error.h"
#include "corebase/text.h"
#include "qdutilsint/windows/mgw.h"
#include "qdutilsint/windows/mgw_display.h"
#include "qdutilsint/windows/pvt.h"
#include "src/windows/internal.h"
#include "widgetry/dialogs/mt_window.h"

using QDS::UString;

static constexpr const char* source = "pvt_mgw";
// Stays 0 until a client registers its callback, and on_cancel calls the list just when it is not
// 0.
static int user_cancel_reason = 0;

CALLBACK_registered_fn_s* PVT_register_user_delete_preview_callback(CALLBACK_fn_t function, void* client) {
    user_cancel_reason = CALLBACK_add_reason("PVT User Cancel Preview");
    return CALLBACK_add_function(user_cancel_reason, function, client);
}

static void fill_window(PVT_view_info_s* info, int window, const PVT_view_prefs_s& prefs, bool selection_client) {
    PVT__trace("PVT_MGW: gfx post_constructor_called\n");
    if (!MGW_display_view_in_window(info->view_added, window))
        ERROR_internal(source, __LINE__, "Failed to display view in MGW");
    // Set once the view is in the window, which is when the preview can count as visible.
    info->mgw_device = window;
    PVT__note_reference_orientation(info);
    info->window_layout = DISPLAY_ask_active_layout_of_view(info->view_added);
    PVT__apply_orientation(info, prefs);
    if (selection_client) GIT_create_client_on_device(window);
}

// The dialog is left alone, as on_panic needs just the window emptied. Resetting the device makes
// PVT_preview_is_visible report false.
static void empty_window(PVT_view_info_s* info) {
    MGW_delete_views_in_window(info->mgw_device);
    info->mgw_device = DSS_DVC_UNKNOWN_DEVICE;
}

static void on_focus(DLG_cb_data_s*, QDUI_value_cb_s* value) {
    PVT__trace(
        UString::format("PVT_MGW: This is a graphics window focus cb index is %d\n", value->integer).to_locale());
    MGW_on_activate_view(value->integer);
}

static void on_resize(DLG_cb_data_s* dialog, QDUI_value_cb_s*) {
    const auto [origin, x, y, width, height] = MT_ask_dialog_placement(dialog);
    PVT__trace(
        UString::format("PVT_MGW: Resize callback x is %d y is %d width is %d height is %d\n", x, y, width, height)
            .to_locale());
}

static void on_panic(DLG_cb_data_s*, PVT_view_info_s* info, QDUI_value_cb_s*) {
    PVT__trace("PVT_MGW panic callback called\n");
    empty_window(info);
}

namespace {
struct TopReleased {  // while a window is held on top, no other can take over the work
    // The call returns the earlier state, which the destructor puts back.
    const bool was_held = MGW_set_work_to_top_zorder(false);
    ~TopReleased() {
        // An exception that left the destructor would end the program, so errors are held here.
        ERROR_contain([this] { MGW_set_work_to_top_zorder(was_held); });
    }
};
}  // namespace

static int on_cancel(DLG_cb_data_s*, PVT_view_info_s* info, QDUI_value_cb_s*) try {
    PVT__trace("PVT_MGW cancel called\n");
    ERROR_check(info->view_added && info->add_cancel_button != PVT_cancel_none, source,
                "view_info != NULL && view_info->view_added != NULL_TAG && "
                "view_info->add_cancel_button != PVT_cancel_none");
    // Clients are told first, while info is still whole; PVT_delete_preview frees it below.
    if (user_cancel_reason) CALLBACK_call_list(user_cancel_reason, info);
    // Without this MGW_on_activate_view would stop early, and the work would not go back to the
    // window it came from.
    const TopReleased released;
    if (info->add_cancel_button == PVT_cancel_delete)
        PVT_delete_preview(&info, true);
    else
        PVT_hide_preview_view(info);
    return 0;  // the dialog is off the screen already
} catch (...) { ERROR_rethrow_severe(source); }

void PVT__open_window(PVT_view_info_s* info, const PVT_view_prefs_s& prefs, bool selection_client) try {
    const bool cancels = info->add_cancel_button != PVT_cancel_none;
    // The lambda copies prefs, although it is a reference here, so it does not depend on the
    // caller's record living on. The value it receives is the device index of the new window.
    const auto on_created = [=](DLG_cb_data_s*, QDUI_value_cb_s* value) {
        fill_window(info, value->integer, prefs, selection_client);
    };
    MT_items items{{MT_GRAPHICS_WINDOW, "", MT_on(MT_WINDOW_CREATED, on_created), MT_on(MT_WINDOW_RESIZED, on_resize),
                    MT_on(MT_ENTERED, on_focus)},
                   {MT_DESTROY_CB, [](auto*, auto*) { PVT__trace("PVT_MGW destructor called\n"); }},
                   {MT_PANIC_CB, on_panic, info}};
    // The handlers and the last two buttons go together: without a cancel type the dialog has
    // neither.
    if (cancels) items.insert(items.end(), {{MT_BACK_CB, on_cancel, info}, {MT_CANCEL_CB, on_cancel, info}});

    info->dialog = MT_create_persistent_dialog("", prefs.title ? prefs.title : "", items);
    info->dialog->buttons = {false, false, cancels, cancels};
    MT_show_persistent_dialog(info->dialog, {prefs.origin, static_cast<int>(prefs.x), static_cast<int>(prefs.y),
                                             static_cast<int>(prefs.width), static_cast<int>(prefs.height)});
} catch (...) {
    // On the way out, create calls PVT_delete_preview, which closes the window a second time; by
    // then dialog is null and is not deleted again.
    PVT__close_window(info);
    ERROR_rethrow_severe(source);
}

namespace {
// Stands for the closed window among the objects: view and layout are made to belong to it, and it
// is then deleted.
class PreviewWindow final : public QDS::OM::Object {};
const QDS::OM::Class<PreviewWindow, QDS::OM::Object> window_class{"QDS::PVT_window", "QDS::PVT", 1, QDS::OM::window};
}  // namespace

// Undo brings no closed window back, and so neither the view nor the layout that belong to one.
static void forget_for_undo(const PVT_view_info_s* info) {
    auto* window = OM_create_object<PreviewWindow>();
    // Tags without an object are skipped, as the window may have no layout or the view may be
    // gone.
    for (const tag_t tag : {info->view_added, DSS_DVC_ask_layout_for_device(info->mgw_device)})
        if (QDS::OM::Object* object = TAG_ask_pointer_of_tag(tag)) object->belong_to(*window);
    OM_delete_object(window);
}

void PVT__close_window(PVT_view_info_s* info) {
    // Must come first: empty_window takes the layout from the window and resets the device, and
    // both are needed to find the layout.
    forget_for_undo(info);
    empty_window(info);
    // The member is cleared before the dialog is deleted, so that info does not point to a dialog
    // that is going.
    if (DLG_cb_data_s* dialog = std::exchange(info->dialog, nullptr)) MT_delete_persistent_dialog(dialog);
}
