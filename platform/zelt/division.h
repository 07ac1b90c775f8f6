// A face or an edge of a body as its pieces lie beside each other, with the cuts between them.
#pragma once
#include "zelt/border.h"
#include "zelt/lineage.h"

namespace QDS::Zelt {

// A body of these faces and edges. What the shapes have besides, as of a feature that has just been deleted, is without
// a name.
Result<Body> assemble(const std::vector<Element>& faces, const std::vector<Element>& edges,
                      const std::vector<Shape>& shapes);

class Division {
public:
    virtual ~Division() = default;

    // The cuts that tell a piece from the others; none where they don't.
    virtual std::vector<Border> ask_borders(std::size_t piece) const = 0;

    struct Part {
        Places pieces{};
        bool is_joined = false;  // with something beyond a border
        int cuts_missing = 0;    // away, or taken by others
    };
    // Brings the borders up to date. What was there before, if anything, tells what has moved.
    virtual Part find_between(std::vector<Border>& borders, const Division* before) const = 0;
};

// The pieces are places among the body's faces, or its edges. Null where these don't lie on one surface, or the edges
// aren't straight on one of theirs.
Result<std::shared_ptr<const Division>> divide(const Body& body, const Places& pieces, bool are_edges);

}  // namespace QDS::Zelt
