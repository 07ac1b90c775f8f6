// The user's wish to end what is going on. Whatever takes long may ask between two steps, and clears it at its end.
#pragma once

bool ABORT_ask_flag_status();
void ABORT_request();  // a signal handler may call it
void ABORT_clear_abort();
