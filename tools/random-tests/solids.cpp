// Builds solids out of lines: what is added or cut, its kind, where it begins, and then
//   add box 0 0 0 80 60 20            how far it reaches along X, Y and Z
//   cut cylinder 40 30 20 0 0 -1 5 10 its axis, which lies along X, Y or Z; radius and height
//   add cone 0 0 20 0 0 1 5 2 10      radius at the bottom and at the top, height
//   add sphere 0 0 0 0 0 1 10         radius
//   add torus 0 0 0 0 0 1 10 2        radius of the ring and of its tube
//   drill 5 5 20 2 10                 a bore from a place on a flat face into the solid: radius and depth
// At "end" it answers the solid's volume, area and centre, and its volume again by rays along Z, for which no surfaces
// are cut with each other. "step FILE" before that writes it, too.
#include <unistd.h>

#include <BRepAlgoAPI_Cut.hxx>
#include <BRepAlgoAPI_Fuse.hxx>
#include <BRepGProp.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <GProp_GProps.hxx>
#include <STEPControl_Writer.hxx>
#include <Standard_Failure.hxx>
#include <algorithm>
#include <cmath>
#include <iostream>
#include <sstream>
#include <vector>

struct Part {
    bool adds;
    std::string kind;
    gp_XYZ start, way;  // a box's diagonal, or an axis
    double a = 0, b = 0, c = 0;

    TopoDS_Shape shape() const {
        if (kind == "box") return BRepPrimAPI_MakeBox(gp_Pnt(start), gp_Pnt(start + way)).Shape();
        const gp_Ax2 at(start, way);
        if (kind == "cylinder") return BRepPrimAPI_MakeCylinder(at, a, b).Shape();
        if (kind == "cone") return BRepPrimAPI_MakeCone(at, a, b, c).Shape();
        if (kind == "sphere") return BRepPrimAPI_MakeSphere(at, a).Shape();
        return BRepPrimAPI_MakeTorus(at, a, b).Shape();
    }
    // Between which radii it is filled, at some height.
    std::pair<double, double> ring(double height) const {
        if (kind == "cylinder") return {0, height > 0 && height < b ? a : 0};
        if (kind == "cone") return {0, height > 0 && height < c ? std::lerp(a, b, height / c) : 0};
        const double radius = kind == "sphere" ? a : b,
                     half = std::sqrt(std::max(0., radius * radius - height * height));
        return kind == "sphere" ? std::pair(0., half) : std::pair(a - half, a + half);
    }
    bool has(const gp_XYZ& place) const {
        const gp_XYZ from = place - start;
        if (kind == "box") {
            const auto is_between = [&](int i) { return from.Coord(i) > 0 && from.Coord(i) < way.Coord(i); };
            return is_between(1) && is_between(2) && is_between(3);
        }
        const double height = from * way, around = (from - height * way).Modulus();
        const auto [inner, outer] = ring(height);
        return around >= inner && around < outer;
    }
    // Where it reaches along X or Y.
    std::pair<double, double> reach(int i) const {
        const double from = start.Coord(i);
        if (kind == "box") return {from, from + way.Coord(i)};
        if (kind == "sphere") return {from - a, from + a};
        const double most = kind == "torus" ? a + b : kind == "cone" ? std::max(a, b) : a;
        if (way.Coord(i) == 0) return {from - most, from + most};
        if (kind == "torus") return {from - b, from + b};
        return std::minmax({from, from + way.Coord(i) * (kind == "cone" ? c : b)});
    }
    // Adds where a line along Z may enter or leave it.
    void cross(double x, double y, std::vector<double>& ends) const {
        const double dx = x - start.X(), dy = y - start.Y();
        const auto add = [&](double height) { ends.push_back(start.Z() + height); };
        const auto add_both = [&](double square) {
            if (square > 0) add(std::sqrt(square)), add(-std::sqrt(square));
        };
        if (kind == "box") return add(0), add(way.Z());
        if (way.Z() == 0) {
            const double across = dx * way.Y() - dy * way.X();
            const auto [inner, outer] = ring(dx * way.X() + dy * way.Y());
            return add_both(inner * inner - across * across), add_both(outer * outer - across * across);
        }
        const double around = std::hypot(dx, dy);
        if (kind == "sphere") return add_both(a * a - around * around);
        if (kind == "torus") return add_both(b * b - (around - a) * (around - a));
        add(0), add(way.Z() * (kind == "cone" ? c : b));
        if (kind == "cone") add(way.Z() * c * (around - a) / (b - a));
    }
};

