/*
 * Registers the point constructor's debug flags and passes printf-style trace text on to RDEBUG,
 * doing no formatting work while UI_POINT_DEBUG is off.
 */
#include "src/point/trace.h"

#include "corebase/rdebug_trace.h"
#include "qdutilsint/point/ui_point.h"

void UI_POINT_init_module() {
    RDEBUG_register_token(UI_POINT_debug_flag, "Constructors");
    RDEBUG_register_token("UICOMP_POINT_DEBUG", "Constructors");
}

void UI_POINT__trace(const char* format, ...) {
    if (!UI_POINT__is_tracing()) return;
    std::va_list arguments;
    va_start(arguments, format);
    RDEBUG_vtrace(format, arguments);
    va_end(arguments);
}
