// Needles along lines: where they stand, how long they are, and what is worth a mark.
#include <algorithm>
#include <cmath>

#include "numerix/to_zelt.h"
#include "shapeops/ao_draw.h"

using namespace QDS;
using Math::Point3, Math::to_point;
using Zelt::Track, Zelt::Vec3;

// Draws combs of needles along lines, their length showing curvature or radius, and marks peaks,
// inflections, extremes and length. AO_follow samples the tracks of a line and refines what it
// finds into an AO_course_s. AO_draw_needles settles one scale for all lines, suggested from the
// longest measure if none is given, and passes the lines one by one to Needles, which adds to a
// shared figure. This limit decides throughout whether a place bends at all.
static constexpr double flat = 1e-9;  // what bends less is taken for rounding

// ---- Peaks and extremes ----
namespace {

Track::Place ask(const Track& track, double share) {  // a closed line goes on before its beginning
    return track(share < 0 ? share + 1 : share);
}
double bend_at(const Track& track, double share) { return length(ask(track, share).bend); }

// From samples to the true place: the best of a stretch that has one peak.
double refine(const Track& track, double from, double to, int sign) {
    // A golden-section search: by this ratio one inner place can serve again after each cut, so a
    // step costs one new evaluation. Forty steps shrink the stretch to about 4e-9 of its width.
    // With sign -1 it finds the least bend.
    constexpr double golden = 0.6180339887498949;
    constexpr int steps = 40;
    double a = to - golden * (to - from), b = from + golden * (to - from);
    double at_a = sign * bend_at(track, a), at_b = sign * bend_at(track, b);
    for (int i = 0; i < steps; ++i) {
        if (at_a >= at_b) {
            // The exchange moves b into to and a into b in one go; a may be computed anew only
            // after that.
            to = std::exchange(b, a), at_b = at_a;
            a = to - golden * (to - from);
            at_a = sign * bend_at(track, a);
        } else {
            from = std::exchange(a, b), at_a = at_b;
            b = from + golden * (to - from);
            at_b = sign * bend_at(track, b);
        }
    }
    return (from + to) / 2;
}

struct Samples {
    // Eight samples for each point of the track, within limits: 3 points give 32, 10 give 80 and
    // 100 give 400. There is one place more than count, as both ends are taken.
    explicit Samples(const Track& track) : count(std::clamp<int>(8 * track.points.size(), 32, 400)) {
        for (int i = 0; i <= count; ++i) places.push_back(track(share(i)));
        const Track::Place &first = places.front(), &last = places.back();
        // Ends that meet at a corner don't make the line closed: the directions may differ by
        // about 2.6 degrees. Only a closed line is searched across its beginning.
        is_closed = length(last.point - first.point) < 1e-6 && dot(first.along, last.along) > 0.999;
    }
    double share(int i) const { return double(i) / count; }
    // On a closed line the first and last places coincide, so the one before the first is count -
    // 1, not count.
    double bend(int i) const { return length(places[i < 0 ? i + count : i].bend); }
    int count;
    bool is_closed;
    std::vector<Track::Place> places;
};

// An inflection is where the bend points against that of the last sample that bent. Straight
// stretches between are passed over, so an S with a straight middle still gives one.
void find_inflections(const Track& track, const Samples& samples, std::vector<Point3>& found) {
    int last = -1;  // the last sample that bends at all
    for (int i = 0; i <= samples.count; ++i) {
        if (samples.bend(i) < flat) continue;
        const Vec3 before = last < 0 ? samples.places[i].bend : samples.places[last].bend;
        if (dot(before, samples.places[i].bend) < 0) {
            double from = samples.share(last), to = samples.share(i);
            // Halves the stretch, with from still bending as before and to no longer. A straight
            // middle counts as no longer, so the point settles where the first bend ends.
            for (int step = 0; step < 40; ++step) {
                const double middle = (from + to) / 2;
                (dot(before, track(middle).bend) > 0 ? from : to) = middle;
            }
            found.push_back(to_point(track(to).point));
        }
        last = i;
    }
}

}  // namespace

