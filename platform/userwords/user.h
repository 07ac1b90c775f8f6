// The user: all that a person can do, in a person's words. The console reads them, a test tells them as a story.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "userwords/words.h"
#include "widgetry/dialogs/mt_input.h"
#include "widgetry/dialogs/ui_items.h"
#include "widgetry/selection/sel.h"
#include "widgetry/session/answer.h"

struct UI_verb_s {
    std::string name;
    std::string usage{};  // "ITEM VALUE"; with "..." Tab completes again and again; without any, words are refused
    std::string help;     // one line
    std::string more{};   // what `help VERB` adds
    std::function<void(const UI_dialogs&, const UI_words&)> run;
    std::function<std::vector<std::string>(const UI_dialogs&)> offers{};  // what Tab may put behind the verb
    std::vector<std::string> also{};                                      // other words for it
};
// At file level, it teaches every user the verb: const UI_verb undo_verb{{.name = "undo", .help = …, .run = undo}};
struct UI_verb {
    explicit UI_verb(UI_verb_s verb);
};
const std::map<std::string, UI_verb_s>& UI_ask_verbs();
const UI_verb_s* UI_match_verb(const std::string& word);  // also by a beginning that no other has; null for none

void UI_do(const std::string& line, const std::string& title = "");  // in the dialog with that title, or in any
bool UI_cancel_dialog();  // as any window can be closed, also a message, which has no Cancel; false: none waits
void UI_need_no_dialog(const UI_dialogs& dialogs);  // refuses while a modal one waits
std::vector<std::string> UI_show();                 // each dialog in reach, the front one last
