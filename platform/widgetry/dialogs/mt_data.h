// Where the value of a dialog item lives. A dialog shows text; the caller's variable says what it means.
#pragma once
#include <string>
#include <type_traits>
#include <typeinfo>
#include <variant>

class MT_component_s;
struct QDUI_selection_s;

// A variable of any enumeration. With rows, its value is the number of the row.
struct MT_enum_variable {
    void* address;
    std::size_t size;
    int (*read)(const void* address);
    void (*write)(void* address, int value);

    template <class E>
    requires(std::is_enum_v<E> && !std::is_const_v<E>) MT_enum_variable(E* variable)
        : address(variable),
          size(sizeof(E)),
          read([](const void* place) { return static_cast<int>(*static_cast<const E*>(place)); }),
          write([](void* place, int value) { *static_cast<E*>(place) = static_cast<E>(value); }) {}
};

// The value record of a component. Unless it comes as void*, it is checked against what the type takes.
struct MT_record {
    void* address;
    const std::type_info* type;  // of the pointer

    template <class T>
    requires((std::is_class_v<T> || std::is_pointer_v<T> || std::is_void_v<T>)&&!std::is_const_v<T>)
        MT_record(T* record)
        : address(record), type(&typeid(T*)) {}
};

// Nothing else converts to it: no unsigned, no float, no buffer of characters.
using MT_data_t = std::variant<std::nullptr_t, bool*, int*, double*, std::string*, MT_enum_variable, QDUI_selection_s*,
                               MT_component_s*, MT_record>;

inline bool MT_has_data(const MT_data_t& data) { return !std::holds_alternative<std::nullptr_t>(data); }
bool MT_is_variable(const MT_data_t& data);  // a number, an enumeration or a text
void* MT_ask_address(const MT_data_t& data);
std::string MT_read(const MT_data_t& data);  // empty for what is no variable
// False when the text is no value for the variable, which then stays as it is. What is no variable is left alone.
bool MT_write(const MT_data_t& data, const std::string& text);
