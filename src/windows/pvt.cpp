/*
 * Creates, hides, shows again and deletes a preview of a view, either in a dialog window of its
 * own or inside the current layout. One PVT_view_info_s carries the state from creation to
 * PVT_delete_preview, which frees it. Creation notes the work view and layout, makes or takes over
 * a view, places it and then watches the work view; hiding and deleting use those notes to find
 * the way back. The flag use_mgw selects the own window, and replaces_view tells a swapped layout
 * view from an added inset.
 */
#include "qdutilsint/windows/pvt.h"

#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "corebase/text.h"
#include "modelstore/update.h"
#include "qdutilsint/windows/mgw.h"
#include "qdutilsint/windows/pvt_objects.h"
#include "src/windows/internal.h"
#include "viewkit/display_state.h"
#include "viewkit/layout.h"
#include "viewkit/orient.h"
#include "viewkit/qd_reason.h"
#include "viewkit/vde.h"
#include "widgetry/dialogs/mt_window.h"

using QDS::UString;

static constexpr const char* source = "pvt";
static constexpr int inset_from = LAYOUT_edge / 5;  // the upper right two fifths of the window
// From one fifth of LAYOUT_edge to the whole is four fifths of an edge, or two fifths of a side
// that runs from minus LAYOUT_edge to plus LAYOUT_edge.
static constexpr LAYOUT_rectangle_s inset{inset_from, LAYOUT_edge, inset_from, LAYOUT_edge};

void PVT_init_module() {
    static const ERROR_text_s texts[] = {
        {PVT_view_not_displayed, "The view to replace is not displayed, please provide a displayed view."},
        {PVT_view_is_canned, "The view to delete cannot be a canned view."},
        {0, nullptr}};
    constexpr int reserved_codes = 200;
    static bool done = false;
    // The exchange returns the old value, so a second call ends here and nothing is registered
    // twice. The texts are static because the decoder is registered with them and outlasts this
    // call.
    if (std::exchange(done, true)) return;
    for (const char* token : {"PVT_display", "PVT_undo", "PVT_delete"}) RDEBUG_register_token(token, "Windows");
    ERROR_register_decoder_fn(PVT_view_not_displayed, reserved_codes, ERROR_decode_in_table, texts);
}

void PVT_init_view_preferences(PVT_view_prefs_s* prefs) { *prefs = {}; }

void PVT__trace(const std::string& text) {
    if (RDEBUG_ask_flag("PVT_display", 0)) ERROR_lprintf("%s", text.c_str());
}

// The preview counts as visible when its view is displayed, it is not marked as hidden and, with
// its own window, that window is known. The last part holds from the moment fill_window sets
// mgw_device until empty_window resets it.
bool PVT_preview_is_visible(PVT_view_info_s* info) {
    PVT__trace(UString::format("PVT: previous work view %d, view added is %d, view replaced %d, layout modified %d, "
                               "view hidden %d, use mgw %s, mgw device %d\n",
                               info->previous_work_view, info->view_added, info->view_replaced, info->layout_modified,
                               info->view_hidden, info->use_mgw ? "yes" : "no", info->mgw_device)
                   .to_locale());
    return DSS_VIEW_is_displayed(info->view_added) && !info->view_hidden &&
           (!info->use_mgw || info->mgw_device != DSS_DVC_UNKNOWN_DEVICE);
}

static void collapse(tag_t view) {
    if (DISPLAY_is_view_expanded(view)) DSS_expand_view(DSS_VIEW_ask_active_vseq_of_tag(view), false);
}

// ---- The work view ----
static void make_work_view_of(tag_t layout, tag_t view) {
    const tag_t present = LAYOUT_ask_current_work_view(layout);
    // An expanded work view is left in place, which is why create collapses it before the set-up.
    if (layout && view && view != present && !DISPLAY_is_view_expanded(present)) DSS_VIEW_change_work_view(view);
}

