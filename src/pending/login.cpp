/*
 * Logs the call and returns MT_CANCEL, leaving user, password and group unchanged.
 */
#include "src/pending/login.h"

#include "src/pending/pending.h"
#include "widgetry/mt_codes.h"

int UI_QDMGR_login_dialog(std::string*, std::string*, std::string*) { return pending(MT_CANCEL); }
