// Work that is still pending, of four kinds. Whoever leaves some sets its flag; whoever needs a finished model, as an
// export does, asks mod_file_test first.
#pragma once
#include "qdutilsint/export.h"

enum MOD_FILE_TYPE : int {
    MOD_FILE_sketch = 0,   // sketches have changed: the model is updated
    MOD_FILE_delayed = 1,  // values wait for the end of the delay
    MOD_FILE_update = 2,   // the update has yet to run
    MOD_FILE_frozen = 3,   // as the second, for those who hold objects back themselves
};

// Any other number is no kind: never set.
QDUTILSINT_EXPORT void mod_file_init();
QDUTILSINT_EXPORT void mod_file_set(MOD_FILE_TYPE type);
QDUTILSINT_EXPORT void mod_file_clear(MOD_FILE_TYPE type);
QDUTILSINT_EXPORT int mod_file_ckstatus(MOD_FILE_TYPE type);
QDUTILSINT_EXPORT const int* mod_file_table();  // the four flags

// Does what is pending as far as that can be done now. True when the operation must not go on; the user has been told,
// under its title. The flags stay as they are.
QDUTILSINT_EXPORT bool mod_file_test(const char* title);
