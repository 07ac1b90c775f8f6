/*
 * Holds one state, made at the first call and shared by reference, so that each caller sees the
 * others' changes.
 */
#include "toolshelf/import_state.h"

IMPORT_state_s& IMPORT_state() {
    static IMPORT_state_s state;
    return state;
}
