/*
 * Sorts the attributes of an item into its own fields, and finds the label by which the user knows
 * an unlabelled field or a picture button. Linking stores plain pointers from item to item, so a
 * list must not grow or move its items once it has been linked.
 */
#include "widgetry/dialogs/mt_item.h"

#include <algorithm>

#include "widgetry/dialogs/mt_internal.h"

// An attribute with a field of its own sets that field, and the rest gather in the list, as does
// MT_SENSITIVE for MT_NAV_BUTTONS. A most_characters of 0 or less means no limit.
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
        editing.most_characters = attribute.values.at(0) > 0 ? attribute.values[0] : std::string::npos;
    else if (attribute.code == MT_ON_OFF_ONLY)
        on_off_only = attribute.values.at(0);
    else if (attribute.code == MT_BITMAP)
        bitmap = attribute.text;
    else if (attribute.code == MT_IDENTIFIER)
        identifier = attribute.text;
    else
        attributes.push_back(std::move(attribute));
}

// ---- Captions ----
static MT_item_s* find_row_neighbour(MT_item_s& item, MT_items& items) {
    for (const auto& [code, values, text] : item.attributes) {
        const bool sideways = code == MT_ATTACH_TO_ITEM && values.size() == 2 &&
                              (values[0] == MT_LEFT_SIDE || values[0] == MT_RIGHT_SIDE);
        if (code == MT_IN_SAME_ROW && &item != &items.front()) return &item - 1;
        if (!sideways && (code != MT_IN_ROW_OF || values.empty())) continue;
        // The item number comes last in both forms: after the side, or alone. A negative one turns
        // huge as size_t and fails the test.
        if (const std::size_t number = values.back(); number < items.size()) return &items[number];
    }
    return nullptr;
}

static MT_item_s* find_text(MT_item_s& item) {  // of a label, or of a component that is nothing but labels
    const auto is_label = [](const MT_item_s& inner) { return inner.kind == MT_LABEL; };
    if (!item.visible) return nullptr;
    // A label with a rule for its text counts even while the text is empty.
    if (!item.part) return is_label(item) && (!item.label.empty() || item.text_of.ask) ? &item : nullptr;
    if (!std::ranges::all_of(item.part->items, is_label)) return nullptr;
    const auto found = std::ranges::find_if(item.part->items, find_text);
    return found == item.part->items.end() ? nullptr : &*found;
}

static void lend_name(MT_item_s& holder, MT_items& items) {
    // Items that already have a name keep it; the others borrow the holder's label, at any depth.
    for (MT_item_s& item : items)
        if (item.part)
            lend_name(holder, item.part->items);
        else if (item.ask_name().empty() && MT_is_variable(item.data))
            item.caption = &holder;
}

void MT__link_captions(MT_items& items) {
    const auto link = [](MT_item_s& item, MT_item_s* caption) {
        if (!caption) return;
        item.caption = caption;
        caption->is_caption = true;
    };
    for (MT_item_s& item : items) {
        if (item.kind == MT_COMPONENT && !item.label.empty()) lend_name(item, item.part->items);
        MT_item_s* neighbour = find_row_neighbour(item, items);
        if (!neighbour) continue;
        const bool is_picture =
            (neighbour->kind == MT_BUTTON || neighbour->kind == MT_TOGGLE) && !neighbour->bitmap.empty();
        // Either a field takes the text beside it, or a label gives its text to the picture beside
        // it.
        if (item.label.empty() && !item.part && MT_is_variable(item.data))
            link(item, find_text(*neighbour));
        else if (item.kind == MT_LABEL && is_picture)
            link(*neighbour, find_text(item));
    }
}
