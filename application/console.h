// What the user can say at the console besides what any dialog understands: picking, the menu bar, deleting, undoing.
#pragma once

void register_console_commands();
