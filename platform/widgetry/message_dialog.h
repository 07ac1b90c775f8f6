// A message of any kind, with the caller's buttons.
#pragma once
#include "widgetry/message.h"

enum QDUI_MESSAGE_BOX_TYPE {
    QDUI_error_box = 0,
    QDUI_warning_box = 1,
    QDUI_information_box = 2,
    QDUI_question_box = 3
};

// Answers the response of the button that is pressed, or MT_CANCEL when nobody is there. An "&" marks a label's key.
int mtMessageDialog(const std::string& title, const std::vector<std::string>& lines, QDUI_MESSAGE_BOX_TYPE type,
                    const std::vector<MT_button_s>& buttons);