AO_course_s AO_follow(const AO_tracks_t& line) {
    AO_course_s course;
    // Lets the first place offered become the least; an empty line is set back at the end.
    course.least.curvature = INFINITY;
    for (const Track& track : line) {
        course.length += true_length(track);
        const auto offer = [&](double share) {
            const AO_bend_s here{bend_at(track, share), to_point(ask(track, share).point)};
            if (here.curvature < course.least.curvature) course.least = here;
            if (here.curvature > course.greatest.curvature) course.greatest = here;
            return here;
        };
        offer(0);
        if (track.is_straight) continue;
        offer(1);
        const Samples samples(track);
        // An open line starts at sample 1, since its ends have only one neighbour and were offered
        // above. A closed one starts at 0 and looks back past its beginning.
        for (int i = !samples.is_closed; i < samples.count; ++i) {
            const double before = samples.bend(i - 1), here = samples.bend(i), after = samples.bend(i + 1);
            const double from = samples.share(i - 1), to = samples.share(i + 1);
            const double noise = 1e-7 * here;  // an arc bends alike everywhere
            // Bends of 0.1, 0.2, 0.1 make a peak. With 0.1, 0.2, 0.2 the place is offered for the
            // greatest but isn't listed, since the bend doesn't fall again after it.
            if (here > before + noise && here >= after - noise && here > flat) {
                const AO_bend_s peak = offer(refine(track, from, to, 1));
                if (here > after + noise) course.peaks.push_back(peak);
            } else if (here < before - noise && here <= after + noise) {
                offer(refine(track, from, to, -1));
            }
        }
        find_inflections(track, samples, course.inflections);
    }
    if (line.empty()) course.least = {};
    return course;
}

// ---- Needles ----
namespace {

double ask_measure(const Track::Place& place, const AO_needles_s& needles) {
    const double bend = length(place.bend);
    if (bend < flat) return 0;  // also by radius, which would be endless
    const double measure = needles.measure == AO_by_radius ? 1 / bend : bend;
    // Log1p keeps 0 at 0 and is never negative: a radius of 100 becomes about 4.6.
    return needles.is_logarithmic ? std::log1p(measure) : measure;
}

Vec3 ask_direction(const Track::Place& place, const AO_needles_s& needles) {
    using enum AO_needles_s::Side;
    // Without a normal this falls through to the bend, and both body sides then point away from
    // the centre.
    if (needles.side == out_of_body || needles.side == into_body)
        if (length(place.normal) > 0) return (needles.side == out_of_body ? 1 : -1) * place.normal;
    const double bend = length(place.bend);
    return bend < flat ? Vec3() : (needles.side == towards_centre ? 1 : -1) / bend * place.bend;
}

// Spread over all that bends of a line; each piece has one at both ends.
template <class Each> void for_each_foot(const AO_tracks_t& line, int density, Each each) {
    double whole = 0;
    for (const Track& track : line) whole += track.is_straight ? 0 : track.length;
    for (const Track& track : line) {
        if (track.is_straight || whole <= 0) continue;
        // The density is shared out by length: 30 over tracks of 10 and 20 gives 10 and 20 pieces,
        // so 11 and 21 feet. Even a short track gets one piece.
        const int pieces =
            std::max(1, static_cast<int>(std::lround(std::clamp(density, 1, 1000) * track.length / whole)));
        for (int i = 0; i <= pieces; ++i) each(track(double(i) / pieces), i == 0);
    }
}

class Needles {
public:
    // The settings and the figure are kept by reference and must outlive this object.
    Needles(const AO_needles_s& needles, double scale, RM_figure_s& figure)
        : m_needles(needles), m_scale(scale), m_figure(figure) {}

