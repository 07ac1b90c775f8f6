// Dialogs: items with values and callbacks, the component types they are made of, the loops that run them.
//
//   int count = 1;
//   const MT_items items{{MT_INTEGER, "Count", &count, MT_on(MT_CHANGED, changed, &state)}, {MT_OK_CB, check, &state}};
//   if (mtDialogExtended("How many?", "Copies", items) == MT_OK) …
//
// The variable is written before a callback runs; Cancel does not take it back. Only the user's changes fire callbacks.
#pragma once
#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <tuple>
#include <variant>
#include <vector>

namespace QDS {
class TL_tree_list;
}
struct DLG_cb_data_s;
struct DYN_POP_manager_list_s;
struct QDUI_selection_s;

// ---- Codes ----
enum {  // item kinds; a registered component type is one too
    MT_INTEGER = 1,
    MT_REAL = 2,
    MT_TEXT = 3,
    MT_WIDE_TEXT = 4,
    MT_LABEL = 5,
    MT_SEPARATOR = 6,
    MT_TOGGLE = 7,
    MT_OPTION_MENU = 8,
    MT_RADIO_BOX = 9,
    MT_BUTTON = 10,
    MT_LIST = 13,
    MT_SELECTION = 20,
    MT_NAV_BUTTONS = 21,
    MT_TREE = 43,  // the toolkit makes the tree, MT_ask_tree_control gives it
    MT_PULLDOWN = 60,
    MT_COMPONENT = 61,
    MT_GROUP = 67,
    MT_GROUP_END = 68,
    MT_REGISTERED = 1 << 30,
    // These hold a callback of the dialog and nothing else.
    MT_APPLY_CB = 18,
    MT_DESTROY_CB = 23,
    MT_PANIC_CB = 25,
    MT_OK_CB = 26,
    MT_BACK_CB = 27,
    MT_START_CB = 31,
    MT_CANCEL_CB = 35,
    MT_FOCUS_CB = 50
};
enum {  // callback reasons
    MT_CHANGED = 1,
    MT_ENTERED = 10,
    MT_LEFT = 11,
    MT_ACTIVATED = 13,
    MT_DOUBLE_CLICK = 21,
    MT_KEY = 30,
    MT_MENU_REQUESTED = 42,
    MT_COMPLETION_CHOSEN = 45,
    MT_COMPLETION_HIGHLIGHTED = 46
};
enum { MT_OK = -2, MT_CANCEL = -3, MT_BACK = -4, MT_APPLY = -5 };  // responses
enum {                                                             // attributes; the others are kept for those who ask
    MT_VISIBLE = 2,
    MT_SENSITIVE = 3,
    MT_BITMAP = 16,
    MT_WIDTH = 18,
    MT_MOST_CHARACTERS = 34,  // that a text field takes
    MT_IDENTIFIER = 62,       // the item's name in recorded macros
    MT_EDITABLE = 100,        // else the user may look at the value, but not change it
    MT_BESIDE = 101           // stands on the line of the next item, behind it
};

// ---- Items ----
struct QDUI_value_cb_s {  // what a callback is told
    int reason = 0, kind = 0, item = 0;
    int integer = 0;  // also the index of a choice
    double real = 0;
    std::string text{};
    int key = 0;         // of a key event
    bool accept = true;  // a callback clears it to keep the key out of the text
    int result = 0;
};

// A function and the data it is registered with, which keep their type and come second in the call.
template <class First, class Last> struct MT_function : std::function<int(First*, Last*)> {
    MT_function() = default;
    template <class F, class... Data>
    requires std::invocable<F, First*, Data*..., Last*> MT_function(F f, Data*... data)
        : std::function<int(First*, Last*)>([=](First* first, Last* last) mutable -> int {
              if constexpr (!std::is_void_v<decltype(f(first, data..., last))>)
                  return f(first, data..., last);
              else
                  f(first, data..., last);
              return 1;  // no answer is consent
          }) {}
};

