/*
 * Builds the dialog of a wizard around the items of its caller: a list or tree of steps, a column
 * of bitmaps, and the row of buttons whose press becomes the response. WIZ_dialog builds and runs
 * it in one go. Callers with a navigator tree may instead run their own dialog: they name the
 * definition with WIZ_set_def and put their items between those of WIZ_setup_prelude and
 * WIZ_setup_conclude. Callbacks, sizes and item numbers are kept in variables of this file, so the
 * code serves one wizard dialog at a time.
 */
#include "qdutilsint/wizard/wiz.h"

#include <algorithm>
#include <array>
#include <span>
#include <utility>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "widgetry/dialogs/mt_button_row.h"
#include "widgetry/dialogs/mt_drawing_area.h"

namespace {

constexpr const char* source = "wiz";
constexpr int no_item = -1, most_steps = 100, usual_width = 200, usual_height = 14;
enum Button { back_button, next_button, third_button };  // the third is Finish, where there is one; the last Cancel

struct Callback {
    WIZ_callback_t function = nullptr;
    void* data = nullptr;
    void operator()(DLG_cb_data_s* dialog, QDUI_value_cb_s* record) const {
        // An empty callback does nothing, so the registered ones are called without a check.
        if (function) function(dialog, data, record);
    }
};
struct {  // for one dialog only
    Callback post_constructor, destructor, panic;
    WIZ_apply_t apply = nullptr;
    void *apply_data = nullptr, *more_apply_data = nullptr;
} registered;
bool next_starts_sensitive = true;  // in the coming dialog, also if a callback of the present one says so

// What callers set and ask beside the definition. It is the session's, since some build the dialog themselves.
WIZ_dialog_s* current_definition = nullptr;
// The width outlasts a dialog: the destructor reads back what the user has made of it, and the
// next prelude uses it until WIZ_init_dialog resets it.
int width = usual_width, height = usual_height;
int item_offset = 0;

struct {  // items of the dialog that is up, by their numbers
    int button_row = no_item, spacer = no_item, tree = no_item;
} shown;

std::string text_of(const char* text) { return text ? text : ""; }
void complain(const char* text) { mtErrorDialog(nat110("Wizard Definition"), {nat110(text)}); }

// ---- What the user does ----
void set_up_buttons(DLG_cb_data_s* dialog, WIZ_dialog_s* wizard, QDUI_value_cb_s* row) {
    if (wizard->back_disabled) MT_change_button_sensitivity(dialog, row->item, back_button, false);
    if (!wizard->last_step) return;
    // With a Finish button of its own, the last step has no use for Next. Without one, Next takes
    // over its part and gets its label, which press answers accordingly.
    if (wizard->finish_button)
        MT_change_button_sensitivity(dialog, row->item, next_button, false);
    else
        MT_change_button_label(dialog, row->item, next_button, "##28Finish");
}

int press(DLG_cb_data_s* dialog, const WIZ_dialog_s& wizard, int button, bool alternate) {  // answers the response
    // The third button is Cancel if the wizard has no Finish button, so its position alone does
    // not tell.
    const bool finishes = button == third_button && wizard.finish_button;
    // Runs before the response is returned and the event loop ended, so the dialog is still there
    // for the function. Next calls it on the last step too; a separate Finish does so only in the
    // alternate form, and Back and Cancel do not.
    if (registered.apply && (button == next_button || (finishes && alternate)))
        registered.apply(dialog, registered.apply_data, registered.more_apply_data);
    if (button == back_button) return alternate ? int{WIZ_alternate_back} : WIZ_back;
    if (button == next_button) return wizard.last_step && !wizard.finish_button ? WIZ_finish : WIZ_next;
    if (finishes) return WIZ_finish;
    return alternate ? int{WIZ_alternate_cancel} : WIZ_cancel;
}

void tear_down(DLG_cb_data_s* dialog, QDUI_value_cb_s* record) {
    // Cleared before the panic callback is called, so WIZ_ask_def gives null in there.
    current_definition = nullptr;
    registered.panic(dialog, record);
    WIZ_set_help(false);
    UI_WIZARD_set_wizard_stack(0);
}

// ---- The frame ----
class Frame {
public:
    // Items refer to each other by number, so first_number must be the place where the first item
    // of this frame will stand in the finished dialog: 0 if the frame is all of it, else the
    // caller's index.
    Frame(WIZ_dialog_s* wizard, int first_number) : m_wizard(wizard), m_first(first_number) {}
    const MT_items& items() const { return m_items; }
    int next_number() const { return m_first + static_cast<int>(m_items.size()); }

