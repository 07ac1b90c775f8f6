// Whether the buttons of a ribbon file can be used. The console draws no ribbons.
#pragma once
#include <string>

int MT_toolbar_button_states_obtain_ticket(const std::string& file);  // a new one each time
void MT_toolbar_button_states_request_availability(int ticket, bool available);
bool MT_toolbar_is_available(const std::string& file);  // unless one of its tickets says no
