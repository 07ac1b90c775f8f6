// A thumbnail list as a picture: what is in sight, laid out as its view type says.
#include <algorithm>
#include <cmath>

#include "pixelio/picture_files.h"
#include "rasterdrive/canvas.h"
#include "widgetry/palettes/thumbnail_internal.h"
#include "widgetry/palettes/thumbnail_user.h"

using namespace QDS;
using Pixelio::Image;

namespace {
struct View {
    int side;          // of an entry's picture, in pixels
    bool text_beside;  // else the entries stand side by side, each above its text
};
// The item is borrowed from the list, so it has to stay in place until the painting is done, the
// calls of the owner's functions included.
struct Slot {
    int left, top;
    const UICOM_thumbnail_item_s* item;
};
}  // namespace
// A side of 0 leaves only the text, as paint then copies no pixel.
constexpr View views[] = {{128, false}, {16, true}, {32, false}, {48, true}, {64, false}, {0, true}};  // by view type
constexpr int margin = 8, text_height = 12, line_height = 20;

// What Pixelio can read at the location wins. Only if that fails is the owner asked for bytes,
// which are tried as PNG and then as JPEG. An empty result leaves the entry with its text alone.
static std::optional<Image> read(TNL_thumbnail_list_s* list, const std::string& location) {
    if (auto image = Pixelio::read_picture(location)) return image;
    const auto bytes = list->callbacks.load_preview ? list->callbacks.load_preview(list, location) : std::nullopt;
    if (!bytes) return {};
    auto image = Pixelio::from_png(*bytes);
    return image ? image : Pixelio::from_jpeg(*bytes);
}

// Fitted into a square as its flags allow; what still stands out is cut off.
static void paint(Image& paper, const Image& picture, unsigned flags, int side, const Slot& slot) {
    // The longer edge decides, which keeps the proportions: 200 x 100 at side 64 gives 0.32, hence
    // 64 x 32. Without the flag for the direction needed, the picture keeps its own size.
    double factor = static_cast<double>(side) / std::max(picture.width, picture.height);
    if (!(flags & (factor > 1 ? UICOM_stretch : UICOM_shrink))) factor = 1;
    // At least one pixel, since the short edge of a very long picture would round to 0.
    const auto fit = [&](int length) { return std::max(1, static_cast<int>(std::lround(length * factor))); };
    const Image fitted = scaled(picture, fit(picture.width), fit(picture.height));
    // Centred, so 64 x 32 in a square of 64 starts 16 lower. A picture larger than the square
    // starts at its corner and loses its right and bottom parts.
    const int left = slot.left + std::max(0, side - fitted.width) / 2;
    const int top = slot.top + std::max(0, side - fitted.height) / 2;
    // The paper's edges count as well, because an entry wider than the sheet is still placed. For
    // a transparent picture, pixels of the same colour as its top left one are left out.
    for (int y = 0; y < std::min(fitted.height, side) && top + y < paper.height; ++y)
        for (int x = 0; x < std::min(fitted.width, side) && left + x < paper.width; ++x)
            if (!(flags & UICOM_transparent) || fitted.at(x, y) != fitted.at(0, 0))
                paper.at(left + x, top + y) = fitted.at(x, y);
}

namespace {
struct Sheet {  // all in pixels, from the top left corner
    int width, height;
    std::vector<Slot> slots;
    std::vector<std::pair<int, std::string>> titles;  // with their places from the top
};
}  // namespace

static Sheet lay_out(TNL_thumbnail_list_s* list, const View& view) {
    Sheet sheet;
    sheet.width = list->tab && list->tab->width > 0 ? list->tab->width : LAYUI_ask_standard_dialog_width();
    // With the text beside, an entry takes the whole width, so the second one on a line is always
    // sent to the next.
    const int pitch = view.text_beside ? sheet.width : view.side + 2 * margin;
    const int height = view.text_beside ? std::max(view.side + margin, line_height) : view.side + line_height + margin;
    int x = margin, y = margin;
    // Moves down only if the line holds an entry, so titles in a row or at the top leave no gap.
    const auto end_line = [&] {
        if (x > margin) y += height;
        x = margin;
    };
    // Titles count as rows here, so they use up some of the rows in sight.
    const int top_row = MT_ask_top_thumbnail_row(list);
    const int end = std::min(MT_count_thumbnail_rows(list), top_row + TNL_most_rows_in_sight);
    for (int row = top_row; row < end; ++row) {
        const auto [title, item, place, is_selected] = MT_ask_thumbnail_row(list, row);
        if (title) {
            end_line();
            sheet.titles.emplace_back(y, title->name);
            y += line_height;
            continue;
        }
        // The first entry of a line is placed even if it is too wide, else a narrow sheet would
        // never take it. At width 300 and side 128 the pitch is 144: entries stand at 8 and 152,
        // and the third, at 296, goes to the next line.
        if (x > margin && x + pitch > sheet.width) end_line();
        sheet.slots.push_back({x, y, item});
        x += pitch;
    }
    end_line();
    sheet.height = y + margin;
    return sheet;
}

static std::optional<Image> write_texts(const Sheet& sheet, const View& view) {  // none without a font
    Raster::Canvas canvas(sheet.width, sheet.height, {1, 1, 1});
    const auto write = [&](double left, double top, double right, const std::string& text) {
        canvas.begin_view({left, right, 0, static_cast<double>(sheet.height)});
        return canvas.text({left, top, 0}, text, {.colour = {}, .height = text_height, .up = 1});
    };
    // Each text is tried even after a failure, and one failure is enough to give up the paper.
    // With nothing to write, the blank paper is returned.
    bool has_font = true;
    for (const auto& [top, title] : sheet.titles) has_font &= write(margin, top, sheet.width, title);
    for (const auto& [left, top, item] : sheet.slots) {
        // This is where a text beside the picture begins, and where one beneath it has to end.
        // Beneath a side of 128 that is 136 from the left, 8 short of the next entry.
        const int beside = left + view.side + margin;
        has_font &= view.text_beside ? write(beside, top + (view.side - text_height) / 2.0, sheet.width, item->label)
                                     : write(left, top + view.side + 2, beside, item->label);
    }
    return has_font ? std::optional(canvas.image()) : std::nullopt;
}

Image MT_paint_thumbnails(TNL_thumbnail_list_s* list) {
    // The type indexes both the views and an item's images, so a value out of range is brought to
    // the nearest valid one.
    const int type = std::clamp(list->view_type, 0, static_cast<int>(std::size(views)) - 1);
    const Sheet sheet = lay_out(list, views[type]);
    std::optional<Image> paper = write_texts(sheet, views[type]);
    if (!paper) return {};
    // An item may have fewer images than there are view types; it then gets an empty location,
    // which both loops below skip.
    const auto picture_of = [type](const Slot& slot) {
        return type < std::ssize(slot.item->images) ? slot.item->images[type] : UICOM_thumbnail_image_s{};
    };
    // A pass of its own, so the owner has heard of every file in sight before the first one is
    // read or its preview is asked for.
    for (const Slot& slot : sheet.slots)
        if (const std::string location = picture_of(slot).location; !location.empty() && list->callbacks.announce_file)
            list->callbacks.announce_file(list, location);
    for (const Slot& slot : sheet.slots)
        if (const auto [location, flags] = picture_of(slot); !location.empty())
            if (const auto picture = read(list, location)) paint(*paper, *picture, flags, views[type].side, slot);
    return *std::move(paper);
}
