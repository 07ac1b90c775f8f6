// The items that dialogs are made of, and their callbacks.
#pragma once
#include <concepts>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/dialogs/mt_data.h"

namespace QDS {
class TL_tree_list;
}
struct DLG_cb_data_s;

struct QDUI_value_cb_s {  // what a callback is told
    int reason = 0, kind = 0, item = 0;
    int integer = 0;  // also the index of a choice
    double real = 0;
    std::string text{};
    int key = 0;         // of a key event
    bool accept = true;  // a callback clears it to keep the key out of the text, a component when it rejects the value
    int result = 0;
    int inner_item = 0;  // where the item is a component: which of its own it reports of
};

// A function and the data it is registered with, which keep their type and come second in the call.
template <class First, class Last> struct MT_function : std::function<int(First*, Last*)> {
    MT_function() = default;
    template <class F, class... Data>
    requires std::invocable<F, First*, Data*..., Last*> MT_function(F f, Data*... data)
        : std::function<int(First*, Last*)>([=](First* first, Last* last) mutable -> int {
              if constexpr (std::is_void_v<decltype(f(first, data..., last))>) {
                  f(first, data..., last);
                  return 1;  // no answer is consent
              } else {
                  return f(first, data..., last);
              }
          }) {}
};

struct MT_on {  // a callback for one reason, or for MT_ANY_REASON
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

using MT_rows = std::vector<std::string>;

// What an item says about itself. The toolkit asks again after each callback and each step of the user, and changes the
// item where the answer has: that fires no callback and leaves values alone. So answers must be quick and change
// nothing. While an item is hidden, only MT_shown_if is asked.
struct MT_shown_if {
    std::function<bool()> holds;
};
struct MT_enabled_if {
    std::function<bool()> holds;
};
struct MT_text_of {  // its label
    std::function<std::string()> ask;
};
template <class Part>
concept MT_item_rule =
    std::same_as<Part, MT_shown_if> || std::same_as<Part, MT_enabled_if> || std::same_as<Part, MT_text_of>;

// What a text field knows beside its text.
struct MT_editing_s {
    std::size_t insert_position = 0, selection_start = 0, selection_end = 0;  // in bytes
    std::size_t most_characters = std::string::npos;
    MT_rows options{};  // the completion list, empty when closed
    int highlighted = -1;
};

struct MT_scale_options_s {
    double minimum, maximum;
    int decimals = 0;
    bool shows_value = true;
};
struct MT_spin_options_s {  // of a number field with arrows
    double minimum, maximum, increment;
    bool wraps = false;  // from one end to the other
};

// What may stand behind the label of an item. A plain item can't be bound to a record: only a component has one.
template <class Part, class Kind>
concept MT_item_part = MT_item_rule<Part> || std::same_as<Part, MT_on> || std::same_as<Part, MT_attribute> ||
    std::same_as<Part, MT_rows> || std::same_as<Part, MT_scale_options_s> || std::same_as<Part, MT_spin_options_s> ||
    std::same_as<Part, MT_data_t> || std::convertible_to<Part, MT_component_s*> ||
    std::same_as<Part, QDUI_selection_s*> ||
    (std::convertible_to<Part, MT_data_t> &&
     (!std::same_as<Kind, MT_item_kind> || std::same_as<Part, std::string*> || !std::convertible_to<Part, MT_record>));

// {kind, label, then in any order: data, range, rows, callbacks, attributes, rules}, or {kind, callback, its data}. A
// rule may stand in place of the label.
struct MT_item_s {
    int kind = 0;
    std::string label, bitmap, tooltip, identifier;
    MT_data_t data;
    MT_rows rows;         // of an option menu, a radio box, a list
    MT_rows row_bitmaps;  // none, or one for each row
    std::set<int> hidden_rows, insensitive_rows;
    std::set<int> selected_rows;  // of a multiple list, whose value is the first that the user named
    MT_visual_style visual_style = MT_NORMAL_STYLE;
    std::optional<MT_scale_options_s> scale;
    std::optional<MT_spin_options_s> spin;
    std::vector<MT_on> callbacks;
    std::vector<MT_attribute> attributes;
    MT_shown_if shown_if;
    MT_enabled_if enabled_if;
    MT_text_of text_of;
    bool visible = true, sensitive = true, editable = true, beside = false;
    bool on_off_only = true;
    // While the dialog runs: what stands in the item, and what the toolkit made for it.
    std::string shown;
    std::string complaint;  // why that was rejected; see MT_input_validation_message
    MT_editing_s editing;
    MT_item_s* caption = nullptr;  // the label item beside it that the user knows it by
    bool is_caption = false;
    std::shared_ptr<DLG_cb_data_s> part;
    std::shared_ptr<QDS::TL_tree_list> tree;

    MT_item_s() = default;
    template <std::convertible_to<int> Kind, MT_item_part<Kind>... Parts>
    MT_item_s(Kind kind, std::string label = "", Parts... parts) : kind(kind), label(std::move(label)) {
        (put(std::move(parts)), ...);
    }
    template <std::convertible_to<int> Kind, MT_item_rule Rule, MT_item_part<Kind>... Parts>
    MT_item_s(Kind kind, Rule rule, Parts... parts) : MT_item_s(kind, "", std::move(rule), std::move(parts)...) {}
    template <class F, class... Data>
    requires std::constructible_from<MT_on, int, F, Data...> MT_item_s(int kind, F f, Data... data)
        : kind(kind), callbacks{MT_on(MT_ANY_REASON, f, data...)} {}

    bool has_rules() const { return shown_if.holds || enabled_if.holds || text_of.ask; }
    const std::string& ask_name() const { return caption ? caption->label : label; }

private:
    void put(MT_data_t place) { data = place; }
    void put(MT_rows texts) { rows = std::move(texts); }
    void put(MT_scale_options_s range) { scale = range; }
    void put(MT_spin_options_s range) { spin = range; }
    void put(MT_on callback) { callbacks.push_back(std::move(callback)); }
    void put(MT_attribute attribute);
    void put(MT_shown_if rule) { shown_if = std::move(rule); }
    void put(MT_enabled_if rule) { enabled_if = std::move(rule); }
    void put(MT_text_of rule) { text_of = std::move(rule); }
};
using MT_items = std::vector<MT_item_s>;
