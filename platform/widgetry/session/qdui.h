// What the user is in the middle of.
#pragma once

bool QDUI_is_da2_open();  // a command's dialog waits for an answer
