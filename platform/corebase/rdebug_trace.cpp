#include "corebase/rdebug_trace.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "corebase/format_text.h"
#include "corebase/syss.h"

static void print(const std::string& text) {
    QDS::System::SYSS_fprintf(stdout, "%s", text.c_str());
    ERROR_lprintf("%s", text.c_str());
}

void RDEBUG_vtrace(const char* format, std::va_list arguments) { print(STR_format(format, arguments)); }

// ---- Routines ----
static constexpr int indentation = 2, deepest = 100;
static int depth = 0;  // of the routines that are being traced

static void print_line(const std::string& name, const std::string& text) {
    print(std::string(std::min(indentation * depth, deepest), ' ') + name + (text.empty() ? "" : ": ") + text + "\n");
}

DEBUG_routine::DEBUG_routine(bool on, const char* name, const char* format, ...) : m_name(on ? name : "") {
    if (!on) return;
    std::va_list arguments;
    va_start(arguments, format);
    print_line(m_name, STR_format(format, arguments));
    va_end(arguments);
    ++depth;
}

void DEBUG_routine::print_message(const char* format, ...) const {
    if (m_name.empty()) return;
    std::va_list arguments;
    va_start(arguments, format);
    print_line(STR_format(format, arguments), "");
    va_end(arguments);
}

void DEBUG_routine::print_returning(const char* result) {
    if (m_name.empty()) return;
    --depth;
    print_line(std::exchange(m_name, ""), result);
}
