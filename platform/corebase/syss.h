// The streams of the process, for developers' output.
#pragma once
#include <cstdio>

namespace QDS::System {
__attribute__((format(printf, 2, 3))) void SYSS_fprintf(std::FILE* stream, const char* format, ...);
}
