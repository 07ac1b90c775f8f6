/*
 * Decodes, compares, cuts and formats UTF-8 that may contain broken bytes. take_character removes
 * one character from the front of a view and answers its code point, or a value above all code
 * points for a stray byte; append_character writes either back, so stray bytes survive a change of
 * case. Comparing and counting places walk through texts this way, while cutting and UString::size
 * look only for bytes that continue a character. Formatting runs from fill through
 * Argument::write, which uses both of these for texts and snprintf for numbers.
 */
#include "corebase/text.h"

#include <locale.h>
#include <wchar.h>
#include <wctype.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "corebase/stray_bytes.h"
#include "corebase/text_class.h"

using QDS::UString;
using QDS::UStringFormatter;
using std::string_view;

// ---- Characters ----
static bool continues_character(char byte) { return (byte & 0xC0) == 0x80; }

// Four bytes decode to at most 0x1FFFFF, so no character reaches this value. Its low eight bits
// are zero, so a cast to char gives the byte back.
constexpr char32_t stray_byte = 0x200000;  // added to a byte that belongs to no character: it sorts after all that do

// The text must not be empty. At least one byte is removed, so loops over it end. For "é", C3 A9,
// the length is 2, C3 leaves 3, and 3 << 6 | 0x29 is 0xE9.
static char32_t take_character(string_view& text) {
    const unsigned char first = text[0];
    // A byte from 80 to BF can't begin a character. Its length 0 never equals read, which starts
    // at 1, so it comes out as stray.
    const std::size_t length = first < 0x80 ? 1 : first < 0xC0 ? 0 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    char32_t character = length == 1 ? first : first & (0x7F >> length);
    std::size_t read = 1;
    while (read < length && read < text.size() && continues_character(text[read]))
        character = character << 6 | (text[read++] & 0x3F);
    static constexpr char32_t shortest[] = {~char32_t(0), 0, 0x80, 0x800, 0x10000};  // what needs that many bytes
    // Overlong forms fail here: C0 80 decodes to 0, less than 0x80, so C0 is removed alone as a
    // stray byte and 80 follows as another. Surrogates and values above 0x10FFFF do pass.
    const bool sound = read == length && first < 0xF8 && character >= shortest[length];
    text.remove_prefix(sound ? length : 1);
    return sound ? character : stray_byte + first;
}

static void append_character(std::string& text, char32_t character) {
    if (character < 0x80 || character >= stray_byte)
        text += static_cast<char>(character);
    else {
        const int more = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
        // The shift leaves as many leading ones as there are bytes. For 0xE9, more is 1, 0xFF00 >>
        // 2 ends in C0, and C0 | 3 is C3; the loop then adds 0x80 | 0x29, which is A9.
        text += static_cast<char>(0xFF00 >> (more + 1) | character >> 6 * more);
        for (int shift = 6 * more; shift;) text += static_cast<char>(0x80 | (character >> (shift -= 6) & 0x3F));
    }
}

// Private characters stand for the bytes.
constexpr char32_t hidden_byte = 0xEF00;
// Bytes below 0x80 are characters by themselves and need no hiding, so the range starts at 0x80.
static bool is_hidden_byte(char32_t character) {
    return character >= hidden_byte + 0x80 && character <= hidden_byte + 0xFF;
}

std::string STR_hide_stray_bytes(string_view text) {
    std::string result;
    result.reserve(text.size());
    while (!text.empty()) {
        const string_view rest = text;
        const char32_t character = take_character(text);
        const string_view bytes = rest.substr(0, rest.size() - text.size());
        const bool is_surrogate = character >= 0xD800 && character < 0xE000;
        const bool is_allowed = character <= 0x10FFFF && !is_surrogate && character != 0xFFFE && character != 0xFFFF;
        // A stray E9 becomes U+EFE9. Characters that already lie in the hidden range are hidden
        // byte by byte as well; otherwise restoring would turn them into bytes that were not
        // there.
        if (is_allowed && !is_hidden_byte(character))
            result += bytes;
        else
            for (const unsigned char byte : bytes) append_character(result, hidden_byte + byte);
    }
    return result;
}

std::string STR_restore_stray_bytes(string_view text) {
    std::string result;
    result.reserve(text.size());
    for (std::size_t at = 0;;) {  // these characters begin with one byte, which is rare otherwise
        const std::size_t next = std::min(text.find('\xEE', at), text.size());
        result += text.substr(at, next - at);
        if (next == text.size()) return result;
        string_view rest = text.substr(next);
        const char32_t character = take_character(rest);
        // Goes past the whole character, or past the single byte EE when it is stray; that byte is
        // then copied unchanged.
        at = text.size() - rest.size();
        if (is_hidden_byte(character))
            result += static_cast<char>(character - hidden_byte);
        else
            result += text.substr(next, at - next);
    }
}

