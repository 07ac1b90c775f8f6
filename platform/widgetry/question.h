// Messages that say how grave they are and ask something. They answer the response of the button that is pressed, or
// MT_CANCEL when nobody is there.
#pragma once
#include "widgetry/message.h"

using MT_BUTTONS_t = std::vector<MT_button_s>;  // up to three; an empty label is "OK", "Back" or "Cancel", by place

int mtWarningDialog(const std::string& title, const std::vector<std::string>& lines, const MT_BUTTONS_t& buttons);
int mtErrorDialog(const std::string& title, const std::vector<std::string>& lines, const MT_BUTTONS_t& buttons);
// Once the user has had enough of the questions with this identifier, their first button counts as pressed.
int MT_user_controlled_question(const std::string& identifier, const std::string& title, const std::string& text,
                                const MT_BUTTONS_t& buttons);
