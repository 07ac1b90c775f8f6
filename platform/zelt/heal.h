// Repairing a copy of a body, step by step. Each step answers how much it has repaired.
#pragma once
#include "zelt/geometry.h"

namespace QDS::Zelt {

struct Healing {
    Shape body;
    std::vector<Shape> followed;  // faces and edges of it, as the steps leave them; null for one that is gone
    double tolerance = 0;         // what is smaller is tiny
};
Result<Healing> begin_healing(const Shape& body, const std::vector<Shape>& followed, double tolerance);

Result<int> reset_large_edge_tolerances(Healing& healing);
Result<int> reset_large_vertex_tolerances(Healing& healing);
Result<int> repair_self_intersecting_faces(Healing& healing);
Result<int> collapse_tiny_edges(Healing& healing);
Result<int> remove_tiny_faces(Healing& healing);
Result<int> delete_wire_edges(Healing& healing);
Result<int> remove_spikes(Healing& healing);
Result<int> remove_sliver_faces(Healing& healing);
Result<int> delete_redundant(Healing& healing);  // what is followed keeps its borders
Result<int> heal_faults(Healing& healing);       // 1 when it had faults, and has none now

bool is_sound(const Shape& body);
bool is_spoilt(const Shape& before, const Healing& healing);        // by more than the removal of tiny things explains
bool is_same_element(const Shape& element, const Shape& followed);  // whichever way it is turned

}  // namespace QDS::Zelt
