#include <cmath>
#include <map>
#include <numbers>
#include <set>

#include "modelaid/looks.h"
#include "modelstore/figure.h"
#include "numerix/angles.h"
#include "numerix/to_zelt.h"
#include "occtree/occ.h"
#include "shapeops/ao_fields.h"
#include "viewkit/dss_attr.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_prim.h"
#include "viewkit/face_lines.h"
#include "viewkit/paint.h"
#include "viewkit/shading.h"
#include "viewkit/shown.h"
#include "viewkit/view.h"
#include "viewkit/visual_options.h"
#include "zelt/topology.h"

using namespace QDS;
using Math::Point3;
using Math::Vector3;
using Raster::Colour;

static constexpr Colour ink{0.1, 0.12, 0.16};

static Colour shade(const Colour& colour, const Vector3& normal) {  // the normal in the view's space
    constexpr Vector3 light{-0.30, 0.50, 0.81};
    constexpr double ambient = 0.42;
    const double lit = VEC3_dot(normal.z < 0 ? -normal : normal, light);  // a sheet is seen from both sides
    return (ambient + (1.05 - ambient) * std::max(lit, 0.0)) * colour;
}

// The colour itself, unless it would be lost on the ground; then a darker one, or on a dark ground a lighter one.
static Colour stand_out(const Colour& colour, const Colour& ground) {
    constexpr double least = 0.45;
    const auto brightness = [](const Colour& of) { return VEC3_dot(of, {0.3, 0.59, 0.11}); };
    const double own = brightness(colour), other = brightness(ground);
    if (std::abs(own - other) >= least) return colour;
    if (other > 0.5) return (other - least) / own * colour;
    constexpr Colour white{1, 1, 1};
    return colour + (other + least - own) / (1 - own) * (white - colour);
}

static Colour lightly_shade(const Colour& colour, const Vector3& normal) {  // so that the colour can still be read
    return 0.5 * (colour + shade(colour, normal));
}

namespace {

struct Piece {  // a face or an edge, or a whole that has none
    const RM_entity* object;
    const Zelt::Facets* facets;   // null for a datum
    const RM_figure_s* figure{};  // of what draws itself
};

class ModelPainter {
public:
    ModelPainter(Raster::Canvas& canvas, const DSS_port_s& port, const Colour& ground)
        : m_canvas(canvas),
          m_port(port),
          m_ground(ground),
          m_on_paper(VIEW_is_drafting_member(port.view)),
          m_mode(TAG_ask<VIEW_view>(port.view)->display_mode) {}

    void light_up(tag_t object, const Colour& colour) {
        const DSS_spot_s spot = DSS_locate(object);
        m_lit[spot] = colour;
        if (auto* piece = TAG_ask<RM_entity>(spot.object))  // a divided face is in the picture only as its pieces
            for (const RM_entity* present : RM_ask_present(piece)) m_lit[{spot.component, present->tag()}] = colour;
        if (RM_ask_entity_type(spot.object) != RM_feature) return;
        for (const RM_entity* made : RM_ask_entities_of_feature(spot.object))
            if (!ES_solid_ask_body(made->tag()) || made->GetSubtype() == RM_face)
                m_lit[{spot.component, made->tag()}] = colour;
    }

    bool paint() {
        const std::vector<DSS_shown_s> all = DSS_VIEW_ask_shown(m_port.view);
        for (const DSS_shown_s& shown : all) note_analysed(*shown.object);
        for (const auto pass : {&ModelPainter::paint_opaque, &ModelPainter::paint_areas, &ModelPainter::paint_lines,
                                &ModelPainter::paint_translucent})
            for (const DSS_shown_s& shown : all) {
                enter(shown);
                for (const Piece& piece : ask_pieces(*shown.object))
                    if (!LOOK_is_blanked_in_component(m_component, *piece.object)) (this->*pass)(piece);
            }
        m_canvas.panes(m_translucent);
        bool good = true;
        if (VISOPT_options().names_shown) {
            for (const DSS_shown_s& shown : all) good &= paint_names(shown);
            good &= paint_names_of_components(all);
        }
        for (const DSS_shown_s& shown : all) good &= paint_numbers(shown);
        return good;
    }

private:
    static constexpr double fine = 0.7;            // a line in pixels
    static constexpr double as_good_as_on = 0.25;  // in pixels: an edge runs along the triangles of its faces

