// A pane under a navigator's tree that shows the picture of a part. Whatever can't be read leaves it empty.
#pragma once
#include "qdutilsint/export.h"
#include "widgetry/trees/qdtl.h"

struct NAV_preview_s {
    std::weak_ptr<DLG_cb_data_s> pane;  // the manager's; the picture is its only item
};

QDUTILSINT_EXPORT NAV_preview_s* NAV_create_preview_dialog(QDS::QDTL_tree_list_manager* manager);
QDUTILSINT_EXPORT void NAV_delete_preview_dialog(NAV_preview_s* preview);  // the record lasts until the step is over
QDUTILSINT_EXPORT void NAV_clear_preview(NAV_preview_s* preview);

// The preview of that name in a part file; without a name, its latest one.
QDUTILSINT_EXPORT void NAV_preview_part(NAV_preview_s* preview, const char* part, const char* previewName);
// These two are scaled to fit. The file is a TIFF; the pixels are red, green and blue, and are freed with SM_free.
QDUTILSINT_EXPORT void NAV_preview_post_part(NAV_preview_s* preview, const char* imageFile);
QDUTILSINT_EXPORT void NAV_preview_image_pixels(NAV_preview_s* preview, int width, int height, unsigned char* pixels);
