// The settings of each kind of analysis object. A new record has those that an analysis begins with, where a template
// says nothing else. Lengths are in the part's unit, angles in degrees, places along a curve or a face in percent.
// Deviation gauges have theirs in shapeops/deviation.h.
#pragma once
#include "numerix/transform.h"
#include "shapeops/ao_rows.h"

enum AO_kind_e {  // the subtypes of RM_analysis
    AO_deviation_gauge = 0,
    AO_old_section = 1,
    AO_grid = 2,
    AO_highlight_lines = 3,
    AO_surface_continuity = 4,
    AO_gap_and_flush = 5,
    AO_curve_continuity = 6,
    AO_section = 7,
    AO_curve_curvature = 8,
    AO_surface_intersection = 9,
    AO_draft = 10,
    AO_local_radius = 12,
    AO_flow = 13,
    AO_face_curvature = 14,
    AO_face = 15,
    AO_wall_thickness = 16
};

enum AO_label_e { AO_label_curvature, AO_label_radius };
enum AO_measure_e { AO_by_curvature, AO_by_radius };  // what a needle is as long as
// The powers of the length in a needle's scale, and in what curves or faces may be off where they meet: G0 is a
// distance, G1 an angle.
constexpr int AO_ask_power_of_scale(int measure) { return measure == AO_by_radius ? 0 : 2; }
constexpr int AO_ask_power_of_joint(int order, bool is_gaussian = false) {
    return 1 - order - (is_gaussian && order >= 2);
}

struct CAAO_PARM_s {  // the curvature of curves
    static constexpr AO_kind_e kind = AO_curve_curvature;
    enum { project_nothing = 0, project_along_vector = 1, project_along_view = 3 };

    bool shows_combs = false, shows_peaks = false, shows_inflections = false;
    bool is_scale_automatic = false;
    double scale = 0;                 // of a needle for a curvature of 1
    int density = 50, density_2 = 0;  // needles along a curve
    double u_start = 0, u_end = 100;  // equal: the whole curve
    bool is_length_limited = false;
    double longest_needle = 0;
    int projection = project_nothing;
    QDS::Math::Vector3 projection_direction{};
    bool is_projection_dynamic = false;  // it follows the view
    bool shows_least = false, shows_greatest = false;
    int label = AO_label_curvature, measure = AO_by_curvature;
    int style = 0;
    int is_reversed = 0;

    void rows(auto& row) {
        row("ShowCombs", shows_combs);
        row("ShowPeaks", shows_peaks);
        row("ShowInflections", shows_inflections);
        row("AutoScale", is_scale_automatic);
        row("ScaleFactor", scale);
        row("Density", density);
        row("Density2", density_2);
        row("UStart", u_start);
        row("UEnd", u_end);
        row("ToggleLength", is_length_limited);
        row("MaxLength", longest_needle);
        row("ProjectionChoice", projection);
        row("ProjectionDir", projection_direction);
        row("DynamicProjection", is_projection_dynamic);
        row("ShowMinLabel", shows_least);
        row("ShowMaxLabel", shows_greatest);
        row("LabelType", label);
        row("CalculationType", measure);
        row("Style", style);
        row("ReverseNeedle", is_reversed);
    }
    void lengths(auto length) {
        length(scale, AO_ask_power_of_scale(measure));
        length(longest_needle);
    }
};

struct CCAO_PARM_s {  // how curves meet each other, or another object
    static constexpr AO_kind_e kind = AO_curve_continuity;

    enum { with_object, among_curves };  // the curves are guides then, and the object is the target

    int type = with_object;
    bool orders[4] = {}, orders_2[4] = {};  // G0 to G3
    bool shows_needles = false;
    int needle_color = 0;
    bool shows_markup = false, shows_out_of_tolerance = false;
    bool shows_deviation = false, shows_least = false, shows_greatest = false;
    double distance_threshold = 10, angular_threshold = 15;
    double tolerances[4] = {};

    void rows(auto& row) {
        constexpr AO_row_s any{.is_any_true = true};
        row("Type", type);
        row("GkOptions", orders);
        row("ShowNeedle", shows_needles, any);
        row("NeedleColor", needle_color);
        row("GkOptions2", orders_2);
        row("ShowMarkup", shows_markup, any);
        row("ShowOutOfTolerance", shows_out_of_tolerance, any);
        row("ShowDeviation", shows_deviation, any);
        row("ShowMinimum", shows_least, any);
        row("ShowMaximum", shows_greatest, any);
        row("DistanceThreshold", distance_threshold);
        row("AngularThreshold", angular_threshold);
        row("GxTolerances", tolerances);
    }
    void lengths(auto length) {
        length(distance_threshold);
        for (int order = 0; order < 4; ++order) length(tolerances[order], AO_ask_power_of_joint(order));
    }
};