// An own window is activated through MGW_on_activate_view, with the main window in place of one
// that has been closed. Inside a layout, the way to the preview needs a visible preview, while the
// way back does not.
void PVT_change_preview_work_view(PVT_view_info_s* info, bool to_preview) {
    if (info->use_mgw) {
        const int window = to_preview ? info->mgw_device : info->work_view_window;
        if (window == DSS_DVC_UNKNOWN_DEVICE) return;
        MGW_on_activate_view(DSS_DVC_is_window(window) ? window : DSS_DVC_main_window);
    } else if (!to_preview || PVT_preview_is_visible(info)) {
        make_work_view_of(info->layout_modified, to_preview ? info->view_added : info->previous_work_view);
    }
}

bool PVT_ask_preview_work_view_mode(PVT_view_info_s* info) {
    return info->use_mgw && PVT_preview_is_visible(info) && info->view_added == DSS_VIEW_ask_work_view();
}

static void watch_work_view(PVT_view_info_s* info) {
    // The listener holds info as a plain pointer, so the connection in work_view_watch must not
    // outlive it.
    info->work_view_watch = DSS_VIEW_work_view_listeners().connect([info](tag_t view) {
        // The preview itself is passed over, so work_view_window keeps naming the window of the
        // last other work view.
        if (view == info->last_work_view || view == info->view_added) return;
        info->last_work_view = view;
        if (info->use_mgw) info->work_view_window = DSS_VIEW_ask_window_for_view(view);
    });
}

// ---- Creating ----
static tag_t copy_view(tag_t original, const char* name) {
    constexpr int with_shadows = 6;  // a rendering style
    const std::string unique = VIEW_increment_view_name(CONTEXT_ask_root_part(), name ? name : "");
    auto* view = TAG_ask<VIEW_view>(VIEW_copy_view(original ? original : DSS_VIEW_ask_work_view()));
    if (!view) ERROR_internal(source, __LINE__, "There is no view to make a preview of");
    view->name = unique;
    // A modeling copy with this style falls back to plain shading while SHED is enabled. The
    // bypass_fit flag then stays set until PVT_delete_preview clears it.
    if (view->type == VIEW_modeling && view->display_mode == with_shadows && SHED_state().enabled) {
        view->display_mode = VIEW_shaded;
        SHED_state().bypass_fit = true;
    }
    return view->tag();
}

static void set_layer_mask(tag_t view, const std::array<std::uint32_t, 8>& mask) {
    constexpr int bits = 32;
    std::vector<int> hidden;
    // The eight words hold 256 bits, one for each layer from 1, and a 0 bit hides its layer. For i
    // = 33 the test reads bit 1 of word 1, which stands for layer 34.
    for (int i = 0; i < bits * std::ssize(mask); ++i)
        if (!(mask[i / bits] >> i % bits & 1)) hidden.push_back(i + 1);
    TAG_ask<VIEW_view>(view)->hidden_layers = hidden;
}

static tag_t choose_view_to_replace(const PVT_view_prefs_s& prefs) {
    if (prefs.view_to_replace) return prefs.view_to_replace;
    for (const tag_t view : DSS_LYT_ask_views())
        if (view != DSS_VIEW_ask_work_view()) return view;
    return NULL_TAG;
}

static void put_into_window(PVT_view_info_s* info, const PVT_view_prefs_s& prefs, bool selection_client) {
    PVT__open_window(info, prefs, selection_client);
    // For a visible preview, fill_window has already noted the reference orientation.
    if (PVT_preview_is_visible(info)) return;
    info->reference_matrix = DSS_VIEW_ask_3x3(info->view_added);
    info->reference_scale = DSS_VIEW_ask(info->view_added).scale;
}

static void put_into_layout(PVT_view_info_s* info) {
    if (info->replaces_view)
        LAYOUT_replace_view(info->layout_modified, info->view_replaced, info->view_added);
    else
        LAYOUT_add_view_to_layout(info->layout_modified, info->view_added, inset);
}

// A preview that can't be set up leaves nothing behind.
static PVT_view_info_s* create(bool own_window, bool apply_saved_orientation, PVT_cancel_type cancel,
                               const std::function<void(PVT_view_info_s*)>& set_up) {
    auto* info = new PVT_view_info_s;
    // Noted before set_up can change them, as the way back when the preview is hidden or deleted.
    info->layout_modified = DISPLAY_ask_current_layout();
    info->previous_work_view = DSS_VIEW_ask_work_view();
    // True for a view taken over from the caller as well, so deleting the preview deletes that
    // view too.
    info->view_created = true;
    info->apply_saved_orientation = apply_saved_orientation;
    info->add_cancel_button = cancel;
    info->use_mgw = own_window;
    if (own_window) info->work_view_window = DSS_VIEW_ask_window_for_view(info->previous_work_view);
    try {
        collapse(info->previous_work_view);
        set_up(info);
    } catch (...) {
        PVT_delete_preview(&info, false);
        ERROR_rethrow_severe(source);
    }
    set_menu_bar_state(smUI_second_view, true);
    // Started after the set-up, so that changes of work view made there are not noted.
    watch_work_view(info);
    return info;
}

