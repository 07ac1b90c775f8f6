// Ending the running command on the user's behalf, for something that can't happen in the middle of it.
#pragma once
#include <functional>

enum { QDUI_rewind_refused = 0, QDUI_rewind_later = 13, QDUI_rewind_done = 14, QDUI_rewound = 27 };

// Done at once when no dialog waits. Else the dialog is cancelled, and the continuation runs after the user's step in
// which the command ends: with QDUI_rewound, or with a refusal when it has opened another dialog instead. It is refused
// at once where the dialog won't be cancelled, or waits within another.
int QDUI_rewind(std::function<void(int status)> continuation);
