// Where a piece of a divided face or edge ends.
//
// Whoever refers to a piece means all that lies between the cuts that were beside it then, by their identity:
// - a cut that moves takes the border along, and one that comes in between leaves what is on both its sides;
// - one that is away, or comes back elsewhere, leaves the border where it was: what has grown together there belongs to
//   the piece, up to the next cut;
// - between two cuts that have changed places is what lies between them now.
#pragma once
#include <array>
#include <string>
#include <vector>

namespace QDS::Zelt {

struct Border {
    using Pair = std::array<double, 2>;

    std::string cut;                // the id of a face there, "36:wall"
    Pair place{};                   // of the cut, or where it was last, by the parameters of the surface
    Pair towards{};                 // the direction from there to the piece
    std::vector<Pair> elsewhere{};  // and to those on the other sides of the cut
    bool is_away = false;
    void fields(auto& archive) { archive(cut, place, towards, elsewhere, is_away); }
    bool operator==(const Border&) const = default;
};

}  // namespace QDS::Zelt
