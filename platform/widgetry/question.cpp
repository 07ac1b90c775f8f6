/*
 * Returns the answer stored under the identifier if it is a valid one, else asks with Yes and No
 * and stores the answer if the toggle is set.
 */
#include "widgetry/question.h"

#include "corebase/reg.h"
#include "widgetry/mt_dialog.h"

int MT_user_controlled_question(const std::string& identifier, const std::string& title, const MT_rows& lines) {
    static const char key[] = R"(HKEY_CURRENT_USER\Software\Quadrel Solutions\###\@@@@\General\Standing Answers\)";
    int answer = 0;
    REG_ask_int(key, identifier, &answer);
    if (answer == MT_OK || answer == MT_CANCEL) return answer;
    bool stands = false;
    MT_items items;
    for (const std::string& line : lines) items.emplace_back(MT_LABEL, line);
    items.emplace_back(MT_TOGGLE, "Do not ask this again", &stands);
    // Buttons are told apart by index: after two lines and the toggle, Yes is 3.
    const int yes = static_cast<int>(items.size());
    items.emplace_back(MT_BUTTON, "Yes");
    items.emplace_back(MT_BUTTON, "No");
    items.emplace_back(MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 0, 0));
    const int pressed = mtDialogExtended("", title, items);
    answer = pressed == yes ? MT_OK : MT_CANCEL;
    // A negative result counts as no, but isn't kept.
    if (stands && pressed >= 0) REG_store_int(key, identifier, answer);
    return answer;
}