    void add_prelude() {
        add({MT_PANES, "", MT_attribute(MT_PANE_LAYOUT, "V:1+1")});
        // Carries the width of the left pane; its number is kept so that the destructor can ask
        // for the width again.
        shown.spacer = add({MT_PANE, "", MT_attribute(MT_WIDTH, width)});
        // The tree takes the place of the step list, so steps, their count and the current one are
        // checked only for the other style.
        if (m_wizard->style == WIZ_navigator_tree)
            shown.tree = add({int{MT_TREE}, "", to_sides()});
        else if (const char* flaw = find_flaw())
            return complain(flaw);
        else
            add_step_list();
        add({MT_PANE_END});
        add({MT_PANE});
        add_logo_column();
    }

    void add_own(std::span<const MT_item_s> items) {
        // The caller numbers its items from 0. With 12 items before them, a reference to item 3
        // becomes one to 15. The items are copied in the loop, so the caller's array keeps its own
        // numbers.
        const int offset = next_number();
        for (MT_item_s item : items) {
            if (item.kind > MT_last_plain_kind && !(item.kind & MT_REGISTERED))
                ERROR_internal(source, __LINE__, "Invalid item type found while building wizard dialog");
            for (MT_attribute& attribute : item.attributes) shift(attribute, offset);
            // True for the first own item only. The item before it is the separator that closes
            // the logo column.
            if (next_number() == offset) hang_under(item, offset - 1);
            add(std::move(item));
        }
    }

    void add_conclusion(bool alternate) {
        constexpr int gap = 4, separator_gap = 5, margin = 10;
        add({MT_BOX_END});
        add({MT_PANE_END});
        add({MT_PANES_END});
        // The last number is that of the end of the panes, under which separator, message line and
        // buttons hang.
        const int separator = add_under(next_number() - 1, separator_gap, {MT_SEPARATOR});
        m_message_line = add_under(separator, gap, {MT_LABEL, " "});

        MT_item_s row = MT_make_button_row(m_wizard->finish_button ? MT_rows{"< Back", "Next >", "##29Finish", "Cancel"}
                                                                   : MT_rows{"< Back", "Next >", "Cancel"});
        row.attributes = {{MT_ATTACH_OFFSET, MT_RIGHT_SIDE, margin}};
        // These callbacks hold the wizard and not the frame, because in a caller's own dialog the
        // frame is gone before the dialog starts. The wizard must therefore live as long as the
        // dialog.
        row.callbacks = {{MT_ROW_SET_UP, set_up_buttons, m_wizard},
                         {MT_ACTIVATED, [wizard = m_wizard, alternate](DLG_cb_data_s* dialog, QDUI_value_cb_s* value) {
                              mtEndEventLoop(dialog, press(dialog, *wizard, value->inner_item, alternate));
                          }}};
        shown.button_row = add_under(separator, gap, std::move(row));
        add({MT_START_CB, WIZ_post_construct_cb, m_wizard});
        add({MT_DESTROY_CB, WIZ_destructor_cb, m_wizard});
        add({MT_PANIC_CB, tear_down});
        // Must stay the last item, since show_step leaves out exactly one from the end.
        add({MT_CLOSE_CB, tear_down});
    }

private:
    // Answers the number of the item just added, for others to hang on.
    int add(MT_item_s item) {
        m_items.push_back(std::move(item));
        return next_number() - 1;
    }
    int add_under(int other, int distance, MT_item_s item) {
        item.attributes.emplace_back(MT_ATTACH_TO_ITEM, MT_TOP_SIDE, other);
        item.attributes.emplace_back(MT_ATTACH_OFFSET, MT_TOP_SIDE, distance);
        return add(std::move(item));
    }
    static MT_attribute to_sides() { return {MT_ATTACH_TO_FORM, MT_LEFT_SIDE, MT_RIGHT_SIDE}; }

