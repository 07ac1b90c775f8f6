// What becomes of a face or an edge that is divided, healed, or divided again.
#pragma once
#include "zelt/geometry.h"

namespace QDS::Zelt {

std::string_view whole(std::string_view id);     // "3:top" of its piece "3:top@3:side 4"
std::vector<Shape> members(const Shape& group);  // of anything else, itself

// What the body has of it: itself, else its pieces, or what it is part of again. None when nothing is left.
std::vector<const Element*> present(const Body& body, const std::string& id);

struct Remains {
    std::vector<std::size_t> pieces;  // the places of those that have something of them
    bool are_all = false;             // nothing has gone, and nothing has come from others
};
// What is left of some pieces, which had others beside them. Names alone don't tell: a piece that is divided again
// leaves its name to one of its own, and what is healed takes that of one of its parts. A former piece may lack its
// name.
Result<Remains> find_remains(const std::vector<Element>& own, const std::vector<Element>& others,
                             const std::vector<Element>& present);

}  // namespace QDS::Zelt
