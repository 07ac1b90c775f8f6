#include "src/point/trace.h"

#include <cstdarg>
#include <cstdio>

#include "corebase/syss.h"
#include "qdutilsint/point/ui_point.h"

void UI_POINT_init_module() {
    RDEBUG_register_token(UI_POINT_debug_flag);
    RDEBUG_register_token("UICOMP_POINT_DEBUG");
}

void UI_POINT__trace(const char* format, ...) {
    if (!UI_POINT__is_tracing()) return;
    std::va_list arguments, again;
    va_start(arguments, format);
    va_copy(again, arguments);
    std::string line(std::vsnprintf(nullptr, 0, format, arguments), '\0');
    std::vsnprintf(line.data(), line.size() + 1, format, again);
    va_end(again);
    va_end(arguments);
    SYSS_fprintf(stdout, "%s", line.c_str());
    ERROR_lprintf("%s", line.c_str());
}
