/*
 * Creates the part that a builder describes, inside ERROR_catch, and records its tag as committed.
 */
#include "scriptrec/file_new.h"

#include "corebase/error.h"
#include "modelstore/part_creation.h"

int JA_file_new_builder_s::commit() {
    return ERROR_catch("file_new", [&] {
        committed = {PART_create_part(file, units != JA_millimetres)};
        return 0;
    });
}
