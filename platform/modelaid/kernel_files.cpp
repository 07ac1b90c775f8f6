#include "modelaid/kernel_files.h"

#include "corebase/sys.h"

MODL_kernel_files_s& MODL_kernel_files() {
    static auto& files = *new MODL_kernel_files_s{SYS_ask_kit_directory(), "", ""};
    return files;
}
