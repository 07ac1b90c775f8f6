// "Wexa Login Parameters": what a program that the session starts needs to reach the data management.
#pragma once
#include "qdutilsint/export.h"

constexpr int UI_QDMGR_login_size = 400;  // bytes of each buffer

// Both answer MT_OK when the parameters are to be used; the caller wipes the password after that. The login is handled
// when nothing is needed, and then no dialog is shown. With auto-login, there is neither user nor password.
QDUTILSINT_EXPORT int UI_QDMGR_login_dialog(bool* login_handled, bool* auto_login, char* user, char* password,
                                            char* group);
QDUTILSINT_EXPORT int UI_QDMGR_batch_login_dialog(bool* login_handled, bool* auto_login, char* user, char* password,
                                                  char* group);  // also where the session itself needs no login
