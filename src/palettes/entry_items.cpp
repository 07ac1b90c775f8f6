/*
 * Turns the entries of a window's palette into items of its thumbnail list, with texts, pin state
 * and a picture for each view. PAL__load_entries builds them all, while a refresh builds one item
 * anew and puts it in its old place. Each item's client is the XML node that it was made from, and
 * a search compares these pointers, so the items depend on the window's document staying in place.
 */
#include "src/palettes/entry_items.h"

#include <algorithm>
#include <optional>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "qdutilsint/palettes/palette_file.h"
#include "src/palettes/entry_class.h"
#include "src/palettes/entry_copy.h"
#include "src/palettes/entry_files.h"
#include "src/palettes/file_names.h"
#include "src/palettes/loading.h"
#include "src/palettes/texts.h"
#include "widgetry/menus/toolbar_control.h"
#include "widgetry/palettes/thumbnail.h"

using namespace pvtbl_qdxml;
using Window = PAL__window_info_s;
constexpr char source[] = "palettes/entry_items";

// ---- Attributes ----
static bool is(const XERCES_DOM_node* node, const char* attribute, std::string_view value) {
    return QDS::UString(ask_attribute(node, attribute)).equal_i(value);
}
// Whether the files below a node travel with it, as it says or as it inherits.
static bool are_all_transferable(const XERCES_DOM_node* node, bool inherited) {
    // The node's own "all_yes" or "all_no" outweighs what it inherits; any other value, also none,
    // passes the inherited one on.
    return is(node, "transferable", "all_yes") || (inherited && !is(node, "transferable", "all_no"));
}
static std::string translate(const std::string& text, bool translated) {
    return translated ? nat110(text.c_str()) : text;
}

// ---- Pictures ----
namespace {
using Images = std::array<UICOM_thumbnail_image_s, 5>;

// Made from a window alone, the other members being worked out from it by their initializers, so
// the window must stay the first member. A full load makes one for all entries and asks for the
// folder only once.
struct Palette {
    const Window* window;
    std::string folder = PAL__window_base_folder(window);
    bool transferable = are_all_transferable(ask_root(window->ctx.get()), false);
};
}  // namespace
// The position here is the view's index in Images, which complete() addresses by the PAL_
// constants, so the order must agree with theirs.
static constexpr const char* image_elements[] = {"PreviewImage", "SmallIcon", "Icon", "Tile", "CompactPreview"};

// Pictures that travel with the entry lie in the palette's folder, the others where the entry came from.
static std::string locate(const std::string& location, const std::string& palette, const std::string& root,
                          bool transferable) {
    // A full name needs no starting folder, but its file may have been moved along with the
    // palette. An empty one comes back empty.
    if (location.empty() || !PAL__is_relative_name(location)) return PAL__find_moved_file(location, palette);
    // With the palette in "/p" and the root "/r", "a.png" is looked for in "/p" if it travels and
    // in "/r" if not. Without a root it is "/p" in both cases.
    const std::string& folder = transferable || root.empty() ? palette : root;
    // Without a folder the picture counts as missing, so complete() can put another in its place.
    return folder.empty() ? "" : PAL__resolve_relative_name(folder, location);
}

static Images ask_images(const XERCES_DOM_node* presentation, const std::string& folder, const std::string& root,
                         bool inherited) {
    const bool all = are_all_transferable(presentation, inherited);
    Images images;
    for (std::size_t view = 0; view < images.size(); ++view) {
        const XERCES_DOM_node* image = PAL_ask_subnode(presentation, image_elements[view]);
        // The image's own "yes" or "no" goes before what the presentation and the nodes above it
        // say.
        const bool transferable = is(image, "transferable", "yes") || (all && !is(image, "transferable", "no"));
        // Stretching and shrinking are on unless the attribute says something other than "yes";
        // transparency has to be asked for.
        const auto is_on = [&](const char* flag) { return is(image, flag, "") || is(image, flag, "yes"); };
        images[view].location = locate(ask_attribute(image, "location"), folder, root, transferable);
        images[view].flags = (is(image, "transparent", "yes") ? UICOM_transparent : 0U) |
                             (is_on("stretch") ? UICOM_stretch : 0U) | (is_on("shrink") ? UICOM_shrink : 0U);
    }
    return images;
}

