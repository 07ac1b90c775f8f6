/*
 * Declares one button callback, with its info type left incomplete.
 */
#pragma once

struct MB_callback_info_t;

void MODL_ui_info_other_modeling(int button, void* data, MB_callback_info_t* info);
