// A command that runs inside another one's dialog says where its own updates begin and end. Updates are the same there;
// it is for those who want to know. They nest.
#pragma once

void UPDATE_start_local_update();
void UPDATE_end_local_update();
bool UPDATE_is_local();
