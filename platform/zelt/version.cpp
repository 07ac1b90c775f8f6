/*
 * Reads the version from the kernel's compile-time macros, and counts one thread unless its
 * parallel mode is on.
 */
#include "zelt/version.h"

#include <BOPAlgo_Options.hxx>
#include <OSD_Parallel.hxx>
#include <Standard_Version.hxx>

Zelt::Version Zelt::version() { return {OCC_VERSION_MAJOR, OCC_VERSION_MINOR, OCC_VERSION_MAINTENANCE}; }

int Zelt::threads() { return BOPAlgo_Options::GetParallelMode() ? OSD_Parallel::NbLogicalProcessors() : 1; }
