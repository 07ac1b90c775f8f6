// Parts that somebody else has saved since they were opened here.
#pragma once

// Says which ones the displayed assembly shows and measures as they were.
void tell_of_overtaken_parts();
void tell_of_newly_overtaken_parts();  // leaves out what it has said already
