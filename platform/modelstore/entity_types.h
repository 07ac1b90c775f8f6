// The types and subtypes of a part's objects, as RM_ask_entity_type_and_subtype answers and filters take them. They
// are plain enumerators, since every interface passes them as `int`.
#pragma once

enum RM_type_e {
    RM_no_type = 0,
    RM_point = 2,
    RM_line = 3,
    RM_image = 4,  // stands for another entity, its host
    RM_arc = 5,
    RM_conic = 6,
    RM_spline = 9,
    RM_group = 15,
    RM_expression = 17,
    RM_drafting_symbol = 25,
    RM_dimension = 26,
    RM_cae_geometry = 31,
    RM_check = 44,
    RM_csys = 45,
    RM_plane = 46,
    RM_grid = 52,
    RM_view = 60,
    RM_drawing = 62,
    RM_component = 63,
    RM_reference_set = 64,
    RM_solid = 70,  // a body, or one of its faces or edges
    RM_surface = 71,
    RM_motion_joint = 86,
    RM_mesh_body = 93,
    RM_motion_marker = 97,
    RM_face_collector = 113,
    RM_sketch = 134,
    RM_facet_body = 139,
    RM_display_object = 149,
    RM_annotation = 154,
    RM_point_cloud = 162,
    RM_analysis = 169,
    RM_non_database = 171,
    RM_datum_axis = 196,
    RM_datum_plane = 197,
    RM_section_edge = 199,
    RM_section_segment = 200,
    RM_silhouette = 201,
    RM_section_line = 202,
    RM_component_set = 204,
    RM_feature = 205,
    RM_spreadsheet = 213,
    RM_offset = 216,
    RM_direction = 217,
    RM_routing_port = 221,
};

// ---- Subtypes ----
constexpr int RM_any_subtype = -1;  // in filters
enum RM_solid_subtype_e { RM_body = 0, RM_face = 2, RM_edge = 3 };
enum RM_conic_subtype_e { RM_ellipse = 2, RM_parabola = 3, RM_hyperbola = 4 };
enum RM_csys_subtype_e { RM_cartesian = 0, RM_cylindrical = 2, RM_spherical = 3 };
enum RM_cae_subtype_e { RM_cae_face = 9, RM_cae_edge = 10, RM_cae_body = 12 };
enum RM_facet_subtype_e { RM_facet_face = 4, RM_facet_edge = 5 };

constexpr bool RM_is_curve_type(int type) {
    return type == RM_line || type == RM_arc || type == RM_conic || type == RM_spline;
}
