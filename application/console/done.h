#pragma once

// For a command that goes on after "Apply". Else what a step has done is told at its end.
void tell_what_is_done();
