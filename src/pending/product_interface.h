#pragma once
#include "corebase/om_set.h"

// True when the delete may go on. Its button "Where Referenced" is still missing.
bool PROD_INT_confirm_delete_dialog(QDS::OM::Set* all, QDS::OM::Set* chosen);