    void enter(const DSS_shown_s& shown) {
        m_to_view = m_port.to_view(shown.transform);
        m_component = shown.component;
        m_overridden = LOOK_has_overrides(m_component);
        m_colour = LOOK_ask_color_of_component(m_component);
        m_translucency = 0;  // a component's own holds for all in it, too
        for (tag_t above = m_component; above; above = DSS_ask_component_above(above))
            m_translucency = std::max(m_translucency, LOOK_ask(above, LOOK_translucency));
    }
    int ask_look(const RM_entity& object, LOOK_e look) const {
        return LOOK_ask(m_overridden ? OCC_find_occurrence(m_component, object.tag()) : object.tag(), look);
    }
    Colour ask_colour(const RM_entity& object) const {
        return DSS_ask_paint(m_overridden ? LOOK_ask_color_in_component(m_component, object.tag())
                                          : m_colour.value_or(object.GetColor()));
    }
    bool is_wireframe(const RM_entity& object) const {
        if (m_mode == VIEW_partly_shaded) return !ask_look(object, LOOK_partially_shaded);
        if (m_mode == VIEW_face_analysis) return !ask_look(object, LOOK_face_analysis);
        return m_mode == VIEW_wireframe;
    }
    double ask_opacity(const RM_entity& object) const {
        return m_opaque ? 1 : 1 - std::max(m_translucency, ask_look(object, LOOK_translucency)) / 100.0;
    }

    // The colours of an analysis lie on the facets that it was made with. Finer ones would come through.
    void note_analysed(const RM_entity& object) {
        const auto* analysis = dynamic_cast<const AO*>(&object);
        if (!analysis || analysis->GetFigure().areas.empty()) return;
        for (const RM_entity* target : analysis->GetTargets())
            m_analysed.insert(target->GetWhole() ? target->GetWhole() : target);
    }

    const std::vector<Piece>& ask_pieces(const RM_entity& whole) {
        const auto [pieces, is_new] = m_pieces.try_emplace(&whole);
        if (!is_new) return pieces->second;
        const auto mesh = Zelt::mesh(whole.GetShape(), m_analysed.contains(&whole) ? Zelt::for_the_screen : m_fineness);
        if (const RM_figure_s* figure = m_on_paper ? nullptr : RM_ask_figure(whole))
            pieces->second.push_back({&whole, nullptr, figure});
        else if (!mesh || whole.GetType() != RM_solid)
            pieces->second.push_back({&whole, mesh ? &(*mesh)->of(whole.GetShape()) : nullptr});
        else
            for (const RM_entity* piece : RM_ask_entities_of_body(whole.tag()))
                pieces->second.push_back({piece, &(*mesh)->of(piece->GetShape())});
        return pieces->second;
    }

    std::optional<Colour> ask_light(const RM_entity& object) const {
        if (m_lit.empty()) return {};
        std::vector<DSS_spot_s> spots{{m_component, object.tag()}};
        if (object.GetWhole()) spots.push_back({m_component, object.GetWhole()->tag()});
        for (tag_t above = m_component; above; above = DSS_ask_component_above(above)) spots.push_back({above});
        for (const DSS_spot_s& spot : spots)
            if (const auto found = m_lit.find(spot); found != m_lit.end()) return found->second;
        return {};
    }

