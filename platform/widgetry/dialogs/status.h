// Two kinds of text stand in the status area. What mtStatusAreaImmediate says is news, also when it says the same
// again; a refusal would else seem to be none. A text that describes a state is news only once that has changed.
#pragma once
#include "widgetry/dialogs/message.h"

void MT_show_state(const std::string& text);
int MT_ask_news_count();  // of the first kind, so far
