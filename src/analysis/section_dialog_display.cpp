// What is shown along the sections: combs, peaks, lengths, curvature or radius.
#include <algorithm>
#include <cmath>

#include "shapeops/ao_draw.h"
#include "src/analysis/section_dialog.h"

namespace QDS::ModlAOUI {

using namespace SectionGrid;

constexpr double greatest_scale = 1e8;

void SectionDialog::add_display(MT_items* items) {
    // The toggle has written its variable by the time the method given here runs, so
    // show_curvature() and show_radius() can test the new state.
    const auto add = [&](const char* label, const char* bitmap, bool* shown, void (SectionDialog::*act)()) {
        items->push_back(with_bitmap({MT_TOGGLE, label, shown, on_change(act)}, bitmap));
    };
    items->push_back({MT_FRAME, title});
    add("Curvature Comb", "analyze_section", &m_parms.shows_combs, &SectionDialog::change);
    add("Auto Scale Factor", "section_comb_auto_scalefact", &m_parms.is_scale_automatic, &SectionDialog::change);
    add("Normal Direction", "vector", &m_parms.is_along_normal, &SectionDialog::change);
    add("Peak Points", "spline_peak_pt", &m_parms.shows_peaks, &SectionDialog::change);
    add("Inflection Points", "spline_inflection_pt", &m_parms.shows_inflections, &SectionDialog::change);
    add("Section Length", "arclength_dim", &m_parms.shows_length, &SectionDialog::change);
    add("Curvature", "spline_maxcurv", &m_parms.shows_curvature, &SectionDialog::show_curvature);
    add("Radius", "spline_minrad", &m_parms.shows_radius, &SectionDialog::show_radius);
    add("Highlight Faces/Facet Bodies", "select_faceonsheet", &m_highlights, &SectionDialog::highlight);
    // Typing ends in take_scale(), while the arrows go through step_scale(), whose step grows with
    // the value.
    items->push_back(
        {MT_REAL, "##44Scale", &m_parms.scale, MT_spin_options_s{0, greatest_scale, 1},
         on_change(&SectionDialog::take_scale),
         MT_on(MT_SPUN, [this](auto*, const QDUI_value_cb_s* event) { return step_scale(event->integer); })});
    items->push_back(
        {MT_INTEGER, "Density", &m_parms.density, MT_spin_options_s{0, 400, 10}, on_change(&SectionDialog::change)});
    // The rules hide the extremes of whatever is not shown, but leave their flags set, so they
    // come back as they were.
    const MT_shown_if has_curvature([this] { return m_parms.shows_curvature; });
    const MT_shown_if has_radius([this] { return m_parms.shows_radius; });
    const auto add_extreme = [&](const char* label, bool* shown, const MT_shown_if& rule) {
        items->push_back({MT_TOGGLE, label, shown, on_change(&SectionDialog::change), rule});
    };
    add_extreme("Min Curvature", &m_parms.shows_least_curvature, has_curvature);
    add_extreme("Max Curvature", &m_parms.shows_greatest_curvature, has_curvature);
    add_extreme("Min Radius", &m_parms.shows_least_radius, has_radius);
    add_extreme("Max Radius", &m_parms.shows_greatest_radius, has_radius);
    items->push_back({MT_FRAME_END});
}

void SectionDialog::show_curvature() {
    // Curvature and radius exclude each other, yet both may be off: switching one off does not
    // bring the other on.
    if (m_parms.shows_curvature) m_parms.shows_radius = false;
    change();
}

void SectionDialog::show_radius() {
    if (m_parms.shows_radius) m_parms.shows_curvature = false;
    change();
}

void SectionDialog::take_scale() {  // the user knows better than the program
    m_parms.is_scale_automatic = false;
    change();
}

// By the power of ten that the scale has: from 250 to 350, from 100 to 90.
bool SectionDialog::step_scale(int direction) {
    // The step is the power of ten at or below the whole part: 250 has 100 and goes up to 350 or
    // down to 150. Going down, it shrinks tenfold if the result would fall below that power: 100
    // less 100 is 0, so the step is 10 and the scale 90. Below 1 the step is 1.
    const double from = m_parms.scale, whole = std::floor(from);
    // Tests a move of 1, whatever the real step is, so it refuses at the ends alone. A longer step
    // past the end is cut by the clamp: 9.5e7 plus 1e7 gives 1e8.
    if (from + direction < 0 || from + direction > greatest_scale) return false;
    double step = whole > 0 ? std::pow(10, std::floor(std::log10(whole))) : 1;
    if (direction < 0 && whole > 0 && std::floor(from - step) < step) step /= 10;
    m_parms.scale = std::clamp(from + direction * step, 0., greatest_scale);
    // Switches automatic scaling off as well; otherwise change() would replace the new value with
    // a suggested one.
    take_scale();
    return true;
}

// Reads the sections as they stand, so the caller must have set the current parameters on the
// analysis first, as change() does. If nothing positive is suggested, the scale stays as it is.
void SectionDialog::take_suggested_scale(AO* of) {
    AO_needles_s needles;
    needles.density = m_parms.density;
    needles.measure = m_parms.is_by_curvature ? AO_by_curvature : AO_by_radius;
    needles.is_logarithmic = !m_parms.is_scale_linear;
    const double scale = AO_suggest_scale(AO_ask_sections(*of), needles);
    if (scale <= 0) return;
    m_parms.scale = scale;
    of->SetParms(m_parms);
}

}  // namespace QDS::ModlAOUI
