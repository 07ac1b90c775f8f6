#include "widgetry/dialogs/message.h"

#include <sstream>

#include "corebase/reg.h"
#include "widgetry/dialogs/mt_dialog.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/dialogs/status.h"

int mtMessage(const std::string& title, const MT_rows& lines, const std::vector<MT_button_s>& buttons) {
    return MT__ask("", title, lines, buttons);
}

int MT_user_controlled_message(const std::string& identifier, const std::string& title, const std::string& text,
                               bool with_cancel) {
    static const char key[] = R"(HKEY_CURRENT_USER\Software\Quadrel Solutions\###\@@@@\General\Silenced Messages\)";
    int silenced = 0;
    REG_ask_int(key, identifier, &silenced);
    if (silenced) return MT_OK;
    bool silence = false;
    MT_items items;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) items.emplace_back(MT_LABEL, line);
    items.emplace_back(MT_TOGGLE, "Do not show this again", &silence);
    items.emplace_back(MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 1, 0, 0, int{with_cancel}));
    const int response = mtDialogExtended("", title, items);
    if (silence && response == MT_OK) REG_store_int(key, identifier, true);
    return response;
}

static std::string status_area;
static int news_count = 0;
void mtStatusAreaImmediate(const std::string& text) {
    status_area = text;
    news_count += !text.empty();
}
void MT_show_state(const std::string& text) { status_area = text; }
const std::string& MT_ask_status_area() { return status_area; }
int MT_ask_news_count() { return news_count; }

static auto& prompt_area = *new std::string;  // blocks that outlive the statics still clear it
void mtPromptArea(const std::string& text) { prompt_area = text; }
const std::string& MT_ask_prompt_area() { return prompt_area; }
