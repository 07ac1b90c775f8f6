/*
 * Runs dialogs as lists of items, each with a shown text and a pointer to the caller's variable.
 * build() copies the items, and fill() gives each component a part, which is a nested dialog that
 * knows its owner; most work recurses along these two links. A modal dialog loops over
 * UI_user->step() until mtEndEventLoop() sets its response, while persistent ones live in
 * `persistent` and are shown or hidden through `screen`. The functions for user actions write the
 * value first and then run the item's callbacks.
 */
#include "widgetry/mt.h"

#include <algorithm>
#include <charconv>
#include <ranges>
#include <unordered_map>

#include "corebase/error.h"
#include "corebase/text.h"
#include "widgetry/dyn_pop.h"
#include "widgetry/tl.h"

UI_source* UI_user = nullptr;

// ---- Values: a dialog shows text, the caller's variable says what it means ----
template <class T> constexpr bool is_number = std::is_arithmetic_v<std::remove_pointer_t<T>>;

static std::string read(const MT_data_t& data) {
    return std::visit(
        []<class T>(T place) -> std::string {
            // Room for an int or the shortest form of a double, which takes up to 24 characters,
            // as in -1.7976931348623157e+308. The unary plus below turns bool and char into int,
            // so they come out as digits.
            char text[32];
            if constexpr (std::is_same_v<T, std::string*>)
                return *place;
            else if constexpr (is_number<T>)
                return {text, std::to_chars(text, std::end(text), +*place).ptr};
            else
                return "";
        },
        data);
}

static bool write(const MT_data_t& data, const std::string& text) {
    return std::visit(
        [&]<class T>(T place) {
            if constexpr (std::is_same_v<T, std::string*>)
                *place = text;
            else if constexpr (is_number<T>) {
                auto value = +*place;
                const char* end = text.data() + text.size();
                // The number has to use up the whole text: "12x", "" and, for an int, "1.5" are
                // refused, and the caller's variable keeps its old value.
                if (std::from_chars(text.data(), end, value) != std::from_chars_result{end, {}}) return false;
                *place = value;
            }
            // A place that is neither a string nor a number takes no text, yet counts as success.
            return true;
        },
        data);
}

static void* address(const MT_data_t& data) {
    return std::visit([](auto place) -> void* { return place; }, data);
}

// Attributes without a field of their own are collected in `attributes`. The MT_SENSITIVE of
// MT_NAV_BUTTONS goes there too, because it carries four values, one per button, which build()
// reads from the first entry.
void MT_item_s::put(MT_attribute attribute) {
    if (attribute.code == MT_VISIBLE)
        visible = attribute.values.at(0);
    else if (attribute.code == MT_SENSITIVE && kind != MT_NAV_BUTTONS)
        sensitive = attribute.values.at(0);
    else if (attribute.code == MT_EDITABLE)
        editable = attribute.values.at(0);
    else if (attribute.code == MT_BESIDE)
        beside = true;
    else if (attribute.code == MT_MOST_CHARACTERS)
        editing.most_characters = attribute.values.at(0);
    else if (attribute.code == MT_BITMAP)
        bitmap = attribute.text;
    else if (attribute.code == MT_IDENTIFIER)
        identifier = attribute.text;
    else
        attributes.push_back(std::move(attribute));
}

// ---- Component types ----
namespace {
struct Type {
    std::string class_id;
    std::vector<MT_component_function_t> functions;
};
// The part is null until make_part() sets it and again once take_down() has run. It is not owned
// here; the item that shows the component holds it.
struct Component {
    MT_TYPE type;
    DLG_cb_data_s* part;
};
}  // namespace
// An MT_TYPE is the index into this list plus the MT_REGISTERED bit, so entries must not be
// removed or reordered.
static std::vector<Type> types;
static std::unordered_map<void*, Component> components;  // beside the records, which look as their types like

