// The long text that the user is editing, and the builders that write pieces of it.
#pragma once
#include <string>
#include <vector>

struct DLG_cb_data_s;

struct BIGTEXT__cb_data_t {
    DLG_cb_data_s* dialog = nullptr;
    std::vector<std::string> lines;
    int caret = 0;                       // these positions are in bytes of the whole text
    std::vector<std::string> to_insert;  // what a builder has made
    int sel_start = 0, sel_end = 0;

    std::string text() const;  // with a newline between its lines
    void set_text(const std::string& text);
};
BIGTEXT__cb_data_t* CLASSED__get_bigtext_data();
void CLASSED_set_multi_line_text(int item);  // of the record's dialog, from its lines

// Each builder is a command (widgetry/menus/uifw.h), whose object is the flag: methods are offered, too.
constexpr char FUNCBLD_command[] = "QDS::Ruledesk::Function", CONDBLD_command[] = "QDS::Ruledesk::Conditional",
               LOOPBLD_command[] = "QDS::Ruledesk::Loop";
void FUNCBLD__create_dialog(bool methods);
void CONDBLD__create_dialog(bool methods);
void LOOPBLD__create_dialog();
