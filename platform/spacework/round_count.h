// How angles count round a cylinder, and what links keep of that.
#pragma once
#include <optional>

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

// Of a copied bore or boss. Another source may count otherwise round it: what stands on it goes by how the first one
// did, also in parts that link it from here.
struct POINT_bore_s {
    POINT_count_s source{}, own{};    // how the source knows it to be, and what differs from that here
    std::optional<bool> into_wall{};  // of a rim that was copied without the wall: POINT_leads_into_wall
    // Likewise, whether the wall's axis runs the other way. Angles don't tell: they may count either way round that.
    bool source_turned = false, own_turned = false;
    bool operator==(const POINT_bore_s&) const = default;
    POINT_count_s first_count() const { return source.then(own); }
    bool is_turned() const { return source_turned != own_turned; }
    void fields(auto& archive) { archive(source, own, into_wall, source_turned, own_turned); }
};

// Between that and axes. Those of the cylinder have z as x and y turn.
POINT_count_s POINT_count_on(const QDS::Zelt::Frame& cylinder, const QDS::Zelt::Frame& at);
QDS::Zelt::Frame POINT_axes_of(const POINT_count_s& count, const QDS::Zelt::Frame& cylinder);
