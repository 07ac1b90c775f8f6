/*
 * Keeps a table of dialogs that float in the graphics, each with its position, and turns those
 * within reach into text primitives for a view. MT_gwif_create makes the dialog, enters it in the
 * table and installs draw_fields as the overlay; MT_gwif_set_look can later turn it into a label.
 * Calls that place, title or style a field look it up with at(), which throws for a dialog that
 * isn't in the table. One focus, a field and an item, is shared by all fields.
 */
#include "widgetry/windows/gwif.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "corebase/callback.h"
#include "modelstore/color.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/dss_prim.h"
#include "viewkit/view_size.h"
#include "widgetry/dialogs/mt_internal.h"
#include "widgetry/dialogs/ui_items.h"
#include "widgetry/session/answer.h"
#include "widgetry/windows/uipos.h"

using QDS::Math::Point3;

namespace {
struct Field {
    MT_gwif_position_s position;
    bool has_title = false;  // of its owner's
    bool is_label = false;
    int item = 0;  // that a label shows
    MT_gwif_look_s look;

    // Falls back to the work view when no view was given and also when the given one is no longer
    // displayed, so a field can change views without a new position.
    tag_t view() const { return DSS_VIEW_is_displayed(position.view) ? position.view : DSS_VIEW_ask_work_view(); }
    int vseq() const { return DSS_VIEW_ask_active_vseq_of_tag(view()); }
    double text_height() const { return MT_gwif_ask_text_height(look.size_level); }
};
}  // namespace
static auto& fields = *new std::map<DLG_cb_data_s*, Field>;
static MT_gwif_focus_s focus;

static std::vector<DSS_primitive_s> draw_fields(tag_t view);

double MT_gwif_ask_text_height(int size_level) {
    static constexpr double inches[] = {0.1, 0.12, 0.14, 0.17, 0.21};
    // Levels outside the table take its nearest end: -1 gives 0.1 inch and 9 gives 0.21.
    return inches[std::clamp<int>(size_level, 0, std::size(inches) - 1)];
}

void MT_gwif_init_pos_for_absolute(MT_gwif_position_s* position, const Point3& anchor, tag_t view, int offset_x,
                                   int offset_y) {
    *position = {anchor, view, {offset_x, offset_y}, true};
}
// The view stays open and is_absolute stays false, so draw_fields passes over such a field unless
// it becomes a label.
void MT_gwif_init_pos_for_cursor(MT_gwif_position_s* position, int offset_x, int offset_y) {
    *position = {DSS_VIEW_ask(NULL_TAG).centre, NULL_TAG, {offset_x, offset_y}};
}

DLG_cb_data_s* MT_gwif_create(const MT_items& items, const MT_attributes_s& attributes,
                              const MT_gwif_position_s& position, bool managed) {
    DLG_cb_data_s* field = MT_create_persistent_dialog("", "", items, attributes);
    field->in_graphics = true;
    // The entry must exist before MT_gwif_set_position runs, which looks it up with at().
    fields[field] = {};
    DSS_ask_overlay = draw_fields;
    for (bool& button : field->buttons) button = false;
    MT_gwif_set_position(field, position);
    MT_gwif_manage(field, managed);
    return field;
}
void MT_gwif_delete(DLG_cb_data_s* field) {
    // The entry and the focus go before the dialog does, so that neither is left pointing at a
    // deleted one.
    fields.erase(field);
    if (focus.field == field) focus = {};
    MT_delete_persistent_dialog(field);
}
void MT_gwif_manage(DLG_cb_data_s* field, bool shown) {
    (shown ? MT_manage_persistent_dialog : MT_unmanage_persistent_dialog)(field);
}
bool MT_gwif_is_managed(DLG_cb_data_s* field) { return MT__is_on_screen(field); }

void MT_gwif_set_position(DLG_cb_data_s* field, const MT_gwif_position_s& position) {
    fields.at(field).position = position;
    // The title follows the anchor only until the owner sets one or gives the field a look.
    if (!fields.at(field).has_title) field->title = "At " + UI_write_point(position.anchor);
}
void MT_gwif_set_title(DLG_cb_data_s* field, const std::string& title) {
    fields.at(field).has_title = true;
    field->title = title;
}