// Null when the system lacks this locale. Then lower changes ASCII letters alone, and TEXT_isalnum
// answers false.
static locale_t unicode() {
    static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return locale;
}

static char32_t lower(char32_t character) {
    if (character < 0x80) return character >= 'A' && character <= 'Z' ? character + 32 : character;
    return unicode() && character < stray_byte ? towlower_l(character, unicode()) : character;
}

static char32_t upper(char32_t character) {
    return unicode() && character < stray_byte ? towupper_l(character, unicode()) : character;
}

std::string TEXT_to_upper(string_view text) {
    std::string result;
    while (!text.empty()) append_character(result, upper(take_character(text)));
    return result;
}

bool TEXT_isalnum(string_view text) {
    if (text.empty()) return false;
    const char32_t character = take_character(text);
    return unicode() && character < stray_byte && iswalnum_l(character, unicode());
}

std::size_t TEXT_count_places(string_view text) {
    // wcwidth takes no locale argument, so the calling thread's locale is switched for the loop
    // and must be put back afterwards. A null locale leaves it as it is.
    const locale_t before = uselocale(unicode());
    std::size_t places = 0;
    while (!text.empty()) {
        const char32_t character = take_character(text);
        const int width = character < stray_byte ? wcwidth(character) : 1;
        // wcwidth answers -1 for control characters, which count as one place.
        places += width < 0 ? 1 : width;
    }
    uselocale(before);
    return places;
}

std::size_t UString::size() const {
    return std::ranges::count_if(m_text, [](char byte) { return !continues_character(byte); });
}
UString UString::to_lower() const {
    std::string result;
    result.reserve(m_text.size());
    for (string_view rest = m_text; !rest.empty();) append_character(result, lower(take_character(rest)));
    return result;
}
bool UString::equal_i(string_view other) const { return STR_compare_i(m_text, other) == 0; }

// ---- Comparing ----
static char32_t take_lower(string_view& text) {
    // A shortcut for ASCII, with the same result as lower(take_character(text)), because
    // comparisons run through here for each character.
    const unsigned char first = text[0];
    if (first >= 0x80) return lower(take_character(text));
    text.remove_prefix(1);
    return first >= 'A' && first <= 'Z' ? first + 32 : first;
}
static bool is_digit(char byte) { return byte >= '0' && byte <= '9'; }
static int sign(int difference) { return (difference > 0) - (difference < 0); }

// "007" gives "7", and "000" gives an empty view. The digits are removed from the text in either
// case.
static string_view take_number(string_view& text) {  // without leading zeros
    const auto end = std::ranges::find_if_not(text, is_digit);
    const auto start = std::find_if(text.begin(), end, [](char digit) { return digit != '0'; });
    const string_view number(start, end);
    text.remove_prefix(end - text.begin());
    return number;
}

static int compare_ignoring_case(string_view a, string_view b, bool numbers_by_value) {
    while (!a.empty() && !b.empty()) {
        if (numbers_by_value && is_digit(a[0]) && is_digit(b[0])) {
            const string_view x = take_number(a), y = take_number(b);
            // Without leading zeros, the number with more digits is the greater: "9" against "10"
            // is settled by 1 < 2. Nothing is converted, so long numbers can't overflow.
            if (x != y) return x.size() != y.size() ? (x.size() < y.size() ? -1 : 1) : sign(x.compare(y));
            continue;
        }
        const char32_t x = take_lower(a), y = take_lower(b);
        if (x != y) return x < y ? -1 : 1;
    }
    // At least one text is used up here. If it is a alone, the result is 0 - 1, so the shorter
    // text comes first; if both are, it is 0.
    return static_cast<int>(b.empty()) - static_cast<int>(a.empty());
}

int STR_compare_i(string_view a, string_view b) { return compare_ignoring_case(a, b, false); }
int STR_ncompare_i(string_view a, string_view b, std::size_t bytes) {
    return STR_compare_i(a.substr(0, bytes), b.substr(0, bytes));
}
// "ABC" and "abc" are equal at first, then their bytes put "ABC" in front. Only identical texts
// give 0.
int STR_collate(string_view a, string_view b) {
    const int order = STR_compare_i(a, b);
    return order ? order : sign(a.compare(b));
}
// "a07" and "a7" tie by value, so the bytes decide and "a07" comes first. Without this step, a
// sorted set would take them for one name.
int QDS::UStringAlphanumericCollation::compare(string_view a, string_view b) {
    const int order = compare_ignoring_case(a, b, true);
    return order ? order : sign(a.compare(b));
}

