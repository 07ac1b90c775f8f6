// Part of every program that is built with sanitizers, so that a trap is reported like any other fault.
extern "C" const char* __asan_default_options() { return "handle_sigill=1"; }
