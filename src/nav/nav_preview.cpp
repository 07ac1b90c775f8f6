/*
 * Shows a part, a picture file or raw pixels in a preview pane. The pane is held by a weak
 * pointer, so show does nothing once it is gone, and an empty picture clears it. Raw pixels and
 * TIFF files are scaled to the preview area by show_fitted. A part goes through NAV_preview_part,
 * which tries its stored preview and then, with the manager active, a thumbnail.
 */
#include "qdutilsint/nav/nav_preview.h"

#include <cstring>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/sm.h"
#include "pixelio/picture_files.h"
#include "qdutilsint/previews/ui_prev.h"
#include "toolshelf/rtenv.h"
#include "vaultlink/qaf_manager.h"
#include "widgetry/dialogs/mt_picture.h"
#include "widgetry/session/evt.h"

using QDS::PDM::QAFManager;
using QDS::Pixelio::Image;

static constexpr int area_width = UI_PREV_width, area_height = UI_PREV_height;

static bool require(const NAV_preview_s* preview) { return ERROR_check(preview, "nav_preview", "preview != NULL"); }

static void show(const NAV_preview_s* preview, MT_picture_s picture) {
    // The callers let go of their pixels as soon as this returns, so nothing may hold on to them
    // afterwards.
    if (const auto pane = preview ? preview->pane.lock() : nullptr) mtSetItemValue(pane.get(), 0, &picture);
}

// ---- Life ----
NAV_preview_s* NAV_create_preview_dialog(QDS::QDTL_tree_list_manager* manager) {
    const MT_item_s picture{MT_ask_component_type(MT_picture_class), "", MT_attribute(MT_WIDTH, area_width),
                            MT_attribute(MT_HEIGHT, area_height),
                            MT_attribute(MT_IDENTIFIER, "NAV_PREVIEW_ITEM/NAVIGATOR_PREVIEW_DIALOG")};
    return new NAV_preview_s{manager->AddPane(nat110("Preview"), {picture})->weak_from_this()};
}

void NAV_clear_preview(NAV_preview_s* preview) {
    if (require(preview)) show(preview, {});
}

void NAV_delete_preview_dialog(NAV_preview_s* preview) {
    if (!require(preview)) return;
    show(preview, {});
    // The work procedure does nothing but hold the preview, which is deleted when the procedure is
    // dropped and not during this call. The pane is emptied, not removed.
    EVT_add_workproc([kept = std::shared_ptr<NAV_preview_s>(preview)] {});
}

// ---- Pictures of any size ----
static std::size_t bytes_of(const Image& image) { return image.pixels.size() * sizeof(QDS::Pixelio::Pixel); }

static Image fitted(const Image& image) {
    // The two ratios of height to width are compared by cross products, which avoids division. In
    // an area of 200 by 100, a picture of 50 by 50 gives 50 * 200 > 100 * 50, so it is tall and
    // becomes 100 by 100.
    const bool is_tall = image.height * area_width > area_height * image.width;
    const int width = is_tall ? area_height * image.width / image.height : area_width;
    const int height = is_tall ? area_height : area_width * image.height / image.width;
    // Rounding down can bring one side of a very thin picture to 0, so the size is tested before
    // scaling.
    return QDS::Pixelio::is_size(width, height) ? scaled(image, width, height) : Image();
}

static void show_fitted(const NAV_preview_s* preview, Image image) {
    // Small pictures are enlarged too: one that reaches neither full width nor full height does
    // not count as fitting.
    const bool fits = image.width <= area_width && image.height <= area_height &&
                      (image.width == area_width || image.height == area_height);
    if (!fits && !image.pixels.empty()) image = fitted(image);
    show(preview, {image.width, image.height, reinterpret_cast<const unsigned char*>(image.pixels.data())});
}

void NAV_preview_image_pixels(NAV_preview_s* preview, int width, int height, unsigned char* pixels) {
    Image image = pixels && QDS::Pixelio::is_size(width, height) ? Image(width, height) : Image();
    if (!image.pixels.empty()) std::memcpy(image.pixels.data(), pixels, bytes_of(image));
    // The buffer is taken over from the caller and freed even when its size is refused; the
    // picture has its own copy.
    SM_free(pixels);
    show_fitted(preview, std::move(image));
}

void NAV_preview_post_part(NAV_preview_s* preview, const char* imageFile) {
    if (preview) show_fitted(preview, imageFile ? QDS::Pixelio::read_tiff(imageFile).value_or(Image()) : Image());
}

// ---- Parts ----
static void show_thumbnail(const NAV_preview_s* preview, const char* part) {
    const QAFManager* cache = QAFManager::GetInstance();
    if (!cache->GetCachedPartQAFFile(part).empty()) return;
    const std::optional<Image> image = QDS::Pixelio::read_picture(cache->GetThumbnailFileForPartSpec(part));
    if (!image) return;
    // The fitting gets data by address and may change size and pixels, so it works on a copy in SM
    // memory, and the lines below read from data, not from image.
    UI_PREV_pixel_data_s data{0, image->width, image->height, SM_alloc_array<unsigned char>(bytes_of(*image))};
    std::memcpy(data.pixels, image->pixels.data(), bytes_of(*image));
    constexpr unsigned char white[] = {0xFF, 0xFF, 0xFF};
    UI_PREV_fit_and_center_image(&data, area_width, area_height, white);
    show(preview, {data.width, data.height, data.pixels});
    SM_free(data.pixels);
}

void NAV_preview_part(NAV_preview_s* preview, const char* part, const char* previewName) {
    if (!require(preview) || preview->pane.expired()) return;
    // The pane is cleared first, so a part without a picture does not leave the one before it on
    // show.
    show(preview, {});
    if (!part || !*part) return;
    const bool managed = RTENV_ask_qdmanager_active();
    if (managed) QAFManager::GetInstance()->CachePartQAFFiles({part});
    // This stays null when no preview is found, which is what leads to the thumbnail.
    UI_PREV_image_t* image = nullptr;
    if (previewName && *previewName)
        UI_PREV_read_preview_image(part, previewName, &image);
    else
        UI_PREV_read_preview_image(part, &image);
    if (image) {
        show(preview, {image->width, image->height, image->pixels});
        UI_PREV_free_image(image);
    } else if (managed) {
        show_thumbnail(preview, part);
    }
}