    static void shift(MT_attribute& attribute, int offset) {
        const int code = attribute.code;
        const bool names_item = code == MT_ATTACH_TO_ITEM || code == MT_IN_ROW_OF || code == MT_IN_COLUMN_OF;
        // The item's number is the last value, behind the side. Negative numbers stand for no item
        // of the caller's list and stay as they are.
        if (names_item && !attribute.values.empty() && attribute.values.back() >= 0) attribute.values.back() += offset;
    }
    static void hang_under(MT_item_s& item, int other) {  // what wants to be at the top
        const auto sides = std::ranges::find(item.attributes, int{MT_ATTACH_TO_FORM}, &MT_attribute::code);
        // The top side is taken from the form before it is tied to the other item, so that it is
        // not attached twice. An item that did not ask for the form's top is left alone.
        if (sides != item.attributes.end() && std::erase(sides->values, MT_TOP_SIDE))
            item.attributes.emplace_back(MT_ATTACH_TO_ITEM, MT_TOP_SIDE, other);
    }

    // Null means that the steps can be shown. The limit protects m_marked, which has one place per
    // step, and a current step of 0 means none, as steps count from 1.
    const char* find_flaw() const {
        if (m_wizard->step_count <= 0 || !m_wizard->steps) return "No steps defined for Wizard dialog";
        if (m_wizard->step_count > most_steps) return "Limit of 100 steps exceeded for Wizard dialog";
        return m_wizard->current_step ? nullptr : "No current step defined for Wizard dialog";
    }

    void add_step_list() {
        add({MT_BOX, "", MT_attribute(MT_HEIGHT, height), to_sides()});
        for (int step = 1; step <= m_wizard->step_count; ++step) add_step(step);
        add({MT_BOX_END});
    }

    void add_step(int number) {
        constexpr int indent_per_level = 10;
        const WIZ_step_s& step = m_wizard->steps[number - 1];
        const bool is_current = number == m_wizard->current_step, note_apart = is_current || step.status_bitmap;
        // Taken before anything of this step is added, so that its toggle, bitmap and note all
        // hang under the same item and stand in one row.
        const int above = next_number() - 1;
        m_marked[number - 1] = is_current;
        // The toggle points to its place in m_marked and its callback to this frame, so the frame
        // must outlive the dialog. It does in show_step; callers' own dialogs have the tree and no
        // such rows.
        MT_item_s row{MT_TOGGLE, text_of(step.label), &m_marked[number - 1],
                      MT_attribute(MT_ATTACH_OFFSET, MT_LEFT_SIDE, indent_per_level * step.level),
                      MT_on(MT_CHANGED, [this, number](DLG_cb_data_s* dialog, QDUI_value_cb_s* value) {
                          click_step(dialog, value->item, number);
                      })};
        if (is_current) row.bitmap = "redball.bmp";
        // The note is either a tooltip or a label of its own, which the current step and those
        // with a status bitmap get.
        if (!note_apart) row.tooltip = text_of(step.note);
        add_under(above, 0, std::move(row));
        if (step.status_bitmap) add_under(above, 0, {MT_LABEL, "", MT_attribute(MT_BITMAP, step.status_bitmap)});
        if (note_apart) add_under(above, 0, {MT_LABEL, text_of(step.note)});
    }

    void click_step(DLG_cb_data_s* dialog, int item, int step) const {
        const bool is_current = step == m_wizard->current_step;
        // The click has already switched the toggle. It is set back, so that the mark stays with
        // the current step whatever is clicked.
        mtSetItemValue(dialog, item, &is_current);
        if (is_current) return;
        if (m_wizard->steps[step - 1].locked)
            mtChangeItemLabel(dialog, m_message_line, nat110("All previous steps must be completed first."));
        else
            mtEndEventLoop(dialog, step);
    }

    void add_logo_column() {
        constexpr int logo_size = 50;
        const auto image = [](const char* bitmap) {
            return MT_item_s(MT_IMAGE, "", MT_attribute(MT_BITMAP, bitmap ? bitmap : "blank_lc.bmp"));
        };
        add({MT_BOX, "", MT_attribute(MT_HEIGHT, height)});
        // Added even if it is not to be seen, so the number of items does not depend on the logo.
        const int logo = add({MT_DRAWING_AREA, "", MT_attribute(MT_WIDTH, logo_size),
                              MT_attribute(MT_HEIGHT, logo_size), MT_attribute(MT_VISIBLE, m_wizard->show_logo)});
        const int top = add_under(logo, m_wizard->top_bitmap_offset, image(m_wizard->top_bitmap));
        add_under(top, m_wizard->show_logo ? m_wizard->bottom_bitmap_offset : -logo_size,
                  image(m_wizard->bottom_bitmap));
        add({MT_SEPARATOR});
    }

