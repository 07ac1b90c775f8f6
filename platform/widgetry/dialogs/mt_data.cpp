#include "widgetry/dialogs/mt_data.h"

#include <charconv>

#include "corebase/numbers.h"

template <class T> constexpr bool is_number = std::is_arithmetic_v<std::remove_pointer_t<T>>;
template <class T> constexpr bool is_text = std::is_same_v<T, std::string*>;
template <class T> constexpr bool is_enumeration = std::is_same_v<T, MT_enum_variable>;

static std::string to_text(auto number) {
    constexpr int longest_number = 32;
    char text[longest_number];
    return {text, std::to_chars(text, std::end(text), number).ptr};
}

bool MT_is_variable(const MT_data_t& data) {
    return std::visit([]<class T>(T) { return is_number<T> || is_text<T> || is_enumeration<T>; }, data);
}

void* MT_ask_address(const MT_data_t& data) {
    return std::visit(
        []<class T>(T place) -> void* {
            if constexpr (std::is_class_v<T>)
                return place.address;
            else
                return place;
        },
        data);
}

std::string MT_read(const MT_data_t& data) {
    return std::visit(
        []<class T>(T place) -> std::string {
            if constexpr (is_text<T>)
                return *place;
            else if constexpr (is_number<T>)
                return to_text(+*place);
            else if constexpr (is_enumeration<T>)
                return to_text(place.read(place.address));
            else
                return "";
        },
        data);
}

bool MT_write(const MT_data_t& data, const std::string& text) {
    return std::visit(
        [&]<class T>(T place) {
            if constexpr (is_text<T>) {
                *place = text;
            } else if constexpr (is_number<T>) {
                const auto number = STR_read_number<decltype(+*place)>(text);
                if (!number) return false;
                *place = *number;
            } else if constexpr (is_enumeration<T>) {
                const auto number = STR_read_number<int>(text);
                if (!number) return false;
                place.write(place.address, *number);
            }
            return true;
        },
        data);
}
