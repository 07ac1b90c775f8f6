// The commands that find something for a formula to refer to.
#pragma once

void register_reference_commands();  // the session does it at its start
void register_interpart_command();   // one of them
