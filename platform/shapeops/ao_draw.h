// What the kinds of analysis objects draw. A kind is a function from its object to a figure, registered in its source
// file; one without shows nothing.
//
//   static RM_figure_s draw(const AO& analysis) { ... }
//   static const AO_drawing drawing{AO_draft, draw};
//
// It depends on the targets, the guides, the settings, which go with the ground, and the display settings
// (shapeops/obj_mod.h) of the object alone: the figure is kept until one of these changes.
#pragma once
#include "shapeops/ao.h"
#include "shapeops/obj_mod.h"
#include "zelt/bend.h"

struct AO_drawing {
    AO_drawing(AO_kind_e kind, RM_figure_s (*draw)(const QDS::AO& analysis));
};
bool AO_can_draw(AO_kind_e kind);
// Each once, those of bodies too; none that sleeps.
std::vector<const QDS::RM_entity*> AO_ask_faces(const std::vector<QDS::RM_entity*>& targets);

// ---- Needles along lines, with peaks, inflections and extremes ----
using AO_tracks_t = std::vector<QDS::Zelt::Track>;  // that count as one line, as the pieces of a section do
void AO_project(QDS::Zelt::Track* track, const QDS::Math::Vector3& direction);  // it bends as it looks from there
// Where it is nearest to a point, as it looks along the sight; without one, in space.
double AO_find_share(const QDS::Zelt::Track& track, QDS::Zelt::Vec3 point, QDS::Zelt::Vec3 sight);

struct AO_needles_s {
    enum Side { away_from_centre, towards_centre, out_of_body, into_body };

    bool shown = true;
    double scale = 0;    // the length of a needle where the measure is 1; 0: as AO_suggest_scale says
    int density = 50;    // along one line
    double longest = 0;  // 0: of any length
    AO_measure_e measure = AO_by_curvature;
    bool is_logarithmic = false;
    Side side = away_from_centre;

    bool shows_peaks = false, shows_inflections = false;
    bool shows_least = false, shows_greatest = false, shows_length = false;
    AO_label_e label = AO_label_curvature;

    struct Look {
        bool shown = true;
        int color = RM_inherited, font = RM_inherited;
    };
    Look base{}, needle{}, cap{};  // the lines themselves, and what joins the needles' ends
};
double AO_suggest_scale(const std::vector<AO_tracks_t>& lines, const AO_needles_s& needles);
RM_figure_s AO_draw_needles(const std::vector<AO_tracks_t>& lines, const AO_needles_s& needles);
// With the looks that begin there among the display settings: those of sections, or of surface intersections.
AO_needles_s AO_ask_needles(const QDS::AO& analysis, int first);
template <class Parms> AO_needles_s AO_ask_needles(const QDS::AO& analysis, int first, const Parms& parms) {
    AO_needles_s needles = AO_ask_needles(analysis, first);
    needles.shown = parms.shows_combs;
    needles.scale = parms.is_scale_automatic ? 0 : parms.scale;
    needles.density = parms.density;
    needles.measure = static_cast<AO_measure_e>(parms.measure);
    needles.is_logarithmic = parms.scaling != 0;
    needles.side = parms.needle_direction ? AO_needles_s::out_of_body : AO_needles_s::away_from_centre;
    needles.shows_least = parms.shows_least;
    needles.shows_greatest = parms.shows_greatest;
    needles.label = static_cast<AO_label_e>(parms.label);
    return needles;
}

struct AO_bend_s {
    double curvature = 0;
    QDS::Math::Point3 at{};
};
struct AO_course_s {
    std::vector<AO_bend_s> peaks;  // where a line bends more than beside
    std::vector<QDS::Math::Point3> inflections;
    AO_bend_s least, greatest;
    double length = 0;
};
AO_course_s AO_follow(const AO_tracks_t& line);

// ---- The lines of an analysis, one after another; of another kind none ----
std::vector<AO_tracks_t> AO_ask_curves(const QDS::AO& analysis);
std::vector<AO_tracks_t> AO_ask_sections(const QDS::AO& analysis);
std::vector<AO_tracks_t> AO_ask_intersections(const QDS::AO& analysis);
std::optional<QDS::Zelt::Track> AO_ask_profile(
    const QDS::AO& analysis);  // that sections stand across, if its guides form one
