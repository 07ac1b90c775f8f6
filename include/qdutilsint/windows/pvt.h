// Preview views: a transient view that shows chosen objects, while others are hidden everywhere else. It is an inset
// in a layout of one view, stands in for one view of several, or has a window of its own. What it changes in the
// user's display is put back when it goes.
#pragma once
#include <array>
#include <memory>

#include "corebase/auto_set.h"
#include "corebase/callback.h"
#include "qdutilsint/export.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/view.h"

struct DLG_cb_data_s;

enum PVT_cancel_type { PVT_cancel_none, PVT_cancel_delete, PVT_cancel_hide };  // what Cancel does in its window
enum { PVT_view_not_displayed = 3145000, PVT_view_is_canned };

struct PVT_view_info_s {
    tag_t view_added = NULL_TAG;       // the preview view
    tag_t layout_modified = NULL_TAG;  // the current one when the preview was made
    tag_t view_replaced = NULL_TAG;    // that it stands in for
    bool view_created = false;         // the view goes with the preview
    bool objects_hidden = false;
    std::unique_ptr<QDS::OM::AutoSet> hidden_set;  // what is hidden in the other views
    bool apply_saved_orientation = false;          // that of the preferences
    QDS::Math::Matrix3 saved_matrix;
    bool view_hidden = false;
    tag_t last_work_view = NULL_TAG;      // the user's latest one, other than the preview
    tag_t previous_work_view = NULL_TAG;  // before the preview was last shown
    bool replaces_view = false;
    // Where PVT_move_view starts from.
    QDS::Math::Vector3 reference_translation;
    QDS::Math::Matrix3 reference_matrix;
    double reference_scale = 1;
    bool use_mgw = false;  // it has a window of its own
    int work_view_window = 0;
    int mgw_device = DSS_DVC_UNKNOWN_DEVICE;  // of that window
    DLG_cb_data_s* dialog = nullptr;          // the dialog around that window
    tag_t window_layout = NULL_TAG;           // the layout in that window
    std::unique_ptr<QDS::OM::AutoSet> unblanked_set = std::make_unique<QDS::OM::AutoSet>();  // to be blanked again
    PVT_cancel_type add_cancel_button = PVT_cancel_none;
    QDS::OM::AutoSet hidden_in;  // the views in which objects were hidden: some may have left the display since
    QDS::Connection work_view_watch;
};

struct PVT_view_prefs_s {
    bool make_work_view = true;
    // How the view looks at the model, where the saved orientation is to be applied.
    double scale = 1;
    QDS::Math::Matrix3 matrix;
    QDS::Math::Vector3 translation;
    std::array<double, 4> xy_clipping{1, 0, 0, 1};
    DSS_perspective_t perspective;
    tag_t view_to_replace = NULL_TAG;  // none: the first that isn't the work view
    // Its own window, in pixels.
    int origin = 3;  // 0: at x and y; 3: at the usual place
    const char* title = nullptr;
    double x = 0, y = 0, width = 300, height = 300;
    bool keep_view_layers = true;
    std::array<std::uint32_t, 8> layer_mask{};  // else those that it shows: the lowest bit is layer 1
};

QDUTILSINT_EXPORT void PVT_init_module();
QDUTILSINT_EXPORT void PVT_init_view_preferences(PVT_view_prefs_s* prefs);

// A copy of the source view, or of the work view. The record lives until PVT_delete_preview. Failures are raised, and
// `error` is always 0. Without a selection client, its own window takes no gestures.
QDUTILSINT_EXPORT PVT_view_info_s* PVT_create_preview(tag_t source_view, const char* name, int show_count,
                                                      const tag_t* to_show, int hide_count, const tag_t* to_hide,
                                                      bool apply_saved_orientation, bool own_window,
                                                      PVT_view_prefs_s* prefs, PVT_cancel_type cancel,
                                                      bool selection_client, int* error);
// Shows a view that is in no layout in a window of its own, and takes it over.
QDUTILSINT_EXPORT PVT_view_info_s* PVT_create_preview_from_view(tag_t view, bool apply_saved_orientation,
                                                                PVT_view_prefs_s* prefs, PVT_cancel_type cancel,
                                                                bool selection_client);
QDUTILSINT_EXPORT int PVT_delete_preview(PVT_view_info_s** info, bool update);  // clears the pointer; answers 0

QDUTILSINT_EXPORT void PVT_hide_preview_view(PVT_view_info_s* info);
QDUTILSINT_EXPORT void PVT_unhide_preview_view(PVT_view_info_s* info, PVT_view_prefs_s* prefs);
QDUTILSINT_EXPORT bool PVT_preview_is_visible(PVT_view_info_s* info);

QDUTILSINT_EXPORT void PVT_change_preview_work_view(PVT_view_info_s* info, bool to_preview);
QDUTILSINT_EXPORT bool PVT_ask_preview_work_view_mode(PVT_view_info_s* info);  // the user works in its own window
// The preferences that would bring it back as it is; the defaults while it isn't visible.
QDUTILSINT_EXPORT void PVT_save_prefs(PVT_view_info_s* info, PVT_view_prefs_s* prefs);

// Called with the record when the user cancels a preview, before it is deleted or hidden.
QDUTILSINT_EXPORT CALLBACK_registered_fn_s* PVT_register_user_delete_preview_callback(CALLBACK_fn_t function,
                                                                                      void* client);
