// Lines that tell how a face or a spline is made: by its parameters, its knots and its poles. In the space of its part.
#pragma once
#include "modelstore/solid.h"

using DSS_polyline_t = std::vector<QDS::Math::Point3>;

// On the face, from border to border: so many that keep their u, and so many that keep their v, evenly spread.
std::vector<DSS_polyline_t> DSS_ask_grid_lines(const QDS::RM_entity& face, int fixed_u, int fixed_v);

struct DSS_knot_line_s {
    DSS_polyline_t points;
    int font;
};
std::vector<DSS_knot_line_s> DSS_ask_knot_lines(const QDS::RM_entity& face);  // none unless it is a spline face
int DSS_ask_knot_font(int continuity);                                        // the smoother, the fainter

// Of a spline its polygon, of a spline face its net; of others none.
std::vector<DSS_polyline_t> DSS_ask_pole_lines(const QDS::RM_entity& object);
// For each u the poles in v: the lines along these, then those across. A closed one ends where it begins.
std::vector<DSS_polyline_t> DSS_ask_pole_net(const std::vector<DSS_polyline_t>& poles, const bool (&closed)[2]);
std::vector<DSS_polyline_t> DSS_ask_rows_and_columns(const std::vector<DSS_polyline_t>& grid);
