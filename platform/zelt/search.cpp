#include "search.h"

#include <BRepBndLib.hxx>
#include <BRepTools.hxx>
#include <ElCLib.hxx>
#include <ElSLib.hxx>
#include <algorithm>
#include <limits>
#include <math_Jacobi.hxx>
#include <numbers>

namespace QDS::Zelt {

// ---- Sites ----
// The kernel's boxes around tori and hyperbolas are too small.
static void surround(const BRepAdaptor_Surface& surface, Bnd_Box& box) {
    if (surface.GetType() != GeomAbs_Torus) return;
    const gp_Torus torus = surface.Torus();
    const gp_XYZ axis = torus.Axis().Direction().XYZ();
    gp_XYZ reach;
    for (int i = 1; i <= 3; ++i)
        reach.SetCoord(i, torus.MajorRadius() * std::sqrt(1 - axis.Coord(i) * axis.Coord(i)) + torus.MinorRadius());
    box.Add(gp_Pnt(torus.Location().XYZ() + reach));
    box.Add(gp_Pnt(torus.Location().XYZ() - reach));
}
static void surround(const BRepAdaptor_Curve& curve, Bnd_Box& box) {
    if (curve.GetType() != GeomAbs_Hyperbola) return;
    const gp_Hypr arc = curve.Hyperbola();  // it stays within its ends and where their tangents meet
    const double middle = (curve.FirstParameter() + curve.LastParameter()) / 2, half = curve.LastParameter() - middle;
    const gp_XYZ along = arc.MajorRadius() * std::cosh(middle) * arc.XAxis().Direction().XYZ(),
                 across = arc.MinorRadius() * std::sinh(middle) * arc.YAxis().Direction().XYZ();
    box.Add(gp_Pnt(arc.Location().XYZ() + (along + across) / std::cosh(half)));
}

Site::Site(const TopoDS_Shape& on) {
    BRepBndLib::Add(on, m_box);
    if (on.ShapeType() == TopAbs_FACE) {
        m_dimension = 2;
        m_surface.Initialize(TopoDS::Face(on));
        surround(m_surface, m_box);
        auto& [u, v] = m_range;
        BRepTools::UVBounds(TopoDS::Face(on), u.first, u.last, v.first, v.last);
        if (m_surface.IsUClosed()) u.period = u.last - u.first;
        if (m_surface.IsVClosed()) v.period = v.last - v.first;
    } else if (on.ShapeType() == TopAbs_EDGE) {
        m_dimension = 1;
        m_curve.Initialize(TopoDS::Edge(on));
        surround(m_curve, m_box);
        auto& [first, last, period] = m_range[0];
        first = m_curve.FirstParameter(), last = m_curve.LastParameter();
        if (m_curve.IsClosed()) period = last - first;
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

Bnd_Box around(const Sites& sites) {
    Bnd_Box box;
    for (const Site& site : sites) box.Add(site.box());
    return box;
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
    if (m_dimension < 2) return place.at[0] <= m_range[0].last + m_range[0].slack();
    if (!m_inside) {
        if (!has_finite_border(m_surface.Face())) return false;  // that crashes the kernel
        m_inside = std::make_unique<BRepTopAdaptor_FClass2d>(m_surface.Face(), 1e-7);
    }
    return m_inside->Perform({place.at[0], place.at[1]}) != TopAbs_OUT;
}

double Site::Range::moved(double to) const {
    const double low = first - slack();
    return period > 0 ? ElCLib::InPeriod(to, low, low + period) : std::clamp(to, first, last);
}
Place Site::moved(Place place, const double* step) const {
    double to[2] = {};
    for (int i = 0; i < m_dimension; ++i) {
        to[i] = place.at[i] + step[i];
        place.at[i] = m_range[i].moved(to[i]);
    }
    Bend there = bend(place);
    const auto& [around, up] = m_range;
    if (const double beyond = to[1] - place.at[1];
        beyond && around.period > 0 && !up.period && there.along[0].Magnitude() < 1e-9) {
        place.at[0] = around.moved(to[0] + around.period / 2);  // across a pole it goes on down the other side
        place.at[1] = up.moved(place.at[1] - beyond);
        there = bend(place);
    }
    place.point = there.point.XYZ();
    return place;
}

// Lines, circles, planes and cylinders have one such place for any point that isn't on their axis.
std::optional<Place> Site::nearest(const gp_Pnt& to) const {
    constexpr double on_axis = 1e-7;
    const auto ahead = [&](double angle) {  // of all turns, the one that is nearest to the range
        const double middle = (m_range[0].first + m_range[0].last) / 2;
        return ElCLib::InPeriod(angle, middle - std::numbers::pi, middle + std::numbers::pi);
    };
    double at[2] = {};
    if (m_dimension == 1 && m_curve.GetType() == GeomAbs_Line) {
        at[0] = ElCLib::Parameter(m_curve.Line(), to);
    } else if (m_dimension == 1 && m_curve.GetType() == GeomAbs_Circle) {
        if (gp_Lin(m_curve.Circle().Axis()).Distance(to) < on_axis) return {};
        at[0] = ahead(ElCLib::Parameter(m_curve.Circle(), to));
    } else if (m_dimension == 2 && m_surface.GetType() == GeomAbs_Plane) {
        ElSLib::Parameters(m_surface.Plane(), to, at[0], at[1]);
    } else if (m_dimension == 2 && m_surface.GetType() == GeomAbs_Cylinder) {
        if (gp_Lin(m_surface.Cylinder().Axis()).Distance(to) < on_axis) return {};
        ElSLib::Parameters(m_surface.Cylinder(), to, at[0], at[1]);
        at[0] = ahead(at[0]);
    } else {
        return {};
    }
    return moved({}, at);
}

// A spline may turn anew in each of its spans, so that it gets as many more places as it has of those.
const std::vector<Place>& Site::places() {
    if (!m_places.empty()) return m_places;
    constexpr int on_curve = 24, per_curve_span = 4, most_on_curve = 4000;
    constexpr int on_face = 10, per_face_span = 2, most_on_face = 60;
    int across = 0, up = 0;
    if (m_dimension == 1) {
        across = std::clamp(per_curve_span * m_curve.NbIntervals(GeomAbs_CN), on_curve, most_on_curve);
        m_fineness = double(across) / on_curve;
    } else if (m_dimension == 2) {
        across = std::clamp(per_face_span * m_surface.NbUIntervals(GeomAbs_CN), on_face, most_on_face);
        up = std::clamp(per_face_span * m_surface.NbVIntervals(GeomAbs_CN), on_face, most_on_face);
        m_fineness = double(std::max(across, up)) / on_face;
    }

    const auto share = [](const Range& range, int step, int steps) {
        return steps ? range.first + step * (range.last - range.first) / steps : 0;
    };
    double gap_across = 0, gap_up = 0;
    for (int i = 0; i <= across; ++i)
        for (int j = 0; j <= up; ++j) {
            const double at[2] = {share(m_range[0], i, across), share(m_range[1], j, up)};
            const Place place = moved({}, at);
            if (i) gap_across = std::max(gap_across, (place.point - m_places.end()[-1 - up].point).Modulus());
            if (j) gap_up = std::max(gap_up, (place.point - m_places.back().point).Modulus());
            m_places.push_back(place);
        }
    m_spacing = gap_across + gap_up;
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

void Meeting::settle(int sense) {
    for (int round = 0; round < 30 && step(sense); ++round) {}
}

std::vector<Meeting> meetings(Site& a, Site& b, int sense, const gp_Mat& counted, double limit) {
    if (a.places().size() < b.places().size()) {  // so that a start for each place of the first is enough
        auto found = meetings(b, a, sense, counted, limit);
        for (Meeting& meeting : found) std::swap(meeting.a, meeting.b), std::swap(meeting.on_a, meeting.on_b);
        return found;
    }
    const bool is_to_point = sense == nearer && b.dimension() == 0;
    std::vector<Meeting> found;
    const auto meet = [&](const Place& on_a, const Place& on_b) {
        Meeting meeting{&a, &b, on_a, on_b, counted, false};
        meeting.settle(sense);
        if (sense * (meeting.size() - limit) >= 0 || !meeting.exists()) return;
        found.push_back(meeting);
        if (is_to_point) limit = meeting.size();
    };
    if (is_to_point)
        if (const auto place = a.nearest(b.places()[0].point)) {
            meet(*place, b.places()[0]);
            return found;
        }

    struct Start {
        double size;
        const Place *on_a, *on_b;
    };
    std::vector<Start> starts;
    for (const Place& here : a.places()) {
        Start best{sense * std::numeric_limits<double>::infinity(), &here, nullptr};
        for (const Place& there : b.places()) {
            const double size = (counted * (here.point - there.point)).SquareModulus();
            if (sense * (size - best.size) < 0) best.size = size, best.on_b = &there;
        }
        if (best.on_b) starts.push_back(best);  // no distance can be told from what a damaged file has put too far off
    }
    constexpr double usual_tries = 6, usual_share = 1.0 / 50;
    const double fineness = std::max(a.fineness(), b.fineness());
    const double apart = usual_share * a.box().SquareExtent() / (fineness * fineness);  // squared, between starts
    for (int i = 0; i < usual_tries * fineness && !starts.empty(); ++i) {
        const Start start =
            *std::ranges::min_element(starts, {}, [&](const Start& start) { return sense * start.size; });
        if (sense * (std::sqrt(start.size) - limit) > a.spacing() + b.spacing()) break;
        std::erase_if(starts, [&](const Start& other) {
            return (other.on_a->point - start.on_a->point).SquareModulus() <= apart;
        });
        meet(*start.on_a, *start.on_b);
    }
    std::ranges::sort(found, {}, [&](const Meeting& meeting) { return sense * meeting.size(); });
    return found;
}

static double bound(const Bnd_Box& a, const Bnd_Box& b, int sense, const gp_Mat& counted) {  // no distance is better
    if (sense == nearer) return a.Distance(b);
    const gp_XYZ low = a.CornerMin().XYZ() - b.CornerMax().XYZ(), high = a.CornerMax().XYZ() - b.CornerMin().XYZ();
    double most = 0;
    for (const double x : {low.X(), high.X()})
        for (const double y : {low.Y(), high.Y()})
            for (const double z : {low.Z(), high.Z()})
                most = std::max(most, (counted * gp_XYZ(x, y, z)).SquareModulus());
    return std::sqrt(most);
}

Meeting search(Sites& a, Sites& b, int sense, const gp_Mat& counted) {
    Meeting best;
    double size = sense * std::numeric_limits<double>::infinity();
    const auto promising = [&](Sites& sites, const Bnd_Box& other) {  // the most promising first
        std::vector<std::pair<double, Site*>> ranked;
        for (Site& site : sites)
            if (const double most = sense * bound(site.box(), other, sense, counted); most < sense * size)
                ranked.emplace_back(most, &site);
        std::ranges::stable_sort(ranked, {}, &std::pair<double, Site*>::first);
        return ranked;
    };
    for (const auto& [most, here] : promising(a, around(b))) {
        if (most >= sense * size) break;
        for (const auto& [most, there] : promising(b, here->box())) {
            if (most >= sense * size) break;
            const auto found = meetings(*here, *there, sense, counted, size);
            if (found.empty()) continue;
            best = found[0];
            size = best.size();
        }
    }
    if (!best.a) throw Failure{unsuitable, "There is no object."};
    return best;
}

}  // namespace QDS::Zelt
