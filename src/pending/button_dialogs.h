#pragma once

struct MB_callback_info_t;

void bui_Object_SelectObjectsForInfo();
void MODL_ui_info_other_modeling(int button, void* data, MB_callback_info_t* info);
void PAL_customize_dialog();
