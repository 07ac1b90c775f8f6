// The environment that the session runs in.
#pragma once

bool RTENV_ask_qdmanager_active();  // whether parts are kept by the data management rather than as plain files
void RTENV_set_qdmanager_active(bool active);

// A program, not a person, has called the session and waits for it: nobody is there to close a message.
bool RTENV_is_under_automation();
void RTENV_set_under_automation(bool on);

// What the user works in, as far as dialogs behave differently there.
enum RTENV_env_e { RTENV_modelling = 1, RTENV_drafting = 2, RTENV_sketch = 3, RTENV_blocks = 5 };
RTENV_env_e RTENV_ask_env();
void RTENV_set_env(RTENV_env_e environment);