    void draw(const AO_tracks_t& line) {
        if (m_needles.base.shown)
            for (const Track& track : line) add_line(track.points, m_needles.base);
        if (m_needles.shown) draw_comb(line);
        // AO_follow samples and refines every bent track, so it is spared when none of its results
        // are shown.
        if (!m_needles.shows_peaks && !m_needles.shows_inflections && !m_needles.shows_least &&
            !m_needles.shows_greatest && !m_needles.shows_length)
            return;
        const AO_course_s course = AO_follow(line);
        if (m_needles.shows_peaks)
            for (const AO_bend_s& peak : course.peaks) m_figure.dots.push_back({peak.at, m_needles.needle.color});
        if (m_needles.shows_inflections)
            for (const Point3& at : course.inflections) m_figure.dots.push_back({at, m_needles.cap.color});
        if (m_needles.shows_length && !line.empty())
            m_figure.numbers.push_back({to_point(line[0](0.5).point), course.length, 1});
        // A line that is straight throughout gets no label for its least or greatest.
        if (course.greatest.curvature < flat) return;
        if (m_needles.shows_least) label(course.least);
        if (m_needles.shows_greatest) label(course.greatest);
    }

private:
    void add_line(const std::vector<Vec3>& points, const AO_needles_s::Look& look) {
        RM_figure_s::Line line{{}, look.color, look.font};
        for (const Vec3& point : points) line.points.push_back(to_point(point));
        m_figure.lines.push_back(std::move(line));
    }
    void draw_comb(const AO_tracks_t& line) {
        std::vector<Vec3> cap;
        const auto end_cap = [&] {
            if (cap.size() > 1 && m_needles.cap.shown) add_line(cap, m_needles.cap);
            cap.clear();
        };
        for_each_foot(line, m_needles.density, [&](const Track::Place& foot, bool is_first) {
            // A new piece starts a new cap, so that none runs across a corner or a straight piece.
            if (is_first) end_cap();
            double size = m_scale * ask_measure(foot, m_needles);
            // The limit applies to the scaled length, and the cap follows the shortened needle.
            if (m_needles.longest > 0) size = std::min(size, m_needles.longest);
            cap.push_back(foot.point + size * ask_direction(foot, m_needles));
            if (m_needles.needle.shown && size > 0) add_line({foot.point, cap.back()}, m_needles.needle);
        });
        end_cap();
    }
    void label(const AO_bend_s& bend) {
        const bool is_radius = m_needles.label == AO_label_radius;
        const bool is_flat = bend.curvature < flat;
        const double radius = is_flat ? INFINITY : 1 / bend.curvature;
        m_figure.dots.push_back({bend.at});
        // The last value is the power of length: a bend of 0.05 is shown as radius 20 with 1, or
        // as 0.05 with -1.
        m_figure.numbers.push_back(is_radius ? RM_figure_s::Number{bend.at, radius, 1}
                                             : RM_figure_s::Number{bend.at, is_flat ? 0 : bend.curvature, -1});
    }

    const AO_needles_s& m_needles;
    const double m_scale;
    RM_figure_s& m_figure;
};

}  // namespace

// Makes the longest needle 15 percent of the diagonal around all lines: with a diagonal of 200 and
// a greatest measure of 0.5, the scale is 60 and that needle 30 long. Gives 0 where nothing bends.
double AO_suggest_scale(const std::vector<AO_tracks_t>& lines, const AO_needles_s& needles) {
    constexpr double share = 0.15;  // of the size of all lines
    double most = 0;
    Vec3 low{INFINITY, INFINITY, INFINITY}, high = -1 * low;
    for (const AO_tracks_t& line : lines) {
        for (const Track& track : line)
            for (const Vec3& at : track.points) {
                low = {std::min(low.x, at.x), std::min(low.y, at.y), std::min(low.z, at.z)};
                high = {std::max(high.x, at.x), std::max(high.y, at.y), std::max(high.z, at.z)};
            }
        for_each_foot(line, needles.density,
                      [&](const Track::Place& foot, bool) { most = std::max(most, ask_measure(foot, needles)); });
    }
    return most > 0 ? share * length(high - low) / most : 0;
}

// Reads eight looks in a row from first: colour and font of the line, then shown, colour and font
// for the needles and again for the cap.
AO_needles_s AO_ask_needles(const AO& analysis, int first) {
    const OBJ_PREFS_ao_data_s looks = OBJ_MOD_ask_ao_data_of(analysis.tag());
    const int* look = &looks[first];
    AO_needles_s needles;
    needles.base = {true, analysis.HasOwnColor() ? RM_inherited : look[0], look[1]};
    needles.needle = {look[2] != 0, look[3], look[4]};
    needles.cap = {look[5] != 0, look[6], look[7]};
    return needles;
}

RM_figure_s AO_draw_needles(const std::vector<AO_tracks_t>& lines, const AO_needles_s& needles) {
    RM_figure_s figure;
    const bool needs_scale = needles.shown && needles.scale <= 0;
    // One scale for all lines keeps their combs comparable. It is worked out only if needles are
    // shown and none was set.
    Needles drawing(needles, needs_scale ? AO_suggest_scale(lines, needles) : needles.scale, figure);
    for (const AO_tracks_t& line : lines) drawing.draw(line);
    return figure;
}