struct MT_on {  // a callback for one reason, or for any with reason 0
    int reason;
    MT_function<DLG_cb_data_s, QDUI_value_cb_s> call;
    template <class... F>
    requires std::constructible_from<decltype(call), F...> MT_on(int reason, F... f) : reason(reason), call(f...) {}
};

struct MT_attribute {
    int code;
    std::vector<int> values{};
    std::string text{};
    template <std::convertible_to<int>... V>
    MT_attribute(int code, V... values) : code(code), values{static_cast<int>(values)...} {}
    MT_attribute(int code, const char* text) : code(code), text(text) {}
};

// Where a value lives: the caller's variable or selection, a component or its value record.
using MT_data_t = std::variant<std::nullptr_t, bool*, int*, double*, std::string*, QDUI_selection_s*, void*>;
using MT_rows = std::vector<std::string>;

// What a text field knows beside its text.
struct MT_editing_s {
    std::size_t insert_position = 0, selection_start = 0, selection_end = 0;  // in bytes
    std::size_t most_characters = std::string::npos;
    MT_rows options{};  // the completion list, empty when closed
    int highlighted = -1;
};

// {kind, label, then in any order: data, rows, callbacks, attributes}, or {kind, callback, its data}.
struct MT_item_s {
    int kind = 0;
    std::string label, bitmap, tooltip, identifier;
    MT_data_t data;
    MT_rows rows;  // of an option menu, a radio box, a list
    std::set<int> hidden_rows;
    std::vector<MT_on> callbacks;
    std::vector<MT_attribute> attributes;
    bool visible = true, sensitive = true, editable = true, beside = false;
    // While the dialog runs: what stands in the item, and what the toolkit made for it.
    std::string shown;
    MT_editing_s editing;
    std::shared_ptr<DLG_cb_data_s> part;
    std::shared_ptr<QDS::TL_tree_list> tree;

    MT_item_s() = default;
    template <class... Parts>
    MT_item_s(int kind, std::string label = "", Parts... parts) : kind(kind), label(std::move(label)) {
        (put(std::move(parts)), ...);
    }
    template <class F, class... Data>
    requires std::constructible_from<MT_on, int, F, Data...> MT_item_s(int kind, F f, Data... data)
        : kind(kind), callbacks{MT_on(0, f, data...)} {}

private:
    void put(MT_data_t place) { data = place; }
    void put(char*) = delete;  // it would pass for a component
    void put(MT_rows texts) { rows = std::move(texts); }
    void put(MT_on callback) { callbacks.push_back(std::move(callback)); }
    void put(MT_attribute attribute);
};
using MT_items = std::vector<MT_item_s>;

// ---- Dialogs ----
struct MT_attributes_s {
    int dialog_id = 0;
};
inline void MT_init_attributes(MT_attributes_s* attributes, int dialog_id) { *attributes = {dialog_id}; }

// A dialog, or the part of one that belongs to a component. Both number their items from 0.
struct DLG_cb_data_s : std::enable_shared_from_this<DLG_cb_data_s> {
    MT_items items;
    DLG_cb_data_s* owner = nullptr;  // of a part: what is around it, and the item there that holds the component
    int owner_item = 0;
    void* component = nullptr;
    std::string cue, title;  // of a whole dialog
    MT_attributes_s attributes;
    bool modal = false;
    bool in_graphics = false;  // floats beside the model: behind all dialogs, and never out of reach
    bool buttons[4] = {true, false, false, true};  // OK, Apply, Back, Cancel: can be pressed
    std::optional<int> response;
    ~DLG_cb_data_s();
};

int mtDialogExtended(const std::string& cue, const std::string& title, const MT_items& items,
                     const MT_attributes_s& attributes = {});
void mtEndEventLoop(DLG_cb_data_s* dialog, int response);  // the first response given holds

