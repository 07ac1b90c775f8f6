// Traces that a debug flag switches on. They go to the standard output and the session log.
#pragma once
#include <cstdarg>
#include <string>

#include "corebase/error.h"

void RDEBUG_vtrace(const char* format, std::va_list arguments);

// Of one run of a routine: its beginning, what it has to tell, and its end, each further in than those of its caller.
//   DEBUG_routine trace(flag.is_on(), "make_handle", "object %u", object);
class DEBUG_routine {
public:
    DEBUG_routine(bool on, const char* name) : DEBUG_routine(on, name, "%s", "") {}
    DEBUG_routine(bool on, const char* name, const char* format, ...) ERROR_PRINTF(4, 5);
    DEBUG_routine(const DEBUG_routine&) = delete;
    ~DEBUG_routine() { print_returning("default exit"); }
    void print_message(const char* format, ...) const ERROR_PRINTF(2, 3);
    void print_returning(const char* result);  // only the first counts

private:
    std::string m_name;  // empty when there is nothing to trace, or no more
};
