// Signals only leave word; the console takes it up between two steps, when the part is in order.
#pragma once

void catch_signals(bool interactive);  // Ctrl-C ends the session unless it is interactive
int ask_ending_signal();               // 0: none has come

enum class Waited { readable, interrupted, ended };
Waited wait_for(int descriptor);
