#include "corebase/rdebug_trace.h"

#include <cstdio>
#include <string>

#include "corebase/error.h"
#include "corebase/syss.h"

void RDEBUG_vtrace(const char* format, std::va_list arguments) {
    std::va_list again;
    va_copy(again, arguments);
    std::string text(std::vsnprintf(nullptr, 0, format, arguments), '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, again);
    va_end(again);
    QDS::System::SYSS_fprintf(stdout, "%s", text.c_str());
    ERROR_lprintf("%s", text.c_str());
}