DLG_cb_data_s* MT_gwif_ask_dialog_data(int id) {
    // The identifier is read from each dialog, as the table is ordered by pointer. If two fields
    // share one, which of them is found depends on their addresses.
    const auto found = std::ranges::find(fields, id, [](const auto& one) { return one.first->attributes.dialog_id; });
    return found == fields.end() ? nullptr : found->first;
}
int MT_gwif_ask_dialog_id(DLG_cb_data_s* dialog) { return fields.contains(dialog) ? dialog->attributes.dialog_id : -1; }

void MT_gwif_set_focus_to_item(DLG_cb_data_s* field, int item) {
    // A dialog that is no field, or an item out of range, leaves the focus where it was. Item 0 of
    // a field without items is out of range too.
    if (fields.contains(field) && item >= 0 && item < std::ssize(field->items)) focus = {field, item};
}
MT_gwif_focus_s MT_gwif_ask_focus() {
    // The focus is withheld, not cleared, while its field isn't shown, so it returns together with
    // the field.
    return focus.field && !MT_ask_dialog_vis(focus.field) ? focus : MT_gwif_focus_s();
}

// ---- Labels ----
static int ask_index(const MT_rgb& colour) {
    constexpr double full = 255;
    // The closest colour is sought with parts from 0 to 1, so 51 becomes 0.2. The divisor is a
    // double, as whole numbers would turn everything below 255 into 0.
    const double rgb[] = {colour[0] / full, colour[1] / full, colour[2] / full};
    return UICO_ask_closest_color(0, rgb, 0);
}

static bool is_label(DLG_cb_data_s* dialog) { return fields.contains(dialog) && fields.at(dialog).is_label; }

std::vector<std::shared_ptr<DLG_cb_data_s>> MT_gwif_ask_labels() {
    auto shown = MT_dialogs_in_reach();
    std::erase_if(shown, [](const auto& field) { return !is_label(field.get()); });
    return shown;
}

// Of a field that is no label: a line for each item.
static std::string write_items(DLG_cb_data_s& field) {
    std::string text;
    for (const UI_spot& spot : UI_find_spots({field.shared_from_this()})) {
        const std::string value = UI_value_of(spot.item());
        const std::string line = UI_name_of(spot.item()) + (value.empty() ? "" : "  " + value);
        // Each line has a space at both ends, which keeps the text off the edges of its box. Items
        // "Length" with 10 and "Width" with 5 give " Length  10 " and " Width  5 ", parted by a
        // line break. An item with neither name nor value gets no line.
        if (!line.empty()) text += (text.empty() ? " " : "\n ") + line + " ";
    }
    return text;
}

// The offset at which a text lies wholly within its view, where its anchor does.
static std::array<double, 2> keep_in_view(const Field& field, const std::string& text) {
    const tag_t view = field.view();
    const auto [width, height] = DSS_ask_size_on_screen(view);
    const double half[] = {width * DSS_DVC_pixels_per_inch / 2, height * DSS_DVC_pixels_per_inch / 2};
    const Point3 seen = MAP_abs_to_vdc(field.vseq(), field.position.anchor);  // from the middle of the view
    const double anchor[] = {seen.x, seen.y};
    double size[2];
    DSS_PRIM_ask_text_size(text, field.text_height() * DSS_DVC_pixels_per_inch, &size[0], &size[1]);
    std::array<double, 2> offset{};
    for (const int i : {0, 1}) {
        // A hanging field gives its upper left corner, so the height is taken off: an offset of 0
        // with a text 20 high becomes -20.
        offset[i] = field.position.offset[i] - (i == 1 && field.position.hangs ? size[i] : 0);
        if (!field.is_label && std::abs(anchor[i]) <= half[i])  // labels have leaders, and are dragged
            offset[i] = std::max(std::min(offset[i], half[i] - size[i] - anchor[i]), -half[i] - anchor[i]);
    }
    return offset;
}