    Point3 place(const Point3& point) const { return m_port.from_view(m_to_view(point)); }
    std::vector<Point3> place(std::vector<Point3> points) const {
        for (Point3& point : points) point = place(point);
        return points;
    }
    std::vector<Point3> place(const Zelt::Facets& facets) const {
        std::vector<Point3> points;
        for (const Zelt::Vec3& point : facets.points) points.push_back(place(Math::to_point(point)));
        return points;
    }
    Vector3 ask_normal(const Zelt::Facets& facets, int point) const {
        return m_to_view(Math::to_vector(facets.normals[point]));
    }

    // ---- Faces ----
    void paint_opaque(const Piece& piece) {
        if (ask_opacity(*piece.object) >= 1) paint_face(piece, 1);
    }
    void paint_translucent(const Piece& piece) {
        if (const double opacity = ask_opacity(*piece.object); opacity < 1) paint_face(piece, opacity);
    }
    void paint_face(const Piece& piece, double opacity) {
        if (is_wireframe(*piece.object) || !piece.facets || piece.facets->triangles.empty()) return;
        const std::optional<Colour> light = ask_light(*piece.object);
        const Colour colour = light.value_or(ask_colour(*piece.object));
        const auto colour_at = [&](const Vector3& normal) {
            if (!light && m_on_paper) return m_ground;
            if (!light && m_mode == VIEW_face_analysis) return colour_by_slope(normal);
            return shade(colour, normal);
        };
        std::vector<Raster::Corner> corners;
        for (const Point3& at : place(*piece.facets))
            corners.push_back({at, colour_at(ask_normal(*piece.facets, static_cast<int>(corners.size())))});
        for (const auto& [a, b, c] : piece.facets->triangles)
            if (opacity >= 1)
                m_canvas.triangle({corners[a], corners[b], corners[c]});
            else
                m_translucent.push_back({{corners[a], corners[b], corners[c]}, opacity});
    }

    // As Slope Analysis has it, over its whole scale.
    Colour colour_by_slope(const Vector3& normal) const {
        constexpr Vector3 up{0, 0, 1};
        static const auto& scale = *new auto(AO_make_scale(0, 180, 0));
        const double slope = std::acos(std::clamp(VEC3_dot(normal, m_port.to_view(up)), -1., 1.)) / Math::degree;
        return lightly_shade(AO_ask_color_at(scale, slope), normal);
    }

    // ---- Lines ----
    Raster::Pen ask_pen(const RM_entity& object) const {
        const bool in_ink = m_on_paper ? m_monochrome : object.GetWhole() && !is_wireframe(object);
        const std::optional<Colour> light = ask_light(object);
        Raster::Pen pen = DSS_make_pen(in_ink ? ink : stand_out(ask_colour(object), m_ground),
                                       ask_look(object, LOOK_font), ask_look(object, LOOK_width));
        // On a face that is lit as well, an edge in the same colour would be lost.
        if (light && (is_wireframe(object) || !object.GetWhole() || m_lit.contains({m_component, object.tag()}))) {
            pen.colour = *light;
            pen.width *= 2;
        }
        if (m_emphasises_edges && object.GetWhole() && !m_on_paper && !is_wireframe(object)) pen.width *= 2;
        pen.behind_faces = true;
        return pen;
    }
    void paint_lines(const Piece& piece) {
        const RM_entity& object = *piece.object;
        if (piece.figure) {
            paint_figure(object, *piece.figure);
        } else if (!piece.facets) {
            if (!m_on_paper) m_canvas.line(place(DSS_ask_datum_symbol(object)), ask_pen(object));
        } else if (!piece.facets->triangles.empty()) {
            if (m_on_paper || is_wireframe(object)) paint_silhouette(*piece.facets, ask_pen(object));
            if (!m_on_paper) paint_makeup(piece);
        } else if (piece.facets->points.size() == 1) {
            paint_point(object, place(*piece.facets).front());
        } else {
            Raster::Pen pen = ask_pen(object);
            if (object.GetWhole()) pen.before_faces = as_good_as_on;
            m_canvas.line(place(*piece.facets), pen);
            if (!m_on_paper && object.GetType() == RM_spline) paint_spline(object);
        }
    }
    void paint_point(const RM_entity& point, const Point3& at) {
        Raster::Pen pen = ask_pen(point);
        pen.behind_faces = !ask_look(point, LOOK_show_through);
        const int marker = ask_look(point, LOOK_point_marker);
        if (marker == POINT_no_marker) return DSS_paint_cross(m_canvas, at, pen);
        DSS_paint_marker(m_canvas, at, marker == POINT_dot ? DSS_dot : DSS_ball, pen);
    }

