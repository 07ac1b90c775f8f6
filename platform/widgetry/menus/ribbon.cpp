/*
 * Hands out tickets with which several owners can each block a ribbon file, and finds a file
 * available while none of its tickets objects.
 */
#include "widgetry/menus/ribbon.h"

#include <algorithm>
#include <vector>

namespace {
struct Ticket {
    std::string file;
    bool available = true;
};
// A ticket is an index into this, starting at 0, so entries must not be erased.
std::vector<Ticket> tickets;
}  // namespace

int MT_toolbar_button_states_obtain_ticket(const std::string& file) {
    tickets.push_back({file});
    return static_cast<int>(tickets.size()) - 1;
}
void MT_toolbar_button_states_request_availability(int ticket, bool available) {
    tickets.at(ticket).available = available;
}
bool MT_toolbar_is_available(const std::string& file) {
    return std::ranges::none_of(tickets,
                                [&](const Ticket& ticket) { return ticket.file == file && !ticket.available; });
}