struct CSAO_PARM_s {  // sections, as the block dialogs set them
    static constexpr AO_kind_e kind = AO_section;
    enum Placement { one_plane = 3 };  // that of the anchor; any other placement has an alignment
    enum Alignment { along_axes, parallel, along_curve, isoparametric, radial };

    int placement = 0, alignment = parallel;
    bool is_infinite = true;    // the one plane
    bool axes[3] = {true};      // along_axes: planes across X, Y and Z of the anchor
    bool is_projected = false;  // along_curve: planes stand on another plane; else across the curve
    QDS::Math::Point3 project_point{};
    QDS::Math::Vector3 project_normal{0, 0, 1};
    bool uv[2] = {true, true};                    // isoparametric
    QDS::Math::Vector3 rotation_vector{0, 0, 1};  // radial
    QDS::Math::Point3 rotation_point{}, start{};  // the first plane goes through the start
    bool is_by_number = true;  // the planes are spread evenly over the targets; else by their spacing
    int number = 5;
    bool is_by_spacing = false;
    double spacing = 0, offset = 0;
    QDS::Math::Point3 anchor{};
    QDS::Math::Vector3 anchor_x{1, 0, 0}, anchor_y{0, 1, 0};

    bool shows_combs = true;
    bool is_scale_automatic = true;  // "SuggestScaleFactor"
    double scale = 100;
    int density = 50;
    int label = AO_label_curvature;
    bool shows_least = false, shows_greatest = false, shows_peaks = false, shows_inflections = false;
    bool shows_length = false;
    int needle_direction = 0;  // 0: away from the centre of curvature; 1: out of the body
    int measure = AO_by_curvature;
    int scaling = 0;  // 0: linear; 1: by the logarithm

    void rows(auto& row) {
        const auto is_for = [&](auto... alignments) {
            return row.takes_all() || (placement != one_plane && ((alignment == alignments) || ...));
        };
        row("Placement", placement);
        if (row.takes_all() || placement == one_plane) row("Infinite", is_infinite);
        if (row.takes_all() || placement != one_plane) row("Alignment", alignment);
        if (is_for(along_axes)) row("XYZEnabled", axes);
        if (is_for(along_curve)) {
            row("ProjectEnabled", is_projected);
            row("ProjectPlaneCenter", project_point);
            row("ProjectPlaneNormal", project_normal);
        }
        if (is_for(isoparametric)) row("UVEnabled", uv);
        if (is_for(radial)) {
            row("RotationVector", rotation_vector);
            row("RotationPoint", rotation_point);
            row("Start", start);
        }
        if (is_for(along_axes, parallel)) row("NumberEnabled", is_by_number);
        if (is_for(along_axes, parallel, along_curve, isoparametric, radial)) {
            row("Number", number);
            row("SpacingEnabled", is_by_spacing);
            row("Spacing", spacing);
        }
        if (is_for(parallel, along_curve, radial)) row("Offset", offset);
        if (is_for(along_axes, parallel)) {
            row("AnchorOrigin", anchor);
            row("AnchorXAxis", anchor_x);
            row("AnchorYAxis", anchor_y);
        }
        row("ShowCombEnabled", shows_combs);
        row("SuggestScaleFactor", is_scale_automatic);
        row("ScaleFactor", scale);
        row("NumSamples", density);
        row("LabelValue", label);
        row("MinLabelEnabled", shows_least);
        row("MaxLabelEnabled", shows_greatest);
        row("ShowPeak", shows_peaks);
        row("ShowInflection", shows_inflections);
        row("ShowLength", shows_length);
        row("NeedleDir", needle_direction);
        row("CalcMethod", measure);
        row("ScalingMethod", scaling);
    }
    void lengths(auto length) {
        for (QDS::Math::Point3* point : {&project_point, &rotation_point, &start, &anchor}) length(*point);
        const bool is_along_lengths = alignment < isoparametric;  // else in percent, or by angles
        if (is_along_lengths) length(spacing), length(offset);
        length(scale, AO_ask_power_of_scale(measure));
    }
};

