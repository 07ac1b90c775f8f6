// The small pictures by which parts, drawing sheets and views are recognised. A part file keeps them as JPEG in its
// folders. Functions that answer a number answer 0, or an error code.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"
#include "corebase/text.h"
#include "qdutilsint/export.h"

enum UI_PREV_error_e {
    UI_PREV_err_drawing_displayed = 3345000,
    UI_PREV_err_not_current_drawing,
    UI_PREV_err_conversion_failed,
    UI_PREV_err_part_not_visible,
    UI_PREV_err_snapshot_failed,
    UI_PREV_err_not_displayed_model_view,
    UI_PREV_err_unsupported_view_for_preview,
    UI_PREV_err_blocked_object,
    UI_PREV_err_part_encrypted,
    UI_PREV_err_unreachable = 1020001,  // the part file's directory is not there
    UI_PREV_err_no_preview = 3315002
};
constexpr int UI_PREV_width = 247, UI_PREV_height = 185;

struct UI_PREV_image_t {
    tag_t object;  // the part, sheet or view that it shows; none when it was read from a file
    int width, height;
    unsigned char* pixels;  // red, green, blue; by rows from the top
};
QDUTILSINT_EXPORT int UI_PREV_free_image(UI_PREV_image_t* image);

// Once, at the start: from then on previews are made and kept up to date.
QDUTILSINT_EXPORT void UI_PREV_init_module();
QDUTILSINT_EXPORT bool UI_PREV_disable_all_previews();  // by QDII_DISABLE_PREVIEW

// ---- Capturing. The image is null after a failure. ----
QDUTILSINT_EXPORT int UI_PREV_create_part_image(tag_t part, UI_PREV_image_t** image);  // displayed, or a component
QDUTILSINT_EXPORT int UI_PREV_create_drawing_preview(tag_t drawing, UI_PREV_image_t** image);
QDUTILSINT_EXPORT void UI_PREV_save_bookmark_preview(const char* bookmark_file);  // a JPEG file beside it
QDUTILSINT_EXPORT void UI_PREV_display_blocked_image_error(const char* title);
QDUTILSINT_EXPORT void UI_PREV_display_image_error(const char* title);

struct UI_PREV_preview_opts_s {
    tag_t part = NULL_TAG, drawing = NULL_TAG, view = NULL_TAG;
    bool whole_area = false;  // the whole window, else only the view below
    int view_seq = 0;
    int width = UI_PREV_width, height = UI_PREV_height;
    std::vector<tag_t> objects{};  // if any, only these are shown
    bool white_background = false;
    bool content_option_1 = true, content_option_2 = true;  // the painter always shows the model, and nothing else
    bool fit_view = true;                                   // for the capture only
    bool keep_changes = false;                              // else what the capture has changed is undone
    bool pump_events = false;                               // what waits in the event loop is done first
};
// There is one of each; null takes it away. The second is called when a bookmark gets no picture.
QDUTILSINT_EXPORT void UI_PREV_register_edit_options_fn(void (*edit)(UI_PREV_preview_opts_s* options));
QDUTILSINT_EXPORT void UI_PREV_register_preview_error_fn(void (*tell)());

// ---- Capturing and storing ----
QDUTILSINT_EXPORT int UI_PREV_create_model_view_preview(tag_t view, bool fit);  // one that is displayed
QDUTILSINT_EXPORT void UI_PREV_update_model_view_previews(tag_t part);
QDUTILSINT_EXPORT void UI_PREV_update_drawing_preview();  // of the current sheet
QDUTILSINT_EXPORT void UI_PREV_generate_udf_preview(tag_t part);

// ---- Views as JPEG files in the temporary directory. A size below 1 means the usual one. ----
QDUTILSINT_EXPORT void UI_PREV_create_hires_model_view_previews(tag_t part, int width, int height,
                                                                std::vector<tag_t>& views,
                                                                std::vector<QDS::UString>& paths,
                                                                std::vector<QDS::UString>& names);  // appends
QDUTILSINT_EXPORT QDS::UString UI_PREV_CreateModelViewPreview(tag_t view, int width, int height);  // the path, or empty
struct UI_PREV_view_request_s {  // the same through the callback reason "CreateModelViewPreview"
    tag_t view;
    int width, height;
    QDS::UString result{};
};

// ---- Storing and reading. A closed part is not loaded for it. ----
QDUTILSINT_EXPORT int UI_PREV_store_preview_image(UI_PREV_image_t* image);
struct UI_PREV_stored_s {  // the data of the callback reason below, called whether or not the write succeeded
    std::string file, folder;
    const UI_PREV_image_t* image;
};
inline constexpr char UI_PREV_stored_reason[] = "Preview stored";

QDUTILSINT_EXPORT int UI_PREV_read_preview_image(const char* file, const char* folder, UI_PREV_image_t** image);
QDUTILSINT_EXPORT int UI_PREV_read_preview_image(const char* file, UI_PREV_image_t** image);  // the latest
QDUTILSINT_EXPORT int UI_PREV_most_recently_modified_preview_storage_path(const char* file, char** folder);  // SM_free

struct UI_PREV_pixel_data_s {
    int format;
    int width, height;
    unsigned char* pixels;  // as those of an image, from SM_alloc
};
// Scales it to fit, and fills the rest with the colour. A margin of a single pixel is left off.
QDUTILSINT_EXPORT void UI_PREV_fit_and_center_image(UI_PREV_pixel_data_s* data, int width, int height,
                                                    const unsigned char colour[3]);