bool has(const std::vector<Part>& parts, const gp_XYZ& place) {
    bool inside = false;
    for (const Part& part : parts)
        if (part.has(place)) inside = part.adds;
    return inside;
}

// Square to the flat face around a place; nowhere, if that is none.
gp_XYZ inwards(const std::vector<Part>& parts, const gp_XYZ& place) {
    const gp_XYZ axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    for (int i = 0; i < 3; ++i)
        for (const gp_XYZ& way : {axes[i], axes[i].Reversed()}) {
            const auto is_flat = [&](const gp_XYZ& aside) {
                return has(parts, place + 0.01 * (aside + way)) && !has(parts, place + 0.01 * (aside - way));
            };
            const gp_XYZ &u = axes[(i + 1) % 3], &v = axes[(i + 2) % 3];
            if (is_flat(u + v) && is_flat(u - v) && is_flat(v - u) && is_flat(u.Reversed() - v)) return way;
        }
    return {};
}

double sampled(const std::vector<Part>& parts, int count) {
    // Steps of different width, which end where a part does and are dense there.
    std::vector<std::pair<double, double>> steps[2];
    for (int axis = 0; axis < 2; ++axis) {
        std::vector<double> ends;
        for (const Part& p : parts) {
            const auto [a, b] = p.reach(axis + 1);
            ends.push_back(a);
            ends.push_back(b);
        }
        std::sort(ends.begin(), ends.end());
        const double most = 300, all = std::min(most, ends.back() - ends.front());
        for (size_t i = 1; i < ends.size(); ++i) {
            const double width = ends[i] - ends[i - 1];
            if (width < 1e-9 || width > most) continue;
            const auto at = [&](double t) { return ends[i - 1] + width * (1 - std::cos(M_PI * t)) / 2; };
            const int n = std::max(12, int(count * width / all));
            for (int k = 0; k < n; ++k)
                steps[axis].emplace_back(at((k + .5) / n), at((k + 1.) / n) - at(double(k) / n));
        }
    }
    double volume = 0;
    std::vector<double> ends;
    for (const auto& [x, dx] : steps[0])
        for (const auto& [y, dy] : steps[1]) {
            ends.clear();
            for (const Part& part : parts) part.cross(x, y, ends);
            std::sort(ends.begin(), ends.end());
            for (size_t i = 1; i < ends.size(); ++i)
                if (has(parts, {x, y, (ends[i - 1] + ends[i]) / 2})) volume += (ends[i] - ends[i - 1]) * dx * dy;
        }
    return volume;
}

std::istream& operator>>(std::istream& in, gp_XYZ& place) {
    return in >> place.ChangeCoord(1) >> place.ChangeCoord(2) >> place.ChangeCoord(3);
}

int main() {
    std::vector<Part> parts;
    std::string file;
    std::ostream answers(std::cout.rdbuf());
    std::cout.setstate(std::ios::failbit);  // the kernel tells there what it writes
    for (std::string line; std::getline(std::cin, line);) {
        std::istringstream in(line);
        std::string what;
        in >> what;
        if (what == "step") {
            in >> file;
        } else if (what == "drill") {
            Part bore{false, "cylinder", {}, {}};
            in >> bore.start >> bore.a >> bore.b;
            bore.way = inwards(parts, bore.start);
            parts.push_back(bore);
        } else if (what != "end") {
            Part part{what == "add", "", {}, {}};
            in >> part.kind >> part.start >> part.way >> part.a >> part.b >> part.c;
            parts.push_back(part);
        }
        if (what != "end") continue;
        GProp_GProps volume, area;
        alarm(60);
        try {
            TopoDS_Shape solid = parts[0].shape();
            for (size_t i = 1; i < parts.size(); ++i)
                solid = parts[i].adds ? BRepAlgoAPI_Fuse(solid, parts[i].shape()).Shape()
                                      : BRepAlgoAPI_Cut(solid, parts[i].shape()).Shape();
            BRepGProp::VolumeProperties(solid, volume, 1e-6);
            BRepGProp::SurfaceProperties(solid, area, 1e-6);
            STEPControl_Writer writer;
            if (!file.empty() && writer.Transfer(solid, STEPControl_AsIs) == IFSelect_RetDone)
                writer.Write(file.c_str());
        } catch (const Standard_Failure&) {}
        alarm(0);
        const gp_Pnt c = volume.CentreOfMass();
        answers.precision(12);
        answers << volume.Mass() << ' ' << area.Mass() << ' ' << c.X() << ' ' << c.Y() << ' ' << c.Z() << ' '
                << sampled(parts, 500) << std::endl;
        parts.clear();
        file.clear();
    }
}
