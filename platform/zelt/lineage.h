// What becomes of a face or an edge that is divided, healed, or divided again.
#pragma once
#include <functional>
#include <set>

#include "zelt/geometry.h"

namespace QDS::Zelt {

std::string_view whole(std::string_view id);     // "3:top" of its piece "3:top@3:side 4"
std::vector<Shape> members(const Shape& group);  // of anything else, itself
// Its members on the piece's own curve: an edge may run along several lines, as that of a bore which is open to a side.
Result<Shape> on_same_curve(const Shape& group, const Shape& piece);

// What the body has of it: itself, else its pieces, or what it is part of again. None when nothing is left.
std::vector<const Element*> present(const Body& body, const std::string& id);

struct Merging {                      // what a combined body no longer shows, as flush faces have become one
    std::vector<std::string> gone{};  // into older ones
    std::vector<std::set<std::string>> solids{};  // the faces that each had before, where there are several
};
// A wall that runs against the older one which it continues may either give way, so that the two run on as that did, or
// have its axis count where the kernel takes that.
using GivesWay = std::function<bool(const std::string& wall)>;
Result<Body> combine(Operation operation, const Body& body, const std::vector<Body>& tools, Merging& merging,
                     const GivesWay& gives_way = {});

using Places = std::vector<std::size_t>;  // in a list of pieces

// For each former piece the place of the present one that is just as it was, or none.
Result<std::vector<Places>> find_unchanged(const std::vector<Shape>& former, const std::vector<Shape>& present);

struct Kept {
    Places pieces;            // the present ones that it had before, too
    std::vector<Shape> lost;  // the others that it had
    bool are_all() const { return !pieces.empty() && lost.empty(); }
};
struct Successors {
    Places pieces;   // those that have something of it
    double way = 0;  // squared, to the one that has taken its place
};
// What has become of each former piece of a face or an edge. One that is there again is itself, and what has not
// changed stays with the one that had it. The others go where all together move least: names don't tell, since they
// wander with whatever passes by.
Result<std::vector<Successors>> follow_pieces(const std::vector<Shape>& former, const std::vector<Shape>& present,
                                              const std::vector<Kept>& kept);
// Whether these run along several lines, as the edges of a bore do which is open to a side. Names count them by what
// they touch, and so don't tell which line one is on.
Result<bool> have_several_lines(const std::vector<Shape>& pieces);

}  // namespace QDS::Zelt
