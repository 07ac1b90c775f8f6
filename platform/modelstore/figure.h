// Entities without a shape that draw themselves: lines, dots, numbers and coloured areas. They have looks, layers,
// names and picks like all others. An analysis object is one (shapeops/ao.h).
#pragma once
#include <array>
#include <functional>

#include "modelstore/solid.h"
#include "numerix/transform.h"

// Colours and fonts are those of ES_write_color; RM_inherited takes the entity's own.
struct RM_figure_s {  // in the space and unit of the entity's part
    struct Line {
        std::vector<QDS::Math::Point3> points;
        int color = RM_inherited, font = RM_inherited;
    };
    struct Dot {
        QDS::Math::Point3 at;
        int color = RM_inherited;
    };
    struct Number {  // its middle stands there
        QDS::Math::Point3 at;
        double value;  // an endless radius reads "flat", an endless curvature "sharp"
        int power;     // of a length: 1 for a radius, -1 for a curvature. It is shown in the unit of measures.
        int color = RM_inherited;
        std::string name{};   // stands before it: "G1 0.5"
        int row = 0;          // where several stand at one place, counted downwards
        int coordinate = -1;  // 0 to 2: in place of a value, where that is along an axis of the displayed part

        double ask_seen_value(const QDS::Math::Transform& to_displayed) const;
        std::string in_words(const QDS::Math::Transform& to_displayed) const;
    };
    struct Area {  // over a face, whose own colour it covers
        struct Corner {
            QDS::Math::Point3 at;
            QDS::Math::Vector3 color;     // red, green and blue, from 0 to 1
            QDS::Math::Vector3 normal{};  // it is shaded by that; none: it isn't
        };
        std::vector<Corner> corners;
        std::vector<std::array<int, 3>> triangles;
        double opacity = 1;
    };
    std::vector<Line> lines;
    std::vector<Dot> dots;
    std::vector<Number> numbers;
    std::vector<Area> areas;
    std::string note{};  // for the user, where it doesn't show all

    bool is_empty() const { return lines.empty() && dots.empty() && numbers.empty() && areas.empty(); }
    void for_all_points(const std::function<void(const QDS::Math::Point3&)>& visit) const;
};

namespace QDS {

class RM_drawn : public RM_entity {
public:
    // Asked for each picture, so whoever has to compute it keeps it until something that it shows has changed.
    virtual const RM_figure_s& GetFigure() const = 0;
    bool IsAsleep() const override { return false; }
};

}  // namespace QDS

double RM_tidy(double value, int power);  // nothing, where rounding has left next to nothing of a length to that power
const RM_figure_s* RM_ask_figure(const QDS::RM_entity& entity);  // null for what is drawn by its shape
