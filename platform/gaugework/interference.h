// What solids share that stand in one another.
#pragma once
#include "corebase/om.h"
#include "zelt/geometry.h"

class MEASURE_interference {
public:
    static constexpr double film = 1e-5;  // mm; what only touches shares less, and any press fit more
    explicit MEASURE_interference(double thinnest = film) : m_thinnest(thinnest) {}
    // Of two bodies as the user sees them, in what the displayed part stores volumes in. 0 where it is thinner.
    QDS::Zelt::Result<double> ask_common_volume(tag_t one, tag_t other) const;

private:
    double m_thinnest;  // mm
};
