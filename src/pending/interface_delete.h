#pragma once
#include "corebase/om.h"

bool PROD_INT_confirm_delete_of_object(tag_t object, bool enter_special);  // true when the delete may go on