// ---- Cutting ----
string_view STR_cut(string_view text, std::size_t bytes, std::size_t characters) {
    std::size_t end = 0;
    for (; end < text.size() && characters > 0; --characters) {
        std::size_t next = end + 1;
        while (next < text.size() && continues_character(text[next])) ++next;
        // A character must fit as a whole: "aé" cut to 2 bytes gives "a", because é would end at
        // byte 3.
        if (next > bytes) break;
        end = next;
    }
    return text.substr(0, end);
}
// The size must be at least 1, since size - 1 would wrap round for 0.
void STR_copy_nchars(char* buffer, string_view text, std::size_t size, std::size_t characters) {
    const string_view part = STR_cut(text, size - 1, characters);
    *std::ranges::copy(part, buffer).out = '\0';
}

// ---- Formatting ----
std::string UStringFormatter::Argument::write(const std::string& shape, char conversion) const {
    if (const auto* text = std::get_if<string_view>(&m_value)) {
        const std::size_t point = std::min(shape.find('.'), shape.size());
        // The precision counts characters: "-8.3" gives at most 3 of them in a field of 8. A point
        // without digits means 0, as in printf.
        const std::size_t most = point < shape.size() ? std::atoi(&shape[point + 1]) : string_view::npos;
        const int width = std::atoi(shape.c_str());  // negative when the text stands on the left
        const std::string part(STR_cut(*text, text->size(), most));
        // Blanks are counted by characters, so "né" in a field of 4 gets two, although it has
        // three bytes.
        const std::string blanks(std::max<long>(std::abs(width) - static_cast<long>(UString(part).size()), 0), ' ');
        return width < 0 ? part + blanks : blanks + part;
    }
    const auto* number = std::get_if<double>(&m_value);
    // 3.0 for a %d is written as the integer 3, while 2.5 falls through to %g. Below 1e15 the cast
    // is exact, and infinities and NaN fail the comparison.
    if (number && string_view("diuxX").find(conversion) != string_view::npos && std::abs(*number) < 1e15 &&
        *number == std::trunc(*number))
        return Argument(static_cast<long long>(*number)).write(shape, conversion);
    std::string result;
    // A conversion that doesn't suit the value's type is replaced by the first in the list: 7 for
    // a %s is printed with "%lld". The first snprintf measures, the second writes, and its final
    // zero lands on the string's own terminator.
    const auto print = [&](const char* length, string_view conversions, auto number) {
        const bool fits = conversions.find(conversion) != string_view::npos;
        const std::string format = "%" + shape + length + (fits ? conversion : conversions[0]);
        result.resize(std::snprintf(nullptr, 0, format.c_str(), number));
        std::snprintf(result.data(), result.size() + 1, format.c_str(), number);
    };
    if (const auto* integer = std::get_if<long long>(&m_value))
        print("ll", "diuxX", *integer);
    else {
        print("", "gfFeEG", *number);
        // -0.04 with "%.1f" gives "-0.0", which reads back as zero, so 0.0 is printed in its
        // place.
        if (std::signbit(*number) && std::strtod(result.c_str(), nullptr) == 0) print("", "gfFeEG", 0.0);  // no "-0.0"
    }
    return result;
}

// Fields of more than 999 characters are a slip, or somebody wants to use up the memory.
static bool is_too_wide(string_view code) {
    const auto digit = [](char letter, int) { return is_digit(letter); };
    // Four digits in a row are too many: "%1000d" is caught, "%999.3f" is not. Such a code is
    // copied as it stands and uses up no argument.
    return std::search_n(code.begin(), code.end(), 4, 0, digit) != code.end();
}

UString UStringFormatter::fill(string_view format, std::span<const Argument> arguments) {
    std::string result;
    auto argument = arguments.begin();
    for (;;) {
        const std::size_t start = std::min(format.find('%'), format.size());
        result += format.substr(0, start);
        if (start == format.size()) return result;
        // Skips flags, width, precision and length to reach the conversion letter. For a '%' at
        // the very end, as in "50%", the limit makes end equal to start.
        const std::size_t end = std::min(format.find_first_not_of("+-# .0123456789lhz", start + 1), format.size() - 1);
        const string_view code = format.substr(start, end + 1 - start);
        if (code == "%%")
            result += '%';
        else if (end == start || argument == arguments.end() || is_too_wide(code))
            result += code;  // nothing to fill it with
        else {
            std::string shape(code.substr(1, code.size() - 2));
            // Lengths as in "%ld" are dropped, since write adds the one that fits the value it
            // holds.
            std::erase_if(shape, [](char letter) { return std::strchr("lhz", letter); });
            result += argument++->write(shape, code.back());
        }
        format.remove_prefix(end + 1);
    }
}
