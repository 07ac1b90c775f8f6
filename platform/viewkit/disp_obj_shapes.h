// How handles, bars and lines look and are called; for viewkit/disp_obj.cpp.
#pragma once
#include "viewkit/disp_obj.h"

void DISP_OBJ__ask_shape_methods(int type, DISP_OBJ_object_methods_s* methods);  // other types are left alone
std::string DISP_OBJ__name_handle(tag_t object);                                 // empty for what the user can't hold
