// Shapes as bytes, for files. What they share, as faces with their bodies, stays shared.
#pragma once
#include "zelt/geometry.h"

namespace QDS::Zelt {

Result<std::string> to_bytes(const std::vector<Shape>& shapes);
// Damaged bytes can crash or hang the kernel, so a child process tries them first. That is no security boundary.
Result<std::vector<Shape>> from_bytes(const std::string& bytes);

}  // namespace QDS::Zelt