static std::vector<DSS_primitive_s> draw_fields(tag_t view) {
    std::vector<DSS_primitive_s> texts;
    for (const auto& field : MT_dialogs_in_reach()) {
        if (!fields.contains(field.get())) continue;
        const Field& label = fields.at(field.get());
        // A field appears in one view only. One that is neither a label nor absolute is left out
        // of the picture.
        if (label.view() != view || !(label.is_label || label.position.is_absolute)) continue;
        const std::string text = label.is_label ? field->item(label.item).label : write_items(*field);
        const auto [right, up] = keep_in_view(label, text);
        texts.push_back({.kind = DSS_primitive_s::text,
                         .points = {label.position.anchor},
                         .style = {.colour = ask_index(label.look.text), .width = label.look.bold},
                         .label = text,
                         .height = label.text_height(),
                         .reference = DSS_text_in_box,
                         .box_colour = ask_index(label.look.background),
                         .offset = {right / DSS_DVC_pixels_per_inch, up / DSS_DVC_pixels_per_inch}});
    }
    return texts;
}

// The console has no colours, so it is told in words.
static std::string describe(const MT_gwif_look_s& look) {
    static const char* const sizes[] = {"tiny, ", "small, ", "", "large, ", "huge, "};
    // The middle level has no word, being the default. Level 4 in bold begins with "huge, bold, ".
    return sizes[std::clamp<int>(look.size_level, 0, std::size(sizes) - 1)] + std::string(look.bold ? "bold, " : "") +
           COLOR_ask_name(ask_index(look.text)) + " on " + COLOR_ask_name(ask_index(look.background));
}

void MT_gwif_set_look(DLG_cb_data_s* field, int item, const MT_gwif_look_s& look) {
    Field& label = fields.at(field);
    // A label counts as titled, so moving it later doesn't put its place into the title.
    label.has_title = label.is_label = true;
    label.item = item;
    label.look = look;
    MT_set_text_tooltip(field, item, describe(look));
}

MT_gwif_geometry_s MT_gwif_ask_geometry(DLG_cb_data_s* field) {
    if (!is_label(field)) return {};
    const Field& label = fields.at(field);
    double width, height;
    DSS_PRIM_ask_text_size(field->item(label.item).label, label.text_height() * DSS_DVC_pixels_per_inch, &width,
                           &height);
    const Point3 corner = MAP_abs_to_vdc(label.vseq(), label.position.anchor);
    // Far points are limited before rounding, as lround has no defined result beyond its range. A
    // limit of 1e9 also leaves an int room for the offset that is added below.
    static constexpr double farthest = 1e9;
    const auto whole = [](double pixels) {
        return static_cast<int>(std::lround(std::clamp(pixels, -farthest, farthest)));
    };
    return {whole(corner.x) + label.position.offset[0], whole(corner.y) + label.position.offset[1], whole(width),
            whole(height)};
}

static void tell(DLG_cb_data_s* field, int type) {
    // The event is a local, so listeners must copy what they want to keep. It names the view in
    // use now, not the one stored in the position.
    MT_gwif_event_s event{type, field->attributes.dialog_id, fields.at(field).view()};
    CALLBACK_call_list(CALLBACK_add_reason("QDII:gwif_vis_cb"), &event);
}
void MT_gwif_drag(DLG_cb_data_s* field, const Point3& to) {
    // Measured first, because the new offset is half the size: a label of 100 by 21 gets -50 and
    // -10, which puts its middle at the point. The view in use at that moment is stored too, so
    // the label no longer follows the work view while that view is displayed.
    const MT_gwif_geometry_s box = MT_gwif_ask_geometry(field);
    Field& label = fields.at(field);
    label.position = {to, label.view(), {-box.width / 2, -box.height / 2}, true};
    tell(field, MT_gwif_moved);
}
void MT_gwif_click(DLG_cb_data_s* field) { tell(field, MT_gwif_selected); }
