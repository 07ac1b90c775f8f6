/*
 * Hands the variable arguments of a printf-like call on to vfprintf.
 */
#include "corebase/syss.h"

#include <cstdarg>

void QDS::System::SYSS_fprintf(std::FILE* stream, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::vfprintf(stream, format, arguments);
    va_end(arguments);
}
