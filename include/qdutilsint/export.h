// What other libraries may use of this one.
#pragma once

#ifdef QDUTILSINT_BUILDING
#define QDUTILSINT_EXPORT __attribute__((visibility("default")))
#else
#define QDUTILSINT_EXPORT
#endif
