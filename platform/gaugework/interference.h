// What solids share that stand in one another.
#pragma once
#include <array>
#include <map>

#include "corebase/om.h"
#include "zelt/geometry.h"

class MEASURE_interference {
public:
    static constexpr double film = 1e-5;  // mm; what only touches shares less, and any press fit more
    explicit MEASURE_interference(double thinnest = film) : m_thinnest(thinnest) {}
    // Of two bodies as the user sees them, in what the displayed part stores volumes in. 0 where it is thinner.
    QDS::Zelt::Result<double> ask_common_volume(tag_t one, tag_t other);

private:
    double m_thinnest;  // mm
    struct Pair {       // of parts' bodies, and how the other stands to the one
        tag_t one, other;
        std::array<long long, 13> place;
        auto operator<=>(const Pair&) const = default;
    };
    std::map<Pair, QDS::Zelt::Result<double>> m_known;  // a bolt in its hole is the same in all copies
};