// No value means that the type lacks the function, which is different from a function that answers
// 0. Callers rely on that to fall back to the component's main item. An index beyond the list
// throws.
static std::optional<MT_word_t> call_type(MT_TYPE type, int id, std::initializer_list<MT_word_t> words) {
    for (const auto& function : types.at(type & ~MT_REGISTERED).functions)
        if (function.id == id) return function.call(words.begin());
    return {};
}
// Passes the component as the first word and two zeros after the last, for functions that read
// further than the caller went. The component has to be in `components`, or at() throws.
template <class... Words> static std::optional<MT_word_t> call(void* component, int id, Words... words) {
    return call_type(components.at(component).type, id, {(MT_word_t)component, (MT_word_t)words..., 0, 0});
}

// Item 0 stands in where a type doesn't name its main item.
static int ask_main_item(void* component) { return static_cast<int>(call(component, MT_fn_main_item).value_or(0)); }

MT_TYPE MT_register_component(const std::string& class_id, const std::string&, int,
                              const MT_component_function_t* functions, const MT_component_property_s*) {
    const auto known = std::ranges::find(types, class_id, &Type::class_id);
    Type& type = known != types.end() ? *known : types.emplace_back(Type{class_id, {}});
    // Registering a class again swaps its functions but keeps its index, so types handed out
    // earlier stay good. The table ends at the first entry whose id is 0.
    type.functions.clear();
    for (; functions->id; ++functions) type.functions.push_back(*functions);
    return MT_ask_component_type(class_id);
}
MT_TYPE MT_ask_component_type(const std::string& class_id) {
    // An unknown class gives the index one past the end. With two types registered that is 2,
    // which types.at() refuses as long as no third one arrives.
    return MT_REGISTERED | static_cast<int>(std::ranges::find(types, class_id, &Type::class_id) - types.begin());
}
void* MT_create_component(MT_TYPE type, void* value) {
    // A type has to have MT_fn_create, as value() throws without it. The record enters
    // `components` afterwards, since its address is not known before.
    void* component = (void*)call_type(type, MT_fn_create, {(MT_word_t)value}).value();
    components[component] = {type, nullptr};
    return component;
}
void MT_destroy_component(void* component) {
    // The entry has to outlast this call, which finds the type in it.
    call(component, MT_fn_destroy);
    components.erase(component);
}
// Unlike call(), this doesn't put the component in front: the caller passes every word the
// function expects. A missing function answers 0.
MT_word_t MT_call_component_function(MT_TYPE type, int function, std::vector<MT_word_t> arguments) {
    const auto& functions = types.at(type & ~MT_REGISTERED).functions;
    const auto found = std::ranges::find(functions, function, &MT_component_function_t::id);
    arguments.resize(arguments.size() + 4);  // a function may take more of them
    return found == functions.end() ? 0 : found->call(arguments.data());
}
void* MT_ask_component_property(void* component, int id) {
    // Null can mean a null property as well as a type without properties.
    return (void*)call(component, MT_fn_ask_property, id).value_or(0);
}
void MT_set_component_property(void* component, int id, const void* value) {
    call(component, MT_fn_set_property, id, value);
}
DLG_cb_data_s* MT_ask_component_dialog_data(void* component) {
    const auto found = components.find(component);  // not there while it is being created
    return found == components.end() ? nullptr : found->second.part;
}
void* MT_ask_component(DLG_cb_data_s* dialog, int item) {
    const auto& part = dialog->items.at(item).part;
    return part ? part->component : nullptr;
}
int MT_ask_item_type(DLG_cb_data_s* dialog, int item) {
    void* component = MT_ask_component(dialog, item);
    // An MT_COMPONENT item answers with the type its component was created with, not with its own
    // kind.
    return component ? components.at(component).type : dialog->items[item].kind;
}

