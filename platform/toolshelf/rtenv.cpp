/*
 * Keeps settings for the whole session, which hold until they are set again. Managed mode is
 * stored in the vault service itself, so the two cannot disagree.
 */
#include "toolshelf/rtenv.h"

#include "vaultservice/vault.h"

bool RTENV_ask_qdmanager_active() { return VAULT_service().active; }
void RTENV_set_qdmanager_active(bool active) { VAULT_service().active = active; }

static bool under_automation = false;
bool RTENV_is_under_automation() { return under_automation; }
void RTENV_set_under_automation(bool on) { under_automation = on; }

static RTENV_env_e present_environment = RTENV_modelling;
RTENV_env_e RTENV_ask_env() { return present_environment; }
void RTENV_set_env(RTENV_env_e environment) { present_environment = environment; }
