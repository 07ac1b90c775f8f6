// Numbers over faces, shown as colours and contour lines. A face's mesh is made finer where the number doesn't run
// evenly from corner to corner.
#pragma once
#include <cmath>

#include "shapeops/ao_draw.h"

using AO_measure_t = std::function<double(const QDS::Zelt::FaceBend& place)>;

class AO_fields {  // over all faces among an analysis' targets
public:
    // A place that can't be measured is NAN, and what lies beside it isn't shown. Fineness: how often sides are halved
    // at most. Tolerance: what the number may be off between corners; 0: a hundredth of all that it covers.
    AO_fields(const std::vector<QDS::RM_entity*>& targets, AO_measure_t measure, int fineness = 4,
              double tolerance = 0);

    struct Extreme {
        double value;
        QDS::Zelt::Vec3 at;
    };
    bool is_empty() const { return m_faces.empty(); }
    const Extreme& least() const { return m_least; }
    const Extreme& greatest() const { return m_greatest; }
    struct Range {
        double low, high;
    };
    Range ask_range(int power) const;  // of all that isn't endless; of a length to that power

    struct Stop {  // a colour of the scale; below and above may differ
        double value;
        QDS::Math::Vector3 below, above;
        double opacity_below = 1, opacity_above = 1;  // up to the next
    };
    void paint(const std::vector<Stop>& scale, RM_figure_s* figure) const;  // beyond its ends, too
    void draw_contours(const std::vector<double>& levels, int color, int font, RM_figure_s* figure) const;
    void label_extremes(int power, RM_figure_s* figure) const;

private:
    struct Corner {
        QDS::Zelt::Vec3 at, normal;  // on the painted mesh
        double u, v, value;
        bool is_pole = false;       // there the face collapses to a point
        bool is_tip = false;        // of a cone: what it has is from beside
        QDS::Zelt::Vec3 on_face{};  // the true place; between the mesh's own points it lies beside the painted one
    };
    struct Face {
        QDS::Zelt::Shape shape;
        QDS::Zelt::Bends bend;
        std::vector<Corner> corners;
        std::vector<std::array<int, 3>> triangles;
    };
    void measure(const Face& face, Corner& corner) const;
    double measure_beside(const Face& face, const Corner& tip, double share) const;
    Extreme ask_limit(const Face& face, const Corner& tip) const;
    void include(const Corner& corner);
    void refine(Face& face, double tolerance, int fineness) const;
    void find_extremes();
    Extreme climb(const Face& face, int corner, int sign) const;
    void search_rim(const Face& face, const QDS::Zelt::Rim& rim);

    const AO_measure_t m_measure;
    std::vector<Face> m_faces;
    Extreme m_least{INFINITY, {}}, m_greatest{-INFINITY, {}};
    double m_low = INFINITY, m_high = -INFINITY;
};

// From blue over green to red; in as many even steps as there are bands, or smoothly with none.
std::vector<AO_fields::Stop> AO_make_scale(double low, double high, int bands);
QDS::Math::Vector3 AO_ask_color_at(const std::vector<AO_fields::Stop>& scale, double value);
QDS::Math::Vector3 AO_ask_color(int color, int instead);  // 0 stands for the other one
