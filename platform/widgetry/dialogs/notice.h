// Messages that say how grave they are, and the dialog that stands while the user waits.
#pragma once
#include <string>
#include <vector>

enum MT_notice_kind { MT_error_notice = 0, MT_warning_notice = 1, MT_information_notice = 2 };
void MT_notice(MT_notice_kind kind, const std::string& title, const std::vector<std::string>& lines);
// For many lines: they stand in a list, named "Messages".
void MT_notice_list(MT_notice_kind kind, const std::string& title, const std::vector<std::string>& lines);

void MT_create_nonmodal_message(const std::string& title, const std::vector<std::string>& lines);  // stops nobody

// There is one at a time. Its button closes nothing: whoever works asks whether it was pressed.
void MT_create_working_dialog(const std::string& title, const std::string& label, const std::string& button);
int MT_ask_working_dialog_response();  // 1 once it was pressed
void MT_close_working_dialog();        // harmless when there is none
