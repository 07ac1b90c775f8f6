/*
 * Puts questions and messages as dialogs made of labels and buttons, and turns the number of the
 * pressed item into a response. The message dialogs split their texts into lines and all end in
 * MT__ask. The question that can be silenced builds its own dialog and keeps a standing yes in the
 * registry.
 */
#include "widgetry/dialogs/question.h"

#include <sstream>

#include "corebase/l10n.h"
#include "corebase/reg.h"
#include "widgetry/dialogs/mt_dialog.h"

int MT__ask(const std::string& cue, const std::string& title, const MT_rows& lines, const MT_BUTTONS_t& buttons) {
    if (buttons.empty()) return MT__ask(cue, title, lines, {{"OK"}});  // else nobody could answer
    const MT_BUTTONS_t usual{{"OK", MT_OK}, {"Back", MT_BACK}, {"Cancel", MT_CANCEL}};
    MT_items items;
    for (const std::string& line : lines) items.emplace_back(MT_LABEL, line);
    // A button without a label or a response of its own takes the usual one of its place. There
    // are three of these, so from the fourth button on both must be given, or at() throws.
    for (std::size_t place = 0; place < buttons.size(); ++place)
        items.emplace_back(MT_BUTTON, (buttons[place].label.empty() ? usual.at(place) : buttons[place]).label);
    items.emplace_back(MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 0, 0));
    const int pressed = mtDialogExtended(cue, title, items);
    // A negative result is no item's number and goes to the caller as it is.
    if (pressed < 0) return pressed;
    // The labels come first, one for each line: with two lines, item 3 is the second button.
    const std::size_t place = pressed - lines.size();
    return (buttons[place].response ? buttons[place] : usual.at(place)).response;
}

MT_BUTTONS_t MT_yes_or_no() { return {{nat110("&Yes"), MT_OK}, {nat110("&No"), MT_CANCEL}}; }

static MT_rows split_lines(const MT_rows& texts) {
    MT_rows lines;
    for (const std::string& text : texts) {
        // An empty text gives no line at all, and a line end at the end of a text adds none.
        std::istringstream rest(text);
        for (std::string line; std::getline(rest, line);) lines.push_back(line);
    }
    return lines;
}

int mtMessageDialog(const std::string& title, const MT_rows& lines, QDUI_MESSAGE_BOX_TYPE type,
                    const MT_BUTTONS_t& buttons) {
    // The type is the index, so the order must match QDUI_MESSAGE_BOX_TYPE.
    const char* const cues[] = {"Error", "Warning", "Information", "Question"};
    return MT__ask(nat110(cues[type]), title, split_lines(lines), buttons);
}
int mtWarningDialog(const std::string& title, const MT_rows& lines, const MT_BUTTONS_t& buttons) {
    return mtMessageDialog(title, lines, QDUI_warning_box, buttons);
}
int mtErrorDialog(const std::string& title, const MT_rows& lines, const MT_BUTTONS_t& buttons) {
    return mtMessageDialog(title, lines, QDUI_error_box, buttons);
}

int MT_user_controlled_question(const std::string& identifier, const std::string& title, const MT_rows& lines) {
    static const char key[] = R"(HKEY_CURRENT_USER\Software\Quadrel Solutions\###\@@@@\General\Standing Answers\)";
    int answer = 0;
    REG_ask_int(key, identifier, &answer);
    if (answer == MT_OK) return answer;  // a standing no would end the command for good, without a word
    bool stands = false;
    MT_items items;
    for (const std::string& line : lines) items.emplace_back(MT_LABEL, line);
    items.emplace_back(MT_TOGGLE, "Do not ask this again", &stands);
    // The number that the Yes button is about to get: with two lines and the toggle, 3.
    const int yes = static_cast<int>(items.size());
    items.emplace_back(MT_BUTTON, "Yes");
    items.emplace_back(MT_BUTTON, "No");
    items.emplace_back(MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 0, 0));
    const int pressed = mtDialogExtended("", title, items);
    // Whatever isn't Yes counts as no, also when the dialog ends without either button.
    answer = pressed == yes ? MT_OK : MT_CANCEL;
    if (stands && answer == MT_OK) REG_store_int(key, identifier, answer);
    return answer;
}
