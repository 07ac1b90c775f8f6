/*
 * Turns preview pictures into JPEG bytes and back, and keeps them in folders inside part files. A
 * store encodes the image, derives the part file and folder from the image's object, checks that
 * the file can be reached, writes, and then tells the registered callbacks. A read takes a folder
 * given by the caller or first searches for the most recently modified one, then decodes its bytes
 * into a new image. Pixel buffers come from SM_alloc and belong to the struct that points to them,
 * so code that replaces or frees an image must release them with SM_free.
 */
#include <algorithm>
#include <cstring>

#include "corebase/callback.h"
#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/sm.h"
#include "modelstore/part_names.h"
#include "modelstore/qaf.h"
#include "previews.h"
#include "vaultlink/qdmgr.h"
#include "viewkit/view.h"

using namespace QDS;
using Pixelio::Image, Pixelio::Pixel;

// ---- Images ----
static unsigned char* copy_pixels(const Image& picture) {
    // The size is in bytes, not pixels. The copy is independent of the picture, which may be
    // destroyed right after.
    const std::size_t size = picture.pixels.size() * sizeof(Pixel);
    return static_cast<unsigned char*>(std::memcpy(SM_alloc(size), picture.pixels.data(), size));
}

static Image to_picture(const unsigned char* pixels, int width, int height) {
    // A null buffer or unacceptable size yields an empty picture, not an error. Otherwise the
    // buffer must hold width * height pixels, because that much is copied without a further check.
    if (!pixels || !Pixelio::is_size(width, height)) return {};
    Image picture(width, height);
    std::memcpy(picture.pixels.data(), pixels, picture.pixels.size() * sizeof(Pixel));
    return picture;
}

UI_PREV__image UI_PREV__make_image(tag_t object, const Image& picture) {
    auto* image = SM_alloc_array<UI_PREV_image_t>(1);
    *image = {object, picture.width, picture.height, copy_pixels(picture)};
    return UI_PREV__image(image);
}

int UI_PREV_free_image(UI_PREV_image_t* image) {
    // The pixels go first because their pointer is read from the struct that the next line frees.
    if (image) SM_free(image->pixels);
    SM_free(image);
    return 0;
}

// Keeps the proportions and fills the rest with the colour. For example, 400 x 200 into 100 x 100
// gives a scale of 0.25, a 100 x 50 picture, left 0 and top 25, so 25 coloured rows lie above and
// below it.
void UI_PREV_fit_and_center_image(UI_PREV_pixel_data_s* data, int width, int height, const unsigned char colour[3]) {
    if (!data || (data->width == width && data->height == height) || !Pixelio::is_size(width, height)) return;
    const Image original = to_picture(data->pixels, data->width, data->height);
    if (original.pixels.empty()) return;
    const double scale = std::min(1.0 * width / original.width, 1.0 * height / original.height);
    // Truncation could reduce a thin side to nothing: 1000 x 2 into 100 x 100 has scale 0.1, and
    // the height 0.2 becomes 0, which is raised to 1.
    const auto scale_side = [scale](int side) { return std::max(1, static_cast<int>(side * scale)); };
    const Image small = scaled(original, scale_side(original.width), scale_side(original.height));

    const int left = (width - small.width) / 2, top = (height - small.height) / 2;
    // A side without a margin takes the scaled length. If that is 99 of 100, the margin 1 / 2 is 0
    // and the canvas is 99 wide, without a one-pixel strip.
    Image fitted(left ? width : small.width, top ? height : small.height, {colour[0], colour[1], colour[2]});
    for (int y = 0; y < small.height; ++y) std::copy_n(&small.at(0, y), small.width, &fitted.at(left, top + y));
    // Every early return lies above, so data stays untouched unless the fitted picture is
    // complete. Pointers to the old pixels kept elsewhere dangle from here on.
    SM_free(data->pixels);
    *data = {data->format, fitted.width, fitted.height, copy_pixels(fitted)};
}

static std::optional<std::string> UI_PREV__encode_jpeg(const UI_PREV_image_t& image) {
    return to_jpeg(to_picture(image.pixels, image.width, image.height));
}

int UI_PREV__write_jpeg_file(const UI_PREV_image_t& image, const std::string& file) {
    const auto bytes = UI_PREV__encode_jpeg(image);
    const int error = bytes ? CFI_replace_file(file, *bytes) : UI_PREV_err_conversion_failed;
    if (error)
        ERROR_lprintf("Preview creation failed. Failed to write image to file file %s - error = %d [%s]\n",
                      file.c_str(), error, ERROR_decode(error).c_str());
    return error;
}