// Those that are missing are taken from other views. The small icon never is.
static void complete(Images* images) {
    struct Rule {
        int view;
        std::array<int, 4> others;  // the first that there is
        int alike = -1;             // of about the same size: it is fitted in the same way
    };
    // The rules run in this order and see what earlier ones filled in. If only the preview is
    // given, the icon takes it, to be shrunk and not stretched, and the tile then takes it from
    // the icon. The compact preview takes it straight from the preview and keeps its flags, as the
    // two are alike.
    static constexpr Rule rules[] = {
        {PAL_icons, {PAL_list, PAL_tiles, PAL_compact_previews, PAL_previews}},
        {PAL_tiles, {PAL_icons, PAL_list, PAL_compact_previews, PAL_previews}},
        {PAL_compact_previews, {PAL_previews, PAL_tiles, PAL_icons, PAL_list}, PAL_previews},
        {PAL_previews, {PAL_compact_previews, PAL_tiles, PAL_icons, PAL_list}, PAL_compact_previews}};
    for (const auto& [view, others, alike] : rules) {
        UICOM_thumbnail_image_s& image = (*images)[view];
        if (!image.location.empty()) continue;
        const auto found = std::ranges::find_if(others, [&](int other) { return !(*images)[other].location.empty(); });
        // There is no picture in any other view, so this one stays empty.
        if (found == others.end()) continue;
        image = (*images)[*found];
        if (*found != alike) image.flags = (image.flags & ~UICOM_stretch) | UICOM_shrink;
    }
}

// ---- Items ----
static std::string ask_type_text(const XERCES_DOM_node* entry) {
    const std::string recorded = PAL__recorded_class_of(entry);
    if (recorded == "Inferred") return "";  // nearly all of the history are parts
    // A history entry shows the type of what it recorded, not its own. A class that isn't
    // registered or has no display name is shown by its plain name.
    const std::string name = recorded.empty() ? PAL__class_of(entry) : recorded;
    const PAL__entry_class_s* entry_class = PAL__find_entry_class(name);
    return entry_class && !entry_class->display_name.empty() ? nat110(entry_class->display_name.c_str()) : name;
}

// Parts of one name are told apart by where they lie.
static std::string ask_description(const XERCES_DOM_node* entry) {
    const std::string given = ask_attribute(PAL_ask_entry_presentation(entry), "description");
    // The inner call gets the entry's own object data, the outer one the data nested in that, as a
    // history entry has it. Its file name serves only where no description is given.
    const XERCES_DOM_node* recorded = PAL_ask_entry_object_data(PAL_ask_entry_object_data(entry));
    return given.empty() ? PAL__take(PAL_ask_node_text(PAL_ask_subnode(recorded, "Filename"))) : given;
}

static std::optional<UICOM_thumbnail_item_s> make_item(const Palette& palette, XERCES_DOM_node* entry) {
    const XERCES_DOM_node* presentation = PAL_ask_entry_presentation(entry);
    const std::string class_name = PAL__class_of(entry), description = ask_description(entry);
    // Such an entry gets no item, so later searches for it in the list find nothing.
    if (!presentation || class_name.empty()) return {};
    // The window's setting is the default, which an attribute of the entry overrides. It then
    // holds for both name and description.
    bool translated = palette.window->translate;
    ask_attribute(entry, "translate", &translated);

    UICOM_thumbnail_item_s item{ask_type_text(entry), translate(ask_attribute(presentation, "name"), translated)};
    if (!description.empty()) {
        item.description = translate(description, translated);
        item.describes = class_name == "Role" || class_name == "RoleEx" || class_name == "OrvaneVisualizationScene";
    }
    item.client = entry;
    item.images = ask_images(presentation, palette.folder, PAL__entry_path_root(palette.window, entry),
                             are_all_transferable(entry, palette.transferable));
    complete(&item.images);
    const int pin_state = PAL_ask_entry_pin_state(entry);
    // A value outside of the known states isn't taken over; the item keeps its initial one.
    if (pin_state >= UICOM_no_pin && pin_state <= UICOM_pinned) item.pin_state = pin_state;
    return item;
}

