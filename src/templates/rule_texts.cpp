// The rules of a template are mostly lists, which are taken apart and not evaluated.
#include "corebase/text.h"
#include "internal.h"

// Bytes above 127 are negative where char is signed; the lower bound keeps them, and the null
// character, from being taken for blanks.
static bool is_blank(char character) { return character >= 1 && character <= ' '; }

// Splits the outermost list into its items and leaves inner lists as text for another call. From
// {a, "b, c"; {1, 2}} come three items: a, then b, c with its blank, then {1,2} without one.
// Quotes inside an inner list stay. An empty list gives no items, and {a,} gives just a.
KHC_TE_parse_data_t KHC_TE_parse_child_rule(const std::string& formula) {
    KHC_TE_parse_data_t items;
    std::string item;
    int depth = 0;
    bool quoted = false;
    for (const char character : formula) {
        const bool opens = !quoted && (character == '(' || character == '{');
        const bool closes = !quoted && (character == ')' || character == '}');
        const bool separates = !quoted && depth == 1 && (character == ',' || character == ';');
        if (character == '"') quoted = !quoted;
        if (opens) ++depth;
        // Must be worked out after depth rises and before it falls, so that both brackets of the
        // outer list see depth 1 and are left out.
        const bool is_outermost = depth < 2 && (opens || closes || character == '"');  // a list's own brackets
        if (closes && depth > 0) --depth;
        if (separates || (closes && depth == 0 && !item.empty()))
            items.push_back(std::exchange(item, {}));
        else if (!is_outermost && (quoted || !is_blank(character)))
            item += character;
    }
    return items;
}

std::string KHC_TE_extract_string(const std::string& text) {
    std::size_t at = 0;
    while (at < text.size() && is_blank(text[at])) ++at;
    if (at == text.size() || text[at] != '"') return text.substr(at);
    std::string result;
    for (++at; at < text.size() && text[at] != '"'; ++at) {
        result += text[at];
        // The mark stays in the result together with the character after it, and a quote escaped
        // so doesn't end the string: "a~"b" gives a~"b.
        if (text[at] == '~' && at + 1 < text.size()) result += text[++at];  // it escapes what comes next
    }
    return result;
}

std::optional<std::string> KHC_TE__ask_parse_value(const KHC_TE_parse_data_t& items, const std::string& key) {
    std::optional<std::string> value;
    // Items are read in pairs of key and value, and a last one without a partner is ignored. The
    // loop runs on after a match, so of repeated keys the last wins: k, 1, k, 2 gives 2 for k.
    for (std::size_t i = 0; i + 1 < items.size(); i += 2)
        if (STR_compare_i(items[i], key) == 0) value = items[i + 1];
    return value;
}
bool KHC_TE__ask_parse_flag(const KHC_TE_parse_data_t& items, const std::string& key) {
    // A missing key reads as empty text and so as false, like a value other than true.
    return STR_compare_i(KHC_TE__ask_parse_value(items, key).value_or(""), "true") == 0;
}
std::string KHC_TE__ask_parse_string(const KHC_TE_parse_data_t& items, const std::string& key) {
    return KHC_TE_extract_string(KHC_TE__ask_parse_value(items, key).value_or(""));
}