struct MSAO_PARM_s {  // sections, as the "Section Analysis" dialog sets them
    static constexpr AO_kind_e kind = AO_grid;
    struct Pair {  // in the axes of the reference plane; of isoparametric grids and curves: in percent
        double u = 0, v = 0;
        void fields(auto& archive) { archive(u, v); }
    };
    struct Plane {  // the normal is x times y
        QDS::Math::Point3 origin{};
        QDS::Math::Vector3 x{1, 0, 0}, y{0, 1, 0};
        void fields(auto& archive) { archive(origin, x, y); }
    };

    enum Method : int { quadrilateral, triangular, circular, isoparametric, across_curve, parallel, method_count };
    enum GridType {  // ten times the method, and its variant
        free_quadrilateral = 0,
        parallelogram,
        rectangle,
        square,
        free_triangle = 10,
        isosceles,
        equilateral,
        right_angled,
        free_arc = 20,
        half_circle,
        quarter_circle,
        full_circle,
        along_u_and_v = 30,
        only_u,
        only_v,
        across_curve_itself = 40,  // the next ones: across what it is in a projection
        along_all_axes = 50,
        along_one_axis
    };
    Method ask_method() const { return static_cast<Method>(grid_type / 10); }

    int grid_type = along_one_axis;
    Plane plane{};
    bool shows_combs = false, is_scale_automatic = false;
    bool is_along_normal = false;  // needles along the face's normal; else in the plane of the section
    bool shows_inflections = false, shows_peaks = false;
    double scale = 0;  // 0: it has none yet
    int density = 50;  // needles along a section
    Pair anchor{};
    int anchor_location = 1;  // 0: free, 1: the centre, 2 to 5: at a vertex
    Pair vertices[4] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
    double radii[2] = {1, 2}, angles[2] = {0, 180};
    int counts[3] = {5};  // in the directions H, V, or of the families X, Y, Z
    bool bounded[3] = {};
    bool shows_curvature = false, shows_greatest_curvature = false, shows_least_curvature = false;
    bool shows_radius = false, shows_least_radius = false, shows_greatest_radius = false;
    bool shows_length = false;
    bool locked[3] = {};  // the interval holds, whatever the count
    double intervals[3] = {50, 50, 50};
    bool families[3] = {true};    // planes across X, Y and Z of the reference plane
    bool by_number[3] = {};       // a family's count says how many: over the targets, or at a locked interval
    bool is_outside = true;       // needles along the normal point out of the body
    bool is_by_curvature = true;  // else by radius
    bool is_scale_linear = true;

    // Of a profile, the part that has sections; the anchor lies in its middle or at an end (ao_profile.h). An outline
    // for planes says nothing of it.
    double ask_share() const { return vertices[0].u < 0 ? 1 : (vertices[1].u - vertices[0].u) / 100; }

    void mend() {  // a file may claim any type; these two are used as indexes
        constexpr int types[method_count] = {4, 4, 4, 3, 6, 2};
        const bool has_type = grid_type >= 0 && grid_type / 10 < method_count && grid_type % 10 < types[grid_type / 10];
        if (!has_type) grid_type = along_one_axis;
        constexpr int last_corner = 5;
        if (anchor_location < 0 || anchor_location > last_corner) anchor_location = 1;
    }

    bool has_number_and_interval(int family) const {
        return by_number[family] && locked[family] && intervals[family] > 0;
    }

    void rows(auto& row) {
        row("SectionGridMode", grid_type);
        const bool has_bounds = grid_type != along_all_axes && grid_type != along_one_axis;
        row("RefPlane", plane);
        row("ShowCurveComb", shows_combs);
        row("AutoScale", is_scale_automatic);
        row("RefNormal", is_along_normal);
        row("ShowInflectionPoints", shows_inflections);
        row("ShowPeakPoints", shows_peaks);
        row("ScaleFactor", scale);
        row("CombDensity", density);
        row("AnchorCoords", anchor);
        row("AnchorAttachment", anchor_location);
        row("VertexCoords", vertices);
        row("Radius", radii);
        row("Angle", angles);
        row("NumSections", counts);
        row("Bounded", bounded, {.is_read = has_bounds});
        row("ShowCurvature", shows_curvature);
        row("ShowMaxCurvature", shows_greatest_curvature);
        row("ShowMinCurvature", shows_least_curvature);
        row("ShowRadius", shows_radius);
        row("ShowMinRadius", shows_least_radius, {.is_written = false});
        row("ShowMaxRadius", shows_greatest_radius, {.is_written = false});
        row("ShowSectionLength", shows_length);
        row("UseInterval", locked);
        row("Interval", intervals);
        row("ParallelPlanes", families);
        row("Limited", by_number);
        row("NeedleDirOutside", is_outside);
        row("CalcCurvature", is_by_curvature);
        row("ScaleLinear", is_scale_linear);
    }
    void lengths(auto length) {
        length(plane.origin);
        length(scale, AO_ask_power_of_scale(is_by_curvature ? AO_by_curvature : AO_by_radius));
        const Method method = ask_method();
        if (method == isoparametric) return;  // the rest is in percent
        length(radii);
        for (int i = 0; i < 3; ++i)
            if (method != circular || i > 0) length(intervals[i]);  // the first is an angle
        if (method != across_curve) length(anchor), length(vertices);
    }
};