// ---- Callbacks ----
std::optional<int> MT_run_callbacks(DLG_cb_data_s* dialog, int item, QDUI_value_cb_s* value) {
    // Stays empty if no callback fits; otherwise the last one that ran decides. A callback
    // registered with reason 0 runs for every reason.
    std::optional<int> answer;
    value->item = item;
    const auto callbacks = dialog->items[item].callbacks;  // a copy: a callback may change its item
    for (const MT_on& on : callbacks)
        if (!on.reason || on.reason == value->reason) answer = on.call(dialog, value);
    return answer;
}
static std::optional<int> run(DLG_cb_data_s* dialog, int item, int reason) {
    const MT_item_s& source = dialog->items[item];
    // The shown text is told in three forms: "12.7" gives 12, 12.7 and the text itself. Text that
    // doesn't begin with a number gives 0.
    QDUI_value_cb_s value{
        reason, source.kind, item, std::atoi(source.shown.c_str()), std::atof(source.shown.c_str()), source.shown};
    return MT_run_callbacks(dialog, item, &value);
}
// The callbacks that the dialog itself has of a kind, after those of its components.
static std::optional<int> raise(DLG_cb_data_s* dialog, int kind, int reason = 0) {
    for (const MT_item_s& item : dialog->items)
        if (item.part) {
            raise(item.part.get(), kind, reason);
            // Components store their values before the dialog's own OK and Apply callbacks run
            // below, so these find the caller's variables up to date. This happens even if no such
            // callback exists.
            if (kind == MT_OK_CB || kind == MT_APPLY_CB) call(item.part->component, MT_fn_store);
        }
    std::optional<int> answer;
    for (std::size_t i = 0; i < dialog->items.size(); ++i)
        if (dialog->items[i].kind == kind) answer = run(dialog, static_cast<int>(i), reason);
    return answer;
}

// Tells the owner's item that something happened in its component. If no callback there fits, it
// climbs to the component around that one, and so on, until one answers or the outermost dialog is
// reached, which gives 0.
int MT_dispatch_component_callback(void* component, int reason, const QDUI_value_cb_s* value) {
    const DLG_cb_data_s* part = MT_ask_component_dialog_data(component);
    if (!part) return 0;
    // Stored first, so that the callbacks can read the new value from the caller's variable.
    call(component, MT_fn_store);
    // A copy, because MT_run_callbacks() writes the owner's item number into it.
    QDUI_value_cb_s told = value ? *value : QDUI_value_cb_s();
    told.reason = reason;
    if (const auto answer = MT_run_callbacks(part->owner, part->owner_item, &told)) return *answer;
    return part->owner->component ? MT_dispatch_component_callback(part->owner->component, reason, value) : 0;
}
// Fits as a callback on an item inside a component: what happens to that item is reported as
// happening to the component.
int MT_pass_on_component_callback(DLG_cb_data_s*, void* component, QDUI_value_cb_s* value) {
    return MT_dispatch_component_callback(component, value->reason, value);
}

// ---- Dialogs ----
static auto& screen = *new std::vector<DLG_cb_data_s*>;                      // the front one last
// Owns the persistent dialogs, whereas `screen` has plain pointers that the destructor of a dialog
// takes out.
static auto& persistent = *new std::vector<std::shared_ptr<DLG_cb_data_s>>;  // not taken down at exit
// The order is that of DLG_cb_data_s::buttons and of the button numbers that callers pass, so the
// two must change together.
static const struct {
    int response, callback;
} nav_buttons[] = {{MT_OK, MT_OK_CB}, {MT_APPLY, MT_APPLY_CB}, {MT_BACK, MT_BACK_CB}, {MT_CANCEL, MT_CANCEL_CB}};

// Response, navigation buttons and the place on the screen belong to the outermost dialog; code
// that got a part has to climb there first.
static DLG_cb_data_s* whole(DLG_cb_data_s* dialog) { return dialog->owner ? whole(dialog->owner) : dialog; }

static void place_on_screen(DLG_cb_data_s* dialog, bool shown) {
    const auto front = [] { return screen.empty() ? nullptr : screen.back(); };
    DLG_cb_data_s* before = front();
    // Taking it out first means that showing a dialog again moves it to the front instead of
    // listing it twice.
    std::erase(screen, dialog);
    // Dialogs in the graphics window go to the back. With A and B on the screen, an ordinary C
    // gives A, B, C, and a C in graphics gives C, A, B.
    if (shown) screen.insert(dialog->in_graphics ? screen.begin() : screen.end(), dialog);
    if (front() == before) return;
    if (before) raise(before, MT_FOCUS_CB, 2);
    // Asked again, since the callbacks of the dialog that lost the front may have changed the
    // screen.
    if (front()) raise(front(), MT_FOCUS_CB, 3);
}

