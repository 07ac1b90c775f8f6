// Finds where two objects are nearest to, or farthest from, each other: Newton's method goes on from the best of many
// points spread over the vertices, edges and faces. What it finds lies on the objects, but it proves nothing: a better
// place in a fold between two of those points would be missed.
#pragma once
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <Bnd_Box.hxx>
#include <deque>
#include <gp_Mat.hxx>
#include <memory>
#include <optional>

#include "kernel.h"

namespace QDS::Zelt {

struct Place {
    double at[2] = {};  // parameters, as many as the site has dimensions
    gp_XYZ point{};
};

class Site {  // a vertex, an edge or a face
public:
    explicit Site(const TopoDS_Shape& on);
    int dimension() const { return m_dimension; }
    const Bnd_Box& box() const { return m_box; }
    const BRepAdaptor_Surface& surface() const { return m_surface; }  // of a face
    double spacing() const { return m_spacing; }                      // the widest gap between its places
    double fineness() const { return m_fineness; }                    // how much denser they lie than on a plain shape
    const std::vector<Place>& places();                               // spread over it
    bool has(const Place& place);                                     // not where a face is cut away
    Place moved(Place place, const double* step) const;               // as far as the parameters go
    std::optional<Place> nearest(const gp_Pnt& to) const;             // where the geometry tells it at once

    struct Bend {  // a point with its derivatives
        gp_Pnt point;
        gp_Vec along[2], bend[2][2];
    };
    Bend bend(const Place& place) const;

private:
    struct Range {
        double first = 0, last = 0, period = 0;
        double slack() const { return 1e-9 * (last - first); }
        double moved(double to) const;
    };
    int m_dimension = 0;
    Range m_range[2];
    Bnd_Box m_box;
    gp_Pnt m_vertex;
    BRepAdaptor_Curve m_curve;
    BRepAdaptor_Surface m_surface;
    std::unique_ptr<BRepTopAdaptor_FClass2d> m_inside;
    std::vector<Place> m_places;
    double m_spacing = 0, m_fineness = 1;
};
using Sites = std::deque<Site>;
Sites sites_of(const TopoDS_Shape& shape);
Bnd_Box around(const Sites& sites);

constexpr int farther = -1, nearer = 1;                  // which way to go
const gp_Mat whole_distance(1, 0, 0, 0, 1, 0, 0, 0, 1);  // other projections count only a part of it

struct Meeting {
    Site *a = nullptr, *b = nullptr;
    Place on_a{}, on_b{};
    gp_Mat counted = whole_distance;
    bool level = false;  // places beside it are as good

    double size() const { return (counted * (on_a.point - on_b.point)).Modulus(); }
    Ruler ruler() const { return {vec(on_a.point), vec(on_b.point)}; }
    void settle(int sense);                                       // on until the distance no longer changes
    bool exists() const { return a->has(on_a) && b->has(on_b); }  // not off the objects

private:
    bool step(int sense);
};
// Where two sites are nearest or farthest for the surroundings, the best first; only what beats the limit. Of a point's
// neighbours, those that are farther off may be left out.
std::vector<Meeting> meetings(Site& a, Site& b, int sense, const gp_Mat& counted, double limit);
// The best that two objects have.
Meeting search(Sites& a, Sites& b, int sense, const gp_Mat& counted = whole_distance);

}  // namespace QDS::Zelt
