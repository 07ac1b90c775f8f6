// Work that may crash the kernel, or keep it busy for ever, is tried by a child process first.
#pragma once
#include <cstddef>
#include <functional>

namespace QDS::Zelt {

// Whether it answers true within these seconds of the processor, and so many bytes beyond what is in use. True where
// there can be no child. That is no security boundary.
bool goes_well(const std::function<bool()>& work, unsigned seconds, std::size_t memory);

}  // namespace QDS::Zelt