struct SSAO_PARM_s {  // sections, as the dialog of old parts sets them; no template has them
    static constexpr AO_kind_e kind = AO_old_section;
    enum Type { parallel, radial, across_profile };

    QDS::Math::Point3 plane_point{};
    QDS::Math::Vector3 plane_normal{0, 0, 1};
    QDS::Math::Point3 axis_point{};
    QDS::Math::Vector3 axis_direction{0, 0, 1};
    int type = parallel;
    double position = 0;  // of the base plane along its normal; of radial planes: the first one's angle
    int density = 50;     // how many sections there are

    void rows(auto& row) {
        row("PlanePoint", plane_point);
        row("PlaneNormal", plane_normal);
        row("AxisPoint", axis_point);
        row("AxisDirection", axis_direction);
        row("Type", type);
        row("Position", position);
        row("Density", density);
    }
    void lengths(auto length) {
        length(plane_point);
        length(axis_point);
        if (type != radial) length(position);
    }
};

struct SIAO_PARM_s {  // where faces meet
    static constexpr AO_kind_e kind = AO_surface_intersection;

    bool shows_combs = false, is_scale_automatic = false;
    double scale = 0;
    int density = 0, density_2 = 0;
    int projection = CAAO_PARM_s::project_nothing;
    QDS::Math::Vector3 projection_direction{};
    bool is_projection_dynamic = false;
    int normal_face = 0;
    bool shows_least = false, shows_greatest = false;
    int label = AO_label_curvature, measure = AO_by_curvature, scaling = 0;
    int needle_direction = 0;

    void rows(auto& row) {
        row("ShowCombs", shows_combs);
        row("AutoScale", is_scale_automatic);
        row("ScaleFactor", scale);
        row("Density", density);
        row("Density2", density_2);
        row("ProjectionChoice", projection);
        row("ProjectionDir", projection_direction);
        row("DynamicProjection", is_projection_dynamic);
        row("NormalFace", normal_face);
        row("ShowMinLabel", shows_least);
        row("ShowMaxLabel", shows_greatest);
        row("LabelType", label);
        row("CalculationType", measure);
        row("ScalingType", scaling);
        row("NeedleDirection", needle_direction);
    }
    void lengths(auto length) { length(scale, AO_ask_power_of_scale(measure)); }
};

struct DRAO_PARM_s {  // draft
    static constexpr AO_kind_e kind = AO_draft;
    struct Region {  // outside: beyond the limit
        int translucency = 0, color = 0;
    };

    int draw_option = 0;
    int draw_direction = 0;  // the number of an object
    QDS::Math::Point3 origin{};
    QDS::Math::Matrix3 orientation{};  // the mould opens along its Z
    bool shows_parting_line = false, shows_positive_isocline = false, shows_negative_isocline = false;
    double positive_limit = 0, negative_limit = 0;
    bool are_limits_coupled = false;
    Region positive_outside{}, positive_inside{}, negative_outside{}, negative_inside{};
    int output = 0, joins_isoclines = 0, resolution = 0;
    double tolerances[4] = {};

    void rows(auto& row) {
        constexpr AO_row_s any{.is_any_true = true};
        row("DrawOption", draw_option);
        row("DrawDirection", draw_direction, {.is_read = false});
        row("DrawOrigin", origin);
        row("DrawOrientation", orientation);
        row("ShowPartingLine", shows_parting_line, any);
        row("PositiveLimitAngle", positive_limit);
        row("ShowPositiveIsocline", shows_positive_isocline, any);
        row("CoupleLimits", are_limits_coupled, any);
        row("PositiveOutsideTrans", positive_outside.translucency);
        row("PositiveOutsideColor", positive_outside.color);
        row("PositiveInsideTrans", positive_inside.translucency);
        row("PositiveInsideColor", positive_inside.color);
        row("NegativeLimitAngle", negative_limit);
        row("ShowNegativeIsocline", shows_negative_isocline, any);
        row("NegativeOutsideTrans", negative_outside.translucency);
        row("NegativeOutsideColor", negative_outside.color);
        row("NegativeInsideTrans", negative_inside.translucency);
        row("NegativeInsideColor", negative_inside.color);
        row("OutputOption", output);
        row("JoinIsocline", joins_isoclines);
        row("Resolution", resolution);
        row("CustomizeTolerances", tolerances);
    }
    void lengths(auto length) { length(origin); }
};