static void fill(DLG_cb_data_s* dialog);
// `item` is a reference into dialog->items, so nothing called from here may resize that list. The
// type has to answer MT_fn_count, or value() throws.
static void make_part(DLG_cb_data_s* dialog, MT_item_s& item, int index, void* component) {
    item.part = std::make_shared<DLG_cb_data_s>();
    item.part->owner = dialog;
    item.part->owner_item = index;
    item.part->component = component;
    call(component, MT_fn_describe, &item);
    item.part->items.resize(call(component, MT_fn_count).value());
    call(component, MT_fn_items, item.part->items.data());
    // Entered before fill(), so that components nested in this part can already reach its dialog
    // data.
    components.at(component).part = item.part.get();
    fill(item.part.get());
    // Has to wait for fill(): a type without MT_fn_editability hands this to the main item of its
    // part, and that may be a component itself.
    if (!item.editable) mtChangeItemEditability(dialog, index, false);
}
static void fill(DLG_cb_data_s* dialog) {
    for (std::size_t i = 0; i < dialog->items.size(); ++i) {
        MT_item_s& item = dialog->items[i];
        item.shown = read(item.data);
        item.editing.insert_position = item.shown.size();
        if (item.kind == MT_TREE) item.tree = std::make_shared<QDS::TL_tree_list>();
        // For a registered kind this is the caller's variable, from which a component is made that
        // take_down() destroys again. For MT_COMPONENT it is the component itself, which stays the
        // caller's.
        void* const data = address(item.data);
        if (item.kind & MT_REGISTERED)
            make_part(dialog, item, static_cast<int>(i), MT_create_component(item.kind, data));
        else if (item.kind == MT_COMPONENT)
            make_part(dialog, item, static_cast<int>(i), data);
    }
}

static auto build(const std::string& cue, const std::string& title, const MT_items& items,
                  const MT_attributes_s& attributes, bool modal) {
    const auto dialog = std::make_shared<DLG_cb_data_s>();
    std::tie(dialog->cue, dialog->title, dialog->items, dialog->modal) = std::tie(cue, title, items, modal);
    dialog->attributes = attributes;
    // A button is on if the dialog has a callback for it: items for OK and Cancel give 1, 0, 0, 1.
    // An MT_NAV_BUTTONS item then overrides all four, which is how mtMessage() switches them off.
    for (const MT_item_s& item : items)
        for (int b = 0; b < 4; ++b) dialog->buttons[b] |= item.kind == nav_buttons[b].callback;
    const auto given = std::ranges::find(items, static_cast<int>(MT_NAV_BUTTONS), &MT_item_s::kind);
    if (given != items.end()) std::ranges::copy(given->attributes.at(0).values, dialog->buttons);
    fill(dialog.get());
    // Comes after fill(), so that start callbacks find the components in place. They may already
    // end the dialog.
    raise(dialog.get(), MT_START_CB);
    return dialog;
}

static void take_down(DLG_cb_data_s* dialog) {
    for (MT_item_s& item : dialog->items) {
        if (!item.part) continue;
        // Inner parts go first. They are reset by the time raise() runs below, so their destroy
        // callbacks don't run twice.
        take_down(item.part.get());
        ERROR_contain([&] { raise(item.part.get(), MT_DESTROY_CB); });
        // From here on the component counts as being in no dialog, and what its destroy function
        // dispatches reaches no callback.
        components.at(item.part->component).part = nullptr;
        if (item.kind != MT_COMPONENT) MT_destroy_component(item.part->component);
        item.part.reset();
    }
}
DLG_cb_data_s::~DLG_cb_data_s() {
    // A part was already taken down by the outermost dialog and isn't on the screen itself.
    if (owner) return;
    // Happens while the components still exist, because losing the front runs focus callbacks.
    ERROR_contain([&] { place_on_screen(this, false); });
    take_down(this);
    ERROR_contain([&] { raise(this, MT_DESTROY_CB); });  // now the caller may free what the components lived on
}

