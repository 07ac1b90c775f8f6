// The number for a new name: "SPACER 3", "p12". It depends on the names that are there alone, so that a step which is
// undone and done again gives the same one, and a macro finds it.
#pragma once

namespace QDS {

// From the first one on. Counting would take too long among thousands: it doubles until a number is free, then halves
// the way back.
template <class IsTaken> int find_free_number(int first, IsTaken is_taken) {
    if (!is_taken(first)) return first;
    int taken = 0, free = 1;
    for (; is_taken(first + free); free *= 2) taken = free;
    while (free - taken > 1) {
        const int middle = (taken + free) / 2;
        (is_taken(first + middle) ? taken : free) = middle;
    }
    return first + free;
}

}  // namespace QDS
