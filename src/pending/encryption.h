/*
 * Declares an enable and disable pair without arguments or results.
 */
#pragma once

void UI_PART_ENCRYPT_enable_input_password_callback();
void UI_PART_ENCRYPT_disable_input_password_callback();
