// How the user is asked for the passwords of encrypted parts: only while one is being opened or imported.
#pragma once
#include <string>

void UI_PART_ENCRYPT_enable_input_password_callback();
void UI_PART_ENCRYPT_disable_input_password_callback();
void UI_PART_ENCRYPT_user_input_password_callback(const std::string& file);
void UI_PART_ENCRYPT_ask_password(const std::string& file);  // for what opens it without those events

// Callbacks of the parts' events.
void* UI_PART_ENCRYPT_start_open_part_cb(int reason, void* file, void* client);
void* UI_PART_ENCRYPT_end_open_part_cb(int reason, void* part, void* client);
void* UI_PART_ENCRYPT_open_part_failed_cb(int reason, void* file, void* client);
void* UI_PART_ENCRYPT_open_any_part_cb(int reason, void* file, void* client);
void* UI_PART_ENCRYPT_rename_part_cb(int reason, void* files, void* client);
