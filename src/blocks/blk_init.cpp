/*
 * Writes hints for dialog designers, completes bitmap names and manages lists of texts with bounds
 * on their length. The hints come from walking a block's property table and comparing each value
 * with that of a fresh block of the same type, so that settings left at their default give no
 * line. Values are then spelled by kind and made fit to stand in a C comment. The list functions
 * share one resize, which checks the bounds and makes up names for new entries.
 */
#include "qdutilsint/blocks/blk_init.h"

#include <algorithm>
#include <cmath>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/sm.h"
#include "corebase/text.h"

using QDS::UString;
using QDS::MTComp::PropertyValue;

static const char source[] = "blk_init";

// ---- Code for dialog designers ----
using Setting = std::optional<std::string>;  // how a property's value is written; nothing when it needs no line

static std::string quote(const std::string& text) { return "'" + text + "'"; }

// The options whose values fit, or else the number.
static std::string name_value(const MT_component_property_s& property, int value) {
    // A plain choice takes the first option with exactly this value; a set of bits joins all
    // options that share a bit with it. With A = 1 and B = 2, the bits 3 give 'A|B'. When nothing
    // fits, as for bits of 0, the number is written without quotes.
    const bool is_set = property.type == MT_prop_bits;
    std::string names;
    for (const MT_property_option_s* option = property.options; option && option->name; ++option) {
        if (!is_set && option->value == value) return quote(option->name);
        if (is_set && option->value & value) names += (names.empty() ? "" : "|") + std::string(option->name);
    }
    return names.empty() ? std::to_string(value) : quote(names);
}

static std::string write_list(const BLK_texts& texts) {
    // The texts "a" and "b" become {"a", "b"}, and an empty list becomes NULL.
    std::string list;
    for (const std::string& text : texts) list += (list.empty() ? "\"" : ", \"") + text + '"';
    return texts.empty() ? "NULL" : "{" + list + "}";
}

template <class T> static T ask(MT_component_s* block, const MT_component_property_s& property) {
    return BLK_take_property<T>(MT_ask_component_property(block, property.id));
}
static std::string ask_text(MT_component_s* block, const MT_component_property_s& property) {
    const BLK_text text = ask<BLK_text>(block, property);
    // A null text gets a spelling of its own, so it counts as different from an empty one when
    // compared with the default.
    return text.c_str() ? text.str() : "<NULL>";
}

// Gives nothing when block and fresh agree. Both must be of the type that the property belongs to,
// since the same id is asked of each.
static Setting write_setting(const MT_component_property_s& property, MT_component_s* block, MT_component_s* fresh) {
    constexpr double tolerance = 1e-10;
    switch (property.type) {
        case MT_prop_text: {
            const std::string text = ask_text(block, property);
            return text == ask_text(fresh, property) ? Setting() : quote(text);
        }
        case MT_prop_integer:
        case MT_prop_choice:
        case MT_prop_bits: {
            const int value = ask<int>(block, property);
            return value == ask<int>(fresh, property) ? Setting() : name_value(property, value);
        }
        case MT_prop_real: {
            const double value = ask<double>(block, property);
            // Values this close count as equal, so rounding such as 0.30000000000000004 against
            // 0.3 gives no line.
            if (std::abs(value - ask<double>(fresh, property)) <= tolerance) return {};
            return UString::format("%g", value).to_locale();
        }
        case MT_prop_logical: {
            const bool on = ask<bool>(block, property);
            return on == ask<bool>(fresh, property) ? Setting() : on ? "True/On" : "False/Off";
        }
        // An address has no meaning in written code, so it is never given a line.
        case MT_prop_pointer:
            return {};
        // Lists are written without comparing them, even when they are still at their default.
        case MT_prop_texts:
            return write_list(ask<BLK_texts>(block, property));
        default:
            ERROR_check(false, source, "false");
            return {};
    }
}

// No text may end the comment that it stands in, and go on as code: not by "*/", nor by a spliced line.
static std::string fit_for_comment(const std::string& text) {
    std::string result;
    for (const char letter : text) {
        if (letter == '/' && result.ends_with('*')) result += '\\';
        result += letter == '\n' ? "\\n" : letter == '\r' ? "\\r" : std::string(1, letter);
    }
    return result;
}