PVT_view_info_s* PVT_create_preview(tag_t source_view, const char* name, int show_count, const tag_t* to_show,
                                    int hide_count, const tag_t* to_hide, bool apply_saved_orientation, bool own_window,
                                    PVT_view_prefs_s* prefs, PVT_cancel_type cancel, bool selection_client,
                                    int* error) {
    *error = 0;
    return create(own_window, apply_saved_orientation, cancel, [&](PVT_view_info_s* info) {
        // A layout with one view gets the preview as an inset, and one with two or more gives up a
        // view for it.
        info->replaces_view = !own_window && DSS_LYT_ask_views().size() > 1;
        if (info->replaces_view) info->view_replaced = choose_view_to_replace(*prefs);
        // A preview that replaces a view is a copy of that view, and source_view is then not used.
        const tag_t view = info->view_added = copy_view(info->replaces_view ? info->view_replaced : source_view, name);
        if (own_window && !prefs->keep_view_layers) set_layer_mask(view, prefs->layer_mask);
        PVT_show_objects_in_view(view, show_count, to_show, info->unblanked_set.get());
        PVT__hide_at_creation(info, hide_count, to_hide);

        if (own_window)
            put_into_window(info, *prefs, selection_client);
        else
            put_into_layout(info);
        if (!own_window && !info->replaces_view) DSS_fit_view_percent(view, 1);
        if (prefs->make_work_view) PVT_change_preview_work_view(info, true);
        if (!own_window) {
            PVT__apply_orientation(info, *prefs);
            PVT__note_reference_orientation(info);
        }
        QD_REASON_tell(QD_REASON_views_of_layout, info->layout_modified);
    });
}

PVT_view_info_s* PVT_create_preview_from_view(tag_t view, bool apply_saved_orientation, PVT_view_prefs_s* prefs,
                                              PVT_cancel_type cancel, bool selection_client) {
    // The view must be in no layout yet, so that the window gets the view itself and not the copy
    // that MGW_display_view_in_window makes of a view with an active layout.
    ERROR_check(LAYOUT_ask_layouts_containing_view(view).empty(), source, "layoutCount == 0");
    return create(true, apply_saved_orientation, cancel, [&](PVT_view_info_s* info) {
        info->view_added = view;
        put_into_window(info, *prefs, selection_client);
    });
}

// ---- Hiding, and showing again ----
static void take_out_of_layout(PVT_view_info_s* info) {
    const bool was_work_view = info->view_added == DSS_VIEW_ask_work_view();
    // A swapped view returns to the layout before the work view goes back, as it may be the view
    // to go back to. An inset gives up the work view first and is removed after that.
    if (info->replaces_view) LAYOUT_replace_view(info->layout_modified, info->view_added, info->view_replaced);
    if (was_work_view) PVT_change_preview_work_view(info, false);
    if (!info->replaces_view) LAYOUT_remove_view_from_layout(info->layout_modified, info->view_added);
}

void PVT_hide_preview_view(PVT_view_info_s* info) {
    if (info->view_hidden) return;
    ERROR_check(info->previous_work_view, source, "info->previous_work_view != NULL_TAG");
    ERROR_check(info->view_added, source, "info->view_added != NULL_TAG");
    if (info->use_mgw) {
        PVT_change_preview_work_view(info, false);
        MT_unmanage_persistent_dialog(info->dialog);
    } else {
        collapse(info->view_added);
        take_out_of_layout(info);
    }
    info->view_hidden = true;
    set_menu_bar_state(smUI_second_view, false);
}

