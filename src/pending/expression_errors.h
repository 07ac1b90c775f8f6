// The box for what is wrong with an expression.
#pragma once

void EXP_display_error(int code);  // for now with the code's text only
