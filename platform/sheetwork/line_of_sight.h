// Which pieces of a line a view shows: those that no face covers.
#pragma once
#include <array>
#include <utility>
#include <vector>

#include "numerix/vec3.h"

namespace QDS {

class LineOfSight {
public:
    using Triangle = std::array<Math::Point3, 3>;  // x and y as the reader sees them; z grows towards him
    using Line = std::pair<Math::Point3, Math::Point3>;

    explicit LineOfSight(std::vector<Triangle> faces);
    std::vector<Line> ask_visible(const Line& line) const;

private:
    struct Cells {  // of a square net over all faces, from the first to the last that something touches
        int left, right, bottom, top;
    };
    Cells ask_cells(const Math::Point3* points, int count) const;

    std::vector<Triangle> m_faces;
    Math::Point3 m_corner{};
    double m_cell = 1;                        // its side
    int m_cells = 1;                          // along each side of the net
    std::vector<std::vector<int>> m_in_cell;  // which faces
};

}  // namespace QDS
