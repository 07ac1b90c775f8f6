// Whether analyses are seen through the faces before them: the user's choice for the session.
#pragma once

bool AO_ask_show_through_state();
void AO_set_show_through_state(bool on);  // of all kinds, at once
