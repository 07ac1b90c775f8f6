// The bitmaps that dialogs show: files <kit>/bitmaps/<name>_<size>.bmp.
#pragma once
#include <string>

bool MT_check_bitmap_availability(const std::string& name, int size);
