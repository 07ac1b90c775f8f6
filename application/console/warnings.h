#pragma once

// What a step leaves in doubt, and what can only be said once it has ended: a dialog may still take it back.
void tell_warnings();