// The text opens with an #error line, so code that it is pasted into will not compile until the
// designer has dealt with the block. A type without a property table gives just that line and the
// closing blank one.
char* BLK_generate_block_code(MT_TYPE type, const char* display_name, MT_component_s* block) {
    UString code = UString::format("#error \"TODO: Add a block of type '%s' to this dialog\"\n", display_name);
    if (const MT_component_property_s* property = MT_ask_component_type_properties(type)) {
        // Holds the defaults to compare with, and has to live through the whole loop.
        const BLK_any_block fresh(type);
        for (; property->type != MT_prop_end; ++property)
            if (const Setting setting = write_setting(*property, block, fresh.component()))
                code += UString::format("    /* ==> Set '%s' to %s */\n", property->name, fit_for_comment(*setting));
    }
    // The local string ends with this function, so the caller is handed a copy.
    return SM_string_copy((code + "    \n").c_str());
}

// ---- Bitmaps ----
bool BLK_bitmap_needs_size_suffix(std::string_view name) {
    constexpr std::string_view suffixes[] = {"_lc", "_sc", "_lm", "_sm"};
    // A name has to be longer than the suffix: "cut_sc" has one already, but "_sc" alone does not
    // count.
    return std::ranges::none_of(suffixes,
                                [name](auto suffix) { return name.size() > suffix.size() && name.ends_with(suffix); });
}

void BLK_strip_bmp_extension(std::string* name) {
    // The type is tested first because a name without a dot would make rfind give npos, and erase
    // throws for that.
    if (CFI_get_file_type(*name) == CFI_bitmap) name->erase(name->rfind('.'));
}

BLK_text BLK_bitmap_file_name(const BLK_text& name) {
    // An empty name means no bitmap and must stay empty; otherwise it would come out as "_sc.bmp".
    if (name.empty()) return name;
    std::string file = name.str();
    BLK_strip_bmp_extension(&file);
    // "cut" and "cut.bmp" both give "cut_sc.bmp", and "cut_lc" gives "cut_lc.bmp". Applying it to
    // its own result changes nothing.
    return file + (BLK_bitmap_needs_size_suffix(file) ? "_sc" : "") + ".bmp";
}

// ---- Lists of texts whose length is bounded ----
BLK_string_array_s BLK_create_string_array(const BLK_string_array_desc_s* desc, int length) {
    BLK_string_array_s array{desc};
    BLK_resize_string_array(&array, length);
    return array;
}

void BLK_resize_string_array(BLK_string_array_s* array, int length) {
    // All bounds are checked before anything is touched, so a refused length leaves the array as
    // it was. The messages give -1 as the mark for no bound: the minimum test then passes by
    // itself, but the maximum needs a case of its own.
    const BLK_string_array_desc_s& desc = *array->desc;
    if (!ERROR_check(length >= 0, source, "size >= 0") ||
        !ERROR_check(length >= desc.min_length, source,
                     "array->desc->min_length == -1 || size >= array->desc->min_length") ||
        !ERROR_check(desc.max_length == desc.unbounded || length <= desc.max_length, source,
                     "array->desc->max_length == -1 || size <= array->desc->max_length"))
        return;
    // New entries are numbered from 1 by their place: growing from one to three with "Option %d"
    // adds "Option 2" and "Option 3". Existing texts are kept, and the resize below matters only
    // when shrinking.
    while (std::ssize(array->strings) < length)
        array->strings.push_back(UString::format(desc.entry_format, array->strings.size() + 1).to_locale());
    array->strings.resize(length);
}

void BLK_set_string_array_from_property(BLK_string_array_s* array, const PropertyValue* value) {
    const BLK_string_array_desc_s& desc = *array->desc;
    const int given = MT_comp_prop_ask_length(value);
    // Fits the length to the bounds instead of refusing it. Two texts with a minimum of 3 give
    // three entries, the last keeping its old or made-up text; five with a maximum of 4 lose the
    // last.
    int length = std::max(given, desc.min_length);
    if (desc.max_length != desc.unbounded) length = std::min(length, desc.max_length);
    BLK_resize_string_array(array, length);
    // Limited by the real size of the array as well, since it may be shorter than the number of
    // texts given.
    std::copy_n(value->texts.begin(), std::min<std::size_t>(given, array->strings.size()), array->strings.begin());
}

PropertyValue* BLK_string_array_to_property(const BLK_string_array_s* array) {
    // Made with new and not kept here, so the receiver has to free it.
    return new PropertyValue{array->strings};
}
