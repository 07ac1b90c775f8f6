// What the files of this area share.
#pragma once
#include <memory>

#include "pixelio/image.h"
#include "qdutilsint/previews/ui_prev.h"

struct UI_PREV__image_deleter {
    void operator()(UI_PREV_image_t* image) const { UI_PREV_free_image(image); }
};
using UI_PREV__image = std::unique_ptr<UI_PREV_image_t, UI_PREV__image_deleter>;

// ---- Storage ----
constexpr char UI_PREV__part_folder[] = "images/preview";
UI_PREV__image UI_PREV__make_image(tag_t object, const QDS::Pixelio::Image& picture);
std::string UI_PREV__ask_folder_name(tag_t object);
int UI_PREV__write_jpeg_file(const UI_PREV_image_t& image, const std::string& file);  // replaces it

// ---- Capturing ----
UI_PREV_preview_opts_s UI_PREV__init_options(tag_t part, tag_t drawing, tag_t view);
// A copy of the view, fitted, in a window of its own. May be null.
UI_PREV__image UI_PREV__capture_copy(tag_t view, const UI_PREV_preview_opts_s& options);
UI_PREV__image UI_PREV__capture_current(tag_t part);  // the sheet if one is shown, else the part; may be null