struct FAAO_PARM_s {  // face analysis
    static constexpr AO_kind_e kind = AO_face;
    enum Measure { distance, radius, reflection, slope };
    enum Radius { least_radius, greatest_radius, mean_radius };

    int measure = slope;
    int radius_type = least_radius;
    QDS::Math::Point3 origin{};                  // the distance is that from the plane through it, across the direction
    QDS::Math::Vector3 direction{0, 0, 1};       // the slope of a plane across it is 0, that of a wall 90
    QDS::Math::Vector3 view_direction{0, 0, 1};  // to the eye that sees the reflection
    int stripes = 12;                            // of what is reflected
    int bands = 0;                               // of one colour each; 0: they run into each other
    double low = 0, high = 0;                    // of the colours; both the same: of the values

    void rows(auto& row) {
        row("Measure", measure);
        row("RadiusType", radius_type);
        row("Origin", origin);
        row("Direction", direction);
        row("ViewDir", view_direction);
        row("Stripes", stripes);
        row("Bands", bands);
        row("Low", low);
        row("High", high);
    }
    void lengths(auto length) {
        length(origin);
        if (measure == distance || measure == radius) length(low), length(high);
    }
};

struct FCAO_PARM_s {  // the curvature of faces
    static constexpr AO_kind_e kind = AO_face_curvature;
    enum Curvature { gaussian, mean, greatest, least, along_u, along_v, in_sections };
    enum Display { smooth, bands, no_colors };
    enum Normal { out_of_body, towards_point };

    int curvature = gaussian, display = smooth, scale_type = 0;
    int contours = 0;  // and bands; 0: ten
    bool shows_contours = false, shows_zero_contour = false;
    double range = 0, centre = 0;  // of the colours; without a range, that of the values
    double contour_shift = 0;      // in contours
    int contour_refinement = 0;
    int normal_option = out_of_body, section_option = 0;  // where curvatures are positive
    QDS::Math::Point3 normal_origin{}, section_origin{};  // sections lie across the Z of their orientation
    QDS::Math::Matrix3 normal_orientation{{}, {}, {}}, section_orientation{{}, {}, {}};
    int resolution = 0;
    double tolerances[4] = {};

    void rows(auto& row) {
        constexpr AO_row_s any{.is_any_true = true}, matrix{.ends_in_blank = true};
        row("CurvatureType", curvature);
        row("DisplayType", display);
        row("ScaleType", scale_type);
        row("NumberOfContours", contours);
        row("ShowContours", shows_contours, any);
        row("MapRange", range);
        row("MapCenter", centre);
        row("ShowZeroContour", shows_zero_contour, any);
        row("ContourShift", contour_shift);
        row("ContourRefinement", contour_refinement);
        row("NormalOption", normal_option);
        row("NormalOrigin", normal_origin);
        row("NormalOrientation", normal_orientation, matrix);
        row("SectOption", section_option);
        row("SectOrigin", section_origin);
        row("SectOrientation", section_orientation, matrix);
        row("Resolution", resolution);
        row("CustomizeTolerances0", tolerances[0]);
        row("CustomizeTolerances1", tolerances[1]);
        row("CustomizeTolerances2", tolerances[2]);
        row("CustomizeTolerances3", tolerances[3]);
    }
    void lengths(auto length) {
        for (double* value : {&range, &centre}) length(*value, curvature == gaussian ? -2 : -1);
        length(normal_origin);
        length(section_origin);
    }
};

struct HPAO_PARM_s {  // highlight lines
    static constexpr AO_kind_e kind = AO_highlight_lines;

