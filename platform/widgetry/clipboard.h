// The kind of data that is on the clipboard. The data stay with whoever has put them there.
#pragma once
#include <string>

int CLIPBOARD_establish_datatype(const std::string& name);  // never 0; a known name gives its number
void CLIPBOARD_announce(int data_type);                     // 0: none of these kinds
bool CLIPBOARD_check(int data_type);
