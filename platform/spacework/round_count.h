// How angles count round a cylinder: from where on it, and which way.
#pragma once
#include "zelt/geometry.h"

struct POINT_count_s {
    double from = 0;  // where on the cylinder they begin, in radians
    bool backwards = false;
    bool operator==(const POINT_count_s&) const = default;
    POINT_count_s then(const POINT_count_s& next) const {  // which counts on what counts like this
        return {from + (backwards ? -next.from : next.from), backwards != next.backwards};
    }
    POINT_count_s inverse() const { return {backwards ? from : -from, backwards}; }
    void fields(auto& archive) { archive(from, backwards); }
};

// Between that and axes. Those of the cylinder have z as x and y turn.
POINT_count_s POINT_count_on(const QDS::Zelt::Frame& cylinder, const QDS::Zelt::Frame& at);
QDS::Zelt::Frame POINT_axes_of(const POINT_count_s& count, const QDS::Zelt::Frame& cylinder);
