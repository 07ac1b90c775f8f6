// The widgets that show the texts of labels, and that the user can drag, select and close. There are twenty at most.
#include <algorithm>

#include "corebase/scope.h"
#include "dlog_feedback.h"
#include "modelstore/color.h"
#include "qdutilsint/text_fields/text_fields.h"
#include "viewkit/dss_view.h"
#include "widgetry/selection/pscm.h"

using QDS::Math::Point3;
using Label = DLOG__feedback_label_s;

// Slots run from 0 to 19 and widget ids from 135004 to 135023. DLOG__on_widget_event subtracts the
// first id to get the slot back, so the ids must stay in one unbroken run.
constexpr int slot_count = 20, first_widget_id = 135004;
// Positions in the list that standard_items returns; the two must be changed together.
enum { text_item, button_item };
// These too are positions, in the list from inspection_items. The column markers count as items
// there, which is why 0 and 3 are left out.
enum { bitmap_item = 1, heading_item = 2, name_item = 4, value_item = 5, remark_item = 6 };  // of an inspection

static bool placing = false;  // the program or the user places a widget: no other moves, and none tells of it

// ---- Slots ----
static Label* find_in_slot(int slot) {
    auto& labels = DLOG__feedback().labels;
    const auto found = std::ranges::find(labels, slot, &Label::widget_slot);
    return found == labels.end() ? nullptr : &*found;
}

int DLOG__find_free_widget_slot() {
    // Nothing keeps a list of free slots: a slot is free when no label carries its number, so
    // resetting widget_slot is enough to give it back.
    for (int slot = 0; slot < slot_count; ++slot)
        if (!find_in_slot(slot)) return slot;
    // DLOG__create_label_widget takes this negative number as "no slot" and makes no widget for
    // such a label.
    return -1;
}

void DLOG__release_widget_slot(Label& label) {
    // The exchange empties the label's pointer before the deletion starts, so whatever runs during
    // it no longer finds the widget through the label.
    if (label.widget) MT_gwif_delete(std::exchange(label.widget, nullptr));
    label.widget_slot = -1;
}

// ---- Items ----
constexpr const char* no_value = "=0.000 mm";

static MT_items standard_items(int id) {
    // The callback keeps the id and not the label itself, so it holds no reference that could
    // outlive the label.
    const auto remove = [id](auto*, auto*) { DLOG_remove_feedback(id); };
    // Without components, or with a DLOG_CLOSE_BUTTON of zero, a plain label reading "close" takes
    // the button's place. Either way the item starts out invisible until show_remove_button
    // reveals it.
    const int button_kind = DLOG_allow_component() && DLOG_CLOSE_BUTTON ? DLOG_CLOSE_BUTTON : MT_LABEL;
    return {{MT_LABEL, no_value, MT_attribute(MT_ATTACH_OFFSET, MT_RIGHT_SIDE, 0)},
            {button_kind, button_kind == MT_LABEL ? "close" : "", MT_on(MT_ACTIVATED, remove),
             MT_attribute(MT_VISIBLE, false)}};
}

static MT_items inspection_items() {
    const MT_item_s text{MT_LABEL, no_value};
    return {{MT_COLUMNS}, {MT_IMAGE, "", MT_attribute(MT_BITMAP, "geometric_tol")}, text, {MT_COLUMNS_END}, text, text,
            text};
}

static void show_remove_button(const Label& label) {
    constexpr int room_for_it = 12;
    // The assignment replaces the text item's attributes, so the offset of 0 from standard_items
    // gives way to 12 and the button doesn't sit on the text.
    label.widget->item(text_item).attributes = {MT_attribute(MT_ATTACH_OFFSET, MT_RIGHT_SIDE, room_for_it)};
    mtChangeItemVisibility(label.widget, button_item, true);
}

void DLOG__create_label_widget(Label& label) {
    // Repeated calls do no harm: a label that has its widget keeps it.
    if (label.widget || label.widget_slot < 0) return;
    MT_attributes_s attributes;
    MT_init_attributes(&attributes, first_widget_id + label.widget_slot);
    MT_gwif_position_s position;
    // The cursor is just a first place; DLOG__show_label_in_widget moves the widget to its leader
    // later.
    MT_gwif_init_pos_for_cursor(&position, 0, 0);
    label.widget =
        MT_gwif_create(label.inspection ? inspection_items() : standard_items(label.id), attributes, position, false);
    label.widget->title = "Label " + std::to_string(label.widget_slot + 1);
    // In an inspection, item 0 is a column marker and item 1 the image, so the identifiers and the
    // button below would land on the wrong items.
    if (label.inspection) return;
    const std::string slot = std::to_string(label.widget_slot);
    MT_set_string_identifier(label.widget, text_item, "GWIF_LABEL_" + slot, "DLOG_MEASURE_FEEDBACK");
    MT_set_string_identifier(label.widget, button_item, "GWIF_BUTTON_" + slot, "DLOG_MEASURE_FEEDBACK");
    if (label.removable) show_remove_button(label);
}

