// The messages and responses of the older, numbered routines. A cue is "Title*Cue", or "Title*Cue*Extra action".
#pragma once
#include <string>
#include <vector>

struct C_MSG_PTR {
    int count = 0;       // of a message its length; of a menu its entries, each of which ends in "*"
    std::string text{};  // may be padded with blanks
};
C_MSG_PTR C_MSG_make(std::string text);
C_MSG_PTR C_MSG_make_menu(std::string text);
std::string C_MSG_ask_text(const C_MSG_PTR& message);  // without the padding
std::vector<std::string> C_MSG_ask_entries(const C_MSG_PTR& menu);
C_MSG_PTR nledit(const std::string& format, int number);  // in the user's language, with the number for %i or %I

enum response_e {
    RESPONSE_BACK = 1,
    RESPONSE_CANCEL,
    RESPONSE_OK,
    RESPONSE_EXTRA,  // the cue's extra action
    RESPONSE_GIVEN,  // an object, a point or a text; of a plain menu, its first entry
    RESPONSE_MENU    // the first entry of a pick's menu; the others follow
};