int mtDialogExtended(const std::string& cue, const std::string& title, const MT_items& items,
                     const MT_attributes_s& attributes) {
    const auto dialog = build(cue, title, items, attributes, true);
    place_on_screen(dialog.get(), true);
    // Tests whether there is a response, not its value: a button that is item 0 ends the dialog
    // with 0. When nobody is there to act, the panic callbacks run and MT_CANCEL replaces whatever
    // they set.
    while (!dialog->response)
        if (!UI_user || !UI_user->step()) raise(dialog.get(), MT_PANIC_CB), dialog->response = MT_CANCEL;
    return *dialog->response;
}
void mtEndEventLoop(DLG_cb_data_s* dialog, int response) {
    DLG_cb_data_s* ended = whole(dialog);
    if (ended->modal)
        ended->response = ended->response.value_or(response);
    else
        place_on_screen(ended, false);
}

int mtMessage(const std::string& title, const MT_rows& lines, const std::vector<MT_button_s>& buttons) {
    MT_items items;
    for (const std::string& line : lines) items.emplace_back(MT_LABEL, line);
    for (const MT_button_s& button : buttons) items.emplace_back(MT_BUTTON, button.label);
    items.emplace_back(MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 0, 0));
    const int pressed = mtDialogExtended("", title, items);
    if (pressed < 0) return pressed;
    // The buttons follow the lines, one label each: with two lines, item 3 is the second button.
    // If that button has no response of its own, its place picks one, here MT_BACK; a fourth
    // button without one throws.
    const std::size_t place = pressed - lines.size();
    return buttons[place].response ? buttons[place].response : std::vector<int>{MT_OK, MT_BACK, MT_CANCEL}.at(place);
}

// Built and started here, but not on the screen until MT_manage_persistent_dialog(). The pointer
// is good until MT_delete_persistent_dialog().
DLG_cb_data_s* MT_create_persistent_dialog(const std::string& cue, const std::string& title, const MT_items& items,
                                           const MT_attributes_s& attributes) {
    return persistent.emplace_back(build(cue, title, items, attributes, false)).get();
}
void MT_manage_persistent_dialog(DLG_cb_data_s* dialog) { place_on_screen(dialog, true); }
void MT_unmanage_persistent_dialog(DLG_cb_data_s* dialog) { place_on_screen(dialog, false); }
void MT_delete_persistent_dialog(DLG_cb_data_s* dialog) {
    place_on_screen(dialog, false);
    const auto kept = dialog->shared_from_this();  // its destroy callbacks run when the list is in order again
    std::erase(persistent, kept);
}