static MT_rgb to_rgb(int colour) {
    constexpr double full = 255;
    double rgb[3];
    COLOR_ask_color_value(colour, rgb);
    // The cast cuts off and doesn't round: a component of 0.5 gives 127.
    return {static_cast<int>(rgb[0] * full), static_cast<int>(rgb[1] * full), static_cast<int>(rgb[2] * full)};
}

void DLOG__fill_inspection_widget(Label& label, const char* const* texts, int colour) {
    if (!label.widget) return;
    // The caller passes five strings in a fixed order: bitmap, heading, name, value, remark. The
    // loop steps to the next string before it reads, so the bitmap isn't used twice.
    MT_change_pixmap(label.widget, bitmap_item, *texts);
    for (const int item : {heading_item, name_item, value_item, remark_item})
        mtChangeItemLabel(label.widget, item, *++texts);
    MT_gwif_set_look(label.widget, value_item, {.bold = true, .background = to_rgb(colour)});
}

void DLOG_allow_remove_button(int id) {
    Label* label = DLOG__find_label(id);
    if (!label || label->inspection) return;
    // The wish is kept on the label even if there is no widget yet, and DLOG__create_label_widget
    // acts on it later.
    label->removable = true;
    if (label->widget) show_remove_button(*label);
}

// ---- Showing ----
static int ask_size_level(const Label& label) {
    static constexpr double next_level_from[] = {0.069, 0.084, 0.099, 0.114};
    // The level is the number of thresholds that the text size has reached. A size of 0.05 gives
    // 0, 0.09 has passed two of them and gives 2, and 0.2 gives 4, the highest.
    return static_cast<int>(std::ranges::upper_bound(next_level_from, label.look.text_size) - next_level_from);
}
double DLOG__ask_text_height(const Label& label) { return MT_gwif_ask_text_height(ask_size_level(label)); }

static void fill(const Label& label) {
    MT_gwif_set_look(label.widget, text_item,
                     {.size_level = ask_size_level(label),
                      .bold = label.look.text_style == 1,
                      .background = to_rgb(label.status_box_colour),
                      .text = to_rgb(label.status_text_colour)});
    std::string text;
    // A single line goes in unchanged. Separate lines are joined by line breaks and get a blank at
    // the end, so "A" and "B" become "A \nB ".
    for (const std::string& line : DLOG__ask_label_lines(label))
        text += label.lines.empty() ? line : (text.empty() ? "" : "\n") + line + " ";
    mtChangeItemLabel(label.widget, text_item, text);
}

static bool overlap(const MT_gwif_geometry_s& one, const MT_gwif_geometry_s& other) {
    // The comparisons are strict, so boxes that merely touch don't overlap: one from 0 with width
    // 10 leaves room for another at 10.
    return one.x < other.x + other.width && other.x < one.x + one.width && one.y < other.y + other.height &&
           other.y < one.y + one.height;
}

// How far up or down the box has to go to cover none of the labels that were drawn before it.
static int ask_way_out(const Label& label, MT_gwif_geometry_s box) {
    std::vector<MT_gwif_geometry_s> taken;
    for (const Label& other : DLOG__feedback().labels) {
        // The order of the list gives precedence. A label yields to those before it and ignores
        // those after it, so two labels don't push each other back and forth.
        if (&other == &label) break;
        if (other.active && other.widget && other.view == label.view)
            taken.push_back(MT_gwif_ask_geometry(other.widget));
    }
    const int lowest = box.y;
    // The test moves the function's own copy of the box, which is why it counts from the saved
    // starting height and not from the box's current one.
    const auto is_free = [&](int way) {
        box.y = lowest + way;
        return std::ranges::none_of(taken, [&](const MT_gwif_geometry_s& other) { return overlap(box, other); });
    };
    // The search goes outwards in steps of the box's own height, trying the positive way first.
    // From 100 with a height of 20 it tries 100, 120, 80, 140, 60 and so on. The minimum step of 1
    // keeps a box without height from looping forever.
    int way = 0;
    while (!is_free(way) && !is_free(-way)) way += std::max(box.height, 1);
    return is_free(way) ? way : -way;
}

