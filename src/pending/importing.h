/*
 * Declares one cleanup call with no arguments and no result.
 */
#pragma once

namespace QDS::SI {
void CleanSectionsMappingData();
}