// ---- Changes by the program ----
void mtAskItemValue(DLG_cb_data_s* dialog, int item, MT_data_t into) {
    const MT_item_s& source = dialog->items[item];
    // Without `into`, the value goes to the caller's own variable. With it, a component is asked
    // for its text, and a type that has none passes the question to its main item, through as many
    // levels as it takes.
    if (!source.part)
        write(into.index() ? into : source.data, source.shown);
    else if (!into.index())
        call(source.part->component, MT_fn_store);
    else if (const auto text = call(source.part->component, MT_fn_ask_text))
        write(into, (const char*)*text);
    else
        mtAskItemValue(source.part.get(), ask_main_item(source.part->component), into);
}
void mtSetItemValue(DLG_cb_data_s* dialog, int item, MT_data_t from, bool notify) {
    MT_item_s& target = dialog->items[item];
    if (!target.part) {
        // Without `from`, the item shows anew what the caller's variable holds.
        target.shown = read(from.index() ? from : target.data);
        target.editing.insert_position = target.shown.size();
        write(target.data, target.shown);
    } else if (!call(target.part->component, from.index() ? MT_fn_set_text : MT_fn_refresh, address(from))) {
        // Reached if the type lacks the function, not if that answers 0. `notify` isn't passed
        // down, so the change is told once, for the item that the caller named.
        mtSetItemValue(target.part.get(), ask_main_item(target.part->component), from);
    }
    if (notify) run(dialog, item, MT_CHANGED);
}
void mtChangeItemLabel(DLG_cb_data_s* dialog, int item, const std::string& label) {
    MT_item_s& target = dialog->items[item];
    target.label = label;
    if (target.part && !call(target.part->component, MT_fn_label, label.c_str()))
        mtChangeItemLabel(target.part.get(), ask_main_item(target.part->component), label);
}
void mtChangeItemVisibility(DLG_cb_data_s* dialog, int item, bool visible) { dialog->items[item].visible = visible; }
void mtChangeItemSensitivity(DLG_cb_data_s* dialog, int item, bool sensitive) {
    dialog->items[item].sensitive = sensitive;
    // Has no way round by the main item, unlike label and editability: a type without this
    // function takes no notice.
    if (dialog->items[item].part) call(dialog->items[item].part->component, MT_fn_sensitivity, sensitive);
}
void mtChangeItemEditability(DLG_cb_data_s* dialog, int item, bool editable) {
    dialog->items[item].editable = editable;
    const auto part = dialog->items[item].part;
    if (part && !call(part->component, MT_fn_editability, editable))
        mtChangeItemEditability(part.get(), ask_main_item(part->component), editable);
}
void MT_change_opt_menu_visibility(DLG_cb_data_s* dialog, int item, int row, bool visible) {
    // Rows are hidden by number and the others keep theirs, so the value of a chosen row doesn't
    // shift.
    auto& hidden = dialog->items[item].hidden_rows;
    if (visible)
        hidden.erase(row);
    else
        hidden.insert(row);
}
// The hidden numbers stay and apply to the new rows.
void mtChangeItemRows(DLG_cb_data_s* dialog, int item, const MT_rows& rows) { dialog->items[item].rows = rows; }
void mtChangeNavButtonSensitivity(DLG_cb_data_s* dialog, int button, bool on) { whole(dialog)->buttons[button] = on; }
QDS::TL_tree_list* MT_ask_tree_control(DLG_cb_data_s* dialog, int item) { return dialog->items.at(item).tree.get(); }

// ---- Changes by the user ----
std::vector<std::shared_ptr<DLG_cb_data_s>> MT_dialogs_in_reach() {
    std::vector<std::shared_ptr<DLG_cb_data_s>> result;
    bool blocked = false;  // by a modal dialog in front
    // From front to back: with G in graphics, A, a modal M and P in front, the result is P, M, G.
    // The shared pointers keep the dialogs alive while the caller works through them.
    for (DLG_cb_data_s* dialog : screen | std::views::reverse) {
        if (!blocked || dialog->in_graphics) result.push_back(dialog->shared_from_this());
        blocked |= dialog->modal;
    }
    return result;
}

// The text field that the user is in.
static std::weak_ptr<DLG_cb_data_s> open_dialog;
// Means something only while open_dialog is alive. That is a weak pointer, so deleting a dialog
// closes its field by itself.
static int open_item = 0;

// Without arguments it leaves any open field; with them it does nothing if that field is the open
// one.
static void leave_field(DLG_cb_data_s* going_to = nullptr, int item = 0) {
    const auto dialog = open_dialog.lock();
    if (!dialog || (dialog.get() == going_to && item == open_item)) return;
    // Reset before the callbacks run, so that one which goes to another field doesn't leave this
    // one a second time.
    open_dialog.reset();
    dialog->items[open_item].editing.options.clear();
    if (std::ranges::count(screen, whole(dialog.get()))) run(dialog.get(), open_item, MT_LEFT);
}

// A value that is too long or doesn't fit the variable's type answers false and leaves the item as
// it was, although another open field has been left by then.
bool MT_enter(DLG_cb_data_s* dialog, int item, const std::string& value) {
    leave_field(dialog, item);
    if (QDS::UString(value).size() > dialog->items[item].editing.most_characters) return false;
    if (!write(dialog->items[item].data, value)) return false;
    dialog->items[item].shown = value;
    dialog->items[item].editing.insert_position = value.size();
    for (const int reason : {MT_ENTERED, MT_CHANGED, MT_ACTIVATED, MT_LEFT}) {  // comes, types, presses Enter, goes
        // Any of these callbacks may end or hide the dialog, and then the remaining reasons are
        // dropped.
        if (whole(dialog)->response || !std::ranges::count(screen, whole(dialog))) break;
        run(dialog, item, reason);
        dialog->items[item].editing.options.clear();
    }
    return true;
}

