#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/host.h"
#include "corebase/l10n.h"
#include "corebase/raise_if.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_sil.h"
#include "occtree/occ.h"
#include "previews.h"
#include "qdutilsint/windows/pvt.h"
#include "sheetwork/dwg.h"
#include "undoledger/undo.h"
#include "viewkit/cgp.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/layout.h"
#include "viewkit/orient.h"
#include "viewkit/shown.h"
#include "viewkit/view.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/session/evt.h"
#include "widgetry/windows/frame.h"

using namespace QDS;
using Options = UI_PREV_preview_opts_s;

constexpr char source[] = "ui_prev", operation[] = "UI_PREV_create_part_image", activity[] = "Saving a preview image";

bool UI_PREV_disable_all_previews() {
    static const bool disabled = ENV_translate_variable("QDII_DISABLE_PREVIEW");
    return disabled;
}

// ---- The application's say ----
static void (*edit_options)(Options*);
static void (*tell_of_error)();

void UI_PREV_register_edit_options_fn(void (*edit)(Options*)) {
    ERROR_check(!edit || !edit_options, source, "Overwriting the UI_PREV edit options callback");
    edit_options = edit;
}
void UI_PREV_register_preview_error_fn(void (*tell)()) {
    ERROR_check(!tell || !tell_of_error, source, "Overwriting the UI_PREV preview error callback");
    tell_of_error = tell;
}

Options UI_PREV__init_options(tag_t part, tag_t drawing, tag_t view) {
    Options options{.part = part, .drawing = drawing, .view = view, .view_seq = DSS_VIEW_ask_work_vseq()};
    if (edit_options) edit_options(&options);
    if (PART_is_scenario_part(part)) options.content_option_2 = false;
    return options;
}

// ---- One picture ----
static UI_PREV__image UI_PREV__create_raster_image(const Options& options, int window, tag_t view, tag_t object) {
    CGP_raster_attributes_s attributes{options.width, options.height, options.whole_area ? NULL_TAG : view, {}, true};
    if (options.white_background) attributes.background = {1, 1, 1};
    if (options.pump_events) EVT_finish_event();
    Pixelio::Image picture;
    if (CGP_create_raster_image(window, attributes, &picture) == 0) return UI_PREV__make_image(object, picture);
    ERROR_lprintf(" image creation resulted in %d, %d image size\n", picture.width, picture.height);
    return nullptr;
}

namespace {

class SpareWindow {  // with a copy of a view
public:
    SpareWindow(tag_t original, const Options& options)
        : view(VIEW_copy_view(original)),
          layout(LAYOUT_create_layout({view}, "PREVIEW", false)),
          number(DSS_DVC_open_window({.width = options.width, .height = options.height, .in_dialog = true})) {
        DSS_DVC_set_layout_for_device(number, layout);
    }
    ~SpareWindow() {
        DSS_DVC_close_window(number);
        OM_delete_object(TAG_ask_pointer_of_tag(layout));
        OM_delete_object(TAG_ask_pointer_of_tag(view));
    }
    SpareWindow(const SpareWindow&) = delete;

    const tag_t view, layout;
    const int number;
};

struct DeletePreview {
    void operator()(PVT_view_info_s* preview) const { PVT_delete_preview(&preview, false); }
};
using ComponentView = std::unique_ptr<PVT_view_info_s, DeletePreview>;

}  // namespace

UI_PREV__image UI_PREV__capture_copy(tag_t view, const Options& options) {
    const SpareWindow window(view, options);
    DSS_fit_view_percent(window.view, 1);
    return UI_PREV__create_raster_image(options, window.number, window.view, view);
}

// It shows the objects alone, from where the user looks at the model.
static ComponentView UI_PREV__create_component_view(const std::vector<tag_t>& objects) {
    const tag_t work_view = DSS_VIEW_ask_work_view();
    PVT_view_prefs_s prefs;
    PVT_init_view_preferences(&prefs);
    prefs.make_work_view = false;
    prefs.scale = DSS_VIEW_ask(work_view).scale;
    prefs.matrix = DSS_VIEW_ask_3x3(work_view);
    prefs.translation = DSS_VIEW_ask_translation(work_view);
    prefs.xy_clipping = TAG_ask<VIEW_view>(work_view)->clip;
    prefs.perspective = TAG_ask<VIEW_view>(work_view)->perspective;
    int error = 0;
    return ComponentView(PVT_create_preview(work_view, "PREVIEW", static_cast<int>(objects.size()), objects.data(), 0,
                                            nullptr, true, false, &prefs, PVT_cancel_none, false, &error));
}

static UI_PREV__image capture_in_place(tag_t view, const Options& options, tag_t object) {
    const DSS_VIEW_keeper keeper({view});
    if (options.fit_view)
        DSS_fit_view_percent(view, 1);
    else
        DSS_VIEW_keep_fitted({view}, true);
    return UI_PREV__create_raster_image(options, DSS_VIEW_ask_window_for_view(view), view, object);
}