    WIZ_dialog_s* const m_wizard;
    const int m_first;
    MT_items m_items;
    int m_message_line = no_item;
    std::array<bool, most_steps> m_marked{};  // the rows of the steps
};

bool has_own_dialog() { return current_definition && current_definition->style == WIZ_navigator_tree; }

void write(const Frame& frame, const char* complaint, std::span<MT_item_s> items, int* index) {
    // What does not fit is reported and left out, never written past the end: with 7 items for
    // index 5 of an array of 10, five are written and the index stops at 10.
    if (frame.next_number() > std::ssize(items)) ERROR_lprintf("%s\n", complaint);
    for (const MT_item_s& item : frame.items())
        if (*index < std::ssize(items)) items[(*index)++] = item;
}

int show_step(WIZ_dialog_s* wizard, std::span<const MT_item_s> own_items) {
    Frame frame(wizard, 0);
    frame.add_prelude();
    // Must be read between prelude and own items: it is what turns the caller's number n into n +
    // item_offset in the running dialog.
    item_offset = frame.next_number();
    if (wizard->item_offset_out) *wizard->item_offset_out = item_offset;
    frame.add_own(own_items);
    frame.add_conclusion(false);
    MT_attributes_s usual;
    WIZ_init_attributes(&usual);
    const MT_items items(frame.items().begin(), frame.items().end() - 1);  // the last is for callers' own dialogs
    return mtDialogExtended(text_of(wizard->cue), text_of(wizard->title), items,
                            wizard->attributes ? *wizard->attributes : usual);
}

void change_sensitivity(DLG_cb_data_s* dialog, Button button, bool sensitive) {
    // Without a button row on record there is nothing to change, so calls before or after the
    // dialog do no harm.
    if (shown.button_row != no_item)
        MT_change_button_sensitivity(MT_ask_whole_dialog(dialog), shown.button_row, button, sensitive);
}

}  // namespace

int WIZ_dialog(WIZ_dialog_s* wizard, int item_count, const MT_item_s* items) {
    int response = WIZ_cancel;
    const int error = ERROR_catch(source, [&] {
        response = show_step(wizard, {items, items + item_count});
        return 0;
    });
    // Done after an error as well, so nothing of this dialog reaches the next one. Callbacks must
    // therefore be registered anew before each call. After an error the response is still
    // WIZ_cancel.
    registered = {};
    shown = {};
    current_definition = nullptr;
    if (error) complain("Error occurred while building wizard dialog.");
    return response;
}

void WIZ_setup_prelude(int item_count, MT_item_s* items, int* index) {
    if (!has_own_dialog()) return;
    // Drops a post-constructor left from before, so a caller must add its own after this call.
    WIZ_add_post_constructor(nullptr, nullptr);
    // Numbering starts at the caller's index, and write moves the index on. The caller must
    // advance it past its own items before WIZ_setup_conclude, or the numbers in the conclusion
    // would be wrong.
    Frame frame(current_definition, *index);
    frame.add_prelude();
    write(frame, "No room in items array for Wizard Items.", {items, items + item_count}, index);
}

void WIZ_setup_conclude(bool alternate, int item_count, MT_item_s* items, int* index) {
    if (!has_own_dialog()) return;
    Frame frame(current_definition, *index);
    frame.add_conclusion(alternate);
    write(frame, "No room in items array for Wizard Conclude.", {items, items + item_count}, index);
}