bool MT_press(DLG_cb_data_s* dialog, int item) {
    leave_field(dialog, item);
    if (dialog->items[item].kind == MT_TOGGLE)
        return MT_enter(dialog, item, dialog->items[item].shown == "0" ? "1" : "0");
    // An answer of any value, 0 included, means that the press is dealt with and the dialog stays.
    if (run(dialog, item, MT_ACTIVATED)) return true;
    if (dialog->component)
        return call(dialog->component, MT_fn_is_button).value_or(0) && call(dialog->component, MT_fn_pressed);
    if (dialog->items[item].kind != MT_BUTTON || !dialog->modal) return false;
    // A button without a callback ends a modal dialog with its item number, from which mtMessage()
    // works out the response.
    mtEndEventLoop(dialog, item);
    return true;
}

// The callback answers 0 to stay, 1 to go on, or a response of its own. Only without a callback does Apply end.
void MT_press_button(DLG_cb_data_s* dialog, int button) {
    // Left first, so that the field's MT_LEFT callbacks run before those of the button.
    leave_field();
    const auto [response, callback] = nav_buttons[button];
    // Without a callback the button's own response stands in, and being negative it ends the
    // dialog. With one, a 1 for OK ends with MT_OK, while a 1 for Apply keeps the dialog open.
    const int answer = raise(dialog, callback).value_or(response);
    if (answer < 0)
        mtEndEventLoop(dialog, answer);
    else if (answer && response != MT_APPLY)
        mtEndEventLoop(dialog, response);
}

// ---- Text fields ----
std::size_t MT_ask_text_insert_position(DLG_cb_data_s* dialog, int item) {
    return dialog->items[item].editing.insert_position;
}
void MT_text_set_selection(DLG_cb_data_s* dialog, int item, std::size_t start, std::size_t end) {
    MT_editing_s& editing = dialog->items[item].editing;
    const std::size_t size = dialog->items[item].shown.size();
    // Both ends are held within the text: in "abc", 1 to 9 selects 1 to 3, and 5 to 9 becomes an
    // empty selection at 3. Inserting starts at the front of the selection, as MT_insert_text()
    // expects.
    editing.selection_end = std::min(end, size);
    editing.selection_start = std::min(start, editing.selection_end);
    editing.insert_position = editing.selection_start;
}
void MT_insert_text(DLG_cb_data_s* dialog, int item, const std::string& text) {
    MT_item_s& field = dialog->items[item];
    MT_editing_s& editing = field.editing;
    const std::size_t start = std::min(editing.insert_position, field.shown.size());
    // Replaces the selection, which begins at the insert position. Without one both ends are 0 and
    // nothing is erased.
    field.shown.erase(start, editing.selection_end - editing.selection_start);
    // Counted after erasing, so that a replaced selection makes room. With a limit of 5, "xyz" at
    // the end of "abcd" gives "abcdx". The min below keeps the subtraction from wrapping if the
    // program set a text beyond the limit.
    const std::size_t present = QDS::UString(field.shown).size();
    const std::string_view fitting =
        STR_cut(text, text.size(), editing.most_characters - std::min(present, editing.most_characters));
    field.shown.insert(start, fitting);
    editing.insert_position = start + fitting.size();
    editing.selection_start = editing.selection_end = 0;
    // May refuse a number that is half typed, such as "-": the field shows it, while the variable
    // keeps its last value.
    write(field.data, field.shown);
    run(dialog, item, MT_CHANGED);
}
void MT_show_autocomplete_options(DLG_cb_data_s* dialog, int item, const MT_rows& texts) {
    dialog->items[item].editing.options = texts;
}

static bool macro_in_action = false;
bool MT_is_macro_in_action() { return macro_in_action; }
void MT_set_macro_in_action(bool on) { macro_in_action = on; }
void MT_set_string_identifier(DLG_cb_data_s* dialog, int item, const std::string& identifier, const std::string& text) {
    dialog->items.at(item).identifier = identifier + "/" + text;
}

