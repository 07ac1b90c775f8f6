#pragma once

void set_history_free(bool on);  // the work part, as a step to undo
