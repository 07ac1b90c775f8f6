#include "toolshelf/rtenv.h"

static bool managed = false;
bool RTENV_ask_qdmanager_active() { return managed; }
void RTENV_set_qdmanager_active(bool active) { managed = active; }