struct MT_button_s {
    std::string label;
    int response = 0;  // 0: OK, Back, Cancel, by place
};
int mtMessage(const std::string& title, const MT_rows& lines, const std::vector<MT_button_s>& buttons = {{"OK"}});
inline int mtErrorDialog(const std::string& title, const MT_rows& lines) { return mtMessage(title, lines); }

// A persistent dialog lives without a loop. It is taken down when the user's step is over: what its items point to must
// live until its MT_DESTROY_CB.
DLG_cb_data_s* MT_create_persistent_dialog(const std::string& cue, const std::string& title, const MT_items& items,
                                           const MT_attributes_s& attributes = {});
void MT_manage_persistent_dialog(DLG_cb_data_s* dialog);
void MT_unmanage_persistent_dialog(DLG_cb_data_s* dialog);
void MT_delete_persistent_dialog(DLG_cb_data_s* dialog);

// Changes made by the program: silent, unless told to notify. Without data, the item's own variable is meant.
void mtAskItemValue(DLG_cb_data_s* dialog, int item, MT_data_t into);
void mtSetItemValue(DLG_cb_data_s* dialog, int item, MT_data_t from, bool notify = false);
// A buffer would pass for a component.
template <std::same_as<char*> Text> void mtAskItemValue(DLG_cb_data_s*, int, Text) = delete;
template <std::same_as<char*> Text> void mtSetItemValue(DLG_cb_data_s*, int, Text, bool = false) = delete;
void mtChangeItemLabel(DLG_cb_data_s* dialog, int item, const std::string& label);
void mtChangeItemVisibility(DLG_cb_data_s* dialog, int item, bool visible);
void mtChangeItemSensitivity(DLG_cb_data_s* dialog, int item, bool sensitive);
void mtChangeItemEditability(DLG_cb_data_s* dialog, int item, bool editable);
void MT_change_opt_menu_visibility(DLG_cb_data_s* dialog, int item, int row,
                                   bool visible);  // the others keep their numbers
void mtChangeItemRows(DLG_cb_data_s* dialog, int item, const MT_rows& rows);
void mtChangeNavButtonSensitivity(DLG_cb_data_s* dialog, int button, bool sensitive);
QDS::TL_tree_list* MT_ask_tree_control(DLG_cb_data_s* dialog, int item);

// Recorded macros find an item by its identifier and, where that isn't enough, a text.
bool MT_is_macro_in_action();
void MT_set_macro_in_action(bool on);
void MT_set_string_identifier(DLG_cb_data_s* dialog, int item, const std::string& identifier, const std::string& text);

void MT_set_text_tooltip(DLG_cb_data_s* dialog, int item, const std::string& text);
void MT_change_pixmap(DLG_cb_data_s* dialog, int item, const std::string& bitmap);

// Opens a popup menu, which the toolkit frees. For callbacks of a pulldown button that is pressed, or of any other item
// whose menu is requested.
void MT_show_popup_menu(DYN_POP_manager_list_s* menu);

// Text fields. Positions are in bytes, between characters.
std::size_t MT_ask_text_insert_position(DLG_cb_data_s* dialog, int item);
void MT_text_set_selection(DLG_cb_data_s* dialog, int item, std::size_t start, std::size_t end);
void MT_insert_text(DLG_cb_data_s* dialog, int item, const std::string& text);  // over the selection, as if typed
// The list under the field; no texts close it. A choice is told by MT_COMPLETION_CHOSEN.
void MT_show_autocomplete_options(DLG_cb_data_s* dialog, int item, const MT_rows& texts);
void mtStatusAreaImmediate(const std::string& text);
const std::string& MT_ask_status_area();

// ---- Component types ----
using MT_TYPE = int;
using MT_word_t = std::intptr_t;  // a pointer or a number on its way through a function table

template <class T> T MT_take(const MT_word_t*& words) { return (T)*words++; }

