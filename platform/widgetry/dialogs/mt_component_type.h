// How a component type is written: as a class, from which its table of functions is made.
//
//   class Length final : public MT_component_s {
//   public:
//       using Value = std::string;  // its value record; void for none
//       explicit Length(Value* value) : m_value(value) {}
//       MT_items items() override { return {{MT_TEXT, "Length", m_value, pass_on(MT_CHANGED)}}; }
//   private:
//       Value* m_value;
//   };
//   const MT_TYPE length = MT_register_component<Length>("{LENGTH}", "Length", MT_TEXT);
#pragma once
#include <cstdint>
#include <tuple>

#include "widgetry/dialogs/mt.h"

// ---- The table ----
enum MT_function_id {  // those from the second on that aren't the designer's take the component first
    MT_fn_end = 0,
    MT_fn_create = 1,  // (value record) → component
    MT_fn_destroy = 2,
    MT_fn_describe = 3,
    MT_fn_ask_flag = 4,  // (bool* answer)
    MT_fn_count = 5,     // → number of items
    MT_fn_items = 6,     // (MT_item_s* so many items)
    MT_fn_refresh = 7,
    MT_fn_store = 8,
    MT_fn_ask_property = 15,
    MT_fn_set_property = 16,
    MT_fn_main_item = 24,
    MT_fn_ask_text = 25,
    MT_fn_set_value = 26,  // (const MT_data_t*)
    MT_fn_label = 27,
    MT_fn_sensitivity = 31,
    MT_fn_editability = 50,
    MT_fn_press = 63,
    MT_fn_can_be_pressed = 64,
    // For dialog designers. The code that these write is freed by whoever asks for it.
    MT_fn_question = 11,       // (bool) → bool
    MT_fn_describe_type = 12,  // (const char** bitmap, name, description, author, comment)
    MT_fn_create_data = 13,    // → value record
    MT_fn_destroy_data = 14,   // (value record)
    MT_fn_designer_name = 17,
    MT_fn_write_include = 18,
    MT_fn_write_declarations = 19,
    MT_fn_write_initializer = 20,
    MT_fn_write_cleanup = 21,
    MT_fn_write_assignment = 22,
    MT_fn_write_call = 23
};

using MT_word_t = std::intptr_t;  // a pointer or a number on its way through the table

struct MT_component_function_t {  // takes a function of any signature
    int id;
    std::function<MT_word_t(std::vector<MT_word_t>)> call;  // arguments that aren't given are 0
    const std::type_info* first = &typeid(void);            // the type of its first argument

    MT_component_function_t(int id, std::nullptr_t) : id(id) {}
    template <class R, class... A>
    MT_component_function_t(int id, R (*f)(A...)) : MT_component_function_t(id, std::function(f)) {}
    template <class R, class... A>
    MT_component_function_t(int id, std::function<R(A...)> f)
        : id(id), first(&typeid(std::tuple_element_t<0, std::tuple<A..., void*>>)) {
        call = [f](std::vector<MT_word_t> words) -> MT_word_t {
            words.resize(sizeof...(A));
            [[maybe_unused]] auto word = words.begin();
            const std::tuple<A...> arguments{(A)*word++...};
            if constexpr (std::is_void_v<R>) {
                std::apply(f, arguments);
                return 0;
            } else {
                return (MT_word_t)std::apply(f, arguments);
            }
        };
    }
};
using MT_component_functions = std::vector<MT_component_function_t>;

// Copies both tables, up to MT_fn_end and MT_no_more_properties. A class id that is known keeps its number.
MT_TYPE MT_register_component(const std::string& class_id, const std::string& name, int kind,
                              const MT_component_function_t* functions, const MT_component_property_s* properties);
// Nothing when the type has no such function.
std::optional<MT_word_t> MT_call_component_function(MT_TYPE type, int function, std::vector<MT_word_t> arguments = {});

// ---- The class. The table gets the operations that a type overrides, which must be public ----
class MT_component_s {
public:
    MT_component_s() = default;
    MT_component_s(const MT_component_s&) = delete;
    virtual ~MT_component_s() = default;

    virtual MT_items items() = 0;         // asked anew for each dialog that shows it
    virtual void describe(MT_item_s*) {}  // before that: the item that holds it
    virtual void refresh() {}             // from its value record
    virtual void store() {}               // to its value record: before its owner hears of it, and at OK
    virtual void* ask_property(int /*id*/) { return nullptr; }
    virtual void set_property(int /*id*/, const void* /*value*/) {}
    virtual bool ask_flag() { return false; }  // whether its value is a text object
    virtual bool can_be_pressed() { return false; }
    virtual void press() {}

    // What is done to the item that holds it goes to its main item, by default the first with a value, unless it sees
    // to that itself.
    virtual int main_item() { return 0; }
    virtual const char* ask_text() { return ""; }  // what it stands for
    virtual void set_value(const MT_data_t& /*from*/) {}
    virtual void change_label(const char*) {}
    virtual void change_editability(bool) {}
    virtual void change_sensitivity(bool) {}

    DLG_cb_data_s* dialog() const { return header.part; }  // its own items; null while no dialog shows it
    MT_on pass_on(int reason) { return {reason, MT_pass_on_component_callback, this}; }

    struct {  // the toolkit's
        MT_TYPE type = 0;
        DLG_cb_data_s* part = nullptr;
        std::optional<MT_items> counted;  // between MT_fn_count and MT_fn_items
    } header;
};

// The entry for one of the operations above.
MT_component_function_t MT_ask_standard_function(MT_function_id id);

template <std::derived_from<MT_component_s> Type> MT_component_functions MT_make_component_functions() {
    MT_component_functions functions{{MT_fn_create, +[](typename Type::Value* value) -> MT_component_s* {
                                          if constexpr (std::is_void_v<typename Type::Value>)
                                              return new Type;
                                          else
                                              return new Type(value);
                                      }}};
    for (const MT_function_id id :
         {MT_fn_destroy, MT_fn_describe, MT_fn_count, MT_fn_items, MT_fn_ask_property, MT_fn_set_property})
        functions.push_back(MT_ask_standard_function(id));
    const auto if_overridden = [&]<class Operation, class Class>(MT_function_id id, Operation Class::*) {
        if (!std::is_same_v<Class, MT_component_s>) functions.push_back(MT_ask_standard_function(id));
    };
    if_overridden(MT_fn_ask_flag, &Type::ask_flag);
    if_overridden(MT_fn_refresh, &Type::refresh);
    if_overridden(MT_fn_store, &Type::store);
    if_overridden(MT_fn_main_item, &Type::main_item);
    if_overridden(MT_fn_ask_text, &Type::ask_text);
    if_overridden(MT_fn_set_value, &Type::set_value);
    if_overridden(MT_fn_label, &Type::change_label);
    if_overridden(MT_fn_sensitivity, &Type::change_sensitivity);
    if_overridden(MT_fn_editability, &Type::change_editability);
    if_overridden(MT_fn_press, &Type::press);
    if_overridden(MT_fn_can_be_pressed, &Type::can_be_pressed);
    return functions;
}

template <class Type>
MT_TYPE MT_register_component(const std::string& class_id, const std::string& name, int kind,
                              const MT_component_property_s* properties = nullptr,
                              const MT_component_functions& for_designers = {}) {
    MT_component_functions functions = MT_make_component_functions<Type>();
    functions.insert(functions.end(), for_designers.begin(), for_designers.end());
    functions.emplace_back(MT_fn_end, nullptr);
    return MT_register_component(class_id, name, kind, functions.data(), properties);
}
