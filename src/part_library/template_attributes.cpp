/*
 * Asks the user for the values of n attributes in one dialog and returns them as buffers. Each
 * attribute becomes a Field, either free text or a menu, and the dialog items point into those
 * fields, so the fields must outlive the dialog call. After OK each field's answer is copied out;
 * after Cancel or Back the outputs are null.
 */
#include "qdutilsint/part_library/template_attributes.h"

#include <algorithm>
#include <deque>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/sm.h"
#include "modelstore/part.h"
#include "src/part_library/internal.h"

using namespace QDS;

namespace {
struct Field {
    std::string text;  // what the user types, unless there is something to choose from
    std::vector<DBC_option_s> options;
    // Fixed when the field is built, so removing options later doesn't turn a menu into a text
    // field.
    bool is_menu = !options.empty();
    int choice = 0;

    std::string ask_value() const {
        if (!is_menu) return text;
        // A choice outside the list, as with a menu left without options, gives an empty value.
        return choice >= 0 && choice < std::ssize(options) ? options[choice].value : "";
    }
};
}  // namespace

constexpr int units_attribute = 1;  // the second one

static Field make_field(const DBC& library, const char* attribute, int index) {
    const std::optional<std::string> preset = library.AskListValue("template_attributes", index);
    Field field{preset.value_or(""), library.AskAttributeOptions(attribute)};
    if (!field.is_menu) {
        // Only index 1 falls back on the work part's units, and only without a preset; an empty
        // preset stays empty.
        if (!preset && index == units_attribute)
            field.text = PART_ask_units(CONTEXT_ask_work_part()) == PART_metric ? "Metric" : "Inch";
        return field;
    }
    // Must come before the search, since choice is an index into the list as shown.
    std::erase_if(field.options, [](const DBC_option_s& option) { return option.label == "All"; });
    const auto initial = std::ranges::find(field.options, field.text, &DBC_option_s::value);
    if (preset && initial != field.options.end()) field.choice = static_cast<int>(initial - field.options.begin());
    return field;
}

static std::string describe(const DBC_option_s& option) {
    // A value 5 labelled Steel reads 5(Steel); if either half is empty, the row is a single space.
    return option.value.empty() || option.label.empty() ? " " : option.value + "(" + option.label + ")";
}

static char* copy(const std::string& text) {
    // Holds at least UI_LIB_attribute_size characters; longer text gets its own size plus one for
    // the terminator.
    auto* buffer = SM_alloc_array<char>(std::max<std::size_t>(UI_LIB_attribute_size, text.size() + 1));
    buffer[text.copy(buffer, text.size())] = '\0';
    return buffer;
}

int UI_LIB_attribute_dialog(DBC* dbc, int n, const char** attributes, char** values) {
    // A deque keeps its elements in place as it grows at the end, which the pointers put in items
    // rely on.
    std::deque<Field> fields;
    MT_items items{{MT_GROUP, nat110("Attributes to Assign")}};
    for (int i = 0; i < n; ++i) {
        Field& field = fields.emplace_back(make_field(*dbc, attributes[i], i));
        const std::string label = dbc->AskAttributeLabel(attributes[i]);
        MT_rows rows;
        for (const DBC_option_s& option : field.options) rows.push_back(describe(option));
        if (!field.is_menu)
            items.push_back({MT_TEXT, label, &field.text, MT_attribute(MT_MOST_CHARACTERS, UI_LIB_attribute_size - 1)});
        else
            items.push_back({MT_OPTION_MENU, label, &field.choice, rows});
    }
    items.insert(items.end(), {{MT_GROUP_END},
                               {MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 1, 0, 0, 1)},
                               {MT_APPLY_CB, [](auto*, auto*) { return 0; }},
                               {MT_OK_CB, [](auto*, auto*) { return 1; }}});

    const int response =
        mtDialogExtended(nat110("Input Setup Template Attributes"), nat110("Template Attributes"), items);
    ERROR_check(response == MT_OK || response == MT_CANCEL || response == MT_BACK, part_library::source,
                "response is OK, Cancel or Back");
    for (int i = 0; i < n; ++i) values[i] = response == MT_OK ? copy(fields[i].ask_value()) : nullptr;
    return response;
}
