// The verbs of items that their owners paint.
#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/quote.h"
#include "userwords/items.h"
#include "userwords/macro.h"
#include "widgetry/dialogs/mt_drawing_area.h"
#include "widgetry/palettes/thumbnail_user.h"

// Takes the first drawing area in the order of the spots. It throws when there is none, so tap can
// use the result unchecked.
static UI_spot find_area(const UI_dialogs& dialogs) {
    for (const UI_spot& spot : UI_find_spots(dialogs))
        if (spot.item().kind == MT_DRAWING_AREA) return spot;
    throw UI_refused("No open dialog has a drawing area.");
}

static void tap(const UI_dialogs& dialogs, const UI_words& words) {
    const UI_spot spot = find_area(dialogs);
    AW2D_window_s* window = MT_ask_widget_id(spot.dialog, spot.index);
    const std::string text = words.all();
    const std::size_t comma = text.find(',');
    int x, y;
    // The order of the tests matters: the text is cut only where a comma was found, and x and y
    // are compared only once both numbers have been read. "12,30" gives x 12 and y 30.
    if (comma == text.npos || !MT_write(&x, text.substr(0, comma)) || !MT_write(&y, text.substr(comma + 1)) || x < 0 ||
        y < 0 || x > window->width || y > window->height)
        throw UI_refused("Name a pixel from 0,0 at the top left to " + std::to_string(window->width) + "," +
                         std::to_string(window->height) + ".");
    // MT_press is given only the dialog and the item, so the pixel has to be in the window before
    // the call.
    window->pointer = {static_cast<double>(x), static_cast<double>(y)};
    MT_press(spot.dialog, spot.index);
}

// The first item that can be painted wins, be it a drawing area or a palette. A palette item for
// which no list is found is passed over, and the search goes on.
static QDS::Pixelio::Image paint(const UI_dialogs& dialogs) {
    for (const UI_spot& spot : UI_find_spots(dialogs)) {
        if (spot.item().kind == MT_DRAWING_AREA) return AW2D_create_image(*MT_ask_widget_id(spot.dialog, spot.index));
        if (spot.item().kind != MT_THUMBNAIL_LIST) continue;
        if (TNL_thumbnail_list_s* list = MT_ask_thumbnail_list(spot.dialog, spot.index))
            return MT_paint_thumbnails(list);
    }
    throw UI_refused("No open dialog has a drawing area or a palette.");
}

static void snapshot(const UI_dialogs& dialogs, const UI_words& words) {
    const std::string file = words.all();
    if (file.empty() || CFI_get_file_type(file) != CFI_png) throw UI_refused("Name a file that ends in .png.");
    // The image is complete before anything is asked or written, so a failure to paint leaves an
    // existing file as it was.
    const auto png = to_png(paint(dialogs));
    if (!png) throw UI_refused("There is no font to paint it with.");
    // Without leave to replace the file this ends quietly, with neither a refusal nor the "Wrote"
    // line.
    if (!MACRO_may_replace(file)) return;
    if (const int error = CFI_replace_file(file, *png))
        throw UI_refused(STR_quote(file) + " was not written: " + ERROR_decode(error) + ".");
    UI_print("Wrote " + file + ".");
}

static const UI_verb tap_verb{
    {.name = "tap", .usage = "X,Y", .help = "Presses a pixel of a dialog's drawing area.", .run = tap}};
static const UI_verb snapshot_verb{{.name = "snapshot",
                                    .usage = "FILE",
                                    .help = "Writes what a dialog's drawing area or a palette shows to a PNG file.",
                                    .more = "A file of that name is replaced.",
                                    .run = snapshot}};