void MT_set_text_tooltip(DLG_cb_data_s* dialog, int item, const std::string& text) {
    dialog->items[item].tooltip = text;
}
void MT_change_pixmap(DLG_cb_data_s* dialog, int item, const std::string& bitmap) {
    dialog->items[item].bitmap = bitmap;
}

static std::string status_area;
void mtStatusAreaImmediate(const std::string& text) { status_area = text; }
const std::string& MT_ask_status_area() { return status_area; }

bool MT_type(DLG_cb_data_s* dialog, int item, const std::string& text) {
    const int kind = dialog->items[item].kind;
    if (kind != MT_TEXT && kind != MT_WIDE_TEXT) return false;
    leave_field(dialog, item);
    // Typing on in the same field finds it still open and doesn't enter it again.
    if (open_dialog.expired()) {
        open_dialog = dialog->weak_from_this();
        open_item = item;
        run(dialog, item, MT_ENTERED);
    }
    // Stops as soon as a callback leaves the field or the dialog is gone; the rest of the text is
    // dropped.
    for (std::size_t at = 0; at < text.size() && !open_dialog.expired();) {
        const std::string character(STR_cut(std::string_view(text).substr(at), text.size(), 1));
        at += character.size();
        QDUI_value_cb_s key{.reason = MT_KEY, .kind = kind, .item = item, .text = character};
        // Key callbacks see each character before it is in the text and decide through `accept`
        // whether it gets there.
        MT_run_callbacks(dialog, item, &key);
        if (key.accept) MT_insert_text(dialog, item, character);
    }
    return true;
}

bool MT_press_enter() {
    const auto dialog = open_dialog.lock();
    if (!dialog) return false;
    dialog->items[open_item].editing.options.clear();
    run(dialog.get(), open_item, MT_ACTIVATED);
    // Enter also ends the editing, so MT_LEFT follows MT_ACTIVATED unless a callback left the
    // field already.
    leave_field();
    return true;
}

bool MT_choose_completion(const std::string& text) {
    const auto dialog = open_dialog.lock();
    if (!dialog) return false;
    // A copy, because the item's own list is cleared below while `chosen` still points into this
    // one.
    const MT_rows options = dialog->items[open_item].editing.options;
    auto chosen = std::ranges::find(options, text);
    // An exact match goes first. Otherwise the text has to be followed by a space: "M6" finds "M6
    // bolt" but not "M60".
    if (chosen == options.end())
        chosen =
            std::ranges::find_if(options, [&](const std::string& option) { return option.starts_with(text + " "); });
    if (chosen == options.end()) return false;
    for (const int reason : {MT_COMPLETION_HIGHLIGHTED, MT_COMPLETION_CHOSEN}) {
        QDUI_value_cb_s value{.reason = reason, .kind = MT_TEXT, .item = open_item, .text = *chosen};
        // Cleared between the two callbacks, so that the second one can offer new options that
        // stay.
        if (reason == MT_COMPLETION_CHOSEN) dialog->items[open_item].editing.options.clear();
        MT_run_callbacks(dialog.get(), open_item, &value);
    }
    return true;
}

// ---- Popup menus ----
static std::shared_ptr<DYN_POP_manager_list_s> popup_menu;
// Takes over the menu, which DYN_POP_free_list frees with its last holder. A menu that nobody
// fetched is released here.
void MT_show_popup_menu(DYN_POP_manager_list_s* menu) { popup_menu.reset(menu, DYN_POP_free_list); }

std::shared_ptr<DYN_POP_manager_list_s> MT_open_popup_menu(DLG_cb_data_s* dialog, int item) {
    leave_field(dialog, item);
    run(dialog, item, dialog->items[item].kind == MT_PULLDOWN ? MT_ACTIVATED : MT_MENU_REQUESTED);
    // The callback hands its menu over through MT_show_popup_menu(). Taking it out leaves nothing
    // for the next call, which answers null if its callback shows no menu.
    return std::exchange(popup_menu, nullptr);
}
