// While the data management recovers what a crashed session has left, sessions keep their own files as they are.
#pragma once

bool QDMGR_ask_crash_recovery_mode();
void QDMGR_set_crash_recovery_mode(bool on);