void PVT_unhide_preview_view(PVT_view_info_s* info, PVT_view_prefs_s* prefs) {
    if (!info->view_hidden) return;
    // The work view may have changed while the preview was hidden, so the way back is noted anew.
    info->previous_work_view = DSS_VIEW_ask_work_view();
    if (info->use_mgw) {
        MT_set_dialog_size(info->dialog, static_cast<int>(prefs->width), static_cast<int>(prefs->height));
        MT_manage_persistent_dialog(info->dialog);
    } else {
        put_into_layout(info);
        if (!info->replaces_view) DSS_VIEW_orient(info->view_added, prefs->matrix, prefs->translation, prefs->scale);
    }
    // Cleared before the next step, because PVT_preview_is_visible would otherwise keep a preview
    // inside a layout from becoming the work view.
    info->view_hidden = false;
    if (prefs->make_work_view) PVT_change_preview_work_view(info, true);
    set_menu_bar_state(smUI_second_view, true);
    set_menu_bar_state(smUI_one_view, false);
}

// ---- Preferences ----
void PVT_save_prefs(PVT_view_info_s* info, PVT_view_prefs_s* prefs) {
    ERROR_check(info->view_added, source, "view != NULL_TAG");
    // The defaults are written first, and they are what the caller gets when the preview is not
    // visible.
    PVT_init_view_preferences(prefs);
    if (!PVT_preview_is_visible(info)) return PVT__trace("PVT: PVT_save_prefs: view not visible\n");
    info->apply_saved_orientation = true;
    PVT__note_reference_orientation(info);
    prefs->matrix = info->saved_matrix = info->reference_matrix;
    prefs->translation = info->reference_translation;
    prefs->scale = info->reference_scale;
    const auto* view = TAG_ask<VIEW_view>(info->view_added);
    prefs->xy_clipping = view->clip;
    prefs->perspective = view->perspective;
    if (!info->use_mgw || !info->dialog) return;

    const MT_placement_s place = MT_ask_dialog_placement(info->dialog);
    std::tie(prefs->x, prefs->y, prefs->width, prefs->height) = std::tie(place.x, place.y, place.width, place.height);
    prefs->origin = MT_at_coordinates;
    PVT__trace(UString::format("PVT: saved the following MGW prefs\nx %d, y %d, width %d, height %d\n", place.x,
                               place.y, place.width, place.height)
                   .to_locale());
}

// ---- Deleting ----
static void remove_view(PVT_view_info_s* info) {
    const tag_t view = info->view_added;
    if (info->use_mgw) {
        PVT__close_window(info);
        // Closing the window may have deleted the view already, so its pointer is asked for first.
        // The view is logged here and not deleted at once.
        if (info->view_created && TAG_ask_pointer_of_tag(view)) UPDATE_log_entity_to_delete(view);
        return;
    }
    if (!info->replaces_view) ERROR_check(info->view_created, source, "(*info)->view_created");
    take_out_of_layout(info);
    // The call above goes back just when the preview was the work view; this covers the case that
    // some other view is.
    if (info->replaces_view && DSS_VIEW_ask_work_view() != info->previous_work_view)
        PVT_change_preview_work_view(info, false);
    if (info->view_created || !info->replaces_view) OM_delete_object(TAG_ask_pointer_of_tag(view));
}

int PVT_delete_preview(PVT_view_info_s** pointer, bool update) {
    // Nothing to delete is no error, and as the pointer is null after a deletion, a second call
    // ends here.
    if (!pointer || !*pointer) return 0;
    PVT_view_info_s* const info = *pointer;
    if (!info->view_created) ES_VDE_remove_all_showvw(info->view_added);
    // Blanking is put back before the view goes: objects hidden for the preview are shown, and
    // those shown for it are blanked again.
    if (info->objects_hidden) PVT_unhide_objects(info, false);
    DSS_ATTR_blank_objects(info->unblanked_set->all());
    collapse(info->view_added);
    remove_view(info);
    // Carries out the deletion that remove_view logged for a preview with its own window; without
    // it that waits for a later update.
    if (update) UPDATE_do_update_no_message();

    *pointer = nullptr;
    if (SHED_state().enabled) SHED_state().bypass_fit = false;
    set_menu_bar_state(smUI_second_view, false);
    set_menu_bar_state(preview_tools_state, false);
    delete info;
    return 0;
}
