/*
 * Shows texts as labels, one per line, above the caller's buttons, and translates the pressed item
 * back into that button's response.
 */
#include "widgetry/message_dialog.h"

#include <sstream>

#include "corebase/l10n.h"
#include "widgetry/mt_dialog.h"

int mtMessageDialog(const std::string& title, const MT_rows& texts, QDUI_MESSAGE_BOX_TYPE type,
                    const std::vector<MT_button_s>& buttons) {
    const char* const cues[] = {"Error", "Warning", "Information", "Question"};
    MT_items items;
    for (const std::string& text : texts) {
        std::istringstream lines(text);
        for (std::string line; std::getline(lines, line);) items.emplace_back(MT_LABEL, line);
    }
    const int first_button = static_cast<int>(items.size());
    for (const MT_button_s& button : buttons) items.emplace_back(MT_BUTTON, button.label);
    items.emplace_back(MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 0, 0));
    const int pressed = mtDialogExtended(nat110(cues[type]), title, items);
    // Items count labels first: "a\nb" and "c" make three, so the second button is item 4 and 4 -
    // 3 finds buttons[1].
    return pressed < 0 ? pressed : buttons.at(pressed - first_button).response;
}
