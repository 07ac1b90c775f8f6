#include "widgetry/mt_item.h"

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
        editing.most_characters = attribute.values.at(0);
    else if (attribute.code == MT_BITMAP)
        bitmap = attribute.text;
    else if (attribute.code == MT_IDENTIFIER)
        identifier = attribute.text;
    else
        attributes.push_back(std::move(attribute));
}
