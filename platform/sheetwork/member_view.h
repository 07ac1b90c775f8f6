// How the member views of drawings are set up. What pictures show is real, and asked of the view: its scale, place,
// orientation, bounds and parent. All else is kept by the drafting application, and this one only asks. That holds for
// the session, and says what pictures show until someone sets it.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "corebase/om.h"
#include "numerix/mtx3.h"

enum DMV_bounds_e { DMV_break_line, DMV_manual_rectangle, DMV_automatic_rectangle, DMV_bound_by_objects };

struct DMV_pen_s {  // 0: as the objects have it
    int colour = 0, font = 0, width = 0;
};

struct DMV_region_s {  // of a broken view
    enum Position { inferred, distance, two_regions, usual };
    std::string name;
    tag_t view = NULL_TAG;  // the broken view itself for its main region
    tag_t anchor = NULL_TAG;
    QDS::Math::Point3 location{};  // on the sheet
    int position = usual;
    double gap = 0;
    struct {
        tag_t view = NULL_TAG;       // none: the broken one
        tag_t alignment = NULL_TAG;  // a direction
    } references[2]{};
};

struct DMV_orientation_2d_s {  // of a view that has only what is drawn in it
    int side = 0;  // 1 top, 2 front, 3 right, 4 back, 5 bottom, 6 left, 7 isometric, 8 trimetric, 9 the user's own
    bool by_angles = false;  // else by a normal
    QDS::Math::Vector3 normal{0, 0, 1};
    std::optional<QDS::Math::Vector3> primary{};
    double angles[3] = {};  // about X, Y and Z, in radians
    std::optional<QDS::Math::Matrix3> matrix{};
};

struct DMV_settings_s {
    // ---- Its state ----
    bool out_of_date = false, lacks_geometry = false;
    int out_of_date_reasons = 0;
    std::string version{};
    int representation = 0;                                 // 0 exact, 1 and 2 lightweight, 3 as it was once
    bool has_quality = false, has_extracted_edges = false;  // these two settings are in use
    int quality = 0;
    bool extracted_edges = false;
    bool detail_2d = false;
    bool is_drawing_view = false;  // of an imported one: it has only what is drawn in it

    // ---- Where it is ----
    std::string scale_expression{}, angle_expression{};
    bool view_label = false, scale_label = false;
    tag_t anchor = NULL_TAG;        // a point
    tag_t section_line = NULL_TAG;  // from which it was made; it is drawn in another view
    tag_t plane = NULL_TAG, x_direction = NULL_TAG, hinge_direction = NULL_TAG;
    bool retains_hinge = false;
    DMV_orientation_2d_s orientation_2d{};
    int bounds = DMV_automatic_rectangle;
    std::vector<DMV_region_s> regions{};
    bool checks_boundary = false;

    // ---- What it shows ----
    std::string arrangement{};
    bool inherits_arrangement = false;
    bool section_background = true, section_crosshatch = false;
    bool hides_lines = true, hides_by_own_solid = true, edges_hide_edges = false, referenced_only = false;
    enum { interfering_ignored, interfering_hidden, interference_shown } interfering_solids = interfering_ignored;
    enum { small_as_they_are, small_simplified, small_hidden } small_features = small_as_they_are;
    double small_tolerance = 0;  // in percent
    DMV_pen_s hidden{}, visible{};
    bool updates_itself = true, silhouettes = true, uv_grid = false;
    double tolerance = 0.0254;  // in millimetres
    struct Edges {
        bool shown, end_gaps = false;
        double gap = 0;
        DMV_pen_s pen{};
    } smooth{true}, virtual_intersections{false};
    std::optional<double> smooth_angle{};  // in radians; edges that are smoother are left out
    int thread_standard = 0;
    double thread_pitch = 0;
    int rendering = 0;  // 0 wireframe, 1 partially shaded, 2 fully shaded
    int cut_face_colour = 0, visible_wireframe_colour = 0, hidden_wireframe_colour = 0;
    int shade_tolerance = 1;                                             // 5: by the next three
    double edge_tolerance = 0, face_tolerance = 0, angle_tolerance = 0;  // the last in degrees
    double shininess = 0;
    bool two_sided_light = false;
    struct RenderSet {
        std::string name;
        std::vector<tag_t> members;
    };
    std::vector<RenderSet> render_sets{};
};
DMV_settings_s& DMV_settings(tag_t view);  // to set them
const DMV_settings_s& DMV_ask_settings(tag_t view);

bool DMV_is_drawing_view(tag_t view);         // it has only what is drawn in it
double DMV_ask_projection_angle(tag_t view);  // by which it is turned on the sheet, against the clock; in degrees
