// Part of every program that is built with sanitizers, so that a trap is reported like any other fault.
extern "C" const char* __asan_default_options() { return "handle_sigill=1"; }

// The geometric kernel's arrays point to before their first element, so those of living splines look lost.
// And libedit never frees the name of a key's function.
extern "C" const char* __lsan_default_suppressions() { return "leak:libTK*.so\nleak:wcsdup"; }
extern "C" const char* __lsan_default_options() { return "print_suppressions=0"; }
