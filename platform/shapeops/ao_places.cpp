// Two kinds that look at a part of a face: the line where it meets others, and the radii at one place.
#include <algorithm>
#include <array>
#include <cmath>

#include "numerix/to_zelt.h"
#include "shapeops/ao_fields.h"

using namespace QDS;
using Math::to_point;
using Zelt::FaceBend, Zelt::Track, Zelt::Vec3;

// ---- Surface intersection ----
static Track prepare(Track track, const Zelt::Shape& face, const SIAO_PARM_s& parms) {
    if (parms.needle_direction)  // needles stand on the face
        track.ask_place = [=, ask = track.ask_place](double share) {
            Track::Place place = ask(share);
            if (const auto spot = Zelt::project(face, place.point)) place.normal = spot->normal;
            return place;
        };
    if (parms.projection != CAAO_PARM_s::project_nothing) AO_project(&track, parms.projection_direction);
    return track;
}

std::vector<AO_tracks_t> AO_ask_intersections(const AO& analysis) {
    if (analysis.GetKind() != AO_surface_intersection) return {};
    const auto parms = analysis.GetParms<SIAO_PARM_s>();
    std::vector<AO_tracks_t> lines;
    for (const RM_entity* first : AO_ask_faces(analysis.GetTargets()))
        for (const RM_entity* second : AO_ask_faces(analysis.GetGuides())) {
            const Zelt::Shape& face = (parms.normal_face ? second : first)->GetShape();
            const auto curves = Zelt::section(first->GetShape(), second->GetShape());
            for (const Zelt::Shape& curve : *curves)
                if (auto track = Zelt::track(curve)) lines.push_back({prepare(*std::move(track), face, parms)});
        }
    return lines;
}

static RM_figure_s draw_intersection(const AO& analysis) {
    const auto parms = analysis.GetParms<SIAO_PARM_s>();
    AO_needles_s needles = AO_ask_needles(analysis, OBJ_siao, parms);
    if (parms.density <= 0) needles.density = AO_needles_s().density;
    return AO_draw_needles(AO_ask_intersections(analysis), needles);
}

// ---- Local radius ----
static double ask_radius(double bend) {
    constexpr double flat = 1e-9;
    return std::abs(bend) < flat ? INFINITY : 1 / std::abs(bend);
}

static void draw_curve_radius(const LRAO_PARM_s& parms, const Track& track, RM_figure_s* figure) {
    const Track::Place place = track(std::clamp(parms.place[0] / 100, 0., 1.));
    figure->dots.push_back({to_point(place.point)});
    figure->numbers.push_back({to_point(place.point), ask_radius(length(place.bend)), 1, RM_inherited, "R"});
}

static RM_figure_s draw_radius(const AO& analysis) {
    const auto parms = analysis.GetParms<LRAO_PARM_s>();
    RM_figure_s figure;
    const RM_entity* target = analysis.GetTargets()[0];
    if (const auto track = Zelt::track(target->GetShape())) {
        draw_curve_radius(parms, *track, &figure);
        return figure;
    }
    const auto form = Zelt::form(target->GetShape());
    if (!form) return figure;
    const double u = std::lerp(form->u0, form->u1, parms.place[0] / 100),
                 v = std::lerp(form->v0, form->v1, parms.place[1] / 100);
    const auto place = Zelt::bend(target->GetShape(), u, v);
    const auto spot = Zelt::evaluate(target->GetShape(), u, v);
    if (!place || !spot) return figure;

    figure.dots.push_back({to_point(place->point)});
    int row = 0;
    const auto write = [&](const char* name, double value, int power) {
        figure.numbers.push_back({to_point(place->point), value, power, RM_inherited, name, row++});
    };
    if (parms.shows_uv) {
        write("U", parms.place[0], 0);
        write("V", parms.place[1], 0);
    }
    if (parms.shows_coordinates) {
        for (int axis = 0; axis < 3; ++axis) {
            write(std::array{"X", "Y", "Z"}[axis], 0, 1);
            figure.numbers.back().coordinate = axis;
        }
    }
    const auto ruler = Zelt::box(target->GetShape());
    const double reach = ruler ? 0.1 * length(ruler->b - ruler->a) : 1;
    const bool is_convex_first = std::abs(place->greatest) >= std::abs(place->least);  // whose radius is the least
    const struct {
        const char* name;
        bool shows_tangent, shows_radius;
        Vec3 along;
        double bend;
    } directions[] = {{"Rmin", parms.shows_least_tangent, parms.shows_least,
                       is_convex_first ? place->along_greatest : place->along_least,
                       is_convex_first ? place->greatest : place->least},
                      {"Rmax", parms.shows_greatest_tangent, parms.shows_greatest,
                       is_convex_first ? place->along_least : place->along_greatest,
                       is_convex_first ? place->least : place->greatest},
                      {"Ru", parms.shows_u_tangent, parms.shows_u, spot->along_u, place->along_u},
                      {"Rv", parms.shows_v_tangent, parms.shows_v, spot->along_v, place->along_v}};
    for (const auto& [name, shows_tangent, shows_radius, along, bend] : directions) {
        if (shows_tangent && length(along) > 0)
            figure.lines.push_back({{to_point(place->point), to_point(place->point + reach / length(along) * along)}});
        if (shows_radius) write(name, ask_radius(bend), 1);
    }
    return figure;
}

static const AO_drawing intersection{AO_surface_intersection, draw_intersection}, radius{AO_local_radius, draw_radius};
