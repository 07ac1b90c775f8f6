/*
 * Holds the one record of the text being edited, as separate lines, and converts it to a single
 * string for the dialog and back. The builders are started as commands.
 */
#include "ruledesk/classed.h"

#include <sstream>

#include "widgetry/dialogs/mt_change.h"
#include "widgetry/menus/uifw.h"

std::string BIGTEXT__cb_data_t::text() const {
    std::string whole;
    // The first line is known by its address, not its content, so equal or empty lines still get
    // their newline.
    for (const std::string& line : lines) whole += (&line == lines.data() ? "" : "\n") + line;
    return whole;
}

void BIGTEXT__cb_data_t::set_text(const std::string& text) {
    lines.clear();
    // The added newline keeps a last empty line: "a\n" gives "a" and "", and an empty text gives
    // one empty line.
    std::istringstream stream(text + '\n');
    for (std::string line; std::getline(stream, line);) lines.push_back(line);
}

BIGTEXT__cb_data_t* CLASSED__get_bigtext_data() {
    static BIGTEXT__cb_data_t record;
    return &record;
}

void CLASSED_set_multi_line_text(int item) {
    const std::string text = CLASSED__get_bigtext_data()->text();
    mtSetItemValue(CLASSED__get_bigtext_data()->dialog, item, &text);
}

void FUNCBLD__create_dialog(bool methods) { UIFW_create_command(FUNCBLD_command, &methods, nullptr); }
void CONDBLD__create_dialog(bool methods) { UIFW_create_command(CONDBLD_command, &methods, nullptr); }
void LOOPBLD__create_dialog() { UIFW_create_command(LOOPBLD_command); }
