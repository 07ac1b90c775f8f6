/*
 * Paints the active graphics window into an image and, for the "picture" verb, writes that to a
 * PNG or JPEG file. The verb splits its words into file name and size, settles type and
 * replacement, and only then paints, encodes and writes. Painting borrows the real window: its
 * size and views are changed for the picture, and guards put them back at the end of the scope.
 * Error numbers travel up to the verb, which turns them into a refusal.
 */
#include "application/window/picture.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "application/part_files/overtaken.h"
#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/quote.h"
#include "userwords/macro.h"
#include "userwords/names.h"
#include "userwords/user.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/dss_view.h"
#include "viewkit/layout.h"
#include "viewkit/shown.h"

static std::vector<tag_t> ask_active_views() {
    return DSS_LYT_ask_list_of_views(DSS_DVC_ask_layout_for_device(DSS_DVC_GetActiveWindow()));
}

namespace {
// The window has the proportions of its picture, so that what is fitted fills that.
class Reshaped {
public:
    Reshaped(int window, int width, int height) : m_window(window), m_before(DSS_DVC_ask_window(window)) {
        if (width <= 0 || height <= 0) return;
        // The larger ratio wins, so neither side gets shorter than it was. A window of 1000 by 800
        // for a picture of 1600x1200 gives 0.625 and 0.667, and becomes 1067 by 800.
        const double scale = std::max(1. * m_before.width / width, 1. * m_before.height / height);
        const auto scaled = [scale](int size) { return static_cast<int>(std::lround(scale * size)); };
        DSS_DVC_resize_window(window, scaled(width), scaled(height));
    }
    ~Reshaped() { DSS_DVC_resize_window(m_window, m_before.width, m_before.height); }
    Reshaped(const Reshaped&) = delete;

private:
    const int m_window;
    const DSS_DVC_window_s m_before;
};
}  // namespace

// Views are fitted for their picture only: later picks mean what they meant before.
int paint_active_window(QDS::Pixelio::Image* image, const CGP_raster_attributes_s& attributes) {
    const int window = DSS_DVC_GetActiveWindow();
    const DSS_VIEW_keeper keeper(ask_active_views());
    // Declared after the keeper, so destroyed before it: the window has its old size again when
    // the keeper goes.
    const Reshaped reshaped(window, attributes.width, attributes.height);
    // Comes after the reshaping, so that the views are fitted to the new proportions.
    DSS_VIEW_keep_fitted(ask_active_views(), true);
    return CGP_create_raster_image(window, attributes, image);
}

// What can't be meshed isn't painted.
static bool lacks_objects(tag_t view) {
    return std::ranges::any_of(DSS_VIEW_ask_shown(view), [](const DSS_shown_s& shown) {
        const QDS::Zelt::Shape& shape = shown.object->GetShape();
        // An object without a shape lacks nothing, and errors other than kernel_failed don't count
        // here.
        return shape && QDS::Zelt::mesh(shape).error.code == QDS::Zelt::kernel_failed;
    });
}

// "1600x1200" as the last word.
static CGP_raster_attributes_s read_size(const UI_words& words) {
    CGP_raster_attributes_s size;
    int end = 0;
    const std::string last = words.words().size() < 2 ? "" : words.words().back();
    // "%n" stores how much was read, so "1600x1200.png" fails: 9 characters of 13. Five characters
    // a number keep the int from overflowing.
    if (std::sscanf(last.c_str(), "%5dx%5d%n", &size.width, &size.height, &end) == 2 && end == std::ssize(last))
        return size;
    // A failed match may have left a width behind, as the 12 of "my 12.png" does, so a fresh value
    // is returned.
    return {};
}

static void picture(const UI_dialogs&, const UI_words& words) {
    const CGP_raster_attributes_s size = read_size(words);
    // A width of 0 means that no size was given: then all the words are the file name, blanks
    // included.
    const std::string file =
        size.width ? UI_words(words.all().substr(0, words.all().find_last_of(" \t"))).all() : words.all();
    const int type = file.empty() ? 0 : CFI_get_file_type(file);
    if (type != CFI_png && type != CFI_jpeg)
        throw UI_refused("Name a file that ends in .png or .jpg; a size behind it is written as 1600x1200.");

    // Asked before painting, so that a "no" leaves the window untouched.
    if (!MACRO_may_replace(file)) return;
    QDS::Pixelio::Image image;
    int error = paint_active_window(&image, size);
    if (!error) error = CFI_replace_file(file, (type == CFI_png ? to_png(image) : to_jpeg(image)).value());
    if (error) throw UI_refused(STR_quote(file) + " was not written: " + ERROR_decode(error) + ".");
    UI_print("Wrote " + file + ", " + std::to_string(image.width) + " by " + std::to_string(image.height) + " pixels.");
    // The file is kept even if it is incomplete; the user is only told.
    if (std::ranges::any_of(ask_active_views(), lacks_objects))
        UI_print("Some objects are missing in it: painting them failed, took too long, or was broken off.");
    tell_of_newly_overtaken_parts();
}

static const UI_verb picture_verb{
    {.name = "picture",
     .usage = "FILE [WIDTHxHEIGHT]",
     .help = "Writes what the graphics window shows to a PNG or JPEG file.",
     .more =
         "It shows everything, until you zoom; \"view fit\" goes back to that. A larger picture looks the same, and "
         "is\n"
         "finer. A file of that name is replaced. Labels of measures are missing after the part was opened, until you "
         "say\n\"menu Show Labels\".\nview isometric\npicture bracket.png\npicture bracket.png 1600x1200",
     .run = picture}};
