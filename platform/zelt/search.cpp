#include "search.h"

#include <BRepBndLib.hxx>
#include <BRepTools.hxx>
#include <ElCLib.hxx>
#include <algorithm>
#include <array>
#include <math_Jacobi.hxx>

namespace QDS::Zelt {

// ---- Sites ----
Site::Site(const TopoDS_Shape& on) {
    BRepBndLib::Add(on, m_box);
    if (on.ShapeType() == TopAbs_FACE) {
        m_dimension = 2;
        m_surface.Initialize(TopoDS::Face(on));
        auto& [u, v] = m_range;
        BRepTools::UVBounds(TopoDS::Face(on), u.first, u.last, v.first, v.last);
        if (m_surface.IsUPeriodic()) u.period = m_surface.UPeriod();
        if (m_surface.IsVPeriodic()) v.period = m_surface.VPeriod();
    } else if (on.ShapeType() == TopAbs_EDGE) {
        m_dimension = 1;
        m_curve.Initialize(TopoDS::Edge(on));
        m_range[0] = {m_curve.FirstParameter(), m_curve.LastParameter()};
        if (m_curve.IsPeriodic()) m_range[0].period = m_curve.Period();
    } else {
        m_vertex = BRep_Tool::Pnt(TopoDS::Vertex(on));
    }
}

Sites sites_of(const TopoDS_Shape& shape) {
    Sites sites;
    for (const auto type : {TopAbs_VERTEX, TopAbs_EDGE, TopAbs_FACE})
        for (const TopoDS_Shape& part : parts(shape, type))
            if (type != TopAbs_EDGE || !BRep_Tool::Degenerated(TopoDS::Edge(part))) sites.emplace_back(part);
    return sites;
}

Site::Bend Site::bend(const Place& place) const {
    Bend at{m_vertex, {}, {}};
    if (m_dimension == 1) m_curve.D2(place.at[0], at.point, at.along[0], at.bend[0][0]);
    if (m_dimension == 2) {
        m_surface.D2(place.at[0], place.at[1], at.point, at.along[0], at.along[1], at.bend[0][0], at.bend[1][1],
                     at.bend[0][1]);
        at.bend[1][0] = at.bend[0][1];
    }
    return at;
}

bool Site::has(const Place& place) {
    if (m_dimension == 0) return true;
    if (m_dimension == 1) {
        const auto [first, last, period] = m_range[0];
        const double slack = 1e-9 * (last - first);
        const double at =
            period > 0 ? ElCLib::InPeriod(place.at[0], first - slack, first - slack + period) : place.at[0];
        return at >= first - slack && at <= last + slack;
    }
    if (!m_inside) m_inside = std::make_unique<BRepTopAdaptor_FClass2d>(m_surface.Face(), 1e-7);
    return m_inside->Perform({place.at[0], place.at[1]}) != TopAbs_OUT;
}

Place Site::moved(Place place, const double* step) const {
    for (int i = 0; i < m_dimension; ++i) {
        const auto& [first, last, period] = m_range[i];
        place.at[i] = std::clamp(place.at[i] + step[i], first - period, last + period);
    }
    place.point = bend(place).point.XYZ();
    return place;
}

const std::vector<Place>& Site::places() {
    if (!m_places.empty()) return m_places;
    const int steps = m_dimension == 2 ? 10 : 24;
    std::vector<Place> outside;
    const auto add = [&](int i, int j) {
        const auto at = [&](const Range& range, int k) { return range.first + k * (range.last - range.first) / steps; };
        const Place place = moved({{at(m_range[0], i), at(m_range[1], j)}}, std::array<double, 2>{}.data());
        (has(place) ? m_places : outside).push_back(place);
    };
    for (int i = 0; i <= (m_dimension > 0 ? steps : 0); ++i)
        for (int j = 0; j <= (m_dimension > 1 ? steps : 0); ++j) add(i, j);
    if (m_places.empty()) m_places = std::move(outside);  // a narrow face; the way may still lead into it
    return m_places;
}

// ---- Newton's method ----
bool Meeting::step(int sense) {  // false at the end of the way
    const Site::Bend here = a->bend(on_a), there = b->bend(on_b);
    const gp_XYZ gap = counted * (here.point.XYZ() - there.point.XYZ());
    const int split = a->dimension(), count = split + b->dimension();
    if (count == 0) return false;

    // Slope and curvature of half the squared distance, with all parameters scaled to lengths.
    gp_XYZ along[4];
    double scale[4], slope[4];
    for (int i = 0; i < count; ++i) {
        along[i] = i < split ? here.along[i].XYZ() : there.along[i - split].Reversed().XYZ();
        scale[i] = along[i].Modulus() > 1e-9 ? along[i].Modulus() : 1;  // at a pole it is 0
        slope[i] = gap * along[i] / scale[i];
    }
    math_Matrix curvature(1, count, 1, count);
    for (int i = 0; i < count; ++i)
        for (int j = 0; j < count; ++j) {
            double value = along[i] * (counted * along[j]);
            if (i < split && j < split) value += gap * here.bend[i][j].XYZ();
            if (i >= split && j >= split) value -= gap * there.bend[i - split][j - split].XYZ();
            curvature(i + 1, j + 1) = value / scale[i] / scale[j];
        }

    // Downhill along each main direction of the curvature, or uphill; nowhere where it is level.
    const math_Jacobi main(curvature);
    double way[4] = {}, length = 0;
    level = false;
    for (int k = 1; k <= count; ++k) {
        const double bend = std::abs(main.Value(k));
        if (bend <= 1e-11 * main.Values().Norm()) {
            level = true;
            continue;
        }
        double down = 0;
        for (int i = 0; i < count; ++i) down -= sense * slope[i] * main.Vectors()(i + 1, k) / bend;
        for (int i = 0; i < count; ++i) way[i] += down * main.Vectors()(i + 1, k) / scale[i];
        length = std::max(length, std::abs(down));
    }
    const double before = size(), slack = 1e-14 * before;
    for (double part = 1; part > 1e-3; part /= 2) {
        Meeting next = *this;
        next.on_a = a->moved(on_a, way), next.on_b = b->moved(on_b, way + split);
        if (sense * (next.size() - before) <= slack) {
            *this = next;
            return length > 1e-10;
        }
        for (double& step : way) step /= 2;
    }
    return false;
}

bool Meeting::settle(int sense) {
    for (int round = 0; round < 30 && step(sense); ++round) {}
    return a->has(on_a) && b->has(on_b);
}

std::vector<Meeting> meetings(Site& a, Site& b, int sense, const gp_Mat& counted) {
    const auto better = [&](const Meeting& x, const Meeting& y) { return sense * (x.size() - y.size()) < 0; };
    std::vector<Meeting> starts, found;
    const bool swap = a.places().size() < b.places().size();  // a start for each place of the larger one
    for (const Place& here : (swap ? b : a).places()) {
        const auto off = [&](const Place& there) {
            return sense * (counted * (here.point - there.point)).SquareModulus();
        };
        const Place& there = *std::ranges::min_element((swap ? a : b).places(), {}, off);
        starts.push_back({&a, &b, swap ? there : here, swap ? here : there, counted, false});
    }
    const auto place = [&](const Meeting& start) { return swap ? start.on_b.point : start.on_a.point; };
    const double apart = (swap ? b : a).box().SquareExtent() / 50;
    for (int i = 0; i < 6 && !starts.empty(); ++i) {
        Meeting meeting = *std::ranges::min_element(starts, better);
        std::erase_if(starts, [&, from = place(meeting)](const Meeting& start) {
            return (place(start) - from).SquareModulus() <= apart;
        });
        if (meeting.settle(sense)) found.push_back(meeting);
    }
    std::ranges::sort(found, better);
    return found;
}

Meeting search(Sites& a, Sites& b, int sense, const gp_Mat& counted) {
    struct Pair {
        Site *a, *b;
        double bound;  // their distance is no better than this
    };
    std::vector<Pair> pairs;
    for (Site& here : a)
        for (Site& there : b) {
            const auto middle = [](const Bnd_Box& box) { return (box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2; };
            const double between = (counted * (middle(here.box()) - middle(there.box()))).Modulus();
            const double reach = std::sqrt(here.box().SquareExtent()) + std::sqrt(there.box().SquareExtent());
            pairs.push_back({&here, &there, sense == nearer ? here.box().Distance(there.box()) : between + reach / 2});
        }
    std::ranges::sort(pairs, {}, [&](const Pair& pair) { return sense * pair.bound; });
    Meeting best;
    for (const Pair& pair : pairs) {
        if (best.a && sense * (pair.bound - best.size()) >= 0) break;
        const auto found = meetings(*pair.a, *pair.b, sense, counted);
        if (!found.empty() && (!best.a || sense * (found[0].size() - best.size()) < 0)) best = found[0];
    }
    if (!best.a) throw Failure{unsuitable, "The objects have no places."};
    return best;
}

}  // namespace QDS::Zelt
