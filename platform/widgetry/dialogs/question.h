// Messages that say how grave they are and ask something. They answer the response of the button that is pressed, or
// MT_CANCEL when nobody is there.
#pragma once
#include "widgetry/dialogs/message.h"

using MT_BUTTONS_t = std::vector<MT_button_s>;  // up to three; an empty label is "OK", "Back" or "Cancel", by place

enum QDUI_MESSAGE_BOX_TYPE { QDUI_error_box, QDUI_warning_box, QDUI_information_box, QDUI_question_box };
MT_BUTTONS_t MT_yes_or_no();  // MT_OK for yes, MT_CANCEL for no
int mtMessageDialog(const std::string& title, const std::vector<std::string>& lines, QDUI_MESSAGE_BOX_TYPE type,
                    const MT_BUTTONS_t& buttons);
int mtWarningDialog(const std::string& title, const std::vector<std::string>& lines, const MT_BUTTONS_t& buttons);
int mtErrorDialog(const std::string& title, const std::vector<std::string>& lines, const MT_BUTTONS_t& buttons);

// MT_OK for yes, MT_CANCEL for no. The user may say yes once and for all; after a no it asks again.
int MT_user_controlled_question(const std::string& identifier, const std::string& title,
                                const std::vector<std::string>& lines);

// For the toolkit: the box behind these and mtMessage.
int MT__ask(const std::string& cue, const std::string& title, const std::vector<std::string>& lines,
            const MT_BUTTONS_t& buttons);
