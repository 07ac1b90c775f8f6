// Signals only leave word; the console takes it up between two steps, when the part is in order.
#pragma once
#include <functional>

void catch_signals(bool interactive);  // Ctrl-C ends the session unless it is interactive
int ask_ending_signal();               // 0: none has come

enum class Waited { readable, interrupted, ended, over };
// Until "over" the time, if any. Calls back when the session goes on after Ctrl-Z.
Waited wait_for(int descriptor, const std::function<void()>& when_continued = {}, int milliseconds = -1);