// ---- Folders ----
std::string UI_PREV__ask_folder_name(tag_t object) {
    // A drawing named SH1 gives "images/drawings/SH1/preview", which the search for the latest
    // preview accepts. A view named A/B gives "images/model_views/A_B", which it passes over for
    // lack of the "/preview" ending.
    if (RM_ask_entity_type(object) == RM_drawing) return "images/drawings/" + OM_ask_user_name(object) + "/preview";
    if (!VIEW_is_modeling_type(object)) return UI_PREV__part_folder;
    std::string name = OM_ask_user_name(object);
    std::ranges::replace(name, '/', '_');
    return "images/model_views/" + (name.empty() ? "NO_NAME" : name);
}

static bool UI_PREV__is_storage_reachable(const std::string& file) {
    if (file.empty()) return false;
    // A managed name passes without a look at directories. For other names the directory must
    // exist, but the file itself isn't tested here.
    return QDMGR_is_managed_file_name_string(file) ||
           CFI_ask_directory_exist(CFI_split_filespec(PART_resolve_file_spec(file)).directory) == 0;
}

int UI_PREV_store_preview_image(UI_PREV_image_t* image) {
    const auto bytes = UI_PREV__encode_jpeg(*image);
    if (!bytes) return UI_PREV_err_conversion_failed;
    UI_PREV_stored_s stored{PART_ask_filename_of_part(PART_ask_part_of_object(image->object)),
                            UI_PREV__ask_folder_name(image->object), image};
    const int error = UI_PREV__is_storage_reachable(stored.file) ? QAF_write_data(stored.file, stored.folder, *bytes)
                                                                 : UI_PREV_err_unreachable;
    // The struct is a local and borrows the caller's image, so a listener that keeps the pointer
    // is left with a dangling one. An image that can't be encoded returns before this call.
    CALLBACK_call_list(CALLBACK_add_reason(UI_PREV_stored_reason), &stored);
    return error;
}

int UI_PREV_read_preview_image(const char* file, const char* folder, UI_PREV_image_t** image) {
    *image = nullptr;
    // The file must not be null, since a std::string is built from it. The output is already null
    // here, so the error returns below leave no stale pointer.
    if (!UI_PREV__is_storage_reachable(file)) return UI_PREV_err_unreachable;
    std::string bytes;
    if (const int error = QAF_ask_data(file, folder, &bytes)) return error;
    const auto picture = Pixelio::from_jpeg(bytes);
    if (!picture) return UI_PREV_err_conversion_failed;
    *image = UI_PREV__make_image(NULL_TAG, *picture).release();
    return 0;
}

static int UI_PREV__find_latest_preview_folder(const char* file, std::string* latest) {
    if (!UI_PREV__is_storage_reachable(file)) return UI_PREV_err_unreachable;
    std::vector<std::string> folders;
    if (const int error = QAF_meta_ask_folders(file, &folders)) return error;
    std::time_t newest = 0;
    for (const std::string& folder : folders) {
        if (!folder.starts_with("images/") || !folder.ends_with("/preview")) continue;
        QAF_folder_stats_s stats;
        if (const int error = QAF_meta_ask_folder_stats(file, folder, &stats))
            ERROR_raise(error, "ui_prev", __LINE__, "Failed to read stats of folder " + folder + " from file " + file);
        // The first match is taken whatever its time; later ones must be strictly newer. Times 50,
        // 80, 80 select the second folder.
        if (!latest->empty() && stats.modified <= newest) continue;
        *latest = folder;
        newest = stats.modified;
    }
    // An empty name stands for "nothing found", so callers must pass in an empty string.
    return latest->empty() ? UI_PREV_err_no_preview : 0;
}

int UI_PREV_read_preview_image(const char* file, UI_PREV_image_t** image) {
    *image = nullptr;
    std::string folder;
    const int error = UI_PREV__find_latest_preview_folder(file, &folder);
    return error ? error : UI_PREV_read_preview_image(file, folder.c_str(), image);
}

// On success the caller owns the copied string; on failure the output is null.
int UI_PREV_most_recently_modified_preview_storage_path(const char* file, char** folder) {
    std::string latest;
    const int error = UI_PREV__find_latest_preview_folder(file, &latest);
    *folder = error ? nullptr : SM_string_copy(latest.c_str());
    return error;
}
