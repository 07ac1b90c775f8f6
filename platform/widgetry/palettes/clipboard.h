// The clipboard: a text, which all sessions of the user share, and beside it the kind of data that this session has
// copied. Such data stay with whoever has put them there.
#pragma once
#include <string>

constexpr int CLIPBOARD_text = 1;

int CLIPBOARD_establish_datatype(const std::string& name);  // never 0 or 1; a known name gives its number
void CLIPBOARD_announce(int data_type);                     // 0: none of these kinds
bool CLIPBOARD_check(int data_type);

int CLIPBOARD_write_text(const std::string& text);  // 0, or a code for ERROR_decode
std::string CLIPBOARD_get_text();                   // empty: there is none
