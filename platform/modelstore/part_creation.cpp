#include "modelstore/part_creation.h"

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/host.h"
#include "modelstore/part_file.h"

int PART_validate_part_for_creation(const std::string& name) {
    std::string file;
    if (const int error = PART_create_full_filename(name, &file)) ERROR_raise(error, "part_creation", __LINE__);
    if (PART_file_exists_already(file) || PART_ask_part_of_filename(file)) return PART_name_taken;
    return CFI_allows_cloud_writing(CFI_split_filespec(file).directory) ? 0 : PART_no_cloud_access;
}
