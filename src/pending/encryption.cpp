/*
 * Both calls only log their name, so no callback is switched.
 */
#include "src/pending/encryption.h"

#include "src/pending/pending.h"

void UI_PART_ENCRYPT_enable_input_password_callback() { pending(); }
void UI_PART_ENCRYPT_disable_input_password_callback() { pending(); }
