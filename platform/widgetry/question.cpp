#include "widgetry/question.h"

#include <sstream>

#include "corebase/l10n.h"
#include "corebase/reg.h"
#include "widgetry/mt_dialog.h"

static MT_button_s complete(const MT_BUTTONS_t& buttons, std::size_t place) {
    const MT_button_s usual = MT_BUTTONS_t{{"OK", MT_OK}, {"Back", MT_BACK}, {"Cancel", MT_CANCEL}}.at(place);
    const auto& [label, response] = buttons.at(place);
    return {label.empty() ? usual.label : label, response ? response : usual.response};
}

static int ask(const char* cue, const std::string& title, const MT_rows& texts, const MT_BUTTONS_t& buttons) {
    MT_items items;
    for (const std::string& text : texts) {
        std::istringstream lines(text);
        for (std::string line; std::getline(lines, line);) items.emplace_back(MT_LABEL, line);
    }
    for (std::size_t place = 0; place < buttons.size(); ++place) {
        const MT_button_s button = complete(buttons, place);
        const auto answer = [button](DLG_cb_data_s* dialog, auto*) { mtEndEventLoop(dialog, button.response); };
        items.emplace_back(MT_BUTTON, button.label, MT_on(MT_ACTIVATED, answer));
    }
    items.emplace_back(MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 0, 0));
    return mtDialogExtended(nat110(cue), title, items);
}

int mtWarningDialog(const std::string& title, const MT_rows& lines, const MT_BUTTONS_t& buttons) {
    return ask("Warning", title, lines, buttons);
}
int mtErrorDialog(const std::string& title, const MT_rows& lines, const MT_BUTTONS_t& buttons) {
    return ask("Error", title, lines, buttons);
}

int MT_user_controlled_question(const std::string& identifier, const std::string& title, const MT_rows& lines) {
    static const char key[] = R"(HKEY_CURRENT_USER\Software\Quadrel Solutions\###\@@@@\General\Standing Answers\)";
    int answer = 0;
    REG_ask_int(key, identifier, &answer);
    if (answer == MT_OK || answer == MT_CANCEL) return answer;
    bool stands = false;
    MT_items items;
    for (const std::string& line : lines) items.emplace_back(MT_LABEL, line);
    items.emplace_back(MT_TOGGLE, "Do not ask this again", &stands);
    const int yes = static_cast<int>(items.size());
    items.emplace_back(MT_BUTTON, "Yes");
    items.emplace_back(MT_BUTTON, "No");
    items.emplace_back(MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 0, 0));
    const int pressed = mtDialogExtended("", title, items);
    answer = pressed == yes ? MT_OK : MT_CANCEL;
    if (stands && pressed >= 0) REG_store_int(key, identifier, answer);
    return answer;
}