    // ---- How faces and splines are made ----
    void paint_makeup(const Piece& face) {
        const RM_entity& object = *face.object;
        Raster::Pen pen = ask_pen(object);
        pen.width = fine;
        if (is_wireframe(object))
            for (const DSS_polyline_t& line :
                 DSS_ask_grid_lines(object, ask_look(object, LOOK_u_grid), ask_look(object, LOOK_v_grid)))
                m_canvas.line(place(line), pen);
        else if (DSS_ask_shading().facet_edges)
            paint_facet_edges(*face.facets, pen);
        if (ask_look(object, LOOK_knots))
            for (const DSS_knot_line_s& line : DSS_ask_knot_lines(object)) {
                Raster::Pen own = DSS_make_pen(pen.colour, line.font, RM_normal_width);
                own.behind_faces = true;
                m_canvas.line(place(line.points), own);
            }
        if (ask_look(object, LOOK_poles)) paint_poles(object, pen);
    }
    void paint_facet_edges(const Zelt::Facets& facets, const Raster::Pen& pen) {
        const std::vector<Point3> points = place(facets);
        for (const auto& [a, b, c] : facets.triangles)
            m_canvas.line(std::array{points[a], points[b], points[c], points[a]}, pen);
    }
    void paint_spline(const RM_entity& spline) {
        const Raster::Pen pen = ask_pen(spline);
        if (ask_look(spline, LOOK_knots))
            for (const Zelt::Vec3& knot : Zelt::knot_points(spline.GetShape()).value)
                DSS_paint_cross(m_canvas, place(Math::to_point(knot)), pen);
        if (ask_look(spline, LOOK_poles)) paint_poles(spline, pen);
    }
    // Faces don't hide them.
    void paint_poles(const RM_entity& object, Raster::Pen pen) {
        constexpr double size = 0.05;  // in inches
        pen.width = fine;
        pen.behind_faces = false;
        for (const DSS_polyline_t& line : DSS_ask_pole_lines(object)) {
            const std::vector<Point3> poles = place(line);
            m_canvas.line(poles, pen);
            for (const Point3& pole : poles) DSS_paint_marker(m_canvas, pole, DSS_ball, pen, size);
        }
    }

    // Where a curved face turns away from the user. Without shading, nothing else shows its outline.
    void paint_silhouette(const Zelt::Facets& facets, const Raster::Pen& pen) {
        constexpr double edge_on = 1e-9;  // so that the noise on a flat face that is seen from its side makes no lines
        const std::vector<Point3> points = place(facets);
        for (const std::array<int, 3>& corners : facets.triangles) {
            std::vector<Point3> crossings;
            for (int i = 0; i < 3; ++i) {
                const int a = corners[i], b = corners[(i + 1) % 3];
                const double at_a = ask_normal(facets, a).z - edge_on, at_b = ask_normal(facets, b).z - edge_on;
                if ((at_a > 0) != (at_b > 0))
                    crossings.push_back(points[a] + at_a / (at_a - at_b) * (points[b] - points[a]));
            }
            m_canvas.line(crossings, pen);
        }
    }

