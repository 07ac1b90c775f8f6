// How many parts a search in the part library may find before the user is asked whether to go on.
#pragma once
#include "defaultset/defaults.h"

inline int CCD_ask_library_object_limit() {
    int limit = 1000;
    cdUIgetDefault("QD_libraryObjectLimit", CD_integer, 0, &limit);
    return limit;
}