    MSAO_PARM_s::Plane light_plane{};
    MSAO_PARM_s::Pair anchor{};
    double plane_length = 0, plane_width = 0;
    enum Light { lines, stripes };
    enum Reflection { along_normal, from_view, by_angle };  // how light comes to a place; by its angle to the plane
    int light_type = lines, reflection_type = along_normal, reflection_lock = 0;
    int light_orientation = 0;              // lights run along the plane's 0: X, 1: Y
    int lights = 0;                         // a file may claim any number, so hold it against the positions
    std::vector<double> light_positions{};  // across them, from the plane's origin; as many as there are lights
    std::string start_angle, end_angle;     // formulas
    int iso_angle_count = 0;
    std::vector<double> iso_angles{};
    QDS::Math::Vector3 dark_color{}, bright_color{};
    double light_spacing = 0, light_width = 0, light_diffuseness = 0;
    QDS::Math::Vector3 view_direction{};
    int resolution = 0;

    void rows(auto& row) {
        constexpr AO_row_s not_read{.is_read = false};
        row("LightPlane", light_plane, {.is_precise = true});
        row("AnchorCoords", anchor, not_read);
        row("PlaneLength", plane_length, not_read);
        row("PlaneWidth", plane_width, not_read);
        row("LightType", light_type);
        row("ReflectionType", reflection_type);
        row("ReflectionLock", reflection_lock);
        row("LightOrientation", light_orientation);
        row("NumLights", lights);
        row("LightPos", light_positions, {.most = lights});
        row("StartIsoAngle", start_angle);
        row("EndIsoAngle", end_angle);
        row("NumIsoAngles", iso_angle_count);
        row("IsoAngles", iso_angles, {.most = iso_angle_count});
        row("DarkColor", dark_color);
        row("BrightColor", bright_color);
        row("LightSpacing", light_spacing);
        row("LightWidth", light_width);
        row("LightDiffuseness", light_diffuseness);
        row("ViewDir", view_direction);
        row("Resolution", resolution);
    }
    void lengths(auto length) {
        length(light_plane.origin);
        length(light_positions);
        length(light_spacing);
        if (reflection_type != by_angle) length(light_width);
    }
};

struct LRAO_PARM_s {  // the radii at one place
    static constexpr AO_kind_e kind = AO_local_radius;

    bool shows_uv = false, shows_coordinates = false;
    bool shows_least_tangent = false, shows_greatest_tangent = false, shows_u_tangent = false, shows_v_tangent = false;
    bool shows_least = false, shows_greatest = false, shows_u = false, shows_v = false;
    double place[2] = {50, 50};  // in percent of the face's parameters, or of the curve; in no template

    void rows(auto& row) {
        if (row.takes_all()) row("Place", place);
        row("ShowUV", shows_uv);
        row("ShowCartesians", shows_coordinates);
        row("ShowMinRadTan", shows_least_tangent);
        row("ShowMaxRadTan", shows_greatest_tangent);
        row("ShowUTan", shows_u_tangent);
        row("ShowVTan", shows_v_tangent);
        row("ShowMinRad", shows_least);
        row("ShowMaxRad", shows_greatest);
        row("ShowURad", shows_u);
        row("ShowVRad", shows_v);
    }
};

struct SCAO_PARM_s {  // how faces meet
    static constexpr AO_kind_e kind = AO_surface_continuity;
    enum { between_edges, edge_to_face, many_faces };
    enum { across_edge, gaussian, mean };
    enum { per_edge, for_all };

    int deviation_type = between_edges;
    int curvature = across_edge;
    bool orders[4] = {}, combs[4] = {};  // G0 to G3
    bool marks_tolerance = false, shows_out_of_tolerance = false;
    int report_per = per_edge;                             // the greatest of each
    double distance_threshold = 0, angular_threshold = 0;  // what is farther off isn't compared; 0: all is
    double tolerances[4] = {};

    void rows(auto& row) {
        constexpr AO_row_s any{.is_any_true = true};
        row("DeviationTypes", deviation_type);
        row("CurvatureType", curvature);
        row("OptionsGk", orders);
        row("CombDisplayTypes", combs);
        row("ToleranceMarkup", marks_tolerance, any);
        row("ReportPer", report_per);
        row("ShowOutOfTolerance", shows_out_of_tolerance, any);
        row("DistanceThreshold", distance_threshold);
        row("AngularThreshold", angular_threshold);
        row("G0Tolerance", tolerances[0]);
        row("G1Tolerance", tolerances[1]);
        row("G2Tolerance", tolerances[2]);
        row("G3Tolerance", tolerances[3]);
    }
    void lengths(auto length) {
        length(distance_threshold);
        for (int order = 0; order < 4; ++order)
            length(tolerances[order], AO_ask_power_of_joint(order, curvature == gaussian));
    }
};