    // ---- What draws itself ----
    void paint_areas(const Piece& piece) {  // all of them before any line: what covers a face hides no needle before it
        if (piece.figure)
            for (const RM_figure_s::Area& area : piece.figure->areas) paint_area(area);
    }
    void paint_figure(const RM_entity& object, const RM_figure_s& figure) {
        const std::optional<Colour> light = ask_light(object);
        Raster::Pen pen = ask_pen(object);
        pen.behind_faces = !DSS_ATTR_shows_through(object.GetType(), object.GetSubtype());
        const auto colour_of = [&](int colour) {
            return light || colour == RM_inherited ? pen.colour : DSS_ask_paint(colour);
        };
        for (const auto& [points, colour, font] : figure.lines) {
            Raster::Pen own = font == RM_inherited ? pen : DSS_make_pen(pen.colour, font, ask_look(object, LOOK_width));
            own.colour = colour_of(colour);
            own.behind_faces = pen.behind_faces;
            m_canvas.line(place(points), own);
        }
        for (const auto& [at, colour] : figure.dots) {
            Raster::Pen own = pen;
            own.colour = colour_of(colour);
            pen.behind_faces ? paint_dot(place(at), own.colour) : DSS_paint_marker(m_canvas, place(at), DSS_dot, own);
        }
    }
    static constexpr double dot_radius = 4;                // in pixels
    void paint_dot(Point3 middle, const Colour& colour) {  // one that faces can hide
        constexpr double radius = dot_radius;
        const int corners = DSS_count_corners(m_canvas, radius);
        middle.z += radius;
        const auto corner = [&](int i) {
            const double angle = 2 * std::numbers::pi * i / corners;
            return Raster::Corner{{middle.x + radius * std::cos(angle), middle.y + radius * std::sin(angle), middle.z},
                                  colour};
        };
        for (int i = 0; i < corners; ++i) m_canvas.triangle({Raster::Corner{middle, colour}, corner(i), corner(i + 1)});
    }
    void paint_area(const RM_figure_s::Area& area) {
        constexpr double step = 1e-3;
        const double in_front = 1 + step * m_areas++;  // pixels: neither the face below shows through nor older areas
        std::vector<Raster::Corner> corners;
        for (const auto& [at, colour, normal] : area.corners) {
            Point3 placed = place(at);
            placed.z += in_front;
            const bool is_shaded = VEC3_mag(normal) > VEC3_length_tolerance;
            corners.push_back({placed, is_shaded ? lightly_shade(colour, m_to_view(normal)) : colour});
        }
        for (const auto& [a, b, c] : area.triangles)
            if (m_opaque || area.opacity >= 1)
                m_canvas.triangle({corners[a], corners[b], corners[c]});
            else
                m_translucent.push_back({{corners[a], corners[b], corners[c]}, area.opacity});
    }
    // With a border of the ground's colour, since it may stand on a face as dark as itself.
    bool write(const Point3& at, const std::string& text, const Colour& colour, double up = 0) {
        constexpr double height = 13, border = 1;  // in pixels
        bool good = true;
        for (const Vector3& aside : {Vector3{border, border, 0}, {border, -border, 0}})
            for (const Point3& beside : {at + aside, at - aside})
                good &= m_canvas.text(beside, text, {m_ground, height, 0, up});
        return good && m_canvas.text(at, text, {stand_out(colour, m_ground), height, 0, up});
    }
    // Those of an analysis go with their dots. A dimension can be read from everywhere.
    bool is_behind_faces(const RM_entity& object, const RM_figure_s::Number& number) const {
        if (object.GetType() != RM_analysis || DSS_ATTR_shows_through(object.GetType(), object.GetSubtype()))
            return false;
        const Vector3 before_dot{0, 0, dot_radius + 1};
        return m_canvas.hides(place(number.at) + before_dot);
    }
    bool paint_numbers(const DSS_shown_s& shown) {
        constexpr Vector3 beside_dot{3 * dot_radius, 0, 0};
        bool good = true;
        enter(shown);
        for (const Piece& piece : ask_pieces(*shown.object))
            if (piece.figure)
                for (const RM_figure_s::Number& number : piece.figure->numbers) {
                    if (is_behind_faces(*piece.object, number)) continue;
                    good &= write(place(number.at) + beside_dot, number.in_words(shown.transform),
                                  number.color == RM_inherited ? ink : DSS_ask_paint(number.color),
                                  -0.2 + 1.2 * number.row);
                }
        return good;
    }

