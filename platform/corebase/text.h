// Unicode texts. They are UTF-8 throughout, which is also what the application means by the locale's encoding.
// Any bytes are allowed: one that belongs to no character counts as a character of its own.
#pragma once
#include <compare>
#include <concepts>
#include <initializer_list>
#include <ostream>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>

namespace QDS {

class UString {
public:
    UString() = default;
    UString(const char* text) : m_text(text ? text : "") {}
    UString(std::string text) : m_text(std::move(text)) {}
    UString(std::string_view text) : m_text(text) {}
    template <class... Arguments> static UString format(std::string_view format, const Arguments&... arguments);

    operator std::string_view() const { return m_text; }
    const std::string& to_locale() const { return m_text; }
    const char* c_str() const { return m_text.c_str(); }
    bool empty() const { return m_text.empty(); }
    std::size_t size() const;  // in characters
    UString to_lower() const;
    bool equal_i(std::string_view other) const;

    UString& operator+=(std::string_view text) {
        m_text += text;
        return *this;
    }
    friend UString operator+(UString left, std::string_view right) { return left += right; }
    friend bool operator==(const UString&, const UString&) = default;
    friend auto operator<=>(const UString&, const UString&) = default;  // byte by byte
    friend std::ostream& operator<<(std::ostream& out, const UString& text) { return out << text.m_text; }

private:
    std::string m_text;
};

// Fills a format: %U %T %s for texts, %d %f and their kin for numbers, with the widths of printf counted in characters.
// The arguments decide what is written, so that a faulty translation of a format does no harm.
class UStringFormatter {
public:
    class Argument {
    public:
        Argument(std::string_view text) : m_value(text) {}
        Argument(const std::string& text) : m_value(text) {}
        Argument(const UString& text) : m_value(text) {}
        Argument(const char* text) : m_value(std::string_view(text ? text : "")) {}
        Argument(const UString* text) : m_value(text ? std::string_view(*text) : "") {}
        Argument(std::floating_point auto number) : m_value(static_cast<double>(number)) {}
        template <class T>
        requires std::is_integral_v<T> || std::is_enum_v<T> Argument(T number)
            : m_value(static_cast<long long>(number)) {}
        std::string write(const std::string& shape, char conversion) const;  // the "-8" and the "d" of "%-8d"

    private:
        std::variant<long long, double, std::string_view> m_value;
    };

    explicit UStringFormatter(UString format) : m_format(std::move(format)) {}
    template <class... Arguments> UString operator()(const Arguments&... arguments) const {
        return fill(m_format, std::initializer_list<Argument>{Argument(arguments)...});
    }
    static UString fill(std::string_view format, std::span<const Argument> arguments);

private:
    UString m_format;
};

template <class... Arguments> UString UString::format(std::string_view format, const Arguments&... arguments) {
    using Argument = UStringFormatter::Argument;
    return UStringFormatter::fill(format, std::initializer_list<Argument>{Argument(arguments)...});
}

// The order of names that carry numbers: "Sketch 9" stands before "Sketch 10".
struct UStringAlphanumericCollation {
    static int compare(std::string_view a, std::string_view b);  // -1, 0, 1
    bool operator()(std::string_view a, std::string_view b) const { return compare(a, b) < 0; }
};

}  // namespace QDS

// ---- Comparing: -1, 0, 1 ----
int STR_compare_i(std::string_view a, std::string_view b);
int STR_ncompare_i(std::string_view a, std::string_view b, std::size_t bytes);  // the first bytes of each
int STR_collate(std::string_view a, std::string_view b);  // for lists: capitals matter only between equal texts

// ---- Cutting, never inside a character ----
std::string_view STR_cut(std::string_view text, std::size_t bytes, std::size_t characters = std::string_view::npos);
// Into a buffer of a record. Its size counts the terminating zero.
void STR_copy_nchars(char* buffer, std::string_view text, std::size_t size,
                     std::size_t characters = std::string_view::npos);

// ---- Texts that records hold by pointer; a std::unique_ptr may own them as well ----
struct TEXT_s : QDS::UString {
    using UString::UString;
    TEXT_s(const UString& text) : UString(text) {}
};
inline TEXT_s* TEXT_create_string(std::string_view text) { return new TEXT_s(text); }
template <class... Arguments> TEXT_s* TEXT_format_string(std::string_view format, const Arguments&... arguments) {
    return new TEXT_s(QDS::UString::format(format, arguments...));
}