struct MT_component_function_t {  // takes a plain function of any signature
    int id;
    std::function<MT_word_t(const MT_word_t*)> call;
    MT_component_function_t(int id, std::nullptr_t) : id(id) {}
    template <class R, class... A> MT_component_function_t(int id, R (*f)(A...)) : id(id) {
        call = [f]([[maybe_unused]] const MT_word_t* words) -> MT_word_t {
            const std::tuple<A...> arguments{MT_take<A>(words)...};
            if constexpr (std::is_void_v<R>) {
                std::apply(f, arguments);
                return 0;
            } else {
                return (MT_word_t)std::apply(f, arguments);
            }
        };
    }
};
struct MT_component_property_s {
    int id;
    const char *name, *category;
    int type;
    char flag;
    const void* options;
};

// What a component type can do, by the number of its function in the table.
enum {
    MT_fn_create = 1,    // (value record) → component
    MT_fn_destroy = 2,   // (component)
    MT_fn_describe = 3,  // (component, MT_item_s* the item that holds it)
    MT_fn_count = 5,     // (component) → number of items
    MT_fn_items = 6,     // (component, MT_item_s* items)
    MT_fn_refresh = 7,   // (component): from its value record
    MT_fn_store = 8,     // (component): to its value record
    MT_fn_ask_property = 15,
    MT_fn_set_property = 16,
    MT_fn_main_item = 24,
    MT_fn_ask_text = 25,  // (component) → what it stands for, where that isn't what its main item shows
    MT_fn_set_text = 26,
    MT_fn_label = 27,
    MT_fn_sensitivity = 31,
    MT_fn_editability = 50,
    MT_fn_pressed = 63,
    MT_fn_is_button = 64
};
MT_TYPE MT_register_component(const std::string& class_id, const std::string& name, int kind,
                              const MT_component_function_t* functions, const MT_component_property_s* properties);
MT_TYPE MT_ask_component_type(const std::string& class_id);
void* MT_create_component(MT_TYPE type, void* value);
void MT_destroy_component(void* component);
// For dialog designers, who have types describe themselves and write code. 0 when the type has no such function.
MT_word_t MT_call_component_function(MT_TYPE type, int function, std::vector<MT_word_t> arguments);
void* MT_ask_component_property(void* component, int id);
void MT_set_component_property(void* component, int id, const void* value);
DLG_cb_data_s* MT_ask_component_dialog_data(void* component);  // null while no dialog shows it
void* MT_ask_component(DLG_cb_data_s* dialog, int item);       // null when the item is none
int MT_ask_item_type(DLG_cb_data_s* dialog, int item);         // of a component, the type it was registered as
int MT_dispatch_component_callback(void* component, int reason, const QDUI_value_cb_s* value);
int MT_pass_on_component_callback(DLG_cb_data_s* dialog, void* component, QDUI_value_cb_s* value);

// ---- The user ----
struct UI_source {
    virtual ~UI_source() = default;
    virtual bool step() = 0;  // takes the next step for a loop; false when nobody is there any more
};
extern UI_source* UI_user;

// For whoever carries out a step. It holds the dialogs meanwhile, since a callback may delete them.
std::vector<std::shared_ptr<DLG_cb_data_s>> MT_dialogs_in_reach();         // the front one first
bool MT_enter(DLG_cb_data_s* dialog, int item, const std::string& value);  // false: no value for this item
bool MT_press(DLG_cb_data_s* dialog, int item);                            // false: nothing to press
void MT_press_button(DLG_cb_data_s* dialog, int button);
// Typing goes key by key and leaves the field open, until Enter is pressed or something else is touched.
bool MT_type(DLG_cb_data_s* dialog, int item, const std::string& text);  // false: no text field
bool MT_press_enter();                                                   // false: no field is open
bool MT_choose_completion(const std::string& text);  // by its beginning; false: the open field offers no such thing
std::shared_ptr<DYN_POP_manager_list_s> MT_open_popup_menu(DLG_cb_data_s* dialog, int item);  // null: it has none
std::optional<int> MT_run_callbacks(DLG_cb_data_s* dialog, int item, QDUI_value_cb_s* value);