void PAL__load_entries(Window* window) {
    if (!window->ctx || !window->thumbnail_list) return;
    const int group = MT_insert_group(window->thumbnail_list, {"my_group"});
    if (window->filter_combobox) window->filter_combobox->text.clear();
    window->custom_filter.current.clear();  // all are shown again
    const Palette palette{window};
    // The root has other children as well, such as its Presentation, so the element's name is
    // checked. Items get the order of the document.
    for (XERCES_DOM_node* entry = ask_first_child(ask_root(window->ctx.get())); entry; entry = ask_next_sibling(entry))
        if (std::string_view(ask_name(entry)) == "PaletteEntry")
            if (auto item = make_item(palette, entry)) MT_insert_item(window->thumbnail_list, std::move(*item), group);
}

void PAL__show_entries_again(Window* window) {
    if (!window->thumbnail_list) return;
    // Loading only adds items, so without this step the entries would be listed twice. Places
    // found before don't hold afterwards.
    MT_thumbnail_list_reset_content(window->thumbnail_list);
    PAL__load_entries(window);
}

// ---- One entry ----
static TNL_place_s find_item(const TNL_thumbnail_list_s* list, const XERCES_DOM_node* entry) {
    for (int group = 0; group < MT_thumbnail_ask_group_count(list); ++group)
        for (int item = 0; item < MT_thumbnail_ask_item_count(list, group); ++item)
            if (MT_ask_item_by_index(list, {group, item})->client == entry) return {group, item};
    // An empty place means that no item shows this node. The pointers are compared, so a copy of
    // the entry isn't found either.
    return {};
}

void PAL__refresh_entry(Window* window, const XERCES_DOM_node* entry) {
    if (!ERROR_check(window && entry, source, "window_info != NULL && entry_node != NULL") || !window->thumbnail_list)
        return;
    const TNL_place_s place = find_item(window->thumbnail_list, entry);
    // An entry that isn't in the list is not added by a refresh.
    if (place == TNL_place_s{}) return;
    // The same node as the one passed in, but taken from the list because make_item needs it
    // without const.
    auto* node = static_cast<XERCES_DOM_node*>(MT_ask_item_by_index(window->thumbnail_list, place)->client);
    // If the entry no longer has what an item needs, the old item stays as it is.
    if (auto item = make_item({window}, node)) MT_update_item(window->thumbnail_list, std::move(*item), place);
}
void PAL__select_entry(Window* window, const std::string& id) {
    // A window that is missing or has no list is passed over silently here, whereas the refresh by
    // id reports a missing window.
    if (!window || !window->thumbnail_list) return;
    const XERCES_DOM_node* entry = PAL_ask_entry(window->ctx.get(), id.c_str());
    if (entry) MT_thumbnail_select_item(window->thumbnail_list, find_item(window->thumbnail_list, entry));
}
void PAL__refresh_entry_by_id(Window* window, const std::string& id) {
    // An empty id is no error: there is nothing to refresh, as with an id that the palette doesn't
    // have.
    if (!ERROR_check(window, source, "window_info && entry_id") || id.empty()) return;
    if (const XERCES_DOM_node* entry = PAL_ask_entry(window->ctx.get(), id.c_str())) PAL__refresh_entry(window, entry);
}
