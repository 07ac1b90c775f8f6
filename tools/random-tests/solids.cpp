// Builds solids out of lines such as "add box 0 0 0 80 60 20" and "cut cylinder 40 30 20 2 5 -10" (start, axis, radius,
// height along the axis). At "end" it answers the solid's volume, area and centre, and its volume again by rays along
// Z, for which no surfaces are cut with each other.
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepAlgoAPI_Fuse.hxx>
#include <BRepGProp.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <GProp_GProps.hxx>
#include <Standard_Failure.hxx>
#include <algorithm>
#include <cmath>
#include <gp_Ax2.hxx>
#include <iostream>
#include <sstream>
#include <vector>

struct Part {
    bool add, box;
    double start[3], end[3];  // a box's corners
    int axis;
    double radius, height;
};

struct Range {
    double from, to;
    bool add;
};

TopoDS_Shape shape(const Part& p) {
    const gp_Pnt start(p.start[0], p.start[1], p.start[2]);
    if (p.box) return BRepPrimAPI_MakeBox(start, gp_Pnt(p.end[0], p.end[1], p.end[2])).Shape();
    const double way = p.height < 0 ? -1 : 1;
    const gp_Dir direction(p.axis == 0 ? way : 0, p.axis == 1 ? way : 0, p.axis == 2 ? way : 0);
    return BRepPrimAPI_MakeCylinder(gp_Ax2(start, direction), p.radius, std::abs(p.height)).Shape();
}

// Where a part reaches along X, Y or Z.
std::pair<double, double> reach(const Part& p, int axis) {
    if (p.box) return {p.start[axis], p.end[axis]};
    if (axis != p.axis) return {p.start[axis] - p.radius, p.start[axis] + p.radius};
    return std::minmax({p.start[axis], p.start[axis] + p.height});
}

bool ray(const Part& p, double x, double y, Range& range) {
    const auto [x0, x1] = reach(p, 0);
    const auto [y0, y1] = reach(p, 1);
    if (x < x0 || x > x1 || y < y0 || y > y1) return false;
    auto [from, to] = reach(p, 2);
    if (!p.box) {
        const double u = p.axis == 0 ? 0 : x - p.start[0], v = p.axis == 1 ? 0 : y - p.start[1];
        const double left = p.radius * p.radius - u * u - v * v;
        if (left < 0) return false;
        if (p.axis != 2) {
            from = p.start[2] - std::sqrt(left);
            to = p.start[2] + std::sqrt(left);
        }
    }
    range = {from, to, p.add};
    return true;
}

double sampled(const std::vector<Part>& parts, int count) {
    // Steps of different width, which end where a part does and are dense there.
    std::vector<std::pair<double, double>> steps[2];
    for (int axis = 0; axis < 2; ++axis) {
        std::vector<double> ends;
        for (const Part& p : parts) {
            const auto [a, b] = reach(p, axis);
            ends.push_back(a);
            ends.push_back(b);
        }
        std::sort(ends.begin(), ends.end());
        for (size_t i = 1; i < ends.size(); ++i) {
            const double width = ends[i] - ends[i - 1];
            if (width < 1e-9 || width > 300) continue;
            const auto at = [&](double t) { return ends[i - 1] + width * (1 - std::cos(M_PI * t)) / 2; };
            const int n = std::max(12, int(count * width / 200));
            for (int k = 0; k < n; ++k)
                steps[axis].emplace_back(at((k + .5) / n), at((k + 1.) / n) - at(double(k) / n));
        }
    }
    double volume = 0;
    std::vector<Range> ranges;
    std::vector<double> ends;
    for (const auto& [x, dx] : steps[0])
        for (const auto& [y, dy] : steps[1]) {
            ranges.clear();
            ends.clear();
            for (const Part& p : parts) {
                Range range;
                if (!ray(p, x, y, range)) continue;
                ranges.push_back(range);
                ends.push_back(range.from);
                ends.push_back(range.to);
            }
            std::sort(ends.begin(), ends.end());
            for (size_t i = 1; i < ends.size(); ++i) {
                const double z = (ends[i - 1] + ends[i]) / 2;
                bool inside = false;
                for (const Range& r : ranges)
                    if (r.from < z && z < r.to) inside = r.add;
                if (inside) volume += (ends[i] - ends[i - 1]) * dx * dy;
            }
        }
    return volume;
}

int main() {
    std::vector<Part> parts;
    for (std::string line; std::getline(std::cin, line);) {
        std::istringstream in(line);
        std::string what, kind;
        in >> what >> kind;
        if (what != "end") {
            Part p{what == "add", kind == "box", {}, {}, 0, 0, 0};
            for (double& v : p.start) in >> v;
            if (p.box)
                for (double& v : p.end) in >> v;
            else
                in >> p.axis >> p.radius >> p.height;
            parts.push_back(p);
            continue;
        }
        GProp_GProps volume, area;
        try {
            TopoDS_Shape solid = shape(parts[0]);
            for (size_t i = 1; i < parts.size(); ++i)
                solid = parts[i].add ? BRepAlgoAPI_Fuse(solid, shape(parts[i])).Shape()
                                     : BRepAlgoAPI_Cut(solid, shape(parts[i])).Shape();
            BRepGProp::VolumeProperties(solid, volume, 1e-6);
            BRepGProp::SurfaceProperties(solid, area, 1e-6);
        } catch (const Standard_Failure&) {}
        const gp_Pnt c = volume.CentreOfMass();
        std::cout.precision(12);
        std::cout << volume.Mass() << ' ' << area.Mass() << ' ' << c.X() << ' ' << c.Y() << ' ' << c.Z() << ' '
                  << sampled(parts, 600) << std::endl;
        parts.clear();
    }
}