static int UI_PREV__capture_image(Options options, tag_t object, UI_PREV_image_t** image) {
    tag_t view = DISPLAY_ask_tag_of_active_vseq(options.view_seq);
    if (UI_PREV_disable_all_previews() || !view) return UI_PREV_err_snapshot_failed;
    UNDO_change change("Preview", UNDO_hidden);
    const ComponentView preview = options.objects.empty() ? nullptr : UI_PREV__create_component_view(options.objects);
    if (preview) {
        view = preview->view_added;
        options.fit_view = true;
        options.keep_changes = false;
    }
    *image = capture_in_place(view, options, object).release();
    if (options.keep_changes) change.keep();
    return *image ? 0 : UI_PREV_err_snapshot_failed;
}

// ---- Parts, sheets and views ----
// The work component if it is one of the part, else the first that is seen.
static std::vector<tag_t> UI_PREV__ask_visible_component_occs(tag_t part) {
    std::vector<tag_t> components = OCC_ask_occs_of_part_in_assy(part, CONTEXT_ask_root_part());
    if (OCC_ask_prototype_of_occ(CONTEXT_ask_work_occ()) == part) components = {CONTEXT_ask_work_occ()};
    for (const tag_t component : components)
        if (!OCC_is_part_occ_or_parent_suppressed(component) && DSS_VIEW_shows(DSS_VIEW_ask_work_view(), component))
            return {component};
    return {};
}

int UI_PREV_create_part_image(tag_t part, UI_PREV_image_t** image) {
    *image = nullptr;
    if (!part) return UI_PREV_err_part_not_visible;
    if (PART_ask_facts(part).encrypted ||
        System::Encryption::SecurityManager::IsEncrypted(PART_ask_filename_of_part(part)))
        return UI_PREV_err_part_encrypted;
    if (PART_SIL_ask_blocked_parts_in_session(operation, activity)) return UI_PREV_err_blocked_object;
    if (DSS_LYT_is_drawing()) return UI_PREV_err_drawing_displayed;

    Options options = UI_PREV__init_options(part, NULL_TAG, NULL_TAG);
    options.fit_view = part != CONTEXT_ask_root_part();
    if (options.fit_view) {
        options.objects = UI_PREV__ask_visible_component_occs(part);
        if (options.objects.empty()) return UI_PREV_err_part_not_visible;
    } else {
        options.keep_changes = true;
    }
    return UI_PREV__capture_image(options, part, image);
}

int UI_PREV_create_drawing_preview(tag_t drawing, UI_PREV_image_t** image) {
    *image = nullptr;
    if (PART_SIL_ask_logged_parts_in_session(operation, activity)) return UI_PREV_err_snapshot_failed;
    if (!drawing || drawing != DWG_ask_current_drawing()) return UI_PREV_err_not_current_drawing;
    Options options = UI_PREV__init_options(PART_ask_part_of_object(drawing), drawing, NULL_TAG);
    options.view_seq = DSS_VIEW_ask_active_vseq_of_tag(DWG_ask_drawing_view(drawing));
    options.whole_area = options.fit_view = options.keep_changes = true;
    return UI_PREV__capture_image(options, drawing, image);
}

int UI_PREV_create_model_view_preview(tag_t view, bool fit) {
    if (DSS_LYT_is_drawing()) return UI_PREV_err_drawing_displayed;
    if (!DSS_VIEW_is_displayed(view)) return UI_PREV_err_not_displayed_model_view;
    Options options = UI_PREV__init_options(PART_ask_part_of_object(view), NULL_TAG, view);
    options.view_seq = DSS_VIEW_ask_active_vseq_of_tag(view);
    options.keep_changes = true;
    options.fit_view = fit;
    UI_PREV_image_t* image = nullptr;
    const int error = UI_PREV__capture_image(options, view, &image);
    if (const UI_PREV__image owned{image}) UI_PREV_store_preview_image(image);
    return error;
}

UI_PREV__image UI_PREV__capture_current(tag_t part) {
    const MT_working working(nat110("Generating preview image"));
    UI_PREV_image_t* image = nullptr;
    if (DSS_LYT_is_drawing())
        UI_PREV_create_drawing_preview(DWG_ask_current_drawing(), &image);
    else
        UI_PREV_create_part_image(part, &image);
    return UI_PREV__image(image);
}

void UI_PREV_save_bookmark_preview(const char* bookmark_file) {
    const UI_PREV__image image = UI_PREV__capture_current(CONTEXT_ask_root_part());
    if (!image) return tell_of_error ? tell_of_error() : void();
    const std::string file = CFI_remove_extension(bookmark_file) + "." + CFI_ask_full_extension(CFI_jpeg);
    ERROR_raise_if(UI_PREV__write_jpeg_file(*image, file));
}

// ---- For callers that got no image ----
void UI_PREV_display_blocked_image_error(const char* title) {
    const UString text =
        System::L10N::Localize(source, "PreviewBlockedImage",
                               "Failed to create the image. This is because there is a blocked part\nin "
                               "the session. Ensure that your privilege is at the proper clearance "
                               "\nlevel necessary.",
                               "Part Properties->Preview->Create Preview");
    MT_notice(MT_error_notice, title, {text.to_locale()});
}

void UI_PREV_display_image_error(const char* title) {
    MT_notice(MT_error_notice, title,
              {nat110("Failed to create the image. This may be because the\ngraphics window is obscured by another "
                      "window. Ensure\nthat there is nothing covering this window and try again.")});
}
