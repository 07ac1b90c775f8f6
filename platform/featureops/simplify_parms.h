// What "Simplify Body" keeps of its body.
#pragma once
#include <array>
#include <string>
#include <vector>

// Faces and edges by their ids just before the feature.
struct SIMPL_del_faces_parms {
    using Ids = std::vector<std::string>;
    Ids exterior_faces{};                           // from which the kept region spreads, up to the boundary
    Ids interior_faces{};                           // that the kept region must not reach
    Ids boundary_faces{}, no_retain_bound_faces{};  // their edges are boundary edges, too; the former are also kept
    Ids boundary_edges{}, non_boundary_edges{};  // the latter are none, whatever else would make them so; "9:" stands
                                                 // for all edges of imprint 9

    std::array<Ids*, 6> all() {
        return {&exterior_faces,        &interior_faces, &boundary_faces,
                &no_retain_bound_faces, &boundary_edges, &non_boundary_edges};
    }
    std::array<const Ids*, 6> all() const {
        return {&exterior_faces,        &interior_faces, &boundary_faces,
                &no_retain_bound_faces, &boundary_edges, &non_boundary_edges};
    }
    bool empty() const { return exterior_faces.empty() && boundary_faces.empty(); }
    void fields(auto& archive) {
        archive(exterior_faces, interior_faces, boundary_faces, no_retain_bound_faces, boundary_edges,
                non_boundary_edges);
    }
};