    // ---- Names ----
    bool shows_name(const RM_entity& object) const {
        return VISOPT_options().names_by_object ? ask_look(object, LOOK_show_name) : !object.GetName().empty();
    }
    bool paint_names(const DSS_shown_s& shown) {
        enter(shown);
        if (shows_name(*shown.object)) return paint_name(*shown.object);  // its faces would only repeat it
        bool good = true;
        for (const Piece& piece : ask_pieces(*shown.object))
            if (!LOOK_is_blanked_in_component(m_component, *piece.object) && shows_name(*piece.object))
                good &= paint_name(*piece.object);
        return good;
    }
    struct Middle {  // of points in the picture
        Vector3 sum;
        int count = 0;
    };
    void add_points(const RM_entity& object, Middle* middle) const {
        DSS_for_all_points(object, [&](const Point3& point) {
            middle->sum = middle->sum + (place(point) - Point3{});
            ++middle->count;
        });
    }
    bool write_name(const std::string& name, const Middle& middle) {
        return !middle.count || write(Point3{} + 1.0 / middle.count * middle.sum, name, ink);
    }
    bool paint_name(const RM_entity& object) {
        Middle middle;
        add_points(object, &middle);
        return write_name(object.GetName().empty() ? object.GetUserObjectName() : object.GetName(), middle);
    }
    bool paint_names_of_components(const std::vector<DSS_shown_s>& all) {
        std::map<tag_t, Middle> named;
        for (const DSS_shown_s& shown : all) {
            enter(shown);
            for (tag_t above = m_component; above; above = DSS_ask_component_above(above))
                if (!VISOPT_options().names_by_object || LOOK_ask(above, LOOK_show_name))
                    add_points(*shown.object, &named[above]);
        }
        bool good = true;
        for (const auto& [component, middle] : named) good &= write_name(ASSY_ask_name_for_part_occ(component), middle);
        return good;
    }

    Raster::Canvas& m_canvas;
    const DSS_port_s& m_port;
    const Colour m_ground;
    const bool m_on_paper;
    const int m_mode;
    const bool m_monochrome = DISPLAY_ask_drawing_monochrome_display(PART_ask_part_of_object(m_port.view));
    const bool m_opaque = m_on_paper ? !VISOPT_options().drawing_translucency
                                     : !CGP_draws_translucency(DSS_VIEW_ask_window_for_view(m_port.view));
    const bool m_emphasises_edges = DSS_ask_shading().emphasises_edges(DSS_VIEW_ask_window_for_view(m_port.view));
    const Zelt::Fineness m_fineness = m_canvas.fineness() > 1 ? Zelt::for_paper : Zelt::for_the_screen;
    std::set<const RM_entity*> m_analysed;
    std::vector<Raster::Pane> m_translucent;
    int m_areas = 0;  // painted so far
    std::map<DSS_spot_s, Colour> m_lit;
    std::map<const RM_entity*, std::vector<Piece>> m_pieces;  // looked up once, however often a component is used
    // Of what is being painted.
    Math::Transform m_to_view;
    tag_t m_component = NULL_TAG;
    bool m_overridden = false;  // by an assembly
    std::optional<int> m_colour;
    int m_translucency = 0;
};

}  // namespace

bool DSS_paint_model(Raster::Canvas& canvas, const DSS_port_s& port, const Colour& ground, bool with_highlights) {
    ModelPainter painter(canvas, port, ground);
    if (with_highlights) {
        for (const tag_t object : DSS_HILT_ask_highlighted()) painter.light_up(object, DSS_selected_colour);
        for (const tag_t object : DSS_HILT_ask_superhighlighted()) painter.light_up(object, DSS_preselected_colour);
        if (const tag_t object = DSS_HILT_ask_preselected()) painter.light_up(object, DSS_preselected_colour);
    }
    return painter.paint();
}
