// How tracks are made; for the source files of this folder.
#pragma once
#include <utility>

#include "zelt/bend.h"

namespace QDS::Zelt {

class Milestones {  // how far along a polyline its points lie
public:
    explicit Milestones(const std::vector<Vec3>& points);
    double total() const { return m_lengths.back(); }
    double share(std::size_t point) const { return total() > 0 ? m_lengths[point] / total() : 0; }
    std::pair<std::size_t, double> find(double share) const;  // the piece, and how far in it, from 0 to 1

private:
    std::vector<double> m_lengths;
};

Track piece_of(const Track& whole, double from, double to);

}  // namespace QDS::Zelt