void DLOG__show_label_in_widget(Label& label) {
    if (placing || DLOG__feedback().view_regeneration) return;
    const QDS::Meanwhile once(placing, true);
    // The text is set before the geometry is read, so the box that is measured and placed below is
    // that of the new text.
    if (!label.inspection) fill(label);
    const auto [x, y, width, height] = MT_gwif_ask_geometry(label.widget);
    const Point3 leader = DLOG__to_screen(label.leader_point, label.view);
    // In pixels from there, so that it is as near in a picture of any size.
    const int left = DLOG__is_text_on_the_left(label, label.view) ? -width : 0, bottom = -height / 2;
    // The box is the leader's place on the screen plus the offsets. A widget of 80 by 20 with its
    // text on the left starts 80 pixels left of the leader and 10 below it, so the leader meets
    // the middle of its side.
    const int way =
        ask_way_out(label, {static_cast<int>(leader.x) + left, static_cast<int>(leader.y) + bottom, width, height});
    // Any shift counts, up or down; a way of 0 clears what an earlier placing left here.
    label.is_moved_aside = way;
    label.screen_x = leader.x;
    label.screen_y = leader.y + way;
    MT_gwif_position_s position;
    // The position is tied to the leader's point in its view and the offsets are in pixels, so the
    // way found above is added to the offset and not to the point.
    MT_gwif_init_pos_for_absolute(&position, label.leader_point, label.view, left, bottom + way);
    MT_gwif_set_position(label.widget, position);
    if (MT_ask_dialog_vis(label.widget)) MT_gwif_manage(label.widget, true);
}

void DLOG__hide_label_widget(Label& label) {
    // The widget and its slot are kept, so the label can be shown again without being created
    // anew; DLOG__release_widget_slot gives up both.
    if (label.widget) MT_gwif_manage(label.widget, false);
}

bool DLOG_ask_inspection_info(int id, double* leader_point, int* leader_xy, int* label_xy, int* widget_box) {
    if (!leader_point || !leader_xy || !label_xy || !widget_box || !DLOG__is_feedback_id_valid(id)) return false;
    // From here on a false return leaves zeros in the arrays. The refusals above leave them
    // untouched.
    std::fill_n(leader_point, 3, 0);
    std::fill_n(leader_xy, 2, 0);
    std::fill_n(label_xy, 2, 0);
    std::fill_n(widget_box, 4, 0);
    const Label* label = DLOG__find_label(id);
    if (!label || label->widget_slot < 0) return false;

    const auto [x, y, width, height] = MT_gwif_ask_geometry(label->widget);
    std::ranges::copy(std::array{x, y, width, height}, widget_box);
    // Screen places are cut to whole pixels here, whereas leader_point is filled by
    // DLOG_ask_leader_location, whose answer is also what this function returns.
    const auto put = [label](const Point3& point, int* xy) {
        const Point3 seen = DLOG__to_screen(point, label->view);
        xy[0] = static_cast<int>(seen.x);
        xy[1] = static_cast<int>(seen.y);
    };
    put(label->leader_point, leader_xy);
    put(label->label_point, label_xy);
    return DLOG_ask_leader_location(id, leader_point);
}

// ---- What the user does ----
// The leader meets the nearer side of the widget, and no text covers the place where it starts: such a widget goes just
// beside that.
static void follow_widget(Label& label, tag_t view) {
    label.view = view ? view : DSS_VIEW_ask_work_view();
    const auto [x, y, width, height] = MT_gwif_ask_geometry(label.widget);
    label.screen_y = y + height / 2;
    const Point3 middle = DLOG__from_screen(x + width / 2, label.screen_y, label.view);
    // The dot product with the view's x axis is positive when the anchor lies to the right of the
    // widget's middle, which means that the widget is on the left.
    const bool is_on_the_left = VEC3_dot(label.anchor - middle, DSS_VIEW_ask_3x3(label.view).x) > 0;
    const double start = DLOG__to_screen(label.anchor, label.view).x;
    // The leader goes to the widget's nearer edge, but stays a pixel clear of the start. For a
    // widget on the left from 100 with width 50, a start at 300 gives 150, while a start at 140
    // gives 139.
    label.screen_x = is_on_the_left ? std::min<double>(x + width, start - 1) : std::max<double>(x, start + 1);
    DLOG__place_leader(label, DLOG__from_screen(label.screen_x, label.screen_y, label.view), label.view);
    DLOG__store_label_attributes(label);
    // While the flag is up, DLOG__show_label_in_widget returns at once, so the redraw can't move
    // the widget away from where the user has just put it.
    const QDS::Meanwhile placed(placing, true);
    DLOG__redraw_feedback();
}

void* DLOG__on_widget_event(int, void* data, void*) {
    const auto& event = *static_cast<MT_gwif_event_s*>(data);
    const int slot = event.widget_id - first_widget_id;
    // The range is tested before the search because labels without a widget carry slot -1: an
    // event with the id just below the first would otherwise match one of them.
    Label* label = placing || slot < 0 || slot >= slot_count ? nullptr : find_in_slot(slot);
    if (!label) return nullptr;
    if (event.type == MT_gwif_moved) follow_widget(*label, event.view);
    // The feature is passed on just when the session's persistent selection context is the current
    // one; under another context a click on the label selects nothing.
    const bool session_selects = SEL_ask_current_selection_context() == SEL_ask_persistent_context();
    if (event.type == MT_gwif_selected && label->feature && session_selects) PSCM_tag_selected(label->feature);
    return nullptr;
}
