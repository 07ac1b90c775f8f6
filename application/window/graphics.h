// What the graphics window shows, as text.
#pragma once

void list_graphics();  // what is highlighted, and what dialogs have drawn in the work view
