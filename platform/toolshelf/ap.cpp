#include "toolshelf/ap.h"

static int current = 0;
int AP_ask_application() { return current; }
void AP_set_application(int application) { current = application; }
