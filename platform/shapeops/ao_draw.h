// What the kinds of analysis objects draw. A kind is a function from its object to a figure, registered in its source
// file; one without shows nothing.
//
//   static RM_figure_s draw(const AO& analysis) { ... }
//   static const AO_drawing drawing{AO_draft, draw};
//
// It depends on the targets, the guides, the settings and the display settings (shapeops/obj_mod.h) of the object
// alone: the figure is kept until one of these changes.
#pragma once
#include "shapeops/ao.h"
#include "shapeops/obj_mod.h"
#include "zelt/bend.h"

struct AO_drawing {
    AO_drawing(AO_kind_e kind, RM_figure_s (*draw)(const QDS::AO& analysis));
};
bool AO_can_draw(AO_kind_e kind);

// ---- Needles along lines, with peaks, inflections and extremes ----
struct AO_needles_s {
    bool shown = false;
    double scale = 0;  // 0: the longest needle is a fifth as long as all lines together are large
    int density = 50;  // along one line
    AO_measure_e measure = AO_by_curvature;
    bool is_logarithmic = false;
    double longest = 0;  // 0: any length
    enum Side { away_from_centre, towards_centre, along_normal, against_normal } side = away_from_centre;

    bool shows_peaks = false, shows_inflections = false;
    bool shows_least = false, shows_greatest = false, shows_length = false;
    AO_label_e label = AO_label_curvature;

    // Entries of OBJ_PREFS_ao_data_s where the colours of needles and caps begin.
    int needle_color = RM_inherited, needle_font = RM_inherited;
    bool has_cap = true;
    int cap_color = RM_inherited, cap_font = RM_inherited;
};
struct AO_bend_s {
    double curvature;
    QDS::Math::Point3 at;
};
struct AO_course_s {  // of several lines that count as one, as the pieces of one section do
    std::vector<AO_bend_s> peaks;
    std::vector<QDS::Math::Point3> inflections;
    AO_bend_s least{}, greatest{};
    double length = 0;
};
using AO_tracks_t = std::vector<QDS::Zelt::Track>;
AO_course_s AO_follow(const AO_tracks_t& tracks);
double AO_suggest_scale(const std::vector<AO_tracks_t>& lines, const AO_needles_s& needles);
// Adds the lines themselves too.
void AO_draw_needles(const std::vector<AO_tracks_t>& lines, const AO_needles_s& needles, RM_figure_s* figure);

std::vector<AO_tracks_t> AO_ask_sections(const QDS::AO& analysis);  // of the kinds that cut faces, one after another