// ---- The dialog's beginning and end ----
void WIZ_post_construct_cb(DLG_cb_data_s* dialog, WIZ_dialog_s* wizard, QDUI_value_cb_s* record) {
    // The focus item is counted among the caller's own items, hence the offset. In a caller's own
    // dialog it must have been given by WIZ_set_item_offset.
    MT_set_attribute(dialog, wizard->focus_item == no_item ? shown.button_row : item_offset + wizard->focus_item,
                     {MT_HAS_FOCUS, true});
    if (wizard->style == WIZ_navigator_tree && wizard->nav_data) {
        wizard->nav_data->tree = MT_ask_tree_control(dialog, shown.tree);
        wizard->nav_data->dialog = dialog;
        if (ERROR_check(wizard->nav_data->tree, source, "tree_list != NULL")) WIZNAV_startup(wizard->nav_data);
    }
    MT_set_attribute(dialog, shown.button_row, {MT_DEFAULT_ACTION, next_button});
    // Read and set back before the registered callback runs, so that a call of
    // WIZ_set_next_sensitivity_off in there waits for the next dialog.
    if (!std::exchange(next_starts_sensitive, true)) WIZ_change_next_sensitivity(dialog, false);
    registered.post_constructor(dialog, record);
}

void WIZ_destructor_cb(DLG_cb_data_s* dialog, WIZ_dialog_s*, QDUI_value_cb_s* record) {
    // Takes the spacer's number and forgets all the items in one step, so changes of sensitivity
    // in the registered destructor have no effect. If the width cannot be asked, the old one
    // stays.
    width = MT_ask_attribute(dialog, std::exchange(shown, {}).spacer, MT_WIDTH).value_or(width);
    registered.destructor(dialog, record);
}

// ---- Definitions ----
void WIZ_init_dialog(WIZ_dialog_s* wizard) {
    *wizard = {};
    // WIZ_set_def and WIZ_change_window_size must come after this call, which undoes both.
    current_definition = nullptr;
    width = usual_width;
    height = usual_height;
}
void WIZ_init_steps(int count, WIZ_step_s* steps) { std::fill_n(steps, count, WIZ_step_s()); }

// The console has one place for all dialogs, so a wizard's attributes are the usual ones wherever it is to stand.
void WIZ_init_attributes(MT_attributes_s* attributes) { MT_init_attributes(attributes, 0); }
void WIZ_set_to_da2_dialog(WIZ_dialog_s* wizard, MT_attributes_s* attributes) {
    WIZ_init_attributes(attributes);
    // Only the pointer is kept; the attributes must live until the dialog has been shown.
    wizard->attributes = attributes;
}

void WIZ_set_def(WIZ_dialog_s* wizard) { current_definition = wizard; }
void WIZ_ask_def(WIZ_dialog_s** wizard) { *wizard = current_definition; }
int WIZ_get_item_offset() { return item_offset; }
void WIZ_set_item_offset(int offset) { item_offset = offset; }
void WIZ_change_window_size(int new_width, int new_height) {
    // A width that differs from the usual one, perhaps because the user dragged the pane, is kept:
    // after 300 a call with 400 changes only the height.
    if (width == usual_width) width = new_width;
    height = new_height;
}

void WIZ_add_post_constructor(WIZ_callback_t function, void* data) { registered.post_constructor = {function, data}; }
void WIZ_add_destructor(WIZ_callback_t function, void* data) { registered.destructor = {function, data}; }
void WIZ_add_panic_callback(WIZ_callback_t function, void* data) { registered.panic = {function, data}; }
void WIZ_add_apply(WIZ_apply_t function, void* data, void* more_data) {
    registered.apply = function;
    registered.apply_data = data;
    registered.more_apply_data = more_data;
}

// ---- Buttons ----
void WIZ_set_next_sensitivity_off() { next_starts_sensitive = false; }
void WIZ_change_back_sensitivity(DLG_cb_data_s* dialog, bool on) { change_sensitivity(dialog, back_button, on); }
void WIZ_change_next_sensitivity(DLG_cb_data_s* dialog, bool on) { change_sensitivity(dialog, next_button, on); }
void WIZ_change_finish_sensitivity(DLG_cb_data_s* dialog, bool on) { change_sensitivity(dialog, third_button, on); }
// To be settled before the dialog is built: the row gets its labels then, but a press reads the
// flag again to tell Finish from Cancel.
void WIZ_step_enable_finish_button(WIZ_dialog_s* wizard) { wizard->finish_button = true; }
void WIZ_step_disable_finish_button(WIZ_dialog_s* wizard) { wizard->finish_button = false; }
bool WIZ_step_is_finish_button_enabled(WIZ_dialog_s* wizard) { return wizard->finish_button; }
