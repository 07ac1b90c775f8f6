// Parts that somebody else has saved since they were opened here.
#pragma once

// Says which ones the displayed part shows and measures as they were: itself, its components, and whatever links and
// formulas follow.
void tell_of_overtaken_parts();
void tell_of_newly_overtaken_parts();  // leaves out what it has said already
