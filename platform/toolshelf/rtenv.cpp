#include "toolshelf/rtenv.h"

#include "vaultservice/vault.h"

bool RTENV_ask_qdmanager_active() { return VAULT_service().active; }
void RTENV_set_qdmanager_active(bool active) { VAULT_service().active = active; }

static int present_environment = RTENV_interactive;
int RTENV_ask_environment() { return present_environment; }
void RTENV_set_environment(int environment) { present_environment = environment; }
