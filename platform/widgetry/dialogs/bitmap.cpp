#include "widgetry/dialogs/bitmap.h"

#include "corebase/cfi.h"
#include "corebase/sys.h"

bool MT_check_bitmap_availability(const std::string& name, int size) {
    return !CFI_ask_file_exist(SYS_ask_kit_directory() + "/bitmaps/" + name + "_" + std::to_string(size) + ".bmp");
}
