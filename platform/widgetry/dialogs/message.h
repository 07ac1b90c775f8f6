// What the user is told: message boxes, the status area and the prompt area.
#pragma once
#include <string>
#include <vector>

struct MT_button_s {
    std::string label;
    int response = 0;  // 0: OK, Back, Cancel, by place
};
int mtMessage(const std::string& title, const std::vector<std::string>& lines,
              const std::vector<MT_button_s>& buttons = {{"OK"}});
inline int mtErrorDialog(const std::string& title, const std::vector<std::string>& lines) {
    return mtMessage(title, lines);
}

// MT_OK, also when the user has had enough of the messages with this identifier.
int MT_user_controlled_message(const std::string& identifier, const std::string& title, const std::string& text,
                               bool with_cancel = false);

void mtStatusAreaImmediate(const std::string& text);
const std::string& MT_ask_status_area();

// What the user is asked to do next.
void mtPromptArea(const std::string& text);
inline void mtClearPromptArea() { mtPromptArea(""); }
const std::string& MT_ask_prompt_area();
